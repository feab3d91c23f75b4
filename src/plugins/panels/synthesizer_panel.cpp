#include "plugins/panels/synthesizer_panel.h"

#include "core/clipboard/clipboard.h"
#include "core/row_of.h"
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

/// In the order of `VoMixerMode`.
constexpr const char* kModes[] = {"Add", "Ring", "Freq"};

VoContentDataRef GetModeContent(VoMixerMode mode) {
    return VoString::FromLiteral(VoRowOf(kModes, mode));
}

std::uint32_t GetFormat() {
    return VoRegisterClipboardFormat("vomixersource");
}

} // namespace

VoSynthesizerPanel::VoSynthesizerPanel(VoSynthesizer4NNAudioStreamPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    for (auto& oscillator : edited_.oscillators)
        AddChain<VoOscillatorAudioSource, VoOscillatorEditor>(oscillator);
    for (auto& noise : edited_.noises)
        AddChain<VoNoiseGeneratorAudioSource, VoNoiseEditor>(noise);
}

template <class Source, class Editor>
void VoSynthesizerPanel::AddChain(VoSynthesizer::Chain<Source>& chain) {
    Chain& editors = chains_.emplace_back();
    AddEditor<Editor>(editors, chain.source);
    AddEditor<VoVolumeEnvelopeEditor>(editors, chain.envelope);
    AddEditor<VoBandPassEditor>(editors, chain.filter);
}

template <class Editor, class Object>
void VoSynthesizerPanel::AddEditor(Chain& chain, Object& object) {
    chain.push_back(std::make_unique<Editor>(object));
    Connect(object.changed, [this, &object] { Edit([&] { plugin_.CopyObject(object); }); });
}

void VoSynthesizerPanel::Build(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("objects");
    parent.SetClientControl(&column);
    BuildMixer(column);
    for (const Chain& chain : chains_)
        for (const auto& editor : chain)
            editor->Build(column);
    VoLayout& layout = column.AddLayout<VoLayoutClient>(VoAxis::kVertical);
    for (const auto& control : column.GetChildren())
        layout.Place(*control);
    ShowSelectedChain();
}

void VoSynthesizerPanel::BuildMixer(VoControl& parent) {
    const VoString& name = edited_.mixer.typeName;
    auto& panel = parent.Add<VoPanel>(name + "mixertrackerpanel");
    panel.SetCaption(edited_.mixer.name, VoCaptionType::kSmall);
    panel.Hints().ratio.y = 0;
    panel.SetHelp(VoTranslate(
        "<p><name>Mixer panel</name> provides mixer parameters for a set of signal sources. <img icon=eye> "
        "button shows sound source editor below the mixer. Checkbox next to it enables or disables output "
        "from the source. Volume and panorama trackers follows the checkbox. Each row ends with a mode "
        "button, which changes sound combination method for the source."));
    panel.AddLayout<VoLayoutGrid>(7);
    rows_ = std::vector<Row>(edited_.mixer.inputs.size());
    for (std::size_t i = 0; i < rows_.size(); ++i)
        BuildRow(panel, i);
    eyes_.Select(*rows_[selected_].eye);
    panel.AdaptSize();
}

