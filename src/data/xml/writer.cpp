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

constexpr std::size_t kLeastLineLength = 60; ///< texts break at the next blank
constexpr std::size_t kDeepestIndent = 32;

/// What no reader takes isn't written: it might take the place of a good document.
void CheckLimit(std::size_t count, std::size_t most, const VoString& message) {
    if (count > most)
        VoThrow(VoTranslate(message), kVoBadData);
}

/// A bit for each character that has an entity.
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
    // Readers fold white space, so that only a blank behind other white space would be lost. A text's may be.
    if (!isAttribute || index == 0 || !VoIsBlank(text[index - 1]))
        return false;
    return text[index - 1] == u' ' || !HasEntity(text[index - 1]);
}

/// Half of a surrogate pair, as an edit may leave it. In an encoding it would take the next character along.
constexpr bool IsHalfCharacter(std::u16string_view text, std::size_t index) {
    if (VoIsHighSurrogate(text[index]))
        return index + 1 >= text.size() || !VoIsLowSurrogate(text[index + 1]);
    return VoIsLowSurrogate(text[index]) && (index == 0 || !VoIsHighSurrogate(text[index - 1]));
}

[[noreturn]] void ThrowUnreadableName(const VoString& name) {
    VoThrow(VoFormat(VoTranslate("XML entity cannot have the name \"{0}\"."), name), kVoBadData);
}

class DocumentWriter {
public:
    DocumentWriter(VoStream& stream, VoXMLLayout layout, const VoString& encoding)
        : output_(stream, encoding), codec_(VoEncoding::FindCodec(encoding)), isASCII_(encoding.IsEmpty()),
          isIndented_(layout == VoXMLLayout::kIndented) {
        text_.append(u"<?xml version=\"1.0\" encoding=\"").append(encoding.ToView(space_)).append(u"\"?>\n");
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
        CheckLimit(depth + 1, kVoMostOpenElements, "Too many nested elements.");
        CheckLimit(++count_, kVoMostElements, "Too many elements.");
        CheckLimit(item.GetAttributes().size(), kVoMostAttributes, "Too many attributes.");
        if (text_.size() > kBlockSize) {
            output_.WriteText(text_);
            text_.clear();
        }
        const bool hasContent = !item.GetText().IsEmpty() || !item.GetSubItems().empty();
        Indent(depth);
        text_ += u'<';
        // Readers skip a declaration, but only its tag.
        if (WriteName(item.GetName()).front() == u'?' && (hasContent || depth == 0))
            ThrowUnreadableName(item.GetName());
        for (const VoAttribute& attribute : item.GetAttributes()) {
            if (isIndented_) {
                text_ += u'\n';
                Indent(depth, 1);
            } else {
                text_ += u' ';
            }
            if (WriteName(attribute.name) == u"?") // which ends a declaration
                ThrowUnreadableName(attribute.name);
            text_.append(u"=\"");
            const std::size_t start = text_.size();
            Escape(GetText(attribute.value), true, text_);
            CheckLimit(text_.size() - start, kVoLongestText, "Too long text.");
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

    /// Answers the name as readers will find it: an encoding may leave less of it, or something else.
    std::u16string_view WriteName(const VoString& name) {
        std::u16string_view text = name.ToView(space_);
        if (std::ranges::any_of(text, [](char16_t c) { return c >= 0x80; })) {
            std::string bytes;
            codec_.Encode(text, bytes);
            recoded_.resize(bytes.size());
            std::string_view unread = bytes;
            text = std::u16string_view(recoded_).substr(0, codec_.Decode(unread, recoded_.data()));
        }
        if (!VoIsXMLName(text))
            ThrowUnreadableName(name);
        text_ += text;
        return VoTrimBlanks(text);
    }

    /// ASCII cuts characters to their low bytes, which may be markup.
    std::u16string_view GetText(const VoString& text) {
        if (!isASCII_)
            return text.ToView(space_);
        return recoded_ = VoString::FromNarrow(text.ToNarrow()).ToWide();
    }

    void WriteContent(const VoString& content, std::size_t depth) {
        content_.clear();
        Escape(GetText(content), false, content_);
        CheckLimit(content_.size() + 1, kVoLongestText, "Too long text."); // with the blank before it
        std::size_t start = 0;
        while (start < content_.size()) {
            const std::size_t end =
                isIndented_ ? content_.find(u' ', start + kLeastLineLength) : std::u16string::npos;
            Indent(depth, 1);
            text_.append(content_, start, end - start).append(u"\n");
            start = std::min(end, content_.size()) + 1;
        }
    }

    void Indent(std::size_t depth, std::size_t more = 0) {
        if (isIndented_)
            text_.append(std::min(depth, kDeepestIndent) + more, u'\t');
    }

    static void Escape(std::u16string_view text, bool isAttribute, std::u16string& result) {
        std::size_t written = 0;
        for (std::size_t i = 0; i < text.size(); ++i) {
            const bool isHalf = IsHalfCharacter(text, i);
            if (!isHalf && !NeedsEntity(text, i, isAttribute))
                continue;
            result.append(text, written, i - written);
            written = i + 1;
            if (isHalf)
                continue;
            const auto entity = std::find_if(std::begin(kVoEntities), std::end(kVoEntities),
                                             [&](const VoEntity& e) { return e.character == text[i]; });
            result.append(u"&").append(entity->name).append(u";");
        }
        result.append(text, written);
    }

    static constexpr std::size_t kBlockSize = 4096;

    VoEncodedTextWriter output_;
    const VoEncoding::Codec& codec_;
    bool isASCII_;
    bool isIndented_;
    std::size_t count_ = 0; ///< of elements
    std::u16string text_;   ///< not yet written
    std::u16string content_;
    std::u16string space_;
    std::u16string recoded_;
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
