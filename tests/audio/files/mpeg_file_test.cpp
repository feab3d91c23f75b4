/*
 * Decodes MPEG audio that is assembled in memory from one synthetic frame, so tests know the exact
 * length, level and pitch of the result. Helpers repeat this frame and wrap it in tags, RIFF
 * chunks or program stream packets, and `Load` decodes the result from a memory stream. Where the
 * tests need to know about gaps or truncation, they use `VoMPEGDecoder` directly, because the
 * loader returns only the sound. Most checks count samples: a lost or invented frame changes the
 * length by 384.
 */
#include "audio/files/audio_file.h"
#include "audio/files/mpeg_decoder.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <cmath>

namespace {

constexpr int kFrameLength = 384;

/// Creates a frame of MPEG layer 1 with 384 samples at 48 kHz. Consecutive frames give a continuous tone of
/// 375 Hz with a level of 0.25.
std::string MakeFrame() {
    std::string bits;
    // Appends the lowest `count` bits of the value, the highest of them first. For example,
    // `add(14, 4)` appends 1110.
    const auto add = [&](unsigned value, int count) {
        while (count-- > 0)
            bits += static_cast<char>('0' + (value >> count & 1));
    };
    add(0xFFFFC4C0, 32);      // 384 kbit/s, one channel
    add(14, 4);               // samples of 15 bits in the lowest of 32 bands
    bits.append(31 * 4, '0'); // no samples in the other bands
    add(3, 6);                // scale factor 1
    // The samples follow the pattern + + - -, which is a sine wave read at 45, 135, 225 and 315
    // degrees. Its peak is the square root of 2 times higher than these samples, hence the
    // division.
    const int level = static_cast<int>(0x4000 * 0.25 / std::sqrt(2));
    // Samples are stored with an offset of 0x4000. The pattern repeats after 4 band samples, or
    // 128 output samples, and 48000 / 128 = 375 Hz. The 12 samples hold three whole periods, so
    // the next frame continues the wave without a break.
    for (int i = 0; i < 12; ++i)
        add(static_cast<unsigned>(0x4000 + (i / 2 % 2 == 0 ? level : -level)), 15);

    std::string frame(384, '\0');
    for (std::size_t i = 0; i < bits.size(); ++i)
        frame[i / 8] = static_cast<char>(frame[i / 8] | (bits[i] - '0') << (7 - i % 8));
    return frame;
}

std::string MakeFrames(int count) {
    std::string frames;
    for (int i = 0; i < count; ++i)
        frames += MakeFrame();
    return frames;
}

// Reverses the little-endian bytes and keeps the last `width` of them, which must be at most 4.
// The number 0x0104 with a width of 3 becomes 00 01 04.
std::string MakeBigEndian(int number, int width) {
    std::string bytes = ToBinary(number);
    return {bytes.rend() - width, bytes.rend()};
}

VoSampleBuffer Load(const std::string& file) {
    VoMemoryStream stream = MakeStream(file);
    return VoLoadMPEG(stream);
}

/// A stream that counts how often it is read.
class CountingStream final : public VoStream {
public:
    explicit CountingStream(const std::string& text) : stream_(MakeStream(text)) {}

    std::size_t Read(std::span<std::byte> buffer) override {
        // Counts calls and not bytes, which makes reading in tiny pieces visible.
        ++readCount;
        return stream_.Read(buffer);
    }
    void Seek(std::int64_t offset, VoSeekOrigin origin) override { stream_.Seek(offset, origin); }
    std::int64_t GetPosition() override { return stream_.GetPosition(); }
    std::int64_t GetSize() override { return stream_.GetSize(); }

    int readCount = 0;

private:
    VoMemoryStream stream_;
};

/// Creates a packet of an MPEG program stream.
std::string MakePacket(unsigned char code, const std::string& content) {
    // The length of 3 is needed because a string made from the bare literal would end at its first
    // zero byte. The packet length has 16 bits, so the content must be shorter than 64 KiB.
    return std::string("\0\0\1", 3) + static_cast<char>(code) +
           MakeBigEndian(static_cast<int>(content.size()), 2) + content;
}

} // namespace

