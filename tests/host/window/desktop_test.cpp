/*
 * Drives windows through a simulated desktop: tests move the mouse, press buttons, advance time or
 * change the screens, then compare click counts, rectangles and pixels. ProcessEvents usually
 * stands between a cause and its check, so that queued events are delivered first. A modal call
 * blocks, so the steps that belong inside it are handed to DesktopActions beforehand and run in
 * order while the modal window is open. Rectangles include their right and bottom edges: {0, 0,
 * 99, 99} is 100 pixels wide.
 */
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
    /// A window that contains only a button.
    struct ButtonWindow {
        // The click handler captures `this`, so the object must stay where it was built.
        ButtonWindow(DesktopTest& test, const VoString& name, const VoRect& rectangle)
            : window(test.MakeWindow(name)) {
            auto& button = window->Add<VoButton>("button");
            window->SetClientControl(&button);
            window->GetOptions().autoDetectMinimalSize = false;
            window->SetWindowRect(rectangle);
            button.GetClickEvent(VoClick::kLeft).Connect(*window, [this] {
                ++clicks;
                if (onClick)
                    onClick();
            });
        }

        std::unique_ptr<VoWindow> window;
        int clicks = 0;
        std::function<void()> onClick;
    };

    /// Clicks at a position. `clickCount` is 1 for a single click, and 2 for the second click of a double
    /// click.
    void Click(VoPoint position, int clickCount = 1) {
        // Sends just one press and release, so a double click takes a call with 1 and then a call
        // with 2. If the click opens a modal window, this returns after that window has closed.
        desktop.MoveMouse(position);
        desktop.PressButton(VoClick::kLeft, clickCount);
        desktop.ProcessEvents();
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.ProcessEvents();
    }
};

} // namespace

TEST_F(DesktopTest, IgnoresADoubleClickInAWindowThatItsFirstClickHasOpened) {
    // Both windows have the same rectangle, so the position that hits the first button also hits
    // the second one once its window is open.
    ButtonWindow file(*this, "file", {0, 0, 99, 99}), sure(*this, "sure", {0, 0, 99, 99});
    file.onClick = [&] { sure.window->ShowModal(file.window.get()); };
    file.window->Show();
    desktop.ProcessEvents();
    const DesktopActions input(desktop, {
                                            [&] {
                                                // The second and third clicks of the series began in
                                                // the other window, so the button that is now under
                                                // the mouse must not count them.
                                                Click({50, 50}, 2);
                                            },
                                            [&] {
                                                Click({50, 50}, 3);
                                            },
                                            [&] { EXPECT_EQ(sure.clicks, 0); },
                                            [&] {
                                                // A count of 1 starts a new series, which the new
                                                // window must accept.
                                                Click({50, 50});
                                            },
                                            [&] { sure.window->Close(); },
                                        });
    // Opens the modal window from the click handler. The actions above run before this call
    // returns.
    Click({50, 50});
    EXPECT_EQ(file.clicks, 1);
    EXPECT_EQ(sure.clicks, 1);
}

