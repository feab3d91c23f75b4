#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/menu.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include <semaphore>
#include <thread>

namespace {

struct DesktopTest : GuiTest {
    /// A window that is one button.
    struct Question {
        Question(DesktopTest& test, const VoString& name, const VoRect& place)
            : window(test.MakeWindow(name)) {
            auto& button = window->Add<VoButton>("button");
            window->SetClientControl(&button);
            window->Options().autoDetectMinimalSize = false;
            window->SetWindowRect(place);
            button.GetClickEvent(VoClick::kLeft).Connect(*window, [this] {
                ++clicks;
                if (react)
                    react();
            });
        }

        std::unique_ptr<VoWindow> window;
        int clicks = 0;
        std::function<void()> react;
    };

    /// `count` is the place of the press among those that follow quickly.
    void Click(VoPoint place, int count = 1) {
        desktop.MoveMouse(place);
        desktop.PressButton(VoClick::kLeft, count);
        desktop.Settle();
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.Settle();
    }
};

} // namespace

TEST_F(DesktopTest, GivesADoubleClickToTheWindowThatGotItsFirstPress) {
    Question file(*this, "file", {0, 0, 99, 99}), sure(*this, "sure", {0, 0, 99, 99});
    file.react = [&] { sure.window->ShowModal(file.window.get()); };
    file.window->Show();
    desktop.Settle();
    const DesktopActions input(desktop, {
                                            [&] {
                                                Click({50, 50}, 2);
                                            },
                                            [&] {
                                                Click({50, 50}, 3);
                                            },
                                            [&] { EXPECT_EQ(sure.clicks, 0); },
                                            [&] {
                                                Click({50, 50});
                                            },
                                            [&] { sure.window->Close(); },
                                        });
    Click({50, 50});
    EXPECT_EQ(file.clicks, 1);
    EXPECT_EQ(sure.clicks, 1);
}

TEST_F(DesktopTest, CountsTheSecondPressOnlyWhereTheFirstOneDid) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
    for (const VoPoint place : {VoPoint{100, 200}, VoPoint{100, 0}}) { // then, the caption is there
        Question panel(*this, "panel", VoRectAt(place, {300, 200}));
        panel.window->Show();
        desktop.Settle();
        const auto getPart = [&](int fromRight) {
            const auto parts =
                static_cast<VoHostStyle&>(panel.window->GetStyle()).GetCaptionParts(*panel.window);
            const VoRect& part = parts[parts.size() - 1 - fromRight].rectangle;
            return panel.window->GetPosition() + VoPoint{part.left + 5, part.top + 5};
        };
        const VoPoint maximize = getPart(1);
        Click(maximize);
        Click(maximize, 2);
        EXPECT_TRUE(panel.window->IsWindowMaximized());
        Click(maximize, 3);
        EXPECT_TRUE(panel.window->IsWindowMaximized());
        EXPECT_EQ(panel.clicks, 0);
        // What stays in its place gets all of them.
        Click({600, 10});
        Click({600, 10}, 2);
        EXPECT_FALSE(panel.window->IsWindowMaximized());
        Click(panel.window->GetPosition() + VoPoint{100, 100});
        Click(panel.window->GetPosition() + VoPoint{100, 100}, 2);
        EXPECT_EQ(panel.clicks, 2);

        const VoPoint close = getPart(0) - panel.window->GetPosition();
        panel.window->Maximize();
        desktop.Settle();
        const VoPoint restore = getPart(1);
        panel.window->SetWindowPosition(restore - close);
        Click(restore);
        EXPECT_EQ(getPart(0), restore);
        Click(restore, 2);
        EXPECT_TRUE(panel.window->IsWindowVisible());
    }
}

TEST_F(DesktopTest, LetsOnlyTheUppermostModalWindowHaveTheKeys) {
    const auto window = MakeWindow("window", {300, 300});
    window->Show();
    Question lower(*this, "lower", {10, 10, 59, 59}), upper(*this, "upper", {100, 100, 149, 149});
    const auto isUpperActive = [&] { EXPECT_EQ(desktop.GetActiveWindow(), upper.window.get()); };
    const DesktopActions input(desktop, {
                                            [&] { upper.window->ShowModal(nullptr); },
                                            [&] {
                                                Click({20, 20});
                                            },
                                            isUpperActive,
                                            [&] {
                                                Click({250, 250});
                                            },
                                            isUpperActive,
                                            [&] {
                                                Click({120, 120});
                                            },
                                            [&] { upper.window->Close(); },
                                            [&] {
                                                Click({20, 20});
                                            },
                                        });
    lower.window->ShowModal(window.get());
    EXPECT_EQ(upper.clicks, 1);
    EXPECT_EQ(lower.clicks, 1);
}