TEST(MPEGFile, DecodesToTheEnd) {
    VoSampleBuffer sound = Load(MakeFrames(500));
    EXPECT_EQ(sound.GetSampleRate(), 48000);
    EXPECT_EQ(sound.GetBitDepth(), 16);
    ASSERT_EQ(sound.GetChannelCount(), 1);
    ASSERT_EQ(sound.GetLength(), 500 * kFrameLength);
    EXPECT_NEAR(sound.ComputePeak(), 0.25, 0.01);
    int crossings = 0;
    // Looks at one second from the middle of the sound, away from its start and end. A tone of 375
    // Hz rises through zero 375 times in it, and a break between frames would change this count or
    // the peak.
    for (int i = 96'000; i < 144'000; ++i)
        crossings += sound[0][i - 1] < 0 && sound[0][i] >= 0;
    EXPECT_EQ(crossings, 375);
}

TEST(MPEGFile, SkipsTagsAndContainers) {
    const std::string frames = MakeFrames(4);
    const std::string tag = "TAG" + std::string(125, 'x');
    // Each file has four frames that count. The size in an ID3 tag uses 7 bits per byte, so 0x0104
    // means 128 + 4 = 132 and not 260. The filler 0xFF resembles the start of a frame and must be
    // skipped by size. In the RIFF file, the chunk of 3 bytes is followed by a padding byte, and
    // the frames after the "data" chunk don't count. A "data" size of 0 means that the sound
    // continues to the end.
    const struct {
        const char* name;
        std::string file;
    } cases[] = {
        {"only frames", frames},
        {"junk before, a tag after", std::string(1000, 'j') + frames + tag},
        {"tag before",
         "ID3\4" + std::string(3, '\0') + MakeBigEndian(0x0104, 3) + std::string(132, '\xFF') + frames},
        {"isolated frame header after", frames + "junk" + frames.substr(0, 4) + std::string(2000, 'j')},
        {"INFO header before", "INFO" + MakeBigEndian(300, 4) + std::string(300, '\xFF') + frames},
        {"RIFF file", "RIFF\1\1\1\1WAVELIST" + ToBinary(3) + std::string("odd", 4) + "data" +
                          ToBinary(4 * kFrameLength) + frames + frames},
        {"unfinished RIFF file", "RIFF" + ToBinary(0) + "WAVEdata" + ToBinary(0) + frames},
    };
    for (const auto& [name, file] : cases) {
        SCOPED_TRACE(name);
        VoSampleBuffer sound = Load(file);
        EXPECT_EQ(sound.GetLength(), 4 * kFrameLength);
        EXPECT_NEAR(sound.ComputePeak(), 0.25, 0.01);
    }
}

