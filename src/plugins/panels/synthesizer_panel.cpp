/*
 * Edits a synthesizer by means of a private copy, `editedSynthesizer_`. The controls change this
 * copy, and callbacks then transfer just the affected object or mixer input to the plug-in within
 * `EditSettings`. In the other direction, `ReadSettings` refreshes the copy, and `UpdateControls`
 * shows it. One index identifies a mixer input, its row and its group of editors, so all three
 * must have the same order. The editors exist as long as the panel object, but the links to the
 * mixer controls are dropped when the panel closes.
 */
#include "plugins/panels/synthesizer_panel.h"

#include "core/clipboard/clipboard.h"
#include "core/table_row.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/value_kinds.h"
#include "graphics/icons.h"
#include "gui/controls/menu.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "plugins/panels/bound_value.h"
#include "plugins/panels/generator/band_pass_editor.h"
#include "plugins/panels/generator/envelope_editor.h"
#include "plugins/panels/generator/noise_editor.h"
#include "plugins/panels/generator/oscillator_editor.h"

namespace {

/// The names of the mixer modes, in the order of `VoMixerMode`.
constexpr const char* kModeNames[] = {"Add", "Ring", "Freq"};

VoContentDataRef GetModeContent(VoMixerMode mode) {
    return VoString::FromLiteral(VoGetTableRow(kModeNames, mode));
}

// Copying and pasting both get their format here, so they agree on the same name.
std::uint32_t GetClipboardFormat() {
    return VoRegisterClipboardFormat("vomixersource");
}

} // namespace

// The groups must be added in the order of the mixer inputs, because the eye button of input i
// shows group i. With four oscillators, group 4 belongs to the first noise generator.
VoSynthesizerPanel::VoSynthesizerPanel(VoSynthesizer4NNAudioStreamPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    for (auto& oscillator : editedSynthesizer_.oscillators)
        AddEditorGroup<VoOscillatorAudioSource, VoOscillatorEditor>(oscillator);
    for (auto& noise : editedSynthesizer_.noises)
        AddEditorGroup<VoNoiseGeneratorAudioSource, VoNoiseEditor>(noise);
}

template <class Source, class Editor>
void VoSynthesizerPanel::AddEditorGroup(VoSynthesizer::Chain<Source>& chain) {
    // The reference stays valid because `AddEditor` appends only to this group, not to
    // `editorGroups_`. The order of the calls is the order of the editors on the screen.
    EditorGroup& editors = editorGroups_.emplace_back();
    AddEditor<Editor>(editors, chain.source);
    AddEditor<VoVolumeEnvelopeEditor>(editors, chain.envelope);
    AddEditor<VoBandPassEditor>(editors, chain.filter);
}

template <class Editor, class Object>
void VoSynthesizerPanel::AddEditor(EditorGroup& group, Object& object) {
    group.push_back(std::make_unique<Editor>(object));
    // The callback keeps a reference to the object, which must outlive the editor. This holds
    // because the object is part of `editedSynthesizer_`, which `ReadSettings` fills in place, and
    // which is declared before `editorGroups_` and thus destroyed after it.
    Connect(object.changed, [this, &object] { EditSettings([&] { plugin_.CopyObjectSettings(object); }); });
}

// Creates the controls of all groups at once, so selecting another input only changes their
// visibility. The mixer is created first, because the layout takes the children in their order and
// the mixer belongs at the top.
void VoSynthesizerPanel::CreateControls(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("objects");
    parent.SetClientControl(&column);
    CreateMixerPanel(column);
    for (const EditorGroup& group : editorGroups_)
        for (const auto& editor : group)
            editor->CreateControls(column);
    VoLayout& layout = column.AddLayout<VoLayoutClient>(VoAxis::kVertical);
    for (const auto& control : column.GetChildren())
        layout.Place(*control);
    ShowSelectedEditorGroup();
}

