#pragma once

#include "plugins/common/sample_instrument.h"

/// An instrument that plays a sample along a position curve, which the user draws.
class VoScratcherAudioStreamPlugin final : public VoSampleInstrument {
public:
    VoScratcherAudioStreamPlugin();

    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // Functions for panels. The caller must hold the edit lock.

    /// Returns the curve of the playback position over the length of a note. A position of 1 is the end of
    /// the sample.
    const VoEnvelopeData& GetPositionCurve() const { return positionCurve_; }
    void SetPositionCurve(VoEnvelopeData position) { SwapCurve(positionCurve_, position); }
    /// Returns the length of a note in seconds. Any thread may call this function.
    double GetNoteLength() const;

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    VoEnvelopeData positionCurve_; ///< changed only under the edit lock and the plug-in lock
};
