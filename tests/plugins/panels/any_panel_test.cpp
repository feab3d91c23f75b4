/*
 * Opens the window of each plug-in in `kVoPlugins` and lets a simulated user act on it at random.
 * `RandomUser` registers itself as the input source of the desktop, so that it can also answer
 * menus and dialogs that open in the middle of its own action. The fixture prepares sample files,
 * the library and the window; a test opens the panel, shows the window and processes events before
 * the user begins. The tests look for missing notifications, controls left over after reopening
 * and memory that is not released, and run the panel against a playing audio thread.
 */
#include "gui/controls/menu.h"
#include "host/look/plain_style.h"
#include "host/sound/effect_player.h"
#include "host/window/plugin_window.h"
#include "plugins/plugin_table.h"
#include "support/allocation_counter.h"
#include "support/instrument_test.h"
#include "support/random_host.h"
#include "tests/audio/samples/multisample_file.h"
#include "tests/audio/samples/subsample_file.h"

// Tests that every panel can handle any input while its plug-in is playing.

namespace {

/// A simulated user who performs random actions in the window of a plug-in. Chooses random menu items and
/// cancels dialogs. Never saves files and never changes the custom sample folder.
class RandomUser final : public VoHostInputSource {
public:
    RandomUser(VoHostDesktop& desktop, VoControl& window, std::uint32_t seed)
        : desktop_(desktop), window_(window), random_(seed) {
        // The desktop refers to this object until the destructor resets the source, so a user must
        // not outlive the desktop, and the next one should be created only when this one is gone.
        desktop_.SetInputSource(this);
    }
    ~RandomUser() override { desktop_.SetInputSource(nullptr); }

    bool HandleNextInput() override {
        if (desktop_.GetActiveWindow() && desktop_.GetActiveWindow() != &window_) {
            const bool isMenu = dynamic_cast<VoMenu*>(desktop_.GetActiveWindow()) != nullptr;
            // Repeated entries raise the odds: Down is chosen in half of the cases, Up and Enter
            // in a quarter each.
            constexpr std::uint32_t kKeys[] = {kVoKeyDown, kVoKeyDown, kVoKeyUp, kVoKeyEnter};
            // Dialogs always get Escape, which is why nothing is saved. A menu gets it in one of
            // eight tries on average, so that it closes sooner or later.
            const std::uint32_t key = isMenu && random_() % 8 != 0 ? PickAny(kKeys, random_) : kVoKeyEscape;
            desktop_.PressKey(key);
            desktop_.ReleaseKey(key);
        } else {
            PerformRandomAction();
        }
        return true;
    }

    void PerformRandomAction() {
        // Collected anew for each action, because the previous one may have created or destroyed
        // controls.
        std::vector<VoControl*> controls;
        CollectVisibleControls(window_, controls);
        if (controls.empty())
            return;
        VoControl& control = *controls[random_() % controls.size()];
        const VoPoint size = control.GetCurrentSize();
        const VoRect rectangle = desktop_.GetWindowRect(window_);
        // The value for no modifier is listed twice and so has odds of 2 in 5. The keys are
        // released at the end of the method.
        desktop_.SetModifierKeys(PickAny({std::uint8_t{0}, std::uint8_t{0}, std::uint8_t{kVoControlHeld},
                                          std::uint8_t{kVoShiftHeld}, std::uint8_t{kVoAltHeld}}));
        desktop_.MoveMouse(VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow() +
                           VoPoint{PickBelow(size.x), PickBelow(size.y)});
        constexpr VoClick kButtons[] = {VoClick::kLeft, VoClick::kLeft, VoClick::kRight};
        const VoClick button = PickAny(kButtons, random_);
        // The values 4 and 5 both lead to the default case, so a third of the actions are drags.
        switch (random_() % 6) {
        case 0:
            // Gives -240, -120, 0, 120 or 240.
            desktop_.TurnWheel(static_cast<int>(random_() % 5) * 120 - 240);
            break;
        case 1:
            desktop_.PressButtonForDoubleClick(button);
            desktop_.ReleaseButton(button);
            break;
        case 2: {
            constexpr std::uint32_t kKeys[] = {kVoKeyDelete, kVoKeyHome, kVoKeyDown, kVoKeyRight, 'A', '5'};
            const std::uint32_t key = PickAny(kKeys, random_);
            desktop_.PressKey(key);
            desktop_.ReleaseKey(key);
            break;
        }
        case 3: // these buttons are so small that random clicks rarely hit them
            if (const auto& buttons = control.GetCaptionButtons(); !buttons.empty())
                buttons[random_() % buttons.size()]->Click(control);
            break;
        default:
            desktop_.PressButton(button);
            // Moves by -50 to 49 horizontally and -30 to 29 vertically, so that the button may be
            // released outside the control.
            desktop_.MoveMouse(desktop_.GetMousePosition() +
                               VoPoint{PickBelow(100) - 50, PickBelow(60) - 30});
            desktop_.ReleaseButton(button);
        }
        desktop_.SetModifierKeys(0);
        // Events often stay pending, so that the next action can meet a panel that has not caught
        // up yet.
        if (random_() % 4 == 0)
            desktop_.ProcessEvents();
    }

