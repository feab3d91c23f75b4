#include "core/error/exception.h"
#include "core/files/path.h"
#include "host/commands/commands.h"
#include "host/commands/settings.h"
#include "host/commands/window_runner.h"
#include "host/plugins.h"
#include "host/sound/audio_output.h"
#include "host/sound/effect_player.h"
#include "host/sound/instrument_player.h"
#include "host/window/plugin_window.h"

#include <unistd.h>

namespace {

/// Adds the script commands that only exist for the window of a plug-in.
void AddPluginCommands(VoHostScript& script, VoHostPluginWindow& window, VoHostPluginPlayer& player) {
    using Arguments = std::istringstream;
    script.AddCommand("load", [&](Arguments& arguments) {
        window.LoadSettings(VoDecodePath(VoReadRestOfLine(arguments)));
    });
    script.AddCommand("save", [&](Arguments& arguments) {
        window.SaveSettings(VoDecodePath(VoReadRestOfLine(arguments)));
    });
    // The plug-in continues to play while the script waits.
    script.SetWaitCommandHandler([&](int milliseconds) { player.Render(milliseconds / 1000.0); });
}

void ShowPanel(const VoCommandLine& commandLine) {
    const VoPluginDescriptor& descriptor = VoFindPlugin(commandLine.GetArguments()[0]);
    const std::string* const soundFile = commandLine.FindOptionValue("--sound");
    if (soundFile && descriptor.isInstrument)
        VoThrow("--sound is only for effects: an instrument plays its own sound.", kVoInvalidArgument);
    VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    const auto plugin = VoCreatePlugin(library, descriptor);
    VoApplySettings(*plugin, commandLine);
    VoPrintChangedParameters(*plugin, commandLine);
    std::unique_ptr<VoHostPluginPlayer> player;
    if (descriptor.isInstrument)
        player = std::make_unique<VoHostInstrumentPlayer>(*plugin);
    else if (soundFile)
        player = std::make_unique<VoHostEffectPlayer>(*plugin, *soundFile);
    else
        player = std::make_unique<VoHostEffectPlayer>(*plugin, VoSound());

    // Opens the screen only after the sound was read. SDL handles Ctrl-C as soon as the screen is open, and
    // Ctrl-C could then no longer stop reading from an endless pipe.
    VoHostWindowRunner runner(library.GetWindowSystem(), commandLine);
    VoHostPluginWindow window(*plugin, descriptor.GetName());
    window.OpenPanel();
    std::unique_ptr<VoHostAudioOutput> audioOutput;
    if (runner.GetScript())
        AddPluginCommands(*runner.GetScript(), window, *player);
    else if (soundFile || descriptor.isInstrument)
        audioOutput = std::make_unique<VoHostAudioOutput>(*player);
    runner.Run(window, [&] {
        window.ClosePanel(); // applies a value that the user is still typing
        VoSaveSettingsIfRequested(*plugin, commandLine);
    });
    // The threads that read sound files can't end while a network disk doesn't respond. In this case, the
    // system ends the program after 5 seconds. The settings are already saved.
    if (audioOutput)
        ::alarm(5);
}

constexpr VoCommandOption kPanelOnlyOptions[] = {
    {"--sound", "IN", "plays a sound file through the effect, again and again"},
};
constexpr auto kPanelOptions = VoJoinOptions(kPanelOnlyOptions, kVoSettingsOptions, kVoWindowOptions);

constexpr VoCommandOption kPluginScriptCommands[] = {
    {"load", "FILE", "loads the settings from a file"},
    {"save", "FILE", "saves the settings to a file"},
};
constexpr auto kScriptCommands = VoJoinOptions(kVoScriptCommands, kPluginScriptCommands);

} // namespace

const VoCommand kVoPanelCommand = {
    .name = "panel",
    .argumentNames = "PLUGIN",
    .summary = "opens the panel of a plug-in",
    .description = "Opens a window in which you change the settings of a plug-in while it plays. With "
                   "--input, --picture or --tree, the window stays invisible and no screen is needed.",
    .options = kPanelOptions,
    .scriptCommands = kScriptCommands,
    .run = ShowPanel,
};
