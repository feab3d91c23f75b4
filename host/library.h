#pragma once

#include "audio/plugin/plugin.h"
#include "audio/plugin/stream_plugin.h"
#include "core/module/dynamic_library.h"
#include "host/windows.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

/// A plug-in function as the library exports it.
using VoPluginEntryFunction = std::intptr_t (*)(VoPlugin* plugin, std::int32_t command, VoServiceArgs* args);

/// The plug-in library, loaded at run time and given what a host owes it. All such objects that a program has at a
/// time share its windows.
class VoHostLibrary {
public:
    /// Raises when the library can't be loaded or doesn't start. The sounds of its instruments have a home then
    /// (`VoGiveSoundsAHome`); what hinders that is only told to the failure listener.
    explicit VoHostLibrary(const std::string& path);

    /// `VoAudioPlugins.so` beside this program, or in the folder `lib` where both are installed.
    static std::string GetDefaultPath();

    VoHostWindows& GetWindows() { return *windows_; }
    std::intptr_t CallService(const char* name, VoServiceArgs* args) const {
        return library_.CallService(name, args);
    }
    /// Raises when the library exports no function of that name.
    VoPluginEntryFunction FindEntry(const std::string& name) const;

private:
    static std::shared_ptr<VoHostWindows> ShareWindows();

    const std::shared_ptr<VoHostWindows> windows_ = ShareWindows();
    VoDynamicLibrary library_;
};

/// A plug-in of a loaded library.
class VoHostPlugin {
public:
    explicit VoHostPlugin(VoPluginEntryFunction entry);
    ~VoHostPlugin();
    VoHostPlugin(const VoHostPlugin&) = delete;
    VoHostPlugin& operator=(const VoHostPlugin&) = delete;

    template <class... Values>
    std::intptr_t Call(std::int32_t command, Values... values) {
        if constexpr (sizeof...(Values) == 0)
            return CallWith(command, VoServiceArgs());
        else
            return CallWith(command, VoServiceArgs(values...));
    }
    std::intptr_t CallWith(std::int32_t command, VoServiceArgs&& args) {
        return VoCallLibrary([&] { return entry_(plugin_, command, &args); });
    }

    const VoPluginInfo& GetInfo() const { return *info_; }
    std::span<VoParameterDescriptor> GetParameters() {
        return {info_->parameters, static_cast<std::size_t>(info_->parameterCount)};
    }
    /// Null when there is none; identifiers match in any letter case.
    VoParameterDescriptor* FindParameter(const VoString& identifier);
    /// The caption of the heading above a parameter; empty when there is none.
    VoString FindHeading(const VoParameterDescriptor& parameter);
    /// How often the plug-in itself has said so far that its settings changed.
    int GetChangeCount() const { return changeCount_; }
    /// All that have come since the last call.
    std::vector<std::int32_t> TakeNotifications();
    /// A code has come. Only with windows is there somebody who delivers it.
    VoNotifyEvent& GetNotifiedEvent() { return notified_; }
    /// The code that says: the panel has other controls.
    VoNotifyEvent& GetPanelChangedEvent() { return panelChanged_; }
    /// A code has come: from the plug-in, or from a window of the host's in which somebody sets its parameters.
    void OnNotification(std::int32_t code);

private:
    VoPluginEntryFunction entry_;
    VoPlugin* plugin_ = nullptr;
    const VoPluginInfo* info_ = nullptr;
    std::mutex mutex_; ///< guards the codes: any thread may send them
    std::vector<std::int32_t> notifications_;
    std::atomic<int> changeCount_ = 0;
    VoNotifyEvent notified_;
    VoNotifyEvent panelChanged_;
};
