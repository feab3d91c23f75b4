#pragma once

#include "plugins/common/file_instrument.h"
#include "plugins/instruments/multisampler/track_mix.h"

/// Plays an instrument that was recorded hit by hit, from soft to loud, with several microphones.
class VoMultiSamplerAudioStreamPlugin final : public VoFileInstrument {
public:
    VoMultiSamplerAudioStreamPlugin();

    void Notify(std::int32_t code) override;
    /// Another maximal length needs another reading of the file.
    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    /// Mixes the tracks of another file as that says.
    void SetFile(const VoSoundFile& file) override;
    VoString FindFile(const VoSoundFile& file) const override;
    std::shared_ptr<const VoSampleBuffer> GetDisplaySound() const override;

    // For panels, under the edit lock.
    /// Null when there is nothing to play.
    const std::shared_ptr<VoMultiSample>& GetMultiSample() const { return multisample_; }
    const VoTrackMix& GetMix() const { return mix_; }
    void SetMix(const VoTrackMix& mix);
    const VoEnvelopeData& GetVelocity() const { return velocity_; }
    void SetVelocity(VoEnvelopeData velocity) { Exchange(velocity_, velocity); }

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    void SetFile(const VoSoundFile& file, bool keepsMix);
    /// Any of the recordings that are as loud as the velocity asks for.
    int ChooseRecord(double velocity);
    /// As it is saved.
    VoTrackMixSettings DescribeMix() const;
    /// In seconds.
    double GetMaximalLength() const;
    /// Null when the file can't be read.
    std::shared_ptr<VoMultiSample> ReadFile();
    /// The present multisample as long as it is that of the settings, else `Reload`.
    std::shared_ptr<VoMultiSample> KeepOrReload();
    /// The present multisample makes room first. Until the caller puts the new one in place, no note begins.
    std::shared_ptr<VoMultiSample> Reload();

    /// Of a file that isn't there, until another one takes its place; under the edit lock.
    VoTrackMixSettings missingMix_;
    double readLength_ = 0.0; ///< maximal length at the last reading; under the edit lock

    // These change under the edit lock and the plug-in lock.
    std::shared_ptr<VoMultiSample> multisample_;
    VoTrackMix mix_;
    VoEnvelopeData velocity_; ///< how loud a recording it plays
};
