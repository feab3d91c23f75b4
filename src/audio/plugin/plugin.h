#pragma once

#include "audio/plugin/command.h"
#include "audio/plugin/panel.h"
#include "audio/plugin/parameter.h"
#include "core/event/event.h"
#include "core/module/service_args.h"
#include "core/thread/lock.h"

#include <functional>
#include <span>
#include <vector>

class VoSignalGenerator;
class VoXMLItem;

/// How a plug-in tells its host about changes; the answer isn't used. `context` comes from `kVoAttach`.
using VoHostCallback = std::intptr_t (*)(std::intptr_t context, std::int32_t code, VoServiceArgs* args);

/// Codes of host notifications.
enum VoHostNotification : std::int32_t {
    kVoSettingsChanged = 1,
    kVoPanelChanged = 2, ///< the plug-in rebuilt the content of its panel
};

/// A signal generator that the host may show and edit.
struct VoPluginGeneratorEntry {
    std::uint32_t kind = 0;
    VoString name;
    VoSignalGenerator* generator = nullptr;
    /// Of an effect with one generator, the address of a `VoControl*` that names the generator's editor while it is
    /// open. Of an effect with several, that editor itself: null while it is closed.
    void* editor = nullptr;
};
static_assert(sizeof(VoPluginGeneratorEntry) == 40);

/// What `kVoDescribe` answers: the host reads it in place. It doesn't change after the plug-in was made.
struct VoPluginInfo {
    std::uint8_t status[3] = {0, 1, 0};
    VoParameterDescriptor* parameters = nullptr;
    std::int32_t parameterCount = 0;
    VoPluginGeneratorEntry* generators = nullptr;
    std::int32_t generatorCount = 0;
};
static_assert(sizeof(VoPluginInfo) == 40);

/// Base of every plug-in. The host speaks to it through numbered commands.
///
/// Two locks keep its state whole:
/// - The edit lock serialises everything that changes or reads settings. `Dispatch` holds it around commands
///   3, 4 and 11 to 20. Slow work such as reading a file is done here.
/// - The plug-in lock guards what sounds. A block holds it from start to end; others hold it only to exchange
///   what they have prepared. No file, control or host is touched under it.
class VoPlugin : public VoEventTarget {
public:
    explicit VoPlugin(std::span<const VoParameterSpec> parameters);

    /// Carries out a command of the host; -1 for one that the plug-in doesn't know.
    virtual std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args);

    /// The host changed parameters (`kVoUpdateParameters`); `UpdateParameters` follows.
    virtual void Notify(std::int32_t) {}
    /// Prepares what follows from the parameters and puts it in place.
    virtual void UpdateParameters() {}
    virtual void SaveSettings(VoXMLItem& settings) const;
    /// Leaves the element as it was. A parameter without an attribute gets its initial value. What raises has
    /// changed nothing: prepare first, and exchange in a `VoExchangeScope` what the rest may still refuse.
    virtual void LoadSettings(const VoXMLItem& settings);
    virtual void Regenerate() {}
    /// A named operation of the plug-in; -1 for an unknown name.
    virtual std::intptr_t CallService(const VoString&, VoServiceArgs*) { return -1; }

    /// Holds the edit lock. What the host is to hear of meanwhile, it hears after the lock was given back. No
    /// control is touched in it.
    class EditScope {
    public:
        explicit EditScope(VoPlugin& plugin) : plugin_(plugin) {
            plugin_.editLock_.Lock();
            ++plugin_.editDepth_;
        }
        ~EditScope();
        EditScope(const EditScope&) = delete;
        EditScope& operator=(const EditScope&) = delete;

    private:
        VoPlugin& plugin_;
    };
    /// Call it inside an `EditScope`: the host hears each code once for it.
    void NotifyHost(VoHostNotification notification);
    /// Counts the settings that the host has loaded or generated. Call it inside an `EditScope`.
    std::uint32_t GetSettingsVersion() const { return settingsVersion_; }
    /// For panels: `change` puts edited settings in place, the host hears of it, and then what follows from them
    /// is updated. Nothing happens when other settings came since the version that was edited.
    void EditSettings(std::uint32_t version, const std::function<void()>& change);
    /// The change alone; false when it didn't happen.
    bool EditSettingsQuietly(std::uint32_t version, const std::function<void()>& change);

protected:
    VoParameterDescriptor& GetParameter(int index) { return parameters_[index]; }
    const VoParameterDescriptor& GetParameter(int index) const { return parameters_[index]; }
    /// The parameters' values in the settings, one for each.
    VoVector<double> ReadParameters(const VoXMLItem& settings) const;
    /// Puts such values in place and takes the present ones.
    void ExchangeParameters(VoVector<double>& values);
    /// Carries out `kVoSetEffectFormat` or `kVoSetVoiceFormat`: channels and samples a second.
    void ChangeFormat(const VoServiceArgs& args);
    /// There is a new format: drops what sounded and prepares everything for it, under the plug-in lock. What raises
    /// has changed nothing.
    virtual void SetFormat() {}
    /// As many channels as are processed, at most eight; 0 before the host has set a format.
    int GetChannelCount() const { return format_.channels; }
    /// As many as the host's blocks have.
    int GetHostChannelCount() const { return format_.hostChannels; }
    /// Hz, at least 1.
    int GetSampleRate() const { return format_.sampleRate; }
    void PublishGenerators(std::span<VoPluginGeneratorEntry> generators);
    /// Hosts know the third status byte of some plug-ins as 1. It means nothing here: others do without.
    void SetThirdStatus() { info_.status[2] = 1; }
    /// The plug-in lock.
    VoLock& GetLock() const { return lock_; }
    /// Has an open panel painted again, soon. For any thread, under any of the plug-in's locks.
    void RequestRepaint();
    /// Under the plug-in lock, so that a block computes what is only shown while somebody sees it.
    bool IsPanelOpen() const { return openPanel_ != nullptr; }

private:
    enum PanelNews : unsigned { kParametersChanged = 1, kSettingsLoaded = 2 };
    struct Format {
        int hostChannels = 0, channels = 0, sampleRate = 1;
    };

    std::intptr_t DispatchEdit(std::int32_t command, const VoServiceArgs& args);
    void CreateEditor(VoControl& parent);
    void DestroyEditor();
    void SetOpenPanel(VoPluginPanel* panel);
    /// The panel hears of it on the user-interface thread.
    void TellPanel(PanelNews news);
    void DeliverPanelNews();

    VoVector<VoParameterDescriptor> parameters_;
    VoPluginInfo info_;
    VoHostCallback callback_ = nullptr;
    std::intptr_t context_ = 0;
    VoLock editLock_{VoLockRank::kEdit};
    mutable VoLock lock_{VoLockRank::kPlugin};
    int editDepth_ = 0; ///< under the edit lock, as the next two
    std::uint32_t settingsVersion_ = 0;
    std::vector<VoHostNotification> notifications_;
    Format format_;

    std::unique_ptr<VoPluginPanel> panel_;
    VoPluginPanel* openPanel_ = nullptr; ///< changes on the user-interface thread, under the plug-in lock
    std::atomic<unsigned> panelNews_ = 0;
    VoNotifyEvent panelTold_; ///< fired once for all news that wait
};
