#include "gui/editors/waveform.h"

#include "core/rounding.h"
#include "graphics/blend_mode.h"
#include "graphics/text_layout.h"
#include "gui/editors/graph_editor.h"

#include <array>

namespace {

constexpr std::uint8_t kTraceOpacity = 240;

/// Several lanes at once, which the compiler keeps in vectors.
VoWaveformPeaks::Peak FindPeak(const float* samples, int count) {
    constexpr int kLanes = 16;
    std::array<float, kLanes> lowest, highest;
    lowest.fill(1);
    highest.fill(-1);
    int i = 0;
    for (; i + kLanes <= count; i += kLanes)
        for (std::size_t lane = 0; lane < kLanes; ++lane) {
            const float sample = samples[i + static_cast<int>(lane)];
            lowest[lane] = sample < lowest[lane] ? sample : lowest[lane];
            highest[lane] = sample > highest[lane] ? sample : highest[lane];
        }
    VoWaveformPeaks::Peak peak{*std::ranges::min_element(lowest), *std::ranges::max_element(highest)};
    for (; i < count; ++i) {
        peak.lowest = std::min(peak.lowest, samples[i]);
        peak.highest = std::max(peak.highest, samples[i]);
    }
    return peak;
}

void Join(VoWaveformPeaks::Peak& peak, const VoWaveformPeaks::Peak& other) {
    peak.lowest = std::min(peak.lowest, other.lowest);
    peak.highest = std::max(peak.highest, other.highest);
}

/// Turns the two axes of a waveform into pixels of its picture.
class Canvas {
public:
    /// `share` of the time is drawn on.
    Canvas(VoBitmap& picture, const VoWaveformView& view, double share)
        : picture_(picture), view_(view),
          timeLength_(VoTruncate<int>((view.isRotated ? picture.GetHeight() : picture.GetWidth()) * share)),
          scale_((view.isRotated ? picture.GetWidth() : picture.GetHeight()) / (view.high - view.low)) {}

    int GetTimeLength() const { return timeLength_; }
    int ToPixel(double amplitude) const {
        constexpr double kFarthest = 1 << 16;
        return VoTruncate<int>(std::clamp((view_.high - amplitude) * scale_, -kFarthest, kFarthest));
    }

    void MoveTo(int time, int amplitude) { picture_.SetPen(At(time, amplitude)); }
    void LineTo(int time, int amplitude, VoColor color) {
        picture_.LineTo(At(time, amplitude), color, kTraceOpacity);
    }
    void DrawSpan(int time, int first, int last, VoColor color) {
        const VoPoint place = At(time, first);
        if (view_.isRotated)
            picture_.MultiplyHorizontalLine(place.x, place.y, last, color, kTraceOpacity);
        else
            picture_.MultiplyVerticalLine(place.x, place.y, last, color, kTraceOpacity);
    }

private:
    VoPoint At(int time, int amplitude) const {
        return view_.isRotated ? VoPoint{amplitude, picture_.GetHeight() - 1 - time}
                               : VoPoint{time, amplitude};
    }

    VoBitmap& picture_;
    const VoWaveformView& view_;
    int timeLength_;
    double scale_;
};

/// Where a message has no room, the path that it quotes loses its folders.
VoString Shorten(const VoString& message, const VoFont& font, const VoRect& area) {
    const int start = message.Find(u'"') + 1, end = message.Find(u'"', start);
    const int name = message.Substring(0, end).FindLast(u'/');
    if (name < start || VoMeasureText(VoPlainText(message, font), area.GetWidth(), 0).y <= area.GetHeight())
        return message;
    return message.Substring(0, start) + "..." + message.Substring(name);
}

/// Every frame is a corner of the line. A single one is level.
void DrawFrames(Canvas& canvas, const float* samples, int count, double start, VoColor color) {
    const int length = canvas.GetTimeLength();
    canvas.MoveTo(0, canvas.ToPixel(start));
    for (int i = 0; i < count; ++i)
        canvas.LineTo(static_cast<int>(static_cast<std::int64_t>(length) * i / std::max(count - 1, 1)),
                      canvas.ToPixel(samples[i]), color);
    if (count == 1)
        canvas.LineTo(length, canvas.ToPixel(samples[0]), color);
}

/// Every pixel of time shows the extremes of its frames, joined to those before.
void DrawPeaks(Canvas& canvas, const VoWaveformPeaks& peaks, int channel, int first, int count, float start,
               VoColor color) {
    VoWaveformPeaks::Peak previous{start, start};
    const int length = canvas.GetTimeLength();
    const auto frameAt = [&](int time) {
        return first + static_cast<int>(static_cast<std::int64_t>(count) * time / length);
    };
    for (int time = 0; time < length; ++time) {
        VoWaveformPeaks::Peak peak = peaks.GetPeak(channel, frameAt(time), frameAt(time + 1));
        peak.lowest = std::min(peak.lowest, previous.highest);
        peak.highest = std::max(peak.highest, previous.lowest);
        previous = peak;
        canvas.DrawSpan(time, canvas.ToPixel(peak.highest), canvas.ToPixel(peak.lowest), color);
    }
}

} // namespace

