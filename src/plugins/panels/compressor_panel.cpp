/*
 * Builds the controls of a compressor: the side-chain filters, a graph of the transfer curve, and
 * level meters that share the horizontal scale of the graph. One editor holds both the curve drawn
 * by the user and the one computed from the parameters, and UpdateControls shows exactly one of
 * them. The side-chain controls edit a copy of the settings, which is then sent to the plug-in as
 * a whole. The curve and the markers use the square root of the power as their coordinate, so that
 * a position of 0.5 stands for a power of 0.25.
 */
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

/// A row below a graph, which contains an axis or a level meter. The axis or meter is exactly as wide as the
/// graph, so that both have the same scale. A label before it is placed in the left margin.
class GraphStripLayout final : public VoLayoutSide {
public:
    GraphStripLayout() : VoLayoutSide(VoSide::kBottom) {}

    // The base class reserves the row, and the code after it then moves the controls to line up
    // with the graph. The owner must be a VoGraphEditor, because the cast isn't checked, and the
    // layout needs at least one control.
    VoRect Arrange(VoControl& owner, VoRect area) override {
        const VoRect remainingArea = VoLayoutSide::Arrange(owner, area);
        const VoRect margins = static_cast<VoGraphEditor&>(owner).GetMargins();
        // The bottom row of pixels belongs to the strip: a bottom of 99 and a thickness of 20 give
        // a top of 80.
        const int top = area.bottom + 1 - GetThickness(VoAxis::kHorizontal, VoSizeKind::kCurrent).value_or(0);
        const int left = area.left + margins.left;
        GetControls().front()->PlaceInCell({area.left, top, left - GetSpacing(), area.bottom});
        // Must come after the placement of the front control. In a strip with a single control,
        // front and back are the same one, and this second call gives it the place below the
        // graph.
        GetControls().back()->PlaceInCell({left, top, area.right - margins.right, area.bottom});
        return remainingArea;
    }
};

} // namespace

VoCompressorPanel::VoCompressorPanel(VoCompressorAudioEffectPlugin& plugin)
    : VoCurvePanel(plugin), plugin_(plugin) {
    GetCurveGraph().formatPoint = VoTransferPointHint;
}

void VoCompressorPanel::ReadSettings() {
    // Has to run before the base class reads the curve, or the panel would show the curve from
    // before the update.
    plugin_.UpdateDrawnCurveFromParameters();
    VoCurvePanel::ReadSettings();
    lastKnownCurve_ = plugin_.GetCurve();
    sideChain_ = plugin_.GetSideChain();
}

void VoCompressorPanel::CreateControls(VoControl& parent) {
    CreateSideChainPanel(parent);
    VoGraphEditor& editor =
        AddCurveEditor(parent, "shapeeditor", "<name>Signal graph</name> defines the compression envelope. ",
                       &transferGraph_);
    // Joins the graphs after the two curves, which AddCurveEditor has already added.
    editor.AddGraph(levelMarkers_);
    // Input and output level have the same scale, so both axes share one formatter and one
    // renderer.
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoGraphTextPowerVolume);
        editor.SetAxisRenderer(axis, decibelAxis_);
    }
    // Replaces the smaller height that AddCurveEditor has set.
    editor.SetMinimalClientSize({400, 300});
    CreateMeters(editor);
    SetRepaintTarget(editor);
}

void VoCompressorPanel::CreateSideChainPanel(VoControl& parent) {
    auto& panel = parent.Add<VoPanel>("sidechain");
    panel.SetCaption(VoTranslate("Side-chain"), VoCaptionType::kSmall);
    panel.GetOptions().isCollapsible = true;
    panel.SetCollapsed(!sideChain_.isEnabled);
    panel.SetHelp(
        VoTranslate("<name>Side-chain panel</name> provides filters for the signal that is used for RMS "
                    "detection. It is useful when you want to remove high volume peaks of some frequency "
                    "content. For example de-essing typically reduces \"s\" sound contained in about 2.5kHz "
                    "and above, which is often far louder than the rest of recorded voice signal. Note that "
                    "since filtered signal is typically lower in amplitude, volume maximization is not "
                    "recommended, since it may increase the volume much more than necessary."));
    parent.AddLayout<VoLayoutSide>(VoSide::kTop).Place(panel);

    // The controls below write into `sideChain_` first, and this function then passes the whole
    // structure on. It captures only `this`, so it stays valid in the callbacks after this method
    // has returned.
    const auto edit = [this] { EditSettings([this] { plugin_.SetSideChain(sideChain_); }); };
    const auto addCaptionButton = [&](const VoString& name, VoStdIcon icon, bool& state,
                                      const VoString& help) {
        VoCaptionButton& button = panel.AddCaptionButton(
            std::make_unique<VoCaptionButton>(name, icon, true, VoValueSource<bool>::FromVariable(state)));
        button.SetText(VoTranslate(help));
        Connect(button.GetClickEvent(), edit);
    };
    addCaptionButton("enabled", VoStdIcon::kEnable, sideChain_.isEnabled,
                     "<name><img icon=enable> button</name> enables or disables the side-chain.");
    addCaptionButton(
        "SideChainPlay", VoStdIcon::kPlay, sideChain_.isAudible,
        "<name><img icon=play> button</name> toggles playback of the filtered signal instead of real "
        "effect output.");

    using SideChain = VoCompressorAudioEffectPlugin::SideChain;
    // `initial` only sets the default of the slider. The current value comes from `frequency`,
    // which the slider reads and writes directly.
    const auto addSlider = [&](const VoString& label, const VoString& name, double& frequency,
                               double initial) {
        AddSlider(panel, VoTranslate(label), name, VoBindValue(VoValueFrequency(initial), frequency), {},
                  edit);
    };
    // A high-pass filter removes what is below its frequency, so it edits the lower limit, and the
    // low-pass filter edits the upper one.
    addSlider("High-pass", "highpass", sideChain_.minFrequency, SideChain::kMinFrequency);
    addSlider("Low-pass", "lowpass", sideChain_.maxFrequency, SideChain::kMaxFrequency);
}

