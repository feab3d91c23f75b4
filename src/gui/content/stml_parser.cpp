/*
 * Turns STML markup into a list of paragraphs, horizontal lines and table rows. The base class
 * delivers elements and text. `HandleElement` finds the handler of an element in `kElements`, and
 * `OnText` appends text to the last run of the current paragraph. The handlers share an insertion
 * point: `container_` is the list that takes new items, `paragraph_` takes the text, and `rows_`
 * is the stack from which `CloseRow` finds the way back to the outer list. Fonts, colors,
 * inversion and alignment belong to the parser and not to an item, so they carry over into later
 * paragraphs and cells.
 */
#include "data/xml/parser.h"
#include "graphics/drawer.h"
#include "graphics/icons.h"
#include "gui/content/stml.h"
#include "gui/layout/axis.h"

#include <map>
#include <vector>

namespace {

// Limits for untrusted markup. Nested elements and tag sets (macros) could otherwise use up the memory or the
// stack.
constexpr std::size_t kMaxNestedRows = 32;
// Limits how deeply `ReplayTagSets` and `HandleElement` can call each other when one set contains
// the name of another.
constexpr int kMaxNestedTagSets = 16;
// Counts over the whole parse, because sets that name other sets multiply. With five sets of ten
// elements, each naming the next set ten times, the last level alone would give 100,000 elements.
constexpr int kMaxReplayedElements = 10'000;

using Attributes = VoVector<VoAttribute>;

// Pairs an attribute name with the function that stores its value. The lambdas in the tables
// capture nothing, so they convert to plain function pointers and the tables can be `constexpr`.
template <class Target>
struct STMLAttributeReader {
    const char* name;
    void (*read)(Target& target, const VoString& value);
};

// Applies values in the order of the attributes, not of the table, and ignores names without a
// reader. A caller that passes an object of a derived class must name `Target`, as in
// `ReadAttributes<VoSTMLObject>(image, ...)`, because the type deduced from the object would not
// match the type of the table.
template <class Target, std::size_t N>
void ReadAttributes(Target& target, const Attributes& attributes,
                    const STMLAttributeReader<Target> (&readers)[N]) {
    for (const VoAttribute& attribute : attributes)
        for (const STMLAttributeReader<Target>& reader : readers)
            if (VoNamesMatch(attribute.name, VoString::FromLiteral(reader.name)))
                reader.read(target, attribute.value);
}

// Narrows with a plain cast, so only the low bits remain: 300 read as `std::uint8_t` gives 44.
template <class T = std::int32_t>
T ParseNumber(const VoString& text) {
    return static_cast<T>(text.ToInteger64());
}
// Reads the text in base 16, so "80" gives 128 and "ff" gives 255.
std::uint8_t ParseHexByte(const VoString& text) {
    return static_cast<std::uint8_t>(text.ToInteger64(16));
}
// Passes the full 64-bit value to the clamp. Cutting it to `int` first could turn a huge number
// into a small or negative one.
int ParseExtent(const VoString& text) {
    return VoClampExtent(text.ToInteger64());
}

// The first character decides: a digit starts a number, and everything else is looked up as the
// name of a metric, even a text with a leading minus sign. "50" is a size in pixels and "50%" a
// percentage.
VoSTMLSize ParseSize(const VoString& text) {
    // An empty text has no first character, so this must come before the access to `text[0]`.
    if (text.IsEmpty())
        return {};
    if (text[0] < u'0' || text[0] > u'9')
        return {.unit = VoSTMLSize::Unit::kMetric, .metric = VoParseEnum<VoStyleMetric>(text)};
    const bool isPercent = text.Find(u'%') >= 0;
    return {isPercent ? VoSTMLSize::Unit::kPercent : VoSTMLSize::Unit::kPixels, ParseExtent(text)};
}

// Used for paragraphs and for table cells, which are both passed as their `VoSTMLBackground` part.
constexpr STMLAttributeReader<VoSTMLBackground> kBackgroundAttributes[] = {
    {"invert", [](VoSTMLBackground& background,
                  const VoString& text) { background.isInverse = ParseNumber(text) != 0; }},
    {"fillalpha",
     [](VoSTMLBackground& background, const VoString& text) { background.fillAlpha = ParseHexByte(text); }},
};

constexpr STMLAttributeReader<VoSTMLParagraph> kParagraphAttributes[] = {
    {"singleline", [](VoSTMLParagraph& paragraph,
                      const VoString& text) { paragraph.isSingleLine = ParseNumber(text) != 0; }},
};

// Used for images and for horizontal lines, which read their own attributes from a second table.
constexpr STMLAttributeReader<VoSTMLObject> kObjectAttributes[] = {
    {"width", [](VoSTMLObject& object, const VoString& text) { object.width = ParseSize(text); }},
    {"height", [](VoSTMLObject& object, const VoString& text) { object.height = ParseSize(text); }},
    {"align",
     [](VoSTMLObject& object, const VoString& text) {
         object.horizontalAlignment = VoParseEnum<VoHorizontalObjectLayout>(text);
     }},
    {"valign",
     [](VoSTMLObject& object, const VoString& text) {
         object.verticalAlignment = VoParseEnum<VoVerticalObjectLayout>(text);
     }},
};

/// Attributes are read in alphabetical order. So "id" and "number" come last, and remove the image that
/// "bitmap" or "icon" has set.
constexpr STMLAttributeReader<VoSTMLImage> kImageAttributes[] = {
    {"bitmap",
     [](VoSTMLImage& image, const VoString& text) { image.image = VoParseEnum<VoStdBitmap>(text); }},
    {"icon", [](VoSTMLImage& image, const VoString& text) { image.image = VoParseEnum<VoStdIcon>(text); }},
    {"id", [](VoSTMLImage& image, const VoString&) { image.image = {}; }},
    {"number", [](VoSTMLImage& image, const VoString&) { image.image = {}; }},
};

// Here `alpha` isn't hexadecimal, unlike `fillalpha` and `borderalpha`. The lengths are clamped,
// but `alpha` is cut to eight bits.
constexpr STMLAttributeReader<VoSTMLLine> kLineAttributes[] = {
    {"size", [](VoSTMLLine& line, const VoString& text) { line.thickness = ParseExtent(text); }},
    {"color", [](VoSTMLLine& line, const VoString& text) { line.color = VoParseEnum<VoStdColor>(text); }},
    {"alpha", [](VoSTMLLine& line, const VoString& text) { line.alpha = ParseNumber<std::uint8_t>(text); }},
    {"hspace", [](VoSTMLLine& line, const VoString& text) { line.margin.x = ParseExtent(text); }},
    {"vspace", [](VoSTMLLine& line, const VoString& text) { line.margin.y = ParseExtent(text); }},
};

// Rows and cells both have a `border` member, which is passed to the reader in place of the row or
// cell.
constexpr STMLAttributeReader<VoSTMLBorder> kBorderAttributes[] = {
    {"border",
     [](VoSTMLBorder& border, const VoString& text) { border.width = ParseNumber<std::uint16_t>(text); }},
    {"borderalpha", [](VoSTMLBorder& border, const VoString& text) { border.alpha = ParseHexByte(text); }},
};

constexpr STMLAttributeReader<VoSTMLTableRow> kRowAttributes[] = {
    {"height", [](VoSTMLTableRow& row, const VoString& text) { row.height = ParseSize(text); }},
    {"padding",
     [](VoSTMLTableRow& row, const VoString& text) { row.padding = ParseNumber<std::uint16_t>(text); }},
    {"cellspaces",
     [](VoSTMLTableRow& row, const VoString& text) { row.cellSpacing = ParseNumber<std::uint16_t>(text); }},
};

constexpr STMLAttributeReader<VoSTMLTableCell> kCellAttributes[] = {
    {"width", [](VoSTMLTableCell& cell, const VoString& text) { cell.width = ParseSize(text); }},
    {"valign",
     [](VoSTMLTableCell& cell, const VoString& text) {
         cell.verticalAlignment = VoParseEnum<VoVerticalObjectLayout>(text);
     }},
    {"padding",
     [](VoSTMLTableCell& cell, const VoString& text) { cell.padding = ParseNumber<std::uint16_t>(text); }},
    {"autosize",
     [](VoSTMLTableCell& cell, const VoString& text) { cell.isAutoSized = ParseNumber(text) != 0; }},
};

// Holds pointers into its own `items_`, so a copy would still write to the items of the original.
class Parser final : public VoMLParser {
public:
    explicit Parser(bool isSingleLine) : isSingleLine_(isSingleLine) {}

