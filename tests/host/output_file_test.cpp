/*
 * Tests how a sound file gets its name: what is checked before the writing, what remains when the
 * last step fails, and how a signal ends a live recording. The tests use folders, pipes and
 * signals of the real system, and some skip themselves where it doesn't allow this. What changes
 * the whole process, such as its user, root folder or standard input, happens in the child process
 * of EXPECT_EXIT.
 */
#include "core/error/exception.h"
#include "host/live_input.h"
#include "host/wave_writer.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <optional>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

VoSound MakeSound() {
    VoSound sound;
    sound.sampleRate = 48000;
    sound.channels.assign(2, std::vector<float>(1000, 0.5F));
    return sound;
}

} // namespace

// Another program may put its own file there at any time.
TEST(OutputFile, ChecksANameWithoutTakingIt) {
    const VoTemporaryFolder folder;
    const VoSystemFile watcher(::inotify_init1(IN_NONBLOCK));
    ASSERT_GE(::inotify_add_watch(watcher.GetDescriptor(), folder.GetPath().c_str(), IN_CREATE | IN_DELETE),
              0);
    VoCheckOutput(folder / "new.wav", VoFileKind::kSound);
    std::string events(4096, '\0');
    // Without an event, read returns -1 at once because of IN_NONBLOCK, and the text becomes
    // empty. Events contain file names as plain text, so a search is enough. Events for other
    // names are allowed.
    events.resize(std::max<ssize_t>(::read(watcher.GetDescriptor(), events.data(), events.size()), 0));
    EXPECT_EQ(events.find("new.wav"), std::string::npos);
    EXPECT_TRUE(std::filesystem::is_empty(folder.GetPath()));
}

TEST(OutputFileDeathTest, JudgesANameAlsoWhereNewFoldersAreClosed) {
    const VoTemporaryFolder folder;
    ::chmod(folder.GetPath().c_str(), 0777);
    const auto check = [&] {
        if (::geteuid() == 0 && ::seteuid(65534) != 0) // nothing is closed to the root user
            std::_Exit(1);
        ::umask(0300);
        // With this umask, a folder created during the check would be closed even to its owner, so
        // the check mustn't depend on using one.
        VoCheckOutput(folder / "new.wav", VoFileKind::kSound);
        std::_Exit(0);
    };
    EXPECT_EXIT(check(), testing::ExitedWithCode(0), "");
}

// A finished file couldn't get its name there.
TEST(OutputFile, RefusesAFolderThatKeepsEveryNameForGood) {
    const VoTemporaryFolder folder;
    const std::string path = "'" + folder.GetPath().string() + "'";
    if (std::system(("chattr +a " + path + " 2>/dev/null").c_str()) != 0)
        GTEST_SKIP() << "only the root user can make such a folder, and not on every disk";
    EXPECT_THROW(VoCheckOutput(folder / "new.wav", VoFileKind::kSound), VoException);
    // Until this is undone, the temporary folder can't be deleted. EXPECT_THROW doesn't leave the
    // test when it fails, so this line is still reached.
    EXPECT_EQ(std::system(("chattr -a " + path).c_str()), 0);
}

TEST(OutputFile, IsKeptWhenOnlyTheLastStepFails) {
    const VoTemporaryFolder folder;
    VoWriteWaveFile(folder / "whole.wav", MakeSound());
    VoWaveWriter take(folder / "take.wav", 2, 48000);
    take.Write(MakeSound());
    // A folder can't be replaced by a file, so giving the finished file its name fails here. Once
    // the folder is gone, KeepBeginning must produce the same bytes as an undisturbed writer.
    std::filesystem::create_directory(folder / "take.wav");
    EXPECT_THROW(take.Close(true), VoException);
    std::filesystem::remove(folder / "take.wav");
    EXPECT_EQ(take.KeepBeginning(), folder / "take.wav");
    EXPECT_EQ(ReadWholeFile(folder / "take.wav"), ReadWholeFile(folder / "whole.wav"));
}

// Recorders drop what has to wait.
TEST(LiveInputDeathTest, HasRoomForWhatComesBeforeItIsRead) {
    constexpr int kRoom = 1 << 20;
    int ends[2];
    ASSERT_EQ(::pipe(ends), 0);
    const VoSystemFile input(ends[0]), sender(ends[1]);
    // The next lines only try whether the system allows a pipe of 1 MiB. The old size is restored
    // afterwards, so that the child measures what VoLiveInput does itself.
    const int room = ::fcntl(input.GetDescriptor(), F_GETPIPE_SZ);
    if (::fcntl(input.GetDescriptor(), F_SETPIPE_SZ, kRoom) < kRoom)
        GTEST_SKIP() << "this system gives no user so much";
    ::fcntl(input.GetDescriptor(), F_SETPIPE_SZ, room);
    const auto getRoom = [&] {
        ::dup2(input.GetDescriptor(), STDIN_FILENO);
        const VoLiveInput live("-", [] {});
        std::_Exit(::fcntl(STDIN_FILENO, F_GETPIPE_SZ) >= kRoom ? 0 : 1);
    };
    EXPECT_EXIT(getRoom(), testing::ExitedWithCode(0), "");
}

TEST(OutputFileDeathTest, GetsALiveSoundThatIsEndedWhicheverOfBothCameFirst) {
    if (::geteuid() != 0)
        GTEST_SKIP()
            << "only the root user can hide /proc, without which files have a name from the beginning";
    for (const bool isFileFirst : {false, true}) {
        const VoTemporaryFolder folder;
        ASSERT_EQ(::mkfifo((folder / "pipe").c_str(), 0600), 0);
        // Runs only in a child, because chroot can't be undone. If the live sound has ended,
        // SIGTERM must kill the process. If not, the signal must leave time to write and close the
        // file.
        const auto record = [&](bool isEndedLater) {
            if (::chroot(folder.GetPath().c_str()) != 0 || ::chdir("/") != 0)
                std::_Exit(1);
            std::optional<VoLiveInput> live;
            if (!isFileFirst)
                live.emplace("pipe", [] {});
            VoWaveWriter take("take.wav", 2, 48000);
            if (isFileFirst)
                live.emplace("pipe", [] {});
            VoLiveInput::Begin();
            if (isEndedLater)
                live.reset();
            std::raise(SIGTERM);
            take.Write(MakeSound());
            take.Close(true);
            std::_Exit(0);
        };
        EXPECT_EXIT(record(true), testing::KilledBySignal(SIGTERM), "");
        // Only the pipe remains: the killed process leaves no part of its file behind.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
        EXPECT_EXIT(record(false), testing::ExitedWithCode(0), "");
        EXPECT_TRUE(std::filesystem::exists(folder / "take.wav"));
    }
}
