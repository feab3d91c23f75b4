#pragma once

#include "audio/plugin/plugin.h"
#include "audio/plugin/stream_plugin.h"
#include "core/module/dynamic_library.h"
#include "host/window_system.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

/// The type of the functions through which the host calls the plug-ins. The library exports one for each
/// plug-in.
using VoPluginEntryFunction = std::intptr_t (*)(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);

/// The plug-in library, which is loaded at run time, and the window system that it expects from its host. If
/// a program has several `VoHostLibrary` objects, they share one window system.
class VoHostLibrary {
public:
    /// Loads the library, or throws if this fails. Also creates the sound folder of the instruments
    /// (`VoSetUpSoundFolder`). If only the sound folder can't be created, this causes a warning (`VoWarn`),
    /// but no exception.
    explicit VoHostLibrary(const std::string& path);

    /// Returns the path of `VoAudioPlugins.so`. The library is in the folder of this program or, if the
    /// program is installed in a folder `bin`, in the folder `lib` next to `bin`.
    static std::string GetDefaultPath();

    VoHostWindowSystem& GetWindowSystem() { return *windowSystem_; }
    std::intptr_t CallService(const char* name, VoServiceArgs* args) const {
        return library_.CallService(name, args);
    }
    /// Returns the exported function with this name. Throws if it doesn't exist.
    VoPluginEntryFunction FindEntryFunction(const std::string& functionName) const;

private:
    static std::shared_ptr<VoHostWindowSystem> GetSharedWindowSystem();

    const std::shared_ptr<VoHostWindowSystem> windowSystem_ = GetSharedWindowSystem();
    VoDynamicLibrary library_;
};

/// An instance of a plug-in. It must be destroyed before its library.
class VoHostPlugin {
public:
    explicit VoHostPlugin(VoPluginEntryFunction entryFunction);
    ~VoHostPlugin();
    VoHostPlugin(const VoHostPlugin&) = delete;
    VoHostPlugin& operator=(const VoHostPlugin&) = delete;

    template <class... Values>
    std::intptr_t Call(std::int32_t command, Values... values) {
        if constexpr (sizeof...(Values) == 0)
            return CallWithArgs(command, VoServiceArgs());
        else
            return CallWithArgs(command, VoServiceArgs(values...));
    }
    std::intptr_t CallWithArgs(std::int32_t command, VoServiceArgs&& args) {
        return VoCallLibrary([&] { return entryFunction_(plugin_, command, &args); });
    }

    const VoPluginInfo& GetInfo() const { return *info_; }
    std::span<VoParameterDescriptor> GetParameters() {
        return {info_->parameters, static_cast<std::size_t>(info_->parameterCount)};
    }
    /// Returns the parameter with this identifier, or null. Ignores case and accents.
    VoParameterDescriptor* FindParameter(const VoString& identifier);
    /// Returns the caption of the heading above a parameter, or an empty string if it has no heading.
    VoString FindHeadingCaption(const VoParameterDescriptor& parameter);
    /// Returns how often the plug-in has reported that it has changed its settings itself.
    int GetSettingsChangeCount() const { return settingsChangeCount_; }
    /// Returns the notification codes (`VoHostNotification`) that were received since the last call.
    std::vector<std::int32_t> TakeNotifications();
    /// Returns the event that is fired after each notification. Without a window system it is never fired,
    /// because nothing would deliver it.
    VoNotifyEvent& GetNotificationEvent() { return notificationEvent_; }
    /// Returns the event that is fired when the plug-in has replaced the controls of its panel.
    VoNotifyEvent& GetPanelChangedEvent() { return panelChangedEvent_; }
    /// Handles a notification code. It comes from the plug-in, or from a host window in which the user has
    /// changed a parameter.
    void OnNotification(std::int32_t code);

private:
    VoPluginEntryFunction entryFunction_;
    VoPlugin* plugin_ = nullptr;
    const VoPluginInfo* info_ = nullptr;
    std::mutex notificationMutex_; ///< for `notifications_`, because any thread may send notifications
    std::vector<std::int32_t> notifications_;
    std::atomic<int> settingsChangeCount_ = 0;
    VoNotifyEvent notificationEvent_;
    VoNotifyEvent panelChangedEvent_;
};
