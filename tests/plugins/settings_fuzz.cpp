/*
 * Sends damaged settings through loading, display, playback and saving. The fuzzer's bytes choose
 * the plug-in, the sample rate, the mutations, and whether the panel opens before or after
 * loading. Mutations start from demonstration settings, so that much of the document still makes
 * sense to the plug-in. A run fails if something crashes or if a rendered sample isn't finite.
 */
#include "host/demonstration/demonstration_sounds.h"
#include "host/look/plain_style.h"
#include "host/plugins.h"
#include "host/window/plugin_window.h"
#include "support/random_document.h"
#include "support/temporary_folder.h"

#include <cstdlib>

namespace {

// Mixes ordinary values with extreme ones: 2147483647 is the largest 32-bit integer, 99999999999
// doesn't fit into one, and 1e300 is beyond the range of a float.
constexpr const char* kValues[] = {
    "0",
    "1",
    "2",
    "-1",
    "3",
    "0.5",
    "-0.25",
    "7",
    "0.01",
    "20",
    "1000",
    "44100",
    "2147483647",
    "-2147483648",
    "99999999999",
    "1e30",
    "1e300",
    "-1e300",
    "1e-300",
    "nan",
    "inf",
    "",
    "text",
    "Free 1",
    "Mode 2",
    "Smooth 1",
    "LowPass",
    "string.wav",
    "../Samples/string.wav",
    "strings.kdMultiSample",
    "strings.kdSubSampleLib",
    "/dev/stdin",
    ".",
    "0000803F0000C07F0000807F",
};

/// The library and its sounds. All runs share them, because a real host doesn't reload the library, either.
struct Host {
    Host() {
        VoCreateInstrumentSounds(ToVoPath(folder.GetPath()));
        library.emplace(VO_LIBRARY_PATH);
        library->GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    }
    // Declared before the library, so that the folder is created first and removed last.
    VoTemporaryFolder folder;
    std::optional<VoHostLibrary> library;
};

} // namespace

/// Loads random settings into a random plug-in, opens its panel, and plays a sound.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static Host host;
    VoHostDesktop& desktop = host.library->GetWindowSystem().GetDesktop();
    RandomChoices choices({data, size});
    const VoPluginDescriptor& descriptor = choices.PickFrom(kVoPlugins);
    const auto plugin = VoCreatePlugin(*host.library, descriptor);
    VoXMLItem settings = VoGetDemonstrationSettings(descriptor, *plugin);
    constexpr int kRates[] = {8000, 44100, 192000};
    const int rate = choices.PickFrom(kRates);
    const bool isOpenBefore = choices.PickBelow(2) > 0;
    // Counts down to 0 inclusively, so there are 1 to 30 mutations and never none.
    for (int i = choices.PickBelow(30); i >= 0; --i)
        MutateDocument(settings, kValues, choices);

    // Declared after the plug-in, so that the window is destroyed while the plug-in still exists.
    VoHostPluginWindow window(*plugin, "window");
    window.GetOptions().autoSaveState = false;
    const auto open = [&] {
        window.OpenPanel();
        window.Show();
        desktop.ProcessEvents();
    };
    // An open panel has to update its controls during loading, while one that opens later builds
    // them from the loaded values. Both ways are tested.
    if (isOpenBefore)
        open();
    // Settings may be rejected with an exception. The run continues, because the plug-in must stay
    // usable afterwards.
    try {
        plugin->Call(kVoLoadSettings, &settings);
    } catch (const VoException&) {
    }
    if (!isOpenBefore)
        open();
    const auto check = [](const VoSampleBuffer& sound) {
        for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
            for (int i = 0; i < sound.GetLength(); ++i)
                if (!std::isfinite(sound[channel][i]))
                    std::abort();
    };
    if (descriptor.isInstrument) {
        if (const auto note = VoRenderNote(*plugin, {.sampleRate = rate, .maxSeconds = 0.1}))
            check(*note);
    } else {
        VoSampleBuffer sound;
        sound.Allocate(2, 4096);
        // A full-scale sine with a period of about 63 frames, the same in both channels.
        for (int i = 0; i < sound.GetLength(); ++i)
            sound[0][i] = sound[1][i] = std::sin(static_cast<float>(i) * 0.1F);
        float* channels[] = {sound[0], sound[1]};
        plugin->Call(kVoSetEffectFormat, 2, rate);
        // Input and output are the same buffers, so the check below sees the processed sound.
        plugin->Call(kVoProcess, channels, channels, sound.GetLength());
        plugin->Call(kVoSkip, 4096);
        check(sound);
    }
    desktop.AdvanceTime(100);
    desktop.ProcessEvents();
    VoXMLItem saved("settings");
    plugin->Call(kVoSaveSettings, &saved);
    return 0;
}
