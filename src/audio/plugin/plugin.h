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

/// A function of the host that plug-ins call to report changes. `context` is the value that the host has
/// passed with `kVoAttach`. The result is ignored.
using VoHostCallback = std::intptr_t (*)(std::intptr_t context, std::int32_t code, VoServiceArgs* args);

/// The codes that plug-ins pass to `VoHostCallback`.
enum VoHostNotification : std::int32_t {
    kVoSettingsChanged = 1,
    kVoPanelChanged = 2, ///< the plug-in rebuilt the content of its panel
};

/// A signal generator that the host may show and edit.
struct VoPluginGeneratorEntry {
    std::uint32_t kind = 0;
    VoString name;
    VoSignalGenerator* generator = nullptr;
    /// The open editor of the generator: a `VoControl*`, which is null while the editor is closed. If the
    /// plug-in has only one generator, this member contains the address of such a pointer instead (a
    /// `VoControl**`).
    void* editor = nullptr;
};
static_assert(sizeof(VoPluginGeneratorEntry) == 40);

/// The description of a plug-in, which the command `kVoDescribe` returns. The host reads it directly, so it
/// must not change after the plug-in was created.
struct VoPluginInfo {
    std::uint8_t status[3] = {0, 1, 0};
    VoParameterDescriptor* parameters = nullptr;
    std::int32_t parameterCount = 0;
    VoPluginGeneratorEntry* generators = nullptr;
    std::int32_t generatorCount = 0;
};
static_assert(sizeof(VoPluginInfo) == 40);

/// The base class of all plug-ins. The host controls a plug-in through numbered commands.
///
/// Two locks protect its state:
/// - The edit lock protects the settings: all functions that read or change settings must hold it. `Dispatch`
///   holds it during `kVoUpdateParameters` and the commands from `kVoSaveSettings` to `kVoCallOperation`.
///   Slow work, such as reading a file, is done under this lock.
/// - The plug-in lock protects the data for processing sound, and is held while a block is processed. Other
///   functions hold it only for a moment, to swap in data that they have prepared before. Don't access files,
///   controls or the host under this lock.
class VoPlugin : public VoEventTarget {
public:
    explicit VoPlugin(std::span<const VoParameterSpec> parameters);

    /// Executes a command of the host. Returns -1 for an unknown command.
    virtual std::intptr_t Dispatch(std::int32_t command, VoServiceArgs* args);

    /// Handles the argument of the command `kVoUpdateParameters`, which is 0 if the host has only changed
    /// parameters. `UpdateParameters` is called afterwards.
    virtual void Notify(std::int32_t) {}
    /// Applies changed parameters: computes everything that depends on them, and swaps in the results.
    virtual void UpdateParameters() {}
    virtual void SaveSettings(VoXMLItem& settings) const;
    /// Loads settings. Parameters that are missing in `settings` get their initial values.
    ///
    /// If an override throws, it must leave the plug-in unchanged. So it should first prepare everything, and
    /// then make the changes in a `VoSwapWithRollback`, which undoes them after an exception.
    virtual void LoadSettings(const VoXMLItem& settings);
    virtual void Regenerate() {}
    /// Calls a named operation of the plug-in. Returns -1 for an unknown name.
    virtual std::intptr_t CallService(const VoString&, VoServiceArgs*) { return -1; }

