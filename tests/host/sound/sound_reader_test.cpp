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

std::string Number(std::uint64_t value, std::size_t bytes) {
    std::string text;
    for (std::size_t i = 0; i < bytes; ++i)
        text += static_cast<char>(value >> 8 * i);
    return text;
}

/// Two frames of whole numbers: in channel c the values c / 16 and -c / 16.
std::string MakeWave(unsigned channels, unsigned bits, std::uint32_t claimedLength) {
    const unsigned frame = channels * bits / 8;
    std::string wave = "RIFF" + Number(claimedLength, 4) + "WAVEfmt " + Number(16, 4) + Number(1, 2) +
                       Number(channels, 2) + Number(96000, 4) + Number(96000 * frame, 4) + Number(frame, 2) +
                       Number(bits, 2) + "data" + Number(claimedLength, 4);
    for (const int sign : {1, -1})
        for (unsigned channel = 0; channel < channels; ++channel)
            wave +=
                Number(static_cast<std::uint64_t>(sign * (std::int64_t{channel} << (bits - 5))), bits / 8);
    return wave;
}

void ExpectWave(const VoSound& sound, int channels) {
    EXPECT_EQ(sound.sampleRate, 96000);
    ASSERT_EQ(sound.GetChannelCount(), channels);
    ASSERT_EQ(sound.GetLength(), 2);
    for (std::size_t i = 0; i < sound.channels.size(); ++i)
        EXPECT_EQ(sound.channels[i], (std::vector{static_cast<float>(i) / 16, static_cast<float>(i) / -16}));
}

/// Half a second as libsndfile writes it: low tones, in channel c at the level (c + 1) / 10.
std::string MakeFile(const std::string& path, int format, int channels, int rate = 44100,
                     double seconds = 0.5) {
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

TEST(SoundReader, ReadsWaveAsRecordingToolsWriteIt) {
    const VoTemporaryFolder folder;
    for (const auto& [channels, bits] : {std::pair{1, 16}, {2, 24}, {12, 32}}) {
        WriteWholeFile(folder / "take.wav",
                       MakeWave(channels, bits, static_cast<unsigned>(channels * bits / 4)));
        ExpectWave(VoReadSoundFile((folder / "take.wav").string()), channels);
    }
    WriteWholeFile(folder / "take.wav", MakeWave(2, 32, 16).replace(34, 2, Number(24, 2)));
    ExpectWave(VoReadSoundFile((folder / "take.wav").string()), 2);
    std::string odd = MakeWave(2, 16, 8);
    odd.replace(32, 2, Number(2, 2)); // as if each sample were a frame
    WriteWholeFile(folder / "take.wav", odd);
    ExpectWave(VoReadSoundFile((folder / "take.wav").string()), 2);
}

TEST(SoundReader, EndsWhereTheFileDidAtFirstThoughSomebodyStillWritesIt) {
    const VoTemporaryFolder folder;
    const std::string wave = MakeFile(folder / "take.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_24, 1, 1000);
    WriteWholeFile(folder / "take.wav", wave.substr(0, wave.size() - 301)); // in the middle of a sample
    VoSoundReader file(folder / "take.wav");
    VoSound part;
    file.Read(part, 500);
    EXPECT_EQ(part.GetLength(), 399);
    WriteWholeFile(folder / "take.wav", wave);
    file.Read(part, 500);
    EXPECT_EQ(part.GetLength(), 0) << "from the middle of a sample on, all is noise";
}

TEST(SoundReader, ReadsPipesWhoseLengthNobodyKnewAtTheStart) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::uint32_t claimed : {0xFFFFFFFFu, 0x7FFFF000u, 0u}) {
        const std::jthread recorder([&] { WriteWholeFile(pipe, MakeWave(2, 24, claimed)); });
        ExpectWave(VoReadSoundFile(pipe), 2);
    }
    std::string packed = MakeFile(pipe + ".wav", SF_FORMAT_WAV | SF_FORMAT_IMA_ADPCM, 2);
    for (const std::size_t size : {std::size_t{4}, packed.find("data") + 4})
        packed.replace(size, 4, 4, '\xFF');
    {
        const std::jthread recorder([&] { WriteWholeFile(pipe, packed); });
        VoSoundReader file(pipe);
        VoSound sound;
        file.Read(sound, 30'000);
        EXPECT_GE(sound.GetLength(), 22050);
        EXPECT_EQ(file.GetWarning(), "");
    }
    // What follows a sound of a known length isn't heard, unless that ran over: then it is more of the sound.
    const std::string rest(7998, '\0'), loud(7998, 'M');
    for (const std::string& next : {"LIST" + Number(0, 4), "LIST" + Number(7998, 4) + rest,
                                    MakeWave(2, 24, 0xFFFFFFFF) + rest, "ID3\3" + rest, rest, loud}) {
        const std::jthread recorder([&] { WriteWholeFile(pipe, MakeWave(2, 24, 12) + next); });
        VoSound sound = VoReadSoundFile(pipe);
        EXPECT_EQ(sound.GetLength(), next.size() == rest.size() ? 1335 : 2);
        sound.Resize(2);
        ExpectWave(sound, 2);
    }
}

TEST(SoundReader, ReadsWhatARecorderLeftAndSaysSo) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.wav").string();
    const std::string ends = "\"" + path + "\" ends before its header says: it is read as far as it goes.",
                      isOpen =
                          "The header of \"" + path + "\" was never finished: it is read as far as it goes.";
    const std::string whole = MakeWave(2, 24, 12);
    const struct {
        std::string content, warning;
        int frames = 2;
    } cases[] = {
        {whole, ""},
        {whole + "LIST" + Number(0, 4), ""},
        {MakeWave(2, 24, 24), ends},
        {MakeWave(2, 24, 0), isOpen},
        {MakeWave(2, 24, 0xFFFFFFFF), isOpen},
        {whole.substr(0, 4) + Number(36, 4) + MakeWave(2, 24, 0).substr(8), isOpen},
        // Nothing was recorded; what follows is no sound.
        {whole.substr(0, 4) + Number(44, 4) + MakeWave(2, 24, 0).substr(8, 36) + "LIST" + Number(0, 4), "",
         0},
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
            ExpectWave(sound, 2);
    }
    // Where only the end tells.
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::jthread sender([&] { WriteWholeFile(pipe, MakeWave(2, 24, 24)); });
    VoSoundReader file(pipe);
    VoSound sound;
    file.Read(sound, 1000);
    ExpectWave(sound, 2);
    EXPECT_FALSE(file.GetWarning().IsEmpty());
}