TEST_F(DesktopTest, ShowsNoActiveCaptionWhileThePersonUsesAnotherProgram) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
    const auto window = MakeWindow("window", {300, 100});
    window->Show();
    const auto getCaption = [&] { return GetPixels(desktop.TakePicture(VoRectAt({0, 0}, {300, 30}))); };
    const auto active = getCaption();
    desktop.SetInFront(false);
    const auto inactive = getCaption();
    ASSERT_NE(active, inactive);
    desktop.SetInFront(true);
    VoMenu menu(nullptr);
    desktop.MoveMouse({150, 200});
    const DesktopActions input(
        desktop, {[&] { EXPECT_EQ(getCaption(), active); }, [&] { desktop.SetInFront(false); }});
    menu.ShowModal(window.get());
    EXPECT_EQ(getCaption(), inactive);
}

TEST_F(DesktopTest, KeepsTheClockGoingWhileATimerHasADialogOpen) {
    struct Ticking : VoControl {
        using VoControl::VoControl;
        void OnTimer() override {
            ++ticks;
            if (const auto once = std::exchange(react, nullptr))
                once();
        }
        int ticks = 0;
        std::function<void()> react;
    };
    const auto window = MakeWindow("window", {100, 100}), dialog = MakeWindow("dialog", {50, 50});
    auto& asking = window->Add<Ticking>("asking");
    auto& other = window->Add<Ticking>("other");
    window->Show();
    asking.StartTimer(1000);
    other.StartTimer(100);
    asking.react = [&] { dialog->ShowModal(window.get()); };
    const DesktopActions input(desktop, {[&] { desktop.PassTime(60'000); }, [&] { dialog->Close(); }});
    desktop.PassTime(1000);
    const int before = other.ticks;
    EXPECT_GE(before, 600);
    desktop.PassTime(1000);
    EXPECT_EQ(other.ticks, before + 10);
}

TEST_F(DesktopTest, ComesToAnEndWhileOthersPostWithoutAPause) {
    VoEventTarget target;
    VoNotifyEvent news, step;
    std::counting_semaphore<> posted(0), taken(0);
    int heard = 0, steps = 0;
    news.Connect(target, [&] {
        ++heard;
        taken.release();
        posted.acquire(); // the next one comes before this one is over
    });
    step.Connect(target, [&] {
        if (++steps % 100 != 0)
            step.Fire(windows, {});
    });
    std::jthread others([&](const std::stop_token& stop) {
        for (; !stop.stop_requested(); taken.acquire()) {
            news.Fire(windows, {});
            posted.release();
        }
    });
    posted.acquire();
    for (int i = 1; i <= 3; ++i) {
        const int before = heard;
        step.Fire(windows, {});
        desktop.Settle();
        EXPECT_EQ(steps, 100 * i) << "with all that comes of the window's own events";
        EXPECT_GT(heard, before);
        EXPECT_LT(heard, before + 200);
    }
    others.request_stop();
    taken.release();
}

TEST_F(DesktopTest, KeepsWhatIsMaximizedAndWhereItGoesBackTo) {
    const auto window = MakeWindow("window", {300, 200});
    window->Options().autoDetectMinimalSize = false;
    window->SetWindowRect(VoRectAt({70, 80}, {300, 200}));
    window->Show();
    desktop.Settle();
    window->Maximize();
    desktop.Settle();
    window->SetSize({400, 240});
    desktop.Settle();
    window->SetSize({1920, 250}); // as a content that can't use all of the height does
    desktop.Settle();
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 1919, 1079}));
    EXPECT_EQ(window->GetSize(), (VoPoint{1920, 1080}));
    desktop.UnmaximizeWindow(*window);
    desktop.Settle();
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{70, 80, 469, 329}));

    // The system tells of a size before it says what that means.
    desktop.PlaceByHand(*window, {0, 0, 1919, 1079}, false);
    desktop.PlaceByHand(*window, {0, 0, 1919, 1079}, true);
    EXPECT_EQ(desktop.GetNormalRect(*window), (VoRect{70, 80, 469, 329}));
}

