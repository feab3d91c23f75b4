#include "data/xml/parser.h"
#include "graphics/drawer.h"
#include "graphics/icons.h"
#include "gui/content/stml.h"
#include "gui/layout/axis.h"

#include <map>
#include <vector>

namespace {

// A text from outside can't make more of itself than that.
constexpr std::size_t kMostNestedRows = 32;
constexpr int kMostNestedTagSets = 16;
constexpr int kMostReplayedElements = 10'000;

using Attributes = VoVector<VoAttribute>;

template <class Target>
struct AttributeReader {
    const char* name;
    void (*read)(Target& target, const VoString& value);
};

template <class Target, std::size_t N>
void Read(Target& target, const Attributes& attributes, const AttributeReader<Target> (&readers)[N]) {
    for (const VoAttribute& attribute : attributes)
        for (const AttributeReader<Target>& reader : readers)
            if (VoSameName(attribute.name, VoString::FromLiteral(reader.name)))
                reader.read(target, attribute.value);
}

template <class T = std::int32_t>
T ToNumber(const VoString& text) {
    return static_cast<T>(text.ToInteger64());
}
std::uint8_t ToHexByte(const VoString& text) {
    return static_cast<std::uint8_t>(text.ToInteger64(16));
}
int ToExtent(const VoString& text) {
    return VoLimitExtent(text.ToInteger64());
}

VoSTMLSize ToSize(const VoString& text) {
    if (text.IsEmpty())
        return {};
    if (text[0] < u'0' || text[0] > u'9')
        return {.unit = VoSTMLSize::Unit::kMetric, .metric = VoParse<VoStyleMetric>(text)};
    const bool isPercent = text.Find(u'%') >= 0;
    return {isPercent ? VoSTMLSize::Unit::kPercent : VoSTMLSize::Unit::kPixels, ToExtent(text)};
}

constexpr AttributeReader<VoSTMLGround> kGroundAttributes[] = {
    {"invert", [](VoSTMLGround& ground, const VoString& text) { ground.isInverse = ToNumber(text) != 0; }},
    {"fillalpha", [](VoSTMLGround& ground, const VoString& text) { ground.fillAlpha = ToHexByte(text); }},
};

constexpr AttributeReader<VoSTMLParagraph> kParagraphAttributes[] = {
    {"singleline",
     [](VoSTMLParagraph& paragraph, const VoString& text) { paragraph.isSingleLine = ToNumber(text) != 0; }},
};

constexpr AttributeReader<VoSTMLObject> kObjectAttributes[] = {
    {"width", [](VoSTMLObject& object, const VoString& text) { object.width = ToSize(text); }},
    {"height", [](VoSTMLObject& object, const VoString& text) { object.height = ToSize(text); }},
    {"align", [](VoSTMLObject& object,
                 const VoString& text) { object.horizontal = VoParse<VoHorizontalObjectLayout>(text); }},
    {"valign", [](VoSTMLObject& object,
                  const VoString& text) { object.vertical = VoParse<VoVerticalObjectLayout>(text); }},
};

/// Attributes come by name: "number" and "id" win over the others.
constexpr AttributeReader<VoSTMLImage> kImageAttributes[] = {
    {"bitmap", [](VoSTMLImage& image, const VoString& text) { image.image = VoParse<VoStdBitmap>(text); }},
    {"icon", [](VoSTMLImage& image, const VoString& text) { image.image = VoParse<VoStdIcon>(text); }},
    {"id", [](VoSTMLImage& image, const VoString&) { image.image = {}; }},
    {"number", [](VoSTMLImage& image, const VoString&) { image.image = {}; }},
};

constexpr AttributeReader<VoSTMLLine> kLineAttributes[] = {
    {"size", [](VoSTMLLine& line, const VoString& text) { line.thickness = ToExtent(text); }},
    {"color", [](VoSTMLLine& line, const VoString& text) { line.color = VoParse<VoStdColor>(text); }},
    {"alpha", [](VoSTMLLine& line, const VoString& text) { line.alpha = ToNumber<std::uint8_t>(text); }},
    {"hspace", [](VoSTMLLine& line, const VoString& text) { line.space.x = ToExtent(text); }},
    {"vspace", [](VoSTMLLine& line, const VoString& text) { line.space.y = ToExtent(text); }},
};

constexpr AttributeReader<VoSTMLBorder> kBorderAttributes[] = {
    {"border",
     [](VoSTMLBorder& border, const VoString& text) { border.width = ToNumber<std::uint16_t>(text); }},
    {"borderalpha", [](VoSTMLBorder& border, const VoString& text) { border.alpha = ToHexByte(text); }},
};

constexpr AttributeReader<VoSTMLTableRow> kRowAttributes[] = {
    {"height", [](VoSTMLTableRow& row, const VoString& text) { row.height = ToSize(text); }},
    {"padding",
     [](VoSTMLTableRow& row, const VoString& text) { row.padding = ToNumber<std::uint16_t>(text); }},
    {"cellspaces",
     [](VoSTMLTableRow& row, const VoString& text) { row.cellSpacing = ToNumber<std::uint16_t>(text); }},
};

constexpr AttributeReader<VoSTMLTableCell> kCellAttributes[] = {
    {"width", [](VoSTMLTableCell& cell, const VoString& text) { cell.width = ToSize(text); }},
    {"valign", [](VoSTMLTableCell& cell,
                  const VoString& text) { cell.vertical = VoParse<VoVerticalObjectLayout>(text); }},
    {"padding",
     [](VoSTMLTableCell& cell, const VoString& text) { cell.padding = ToNumber<std::uint16_t>(text); }},
    {"autosize", [](VoSTMLTableCell& cell, const VoString& text) { cell.isAutoSized = ToNumber(text) != 0; }},
};

class Parser final : public VoMLParser {
public:
    explicit Parser(bool isSingleLine) : isSingleLine_(isSingleLine) {}