    /// Changes every control with the mouse wheel, and then by dragging it.
    void ChangeEveryControl() {
        std::vector<VoControl*> controls;
        CollectVisibleControls(window_, controls);
        const VoRect rectangle = desktop_.GetWindowRect(window_);
        std::vector<VoPoint> positions; // a control may be destroyed when another one changes
        for (const VoControl* control : controls)
            if (control->GetChildren().empty())
                positions.push_back(
                    VoPoint{rectangle.left, rectangle.top} + control->GetPositionInWindow() +
                    VoPoint{control->GetCurrentSize().x / 2, control->GetCurrentSize().y / 2});
        for (const VoPoint position : positions) {
            desktop_.MoveMouse(position);
            desktop_.TurnWheel(random_() % 2 == 0 ? 120 : -120);
            desktop_.PressButton(VoClick::kLeft);
            // Two positions up and to the right of the start, first 4 pixels and then 0 to 11, so
            // that horizontal and vertical movement are both covered. Events are processed in
            // between so that each step arrives separately.
            for (const int distance : {4, PickBelow(12)}) {
                desktop_.MoveMouse(position + VoPoint{distance, -distance});
                desktop_.ProcessEvents();
            }
            desktop_.ReleaseButton(VoClick::kLeft);
            desktop_.ProcessEvents();
        }
    }

private:
    // An empty control has a size of 0; the check avoids a division by zero.
    int PickBelow(int end) { return end > 0 ? static_cast<int>(random_() % static_cast<unsigned>(end)) : 0; }
    std::uint8_t PickAny(std::initializer_list<std::uint8_t> choices) {
        return choices.begin()[random_() % choices.size()];
    }
    template <class T, std::size_t N>
    static T PickAny(const T (&choices)[N], std::mt19937& random) {
        return ::PickRandom(choices, random);
    }

    /// Collects all visible controls below `parent`, except the field for the custom sample folder.
    static void CollectVisibleControls(const VoControl& parent, std::vector<VoControl*>& controls) {
        // A skipped control takes everything below it along, so nothing inside a hidden group is
        // collected. Parents come before their children.
        for (const auto& child : parent.GetChildren())
            if (child->IsShowing() && child->GetName() != "CustomSamplePathEdit") {
                controls.push_back(child.get());
                CollectVisibleControls(*child, controls);
            }
    }

    VoHostDesktop& desktop_;
    VoControl& window_;
    std::mt19937 random_;
};

class AnyPanel : public testing::TestWithParam<VoPluginDescriptor> {
protected:
    AnyPanel() {
        folder_.AddSample("Samples/long.wav", Sound(20000));
        folder_.AddSample("Samples/Short/short.wav", Sound(10));
        MultiSampleFile drums(16), bell;
        drums.AddSample(1, 100);
        drums.AddSample(2, 100, 2);
        bell.AddSample(1, 100);
        folder_.AddFile("MultiSamples/drums.kdMultiSample", GetStreamText(*drums.Make()));
        folder_.AddFile("MultiSamples/Bells/bell.kdMultiSample", GetStreamText(*bell.Make()));
        SubSampleFile library;
        for (int group = 0; group < 10; ++group)
            library.AddRecord(group, 1, 1000);
        folder_.AddFile("SubSampleLibraries/Natural/Natural Bass.kdSubSampleLib", library.GetContent());
        library_.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    }

    struct Sound : VoSampleBuffer {
        // A sawtooth that rises from -0.5 to 0.49 every 100 frames, the same in both channels;
        // frame 150 is 0.
        explicit Sound(int frames) {
            SetFormat(2, 44100, frames, true);
            for (int i = 0; i < frames; ++i)
                (*this)[0][i] = (*this)[1][i] = static_cast<float>(i % 100) / 100 - 0.5F;
        }
    };

    std::unique_ptr<VoHostPluginWindow> MakeWindow(VoHostPlugin& plugin) {
        auto window = std::make_unique<VoHostPluginWindow>(plugin, "plugin", VoPoint{700, 600});
        window->GetOptions().autoSaveState = false;
        return window;
    }

    SoundFolder folder_;
    // `desktop_` and `entry_` are taken from the library, so it has to be declared before them.
    // The folder comes first and is thus destroyed last.
    VoHostLibrary library_{VO_LIBRARY_PATH};
    VoHostDesktop& desktop_ = library_.GetWindowSystem().GetDesktop();
    VoPluginEntryFunction entry_ = library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
};

} // namespace

