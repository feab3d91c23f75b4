#pragma once

#include "plugins/common/curve_plugin.h"
#include "plugins/effects/convolver/convolver.h"

/// Convolves the sound with a short drawn one.
class VoConvolverAudioEffectPlugin final : public VoCurvePlugin {
public:
    VoConvolverAudioEffectPlugin();

    void UpdateParameters() override;
    /// Frames of the drawn sound; on any thread.
    int GetLength() const;

protected:
    void Clear() override { convolver_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override;

private:
    VoConvolver convolver_;
    bool isStarting_ = false; ///< with weights that haven't been heard
};
