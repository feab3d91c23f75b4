#pragma once

#include "host/commands/command_line.h"
#include "host/window/script.h"
#include "host/window/system_clipboard.h"
#include "host/window_system.h"

/// The options of all commands that open a window.
inline constexpr VoCommandOption kVoWindowOptions[] = {
    {"--input", "SCRIPT", "operates the window by a script; \"-\" is standard input"},
    {"--picture", "OUT.png", "saves a picture of the window at the end"},
    {"--tree", nullptr, "prints the names of all controls at the end"},
    {"--size", "WxH", "initial size of the window, such as 640x480"},
    {"--plain", nullptr, "draws the window in a simple style, for tests"},
};

/// The help for the commands that all scripts have. `VoHostScript` implements these commands.
inline constexpr VoCommandOption kVoScriptCommands[] = {
    {"move", "CONTROL [X Y]", "moves the mouse to a control, or to a point in it"},
    {"move", "X Y", "moves the mouse to a point on the screen, in pixels"},
    {"click", "[BUTTON]", "clicks with the left (default), middle or right button"},
    {"doubleclick", "[BUTTON]", "double-clicks"},
    {"press", "[BUTTON]", "presses a mouse button"},
    {"release", "[BUTTON]", "releases a mouse button"},
    {"wheel", "DISTANCE", "turns the mouse wheel; 120 is one notch up"},
    {"key", "KEY", "presses and releases a key, such as A, Enter or Ctrl+Z"},
    {"keydown", "KEY", "presses a key"},
    {"keyup", "KEY", "releases a key"},
    {"hold", "KEYS", "holds modifier keys down, such as Ctrl or Ctrl+Shift"},
    {"letgo", "KEYS", "releases modifier keys"},
    {"type", "TEXT", "types a text"},
    {"wait", "MILLISECONDS", "waits for this time"},
    {"resize", "WIDTH HEIGHT", "changes the size of the main window"},
    {"close", nullptr, "closes the topmost window"},
    {"tree", "[FILE]", "prints all controls, or writes them to a file"},
    {"picture", "OUT.png", "saves a picture of all windows"},
};

/// Runs a window as the options of the command line require: on the screen, controlled by a script, or only
/// to save its picture or print its controls.
class VoHostWindowRunner {
public:
    VoHostWindowRunner(VoHostWindowSystem& windowSystem, const VoCommandLine& commandLine);
    ~VoHostWindowRunner() { windowSystem_.SetClipboard(nullptr); }
    VoHostWindowRunner(const VoHostWindowRunner&) = delete;
    VoHostWindowRunner& operator=(const VoHostWindowRunner&) = delete;

    /// Returns null if the user controls the window on the screen.
    VoHostScript* GetScript() { return script_.get(); }

    /// Shows the window until it is closed, and then calls `onClosed`. Also calls `onClosed` if the
    /// connection to the X server is lost. The program then exits.
    void Run(
        VoControl& window, const std::function<void()>& onClosed = [] {});

private:
    void WriteTreeAndPicture();

    VoHostWindowSystem& windowSystem_;
    VoHostDesktop& desktop_ = windowSystem_.GetDesktop();
    VoHostSystemClipboard clipboard_; ///< unused if a script runs, because scripts use a clipboard in memory
    const VoCommandLine& commandLine_;
    std::optional<VoPoint> requestedSize_;      ///< the value of the option "--size"
    std::unique_ptr<std::istream> scriptLines_; ///< null if the script comes from standard input
    std::unique_ptr<VoHostScript> script_;      ///< null if there is a screen
    std::unique_ptr<VoHostInputSource> screen_; ///< null if there is a script
};