    // Can be called once per object, since neither the insertion point nor the styles are reset
    // afterwards. Rows that are still open at the end need no closing, because they are already
    // stored in the list.
    VoVector<VoSTMLItem> Parse(const VoString& markup) {
        VoMarkupTokenizer source(markup);
        VoMLParser::Parse(source);
        return std::move(items_);
    }

private:
    /// Handles an element. `value` comes from the entry of the element in `kElements`.
    using ElementHandler = void (Parser::*)(int value, const Attributes& attributes, bool isClosing);
    // Several elements can share a handler, which tells them apart by `value`: "b" and "i" both
    // call `OnFont`, with different fonts.
    struct Element {
        const char* name;
        ElementHandler handler;
        int value;
    };
    static const Element kElements[];

    /// A macro: an element with the name of the set is replaced by the recorded elements.
    struct TagSet {
        struct Recorded {
            VoString name;
            Attributes attributes;
            bool isClosing;
        };
        std::vector<Recorded> elements;
        // True while the elements of the set are being handled, so that a set that contains its
        // own name doesn't start itself again.
        bool isReplaying = false;
    };

    bool OnElement(const VoString& name, Attributes& attributes, bool isClosing) override {
        HandleElement(name, attributes, isClosing);
        return false;
    }

    bool OnText(std::u16string_view text) override {
        // Between the cells of a row there is no list that could take a paragraph, so text there
        // is dropped.
        if (!container_)
            return false;
        if (!paragraph_)
            StartParagraph();
        // Whitespace is removed only at the start of a paragraph, so "  Hello " becomes "Hello ".
        // After an image the paragraph has more than one run, and a space before the next word is
        // kept.
        const bool isFirst = paragraph_->runs.size() == 1 && paragraph_->runs.back().text.IsEmpty();
        if (isFirst)
            text.remove_prefix(
                static_cast<std::size_t>(std::ranges::find_if_not(text, VoIsWhitespace) - text.begin()));
        paragraph_->runs.back().text.Append(text);
        return false;
    }

