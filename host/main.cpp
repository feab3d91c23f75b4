/*
 * Runs the command named by the first argument, or prints help. Failures on the way, such as an
 * unknown command or output that can't be written, are thrown as exceptions, and `main` turns them
 * into a message on the standard error and the exit code 1.
 */
#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/commands/help.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <csignal>
#include <cstdio>

namespace {

const VoCommand& FindCommand(std::string_view name) {
    for (const VoCommand* command : kVoCommands)
        if (command->name == name)
            return *command;
    VoThrow(VoFormat("There is no command \"{0}\": see \"{1} help\".", VoString::FromUTF8(name),
                     VoGetProgramName()));
}

bool IsHelpRequest(std::string_view word) {
    return word == "help" || word == "--help" || word == "-h";
}

/// Runs the command that the user has typed after the program's name, or prints the help.
void RunCommand(std::span<const char* const> arguments) {
    const std::size_t count = arguments.size();
    // `help` and `help --help` print the list of commands, while `help NAME` and `NAME help`
    // explain one command. The order matters, because the next branch would look for a command
    // called `--help`.
    if (count == 0 || (IsHelpRequest(arguments[0]) && (count == 1 || IsHelpRequest(arguments[1]))))
        std::fputs(VoFormatCommandList().c_str(), stdout);
    else if (IsHelpRequest(arguments[0]))
        std::fputs(VoFormatCommandHelp(FindCommand(arguments[1])).c_str(), stdout);
    else if (count == 2 && IsHelpRequest(arguments[1]))
        std::fputs(VoFormatCommandHelp(FindCommand(arguments[0])).c_str(), stdout);
    else {
        const VoCommand& command = FindCommand(arguments[0]);
        command.run(VoCommandLine(command, arguments.subspan(1)));
    }
}

} // namespace

int main(int argumentCount, char** arguments) {
    std::signal(SIGXFSZ, SIG_IGN); // a file size limit must cause a write error, not end the program
    VoInstallFailureListener([](const char* report) { std::fprintf(stderr, "%s\n", report); });
    try {
        VoConvertExceptions([&] {
            // The argument count can be 0, and then the range must be empty instead of starting
            // behind its end.
            RunCommand({arguments + std::min(argumentCount, 1), arguments + argumentCount});
        });
        // Buffered output may fail only when it is flushed, and `ferror` also reports errors of
        // earlier writes.
        if (std::fflush(stdout) != 0 || std::ferror(stdout))
            VoThrow("The output can't be written.");
    } catch (const VoException& failure) {
        std::fprintf(stderr, "%s: %s\n", VoGetProgramName().ToUTF8().c_str(),
                     failure.GetMessage().ToUTF8().c_str());
        VoTerminateByReceivedSignal();
        return 1;
    }
    return 0;
}
