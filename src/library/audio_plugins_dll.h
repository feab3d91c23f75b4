#pragma once

#include "audio/library/audio_plugins_configuration.h"
#include "core/module/module.h"

/// The library as its host sees it: registers the plug-ins, and holds what they have in common.
class VoAudioPluginsDLL final : public VoWindowsModule {
public:
    void Initialize() override;
    void RegisterAllPlugins(const VoString& library) override;

private:
    std::unique_ptr<VoAudioPluginsConfiguration> configuration_;
};
