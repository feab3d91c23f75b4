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
    kMultiply,      ///< multiplies the mix of all previous inputs by this input
    kModulateDelay, ///< delays the mix of all previous inputs, and changes the delay according to this input
    kCount,
};

/// The settings of an object that is an input of a mixer.
struct VoMixerInputSettings {
    std::int32_t enabled = 1;
    double volume = 1.0; ///< linear gain, 0 to 2
    double pan = 0.0;    ///< -1 to 1
    VoMixerMode mode = VoMixerMode::kAdd;
};

/// The base class of the objects that a synthesizer consists of: sources, filters and mixers. An instrument
/// owns a tree of these objects, and plays the voices of the root object. The objects must outlive the
/// voices.
///
/// The public members are the settings. A voice copies most of them when it starts. Only changes of an
/// oscillator's wave and of `mixerInput` affect playing voices.
///
/// The objects don't acquire locks. Hold the instrument's plug-in lock while you create or render a voice or
/// change a setting.
class VoAudioGeneratorObject : public VoObject {
public:
    /// A function that applies settings which were loaded before. It only copies them, so that the plug-in
    /// lock is held only for a moment.
    using Commit = std::function<void()>;

    VoAudioGeneratorObject(const VoString& objectName, const VoString& objectTypeName)
        : name(objectName), typeName(objectTypeName) {}

    /// Returns the name that the user sees. Filters return the name of their source.
    virtual VoString GetDescription() const { return name; }
    virtual void SetFormat(int channelCount, int sampleRate);
    /// Returns the length of a voice in seconds.
    virtual double GetLength() const = 0;
    int GetLengthInFrames() const;

    /// Creates a voice. `gain` is linear. All frequencies are multiplied by `pitch`.
    virtual std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const = 0;

    /// Writes the settings to `item`. Objects above and below this one in the tree may write to the same
    /// element.
    virtual void Save(VoXMLItem& item) const = 0;
    /// Reads settings without applying them. The returned function applies them, and must be called under the
    /// plug-in lock. `Load` itself doesn't need the lock.
    [[nodiscard]] virtual Commit Load(const VoXMLItem& item) = 0;

    /// Copies the settings of an object of the same class, except for its pan and the settings of its inputs.
    virtual void CopyFrom(const VoAudioGeneratorObject& other);

    /// Adds a handler for changes of this object and of all objects below it in the tree.
    virtual void SubscribeChanged(const VoHandler<VoOnNotifyParams>& handler) { changed.AddHandler(handler); }

    VoString name;
    /// The name of the element that contains the object's settings. All inputs of a mixer must have different
    /// type names.
    VoString typeName;
    VoMixerInputSettings mixerInput;
    VoTagTable tags;
    /// An event that reports changes by the user. The user interface must fire it.
    VoNotifyEvent changed;

protected:
    int GetChannelCount() const { return channelCount_; }
    /// Returns the sample rate in Hz. It is 1 if the host starts a note before it has set a format.
    int GetSampleRate() const { return sampleRate_; }

private:
    int channelCount_ = 1;
    int sampleRate_ = 1;
};