    VoVector<VoSTMLItem> Parse(const VoString& markup) {
        VoMarkupTokenizer source(markup);
        VoMLParser::Parse(source);
        return std::move(items_);
    }

private:
    /// What a known element does. `value` is that of its row in the table.
    using Handle = void (Parser::*)(int value, const Attributes& attributes, bool isClosing);
    struct Element {
        const char* name;
        Handle handle;
        int value;
    };
    static const Element kElements[];

    /// Elements that take effect wherever one of the set's name stands.
    struct TagSet {
        struct Recorded {
            VoString name;
            Attributes attributes;
            bool isClosing;
        };
        std::vector<Recorded> elements;
        bool isReplaying = false;
    };

    bool OnElement(const VoString& name, Attributes& attributes, bool isClosing) override {
        HandleElement(name, attributes, isClosing);
        return false;
    }

    bool OnText(std::u16string_view text) override {
        if (!container_)
            return false;
        if (!paragraph_)
            StartParagraph();
        const bool isFirst = paragraph_->runs.size() == 1 && paragraph_->runs.back().text.IsEmpty();
        if (isFirst)
            text.remove_prefix(
                static_cast<std::size_t>(std::ranges::find_if_not(text, VoIsBlank) - text.begin()));
        paragraph_->runs.back().text.Append(text);
        return false;
    }

    void HandleElement(const VoString& name, const Attributes& attributes, bool isClosing);

    // Characters

    template <class Index>
    void ChangeStyle(std::vector<Index>& styles, int value, bool isClosing) {
        if (!isClosing)
            styles.push_back(static_cast<typename Index::value_type>(value));
        else if (styles.size() > 1)
            styles.pop_back();
        if (container_)
            PrepareRun();
    }
    void OnFont(int font, const Attributes&, bool isClosing) { ChangeStyle(fonts_, font, isClosing); }
    void OnColor(int color, const Attributes&, bool isClosing) { ChangeStyle(colors_, color, isClosing); }
    void OnInverse(int, const Attributes&, bool isClosing) {
        inverseCount_ += isClosing ? -1 : 1;
        if (container_)
            PrepareRun();
    }

    /// What follows in the paragraph has the present style.
    void PrepareRun() {
        if (!paragraph_)
            return StartParagraph();
        VoVector<VoSTMLRun>& runs = paragraph_->runs;
        if (runs.empty() || !runs.back().text.IsEmpty())
            runs.emplace_back();
        runs.back().font = fonts_.back();
        runs.back().color = colors_.back();
        runs.back().isInverse = inverseCount_ > 0;
    }

    void OnImage(int, const Attributes& attributes, bool isClosing) {
        if (isClosing || !container_)
            return;
        VoSTMLImage image;
        Read<VoSTMLObject>(image, attributes, kObjectAttributes);
        Read(image, attributes, kImageAttributes);
        PrepareRun();
        paragraph_->runs.back().image = image;
        paragraph_->runs.back().text = " ";
        PrepareRun();
    }

