/*
 * Starts the program in a private virtual desktop, drives it with simulated mouse and keyboard
 * input, and checks what it shows and saves. Each test writes window.xml first and then hands a
 * bash fragment to RunUserScript, which puts common helpers before it and a wait for the program's
 * end after it. Most checks are shell conditions: under `set -e` a failed one ends the script with
 * a nonzero status, which the test compares with 0. Some tests also parse the files that the
 * program saved. A fragment must therefore make the program end, or exit by itself.
 */
#include "support/environment.h"
#include "support/random_window.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The names are pasted unquoted into a shell loop, so "xclip setxkbmap" is split at the space and
// looked up as two programs. The loop exits with 1 at the first name that `command -v` doesn't
// find, so the result is true only if none is missing. The text is run as shell code and must
// consist of plain program names.
bool AreInstalled(const std::string& programs) {
    return std::system(("for i in " + programs + "; do command -v $i || exit 1; done >/dev/null").c_str()) ==
           0;
}

/// The program `vohost` on a separate X server with a window manager. `xdotool` uses its windows like a user.
class Screen : public testing::Test {
protected:
    // Skipping here keeps GoogleTest from running the test body. Tests that need further tools
    // call AreInstalled again at their own start.
    void SetUp() override {
        if (!AreInstalled("Xvfb openbox xdotool"))
            GTEST_SKIP() << "needs Xvfb, openbox and xdotool";
    }

    /// Opens "window.xml" and runs the bash commands in `script`. Returns their exit status, or that of the
    /// program.
    int RunUserScript(const std::string& script) {
        // The test's commands run in the same shell as the part before them, so they can use
        // $window, $program, "$1" (the path of the program) and the helpers. That part waits for a
        // window named exactly "Form", so window.xml needs this caption. `wait_for` evaluates its
        // condition in the current shell, which lets a condition set variables such as window, X
        // or WIDTH for later lines. Xvfb chooses a free display number itself and writes it to the
        // file "display". The last command, `wait $program`, makes the program's exit status that
        // of the script, so a crash fails the test.
        WriteWholeFile(folder_ / "user_script", R"bash(
            set -e
            end() { kill $(jobs -p) 2>/dev/null || true; }
            trap end EXIT
            # "wait_for DESCRIPTION CONDITION": waits for the condition, up to two minutes on a busy computer
            wait_for() {
                local last=$((SECONDS + 120))
                until eval "$2"; do
                    [ $SECONDS -lt $last ] || { echo "Waited in vain for $1." >&2; exit 1; }
                    sleep 0.02
                done
            }
            Xvfb -displayfd 3 -screen 0 2200x1000x24 -nolisten tcp -noreset 3>display 2>/dev/null &
            wait_for 'the X server' '[ -s display ]'
            export DISPLAY=:$(cat display)
            openbox --startup "touch $PWD/managed" 2>/dev/null &
            wait_for 'the window manager' '[ -e managed ]'
            export ASAN_OPTIONS=detect_leaks=0 # the graphics libraries leak memory
            "$1" window window.xml &
            program=$!
            list() { xdotool search --onlyvisible --class vohost; }
            are_shown() { [ "$(list | wc -l)" = $1 ]; }
            await() { wait_for "$1 windows" "are_shown $1"; }
            # "escape 1": presses Escape until one window is left
            escape() { wait_for "$1 windows" "are_shown $1 || { xdotool key Escape; sleep 0.1; false; }"; }
            # "measure ID": sets X, Y, WIDTH and HEIGHT
            measure() { eval "$(xdotool getwindowgeometry --shell $1)"; }
            # "double_click": clicks slowly, because the window manager loses quicker clicks on a busy computer
            double_click() { xdotool click --repeat 2 --delay 200 1; }
            # "drag X Y X Y": the program receives the press late, after the window has come to the front
            drag() {
                kill -STOP $program
                xdotool mousemove $1 $2 mousedown 1
                sleep 0.3
                kill -CONT $program
                sleep 0.3
                xdotool mousemove $3 $4
                sleep 0.3 # the window manager may now continue the drag
                xdotool mousemove $3 $4 mouseup 1
            }
            # "other": prints the ID of the second window, which may be lower than that of the first one
            other() { list | grep -vx $window; }
            wait_for 'the window' 'window=$(xdotool search --onlyvisible --name "^Form\$")'
            )bash" + script + R"bash(
            wait_for 'the end of the program' '! kill -0 $program 2>/dev/null'
            wait $program)bash");
        // The program is expected beside the library. The path must be absolute, because the
        // script runs in another directory.
        const std::filesystem::path program = std::filesystem::path(VO_LIBRARY_PATH).parent_path() / "vohost";
        // Changing to the temporary folder lets the script use short relative names such as
        // window.xml, display and managed without meeting files of another test. `timeout` ends a
        // script that hangs after 20 minutes, far above the two minutes of a single `wait_for`,
        // and reports that with a nonzero status. The single quotes protect spaces in the paths,
        // but not a single quote.
        const std::string command = "cd '" + folder_.GetPath().string() +
                                    "' && timeout 1200 bash user_script '" + program.string() + "'";
        const int status = std::system(command.c_str());
        // std::system returns an encoded wait status, not the exit status itself. If the shell was
        // ended by a signal or couldn't be started, the result is -1, so it can't be mistaken for
        // success.
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    // Must stay above config_, whose initializer uses the path. Members are destroyed in reverse
    // order, so the folder also outlives the variable that points into it.
    VoTemporaryFolder folder_;
    // The program inherits this variable through std::system and keeps its window states below the
    // temporary folder. This is why tests read "config/vohost/form.winstate", and why settings of
    // the real user neither influence a test nor are changed by it.
    VoEnvironmentVariable config_{"XDG_CONFIG_HOME", folder_ / "config"};
};

} // namespace

