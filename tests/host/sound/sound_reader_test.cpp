/*
 * Checks how sound files, pipes and the standard input are read, how wave files are written, and
 * how an effect's latency is removed. Small WAVE files are built byte by byte, longer ones are
 * encoded with libsndfile; both are strings in which a test patches header fields, cuts the end or
 * appends data before writing them to a temporary folder. They are read at once, in blocks or
 * through a reader thread, and frames, samples and messages are compared. Pipes need a second
 * thread as writer, because opening one waits for the other end.
 */
#include "host/sound/sound_reader.h"

#include "host/plugins.h"
#include "host/sound/sound_threads.h"
#include "host/sound/wave_writer.h"
#include "support/binary_text.h"
#include "support/environment.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <sndfile.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <thread>

namespace {

// Puts the lowest byte first and drops what doesn't fit: 96000 in four bytes becomes 00 77 01 00.
// Negative samples work too, as their low bytes are the same in two's complement. At most eight
// bytes can be asked for, since a shift by 64 bits is undefined.
std::string ToLittleEndian(std::uint64_t value, std::size_t byteCount) {
    std::string text;
    for (std::size_t i = 0; i < byteCount; ++i)
        text += static_cast<char>(value >> 8 * i);
    return text;
}

/// Returns a WAVE file with two frames of integer samples: c / 16 and -c / 16 in channel c.
std::string CreateWave(unsigned channels, unsigned bits, std::uint32_t declaredLength) {
    // The header has 44 bytes, and the tests patch it by offset: 4 is the RIFF size, 24 the sample
    // rate, 32 the frame size, 34 the bits per sample, 36 the data chunk and 40 its size. The
    // declared length goes into both size fields, so the RIFF size leaves out the other 36 bytes
    // unless a test replaces it.
    const unsigned frameSize = channels * bits / 8;
    std::string wave = "RIFF" + ToLittleEndian(declaredLength, 4) + "WAVEfmt " + ToLittleEndian(16, 4) +
                       ToLittleEndian(1, 2) + ToLittleEndian(channels, 2) + ToLittleEndian(96000, 4) +
                       ToLittleEndian(96000 * frameSize, 4) + ToLittleEndian(frameSize, 2) +
                       ToLittleEndian(bits, 2) + "data" + ToLittleEndian(declaredLength, 4);
    // Full scale is 2 to the power of bits - 1, so c / 16 is c shifted by bits - 5: channel 1 gets
    // 2048 of 32768 with 16 bits. This holds for up to 16 channels.
    for (const int sign : {1, -1})
        for (unsigned channel = 0; channel < channels; ++channel)
            wave += ToLittleEndian(static_cast<std::uint64_t>(sign * (std::int64_t{channel} << (bits - 5))),
                                   bits / 8);
    return wave;
}

// Compares exactly, since sixteenths have no rounding error in a float. Channel 0 compares 0 with
// -0, which are equal. A failed assertion ends only this function.
void ExpectWaveSamples(const VoSound& sound, int channels) {
    EXPECT_EQ(sound.sampleRate, 96000);
    ASSERT_EQ(sound.GetChannelCount(), channels);
    ASSERT_EQ(sound.GetLength(), 2);
    for (std::size_t i = 0; i < sound.channels.size(); ++i)
        EXPECT_EQ(sound.channels[i], (std::vector{static_cast<float>(i) / 16, static_cast<float>(i) / -16}));
}

/// Writes a sound file with libsndfile, and returns its content. Channel c contains a sine tone with the
/// amplitude (c + 1) / 10.
std::string CreateSoundFile(const std::string& path, int format, int channels, int rate = 44100,
                            double seconds = 0.5) {
    // The defaults give 22050 frames, the number that several tests expect. The file stays at the
    // path, where callers often overwrite it with a changed copy.
    const int frames = static_cast<int>(seconds * rate);
    SF_INFO info{0, rate, channels, format, 0, 0};
    SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> samples;
    for (int i = 0; i < frames; ++i)
        for (int channel = 0; channel < channels; ++channel)
            samples.push_back(static_cast<float>(0.1 * (channel + 1) * std::sin(400.0 * i / rate)));
    sf_writef_float(file, samples.data(), frames);
    sf_close(file);
    return ReadWholeFile(path);
}

TEST(SoundReader, ReadsWaveFilesOfVariousPrograms) {
    const VoTemporaryFolder folder;
    for (const auto& [channels, bits] : {std::pair{1, 16}, {2, 24}, {12, 32}}) {
        WriteWholeFile(folder / "take.wav",
                       CreateWave(channels, bits, static_cast<unsigned>(channels * bits / 4)));
        ExpectWaveSamples(VoReadSoundFile((folder / "take.wav").string()), channels);
    }
    // The frame size stays at 8 bytes while the header now says 24 bits: each sample fills the
    // upper three of its four bytes, so the values don't change.
    WriteWholeFile(folder / "take.wav", CreateWave(2, 32, 16).replace(34, 2, ToLittleEndian(24, 2)));
    ExpectWaveSamples(VoReadSoundFile((folder / "take.wav").string()), 2);
    std::string waveWithWrongFrameSize = CreateWave(2, 16, 8);
    waveWithWrongFrameSize.replace(32, 2, ToLittleEndian(2, 2)); // the size of a sample
    WriteWholeFile(folder / "take.wav", waveWithWrongFrameSize);
    ExpectWaveSamples(VoReadSoundFile((folder / "take.wav").string()), 2);
}

TEST(SoundReader, EndsAtTheOriginalEndOfAFileThatGrows) {
    const VoTemporaryFolder folder;
    const std::string wave = CreateSoundFile(folder / "take.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_24, 1, 1000);
    // The 500 frames take 1500 bytes. Without the last 301, 1199 bytes remain: 399 whole frames
    // and two bytes.
    WriteWholeFile(folder / "take.wav", wave.substr(0, wave.size() - 301)); // ends in the middle of a sample
    VoSoundReader file(folder / "take.wav");
    VoSound buffer;
    file.Read(buffer, 500);
    EXPECT_EQ(buffer.GetLength(), 399);
    WriteWholeFile(folder / "take.wav", wave);
    // The reader has to remember that it met the end, even though the file is complete now.
    file.Read(buffer, 500);
    EXPECT_EQ(buffer.GetLength(), 0) << "the rest would begin in the middle of a sample";
}

TEST(SoundReader, ReadsPipesWithUnknownLength) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::uint32_t declaredLength : {0xFFFFFFFFu, 0x7FFFF000u, 0u}) {
        const std::jthread recorder([&] { WriteWholeFile(pipe, CreateWave(2, 24, declaredLength)); });
        ExpectWaveSamples(VoReadSoundFile(pipe), 2);
    }
    std::string compressed = CreateSoundFile(pipe + ".wav", SF_FORMAT_WAV | SF_FORMAT_IMA_ADPCM, 2);
    for (const std::size_t size : {std::size_t{4}, compressed.find("data") + 4})
        compressed.replace(size, 4, 4, '\xFF');
    {
        const std::jthread recorder([&] { WriteWholeFile(pipe, compressed); });
        VoSoundReader file(pipe);
        VoSound sound;
        file.Read(sound, 30'000);
        // The encoder fills whole blocks, so there may be more than the 22050 frames that were
        // written.
        EXPECT_GE(sound.GetLength(), 22050);
        EXPECT_EQ(file.GetWarning(), "");
    }
    // Other data after the declared end isn't part of the sound. But if more samples follow, they are read,
    // because the declared length has overflowed.
    const std::string rest(7998, '\0'), loud(7998, 'M');
    for (const std::string& next : {"LIST" + ToLittleEndian(0, 4), "LIST" + ToLittleEndian(7998, 4) + rest,
                                    CreateWave(2, 24, 0xFFFFFFFF) + rest, "ID3\3" + rest, rest, loud}) {
        const std::jthread recorder([&] { WriteWholeFile(pipe, CreateWave(2, 24, 12) + next); });
        VoSound sound = VoReadSoundFile(pipe);
        // Only the bare zeros and the loud bytes are exactly as long as rest. They add 7998 / 6 =
        // 1333 frames to the two declared ones, which gives 1335.
        EXPECT_EQ(sound.GetLength(), next.size() == rest.size() ? 1335 : 2);
        sound.Resize(2);
        ExpectWaveSamples(sound, 2);
    }
}

TEST(SoundReader, ReadsIncompleteRecordingsWithAWarning) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.wav").string();
    const std::string truncatedWarning =
                          "\"" + path + "\" is shorter than its header says: only the existing part is used.",
                      unfinishedWarning = "The header of \"" + path +
                                          "\" doesn't give the length: the file is read to its end.";
    const std::string complete = CreateWave(2, 24, 12);
    // The patched RIFF sizes decide how a data size of 0 is understood. 36 leaves no room for
    // samples that are nevertheless there, so the recording is unfinished; 44 covers exactly the
    // 8-byte LIST chunk after an empty sound, so the sound is taken as empty without a warning.
    const struct {
        std::string content, warning;
        int frames = 2;
    } cases[] = {
        {complete, ""},
        {complete + "LIST" + ToLittleEndian(0, 4), ""},
        {CreateWave(2, 24, 24), truncatedWarning},
        {CreateWave(2, 24, 0), unfinishedWarning},
        {CreateWave(2, 24, 0xFFFFFFFF), unfinishedWarning},
        {complete.substr(0, 4) + ToLittleEndian(36, 4) + CreateWave(2, 24, 0).substr(8), unfinishedWarning},
        // An empty sound, followed by another chunk
        {complete.substr(0, 4) + ToLittleEndian(44, 4) + CreateWave(2, 24, 0).substr(8, 36) + "LIST" +
             ToLittleEndian(0, 4),
         "", 0},
    };
    for (const auto& [content, warning, frames] : cases) {
        SCOPED_TRACE(warning);
        WriteWholeFile(path, content);
        VoSoundReader file(path);
        VoSound sound;
        file.Read(sound, 1000);
        EXPECT_EQ(file.GetWarning().ToUTF8(), warning);
        EXPECT_EQ(file.GetLength(), frames);
        if (frames > 0)
            ExpectWaveSamples(sound, 2);
    }
    // The size of a pipe is unknown, so the warning appears only at the end.
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::jthread sender([&] { WriteWholeFile(pipe, CreateWave(2, 24, 24)); });
    VoSoundReader file(pipe);
    VoSound sound;
    file.Read(sound, 1000);
    ExpectWaveSamples(sound, 2);
    EXPECT_FALSE(file.GetWarning().IsEmpty());
}

