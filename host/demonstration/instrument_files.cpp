/*
 * Synthesizes the sound of a string and writes lists of sounds in two file formats. A multisample
 * gets its audio first and its index last, because the index holds positions that are known only
 * while writing. A subsample library gets its table first, so all spectra are computed before the
 * file is created. Both writers read only the first channel of a sound and take the sample rate
 * from the first sound, so the list must not be empty.
 */
#include "host/demonstration/instrument_files.h"

#include "audio/dsp/real_fft.h"
#include "audio/dsp/vector_ops.h"
#include "audio/samples/subsample_library.h"
#include "core/stream/file_stream.h"
#include "core/stream/memory_stream.h"
#include "data/xml/item.h"
#include "host/demonstration/library_index.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// Adds up sine waves at multiples of the frequency. With a brightness of 0, only the first partial
// remains, because pow(0, 0) is 1.
VoSampleBuffer VoSynthesizePluckedString(double frequency, double duration, double brightness,
                                         int sampleRate) {
    VoSampleBuffer sound;
    sound.SetFormat(1, sampleRate, static_cast<int>(duration * sampleRate), true);
    // Keeps the partials below half the sample rate, where they would alias. At 44100 Hz, 220 Hz
    // would allow 90 partials and gets 24; 1000 Hz gets 19.
    const int partials = std::min(24, static_cast<int>(0.45 * sampleRate / frequency));
    for (int partial = 1; partial <= partials; ++partial) {
        const double angle = 2.0 * std::numbers::pi * frequency * partial / sampleRate;
        // For a brightness of 0.6, the third partial gets 0.36 / 3 = 0.12.
        const double amplitude = std::pow(brightness, partial - 1) / partial;
        for (int i = 0; i < sound.GetLength(); ++i) {
            const double time = static_cast<double>(i) / sampleRate;
            // The decay rate grows from 2.5 per second for the first partial to 25.5 for the 24th.
            // The rise over the first 2 ms prevents a click.
            const double envelope = std::exp(-time * (1.5 + partial)) * std::min(time * 500.0, 1.0);
            sound[0][i] += static_cast<float>(amplitude * envelope * std::sin(angle * i));
        }
    }
    // The partials can add up to more than 1, which the 16-bit conversion of the multisample would
    // clip.
    sound.ComputePeak();
    sound.ScaleToLevel(0.8f);
    return sound;
}

void VoWriteMultiSampleFile(const VoString& path, std::span<const VoSampleBuffer> layers) {
    constexpr int kBits = 16;
    VoFileStream file(path, VoOpenMode::kCreate);
    VoXMLItem index("multisample");
    index.SetInteger("samplerate", layers.front().GetSampleRate());
    VoXMLItem& track = index.AppendSubItem("track");
    track.SetAttribute("name", "Strings");
    track.SetNumber("volume", 1.0);
    track.SetNumber("pan", 0.0);
    int group = 0;
    for (const VoSampleBuffer& layer : layers) {
        const int frames = layer.GetLength();
        VoXMLItem& sample = index.AppendSubItem("sample");
        sample.SetInteger("group", ++group);
        sample.SetInteger("length", frames);
        // A layer needs at least one frame, because its length is the divisor.
        sample.SetNumber("rms", std::sqrt(VoVectorSumOfSquares(layer[0], frames) / frames));
        sample.SetInteger("maxrmsindex", 0);
        VoXMLItem& sound = sample.AppendSubItem("file");
        sound.SetInteger("channels", 1);
        sound.SetInteger("length", frames);
        sound.SetInteger("bps", kBits);
        // Must be read before the samples are written, since it marks their start. A layer of
        // 44100 frames takes 88200 bytes, so the next one starts that much later.
        sound.SetInteger("filestart", file.GetPosition());
        sound.SetInteger("filesize", frames * kBits / 8);
        std::vector<std::int16_t> samples;
        // Maps -1 to 1 to -32767 to 32767. Without the clamp, a louder sample would not fit into
        // 16 bits.
        for (int i = 0; i < frames; ++i)
            samples.push_back(
                static_cast<std::int16_t>(std::lround(std::clamp(layer[0][i], -1.0f, 1.0f) * 32767)));
        file.Write(std::as_bytes(std::span(samples)));
    }
    // The index is completed in memory, because its checksum and size are written after it.
    VoMemoryStream text;
    index.Write(text);
    VoWriteLibraryIndex(file, text.GetBytes());
    file.Close();
}

void VoWriteSubSampleLibraryFile(const VoString& path, std::span<const VoSampleBuffer> sounds) {
    constexpr int kSpectrumSize = VoSubSampleRecord::kSpectrumSize;
    constexpr int kHeaderPadding = 64 + 2 * 4;
    // First column and width of each band. Each band starts where the one before ends, up to
    // column 8191, so a spectrum needs at least 8192 values.
    constexpr int kBands[][2] = {{0, 16},    {16, 16},     {32, 48},     {80, 48},     {128, 448},
                                 {576, 448}, {1024, 1536}, {2560, 1536}, {4096, 2048}, {6144, 2048}};
    struct Spectra {
        int count;
        std::vector<float> values;
    };
    std::vector<Spectra> spectraOfSounds;
    for (const VoSampleBuffer& sound : sounds) {
        // Windows start half a spectrum apart. A sound of 3.5 half spectra gets 3 windows, and the
        // last one reaches beyond its end. A very short sound still gets one.
        Spectra spectra{std::max(1, sound.GetLength() / (kSpectrumSize / 2)), {}};
        for (int i = 0; i < spectra.count; ++i) {
            // Starts with zeros, which remain where the window extends beyond the sound.
            std::vector<float> frame(kSpectrumSize);
            const int start = i * kSpectrumSize / 2;
            std::copy_n(sound[0] + start, std::min(kSpectrumSize, sound.GetLength() - start), frame.begin());
            VoRealFFTForward(kSpectrumSize, frame.data());
            spectra.values.insert(spectra.values.end(), frame.begin(), frame.end());
        }
        spectraOfSounds.push_back(std::move(spectra));
    }

    VoFileStream file(path, VoOpenMode::kCreate);
    file.WriteNumber<std::uint32_t>(static_cast<std::uint32_t>(sounds.front().GetSampleRate()));
    file.WritePadding(kHeaderPadding);
    // Counts bytes from the start of the spectra, not of the file. With 10 spectra per sound, the
    // first band takes 4 * 16 * 10 = 640 bytes per sound, so the second sound starts at 640.
    std::int64_t offset = 0;
    for (const auto& [column, width] : kBands) {
        file.WriteNumber<std::int32_t>(column);
        file.WriteNumber<std::int32_t>(width);
        file.WriteNumber(static_cast<std::int32_t>(sounds.size()));
        file.WritePadding(8);
        for (std::size_t i = 0; i < sounds.size(); ++i) {
            file.WriteNumber<std::int32_t>(spectraOfSounds[i].count);
            file.WriteNumber<std::int32_t>(spectraOfSounds[i].count * kSpectrumSize / 2);
            file.WriteNumber<std::int32_t>(1);
            file.WriteNumber(offset);
            file.WritePadding(8);
            offset += std::int64_t{4} * width * spectraOfSounds[i].count;
        }
    }
    // The order of band, sound and spectrum must match the offsets in the table above.
    for (const auto& [column, width] : kBands)
        for (const Spectra& spectra : spectraOfSounds)
            for (int i = 0; i < spectra.count; ++i)
                file.Write(std::as_bytes(std::span(spectra.values)
                                             .subspan(static_cast<std::size_t>(i * kSpectrumSize + column),
                                                      static_cast<std::size_t>(width))));
    file.Close();
}
