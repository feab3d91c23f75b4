#include "host/demonstration/demonstration_sounds.h"
#include "host/heap.h"
#include "host/library.h"
#include "host/look/plain_style.h"
#include "plugins/plugin_table.h"
#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <array>
#include <dlfcn.h>

namespace {

const std::string kPath = VO_LIBRARY_PATH;

// Sanitizers take a hundred times as long to load a library.
#ifdef VO_SANITIZED
constexpr int kRounds = 2 * std::size(kVoPlugins);
#else
constexpr int kRounds = 50 * std::size(kVoPlugins);
#endif

using Initialize = VoModule* (*)(const VoLibraryInitBlock*);

TEST(Library, LeavesNothingBehindHoweverOftenItIsLoaded) {
    const long blocks = VoHostHeap::GetLiveBlocks();
    for (int i = 0; i < kRounds; ++i) {
        const VoHostLibrary library(kPath);
        const VoPluginListing& listing = kVoPlugins[static_cast<std::size_t>(i) % std::size(kVoPlugins)];
        const VoHostPlugin plugin(library.FindEntry(listing.GetEntryFunction().ToUTF8()));
        EXPECT_GT(VoHostHeap::GetLiveBlocks(), blocks);
    }
    EXPECT_EQ(VoHostHeap::GetLiveBlocks(), blocks);
    EXPECT_EQ(dlopen(kPath.c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr) << "dlclose didn't unload it";
}

TEST(Library, ForgetsAFailedStartAndKeepsAGoodOne) {
    void* handle = dlopen(kPath.c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto initialize = reinterpret_cast<Initialize>(dlsym(handle, "VoLibraryDLLInitialize"));
    VoLock lock;
    VoHostMemoryTable exhausted = VoHostHeap::GetTable();
    exhausted.allocate = [](std::size_t) -> void* { return nullptr; };
    EXPECT_EQ(initialize(std::array{VoLibraryInitBlock{&exhausted, &lock, {}}}.data()), nullptr);
    const VoLibraryInitBlock good{&VoHostHeap::GetTable(), &lock, {}};
    VoModule* module = initialize(&good);
    EXPECT_NE(module, nullptr);
    EXPECT_EQ(initialize(&good), module);
    dlclose(handle);
}

// In a process of its own, which may change its folder.
TEST(LibraryDeathTest, BelievesItsHostWhereItDoesntFindItsFile) {
    const auto loadAndGoAway = [] {
        const std::filesystem::path file = kPath;
        std::filesystem::current_path(file.parent_path());
        void* handle = dlopen(("./" + file.filename().string()).c_str(), RTLD_NOW | RTLD_LOCAL);
        std::filesystem::current_path("/");
        const auto initialize = reinterpret_cast<Initialize>(dlsym(handle, "VoLibraryDLLInitialize"));
        VoLock lock;
        const VoLibraryInitBlock block{&VoHostHeap::GetTable(), &lock, "/as/the/host/Knows.so"};
        const VoModule* module = initialize(&block);
        std::_Exit(module && module->GetPath() == "/as/the/host/Knows.so" ? 0 : 1);
    };
    EXPECT_EXIT(loadAndGoAway(), testing::ExitedWithCode(0), "");
}

TEST(Library, GoesOnWhenAnotherWhoHasItEnds) {
    VoHostLibrary library(kPath);
    ExpectError([] { VoWindow(nullptr); }, "A window needs a window manager and a style: the host's "
                                           "VoWindowsConfiguration must have both before.");
    library.GetWindows().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    VoHostPlugin plugin(library.FindEntry("VoLimiterAudioEffectPluginInterface"));
    {
        const VoHostLibrary other(kPath);
        VoHostPlugin(other.FindEntry("VoLimiterAudioEffectPluginInterface"))
            .Call(kVoSetEffectFormat, 2, 48000);
    }
    VoWindow window(nullptr, "window", "Window", {600, 400});
    window.Options().autoSaveState = false;
    plugin.Call(kVoOpenPanel, static_cast<VoControl*>(&window));
    window.Show();
    plugin.Call(kVoUpdateParameters, 0);
    library.GetWindows().GetDesktop().Settle();
    plugin.Call(kVoClosePanel, static_cast<VoControl*>(&window));
}

TEST(Library, AnswersServicesInAnyLetterCase) {
    VoHostLibrary library(kPath);
    EXPECT_EQ(library.CallService("VOWINDOWSCREATESTYLE", nullptr), 0);
    EXPECT_EQ(library.CallService("VoMakeCoffee", nullptr), -1);
}

TEST(Library, TellsWhatHindersNobody) {
    static std::string heard;
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder.GetPath());
    const std::string configuration = folder / "VoAudioPluginsConfiguration.cfg";
    WriteWholeFile(configuration, "<Configuration\nGlobalPath=\"/>");
    VoInstallFailureListener([](const char* report) { heard += report; });
    {
        const VoHostLibrary library(kPath);
        EXPECT_EQ(heard, "Instruments find no sounds: " + configuration +
                             ":1: Invalid file contents. No ending delimiter found.");
        heard.clear();
        VoHostPlugin sampler(library.FindEntry("VoSamplerAudioStreamPluginInterface"));
        VoXMLItem settings("settings");
        settings.SetAttribute("filename", "missing.wav");
        sampler.Call(kVoLoadSettings, &settings);
        EXPECT_EQ(heard, "") << "whoever wants to play says that there is nothing";
        WriteWholeFile(folder / "VoAudioEffects.vops", "<pluginsystem><plugin name=");
        VoServiceArgs args(kPath.c_str());
        library.CallService("VoRegisterAllPlugins", &args);
        EXPECT_EQ(heard, "\"" + (folder / "VoAudioEffects.vops").string() +
                             "\" can't be read and is made anew. What it held is kept in \"" +
                             (folder / "VoAudioEffects.vops.damaged").string() + "\".");
    }
    VoInstallFailureListener(nullptr);
    EXPECT_EQ(ReadWholeFile(configuration), "<Configuration\nGlobalPath=\"/>");
}

TEST(Library, GivesSoundsAHomeWhicheverHostStartsFirst) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder.GetPath());
    { const VoHostLibrary library(kPath); }
    EXPECT_TRUE(std::filesystem::is_directory(folder / "VoAudioPlugins/Samples"));
    EXPECT_NE(ReadWholeFile(folder / "VoAudioPluginsConfiguration.cfg")
                  .find("GlobalPath=\"" + (folder / "VoAudioPlugins").string() + "\""),
              std::string::npos);