struct ReadingResult {
    std::int64_t frames = 0;
    std::string message;    ///< the warning or error, with "F" instead of the path
    bool isRefused = false; ///< whether reading failed
};
// Writes the content to path and reads it in blocks until an empty one marks the end. Only then is
// the warning fetched, as some problems are found late. After an exception, the frames counted so
// far are kept and the message is that of the error.
ReadingResult ReadThroughThread(const std::string& path, const std::string& content) {
    WriteWholeFile(path, content);
    ReadingResult result;
    try {
        VoSoundReader file(path);
        VoReaderThread thread(file, 5000);
        VoSound buffer;
        for (thread.Read(buffer); buffer.GetLength() > 0; thread.Read(buffer))
            result.frames += buffer.GetLength();
        result.message = file.GetWarning().ToUTF8();
        // A length that is known must agree with what was read, unless a warning explains the
        // difference.
        if (result.message.empty()) {
            EXPECT_EQ(file.GetLength().value_or(result.frames), result.frames);
        }
    } catch (const VoException& failure) {
        result.message = failure.GetMessage().ToUTF8();
        result.isRefused = true;
    }
    if (const auto name = result.message.find(path); name != std::string::npos)
        result.message.replace(name, path.size(), "F");
    return result;
}

TEST(SoundReader, ReadsAllSoundsOfAJoinedFile) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "radio").string();
    constexpr int kVorbis = SF_FORMAT_OGG | SF_FORMAT_VORBIS, kOpus = SF_FORMAT_OGG | SF_FORMAT_OPUS,
                  kLayer3 = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    const std::string vorbis = CreateSoundFile(path, kVorbis, 2),
                      opus = CreateSoundFile(path, kOpus, 2, 48000),
                      other = CreateSoundFile(path, kVorbis, 1, 32000),
                      layer3 = CreateSoundFile(path, kLayer3, 2);
    // The second sound has to take on the rate of the first. The mono one has 16000 frames at
    // 32000 Hz; unconverted, the total would be about 6000 below twice the first sound, beyond the
    // tolerance of 4000, which leaves room for what the encoders add.
    for (const auto& [first, second] :
         {std::pair{vorbis, vorbis}, {vorbis, other}, {opus, opus}, {layer3, layer3}}) {
        const ReadingResult single = ReadThroughThread(path, first),
                            both = ReadThroughThread(path, first + second);
        EXPECT_EQ(both.message, "");
        EXPECT_GE(single.frames, 22050);
        EXPECT_NEAR(static_cast<double>(both.frames), 2.0 * static_cast<double>(single.frames), 4000);
    }
    WriteWholeFile(path, vorbis + other); // first stereo, then mono
    const VoSound sound = VoReadSoundFile(path);
    // These frames lie behind the 22050 of the first sound. The stereo file has a different
    // amplitude in each channel, so equal ones show that the mono sound was copied to both.
    for (int i = 30'000; i < 40'000; ++i)
        ASSERT_EQ(sound.channels[0][i], sound.channels[1][i]);
    EXPECT_EQ(ReadThroughThread(path, vorbis + opus.substr(0, opus.size() - 99)).message,
              "\"F\" is incomplete: only the existing part is used.");
}