void VoSynthesizerPanel::BuildRow(VoPanel& panel, std::size_t index) {
    VoAudioGeneratorObject& input = *edited_.mixer.inputs[index];
    const VoString source = input.GetDescription();
    VoLayout& grid = *panel.GetLayouts().back();
    const auto nameOf = [&](const VoString& word) {
        return edited_.mixer.typeName + word + VoString::FromInt64(static_cast<std::int64_t>(index));
    };
    const auto helpOf = [&](const VoString& text) { return VoFormat(VoTranslate(text), source, source); };
    const auto place = [&](VoControl& control) -> VoLayoutHints& {
        grid.Place(control);
        control.Hints().ratio.x = 0;
        return control.Hints();
    };
    const auto edit = [this, &input] { Edit([&] { plugin_.CopyMixerInput(input); }); };

    auto& eye = panel.Add<VoCheckBox>(nameOf("visibility"));
    eye.SetStateIcon(VoStdIcon::kEye, eye.GetStyleValue(VoStdColor::kShape));
    eye.Options().isTabStop = false;
    eye.SetHelp(helpOf(
        "<name><img icon=eye> button</name> shows <reference>{0}</reference> editor below the mixer."));
    Connect(eye.GetChangeEvent(), [this, index] { Select(index); });
    eyes_.Add(eye);
    rows_[index].eye = &eye;
    place(eye);

    auto& enable = panel.Add<VoCheckBox>(nameOf("enable"), VoContentDataRef(),
                                         VoValueSource<int>::To(input.mixerInput.enabled));
    enable.SetHelp(
        helpOf("<name>{0} checkbox</name> enables or disables output from <reference>{1}</reference>."));
    Connect(enable.GetChangeEvent(), edit);
    place(enable);

    place(AddTracker(
              panel, nameOf("volume"), VoBindValue(VoValueVolume(1.0, 0.0, 2.0), input.mixerInput.volume),
              helpOf("<name>Volume tracker</name> defines of volume of <reference>{0}</reference>."), edit))
        .ratio.x = 100;
    VoTracker& pan = AddTracker(
        panel, nameOf("pan"), VoBindValue(VoValuePan(), input.mixerInput.pan),
        helpOf("<name>Panorama tracker</name> defines panorama of <reference>{0}</reference>."), edit);
    pan.SetMinimalClientSize({80, 0});
    place(pan);

    VoButton& mode = AddButton(
        panel, nameOf("mode"), GetModeContent(input.mixerInput.mode),
        helpOf("<name>Mode button</name> changes combination method of <reference>{0}</reference>."),
        [this, index] { ChooseMode(index); });
    mode.SetFont(VoStdFont::kSmall);
    mode.SetMinimalClientSize({30, 0});
    mode.SetEnabled(index > 0);
    rows_[index].mode = &mode;
    place(mode);

    const auto addClipboardButton = [&](const VoString& word, VoStdIcon icon, auto click) {
        VoButton& button = AddButton(panel, nameOf(word), icon, {}, click);
        button.SetControlType(VoControlType::kNoBackground);
        place(button);
    };
    addClipboardButton("copy", VoStdIcon::kClipboardCopy, [this, index] { Copy(index); });
    addClipboardButton("paste", VoStdIcon::kClipboardPaste, [this, index] { Paste(index); });
}

void VoSynthesizerPanel::ShowSettings() {
    for (const Chain& chain : chains_)
        for (const auto& editor : chain)
            editor->ShowSettings();
    for (std::size_t i = 0; i < rows_.size(); ++i)
        if (VoButton* const mode = rows_[i].mode)
            mode->SetContent(GetModeContent(edited_.mixer.inputs[i]->mixerInput.mode));
}

void VoSynthesizerPanel::OnClosed() {
    rows_.clear();
    eyes_.Clear();
}

void VoSynthesizerPanel::Select(std::size_t index) {
    if (std::exchange(selected_, index) == index || !GetParent())
        return;
    ShowSelectedChain();
    GetParent()->UpdateLayout();
    const VoPlugin::EditScope edit(plugin_);
    plugin_.NotifyHost(kVoPanelChanged);
}

void VoSynthesizerPanel::ShowSelectedChain() {
    for (std::size_t i = 0; i < chains_.size(); ++i)
        for (const auto& editor : chains_[i])
            editor->SetVisible(i == selected_);
}

void VoSynthesizerPanel::ChooseMode(std::size_t index) {
    if (index >= rows_.size())
        return;
    VoMenu menu(nullptr, "MixerModeMenu");
    for (int mode = 0; mode < std::ssize(kModes); ++mode)
        menu.AddItem(GetModeContent(static_cast<VoMixerMode>(mode)), mode);
    menu.SetSelected(static_cast<int>(edited_.mixer.inputs[index]->mixerInput.mode), VoNotify::kNo);
    const VoLink<VoSettingsPanel> self(this);
    if (menu.ShowModal(rows_[index].mode) != 1 || !self)
        return;
    VoAudioGeneratorObject& input = *edited_.mixer.inputs[index];
    input.mixerInput.mode = static_cast<VoMixerMode>(menu.GetChosenCommand());
    ShowSettings();
    Edit([&] { plugin_.CopyMixerInput(input); });
}

void VoSynthesizerPanel::Copy(std::size_t index) const {
    const VoAudioGeneratorObject& input = *edited_.mixer.inputs[index];
    VoXMLItem settings(input.typeName);
    VoMixerAudioFilter::SaveInput(input, settings);
    settings.WriteToClipboard(GetFormat());
}

void VoSynthesizerPanel::Paste(std::size_t index) {
    VoXMLItem settings;
    settings.ReadFromClipboard(GetFormat());
    Edit([&] { plugin_.LoadInput(*edited_.mixer.inputs[index], settings); });
    OnSettingsLoaded();
}