TEST_F(DesktopTest, IgnoresADoubleClickOnAnotherControl) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
    // The first click on the maximize button maximizes the window, and the next clicks must not restore it.
    // At the second position, the caption of the maximized window is then under the mouse.
    for (const VoPoint windowPosition : {VoPoint{100, 200}, VoPoint{100, 0}}) {
        ButtonWindow panel(*this, "panel", VoMakeRectAt(windowPosition, {300, 200}));
        panel.window->Show();
        desktop.ProcessEvents();
        // Finds a point inside a caption button, counted from the right: 0 is the close button, 1
        // is maximize or restore. The parts are relative to the window and change when it is
        // maximized, so they are looked up again at each call.
        const auto getPart = [&](int fromRight) {
            const auto parts =
                static_cast<VoHostStyle&>(panel.window->GetStyle()).GetCaptionParts(*panel.window);
            const VoRect& part = parts[parts.size() - 1 - fromRight].rectangle;
            return panel.window->GetPosition() + VoPoint{part.left + 5, part.top + 5};
        };
        const VoPoint maximize = getPart(1);
        Click(maximize);
        // The window now fills the screen, so this point lies on the panel's button in the first
        // pass and on the caption in the second. A double click there would press the button or
        // restore the window.
        Click(maximize, 2);
        EXPECT_TRUE(panel.window->IsWindowMaximized());
        Click(maximize, 3);
        EXPECT_TRUE(panel.window->IsWindowMaximized());
        EXPECT_EQ(panel.clicks, 0);
        // A control that hasn't moved gets both clicks.
        Click({600, 10});
        Click({600, 10}, 2);
        EXPECT_FALSE(panel.window->IsWindowMaximized());
        // The window has been restored by the double click on its caption. Its button doesn't move
        // between these two clicks, so both count.
        Click(panel.window->GetPosition() + VoPoint{100, 100});
        Click(panel.window->GetPosition() + VoPoint{100, 100}, 2);
        EXPECT_EQ(panel.clicks, 2);

        const VoPoint close = getPart(0) - panel.window->GetPosition();
        panel.window->Maximize();
        desktop.ProcessEvents();
        const VoPoint restore = getPart(1);
        // Places the window so that its close button will lie exactly where the restore button is
        // now. Example: with the restore button at x = 1880 and the close button 280 from the
        // window's left edge, the window goes to x = 1600.
        panel.window->SetWindowPosition(restore - close);
        Click(restore);
        EXPECT_EQ(getPart(0), restore);
        // The first click has put the close button under the mouse. The second must not close the
        // window.
        Click(restore, 2);
        EXPECT_TRUE(panel.window->IsWindowVisible());
    }
}

TEST_F(DesktopTest, ActivatesOnlyTheTopmostModalWindow) {
    const auto window = MakeWindow("window", {300, 300});
    window->Show();
    // The three windows can be told apart by position: {20, 20} is in the lower one, {120, 120} in
    // the upper one and {250, 250} in the plain window behind them.
    ButtonWindow lower(*this, "lower", {10, 10, 59, 59}), upper(*this, "upper", {100, 100, 149, 149});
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
    // The lower button was clicked twice at {20, 20}. The click made while the upper window was
    // open must be lost, and the one after its closing must count.
    EXPECT_EQ(lower.clicks, 1);
}

TEST_F(DesktopTest, ShowsAnInactiveCaptionWhileTheUserWorksInAnotherProgram) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1));
    const auto window = MakeWindow("window", {300, 100});
    window->Show();
    const auto getCaption = [&] {
        return GetPixels(desktop.TakeScreenshot(VoMakeRectAt({0, 0}, {300, 30})));
    };
    const auto active = getCaption();
    desktop.SetApplicationActive(false);
    const auto inactive = getCaption();
    // If both captions looked the same, the comparisons below would prove nothing.
    ASSERT_NE(active, inactive);
    desktop.SetApplicationActive(true);
    VoMenu menu(nullptr);
    // Keeps the mouse below the window and outside the captured 30 rows, so that it can't change
    // the pixels compared.
    desktop.MoveMouse({150, 200});
    const DesktopActions input(
        desktop, {[&] { EXPECT_EQ(getCaption(), active); }, [&] { desktop.SetApplicationActive(false); }});
    // While the menu is open, the window must still look active, because the user hasn't left the
    // program. Once the program is inactive, the caption must follow, even though that happened
    // inside the menu.
    menu.ShowModal(window.get());
    EXPECT_EQ(getCaption(), inactive);
}