struct Reading {
    std::int64_t frames = 0;
    std::string complaint; ///< without the name of the file
    bool isRefused = false;
};
Reading ReadInParts(const std::string& path, const std::string& content) {
    WriteWholeFile(path, content);
    Reading reading;
    try {
        VoSoundReader file(path);
        VoReadingThread thread(file, 5000);
        VoSound part;
        for (thread.Read(part); part.GetLength() > 0; thread.Read(part))
            reading.frames += part.GetLength();
        reading.complaint = file.GetWarning().ToUTF8();
        if (reading.complaint.empty()) {
            EXPECT_EQ(file.GetLength().value_or(reading.frames), reading.frames);
        }
    } catch (const VoException& failure) {
        reading.complaint = failure.GetMessage().ToUTF8();
        reading.isRefused = true;
    }
    if (const auto name = reading.complaint.find(path); name != std::string::npos)
        reading.complaint.replace(name, path.size(), "F");
    return reading;
}

TEST(SoundReader, ReadsAllPiecesOfWhatWasJoined) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "radio").string();
    constexpr int kVorbis = SF_FORMAT_OGG | SF_FORMAT_VORBIS, kOpus = SF_FORMAT_OGG | SF_FORMAT_OPUS,
                  kLayer3 = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;
    const std::string vorbis = MakeFile(path, kVorbis, 2), opus = MakeFile(path, kOpus, 2, 48000),
                      other = MakeFile(path, kVorbis, 1, 32000), layer3 = MakeFile(path, kLayer3, 2);
    for (const auto& [first, second] :
         {std::pair{vorbis, vorbis}, {vorbis, other}, {opus, opus}, {layer3, layer3}}) {
        const Reading single = ReadInParts(path, first), both = ReadInParts(path, first + second);
        EXPECT_EQ(both.complaint, "");
        EXPECT_GE(single.frames, 22050);
        EXPECT_NEAR(static_cast<double>(both.frames), 2.0 * static_cast<double>(single.frames), 4000);
    }
    WriteWholeFile(path, vorbis + other); // two channels, then one
    const VoSound sound = VoReadSoundFile(path);
    for (int i = 30'000; i < 40'000; ++i)
        ASSERT_EQ(sound.channels[0][i], sound.channels[1][i]);
    EXPECT_EQ(ReadInParts(path, vorbis + opus.substr(0, opus.size() - 99)).complaint,
              "\"F\" breaks off: it is read as far as it goes.");
}

