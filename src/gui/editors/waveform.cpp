/*
 * Draws recordings as waveforms and caches the result in a bitmap. SetSound computes the peaks of
 * a new recording and discards the bitmap, and a change of the view discards it too. The next call
 * of Draw renders it again: RenderBitmap converts the view into frames and amplitudes, and
 * VoRenderWaveform draws each channel. If there are fewer samples than pixels, it connects the
 * samples with lines. Otherwise, it draws one span per pixel from the stored peaks, so the cost
 * depends little on the length of the recording.
 */
#include "gui/editors/waveform.h"

#include "core/rounding.h"
#include "graphics/blend_mode.h"
#include "graphics/text_layout.h"
#include "gui/editors/graph_editor.h"

#include <array>

namespace {

constexpr std::uint8_t kTraceOpacity = 240;

/// Returns the minimum and maximum of the samples. Processes 16 samples at once, so that the compiler can use
/// SIMD instructions.
VoWaveformPeaks::Peak FindPeak(const float* samples, int count) {
    constexpr int kLanes = 16;
    std::array<float, kLanes> minimum, maximum;
    // These start values are also the result for a count of 0. Merging such a peak has no effect
    // on samples within full scale. Louder samples can leave a start value in place: if all are
    // 1.5, the result is 1 to 1.5, which GetPeak clamps to 1.
    minimum.fill(1);
    maximum.fill(-1);
    int i = 0;
    for (; i + kLanes <= count; i += kLanes)
        for (std::size_t lane = 0; lane < kLanes; ++lane) {
            const float sample = samples[i + static_cast<int>(lane)];
            minimum[lane] = sample < minimum[lane] ? sample : minimum[lane];
            maximum[lane] = sample > maximum[lane] ? sample : maximum[lane];
        }
    VoWaveformPeaks::Peak peak{*std::ranges::min_element(minimum), *std::ranges::max_element(maximum)};
    // Handles the remaining samples, at most 15. Of 40 samples, the loop above processes 32, and
    // this one 8.
    for (; i < count; ++i) {
        peak.minimum = std::min(peak.minimum, samples[i]);
        peak.maximum = std::max(peak.maximum, samples[i]);
    }
    return peak;
}

void MergePeaks(VoWaveformPeaks::Peak& peak, const VoWaveformPeaks::Peak& other) {
    peak.minimum = std::min(peak.minimum, other.minimum);
    peak.maximum = std::max(peak.maximum, other.maximum);
}

/// Converts times and amplitudes into pixels of a bitmap, and draws lines between them.
class WaveformCanvas {
public:
    /// The recording covers `fraction` of the time axis.
    WaveformCanvas(VoBitmap& bitmap, const VoWaveformView& view, double fraction)
        : bitmap_(bitmap), view_(view),
          timeLength_(VoTruncate<int>((view.isRotated ? bitmap.GetHeight() : bitmap.GetWidth()) * fraction)),
          scale_((view.isRotated ? bitmap.GetWidth() : bitmap.GetHeight()) /
                 (view.maxAmplitude - view.minAmplitude)) {}

    int GetTimeLength() const { return timeLength_; }
    // The largest amplitude is at pixel 0. With a view from -1 to 1 on 200 pixels, the scale is
    // 100, and the amplitude 0.5 is at pixel 50. The clamp bounds the coordinates if a strong zoom
    // makes the scale very large.
    int ToPixel(double amplitude) const {
        constexpr double kMaxPixel = 1 << 16;
        return VoTruncate<int>(std::clamp((view_.maxAmplitude - amplitude) * scale_, -kMaxPixel, kMaxPixel));
    }

    void MoveTo(int time, int amplitude) { bitmap_.SetPenPosition(ToPoint(time, amplitude)); }
    void LineTo(int time, int amplitude, VoColor color) {
        bitmap_.LineTo(ToPoint(time, amplitude), color, kTraceOpacity);
    }
    void DrawSpan(int time, int first, int last, VoColor color) {
        const VoPoint position = ToPoint(time, first);
        if (view_.isRotated)
            bitmap_.MultiplyHorizontalLine(position.x, position.y, last, color, kTraceOpacity);
        else
            bitmap_.MultiplyVerticalLine(position.x, position.y, last, color, kTraceOpacity);
    }

private:
    // In a rotated view, time 0 is the bottom row and later times are above it.
    VoPoint ToPoint(int time, int amplitude) const {
        return view_.isRotated ? VoPoint{amplitude, bitmap_.GetHeight() - 1 - time}
                               : VoPoint{time, amplitude};
    }

