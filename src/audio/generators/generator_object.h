#pragma once

#include "audio/plugin/voice.h"
#include "core/event/event.h"
#include "core/memory/tag_table.h"
#include "core/text/string.h"

#include <functional>
#include <memory>

class VoXMLItem;

enum class VoMixerMode : std::int32_t {
    kAdd,
    kMultiply,      ///< what is mixed so far gets as loud as the input says
    kModulateDelay, ///< the input swings a short delay through which all that is mixed so far is heard
    kCount,
};

/// How a mixer takes an object in.
struct VoMixerInput {
    std::int32_t enabled = 1;
    double volume = 1.0; ///< linear gain, 0 to 2
    double pan = 0.0;    ///< -1 to 1
    VoMixerMode mode = VoMixerMode::kAdd;
};

/// A part of a synthesizer's voices: a source of sound, a filter, or a mixer. An instrument owns a tree of
/// them, which outlives its voices, and plays the voices of the root.
///
/// The public members are the settings. A voice takes them over when it starts; only the waves of oscillators
/// and what a mixer knows of its inputs change what already plays. The objects take no lock: whoever creates
/// or renders a voice, or changes a setting, holds the plug-in lock of the instrument.
class VoAudioGeneratorObject : public VoObject {
public:
    /// Puts settings in place that were read before: no more than a few copies.
    using Commit = std::function<void()>;

    VoAudioGeneratorObject(const VoString& ownName, const VoString& ownTypeName)
        : name(ownName), typeName(ownTypeName) {}

    /// What a user calls the sound: its source, whatever else it goes through.
    virtual VoString GetDescription() const { return name; }
    virtual void SetFormat(int channelCount, int sampleRate);
    /// How long a voice sounds, in seconds.
    virtual double GetLength() const = 0;
    int GetLengthInFrames() const;

    /// `gain` is linear; a `pitch` of 1 leaves the frequencies as they are set.
    virtual std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const = 0;

    /// Objects above and below this one may use the same element.
    virtual void Save(VoXMLItem& item) const = 0;
    /// Changes nothing yet and needs no lock; the commit does both.
    [[nodiscard]] virtual Commit Load(const VoXMLItem& item) = 0;

    /// Takes over the settings of an object of the same class, but not its pan nor what lies below it.
    virtual void CopyFrom(const VoAudioGeneratorObject& other);

    /// Listens to this object and to all below it.
    virtual void SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) { changed.AddHandler(handler); }

    VoString name;
    /// Names the element that holds the object's settings. Objects under one mixer differ in it.
    VoString typeName;
    VoMixerInput mixerInput;
    VoTagTable tags;
    /// Whoever lets a user edit the object fires it.
    VoNotifyEvent changed;

protected:
    int GetChannelCount() const { return channelCount_; }
    /// In Hz, at least 1: notes may come before the host has said how it plays.
    int GetSampleRate() const { return sampleRate_; }

private:
    int channelCount_ = 1;
    int sampleRate_ = 1;
};