    void HandleElement(const VoString& name, const Attributes& attributes, bool isClosing);

    // Text styles

    template <class Index>
    void ChangeStyle(std::vector<Index>& styles, int value, bool isClosing) {
        // The first entry means that no style is set. It is never removed, so surplus closing tags
        // do no harm and `back()` is valid. A closing tag removes the newest entry whatever its
        // name is: after `<b><i></b>` the text is bold.
        if (!isClosing)
            styles.push_back(static_cast<typename Index::value_type>(value));
        else if (styles.size() > 1)
            styles.pop_back();
        // Between cells only the stack changes. The first run of the next cell picks up the new
        // style.
        if (container_)
            PrepareRun();
    }
    void OnFont(int font, const Attributes&, bool isClosing) { ChangeStyle(fonts_, font, isClosing); }
    void OnColor(int color, const Attributes&, bool isClosing) { ChangeStyle(colors_, color, isClosing); }
    void OnInverse(int, const Attributes&, bool isClosing) {
        // Inverse elements can be nested: after two opening tags and one closing tag the count is
        // 1, and the text is still inverse.
        inverseCount_ += isClosing ? -1 : 1;
        if (container_)
            PrepareRun();
    }

    /// Starts a run with the current style, unless the current run is still empty and can be reused.
    void PrepareRun() {
        // `StartParagraph` sets `paragraph_` and calls this method again, which then prepares the
        // first run.
        if (!paragraph_)
            return StartParagraph();
        VoVector<VoSTMLRun>& runs = paragraph_->runs;
        // Because an empty run is reused, `<b><i>` before the first word leaves a single empty
        // run, and `OnText` still recognizes the start of the paragraph.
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
        ReadAttributes<VoSTMLObject>(image, attributes, kObjectAttributes);
        ReadAttributes(image, attributes, kImageAttributes);
        // The image gets a run of its own. The second call below starts another one for the text
        // that follows.
        PrepareRun();
        paragraph_->runs.back().image = image;
        // The space makes the run count as used. If it were empty, the next `PrepareRun` would
        // reuse it, and the following text would end up in the run of the image.
        paragraph_->runs.back().text = " ";
        PrepareRun();
    }

    // Paragraphs and horizontal lines

    template <class Item>
    Item& AppendItem() {
        // A new item ends the current paragraph. The pointer must be cleared anyway, since the
        // list can move its items when it grows. `container_` must not be null here.
        paragraph_ = nullptr;
        return std::get<Item>(container_->emplace_back(std::in_place_type<Item>));
    }