TEST_F(Screen, ShowsMenusDialogsAndHelpOutsideASmallPanel) {
    // The script finds the controls by position, so their order matters. With rows 26 pixels apart
    // from 34, the edit field begins at 34, the check box at 60, the tracker at 86 and the
    // switcher at 112. Adding 11 gives a point well inside each row: 45, 71, 97 and 123. Inserting
    // a control would shift the later ones and make the clicks miss.
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form" closeonescape="0"><vertical>
                                                <edit id="name"/><checkbox id="on" text="On"/>
                                                <tracker help="Length"><value type="int"/></tracker>
                                                <switcher><value type="stdfont"/></switcher>
                                              </vertical></window>)");
    // The first control is at 8, 34. Each further control is 26 pixels below the previous one.
    const int status = RunUserScript(R"bash(
        measure $window
        left=$X top=$Y right=$((X + WIDTH)) bottom=$((Y + HEIGHT))
        xdotool mousemove $((left + 40)) $((top + 45)) click 1 type 'Hello World'

        # The first of two quick clicks opens the dialog for a value. The dialog must ignore the second click,
        # which is on its "Cancel" button.
        xdotool mousemove $((right - 18)) $((top + 104)) click --repeat 2 --delay 30 1
        await 2
        measure $(other)
        [ $WIDTH -gt $((right - left)) ]
        # The dialog closes while a button is held, so no window receives the release.
        xdotool mousemove $((X + 5)) $((Y + HEIGHT - 5)) mousedown 1 key KP_Enter
        await 1
        xdotool mouseup 1
        sleep 1
        xdotool mousemove $((left + 15)) $((top + 70)) mousemove_relative 1 1 click 1

        xdotool mousemove $((left + 20)) $((top + 123)) click 1
        await 2
        measure $(other)
        [ "$X $Y" = "$((left + 20)) $((top + 123))" ] # at the mouse
        [ $((Y + HEIGHT)) -gt $bottom ]
        xdotool mousemove 5 5 click 1 # outside all windows
        await 1

        xdotool mousemove $((left + 40)) $((top + 97)) key F1
        await 2
        measure $(other)
        [ $Y -gt $((top + 107)) ]
        escape 1

        # Menus must open at the right position after the window was dragged into the corner of the screen.
        drag $((left + 40)) $((top + 14)) 40 14
        wait_for 'the window in the corner' 'measure $window; [ "$X $Y" = "0 0" ]'
        xdotool mousemove 20 123 click 1
        await 2
        measure $(other)
        [ "$X $Y" = "20 123" ]
        escape 1
        xdotool mousemove $((right - left - 18)) 14 click 1)bash");
    // An assertion that stops the test, because the state file may not exist if the script failed.
    // The script's last click is on the caption, 18 pixels from the right edge of the window that
    // now lies at 0, 0. It must close the window and end the program, or the script would wait in
    // vain.
    ASSERT_EQ(status, 0);
    const std::string state = ReadWholeFile(folder_ / "config/vohost/form.winstate");
    EXPECT_NE(state.find("text=\"Hello World\""), std::string::npos) << state;
    // The check box was clicked once, right after a dialog had closed while a mouse button was
    // held. The value stays 0 if that click is lost because the program still waits for the
    // release.
    EXPECT_NE(state.find("check=\"1\""), std::string::npos) << state;
}