TEST(SoundReader, ConvertsVorbisChannelsToTheOrderOfWave) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "surround.ogg").string();
    // Each list gives, for the channels in WAVE order, their position in a Vorbis frame. With
    // three channels, Vorbis has the centre in the middle and WAVE at the end, hence 0, 2, 1.
    for (const auto& order :
         {std::vector<std::size_t>{0, 2, 1}, {0, 1, 2, 3}, {0, 2, 1, 5, 3, 4}, {0, 2, 1, 7, 5, 6, 3, 4}}) {
        const std::size_t count = order.size();
        CreateSoundFile(path, SF_FORMAT_OGG | SF_FORMAT_VORBIS, static_cast<int>(count));
        SF_INFO info{};
        SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
        std::vector<float> samples(20000 * count);
        sf_readf_float(file, samples.data(), 20000);
        sf_close(file);
        const VoSound sound = VoReadSoundFile(path);
        // i - i % count is the start of the frame. With three channels, i = 4 is channel 1 of
        // frame 1 and is compared with sample 3 + 2 = 5.
        for (std::size_t i = 0; i < samples.size(); ++i)
            ASSERT_EQ(sound.channels[i % count][i / count], samples[i - i % count + order[i % count]]);
    }
}

TEST(SoundReader, DistinguishesTruncatedAndDamagedFLACFiles) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.flac").string(), tag = "TAG" + std::string(125, ' ');
    const std::string complete = CreateSoundFile(path, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2);
    // The copies differ only in a few bytes: damage in the middle of the audio, or another frame
    // count in the header. That count is the lower 36 bits of the five bytes at offset 21, while
    // the upper four, F, belong to the sample size and have to stay.
    std::string damaged = complete, streamed = complete, recorded = complete;
    damaged.replace(damaged.size() / 2, 3, "???");
    streamed.replace(21, 5, std::string("\xF0\0\0\0\0", 5));   // unknown length
    recorded.replace(21, 5, std::string("\xF0\x20\0\0\0", 5)); // placeholder from a WAVE file
    const std::string truncated = complete.substr(0, complete.size() * 2 / 3);
    std::string empty = streamed.substr(0, 26) + "\xD4\x1D\x8C\xD9\x8F" +
                        std::string("\0\xB2\4\xE9\x80\t\x98\xEC\xF8\x42\x7E", 11);
    // Sets the flag of the last metadata block, because nothing follows the 42 bytes of this file.
    empty[4] = '\x80';
    const struct {
        std::string content, message;
        bool isComplete = false;
    } cases[] = {
        {complete + tag, "", true},
        {complete + std::string(10000, '\0'), "", true},
        {streamed, "", true},
        {recorded, "", true},
        {streamed + tag, "", true},
        {"ID3\4" + std::string(4, '\0') + "\1\2" + std::string(130, '\xFF') + complete, "", true},
        {empty, ""},
        {truncated, "\"F\" is shorter than its header says: only the existing part is used."},
        {truncated + std::string(10000, '\0'),
         "\"F\" is shorter than its header says: only the existing part is used."},
        {streamed.substr(0, truncated.size()),
         "The header of \"F\" doesn't give the length: the file is read to its end."},
        {damaged, "\"F\" is damaged and can't be read to its end."},
    };
    for (const auto& [content, message, isComplete] : cases) {
        const ReadingResult result = ReadThroughThread(path, content);
        EXPECT_EQ(result.message, message);
        EXPECT_EQ(result.frames == 22050, isComplete);
        // Damage in the middle is the one case that ends in an exception; a missing end gives only
        // a warning.
        EXPECT_EQ(result.isRefused, content == damaged);
    }
}

