#include "plugins/panels/multisampler_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "data/values/value_kinds.h"
#include "data/xml/entities.h"
#include "graphics/blend_mode.h"
#include "graphics/icons.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "plugins/panels/bound_value.h"

VoMultiSamplerPanel::VoMultiSamplerPanel(VoMultiSamplerAudioStreamPlugin& plugin)
    : VoInstrumentPanel(plugin, VoTranslate("multisample")), plugin_(plugin), layers_(*this) {
    PassOn(velocity_, [this](const VoEnvelopeData& velocity) { plugin_.SetVelocity(velocity); });
}

void VoMultiSamplerPanel::ReadSettings() {
    VoInstrumentPanel::ReadSettings();
    velocity_.SetData(WithLine(plugin_.GetVelocity(), 0.5));
    mix_ = plugin_.GetMix();
    ReadMultiSample();
}

void VoMultiSamplerPanel::ReadMultiSample() {
    shown_ = plugin_.GetMultiSample();
    length_ = 0;
    groups_.clear();
    recorded_.clear();
    if (const auto& multisample = plugin_.GetMultiSample()) {
        length_ = static_cast<double>(multisample->GetLength()) / multisample->GetSampleRate();
        groups_ = multisample->GetGroups();
        if (multisample->GetTracks().size() > 1)
            recorded_ = multisample->GetTracks();
    }
}

void VoMultiSamplerPanel::Build(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("controls");
    parent.SetClientControl(&column);
    auto& grid = column.AddLayout<VoLayoutGrid>(2);
    grid.SetVerticalFill(true);
    constexpr int kRows = 8;
    grid.PlaceRow(
        AddSelector(column, "FileSelector", VoAudioPluginsConfiguration::Get()->GetMultiSampleFolder(),
                    {{VoTranslate("Multisamples"), {"kdMultiSample"}}},
                    kVoDirectoryIcons | kVoFileIcons | kVoNoSameFileIcons, kRows,
                    VoTranslate("<name>File selector</name> provides source multisample selection.")));
    constexpr int kHeight = 130;
    grid.Place(AddVolumeEditor(column, "Envelope", kHeight));
    auto& velocity = AddGraphEditor(
        column, "Velocity", "Velocity layer mapping",
        "<name>Velocity graph</name> defines mapping of velocities to integrated layers.", kHeight);
    velocity.AddGraph(layers_);
    velocity.AddGraph(velocity_);
    grid.Place(velocity);
    for (std::size_t track = 0; track < tracks_.size(); ++track) {
        BuildTrack(column, track);
        grid.Place(*tracks_[track]);
    }
    ReadFileOnOpening();
}

void VoMultiSamplerPanel::BuildTrack(VoControl& parent, std::size_t track) {
    auto& panel = parent.Add<VoPanel>("panel" + VoString::FromUInt64(track));
    tracks_[track] = &panel;
    panel.Hints().ratio.y = 0;
    VoLayout& row = panel.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
    const auto edit = [this] { Edit([this] { plugin_.SetMix(mix_); }); };
    const auto toggle = [this, edit] {
        edit();
        ShowTracks();
    };
    VoTrackMix::Track& mix = mix_.tracks[track];
    row.Place(AddSwitch(
        panel, "enabling", VoStdIcon::kEnable, mix.isEnabled,
        VoTranslate("<name><img icon=enable> button</name> enables or disables the sample track."), toggle));
    VoButton& solo = AddButton(panel, "solo", VoString("S"),
                               VoTranslate("<name>S button</name> solos or unsolos track."), toggle);
    solo.SetSwitchable(true);
    solo.SetUnswitchable(true);
    solo.BindSwitchValue(&mix_.solo);
    solo.SetSwitchedValue(static_cast<int>(track));
    row.Place(solo);
    for (const auto& button : panel.GetChildren())
        button->Hints().ratio = {0, 0};
    AddTracker(panel, VoTranslate("Panorama"), "pan", VoBindValue(VoValuePan(), mix.pan),
               VoTranslate("<name>Panorama</name> defines panorama of the track and applies to all samples."),
               edit)
        .SetMinimalClientSize({92, 0}); // "center" stands beside the middle
    AddTracker(panel, VoTranslate("Volume"), "volume", VoBindValue(VoValueVolume(), mix.volume),
               VoTranslate("<name>Volume</name> defines volume of the track and applies to all samples."),
               edit);
    panel.AdaptSize();
}

void VoMultiSamplerPanel::ShowSettings() {
    VoInstrumentPanel::ShowSettings();
    ShowTracks();
    if (!IsOpen())
        return;
    const VoPlugin::EditScope edit(plugin_);
    plugin_.NotifyHost(kVoPanelChanged);
}

void VoMultiSamplerPanel::ShowParameters() {
    const std::size_t trackCount = recorded_.size();
    {
        const VoPlugin::EditScope edit(plugin_);
        if (plugin_.GetMultiSample() == shown_.lock())
            return;
        sound_ = plugin_.GetDisplaySound();
        ReadMultiSample();
    }
    if (recorded_.size() != trackCount)
        return OnSettingsLoaded(); // reads the mix of the new tracks, and notifies the host, which resizes the window
    ShowSound();
    ShowTracks();
}

void VoMultiSamplerPanel::ShowTracks() {
    if (!GetParent())
        return;
    for (std::size_t i = 0; i < tracks_.size(); ++i) {
        VoPanel& panel = *tracks_[i];
        panel.SetVisible(i < recorded_.size());
        if (!panel.IsVisible())
            continue;
        const VoMultiSample::Track& track = recorded_[i];
        constexpr int kMostLetters = 40; // a window is as wide as its captions
        const VoString name = track.name.GetLength() > kMostLetters
                                  ? track.name.Substring(0, kMostLetters) + "..."
                                  : track.name;
        panel.SetCaption(VoFormat("{0} ({1})", name, VoVolumeText(track.volume)), VoCaptionType::kSmall);
        panel.SetHelp(VoFormat(VoTranslate("<name>{0} panel</name> provides settings for the sample track."),
                               VoQuoteInMarkup(track.name)));
        constexpr std::size_t kButtons = 2;
        for (std::size_t child = kButtons; child < panel.GetChildren().size(); ++child)
            panel.GetChildren()[child]->SetEnabled(mix_.IsAudible(static_cast<int>(i)));
    }
}

void VoMultiSamplerPanel::Layers::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const VoGraphAxis axis = editor.GetAxis(VoAxis::kVertical);
    const VoRect& area = editor.GetGraphArea();
    const VoScopedClipRect clip(drawer, area, true);
    const VoColor shade = GetColor(drawer);
    const auto& groups = panel_.groups_;
    for (std::size_t i = 1; i < groups.size(); i += 2)
        drawer.FillRectangle(
            {area.left, axis.ToWholePixel(groups[i].rms), area.right, axis.ToWholePixel(groups[i - 1].rms)},
            shade.Faded(100), VoBlendMode::kAlphablend);
}
