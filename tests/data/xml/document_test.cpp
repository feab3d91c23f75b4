/*
 * Checks reading and writing of XML documents. Most reading tests pass a text or a stream to
 * LoadAndDescribe, which returns either a compact description of the tree or the message of the
 * exception, so that both outcomes can be compared as strings. The writing tests compare exact
 * bytes, or read the output again and compare descriptions. Two stream classes stand in for input
 * that doesn't end and input that fails midway. The remaining tests cover limits on size,
 * encodings, binary content, the clipboard, compression and the replacement of files.
 */
#include "core/clipboard/clipboard.h"
#include "core/encoding/code_pages.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"
#include "data/xml/tokenizer.h"
#include "support/expect_error.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <sstream>

namespace {

/// A stream that returns a text once and then repeats another text forever.
class EndlessStream : public VoStream {
public:
    // The beginning may be empty, because the switch is made before a byte is taken. The repeated
    // text must not be empty, since a byte is taken from it right after the switch.
    EndlessStream(std::string beginning, std::string repeatedText)
        : text_(std::move(beginning)), repeatedText_(std::move(repeatedText)) {}

    // The buffer is always filled completely, so the reader gets no sign of an end and must stop
    // at a limit of its own.
    std::size_t Read(std::span<std::byte> buffer) override {
        for (std::byte& byte : buffer) {
            if (position_ == text_.size()) {
                text_ = repeatedText_;
                position_ = 0;
            }
            byte = static_cast<std::byte>(text_[position_++]);
        }
        return buffer.size();
    }

private:
    std::string text_;
    std::string repeatedText_;
    std::size_t position_ = 0;
};

// A stream that hands out a text and then throws instead of reporting the end.
class FailingStream : public VoStream {
public:
    explicit FailingStream(const std::string& text) : text_(text) {}

    std::size_t Read(std::span<std::byte> buffer) override {
        // The exception comes only with the read after the last byte, when the caller has already
        // received the whole text.
        if (text_.empty())
            VoThrow("Error reading from file \"preset\".", kVoBadData);
        // A small buffer takes only part of the text; the rest stays for the next read.
        const std::size_t count = text_.copy(reinterpret_cast<char*>(buffer.data()), buffer.size());
        text_.erase(0, count);
        return count;
    }

private:
    std::string text_;
};

/// Returns a description of the tree: name[attribute=value]'text'{child}.
std::string Describe(const VoXMLItem& item) {
    // Attributes appear in the order in which the item keeps them. The text comes before the
    // children wherever it stood in the document, so "<a> one <b/> two</a>" gives a'one two'{b}.
    std::ostringstream result;
    result << item.GetName().ToUTF8();
    for (const VoAttribute& attribute : item.GetAttributes())
        result << "[" << attribute.name.ToUTF8() << "=" << attribute.value.ToUTF8() << "]";
    if (!item.GetText().IsEmpty())
        result << "'" << item.GetText().ToUTF8() << "'";
    for (const VoXMLItem* child : item.GetSubItems())
        result << "{" << Describe(*child) << "}";
    return result.str();
}

std::string LoadAndDescribe(VoStream& stream) {
    // Loading must replace the name "before" or, if it fails, leave the item exactly as it was.
    // The check in the handler covers this for every document that is rejected through this
    // function.
    VoXMLItem item("before");
    try {
        item.LoadFromStream(stream);
        return Describe(item);
    } catch (const VoException& failure) {
        EXPECT_EQ(Describe(item), "before");
        return failure.GetMessage().ToUTF8();
    }
}

std::string LoadAndDescribe(std::string_view text) {
    VoMemoryStream stream = MakeStream(text);
    return LoadAndDescribe(stream);
}

} // namespace

