/*
 * Builds multisample files in memory for tests and fuzz targets. The constructor creates the
 * tracks, AddSample appends sound to `data` and describes it in `index`, and Make writes both into
 * a stream. Both members are public, so a test can damage the file between these steps. Make
 * changes nothing in the object, so it can be called again after further changes.
 */
#pragma once

#include "core/stream/memory_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"
#include "host/demonstration/library_index.h"

#include <memory>
#include <string_view>

/// Creates a file with the given data, followed by an index.
inline std::unique_ptr<VoMemoryStream> MakeMultiSampleFile(std::string_view data, std::string_view index,
                                                           std::uint32_t flags = 0) {
    auto file = std::make_unique<VoMemoryStream>();
    file->Write(std::as_bytes(std::span(data)));
    // The index follows the sounds, so the position of a sound in `data` is also its position in
    // the file.
    VoWriteLibraryIndex(*file, std::as_bytes(std::span(index)), flags);
    return file;
}

/// A multisample file with a sample rate of 1000 Hz. Tests add its records one by one.
class MultiSampleFile {
public:
    explicit MultiSampleFile(int trackCount = 1, bool isCompressed = false) : isCompressed_(isCompressed) {
        index.SetInteger("samplerate", 1000);
        for (int track = 0; track < trackCount; ++track) {
            VoXMLItem& element = index.AppendSubItem("track");
            element.SetAttribute("name", "Track " + VoString::FromInt64(track));
            element.SetNumber("volume", 0.5);
            element.SetNumber("pan", -0.25);
        }
    }

    /// Adds a record. The level is constant: `level` on the first track, twice as high on the second one, and
    /// so on.
    VoXMLItem& AddSample(int group, int frames, int level = 1) {
        VoXMLItem& sample = index.AppendSubItem("sample");
        sample.SetInteger("group", group);
        sample.SetInteger("length", frames);
        sample.SetNumber("rms", level);
        sample.SetInteger("maxrmsindex", 0);
        int track = 0;
        VoXMLItemIterator<VoXMLItem> tracks(index, "track");
        while (tracks.Next()) {
            VoXMLItem& file = sample.AppendSubItem("file");
            file.SetInteger("channels", 1);
            file.SetInteger("length", frames);
            file.SetInteger("bps", 8);
            // This is the start of the new sound, so it must be read before the sound is appended
            // below.
            file.SetInteger("filestart", std::ssize(data));
            // One channel with 8 bits takes one byte per frame. This is the size before
            // compression.
            file.SetInteger("filesize", frames);
            // Silence is 127, and the first track counts as 1: level 10 gives 147 on the second
            // track. The product must not exceed 128, or the byte wraps around.
            const std::string sound(static_cast<std::size_t>(frames),
                                    static_cast<char>(127 + level * ++track));
            data += isCompressed_ ? Compress(sound) : sound;
        }
        return sample;
    }

    std::unique_ptr<VoMemoryStream> Make() const {
        VoMemoryStream text;
        index.Write(text);
        const auto bytes = text.GetBytes();
        return MakeMultiSampleFile(data, {reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                   isCompressed_ ? 1 : 0);
    }

    VoXMLItem index{"multisample"};
    std::string data;

private:
    static std::string Compress(const std::string& sound) {
        VoMemoryStream compressed;
        VoZLibStream compressor(compressed, VoCompressionMode::kCompress);
        compressor.Write(std::as_bytes(std::span(sound)));
        // The compressor may still hold data until it is finished, so the bytes must not be taken
        // earlier.
        compressor.Finish();
        const auto bytes = compressed.GetBytes();
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

    bool isCompressed_;
};
