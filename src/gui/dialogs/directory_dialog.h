#pragma once

#include "gui/control/panel.h"
#include "gui/dialogs/directory_tree.h"

class VoEdit;
class VoStatic;

/// A modal window in which the user chooses a folder below a root folder. The user can also create, rename
/// and delete folders there.
class VoDirectoryDialog final : public VoWindow {
public:
    VoDirectoryDialog(const VoString& name, const VoString& caption, const VoString& rootPath);

    VoDirectoryTreeControl& GetTree() { return tree_; }
    /// Returns an empty panel above the buttons, to which the caller can add controls.
    VoContainer& GetCustomPanel() { return customPanel_; }

private:
    VoDirectoryTreeControl& tree_;
    VoContainer& customPanel_;
};

/// An edit for the path of a folder, with a button that opens a dialog for choosing the folder. The path is
/// relative to a root folder. If the folder doesn't exist, a label says so.
class VoDirectoryEdit final : public VoContainer {
public:
    /// If `rootPath` is empty, the paths are absolute.
    explicit VoDirectoryEdit(VoControl* parent, const VoString& name = {}, const VoString& rootPath = {});

    const VoString& GetPath() const;
    /// Returns the absolute path, in which "~" is replaced by the home folder.
    VoString GetFullPath() const;
    void SetFullPath(const VoString& path);
    /// Updates the label. Call this function when the folder may have appeared or disappeared. If the control
    /// is disabled, hides the label and doesn't access the folder, because a network disk that doesn't
    /// respond would block the program.
    void ShowWhetherFolderExists();

    /// Posted when the path is complete: the user has pressed Enter, stopped typing for a moment, or chosen a
    /// folder in the dialog. If the user has only deleted the path, the event waits for Enter, because
    /// another path may follow.
    VoNotifyEvent& GetPathEnteredEvent() { return pathEnteredEvent_; }

    void OnTimer() override;
    void LoadState(const VoXMLItem& state) override;

private:
    void ChooseDirectory();
    void ConfirmPath();

    VoEdit& edit_;
    VoStatic& missingLabel_; ///< only visible if the folder doesn't exist
    const VoString rootPath_;
    VoNotifyEvent pathEnteredEvent_;
};
