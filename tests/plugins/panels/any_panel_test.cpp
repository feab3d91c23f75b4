#include "gui/controls/menu.h"
#include "host/look/plain_style.h"
#include "host/sound/effect_loop.h"
#include "host/window/plugin_window.h"
#include "plugins/plugin_table.h"
#include "support/allocation_counter.h"
#include "support/any_host.h"
#include "support/instrument_test.h"
#include "tests/audio/samples/multisample_file.h"
#include "tests/audio/samples/subsample_file.h"

// What every panel must bear while its plug-in plays.

namespace {

/// Does anything anywhere in a plug-in's window, but saves nothing and looks for no folders. In menus it chooses
/// anything; dialogs it cancels.
class AnyPerson final : public VoHostInput {
public:
    AnyPerson(VoHostDesktop& desktop, VoControl& window, std::uint32_t seed)
        : desktop_(desktop), window_(window), random_(seed) {
        desktop_.SetInput(this);
    }
    ~AnyPerson() override { desktop_.SetInput(nullptr); }

    bool HandleNext() override {
        if (desktop_.GetActiveWindow() && desktop_.GetActiveWindow() != &window_) {
            const bool isMenu = dynamic_cast<VoMenu*>(desktop_.GetActiveWindow()) != nullptr;
            constexpr std::uint32_t kKeys[] = {kVoKeyDown, kVoKeyDown, kVoKeyUp, kVoKeyEnter};
            const std::uint32_t key = isMenu && random_() % 8 != 0 ? PickAny(kKeys, random_) : kVoKeyEscape;
            desktop_.PressKey(key);
            desktop_.ReleaseKey(key);
        } else {
            Act();
        }
        return true;
    }

    void Act() {
        std::vector<VoControl*> controls;
        Collect(window_, controls);
        if (controls.empty())
            return;
        VoControl& control = *controls[random_() % controls.size()];
        const VoPoint size = control.GetShownSize();
        const VoRect rectangle = desktop_.GetWindowRect(window_);
        desktop_.HoldKeys(PickAny({std::uint8_t{0}, std::uint8_t{0}, std::uint8_t{kVoControlHeld},
                                   std::uint8_t{kVoShiftHeld}, std::uint8_t{kVoAltHeld}}));
        desktop_.MoveMouse(VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow() +
                           VoPoint{PickBelow(size.x), PickBelow(size.y)});
        constexpr VoClick kButtons[] = {VoClick::kLeft, VoClick::kLeft, VoClick::kRight};
        const VoClick button = PickAny(kButtons, random_);
        switch (random_() % 6) {
        case 0:
            desktop_.TurnWheel(static_cast<int>(random_() % 5) * 120 - 240);
            break;
        case 1:
            desktop_.DoubleClickButton(button);
            desktop_.ReleaseButton(button);
            break;
        case 2: {
            constexpr std::uint32_t kKeys[] = {kVoKeyDelete, kVoKeyHome, kVoKeyDown, kVoKeyRight, 'A', '5'};
            const std::uint32_t key = PickAny(kKeys, random_);
            desktop_.PressKey(key);
            desktop_.ReleaseKey(key);
            break;
        }
        case 3: // small, so seldom hit
            if (const auto& buttons = control.GetCaptionButtons(); !buttons.empty())
                buttons[random_() % buttons.size()]->Click(control);
            break;
        default:
            desktop_.PressButton(button);
            desktop_.MoveMouse(desktop_.GetMouse() + VoPoint{PickBelow(100) - 50, PickBelow(60) - 30});
            desktop_.ReleaseButton(button);
        }
        desktop_.HoldKeys(0);
        if (random_() % 4 == 0)
            desktop_.Settle();
    }

    /// Turns each control by its wheel and by the mouse, a step at a time.
    void TurnEveryControl() {
        std::vector<VoControl*> controls;
        Collect(window_, controls);
        const VoRect rectangle = desktop_.GetWindowRect(window_);
        std::vector<VoPoint> places; // a control may end when another one is turned
        for (const VoControl* control : controls)
            if (control->GetChildren().empty())
                places.push_back(VoPoint{rectangle.left, rectangle.top} + control->GetPositionInWindow() +
                                 VoPoint{control->GetShownSize().x / 2, control->GetShownSize().y / 2});
        for (const VoPoint place : places) {
            desktop_.MoveMouse(place);
            desktop_.TurnWheel(random_() % 2 == 0 ? 120 : -120);
            desktop_.PressButton(VoClick::kLeft);
            for (const int way : {4, PickBelow(12)}) {
                desktop_.MoveMouse(place + VoPoint{way, -way});
                desktop_.Settle();
            }
            desktop_.ReleaseButton(VoClick::kLeft);
            desktop_.Settle();
        }
    }

private:
    int PickBelow(int end) { return end > 0 ? static_cast<int>(random_() % static_cast<unsigned>(end)) : 0; }
    std::uint8_t PickAny(std::initializer_list<std::uint8_t> choices) {
        return choices.begin()[random_() % choices.size()];
    }
    template <class T, std::size_t N>
    static T PickAny(const T (&choices)[N], std::mt19937& random) {
        return ::PickAny(choices, random);
    }

    /// Those to be seen.
    static void Collect(const VoControl& parent, std::vector<VoControl*>& controls) {
        for (const auto& child : parent.GetChildren())
            if (child->IsShowing() && child->GetName() != "CustomSamplePathEdit") {
                controls.push_back(child.get());
                Collect(*child, controls);
            }
    }

