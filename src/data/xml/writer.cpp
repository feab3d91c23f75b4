#include "core/clipboard/clipboard.h"
#include "core/encoding/text_writer.h"
#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "core/text/utf8.h"
#include "data/xml/entities.h"
#include "data/xml/item.h"
#include "data/xml/limits.h"
#include "data/xml/tokenizer.h"

#include <algorithm>

namespace {

constexpr std::size_t kMinLineLength = 60; ///< longer texts are wrapped at the next space
constexpr std::size_t kMaxIndent = 32;

/// Throws if the document would exceed a limit of the reader. Otherwise an unreadable document could replace
/// a good one.
void ThrowIfAboveLimit(std::size_t count, std::size_t limit, const VoString& message) {
    if (count > limit)
        VoThrow(VoTranslate(message), kVoBadData);
}

/// A bit mask of all characters that have an entity.
constexpr std::uint64_t kEntityMask = [] {
    std::uint64_t mask = 0;
    for (const VoEntity& entity : kVoEntities)
        mask |= std::uint64_t{1} << entity.character;
    return mask;
}();

constexpr bool HasEntity(char16_t c) {
    return c < 64 && (kEntityMask >> c & 1) != 0;
}

constexpr bool NeedsEntity(std::u16string_view text, std::size_t index, bool isAttribute) {
    if (text[index] != u' ')
        return HasEntity(text[index]);
    // Readers replace each run of whitespace by one space. The text of an element may lose spaces in this
    // way, but an attribute must not. So escape each space of an attribute that isn't the first character of
    // a run. After a line feed or a tab, a space begins a new run, because these characters are escaped, too.
    if (!isAttribute || index == 0 || !VoIsWhitespace(text[index - 1]))
        return false;
    return text[index - 1] == u' ' || !HasEntity(text[index - 1]);
}

/// Returns whether a character is half of a surrogate pair whose other half is missing, for example after an
/// edit. In some encodings, such a character would damage the next one.
constexpr bool IsUnpairedSurrogate(std::u16string_view text, std::size_t index) {
    if (VoIsHighSurrogate(text[index]))
        return index + 1 >= text.size() || !VoIsLowSurrogate(text[index + 1]);
    return VoIsLowSurrogate(text[index]) && (index == 0 || !VoIsHighSurrogate(text[index - 1]));
}

[[noreturn]] void ThrowInvalidName(const VoString& name) {
    VoThrow(VoFormat(VoTranslate("XML entity cannot have the name \"{0}\"."), name), kVoBadData);
}

class DocumentWriter {
public:
    DocumentWriter(VoStream& stream, VoXMLLayout layout, const VoString& encoding)
        : output_(stream, encoding), codec_(VoEncoding::FindCodec(encoding)), isASCII_(encoding.IsEmpty()),
          isIndented_(layout == VoXMLLayout::kIndented) {
        text_.append(u"<?xml version=\"1.0\" encoding=\"")
            .append(encoding.ToView(viewBuffer_))
            .append(u"\"?>\n");
    }

    void Write(const VoXMLItem& root) {
        WriteElement(root, 0);
        output_.WriteText(text_);
        output_.Flush();
    }

private:
    void WriteElement(const VoXMLItem& item, std::size_t depth) {
        if (item.GetName().IsEmpty())
            VoThrow(VoTranslate("XML entity cannot have empty name."));
        ThrowIfAboveLimit(depth + 1, kVoMaxElementDepth, "Too many nested elements.");
        ThrowIfAboveLimit(++elementCount_, kVoMaxElements, "Too many elements.");
        ThrowIfAboveLimit(item.GetAttributes().size(), kVoMaxAttributes, "Too many attributes.");
        if (text_.size() > kBufferSize) {
            output_.WriteText(text_);
            text_.clear();
        }
        const bool hasContent = !item.GetText().IsEmpty() || !item.GetSubItems().empty();
        Indent(depth);
        text_ += u'<';
        // An element whose name begins with "?" is read as a declaration. Readers skip only its tag, so the
        // element can't have content or be the root.
        if (WriteName(item.GetName()).front() == u'?' && (hasContent || depth == 0))
            ThrowInvalidName(item.GetName());
        for (const VoAttribute& attribute : item.GetAttributes()) {
            if (isIndented_) {
                text_ += u'\n';
                Indent(depth, 1);
            } else {
                text_ += u' ';
            }
            if (WriteName(attribute.name) == u"?") // a "?" would end a declaration
                ThrowInvalidName(attribute.name);
            text_.append(u"=\"");
            const std::size_t start = text_.size();
            Escape(ToWrittenText(attribute.value), true, text_);
            ThrowIfAboveLimit(text_.size() - start, kVoMaxTextLength, "Too long text.");
            text_ += u'"';
        }
        if (isIndented_ && !item.GetAttributes().empty()) {
            text_ += u'\n';
            Indent(depth);
        }
        text_.append(hasContent ? u">\n" : u"/>\n");
        if (!hasContent)
            return;
        if (!item.GetText().IsEmpty())
            WriteContent(item.GetText(), depth);
        for (const VoXMLItem* child : item.GetSubItems())
            WriteElement(*child, depth + 1);
        Indent(depth);
        text_.append(u"</");
        WriteName(item.GetName());
        text_.append(u">\n");
    }

