#pragma once

#include "host/window/desktop.h"

#include <functional>
#include <iosfwd>
#include <map>
#include <sstream>
#include <string>

/// Uses the windows in place of a person: a line for each thing that one does. After each, everything that it
/// caused has happened.
class VoHostScript final : public VoHostInput {
public:
    /// What stands behind a command's name, word by word.
    using Command = std::function<void(std::istringstream& arguments)>;

    /// `name` is that of the file, for messages.
    VoHostScript(VoHostDesktop& desktop, std::istream& lines, std::string name);

    /// Commands beyond those of a mouse, a keyboard and a clock.
    void AddCommand(const std::string& name, Command command) { commands_[name] = std::move(command); }
    /// Called while the script waits, with its milliseconds.
    void SetPassTime(std::function<void(int)> passTime) { passTime_ = std::move(passTime); }
    /// Called once at the end, while all windows are still open.
    void SetFinish(std::function<void()> finish) { finish_ = std::move(finish); }

    bool HandleNext() override;
    /// Raises what went wrong: "script:3: There is no control "ok"."
    void ThrowFailure() const;

private:
    void AddCommands();
    void Run(const std::string& line);
    void Move(std::istringstream& arguments);
    void Key(std::istringstream& arguments, bool isPress, bool isRelease);
    void Type(const std::string& text);

    VoHostDesktop& desktop_;
    std::istream& lines_;
    std::string name_;
    int line_ = 0;
    std::map<std::string, Command> commands_;
    std::function<void()> finish_;
    std::function<void(int)> passTime_;
    std::string failure_;
};

/// What is left of a command's line, without the blank before it.
std::string VoReadRest(std::istringstream& arguments);
