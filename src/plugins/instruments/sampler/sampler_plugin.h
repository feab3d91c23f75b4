#pragma once

#include "plugins/common/sample_instrument.h"

/// Plays a sample once for every voice.
class VoSamplerAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoSamplerAudioStreamPlugin();

    std::intptr_t CallService(const VoString& name, VoServiceArgs* args) override;

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    /// Plays a file from anywhere. One outside the folder of samples is copied to `group` in it first.
    void ImportSample(const VoString& group, const VoString& folder, const VoString& fileName);
};