// Nothing is checked about the effect of the input. The test passes if the program survives it and
// ends with status 0, whether a random action closed it or the final signal did.
TEST_F(Screen, SurvivesRandomInput) {
    constexpr std::size_t kColumns = 4;
    std::string window = "<window id='random' caption='Form'><horizontal>";
    for (std::size_t column = 0; column < kColumns; ++column) {
        window += "<panel><vertical>";
        // Deals the descriptions out in turn: with four columns, column 1 gets those with the
        // indices 1, 5, 9 and so on. Each description is used once, and the columns differ in
        // length by at most one control.
        for (std::size_t i = column; i < std::size(kControlDescriptions); i += kColumns)
            window += kControlDescriptions[i];
        window += "</vertical></panel>";
    }
    window += "</horizontal></window>";
    // The markup above is written with single quotes to avoid escapes. The replacement covers the
    // whole text, so an apostrophe inside a control description would become a double quote too.
    std::ranges::replace(window, '\'', '"');
    WriteWholeFile(folder_ / "window.xml", window);

    constexpr const char* kKeys[] = {"Return", "space", "Tab", "Escape", "Left", "Right",
                                     "Up",     "Down",  "F1",  "a",      "1",    "ctrl+a"};
    // Repeated entries make an action more likely: a pick is "mouseup 1" in two of nine cases but
    // "mousedown 1" in one, so a held button tends to be released soon while some drags still
    // happen. Buttons 4 and 5 are the vertical wheel.
    constexpr const char* kActions[] = {"click 1",   "click 1",     "click --repeat 2 1",
                                        "click 3",   "mousedown 1", "mouseup 1",
                                        "mouseup 1", "click 4",     "click 5"};
    RandomChoices choices(1, 600);
    std::ostringstream actions;
    while (!choices.IsExhausted()) {
        // The limits are the width and height of the virtual screen and must follow the Xvfb
        // command if that changes. Positions outside the window are intended too, for instance to
        // click beside an open menu.
        actions << "mousemove " << choices.PickBelow(2200) << " " << choices.PickBelow(1000) << "\n";
        if (choices.PickBelow(3) == 0)
            actions << "key " << choices.PickFrom(kKeys) << "\n";
        else
            actions << choices.PickFrom(kActions) << "\n";
    }
    WriteWholeFile(folder_ / "actions", actions.str());
    // A single xdotool process reads the file as a list of commands, so the input arrives much
    // faster than with one process per action. `|| true` is needed because `set -e` would
    // otherwise end the script if the program is already gone. A crash is still noticed, since the
    // final `wait` returns the program's own status.
    EXPECT_EQ(RunUserScript("xdotool actions\n kill $program 2>/dev/null || true # it may have been closed"),
              0);
}

