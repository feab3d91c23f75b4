/*
 * Tests the console stream by putting pipes or a temporary file in the place of the process's
 * standard descriptors. Each test keeps a duplicate of the old descriptors and restores them after
 * the stream is destroyed.
 */
#include "core/stream/console_stream.h"

#include <gtest/gtest.h>

#include <array>
#include <unistd.h>

TEST(ConsoleStream, UsesStandardInputAndOutput) {
    std::array<int, 2> input, output;
    ASSERT_EQ(::pipe(input.data()) | ::pipe(output.data()), 0);
    const int oldInput = ::dup(0), oldOutput = ::dup(1);
    ::dup2(input[0], 0);
    ::dup2(output[1], 1);
    // The few bytes fit into the pipe, so this doesn't wait for a reader. The write end is closed
    // next, because the stream would otherwise wait for more input after "two".
    ASSERT_EQ(::write(input[1], "one\r\ntwo", 8), 8);
    ::close(input[1]);
    std::array<char, 16> line;
    std::string read;
    {
        VoConsoleStream console;
        // "two" has no line ending but still counts as a complete line.
        while (console.ReadLine(line) == VoLineResult::kComplete)
            read += std::string(line.data()) + "|";
        EXPECT_TRUE(console.IsEndOfStream());
        console.WriteString(VoString::FromUTF8("\xc3\xa9"));
    }
    // Writing to a closed descriptor fails even with zero bytes, so this shows whether the
    // destructor left the output open. The result is checked after the old output is back, where a
    // failure message can be seen.
    const bool isOutputOpen = ::write(1, "", 0) == 0;
    ::dup2(oldInput, 0);
    ::dup2(oldOutput, 1);
    EXPECT_TRUE(isOutputOpen);
    EXPECT_EQ(read, "one|two|");
    std::array<char, 2> written;
    EXPECT_EQ(::read(output[0], written.data(), 2), 2);
    EXPECT_EQ(std::string(written.data(), 2), "\xc3\xa9");
    for (const int descriptor : {input[0], output[0], output[1], oldInput, oldOutput})
        ::close(descriptor);
}

TEST(ConsoleStream, ReturnsThePositionInAnInputFile) {
    std::FILE* const file = std::tmpfile();
    ASSERT_EQ(::write(fileno(file), "letter", 6), 6);
    ::lseek(fileno(file), 2, SEEK_SET);
    const int oldInput = ::dup(0);
    ::dup2(fileno(file), 0);
    {
        VoConsoleStream console;
        std::array<std::byte, 3> bytes;
        console.Read(bytes);
        // The position is that of the file, not of the stream's own reads: it starts at 2, and 3
        // bytes are read.
        EXPECT_EQ(console.GetPosition(), 5);
    }
    ::dup2(oldInput, 0);
    ::close(oldInput);
    std::fclose(file);
}