TEST_F(DesktopTest, KnowsSeveralScreens) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    const VoRect main = {0, 0, 1919, 1079}, second = {1920, 30, 3199, 1023};
    desktop.SetWorkAreas({main, second});
    const auto open = [&] {
        auto window = std::make_unique<VoWindow>(nullptr, "roaming", "", VoPoint{300, 200});
        window->Options().autoDetectMinimalSize = false;
        window->Show();
        desktop.Settle();
        return window;
    };
    const VoRect place = {2850, 600, 3149, 799};
    auto window = open();
    window->SetWindowRect(place);
    desktop.Settle();
    const auto dialog = std::make_unique<VoWindow>(window.get(), "dialog", "", VoPoint{100, 100});
    dialog->Options().autoSaveState = dialog->Options().autoDetectMinimalSize = false;
    dialog->Show();
    desktop.Settle();
    EXPECT_TRUE(second.Contains({dialog->GetPosition().x, dialog->GetPosition().y}));
    dialog->SetWindowPosition({5000, -100});
    EXPECT_EQ(desktop.GetWindowRect(*dialog), VoRectAt({3120, 30}, {100, 100})) << "a hand can fetch it";
    window->Close();

    window = open();
    EXPECT_EQ(desktop.GetWindowRect(*window), place);
    window->Close();
    desktop.SetWorkAreas({main});
    window = open();
    EXPECT_EQ(desktop.GetWindowRect(*window), VoRectAt({1620, 600}, {300, 200})) << "that screen is gone";
    window->Close();

    window = std::make_unique<VoWindow>(nullptr, "roaming", "", VoPoint{300, 200});
    window->SetMinimalClientSize({300, 700}); // which it hadn't before
    window->Show();
    EXPECT_EQ(desktop.GetWindowRect(*window), VoRectAt({1620, 380}, {300, 700}));
}

TEST_F(DesktopTest, OpensDialogsWhereTheirOwnersAre) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    desktop.SetWorkAreas({{0, 0, 1919, 1079}, {1920, 0, 3839, 1079}});
    const auto owner = MakeWindow("owner", {600, 400});
    owner->Options().autoDetectMinimalSize = false;
    owner->Show();
    /// Shows the dialog anew over an owner at that place, and leaves it as `use` has it.
    const auto open = [&](VoPoint place, const std::function<void(VoWindow&)>& use) {
        owner->SetWindowPosition(place);
        desktop.Settle();
        VoWindow dialog(owner.get(), "dialog", "", {200, 100});
        dialog.Options().autoDetectMinimalSize = false;
        dialog.Show();
        desktop.Settle();
        const VoRect opened = desktop.GetWindowRect(dialog);
        use(dialog);
        desktop.Settle();
        dialog.Close();
        return opened;
    };
    constexpr VoPoint kLeft = {100, 100}, kRight = {2000, 100};
    EXPECT_EQ(open(kLeft,
                   [](VoWindow& dialog) {
                       dialog.SetWindowRect({10, 20, 309, 219});
                   }),
              VoRectAt({300, 250}, {200, 100}));
    EXPECT_EQ(open(kLeft, [](VoWindow&) {}), (VoRect{10, 20, 309, 219})) << "where it was";
    EXPECT_EQ(open(kRight, [](VoWindow& dialog) { dialog.Maximize(); }), VoRectAt({2150, 200}, {300, 200}));
    const auto restore = [&](VoWindow& dialog) {
        desktop.UnmaximizeWindow(dialog);
        EXPECT_EQ(desktop.GetWindowRect(dialog), VoRectAt({250, 200}, {300, 200}));
    };
    EXPECT_EQ(open(kLeft, restore), (VoRect{0, 0, 1919, 1079}));
}

TEST_F(DesktopTest, KeepsWindowsInThoseOfTheirHost) {
    const auto window = MakeWindow("panel"), other = MakeWindow("other");
    window->Options().autoDetectMinimalSize = false;
    desktop.Embed(*other, {500, 0, 799, 199});
    desktop.MaximizeWindow(*window); // as it was left when it had a window of the system's
    for (const VoRect& place : {VoRect{0, 0, 299, 199}, {0, 300, 399, 549}}) {
        desktop.Embed(*window, place);
        window->Show();
        desktop.Settle();
        const VoPoint middle = {place.GetWidth() / 2, place.top + place.GetHeight() / 2};
        for (const VoPoint grip : {VoPoint{0, place.top},
                                   {0, middle.y},
                                   {middle.x, place.top + 2},
                                   {middle.x, place.top + 12},
                                   {place.right, place.bottom}})
            hands.Drag({grip, middle, {7, place.top + 9}});
        hands.DoubleClick({middle.x, place.top + 12});
        hands.Press(kVoKeyEscape);
        EXPECT_TRUE(window->IsWindowVisible());
        EXPECT_EQ(desktop.GetWindowRect(*window), place);
        EXPECT_EQ(VoGetControlScreenWorkArea(window.get()), place) << "where its menus and dialogs open";
    }
}

TEST_F(DesktopTest, TellsHowFarAnEmbeddedPanelGrows) {
    for (const int before : {500, 532, 600}) {
        const auto window = MakeWindow("panel", {700, before});
        auto& text = window->Add<VoMultiLineEdit>("text");
        text.SetMinimalClientSize({300, 532});
        window->Show();
        for (const int height : {500, 500, 600, 500}) {
            desktop.Embed(*window, VoRectAt({0, 0}, {700, height}));
            desktop.Settle();
            EXPECT_EQ(desktop.GetWindowRect(*window), VoRectAt({0, 0}, window->GetSize()));
            EXPECT_EQ(window->GetSize(), (VoPoint{700, std::max(height, 532)}));
        }
    }
}