// `shape` prints position and size together, so the comparison with `before` also fails if the
// window returns to another place. While the window is maximized it starts at 0, 0, so the script
// can use coordinates in the window, such as 100 71, directly as positions on the screen. The
// stopped program gets both slow clicks at once and can tell them apart only by the times that the
// events carry.
TEST_F(Screen, RestoresTheSizeOfAMaximizedWindow) {
    WriteWholeFile(folder_ / "window.xml",
                   R"(<window id="form" caption="Form"><vertical><edit/>
                                             <switcher><value type="stdfont"/></switcher></vertical></window>)");
    const int status = RunUserScript(R"bash(
        shape() { xdotool getwindowgeometry $window; }
        before=$(shape)
        measure $window
        xdotool mousemove $((X + 20)) $((Y + 71)) click 1
        await 2
        xdotool mousemove 5 5 click 1 # outside all windows
        await 1
        # Two slow clicks are no double click, even if the program receives them at the same time.
        xdotool mousemove $((X + 60)) $((Y + 14))
        kill -STOP $program; xdotool click 1; sleep 0.6; xdotool click 1; kill -CONT $program
        sleep 0.6
        [ "$(shape)" = "$before" ]
        double_click
        wait_for 'a window as wide as the screen' 'measure $window; [ $WIDTH = 2200 ]'
        xdotool mousemove 100 71 click 1
        await 2
        measure $(other)
        [ "$X $Y" = "100 71" ] # the menu must open at the mouse
        escape 1
        sleep 0.6 # otherwise the next click would count as the third one
        xdotool mousemove 60 14
        double_click
        wait_for 'the window as it was' '[ "$(shape)" = "$before" ]'
        kill $program)bash");
    EXPECT_EQ(status, 0);
}

// After each layout change the same physical keys must give what that layout assigns to them: key
// 38 types α in Greek and, with AltGr, ą in Polish. In French, A is on key 24, hence `a=$q`.
// `copied` leaves the whole text selected, so the next input replaces it. In the last step the
// keypad key first acts as Home, c goes before "a1", and with Num Lock the same key types 7, which
// gives "c7a1". `copied` puts "waiting" on the clipboard first to recognize when the new text has
// arrived.
TEST_F(Screen, CopiesAndPastesTextWithEveryKeyboardLayout) {
    if (!AreInstalled("xclip setxkbmap"))
        GTEST_SKIP() << "needs xclip and setxkbmap";
    // The script ends with `escape 0` in place of a signal, so here Escape must close the window
    // and thereby the program.
    WriteWholeFile(
        folder_ / "window.xml",
        R"(<window id="form" caption="Form" closeonescape="1"><edit id="name" minsizex="200"/></window>)");
    // Presses keys by their key codes, which don't depend on the keyboard layout.
    const int status = RunUserScript(R"bash(
        xdotool mousemove --window $window 40 45 click 1
        control=37 shift=50 altgr=108 a=38 c=54 q=24 v=55 one=10 keypad7=79 numlock=77
        press() { xdotool keydown $1 key $2 keyup $1; }
        # Prints the text of the edit field, which is read through the clipboard.
        copied() {
            # Without the redirection, a failed test would wait for xclip.
            printf waiting | xclip -selection clipboard >/dev/null
            press $control $a; press $control $c
            wait_for 'the copied text' '[ "$(xclip -o -selection clipboard)" != waiting ]'
            xclip -o -selection clipboard
        }
        expect() { text=$(copied); [ "$text" = "$1" ] || { echo "\"$text\" in place of \"$1\""; exit 1; }; }

        printf 'two\r\nlines' | xclip -selection clipboard
        setxkbmap ru; press $control $v;                                              expect 'two lines'
        setxkbmap gr; xdotool key $a $q; press $control $v; press $control $one;      expect 'α;two lines'
        setxkbmap de; press $control $a; press $altgr $q;                             expect '@'
        setxkbmap pl; press $control $a; press $altgr $a;                             expect 'ą'
        setxkbmap fr; a=$q; press $control $a; xdotool key $a; press $shift $one;     expect 'a1'
        xdotool key $keypad7 $c $numlock $keypad7 $numlock;                           expect 'c7a1'

        head -c 700000 /dev/zero | tr '\0' x >long
        xclip -selection clipboard long
        press $control $v
        [ "$(copied | md5sum)" = "$(md5sum <long)" ]
        escape 0
        )bash");
    EXPECT_EQ(status, 0);
}