    /// A scope that holds the edit lock. Notifications for the host are sent after the lock has been
    /// released. Don't access controls within the scope.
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
    /// Schedules a notification for the host, which is sent when the outermost `EditScope` ends. If the same
    /// notification is scheduled several times before that, it is sent only once. Call this function only in
    /// an `EditScope`.
    void NotifyHost(VoHostNotification notification);
    /// Returns a number that changes whenever the host replaces the settings. Call this function only in an
    /// `EditScope`.
    std::uint32_t GetSettingsVersion() const { return settingsVersion_; }
    /// Applies a change that the user has made in a panel: calls `change`, notifies the host, and then calls
    /// `UpdateParameters`. Does nothing if the host has replaced the settings since `GetSettingsVersion`
    /// returned `version`.
    void EditSettings(std::uint32_t version, const std::function<void()>& change);
    /// Calls `change`, but neither notifies the host nor calls `UpdateParameters`. If the host has replaced
    /// the settings since `GetSettingsVersion` returned `version`, does nothing and returns false.
    bool EditSettingsWithoutNotification(std::uint32_t version, const std::function<void()>& change);

protected:
    VoParameterDescriptor& GetParameter(int index) { return parameters_[index]; }
    const VoParameterDescriptor& GetParameter(int index) const { return parameters_[index]; }
    /// Reads the values of all parameters from `settings`. Parameters that are missing there get their
    /// initial values.
    VoVector<double> ReadParameterValues(const VoXMLItem& settings) const;
    /// Replaces the current values of all parameters by `values`. Afterwards, `values` contains the old
    /// values.
    void SwapParameterValues(VoVector<double>& values);
    /// Executes the command `kVoSetEffectFormat` or `kVoSetVoiceFormat`. `args` contains the number of
    /// channels and the sample rate in Hz.
    void ApplyHostFormat(const VoServiceArgs& args);
    /// Clears all sound and prepares the plug-in for a new number of channels or a new sample rate. Called
    /// under the plug-in lock. If an override throws, it must leave the plug-in unchanged.
    virtual void SetFormat() {}
    /// Returns the number of processed channels: at most eight, and 0 before the host has set a format.
    int GetChannelCount() const { return format_.channelCount; }
    /// Returns the number of channels in the host's blocks, which may be more than eight.
    int GetHostChannelCount() const { return format_.hostChannelCount; }
    /// Returns the sample rate in Hz, at least 1.
    int GetSampleRate() const { return format_.sampleRate; }
    void ExposeGeneratorsToHost(std::span<VoPluginGeneratorEntry> generators);
    /// Sets the third byte of `VoPluginInfo::status` to 1. Hosts expect this value from some plug-ins, but it
    /// has no effect in the library. The byte of all other plug-ins is 0.
    void SetThirdStatusByte() { info_.status[2] = 1; }
    VoLock& GetPluginLock() const { return pluginLock_; }
    /// Requests a repaint of the panel if it is open. Any thread may call this function, even if it holds one
    /// of the plug-in's locks.
    void RequestRepaint();
    /// Returns whether the panel is open. While it is closed, plug-ins can skip calculations that only the
    /// panel displays. Call this function under the plug-in lock.
    bool IsPanelOpen() const { return openPanel_ != nullptr; }

private:
    enum PanelChange : unsigned { kParametersChanged = 1, kSettingsLoaded = 2 };
    struct Format {
        int hostChannelCount = 0, channelCount = 0, sampleRate = 1;
    };

    std::intptr_t DispatchUnderEditLock(std::int32_t command, const VoServiceArgs& args);
    void CreateEditor(VoControl& parent);
    void DestroyEditor();
    void SetOpenPanel(VoPluginPanel* panel);
    /// Notifies the panel of changes, if it is open. Any thread may call this function. The panel is notified
    /// on the user-interface thread.
    void NotifyPanel(PanelChange change);
    void DeliverPanelChanges();

    VoVector<VoParameterDescriptor> parameters_;
    VoPluginInfo info_;
    VoHostCallback callback_ = nullptr;
    std::intptr_t context_ = 0;
    VoLock editLock_{VoLockRank::kEdit};
    mutable VoLock pluginLock_{VoLockRank::kPlugin};
    /// The number of nested `EditScope`s. The edit lock protects this member and the next two.
    int editDepth_ = 0;
    std::uint32_t settingsVersion_ = 0;
    std::vector<VoHostNotification> notifications_;
    Format format_;

    std::unique_ptr<VoPluginPanel> panel_;
    /// The open panel, or null. Only the user-interface thread changes this pointer, under the plug-in lock.
    VoPluginPanel* openPanel_ = nullptr;
    std::atomic<unsigned> pendingPanelChanges_ = 0;
    VoNotifyEvent panelChangeEvent_; ///< reports all `pendingPanelChanges_` at once
};