TEST(XMLDocument, AcceptsInvalidXML) {
    // Names of closing tags are compared without case, but attributes that differ only in case are
    // all kept. Runs of white space become one blank, while blanks written as references stay.
    // References are decoded once, so "&amp;#65;" becomes "&#65;" and not "A". Unknown or
    // impossible ones, such as "&#0;", are kept as text. Elements that begin with "?" are dropped.
    const struct {
        const char* document;
        const char* tree;
    } cases[] = {
        {"<a/>", "a"},
        {"\xEF\xBB\xBF<a></a>", "a"},
        {"<?xml version=\"1.0\"?>\r\n<!DOCTYPE a [x]>\n<!-- <b> --><a/>", "a"},
        // Everything after the root element is ignored.
        {"<a></A>text </x> <", "a"},
        // The end of the input closes all open elements.
        {"<a><b>text", "a{b'text'}"},
        {"<a>", "a"},
        {"<a> one <b/>\ttwo\nthree </a>", "a'one two three'{b}"},
        {"<a x=\"one\n \t two\" y=\" z  \"/>", "a[x=one two][y= z ]"},
        {"<a x=word y='it' z= \"1\" / >", "a[x=word][y=it][z=1]"},
        {"<a x='one\n \"two\"&apos;' y=''/>", "a[x=one \"two\"'][y=]"},
        // Unquoted values may contain apostrophes, even at their beginning.
        {"<a x='tis y=it's>it's</a>", "a[x='tis][y=it's]'it's'"},
        {"<a x='tis/>", "a[x='tis]"},
        {"<a b=\"1\" c=\"2\" B=\"3\"/>", "a[B=3][b=1][c=2]"},
        {"<a x=\"&lt;&GT;&quot;&apos;&#10;&#9;&#32;&#32;&amp;#65;&amp;lt;&amp\">&amp;&nbsp;</a>",
         "a[x=<>\"'\n\t  &#65;&lt;&amp]'&&nbsp;'"},
        {"<a x=\"&#246;&#xDF;&#x1F3B5;\" y=\"&#0;&#xD800;&#99999999999;&#;&#x;&#65\"/>",
         "a[x=\xC3\xB6\xC3\x9F\xF0\x9F\x8E\xB5][y=&#0;&#xD800;&#99999999999;&#;&#x;&#65]"},
        {"<a>1<![CDATA[ <b> &amp;  x ]]>2<![cdata[3]]><![IGNORE[4]]></a>", "a'1 <b> &amp; x 2 3'"},
        {"<a><<b/></a>", "a'b/>'"},
        {"<a><?b c=\"d\"/><e/></a>", "a{e}"},
    };
    for (const auto& [document, tree] : cases)
        EXPECT_EQ(LoadAndDescribe(document), tree) << document;
}

TEST(XMLDocument, RejectsOtherDataAndChangesNothing) {
    // The input may end inside an open element, but not inside a tag, a quoted value or a comment.
    // A declared encoding must be known.
    const struct {
        const char* document;
        const char* message;
    } cases[] = {
        {"", "The XML does not contain any elements."},
        {"<?xml version=\"1.0\"?><!-- a -->", "The XML does not contain any elements."},
        {"text<a/>", "Text outside of any element."},
        {"<a><", "Invalid file contents. No element name found."},
        {"<a /b>", "Invalid file contents. Invalid element finishing sequence."},
        {"<a =\"1\">", "Invalid file contents. Special character found where attribute expected."},
        {"<?xml ? version>", "Invalid file contents. Invalid special element sequence."},
        {"<a b>", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a b", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a></a b>", "Invalid file contents. Invalid closing element syntax."},
        {"<a b=\"1>", "Invalid file contents. No ending delimiter found."},
        {"<a><!-- b -- ></a>", "Invalid file contents. No ending delimiter found."},
        {"<a><b></a>", "Invalid file contents. Invalid closing element name."},
        {"</a>", "Invalid file contents. Invalid closing element name."},
        {"<?xml encoding=\"klingon\"?><a/>", "No codec found for encoding klingon."},
    };
    for (const auto& [document, message] : cases)
        EXPECT_EQ(LoadAndDescribe(document), message) << document;
}

TEST(XMLDocument, ReportsErrorsOfItsStream) {
    // "<presets>" is still open when the stream fails. If the exception were taken for the end of
    // the input, the unfinished document would be accepted.
    FailingStream stream("<presets><preset/>");
    EXPECT_EQ(LoadAndDescribe(stream), "Error reading from file \"preset\".");
}

