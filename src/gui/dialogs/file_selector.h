#pragma once

#include "core/files/path.h"
#include "gui/controls/splitter.h"
#include "gui/dialogs/directory_tree.h"
#include "gui/dialogs/file_list.h"

/// The optional parts of a file selector. The flags can be combined.
enum VoFileSelectorFlags : std::uint8_t {
    kVoFileCaptions = 1,     ///< captions above the tree and the list
    kVoDirectoryButtons = 2, ///< buttons that create, rename and delete folders
    kVoFileButtons = 4,      ///< buttons that rename and delete files
    kVoDirectoryIcons = 16,  ///< icons in the tree
    kVoFileIcons = 32,       ///< icons in the list
    kVoNoSameFileIcons = 64, ///< no icons in the list if the filters allow only one extension
};

/// A tree of the folders below a root folder, and a list of the files in the selected folder. If the user
/// closes a parent of the selected folder, the tree highlights this parent, but the list still shows the same
/// files.
///
/// `GetChangeEvent` is posted when another folder or file has been selected, by the user or by loading a
/// saved state. A file is always selected, unless the list is empty.
class VoFileSelector final : public VoPanel {
public:
    /// Creates the root folder if it doesn't exist. An empty path stands for the root of the file system.
    /// Without filters all files are displayed. No folder is listed before the first call of `SetPath`,
    /// `SetRootPath`, `SetFilters` or `Refresh`.
    explicit VoFileSelector(VoControl* parent, const VoString& name = {}, const VoString& rootPath = {},
                            const VoFileFilterList& filters = {},
                            std::uint8_t flags = kVoDirectoryButtons | kVoFileButtons | kVoDirectoryIcons |
                                                 kVoFileIcons | kVoNoSameFileIcons);

    VoString GetRootPath() const { return tree_.GetRootPath(); }
    void SetRootPath(const VoString& path);

    /// Returns the path of the selected folder relative to the root folder. Returns an empty string for the
    /// root folder itself. If the root folder is "/", returns absolute paths instead.
    const VoString& GetPath() const { return path_; }
    /// Returns the absolute path of the selected folder.
    VoString GetDirectoryPath() const { return VoJoinPath(GetRootPath(), path_); }
    /// Returns an empty string if no file is selected.
    VoString GetSelectedFileName() const { return fileList_.GetSelectedFileName(); }
    /// Selects a folder and a file in it. `path` is relative to the root folder. If the folder doesn't exist,
    /// the selected folder stays the same. If the file doesn't exist yet, it will be selected when it appears
    /// in the list.
    void SetPath(const VoString& path, const VoString& fileName);
    /// Selects a file in the selected folder. If the file doesn't exist yet, it will be selected when it
    /// appears in the list.
    void SelectFile(const VoString& name);
    void SetFilters(const VoFileFilterList& filters);
    /// Lists the files of the selected folder again and selects `fileName`. If `fileName` is empty, the same
    /// file stays selected.
    void Refresh(const VoString& fileName);
    /// Sets how many rows of the tree and the list are always visible. This determines the minimal height of
    /// the control.
    void SetMinVisibleRows(int count);

    VoDirectoryTreeControl& GetTree() { return tree_; }
    VoFileListBox& GetFileList() { return fileList_; }

    /// Posted when a folder has been selected or clicked, and its files have been listed.
    VoNotifyEvent& GetDirectoryChangeEvent() { return directoryChangeEvent_; }
    /// Posted when the user selects a file in the list by a click or a key, even if the file was already
    /// selected.
    VoNotifyEvent& GetUserSelectionEvent() { return fileList_.GetUserSelectionEvent(); }
    VoNotifyEvent& GetFileDoubleClickEvent() { return fileDoubleClickEvent_; }

    std::uint8_t GetPlasticity() const override { return kVoStretchBoth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    void LoadState(const VoXMLItem& state) override;

private:
    void UpdatePathFromTree();
    /// Lists the files of the folder that is selected in the tree.
    void ListSelectedFolder();
    void OnSelectedFolderClick();
    void OnListDoubleClick(const VoOnClickParams& click);

    VoFileFilterList filters_;
    VoSplitter& splitter_;
    VoDirectoryTreeControl& tree_;
    VoFileListBox& fileList_;
    VoString path_;
    /// The name of a file that should be selected but doesn't exist yet. The file is selected when it appears
    /// in the list.
    VoString missingFileName_;
    VoNotifyEvent directoryChangeEvent_;
    VoNotifyEvent fileDoubleClickEvent_;
};