TEST(SoundReader, SkipsDamagedMPEGFrames) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.mp3").string();
    const std::string complete = CreateSoundFile(path, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2);
    EXPECT_EQ(ReadThroughThread(path, complete.substr(0, complete.size() / 2)).message,
              "\"F\" is shorter than its header says: only the existing part is used.");
    // One and a half sounds make about 33000 frames. More than 25000 can be reached only if both
    // parts are decoded, since the whole sound alone has about 22050.
    const ReadingResult result =
        ReadThroughThread(path, complete.substr(0, complete.size() / 2) + std::string(999, ' ') + complete);
    EXPECT_EQ(result.message, "\"F\" is damaged: what can't be decoded is left out.");
    EXPECT_GT(result.frames, 25000);
    // A file that becomes shorter while it is read
    WriteWholeFile(path, complete + complete + complete + complete + complete);
    VoSoundReader file(path);
    // The reader was opened with the longer file, so it runs into an end that it doesn't expect.
    // The loop must still finish, with a warning.
    std::filesystem::resize_file(path, 2 * complete.size());
    VoSound buffer;
    do
        file.Read(buffer, 5000);
    while (buffer.GetLength() > 0);
    EXPECT_FALSE(file.GetWarning().IsEmpty());
}

TEST(SoundReader, RecognizesMPEGAudioOnlyByConsecutiveFrames) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    // Quiet 16-bit samples without a header. The first one is -1, which looks like the start of a frame.
    std::string constant, noise("\xFF\xFF\0\0", 4);
    for (unsigned i = 0, random = 1; i < 50'000; ++i) {
        // The generator is fixed, so each run has the same noise. Its top two bits minus 2 give
        // samples from -2 to 1, and each -1 becomes FF FF, like the start of a frame.
        random = random * 1664525 + 1013904223;
        noise += ToLittleEndian(static_cast<std::uint64_t>(random >> 30) - 2, 2);
        constant += std::string("\xFF\xFF\0\0", 4);
    }
    for (const std::string& samples : {noise, constant, noise.substr(0, 4000)})
        EXPECT_TRUE(ReadThroughThread(path, samples).isRefused);
    const std::string complete = CreateSoundFile(path, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2);
    for (const std::string& sound : {complete.substr(0, 2000), complete.substr(0, 100) + complete})
        EXPECT_GT(ReadThroughThread(path, sound).frames, 0);
}

