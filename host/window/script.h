#pragma once

#include "host/window/desktop.h"

#include <functional>
#include <iosfwd>
#include <map>
#include <sstream>
#include <string>

/// A script that controls the windows instead of the user. Each line is a command. After each command, all
/// events are delivered and all changes are painted.
class VoHostScript final : public VoHostInputSource {
public:
    /// A function that executes a command. `arguments` contains the rest of the line after the command's
    /// name.
    using Command = std::function<void(std::istringstream& arguments)>;

    /// Creates a script that reads its commands from `lines`. `name` is the file name for error messages.
    VoHostScript(VoHostDesktop& desktop, std::istream& lines, std::string name);

    /// Adds a command to the built-in ones, such as those for the mouse, the keyboard and the clock.
    void AddCommand(const std::string& name, Command command) { commands_[name] = std::move(command); }
    /// Sets a function that the command "wait" calls with the number of milliseconds.
    void SetWaitCommandHandler(std::function<void(int)> handler) { waitCommandHandler_ = std::move(handler); }
    /// Sets a function that is called once at the end of the script, while all windows are still open. It
    /// isn't called after an error.
    void SetFinishHandler(std::function<void()> handler) { finishHandler_ = std::move(handler); }

    bool HandleNextInput() override;
    /// Returns whether the script has reached its end or an error. A script that closes all windows earlier
    /// reaches neither. Only valid after `SetFinishHandler`.
    bool HasFinished() const { return !finishHandler_; }
    /// Throws an exception if a command or the finish handler has failed. The message is for example:
    /// script:3: "x" isn't a number.
    void ThrowIfFailed() const;

private:
    void AddBuiltInCommands();
    void ExecuteLine(const std::string& line);
    void MoveMouse(std::istringstream& arguments);
    void SendKey(std::istringstream& arguments, bool isPress, bool isRelease);
    void TypeText(const std::string& text);

    VoHostDesktop& desktop_;
    std::istream& lines_;
    std::string name_;
    int lineNumber_ = 0;
    std::map<std::string, Command> commands_;
    std::function<void()> finishHandler_;
    std::function<void(int)> waitCommandHandler_;
    std::string errorMessage_;
};

/// Reads the rest of a command's line, without the space at its start.
std::string VoReadRestOfLine(std::istringstream& arguments);
