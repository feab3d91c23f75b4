#pragma once

#include "core/text/string.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <concepts>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// An option of a command, such as "--tail SECONDS", and its description in the help.
struct VoCommandOption {
    const char* name;
    const char* valueName; ///< null if the option has no value
    const char* help;
};

/// Returns an array with the options of several arrays. Commands use it to add shared options to their own.
template <std::size_t... N>
constexpr auto VoJoinOptions(const VoCommandOption (&... optionLists)[N]) {
    std::array<VoCommandOption, (N + ...)> all{};
    auto next = all.begin();
    ((next = std::ranges::copy(optionLists, next).out), ...);
    return all;
}

class VoCommandLine;

/// A command of the host, such as "play", with its help. To add a command, write a new file in host/commands
/// and list the command in commands.h.
struct VoCommand {
    const char* name;
    const char* argumentNames; ///< separated by spaces; optional arguments are in brackets
    const char* summary;       ///< a few words for the list of all commands
    const char* description;   ///< complete sentences for the help of this command
    std::span<const VoCommandOption> options = {};
    /// The commands of the scripts that the option "--input" runs. This list is only for the help, because
    /// `VoHostScript` executes the commands.
    std::span<const VoCommandOption> scriptCommands = {};
    /// Executes the command. Throws an exception with a message for the user if it fails.
    void (*run)(const VoCommandLine& commandLine);
};

/// The arguments and options that the user has typed after the name of a command, in any order.
class VoCommandLine {
public:
    /// Reads the words after the command's name. Throws an exception with a message for the user if an option
    /// is unknown or has no value, or if the number of arguments is wrong.
    VoCommandLine(const VoCommand& command, std::span<const char* const> arguments);

    const std::vector<std::string>& GetArguments() const { return arguments_; }
    /// Returns pairs of an option's name and its value, in the order in which they were typed.
    const std::vector<std::pair<std::string, std::string>>& GetOptions() const { return options_; }
    bool HasOption(std::string_view option) const { return FindOptionValue(option) != nullptr; }
    /// Returns the value of an option, or null if the option wasn't typed. If it was typed several times, the
    /// last value counts.
    const std::string* FindOptionValue(std::string_view option) const;
    /// Returns the numeric value of an option, or `defaultValue` if the option wasn't typed. Throws an
    /// exception if the value isn't a number from `minimum` to `maximum`.
    template <class Number>
    Number GetNumber(std::string_view option, Number defaultValue, Number minimum, Number maximum) const {
        const std::string* text = FindOptionValue(option);
        return text ? ParseNumber(option, *text, minimum, maximum) : defaultValue;
    }

    /// Parses a number. Throws an exception that names the option if the text isn't a number from `minimum`
    /// to `maximum`.
    template <class Number>
    static Number ParseNumber(std::string_view option, std::string_view text,
                              Number minimum = std::numeric_limits<Number>::lowest(),
                              Number maximum = std::numeric_limits<Number>::max()) {
        Number number{};
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error != std::errc() || end != text.data() + text.size() ||
            !(number >= minimum && number <= maximum))
            ThrowInvalidValue(option, text, std::integral<Number>, static_cast<double>(minimum),
                              static_cast<double>(maximum));
        return number;
    }

private:
    [[noreturn]] static void ThrowInvalidValue(std::string_view option, std::string_view text, bool isInteger,
                                               double minimum, double maximum);

    std::vector<std::string> arguments_;
    std::vector<std::pair<std::string, std::string>> options_;
};

/// Formats a number with as few digits as possible, such as "0.5" or "1000000".
VoString VoFormatNumber(double number);