    VoBitmap& bitmap_;
    const VoWaveformView& view_;
    int timeLength_;
    double scale_;
};

/// If a message doesn't fit into the area, removes the folders from the path that the message quotes.
VoString ShortenQuotedPath(const VoString& message, const VoFont& font, const VoRect& area) {
    const int start = message.Find(u'"') + 1, end = message.Find(u'"', start);
    // Only a slash inside the quotes counts. In the message File "a/b/c.wav" is missing, start is
    // 6, end is 15 and name is 9, which results in File ".../c.wav" is missing.
    const int name = message.Substring(0, end).FindLast(u'/');
    if (name < start ||
        VoMeasureText(VoPlainTextSource(message, font), area.GetWidth(), 0).y <= area.GetHeight())
        return message;
    return message.Substring(0, start) + "..." + message.Substring(name);
}

/// Draws a line through all samples, beginning at `startAmplitude`. A single sample becomes a horizontal
/// line.
void DrawSamples(WaveformCanvas& canvas, const float* samples, int count, double startAmplitude,
                 VoColor color) {
    const int length = canvas.GetTimeLength();
    canvas.MoveTo(0, canvas.ToPixel(startAmplitude));
    // The first sample is at 0 and the last one at the full length: 5 samples on 100 pixels are at
    // 0, 25, 50, 75 and 100. The product needs 64 bits, because a length times an index can exceed
    // an int. The divisor is at least 1, so that a single sample doesn't cause a division by zero.
    for (int i = 0; i < count; ++i)
        canvas.LineTo(static_cast<int>(static_cast<std::int64_t>(length) * i / std::max(count - 1, 1)),
                      canvas.ToPixel(samples[i]), color);
    if (count == 1)
        canvas.LineTo(length, canvas.ToPixel(samples[0]), color);
}

/// Draws a line from the minimum to the maximum of the samples at each pixel of the time axis. Each line is
/// long enough to touch the previous one.
void DrawPeaks(WaveformCanvas& canvas, const VoWaveformPeaks& peaks, int channel, int first, int count,
               float startAmplitude, VoColor color) {
    VoWaveformPeaks::Peak previous{startAmplitude, startAmplitude};
    const int length = canvas.GetTimeLength();
    // The end of each pixel's frames is the start of the next pixel's, so no frame is skipped or
    // read twice. With 1000 frames on 300 pixels, pixel 1 covers the frames 3 to 5.
    // VoRenderWaveform calls this function only if there is at least one frame per pixel, so no
    // range is empty.
    const auto getFrame = [&](int time) {
        return first + static_cast<int>(static_cast<std::int64_t>(count) * time / length);
    };
    for (int time = 0; time < length; ++time) {
        VoWaveformPeaks::Peak peak = peaks.GetPeak(channel, getFrame(time), getFrame(time + 1));
        // If the signal jumps from a span of -0.2 to 0.1 to one of 0.3 to 0.5, the new span is
        // extended down to 0.1. Without this, steep parts would have gaps.
        peak.minimum = std::min(peak.minimum, previous.maximum);
        peak.maximum = std::max(peak.maximum, previous.minimum);
        previous = peak;
        canvas.DrawSpan(time, canvas.ToPixel(peak.maximum), canvas.ToPixel(peak.minimum), color);
    }
}

} // namespace

VoWaveformPeaks::VoWaveformPeaks(const VoSampleBuffer& sound)
    : sound_(sound), blockCount_(sound.GetLength() / kBlockLength) {
    peaks_.reserve(static_cast<std::size_t>(blockCount_) * static_cast<std::size_t>(sound.GetChannelCount()));
    // GetPeak relies on this order: block b of a channel is at channel * blockCount_ + b.
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        for (int block = 0; block < blockCount_; ++block)
            peaks_.push_back(FindPeak(sound[channel] + block * kBlockLength, kBlockLength));
}

VoWaveformPeaks::Peak VoWaveformPeaks::GetPeak(int channel, int firstFrame, int endFrame) const {
    const float* const samples = sound_[channel];
    // Rounds the start up and the end down to complete blocks. For the frames 100 to 1000, these
    // are the blocks 1 and 2. The samples 100 to 255 and 768 to 999 are read individually.
    const int firstBlock = (firstFrame + kBlockLength - 1) / kBlockLength,
              endBlock = std::min(endFrame / kBlockLength, blockCount_);
    Peak peak;
    // The range contains no complete block, for example the frames 100 to 300.
    if (firstBlock >= endBlock) {
        peak = FindPeak(samples + firstFrame, endFrame - firstFrame);
    } else {
        peak = FindPeak(samples + firstFrame, firstBlock * kBlockLength - firstFrame);
        const Peak* const blocks = peaks_.data() + static_cast<std::ptrdiff_t>(channel) * blockCount_;
        for (int block = firstBlock; block < endBlock; ++block)
            MergePeaks(peak, blocks[block]);
        MergePeaks(peak, FindPeak(samples + endBlock * kBlockLength, endFrame - endBlock * kBlockLength));
    }
    return {std::max(peak.minimum, -1.0F), std::min(peak.maximum, 1.0F)};
}

