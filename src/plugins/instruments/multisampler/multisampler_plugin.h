#pragma once

#include "plugins/common/file_instrument.h"
#include "plugins/instruments/multisampler/track_mix.h"

/// An instrument that plays multisamples: recordings of single hits or notes, from soft to loud, made with
/// several microphones.
class VoMultiSamplerAudioStreamPlugin final : public VoFileInstrument {
public:
    VoMultiSamplerAudioStreamPlugin();

    void Notify(std::int32_t code) override;
    /// Loads the file again if the maximum sample length has changed.
    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Loads a file. If it isn't the current file, its track mix replaces the current track mix.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetSoundForDisplay() const override;

    // Functions for panels. The caller must hold the edit lock.

    /// Returns null if there is nothing to play.
    const std::shared_ptr<VoMultiSample>& GetMultiSample() const { return multisample_; }
    const VoTrackMix& GetTrackMix() const { return *trackMix_; }
    void SetTrackMix(const VoTrackMix& mix);
    const VoEnvelopeData& GetVelocityCurve() const { return velocityCurve_; }
    void SetVelocityCurve(VoEnvelopeData velocity) { SwapCurve(velocityCurve_, velocity); }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    void SetFile(const VoSoundFile& file, bool keepsMix);
    /// Returns the index of a random recording from the velocity layer for `velocity`. If this recording
    /// isn't loaded yet, requests the layer for later notes, and returns its first recording instead.
    int ChooseRecord(double velocity);
    /// Returns the track mix in the format of saved settings.
    VoTrackMixSettings GetTrackMixSettings() const;
    /// Returns the length in seconds to which the user has limited all recordings, or
    /// `VoMultiSample::kUnlimited`.
    double GetMaxSampleLength() const;
    /// Reads the current file. Returns null if the file can't be read.
    std::shared_ptr<VoMultiSample> ReadMultiSample();
    /// Returns the current multisample if it still matches the settings. Otherwise, loads the file again.
    std::shared_ptr<VoMultiSample> GetOrReloadMultiSample();
    /// Releases the current multisample, to free its memory, and loads the file again. No note can start
    /// until the caller has set the new multisample.
    std::shared_ptr<VoMultiSample> ReloadMultiSample();

    /// The track mix for a missing file. It is saved with the settings, and applies when the file is found
    /// again. Protected by the edit lock.
    VoTrackMixSettings mixOfMissingFile_;
    /// The maximum sample length when the file was last read. Protected by the edit lock.
    double lastMaxLength_ = 0.0;

    // The following members are only changed under the edit lock and the plug-in lock.
    std::shared_ptr<VoMultiSample> multisample_;
    /// Notes share this object with the plug-in, so that they also fade when the user disables a track.
    std::shared_ptr<VoTrackMix> trackMix_ = std::make_shared<VoTrackMix>();
    VoEnvelopeData velocityCurve_; ///< maps velocities to the loudness of a recording
};
