/*
 * Builds the controls of a spectrum analyzer and draws its three graphs. The toggle buttons change
 * flags in the panel, and their callbacks then copy the flags into the plug-in's display options,
 * so the two sets must be kept in step. The graphs hold no spectrum of their own: when drawn, each
 * asks the plug-in for its heights and shows them as a line through ComputeValues or as rectangles
 * through DrawBars. Analysis is switched on as the last step of creating the controls and stays on
 * until the panel closes.
 */
#include "plugins/panels/analyzer_panel.h"

#include "audio/dsp/vector_ops.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "graphics/blend_mode.h"
#include "graphics/icons.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/editors/graph_editor.h"
#include "gui/layout/stack.h"

#include <algorithm>
#include <cmath>

namespace {

const VoValueRange kLogFrequencyRange = {std::log10(20.0), std::log10(20000.0)};
constexpr VoValueRange kDecibelRange = {-60, 0};

} // namespace

VoAnalyzerPanel::VoAnalyzerPanel(VoAnalyzerAudioEffectPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    comparisonGraph_.color = VoStdColor::kRed;
}

// Copies in one direction only, from the plug-in to the panel. The freeze flag is read here with
// the others, but travels back through the callback of its own button.
void VoAnalyzerPanel::ReadSettings() {
    const auto& options = plugin_.GetDisplayOptions();
    isFrozen_ = options.isFrozen;
    isNormalized_ = options.isNormalized;
    showsPeaks_ = options.showsPeaks;
    showsComparison_ = options.showsComparison;
}

void VoAnalyzerPanel::CreateControls(VoControl& parent) {
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    // The editor works with these very objects, not with copies: UpdateControls later shows and
    // hides the graphs through the members of the panel.
    for (SpectrumGraph* const graph : {&currentGraph_, &peakGraph_, &comparisonGraph_})
        editor.AddGraph(*graph);
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextDecibels);
    editor.SetAxisRenderer(VoAxis::kHorizontal, frequencyAxis_);
    editor.SetAxisRenderer(VoAxis::kVertical, levelAxis_);
    editor.SetReadOutVisible(true);
    editor.SetHelp(VoTranslate("<name>Spectrum graph</name> shows the spectrum of input signal."));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    CreateButtons(editor);
    SetRepaintTarget(editor);
    // OnClosed is the counterpart that switches the analysis off again.
    plugin_.SetAnalysisEnabled(true);
}

void VoAnalyzerPanel::CreateButtons(VoControl& editor) {
    VoLayout& strip = editor.AddLayout<VoLayoutSide>(VoSide::kTop);
    // The toggle buttons take the default ratio of 100 and so share the spare width equally. The
    // two clipboard buttons pass 0 to stay out of the stretching.
    const auto place = [&](VoButton& button, int ratio = 100) {
        button.SetControlType(VoControlType::kNoBackground);
        strip.Place(button);
        button.GetLayoutHints().stretchFactor.x = ratio;
    };
    const auto createCaption = [](const VoString& caption) {
        return VoContentDataRef({.text = VoTranslate(caption), .textFlags = kVoTextMiddle});
    };
    const auto applyDisplayOptions = [this] { ApplyDisplayOptions(); };

    place(AddToggleButton(
        editor, "freeze", VoStdIcon::kPause, isFrozen_,
        VoTranslate(
            "<name><img icon=pause> button</name> pauses processing so you can observe the current state."),
        [this] { plugin_.GetDisplayOptions().isFrozen = isFrozen_; }));
    place(AddToggleButton(
        editor, "peaks", createCaption("Show peaks"), showsPeaks_,
        VoTranslate("<name>Show peaks button</name> enables or disables displaying peaks of the "
                    "graph."),
        [this] {
            // Runs when the button is switched on as well as off, so peaks that were collected
            // before the click don't show up in the graph.
            plugin_.ClearPeaks();
            ApplyDisplayOptions();
        }));
    place(AddToggleButton(
        editor, "normalize", createCaption("Normalize"), isNormalized_,
        VoTranslate(
            "<name>Normalize button</name> enables or disables normalization, which moves the graph up or "
            "down so that its highest peak reaches 0dB. This makes it easier to compare frequencies."),
        applyDisplayOptions));
    place(AddToggleButton(
        editor, "compare", createCaption("Compare"), showsComparison_,
        VoTranslate("<name>Compare button</name> enables or disables comparison graph, which is "
                    "set by copy/paste from this or another analyzer."),
        applyDisplayOptions));
    place(AddButton(editor, "comparecopy", VoStdIcon::kClipboardCopy,
                    VoTranslate("<name><img icon=clipboardcopy> button</name> copies current state into a "
                                "clipboard so you can paste it into another analyzer for comparison."),
                    [this] { plugin_.CopyComparison(); }),
          0);
    place(AddButton(editor, "comparepaste", VoStdIcon::kClipboardPaste,
                    VoTranslate("<name><img icon=clipboardpaste> button</name> enables comparison and shows "
                                "the graph from the system clipboard."),
                    [this] {
                        // The paste acts on the plug-in and bypasses the flags of the panel.
                        // Without the reload after it, the flags could be out of date, and the
                        // next ApplyDisplayOptions would write the old values back.
                        plugin_.PasteComparison();
                        OnSettingsLoaded();
                    }),
          0);
}

void VoAnalyzerPanel::UpdateControls() {
    peakGraph_.isVisible = showsPeaks_;
    comparisonGraph_.isVisible = showsComparison_;
}

