#include "host/library.h"

#include "core/error/exception.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "host/heap.h"
#include "host/sound_home.h"
#include "platform/module_path.h"
#include "plugins/vo_audio_plugins.h"

#include <filesystem>

namespace {

/// Before the program makes its first text, those of other files included, since the library may free what the program
/// allocated.
[[gnu::constructor(101)]] void InstallHeap() {
    VoInstallMemoryTable(VoHostHeap::GetTable());
}

/// Before the library reads where sounds lie. It starts without them, too.
const VoString& PrepareSounds(const VoString& libraryPath) {
    try {
        VoGiveSoundsAHome();
    } catch (const VoException& failure) {
        VoWarn("Instruments find no sounds: " + failure.GetMessage());
    }
    return libraryPath;
}

} // namespace

std::string VoHostLibrary::GetDefaultPath() {
    const auto folder = std::filesystem::path(VoGetOwnModulePath()).parent_path();
    const auto installed = folder.parent_path() / "lib/VoAudioPlugins.so";
    std::error_code error;
    const auto beside = folder / "VoAudioPlugins.so";
    return (std::filesystem::exists(beside, error) ? beside : installed).string();
}

VoHostLibrary::VoHostLibrary(const std::string& path) : library_(PrepareSounds(VoGetPathText(path))) {}

std::shared_ptr<VoHostWindows> VoHostLibrary::ShareWindows() {
    static std::weak_ptr<VoHostWindows> shared;
    std::shared_ptr<VoHostWindows> windows = shared.lock();
    if (!windows)
        shared = windows = std::make_shared<VoHostWindows>();
    return windows;
}

VoPluginEntryFunction VoHostLibrary::FindEntry(const std::string& name) const {
    const auto entry = reinterpret_cast<VoPluginEntryFunction>(library_.GetProcAddress(name.c_str()));
    if (!entry)
        VoThrow(VoFormat("The library has no plug-in function \"{0}\".", VoString::FromUTF8(name)));
    return entry;
}

VoHostPlugin::VoHostPlugin(VoPluginEntryFunction entry) : entry_(entry) {
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t code,
                                       VoServiceArgs*) -> std::intptr_t {
        auto& self = *reinterpret_cast<VoHostPlugin*>(context);
        self.changeCount_ += code == kVoSettingsChanged;
        self.OnNotification(code);
        return 0;
    };
    plugin_ = reinterpret_cast<VoPlugin*>(Call(kVoAttach, this, reinterpret_cast<std::intptr_t>(callback)));
    info_ = reinterpret_cast<const VoPluginInfo*>(Call(kVoDescribe));
}

VoHostPlugin::~VoHostPlugin() {
    Call(kVoDestroy);
}

void VoHostPlugin::OnNotification(std::int32_t code) {
    {
        const std::scoped_lock guard(mutex_);
        notifications_.push_back(code);
    }
    VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
    if (!windows)
        return;
    notified_.Fire(*windows, {});
    if (code == kVoPanelChanged)
        panelChanged_.Fire(*windows, {});
}

std::vector<std::int32_t> VoHostPlugin::TakeNotifications() {
    const std::scoped_lock guard(mutex_);
    return std::exchange(notifications_, {});
}

VoParameterDescriptor* VoHostPlugin::FindParameter(const VoString& identifier) {
    for (VoParameterDescriptor& parameter : GetParameters())
        if (VoSameName(parameter.identifier, identifier))
            return &parameter;
    return nullptr;
}

VoString VoHostPlugin::FindHeading(const VoParameterDescriptor& parameter) {
    VoString heading;
    for (const VoParameterDescriptor& other : GetParameters()) {
        if (other.kind == VoParameterKind::kHeading)
            heading = other.caption;
        if (&other == &parameter)
            break;
    }
    return heading;
}
