/*
 * Checks how plugin descriptions get into documents in the data folder and are found again. The
 * fixture points XDG_DATA_HOME to a temporary folder, so plugin systems constructed one after
 * another meet in the documents there. The tests therefore register through one object and usually
 * read the result through a new one, also with documents that have foreign entries, are damaged,
 * can't be read or are changed by several threads.
 */
#include "audio/library/plugin_system.h"
#include "core/text/formatter.h"
#include "library/audio_plugins_dll.h"
#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <thread>
#include <unistd.h>

namespace {

class Registration : public testing::Test {
protected:
    static void RegisterAll(VoAudioPluginsDLL& library, const char* path) {
        VoServiceArgs args(path);
        library.CallService("VoRegisterAllPlugins", &args);
    }
    static void Register(VoPluginSystem& system, const VoPluginRegistration& plugin) {
        // The lock is requested anew for each plugin, before `Register` begins.
        system.Register({&plugin, 1}, VoPluginSystem::LockDocumentFolder());
    }

    // Must be declared before `data_`, whose initializer needs the path. Members are destroyed in
    // reverse order, so the folder also outlives `data_`.
    VoTemporaryFolder folder_;
    const VoEnvironmentVariable data_{"XDG_DATA_HOME", folder_.GetPath()};
};

} // namespace

TEST_F(Registration, RegistersEveryPlugin) {
    VoAudioPluginsDLL library;
    library.Initialize();
    EXPECT_EQ(library.GetName(), "Vornhold Kadenzo S");
    RegisterAll(library, "/old/VoAudioPlugins.so");
    // Registering from a second path must replace the entries, not add to them: the numbers of
    // plugins below count each one once, and `library` names this path, including its letters
    // outside ASCII.
    RegisterAll(library, "/größer/VoAudioPlugins.so");
    ExpectError([&] { library.CallService("VoRegisterAllPlugins", nullptr); },
                "The path of the library is missing.");
    EXPECT_EQ(VoAudioEffectPluginSystem().GetPluginNames().size(), 14u);
    VoAudioStreamPluginSystem instruments;
    EXPECT_EQ(instruments.GetPluginNames(), (VoStringList{"VoMultiSampler", "VoSampler", "VoScratcher",
                                                          "VoSubSampleSynthesizer", "VoSynthesizer 4NN"}));
    // The name is stored with capital letters, so this also checks that the search ignores case.
    const VoXMLItem* synthesizer = instruments.FindPlugin("vosynthesizer 4nn");
    ASSERT_NE(synthesizer, nullptr);
    EXPECT_EQ(synthesizer->GetAttribute("library").ToUTF8(), "/größer/VoAudioPlugins.so");
    EXPECT_EQ(synthesizer->GetAttribute("interfacefname"), "VoSynthesizer4NNAudioStreamPluginInterface");
    EXPECT_EQ(synthesizer->GetAttribute("description"),
              "Vornhold standard synthesizer plugin containing 4 oscillators and 2 noise generators.");
}

TEST_F(Registration, KeepsThePluginsOfOtherLibraries) {
    for (const std::string encoding : {"utf-8", "us-ascii"}) {
        // Element and attribute names vary in case, and the second plugin has no name, so it is
        // listed as "Invalid plugin".
        WriteWholeFile(folder_ / "VoAudioEffects.vops",
                       "<?xml version='1.0' encoding='" + encoding +
                           "'?>\n<Systems><PLUGIN Name=\"vodelay\" "
                           "library=\"old\" rating=\"5\"/><Plugin library=\"x\"/>"
                           "<plugin name=\"Echo\" library=\"y\"/></Systems>");
        VoAudioEffectPluginSystem effects;
        EXPECT_EQ(effects.GetPluginNames(), (VoStringList{"Echo", "Invalid plugin", "vodelay"}));
        // "VoDelay" matches the entry "vodelay". Its name and library are updated, but the rating,
        // which a registration doesn't contain, must stay.
        Register(effects, {"VoDelay", "new", "Delay", "An echo."});

        VoAudioEffectPluginSystem saved;
        EXPECT_EQ(saved.GetPluginNames(), (VoStringList{"Echo", "Invalid plugin", "VoDelay"}));
        const VoXMLItem* delay = saved.FindPlugin("VoDelay");
        ASSERT_NE(delay, nullptr);
        EXPECT_EQ(delay->GetAttribute("library"), "new");
        EXPECT_EQ(delay->GetAttribute("rating"), "5");
    }
}

TEST_F(Registration, KeepsConcurrentRegistrations) {
    std::vector<std::jthread> programs;
    for (int program = 0; program < 4; ++program)
        programs.emplace_back([program] {
            // Each thread has its own object, which may have been constructed before the others
            // registered anything. Saving just what this object knows would lose their plugins; 4
            // threads with 20 names each must give 80.
            VoAudioEffectPluginSystem effects;
            for (int i = 0; i < 20; ++i)
                Register(effects, {VoFormat("{0}.{1}", program, i), "", "", ""});
        });
    // Destroying a `std::jthread` joins it, so the registrations are complete before they are
    // counted.
    programs.clear();
    EXPECT_EQ(VoAudioEffectPluginSystem().GetPluginNames().size(), 80u);
}

TEST_F(Registration, ReportsMissingPermission) {
    const std::string document = folder_ / "VoAudioEffects.vops";
    WriteWholeFile(document, "<pluginsystem/>");
    std::filesystem::permissions(document, std::filesystem::perms::none);
    // The folder stays open to everyone, so that the error can come only from the document.
    std::filesystem::permissions(folder_.GetPath(), std::filesystem::perms::all);
    const auto user = ::geteuid();
    // The root user could read the document in spite of its permissions. Only the effective user
    // changes, so that it can be restored below.
    ASSERT_TRUE(user != 0 || ::seteuid(65534) == 0);
    ExpectError(
        [] {
            VoAudioEffectPluginSystem effects;
            Register(effects, {"a", "b", "c", "d"});
        },
        "\"" + document + "\" can't be read: Permission denied");
    ASSERT_EQ(::seteuid(user), 0);
}

TEST_F(Registration, ReplacesADamagedDocument) {
    const std::string document = folder_ / "VoAudioEffects.vops";
    // The second round damages the document that the first one repaired. Its copy must get another
    // name, so that the first copy survives.
    for (const char* damaged : {"<pluginsystem><plugin name=", "<pluginsystem><plugin"}) {
        WriteWholeFile(document, damaged);
        VoAudioEffectPluginSystem effects;
        Register(effects, {"a", "b", "c", "d"});
        EXPECT_EQ(VoAudioEffectPluginSystem().GetPluginNames(), VoStringList{"a"});
    }
    EXPECT_EQ(ReadWholeFile(document + ".damaged"), "<pluginsystem><plugin name=");
    EXPECT_EQ(ReadWholeFile(document + ".damaged2"), "<pluginsystem><plugin");
}
