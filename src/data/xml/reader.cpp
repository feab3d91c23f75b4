#include "core/clipboard/clipboard.h"
#include "core/stream/file_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/limits.h"
#include "data/xml/parser.h"

/// Builds the tree of a document. What follows the root element is never read.
class VoXMLParser final : public VoMLParser {
public:
    VoXMLParser(VoXMLItem& root, VoStream& stream, VoXMLLines* lines) : root_(root), lines_(lines) {
        VoMarkupTokenizer source(stream);
        Parse(source);
    }

private:
    void OnTag(VoMarkupTokenizer& source) override {
        if (lines_)
            lines_->last = source.GetLine();
    }

    bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) override {
        if (isClosing) {
            if (!current_ || !VoSameName(name, current_->name_))
                VoThrowInvalidFile("Invalid closing element name.");
            current_ = --open_ > 0 ? current_->parent_ : nullptr;
            return !current_;
        }
        if (++open_ > kVoMostOpenElements)
            VoThrowInvalidFile("Too many nested elements.");
        if (++count_ > kVoMostElements)
            VoThrowInvalidFile("Too many elements.");
        if (lines_)
            lines_->elements.push_back(lines_->last);
        if (current_)
            current_ = &current_->AppendSubItem(name);
        else
            (current_ = &root_)->SetName(name);
        current_->attributes_.assign(std::make_move_iterator(attributes.begin()),
                                     std::make_move_iterator(attributes.end()));
        attributes.clear();
        return false;
    }

    bool OnText(std::u16string_view text) override {
        text = VoTrimBlanks(text);
        if (text.empty())
            return false;
        if (!current_)
            VoThrow(VoTranslate("Text outside of any element."));
        if (!current_->text_.IsEmpty())
            current_->text_.Append(u" ");
        current_->text_.Append(text);
        return false;
    }

    VoXMLItem& root_;
    VoXMLLines* lines_;
    VoXMLItem* current_ = nullptr; ///< the innermost open element
    std::size_t open_ = 0;
    std::size_t count_ = 0;
};

void VoXMLItem::LoadFromStream(VoStream& stream, VoXMLLines* lines) {
    VoXMLItem document;
    document.depth_ = depth_;
    VoXMLParser(document, stream, lines);
    if (document.name_.IsEmpty())
        VoThrow(VoTranslate("The XML does not contain any elements."));

    ClearSubItems();
    ClearAttributes();
    name_ = std::move(document.name_);
    text_ = std::move(document.text_);
    attributes_.swap(document.attributes_);
    children_.swap(document.children_);
    for (VoXMLItem* child : children_)
        child->parent_ = this;
}

void VoXMLItem::LoadFromFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kRead);
    LoadFromStream(file);
}

void VoXMLItem::ReadFromClipboard(std::uint32_t format) {
    VoMemoryStream stream;
    VoClipboard::GetData(format, stream);
    LoadFromStream(stream);
}

void VoXMLItem::LoadFromPackedStream(VoStream& stream) {
    const std::int64_t start = stream.GetPosition();
    try {
        VoZLibStream unpacked(stream, VoPacking::kUnpack);
        LoadFromStream(unpacked);
    } catch (const VoException&) {
        stream.Seek(start);
        LoadFromStream(stream);
    }
}