    VoHostDesktop& desktop_;
    VoControl& window_;
    std::mt19937 random_;
};

class AnyPanel : public testing::TestWithParam<VoPluginListing> {
protected:
    AnyPanel() {
        folder_.AddSample("Samples/long.wav", Sound(20000));
        folder_.AddSample("Samples/Short/short.wav", Sound(10));
        MultiSampleFile drums(16), bell;
        drums.AddSample(1, 100);
        drums.AddSample(2, 100, 2);
        bell.AddSample(1, 100);
        folder_.AddFile("MultiSamples/drums.kdMultiSample", ContentOf(*drums.Make()));
        folder_.AddFile("MultiSamples/Bells/bell.kdMultiSample", ContentOf(*bell.Make()));
        SubSampleFile library;
        for (int group = 0; group < 10; ++group)
            library.AddRecord(group, 1, 1000);
        folder_.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", library.GetContent());
        library_.GetWindows().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    }

    struct Sound : VoSampleBuffer {
        explicit Sound(int frames) {
            SetFormat(2, 44100, frames, true);
            for (int i = 0; i < frames; ++i)
                (*this)[0][i] = (*this)[1][i] = static_cast<float>(i % 100) / 100 - 0.5F;
        }
    };

    std::unique_ptr<VoHostPluginWindow> MakeWindow(VoHostPlugin& plugin) {
        auto window = std::make_unique<VoHostPluginWindow>(plugin, "plugin", VoPoint{700, 600});
        window->Options().autoSaveState = false;
        return window;
    }

    SoundFolder folder_;
    VoHostLibrary library_{VO_LIBRARY_PATH};
    VoHostDesktop& desktop_ = library_.GetWindows().GetDesktop();
    VoPluginEntryFunction entry_ = library_.FindEntry(GetParam().GetEntryFunction().ToUTF8());
};

} // namespace

TEST_P(AnyPanel, BearsAnyPersonAndAnyHostWhileItPlays) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    const Meddler audio([&](std::mt19937& random) {
        MeddleWithParameters(plugin, random);
        if (GetParam().isInstrument)
            VoPlayNote(plugin, {.seconds = 0.1});
        else
            VoHostEffectLoop(plugin, {Sound(1000), 44100}).Play(0.1);
    });
    std::mt19937 random(5);
    for (std::uint32_t round = 0; round < 20; ++round) {
        window->OpenPanel();
        window->Show();
        desktop_.Settle();
        AnyPerson person(desktop_, *window, round);
        for (int i = 0; i < 30; ++i) {
            person.Act();
            if (random() % 20 == 0) {
                VoXMLItem settings("settings");
                plugin.Call(kVoSaveSettings, &settings);
                MeddleWithSettings(settings, random);
                try {
                    plugin.Call(kVoLoadSettings, &settings);
                } catch (const VoException&) {
                    // The host shows it.
                }
            }
            if (random() % 10 == 0)
                desktop_.TakePicture({0, 0, 10, 10});
        }
        window->ClosePanel();
    }
}

TEST_P(AnyPanel, TellsTheHostOfWhateverAPersonChanges) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    window->OpenPanel();
    window->Show();
    desktop_.Settle();
    AnyPerson person(desktop_, *window, 1);
    const auto save = [&] {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return ContentOf(settings);
    };
    std::string saved = save();
    for (int i = 0; i < 1000; ++i) {
        plugin.TakeNotifications();
        person.Act();
        desktop_.Settle();
        const std::string before = std::exchange(saved, save());
        ASSERT_TRUE(saved == before || !plugin.TakeNotifications().empty()) << i << before << saved;
    }
}

TEST_P(AnyPanel, OpensInTwoWindowsAgainAndAgain) {
    VoHostPlugin plugin(entry_), twin(entry_);
    const auto window = MakeWindow(plugin), other = MakeWindow(twin);
    other->OpenPanel();
    other->Show();
    window->Show();
    const std::size_t controls = [&] {
        window->OpenPanel();
        return window->Find("editor")->GetChildren().size();
    }();
    for (int i = 0; i < 30; ++i) {
        window->ClosePanel();
        plugin.Call(kVoSetEffectFormat, 1 + i % 2, 44100 + i);
        window->OpenPanel();
        desktop_.Settle();
        EXPECT_EQ(window->Find("editor")->GetChildren().size(), controls);
    }
}

TEST_P(AnyPanel, KeepsNoMemoryOfWhatWasChanged) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    window->Options().isFixed = true; // else somebody drags its border, and it needs more
    window->OpenPanel();
    window->Show();
    desktop_.Settle();
    AnyPerson person(desktop_, *window, 1);
    std::mt19937 random(1);
    VoXMLItem initial("settings");
    plugin.Call(kVoSaveSettings, &initial);
    const auto change = [&](int times) {
        for (int i = 0; i < times; ++i) {
            person.TurnEveryControl();
            VoXMLItem settings(initial);
            MeddleWithSettings(settings, random);
            try {
                plugin.Call(kVoLoadSettings, &settings);
            } catch (const VoException&) {
                // The host shows it.
            }
        }
        plugin.Call(kVoLoadSettings, &initial);
        desktop_.Settle();
    };
    constexpr long kNothing = 10000; // bytes; a single wave has three times as many
    change(10);                      // until everything has been shown once
    const long before = VoGetUsedMemory();
    change(10);
    for (int i = 0; i < 500 && VoGetUsedMemory() > before + kNothing; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // other threads let go of files
    EXPECT_LE(VoGetUsedMemory(), before + kNothing);
}

INSTANTIATE_TEST_SUITE_P(All, AnyPanel, testing::ValuesIn(kVoPlugins),
                         [](const auto& plugin) { return std::string(plugin.param.shortName); });
