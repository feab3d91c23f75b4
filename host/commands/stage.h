#pragma once

#include "host/commands/command_line.h"
#include "host/window/script.h"
#include "host/window/system_clipboard.h"
#include "host/windows.h"

/// Options of every command that shows windows.
inline constexpr VoOption kVoStageOptions[] = {
    {"--input", "SCRIPT",
     "a script uses the window in place of a person (\"-\": standard input). Its lines: move X Y, "
     "move CONTROL, click, click right, doubleclick, press, release, wheel 120, key Ctrl+Z, keydown KEY, "
     "keyup KEY, hold Shift, letgo Shift, type TEXT, wait MILLISECONDS, resize WIDTH HEIGHT, close, tree, "
     "picture OUT.png; for plug-ins also load FILE, save FILE"},
    {"--picture", "OUT.png", "draws what is to be seen at the end, or at once without a script"},
    {"--tree", nullptr, "prints the controls at the end"},
    {"--size", "WxH", "the window's first size"},
    {"--plain", nullptr, "the look of known numbers, for tests"},
};

/// Lets a window be used as the command line says: on the screen, by a script, or only for its picture.
class VoHostStage {
public:
    VoHostStage(VoHostWindows& windows, const VoCommandLine& line);
    ~VoHostStage() { windows_.SetClipboard(nullptr); }
    VoHostStage(const VoHostStage&) = delete;
    VoHostStage& operator=(const VoHostStage&) = delete;

    /// What "--size" asks for.
    std::optional<VoPoint> GetSize() const { return size_; }
    /// Null where a person uses the window.
    VoHostScript* GetScript() { return script_.get(); }

    /// Shows the window and returns when it is over. `finish` is done then, or when the screen has gone meanwhile.
    void Run(
        VoControl& window, const std::function<void()>& finish = [] {});

private:
    void Report();

    VoHostWindows& windows_;
    VoHostDesktop& desktop_ = windows_.GetDesktop();
    VoHostSystemClipboard clipboard_; ///< of people; scripts have their own
    const VoCommandLine& line_;
    std::optional<VoPoint> size_;
    std::unique_ptr<std::istream> lines_;
    std::unique_ptr<VoHostScript> script_;
    std::unique_ptr<VoHostInput> screen_; ///< without a script
};
