#include "core/text/string.h"

#include "core/error/exception.h"
#include "core/text/fold_table.h"
#include "core/text/utf8.h"

#include <algorithm>
#include <bit>
#include <cfloat>
#include <charconv>
#include <cstring>
#include <locale>
#include <sstream>

/// Stands before the characters of owned text.
struct VoString::Block {
    std::int32_t capacity; ///< bytes, these two fields included
    std::atomic<std::int32_t> references;

    char16_t* Units() { return reinterpret_cast<char16_t*>(this + 1); }

    static std::size_t SizeFor(int units) {
        const std::size_t size =
            std::bit_ceil(sizeof(Block) + sizeof(char16_t) * static_cast<std::size_t>(units));
        if (size > std::numeric_limits<std::int32_t>::max())
            VoThrow(VoTranslate("Out of memory."));
        return size;
    }

    static Block* Create(int units) {
        const std::size_t size = SizeFor(units);
        return new (VoAllocateMemory(size)) Block{static_cast<std::int32_t>(size), 1};
    }
};

namespace {

int DigitValue(char16_t unit) {
    if (unit >= u'0' && unit <= u'9')
        return unit - u'0';
    const char16_t lower = VoToLower(unit);
    return lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
}

int CheckedLength(std::size_t length) {
    if (length > std::numeric_limits<std::int32_t>::max() / sizeof(char16_t))
        VoThrow(VoTranslate("Out of memory."));
    return static_cast<int>(length);
}

VoString FormatDigits(std::uint64_t magnitude, bool negative, int radix, int width, char16_t fill) {
    std::u16string text; // from the last digit to the first
    do {
        text += u"0123456789ABCDEF"[magnitude % static_cast<unsigned>(radix)];
        magnitude /= static_cast<unsigned>(radix);
    } while (magnitude != 0);
    if (static_cast<int>(text.size()) < width)
        text.resize(static_cast<std::size_t>(width), fill);
    if (negative)
        text += u'-';
    std::reverse(text.begin(), text.end());
    return VoString::FromWide(text);
}

} // namespace

char16_t VoFoldCharacter(char16_t unit) noexcept {
    if (unit < 0xC0)
        return unit;
    const auto* end = kVoCharacterFoldTable + kVoFoldPairs;
    const auto* pair =
        std::lower_bound(kVoCharacterFoldTable, end, unit,
                         [](const VoFoldPair& row, char16_t key) { return row.character < key; });
    return pair != end && pair->character == unit ? pair->base : unit;
}

int VoHexDigitValue(char16_t unit) {
    const int value = DigitValue(unit);
    if (value < 0)
        VoThrow(VoTranslate("Invalid character to be converted to a number."));
    return value;
}

VoString::Block* VoString::GetBlock() const noexcept {
    return static_cast<Block*>(const_cast<void*>(data_)) - 1;
}

