#pragma once

#include "core/files/path.h"
#include "gui/controls/splitter.h"
#include "gui/dialogs/directory_tree.h"
#include "gui/dialogs/file_list.h"

/// What a file selector has, added up.
enum VoFileSelectorFlags : std::uint8_t {
    kVoFileCaptions = 1,     ///< above tree and list
    kVoDirectoryButtons = 2, ///< to create, rename and delete folders
    kVoFileButtons = 4,      ///< to rename and delete files
    kVoDirectoryIcons = 16,  ///< in the tree
    kVoFileIcons = 32,       ///< in the list
    kVoNoSameFileIcons = 64, ///< but none in the list while it shows files of one extension only
};

/// A tree of the folders below a root, and beside it the files of the folder that is selected there. A folder that
/// is closed in the tree takes the mark of one below it, whose files stay.
///
/// `GetChangeEvent` is posted when another folder or file is selected by hand. The list always has a current
/// file, unless it is empty.
class VoFileSelector final : public VoPanel {
public:
    /// A missing root folder is created. The empty path is the root of the file system. Without filters all
    /// files are shown. Nothing is listed before the first `SetPath`, `SetRootPath`, `SetFilters` or `Refresh`.
    explicit VoFileSelector(VoControl* parent, const VoString& name = {}, const VoString& rootPath = {},
                            const VoFileFilterList& filters = {},
                            std::uint8_t flags = kVoDirectoryButtons | kVoFileButtons | kVoDirectoryIcons |
                                                 kVoFileIcons | kVoNoSameFileIcons);

    VoString GetRootPath() const { return tree_.GetRootPath(); }
    void SetRootPath(const VoString& path);

    /// The selected folder from the root on; empty for the root. With the whole file system below the root, the
    /// path is absolute.
    const VoString& GetPath() const { return path_; }
    /// The same as an absolute path.
    VoString GetDirectoryPath() const { return VoJoinPath(GetRootPath(), path_); }
    /// Empty when there is none.
    VoString GetSelectedFileName() const { return files_.GetSelectedFileName(); }
    /// Selects a folder, as `GetPath` names it, and a file in it. What doesn't exist isn't selected; a file that has
    /// come since is, when the folder is listed anew.
    void SetPath(const VoString& path, const VoString& fileName);
    /// Selects a file of the list.
    void SelectFile(const VoString& name);
    void SetFilters(const VoFileFilterList& filters);
    /// Lists the folder anew.
    void Refresh(const VoString& fileName);
    /// So many rows of tree and list always have room.
    void SetMinVisibleRows(int count);

    VoDirectoryTreeControl& GetTree() { return tree_; }
    VoFileListBox& GetFileList() { return files_; }

    /// Another folder is selected, and its files are listed.
    VoNotifyEvent& GetDirectoryEvent() { return directoryChanged_; }
    /// A person clicked on an entry of the list, or went there by keys.
    VoNotifyEvent& GetListClickEvent() { return files_.GetPickEvent(); }
    /// A file was clicked twice.
    VoNotifyEvent& GetFileChosenEvent() { return fileChosen_; }

    std::uint8_t GetPlasticity() const override { return kVoPlasticBoth; }
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    void LoadState(const VoXMLItem& state) override;

private:
    void FollowTree();
    /// Lists the folder that is marked in the tree.
    void TakeMarkedFolder();
    void OnTreeClick();
    void OnListDoubleClick(const VoOnClickParams& click);

    VoFileFilterList filters_;
    VoSplitter& splitter_;
    VoDirectoryTreeControl& tree_;
    VoFileListBox& files_;
    VoString path_;
    VoString missingFile_; ///< was selected last; the list marks another one meanwhile
    VoNotifyEvent directoryChanged_;
    VoNotifyEvent fileChosen_;
};
