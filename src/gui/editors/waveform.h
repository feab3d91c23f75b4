#pragma once

#include "audio/dsp/sample_buffer.h"
#include "graphics/bitmap.h"
#include "gui/editors/graph.h"

/// The minimum and maximum of each block of a recording. They make it possible to draw long recordings
/// without reading all samples again.
class VoWaveformPeaks {
public:
    struct Peak {
        float minimum = 1;
        float maximum = -1;
    };

    /// Reads the whole recording, which must outlive this object and stay unchanged.
    explicit VoWaveformPeaks(const VoSampleBuffer& sound);

    /// Returns the extremes of the frames from `firstFrame` to `endFrame` (exclusive), clamped to full scale.
    Peak GetPeak(int channel, int firstFrame, int endFrame) const;

private:
    static constexpr int kBlockLength = 256; ///< frames

    const VoSampleBuffer& sound_;
    VoVector<Peak> peaks_; ///< for each channel, the peaks of its complete blocks
    int blockCount_;
};

/// The part of a recording that is drawn, and its colors. The frames from `firstFrame` to `lastFrame` fill
/// the time axis. If the recording ends earlier, the rest of the time axis stays empty. The amplitudes from
/// `minAmplitude` to `maxAmplitude` fill the amplitude axis.
struct VoWaveformView {
    int firstFrame = 0;
    int lastFrame = 0;
    double minAmplitude = -1;
    double maxAmplitude = 1;
    bool isRotated = false; ///< the time axis points up, and the amplitude axis to the left
    VoColor monoColor = VoColor(0xff000000);
    VoColor oddChannelColor = VoColor(0xffff0000);
    VoColor evenChannelColor = VoColor(0xff0000ff);
};
void VoRenderWaveform(const VoSampleBuffer& sound, const VoWaveformPeaks& peaks, const VoWaveformView& view,
                      VoBitmap& bitmap);

/// The waveform of a recording, as a background for other graphs.
class VoAudioImageGraph final : public VoGraph {
public:
    VoAudioImageGraph() { acceptsInput = false; }

    /// Displays `sound`, which must not change anymore. Null removes the waveform. The time axis is as long
    /// as the recording, but at least `minDuration` seconds. Repaints `editor`, which displays this graph and
    /// may be null.
    void SetSound(std::shared_ptr<const VoSampleBuffer> sound, VoGraphEditor* editor, double minDuration = 0);
    /// Sets a message that is displayed if there is no recording. If the message is too long, the folders of
    /// a quoted path are removed.
    void SetMessage(const VoString& message) { message_ = message; }
    /// Determines whether the time axis is vertical. By default, it is horizontal.
    void SetRotated(bool isRotated) { isRotated_ = isRotated; }

    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    void SetViewTransform(const VoGraphEditor&) override { bitmap_.Release(); }

private:
    void RenderBitmap(const VoGraphEditor& editor) const;

    std::shared_ptr<const VoSampleBuffer> sound_;
    std::unique_ptr<VoWaveformPeaks> peaks_;
    double minDuration_ = 0;
    VoString message_;
    /// The rendered waveform. It is empty after a change, until the editor is painted. Rendering takes too
    /// long to repeat it for every position of the mouse while the user scrolls.
    mutable VoBitmap bitmap_;
    bool isRotated_ = false;
};
