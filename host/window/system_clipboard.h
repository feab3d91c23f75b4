#pragma once

#include "core/clipboard/numbered_clipboard.h"

#include <optional>

/// A document as a text that says which format it has, and back. Nothing when the text is none of that format.
std::string VoMarkDocument(std::string_view document, const std::string& format);
std::optional<std::string_view> VoFindDocument(std::string_view text, const std::string& format);

/// The clipboard that all programs of a screen share. It carries text.
///
/// A document in a format of its own goes as text, too, and ends with a comment that names the format: so it
/// reaches panels of other programs, and can be kept in a file or sent in a letter until it is pasted.
class VoHostSystemClipboard final : public VoNumberedClipboard {
public:
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override;
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override;
};
