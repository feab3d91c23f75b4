/*
 * Records piped sound in a child process that raises SIGTERM twice while its save callback is
 * still running, then checks in the parent what is left on disk. The callback never returns, so
 * both files must get their names without the normal end of Save.
 */
#include "core/error/exception.h"
#include "host/take.h"
#include "support/environment.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sndfile.h>
#include <thread>
#include <unistd.h>
#include <vector>

// Its threads may all wait for a disk, or have hours of sound before them.
TEST(TakeDeathTest, HasANameBeforeALaterSignalEndsTheProgram) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable temporary("TMPDIR", folder.GetPath());
    SF_INFO info{0, 44100, 2, SF_FORMAT_AU | SF_FORMAT_PCM_16, 0, 0};
    SNDFILE* const file = sf_open((folder / "in.au").c_str(), SFM_WRITE, &info);
    sf_writef_float(file, std::vector<float>(2000, 0.25F).data(), 1000);
    sf_close(file);
    const auto record = [&] {
        VoInstallFailureListener([](const char* report) { VoTell(std::string(report) + "\n"); });
        int ends[2];
        const std::string sound = ReadWholeFile(folder / "in.au");
        // The whole file is written before anybody reads. This doesn't block because its 4 kB or
        // so fit into the pipe's buffer.
        if (::pipe(ends) != 0 || ::write(ends[1], sound.data(), sound.size()) != std::ssize(sound))
            std::_Exit(1);
        ::dup2(ends[0], STDIN_FILENO);
        ::close(ends[1]);
        VoTake take("-", folder / "take.wav");
        VoSoundReader& input = take.Open();
        take.Save(
            {},
            [&](VoWaveWriter& output) -> std::int64_t {
                VoSound part;
                // Takes half of the 1000 frames: take.wav must end up with these 500, but
                // vohost.au with the whole input.
                input.Read(part, 500);
                output.Write(part);
                std::raise(SIGTERM);
                std::this_thread::sleep_for(std::chrono::milliseconds(4100));
                std::raise(SIGTERM);
                for (;;)
                    ::pause();
            },
            [] { return std::string(); });
    };
    EXPECT_EXIT(record(), testing::KilledBySignal(SIGTERM), "vohost.au\" holds.*\n.*take.wav\" holds");
    EXPECT_TRUE(ReadWholeFile(folder / "vohost.au") == ReadWholeFile(folder / "in.au"));
    VoSoundReader kept(folder / "take.wav");
    EXPECT_EQ(kept.GetLength(), 500);
    // An empty warning shows that the header was completed.
    EXPECT_EQ(kept.GetWarning(), "");
}