TEST(SoundReader, RemovesExtremelyLoudSamplesFromMPEGAudio) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.mp3").string();
    SF_INFO info{0, 44100, 1, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 0, 0};
    SNDFILE* const sound = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> samples(20000);
    // The sine reaches ten times full scale. Only the bound of 4 is checked, not what the reader
    // puts in the place of louder samples.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = 10.0F * std::sin(static_cast<float>(i) * 0.05F);
    sf_writef_float(sound, samples.data(), std::ssize(samples));
    sf_close(sound);
    const VoSound read = VoReadSoundFile(path);
    for (const float sample : read.channels[0])
        ASSERT_LE(std::abs(sample), 4.0F);
}

TEST(SoundReader, DeterminesTheLengthOfLongFiles) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "long").string();
    constexpr std::uint32_t kSize = 3'000'000'000;
    std::string wave = CreateWave(2, 24, kSize).substr(0, 44), au = ".snd";
    for (const std::uint32_t number : {24u, kSize, 3u, 96000u, 2u}) // 3 stands for 16-bit samples
        for (int shift = 24; shift >= 0; shift -= 8)
            au += static_cast<char>(number >> shift);
    for (const auto& [header, frameSize] : {std::pair{wave, 6}, {au, 4}}) {
        WriteWholeFile(path, header);
        // Enlarges the file without writing 3 GB. The 1000 additional bytes must not be counted:
        // 3000000000 / 6 = 500000000 frames in the WAVE file.
        std::filesystem::resize_file(path, header.size() + kSize + 1000); // other data follows the sound
        const VoSoundReader file(path);
        EXPECT_EQ(file.GetLength(), kSize / frameSize);
        EXPECT_EQ(file.GetWarning(), "");
    }
    // More than 4 GB: both sizes in the header have overflowed.
    wave = CreateWave(2, 24, 12);
    WriteWholeFile(path, wave.replace(4, 4, ToLittleEndian(wave.size() - 8, 4)));
    // The data now has 2^32 + 12 bytes, of which the 32-bit field keeps 12. Only the file size
    // tells the difference: (2^32 + 12) / 6 gives 715827884 whole frames.
    std::filesystem::resize_file(path, wave.size() + (std::uint64_t{1} << 32));
    const VoSoundReader file(path);
    EXPECT_EQ(file.GetLength(), 2 + (std::int64_t{1} << 32) / 6);
    EXPECT_EQ(file.GetWarning(), "");
    // Slightly less than 4 GB: only the file size in the header has overflowed.
    constexpr std::uint32_t kAlmostFourGigabytes = 0xFFFFFFF0;
    wave = CreateWave(2, 24, kAlmostFourGigabytes).substr(0, 44);
    // The sum wraps around: 0xFFFFFFF0 + 36 leaves 20, while the data size is still right.
    WriteWholeFile(path, wave.replace(4, 4, ToLittleEndian(kAlmostFourGigabytes + 36, 4)));
    std::filesystem::resize_file(path, wave.size() + kAlmostFourGigabytes);
    const VoSoundReader almostFourGigabytes(path);
    EXPECT_EQ(almostFourGigabytes.GetLength(), kAlmostFourGigabytes / 6);
    EXPECT_EQ(almostFourGigabytes.GetWarning(), "");
    // An unfinished recording: the header doesn't contain the size yet.
    WriteWholeFile(path, CreateWave(2, 24, 0).substr(0, 44));
    std::filesystem::resize_file(path, 44 + 5'000'000'000);
    EXPECT_EQ(VoSoundReader(path).GetLength(), 5'000'000'000 / 6);
}

TEST(SoundReader, ReadsFilesWithUnusualHeaders) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    const std::string wave = CreateWave(2, 24, 12), open = CreateWave(2, 24, 0xFFFFFFFF);
    // Puts the 64-bit sizes into a ds64 chunk, and a chunk of odd length before the format: its
    // 603 bytes are followed by a padding byte, which the reader has to skip to find the format.
    const auto createRF64 = [&](std::uint64_t size) {
        return "RF64" + open.substr(4, 8) + "ds64" + ToLittleEndian(28, 4) + ToLittleEndian(size, 8) +
               ToLittleEndian(size, 8) + ToLittleEndian(size, 8) + ToLittleEndian(0, 4) + "bext" +
               ToLittleEndian(603, 4) + std::string(604, ' ') + open.substr(12);
    };
    const std::string unfinished =
        "The header of \"F\" doesn't give the length: the file is read to its end.";
    std::string au = CreateSoundFile(path, SF_FORMAT_AU | SF_FORMAT_PCM_16, 2),
                caf = CreateSoundFile(path, SF_FORMAT_CAF | SF_FORMAT_PCM_16, 2),
                alaw = CreateSoundFile(path, SF_FORMAT_WAV | SF_FORMAT_ALAW, 2);
    // replace changes au itself and the result is copied, so the order counts: the copy keeps the
    // placeholder, and au then gets the size 0.
    const std::string auWithPlaceholder = au.replace(8, 4, "\x7F\xFF\xFF\xFC");
    au.replace(8, 4, 4, '\0');
    const std::size_t cafLengthOffset = caf.find("data") + 4;
    // The size 4 covers only the edit count that precedes the samples in a CAF data chunk. The -1
    // that caf gets next is the regular value for an unknown length, so it needs no warning.
    const std::string unfinishedCAF = caf.replace(cafLengthOffset, 8, std::string(7, '\0') + '\4');
    caf.replace(cafLengthOffset, 8, 8, '\xFF');
    alaw.replace(4, 4, 4, '\0').replace(alaw.find("data") + 4, 4, 4, '\0');
    const struct {
        std::string content;
        int frames;
        std::string message;
    } cases[] = {
        {createRF64(12), 2, ""},
        {createRF64(~std::uint64_t{0}), 2, unfinished},
        {au, 22050, unfinished},
        {auWithPlaceholder, 22050, unfinished},
        {caf, 22050, ""},
        {unfinishedCAF, 22050, unfinished},
        {alaw, 22050, unfinished},
        // A file without samples is an error, unless its header declares that it is empty.
        {wave.substr(0, 44), 0, "\"F\" contains no sound."},
        {CreateWave(2, 24, 0).substr(0, 44), 0, ""},
    };
    for (const auto& [content, frames, message] : cases) {
        const ReadingResult result = ReadThroughThread(path, content);
        EXPECT_EQ(result.frames, frames);
        EXPECT_EQ(result.message, message);
    }
    // Formats in which an empty sound can't be distinguished from an unfinished recording
    for (const int format : {SF_FORMAT_AU | SF_FORMAT_PCM_16, SF_FORMAT_AIFF | SF_FORMAT_PCM_16,
                             SF_FORMAT_CAF | SF_FORMAT_PCM_16, SF_FORMAT_OGG | SF_FORMAT_VORBIS}) {
        // Writes no frames at all. Opening such a file succeeds and reports the length 0; the
        // error comes only with reading.
        const ReadingResult result = ReadThroughThread(path, CreateSoundFile(path, format, 2, 44100, 0));
        EXPECT_EQ(result.message, "\"F\" contains no sound.") << format;
        EXPECT_EQ(VoSoundReader(path).GetLength(), 0) << format;
    }
    // Floating-point samples in a Wave64 file with the format "extensible"
    std::string wave64 = CreateSoundFile(path, SF_FORMAT_W64 | SF_FORMAT_FLOAT, 2);
    const VoSound sound = VoReadSoundFile(path);
    wave64.replace(56, 1, 1, 64).replace(64, 2, "\xFE\xFF");
    wave64.insert(80, ToLittleEndian(22, 2) + ToLittleEndian(32, 2) + ToLittleEndian(3, 4) +
                          ToLittleEndian(0x10000000000003, 8) + "\x80" + std::string(2, '\0') + "\xAA" +
                          std::string(1, '\0') + "\x38\x9B\x71");
    WriteWholeFile(path, wave64);
    EXPECT_EQ(VoReadSoundFile(path).channels, sound.channels);
}

