#pragma once

#include "core/files/file_finder.h"
#include "gui/controls/list_box.h"

/// Returns the extension if the filters contain exactly one, otherwise an empty string.
VoString VoGetSingleExtension(const VoFileFilterList& filters);

/// A list of the files in a folder. If the filters allow only one extension, the names are displayed without
/// the extension.
class VoFileListBox final : public VoListBox {
public:
    explicit VoFileListBox(VoControl* parent, const VoString& name = {}, bool showsDirectories = false,
                           bool showsIcons = true);

    /// Lists the files that match `filters`, sorted by name. If the list also shows folders, they come first.
    /// If the folder can't be read, throws a `VoException` and keeps the old list.
    void SetDirectory(const VoString& directory, const VoFileFilterList& filters = {});
    const VoString& GetDirectory() const { return directory_; }
    /// Clears the list until the next call of `SetDirectory`.
    void ClearDirectory();
    /// Restricts "Rename" and "Delete" to files that are inside this folder after links have been resolved.
    void SetRootPath(const VoString& path) { rootPath_ = path; }

    /// Returns null only if the list is empty.
    const VoFoundFile* GetSelectedFile() const;
    /// Returns an empty string if a folder is selected.
    VoString GetSelectedFileName() const;
    VoString GetSelectedFilePath() const;
    /// Returns the name of the selected item as the list displays it, so the extension may be missing.
    VoString GetSelectedText() const;
    /// Returns the index of the item with exactly this name. If it doesn't exist, returns the index of an
    /// item whose name differs only in case and accents, or -1.
    int FindItem(const VoString& name) const override;

    /// Posted when the user selects a file by a click or a key, even if the file was already selected. Not
    /// posted when the user turns the wheel.
    VoNotifyEvent& GetUserSelectionEvent() { return userSelectionEvent_; }

    /// Adds the buttons "Rename" and "Delete" to `layout` or, if it is null, to a new row below the list.
    void CreateButtons(VoLayout* layout = nullptr, bool isFlat = false);

protected:
    void LoadItems(const VoXMLItem&) override {}
    void SelectByInput(const VoInputEvent& event, int index) override;

private:
    class Item;

    const VoFoundFile& GetFile(int index) const;
    VoVector<VoFoundFile> GetFiles() const;
    VoString GetDisplayName(const VoFoundFile& file) const;
    VoContentDataRef CreateContent(const VoFoundFile& file) const;
    void ShowFiles(VoVector<VoFoundFile> files, bool isSameFolder);
    int GetIndexToChange() const;
    void RenameSelected();
    void DeleteSelected();

    const bool showsDirectories_;
    const bool showsIcons_;
    VoString directory_;
    VoString rootPath_ = "/";
    bool hidesExtensions_ = false;
    VoVector<VoFoundFile> files_; ///< the listed files; their items are created on demand
    VoNotifyEvent userSelectionEvent_;
};
