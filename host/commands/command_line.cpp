/*
 * Checks the words typed after a command's name against the tables in its `VoCommand`. The
 * constructor sorts them into options with their values and plain arguments, then compares the
 * number of arguments with the names in the help text, so that text is also the rule. Problems are
 * thrown as messages for the user. Values stay text until a command asks for them, and a bad
 * number is reported only then.
 */
#include "host/commands/command_line.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/help.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <iterator>
#include <sstream>

namespace {

VoString ToVoString(std::string_view text) {
    return VoString::FromUTF8(text);
}

// Splits at white space of any length; an empty text gives an empty list.
std::vector<std::string> SplitWords(const char* text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

} // namespace

VoCommandLine::VoCommandLine(const VoCommand& command, std::span<const char* const> arguments) {
    const VoString name = VoString::FromLiteral(command.name);
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        // Any longer word with a dash counts as an option, so "-5" is refused as an argument. It
        // works as the value of an option, because values are consumed below without this test.
        if (argument.size() < 2 || argument[0] != '-') { // "-" stands for standard input or output
            arguments_.emplace_back(argument);
            continue;
        }
        const auto option = std::ranges::find_if(
            command.options, [&](const VoCommandOption& candidate) { return candidate.name == argument; });
        if (option == command.options.end())
            VoThrow(VoFormat("\"{0}\" has no option {1}: see \"{2} help {3}\".", name, ToVoString(argument),
                             VoGetProgramName(), name));
        // The index moves only if the option has a value, thanks to the order of the two
        // conditions.
        if (option->valueName && ++i == arguments.size())
            VoThrow(VoFormat("{0} needs a value ({1}).", ToVoString(argument),
                             VoString::FromLiteral(option->valueName)));
        // An option without a value is stored with an empty text, which lets `HasOption` find it.
        options_.emplace_back(argument, option->valueName ? arguments[i] : "");
    }

    const std::vector<std::string> argumentNames = SplitWords(command.argumentNames);
    const VoString usage = VoString::FromUTF8(VoFormatUsage(command));
    // The message names the first surplus word: with two names and three words, that is
    // `arguments_[2]`.
    if (arguments_.size() > argumentNames.size())
        VoThrow(VoFormat("Unexpected argument \"{0}\". Names and values with spaces need quotes. {1}",
                         ToVoString(arguments_[argumentNames.size()]), usage));
    // The first name without a word decides, so optional names must come last. For "IN [OUT]", one
    // word is enough, since the next name starts with a bracket; no word at all is an error.
    if (arguments_.size() < argumentNames.size() && argumentNames[arguments_.size()][0] != '[')
        VoThrow("An argument is missing. " + usage);
}

// Searches from the end, so that the last of several values counts. The pointer refers to this
// object's own list and is valid as long as the object lives.
const std::string* VoCommandLine::FindOptionValue(std::string_view option) const {
    const auto found = std::find_if(options_.rbegin(), options_.rend(),
                                    [&](const auto& entry) { return entry.first == option; });
    return found == options_.rend() ? nullptr : &found->second;
}

void VoCommandLine::ThrowInvalidValue(std::string_view option, std::string_view text, bool isInteger,
                                      double minimum, double maximum) {
    // The lowest double is the default limit of `ParseNumber` and means that no range was given,
    // so none is mentioned.
    const VoString range =
        minimum == std::numeric_limits<double>::lowest()
            ? ""
            : VoFormat(" from {0} to {1}", VoFormatNumber(minimum), VoFormatNumber(maximum));
    // A comma is a likely slip: "1,000" for a whole number gets the advice to leave it out, and
    // "0,5" for a fraction the advice to use a point.
    const VoString commaHint = text.find(',') == std::string_view::npos ? ""
                               : isInteger                              ? VoString(" Leave out the comma.")
                                                                        : " Use a decimal point.";
    VoThrow(VoFormat("{0} takes {1}{2}, not \"{3}\".{4}", ToVoString(option),
                     VoString::FromLiteral(isInteger ? "a whole number" : "a number"), range,
                     ToVoString(text), commaHint));
}

VoString VoFormatNumber(double number) {
    // "%.10g" writes at most ten significant digits and no trailing zeros. Larger numbers get an
    // exponent: 10000000000 becomes "1e+10". The result always fits into 32 characters.
    std::array<char, 32> text{};
    std::snprintf(text.data(), text.size(), "%.10g", number);
    return ToVoString(text.data());
}