void VoString::ReleaseBlock() noexcept {
    Block* block = GetBlock();
    if (block->references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        VoFreeMemory(block);
}

VoString::VoString(const VoString& other) noexcept
    : data_(other.data_), length_(other.length_), flags_(other.flags_) {
    if (!IsLiteral())
        GetBlock()->references.fetch_add(1, std::memory_order_relaxed);
}

VoString::VoString(VoString&& other) noexcept
    : data_(std::exchange(other.data_, "")), length_(std::exchange(other.length_, 0)),
      flags_(std::exchange(other.flags_, kLiteral)) {}

VoString& VoString::operator=(const VoString& other) noexcept {
    return *this = VoString(other);
}

VoString& VoString::operator=(VoString&& other) noexcept {
    std::swap(data_, other.data_);
    std::swap(length_, other.length_);
    std::swap(flags_, other.flags_);
    return *this;
}

VoString VoString::FromLiteral(const char* text) noexcept {
    VoString result;
    if (text) {
        result.data_ = text;
        result.length_ = static_cast<std::int32_t>(std::strlen(text));
    }
    return result;
}

VoString VoString::FromNarrow(std::string_view text) {
    VoString result;
    result.AppendNarrow(text);
    return result;
}

VoString VoString::FromWide(std::u16string_view text) {
    VoString result;
    result.Append(text);
    return result;
}

VoString VoString::FromChar(char16_t unit) {
    VoString result;
    if (unit == 0)
        result.Reserve(1);
    else
        result.AppendRepeated(unit, 1);
    return result;
}

VoString VoString::FromUTF8(std::string_view text) {
    return FromWide(VoDecodeUTF8(text));
}

VoString VoString::ToOwned() const {
    VoString copy = *this;
    if (IsLiteral())
        copy.Reserve(length_ + 1);
    return copy;
}

void VoString::Clear() noexcept {
    *this = VoString();
}

void VoString::CopyUnits(char16_t* target, int start, int count) const noexcept {
    if (IsLiteral())
        std::transform(static_cast<const signed char*>(data_) + start,
                       static_cast<const signed char*>(data_) + start + count, target,
                       [](signed char byte) { return static_cast<char16_t>(byte); });
    else
        std::copy_n(static_cast<const char16_t*>(data_) + start, count, target);
}

void VoString::Reserve(int units) {
    units = std::max(units, 1);
    const bool shared = !IsLiteral() && GetBlock()->references.load(std::memory_order_acquire) > 1;
    if (!IsLiteral() && !shared) {
        Block* block = GetBlock();
        const std::size_t size = Block::SizeFor(units);
        if (static_cast<std::size_t>(block->capacity) < size) {
            block = static_cast<Block*>(VoReallocateMemory(block, size));
            block->capacity = static_cast<std::int32_t>(size);
            data_ = block->Units();
        }
        return;
    }
    Block* block = Block::Create(units);
    const int kept = std::min<int>(length_, units - 1);
    CopyUnits(block->Units(), 0, kept);
    block->Units()[kept] = 0;
    if (shared)
        ReleaseBlock();
    data_ = block->Units();
    length_ = kept;
    flags_ = 0;
}

char16_t* VoString::OpenGap(int index, int count) {
    Reserve(CheckedLength(static_cast<std::size_t>(length_) + static_cast<std::size_t>(count) + 1));
    char16_t* gap = Units() + index;
    std::copy_backward(gap, Units() + length_ + 1, Units() + length_ + 1 + count);
    length_ += count;
    return gap;
}

void VoString::Append(const VoString& text) {
    Insert(length_, text);
}

void VoString::Append(std::u16string_view text) {
    if (!text.empty())
        std::copy(text.begin(), text.end(), OpenGap(length_, CheckedLength(text.size())));
}

void VoString::AppendNarrow(std::string_view text) {
    if (!text.empty())
        std::transform(text.begin(), text.end(), OpenGap(length_, CheckedLength(text.size())),
                       [](char byte) { return static_cast<char16_t>(static_cast<signed char>(byte)); });
}

void VoString::AppendRepeated(char16_t unit, int count) {
    std::fill_n(OpenGap(length_, count), count, unit);
}

void VoString::Insert(int index, const VoString& text) {
    if (text.IsEmpty())
        return;
    if (&text == this)
        return Insert(index, VoString(text));
    text.CopyUnits(OpenGap(std::clamp<int>(index, 0, length_), text.length_), 0, text.length_);
}

void VoString::InsertChar(int index, char16_t unit) {
    *OpenGap(std::clamp<int>(index, 0, length_), 1) = unit;
}

void VoString::Remove(int index, int count) {
    if (index < 0 || count <= 0 || index >= length_)
        return;
    count = std::min(count, length_ - index);
    Reserve(length_ + 1);
    std::copy(Units() + index + count, Units() + length_ + 1, Units() + index);
    length_ -= count;
}

int VoString::ReplaceChar(char16_t unit, const VoString& replacement) {
    const std::u16string inserted = replacement.ToWide();
    std::u16string space;
    std::u16string text;
    int count = 0;
    for (const char16_t old : ToView(space)) {
        if (old == unit) {
            text += inserted;
            ++count;
        } else {
            text += old;
        }
    }
    if (count > 0)
        *this = FromWide(text);
    return count;
}

void VoString::BlanksToSpaces() {
    Reserve(length_ + 1);
    std::replace_if(Units(), Units() + length_, VoIsBlank, u' ');
}

void VoString::TrimLeft() {
    Reserve(length_ + 1);
    Remove(0, static_cast<int>(std::find_if_not(Units(), Units() + length_, VoIsBlank) - Units()));
}

void VoString::TrimRight() {
    Reserve(length_ + 1);
    while (length_ > 0 && VoIsBlank(Units()[length_ - 1]))
        --length_;
    Units()[length_] = 0;
}

void VoString::Trim() {
    TrimLeft();
    TrimRight();
}

bool VoString::IsWithinCharacter(int index) const noexcept {
    return index > 0 && VoIsHighSurrogate((*this)[index - 1]) && VoIsLowSurrogate((*this)[index]);
}

int VoString::Find(char16_t unit, int start) const noexcept {
    if (start < 0)
        return -1;
    for (int i = start; i < length_; ++i)
        if ((*this)[i] == unit)
            return i;
    return -1;
}

int VoString::FindLast(char16_t unit, int start) const noexcept {
    for (int i = std::min(start, length_ - 1); i >= 0; --i)
        if ((*this)[i] == unit)
            return i;
    return -1;
}

int VoString::FindCaseless(const VoString& needle, int start) const {
    if (needle.IsEmpty())
        return -1;
    for (int i = std::max(start, 0); i <= length_ - needle.length_; ++i) {
        int matched = 0;
        while (matched < needle.length_ && VoToLower((*this)[i + matched]) == VoToLower(needle[matched]))
            ++matched;
        if (matched == needle.length_)
            return i;
    }
    return -1;
}

std::uint32_t VoString::HashCaseless() const noexcept {
    const bool isShort = length_ < 16;
    const int end = isShort ? length_ : std::min(length_ / 4, 8);
    std::uint32_t hash = 0;
    for (int i = 0; i < end; i += isShort ? 1 : 4)
        hash ^= static_cast<std::uint32_t>(static_cast<signed char>(VoToLower((*this)[i]))) << i;
    return hash;
}

bool VoString::StartsWithName(const VoString& prefix) const noexcept {
    return CompareRegion(*this, 0, prefix, 0, prefix.length_) == 0;
}

VoString VoString::Substring(int start, int count) const {
    count = start < 0 ? 0 : std::min(count, length_ - start);
    if (count <= 0)
        return {};
    if (count == length_)
        return *this;
    VoString result;
    CopyUnits(result.OpenGap(0, count), start, count);
    return result;
}

VoString VoString::ToLower() const {
    VoString result = *this;
    result.Reserve(length_ + 1);
    std::transform(result.Units(), result.Units() + length_, result.Units(), VoToLower);
    return result;
}

VoString operator+(const VoString& a, const VoString& b) {
    VoString result = a;
    result.Append(b);
    return result;
}

int VoString::CompareRegion(const VoString& a, int indexA, const VoString& b, int indexB,
                            int count) noexcept {
    for (; count > 0; --count, ++indexA, ++indexB) {
        const char16_t unitA = VoToLower(VoFoldCharacter(a[indexA]));
        const char16_t unitB = VoToLower(VoFoldCharacter(b[indexB]));
        if (unitA != unitB)
            return unitA - unitB;
        if (unitA == 0)
            return 0;
    }
    return 0;
}

bool operator==(const VoString& a, const VoString& b) noexcept {
    return a.length_ == b.length_ && (a <=> b) == std::strong_ordering::equal;
}

std::strong_ordering operator<=>(const VoString& a, const VoString& b) noexcept {
    if (a.data_ != b.data_)
        for (int i = 0; i < std::min(a.length_, b.length_); ++i)
            if (a[i] != b[i])
                return a[i] <=> b[i];
    return a.length_ <=> b.length_;
}

VoString VoString::FromInt64(std::int64_t value, int radix, int width, char16_t fill) {
    const auto magnitude = static_cast<std::uint64_t>(value);
    return FormatDigits(value < 0 ? 0 - magnitude : magnitude, value < 0, radix, width, fill);
}

VoString VoString::FromUInt64(std::uint64_t value, int radix, int width, char16_t fill) {
    return FormatDigits(value, false, radix, width, fill);
}

VoString VoString::FromDouble(double value, int precision) {
    char text[DBL_MAX_10_EXP + 128]; // the longest: all digits of the largest number and 99 decimals
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, precision).ptr;
    return FromNarrow({text, end});
}

