/*
 * Shows one signal editor per oscillator shape of a modulation plug-in. ReadSettings copies the
 * shapes into `shapes_`, the editors work on these copies, and each change is passed back through
 * EditSettings. The plug-in also receives pointers to the editors, which OnClosed withdraws.
 */
#include "plugins/panels/modulation_panel.h"

#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "gui/editors/signal_editor.h"
#include "gui/layout/stack.h"

void VoModulationPanel::ReadSettings() {
    // Assigns to the existing elements, because the editors and their handlers refer to them.
    // Replacing the container could leave those references dangling.
    for (std::size_t i = 0; i < shapes_.size(); ++i)
        shapes_[i] = plugin_.GetShape(static_cast<int>(i));
}

void VoModulationPanel::CreateControls(VoControl& parent) {
    // A single shape fills the whole panel and needs no numbered caption.
    if (shapes_.size() == 1) {
        VoSignalGeneratorEditor& editor = AddShapeEditor(parent, VoString::FromLiteral(name_), 0);
        editor.SetHelp(VoTranslate(VoString::FromLiteral(help_)));
        parent.SetClientControl(&editor);
        return;
    }
    VoLayout& column = parent.AddLayout<VoLayoutClient>(VoAxis::kVertical);
    for (int i = 0; i < plugin_.GetShapeCount(); ++i) {
        VoSignalGeneratorEditor& editor = AddShapeEditor(parent, VoFormat("signaleditor{0}", i), i);
        // Indices start at 0 but captions at 1, so index 0 becomes "Oscillator 1".
        editor.SetCaption(VoFormat(VoTranslate("Oscillator {0} shape"), i + 1), VoCaptionType::kSmall);
        editor.SetHelp(VoFormat(
            VoTranslate("<name>Oscillator {0} shape</name> defines shape of an oscillator."), i + 1));
        column.Place(editor);
    }
}

VoSignalGeneratorEditor& VoModulationPanel::AddShapeEditor(VoControl& parent, const VoString& name,
                                                           int index) {
    VoSignalGenerator& shape = shapes_[index];
    auto& editor = parent.Add<VoSignalGeneratorEditor>(name, &shape);
    Connect(editor.GetChangeEvent(),
            [this, index, &shape] { EditSettings([&] { plugin_.SetShape(index, shape); }); });
    plugin_.ExposeShapeEditorToHost(index, &editor);
    return editor;
}

void VoModulationPanel::OnClosed() {
    // Otherwise the plug-in would keep pointers to editors that no longer exist.
    for (int i = 0; i < plugin_.GetShapeCount(); ++i)
        plugin_.ExposeShapeEditorToHost(i, nullptr);
}
