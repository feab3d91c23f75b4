#pragma once

#include "audio/library/audio_plugins_configuration.h"
#include "core/module/module.h"

/// The library's module, which the host uses to register the plug-ins. It owns the data that all plug-ins
/// share.
class VoAudioPluginsDLL final : public VoWindowsModule {
public:
    void Initialize() override;
    void RegisterAllPlugins(const VoString& library) override;

private:
    std::unique_ptr<VoAudioPluginsConfiguration> configuration_;
};