TEST_P(AnyPanel, HandlesRandomInputDuringPlayback) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    // Renders a tenth of a second again and again with new random parameters, as a note or by
    // sending a sound through an effect.
    const RepeatingThread audio([&](std::mt19937& random) {
        RandomizeParameters(plugin, random);
        if (GetParam().isInstrument)
            VoRenderNote(plugin, {.maxSeconds = 0.1});
        else
            VoHostEffectPlayer(plugin, {Sound(1000), 44100}).Render(0.1);
    });
    std::mt19937 random(5);
    for (std::uint32_t round = 0; round < 20; ++round) {
        window->OpenPanel();
        window->Show();
        desktop_.ProcessEvents();
        // The round is the seed, so each round draws other numbers, and the same ones in the next
        // run.
        RandomUser user(desktop_, *window, round);
        for (int i = 0; i < 30; ++i) {
            user.PerformRandomAction();
            if (random() % 20 == 0) {
                VoXMLItem settings("settings");
                plugin.Call(kVoSaveSettings, &settings);
                RandomizeSettings(settings, random);
                try {
                    plugin.Call(kVoLoadSettings, &settings);
                } catch (const VoException&) {
                    // A real host would show the message to the user.
                }
            }
            if (random() % 10 == 0)
                desktop_.TakeScreenshot({0, 0, 10, 10});
        }
        window->ClosePanel();
    }
}

TEST_P(AnyPanel, NotifiesTheHostOfEveryChange) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    window->OpenPanel();
    window->Show();
    desktop_.ProcessEvents();
    RandomUser user(desktop_, *window, 1);
    const auto save = [&] {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return FormatXML(settings);
    };
    std::string saved = save();
    for (int i = 0; i < 1000; ++i) {
        // Discards earlier notifications, so that those checked below belong to this action.
        plugin.TakeNotifications();
        user.PerformRandomAction();
        desktop_.ProcessEvents();
        const std::string before = std::exchange(saved, save());
        // A notification without a change is accepted; a change without a notification is not.
        ASSERT_TRUE(saved == before || !plugin.TakeNotifications().empty())
            << "no notification of action " << i << ", which changed " << before << " to " << saved;
    }
}

TEST_P(AnyPanel, CanBeReopenedBesideAnotherPanel) {
    VoHostPlugin plugin(entry_), twin(entry_);
    const auto window = MakeWindow(plugin), other = MakeWindow(twin);
    // Stays open throughout, so that closing the first panel must not take away anything the
    // second one shares with it.
    other->OpenPanel();
    other->Show();
    window->Show();
    const std::size_t controls = [&] {
        window->OpenPanel();
        return window->Find("editor")->GetChildren().size();
    }();
    for (int i = 0; i < 30; ++i) {
        window->ClosePanel();
        // Alternates between one and two channels and raises the rate by 1 Hz, so the format is
        // different at each reopening.
        plugin.Call(kVoSetEffectFormat, 1 + i % 2, 44100 + i);
        window->OpenPanel();
        desktop_.ProcessEvents();
        EXPECT_EQ(window->Find("editor")->GetChildren().size(), controls);
    }
}

TEST_P(AnyPanel, ReleasesMemoryAfterChanges) {
    VoHostPlugin plugin(entry_);
    const auto window = MakeWindow(plugin);
    // Prevent the user from enlarging the window, because that needs more memory.
    window->GetOptions().hasFixedBounds = true;
    window->OpenPanel();
    window->Show();
    desktop_.ProcessEvents();
    RandomUser user(desktop_, *window, 1);
    std::mt19937 random(1);
    VoXMLItem initial("settings");
    plugin.Call(kVoSaveSettings, &initial);
    const auto change = [&](int times) {
        for (int i = 0; i < times; ++i) {
            user.ChangeEveryControl();
            // Starts from the initial settings again, so that random changes do not pile up.
            VoXMLItem settings(initial);
            RandomizeSettings(settings, random);
            try {
                plugin.Call(kVoLoadSettings, &settings);
            } catch (const VoException&) {
                // A real host would show the message to the user.
            }
        }
        // Both measurements must be made with the same settings, or larger ones would look like a
        // leak.
        plugin.Call(kVoLoadSettings, &initial);
        desktop_.ProcessEvents();
    };
    constexpr long kMaxGrowth = 10000; // in bytes; a single wave needs three times as much
    change(10);                        // shows everything once, which fills the caches
    const long before = VoGetUsedMemory();
    change(10);
    // Waits up to 500 times 10 ms, 5 seconds, and stops as soon as the limit is met.
    for (int i = 0; i < 500 && VoGetUsedMemory() > before + kMaxGrowth; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // other threads may still release files
    EXPECT_LE(VoGetUsedMemory(), before + kMaxGrowth);
}

// Each plug-in gets its own set of tests, labelled with its short name. GoogleTest requires such
// names to be unique and made of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(All, AnyPanel, testing::ValuesIn(kVoPlugins),
                         [](const auto& plugin) { return std::string(plugin.param.shortName); });
