#pragma once

#include "core/stream/memory_stream.h"

#include <algorithm>
#include <string>
#include <string_view>

inline std::span<const std::byte> ToBytes(std::string_view text) {
    return std::as_bytes(std::span(text));
}

/// Creates a memory stream that contains this text. Its position is 0.
inline VoMemoryStream MakeStream(std::string_view text) {
    const auto bytes = ToBytes(text);
    return VoMemoryStream({bytes.begin(), bytes.end()});
}

inline std::string GetStreamText(const VoMemoryStream& stream) {
    const auto bytes = stream.GetBytes();
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// A stream whose reads return only a few bytes at a time, like those of a pipe or a network connection.
class VoPartialReadStream final : public VoStream {
public:
    VoPartialReadStream(std::string text, std::size_t maxReadSize)
        : text_(std::move(text)), maxReadSize_(maxReadSize) {}

    std::size_t Read(std::span<std::byte> buffer) override {
        const std::size_t count = std::min({maxReadSize_, buffer.size(), text_.size() - position_});
        std::copy_n(ToBytes(text_).begin() + static_cast<std::ptrdiff_t>(position_), count, buffer.begin());
        position_ += count;
        return count;
    }

private:
    std::string text_;
    std::size_t maxReadSize_;
    std::size_t position_ = 0;
};
