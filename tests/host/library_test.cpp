/*
 * Loads the real plug-in library as a host does and tests its whole life: initialization, use by
 * plug-ins and windows, error reports, files it creates, and unloading. Most tests go through
 * VoHostLibrary and VoHostPlugin, where the library must outlive the calls into it; some use
 * dlopen directly to control the initialization. Settings from the environment are put in place
 * before the library is loaded. Tests that change or end the process run in a child process and
 * report through its exit code.
 */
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

const std::string kLibraryPath = VO_LIBRARY_PATH;

// With sanitizers, loading the library takes a hundred times as long.
#ifdef VO_SANITIZED
constexpr int kLoadCount = 2 * std::size(kVoPlugins);
#else
// A multiple of the plug-in count, so that the loop below creates each plug-in equally often, each
// time in a freshly loaded library.
constexpr int kLoadCount = 50 * std::size(kVoPlugins);
#endif

using Initialize = VoModule* (*)(const VoLibraryInitBlock*);

TEST(Library, FreesAllMemoryWhenItIsUnloaded) {
    // Taken before the first load, so that a block left behind by any round shows in the final
    // comparison.
    const long blockCount = VoHostHeap::GetLiveBlockCount();
    for (int i = 0; i < kLoadCount; ++i) {
        const VoHostLibrary library(kLibraryPath);
        const VoPluginDescriptor& descriptor =
            kVoPlugins[static_cast<std::size_t>(i) % std::size(kVoPlugins)];
        // Declared after the library and so destroyed before it, while its code is still loaded.
        const VoHostPlugin plugin(library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8()));
        // Proves that the library allocates from the counted heap; otherwise equal counts at the
        // end would mean nothing.
        EXPECT_GT(VoHostHeap::GetLiveBlockCount(), blockCount);
    }
    EXPECT_EQ(VoHostHeap::GetLiveBlockCount(), blockCount);
    // With RTLD_NOLOAD, dlopen loads nothing and returns a handle only if the library is still in
    // memory.
    EXPECT_EQ(dlopen(kLibraryPath.c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr) << "the library is still loaded";
}

TEST(Library, CanBeInitializedAfterAFailure) {
    void* handle = dlopen(kLibraryPath.c_str(), RTLD_NOW | RTLD_LOCAL);
    const auto initialize = reinterpret_cast<Initialize>(dlsym(handle, "VoLibraryDLLInitialize"));
    VoLock lock;
    VoHostMemoryTable exhaustedHeap = VoHostHeap::GetMemoryTable();
    // Every allocation fails, so the first initialization has to give up and return null without
    // spoiling the next one.
    exhaustedHeap.allocate = [](std::size_t) -> void* { return nullptr; };
    EXPECT_EQ(initialize(std::array{VoLibraryInitBlock{&exhaustedHeap, &lock, {}}}.data()), nullptr);
    const VoLibraryInitBlock validBlock{&VoHostHeap::GetMemoryTable(), &lock, {}};
    VoModule* module = initialize(&validBlock);
    EXPECT_NE(module, nullptr);
    // A repeated initialization returns the existing module instead of creating a second one.
    EXPECT_EQ(initialize(&validBlock), module);
    dlclose(handle);
}

// Runs in a separate process, because it changes the working folder.
TEST(LibraryDeathTest, UsesThePathFromTheHostIfItCantFindItsFile) {
    const auto loadAndChangeFolder = [] {
        const std::filesystem::path file = kLibraryPath;
        std::filesystem::current_path(file.parent_path());
        // Loaded by a relative path that no longer leads to the file once the folder is changed to
        // the root, so the library has to use the path in the block.
        void* handle = dlopen(("./" + file.filename().string()).c_str(), RTLD_NOW | RTLD_LOCAL);
        std::filesystem::current_path("/");
        const auto initialize = reinterpret_cast<Initialize>(dlsym(handle, "VoLibraryDLLInitialize"));
        VoLock lock;
        const VoLibraryInitBlock block{&VoHostHeap::GetMemoryTable(), &lock, "/as/the/host/Knows.so"};
        const VoModule* module = initialize(&block);
        // _Exit ends the child at once, without running destructors or exit handlers that could
        // change the result.
        std::_Exit(module && module->GetPath() == "/as/the/host/Knows.so" ? 0 : 1);
    };
    EXPECT_EXIT(loadAndChangeFolder(), testing::ExitedWithCode(0), "");
}

