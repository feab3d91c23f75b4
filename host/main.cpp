#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/commands/commands.h"
#include "host/sound/live_input.h"

#include <algorithm>
#include <csignal>
#include <cstdio>

namespace {

constexpr const VoCommand* kCommands[] = {
    &kVoListCommand,     &kVoInfoCommand, &kVoProcessCommand, &kVoPlayCommand,
    &kVoRegisterCommand, &kVoDemoCommand, &kVoWindowCommand,  &kVoPanelCommand,
};

const VoCommand& FindCommand(std::string_view name) {
    for (const VoCommand* command : kCommands)
        if (command->name == name)
            return *command;
    VoThrow(VoFormat("There is no command \"{0}\": see \"{1} help\".", VoString::FromUTF8(name),
                     VoGetProgramName()));
}

void ShowAllHelp() {
    for (const VoCommand* command : kCommands)
        std::printf("%s%s", command == kCommands[0] ? "" : "\n", VoGetHelp(*command).c_str());
}

void Run(std::span<const char* const> arguments) {
    const auto isHelp = [](std::string_view word) {
        return word == "help" || word == "--help" || word == "-h";
    };
    if (arguments.empty() || (arguments.size() == 1 && isHelp(arguments[0])))
        ShowAllHelp();
    else if (isHelp(arguments[0]) || (arguments.size() == 2 && isHelp(arguments[1])))
        std::fputs(VoGetHelp(FindCommand(arguments[isHelp(arguments[0]) ? 1 : 0])).c_str(), stdout);
    else {
        const VoCommand& command = FindCommand(arguments[0]);
        const VoCommandLine line(command, arguments.subspan(1));
        command.run(line);
    }
}

} // namespace

int main(int count, char** arguments) {
    std::signal(SIGXFSZ, SIG_IGN); // a file that may grow no more is told as a full disk is
    VoInstallFailureListener([](const char* report) { std::fprintf(stderr, "%s\n", report); });
    try {
        VoOnlyVoExceptions([&] { Run({arguments + std::min(count, 1), arguments + count}); });
        if (std::fflush(stdout) != 0 || std::ferror(stdout))
            VoThrow("The output can't be written.");
    } catch (const VoException& failure) {
        std::fprintf(stderr, "%s: %s\n", VoGetProgramName().ToUTF8().c_str(),
                     failure.GetMessage().ToUTF8().c_str());
        VoEndAsTheSoundDid();
        return 1;
    }
    return 0;
}