    // Needs a container. It leaves the paragraph with one run, because `OnText` accesses the last
    // run without a check.
    void StartParagraph() {
        paragraph_ = &AppendItem<VoSTMLParagraph>();
        paragraph_->alignment = alignment_;
        paragraph_->isSingleLine = isSingleLine_;
        PrepareRun();
    }
    void OnParagraph(int, const Attributes& attributes, bool isClosing) {
        // A closing tag only ends the paragraph. Text after it starts a new one with the same
        // alignment.
        paragraph_ = nullptr;
        if (isClosing || !container_)
            return;
        StartParagraph();
        // Must follow `StartParagraph`, so that "singleline" can override the default that was
        // passed to the parser.
        ReadAttributes(*paragraph_, attributes, kParagraphAttributes);
        ReadAttributes<VoSTMLBackground>(*paragraph_, attributes, kBackgroundAttributes);
    }
    void OnAlignment(int alignment, const Attributes& attributes, bool isClosing) {
        // The closing tag doesn't restore the previous alignment. The value applies until another
        // alignment element is opened.
        if (!isClosing)
            alignment_ = static_cast<VoTextFlags>(alignment);
        OnParagraph(0, attributes, isClosing);
    }

    void OnLine(int, const Attributes& attributes, bool isClosing) {
        if (isClosing || !container_)
            return;
        VoSTMLLine& line = AppendItem<VoSTMLLine>();
        ReadAttributes<VoSTMLObject>(line, attributes, kObjectAttributes);
        ReadAttributes(line, attributes, kLineAttributes);
    }

    // Tables. Only the innermost row and container get new elements, so pointers to outer rows and containers
    // stay valid.

    /// Starts a row. Returns null if a row isn't allowed here: directly inside another row, or too deeply
    /// nested. The cells that follow then belong to the outer row.
    VoSTMLTableRow* OpenRow() {
        // A null container implies an open row, so `back()` is valid. The outer row is pushed a
        // second time to keep the stack balanced: the closing tag of the refused row removes this
        // copy and not the outer row itself.
        if (!container_ || rows_.size() >= kMaxNestedRows) {
            rows_.push_back(rows_.back());
            return nullptr;
        }
        rows_.push_back(&AppendItem<VoSTMLTableRow>());
        // The new row has no cells yet, so there is no place for content until a cell is added.
        container_ = nullptr;
        return rows_.back();
    }
    void CloseRow() {
        // The caller must make sure that a row is open.
        rows_.pop_back();
        paragraph_ = nullptr;
        // Content after a nested row continues in the last cell of the row around it, or at the
        // top level if there is none.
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
            // The attributes of a refused row are dropped, so they can't change the outer row.
            ReadAttributes(*row, attributes, kRowAttributes);
            ReadAttributes(row->border, attributes, kBorderAttributes);
        }
    }

    void OnCell(int, const Attributes& attributes, bool isClosing) {
        if (rows_.empty() || (isClosing && rows_.back()->cells.empty()))
            return;
        // Opening a cell also ends the one before it, so `</td>` can be left out. Both pointers
        // may refer to the previous cell, which can move when `cells` grows below.
        paragraph_ = nullptr;
        container_ = nullptr;
        if (isClosing)
            return;
        VoSTMLTableCell& cell = rows_.back()->cells.emplace_back();
        ReadAttributes(cell, attributes, kCellAttributes);
        ReadAttributes(cell.border, attributes, kBorderAttributes);
        ReadAttributes<VoSTMLBackground>(cell, attributes, kBackgroundAttributes);
        container_ = &cell.items;
    }

    /// Handles a list item: a table row with a cell for the bullet and a cell for the text.
    void OnListItem(int, const Attributes& attributes, bool isClosing) {
        if (isClosing) {
            // `CloseRow` would remove an entry from an empty stack.
            if (rows_.empty())
                VoThrowIndexOutOfRange();
            return CloseRow();
        }
        VoSTMLTableRow* const row = OpenRow();
        // If the nesting is too deep, the text of the list item goes on in the current cell,
        // without a bullet.
        if (!row)
            return;
        const auto size = std::ranges::find_if(
            attributes, [](const VoAttribute& attribute) { return VoNamesMatch(attribute.name, "size"); });
        // A missing "size" means 2. Sizes 1 and 2 choose the first two icons, and all other
        // numbers, such as 0 or 7, the third.
        const int bullet = size == attributes.end() ? 2 : ParseNumber(size->value);
        VoSTMLImage image;
        image.image = bullet == 1   ? VoStdIcon::kBullet1
                      : bullet == 2 ? VoStdIcon::kBullet2
                                    : VoStdIcon::kBullet3;
        // Creates both cells before `container_` points into the second one, because adding a cell
        // later could move it.
        row->cells.resize(2);
        row->cells[0].isAutoSized = true;
        row->cells[0].verticalAlignment = VoVerticalObjectLayout::kCenter;
        row->cells[0].items.emplace_back(image);
        container_ = &row->cells[1].items;
    }