TEST(MPEGFile, ReportsGapsAndTruncation) {
    const std::string tag = "TAG" + std::string(125, 'x'),
                      otherTag = "APETAGEX" + ToBinary(2000, 8, 1, 1 << 31, 0, 0) + "contents",
                      picture =
                          "APETAGEX" + ToBinary(2000, 60'000, 1, 1 << 31, 0, 0) + std::string(60'000, ' ');
    // Known tags between frames aren't gaps, even if they are as large as a picture. The letter
    // "c" is the size byte of the ID3 tag, 99. Unknown bytes are a gap, but the frames after it
    // are still decoded.
    const struct {
        std::string between;
        bool isGap;
    } cases[] = {{"", false},
                 {tag, false},
                 {"ID3\4" + std::string(5, '\0') + "c" + std::string(99, 'x'), false},
                 {otherTag, false},
                 {picture, false},
                 {std::string(900, 'x'), true}};
    for (const auto& [between, isGap] : cases) {
        SCOPED_TRACE(between.substr(0, 9));
        const std::string file = MakeFrames(5) + between + MakeFrames(5);
        VoMemoryStream stream = MakeStream(file);
        VoMPEGDecoder decoder(stream, VoMPEGDecoder::SampleFormat::kFloat);
        EXPECT_EQ(decoder.MeasureLength(), 10 * kFrameLength);
        EXPECT_EQ(decoder.HasGaps(), isGap);
        EXPECT_FALSE(decoder.IsTruncated());
        EXPECT_EQ(Load(file).GetLength(), 10 * kFrameLength);
    }
    // A single frame after a gap is valid if it is the last one.
    for (const std::string& end : {std::string(), tag})
        EXPECT_EQ(Load(MakeFrames(5) + std::string(900, 'x') + MakeFrame() + end).GetLength(),
                  6 * kFrameLength);
    // Both a frame that breaks off and a long run of zeros count as truncation. Neither adds
    // samples to the five whole frames.
    for (const std::string& rest : {MakeFrame().substr(0, 99), std::string(100'000, '\0')}) {
        const std::string file = MakeFrames(5) + rest;
        VoMemoryStream stream = MakeStream(file);
        VoMPEGDecoder decoder(stream, VoMPEGDecoder::SampleFormat::kFloat);
        EXPECT_EQ(decoder.MeasureLength(), 5 * kFrameLength);
        EXPECT_TRUE(decoder.IsTruncated());
    }
}

TEST(MPEGFile, ReadsProgramStreams) {
    const std::string frames = MakeFrames(4);
    // The cut at byte 700 lies inside the second frame, so the decoder has to join the contents of
    // two packets to get this frame.
    const std::string half = frames.substr(0, 700);
    const std::string rest = frames.substr(700);
    // A video packet full of 0xFF looks like the start of audio frames and must be skipped as a
    // whole.
    const std::string picture = MakePacket(0xE0, std::string(5000, '\xFF'));
    // This stream has the MPEG-1 layout. Its first audio packet starts with two stuffing bytes, a
    // buffer size and a time stamp, and the second one has only the byte 0x0F before its audio.
    // Zeros between packets are allowed.
    const std::string first = std::string("\0\0\1\xBA\x21", 5) + std::string(7, '\1') + picture +
                              MakePacket(0xC0, "\xFF\xFF\x60\x04\x21" + std::string(4, '\1') + half) +
                              std::string(20, '\0') + picture + MakePacket(0xC0, "\x0F" + rest) +
                              std::string("\0\0\1\xB9", 4);
    // This stream has the MPEG-2 layout. The lowest three bits of 0xFA announce two stuffing
    // bytes, and the third byte of each audio packet gives the length of the remaining header. The
    // packet 0xC1 belongs to a second audio stream, whose frames must not be added to those of the
    // first one.
    const std::string second = std::string("\0\0\1\xBA\x44", 5) + std::string(8, '\1') + "\xFA??" + picture +
                               MakePacket(0xC0, "\x80\x80\x05" + std::string(5, '\1') + half) +
                               MakePacket(0xC1, frames) + MakePacket(0xC0, std::string("\x80\0\0", 3) + rest);
    EXPECT_EQ(Load(first).GetLength(), 4 * kFrameLength);
    EXPECT_EQ(Load(second).GetLength(), 4 * kFrameLength);
    // The end code of the first stream doesn't end the file, so the frames of both streams are
    // decoded.
    VoSampleBuffer both = Load(first + second);
    EXPECT_EQ(both.GetLength(), 8 * kFrameLength);
    EXPECT_NEAR(both.ComputePeak(), 0.25, 0.01);

    // In an incomplete download, missing parts are full of zeros.
    constexpr int kMissingBytes = 2 << 20;
    CountingStream incomplete(first + std::string(kMissingBytes, '\0') + second);
    EXPECT_EQ(VoLoadMPEG(incomplete).GetLength(), 8 * kFrameLength);
    // The 2 MiB of zeros allow about 20,000 calls, so a call has to read at least 100 bytes on
    // average.
    EXPECT_LT(incomplete.readCount, kMissingBytes / 100) << "reading byte by byte would take minutes";
}

TEST(MPEGFile, ReportsInvalidFiles) {
    const std::string pack("\0\0\1\xBA\x21\1\1\1\1\1\1\1", 12);
    // Some files contain valid frames and must still be rejected, because their start identifies
    // AAC or M4A audio or because an ID3 tag or chunk claims to be larger than the file. A program
    // stream without audio data gives a different message than a file without a recognizable
    // start.
    const struct {
        std::string file;
        std::string detail;
    } cases[] = {
        {"", "Error initializing MPEG decoder."},
        {std::string(5000, 'x'), "Error initializing MPEG decoder."},
        {"\xFF\xF1 AAC" + MakeFrames(4), "Error initializing MPEG decoder."},
        {std::string(4, '\0') + "ftypM4A " + MakeFrames(4), "Error initializing MPEG decoder."},
        {"ID3\4" + std::string("\0\0\x7F\x7F\x7F\x7F", 6) + MakeFrames(4),
         "Error initializing MPEG decoder."},
        {"RIFF    WAVEdata" + ToBinary(100) + std::string(100, 'x'), "Error initializing MPEG decoder."},
        {"RIFF    WAVELIST" + ToBinary(-1) + MakeFrames(4), "Invalid MPEG header in WAVe file."},
        {pack, "MPEG stream header error."},
        {pack + MakePacket(0xE0, MakeFrames(4)), "MPEG stream header error."},
        {pack + MakePacket(0xC0, "\xFF\xFF"), "MPEG stream header error."},
    };
    for (const auto& [file, detail] : cases)
        ExpectError([&broken = file] { Load(broken); }, "Invalid file contents. " + detail, kVoBadData);
}