    // Paragraphs and rules

    template <class Item>
    Item& Append() {
        paragraph_ = nullptr;
        return std::get<Item>(container_->emplace_back(std::in_place_type<Item>));
    }

    void StartParagraph() {
        paragraph_ = &Append<VoSTMLParagraph>();
        paragraph_->alignment = alignment_;
        paragraph_->isSingleLine = isSingleLine_;
        PrepareRun();
    }
    void OnParagraph(int, const Attributes& attributes, bool isClosing) {
        paragraph_ = nullptr;
        if (isClosing || !container_)
            return;
        StartParagraph();
        Read(*paragraph_, attributes, kParagraphAttributes);
        Read<VoSTMLGround>(*paragraph_, attributes, kGroundAttributes);
    }
    void OnAlignment(int alignment, const Attributes& attributes, bool isClosing) {
        if (!isClosing)
            alignment_ = static_cast<VoTextFlags>(alignment);
        OnParagraph(0, attributes, isClosing);
    }

    void OnLine(int, const Attributes& attributes, bool isClosing) {
        if (isClosing || !container_)
            return;
        VoSTMLLine& line = Append<VoSTMLLine>();
        Read<VoSTMLObject>(line, attributes, kObjectAttributes);
        Read(line, attributes, kLineAttributes);
    }

    // Tables. Only the innermost row and container grow, so that the pointers to the others stay valid.

    /// Null where a row can't be: outside the cells of another one, or too deep. What was meant for it goes
    /// into the row around it.
    VoSTMLTableRow* OpenRow() {
        if (!container_ || rows_.size() >= kMostNestedRows) {
            rows_.push_back(rows_.back());
            return nullptr;
        }
        rows_.push_back(&Append<VoSTMLTableRow>());
        container_ = nullptr;
        return rows_.back();
    }
    void CloseRow() {
        rows_.pop_back();
        paragraph_ = nullptr;
        if (rows_.empty())
            container_ = &items_;
        else
            container_ = rows_.back()->cells.empty() ? nullptr : &rows_.back()->cells.back().items;
    }

    void OnRow(int, const Attributes& attributes, bool isClosing) {
        if (isClosing) {
            if (!rows_.empty())
                CloseRow();
        } else if (VoSTMLTableRow* row = OpenRow()) {
            Read(*row, attributes, kRowAttributes);
            Read(row->border, attributes, kBorderAttributes);
        }
    }

    void OnCell(int, const Attributes& attributes, bool isClosing) {
        if (rows_.empty() || (isClosing && rows_.back()->cells.empty()))
            return;
        paragraph_ = nullptr;
        container_ = nullptr;
        if (isClosing)
            return;
        VoSTMLTableCell& cell = rows_.back()->cells.emplace_back();
        Read(cell, attributes, kCellAttributes);
        Read(cell.border, attributes, kBorderAttributes);
        Read<VoSTMLGround>(cell, attributes, kGroundAttributes);
        container_ = &cell.items;
    }

    /// A row of two cells: the bullet and the text.
    void OnListItem(int, const Attributes& attributes, bool isClosing) {
        if (isClosing) {
            if (rows_.empty())
                VoThrowIndexOutOfRange();
            return CloseRow();
        }
        VoSTMLTableRow* const row = OpenRow();
        if (!row)
            return;
        const auto size = std::ranges::find_if(
            attributes, [](const VoAttribute& attribute) { return VoSameName(attribute.name, "size"); });
        const int bullet = size == attributes.end() ? 2 : ToNumber(size->value);
        VoSTMLImage image;
        image.image = bullet == 1   ? VoStdIcon::kBullet1
                      : bullet == 2 ? VoStdIcon::kBullet2
                                    : VoStdIcon::kBullet3;
        row->cells.resize(2);
        row->cells[0].isAutoSized = true;
        row->cells[0].vertical = VoVerticalObjectLayout::kCenter;
        row->cells[0].items.emplace_back(image);
        container_ = &row->cells[1].items;
    }

    // Sets of elements

    void DefineTagSet(const Attributes& attributes, bool isClosing) {
        definedTagSet_ = nullptr;
        if (isClosing)
            return;
        VoString name;
        for (const VoAttribute& attribute : attributes)
            if (VoSameName(attribute.name, "name"))
                name = attribute.value;
        definedTagSet_ = &tagSets_.emplace(name, TagSet())->second;
    }