void VoAnalyzerPanel::ApplyDisplayOptions() {
    EditSettings([this] {
        auto& options = plugin_.GetDisplayOptions();
        options.isNormalized = isNormalized_;
        options.showsPeaks = showsPeaks_;
        options.showsComparison = showsComparison_;
    });
    // Must come before the repaint, which would otherwise still show the graphs with their old
    // visibility.
    UpdateControls();
    if (GetParent())
        GetParent()->Repaint();
}

VoAnalyzerPanel::SpectrumGraph::SpectrumGraph(const VoAnalyzerAudioEffectPlugin& plugin, VoAnalyzerGraph kind)
    : VoFunctionGraph(kLogFrequencyRange, kDecibelRange, kDecibelRange.first), plugin_(plugin), kind_(kind) {
    // DrawBars uses this flag too: bars of the current spectrum reach down to the bottom, while
    // those of the other two are lines one pixel high.
    isFilled = kind == VoAnalyzerGraph::kCurrent;
}

VoColor VoAnalyzerPanel::SpectrumGraph::GetColor(const VoDrawer& drawer) const {
    const VoColor full = VoGraph::GetColor(drawer);
    return kind_ == VoAnalyzerGraph::kPeaks ? full.WithScaledAlpha(160) : full;
}

// One point per bar means that there is nothing to group, so the spectrum is drawn as a continuous
// line.
void VoAnalyzerPanel::SpectrumGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const int pointsPerBar = plugin_.GetPointsPerBar();
    if (pointsPerBar == 1)
        VoFunctionGraph::Draw(editor, drawer);
    else
        DrawBars(editor, drawer, pointsPerBar);
}

// Expects `xValues` in ascending order, because `nextPoint` only moves forward from one column to
// the next. Each result is the interpolated height at the column, raised to the highest point
// passed since the previous column.
void VoAnalyzerPanel::SpectrumGraph::ComputeValues(std::span<const double> xValues,
                                                   std::span<double> yValues) const {
    constexpr int kLastPoint = kVoDisplayPointCount - 1;
    const VoDisplaySpectrum heights = plugin_.GetGraphHeights(kind_);
    // Starts behind the last point, so that the loop below does nothing for the first column.
    // Starting at 0 would mix all the points to the left of the first column into its height.
    int nextPoint = kVoDisplayPointCount;
    for (std::size_t i = 0; i < xValues.size(); ++i) {
        // Point p lies in the middle of its cell, at the fraction (p + 0.5) /
        // kVoDisplayPointCount, hence the subtraction of 0.5. A fraction of 0 would give -0.5, and
        // the clamp turns it into point 0.
        const double position = std::clamp(
            kLogFrequencyRange.GetFraction(xValues[i]) * kVoDisplayPointCount - 0.5, 0.0, double{kLastPoint});
        const int point = static_cast<int>(position);
        double height = std::lerp(heights[point], heights[std::min(point + 1, kLastPoint)], position - point);
        // If the spectrum has several points for this column of pixels, use their maximum, so that no peak
        // disappears.
        for (; nextPoint <= point; ++nextPoint)
            height = std::max(height, double{heights[nextPoint]});
        // If one column is at position 10.4 and the next at 13.2, the next one interpolates
        // between points 13 and 14 and then also considers points 11, 12 and 13.
        nextPoint = point + 1;
        yValues[i] = kDecibelRange.Interpolate(height);
    }
}

void VoAnalyzerPanel::SpectrumGraph::DrawBars(const VoGraphEditor& editor, VoDrawer& drawer,
                                              int pointsPerBar) const {
    const VoScopedClipRect clip(drawer, editor.GetGraphArea(), true);
    const int bottom = editor.GetGraphArea().bottom, barCount = kVoDisplayPointCount / pointsPerBar;
    const VoGraphAxis horizontalAxis = editor.GetAxis(VoAxis::kHorizontal),
                      verticalAxis = editor.GetAxis(VoAxis::kVertical);
    const VoDisplaySpectrum heights = plugin_.GetGraphHeights(kind_);
    const double loudest = VoVectorMaximum(heights.data(), kVoDisplayPointCount);
    // A nearly silent spectrum gets one color too, which keeps the division by `loudest` below
    // from dividing by zero.
    const bool hasOneColor = kind_ == VoAnalyzerGraph::kComparison || loudest < 1e-5;
    // The loudest bar gets the full color. Softer bars are bluer and more transparent.
    const VoColor loudColor = GetColor(drawer);
    const VoColor quietColor = drawer.GetStyleValue(VoStdColor::kBlue).WithScaledAlpha(127);
    for (int bar = 0; bar < barCount; ++bar) {
        const double height = heights[bar * pointsPerBar];
        const int top = verticalAxis.ToIntegerPixel(std::min(height, 1.0));
        const int left = horizontalAxis.ToIntegerPixel(static_cast<double>(bar) / barCount);
        // Uses the same formula as the left edge of the following bar, so rounding errors don't
        // add up and neighboring bars never overlap.
        const int nextLeft = horizontalAxis.ToIntegerPixel(static_cast<double>(bar + 1) / barCount);
        // A height of 0.25 with a loudest bar of 0.5 gives 127, about half way between the two
        // colors. No height exceeds `loudest`, so the result fits into a byte.
        const auto loudness = static_cast<std::uint8_t>(hasOneColor ? 255 : 255 * height / loudest);
        // Leaves a gap of two pixels between bars: with edges at 10 and 18, the bar ends at 16.
        // The maximum keeps a very narrow bar from getting a right edge that is left of its left
        // edge.
        drawer.FillRectangle({left, top, std::max(left, nextLeft - 2), isFilled ? bottom : top + 1},
                             VoMix(quietColor, loudColor, loudness), VoBlendMode::kAlphablend);
    }
}
