#pragma once

#include "plugins/common/sample_instrument.h"

/// An instrument that plays a sample once for each note.
class VoSamplerAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoSamplerAudioStreamPlugin();

    std::intptr_t CallService(const VoString& name, VoServiceArgs* args) override;

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    /// Loads a sample from any folder. A file outside the sample folder is first copied to a subfolder:
    /// "Imported/", followed by `group`. If such a file can't be played, it isn't copied, and the instrument
    /// keeps its sample. Returns whether the sample can be played.
    bool ImportSample(const VoString& group, const VoString& folder, const VoString& fileName);
};
