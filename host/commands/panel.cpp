#include "core/error/exception.h"
#include "core/files/path.h"
#include "host/commands/commands.h"
#include "host/commands/settings.h"
#include "host/commands/stage.h"
#include "host/plugins.h"
#include "host/sound/effect_loop.h"
#include "host/sound/note_loop.h"
#include "host/sound/speaker.h"
#include "host/window/plugin_window.h"

#include <unistd.h>

namespace {

/// What a script can do beside a person: that which hosts do.
void AddHostCommands(VoHostScript& script, VoHostPluginWindow& window, VoHostSoundLoop& sound) {
    using Arguments = std::istringstream;
    script.AddCommand(
        "load", [&](Arguments& arguments) { window.LoadSettings(VoGetPathText(VoReadRest(arguments))); });
    script.AddCommand(
        "save", [&](Arguments& arguments) { window.SaveSettings(VoGetPathText(VoReadRest(arguments))); });
    // While the script waits, the sound goes on.
    script.SetPassTime([&](int milliseconds) { sound.Play(milliseconds / 1000.0); });
}

void ShowPanel(const VoCommandLine& line) {
    const VoPluginListing& listing = VoFindPlugin(line.GetArguments()[0]);
    const std::string* const file = line.Find("--sound");
    if (file && listing.isInstrument)
        VoThrow("An instrument plays sounds of its own: --sound is for effects.", kVoInvalidArgument);
    VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto plugin = VoCreatePlugin(library, listing);
    VoApplySettings(*plugin, line);
    VoShowSettings(*plugin, line);
    std::unique_ptr<VoHostSoundLoop> sound;
    if (listing.isInstrument)
        sound = std::make_unique<VoHostNoteLoop>(*plugin);
    else if (file)
        sound = std::make_unique<VoHostEffectLoop>(*plugin, *file);
    else
        sound = std::make_unique<VoHostEffectLoop>(*plugin, VoSound());

    VoHostStage stage(library.GetWindows(), line); // whose screen takes the signals: a pipe may never end
    VoHostPluginWindow window(*plugin, listing.GetName());
    window.OpenPanel();
    if (stage.GetSize()) {
        window.Options().autoSaveState = false; // nor does it take the size that it had last
        window.SetSize(*stage.GetSize());
    }
    std::unique_ptr<VoHostSpeaker> speaker;
    if (stage.GetScript())
        AddHostCommands(*stage.GetScript(), window, *sound);
    else if (file || listing.isInstrument)
        speaker = std::make_unique<VoHostSpeaker>(*sound);
    stage.Run(window, [&] {
        window.ClosePanel(); // what was typed last counts
        VoSaveSettings(*plugin, line);
    });
    ::alarm(5); // seconds: where the sound server hangs, the program ends all the same
    speaker.reset();
    ::alarm(0);
}

constexpr VoOption kOwnPanelOptions[] = {
    {"--sound", "IN", "sound that goes round through the effect while its panel is open"},
};
constexpr auto kPanelOptions = VoJoinOptions(kOwnPanelOptions, kVoSettingsOptions, kVoStageOptions);

} // namespace

const VoCommand kVoPanelCommand = {"panel", "PLUGIN", "opens the panel of a plug-in", kPanelOptions,
                                   ShowPanel};
