#pragma once

#include "plugins/common/sample_instrument.h"

/// Moves through a sample along a curve that the user draws.
class VoScratcherAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoScratcherAudioStreamPlugin();

    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    /// The place in the sample, of which 1 is the end, over the length of a voice.
    const VoEnvelopeData& GetPosition() const { return position_; }
    void SetPosition(VoEnvelopeData position) { Exchange(position_, position); }
    /// Of a voice, in seconds; on any thread.
    double GetLength() const;

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    VoEnvelopeData position_; ///< changes under the edit lock and the plug-in lock
};
