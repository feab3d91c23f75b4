#pragma once

#include "audio/dsp/sample_buffer.h"
#include "graphics/bitmap.h"
#include "gui/editors/graph.h"

/// The extremes of a recording, block by block, so that long ones are drawn without reading all their samples.
class VoWaveformPeaks {
public:
    struct Peak {
        float lowest = 1;
        float highest = -1;
    };

    /// Reads the whole recording, which must outlive this object unchanged.
    explicit VoWaveformPeaks(const VoSampleBuffer& sound);

    /// Within full scale. Frames from `first` up to `end`, which isn't one of them.
    Peak GetPeak(int channel, int first, int end) const;

private:
    static constexpr int kBlock = 256; ///< frames

    const VoSampleBuffer& sound_;
    VoVector<Peak> peaks_; ///< of whole blocks, channel by channel
    int blocks_;
};

/// Draws the frames from a first to a last one, so that amplitudes from `low` to `high` fill the picture. It stays
/// empty where the last one lies beyond the recording. Even channels are blue, odd ones red, a single one black.
struct VoWaveformView {
    int firstFrame = 0;
    int lastFrame = 0;
    double low = -1;
    double high = 1;
    bool isRotated = false;               ///< time runs upwards, and amplitudes to the left
    VoColor single = VoColor(0xff000000); ///< of a recording with one channel
    VoColor red = VoColor(0xffff0000);
    VoColor blue = VoColor(0xff0000ff);
};
void VoRenderWaveform(const VoSampleBuffer& sound, const VoWaveformPeaks& peaks, const VoWaveformView& view,
                      VoBitmap& picture);

/// The waveform of a recording, as a background for what is drawn over it. It is rendered once for each view.
class VoAudioImageGraph final : public VoGraph {
public:
    VoAudioImageGraph() { takesInput = false; }

    /// Null shows nothing. The recording doesn't change any more. The editor is the open one that shows the
    /// graph, if there is one. Its time axis is as long as the recording, or longer: so many seconds.
    void SetSound(std::shared_ptr<const VoSampleBuffer> sound, VoGraphEditor* editor, double seconds = 0);
    /// Stands there as long as there is no recording. Where it has no room, a path that it quotes loses its folders.
    void SetMessage(const VoString& message) { message_ = message; }
    /// Time on the vertical axis.
    void SetRotated(bool isRotated) { isRotated_ = isRotated; }

    void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
    void SetViewTransform(const VoGraphEditor& editor) override;

private:
    std::shared_ptr<const VoSampleBuffer> sound_;
    std::unique_ptr<VoWaveformPeaks> peaks_;
    double seconds_ = 0;
    VoString message_;
    VoBitmap picture_;
    bool isRotated_ = false;
};
