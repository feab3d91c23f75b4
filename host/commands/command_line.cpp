#include "host/commands/command_line.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/table.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <iterator>
#include <sstream>

namespace {

VoString Text(std::string_view text) {
    return VoString::FromUTF8(text);
}

std::vector<std::string> SplitWords(const char* text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

} // namespace

VoCommandLine::VoCommandLine(const VoCommand& command, std::span<const char* const> arguments) {
    const VoString name = VoString::FromLiteral(command.name);
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        if (argument.size() < 2 || argument[0] != '-') { // "-" is a pipe
            arguments_.emplace_back(argument);
            continue;
        }
        const auto option = std::ranges::find_if(
            command.options, [&](const VoOption& known) { return known.name == argument; });
        if (option == command.options.end())
            VoThrow(VoFormat("\"{0}\" has no option {1}: see \"{2} help {3}\".", name, Text(argument),
                             VoGetProgramName(), name));
        if (option->value && ++i == arguments.size())
            VoThrow(VoFormat("{0} wants {1}.", Text(argument), VoString::FromLiteral(option->value)));
        options_.emplace_back(argument, option->value ? arguments[i] : "");
    }

    const std::vector<std::string> words = SplitWords(command.arguments);
    const auto needed = std::ranges::count_if(words, [](const std::string& word) { return word[0] != '['; });
    if (arguments_.size() < static_cast<std::size_t>(needed) || arguments_.size() > words.size())
        VoThrow(VoFormat("This is how to use it: {0} {1} {2}", VoGetProgramName(), name,
                         VoString::FromLiteral(command.arguments)));
}

const std::string* VoCommandLine::Find(std::string_view option) const {
    const auto found = std::find_if(options_.rbegin(), options_.rend(),
                                    [&](const auto& given) { return given.first == option; });
    return found == options_.rend() ? nullptr : &found->second;
}

void VoCommandLine::RefuseValue(std::string_view option, std::string_view text, bool isWhole, double least,
                                double most) {
    const VoString point = text.find(',') == std::string_view::npos ? ""
                           : isWhole                                ? VoString(" without commas")
                                                                    : " with a point";
    const VoString range =
        least <= kVoAnyNumber ? "" : VoFormat(" from {0} to {1}", VoWriteNumber(least), VoWriteNumber(most));
    VoThrow(VoFormat("{0} takes {1}{2}{3}, not \"{4}\".", Text(option),
                     VoString::FromLiteral(isWhole ? "a whole number" : "a number"), point, range,
                     Text(text)));
}

VoString VoWriteNumber(double number) {
    std::array<char, 32> text{};
    std::snprintf(text.data(), text.size(), "%.10g", number);
    return Text(text.data());
}

VoString VoGetProgramName() {
    return Text(program_invocation_name);
}

std::string VoGetHelp(const VoCommand& command) {
    constexpr std::size_t kMargin = 4, kColumn = 26, kWidth = 80;
    std::string help = VoGetProgramName().ToUTF8() + " " + command.name + (*command.arguments ? " " : "") +
                       command.arguments + "\n" + std::string(kMargin, ' ') +
                       VoWrapText(command.help, kMargin, kWidth) + "\n";
    for (const VoOption& option : command.options) {
        std::string name = std::string("    ") + option.name + " " + (option.value ? option.value : "");
        name.resize(std::max(name.size() + 2, kColumn), ' ');
        help += name + VoWrapText(option.help, name.size(), kWidth) + "\n";
    }
    return help;
}
