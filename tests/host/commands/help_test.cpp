/*
 * Checks the texts that tell a user about commands: the list of commands, the help for each one,
 * the error for an unknown script command, and the table layout. The expected texts for commands
 * are built from the same tables the program uses, so a new command needs no change here. The
 * layout is compared with literal text at two widths.
 */
#include "host/commands/commands.h"
#include "host/commands/help.h"
#include "host/commands/table.h"
#include "host/commands/window_runner.h"
#include "support/expect_error.h"
#include "support/gui_test.h"

#include <set>
#include <sstream>

namespace {

// A line break at the end of the text adds no empty last line, because getline then finds nothing
// more to read.
std::vector<std::string> SplitLines(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

TEST(Help, HasOneLineForEachCommandAndFitsTheTerminal) {
    const std::string list = VoFormatCommandList();
    const std::vector<std::string> lines = SplitLines(list);
    for (const VoCommand* command : kVoCommands) {
        // The space after the name keeps a command from also matching a longer name that begins
        // with it.
        EXPECT_EQ(std::ranges::count_if(lines,
                                        [&](const std::string& line) {
                                            return line.starts_with("    " + std::string(command->name) +
                                                                    " ") &&
                                                   line.ends_with(std::string("  ") + command->summary);
                                        }),
                  1)
            << list;
        for (const std::string& line : SplitLines(VoFormatCommandHelp(*command)))
            EXPECT_TRUE(line.size() <= 80 || line.starts_with("Usage: ")) << line; // contains a path
    }
}

struct ScriptHelpTest : GuiTest {};

TEST_F(ScriptHelpTest, DescribesExactlyTheCommandsOfAScript) {
    // The set sorts the names, so the message must list them alphabetically, whatever their order
    // in the table.
    std::set<std::string> names;
    for (const VoCommandOption& command : kVoScriptCommands)
        names.insert(command.name);
    std::string list;
    for (const std::string& name : names)
        list += (list.empty() ? "" : ", ") + name;
    std::istringstream lines("unknown");
    VoHostScript script(desktop, lines, "script");
    script.HandleNextInput();
    // HandleNextInput doesn't throw for the bad line; the error is kept until ThrowIfFailed.
    ExpectError([&] { script.ThrowIfFailed(); },
                "script:1: There is no command \"unknown\", only " + list + ".");
}

TEST(TextTable, AlignsColumnsAndBreaksLongTexts) {
    VoTextTable table({"ID", "Text"});
    table.AddSectionTitle("Größe");
    table.AddRow({"höhe", "one two three four five six"}, {"Größe", "a note of some length"});
    // Widths count characters, not UTF-8 bytes: "höhe" takes 4 columns plus a gap of 2, so texts
    // start at column 6. The first line is 6 + 23 = 29 wide, and " six" would make it 33.
    EXPECT_EQ(table.Format(32), "ID    Text\n"
                                "\n"
                                "Größe\n"
                                "höhe  one two three four five\n"
                                "      six\n"
                                "    a note of some length\n");
    // In this width the text moves below its ID, indented by 4: 4 + 18 = 22 fits, but " five"
    // would make it 27.
    EXPECT_EQ(table.Format(24), "ID\n"
                                "    Text\n"
                                "\n"
                                "Größe\n"
                                "höhe\n"
                                "    one two three four\n"
                                "    five six\n"
                                "    a note of some\n"
                                "    length\n");
}

} // namespace
