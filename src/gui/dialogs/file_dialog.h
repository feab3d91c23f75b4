#pragma once

#include "gui/dialogs/file_selector.h"

class VoButton;
class VoEdit;

/// A modal window in which the user chooses a file to load, or enters the name of a file to save:
///
///     VoFileDialog dialog("songs", true, "Save song", {{"Song", {"xml"}}});
///     if (dialog.ShowModal(&owner) == 1)
///         song.SaveToFile(dialog.GetFilePath());
///
/// The dialog asks the user before an existing file is replaced. At first, the dialog shows the folder that
/// the user chose most recently in a dialog with the same name.
class VoFileDialog final : public VoControl {
public:
    VoFileDialog(const VoString& name, bool isSaving, const VoString& caption,
                 const VoFileFilterList& filters = {}, const VoString& rootPath = {},
                 std::uint8_t flags = kVoDirectoryButtons | kVoFileButtons | kVoDirectoryIcons |
                                      kVoFileIcons | kVoNoSameFileIcons);

    /// Returns the absolute path of the chosen file.
    VoString GetFilePath() const;
    /// Returns an empty string if the user chose no file. In a dialog for saving, adds the extension of the
    /// filter if the name doesn't have it. Adds nothing if the filter has several extensions.
    VoString GetFileName() const;
    VoFileSelector& GetSelector() { return *selector_; }
    /// Returns an empty panel above the buttons, to which the caller can add controls.
    VoContainer& GetCustomPanel() { return *customPanel_; }

    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    void AddPathRow();
    void AddBottomRows(bool isSaving);
    void AddBottomRow(std::initializer_list<VoControl*> controls);
    void ConnectSelector();

    void UpdatePathEdit();
    /// Converts a typed path to a path that the selector accepts. If the user can choose from the whole file
    /// system, "~" is the home folder, and relative paths start in the displayed folder. Otherwise, the typed
    /// path is relative to the root folder, and doesn't change.
    VoString ResolveTypedPath(const VoString& text) const;
    /// Shows an error and returns false if the folder isn't accessible.
    bool OpenFolder(const VoString& path, const VoString& fileName);
    /// Handles a path that the user has typed: opens a folder, or closes the dialog with the chosen file.
    void GoToPath(const VoString& text);
    /// Applies a path that the user has typed without pressing Enter. Returns false if `Accept` must not
    /// continue, for example after an error.
    bool ApplyTypedPath();
    VoString GetFilterCaption(int index) const;
    /// Returns the extension that saved files get, or an empty string if the filter has none or several.
    VoString GetDefaultExtension() const;
    void SetFilter(int index);
    void ShowFilterMenu();
    void TakeSelectedFileName();
    /// If the user has typed a path in place of a file name, opens the folder of this path. Returns false if
    /// `Accept` must not continue, for example because the path is a folder.
    bool ApplyTypedName();
    void ShowNoSelectionMessage();
    void Accept();
    /// Checks the name and asks the user before an existing file is replaced. Returns false if the file must
    /// not be saved.
    bool ConfirmSaving(const VoString& name, const VoString& path, bool exists);

    VoEdit* pathEdit_ = nullptr;
    VoString displayedPath_; ///< the text of `pathEdit_` before the user changed it
    VoFileSelector* selector_ = nullptr;
    VoContainer* customPanel_ = nullptr;
    VoButton* filterButton_ = nullptr; ///< null if there are no filters
    VoEdit* nameEdit_ = nullptr;       ///< null in a dialog for loading
    const VoFileFilterList filters_;
    int filterIndex_ = 0;
};
