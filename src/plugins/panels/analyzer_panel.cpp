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

const VoSpan kPitches = {std::log10(20.0), std::log10(20000.0)};
constexpr VoSpan kDecibels = {-60, 0};

} // namespace

VoAnalyzerPanel::VoAnalyzerPanel(VoAnalyzerAudioEffectPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    comparison_.color = VoStdColor::kRed;
}

void VoAnalyzerPanel::ReadSettings() {
    const auto& switches = plugin_.GetSwitches();
    isFrozen_ = switches.isFrozen;
    isNormalized_ = switches.isNormalized;
    showsPeaks_ = switches.showsPeaks;
    showsComparison_ = switches.showsComparison;
}

void VoAnalyzerPanel::Build(VoControl& parent) {
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    for (Spectrum* const graph : {&current_, &peaks_, &comparison_})
        editor.AddGraph(*graph);
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextDecibels);
    editor.SetAxisRenderer(VoAxis::kHorizontal, frequencies_);
    editor.SetAxisRenderer(VoAxis::kVertical, levels_);
    editor.SetReadOut(true);
    editor.SetHelp(VoTranslate("<name>Spectrum graph</name> shows the spectrum of input signal."));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    BuildButtons(editor);
    SetDisplay(editor);
    plugin_.SetWatched(true);
}

void VoAnalyzerPanel::BuildButtons(VoControl& editor) {
    VoLayout& strip = editor.AddLayout<VoLayoutSide>(VoSide::kTop);
    const auto place = [&](VoButton& button, int ratio = 100) {
        button.SetControlType(VoControlType::kNoBackground);
        strip.Place(button);
        button.Hints().ratio.x = ratio;
    };
    const auto text = [](const VoString& caption) {
        return VoContentDataRef({.text = VoTranslate(caption), .textFlags = kVoTextMiddle});
    };
    const auto passOn = [this] { PassOn(); };

    place(AddSwitch(editor, "freeze", VoStdIcon::kPause, isFrozen_,
                    VoTranslate("<name><img icon=pause> button</name> pauses processing so you can observe "
                                "actual state."),
                    [this] { plugin_.GetSwitches().isFrozen = isFrozen_; }));
    place(AddSwitch(editor, "peaks", text("Show peaks"), showsPeaks_,
                    VoTranslate("<name>Show peaks button</name> enables or disables displaying peaks of the "
                                "graph."),
                    [this] {
                        plugin_.ClearPeaks();
                        PassOn();
                    }));
    place(AddSwitch(editor, "normalize", text("Normalize"), isNormalized_,
                    VoTranslate("<name>Normalize button</name> enables or disables normalization which "
                                "virtually resizes all frequencies so that one of them reaches 0dB which is "
                                "good for exploration frequency ratios."),
                    passOn));
    place(AddSwitch(editor, "compare", text("Compare"), showsComparison_,
                    VoTranslate("<name>Compare button</name> enables or disables comparison graph, which is "
                                "set by copy/paste from this or another analyzer."),
                    passOn));
    place(AddButton(editor, "comparecopy", VoStdIcon::kClipboardCopy,
                    VoTranslate("<name><img icon=clipboardcopy> button</name> copies current state into a "
                                "clipboard so you can paste into another analyzer for comparison."),
                    [this] { plugin_.CopyComparison(); }),
          0);
    place(
        AddButton(editor, "comparepaste", VoStdIcon::kClipboardPaste,
                  VoTranslate("<name><img icon=clipboardpaste> button</name> enables comparison and sets it "
                              "into a graph from the system clipboard."),
                  [this] {
                      plugin_.PasteComparison();
                      OnSettingsLoaded();
                  }),
        0);
}

void VoAnalyzerPanel::ShowSettings() {
    peaks_.isShown = showsPeaks_;
    comparison_.isShown = showsComparison_;
}

void VoAnalyzerPanel::PassOn() {
    Edit([this] {
        auto& switches = plugin_.GetSwitches();
        switches.isNormalized = isNormalized_;
        switches.showsPeaks = showsPeaks_;
        switches.showsComparison = showsComparison_;
    });
    ShowSettings();
    if (GetParent())
        GetParent()->Repaint();
}

VoAnalyzerPanel::Spectrum::Spectrum(const VoAnalyzerAudioEffectPlugin& plugin, VoAnalyzerGraph source)
    : VoFunctionGraph(kPitches, kDecibels, kDecibels.first), plugin_(plugin), source_(source) {
    isFilled = source == VoAnalyzerGraph::kCurrent;
}

VoColor VoAnalyzerPanel::Spectrum::GetColor(const VoDrawer& drawer) const {
    const VoColor full = VoGraph::GetColor(drawer);
    return source_ == VoAnalyzerGraph::kPeaks ? full.Faded(160) : full;
}

void VoAnalyzerPanel::Spectrum::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const int barWidth = plugin_.GetBarWidth();
    if (barWidth == 1)
        VoFunctionGraph::Draw(editor, drawer);
    else
        DrawBars(editor, drawer, barWidth);
}

void VoAnalyzerPanel::Spectrum::Compute(std::span<const double> places, std::span<double> values) const {
    constexpr int kLast = kVoDisplayPoints - 1;
    const VoDisplaySpectrum heights = plugin_.GetGraph(source_);
    int next = kVoDisplayPoints;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const double place =
            std::clamp(kPitches.ShareOf(places[i]) * kVoDisplayPoints - 0.5, 0.0, double{kLast});
        const int point = static_cast<int>(place);
        double height = std::lerp(heights[point], heights[std::min(point + 1, kLast)], place - point);
        // No peak gets lost between two columns.
        for (; next <= point; ++next)
            height = std::max(height, double{heights[next]});
        next = point + 1;
        values[i] = kDecibels.At(height);
    }
}

void VoAnalyzerPanel::Spectrum::DrawBars(const VoGraphEditor& editor, VoDrawer& drawer, int barWidth) const {
    const VoScopedClipRect clip(drawer, editor.GetGraphArea(), true);
    const int bottom = editor.GetGraphArea().bottom, count = kVoDisplayPoints / barWidth;
    const VoGraphAxis x = editor.GetAxis(VoAxis::kHorizontal), y = editor.GetAxis(VoAxis::kVertical);
    const VoDisplaySpectrum heights = plugin_.GetGraph(source_);
    const double loudest = VoVectorMaximum(heights.data(), kVoDisplayPoints);
    const bool isPlain = source_ == VoAnalyzerGraph::kComparison || loudest < 1e-5;
    // The loudest bar is all light; the softer others are, the bluer and fainter.
    const VoColor loud = GetColor(drawer);
    const VoColor quiet = drawer.GetStyleValue(VoStdColor::kBlue).Faded(127);
    for (int bar = 0; bar < count; ++bar) {
        const double height = heights[bar * barWidth];
        const int top = y.ToWholePixel(std::min(height, 1.0));
        const int left = x.ToWholePixel(static_cast<double>(bar) / count);
        const int next = x.ToWholePixel(static_cast<double>(bar + 1) / count);
        const auto loudness = static_cast<std::uint8_t>(isPlain ? 255 : 255 * height / loudest);
        drawer.FillRectangle({left, top, std::max(left, next - 2), isFilled ? bottom : top + 1},
                             VoMix(quiet, loud, loudness), VoBlendMode::kAlphablend);
    }
}
