#pragma once

#include "core/text/string.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// An option as the help shows it: "--tail SECONDS". One without a value is a switch.
struct VoOption {
    const char* name;
    const char* value;
    const char* help;
};

/// A command's own options, and those that it shares with others.
template <std::size_t... N>
constexpr auto VoJoinOptions(const VoOption (&... options)[N]) {
    std::array<VoOption, (N + ...)> all{};
    auto next = all.begin();
    ((next = std::ranges::copy(options, next).out), ...);
    return all;
}

class VoCommandLine;

/// As the least that an option takes: there is no limit either way.
inline constexpr double kVoAnyNumber = -1e300;

/// One command of the host: what people type, read and get. Add one by a file of its own in host/commands and
/// a line in commands.h and in main.cpp.
struct VoCommand {
    const char* name;
    const char* arguments; ///< a word for each; in brackets those that may be missing
    const char* help;
    std::span<const VoOption> options;
    /// Raises what the user should know when it fails.
    void (*run)(const VoCommandLine& line);
};

/// What follows the command's name: plain arguments and options, in any order.
class VoCommandLine {
public:
    /// Raises a message for the user when the command doesn't take such arguments.
    VoCommandLine(const VoCommand& command, std::span<const char* const> arguments);

    const std::vector<std::string>& GetArguments() const { return arguments_; }
    /// All options in their order, with their values.
    const std::vector<std::pair<std::string, std::string>>& GetOptions() const { return options_; }
    bool Has(std::string_view option) const { return Find(option) != nullptr; }
    /// The last value that was given, or null.
    const std::string* Find(std::string_view option) const;
    /// The option's number, or `initial` when it is absent. Raises for a text that is none of the range.
    template <class Number>
    Number GetNumber(std::string_view option, Number initial, Number least, Number most) const {
        const std::string* text = Find(option);
        return text ? ParseNumber(option, *text, least, most) : initial;
    }

    template <class Number>
    static Number ParseNumber(std::string_view option, std::string_view text, Number least, Number most) {
        Number number{};
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error != std::errc() || end != text.data() + text.size() || !(number >= least && number <= most))
            RefuseValue(option, text, std::integral<Number>, static_cast<double>(least),
                        static_cast<double>(most));
        return number;
    }

private:
    [[noreturn]] static void RefuseValue(std::string_view option, std::string_view text, bool isWhole,
                                         double least, double most);

    std::vector<std::string> arguments_;
    std::vector<std::pair<std::string, std::string>> options_;
};

/// With as many digits as it needs: "0.5", "1000000".
VoString VoWriteNumber(double number);
/// How the user called this program: "./run", "vohost".
VoString VoGetProgramName();
/// What to type and what it does.
std::string VoGetHelp(const VoCommand& command);
