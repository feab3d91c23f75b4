#pragma once

#include "core/stream/memory_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"
#include "host/demonstration/library_index.h"

#include <memory>
#include <string_view>

/// A file that holds these bytes and ends with an index.
inline std::unique_ptr<VoMemoryStream> MakeMultiSampleFile(std::string_view data, std::string_view index,
                                                           std::uint32_t flags = 0) {
    auto file = std::make_unique<VoMemoryStream>();
    file->Write(std::as_bytes(std::span(data)));
    VoWriteLibraryIndex(*file, std::as_bytes(std::span(index)), flags);
    return file;
}

/// A multisample at 1000 Hz, built record by record.
class MultiSampleFile {
public:
    explicit MultiSampleFile(int trackCount = 1, bool isPacked = false) : isPacked_(isPacked) {
        index.SetInteger("samplerate", 1000);
        for (int track = 0; track < trackCount; ++track) {
            VoXMLItem& element = index.AppendSubItem("track");
            element.SetAttribute("name", "Track " + VoString::FromInt64(track));
            element.SetNumber("volume", 0.5);
            element.SetNumber("pan", -0.25);
        }
    }

    /// Every track sounds at a steady level, track 1 twice as loud as track 0 and so on.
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
            file.SetInteger("filestart", std::ssize(data));
            file.SetInteger("filesize", frames);
            const std::string sound(static_cast<std::size_t>(frames),
                                    static_cast<char>(127 + level * ++track));
            data += isPacked_ ? Pack(sound) : sound;
        }
        return sample;
    }

    std::unique_ptr<VoMemoryStream> Make() const {
        VoMemoryStream text;
        index.Write(text);
        const auto bytes = text.GetBytes();
        return MakeMultiSampleFile(data, {reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                   isPacked_ ? 1 : 0);
    }

    VoXMLItem index{"multisample"};
    std::string data;

private:
    static std::string Pack(const std::string& sound) {
        VoMemoryStream packed;
        VoZLibStream packer(packed, VoPacking::kPack);
        packer.Write(std::as_bytes(std::span(sound)));
        packer.Finish();
        const auto bytes = packed.GetBytes();
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

    bool isPacked_;
};
