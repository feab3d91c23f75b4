#pragma once

#include "gui/control/panel.h"
#include "gui/dialogs/directory_tree.h"

class VoEdit;

/// A modal window in which a person chooses a folder below a root, and makes, renames and deletes others.
class VoDirectoryDialog final : public VoWindow {
public:
    VoDirectoryDialog(const VoString& name, const VoString& caption, const VoString& rootPath);

    VoDirectoryTreeControl& GetTree() { return tree_; }
    /// An empty panel above the buttons, for what the caller wants to add.
    VoContainer& GetCustomPanel() { return custom_; }

private:
    VoDirectoryTreeControl& tree_;
    VoContainer& custom_;
};

/// The path of a folder from a root on, to be typed or chosen in a dialog.
class VoDirectoryEdit final : public VoContainer {
public:
    /// With an empty root path, paths are absolute.
    explicit VoDirectoryEdit(VoControl* parent, const VoString& name = {}, const VoString& rootPath = {});

    const VoString& GetPath() const;
    /// The same as an absolute path.
    VoString GetFullPath() const;
    void SetFullPath(const VoString& path);

    /// The path is complete: somebody has typed no more for a moment, pressed Enter, or chosen a folder in the dialog.
    VoNotifyEvent& GetRestEvent() { return rested_; }

    void OnTimer() override;
    void LoadState(const VoXMLItem& state) override;

private:
    void ChooseDirectory();

    VoEdit& edit_;
    const VoString rootPath_;
    VoNotifyEvent rested_;
};
