/*
 * Builds element trees from streams, files, the clipboard and zlib data. The loading functions all
 * lead to LoadFromStream, which parses into a temporary element and takes over its content only
 * after success. During parsing, current_ is moved down to a new child by an opening tag and back
 * up by a closing tag, and texts are added to it.
 */
#include "core/clipboard/clipboard.h"
#include "core/stream/file_stream.h"
#include "data/compression/compression_stream.h"
#include "data/xml/limits.h"
#include "data/xml/parser.h"

/// Creates the element tree of a document. Everything after the root element is ignored.
class VoXMLParser final : public VoMLParser {
public:
    VoXMLParser(VoXMLItem& root, VoStream& stream, VoXMLLineNumbers* lineNumbers)
        : root_(root), lineNumbers_(lineNumbers) {
        VoMarkupTokenizer source(stream);
        // The virtual calls made from this constructor reach the overrides below, because the
        // class is final and its members are already initialized.
        Parse(source);
    }

private:
    void OnTagStart(VoMarkupTokenizer& source) override {
        if (lineNumbers_)
            lineNumbers_->lastTag = source.GetLineNumber();
    }

    bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) override {
        if (isClosing) {
            if (!current_ || !VoNamesMatch(name, current_->name_))
                VoThrowInvalidFile("Invalid closing element name.");
            // At a count of 0 the root has been closed, and the result true ends the parsing.
            current_ = --openElementCount_ > 0 ? current_->parent_ : nullptr;
            return !current_;
        }
        if (++openElementCount_ > kVoMaxElementDepth)
            VoThrowInvalidFile("Too many nested elements.");
        if (++elementCount_ > kVoMaxElements)
            VoThrowInvalidFile("Too many elements.");
        if (lineNumbers_)
            lineNumbers_->elements.push_back(lineNumbers_->lastTag);
        if (current_)
            current_ = &current_->AppendSubItem(name);
        else
            (current_ = &root_)->SetName(name);
        current_->attributes_.assign(std::make_move_iterator(attributes.begin()),
                                     std::make_move_iterator(attributes.end()));
        // The strings have been moved out. For "<a/>", the closing call gets this same list.
        attributes.clear();
        return false;
    }

    bool OnText(std::u16string_view text) override {
        text = VoTrimWhitespace(text);
        if (text.empty())
            return false;
        if (!current_)
            VoThrow(VoTranslate("Text outside of any element."));
        // Texts around a child are joined: "<a>x<b/>y</a>" gives the text "x y".
        if (!current_->text_.IsEmpty())
            current_->text_.Append(u" ");
        current_->text_.Append(text);
        return false;
    }

    VoXMLItem& root_;
    VoXMLLineNumbers* lineNumbers_;
    VoXMLItem* current_ = nullptr; ///< the innermost open element
    std::size_t openElementCount_ = 0;
    std::size_t elementCount_ = 0;
};

void VoXMLItem::LoadFromStream(VoStream& stream, VoXMLLineNumbers* lineNumbers) {
    VoXMLItem document;
    document.depth_ = depth_;
    VoXMLParser(document, stream, lineNumbers);
    if (document.name_.IsEmpty())
        VoThrow(VoTranslate("The XML does not contain any elements."));

    ClearSubItems();
    ClearAttributes();
    name_ = std::move(document.name_);
    text_ = std::move(document.text_);
    // After the swaps, the temporary element holds the emptied lists, so its destructor doesn't
    // delete the children.
    attributes_.swap(document.attributes_);
    children_.swap(document.children_);
    // The children still point to the temporary element, which is destroyed at the end of this
    // function.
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
        VoZLibStream unpacked(stream, VoCompressionMode::kDecompress);
        LoadFromStream(unpacked);
    } catch (const VoException&) {
        // A parse error in unpacked data leads here, too. The failed attempt has left the element
        // unchanged, so the same bytes can be read again as plain text. If that also fails, the
        // second exception reaches the caller.
        stream.Seek(start);
        LoadFromStream(stream);
    }
}