TEST(SoundReader, JoinsTheBlocksOfVOCAndInterleavesTheChannelsOfIFF) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    const auto read = [&](const std::string& content) {
        WriteWholeFile(path, content);
        return VoReadSoundFile(path).channels;
    };
    // In a VOC file, the first block begins with a description of the samples. The test divides the samples
    // into blocks of `kBlockSize` bytes.
    constexpr std::size_t kFirstBlockOffset = 26, kBlockFormatSize = 12, kBlockSize = 2000,
                          kSampleOffset = kFirstBlockOffset + 4 + kBlockFormatSize;
    std::string voc = CreateSoundFile(path, SF_FORMAT_VOC | SF_FORMAT_PCM_16, 1);
    voc[voc.size() - 9] = 2; // a sample that looks like the header of a block
    const auto samples = read(voc);
    const std::size_t size = voc.size() - 1 - kSampleOffset;
    // The first block now declares 8 bytes fewer than there are, and the byte after its new end is
    // the 2 set above. It must still be read as a sample, not as a new block.
    EXPECT_EQ(read(voc.replace(kFirstBlockOffset + 1, 3, ToLittleEndian(kBlockFormatSize + size - 8, 3))),
              samples);
    // The three blocks get 2000 bytes, 2000 bytes and the rest. Each further block starts with the
    // type 2 and a length of three bytes.
    voc.replace(kFirstBlockOffset + 1, 3, ToLittleEndian(kBlockFormatSize + kBlockSize, 3));
    // Inserts the second header before the first one, whose position then stays correct.
    for (const std::size_t next : {2 * kBlockSize, kBlockSize})
        voc.insert(kSampleOffset + next,
                   "\2" + ToLittleEndian(next == kBlockSize ? kBlockSize : size - next, 3));
    EXPECT_EQ(read(voc), samples);
    EXPECT_EQ(read(voc.substr(0, voc.size() - 999))[0],
              std::vector(samples[0].begin(), samples[0].end() - 500));

    std::string iff = CreateSoundFile(path, SF_FORMAT_SVX | SF_FORMAT_PCM_S8, 1);
    const std::vector<float> both = read(iff)[0];
    const auto middle = both.begin() + std::ssize(both) / 2;
    // The CHAN chunk turns the mono file into stereo, where BODY has the whole left channel before
    // the right one. So each half of the old samples becomes a channel.
    iff.insert(iff.find("BODY"), "CHAN" + std::string("\0\0\0\4\0\0\0\6", 8));
    iff[7] = static_cast<char>(iff[7] + 12);
    std::vector<std::vector<float>> channels{{both.begin(), middle}, {middle, both.end()}};
    EXPECT_EQ(read(iff), channels);
    // With 8-bit samples, the 999 missing bytes are the end of the second channel. It is filled
    // with silence, so both channels stay equally long.
    std::fill(channels[1].end() - 999, channels[1].end(), 0.0F);
    EXPECT_EQ(read(iff.substr(0, iff.size() - 999)), channels);
}

