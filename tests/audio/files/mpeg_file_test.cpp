#include "audio/files/audio_file.h"
#include "audio/files/mpeg_decoder.h"
#include "support/binary_text.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <cmath>

namespace {

constexpr int kFrameLength = 384;

/// A frame of layer 1: 384 samples at 48 kHz, the part of a steady tone of 375 Hz with a level of a quarter.
std::string Frame() {
    std::string bits;
    const auto add = [&](unsigned value, int count) {
        while (count-- > 0)
            bits += static_cast<char>('0' + (value >> count & 1));
    };
    add(0xFFFFC4C0, 32);      // 384 kbit/s, one channel
    add(14, 4);               // the lowest of 32 bands has samples of 15 bits,
    bits.append(31 * 4, '0'); // the others have none
    add(3, 6);                // unscaled
    const int level = static_cast<int>(0x4000 * 0.25 / std::sqrt(2));
    for (int i = 0; i < 12; ++i)
        add(static_cast<unsigned>(0x4000 + (i / 2 % 2 == 0 ? level : -level)), 15);

    std::string frame(384, '\0');
    for (std::size_t i = 0; i < bits.size(); ++i)
        frame[i / 8] = static_cast<char>(frame[i / 8] | (bits[i] - '0') << (7 - i % 8));
    return frame;
}

std::string Frames(int count) {
    std::string frames;
    for (int i = 0; i < count; ++i)
        frames += Frame();
    return frames;
}

std::string BigEndian(int number, int width) {
    std::string bytes = BinaryText(number);
    return {bytes.rend() - width, bytes.rend()};
}

VoSampleBuffer Load(const std::string& file) {
    VoMemoryStream stream = StreamOf(file);
    return VoLoadMPEG(stream);
}

/// A packet of a program stream with its start code.
std::string Packet(unsigned char code, const std::string& content) {
    return std::string("\0\0\1", 3) + static_cast<char>(code) +
           BigEndian(static_cast<int>(content.size()), 2) + content;
}

} // namespace

TEST(MPEGFile, DecodesToTheEnd) {
    VoSampleBuffer sound = Load(Frames(500));
    EXPECT_EQ(sound.GetSampleRate(), 48000);
    EXPECT_EQ(sound.GetBits(), 16);
    ASSERT_EQ(sound.GetChannelCount(), 1);
    ASSERT_EQ(sound.GetLength(), 500 * kFrameLength);
    EXPECT_NEAR(sound.ComputePeak(), 0.25, 0.01);
    int crossings = 0;
    for (int i = 96'000; i < 144'000; ++i)
        crossings += sound[0][i - 1] < 0 && sound[0][i] >= 0;
    EXPECT_EQ(crossings, 375);
}

TEST(MPEGFile, FindsTheSoundInItsWrappings) {
    const std::string frames = Frames(4);
    const std::string tag = "TAG" + std::string(125, 'x');
    const struct {
        const char* name;
        std::string file;
    } cases[] = {
        {"nothing around it", frames},
        {"junk before, a tag behind", std::string(1000, 'j') + frames + tag},
        {"tag before",
         "ID3\4" + std::string(3, '\0') + BigEndian(0x0104, 3) + std::string(132, '\xFF') + frames},
        {"something like a frame behind", frames + "junk" + frames.substr(0, 4) + std::string(2000, 'j')},
        {"information before", "INFO" + BigEndian(300, 4) + std::string(300, '\xFF') + frames},
        {"RIFF file", "RIFF\1\1\1\1WAVELIST" + BinaryText(3) + std::string("odd", 4) + "data" +
                          BinaryText(4 * kFrameLength) + frames + frames},
        {"RIFF file that was never finished", "RIFF" + BinaryText(0) + "WAVEdata" + BinaryText(0) + frames},
    };
    for (const auto& [name, file] : cases) {
        SCOPED_TRACE(name);
        VoSampleBuffer sound = Load(file);
        EXPECT_EQ(sound.GetLength(), 4 * kFrameLength);
        EXPECT_NEAR(sound.ComputePeak(), 0.25, 0.01);
    }
}

