/*
 * Shows a multisample's file, volume curve, velocity mapping and tracks, and passes the user's
 * edits to the plug-in. Opening copies the plug-in's data into members, creates controls bound to
 * them, and then brings the controls up to date. A control changes trackMix_ or a curve first, and
 * a callback then hands the result to the plug-in. After a parameter change, the panel copies the
 * data again only if the plug-in uses another multisample.
 */
#include "plugins/panels/multisampler_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/rounding.h"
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
    : VoInstrumentPanel(plugin, VoTranslate("multisample")), plugin_(plugin), velocityLayerGraph_(*this) {
    ConnectCurveGraph(velocityGraph_,
                      [this](const VoEnvelopeData& velocity) { plugin_.SetVelocityCurve(velocity); });
}

void VoMultiSamplerPanel::ReadSettings() {
    VoInstrumentPanel::ReadSettings();
    velocityGraph_.SetData(GetCurveOrLine(plugin_.GetVelocityCurve(), 0.5));
    trackMix_ = plugin_.GetTrackMix();
    ReadMultiSample();
}

// Resets everything first, so that without a multisample the length is 0 and no layer or track
// remains. Callers must hold the edit lock.
void VoMultiSamplerPanel::ReadMultiSample() {
    displayedMultiSample_ = plugin_.GetMultiSample();
    maxSoundLength_ = 0;
    velocityLayers_.clear();
    mixedTracks_.clear();
    if (const auto& multisample = plugin_.GetMultiSample()) {
        // The cast keeps the fraction: 66150 frames at a rate of 44100 give 1.5 seconds, not 1.
        maxSoundLength_ = static_cast<double>(multisample->GetLength()) / multisample->GetSampleRate();
        velocityLayers_ = multisample->GetVelocityLayers();
        if (multisample->GetTracks().size() > 1)
            mixedTracks_ = multisample->GetTracks();
    }
}

void VoMultiSamplerPanel::CreateControls(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("controls");
    parent.SetClientControl(&column);
    auto& grid = column.AddLayout<VoLayoutGrid>(2);
    grid.SetVerticalFill(true);
    constexpr int kRows = 8;
    grid.PlaceRow(AddFileSelector(
        column, "FileSelector", VoAudioPluginsConfiguration::GetInstance()->GetMultiSampleFolder(),
        {{VoTranslate("Multisamples"), {"kdMultiSample"}}},
        kVoDirectoryIcons | kVoFileIcons | kVoNoSameFileIcons, kRows,
        VoTranslate("<name>File selector</name> provides source multisample selection.")));
    constexpr int kHeight = 130;
    grid.Place(AddVolumeEditor(column, "Envelope", kHeight));
    auto& velocity = AddGraphEditor(
        column, "Velocity", "Velocity layer mapping",
        "<name>Velocity graph</name> defines mapping of velocities to the layers of the multisample.",
        kHeight);
    velocity.AddGraph(velocityLayerGraph_);
    velocity.AddGraph(velocityGraph_);
    grid.Place(velocity);
    // Every possible track gets a panel, because another multisample may be loaded while the
    // window is open. UpdateTrackPanels hides the ones that aren't needed.
    for (std::size_t track = 0; track < trackPanels_.size(); ++track) {
        CreateTrackPanel(column, track);
        grid.Place(*trackPanels_[track]);
    }
    LoadInitialFile();
}

void VoMultiSamplerPanel::CreateTrackPanel(VoControl& parent, std::size_t trackIndex) {
    auto& panel = parent.Add<VoPanel>("panel" + VoString::FromUInt64(trackIndex));
    trackPanels_[trackIndex] = &panel;
    panel.GetLayoutHints().stretchFactor.y = 0;
    VoLayout& row = panel.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
    const auto edit = [this] { EditSettings([this] { plugin_.SetTrackMix(trackMix_); }); };
    // A click can also change whether other tracks are audible, so all track panels are updated,
    // not just this one.
    const auto toggle = [this, edit] {
        edit();
        UpdateTrackPanels();
    };
    // The controls are bound to this entry of trackMix_, so it must stay at its address as long as
    // they exist.
    VoTrackMix::Track& mix = trackMix_.tracks[trackIndex];
    row.Place(AddToggleButton(
        panel, "enabling", VoStdIcon::kEnable, mix.isEnabled,
        VoTranslate("<name><img icon=enable> button</name> enables or disables the sample track."), toggle));
    VoButton& solo = AddButton(panel, "solo", VoString("S"),
                               VoTranslate("<name>S button</name> solos or unsolos track."), toggle);
    solo.SetSwitchable(true);
    solo.SetCanSwitchOff(true);
    // All solo buttons share this variable, so pressing the one of track 2 stores 2 and releases
    // that of any other track.
    solo.BindSwitchValue(&trackMix_.soloTrack);
    solo.SetSwitchedValue(static_cast<int>(trackIndex));
    row.Place(solo);
    // At this point the panel contains just the two buttons, so the sliders added below keep their
    // stretch factors.
    for (const auto& button : panel.GetChildren())
        button->GetLayoutHints().stretchFactor = {0, 0};
    AddSlider(panel, VoTranslate("Panorama"), "pan", VoBindValue(VoValuePan(), mix.pan),
              VoTranslate("<name>Panorama</name> defines panorama of the track and applies to all samples."),
              edit)
        .SetMinimalClientSize({92, 0}); // wide enough for the value "center"
    AddSlider(panel, VoTranslate("Volume"), "volume", VoBindValue(VoValueVolume(), mix.volume),
              VoTranslate("<name>Volume</name> defines volume of the track and applies to all samples."),
              edit);
    panel.AdaptSize();
}