void VoCompressorPanel::CreateMeters(VoControl& editor) {
    const auto place = [&](const VoString& name, VoControl& meter) {
        auto& label =
            editor.Add<VoStatic>(VoString(), VoContentDataRef({.text = VoTranslate(name),
                                                               .textOpacity = 180,
                                                               .borders = VoContentData::Borders{}}));
        label.SetControlType(VoControlType::kNoBackground); // reduces the label's height to that of its text
        label.SetFont(VoStdFont::kSmall);
        label.GetLayoutHints().alignment = VoAlignment::kRightCenter;
        VoLayout& strip = editor.AddLayout<GraphStripLayout>();
        // The order matters: GraphStripLayout puts the first control into the margin and the last
        // one below the graph.
        strip.Place(label);
        strip.Place(meter);
    };
    editor.AddLayout<GraphStripLayout>().Place(editor.Add<VoStaticAxis>("dBaxis", decibelAxis_));

    const auto& meters = plugin_.GetMeters();
    // The returned function keeps a reference to the atomic value in the plug-in and reads it anew
    // at each call. The plug-in must therefore outlive the meter.
    const auto createLevelFunction = [](const std::atomic<float>& peak) -> VoBarMeter::LevelSource {
        return [&peak] {
            constexpr double kMinAmplitude = 0.001;
            // Turns power into amplitude, maps the range from 0.001 to 1 onto 0 to 1, and takes
            // another root to spread out the low levels. A peak of 0.25 gives an amplitude of 0.5
            // and a result of about 0.71. Silence would give a negative number, for which the root
            // isn't defined, hence the maximum.
            return std::sqrt(std::max(0.0, (std::sqrt(double{peak}) - kMinAmplitude) / (1 - kMinAmplitude)));
        };
    };
    auto& output = editor.Add<VoBarMeter>("output");
    output.AddRange({.last = createLevelFunction(meters.outputPeak), .splitLevel = 0.9});
    // Both ends are the same, so this range is just a mark at the held peak.
    output.AddRange({.first = createLevelFunction(meters.heldOutputPeak),
                     .last = createLevelFunction(meters.heldOutputPeak),
                     .splitLevel = 0.9});
    place("Out", output);

    auto& reduction = editor.Add<VoBarMeter>("gainreduction");
    reduction.AddRange({.first =
                            [&meters] {
                                // A gain of nearly 1 means no noticeable reduction. The function
                                // then returns 2, which is beyond the end of the scale at 1, so
                                // that no bar appears. A gain of 0.25 starts the bar at 0.5.
                                constexpr double kMaxVisibleGain = 0.999, kInvisible = 2;
                                const double gain = meters.curveGain;
                                return gain < kMaxVisibleGain ? std::sqrt(gain) : kInvisible;
                            },
                        .color = VoStdColor::kBlue});
    place("GR", reduction);
}

void VoCompressorPanel::UpdateControls() {
    const bool isDrawn = plugin_.UsesDrawnCurve();
    // A hidden curve must not take the mouse either, or the user could drag points without seeing
    // them.
    GetCurveGraph().isVisible = GetCurveGraph().acceptsInput = isDrawn;
    transferGraph_.isVisible = !isDrawn;
}

// Edits made in this panel don't cause another read, because OnCurveEdited has already stored them
// in `lastKnownCurve_`.
void VoCompressorPanel::UpdateAfterParameterChange() {
    {
        // The braces limit the scope to the comparison and the read, so it has ended when
        // UpdateControls runs.
        const VoPlugin::EditScope edit(plugin_);
        // Read the drawn curve only if the plug-in has changed it, because the user may be dragging one of
        // its points.
        if (plugin_.GetCurve() != lastKnownCurve_) {
            VoCurvePanel::ReadSettings();
            lastKnownCurve_ = plugin_.GetCurve();
        }
    }
    UpdateControls();
}

// The input power is `root` squared. Multiplied by the two gains it is the output power, whose
// root is the formula below. With a root of 0.8, a curve gain of 0.25 and a makeup gain of 1, the
// output is 0.4.
void VoCompressorPanel::TransferGraph::ComputeValues(std::span<const double> xValues,
                                                     std::span<double> yValues) const {
    const auto transfer = plugin_.GetTransferCurve();
    // The type of the curve is resolved once, outside the loop over the points.
    std::visit(
        [&](const auto& curve) {
            std::ranges::transform(xValues, yValues.begin(), [&](double root) {
                return root * std::sqrt(transfer.makeupGain * curve.GetGain(root * root));
            });
        },
        transfer.curve);
}

void VoCompressorPanel::LevelMarkers::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const auto& meters = plugin_.GetMeters();
    double positions[kVoMaxChannels];
    // Read once, so that the loop and the span below use the same count. It must not exceed
    // kVoMaxChannels, the size of the array.
    const int count = meters.levelCount;
    for (int i = 0; i < count; ++i)
        positions[i] = std::sqrt(double{meters.levels[i]});
    VoDrawMarkerLines(editor, drawer, std::span(positions).first(static_cast<std::size_t>(count)),
                      GetColor(drawer));
}