TEST_F(Screen, HandlesWindowsThatOtherProgramsMove) {
    // The rows begin at 34, 60 and 86, so the script's 45 lies on the first check box and its 97
    // on the tracker.
    WriteWholeFile(folder_ / "window.xml",
                   R"(<window id="form" caption="Form"><vertical><checkbox id="first"/>
                                                <checkbox id="second"/>
                                                <tracker id="third"><value type="int"/></tracker></vertical></window>)");
    const int status = RunUserScript(R"bash(
        # The compositor must continue, and other programs must not offer to drop files here.
        [ -z "$(xprop -id $window _NET_WM_BYPASS_COMPOSITOR XdndAware | grep =)" ]

        measure $window
        left=$X top=$Y width=$WIDTH
        # The second window must not cover the caption of the first one. It must have the same size, although
        # the desktop now requests larger text.
        ! command -v xprop >/dev/null || xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 192'
        "$1" window window.xml &
        second=$!
        await 2
        measure $(other)
        [ "$((X - left)) $((Y - top)) $WIDTH" = "30 30 $width" ]
        # A larger panel must not cover the captions of both windows.
        "$1" panel Limiter &
        larger=$!
        await 3
        measure $(xdotool search --onlyvisible --name VoLimiter)
        [ $((X - left)) = 60 ]
        kill $larger
        await 2

        # A press that brings a window to the front must also start a drag, even at the edge of the window.
        drag $((left + 16)) $((top + 97)) $((left + width + 50)) $((top + 97))
        xdotool windowactivate --sync $(other)
        drag $left $((top + 97)) $((left - 50)) $((top + 97))
        wait_for 'a wider window' 'measure $window; [ $((WIDTH - width)) = 50 ]'
        kill $second
        await 1

        # A busy program handles a quick drag of the caption only after the button was released. The window
        # must not stick to the mouse then.
        measure $window
        kill -STOP $program
        xdotool mousemove $((X + 40)) $((Y + 14)) mousedown 1 mousemove_relative 30 5 mouseup 1
        kill -CONT $program
        sleep 0.5
        before=$(xdotool getwindowgeometry $window)
        xdotool mousemove_relative 60 60
        sleep 0.5
        [ "$(xdotool getwindowgeometry $window)" = "$before" ]

        xdotool mousemove $((left + 16)) $((top + 45))
        sleep 0.1
        xdotool windowmove --sync $window $left $((top - 26)) click 1
        kill $program)bash");
    ASSERT_EQ(status, 0);
    const VoXMLItem state = ParseXML(ReadWholeFile(folder_ / "config/vohost/form.winstate"));
    EXPECT_EQ(state.FindSubItem("first")->GetInteger("check", 0), 0);
    // The mouse rests at `top + 45`, over the first check box. The window then moves up by 26,
    // exactly one row, which puts the second check box there. The click follows without any mouse
    // movement, so the program can't rely on the control that it last saw under the mouse.
    EXPECT_EQ(state.FindSubItem("second")->GetInteger("check", 0), 1)
        << "the click must reach the control that has moved under the mouse";
    // The drag began on the tracker of a window in the background and ended 50 pixels beyond its
    // right edge. The value reaches 100 only if the first press isn't used up by raising the
    // window.
    EXPECT_EQ(state.FindSubItem("third")->GetInteger("value", 0), 100)
        << "the drag must continue outside the window";
}