TEST(SoundReader, PutsTheChannelsOfVorbisInTheOrderOfWave) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "surround.ogg").string();
    for (const auto& order :
         {std::vector<std::size_t>{0, 2, 1}, {0, 1, 2, 3}, {0, 2, 1, 5, 3, 4}, {0, 2, 1, 7, 5, 6, 3, 4}}) {
        const std::size_t count = order.size();
        MakeFile(path, SF_FORMAT_OGG | SF_FORMAT_VORBIS, static_cast<int>(count));
        SF_INFO info{};
        SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
        std::vector<float> samples(20000 * count);
        sf_readf_float(file, samples.data(), 20000);
        sf_close(file);
        const VoSound sound = VoReadSoundFile(path);
        for (std::size_t i = 0; i < samples.size(); ++i)
            ASSERT_EQ(sound.channels[i % count][i / count], samples[i - i % count + order[i % count]]);
    }
}

TEST(SoundReader, TellsWhereAFLACWasCutFromWhereItIsDamaged) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.flac").string(), tag = "TAG" + std::string(125, ' ');
    const std::string whole = MakeFile(path, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2);
    std::string damaged = whole, streamed = whole, recorded = whole;
    damaged.replace(damaged.size() / 2, 3, "???");
    streamed.replace(21, 5, std::string("\xF0\0\0\0\0", 5));   // the length that it says
    recorded.replace(21, 5, std::string("\xF0\x20\0\0\0", 5)); // of a WAVE that nobody knew the end of
    const std::string cut = whole.substr(0, whole.size() * 2 / 3);
    std::string empty = streamed.substr(0, 26) + "\xD4\x1D\x8C\xD9\x8F" +
                        std::string("\0\xB2\4\xE9\x80\t\x98\xEC\xF8\x42\x7E", 11);
    empty[4] = '\x80';
    const struct {
        std::string content, complaint;
        bool isWhole = false;
    } cases[] = {
        {whole + tag, "", true},
        {whole + std::string(10000, '\0'), "", true},
        {streamed, "", true},
        {recorded, "", true},
        {streamed + tag, "", true},
        {"ID3\4" + std::string(4, '\0') + "\1\2" + std::string(130, '\xFF') + whole, "", true},
        {empty, ""},
        {cut, "\"F\" ends before its header says: it is read as far as it goes."},
        {cut + std::string(10000, '\0'), "\"F\" ends before its header says: it is read as far as it goes."},
        {streamed.substr(0, cut.size()),
         "The header of \"F\" was never finished: it is read as far as it goes."},
        {damaged, "\"F\" is damaged: its sound breaks off."},
    };
    for (const auto& [content, complaint, isWhole] : cases) {
        const Reading reading = ReadInParts(path, content);
        EXPECT_EQ(reading.complaint, complaint);
        EXPECT_EQ(reading.frames == 22050, isWhole);
        EXPECT_EQ(reading.isRefused, content == damaged);
    }
}

TEST(SoundReader, LeavesOutWhatIsDamagedInMPEGAudio) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.mp3").string();
    const std::string whole = MakeFile(path, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2);
    EXPECT_EQ(ReadInParts(path, whole.substr(0, whole.size() / 2)).complaint,
              "\"F\" ends before its header says: it is read as far as it goes.");
    const Reading reading =
        ReadInParts(path, whole.substr(0, whole.size() / 2) + std::string(999, ' ') + whole);
    EXPECT_EQ(reading.complaint, "\"F\" is damaged: what can't be decoded is left out.");
    EXPECT_GT(reading.frames, 25000);
    // A file that is cut while it is read
    WriteWholeFile(path, whole + whole + whole + whole + whole);
    VoSoundReader file(path);
    std::filesystem::resize_file(path, 2 * whole.size());
    VoSound part;
    do
        file.Read(part, 5000);
    while (part.GetLength() > 0);
    EXPECT_FALSE(file.GetWarning().IsEmpty());
}

