#pragma once

#include "core/clipboard/numbered_clipboard.h"

#include <optional>

/// Appends a comment with the name of the format to a document, and returns the result.
std::string VoAppendFormatName(std::string_view document, const std::string& formatName);
/// Removes the comment that `VoAppendFormatName` has appended, and returns the document. Returns nothing
/// if the text isn't a document of this format.
std::optional<std::string_view> VoRemoveFormatName(std::string_view text, const std::string& formatName);

/// The system's clipboard, which all programs on a screen share. It contains only text.
///
/// The host's own document formats are also stored as text, with a comment at the end that names the format.
/// So the user can paste a document into a panel in another program, or keep it in a file or an e-mail.
class VoHostSystemClipboard final : public VoNumberedClipboard {
public:
    bool Write(std::uint32_t format, std::span<const std::byte> bytes) override;
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override;
};
