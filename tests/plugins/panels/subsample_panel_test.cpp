#include "host/plugins.h"
#include "support/instrument_test.h"
#include "support/panel_test.h"
#include "tests/audio/samples/subsample_file.h"

namespace {

struct Library {
    Library() {
        SubSampleFile file;
        for (int group = 0; group < 10; ++group)
            for (int record = 1; record <= 5; ++record)
                file.AddRecord(group, static_cast<float>(record), 1000);
        folder.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", file.GetContent());
    }
    const SoundFolder folder;
};

struct SubSamplePanel : Library, PanelTest {
    SubSamplePanel() : PanelTest("VoSubSampleSynthesizerAudioStreamPluginInterface", {600, 1000}) {
        Click("libraryselector"); // nothing is played before its settings are loaded
        plugin.TakeNotifications();
    }

    VoSampleBuffer Play() { return VoPlayNote(plugin, {}).value(); }
    double GetSaved(std::size_t band, const VoString& attribute) {
        const VoXMLItem settings = Save();
        return settings.FindSubItem("generator")->GetSubItems()[band]->GetNumber(attribute, -1);
    }
};

} // namespace

TEST(NewSubSamplePanel, PlaysTheLibraryThatItMarks) {
    struct Panel : PanelTest {
        Panel() : PanelTest("VoSubSampleSynthesizerAudioStreamPluginInterface") {}
        void TestBody() override {}
        using PanelTest::plugin, PanelTest::Save;
    };
    const SoundFolder folder; // without the library that a new instrument names
    EXPECT_EQ(Panel().Save().GetAttribute("filename"), VoString("Natural Bass.kdSubSampleLib"));

    SubSampleFile file;
    for (int group = 0; group < 10; ++group)
        file.AddRecord(group, 1, 1000);
    folder.AddFile("SubSampleLibraries/Mine.kdSubSampleLib", file.GetContent());
    Panel panel;
    EXPECT_TRUE(VoPlayNote(panel.plugin, {}));
    EXPECT_EQ(panel.Save().GetAttribute("filename"), VoString("Mine.kdSubSampleLib"));
}

TEST_F(SubSamplePanel, FindsOtherSoundsAndTunesThem) {
    const float before = Play()[0][10];
    Click("randomize");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged}) << "told once";
    const float random = Play()[0][10];
    EXPECT_NE(random, before);
    EXPECT_NEAR(Get("color3").GetShownText().ToDouble(), GetSaved(3, "Index"), 1e-4) << "the trackers follow";

    Click("volumedeviance"); // its middle
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>());
    EXPECT_EQ(Play()[0][10], random) << "that is for the next sound";

    Click("volume3");
    EXPECT_EQ(plugin.TakeNotifications(), std::vector<std::int32_t>{kVoSettingsChanged});
    EXPECT_NEAR(GetSaved(3, "Volume"), 0.5, 0.1);
    EXPECT_NE(Play()[0][10], random);
}

TEST_F(SubSamplePanel, ShowsWhatTheHostLoads) {
    Load(R"(<settings subpath="Natural" filename="Natural Bass.kdSubSampleLib" coloroffset="0.5"><generator>
        <item Index="1.5" Offset="100" OffsetModif="-5" Volume="0.5"/></generator></settings>)");
    EXPECT_EQ(Get("color0").GetShownText(), VoString("1.5000"));
    EXPECT_EQ(Get("offset0").GetShownText(), VoString("-5"));
    EXPECT_EQ(Get("coloroffset").GetShownText(), VoString("0.5000"));
    EXPECT_TRUE(Get("envelope").IsEnabled());
    plugin.Call(kVoRegenerate);
    desktop.Settle();
    EXPECT_NEAR(Get("color0").GetShownText().ToDouble(), GetSaved(0, "Index"), 1e-4);
    Load(R"(<settings subpath="Natural" filename="gone.kdSubSampleLib"/>)");
    EXPECT_FALSE(Get("envelope").IsEnabled());
    Click("randomize");
    EXPECT_EQ(Save().GetAttribute("filename"), VoString("gone.kdSubSampleLib"));
}

TEST_F(SubSamplePanel, KeepsTheSoundOfALibraryThatWasMissing) {
    const VoXMLItem settings = Save();
    const float sound = Play()[0][10];
    std::filesystem::rename(folder / "SubSampleLibraries", folder / "away");
    Load("<settings/>"); // else it would play on
    Load(ContentOf(settings));
    EXPECT_FALSE(VoPlayNote(plugin, {}));
    std::filesystem::rename(folder / "away", folder / "SubSampleLibraries");
    window.ClosePanel();
    window.OpenPanel();
    EXPECT_NEAR(Play()[0][10], sound, 1e-3);
    EXPECT_EQ(ContentOf(Save()), ContentOf(settings));
}

TEST_F(SubSamplePanel, GoesOnWithALibraryThatIsWrittenOverIt) {
    int length = 1000;
    for (const char* const control : {"color3", "randomize", "coloroffset"}) {
        SubSampleFile file;
        length += 1000;
        for (int group = 0; group < 10; ++group)
            file.AddRecord(group, 1, length);
        folder.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", file.GetContent());
        Click(VoString::FromLiteral(control));
        EXPECT_EQ(Get<VoGraphEditor>("envelope").GetRange(VoAxis::kHorizontal).last, length / 44100.0)
            << control;
        EXPECT_EQ(GetSaved(3, "Index"), 0) << "it has no other";
    }
}