TEST(SoundReader, TakesOnlyFramesThatFollowOneAnotherForMPEGAudio) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    // Quiet samples of 16 bits, without a header: the first is -1, as frames begin.
    std::string constant, noise("\xFF\xFF\0\0", 4);
    for (unsigned i = 0, random = 1; i < 50'000; ++i) {
        random = random * 1664525 + 1013904223;
        noise += Number(static_cast<std::uint64_t>(random >> 30) - 2, 2);
        constant += std::string("\xFF\xFF\0\0", 4);
    }
    for (const std::string& samples : {noise, constant, noise.substr(0, 4000)})
        EXPECT_TRUE(ReadInParts(path, samples).isRefused);
    const std::string whole = MakeFile(path, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 2);
    for (const std::string& sound : {whole.substr(0, 2000), whole.substr(0, 100) + whole})
        EXPECT_GT(ReadInParts(path, sound).frames, 0);
}

TEST(SoundReader, PlaysNoMPEGAudioAThousandTimesTooLoud) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take.mp3").string();
    SF_INFO info{0, 44100, 1, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 0, 0};
    SNDFILE* const sound = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> samples(20000);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = 10.0F * std::sin(static_cast<float>(i) * 0.05F);
    sf_writef_float(sound, samples.data(), std::ssize(samples));
    sf_close(sound);
    const VoSound read = VoReadSoundFile(path);
    for (const float sample : read.channels[0])
        ASSERT_LE(std::abs(sample), 4.0F);
}