// The list of endings is expanded once, before the loop. In the second round `eval` runs "kill -9
// SERVER ; : PANEL", where `:` ignores the panel's process ID, so the panel notices only that its
// server has gone. This round must come last, because no window can open afterwards. Removing
// delay.xml keeps the second round from passing with the file of the first. `exit 0` skips the
// usual wait for the program, which has lost its server as well.
TEST_F(Screen, SavesSettingsWhenTheTerminalOrTheServerEnds) {
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><edit/></window>)");
    const int status = RunUserScript(R"bash(
        # As long as there is nothing to save, a signal just ends the program.
        sleep 300 | "$1" panel Delay --set feedback=0.2 --sound - 2>told &
        panel=$!
        wait_for 'the settings' '[ -s told ]'
        kill $panel
        wait_for 'the end of a panel that waits for its sound' '! kill -0 $panel 2>/dev/null'

        for end in "kill -HUP" "kill -9 $(pgrep -P $$ Xvfb) ; :"; do
            "$1" panel Delay --set feedback=0.2 --save delay.xml &
            panel=$!
            await 2
            eval "$end $panel"
            wait_for 'the end of the panel' '! kill -0 $panel 2>/dev/null'
            grep -q 'parameterfeedback="0.2' delay.xml
            rm delay.xml
        done
        exit 0)bash");
    EXPECT_EQ(status, 0);
}

// The new mode has the same width as the screen and 600 in place of 1000 lines, so only the height
// is limited. The panel must shrink from 800x1000 to 800x600 and later return to its former
// height, which it therefore has to remember, also across a maximized state. The backslashes in
// `wait_for_size` delay the expansion of WIDTH and HEIGHT until each check; without them the
// condition would compare the values from before the wait.
TEST_F(Screen, AdaptsTallPanelsToTheHeightOfTheScreen) {
    if (!AreInstalled("xrandr xprop"))
        GTEST_SKIP() << "needs xrandr and xprop";
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form">
                                                <vertical><tracker><value type="int"/></tracker></vertical></window>)");
    const int status = RunUserScript(R"bash(
        xrandr --newmode small 0 2200 0 0 0 600 0 0 0
        xrandr --addmode screen small
        "$1" panel Synthesizer4NN --size 800x1000 &
        await 2
        panel=$(other)
        wait_for_size() { wait_for "the size $1" "measure $panel; [ \${WIDTH}x\$HEIGHT = $1 ]"; }
        wait_for_size 800x1000
        for i in 1 2; do
            xrandr --output screen --mode small
            wait_for_size 800x600 # otherwise the lower part couldn't be reached
            xrandr --output screen --mode 2200x1000
            wait_for_size 800x1000
        done
        # A dialog must not stay below the lower edge of a smaller screen, because it blocks the other windows.
        measure $window
        xdotool windowactivate --sync $window mousemove $((X + WIDTH - 18)) $((Y + 45)) click 1
        await 3
        dialog=$(list | grep -vx -e $window -e $panel)
        xdotool windowmove --sync $dialog 100 850
        xrandr --output screen --mode small
        wait_for 'the dialog on the screen' 'measure $dialog; [ $((Y + HEIGHT)) -le 600 ]'
        xrandr --output screen --mode 2200x1000
        escape 2
        wait_for_size 800x1000
        # Some window managers ignore a new size while the user drags a window.
        xdotool mousemove 5 5 mousedown 1
        xrandr --output screen --mode small
        wait_for 'a smaller minimal height' 'xprop -id $panel WM_NORMAL_HINTS | grep -q "minimum.* by 600"'
        sleep 0.5
        measure $panel
        [ $HEIGHT = 1000 ]
        xdotool mouseup 1
        wait_for_size 800x600
        xrandr --output screen --mode 2200x1000
        wait_for_size 800x1000
        xdotool mousemove --window $panel 100 10
        double_click
        wait_for_size 2200x1000
        # With a minimal height, some window managers couldn't fit the maximized window to a smaller screen.
        wait_for 'no minimal height' 'xprop -id $panel WM_NORMAL_HINTS | grep -q "minimum.* by 1\$"'
        xrandr --output screen --mode small
        wait_for_size 2200x600
        xrandr --output screen --mode 2200x1000
        wait_for_size 2200x1000
        sleep 0.6
        double_click
        wait_for_size 800x1000
        kill $! $program)bash");
    EXPECT_EQ(status, 0);
}

