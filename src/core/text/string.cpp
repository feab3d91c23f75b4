/*
 * Implements a string that is either a view of 8-bit literal text or a reference to a shared,
 * counted buffer of UTF-16 units. Copies share their data, and a change in place first calls
 * `Reserve`, which gives the string a buffer of its own. Appending and inserting go through
 * `InsertGap`. Buffers end with a NUL that stops the parsing and comparing loops, so code that
 * changes the length must also move or write it.
 */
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

/// The header of a shared buffer. The UTF-16 code units follow it in memory.
struct VoString::Buffer {
    std::int32_t capacity; ///< size in bytes, including this header
    std::atomic<std::int32_t> references;

    char16_t* GetUnits() { return reinterpret_cast<char16_t*>(this + 1); }

    // `units` includes the terminating NUL. Rounding up to a power of two makes reallocations rare
    // while a string grows: with an 8-byte header, 5 units need 18 bytes and get 32.
    static std::size_t SizeFor(int units) {
        const std::size_t size =
            std::bit_ceil(sizeof(Buffer) + sizeof(char16_t) * static_cast<std::size_t>(units));
        if (size > std::numeric_limits<std::int32_t>::max())
            VoThrow(VoTranslate("Out of memory."));
        return size;
    }

    static Buffer* Create(int units) {
        const std::size_t size = SizeFor(units);
        return new (VoAllocateMemory(size)) Buffer{static_cast<std::int32_t>(size), 1};
    }
};

