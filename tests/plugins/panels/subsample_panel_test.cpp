/*
 * Tests the panel of an instrument that builds its sound from a library file with several
 * subsamples for each band. The fixture writes such a library before the panel opens, and the
 * tests then edit, randomize, save and reload the settings. They compare a rendered note, the
 * displayed values and the saved attributes, which must all agree. Some tests remove or replace
 * the library to check that the settings survive and that a changed file is read again.
 */
#include "host/plugins.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"
#include "tests/audio/samples/subsample_file.h"

namespace {

struct Library {
    Library() {
        SubSampleFile file;
        // Ten groups with five differing records give each band a choice, so that randomizing can
        // change the sound.
        for (int group = 0; group < 10; ++group)
            for (int record = 1; record <= 5; ++record)
                file.AddRecord(group, static_cast<float>(record), 1000);
        folder.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", file.GetContent());
    }
    const SoundFolder folder;
};

// Library comes first among the bases, so the file exists before the plugin is created. The
// notifications from the setup are dropped, so that tests can check exactly which ones follow.
struct SubSamplePanel : Library, PanelTest {
    SubSamplePanel() : PanelTest("VoSubSampleSynthesizerAudioStreamPluginInterface", {600, 1000}) {
        Click("libraryselector");
        plugin.TakeNotifications();
    }

    VoSampleBuffer Play() { return VoRenderNote(plugin, {}).value(); }
    double GetSaved(std::size_t band, const VoString& attribute) {
        // The settings are kept in a variable while their sub-items are read. The result is -1 if
        // the attribute is missing.
        const VoXMLItem settings = Save();
        return settings.FindSubItem("generator")->GetSubItems()[band]->GetNumber(attribute, -1);
    }
};

} // namespace

TEST(NewSubSamplePanel, LoadsTheSelectedLibrary) {
    // A local fixture lets the test decide when a panel is created, in this case before and after
    // a library exists. GoogleTest requires TestBody, and the using declaration makes the
    // inherited members public.
    struct Panel : PanelTest {
        Panel() : PanelTest("VoSubSampleSynthesizerAudioStreamPluginInterface") {}
        void TestBody() override {}
        using PanelTest::plugin, PanelTest::Save;
    };
    const SoundFolder folder; // it doesn't contain the initial library
    EXPECT_EQ(Panel().Save().GetAttribute("filename"), VoString("Natural Bass.kdSubSampleLib"));

    SubSampleFile file;
    for (int group = 0; group < 10; ++group)
        file.AddRecord(group, 1, 1000);
    folder.AddFile("SubSampleLibraries/Mine.kdSubSampleLib", file.GetContent());
    // The initial library is still missing, so the new panel must choose the only one that exists.
    Panel panel;
    EXPECT_TRUE(VoRenderNote(panel.plugin, {}));
    EXPECT_EQ(panel.Save().GetAttribute("filename"), VoString("Mine.kdSubSampleLib"));
}

TEST_F(SubSamplePanel, RandomizesAndEditsBands) {
    const float before = Play()[0][10];
    Click("randomize");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged})
        << "the host must be notified once";
    const float random = Play()[0][10];
    EXPECT_NE(random, before);
    // The slider shows four decimals, hence the tolerance.
    EXPECT_NEAR(Get("color3").GetDisplayText().ToDouble(), GetSaved(3, "Index"), 1e-4)
        << "the slider must show the new value";

    Click("volumedeviance"); // clicks the middle of the slider
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());
    EXPECT_EQ(Play()[0][10], random) << "the deviance must only affect the next random sound";

    Click("volume3");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    EXPECT_NEAR(GetSaved(3, "Volume"), 0.5, 0.1);
    EXPECT_NE(Play()[0][10], random);
}

TEST_F(SubSamplePanel, ShowsLoadedSettings) {
    Load(R"(<settings subpath="Natural" filename="Natural Bass.kdSubSampleLib" coloroffset="0.5"><generator>
        <item Index="1.5" Offset="100" OffsetModif="-5" Volume="0.5"/></generator></settings>)");
    EXPECT_EQ(Get("color0").GetDisplayText(), VoString("1.5000"));
    // The slider shows OffsetModif, which is -5 here, and not the Offset of 100.
    EXPECT_EQ(Get("offset0").GetDisplayText(), VoString("-5"));
    EXPECT_EQ(Get("coloroffset").GetDisplayText(), VoString("0.5000"));
    EXPECT_TRUE(Get("envelope").IsEnabled());
    plugin.Call(kVoRegenerate);
    desktop.ProcessEvents();
    EXPECT_NEAR(Get("color0").GetDisplayText().ToDouble(), GetSaved(0, "Index"), 1e-4);
    Load(R"(<settings subpath="Natural" filename="gone.kdSubSampleLib"/>)");
    EXPECT_FALSE(Get("envelope").IsEnabled());
    // Randomizing without a library must not replace the missing name in the settings.
    Click("randomize");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("gone.kdSubSampleLib"));
}

TEST_F(SubSamplePanel, RestoresTheSoundWhenTheLibraryReturns) {
    const VoXMLItem settings = Save();
    const float sound = Play()[0][10];
    std::filesystem::rename(folder / "SubSampleLibraries", folder / "away");
    Load("<settings/>"); // otherwise, the library would stay in memory
    // The library is away, so there is no note, but the settings must survive unchanged. Reopening
    // the panel then has to load the library and restore the same sound.
    Load(FormatXML(settings));
    EXPECT_FALSE(VoRenderNote(plugin, {}));
    std::filesystem::rename(folder / "away", folder / "SubSampleLibraries");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_NEAR(Play()[0][10], sound, 1e-3);
    EXPECT_EQ(FormatXML(Save()), FormatXML(settings));
}

TEST_F(SubSamplePanel, ReloadsAChangedLibrary) {
    int length = 1000;
    for (const char* const control : {"color3", "randomize", "coloroffset"}) {
        SubSampleFile file;
        // Each pass writes another length: 2000, 3000 and then 4000 frames. The end of the time
        // axis, for example 2000 / 44100 seconds, therefore shows whether this control has made
        // the panel read the new file.
        length += 1000;
        for (int group = 0; group < 10; ++group)
            file.AddRecord(group, 1, length);
        folder.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", file.GetContent());
        Click(VoString::FromLiteral(control));
        EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, length / 44100.0)
            << control;
        EXPECT_EQ(GetSaved(3, "Index"), 0) << "the new library has only one subsample for each band";
    }
}