std::int64_t VoString::ToInteger64(int radix, int* used) const noexcept {
    const bool negative = (*this)[0] == u'-';
    int index = negative ? 1 : 0;
    std::uint64_t value = 0;
    for (int digit; (digit = DigitValue((*this)[index])) >= 0 && digit < radix; ++index)
        value = value * static_cast<unsigned>(radix) + static_cast<unsigned>(digit);
    if (used)
        *used = index;
    return static_cast<std::int64_t>(negative ? 0 - value : value);
}

double VoString::ToDouble() const {
    const std::string text = ToNarrow();
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    std::size_t start = text.find_first_not_of(" \t\n\v\f\r");
    if (start == std::string::npos)
        return 0.0;
    const bool negative = text[start] == '-';
    if (negative || text[start] == '+')
        ++start;
    // A number begins with a digit, or with a point and a digit: "nan", "inf" and a second sign are no
    // numbers.
    const std::size_t firstDigit = start + (text[start] == '.' ? 1 : 0);
    if (!isDigit(text[firstDigit]))
        return 0.0;
    double value = 0.0;
    const char* first = text.data() + start;
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(first, last, value);
    if (error == std::errc::result_out_of_range) {
        // Too large or too small: streams give the nearest number.
        std::istringstream number(std::string(first, end));
        number.imbue(std::locale::classic());
        number >> value;
    }
    return negative ? -value : value;
}