TEST(SoundReader, BelievesWhatLongFilesSayOfTheirLength) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "long").string();
    constexpr std::uint32_t kSize = 3'000'000'000;
    std::string wave = MakeWave(2, 24, kSize).substr(0, 44), sun = ".snd";
    for (const std::uint32_t number : {24u, kSize, 3u, 96000u, 2u}) // 16 bits
        for (int shift = 24; shift >= 0; shift -= 8)
            sun += static_cast<char>(number >> shift);
    for (const auto& [header, frameSize] : {std::pair{wave, 6}, {sun, 4}}) {
        WriteWholeFile(path, header);
        std::filesystem::resize_file(path, header.size() + kSize + 1000); // something lies behind the sound
        const VoSoundReader file(path);
        EXPECT_EQ(file.GetLength(), kSize / frameSize);
        EXPECT_EQ(file.GetWarning(), "");
    }
    // Where four bytes didn't suffice for the lengths
    wave = MakeWave(2, 24, 12);
    WriteWholeFile(path, wave.replace(4, 4, Number(wave.size() - 8, 4)));
    std::filesystem::resize_file(path, wave.size() + (std::uint64_t{1} << 32));
    const VoSoundReader file(path);
    EXPECT_EQ(file.GetLength(), 2 + (std::int64_t{1} << 32) / 6);
    EXPECT_EQ(file.GetWarning(), "");
    // and where they sufficed for the samples alone
    constexpr std::uint32_t kAlmost = 0xFFFFFFF0;
    wave = MakeWave(2, 24, kAlmost).substr(0, 44);
    WriteWholeFile(path, wave.replace(4, 4, Number(kAlmost + 36, 4)));
    std::filesystem::resize_file(path, wave.size() + kAlmost);
    const VoSoundReader almost(path);
    EXPECT_EQ(almost.GetLength(), kAlmost / 6);
    EXPECT_EQ(almost.GetWarning(), "");
    // A recorder that was killed has written none.
    WriteWholeFile(path, MakeWave(2, 24, 0).substr(0, 44));
    std::filesystem::resize_file(path, 44 + 5'000'000'000);
    EXPECT_EQ(VoSoundReader(path).GetLength(), 5'000'000'000 / 6);
}

TEST(SoundReader, FindsTheSoundBehindUnusualHeaders) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    const std::string wave = MakeWave(2, 24, 12), open = MakeWave(2, 24, 0xFFFFFFFF);
    const auto makeLong = [&](std::uint64_t size) {
        return "RF64" + open.substr(4, 8) + "ds64" + Number(28, 4) + Number(size, 8) + Number(size, 8) +
               Number(size, 8) + Number(0, 4) + "bext" + Number(603, 4) + std::string(604, ' ') +
               open.substr(12);
    };
    const std::string unfinished = "The header of \"F\" was never finished: it is read as far as it goes.";
    std::string sun = MakeFile(path, SF_FORMAT_AU | SF_FORMAT_PCM_16, 2),
                core = MakeFile(path, SF_FORMAT_CAF | SF_FORMAT_PCM_16, 2);
    const std::string recordedSun = sun.replace(8, 4, "\x7F\xFF\xFF\xFC");
    sun.replace(8, 4, 4, '\0');
    const std::size_t coreLength = core.find("data") + 4;
    const std::string openCore = core.replace(coreLength, 8, std::string(7, '\0') + '\4');
    core.replace(coreLength, 8, 8, '\xFF');
    const struct {
        std::string content;
        int frames;
        std::string complaint;
    } cases[] = {
        {makeLong(12), 2, ""},
        {makeLong(~std::uint64_t{0}), 2, unfinished},
        {sun, 22050, unfinished},
        {recordedSun, 22050, unfinished},
        {core, 22050, ""},
        {openCore, 22050, unfinished},
        // No sound is an error, unless the file says so.
        {wave.substr(0, 44), 0, "\"F\" is empty: nothing was recorded there."},
        {MakeWave(2, 24, 0).substr(0, 44), 0, ""},
    };
    for (const auto& [content, frames, complaint] : cases) {
        const Reading reading = ReadInParts(path, content);
        EXPECT_EQ(reading.frames, frames);
        EXPECT_EQ(reading.complaint, complaint);
    }
    // Only WAVE and FLAC tell a sound of no length from one that was only begun.
    for (const int format : {SF_FORMAT_AU | SF_FORMAT_PCM_16, SF_FORMAT_AIFF | SF_FORMAT_PCM_16,
                             SF_FORMAT_CAF | SF_FORMAT_PCM_16, SF_FORMAT_OGG | SF_FORMAT_VORBIS}) {
        const Reading reading = ReadInParts(path, MakeFile(path, format, 2, 44100, 0));
        EXPECT_EQ(reading.complaint, "\"F\" is empty: nothing was recorded there.") << format;
        EXPECT_EQ(VoSoundReader(path).GetLength(), 0) << format; // which a sampler's user is told
    }
    // Samples of floating point that an extension describes
    std::string wave64 = MakeFile(path, SF_FORMAT_W64 | SF_FORMAT_FLOAT, 2);
    const VoSound sound = VoReadSoundFile(path);
    wave64.replace(56, 1, 1, 64).replace(64, 2, "\xFE\xFF");
    wave64.insert(80, Number(22, 2) + Number(32, 2) + Number(3, 4) + Number(0x10000000000003, 8) + "\x80" +
                          std::string(2, '\0') + "\xAA" + std::string(1, '\0') + "\x38\x9B\x71");
    WriteWholeFile(path, wave64);
    EXPECT_EQ(VoReadSoundFile(path).channels, sound.channels);
}

TEST(SoundReader, ReadsBlocksAndChannelsThatLieOneBehindTheOther) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "take").string();
    const auto read = [&](const std::string& content) {
        WriteWholeFile(path, content);
        return VoReadSoundFile(path).channels;
    };
    // VOC: where the first block lies, what its header has behind the size, and how long the parts are
    constexpr std::size_t kFirst = 26, kRest = 12, kPart = 2000, kStart = kFirst + 4 + kRest;
    std::string voice = MakeFile(path, SF_FORMAT_VOC | SF_FORMAT_PCM_16, 1);
    voice[voice.size() - 9] = 2; // like the header of a block, which it is not
    const auto samples = read(voice);
    const std::size_t size = voice.size() - 1 - kStart;
    EXPECT_EQ(read(voice.replace(kFirst + 1, 3, Number(kRest + size - 8, 3))), samples);
    voice.replace(kFirst + 1, 3, Number(kRest + kPart, 3));
    for (const std::size_t next : {2 * kPart, kPart}) // from behind
        voice.insert(kStart + next, "\2" + Number(next == kPart ? kPart : size - next, 3));
    EXPECT_EQ(read(voice), samples);
    EXPECT_EQ(read(voice.substr(0, voice.size() - 999))[0],
              std::vector(samples[0].begin(), samples[0].end() - 500));

    std::string music = MakeFile(path, SF_FORMAT_SVX | SF_FORMAT_PCM_S8, 1);
    const std::vector<float> both = read(music)[0];
    const auto middle = both.begin() + std::ssize(both) / 2;
    music.insert(music.find("BODY"), "CHAN" + std::string("\0\0\0\4\0\0\0\6", 8));
    music[7] = static_cast<char>(music[7] + 12);
    std::vector<std::vector<float>> channels{{both.begin(), middle}, {middle, both.end()}};
    EXPECT_EQ(read(music), channels);
    std::fill(channels[1].end() - 999, channels[1].end(), 0.0F);
    EXPECT_EQ(read(music.substr(0, music.size() - 999)), channels);
}

