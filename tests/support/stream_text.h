#pragma once

#include "core/stream/memory_stream.h"

#include <algorithm>
#include <string>
#include <string_view>

inline std::span<const std::byte> BytesOf(std::string_view text) {
    return std::as_bytes(std::span(text));
}

/// A memory stream that holds the text and stands at its start.
inline VoMemoryStream StreamOf(std::string_view text) {
    const auto bytes = BytesOf(text);
    return VoMemoryStream({bytes.begin(), bytes.end()});
}

inline std::string ContentOf(const VoMemoryStream& stream) {
    const auto bytes = stream.GetBytes();
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// Gives text in pieces of a few bytes, as a pipe or a network does.
class VoDrippingStream final : public VoStream {
public:
    VoDrippingStream(std::string text, std::size_t piece) : text_(std::move(text)), piece_(piece) {}

    std::size_t Read(std::span<std::byte> buffer) override {
        const std::size_t count = std::min({piece_, buffer.size(), text_.size() - position_});
        std::copy_n(BytesOf(text_).begin() + static_cast<std::ptrdiff_t>(position_), count, buffer.begin());
        position_ += count;
        return count;
    }

private:
    std::string text_;
    std::size_t piece_;
    std::size_t position_ = 0;
};
