/*
 * Loads the plug-in library and connects single plug-ins to the host. The order matters: the
 * memory allocator is installed first, then the window system and the sound folder are made ready,
 * and only then is the library loaded. A plug-in is driven through its entry function and reports
 * back through a callback, whose codes are queued for `TakeNotifications` and announced by events.
 */
#include "host/library.h"

#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/heap.h"
#include "host/sound_folder.h"
#include "platform/module_path.h"
#include "plugins/vo_audio_plugins.h"

#include <filesystem>

namespace {

/// Installs the host's memory allocator before all other global objects are created. They may already
/// allocate memory that the library frees later.
[[gnu::constructor(101)]] void InstallHeap() {
    VoInstallMemoryTable(VoHostHeap::GetMemoryTable());
}

/// Creates the sound folder. Must be called before the library is loaded, because the library reads the
/// folder's path while it is loaded. Returns `libraryPath`, so that the constructor of `VoHostLibrary` can
/// call this function in its initializer list.
///
/// An error only causes a warning, because most plug-ins work without sound files.
const VoString& EnsureSoundFolder(const VoString& libraryPath) {
    try {
        VoSetUpSoundFolder();
    } catch (const VoException& failure) {
        VoWarn("Instruments can't find their sound files: " + failure.GetMessage());
    }
    return libraryPath;
}

} // namespace

std::string VoHostLibrary::GetDefaultPath() {
    // For a program `/opt/x/bin/host`, the candidates are `/opt/x/bin/VoAudioPlugins.so` and, if
    // that doesn't exist, `/opt/x/lib/VoAudioPlugins.so`.
    const auto folder = std::filesystem::path(VoGetOwnModulePath()).parent_path();
    const auto installed = folder.parent_path() / "lib/VoAudioPlugins.so";
    std::error_code error;
    const auto besideProgram = folder / "VoAudioPlugins.so";
    return (std::filesystem::exists(besideProgram, error) ? besideProgram : installed).string();
}

VoHostLibrary::VoHostLibrary(const std::string& path) : library_(EnsureSoundFolder(VoDecodePath(path))) {}

std::shared_ptr<VoHostWindowSystem> VoHostLibrary::GetSharedWindowSystem() {
    // Being weak, it doesn't keep the window system alive: this ends with the last owner, and a
    // later call creates a new one.
    static std::weak_ptr<VoHostWindowSystem> shared;
    std::shared_ptr<VoHostWindowSystem> windowSystem = shared.lock();
    if (!windowSystem)
        shared = windowSystem = std::make_shared<VoHostWindowSystem>();
    return windowSystem;
}

VoPluginEntryFunction VoHostLibrary::FindEntryFunction(const std::string& functionName) const {
    const auto entryFunction =
        reinterpret_cast<VoPluginEntryFunction>(library_.GetProcAddress(functionName.c_str()));
    if (!entryFunction)
        VoThrow(VoFormat("The library has no plug-in function \"{0}\".", VoString::FromUTF8(functionName)));
    return entryFunction;
}

VoHostPlugin::VoHostPlugin(VoPluginEntryFunction entryFunction) : entryFunction_(entryFunction) {
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t code,
                                       VoServiceArgs*) -> std::intptr_t {
        auto& self = *reinterpret_cast<VoHostPlugin*>(context);
        // Counted before the notification is passed on, so that handlers of the events already see
        // the new count.
        self.settingsChangeCount_ += code == kVoSettingsChanged;
        self.OnNotification(code);
        return 0;
    };
    // `plugin_` is still null in this call. Its result is the instance that all later calls pass
    // to the entry function.
    plugin_ = reinterpret_cast<VoPlugin*>(Call(kVoAttach, this, reinterpret_cast<std::intptr_t>(callback)));
    info_ = reinterpret_cast<const VoPluginInfo*>(Call(kVoDescribe));
}

VoHostPlugin::~VoHostPlugin() {
    Call(kVoDestroy);
}

void VoHostPlugin::OnNotification(std::int32_t code) {
    {
        // The lock ends before the events are fired, so a handler can call `TakeNotifications`
        // without a deadlock.
        const std::scoped_lock guard(notificationMutex_);
        notifications_.push_back(code);
    }
    VoWindowsConfiguration* const windowsConfiguration = VoGetWindowsConfiguration();
    if (!windowsConfiguration)
        return;
    notificationEvent_.Fire(*windowsConfiguration, {});
    if (code == kVoPanelChanged)
        panelChangedEvent_.Fire(*windowsConfiguration, {});
}

std::vector<std::int32_t> VoHostPlugin::TakeNotifications() {
    const std::scoped_lock guard(notificationMutex_);
    return std::exchange(notifications_, {});
}

VoParameterDescriptor* VoHostPlugin::FindParameter(const VoString& identifier) {
    for (VoParameterDescriptor& parameter : GetParameters())
        if (VoNamesMatch(parameter.identifier, identifier))
            return &parameter;
    return nullptr;
}

VoString VoHostPlugin::FindHeadingCaption(const VoParameterDescriptor& parameter) {
    VoString heading;
    for (const VoParameterDescriptor& candidate : GetParameters()) {
        if (candidate.kind == VoParameterKind::kHeading)
            heading = candidate.caption;
        // Compares addresses, so `parameter` must be an element of `GetParameters()`. With a copy
        // the loop would run to the end and return the last heading.
        if (&candidate == &parameter)
            break;
    }
    return heading;
}