namespace {

int GetDigitValue(char16_t unit) {
    if (unit >= u'0' && unit <= u'9')
        return unit - u'0';
    const char16_t lower = VoToLower(unit);
    return lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
}

int ToCheckedLength(std::size_t length) {
    if (length > std::numeric_limits<std::int32_t>::max() / sizeof(char16_t))
        VoThrow(VoTranslate("Out of memory."));
    return static_cast<int>(length);
}

VoString FormatDigits(std::uint64_t magnitude, bool negative, int radix, int width, char16_t fill) {
    std::u16string text; // in reverse order
    do {
        text += u"0123456789ABCDEF"[magnitude % static_cast<unsigned>(radix)];
        magnitude /= static_cast<unsigned>(radix);
    } while (magnitude != 0);
    // Padding at the end becomes leading after the reversal. The sign follows it and isn't counted
    // in the width: -5 with width 3 and fill "0" goes from "5" to "500", "500-" and "-005".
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
    const auto* end = kVoCharacterFoldTable + kVoFoldPairCount;
    // This is a binary search, so the table must be sorted by `character`. A unit without a row is
    // returned unchanged.
    const auto* pair =
        std::lower_bound(kVoCharacterFoldTable, end, unit,
                         [](const VoFoldPair& row, char16_t key) { return row.character < key; });
    return pair != end && pair->character == unit ? pair->base : unit;
}

int VoHexDigitValue(char16_t unit) {
    const int value = GetDigitValue(unit);
    if (value < 0)
        VoThrow(VoTranslate("Invalid character to be converted to a number."));
    return value;
}

// The header lies directly before the units that `data_` points to. Must not be called for a
// literal, which has no header.
VoString::Buffer* VoString::GetBuffer() const noexcept {
    return static_cast<Buffer*>(const_cast<void*>(data_)) - 1;
}

// Gives up one reference and frees the buffer with the last one. Acquire-release order makes the
// other owners' accesses happen before that. `data_` isn't changed, so the caller must not use it
// afterwards.
void VoString::ReleaseBuffer() noexcept {
    Buffer* buffer = GetBuffer();
    if (buffer->references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        VoFreeMemory(buffer);
}

VoString::VoString(const VoString& other) noexcept
    : data_(other.data_), length_(other.length_), flags_(other.flags_) {
    if (!IsLiteral())
        GetBuffer()->references.fetch_add(1, std::memory_order_relaxed);
}

// Takes over the reference without changing the count, and leaves `other` as an empty literal that
// owns nothing.
VoString::VoString(VoString&& other) noexcept
    : data_(std::exchange(other.data_, "")), length_(std::exchange(other.length_, 0)),
      flags_(std::exchange(other.flags_, kLiteral)) {}

// The temporary takes its reference before the old buffer is given up, so self-assignment works.
VoString& VoString::operator=(const VoString& other) noexcept {
    return *this = VoString(other);
}

VoString& VoString::operator=(VoString&& other) noexcept {
    std::swap(data_, other.data_);
    std::swap(length_, other.length_);
    std::swap(flags_, other.flags_);
    return *this;
}

// Doesn't copy the text, so it must remain valid while the string or a copy still refers to it.
// Null gives an empty string.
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

// Replaces a view of literal text by a UTF-16 copy that doesn't depend on the original bytes. A
// counted buffer is just shared.
VoString VoString::ToOwned() const {
    VoString copy = *this;
    if (IsLiteral())
        copy.Reserve(length_ + 1);
    return copy;
}

void VoString::Clear() noexcept {
    *this = VoString();
}

// Widens literal bytes as signed values, in the same way as `AppendNarrow`: 0x41 becomes 0x0041
// and 0xE9 becomes 0xFFE9. The caller ensures a valid range, and no NUL is added.
void VoString::CopyUnits(char16_t* target, int start, int count) const noexcept {
    if (IsLiteral())
        std::transform(static_cast<const signed char*>(data_) + start,
                       static_cast<const signed char*>(data_) + start + count, target,
                       [](signed char byte) { return static_cast<char16_t>(byte); });
    else
        std::copy_n(static_cast<const char16_t*>(data_) + start, count, target);
}

// Makes the units writable: afterwards the string has an unshared buffer for at least `units`
// units, including the NUL. A sole owner keeps its text and grows the buffer if necessary. A
// literal or shared string gets a new buffer and is cut to `units - 1` units, so `Reserve(4)`
// turns the literal "abcdef" into "abc". Pass `length_ + 1` to keep the text.
void VoString::Reserve(int units) {
    units = std::max(units, 1);
    const bool shared = !IsLiteral() && GetBuffer()->references.load(std::memory_order_acquire) > 1;
    if (!IsLiteral() && !shared) {
        Buffer* buffer = GetBuffer();
        const std::size_t size = Buffer::SizeFor(units);
        if (static_cast<std::size_t>(buffer->capacity) < size) {
            // Reallocation may move the buffer, so `data_` is set again, and earlier pointers to
            // the units become invalid.
            buffer = static_cast<Buffer*>(VoReallocateMemory(buffer, size));
            buffer->capacity = static_cast<std::int32_t>(size);
            data_ = buffer->GetUnits();
        }
        return;
    }
    Buffer* buffer = Buffer::Create(units);
    const int kept = std::min<int>(length_, units - 1);
    CopyUnits(buffer->GetUnits(), 0, kept);
    buffer->GetUnits()[kept] = 0;
    // Comes after the copy, which reads the old units, and before `data_` changes, because
    // `GetBuffer` finds the header through it.
    if (shared)
        ReleaseBuffer();
    data_ = buffer->GetUnits();
    length_ = kept;
    flags_ = 0;
}

// Makes room for `count` units at `index` and returns a pointer to them; the caller must fill
// them. The tail moves together with the NUL, from the back because the ranges can overlap. For
// "abcd", index 1 and count 2, the units 1 to 4 go to 3 to 6.
char16_t* VoString::InsertGap(int index, int count) {
    Reserve(ToCheckedLength(static_cast<std::size_t>(length_) + static_cast<std::size_t>(count) + 1));
    char16_t* gap = GetWritableUnits() + index;
    std::copy_backward(gap, GetWritableUnits() + length_ + 1, GetWritableUnits() + length_ + 1 + count);
    length_ += count;
    return gap;
}

void VoString::Append(const VoString& text) {
    Insert(length_, text);
}

void VoString::Append(std::u16string_view text) {
    if (!text.empty())
        std::copy(text.begin(), text.end(), InsertGap(length_, ToCheckedLength(text.size())));
}

void VoString::AppendNarrow(std::string_view text) {
    if (!text.empty())
        std::transform(text.begin(), text.end(), InsertGap(length_, ToCheckedLength(text.size())),
                       [](char byte) { return static_cast<char16_t>(static_cast<signed char>(byte)); });
}

void VoString::AppendRepeated(char16_t unit, int count) {
    std::fill_n(InsertGap(length_, count), count, unit);
}

void VoString::Insert(int index, const VoString& text) {
    if (text.IsEmpty())
        return;
    // `InsertGap` would change `text` before it is read. The copy holds a second reference to a
    // counted buffer, so `Reserve` allocates a new one and the old units stay intact.
    if (&text == this)
        return Insert(index, VoString(text));
    text.CopyUnits(InsertGap(std::clamp<int>(index, 0, length_), text.length_), 0, text.length_);
}

void VoString::InsertChar(int index, char16_t unit) {
    *InsertGap(std::clamp<int>(index, 0, length_), 1) = unit;
}

void VoString::Remove(int index, int count) {
    if (index < 0 || count <= 0 || index >= length_)
        return;
    count = std::min(count, length_ - index);
    Reserve(length_ + 1);
    // Moves the tail with its NUL to the left: `Remove(1, 2)` on "abcdef" moves "def" to index 1
    // and leaves "adef".
    std::copy(GetWritableUnits() + index + count, GetWritableUnits() + length_ + 1,
              GetWritableUnits() + index);
    length_ -= count;
}

// Scans the old text once, so units that come from `replacement` aren't replaced again. Without a
// match, the string stays untouched.
int VoString::ReplaceChar(char16_t unit, const VoString& replacement) {
    const std::u16string inserted = replacement.ToWide();
    std::u16string buffer;
    std::u16string text;
    int count = 0;
    for (const char16_t old : ToView(buffer)) {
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
    std::replace_if(GetWritableUnits(), GetWritableUnits() + length_, VoIsWhitespace, u' ');
}

void VoString::TrimLeft() {
    Reserve(length_ + 1);
    Remove(0, static_cast<int>(
                  std::find_if_not(GetWritableUnits(), GetWritableUnits() + length_, VoIsWhitespace) -
                  GetWritableUnits()));
}

void VoString::TrimRight() {
    Reserve(length_ + 1);
    while (length_ > 0 && VoIsWhitespace(GetWritableUnits()[length_ - 1]))
        --length_;
    // The loop just lowers the length, so the NUL must be written at the new end.
    GetWritableUnits()[length_] = 0;
}

void VoString::Trim() {
    TrimLeft();
    TrimRight();
}

bool VoString::IsInsideSurrogatePair(int index) const noexcept {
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

// Ignores case but not accents, unlike `CompareRegion`. An empty needle isn't found, and neither
// is one longer than the text, because the loop limit is then negative.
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

// Strings that differ only in case get the same hash. Up to 15 units, each one counts; a longer
// string contributes unit 0 and, from length 20, unit 4. Equal hashes therefore don't prove that
// strings are equal.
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

// A negative start gives an empty string, and the count is cut to the rest: `Substring(3, 10)` of
// "hello" is "lo". A request for the whole text shares the data.
VoString VoString::Substring(int start, int count) const {
    count = start < 0 ? 0 : std::min(count, length_ - start);
    if (count <= 0)
        return {};
    if (count == length_)
        return *this;
    VoString result;
    CopyUnits(result.InsertGap(0, count), start, count);
    return result;
}

VoString VoString::ToLower() const {
    VoString result = *this;
    // Separates the result from the shared buffer, so that this string keeps its case.
    result.Reserve(length_ + 1);
    std::transform(result.GetWritableUnits(), result.GetWritableUnits() + length_, result.GetWritableUnits(),
                   VoToLower);
    return result;
}

VoString operator+(const VoString& a, const VoString& b) {
    VoString result = a;
    result.Append(b);
    return result;
}

// Compares without case and accents. A NUL in both strings ends the loop, so `count` may exceed
// their lengths; if one string ends earlier, its NUL differs from the other's unit and decides the
// order.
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

// Orders by unit values, so "Z" comes before "a". Strings with the same `data_` need no loop, and
// a prefix comes before the longer string.
std::strong_ordering operator<=>(const VoString& a, const VoString& b) noexcept {
    if (a.data_ != b.data_)
        for (int i = 0; i < std::min(a.length_, b.length_); ++i)
            if (a[i] != b[i])
                return a[i] <=> b[i];
    return a.length_ <=> b.length_;
}

VoString VoString::FromInt64(std::int64_t value, int radix, int width, char16_t fill) {
    // The negation is done unsigned, because the smallest `std::int64_t` has no positive
    // counterpart; its magnitude 2^63 fits here.
    const auto magnitude = static_cast<std::uint64_t>(value);
    return FormatDigits(value < 0 ? 0 - magnitude : magnitude, value < 0, radix, width, fill);
}

VoString VoString::FromUInt64(std::uint64_t value, int radix, int width, char16_t fill) {
    return FormatDigits(value, false, radix, width, fill);
}

VoString VoString::FromDouble(double value, int precision) {
    char text[DBL_MAX_10_EXP + 128]; // enough for `DBL_MAX` with 99 decimals
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, precision).ptr;
    return FromNarrow({text, end});
}

// Reads up to the first unit that isn't a digit of the radix and reports no error: "-12x" gives
// -12 with 3 units used, and text without digits gives 0. In the unsigned arithmetic, a number
// that is too large wraps around.
std::int64_t VoString::ToInteger64(int radix, int* used) const noexcept {
    const bool negative = (*this)[0] == u'-';
    int index = negative ? 1 : 0;
    std::uint64_t value = 0;
    for (int digit; (digit = GetDigitValue((*this)[index])) >= 0 && digit < radix; ++index)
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
    // A number must start with a digit, or with a point and a digit. `std::from_chars` would also accept
    // "nan", "inf" and a second sign.
    const std::size_t firstDigit = start + (text[start] == '.' ? 1 : 0);
    // For "+" or ".", this reads the NUL behind the text, which isn't a digit.
    if (!isDigit(text[firstDigit]))
        return 0.0;
    double value = 0.0;
    const char* first = text.data() + start;
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(first, last, value);
    if (error == std::errc::result_out_of_range) {
        // The number is too large or too small for a `double`. `std::from_chars` doesn't set `value` in this
        // case, but an input stream returns the nearest valid number.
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

// Avoids a copy for a UTF-16 string. For a literal the view refers to `literalBuffer`, so that
// buffer must outlive the view, and the string must not change meanwhile.
std::u16string_view VoString::ToView(std::u16string& literalBuffer) const {
    if (!IsLiteral())
        return {static_cast<const char16_t*>(data_), static_cast<std::size_t>(length_)};
    literalBuffer.resize(static_cast<std::size_t>(length_));
    CopyUnits(literalBuffer.data(), 0, length_);
    return literalBuffer;
}

std::string VoString::ToUTF8() const {
    std::u16string buffer;
    return VoEncodeUTF8(ToView(buffer));
}

int VoFindNameIndex(const VoStringList& list, const VoString& name) noexcept {
    const auto found =
        std::ranges::find_if(list, [&](const VoString& text) { return VoNamesMatch(text, name); });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

void VoSortNames(VoStringList& list) {
    std::sort(list.begin(), list.end(), [](const VoString& a, const VoString& b) {
        const int order = VoCompareNames(a, b);
        // Names that `VoCompareNames` treats as equal are ordered by their exact units, so the
        // result doesn't depend on the input order.
        return order != 0 ? order < 0 : a < b;
    });
}

// Appends to `list` without clearing it. Leading separators are skipped, two in a row inside the
// text give an empty string, and a final one adds nothing: ",,a,,b," gives "a", "" and "b".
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
