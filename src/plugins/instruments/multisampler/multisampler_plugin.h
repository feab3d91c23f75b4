#pragma once

#include "audio/envelope/envelope_data.h"
#include "audio/plugin/stream_plugin.h"
#include "plugins/common/sound_file.h"
#include "plugins/instruments/multisampler/track_mix.h"

/// Plays an instrument that was recorded hit by hit, from soft to loud, with several microphones.
class VoMultiSamplerAudioStreamPlugin final : public VoAudioStreamPlugin {
public:
    VoMultiSamplerAudioStreamPlugin();

    void Notify(std::int32_t code) override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    const VoSoundFile& GetFile() const { return file_; }
    /// Reads the file, and mixes its tracks as it says.
    void SetFile(const VoSoundFile& file);
    /// Null when there is nothing to play.
    const std::shared_ptr<VoMultiSample>& GetMultiSample() const { return multisample_; }
    const VoTrackMix& GetMix() const { return mix_; }
    void SetMix(const VoTrackMix& mix);
    const VoEnvelopeData& GetVolume() const { return volume_; }
    void SetVolume(VoEnvelopeData volume);
    const VoEnvelopeData& GetVelocity() const { return velocity_; }
    void SetVelocity(VoEnvelopeData velocity);

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest& request) override;

private:
    /// Any of the recordings that are as loud as the velocity asks for.
    int ChooseRecord(double velocity);
    /// As it is saved.
    VoTrackMixSettings DescribeMix() const;
    /// Null when the file can't be read. Until the caller puts the new multisample in place, no note begins.
    std::shared_ptr<VoMultiSample> Reload();

    // Under the edit lock.
    VoSoundFile file_;
    VoTrackMixSettings missingMix_; ///< of a file that isn't there, until another one takes its place

    // These change under the edit lock and the plug-in lock.
    std::shared_ptr<VoMultiSample> multisample_;
    VoTrackMix mix_;
    VoEnvelopeData volume_;   ///< linear gain over the length of a note
    VoEnvelopeData velocity_; ///< how loud a recording it plays
};