std::string VoString::ToNarrow() const {
    std::string text(static_cast<std::size_t>(length_), '\0');
    for (int i = 0; i < length_; ++i)
        text[i] = static_cast<char>(VoFoldCharacter((*this)[i]));
    return text;
}

std::u16string VoString::ToWide() const {
    std::u16string text(static_cast<std::size_t>(length_), u'\0');
    CopyUnits(text.data(), 0, length_);
    return text;
}

std::u16string_view VoString::ToView(std::u16string& space) const {
    if (!IsLiteral())
        return {static_cast<const char16_t*>(data_), static_cast<std::size_t>(length_)};
    space.resize(static_cast<std::size_t>(length_));
    CopyUnits(space.data(), 0, length_);
    return space;
}

std::string VoString::ToUTF8() const {
    std::u16string space;
    return VoEncodeUTF8(ToView(space));
}

int VoIndexOfName(const VoStringList& list, const VoString& name) noexcept {
    const auto found =
        std::ranges::find_if(list, [&](const VoString& text) { return VoSameName(text, name); });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

void VoSortNames(VoStringList& list) {
    std::sort(list.begin(), list.end(), [](const VoString& a, const VoString& b) {
        const int order = VoCompareNames(a, b);
        return order != 0 ? order < 0 : a < b;
    });
}

void VoSplitString(const VoString& text, char16_t separator, VoStringList& list) {
    int start = 0;
    while (start < text.GetLength() && text[start] == separator)
        ++start;
    while (start < text.GetLength()) {
        const int end = text.Find(separator, start);
        if (end < 0) {
            list.push_back(text.Substring(start));
            return;
        }
        list.push_back(text.Substring(start, end - start));
        start = end + 1;
    }
}

VoString VoJoinStrings(const VoStringList& list, const VoString& separator) {
    VoString result;
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (i > 0)
            result.Append(separator);
        result.Append(list[i]);
    }
    return result;
}
