/*
 * Tests file streams on real files in a temporary folder: the shared position for reading and
 * writing, the error messages, and the replacement of existing files. A stream opened with
 * `kCreate` leaves the old file as it is until `Close` succeeds. If the stream is destroyed
 * earlier or a write fails, the old content stays and no additional file remains.
 */
#include "core/stream/file_stream.h"
#include "support/expect_error.h"
#include "support/stream_text.h"
#include "support/temporary_folder.h"

#include <array>
#include <sys/resource.h>
#include <sys/stat.h>

namespace {

VoString GetPathText(const std::filesystem::path& path) {
    return VoString::FromUTF8(path.string());
}

class FileStream : public testing::Test {
protected:
    // Counts the entries of the folder, so a leftover temporary file would show up as a second
    // one.
    long CountFiles() const {
        return std::distance(std::filesystem::directory_iterator(folder_.GetPath()), {});
    }

    VoTemporaryFolder folder_;
    // Must stay below `folder_`, because members are initialized in the order of their
    // declaration.
    const std::filesystem::path file_ = folder_ / "settings.xml";
};

} // namespace

TEST_F(FileStream, ReadsAndWritesAtOnePosition) {
    WriteWholeFile(file_, "0123456789");
    VoFileStream stream(GetPathText(file_), VoOpenMode::kUpdate);
    std::array<std::byte, 3> buffer;
    EXPECT_EQ(stream.Read(buffer), 3u);
    // Reading has moved the position to 3, so "ab" replaces the digits 3 and 4, and the next read
    // begins at '5'.
    stream.Write(ToBytes("ab"));
    EXPECT_EQ(stream.Read(buffer), 3u);
    EXPECT_EQ(static_cast<char>(buffer[0]), '5');
    EXPECT_EQ(stream.GetPosition(), 8);
    EXPECT_FALSE(stream.IsEndOfStream());
    // Cuts the file at position 8, which drops "89".
    stream.Truncate();
    EXPECT_EQ(stream.GetSize(), 8);
    stream.Close();
    EXPECT_EQ(ReadWholeFile(file_), "012ab567");
    // Without a path, the stream opens its previous file again.
    stream.Open({}, VoOpenMode::kRead);
    EXPECT_EQ(stream.GetSize(), 8);
}

TEST_F(FileStream, ThrowsClearErrors) {
    const std::string missing = folder_ / "missing.xml";
    ExpectError([&] { VoFileStream(GetPathText(missing), VoOpenMode::kRead); },
                "File \"" + missing + "\" could not be open. Make sure it exists.", kVoCannotOpen);
    const std::string nowhere = folder_ / "missing/new.xml";
    // The folder of the first path doesn't exist, the second path is a folder itself, and the
    // third is empty.
    for (const std::string& path : {nowhere, folder_.GetPath().string(), std::string()})
        ExpectError(
            [&] { VoFileStream(GetPathText(path), VoOpenMode::kCreate); },
            "File \"" + path +
                "\" could not be created. Make sure there is no write-protected file already existing.",
            kVoCannotOpen);
    VoFileStream closed;
    ExpectError([&] { closed.Write({}); }, "File stream is not initialized.", kVoNotOpen);
    EXPECT_FALSE(closed.IsOpen());

    WriteWholeFile(file_, "text");
    VoFileStream readOnly(GetPathText(file_), VoOpenMode::kRead);
    ExpectError([&] { readOnly.Write(ToBytes("a")); },
                "Error writing to file \"" + file_.string() + "\". Probably disk full.", kVoBadData);
    ExpectError([&] { readOnly.Seek(-1); }, "Could not perform file seek.", kVoBadData);

    // The folder has to exist for the constructor to succeed. Removing it afterwards moves the
    // failure to `Close`.
    std::filesystem::create_directory(folder_ / "missing");
    VoFileStream last(GetPathText(nowhere), VoOpenMode::kCreate);
    std::filesystem::remove_all(folder_ / "missing");
    ExpectError([&] { last.Close(); }, "Error writing to file \"" + nowhere + "\". Probably disk full.",
                kVoBadData);
}

TEST_F(FileStream, ReplacesTheOldFileOnlyInClose) {
    WriteWholeFile(file_, "old");
    ::chmod(file_.c_str(), 0640);
    VoFileStream stream(GetPathText(file_), VoOpenMode::kCreate);
    stream.Write(ToBytes("new"));
    EXPECT_EQ(ReadWholeFile(file_), "old");
    stream.Close();
    EXPECT_EQ(ReadWholeFile(file_), "new");
    struct stat status {};
    ASSERT_EQ(::stat(file_.c_str(), &status), 0);
    // The new file takes over the permissions of the one it replaces. The mask removes the bits
    // for the file type.
    EXPECT_EQ(status.st_mode & 07777, 0640u);
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(FileStream, DeletesAnIncompleteFile) {
    WriteWholeFile(file_, "old");
    {
        // The stream is destroyed without `Close`, which discards what was written.
        VoFileStream stream(GetPathText(file_), VoOpenMode::kCreate);
        stream.Write(ToBytes("half of the new"));
    }
    EXPECT_EQ(ReadWholeFile(file_), "old");
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(FileStream, KeepsTheOldFileIfTheDiskIsFull) {
    WriteWholeFile(file_, "old");
    // Simulate a full disk by a limit on the size of files.
    ::signal(SIGXFSZ, SIG_IGN);
    // A write above the limit would end the process by SIGXFSZ. With the signal ignored, the write
    // just returns an error.
    rlimit normal{};
    ::getrlimit(RLIMIT_FSIZE, &normal);
    // Lowers just the soft limit. A process without privileges couldn't raise the hard limit
    // again. The limit holds for the whole process, so it is restored right after the failed
    // write.
    const rlimit small{1000, normal.rlim_max};
    const std::string message = "Error writing to file \"" + file_.string() + "\". Probably disk full.";

    VoFileStream stream(GetPathText(file_), VoOpenMode::kCreate);
    ::setrlimit(RLIMIT_FSIZE, &small);
    ExpectError([&] { stream.WritePadding(3000); }, message, kVoBadData);
    ::setrlimit(RLIMIT_FSIZE, &normal);
    // Closing the stream after a failed write must not replace the old file.
    ExpectError([&] { stream.Close(); }, message, kVoBadData);
    EXPECT_EQ(ReadWholeFile(file_), "old");
    EXPECT_EQ(CountFiles(), 1);
}