void VoRenderWaveform(const VoSampleBuffer& sound, const VoWaveformPeaks& peaks, const VoWaveformView& view,
                      VoBitmap& bitmap) {
    if (bitmap.IsEmpty())
        VoThrow("Bitmap is not initialized.");
    const int last = std::min(view.lastFrame, sound.GetLength() - 1),
              first = std::clamp(view.firstFrame, 0, std::max(last, 0));
    const int count = last - first + 1;
    // If the view starts after the recording, the clamp above still leaves one frame. With 100
    // frames and a view from 150 to 200, first and last are both 99, so only the second condition
    // prevents drawing. An empty recording has a count of 0.
    if (count < 1 || view.firstFrame > last)
        return;
    // If 1000 frames are shown in a view from 0 to 4000, they cover 0.25 of the time axis. The
    // maximum keeps the fraction from exceeding 1.
    WaveformCanvas canvas(bitmap, view, static_cast<double>(count) / std::max(count, view.lastFrame - first));
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
        const VoColor color = sound.GetChannelCount() == 1 ? view.monoColor.WithAlpha(kTraceOpacity)
                              : channel % 2 == 0           ? view.evenChannelColor
                                                           : view.oddChannelColor;
        const float* const samples = sound[channel] + first;
        const float startAmplitude = first > 0 ? samples[0] : 0; // 0 is the silence before the recording
        if (count < canvas.GetTimeLength())
            DrawSamples(canvas, samples, count, startAmplitude, color);
        else
            DrawPeaks(canvas, peaks, channel, first, count, startAmplitude, color);
    }
    bitmap.Soften(0.2F);
}

void VoAudioImageGraph::SetSound(std::shared_ptr<const VoSampleBuffer> sound, VoGraphEditor* editor,
                                 double minDuration) {
    // The peaks depend only on the samples, so a new minimal duration alone doesn't compute them
    // again. This must happen before the pointer is moved, and while sound_ still owns the
    // recording that the old peaks refer to.
    if (sound != sound_)
        peaks_ = sound && sound->GetLength() > 0 ? std::make_unique<VoWaveformPeaks>(*sound) : nullptr;
    sound_ = std::move(sound);
    minDuration_ = minDuration;
    bitmap_.Release();
    if (editor)
        editor->Repaint();
}

void VoAudioImageGraph::RenderBitmap(const VoGraphEditor& editor) const {
    const VoRect& area = editor.GetGraphArea();
    const VoValueRange& time = editor.GetViewRange(isRotated_ ? VoAxis::kVertical : VoAxis::kHorizontal);
    const VoValueRange& amplitude = editor.GetViewRange(isRotated_ ? VoAxis::kHorizontal : VoAxis::kVertical);
    bitmap_.Resize(area.GetWidth(), area.GetHeight(), true);
    // The background is transparent, so that only the waveform covers what is behind the graph.
    bitmap_.Fill(VoColor(0x00ffffff));
    // A recording of 2 seconds at 48000 Hz with a minimal duration of 5 seconds gets an axis of
    // 240000 frames. The view is a fraction of this axis, so 0.5 is frame 120000.
    const double frames = std::max<double>(sound_->GetLength(), minDuration_ * sound_->GetSampleRate());
    // The amplitude view is a fraction as well: 0.5 to 1 shows the amplitudes 0 to 1.
    VoRenderWaveform(*sound_, *peaks_,
                     {.firstFrame = VoTruncate<int>(time.first * frames),
                      .lastFrame = VoTruncate<int>(time.last * frames),
                      .minAmplitude = amplitude.first * 2 - 1,
                      .maxAmplitude = amplitude.last * 2 - 1,
                      .isRotated = isRotated_,
                      .monoColor = editor.GetStyleValue(VoStdColor::kLight),
                      .oddChannelColor = editor.GetStyleValue(VoStdColor::kRed).WithAlpha(255),
                      .evenChannelColor = editor.GetStyleValue(VoStdColor::kBlue).WithAlpha(255)},
                     bitmap_);
    editor.GetStyle().GetControlState(editor).BitmapChanged(bitmap_);
}

void VoAudioImageGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr std::uint8_t kOpacity = 200;
    if (peaks_ && bitmap_.IsEmpty() && !editor.GetGraphArea().IsEmpty())
        RenderBitmap(editor);
    if (!bitmap_.IsEmpty())
        drawer.DrawBitmap(editor.GetGraphArea(), bitmap_, {}, kOpacity, VoBlendMode::kAlphablend);
    // The message is only for a missing recording. An empty one has no peaks and no bitmap, but it
    // doesn't show the message either.
    if (sound_)
        return;
    const VoFont& font = drawer.GetFont({});
    const VoRect& area = editor.GetGraphArea();
    // The text has an opaque shadow, so that it stays readable where a curve crosses it.
    VoDrawText(drawer, font, area, ShortenQuotedPath(message_, font, area), kVoTextCentered | kVoTextMiddle,
               drawer.GetStyleValue(VoStdColor::kText).WithAlpha(255), 255, VoBlendMode::kAlphablend);
}