    std::filesystem::remove_all(folder / "VoAudioPlugins");
    const VoEnvironmentVariable home("HOME", folder.GetPath());
    WriteWholeFile(folder / "VoAudioPluginsConfiguration.cfg", "<a GlobalPath=\"~/VoAudioPlugins\"/>");
    { const VoHostLibrary library(kPath); }
    EXPECT_TRUE(std::filesystem::is_directory(folder / "VoAudioPlugins/Samples")) << "the same one";
}

TEST(Library, ItsFailuresReachTheHostAndOutliveIt) {
    const VoEnvironmentVariable data("XDG_DATA_HOME", "/dev/null/nowhere");
    VoServiceArgs args(kPath.c_str());
    ExpectError([&] { VoHostLibrary(kPath).CallService("VoRegisterAllPlugins", &args); },
                "File \"/dev/null/nowhere/VoAudioStreams.vops\" could not be created. Make sure there is no "
                "write-protected file already existing.",
                kVoCannotOpen);
}

// In a process of its own, since what the host forgets is lost.
TEST(LibraryDeathTest, UnloadsUnderPluginsThatStillPlay) {
    const VoTemporaryFolder folder;
    const auto playAndUnload = [&folder] {
        VoPrepareSounds(PathOf(folder.GetPath()));
        {
            const VoHostLibrary library(kPath);
            for (const VoPluginListing& listing : kVoPlugins) {
                auto* plugin = new VoHostPlugin(library.FindEntry(listing.GetEntryFunction().ToUTF8()));
                VoXMLItem settings = VoGetAudibleSettings(listing, *plugin);
                plugin->Call(kVoLoadSettings, &settings);
                if (!listing.isInstrument)
                    continue;
                plugin->Call(kVoSetVoiceFormat, 2, 44100);
                void* stream = nullptr;
                VoStreamRequest request{.startDelay = 0,
                                        .reserved = {},
                                        .layerGain = {1, 1},
                                        .gain = 1,
                                        .pitch = 1,
                                        .stream = &stream};
                if (plugin->Call(kVoStartVoice, &request) != 0)
                    std::_Exit(1);
            }
        }
        std::_Exit(dlopen(kPath.c_str(), RTLD_NOW | RTLD_NOLOAD) ? 2 : 0);
    };
    EXPECT_EXIT(playAndUnload(), testing::ExitedWithCode(0), "");
}

TEST(Library, IsRefusedWhereItsClassesAreOthers) {
    const VoTemporaryFolder folder;
    const std::string other = folder / "Other.so";
    std::string file = ReadWholeFile(kPath);
    const std::size_t note = file.find(std::string("VoAudioPlugins\0\0", 16));
    for (const std::size_t place : {note, note + 16}) { // an older library has no such note
        file[place] ^= 1;
        WriteWholeFile(other, file);
        ExpectError(
            [&] { VoHostLibrary{other}; },
            "\"" + other +
                "\" doesn't fit this program, which was built with other headers: build the program anew "
                "with those of that library.");
        file[place] ^= 1;
    }
}

TEST(Library, TellsWhatIsWrong) {
    EXPECT_THROW(VoHostLibrary("/nowhere.so"), VoException);
    const VoHostLibrary library(kPath);
    ExpectError([&] { VoHostPlugin(library.FindEntry("VoEcho")); },
                "The library has no plug-in function \"VoEcho\".");
}

} // namespace
