#pragma once

#include "core/files/file_finder.h"
#include "gui/controls/list_box.h"

/// The extension that the filters have in common when there is no other; empty otherwise.
VoString VoGetOnlyExtension(const VoFileFilterList& filters);

/// Shows what is in a folder. Where only one extension is listed, names are shown without it.
class VoFileListBox final : public VoListBox {
public:
    explicit VoFileListBox(VoControl* parent, const VoString& name = {}, bool showsDirectories = false,
                           bool showsIcons = true);

    /// Folders first, then the files that a filter accepts, all sorted by name. Raises a `VoException`, and
    /// goes on showing what it did, when the folder can't be read.
    void SetDirectory(const VoString& directory, const VoFileFilterList& filters = {});
    const VoString& GetDirectory() const { return directory_; }
    /// Shows nothing until a folder is set again.
    void ClearDirectory();
    /// The buttons change nothing outside of this folder, not even where a link leads there.
    void SetRootPath(const VoString& path) { rootPath_ = path; }

    /// Null only in an empty list: one entry always is the current one.
    const VoFoundFile* GetSelectedFile() const;
    /// Empty for a folder.
    VoString GetSelectedFileName() const;
    VoString GetSelectedFilePath() const;
    /// The name as it is shown.
    VoString GetSelectedText() const;
    /// The entry of exactly that name, or else one whose name differs only in case and accents; or -1.
    int FindItem(const VoString& name) const override;

    /// A person clicked on an entry, or went there by keys. The wheel only looks.
    VoNotifyEvent& GetPickEvent() { return picked_; }

    /// Adds "Rename" and "Delete" to a layout, or else to one below the list.
    void CreateButtons(VoLayout* layout = nullptr, bool isFlat = false);

protected:
    void LoadItems(const VoXMLItem&) override {}
    void SelectByInput(const VoInputEvent& event, int index) override;

private:
    class Item;

    const VoFoundFile& GetFile(int index) const;
    VoVector<VoFoundFile> GetFiles() const;
    VoString GetText(const VoFoundFile& file) const;
    VoContentDataRef MakeContent(const VoFoundFile& file) const;
    void ShowFiles(VoVector<VoFoundFile> files, bool isSameFolder);
    int GetIndexToChange() const;
    void RenameSelected();
    void DeleteSelected();

    const bool showsDirectories_;
    const bool showsIcons_;
    VoString directory_;
    VoString rootPath_ = "/";
    bool hidesExtensions_ = false;
    VoVector<VoFoundFile> files_; ///< for items that aren't made yet; the others hold theirs
    VoNotifyEvent picked_;
};