TEST_F(DesktopTest, RunsTimersWhileATimerShowsADialog) {
    struct TimerControl : VoControl {
        using VoControl::VoControl;
        void OnTimer() override {
            ++ticks;
            // Takes the callback out before calling it. The dialog it shows lets time pass, so
            // OnTimer can be entered again before the call returns, and must not open the dialog a
            // second time.
            if (const auto once = std::exchange(onFirstTick, nullptr))
                once();
        }
        int ticks = 0;
        std::function<void()> onFirstTick;
    };
    const auto window = MakeWindow("window", {100, 100}), dialog = MakeWindow("dialog", {50, 50});
    auto& dialogOpener = window->Add<TimerControl>("asking");
    auto& other = window->Add<TimerControl>("other");
    window->Show();
    dialogOpener.StartTimer(1000);
    other.StartTimer(100);
    dialogOpener.onFirstTick = [&] { dialog->ShowModal(window.get()); };
    // While the dialog is open, 60 seconds pass, which are 600 ticks of a 100 ms timer.
    const DesktopActions input(desktop, {[&] { desktop.AdvanceTime(60'000); }, [&] { dialog->Close(); }});
    desktop.AdvanceTime(1000);
    const int before = other.ticks;
    // The ticks of the outer second may come on top of the 600, so this is a lower bound.
    EXPECT_GE(before, 600);
    desktop.AdvanceTime(1000);
    // Exactly 10 ticks in one second: the time spent in the dialog must leave behind neither
    // missing nor surplus ticks.
    EXPECT_EQ(other.ticks, before + 10);
}

TEST_F(DesktopTest, FinishesEventDeliveryWhileAnotherThreadPostsEvents) {
    VoEventTarget target;
    VoNotifyEvent otherThreadEvent, ownEvent;
    // The semaphores make the threads take turns. `posted` says that an event is in the queue,
    // `handled` that the other thread may post the next one.
    std::counting_semaphore<> posted(0), handled(0);
    int otherThreadEventCount = 0, ownEventCount = 0;
    otherThreadEvent.Connect(target, [&] {
        ++otherThreadEventCount;
        // Wakes the other thread, then waits for its next event. The queue thus holds another
        // event whenever this handler returns, and a delivery that waits for an empty queue would
        // never end.
        handled.release();
        posted.acquire(); // the other thread posts the next event before this handler returns
    });
    ownEvent.Connect(target, [&] {
        // Each handler call posts the next event until the count reaches a multiple of 100, so one
        // Fire leads to 100 deliveries.
        if (++ownEventCount % 100 != 0)
            ownEvent.Fire(windows, {});
    });
    std::jthread otherThread([&](const std::stop_token& stop) {
        for (; !stop.stop_requested(); handled.acquire()) {
            otherThreadEvent.Fire(windows, {});
            posted.release();
        }
    });
    // Waits until the other thread has posted its first event, so that the first round already has
    // one to deliver.
    posted.acquire();
    for (int i = 1; i <= 3; ++i) {
        const int before = otherThreadEventCount;
        ownEvent.Fire(windows, {});
        desktop.ProcessEvents();
        EXPECT_EQ(ownEventCount, 100 * i) << "events that handlers post must be delivered, too";
        EXPECT_GT(otherThreadEventCount, before);
        // The other thread's events may keep pace with the 100 own ones, but fewer than 200 in a
        // round shows that delivery doesn't chase them endlessly.
        EXPECT_LT(otherThreadEventCount, before + 200);
    }
    // The stop request must come before the release. Otherwise the woken thread could post once
    // more and wait again for a handler that no longer runs, and the join at the end of the test
    // would hang.
    otherThread.request_stop();
    handled.release();
}

TEST_F(DesktopTest, KeepsAWindowMaximizedWhenItsSizeIsSet) {
    const auto window = MakeWindow("window", {300, 200});
    window->GetOptions().autoDetectMinimalSize = false;
    window->SetWindowRect(VoMakeRectAt({70, 80}, {300, 200}));
    window->Show();
    desktop.ProcessEvents();
    window->Maximize();
    desktop.ProcessEvents();
    // The window stays maximized, and the size is remembered for later.
    window->SetSize({400, 240});
    desktop.ProcessEvents();
    window->SetSize({1920, 250}); // like contents that can't fill the height of the screen
    desktop.ProcessEvents();
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 1919, 1079}));
    EXPECT_EQ(window->GetSize(), (VoPoint{1920, 1080}));
    desktop.UnmaximizeWindow(*window);
    desktop.ProcessEvents();
    // The restored rectangle keeps the position {70, 80}. Its width is 400 from the first call, as
    // 1920 merely repeats the maximized width, and its height is 250 from the second: 70 + 400 - 1
    // = 469 and 80 + 250 - 1 = 329.
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{70, 80, 469, 329}));

    // The system may report the new size before it reports that the window is maximized.
    desktop.OnWindowPlacedByUser(*window, {0, 0, 1919, 1079}, false);
    desktop.OnWindowPlacedByUser(*window, {0, 0, 1919, 1079}, true);
    EXPECT_EQ(desktop.GetRestoredRect(*window), (VoRect{70, 80, 469, 329}));
}