    /// Writes a name and returns the name that readers will get. Some encodings change or omit characters.
    std::u16string_view WriteName(const VoString& name) {
        std::u16string_view text = name.ToView(viewBuffer_);
        if (std::ranges::any_of(text, [](char16_t c) { return c >= 0x80; })) {
            std::string bytes;
            codec_.Encode(text, bytes);
            roundTripText_.resize(bytes.size());
            std::string_view unread = bytes;
            text =
                std::u16string_view(roundTripText_).substr(0, codec_.Decode(unread, roundTripText_.data()));
        }
        if (!VoIsValidXMLName(text))
            ThrowInvalidName(name);
        text_ += text;
        return VoTrimWhitespace(text);
    }

    /// Returns a text as it will be written. ASCII reduces each character to its low byte, which may be a
    /// markup character that must be escaped.
    std::u16string_view ToWrittenText(const VoString& text) {
        if (!isASCII_)
            return text.ToView(viewBuffer_);
        return roundTripText_ = VoString::FromNarrow(text.ToNarrow()).ToWide();
    }

    void WriteContent(const VoString& content, std::size_t depth) {
        content_.clear();
        Escape(ToWrittenText(content), false, content_);
        // Readers replace the line feed before the text by a space, which counts toward the limit, too.
        ThrowIfAboveLimit(content_.size() + 1, kVoMaxTextLength, "Too long text.");
        std::size_t start = 0;
        while (start < content_.size()) {
            const std::size_t end =
                isIndented_ ? content_.find(u' ', start + kMinLineLength) : std::u16string::npos;
            Indent(depth, 1);
            text_.append(content_, start, end - start).append(u"\n");
            start = std::min(end, content_.size()) + 1;
        }
    }

    void Indent(std::size_t depth, std::size_t extra = 0) {
        if (isIndented_)
            text_.append(std::min(depth, kMaxIndent) + extra, u'\t');
    }

    static void Escape(std::u16string_view text, bool isAttribute, std::u16string& result) {
        std::size_t written = 0;
        for (std::size_t i = 0; i < text.size(); ++i) {
            const bool isUnpairedSurrogate = IsUnpairedSurrogate(text, i);
            if (!isUnpairedSurrogate && !NeedsEntity(text, i, isAttribute))
                continue;
            result.append(text, written, i - written);
            written = i + 1;
            if (isUnpairedSurrogate)
                continue;
            const auto entity = std::find_if(std::begin(kVoEntities), std::end(kVoEntities),
                                             [&](const VoEntity& e) { return e.character == text[i]; });
            result.append(u"&").append(entity->name).append(u";");
        }
        result.append(text, written);
    }

    static constexpr std::size_t kBufferSize = 4096;

    VoEncodedTextWriter output_;
    const VoEncoding::Codec& codec_;
    bool isASCII_;
    bool isIndented_;
    std::size_t elementCount_ = 0;
    std::u16string text_; ///< characters that will be written next
    std::u16string content_;
    std::u16string viewBuffer_;
    std::u16string roundTripText_;
};

} // namespace

void VoXMLItem::Write(VoStream& stream, VoXMLLayout layout, const VoString& encoding) const {
    DocumentWriter(stream, layout, encoding).Write(*this);
}

void VoXMLItem::SaveToFile(const VoString& path, VoXMLLayout layout, const VoString& encoding) const {
    VoFileStream file(path, VoOpenMode::kCreate);
    Write(file, layout, encoding);
    file.Close();
}

void VoXMLItem::WriteToClipboard(std::uint32_t format) const {
    VoMemoryStream stream;
    Write(stream);
    VoClipboard::SetData(stream, format);
}