// `--off --fb 2200x1000` leaves a screen of full size without any monitor. A panel and its help
// must open in this state and survive the change in both directions. `wait $panel` returns the
// panel's exit status, so a crash ends the script there, and only then is delay.xml complete
// enough to check.
TEST_F(Screen, WorksWhileTheMonitorIsSwitchedOff) {
    if (!AreInstalled("xrandr"))
        GTEST_SKIP() << "needs xrandr";
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><edit/></window>)");
    const int status = RunUserScript(R"bash(
        xrandr --output screen --off --fb 2200x1000
        "$1" panel Delay --set feedback=0.2 --save delay.xml &
        panel=$!
        await 2
        xdotool mousemove --window $(other) 100 50 key F1
        await 3
        xrandr --output screen --mode 2200x1000
        escape 2
        xrandr --output screen --off --fb 2200x1000
        kill $panel
        wait $panel
        [ -s delay.xml ]
        kill $program)bash");
    EXPECT_EQ(status, 0);
}

// The border between the two monitors runs through the window, 100 pixels from its left edge. If X
// is 300, the border is at 400 and the click at 390. A menu that opens at the mouse would reach
// into the right monitor, so it must move left until it ends at 400 or before. The condition
// repeats the click until this holds, closing the menu each time and pausing so that two clicks
// don't count as a double click.
TEST_F(Screen, OpensMenusOnTheSameMonitorAfterMonitorsHaveChanged) {
    if (!AreInstalled("xrandr"))
        GTEST_SKIP() << "needs xrandr";
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><vertical>
                                                <switcher minsizex="200"><value type="stdfont"/></switcher>
                                              </vertical></window>)");
    const int status = RunUserScript(R"bash(
        # Some window managers don't tell programs that monitors have changed.
        kill $(pgrep -P $$ openbox)
        sleep 0.5
        measure $window
        border=$((X + 100))
        xrandr --setmonitor left $border/100x1000/100+0+0 screen >/dev/null
        xrandr --setmonitor right $((2200 - border))/100x1000/100+$border+0 none
        xdotool mousemove $((border - 10)) $((Y + 45))
        # The first menu may open before the program has noticed the new monitors.
        wait_for 'a menu on the left monitor' '
            xdotool click 1
            await 2
            measure $(other)
            [ $((X + WIDTH)) -le $border ] || { escape 1; sleep 0.6; false; }'
        kill $program)bash");
    EXPECT_EQ(status, 0);
}

// The second server runs without the RANDR extension and without a window manager, so the panel
// must find a fitting place and size from the screen alone. The first program is ended before
// DISPLAY changes, yet the final `wait` still obtains its status.
TEST_F(Screen, FitsPanelsToScreensWhoseServerCannotListMonitors) {
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><edit/></window>)");
    const int status = RunUserScript(R"bash(
        Xvfb -displayfd 3 -screen 0 800x600x24 -nolisten tcp -noreset -extension RANDR 3>old 2>/dev/null &
        wait_for 'the X server' '[ -s old ]'
        kill $program
        export DISPLAY=:$(cat old)
        "$1" panel Synthesizer4NN &
        await 1
        measure $(list)
        [ $Y = 0 ]; [ $HEIGHT = 600 ]; [ $((X + WIDTH)) -le 800 ]
        kill $!)bash");
    EXPECT_EQ(status, 0);
}

