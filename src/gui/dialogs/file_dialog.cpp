#include "gui/dialogs/file_dialog.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/dialogs/file_actions.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/stack.h"

namespace {

VoContentDataRef MakeText(const VoString& text) {
    return VoContentDataRef({.text = text});
}

VoStatic& AddLabel(VoControl& window, const VoString& name, const VoString& text) {
    VoStatic& label = window.Add<VoStatic>(name, MakeText(VoTranslate(text)));
    label.Hints().ratio.x = 0;
    return label;
}

VoButton& AddIconButton(VoControl& window, const VoString& name, VoStdIcon icon) {
    return window.Add<VoButton>(name, VoContentDataRef({.image = icon}));
}

} // namespace

VoFileDialog::VoFileDialog(const VoString& name, bool isSaving, const VoString& caption,
                           const VoFileFilterList& filters, const VoString& rootPath, std::uint8_t flags)
    : VoControl(nullptr, name), filters_(filters) {
    InitializeWindow(nullptr, caption);
    SetSize(VoGetDialogSize(*this, 3));
    Options().saveOnlyAccepted = true;
    SetHelp(VoTranslate(
        "<p><name>File selection window</name> serves to select a file to save data to or load from. You can "
        "see a file selector in the middle of the window. File selector contains a directory tree you use to "
        "move across the file system. In many cases the range is limited to a subtree to maintain better "
        "organisation. Next to the tree you can see list of files present in selected directory. There is a "
        "splitter between both of them you can use to change size of both of the lists.</p>"));
    AddPathRow();
    selector_ = &Add<VoFileSelector>("fileselector", rootPath, filters, flags);
    SetClientControl(selector_);
    AddBottomRows(isSaving);
    ConnectSelector();
    if (rootPath.IsEmpty())
        selector_->GetTree().OpenHomeFolder();
    if (filterButton_)
        SetFilter(0);
    else
        selector_->Refresh({});
    UpdatePathEdit();
    if (!isSaving)
        selector_->GetFileList().SetFocus();
}

void VoFileDialog::AddPathRow() {
    VoLayout& top = AddLayout(std::make_unique<VoLayoutSide>(VoSide::kTop));
    top.Place(AddLabel(*this, "pathlabel", "Path"));
    pathEdit_ = &Add<VoEdit>("path");
    pathEdit_->Options().enableSaveState = false; // it follows the selector
    pathEdit_->Hints().border.y = 4;
    pathEdit_->SetHelp(VoTranslate(
        "<name>Path</name> contains current path. Write a different one and press enter to get into it."));
    pathEdit_->GetEnterEvent().Connect(*this, [this] { GoToPath(pathEdit_->GetText()); });
    top.Place(*pathEdit_);
}

void VoFileDialog::AddBottomRows(bool isSaving) {
    VoStatic* nameLabel = nullptr;
    if (isSaving) {
        nameLabel = &AddLabel(*this, "filenamelabel", "Filename");
        nameEdit_ = &Add<VoEdit>("filename");
        nameEdit_->Hints().border.y = 4;
        nameEdit_->SetHelp(
            VoTranslate("<name>Filename</name> contains current filename to save data to. It is modified "
                        "automatically when you select an existing file or you can modify it manually."));
        nameEdit_->SetFocus();
    }
    if (!filters_.empty()) {
        filterButton_ = &Add<VoButton>("filter");
        filterButton_->SetEnabled(filters_.size() > 1);
        filterButton_->SetHelp(VoTranslate(
            "<name>Filter button</name> changes current filter, which modifies files shown in the "
            "file list. It may also define resulting file extension."));
        filterButton_->GetClickEvent().Connect(*this, [this] { ChooseFilter(); });
    }
    custom_ = &Add<VoContainer>("custom");
    VoButton& ok = AddIconButton(*this, "ok", VoStdIcon::kOk);
    ok.SetDefault();
    ok.GetClickEvent().Connect(*this, [this] { Accept(); });
    VoButton& cancel = AddIconButton(*this, "cancel", VoStdIcon::kCancel);
    cancel.SetModalValue(VoModalValue::kCancel);

    // From the lowest row upwards.
    AddBottomRow({&ok, &cancel});
    AddBottomRow({custom_});
    if (filterButton_)
        AddBottomRow({filterButton_});
    if (nameEdit_)
        AddBottomRow({nameLabel, nameEdit_});
}

void VoFileDialog::AddBottomRow(std::initializer_list<VoControl*> controls) {
    VoLayout& row = AddLayout(std::make_unique<VoLayoutSide>(VoSide::kBottom));
    for (VoControl* control : controls)
        row.Place(*control);
}

