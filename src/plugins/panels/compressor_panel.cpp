#include "plugins/panels/compressor_panel.h"

#include "audio/envelope/envelope_hint.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "data/values/value_kinds.h"
#include "graphics/icons.h"
#include "gui/controls/bar_meter.h"
#include "gui/controls/static_text.h"
#include "gui/editors/simple_graphs.h"
#include "gui/editors/static_axis.h"
#include "gui/layout/stack.h"
#include "plugins/panels/bound_value.h"

#include <algorithm>
#include <cmath>

namespace {

/// A strip below the graph, whose last control is as long as the graph: so both have one scale. A name stands in
/// the margin.
class StripBelowGraph final : public VoLayoutSide {
public:
    StripBelowGraph() : VoLayoutSide(VoSide::kBottom) {}

    VoRect Arrange(VoControl& owner, VoRect area) override {
        const VoRect rest = VoLayoutSide::Arrange(owner, area);
        const VoRect margins = static_cast<VoGraphEditor&>(owner).GetMargins();
        const int top = area.bottom + 1 - GetThickness(VoAxis::kHorizontal, VoSizeKind::kCurrent).value_or(0);
        const int left = area.left + margins.left;
        GetControls().front()->PlaceInCell({area.left, top, left - GetSpacing(), area.bottom});
        GetControls().back()->PlaceInCell({left, top, area.right - margins.right, area.bottom});
        return rest;
    }
};

} // namespace

VoCompressorPanel::VoCompressorPanel(VoCompressorAudioEffectPlugin& plugin)
    : VoCurvePanel(plugin), plugin_(plugin) {
    GetCurve().getPointText = VoTransferPointHint;
}

void VoCompressorPanel::ReadSettings() {
    plugin_.DrawCorners();
    VoCurvePanel::ReadSettings();
    known_ = plugin_.GetCurve();
    sideChain_ = plugin_.GetSideChain();
}

void VoCompressorPanel::Build(VoControl& parent) {
    BuildSideChain(parent);
    VoGraphEditor& editor = AddEditor(
        parent, "shapeeditor", "<name>Signal graph</name> defines the compession envelope. ", &transfer_);
    editor.AddGraph(levels_);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoGraphTextPowerVolume);
        editor.SetAxisRenderer(axis, decibels_);
    }
    editor.SetMinimalClientSize({400, 300});
    BuildMeters(editor);
    SetDisplay(editor);
}

void VoCompressorPanel::BuildSideChain(VoControl& parent) {
    auto& panel = parent.Add<VoPanel>("sidechain");
    panel.SetCaption(VoTranslate("Side-chain"), VoCaptionType::kSmall);
    panel.Options().isCollapsable = true;
    panel.SetCollapsed(!sideChain_.isEnabled);
    panel.SetHelp(VoTranslate(
        "<name>Side-chain panel</name> provides filtering original signal for RMS detection. It is useful "
        "when you want to remove high volume peaks of some frequency content. For example de-essing "
        "typically reduces \"s\" sound contained in about 2.5kHz and above, which is often far louder than "
        "the rest of recorded voice signal. Note that since filtered signal is typically lower in "
        "amplitude, volume maximization is not recommended, since it may increase the volume much more than "
        "necessary."));
    parent.AddLayout<VoLayoutSide>(VoSide::kTop).Place(panel);

    const auto edit = [this] { Edit([this] { plugin_.SetSideChain(sideChain_); }); };
    const auto addSwitch = [&](const VoString& name, VoStdIcon icon, bool& state, const VoString& help) {
        VoCaptionButton& button = panel.AddCaptionButton(
            std::make_unique<VoCaptionButton>(name, icon, true, VoValueSource<bool>::To(state)));
        button.SetText(VoTranslate(help));
        Connect(button.GetClickEvent(), edit);
    };
    addSwitch("enabled", VoStdIcon::kEnable, sideChain_.isEnabled,
              "<name><img icon=enable> button</name> enables or disables the side-chain.");
    addSwitch("SideChainPlay", VoStdIcon::kPlay, sideChain_.isPlayed,
              "<name><img icon=play> button</name> toggles playback of the filtered signal instead of real "
              "effect output.");

    using SideChain = VoCompressorAudioEffectPlugin::SideChain;
    const auto addTracker = [&](const VoString& label, const VoString& name, double& frequency,
                                double initial) {
        AddTracker(panel, VoTranslate(label), name, VoBindValue(VoValueFrequency(initial), frequency), {},
                   edit);
    };
    addTracker("High-pass", "highpass", sideChain_.minimum, SideChain::kLowest);
    addTracker("Low-pass", "lowpass", sideChain_.maximum, SideChain::kHighest);
}