/// Puts something in the place of the standard input, and stands in a folder.
class Input {
public:
    Input(int descriptor, const std::filesystem::path& folder) : old_(::dup(STDIN_FILENO)) {
        ::dup2(descriptor, STDIN_FILENO);
        ::close(descriptor);
        std::filesystem::current_path(folder);
    }
    ~Input() {
        ::dup2(old_, STDIN_FILENO);
        ::close(old_);
        std::filesystem::current_path(oldFolder_);
    }

private:
    int old_;
    std::filesystem::path oldFolder_ = std::filesystem::current_path();
};

TEST(SoundReader, TakesTheStandardInputForNothingElse) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "-", "");
    int ends[2];
    // A sender that goes before it has read everything has failed, as a disk may.
    for (const bool isFailing : {false, true}) {
        ASSERT_EQ(::socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
        const std::string wave = MakeWave(2, 24, isFailing ? 24 : 12);
        ASSERT_EQ(::write(ends[1], "?", isFailing), isFailing);
        ASSERT_EQ(::write(ends[0], wave.data(), wave.size()), std::ssize(wave));
        ::close(ends[0]);
        const Input input(ends[1], folder.GetPath());
        if (isFailing) {
            ExpectError([] { VoReadSoundFile("-"); }, "\"-\" can't be read: Connection reset by peer.",
                        kVoCannotOpen);
        } else {
            ExpectWave(VoReadSoundFile("-"), 2);
        }
    }
}

TEST(SoundReader, KeepsWhatComesFromAPipeWhereTheUserWantsIt) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    const std::string content =
        MakeFile((folder / "take.flac").string(), SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 2);
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const bool hasRoom : {true, false}) {
        const VoEnvironmentVariable temporary("TMPDIR", hasRoom ? folder.GetPath().string() : "/dev/null");
        const std::jthread sender([&] { WriteWholeFile(pipe, content); });
        if (hasRoom) {
            EXPECT_EQ(VoReadSoundFile(pipe).GetLength(), 22050);
        } else {
            EXPECT_THROW(VoReadSoundFile(pipe), VoException);
        }
    }
}