    /// The closing element closes what the opening one has opened, backwards.
    void ReplayTagSets(const VoString& name, bool isClosing) {
        if (replayDepth_ == kMostNestedTagSets)
            return;
        ++replayDepth_;
        const auto replay = [&](const TagSet::Recorded& element) {
            if (++replayedElements_ <= kMostReplayedElements)
                HandleElement(element.name, element.attributes, isClosing || element.isClosing);
        };
        const auto [first, last] = tagSets_.equal_range(name);
        for (auto set = first; set != last; ++set) {
            TagSet& tagSet = set->second;
            if (std::exchange(tagSet.isReplaying, true))
                continue;
            if (!isClosing) {
                std::ranges::for_each(tagSet.elements, replay);
            } else {
                for (auto element = tagSet.elements.rbegin(); element != tagSet.elements.rend(); ++element)
                    if (!element->isClosing)
                        replay(*element);
            }
            tagSet.isReplaying = false;
        }
        --replayDepth_;
    }

    VoVector<VoSTMLItem> items_;
    VoVector<VoSTMLItem>* container_ = &items_; ///< null between the cells of a row
    VoSTMLParagraph* paragraph_ = nullptr;      ///< the last item of the container, while text goes into it
    std::vector<VoSTMLTableRow*> rows_;         ///< open ones, the innermost last

    std::vector<std::optional<VoStdFont>> fonts_{{}};
    std::vector<std::optional<VoStdColor>> colors_{{}};
    int inverseCount_ = 0;
    VoTextFlags alignment_ = kVoTextJustified;
    const bool isSingleLine_;

    std::multimap<VoString, TagSet, VoNameLess> tagSets_;
    TagSet* definedTagSet_ = nullptr;
    int replayDepth_ = 0;
    int replayedElements_ = 0;
};

const Parser::Element Parser::kElements[] = {
    {"b", &Parser::OnFont, static_cast<int>(VoStdFont::kBold)},
    {"i", &Parser::OnFont, static_cast<int>(VoStdFont::kItalic)},
    {"s", &Parser::OnFont, static_cast<int>(VoStdFont::kSmall)},
    {"l1", &Parser::OnFont, static_cast<int>(VoStdFont::kLarge1)},
    {"l2", &Parser::OnFont, static_cast<int>(VoStdFont::kLarge2)},
    {"l3", &Parser::OnFont, static_cast<int>(VoStdFont::kLarge3)},
    {"normal", &Parser::OnFont, static_cast<int>(VoStdFont::kNormal)},
    {"cd", &Parser::OnColor, static_cast<int>(VoStdColor::kText)},
    {"cred", &Parser::OnColor, static_cast<int>(VoStdColor::kRed)},
    {"cgreen", &Parser::OnColor, static_cast<int>(VoStdColor::kGreen)},
    {"cblue", &Parser::OnColor, static_cast<int>(VoStdColor::kBlue)},
    {"ci", &Parser::OnInverse, 0},
    {"left", &Parser::OnAlignment, kVoTextLeft},
    {"center", &Parser::OnAlignment, kVoTextCentred},
    {"right", &Parser::OnAlignment, kVoTextRight},
    {"justify", &Parser::OnAlignment, kVoTextJustified},
    {"p", &Parser::OnParagraph, 0},
    {"tr", &Parser::OnRow, 0},
    {"td", &Parser::OnCell, 0},
    {"img", &Parser::OnImage, 0},
    {"hline", &Parser::OnLine, 0},
    {"li", &Parser::OnListItem, 0},
};

void Parser::HandleElement(const VoString& name, const Attributes& attributes, bool isClosing) {
    if (VoSameName(name, "tagset"))
        return DefineTagSet(attributes, isClosing);
    if (definedTagSet_) {
        definedTagSet_->elements.push_back({name, attributes, isClosing});
        return;
    }
    for (const Element& element : kElements)
        if (VoSameName(name, VoString::FromLiteral(element.name)))
            return (this->*element.handle)(element.value, attributes, isClosing);
    ReplayTagSets(name, isClosing);
}

} // namespace

VoVector<VoSTMLItem> VoParseSTML(const VoString& markup, bool isSingleLine) {
    return Parser(isSingleLine).Parse(markup);
}
