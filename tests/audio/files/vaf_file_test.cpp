/*
 * Decodes VAF files that are built in memory from a header of 60 bytes and 32-bit integer samples.
 * The header gives the sample rate, the number of channels and frames and the peak, which scales
 * the integers to floating-point samples. Its other bytes are filled with question marks, so
 * loading must not depend on them.
 */
#include "audio/files/audio_file.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <cmath>

namespace {

std::string MakeHeader(int sampleRate, int channelCount, int frameCount, float peak) {
    return "VAF1" + std::string(32, '?') + ToBinary(sampleRate, channelCount, frameCount, peak) +
           std::string(8, '?');
}

VoSampleBuffer Load(const std::string& file) {
    VoMemoryStream stream = MakeStream(file);
    return VoLoadVAF(stream);
}

} // namespace

TEST(VAFFile, ScalesIntegersToThePeak) {
    const VoSampleBuffer sound =
        Load(MakeHeader(48000, 2, 2, 0.5F) + ToBinary(2147483647, -2147483647, 1 << 30, 0));
    ASSERT_EQ(sound.GetChannelCount(), 2);
    ASSERT_EQ(sound.GetLength(), 2);
    EXPECT_EQ(sound[0][0], 0.5F);
    EXPECT_EQ(sound[0][1], -0.5F);
    EXPECT_EQ(sound[1][0], 0.25F);
    EXPECT_EQ(sound[1][1], 0);
    EXPECT_EQ(sound.GetPeak(), 0.5F);
    EXPECT_EQ(sound.GetBitDepth(), 32);
    EXPECT_EQ(sound.GetSampleRate(), 48000);
}

// A peak of 1e30 is a valid number, so the file loads, but its samples are replaced by silence. A
// NaN as the peak is an error instead.
TEST(VAFFile, SilencesImplausibleSamples) {
    const VoSampleBuffer sound = Load(MakeHeader(48000, 1, 2, 1e30F) + ToBinary(2147483647, 1 << 30));
    EXPECT_TRUE(sound.IsSilent(0));
}

TEST(VAFFile, ReportsInvalidFiles) {
    // These 64 bytes hold 16 samples, so a sound of 17 frames lacks exactly one.
    const std::string samples(64, '\0');
    // The first file lacks one byte of the 60 that a header needs, while 100 bytes of "x" are long
    // enough but have the wrong identifier. Eight channels pass the header check and nine don't.
    // Eight channels with 2147483647 frames would need about 69 GB, a size that doesn't fit into
    // 32 bits and must lead to the normal error.
    const struct {
        std::string file;
        std::string detail;
    } cases[] = {
        {MakeHeader(44100, 1, 1, 1).substr(1), "No VAF header found."},
        {std::string(100, 'x'), "Invalid VAF header."},
        {MakeHeader(0, 1, 1, 1) + samples, "Invalid VAF header."},
        {MakeHeader(2147483647, 1, 1, 1) + samples, "Invalid VAF header."},
        {MakeHeader(44100, 0, 1, 1) + samples, "Invalid VAF header."},
        {MakeHeader(44100, 9, 1, 1) + samples, "Invalid VAF header."},
        {MakeHeader(44100, 1, 0, 1) + samples, "Invalid VAF header."},
        {MakeHeader(44100, 1, 1, std::nanf("")) + samples, "Invalid VAF header."},
        {MakeHeader(44100, 8, 2147483647, 1) + samples, "Could not load samples."},
        {MakeHeader(44100, 1, 17, 1) + samples, "Could not load samples."},
    };
    for (const auto& [file, detail] : cases)
        ExpectError([&broken = file] { Load(broken); }, "Invalid file contents. " + detail, kVoBadData);
}