/// Replaces the standard input and the current folder during its lifetime.
class StandardInputReplacement {
public:
    // Takes over the descriptor: after dup2 the standard input refers to the same source, so the
    // original number is closed. The initializer of originalFolder_ has already noted the old
    // folder before the body changes it.
    StandardInputReplacement(int descriptor, const std::filesystem::path& folder)
        : originalInput_(::dup(STDIN_FILENO)) {
        ::dup2(descriptor, STDIN_FILENO);
        ::close(descriptor);
        std::filesystem::current_path(folder);
    }
    ~StandardInputReplacement() {
        ::dup2(originalInput_, STDIN_FILENO);
        ::close(originalInput_);
        std::filesystem::current_path(originalFolder_);
    }

private:
    int originalInput_;
    std::filesystem::path originalFolder_ = std::filesystem::current_path();
};

TEST(SoundReader, ReadsTheStandardInputInsteadOfAFileNamedHyphen) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "-", "");
    int sockets[2];
    // A sender that closes a socket with unread data causes an error, which isn't the end of the sound.
    for (const bool isFailing : {false, true}) {
        ASSERT_EQ(::socketpair(AF_UNIX, SOCK_STREAM, 0, sockets), 0);
        // The failing sender declares 24 bytes but delivers 12, so the reader asks for more and
        // meets the reset.
        const std::string wave = CreateWave(2, 24, isFailing ? 24 : 12);
        // Writes one byte if isFailing and none otherwise. It stays unread in sockets[0], so
        // closing that end resets the connection.
        ASSERT_EQ(::write(sockets[1], "?", isFailing), isFailing);
        ASSERT_EQ(::write(sockets[0], wave.data(), wave.size()), std::ssize(wave));
        ::close(sockets[0]);
        const StandardInputReplacement input(sockets[1], folder.GetPath());
        if (isFailing) {
            ExpectError([] { VoReadSoundFile("-"); }, "\"-\" can't be read: Connection reset by peer.",
                        kVoCannotOpen);
        } else {
            ExpectWaveSamples(VoReadSoundFile("-"), 2);
        }
    }
}

TEST(SoundReader, CopiesPipesToTheTemporaryFolderOfTheUser) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    const std::string content =
        CreateSoundFile((folder / "take.flac").string(), SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2);
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const bool hasSpace : {true, false}) {
        // A device can't serve as a folder, so no temporary file can be created there. Even then
        // the reader has to open the pipe, or the sender would wait for it forever.
        const VoEnvironmentVariable temporary("TMPDIR", hasSpace ? folder.GetPath().string() : "/dev/null");
        const std::jthread sender([&] { WriteWholeFile(pipe, content); });
        if (hasSpace) {
            EXPECT_EQ(VoReadSoundFile(pipe).GetLength(), 22050);
        } else {
            ExpectError([&] { VoReadSoundFile(pipe); },
                        "No temporary file can be created in \"/dev/null\": set TMPDIR to another folder.",
                        kVoCannotOpen);
        }
    }
}

TEST(SoundReader, DeterminesTheLengthOfLongSoundsInPipes) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // The second number is 2^31 + 2, too large for a signed 32-bit integer. With 6 bytes per
    // frame, that makes 3 * 2^32 + 12 bytes, of which the size field keeps the 12 that CreateWave
    // gets below.
    constexpr std::int64_t kTenHours = std::int64_t{36000} * 48000,
                           kFramesBeyondFourGigabytes = 2 + (std::int64_t{3} << 32) / 6;
    {
        // Announces ten hours in the header without sending them, so the length can come only from
        // there.
        const std::jthread writer(
            [&] { VoWaveWriter(pipe, 2, 48000, kTenHours).Write(VoSound(VoSampleBuffer(), 1)); });
        EXPECT_EQ(VoSoundReader(pipe).GetLength(), kTenHours);
    }
    // The declared size has overflowed, but the number of frames is correct.
    const std::string waveWithFrameCount = CreateWave(2, 24, 12).insert(
        36, "fact" + ToLittleEndian(4, 4) + ToLittleEndian(kFramesBeyondFourGigabytes, 4));
    const std::jthread writer([&] { WriteWholeFile(pipe, waveWithFrameCount); });
    EXPECT_EQ(VoSoundReader(pipe).GetLength(), kFramesBeyondFourGigabytes);
}

