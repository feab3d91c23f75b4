#pragma once

#include "gui/controls/tree_control.h"
#include "gui/dialogs/file_actions.h"

#include <optional>

/// A folder, or a file, in a tree of folders. What is in it is listed when it is opened.
class VoDirectoryTreeDynamic final : public VoTreeItem {
public:
    struct Options {
        bool listsFiles = false;
        bool showsIcons = false;
    };

    /// The root of a tree. The empty path is the root of the file system.
    VoDirectoryTreeDynamic(const VoString& path, Options options);

    void EnsureChildren() override;
    bool HasChildren() const override;
    void ReleaseChildren() override;
    /// Also a folder that was made since the others were listed, or that lies in one that can be entered but not
    /// listed.
    VoTreeItem* FindChild(const VoString& name) override;
    /// Shows what has come or gone since the folder was listed. What is open below it stays so.
    void Update();

    bool IsRoot() const { return !GetParent(); }
    Options GetOptions() const { return options_; }
    VoString GetPath() const;
    /// From the root on; the path itself in a tree of the whole file system.
    VoString GetRelativePath() const;

    VoString GetName() const override { return name_; }
    void SetName(const VoString& name);
    VoContentDataRef GetContent() const override;
    void SetContent(const VoContentDataRef& content) { content_ = content; }

private:
    VoDirectoryTreeDynamic(const VoString& name, bool isFile, Options options)
        : name_(name), options_(options), isFile_(isFile) {}
    void List();
    void ListEntries(const VoString& path, bool files);

    VoString name_; ///< of the root its path
    Options options_;
    bool isFile_ = false;
    bool isListed_ = false;
    mutable std::optional<bool> hasChildren_;         ///< while they aren't listed
    mutable std::optional<VoContentDataRef> content_; ///< made when it is shown for the first time
};

/// Shows the folders below another one.
class VoDirectoryTreeControl final : public VoTreeControl {
public:
    explicit VoDirectoryTreeControl(VoControl* parent, const VoString& name = {},
                                    const VoString& rootPath = {}, bool listsFiles = false,
                                    bool showsIcons = true);

    /// The empty path is the root of the file system.
    void SetRootPath(const VoString& path);
    VoString GetRootPath() const { return GetRootItem().GetPath(); }
    /// What the row of the root shows, at first "Root".
    void SetItemContent(const VoContentDataRef& content);
    VoContentDataRef GetItemContent() const { return GetRootItem().GetContent(); }

    /// The root path when nothing is selected.
    VoString GetSelectedPath() const { return GetSelectedItem().GetPath(); }
    /// From the root on, and empty for the root itself. In a tree of the whole file system paths are absolute.
    VoString GetSelectedRelativePath() const { return GetSelectedItem().GetRelativePath(); }
    /// Follows a path from the root on; null when it leads nowhere. Names that differ only in case and accents
    /// are found when there are no others.
    VoDirectoryTreeDynamic* FindItemByPath(const VoString& relativePath) const;
    /// Answers false, and changes nothing, when there is no such folder.
    bool SelectPath(const VoString& relativePath, VoNotify notify);
    /// The path may also be one from the root on.
    void SelectAbsolutePath(const VoString& path, VoNotify notify);
    /// Selects a folder and shows what is in it, without a notification.
    void OpenFolder(const VoString& relativePath);
    /// Shows the folders that are in the selected one by now.
    void UpdateSelected();
    /// Goes on from the selected folder towards one below it, as far as folders are open, without a notification.
    void SelectTowards(const VoString& relativePath);

    /// Adds "Create", "Rename" and "Delete" to a layout, or else to one below the tree.
    void CreateButtons(VoLayout* layout = nullptr, bool isFlat = false);

protected:
    void LoadItems(const VoXMLItem&) override {}

private:
    VoDirectoryTreeDynamic& GetRootItem() const { return static_cast<VoDirectoryTreeDynamic&>(*GetRoot()); }
    VoDirectoryTreeDynamic& GetSelectedItem() const;
    /// Not of the root.
    VoFilePlace GetPlaceOf(const VoDirectoryTreeDynamic& item) const;
    void CreateDirectory();
    void RenameSelected();
    void DeleteSelected();
    void NotifySelection();
};