TEST(XMLDocument, IsNeverReplacedByAnUnreadableDocument) {
    const VoTemporaryFolder folder;
    const VoString path = ToVoPath(folder / "presets");
    // The first three items are filled exactly up to a limit of the reader and must be saved and
    // loaded. Later, all five are beyond a limit or have a bad name.
    VoXMLItem nested("n"), attributes("n"), text("n"), value("n"), name("n");
    // `nested` is the first level, so the loop starts at 2 and ends with 1000 levels. The pointer
    // keeps the innermost one for the step beyond the limit.
    VoXMLItem* deepest = &nested;
    for (int level = 2; level <= 1000; ++level)
        deepest = &deepest->AppendSubItem("n");
    for (int i = 0; i < 10'000; ++i)
        attributes.SetAttribute("a" + VoString::FromInt64(i), "");
    // This is 16,777,215 characters, one less than 2 to the power of 24.
    const std::string longest((16 << 20) - 1, 'x');
    text.SetText(VoString::FromUTF8(longest));
    for (const VoXMLItem* largest : {&nested, &attributes, &text}) {
        largest->SaveToFile(path);
        VoXMLItem loaded;
        EXPECT_NO_THROW(loaded.LoadFromFile(path));
    }

    // A small document takes the place of the large ones, so that the end of the test can tell
    // whether a failed save has touched the file.
    VoXMLItem("good").SaveToFile(path);
    // Each change crosses one limit: level 1001, attribute 10,001 and character 16,777,216. The
    // attribute `value` is checked separately from the element text.
    deepest->AppendSubItem("n");
    attributes.SetAttribute("more", "");
    text.SetText(text.GetText() + "x");
    value.SetAttribute("a", text.GetText() + "x");
    name.SetAttribute("two words", "");
    for (const VoXMLItem* unreadable : {&nested, &attributes, &text, &value, &name})
        EXPECT_THROW(unreadable->SaveToFile(path), VoException);
    VoXMLItem kept;
    kept.LoadFromFile(path);
    EXPECT_EQ(kept.GetName(), "good");
}

TEST(XMLDocument, ConvertsAnyTextToAValidName) {
    // The second name is split into two literals because the "e" would otherwise be read as
    // another digit of the hexadecimal escape.
    for (const char* text : {"plain",
                             "Gr\xc3\xbc\xc3\x9f"
                             "e",
                             "", "two words\t", "<p>", "?", "!-", "a=\"b\"", "/", "a&lt;"}) {
        // The converted name is used for an attribute and for an element, and both must be found
        // under it after writing and reading.
        const VoString name = VoToValidXMLName(VoString::FromUTF8(text));
        VoXMLItem root("root");
        root.SetAttribute(name, "1");
        root.AppendSubItem(name).SetAttribute("own", "2");
        const VoXMLItem read = ParseXML(FormatXML(root));
        EXPECT_EQ(read.GetAttribute(name), "1") << text;
        EXPECT_EQ(read.CopySubItem(name).GetAttribute("own"), "2") << text;
    }
}

TEST(XMLDocument, WritesOnlyNamesThatCanBeReadAgain) {
    // The values are bits that can be combined; kAnywhere is the sum of the other three. kTag
    // means an element without content, kElement one with a closing tag.
    enum Uses { kAttribute = 1, kTag = 2, kElement = 4, kAnywhere = 7 };
    // Blanks around a name and half surrogates are dropped: "n" with half a pair stays usable, but
    // half a pair alone leaves nothing. An element without content may begin with "?", because the
    // reader skips it and continues behind it. The encoding matters as well: U+0416 exists in
    // windows-1251 but not in windows-1252, and in ASCII a bullet becomes a quotation mark, which
    // can't be part of a name.
    const struct {
        const char16_t* name;
        int uses; ///< uses of the name that keep the document readable
        VoString encoding = "utf-8";
    } cases[] = {
        {u"a:b.c-1", kAnywhere},
        {u"7", kAnywhere},
        {u"it's&", kAnywhere},
        {u"\u0416", kAnywhere},
        {u" n\t", kAnywhere},
        {u"n\xD83C", kAnywhere},
        {u"?n", kAttribute | kTag},
        {u"?", kTag},
        {u"", 0},
        {u" ", 0},
        {u"two words", 0},
        {u"a=b", 0},
        {u"/a", 0},
        {u"a>", 0},
        {u"\xD83C", 0},
        {u"\u0416", kAnywhere, "windows-1251"},
        {u"\u0416", 0, "windows-1252"},
        {u"a\u0416", kAnywhere, ""},
        {u"a\u2022", 0, ""},
    };
    for (const auto& [text, uses, encoding] : cases) {
        const VoString name = VoString::FromWide(text);
        // Three documents keep the uses apart, so that an exception belongs to exactly one of
        // them.
        VoXMLItem attribute("root"), tag("root"), element("root");
        attribute.SetAttribute(name, "1");
        tag.AppendSubItem(name);
        element.AppendSubItem(name).SetText("1");
        for (const auto& [use, item] :
             {std::pair{kAttribute, &attribute}, {kTag, &tag}, {kElement, &element}}) {
            // This element follows the tested name. If the name confused the reader, the
            // description would not end with it.
            item->AppendSubItem("last");
            VoMemoryStream stream;
            if (uses & use) {
                item->Write(stream, VoXMLLayout::kCompact, encoding);
                // Only the end is compared, because an element such as "?n" may disappear without
                // harming the rest.
                EXPECT_TRUE(LoadAndDescribe(GetStreamText(stream)).ends_with("{last}"))
                    << name.ToUTF8() << " " << use;
            } else {
                EXPECT_THROW(item->Write(stream, VoXMLLayout::kCompact, encoding), VoException)
                    << name.ToUTF8() << " " << use;
            }
        }
    }
    VoMemoryStream stream;
    // The reader would skip this root and find no element at all.
    EXPECT_THROW(VoXMLItem("?n").Write(stream), VoException) << "without any element";
}

TEST(XMLDocument, RejectsHugeDocuments) {
    const std::string noEnd = "Invalid file contents. No ending delimiter found.";
    // The streams in this test don't end, so each one must run into a limit: nesting, number of
    // elements, number of attributes or length of a text. The last three report a missing
    // delimiter, since the search for it is given up.
    EndlessStream nested("", "<n>");
    EXPECT_EQ(LoadAndDescribe(nested), "Invalid file contents. Too many nested elements.");
    EndlessStream elements("<a>", "<n/>");
    EXPECT_EQ(LoadAndDescribe(elements), "Invalid file contents. Too many elements.");
    EndlessStream attributes("<a", " b=c");
    EXPECT_EQ(LoadAndDescribe(attributes), "Invalid file contents. Too many attributes.");
    EndlessStream word("<a b=\"", "x");
    EXPECT_EQ(LoadAndDescribe(word), noEnd);
    EndlessStream text("<a>", "x ");
    EXPECT_EQ(LoadAndDescribe(text), noEnd);
    EndlessStream comment("<!--", "x ");
    EXPECT_EQ(LoadAndDescribe(comment), noEnd);
}

// Documents are read in blocks, which may end at any character.
TEST(XMLDocument, ReadsTheSameWhereverABlockEnds) {
    // This part contains quoted and unquoted values, a CDATA section, a comment and closing tags,
    // whose delimiters could be cut in two.
    const std::string end = "<bb cc=\"dd e\" h='i j' k='l><![CDATA[f/>]]>gg<!-- -- --></bb></a>";
    // The blanks shift `end` by one character each time. With blocks of 4096 bytes, the border
    // moves from three characters before the end of the document to just before `end`. The number
    // of blanks doesn't affect the expected tree.
    for (std::size_t length = 4096 - end.size(); length < 4096; ++length)
        EXPECT_EQ(LoadAndDescribe("<a>" + std::string(length, ' ') + end),
                  "a{bb[cc=dd e][h=i j][k='l]'f/> gg'}");
}

TEST(XMLDocument, WritesBothLayouts) {
    VoXMLItem root("root");
    root.SetAttribute("b", "1 < 2");
    // The reader joins blanks, so the second one must be written as a reference, and so must the
    // line break. Attributes are sorted without regard to case, which puts "A" before "b".
    root.SetAttribute("A", "two  \"blanks\"\n");
    root.SetText("some text");
    root.AppendSubItem("child");
    VoXMLItem& second = root.AppendSubItem("second");
    second.AppendSubItem("third").SetAttribute("c", "");
    const std::string declaration = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
    EXPECT_EQ(FormatXML(root, VoXMLLayout::kIndented), declaration +
                                                           "<root\n"
                                                           "\tA=\"two &#32;&quot;blanks&quot;&#10;\"\n"
                                                           "\tb=\"1 &lt; 2\"\n"
                                                           ">\n"
                                                           "\tsome text\n"
                                                           "\t<child/>\n"
                                                           "\t<second>\n"
                                                           "\t\t<third\n"
                                                           "\t\t\tc=\"\"\n"
                                                           "\t\t/>\n"
                                                           "\t</second>\n"
                                                           "</root>\n");
    EXPECT_EQ(FormatXML(root, VoXMLLayout::kCompact),
              declaration + "<root A=\"two &#32;&quot;blanks&quot;&#10;\" b=\"1 &lt; 2\">\n"
                            "some text\n"
                            "<child/>\n"
                            "<second>\n"
                            "<third c=\"\"/>\n"
                            "</second>\n"
                            "</root>\n");
}

TEST(XMLDocument, WrapsTextsAndLimitsTheIndent) {
    // The innermost of the 40 children would be indented by 40 tabs and its text by 41, but the
    // writer stops at 33.
    VoXMLItem root("n");
    VoXMLItem* deepest = &root;
    for (int depth = 0; depth < 40; ++depth)
        deepest = &deepest->AppendSubItem("n");
    // The text has 20 words of 9 letters. Seven words with six blanks make 69 characters, so the
    // lines hold 7, 7 and 6 words, and the last has 59 characters. The indent isn't counted.
    std::string words = "wordwords";
    for (int i = 0; i < 19; ++i)
        words += " wordwords";
    deepest->SetText(VoString::FromUTF8(words));

    std::istringstream lines(FormatXML(root, VoXMLLayout::kIndented));
    std::size_t longestIndent = 0;
    std::string line;
    std::vector<std::size_t> wrapped;
    while (std::getline(lines, line)) {
        const std::size_t indent = line.find_first_not_of('\t');
        longestIndent = std::max(longestIndent, indent);
        // Only lines of the wrapped text begin with "w"; those with tags begin with "<".
        if (line[indent] == 'w')
            wrapped.push_back(line.size() - indent);
    }
    EXPECT_EQ(longestIndent, 33U);
    EXPECT_EQ(wrapped, (std::vector<std::size_t>{69, 69, 59}));
}

// Saving a loaded document again gives the same bytes.
TEST(XMLDocument, SurvivesEveryEncodingInBothLayouts) {
    // The empty name stands for ASCII. The code pages are added by their first name, which is also
    // used to find the page again below.
    std::vector<std::string> encodings{"utf-8", "utf-16", ""};
    for (const VoCodePage& page : kVoCodePages)
        encodings.emplace_back(page.names[0]);
    for (const std::string& encoding : encodings) {
        for (const VoXMLLayout layout : {VoXMLLayout::kIndented, VoXMLLayout::kCompact}) {
            VoXMLItem root("presets");
            // Blanks and tabs at both ends and in a row would be lost if they were written as they
            // are.
            root.SetAttribute("folder", "  My \t  Loops\t ");
            // Uses characters that the encoding contains. `characters` begins with the byte 0x80, so this is
            // the character for the byte 0xE4.
            VoString text = "a\tb ";
            if (encoding.starts_with("utf"))
                text = VoString::FromWide(u"ä \u4E00 \xD83C\xDFB5");
            for (const VoCodePage& page : kVoCodePages)
                if (encoding == page.names[0] && page.characters[0x64] != kVoUndefinedCharacter)
                    text.Append(VoString::FromChar(page.characters[0x64]));
            // If the encoding adds no character, the text still ends with the blank of "a\tb ".
            text.Trim();
            root.AppendSubItem("name").SetText(text);

            VoMemoryStream first;
            root.Write(first, layout, VoString::FromUTF8(encoding));
            // Writing leaves the position at the end, where there would be nothing to load.
            first.Seek(0);
            VoXMLItem loaded;
            loaded.LoadFromStream(first);
            EXPECT_EQ(Describe(loaded), Describe(root)) << encoding;
            VoMemoryStream second;
            loaded.Write(second, layout, VoString::FromUTF8(encoding));
            EXPECT_EQ(GetStreamText(second), GetStreamText(first)) << encoding;
        }
    }
}

// In ASCII, a bullet (U+2022) becomes a quotation mark, which must not end the attribute.
TEST(XMLDocument, StaysReadableInASCII) {
    VoXMLItem root("a");
    root.SetAttribute("b", VoString::FromWide(u"1 \u2022 2"));
    VoMemoryStream stream;
    root.Write(stream, VoXMLLayout::kCompact, "");
    EXPECT_EQ(LoadAndDescribe(GetStreamText(stream)), "a[b=1 \" 2]");
}

// Edits may leave half of a surrogate pair.
TEST(XMLDocument, DropsUnpairedSurrogates) {
    VoXMLItem root("a");
    // Both halves stand alone here and are dropped. In the text below, the first of the three
    // units is dropped, and the other two form the character U+1F3B5.
    root.SetAttribute("b", VoString::FromWide(u"\xDFB5x\xD83C"));
    root.SetText(VoString::FromWide(u"\xD83C\xD83C\xDFB5"));
    EXPECT_EQ(LoadAndDescribe(FormatXML(root, VoXMLLayout::kCompact)), "a[b=x]'\xF0\x9F\x8E\xB5'");
}

TEST(XMLDocument, ChangesItsEncodingAfterTheDeclaration) {
    // The byte 0xC0 is a Cyrillic letter only in windows-1251, so the declaration must take effect
    // before the first element is decoded.
    for (const std::string quote : {"\"", "'"})
        EXPECT_EQ(LoadAndDescribe("<?xml version=" + quote + "1.0" + quote + " encoding = " + quote +
                                  "windows-1251" + quote + "?><a b=\"\xC0\">\xC1\n</a>"),
                  "a[b=А]'Б'");
    // Many tools declare an encoding that they don't use.
    EXPECT_EQ(LoadAndDescribe("<?xml version=\"1.0\" encoding=\"utf-16\"?><abc de=\"f\"/>"), "abc[de=f]");
    // This is the opposite case: the byte order mark shows UTF-16, and the declared utf-8 must be
    // ignored. Each ASCII character is followed by a zero byte.
    std::string wide = "\xFF\xFE";
    // The list of characters keeps the zero byte, which would end a C string.
    for (const char c : std::string("<?xml version=\"1.0\" encoding=\"utf-8\"?><abc de=\"f\"/>"))
        wide.append({c, '\0'});
    EXPECT_EQ(LoadAndDescribe(wide), "abc[de=f]");
    // Here, the encoding changes after the search for a closing apostrophe has read more than one block.
    EXPECT_EQ(LoadAndDescribe("<a b='c><?d encoding=\"windows-1251\"?>" + std::string(9000, ' ') + "e</a>"),
              "a[b='c]'e'");
}

TEST(XMLDocument, KeepsBytesAsText) {
    for (const bool isCompressed : {false, true}) {
        VoMemoryStream source = MakeStream("spectrum");
        // Plain bytes are read from the current position, so the "s" is left out and the text
        // begins with 70, the code of "p".
        source.Seek(1);
        VoXMLItem item("data");
        item.SetBinaryText(source, isCompressed);
        // The comparison itself must be true without compression and false with it.
        EXPECT_EQ(item.GetText() == "7065637472756D", !isCompressed);

        VoMemoryStream target = MakeStream("before ");
        target.Seek(0, VoSeekOrigin::kEnd);
        item.GetBinaryText(target, isCompressed);
        // The bytes are written at the position behind "before ", which is 7. The position is
        // there again afterwards, so a caller can read them at once.
        EXPECT_EQ(target.GetPosition(), 7);
        // With compression, the whole source is stored, whatever its position.
        EXPECT_EQ(GetStreamText(target), isCompressed ? "before spectrum" : "before pectrum");
    }
}

TEST(XMLDocument, GoesThroughTheClipboard) {
    const std::uint32_t format = VoRegisterClipboardFormat("XMLDocument test");
    VoXMLItem copied("source");
    copied.SetAttribute("a", "1");
    copied.WriteToClipboard(format);
    VoXMLItem pasted;
    pasted.ReadFromClipboard(format);
    EXPECT_EQ(Describe(pasted), "source[a=1]");
}

TEST(XMLDocument, LoadsCompressedAndPlainDocuments) {
    VoMemoryStream stream;
    // The stream holds a compressed document followed directly by a plain one. The same call must
    // recognize each kind from the position where it starts.
    VoZLibStream compressor(stream, VoCompressionMode::kCompress);
    compressor.WriteString("<index/>");
    // The compressed data must be complete before the position is taken as the start of the second
    // document.
    compressor.Finish();
    const std::int64_t start = stream.GetPosition();
    stream.WriteString("<plain/>");
    for (const auto& [position, tree] : {std::pair{std::int64_t{0}, "index"}, std::pair{start, "plain"}}) {
        stream.Seek(position);
        VoXMLItem item;
        item.LoadFromPackedStream(stream);
        EXPECT_EQ(Describe(item), tree);
    }
}

TEST(XMLDocument, ReplacesAFileOnlyByACompleteDocument) {
    const VoTemporaryFolder folder;
    const VoString path = ToVoPath(folder / "presets.xml");
    VoXMLItem presets("presets");
    presets.AppendSubItem("mine");
    presets.SaveToFile(path);
    // An element without a name can't be written, so the next save fails after a good file already
    // exists.
    presets.AppendSubItem("");
    ExpectError([&] { presets.SaveToFile(path); }, "XML entity cannot have empty name.");

    VoXMLItem loaded;
    loaded.LoadFromFile(path);
    EXPECT_EQ(Describe(loaded), "presets{mine}");
    // The folder contains just the old document, so the failed save has left no other file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath()), {}), 1);
}