    // Tag sets

    void DefineTagSet(const Attributes& attributes, bool isClosing) {
        // Opening a set while another is being recorded ends the other one, so definitions don't
        // nest.
        definedTagSet_ = nullptr;
        if (isClosing)
            return;
        VoString name;
        for (const VoAttribute& attribute : attributes)
            if (VoNamesMatch(attribute.name, "name"))
                name = attribute.value;
        // A second set with the same name doesn't replace the first; both are replayed. The
        // pointer stays valid when more sets are added, because a `std::multimap` doesn't move its
        // elements.
        definedTagSet_ = &tagSets_.emplace(name, TagSet())->second;
    }

    /// Handles the elements of all tag sets with this name. If `isClosing` is true, closes these elements in
    /// reverse order.
    void ReplayTagSets(const VoString& name, bool isClosing) {
        if (replayDepth_ == kMaxNestedTagSets)
            return;
        ++replayDepth_;
        const auto replay = [&](const TagSet::Recorded& element) {
            if (++replayedElements_ <= kMaxReplayedElements)
                HandleElement(element.name, element.attributes, isClosing || element.isClosing);
        };
        const auto [first, last] = tagSets_.equal_range(name);
        // The sets can't change during this loop: `HandleElement` never records a "tagset"
        // element, so a replay can't define a set.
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
    VoVector<VoSTMLItem>* container_ = &items_; ///< the list that gets new items; null between cells
    VoSTMLParagraph* paragraph_ = nullptr;      ///< the paragraph that gets the text, or null
    std::vector<VoSTMLTableRow*> rows_;         ///< rows that aren't closed yet, the innermost last

    // The inner braces create one entry without a value, the base entry that `ChangeStyle` keeps.
    std::vector<std::optional<VoStdFont>> fonts_{{}};
    std::vector<std::optional<VoStdColor>> colors_{{}};
    int inverseCount_ = 0;
    VoTextFlags alignment_ = kVoTextJustified;
    const bool isSingleLine_;

    std::multimap<VoString, TagSet, VoNameLess> tagSets_;
    // While this isn't null, `HandleElement` records elements instead of handling them.
    TagSet* definedTagSet_ = nullptr;
    int replayDepth_ = 0;
    int replayedElements_ = 0;
};

// These names take precedence: a tag set called "b" is never replayed. "normal" is pushed like the
// other fonts and doesn't clear the stack.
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
    {"center", &Parser::OnAlignment, kVoTextCentered},
    {"right", &Parser::OnAlignment, kVoTextRight},
    {"justify", &Parser::OnAlignment, kVoTextJustified},
    {"p", &Parser::OnParagraph, 0},
    {"tr", &Parser::OnRow, 0},
    {"td", &Parser::OnCell, 0},
    {"img", &Parser::OnImage, 0},
    {"hline", &Parser::OnLine, 0},
    {"li", &Parser::OnListItem, 0},
};

// The order of the checks matters. "tagset" comes first, or the closing tag of a definition would
// be recorded and the recording would never end. A name that is neither in the table nor a set has
// no effect.
void Parser::HandleElement(const VoString& name, const Attributes& attributes, bool isClosing) {
    if (VoNamesMatch(name, "tagset"))
        return DefineTagSet(attributes, isClosing);
    if (definedTagSet_) {
        definedTagSet_->elements.push_back({name, attributes, isClosing});
        return;
    }
    for (const Element& element : kElements)
        if (VoNamesMatch(name, VoString::FromLiteral(element.name)))
            return (this->*element.handler)(element.value, attributes, isClosing);
    ReplayTagSets(name, isClosing);
}

} // namespace

VoVector<VoSTMLItem> VoParseSTML(const VoString& markup, bool isSingleLine) {
    return Parser(isSingleLine).Parse(markup);
}