void VoSynthesizerPanel::CreateMixerPanel(VoControl& parent) {
    const VoString& name = editedSynthesizer_.mixer.typeName;
    auto& panel = parent.Add<VoPanel>(name + "mixertrackerpanel");
    panel.SetCaption(editedSynthesizer_.mixer.name, VoCaptionType::kSmall);
    panel.GetLayoutHints().stretchFactor.y = 0;
    panel.SetHelp(VoTranslate(
        "<name>Mixer panel</name> provides mixer parameters for a set of signal sources. <img icon=eye> "
        "button shows sound source editor below the mixer. Checkbox next to it enables or disables output "
        "from the source. Volume and panorama trackers follow the checkbox. Next to them is a mode button, "
        "which defines how the source is combined with the sources above: Add mixes them, Ring multiplies "
        "them, and Freq uses the source to modulate their frequency. The last two buttons copy and paste all "
        "settings of the source."));
    // The number of columns must equal the number of controls that `CreateMixerRow` places for an
    // input: eye, checkbox, volume, panorama, mode, copy and paste. Otherwise the rows would shift
    // against each other.
    panel.AddLayout<VoLayoutGrid>(7);
    // The rows must exist before the loop, because `CreateMixerRow` stores its links by index.
    mixerRows_ = std::vector<MixerRow>(editedSynthesizer_.mixer.inputs.size());
    for (std::size_t i = 0; i < mixerRows_.size(); ++i)
        CreateMixerRow(panel, i);
    // `selectedGroup_` isn't reset when the panel closes, so a reopened panel shows the same input
    // again. If this call fires the change event, `SelectEditorGroup` ignores it, because the
    // index is unchanged.
    eyeBoxes_.Select(*mixerRows_[selectedGroup_].eyeBox);
    panel.AdaptSize();
}

void VoSynthesizerPanel::CreateMixerRow(VoPanel& panel, std::size_t inputIndex) {
    VoAudioGeneratorObject& input = *editedSynthesizer_.mixer.inputs[inputIndex];
    const VoString source = input.GetDescription();
    // This is the grid that `CreateMixerPanel` has just added. Another layout added to the panel
    // in between would be used instead.
    VoLayout& grid = *panel.GetLayouts().back();
    const auto getControlName = [&](const VoString& word) {
        return editedSynthesizer_.mixer.typeName + word +
               VoString::FromInt64(static_cast<std::int64_t>(inputIndex));
    };
    // The help of the checkbox mentions the source twice, as {0} and {1}, so the description is
    // passed for both. The other texts use only {0}.
    const auto getHelp = [&](const VoString& text) { return VoFormat(VoTranslate(text), source, source); };
    // Prevents the control from growing horizontally, and returns its hints so that the caller can
    // change this.
    const auto place = [&](VoControl& control) -> VoLayoutHints& {
        grid.Place(control);
        control.GetLayoutHints().stretchFactor.x = 0;
        return control.GetLayoutHints();
    };
    // `input` belongs to `editedSynthesizer_`, so the reference remains valid after this method
    // returns.
    const auto edit = [this, &input] { EditSettings([&] { plugin_.CopyMixerInputSettings(input); }); };

    auto& eye = panel.Add<VoCheckBox>(getControlName("visibility"));
    eye.SetStateIcon(VoStdIcon::kEye, eye.GetStyleValue(VoStdColor::kShape));
    eye.GetOptions().isTabStop = false;
    eye.SetHelp(getHelp(
        "<name><img icon=eye> button</name> shows <reference>{0}</reference> editor below the mixer."));
    Connect(eye.GetChangeEvent(), [this, inputIndex] { SelectEditorGroup(inputIndex); });
    eyeBoxes_.Add(eye);
    mixerRows_[inputIndex].eyeBox = &eye;
    place(eye);

    auto& enable = panel.Add<VoCheckBox>(getControlName("enable"), VoContentDataRef(),
                                         VoValueSource<int>::FromVariable(input.mixerInput.enabled));
    enable.SetHelp(
        getHelp("<name>{0} checkbox</name> enables or disables output from <reference>{1}</reference>."));
    Connect(enable.GetChangeEvent(), edit);
    place(enable);

    // Overrides the factor of 0 from `place`, so the volume slider takes the spare width of the
    // row.
    place(AddSlider(panel, getControlName("volume"),
                    VoBindValue(VoValueVolume(1.0, 0.0, 2.0), input.mixerInput.volume),
                    getHelp("<name>Volume tracker</name> defines volume of <reference>{0}</reference>."),
                    edit))
        .stretchFactor.x = 100;
    VoTracker& pan = AddSlider(
        panel, getControlName("pan"), VoBindValue(VoValuePan(), input.mixerInput.pan),
        getHelp("<name>Panorama tracker</name> defines panorama of <reference>{0}</reference>."), edit);
    pan.SetMinimalClientSize({80, 0});
    place(pan);

    VoButton& mode = AddButton(panel, getControlName("mode"), GetModeContent(input.mixerInput.mode),
                               getHelp("<name>Mode button</name> defines how <reference>{0}</reference> is "
                                       "combined with the sources above."),
                               [this, inputIndex] { ShowModeMenu(inputIndex); });
    mode.SetFont(VoStdFont::kSmall);
    mode.SetMinimalClientSize({30, 0});
    // The first input has no sources above it with which it could be combined.
    mode.SetEnabled(inputIndex > 0);
    mixerRows_[inputIndex].modeButton = &mode;
    place(mode);

    const auto addClipboardButton = [&](const VoString& word, VoStdIcon icon, auto click) {
        VoButton& button = AddButton(panel, getControlName(word), icon, {}, click);
        button.SetControlType(VoControlType::kNoBackground);
        place(button);
    };
    addClipboardButton("copy", VoStdIcon::kClipboardCopy,
                       [this, inputIndex] { CopyInputToClipboard(inputIndex); });
    addClipboardButton("paste", VoStdIcon::kClipboardPaste,
                       [this, inputIndex] { PasteInputFromClipboard(inputIndex); });
}

