/*
 * Keeps the file selector and the panel's copy of the file in step, in both directions. A choice
 * by hand goes from the selector into `file` and on to `PlayFile`; loaded settings go from `file`
 * to the selector through `ShowSettings`.
 */
#include "plugins/editors/instrument_editor.h"

VoFileSelector& VoInstrumentEditor::AddSelector(VoControl& parent, const VoString& name,
                                                const VoString& rootPath, const VoFileFilterList& filters,
                                                std::uint8_t flags, int rows, const VoString& help) {
    auto& selector = parent.Add<VoFileSelector>(name, rootPath, filters, flags);
    selector_ = &selector;
    selector.SetPath(file.subPath, file.name);
    selector.SetHelp(help);
    selector.SetMinVisibleRows(rows);
    // Connected only after `SetPath` above, so showing the initial file cannot start it.
    Connect(selector.GetChangeEvent(), [this] { PlaySelectedFile(); });
    // In place of a missing file, the list shows another one as selected: a click on it chooses it.
    Connect(selector.GetListClickEvent(), [this] {
        if (!HasSound())
            PlaySelectedFile();
    });
    return selector;
}

void VoInstrumentEditor::PlaySelectedFile() {
    if (!selector_)
        return;
    // `file` must be filled before `PlayFile`, which takes it from there.
    file.subPath = selector_->GetPath();
    file.name = selector_->GetSelectedFileName();
    PlayFile();
    OnSettingsLoaded();
}

void VoInstrumentEditor::PlayFirstFile() {
    if (!HasSound() && (file.name.IsEmpty() || ShowsFile()))
        PlaySelectedFile();
}

void VoInstrumentEditor::ShowSettings() {
    // A selector that already shows the file is left alone.
    if (selector_ && !ShowsFile())
        selector_->SetPath(file.subPath, file.name);
}

bool VoInstrumentEditor::ShowsFile() const {
    return selector_ && selector_->GetPath() == file.subPath && selector_->GetSelectedFileName() == file.name;
}