TEST(MPEGFile, TellsWhatCannotBeDecoded) {
    const std::string tag = "TAG" + std::string(125, 'x'),
                      otherTag = "APETAGEX" + BinaryText(2000, 8, 1, 1 << 31, 0, 0) + "contents",
                      picture =
                          "APETAGEX" + BinaryText(2000, 60'000, 1, 1 << 31, 0, 0) + std::string(60'000, ' ');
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
        const std::string file = Frames(5) + between + Frames(5);
        VoMemoryStream stream = StreamOf(file);
        VoMPEGDecoder decoder(stream, VoMPEGDecoder::Samples::kFloat);
        EXPECT_EQ(decoder.Measure(), 10 * kFrameLength);
        EXPECT_EQ(decoder.HasGaps(), isGap);
        EXPECT_FALSE(decoder.IsCut());
        EXPECT_EQ(Load(file).GetLength(), 10 * kFrameLength);
    }
    for (const std::string& end : {std::string(), tag}) // a single frame may be the last one
        EXPECT_EQ(Load(Frames(5) + std::string(900, 'x') + Frame() + end).GetLength(), 6 * kFrameLength);
    for (const std::string& rest : {Frame().substr(0, 99), std::string(100'000, '\0')}) {
        const std::string file = Frames(5) + rest;
        VoMemoryStream stream = StreamOf(file);
        VoMPEGDecoder decoder(stream, VoMPEGDecoder::Samples::kFloat);
        EXPECT_EQ(decoder.Measure(), 5 * kFrameLength);
        EXPECT_TRUE(decoder.IsCut());
    }
}

TEST(MPEGFile, UnpacksProgramStreams) {
    const std::string frames = Frames(4);
    const std::string half = frames.substr(0, 700);
    const std::string rest = frames.substr(700);
    const std::string picture = Packet(0xE0, std::string(5000, '\xFF'));
    const std::string first = std::string("\0\0\1\xBA\x21", 5) + std::string(7, '\1') + picture +
                              Packet(0xC0, "\xFF\xFF\x60\x04\x21" + std::string(4, '\1') + half) + picture +
                              Packet(0xC0, "\x0F" + rest) + std::string("\0\0\1\xB9", 4);
    const std::string second = std::string("\0\0\1\xBA\x44", 5) + std::string(8, '\1') + "\xFA??" + picture +
                               Packet(0xC0, "\x80\x80\x05" + std::string(5, '\1') + half) +
                               Packet(0xC1, frames) + Packet(0xC0, std::string("\x80\0\0", 3) + rest);
    EXPECT_EQ(Load(first).GetLength(), 4 * kFrameLength);
    EXPECT_EQ(Load(second).GetLength(), 4 * kFrameLength);
    VoSampleBuffer both = Load(first + second);
    EXPECT_EQ(both.GetLength(), 8 * kFrameLength);
    EXPECT_NEAR(both.ComputePeak(), 0.25, 0.01);
}

TEST(MPEGFile, SaysWhatIsWrongWithAFile) {
    const std::string pack("\0\0\1\xBA\x21\1\1\1\1\1\1\1", 12);
    const struct {
        std::string file;
        std::string detail;
    } cases[] = {
        {"", "Error initializing MPEG decoder."},
        {std::string(5000, 'x'), "Error initializing MPEG decoder."},
        {"ID3\4" + std::string("\0\0\x7F\x7F\x7F\x7F", 6) + Frames(4), "Error initializing MPEG decoder."},
        {"RIFF    WAVEdata" + BinaryText(100) + std::string(100, 'x'), "Error initializing MPEG decoder."},
        {"RIFF    WAVELIST" + BinaryText(-1) + Frames(4), "Invalid MPEG header in WAVe file."},
        {pack, "MPEG stream header error."},
        {pack + Packet(0xE0, Frames(4)), "MPEG stream header error."},
        {pack + Packet(0xC0, "\xFF\xFF"), "MPEG stream header error."},
    };
    for (const auto& [file, detail] : cases)
        ExpectError([&broken = file] { Load(broken); }, "Invalid file contents. " + detail, kVoBadData);
}
