/*
 * Checks VoCommandLine against a command with one required and one optional argument, and how
 * VoFindPlugin treats names. The command lines go through Parse, so a malformed one throws before
 * a value can be asked for.
 */
#include "core/error/exception.h"
#include "host/commands/command_line.h"
#include "host/plugins.h"

#include <gtest/gtest.h>

namespace {

constexpr VoCommandOption kOptions[] = {
    {"--set", "ID=NUMBER", ""}, {"--tail", "SECONDS", ""}, {"--raw", nullptr, ""}};
constexpr VoCommand kCommand = {
    .name = "process",
    .argumentNames = "IN [OUT]",
    .summary = "",
    .description = "",
    .options = kOptions,
    .run = nullptr,
};

VoCommandLine Parse(const std::vector<const char*>& arguments) {
    return VoCommandLine(kCommand, arguments);
}

TEST(CommandLine, AcceptsOptionsBetweenArguments) {
    const VoCommandLine line = Parse(
        {"--set", "a=-1", "in.wav", "--raw", "--tail", "3", "out.wav", "--set", "b=--raw", "--tail", "0.5"});
    EXPECT_EQ(line.GetArguments(), (std::vector<std::string>{"in.wav", "out.wav"}));
    // Repeated options stay separate entries in the order given: a=-1, --raw, 3, b=--raw, 0.5.
    // Index 3 is therefore the second --set.
    EXPECT_EQ(line.GetOptions().at(3), std::pair(std::string("--set"), std::string("b=--raw")));
    EXPECT_TRUE(line.HasOption("--raw"));
    EXPECT_EQ(line.GetNumber("--tail", 0.0, 0.0, 1.0), 0.5) << "the last value must be used";
    // An option that wasn't given yields the default, here even for one that kOptions doesn't
    // list.
    EXPECT_EQ(line.GetNumber("--block", 512, 1, 1024), 512);
}

TEST(CommandLine, RejectsInvalidArgumentsAndOptions) {
    // In turn: no IN, one argument too many, an unknown option, an option without its value, and
    // an option but no IN.
    const std::vector<std::vector<const char*>> wrong = {
        {}, {"in", "out", "more"}, {"in", "--pitch", "2"}, {"in", "--tail"}, {"--raw"}};
    for (const auto& arguments : wrong)
        EXPECT_THROW(Parse(arguments), VoException) << arguments.size();
    for (const char* number : {"2", "nan", "0.5x", "", "-1"})
        EXPECT_THROW(Parse({"in", "--tail", number}).GetNumber("--tail", 0.0, 0.0, 1.0), VoException)
            << number;
}

TEST(CommandLine, FindsPluginsWithAndWithoutPrefix) {
    EXPECT_STREQ(VoFindPlugin("vodelay").shortName, "Delay");
    EXPECT_STREQ(VoFindPlugin("GRAPHICALEQUALIZER").shortName, "GraphicalEqualizer");
    EXPECT_STREQ(VoFindPlugin("VoGraphicalEqualizer").shortName, "GraphicalEqualizer");
    EXPECT_THROW(VoFindPlugin(""), VoException);
}

} // namespace