void VoCompressorPanel::BuildMeters(VoControl& editor) {
    const auto place = [&](const VoString& name, VoControl& meter) {
        auto& label =
            editor.Add<VoStatic>(VoString(), VoContentDataRef({.text = VoTranslate(name),
                                                               .textOpacity = 180,
                                                               .borders = VoContentData::Borders{}}));
        label.SetControlType(VoControlType::kNoBackground); // no higher than its text
        label.SetFont(VoStdFont::kSmall);
        label.Hints().alignment = VoAlignment::kRightCenter;
        VoLayout& strip = editor.AddLayout<StripBelowGraph>();
        strip.Place(label);
        strip.Place(meter);
    };
    editor.AddLayout<StripBelowGraph>().Place(editor.Add<VoStaticAxis>("dBaxis", decibels_));

    const auto& meters = plugin_.GetMeters();
    const auto levelOf = [](const std::atomic<float>& peak) -> VoBarMeter::Level {
        return [&peak] {
            constexpr double kLeast = 0.001;
            return std::sqrt(std::max(0.0, (std::sqrt(double{peak}) - kLeast) / (1 - kLeast)));
        };
    };
    auto& output = editor.Add<VoBarMeter>("output");
    output.AddRange({.last = levelOf(meters.output), .split = 0.9});
    output.AddRange({.first = levelOf(meters.peak), .last = levelOf(meters.peak), .split = 0.9});
    place("Out", output);

    auto& reduction = editor.Add<VoBarMeter>("gainreduction");
    reduction.AddRange({.first =
                            [&meters] {
                                constexpr double kVisible = 0.999, kNothing = 2;
                                const double left = meters.reduction;
                                return left < kVisible ? std::sqrt(left) : kNothing;
                            },
                        .color = VoStdColor::kBlue});
    place("GR", reduction);
}

void VoCompressorPanel::ShowSettings() {
    const bool isDrawn = plugin_.IsShapeDrawn();
    GetCurve().isShown = GetCurve().takesInput = isDrawn;
    transfer_.isShown = !isDrawn;
}

void VoCompressorPanel::ShowParameters() {
    {
        const VoPlugin::EditScope edit(plugin_);
        // The plug-in may have drawn another one. Otherwise the mouse may hold a point of this one.
        if (plugin_.GetCurve() != known_) {
            VoCurvePanel::ReadSettings();
            known_ = plugin_.GetCurve();
        }
    }
    ShowSettings();
}

void VoCompressorPanel::Transfer::Compute(std::span<const double> places, std::span<double> values) const {
    const auto transfer = plugin_.MakeTransfer();
    std::visit(
        [&](const auto& curve) {
            std::ranges::transform(places, values.begin(), [&](double root) {
                return root * std::sqrt(transfer.makeup * curve.GainAt(root * root));
            });
        },
        transfer.curve);
}

void VoCompressorPanel::Levels::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const auto& meters = plugin_.GetMeters();
    double positions[kVoMaxChannels];
    const int count = meters.levelCount;
    for (int i = 0; i < count; ++i)
        positions[i] = std::sqrt(double{meters.levels[i]});
    VoDrawMarkerLines(editor, drawer, std::span(positions).first(static_cast<std::size_t>(count)),
                      GetColor(drawer));
}
