#pragma once

#include "gui/dialogs/file_selector.h"

class VoButton;
class VoEdit;

/// A modal window in which a person chooses a file to load, or names one to save:
///
///     VoFileDialog dialog("songs", true, "Save song", {{"Song", {"xml"}}});
///     if (dialog.ShowModal(&owner) == 1)
///         song.SaveToFile(dialog.GetFilePath());
///
/// Before a file is named that exists already, the person is asked. Dialogs of one name open where the last one
/// was accepted.
class VoFileDialog final : public VoControl {
public:
    VoFileDialog(const VoString& name, bool isSaving, const VoString& caption,
                 const VoFileFilterList& filters = {}, const VoString& rootPath = {},
                 std::uint8_t flags = kVoDirectoryButtons | kVoFileButtons | kVoDirectoryIcons |
                                      kVoFileIcons | kVoNoSameFileIcons);

    /// Absolute.
    VoString GetFilePath() const;
    /// Empty when none is chosen or named. Where the filter has one extension, saved files get it.
    VoString GetFileName() const;
    VoFileSelector& GetSelector() { return *selector_; }
    /// An empty panel above the buttons, for what the caller wants to add.
    VoContainer& GetCustomPanel() { return *custom_; }

    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    void AddPathRow();
    void AddBottomRows(bool isSaving);
    void AddBottomRow(std::initializer_list<VoControl*> controls);
    void ConnectSelector();

    void UpdatePathEdit();
    /// As the selector takes it. With the whole system to choose from, "~" is the user's own folder, and other paths
    /// begin in the one that is shown.
    VoString GetTypedPath(const VoString& text) const;
    /// Tells the person when it can't be done.
    bool GoToFolder(const VoString& path, const VoString& fileName);
    /// Shows a typed folder, or takes a typed file.
    void GoToPath(const VoString& text);
    /// A path counts without Enter, too. False when the person goes on from there, or it leads nowhere.
    bool FollowTypedPath();
    VoString GetFilterCaption(int index) const;
    /// That saved files get; empty when the filter has none or several.
    VoString GetExtension() const;
    void SetFilter(int index);
    void ChooseFilter();
    void TakeSelectedFileName();
    /// A name may be a whole path, where all of the system can be chosen. False when it leads to no file.
    bool FollowTypedName();
    void TellThatNoneIsChosen();
    void Accept();
    /// Asks whether an existing file may be replaced.
    bool MayBeSaved(const VoString& name, const VoString& path, bool exists);

    VoEdit* pathEdit_ = nullptr;
    VoString shownPath_; ///< in `pathEdit_`, before the person typed another one
    VoFileSelector* selector_ = nullptr;
    VoContainer* custom_ = nullptr;
    VoButton* filterButton_ = nullptr; ///< null without filters
    VoEdit* nameEdit_ = nullptr;       ///< null in a dialog to load
    const VoFileFilterList filters_;
    int filter_ = 0;
};
