#pragma once

#include "core/stream/memory_stream.h"
#include "core/text/string.h"

/// What the host puts in place of the library's own clipboard, so that copies reach other programs. It holds
/// one thing at a time, in the format that it was written in.
class VoHostClipboard {
public:
    /// Answers the same number for the same name, never 0 or `kVoClipboardText`; 0 when no format can be
    /// made.
    virtual std::uint32_t RegisterFormat(const VoString& name) = 0;
    /// Replaces what the clipboard held. Answers false when that is impossible.
    virtual bool Write(std::uint32_t format, std::span<const std::byte> bytes) = 0;
    /// Answers false when there is nothing of that format.
    virtual bool Read(std::uint32_t format, VoByteBuffer& bytes) = 0;

protected:
    ~VoHostClipboard() = default;
};

/// Format of text: UTF-16 with its low byte first, up to a NUL.
constexpr std::uint32_t kVoClipboardText = 13;
VoByteBuffer VoEncodeClipboardText(const VoString& text);
/// Ends with the data where there is no NUL.
VoString VoDecodeClipboardText(std::span<const std::byte> bytes);

/// The same name always gives the same format; 0 when there is none.
std::uint32_t VoRegisterClipboardFormat(const VoString& name);

/// Copies and pastes, on the user-interface thread. Without a clipboard of the host's, what is copied stays
/// within the library.
class VoClipboard {
public:
    static void SetText(const VoString& text);
    /// Raises "No data present in clipboard. " without text.
    static VoString GetText();

    /// Writes all of the stream; nothing when it is empty.
    static void SetData(const VoMemoryStream& stream, std::uint32_t format);
    /// The stream then stands at the start of the data. Raises "No data present in clipboard. ".
    static void GetData(std::uint32_t format, VoMemoryStream& stream);
};
