/*
 * Builds RIFF files as byte strings in memory, passes them to VoLoadWAVE and checks either the
 * decoded samples or the error. Chunks are concatenated and a file header goes in front. Several
 * tests cut or overwrite bytes of valid chunks, so their offsets depend on the layout that the
 * helpers write.
 */
#include "audio/files/audio_file.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <cmath>
#include <limits>
#include <vector>

namespace {

constexpr std::int16_t kInteger = 1;
constexpr std::int16_t kFloat = 3;

// The length field leaves out the padding byte that follows content of odd size. For "odd" the
// field is 3, but four bytes follow.
std::string MakeChunk(const std::string& identifier, const std::string& content) {
    return identifier + ToBinary(static_cast<std::uint32_t>(content.size())) + content +
           std::string(content.size() % 2, '\0');
}

// The body takes 16 bytes. The two zero fields between sample rate and bits are never filled in,
// so loading must not depend on them.
std::string MakeFormatChunk(std::int16_t tag, int bits, int channelCount = 1, int sampleRate = 44100) {
    return MakeChunk("fmt ", ToBinary(tag, static_cast<std::int16_t>(channelCount), sampleRate, 0,
                                      std::int16_t{0}, static_cast<std::int16_t>(bits)));
}

// The RIFF length stays 0, which the loader must accept.
std::string MakeFile(const std::string& chunks) {
    return "RIFF" + ToBinary(0) + "WAVE" + chunks;
}

VoSampleBuffer Load(const std::string& file) {
    VoMemoryStream stream = MakeStream(file);
    return VoLoadWAVE(stream);
}

void ExpectInvalid(const std::string& file, const std::string& detail) {
    SCOPED_TRACE(detail);
    ExpectError([&] { Load(file); }, "Invalid file contents. " + detail, kVoBadData);
}

} // namespace

// Full scale is the largest positive integer, so -32768 becomes -32768 / 32767, slightly below -1.
// Eight-bit samples are centred on 127: 0xFF becomes (255 - 127) / 127. Infinite, NaN and huge
// float samples become 0, while 1e5 is kept.
TEST(WaveFile, ConvertsEverySampleFormat) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    const struct {
        std::int16_t tag;
        int bits;
        std::string data;
        std::vector<float> samples;
    } cases[] = {
        {kInteger, 8, {"\x7F\x00\xFF", 3}, {0, -1, 128.0F / 127}},
        {kInteger, 16, ToBinary(std::int16_t{32767}, std::int16_t{-32768}), {1, -32768.0F / 32767}},
        {kInteger,
         24,
         {"\xFF\xFF\x7F\x00\x00\x80\xFE\xFF\xFF", 9},
         {1, -8388608.0F / 8388607, -2.0F / 8388607}},
        {kInteger, 32, ToBinary(1 << 30, -(1 << 30)), {0.5F * (1 + 0x1p-24F), -0.5F * (1 + 0x1p-24F)}},
        {kFloat,
         32,
         ToBinary(0.25F, -3.0F, 1e5F, kInfinity, std::nanf(""), -1.1e5F, 1e38F),
         {0.25F, -3, 1e5F, 0, 0, 0, 0}},
    };
    for (const auto& [tag, bits, data, samples] : cases) {
        SCOPED_TRACE(bits);
        const VoSampleBuffer sound = Load(MakeFile(MakeFormatChunk(tag, bits) + MakeChunk("data", data)));
        ASSERT_EQ(sound.GetLength(), static_cast<int>(samples.size()));
        EXPECT_EQ(sound.GetBitDepth(), bits);
        for (std::size_t i = 0; i < samples.size(); ++i)
            EXPECT_FLOAT_EQ(sound[0][i], samples[i]) << i;
    }
}