TEST(SoundReader, TellsPipesOfMoreThanFourGigabytes) {
    const VoTemporaryFolder folder;
    const std::string pipe = (folder / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    constexpr std::int64_t kTenHours = std::int64_t{36000} * 48000,
                           kRunOver = 2 + (std::int64_t{3} << 32) / 6;
    {
        const std::jthread writer(
            [&] { VoWaveWriter(pipe, 2, 48000, kTenHours).Write(VoSound(VoSampleBuffer(), 1)); });
        EXPECT_EQ(VoSoundReader(pipe).GetLength(), kTenHours);
    }
    // The length has run over, but not the number of frames.
    const std::string counted = MakeWave(2, 24, 12).insert(36, "fact" + Number(4, 4) + Number(kRunOver, 4));
    const std::jthread writer([&] { WriteWholeFile(pipe, counted); });
    EXPECT_EQ(VoSoundReader(pipe).GetLength(), kRunOver);
}

TEST(SoundReader, SaysWhatIsNoSound) {
    const VoTemporaryFolder folder;
    WriteWholeFile(folder / "letter.wav", "Dear listener");
    const std::string letter = (folder / "letter.wav").string();
    const std::string message =
        "\"" + letter + "\" can't be read as sound. Convert it to WAVE or FLAC first.";
    ExpectError([&] { VoReadSoundFile(letter); }, message, kVoBadData);
    EXPECT_THROW(VoReadSoundFile((folder / "missing.wav").string()), VoException);
    std::string fast = MakeWave(1, 16, 4);
    fast.replace(24, 4, Number(2147483647, 4));
    WriteWholeFile(letter, fast);
    ExpectError([&] { VoReadSoundFile(letter); },
                "\"" + letter + "\" is damaged: no sound has 2147483647 samples a second.", kVoBadData);
    ExpectError([] { VoReadSoundFile("/dev/null"); }, "What comes from \"/dev/null\" is no sound file.",
                kVoBadData);
}

TEST(SoundReader, KeepsEverySampleThatIsOne) {
    const VoTemporaryFolder folder;
    VoSound sound;
    sound.sampleRate = 22050;
    sound.channels.assign(11, std::vector<float>(5000));
    sound.channels[0][0] = 1.5f;
    sound.channels[1][4999] = -1e-20f;
    sound.channels[10][100] = 0.1f;
    sound.channels[2][7] = -1e5f;
    VoWriteWaveFile(folder / "sound.wav", sound);
    VoSound damaged = sound; // for which 16-bit samples are taken that claim to be floating point
    damaged.channels[3] = std::vector<float>(5000, 1e38f);
    damaged.channels[4][9] = std::numeric_limits<float>::quiet_NaN();
    VoWriteWaveFile(folder / "damaged.wav", damaged);
    EXPECT_EQ(VoReadSoundFile((folder / "damaged.wav").string()).channels, sound.channels);
    const VoSound read = VoReadSoundFile((folder / "sound.wav").string());
    EXPECT_EQ(read.sampleRate, 22050);
    EXPECT_EQ(read.channels, sound.channels);
}

TEST(SoundReader, SaysWhenTheFolderHasGoneThatItWasWrittenIn) {
    const VoTemporaryFolder folder;
    const std::string path = (folder / "drive/take.wav").string();
    std::filesystem::create_directory(folder / "drive");
    VoWaveWriter file(path, 2, 48000);
    std::filesystem::remove_all(folder / "drive");
    ExpectError([&] { file.Close(); }, "\"" + path + "\" can't be written: No such file or directory.",
                kVoBadData);
}

TEST(ProcessSound, TakesOutWhatAnEffectHoldsBack) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    constexpr std::size_t kFrames = 20000, kClick = 19990;
    for (const bool isRaw : {false, true}) {
        const auto equalizer = VoCreatePlugin(library, VoFindPlugin("GraphicalEqualizer"));
        VoSound sound;
        sound.channels.assign(10, std::vector<float>(kFrames));
        for (auto& channel : sound.channels)
            channel[kClick] = 1.0f;
        VoProcessSound(*equalizer, sound, {.isRaw = isRaw});
        ASSERT_EQ(sound.GetLength(), static_cast<int>(kFrames));
        EXPECT_NEAR(sound.channels[0][kClick], isRaw ? 0.0f : 1.0f, 1e-3f);
    }
}

TEST(ProcessSound, GivesEverySampleAsTheEffectDidThoughItRingsBeforeTheSound) {
    const VoHostLibrary library(VO_LIBRARY_PATH);
    const VoPluginListing& listing = VoFindPlugin("GraphicalEqualizer");
    const auto play = [&](bool isRaw) {
        const auto equalizer = VoCreatePlugin(library, listing);
        VoXMLItem settings = ItemOf(listing.audibleSettings);
        equalizer->Call(kVoLoadSettings, &settings);
        VoSound sound;
        sound.channels.assign(1, std::vector<float>(20000));
        sound.channels[0][20] = 1.0f;
        VoProcessSound(*equalizer, sound, {.isRaw = isRaw});
        return sound.channels[0];
    };
    const std::vector<float> raw = play(true), sound = play(false);
    EXPECT_GT(std::abs(raw[6143]), 0.01f);
    for (std::size_t i = 0; i < 10000; ++i)
        ASSERT_EQ(sound[i], raw[6144 + i]) << i;
}

} // namespace

/// libvorbisenc forgets some memory when it begins with six channels.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:vorbis_encode_setup_init\n";
}