TEST(Library, KeepsWorkingWhenAnotherInstanceIsDestroyed) {
    VoHostLibrary library(kLibraryPath);
    // This has to come before SetDefaultStyle, as the error depends on the style still being
    // missing.
    ExpectError([] { VoWindow(nullptr); }, "A window needs a window manager and a style: the host's "
                                           "VoWindowsConfiguration must have both before.");
    library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    VoHostPlugin plugin(library.FindEntryFunction("VoLimiterAudioEffectPluginInterface"));
    {
        // Opens the same file a second time. Its plug-in is destroyed at the end of the statement
        // and the library at the end of the block, while the first library and plug-in are still
        // needed below.
        const VoHostLibrary other(kLibraryPath);
        VoHostPlugin(other.FindEntryFunction("VoLimiterAudioEffectPluginInterface"))
            .Call(kVoSetEffectFormat, 2, 48000);
    }
    VoWindow window(nullptr, "window", "Window", {600, 400});
    window.GetOptions().autoSaveState = false;
    plugin.Call(kVoOpenPanel, static_cast<VoControl*>(&window));
    window.Show();
    plugin.Call(kVoUpdateParameters, 0);
    library.GetWindowSystem().GetDesktop().ProcessEvents();
    // The panel is closed while window, plug-in and library all exist; they are then destroyed in
    // that order.
    plugin.Call(kVoClosePanel, static_cast<VoControl*>(&window));
}

TEST(Library, IgnoresTheCaseOfServiceNames) {
    VoHostLibrary library(kLibraryPath);
    EXPECT_EQ(library.CallService("VOWINDOWSCREATESTYLE", nullptr), 0);
    // An unknown service is answered with -1, not with an exception.
    EXPECT_EQ(library.CallService("VoMakeCoffee", nullptr), -1);
}

TEST(Library, ReportsErrorsThatDontStopItToTheListener) {
    // Static, because the listener has no captures and couldn't reach a local variable.
    static std::string reports;
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder.GetPath());
    const std::string configuration = folder / "VoAudioPluginsConfiguration.cfg";
    WriteWholeFile(configuration, "<Configuration\nGlobalPath=\"/>");
    // Installed before the library is loaded, because the first report already comes during
    // loading.
    VoInstallFailureListener([](const char* report) { reports += report; });
    {
        const VoHostLibrary library(kLibraryPath);
        EXPECT_EQ(reports, "Instruments can't find their sound files: " + configuration +
                               ":1: Invalid file contents. No ending delimiter found.");
        // Emptied so that the next check sees just what the sampler reports.
        reports.clear();
        VoHostPlugin sampler(library.FindEntryFunction("VoSamplerAudioStreamPluginInterface"));
        VoXMLItem settings("settings");
        settings.SetAttribute("filename", "missing.wav");
        sampler.Call(kVoLoadSettings, &settings);
        EXPECT_EQ(reports, "") << "a missing sound file must only be reported when it is played";
        // Cut off in the middle of a tag. Unlike the configuration, this file is replaced when the
        // plug-ins are registered, and its old contents are kept under another name.
        WriteWholeFile(folder / "VoAudioEffects.vops", "<pluginsystem><plugin name=");
        VoServiceArgs args(kLibraryPath.c_str());
        library.CallService("VoRegisterAllPlugins", &args);
        EXPECT_EQ(reports, "\"" + (folder / "VoAudioEffects.vops").string() +
                               "\" can't be read and is replaced. The old file is kept as \"" +
                               (folder / "VoAudioEffects.vops.damaged").string() + "\".");
    }
    VoInstallFailureListener(nullptr);
    // The unreadable configuration must stay as the user left it, so that it can still be
    // repaired.
    EXPECT_EQ(ReadWholeFile(configuration), "<Configuration\nGlobalPath=\"/>");
}

TEST(Library, CreatesTheSoundFolderIfItIsMissing) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder.GetPath());
    const std::string path = folder.GetPath();
    // The path must remain valid if the home folder is moved.
    const std::pair<std::string, std::string> cases[] = {
        {path, "~"}, {path + "/", "~"}, {path.substr(0, path.size() - 1), path}, {"/", path}};
    for (const auto& [homeFolder, savedFolder] : cases) {
        const VoEnvironmentVariable home("HOME", homeFolder);
        // Removed once for each home folder, not for each start: the first start writes the
        // configuration, and the second has to create the folder again from the saved path.
        std::filesystem::remove(folder / "VoAudioPluginsConfiguration.cfg");
        for (const char* start : {"first", "second"}) {
            std::filesystem::remove_all(folder / "VoAudioPlugins");
            { const VoHostLibrary library(kLibraryPath); }
            EXPECT_TRUE(std::filesystem::is_directory(folder / "VoAudioPlugins/Samples"))
                << homeFolder << ", " << start << " start";
        }
        EXPECT_NE(ReadWholeFile(folder / "VoAudioPluginsConfiguration.cfg")
                      .find("GlobalPath=\"" + savedFolder + "/VoAudioPlugins\""),
                  std::string::npos)
            << homeFolder;
    }
}

