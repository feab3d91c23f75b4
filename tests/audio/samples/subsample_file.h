#pragma once

#include "support/binary_text.h"

#include <cstdint>
#include <vector>

/// The content of a subsample library. It has ten groups, one for each frequency band. A spectrum has 16
/// numbers in each band.
struct SubSampleFile {
    struct Record {
        int spectrumCount;
        int length;
        int channelCount;
        std::int64_t offset;
    };
    struct Group {
        int offset;
        int width;
        std::vector<Record> records;
    };

    SubSampleFile() {
        for (int group = 0; group < 10; ++group)
            groups.push_back({group * 16, 16, {}});
    }

    /// Adds a record with constant values: `level` in the first channel, and twice as much in the second one.
    void AddRecord(int group, float level, int length, int channelCount = 1) {
        const int spectrumCount = (length - 1) / 4096 + 1;
        groups[group].records.push_back({spectrumCount, length, channelCount, std::ssize(data)});
        for (int channel = 1; channel <= channelCount; ++channel)
            for (int i = 0; i < spectrumCount * 16; ++i)
                data += ToBinary(level * static_cast<float>(channel));
    }

    std::string GetContent() const {
        std::string text = ToBinary(sampleRate) + std::string(72, '?');
        for (const Group& group : groups) {
            text += ToBinary(group.offset, group.width, static_cast<int>(group.records.size()), 0, 0);
            for (const Record& record : group.records)
                text +=
                    ToBinary(record.spectrumCount, record.length, record.channelCount, record.offset, 0, 0);
        }
        return text + data;
    }

    int sampleRate = 44100;
    std::vector<Group> groups;
    std::string data;
};
