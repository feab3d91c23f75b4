#pragma once

#include "core/stream/memory_stream.h"
#include "core/text/string.h"

/// The interface to the host's clipboard. The library uses it, so that other programs can paste what the user
/// copies. A clipboard contains data in only one format at a time.
class VoHostClipboard {
public:
    /// Returns a number for the name of a clipboard format, or 0 if the format can't be registered. The same
    /// name always gets the same number. The number is never `kVoClipboardText`, which is reserved for text.
    virtual std::uint32_t RegisterFormat(const VoString& name) = 0;
    /// Replaces the content of the clipboard. Returns false on failure.
    virtual bool Write(std::uint32_t format, std::span<const std::byte> bytes) = 0;
    /// Reads the content of the clipboard. Returns false if the clipboard contains no data in this format.
    virtual bool Read(std::uint32_t format, VoByteBuffer& bytes) = 0;

protected:
    ~VoHostClipboard() = default;
};

/// The format of text on the clipboard: little-endian UTF-16, terminated by a NUL.
constexpr std::uint32_t kVoClipboardText = 13;
VoByteBuffer VoEncodeClipboardText(const VoString& text);
/// Decodes the text up to the first NUL. If there is no NUL, decodes all bytes.
VoString VoDecodeClipboardText(std::span<const std::byte> bytes);

/// Returns a number for the name of a clipboard format, or 0 if the format can't be registered. The same name
/// always gets the same number.
std::uint32_t VoRegisterClipboardFormat(const VoString& name);

/// Functions that copy data to the clipboard and paste data from it. Call them only on the user-interface
/// thread. If the host has no clipboard, the data stays in the library, and other programs can't paste it.
class VoClipboard {
public:
    static void SetText(const VoString& text);
    /// Throws "No data present in clipboard. " if the clipboard contains no text.
    static VoString GetText();

    /// Copies all bytes of the stream to the clipboard, regardless of its position. If the stream is empty,
    /// the clipboard doesn't change.
    static void SetData(const VoMemoryStream& stream, std::uint32_t format);
    /// Replaces the content of `stream` by the data on the clipboard, and sets its position to 0. Throws "No
    /// data present in clipboard. " if the clipboard contains no data in this format.
    static void GetData(std::uint32_t format, VoMemoryStream& stream);
};