void VoMultiSamplerPanel::UpdateControls() {
    VoInstrumentPanel::UpdateControls();
    UpdateTrackPanels();
    // Open calls this function before it sets isOpen_, so the host is notified only of later
    // changes.
    if (!IsOpen())
        return;
    const VoPlugin::EditScope edit(plugin_);
    plugin_.NotifyHost(kVoPanelChanged);
}

void VoMultiSamplerPanel::UpdateAfterParameterChange() {
    // Must be read before ReadMultiSample replaces the tracks. A single track counts as 0, so a
    // change from one track to three compares 0 with 3.
    const std::size_t trackCount = mixedTracks_.size();
    {
        // The inner block releases this lock before any controls are updated.
        const VoPlugin::EditScope edit(plugin_);
        if (plugin_.GetMultiSample() == displayedMultiSample_.lock())
            return;
        sound_ = plugin_.GetSoundForDisplay();
        ReadMultiSample();
    }
    if (mixedTracks_.size() != trackCount)
        return OnSettingsLoaded(); // reads the mix of the new tracks, and lets the host resize the window
    UpdateSoundGraphs();
    UpdateTrackPanels();
}

void VoMultiSamplerPanel::UpdateTrackPanels() {
    // Without a parent, the links in trackPanels_ may be null, and the loop dereferences them.
    if (!GetParent())
        return;
    for (std::size_t i = 0; i < trackPanels_.size(); ++i) {
        VoPanel& panel = *trackPanels_[i];
        panel.SetVisible(i < mixedTracks_.size());
        if (!panel.IsVisible())
            continue;
        const VoMultiSample::Track& track = mixedTracks_[i];
        constexpr int kMaxCaptionLength = 40; // longer captions would widen the window
        const VoString name = track.name.GetLength() > kMaxCaptionLength
                                  ? track.name.Substring(0, kMaxCaptionLength) + "..."
                                  : track.name;
        panel.SetCaption(VoFormat("{0} ({1})", name, VoVolumeText(track.volume)), VoCaptionType::kSmall);
        panel.SetHelp(VoFormat(VoTranslate("<name>{0} panel</name> provides settings for the sample track."),
                               VoEscapeMarkup(track.name)));
        // CreateTrackPanel adds the two buttons first, so they are children 0 and 1. They stay
        // enabled, because otherwise the user couldn't switch a silent track on again. Adding a
        // button there means raising this count.
        constexpr std::size_t kButtonCount = 2;
        for (std::size_t child = kButtonCount; child < panel.GetChildren().size(); ++child)
            panel.GetChildren()[child]->SetEnabled(trackMix_.IsAudible(static_cast<int>(i)));
    }
}

void VoMultiSamplerPanel::VelocityLayerGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const VoGraphAxis axis = editor.GetAxis(VoAxis::kVertical);
    const VoRect& area = editor.GetGraphArea();
    const VoScopedClipRect clip(drawer, area, true);
    const VoColor shade = GetColor(drawer);
    const VoValueRange& visible = axis.GetVisibleRange();
    const auto& layers = panel_.velocityLayers_;
    // Each step shades the span between two neighboring levels, so the layers must be sorted by
    // ascending rms. With the levels 0.1, 0.3, 0.6 and 1.0, it shades 0.1 to 0.3 and 0.6 to 1.0. A
    // single layer leaves the graph unshaded.
    for (std::size_t i = 1; i < layers.size(); i += 2) {
        const double bottom = layers[i - 1].rms, top = layers[i].rms;
        // Skip layers outside the visible range, because rounding could move them to the edge of the graph.
        if (bottom < visible.last && top > visible.first)
            drawer.FillRectangle(
                {area.left, VoRound<int>(axis.ToPixel(top)), area.right, VoRound<int>(axis.ToPixel(bottom))},
                shade.WithScaledAlpha(100), VoBlendMode::kAlphablend);
    }
}