// The sizes after the slashes are millimetres. Taken literally, 2200 pixels on 160 mm are about
// 349 dots per inch, and on 16 mm about 3490, which would enlarge the window enormously. Its width
// must instead equal that of the window opened before the monitor was defined.
TEST_F(Screen, UsesTheNormalSizeOnTelevisionsThatReportTheirAspectRatio) {
    if (!AreInstalled("xrandr"))
        GTEST_SKIP() << "needs xrandr";
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><edit/></window>)");
    const int status = RunUserScript(R"bash(
        measure $window
        width=$WIDTH
        for size in 2200/160x1000/90 2200/16x1000/9; do
            xrandr --setmonitor television $size+0+0 screen >/dev/null
            "$1" window window.xml &
            await 2
            measure $(other)
            [ $WIDTH = $width ]
            kill $!
            await 1
            xrandr --delmonitor television
        done
        kill $program)bash");
    EXPECT_EQ(status, 0);
}

// While the program is stopped, the server queues the input. Afterwards the program must use the
// position stored in each event, not the present one of the mouse, and must handle the queue
// before it obeys the signal and saves. The graph begins at 60 and is at least 100 high, so 110
// lies on it, while 45 lies on the slider.
TEST_F(Screen, IgnoresOutdatedInputAndTheHorizontalWheel) {
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><vertical>
                                                <tracker id="length"><value type="int"/></tracker>
                                                <grapheditor id="graph" minsizey="100"/></vertical></window>)");
    const int status = RunUserScript(R"bash(
        xdotool mousemove --window $window 60 110 click 7
        kill -STOP $program
        # The wheel must change the slider, although the mouse is over the graph before and afterwards.
        xdotool mousemove --window $window 60 45 click 4
        # The slider would follow the middle button to 60 if the program handled both moves, because the value
        # can't go below 0.
        xdotool mousedown 2
        xdotool mousemove_relative 0 60 mousemove_relative -- 0 -60 mouseup 2
        xdotool mousemove --window $window 60 110
        xdotool keydown Right; sleep 1.5; xdotool keyup Right # the X server repeats the key
        kill -CONT $program
        kill $program)bash");
    ASSERT_EQ(status, 0);
    const VoXMLItem state = ParseXML(ReadWholeFile(folder_ / "config/vohost/form.winstate"));
    // The value starts at 0. The key was held for 1.5 seconds, so the server queued many repeats,
    // which must count as one step once the program is late. The two middle button moves cancel
    // each other and must add nothing.
    EXPECT_EQ(state.FindSubItem("length")->GetInteger("value", 0), 2) << "one step by wheel and one by key";
    // Button 7 is the horizontal wheel, which was turned over the graph. It must not zoom, so the
    // page size keeps its full value.
    EXPECT_EQ(state.FindSubItem("graph")->FindSubItem("ZoomerX")->GetAttribute("pagesize"), "1.0000");
}

// Unlike a slider, which may skip to the latest position, drawing needs each position on the way.
// The panel is stopped during the whole stroke, so the nine moves of 8, 5 wait in its queue
// together. Waiting for the panel's end ensures that shaper.xml is written before it is read.
TEST_F(Screen, DrawsEveryPointOfACurve) {
    WriteWholeFile(folder_ / "window.xml", R"(<window id="form" caption="Form"><edit/></window>)");
    const int status = RunUserScript(R"bash(
        "$1" panel WaveShaper --save shaper.xml &
        panel=$!
        await 2
        xdotool windowactivate --sync $(other) mousemove --window $(other) 200 200
        # A busy program must not skip the moves of the mouse while the user draws.
        kill -STOP $panel
        xdotool keydown ctrl mousedown 1
        for i in 1 2 3 4 5 6 7 8 9; do xdotool mousemove_relative 8 5; done
        xdotool mouseup 1 keyup ctrl
        kill -CONT $panel
        kill $panel
        wait $panel
        kill $program)bash");
    ASSERT_EQ(status, 0);
    const VoXMLItem settings = ParseXML(ReadWholeFile(folder_ / "shaper.xml"));
    // The press at 200, 200 gives one point and the nine moves give nine more, the last at 272,
    // 245. With the two ends of the curve that makes 12. Merged moves would leave fewer.
    EXPECT_EQ(settings.FindSubItem("graph")->GetSubItems().size(), 12U) << "ten new points and both ends";
}