TEST(SoundReader, RejectsFilesWithoutSound) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "letter.wav", "Dear listener");
    const std::string letter = (folder / "letter.wav").string();
    const std::string message =
        "\"" + letter + "\" can't be read as sound. Convert it to WAVE or FLAC first.";
    ExpectError([&] { VoReadSoundFile(letter); }, message, kVoBadData);
    EXPECT_THROW(VoReadSoundFile((folder / "missing.wav").string()), VoException);
    std::string fast = CreateWave(1, 16, 4);
    fast.replace(24, 4, ToLittleEndian(2147483647, 4));
    WriteWholeFile(letter, fast);
    ExpectError([&] { VoReadSoundFile(letter); },
                "\"" + letter + "\" is damaged: its sample rate of 2147483647 Hz is impossible.", kVoBadData);
    ExpectError([] { VoReadSoundFile("/dev/null"); }, "The data from \"/dev/null\" isn't a sound file.",
                kVoBadData);
}

TEST(SoundReader, KeepsAllValidSamples) {
    const VoTemporaryFolder folder;
    VoSound sound;
    sound.sampleRate = 22050;
    sound.channels.assign(11, std::vector<float>(5000));
    // Unusual but valid: louder than full scale, almost silent, and extremely loud. None of them
    // may be clipped or rounded to 0.
    sound.channels[0][0] = 1.5f;
    sound.channels[1][4999] = -1e-20f;
    sound.channels[10][100] = 0.1f;
    sound.channels[2][7] = -1e5f;
    VoWriteWaveFile(folder / "sound.wav", sound);
    VoSound damaged = sound; // a wrong format in the header leads to such samples
    // Both kinds are replaced by silence, since the result must equal the undamaged sound, where
    // these samples are 0. The limit thus lies between 1e5 and 1e38.
    damaged.channels[3] = std::vector<float>(5000, 1e38f);
    damaged.channels[4][9] = std::numeric_limits<float>::quiet_NaN();
    VoWriteWaveFile(folder / "damaged.wav", damaged);
    EXPECT_EQ(VoReadSoundFile((folder / "damaged.wav").string()).channels, sound.channels);
    const VoSound read = VoReadSoundFile((folder / "sound.wav").string());
    EXPECT_EQ(read.sampleRate, 22050);
    EXPECT_EQ(read.channels, sound.channels);
}

TEST(WaveWriter, ReportsThatTheFolderWasDeleted) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "drive/take.wav").string();
    std::filesystem::create_directory(folder / "drive");
    VoWaveWriter file(path, 2, 48000);
    // The open file can still be written after this, so the loss has to be noticed when it is
    // closed.
    std::filesystem::remove_all(folder / "drive");
    ExpectError([&] { file.Close(); }, "\"" + path + "\" can't be written: No such file or directory.",
                kVoBadData);
}

TEST(ProcessSound, RemovesTheLatencyOfAnEffect) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    // The click is 10 frames before the end. If the latency is kept, it comes out too late for the
    // 20000 frames, and a 0 is found. If not, the processing has to go on past the end of the
    // input to get it.
    constexpr std::size_t kFrames = 20000, kClick = 19990;
    for (const bool keepsLatency : {false, true}) {
        const auto equalizer = VoCreatePlugin(library, VoFindPlugin("GraphicalEqualizer"));
        VoSound sound;
        sound.channels.assign(10, std::vector<float>(kFrames));
        for (auto& channel : sound.channels)
            channel[kClick] = 1.0f;
        VoProcessSound(*equalizer, sound, {.keepsLatency = keepsLatency});
        ASSERT_EQ(sound.GetLength(), static_cast<int>(kFrames));
        EXPECT_NEAR(sound.channels[0][kClick], keepsLatency ? 0.0f : 1.0f, 1e-3f);
    }
}

TEST(ProcessSound, OnlyShiftsTheSoundByTheLatency) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginDescriptor& descriptor = VoFindPlugin("GraphicalEqualizer");
    const auto play = [&](bool keepsLatency) {
        const auto equalizer = VoCreatePlugin(library, descriptor);
        VoXMLItem settings = ParseXML(descriptor.audibleSettings);
        equalizer->Call(kVoLoadSettings, &settings);
        VoSound sound;
        sound.channels.assign(1, std::vector<float>(20000));
        sound.channels[0][20] = 1.0f;
        VoProcessSound(*equalizer, sound, {.keepsLatency = keepsLatency});
        return sound.channels[0];
    };
    const std::vector<float> raw = play(true), sound = play(false);
    // The click is at 6144 + 20 in the raw sound, so this sample is 21 frames earlier and the last
    // one that is dropped. That it isn't silent shows that the cut falls into the effect's
    // response, and still nothing may be faded.
    EXPECT_GT(std::abs(raw[6143]), 0.01f);
    for (std::size_t i = 0; i < 10000; ++i)
        ASSERT_EQ(sound[i], raw[6144 + i]) << i;
}

} // namespace

/// Ignores a memory leak of libvorbisenc, which it has with six channels.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:vorbis_encode_setup_init\n";
}
