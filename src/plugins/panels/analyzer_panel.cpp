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
    SetDisplay(editor, [this, &editor] { RepaintChanges(editor); });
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

void VoAnalyzerPanel::RepaintChanges(VoGraphEditor& editor) {
    constexpr int kMostStrips = 8;
    const VoRect& area = editor.GetGraphArea();
    if (area.IsEmpty())
        return;
    const int barWidth = plugin_.GetBarWidth();
    VoVector<int> tops(static_cast<std::size_t>(area.GetWidth()), area.bottom + 1);
    for (Spectrum* const graph : {&current_, &peaks_, &comparison_})
        if (graph->isShown)
            graph->Update(editor, barWidth, tops);
    // A soft line that is cut looks different at the cut.
    const int strips = barWidth == 1 ? 1 : kMostStrips;
    for (int i = 0; i < strips; ++i) {
        const int first = area.GetWidth() * i / strips, next = area.GetWidth() * (i + 1) / strips;
        if (first < next)
            editor.RepaintRect(
                {area.left + first,
                 std::max(area.top, *std::min_element(tops.begin() + first, tops.begin() + next)),
                 area.left + next - 1, area.bottom});
    }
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
    const VoRect seen = editor.GetGraphArea().Intersect(editor.GetVisibleRect());
    if (drawer.GetClipRect().Intersect(seen) == seen)
        heights_ = plugin_.GetGraph(source_);
    const int barWidth = plugin_.GetBarWidth();
    if (barWidth == 1)
        VoFunctionGraph::Draw(editor, drawer);
    else
        DrawBars(editor, drawer, barWidth);
}

void VoAnalyzerPanel::Spectrum::Update(const VoGraphEditor& editor, int barWidth, std::span<int> tops) {
    if (barWidth == 1) {
        // Below the highest point, before and after.
        double highest = VoVectorMaximum(heights_.data(), kVoDisplayPoints);
        heights_ = plugin_.GetGraph(source_);
        highest = std::max<double>(highest, VoVectorMaximum(heights_.data(), kVoDisplayPoints));
        const int top = editor.GetAxis(VoAxis::kVertical).ToWholePixel(std::min(highest, 1.0)) - 1;
        for (int& row : tops)
            row = std::min(row, top);
        return;
    }
    const VoVector<Bar> before = MakeBars(editor, barWidth);
    heights_ = plugin_.GetGraph(source_);
    const VoVector<Bar> after = MakeBars(editor, barWidth);
    const VoRect& area = editor.GetGraphArea();
    for (std::size_t i = 0; i < after.size(); ++i) {
        const VoRect &old = before[i].rectangle, &changed = after[i].rectangle;
        if (before[i] == after[i])
            continue;
        for (int x = std::max(changed.left, area.left); x <= std::min(changed.right, area.right); ++x) {
            int& row = tops[x - area.left];
            row = std::min({row, old.top, changed.top});
        }
    }
}

void VoAnalyzerPanel::Spectrum::Compute(std::span<const double> places, std::span<double> values) const {
    constexpr int kLast = kVoDisplayPoints - 1;
    int next = kVoDisplayPoints;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const double place =
            std::clamp(kPitches.ShareOf(places[i]) * kVoDisplayPoints - 0.5, 0.0, double{kLast});
        const int point = static_cast<int>(place);
        double height = std::lerp(heights_[point], heights_[std::min(point + 1, kLast)], place - point);
        // No peak gets lost between two columns.
        for (; next <= point; ++next)
            height = std::max(height, double{heights_[next]});
        next = point + 1;
        values[i] = kDecibels.At(height);
    }
}

VoVector<VoAnalyzerPanel::Spectrum::Bar> VoAnalyzerPanel::Spectrum::MakeBars(const VoGraphEditor& editor,
                                                                             int barWidth) const {
    const int bottom = editor.GetGraphArea().bottom, count = kVoDisplayPoints / barWidth;
    const VoGraphAxis x = editor.GetAxis(VoAxis::kHorizontal), y = editor.GetAxis(VoAxis::kVertical);
    const double loudest = VoVectorMaximum(heights_.data(), kVoDisplayPoints);
    const bool isPlain = source_ == VoAnalyzerGraph::kComparison || loudest < 1e-5;
    VoVector<Bar> bars;
    for (int bar = 0; bar < count; ++bar) {
        const double height = heights_[bar * barWidth];
        const int top = y.ToWholePixel(std::min(height, 1.0));
        const int left = x.ToWholePixel(static_cast<double>(bar) / count);
        const int next = x.ToWholePixel(static_cast<double>(bar + 1) / count);
        bars.push_back({{left, top, std::max(left, next - 2), isFilled ? bottom : top + 1},
                        static_cast<std::uint8_t>(isPlain ? 255 : 255 * height / loudest)});
    }
    return bars;
}

void VoAnalyzerPanel::Spectrum::DrawBars(const VoGraphEditor& editor, VoDrawer& drawer, int barWidth) const {
    const VoScopedClipRect clip(drawer, editor.GetGraphArea(), true);
    // The loudest bar is all light; the softer others are, the bluer and fainter.
    const VoColor loud = GetColor(drawer);
    const VoColor quiet = drawer.GetStyleValue(VoStdColor::kBlue).Faded(127);
    for (const Bar& bar : MakeBars(editor, barWidth))
        drawer.FillRectangle(bar.rectangle, VoMix(quiet, loud, bar.loudness), VoBlendMode::kAlphablend);
}