TEST_F(DesktopTest, PlacesWindowsOnSeveralScreens) {
    const VoTemporaryFolder folder;
    // Window states are kept below this folder, so the test neither reads nor changes the user's
    // own.
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    const VoRect main = {0, 0, 1919, 1079}, second = {1920, 30, 3199, 1023};
    desktop.SetWorkAreas({main, second});
    // Opens a new window with the same name, which is how it finds the state that its predecessor
    // left.
    const auto open = [&] {
        auto window = std::make_unique<VoWindow>(nullptr, "roaming", "", VoPoint{300, 200});
        window->GetOptions().autoDetectMinimalSize = false;
        window->Show();
        desktop.ProcessEvents();
        return window;
    };
    const VoRect savedRect = {2850, 600, 3149, 799};
    auto window = open();
    window->SetWindowRect(savedRect);
    desktop.ProcessEvents();
    const auto dialog = std::make_unique<VoWindow>(window.get(), "dialog", "", VoPoint{100, 100});
    // Without a saved state, the dialog's place depends on its owner, which is on the second
    // screen.
    dialog->GetOptions().autoSaveState = dialog->GetOptions().autoDetectMinimalSize = false;
    dialog->Show();
    desktop.ProcessEvents();
    EXPECT_TRUE(second.Contains({dialog->GetPosition().x, dialog->GetPosition().y}));
    dialog->SetWindowPosition({5000, -100});
    // The top moves down to the screen's first row, 30. At x = 3120, 80 of the 100 columns stay
    // visible, as the screen ends at 3199.
    EXPECT_EQ(desktop.GetWindowRect(*dialog), VoMakeRectAt({3120, 30}, {100, 100}))
        << "the user must be able to reach the caption";
    window->Close();

    window = open();
    EXPECT_EQ(desktop.GetWindowRect(*window), savedRect);
    window->Close();
    desktop.SetWorkAreas({main});
    // An empty list must not leave the window without a place: it is still expected within the
    // main screen.
    desktop.SetWorkAreas({}); // the monitor is switched off
    window = open();
    // The window moves left just far enough to fit: 1920 - 300 = 1620. The saved y of 600 already
    // fits and stays.
    EXPECT_EQ(desktop.GetWindowRect(*window), VoMakeRectAt({1620, 600}, {300, 200}))
        << "the screen of the saved position doesn't exist anymore";
    window->Close();

    window = std::make_unique<VoWindow>(nullptr, "roaming", "", VoPoint{300, 200});
    // Has to be set before Show, so this window isn't made by `open`.
    window->SetMinimalClientSize({300, 700}); // taller than the saved size
    window->Show();
    // From y = 600 the taller window would end below the screen, so it moves up to 1080 - 700 =
    // 380.
    EXPECT_EQ(desktop.GetWindowRect(*window), VoMakeRectAt({1620, 380}, {300, 700}));
}