void VoFileDialog::ConnectSelector() {
    selector_->GetDirectoryEvent().Connect(*this, [this] { UpdatePathEdit(); });
    for (VoNotifyEvent* byHand :
         {&selector_->GetListClickEvent(), &selector_->GetFileList().GetSelectionEvent()})
        byHand->Connect(*this, [this] { TakeSelectedFileName(); });
    selector_->GetFileChosenEvent().Connect(*this, [this] {
        TakeSelectedFileName();
        Accept();
    });
}

// Folders

void VoFileDialog::UpdatePathEdit() {
    pathEdit_->SetText(selector_->GetPath());
}

void VoFileDialog::GoToPath(const VoString& path) {
    const VoDirectoryTreeDynamic* const folder = selector_->GetTree().FindItemByPath(path);
    if (!folder || !VoDirectoryExists(folder->GetPath())) {
        VoShowErrorBox(MakeText(VoTranslate("Sorry, this directory is not accessible.")), this);
        return;
    }
    selector_->SetPath(path, {});
    UpdatePathEdit();
}

// Filters

VoString VoFileDialog::GetFilterCaption(int index) const {
    const VoFileFilter& filter = filters_[static_cast<std::size_t>(index)];
    const VoString extensions = VoJoinStrings(filter.extensions, ";");
    return extensions.IsEmpty() ? filter.description : VoFormat("{0} ({1})", filter.description, extensions);
}

VoString VoFileDialog::GetExtension() const {
    return filters_.empty() ? VoString() : VoGetOnlyExtension({filters_[static_cast<std::size_t>(filter_)]});
}

void VoFileDialog::SetFilter(int index) {
    filter_ = index;
    selector_->SetFilters({filters_[static_cast<std::size_t>(index)]});
    filterButton_->SetContent(MakeText(GetFilterCaption(index)));
}

void VoFileDialog::ChooseFilter() {
    VoMenu menu;
    for (int index = 0; index < static_cast<int>(filters_.size()); ++index)
        menu.AddItem(MakeText(GetFilterCaption(index)), index);
    menu.ShowModal(this);
    if (menu.GetChosenCommand() >= 0)
        SetFilter(menu.GetChosenCommand());
}

// Files

VoString VoFileDialog::GetFileName() const {
    if (!nameEdit_)
        return selector_->GetSelectedFileName();
    const VoString name = nameEdit_->GetText(), extension = GetExtension();
    VoString visible = name;
    visible.Trim();
    if (visible.IsEmpty())
        return {};
    return extension.IsEmpty() ? name : name + "." + extension;
}

VoString VoFileDialog::GetFilePath() const {
    return VoJoinPath(selector_->GetDirectoryPath(), GetFileName());
}

/// Without the extension that it gets anyway.
void VoFileDialog::TakeSelectedFileName() {
    VoString name = selector_->GetSelectedFileName();
    if (!nameEdit_ || name.IsEmpty())
        return;
    const VoString extension = "." + GetExtension();
    const int length = name.GetLength() - extension.GetLength();
    if (extension.GetLength() > 1 && length > 0 && VoSameName(name.Substring(length), extension))
        name = name.Substring(0, length);
    nameEdit_->SetText(name);
}

void VoFileDialog::Accept() {
    const VoString name = GetFileName(), path = GetFilePath();
    const bool exists = VoPathExists(path);
    if (name.IsEmpty() || VoDirectoryExists(path) || (!nameEdit_ && !exists)) {
        VoShowInformationBox(MakeText(VoTranslate("You have to select a file.")), this);
        return;
    }
    if (nameEdit_ && !MayBeSaved(name, path, exists))
        return;
    EndModal(static_cast<int>(VoModalValue::kOk));
}

bool VoFileDialog::MayBeSaved(const VoString& name, const VoString& path, bool exists) {
    try {
        VoCheckFileName(name);
    } catch (const VoException& failure) {
        VoShowErrorBox(MakeText(failure.GetMessage()), this);
        return false;
    }
    const VoString question = VoTranslate("Are you sure you want to rewrite file \"{0}\"?");
    return !exists || VoShowQuestionBox(MakeText(VoFormat(question, path)), this, false);
}

// State

bool VoFileDialog::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    if (filters_.size() > 1)
        state.SetInteger("filterindex", filter_);
    return true;
}

void VoFileDialog::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    const int filter = state.GetInteger("filterindex", -1);
    if (filters_.size() > 1 && filter >= 0 && filter < static_cast<int>(filters_.size()))
        SetFilter(filter);
    if (nameEdit_) {
        nameEdit_->SetSelection(0, nameEdit_->GetText().GetLength()); // to type another one at once
        selector_->SelectFile(GetFileName());
    }
    UpdatePathEdit();
}