VoWaveformPeaks::VoWaveformPeaks(const VoSampleBuffer& sound)
    : sound_(sound), blocks_(sound.GetLength() / kBlock) {
    peaks_.reserve(static_cast<std::size_t>(blocks_) * static_cast<std::size_t>(sound.GetChannelCount()));
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        for (int block = 0; block < blocks_; ++block)
            peaks_.push_back(FindPeak(sound[channel] + block * kBlock, kBlock));
}

VoWaveformPeaks::Peak VoWaveformPeaks::GetPeak(int channel, int first, int end) const {
    const float* const samples = sound_[channel];
    const int firstBlock = (first + kBlock - 1) / kBlock, endBlock = std::min(end / kBlock, blocks_);
    Peak peak;
    if (firstBlock >= endBlock) {
        peak = FindPeak(samples + first, end - first);
    } else {
        peak = FindPeak(samples + first, firstBlock * kBlock - first);
        const Peak* const blocks = peaks_.data() + static_cast<std::ptrdiff_t>(channel) * blocks_;
        for (int block = firstBlock; block < endBlock; ++block)
            Join(peak, blocks[block]);
        Join(peak, FindPeak(samples + endBlock * kBlock, end - endBlock * kBlock));
    }
    return {std::max(peak.lowest, -1.0F), std::min(peak.highest, 1.0F)};
}

void VoRenderWaveform(const VoSampleBuffer& sound, const VoWaveformPeaks& peaks, const VoWaveformView& view,
                      VoBitmap& picture) {
    if (picture.IsEmpty())
        VoThrow("Bitmap is not initialized.");
    const int last = std::min(view.lastFrame, sound.GetLength() - 1),
              first = std::clamp(view.firstFrame, 0, std::max(last, 0));
    const int count = last - first + 1;
    if (count < 1 || view.firstFrame > last)
        return;
    Canvas canvas(picture, view, static_cast<double>(count) / std::max(count, view.lastFrame - first));
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
        const VoColor color = sound.GetChannelCount() == 1 ? view.single.WithAlpha(kTraceOpacity)
                              : channel % 2 == 0           ? view.blue
                                                           : view.red;
        const float* const samples = sound[channel] + first;
        const float start = first > 0 ? samples[0] : 0; // sound rises out of silence
        if (count < canvas.GetTimeLength())
            DrawFrames(canvas, samples, count, start, color);
        else
            DrawPeaks(canvas, peaks, channel, first, count, start, color);
    }
    picture.Soften(0.2F);
}

void VoAudioImageGraph::SetSound(std::shared_ptr<const VoSampleBuffer> sound, VoGraphEditor* editor,
                                 double seconds) {
    if (sound != sound_)
        peaks_ = sound && sound->GetLength() > 0 ? std::make_unique<VoWaveformPeaks>(*sound) : nullptr;
    sound_ = std::move(sound);
    seconds_ = seconds;
    picture_.Release();
    if (editor) {
        SetViewTransform(*editor);
        editor->Repaint();
    }
}

void VoAudioImageGraph::SetViewTransform(const VoGraphEditor& editor) {
    const VoRect& area = editor.GetGraphArea();
    if (!peaks_ || area.IsEmpty()) {
        picture_.Release();
        return;
    }
    const VoSpan& time = editor.GetVisible(isRotated_ ? VoAxis::kVertical : VoAxis::kHorizontal);
    const VoSpan& amplitude = editor.GetVisible(isRotated_ ? VoAxis::kHorizontal : VoAxis::kVertical);
    picture_.Resize(area.GetWidth(), area.GetHeight(), true);
    picture_.Fill(VoColor(0x00ffffff));
    const double frames = std::max<double>(sound_->GetLength(), seconds_ * sound_->GetSampleRate());
    VoRenderWaveform(*sound_, *peaks_,
                     {.firstFrame = VoTruncate<int>(time.first * frames),
                      .lastFrame = VoTruncate<int>(time.last * frames),
                      .low = amplitude.first * 2 - 1,
                      .high = amplitude.last * 2 - 1,
                      .isRotated = isRotated_,
                      .single = editor.GetStyleValue(VoStdColor::kLight),
                      .red = editor.GetStyleValue(VoStdColor::kRed).WithAlpha(255),
                      .blue = editor.GetStyleValue(VoStdColor::kBlue).WithAlpha(255)},
                     picture_);
    editor.GetStyle().GetControlState(editor).BitmapChanged(picture_);
}

void VoAudioImageGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr std::uint8_t kOpacity = 200;
    if (!picture_.IsEmpty())
        drawer.DrawBitmap(editor.GetGraphArea(), picture_, {}, kOpacity, VoBlendMode::kAlphablend);
    if (sound_)
        return;
    const VoFont& font = drawer.GetFont({});
    const VoRect& area = editor.GetGraphArea();
    // With a shadow, for a curve may go through it.
    VoDrawText(drawer, font, area, Shorten(message_, font, area), kVoTextCentred | kVoTextMiddle,
               drawer.GetStyleValue(VoStdColor::kText).WithAlpha(255), 255, VoBlendMode::kAlphablend);
}
