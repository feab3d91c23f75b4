/*
 * Builds the help texts as strings and leaves the printing to the caller. The functions read the
 * fields of a `VoCommand`, or walk `kVoCommands` for the list. Tables and wrapped paragraphs share
 * one line width.
 */
#include "host/commands/help.h"

#include "host/commands/commands.h"
#include "host/commands/table.h"

#include <algorithm>
#include <cerrno>

namespace {

constexpr std::size_t kIndentation = 4;

/// Returns the maximum number of characters in a line of the help. Longer lines would be hard to read.
std::size_t GetLineWidth() {
    return std::min<std::size_t>(VoGetTerminalWidth(), 80);
}

// A null or empty `argumentNames` adds no trailing space: "--raw" without a value name stays
// "--raw", while "--tail" with "SECONDS" becomes "--tail SECONDS".
std::string JoinWords(const std::string& name, const char* argumentNames) {
    return argumentNames && *argumentNames ? name + " " + argumentNames : name;
}

// Without options the result is empty and has no title either, so `VoFormatCommandHelp` can append
// both of its sections without checking them.
std::string FormatOptions(const std::string& title, std::span<const VoCommandOption> options) {
    if (options.empty())
        return {};
    VoTextTable table;
    for (const VoCommandOption& option : options)
        table.AddRow({JoinWords(option.name, option.valueName), option.help});
    return "\n" + title + "\n" + table.Format(GetLineWidth(), kIndentation);
}

} // namespace

VoString VoGetProgramName() {
    // glibc takes this from argv[0], so a typed path such as "./run" stays in the text.
    return VoString::FromUTF8(program_invocation_name);
}

std::string VoFormatUsage(const VoCommand& command) {
    return "Usage: " + VoGetProgramName().ToUTF8() + " " + JoinWords(command.name, command.argumentNames) +
           (command.options.empty() ? "" : " [OPTIONS]");
}

std::string VoFormatCommandHelp(const VoCommand& command) {
    return VoFormatUsage(command) + "\n\n" + VoWrapText(command.description, 0, GetLineWidth()) + "\n" +
           FormatOptions("Options:", command.options) +
           FormatOptions("Commands of a script:", command.scriptCommands);
}

std::string VoFormatCommandList() {
    const std::string program = VoGetProgramName().ToUTF8();
    VoTextTable table;
    for (const VoCommand* command : kVoCommands)
        table.AddRow({JoinWords(command->name, command->argumentNames), command->summary});
    return "Usage: " + program + " COMMAND\n\nCommands:\n" + table.Format(GetLineWidth(), kIndentation) +
           "\n" +
           VoWrapText("\"" + program + " help COMMAND\" lists the options of a command.", 0, GetLineWidth()) +
           "\n";
}
