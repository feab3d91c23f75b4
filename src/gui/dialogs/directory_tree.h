#pragma once

#include "gui/controls/tree_control.h"
#include "gui/dialogs/file_actions.h"

#include <optional>

/// A folder or a file in a tree of folders. The contents of a folder are only read from the disk when they
/// are needed.
class VoDirectoryTreeDynamic final : public VoTreeItem {
public:
    struct Options {
        bool listsFiles = false;
        bool showsIcons = false;
    };

    /// Creates the root of a tree. An empty path stands for the root of the file system.
    VoDirectoryTreeDynamic(const VoString& path, Options options);

    void CreateChildrenIfNeeded() override;
    bool HasChildren() const override;
    void ReleaseChildren() override;
    /// Unlike the base class, also finds a folder that was created after its parent was listed, and a folder
    /// whose parent can't be listed.
    VoTreeItem* FindChild(const VoString& name) override;
    /// Lists the folder again. Subfolders that are open stay open.
    void ReloadChildren();

    bool IsRoot() const { return !GetParent(); }
    Options GetOptions() const { return options_; }
    VoString GetPath() const;
    /// Returns the path relative to the root of the tree. In a tree of the whole file system it is the
    /// absolute path.
    VoString GetRelativePath() const;

    VoString GetName() const override { return name_; }
    void SetName(const VoString& name);
    VoContentDataRef GetContent() const override;
    void SetContent(const VoContentDataRef& content) { content_ = content; }

private:
    VoDirectoryTreeDynamic(const VoString& name, bool isFile, Options options)
        : name_(name), options_(options), isFile_(isFile) {}
    void AppendAllEntries();
    void AppendEntries(const VoString& path, bool areFiles);

    VoString name_; ///< the full path if the item is the root
    Options options_;
    bool isFile_ = false;
    bool areChildrenListed_ = false;
    mutable std::optional<bool> hasChildren_;         ///< cached until the children are listed
    mutable std::optional<VoContentDataRef> content_; ///< created when it is needed for the first time
};

/// A tree of the folders below a root folder.
class VoDirectoryTreeControl final : public VoTreeControl {
public:
    explicit VoDirectoryTreeControl(VoControl* parent, const VoString& name = {},
                                    const VoString& rootPath = {}, bool listsFiles = false,
                                    bool showsIcons = true);

    /// An empty path stands for the root of the file system.
    void SetRootPath(const VoString& path);
    VoString GetRootPath() const { return GetRootItem().GetPath(); }
    /// Sets the content of the root item. By default it displays "Root".
    void SetItemContent(const VoContentDataRef& content);
    VoContentDataRef GetItemContent() const { return GetRootItem().GetContent(); }

    /// Returns the root path if nothing is selected.
    VoString GetSelectedPath() const { return GetSelectedFolder().GetPath(); }
    /// Returns the path relative to the root, which is empty for the root itself. In a tree of the whole file
    /// system it is the absolute path.
    VoString GetSelectedRelativePath() const { return GetSelectedFolder().GetRelativePath(); }
    /// Returns null if the path doesn't exist. Also accepts names that differ only in case and accents, if
    /// there is no exact match.
    VoDirectoryTreeDynamic* FindItemByPath(const VoString& relativePath) const;
    /// Selects a folder and opens its ancestors. Returns false and changes nothing if the folder doesn't
    /// exist.
    bool SelectPath(const VoString& relativePath, VoNotify notify);
    /// Selects a folder by its absolute path. Also accepts a path that is relative to the root.
    void SelectAbsolutePath(const VoString& path, VoNotify notify);
    /// Selects and opens a folder without posting an event.
    void OpenFolder(const VoString& relativePath);
    /// Lists the subfolders of the selected folder again.
    void ReloadSelectedFolder();
    /// If an ancestor of a folder is selected, moves the selection down to this folder, or to the first
    /// closed folder on the way. Otherwise does nothing. Posts no event.
    void SelectNearestVisibleFolder(const VoString& relativePath);

    /// Adds the buttons "Create", "Rename" and "Delete" to `layout` or, if it is null, to a new row below the
    /// tree.
    void CreateButtons(VoLayout* layout = nullptr, bool isFlat = false);

protected:
    void LoadItems(const VoXMLItem&) override {}

private:
    VoDirectoryTreeDynamic& GetRootItem() const { return static_cast<VoDirectoryTreeDynamic&>(*GetRoot()); }
    VoDirectoryTreeDynamic& GetSelectedFolder() const;
    /// `item` must not be the root.
    VoFileLocation GetLocation(const VoDirectoryTreeDynamic& item) const;
    void CreateDirectory();
    void RenameSelected();
    void DeleteSelected();
    void NotifySelection();
};