TEST_F(DesktopTest, OpensDialogsOnTheScreenOfTheirOwner) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    desktop.SetWorkAreas({{0, 0, 1919, 1079}, {1920, 0, 3839, 1079}});
    const auto owner = MakeWindow("owner", {600, 400});
    owner->GetOptions().autoDetectMinimalSize = false;
    owner->Show();
    /// Moves the owner and opens a dialog for it. Then calls `useDialog` and closes the dialog. Returns the
    /// rectangle at which the dialog has opened.
    const auto open = [&](VoPoint ownerPosition, const std::function<void(VoWindow&)>& useDialog) {
        owner->SetWindowPosition(ownerPosition);
        desktop.ProcessEvents();
        VoWindow dialog(owner.get(), "dialog", "", {200, 100});
        dialog.GetOptions().autoDetectMinimalSize = false;
        dialog.Show();
        desktop.ProcessEvents();
        // Read before `useDialog` moves or maximizes the dialog.
        const VoRect opened = desktop.GetWindowRect(dialog);
        useDialog(dialog);
        desktop.ProcessEvents();
        dialog.Close();
        return opened;
    };
    constexpr VoPoint kLeft = {100, 100}, kRight = {2000, 100};
    // Without a saved state, the dialog is centered on its owner: 100 + (600 - 200) / 2 = 300 and
    // 100 + (400 - 100) / 2 = 250.
    EXPECT_EQ(open(kLeft,
                   [](VoWindow& dialog) {
                       dialog.SetWindowRect({10, 20, 309, 219});
                   }),
              VoMakeRectAt({300, 250}, {200, 100}));
    EXPECT_EQ(open(kLeft, [](VoWindow&) {}), (VoRect{10, 20, 309, 219}))
        << "the dialog must open at its last position";
    // The owner is now on the other screen, so the saved size of 300 x 200 is kept but the
    // position isn't: the dialog is centered at 2000 + 150 = 2150 and 100 + 100 = 200.
    EXPECT_EQ(open(kRight, [](VoWindow& dialog) { dialog.Maximize(); }),
              VoMakeRectAt({2150, 200}, {300, 200}));
    const auto restore = [&](VoWindow& dialog) {
        desktop.UnmaximizeWindow(dialog);
        EXPECT_EQ(desktop.GetWindowRect(dialog), VoMakeRectAt({250, 200}, {300, 200}));
    };
    // The dialog was closed maximized on the right screen, and opens maximized on its owner's
    // screen. When restored, it is centered on the owner there.
    EXPECT_EQ(open(kLeft, restore), (VoRect{0, 0, 1919, 1079}));
}

TEST_F(DesktopTest, KeepsEmbeddedWindowsInTheirArea) {
    const auto window = MakeWindow("panel"), other = MakeWindow("other");
    window->GetOptions().autoDetectMinimalSize = false;
    desktop.EmbedWindow(*other, {500, 0, 799, 199});
    // `EmbedWindow` must also work if the window is maximized, because its saved state may be.
    desktop.MaximizeWindow(*window);
    for (const VoRect& area : {VoRect{0, 0, 299, 199}, {0, 300, 399, 549}}) {
        desktop.EmbedWindow(*window, area);
        window->Show();
        desktop.ProcessEvents();
        // Both areas start at x = 0, so half the width is already a screen position. The second
        // area gives {200, 425}.
        const VoPoint middle = {area.GetWidth() / 2, area.top + area.GetHeight() / 2};
        // Tries the corners, the left edge, the top edge and the caption, from which a free window
        // could be resized or moved.
        for (const VoPoint dragStart : {VoPoint{0, area.top},
                                        {0, middle.y},
                                        {middle.x, area.top + 2},
                                        {middle.x, area.top + 12},
                                        {area.right, area.bottom}})
            user.Drag({dragStart, middle, {7, area.top + 9}});
        // On a free window, the double click on the caption could maximize it and Escape could
        // close it. Here neither may have an effect.
        user.DoubleClick({middle.x, area.top + 12});
        user.Press(kVoKeyEscape);
        EXPECT_TRUE(window->IsWindowVisible());
        EXPECT_EQ(desktop.GetWindowRect(*window), area);
        EXPECT_EQ(VoGetControlScreenWorkArea(window.get()), area)
            << "menus and dialogs must open in this area";
    }
}

TEST_F(DesktopTest, GivesAnEmbeddedPanelItsMinimalHeight) {
    // Starts below, at and above the minimal height of 532.
    for (const int before : {500, 532, 600}) {
        const auto window = MakeWindow("panel", {700, before});
        auto& text = window->Add<VoMultiLineEdit>("text");
        text.SetMinimalClientSize({300, 532});
        window->Show();
        // The repeated 500 asks for a height that was already refused, and the last one must
        // shrink the panel from 600 back to 532.
        for (const int height : {500, 500, 600, 500}) {
            desktop.EmbedWindow(*window, VoMakeRectAt({0, 0}, {700, height}));
            desktop.ProcessEvents();
            // The desktop and the window must agree on the size, even where it is larger than the
            // area asked for.
            EXPECT_EQ(desktop.GetWindowRect(*window), VoMakeRectAt({0, 0}, window->GetSize()));
            EXPECT_EQ(window->GetSize(), (VoPoint{700, std::max(height, 532)}));
        }
    }
}
