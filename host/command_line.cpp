/*
 * Turns the arguments of the program into a `VoCommandLine` in one pass. The first word without
 * "--" is the command and later ones are its names. An option is judged by the command read so
 * far, so options have to follow the command. The number of names is checked after the loop, when
 * all are known. Whatever is wrong ends in `Refuse`, which throws a message for the user, so a
 * returned command line has passed these checks.
 */
#include "host/command_line.h"

#include "core/error/exception.h"

#include <charconv>
#include <string_view>

const char* const kVoUsage =
    R"(vohost list                          the plug-ins: name, kind, number of parameters, description
vohost info PLUGIN                   its parameters: identifier, caption, minimum, default, maximum, current value, text
vohost process EFFECT IN.wav OUT.wav
vohost play INSTRUMENT OUT.wav
vohost register [LIBRARY]            tells hosts where the plug-ins are, and names the files written
vohost demo FOLDER                   lets every plug-in play a few seconds into a folder

Options of process and play:
  --load FILE       settings to start with       --set ID=NUMBER   a parameter's value
  --save FILE       settings at the end          --text ID=TEXT    a parameter's value as people write it
  --block FRAMES    frames at once (512)
Of process:  --tail SECONDS   silence after the input (0)
Of play:     --rate HZ (44100)   --channels N (2)   --gain G (1)   --velocity V (1)   --pitch P (1)
             --start FRAMES (0)  --seconds S (10): the end of a voice that still sounds
)";

namespace {

[[noreturn]] void Refuse(const std::string& message) {
    VoThrow(VoString::FromUTF8(message));
}

// The whole text must be a number: "512x" is refused because parsing stops before the x. `Number`
// decides what counts, so "0.5" is refused where an int is wanted. The range includes both limits.
template <class Number>
Number ParseNumber(std::string_view option, std::string_view text, Number least, Number most) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The range is tested as a negated "inside", because each comparison with NaN is false; "nan"
    // is therefore refused.
    if (error != std::errc() || end != text.data() + text.size() || !(number >= least && number <= most))
        Refuse("\"" + std::string(text) + "\" is no value for " + std::string(option) + ".");
    return number;
}

// Splits at the first "=", so a value may contain more of them: "a=b=c" gives "a" and "b=c".
// Either side may be empty.
std::pair<std::string, std::string> SplitAssignment(std::string_view option, const std::string& text) {
    const std::size_t sign = text.find('=');
    if (sign == std::string::npos)
        Refuse(std::string(option) + " wants ID=VALUE, not \"" + text + "\".");
    return {text.substr(0, sign), text.substr(sign + 1)};
}

// How many names a command takes, not counting the command itself. Both limits are allowed, so
// "register" works with no name or with one.
struct Command {
    std::string_view name;
    std::size_t leastNames;
    std::size_t mostNames;
};
constexpr Command kCommands[] = {{"list", 0, 0}, {"info", 1, 1},     {"process", 3, 3},
                                 {"play", 2, 2}, {"register", 0, 1}, {"demo", 1, 1}};

void CheckCommand(const VoCommandLine& line) {
    for (const Command& command : kCommands) {
        if (line.command != command.name)
            continue;
        if (line.names.size() < command.leastNames || line.names.size() > command.mostNames)
            Refuse("\"vohost " + line.command + "\" wants other arguments: see \"vohost help\".");
        return;
    }
    Refuse("There is no command \"" + line.command + "\": see \"vohost help\".");
}

} // namespace

VoCommandLine VoParseCommandLine(int count, const char* const* arguments) {
    // In seconds: 86400, which is one day.
    constexpr double kLongest = 24.0 * 60.0 * 60.0;
    constexpr double kLoudest = 1e6;
    VoCommandLine line;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        // Just two dashes make an option. A word such as "-x" is taken as a command or a name.
        if (!argument.starts_with("--")) {
            if (line.command.empty())
                line.command = argument;
            else
                line.names.push_back(argument);
            continue;
        }
        const bool isForPlay = line.command == "play";
        const bool isForProcess = line.command == "process";
        // Each option has a value, which is the next word whatever it looks like: "--load --save"
        // would load a file called "--save". Moving `i` here also keeps the loop from reading the
        // value as a name.
        if (++i == count)
            Refuse(argument + " wants a value: see \"vohost help\".");
        const std::string value = arguments[i];
        // The type of the limits selects the type of the number: `number(1, 8)` accepts whole
        // numbers, `number(0.0, 1.0)` also fractions.
        const auto number = [&](auto least, auto most) { return ParseNumber(argument, value, least, most); };
        // Comes first, so that the branches below can assume "play" or "process". Those without a
        // test of the command apply to both. If an option is repeated, the last value wins, except
        // for "--set" and "--text", which collect all of theirs in order, in two separate lists.
        if (!isForPlay && !isForProcess)
            Refuse("\"vohost " + line.command + "\" has no option " + argument + ".");
        else if (argument == "--load")
            line.load = value;
        else if (argument == "--save")
            line.save = value;
        else if (argument == "--text")
            line.texts.push_back(SplitAssignment(argument, value));
        else if (argument == "--set") {
            const auto [identifier, text] = SplitAssignment(argument, value);
            // The wide limits serve to refuse infinity. Whether the identifier exists isn't
            // checked here.
            line.numbers.emplace_back(identifier, ParseNumber(argument, text, -1e300, 1e300));
        } else if (argument == "--block")
            line.block = number(1, 1 << 20);
        else if (isForProcess && argument == "--tail")
            line.tail = number(0.0, kLongest);
        else if (isForPlay && argument == "--rate")
            line.rate = number(1, 1'000'000);
        else if (isForPlay && argument == "--channels")
            line.channels = number(1, 8);
        else if (isForPlay && argument == "--gain")
            line.gain = number(0.0, kLoudest);
        else if (isForPlay && argument == "--velocity")
            line.velocity = number(0.0, kLoudest);
        else if (isForPlay && argument == "--pitch")
            line.pitch = number(1e-6, 1e6);
        else if (isForPlay && argument == "--start")
            line.start = number(0, 1 << 30);
        else if (isForPlay && argument == "--seconds")
            line.seconds = number(0.0, kLongest);
        else
            Refuse("\"vohost " + line.command + "\" has no option " + argument + ".");
    }
    // Also refuses an empty command, which is what remains when nothing was typed.
    CheckCommand(line);
    return line;
}