TEST(Library, ThrowsExceptionsThatRemainValidAfterUnloading) {
    // /dev/null is not a folder, so nothing can be created below it, whatever rights the user has.
    const VoEnvironmentVariable data("XDG_DATA_HOME", "/dev/null/nowhere");
    VoServiceArgs args(kLibraryPath.c_str());
    // The temporary library is destroyed while the exception leaves the lambda, so the message and
    // error code are read after that.
    ExpectError([&] { VoHostLibrary(kLibraryPath).CallService("VoRegisterAllPlugins", &args); },
                "File \"/dev/null/nowhere/VoAudioStreams.vops\" could not be created. Make sure there is no "
                "write-protected file already existing.",
                kVoCannotOpen);
}

// Runs in a separate process, because it never destroys the plug-ins.
TEST(LibraryDeathTest, CanBeUnloadedWhilePluginsArePlaying) {
    const VoTemporaryFolder folder;
    const auto playAndUnload = [&folder] {
        VoCreateInstrumentSounds(ToVoPath(folder.GetPath()));
        {
            const VoHostLibrary library(kLibraryPath);
            for (const VoPluginDescriptor& descriptor : kVoPlugins) {
                // Deliberately never deleted, so that the plug-ins and their voices still exist
                // when the library is destroyed at the end of the block.
                auto* plugin =
                    new VoHostPlugin(library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8()));
                VoXMLItem settings = VoGetDemonstrationSettings(descriptor, *plugin);
                plugin->Call(kVoLoadSettings, &settings);
                // Effects have no voices to start, so they are just created and given their
                // settings.
                if (!descriptor.isInstrument)
                    continue;
                plugin->Call(kVoSetVoiceFormat, 2, 44100);
                void* stream = nullptr;
                VoStreamRequest request{.layerGain = {1, 1}, .gain = 1, .pitch = 1, .stream = &stream};
                if (plugin->Call(kVoStartVoice, &request) != 0)
                    std::_Exit(1);
            }
        }
        // The exit code tells what went wrong: 1 if a voice didn't start, 2 if the library is
        // still in memory.
        std::_Exit(dlopen(kLibraryPath.c_str(), RTLD_NOW | RTLD_NOLOAD) ? 2 : 0);
    };
    EXPECT_EXIT(playAndUnload(), testing::ExitedWithCode(0), "");
}

TEST(Library, IsRejectedIfItWasBuiltWithOtherHeaders) {
    const VoTemporaryFolder folder;
    const std::string other = folder / "Other.so";
    std::string file = ReadWholeFile(kLibraryPath);
    // The explicit length of 16 keeps the two zero bytes after the 14 letters, where a plain
    // string would end. The digest follows directly, at offset 16.
    const std::size_t noteOffset = file.find(std::string("VoAudioPlugins\0\0", 16));
    // The first change damages the name of the digest, so the library seems to have none, like an older
    // version. The second change damages the digest.
    for (const std::size_t offset : {noteOffset, noteOffset + 16}) {
        // Flipping one bit is enough to damage the byte, and flipping it again below restores it,
        // so each round tests a single change.
        file[offset] ^= 1;
        WriteWholeFile(other, file);
        ExpectError(
            [&] { VoHostLibrary{other}; },
            "\"" + other +
                "\" doesn't fit this program, because both were built with different headers. Build the "
                "program again with the headers of this library.");
        file[offset] ^= 1;
    }
}

TEST(Library, ThrowsIfTheFileOrThePluginIsMissing) {
    EXPECT_THROW(VoHostLibrary("/nowhere.so"), VoException);
    const VoHostLibrary library(kLibraryPath);
    // The library itself loads here, so the error must name the missing function and not the file.
    ExpectError([&] { VoHostPlugin(library.FindEntryFunction("VoEcho")); },
                "The library has no plug-in function \"VoEcho\".");
}

} // namespace