TEST(WaveFile, DeinterleavesLongFiles) {
    constexpr int kFrames = 100'000;
    std::string data;
    // The 16-bit counter wraps, so frame 40000 stores -25536. The checks below cast the frame
    // index in the same way.
    for (std::int16_t i = 0; data.size() < kFrames * 6; ++i)
        data += ToBinary(i, static_cast<std::int16_t>(-i), std::int16_t{7});
    const VoSampleBuffer sound =
        Load(MakeFile(MakeFormatChunk(kInteger, 16, 3, 96000) + MakeChunk("data", data)));
    EXPECT_EQ(sound.GetSampleRate(), 96000);
    ASSERT_EQ(sound.GetChannelCount(), 3);
    ASSERT_EQ(sound.GetLength(), kFrames);
    for (int i = 0; i < kFrames; ++i) {
        const auto counter = static_cast<std::int16_t>(i);
        ASSERT_FLOAT_EQ(sound[0][i], counter / 32767.0F) << i;
        ASSERT_FLOAT_EQ(sound[1][i], static_cast<std::int16_t>(-counter) / 32767.0F) << i;
        ASSERT_FLOAT_EQ(sound[2][i], 7 / 32767.0F) << i;
    }
}

TEST(WaveFile, SkipsUnknownChunks) {
    std::string longFormat = MakeFormatChunk(kInteger, 8);
    // Byte 4 is the lowest byte of the chunk length, which must match the two bytes appended next.
    longFormat[4] = 18;
    longFormat += std::string(2, '\0');
    // The loader must skip the padding after "odd" and stop at the first data chunk. 0xFE gives
    // (254 - 127) / 127 = 1.
    const VoSampleBuffer sound = Load(MakeFile(MakeChunk("LIST", "odd") + longFormat +
                                               MakeChunk("data", "\xFE") + MakeChunk("data", "later")));
    ASSERT_EQ(sound.GetLength(), 1);
    EXPECT_EQ(sound[0][0], 1);
}

TEST(WaveFile, ReportsInvalidFiles) {
    const std::string format = MakeFormatChunk(kInteger, 16);
    const std::string data = MakeChunk("data", "abcd");
    ExpectInvalid("RIFF", "No WAVe header found.");
    ExpectInvalid("RIFX    WAVE", "The stream is not a RIFF standard file.");
    ExpectInvalid("RIFF    AVI ", "Note a WAVe file.");
    ExpectInvalid(MakeFile(""), "No chunk identifier found.");
    ExpectInvalid(MakeFile(format), "No chunk identifier found.");
    // The length reaches past the end of the file, so no further chunk is found.
    ExpectInvalid(MakeFile("LIST\xFF\xFF\xFF\xFF"), "No chunk identifier found.");
    ExpectInvalid(MakeFile("LISTab"), "No unknown chunk length found.");
    ExpectInvalid(MakeFile(format.substr(0, 20)), "No format chunk found.");
    // Enough bytes follow in the file, but the chunk's own length of 14 is too short.
    ExpectInvalid(MakeFile(MakeChunk("fmt ", format.substr(8, 14)) + data), "No format chunk found.");
    ExpectInvalid(MakeFile(data), "No format chunk found.");
    ExpectInvalid(MakeFile(MakeFormatChunk(-2, 16) + data), "Invalid WAVe file format tag contents.");
    ExpectInvalid(MakeFile(MakeFormatChunk(kInteger, 16, 1, 0) + data), "Invalid sample rate.");
    ExpectInvalid(MakeFile(MakeFormatChunk(kInteger, 16, 1, 2147483647) + data), "Invalid sample rate.");
    ExpectInvalid(MakeFile(MakeFormatChunk(kInteger, 16, 0) + data), "Invalid number of channels.");
    ExpectInvalid(MakeFile(MakeFormatChunk(kInteger, 16, 9) + data), "Invalid number of channels.");
    ExpectInvalid(MakeFile(format + "data"), "No data chunk length found.");
    ExpectInvalid(MakeFile(format + MakeChunk("data", "")), "Invalid data chunk length.");
    ExpectInvalid(MakeFile(format + "data\xFF\xFF\xFF\xFF"), "Invalid data chunk length.");
    // The length is positive but exceeds the four bytes present. The literal is split because the
    // hex escape would otherwise take in the letters a to d.
    ExpectInvalid(MakeFile(format + "data\xFF\xFF\xFF\x7F" + "abcd"), "Could not load WAV samples.");
    // This message lacks the prefix that ExpectInvalid adds.
    ExpectError([&] { Load(MakeFile(MakeFormatChunk(kInteger, 12) + data)); }, "Invalid source bitrate.");
}