// The mode buttons get their text here because, unlike the checkboxes and sliders of the mixer,
// they aren't bound to a variable. Once the panel is closed, `mixerRows_` is empty and the loop
// does nothing.
void VoSynthesizerPanel::UpdateControls() {
    for (const EditorGroup& group : editorGroups_)
        for (const auto& editor : group)
            editor->UpdateControls();
    for (std::size_t i = 0; i < mixerRows_.size(); ++i)
        if (VoButton* const mode = mixerRows_[i].modeButton)
            mode->SetContent(GetModeContent(editedSynthesizer_.mixer.inputs[i]->mixerInput.mode));
}

void VoSynthesizerPanel::OnClosed() {
    mixerRows_.clear();
    eyeBoxes_.Clear();
}

// The new index is stored in any case, so a selection without a parent control takes effect when
// the controls are created. Changing from 0 to 2 continues, because the old index differs, but
// selecting 2 again returns early. The layout is updated before the host is notified, since the
// new editors may need a different amount of space.
void VoSynthesizerPanel::SelectEditorGroup(std::size_t index) {
    if (std::exchange(selectedGroup_, index) == index || !GetParent())
        return;
    ShowSelectedEditorGroup();
    GetParent()->UpdateLayout();
    const VoPlugin::EditScope edit(plugin_);
    plugin_.NotifyHost(kVoPanelChanged);
}

void VoSynthesizerPanel::ShowSelectedEditorGroup() {
    for (std::size_t i = 0; i < editorGroups_.size(); ++i)
        for (const auto& editor : editorGroups_[i])
            editor->SetVisible(i == selectedGroup_);
}

void VoSynthesizerPanel::ShowModeMenu(std::size_t inputIndex) {
    if (inputIndex >= mixerRows_.size())
        return;
    VoMenu menu(nullptr, "MixerModeMenu");
    // The command of each item is the numeric value of its mode, which allows the cast below: 0 is
    // Add, 1 is Ring and 2 is Freq.
    for (int mode = 0; mode < std::ssize(kModeNames); ++mode)
        menu.AddItem(GetModeContent(static_cast<VoMixerMode>(mode)), mode);
    menu.SetSelected(static_cast<int>(editedSynthesizer_.mixer.inputs[inputIndex]->mixerInput.mode),
                     VoNotify::kNo);
    // The panel can be destroyed while the menu is open. The link detects this, so it must be
    // tested before any member is used again.
    const VoLink<VoSettingsPanel> self(this);
    if (menu.ShowModal(mixerRows_[inputIndex].modeButton) != 1 || !self)
        return;
    VoAudioGeneratorObject& input = *editedSynthesizer_.mixer.inputs[inputIndex];
    input.mixerInput.mode = static_cast<VoMixerMode>(menu.GetChosenCommand());
    UpdateControls();
    EditSettings([&] { plugin_.CopyMixerInputSettings(input); });
}

// Saves the panel's copy of the input, in an element that is named after the type of the source.
void VoSynthesizerPanel::CopyInputToClipboard(std::size_t inputIndex) const {
    const VoAudioGeneratorObject& input = *editedSynthesizer_.mixer.inputs[inputIndex];
    VoXMLItem settings(input.typeName);
    VoMixerAudioFilter::SaveInput(input, settings);
    settings.WriteToClipboard(GetClipboardFormat());
}

// Here the plug-in does the loading, unlike in the other edits, where the panel changes its copy
// first. So the panel must take over the result afterwards.
void VoSynthesizerPanel::PasteInputFromClipboard(std::size_t inputIndex) {
    VoXMLItem settings;
    settings.ReadFromClipboard(GetClipboardFormat());
    EditSettings([&] { plugin_.LoadMixerInput(*editedSynthesizer_.mixer.inputs[inputIndex], settings); });
    OnSettingsLoaded();
}
