#pragma once

#include "core/memory/memory_hooks.h"

#include <atomic>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

/// The string type of the whole library. A string either refers to an 8-bit string literal, or has a buffer
/// of UTF-16 code units. Copies share the buffer until one of them is changed. The layout of the three data
/// members must not change, because the host accesses them directly.
///
/// `==` and `<=>` compare exactly. Use them for paths and data. Use `VoNamesMatch` for the names of XML
/// elements, file types and enumeration values, because it ignores case and accents.
class VoString {
public:
    constexpr VoString() noexcept = default;
    /// Refers to a string literal without copying it. The literal should only contain ASCII characters,
    /// because bytes above 127 are sign-extended. For other characters, use `FromWide` or `FromUTF8`.
    template <std::size_t N>
    constexpr VoString(const char (&literal)[N]) noexcept
        : data_(literal), length_(static_cast<std::int32_t>(std::char_traits<char>::length(literal))) {}
    /// Deleted, because a string must not refer to a buffer that may change. Use `FromNarrow` or `FromUTF8`.
    template <std::size_t N>
    VoString(char (&buffer)[N]) = delete;

    VoString(const VoString& other) noexcept;
    VoString(VoString&& other) noexcept;
    VoString& operator=(const VoString& other) noexcept;
    VoString& operator=(VoString&& other) noexcept;
    constexpr ~VoString() {
        if (!IsLiteral())
            ReleaseBuffer();
    }

    /// Returns a string that refers to a static text without copying it. The text must exist until the
    /// library is unloaded. Returns an empty string if `text` is null.
    static VoString FromLiteral(const char* text) noexcept;
    /// Copies 8-bit text. Each byte is sign-extended to one UTF-16 code unit.
    static VoString FromNarrow(std::string_view text);
    static VoString FromWide(std::u16string_view text);
    static VoString FromChar(char16_t unit);
    /// Converts UTF-8. All 8-bit texts from the host and the operating system have this encoding.
    static VoString FromUTF8(std::string_view text);

    int GetLength() const noexcept { return length_; }
    bool IsEmpty() const noexcept { return length_ == 0; }
    /// Returns the UTF-16 code unit at `index`, or 0 if `index` is `GetLength()`.
    char16_t operator[](int index) const noexcept {
        return IsLiteral()
                   ? static_cast<char16_t>(static_cast<signed char>(static_cast<const char*>(data_)[index]))
                   : static_cast<const char16_t*>(data_)[index];
    }
    /// Returns a copy that doesn't refer to a literal, so that it stays valid after the library is unloaded.
    VoString ToOwned() const;

    void Clear() noexcept;
    /// Makes sure that the string has its own buffer for at least `units` UTF-16 code units, including the
    /// terminating 0.
    void Reserve(int units);
    void Append(const VoString& text);
    void Append(std::u16string_view text);
    void AppendNarrow(std::string_view text);
    void AppendNewLine() { AppendRepeated(u'\n', 1); }
    void AppendRepeated(char16_t unit, int count);
    void Insert(int index, const VoString& text);
    void InsertChar(int index, char16_t unit);
    void Remove(int index, int count);
    /// Replaces all UTF-16 code units that are equal to `unit`. Returns their number.
    int ReplaceChar(char16_t unit, const VoString& replacement);
    /// Replaces tabs, line ends and other control characters by spaces.
    void BlanksToSpaces();
    void TrimLeft();
    void TrimRight();
    void Trim();

    /// Returns true if `index` is between the two code units of a surrogate pair.
    bool IsInsideSurrogatePair(int index) const noexcept;
    /// Returns the index of the first `unit` at or after `start`, or -1 if it isn't found.
    int Find(char16_t unit, int start = 0) const noexcept;
    /// Returns the index of the last `unit` at or before `start`, or -1 if it isn't found.
    int FindLast(char16_t unit, int start = std::numeric_limits<int>::max()) const noexcept;
    /// Returns the index of the first `needle` at or after `start`. Ignores the case of A to Z. Returns -1 if
    /// `needle` isn't found or is empty.
    int FindCaseless(const VoString& needle, int start = 0) const;
    bool StartsWithName(const VoString& prefix) const noexcept;
    /// Returns a hash value that ignores the case of A to Z. To be fast, it uses only a few characters of a
    /// long string.
    std::uint32_t HashCaseless() const noexcept;

    VoString Substring(int start, int count = std::numeric_limits<int>::max()) const;
    VoString ToLower() const;
    friend VoString operator+(const VoString& a, const VoString& b);
    VoString& operator+=(const VoString& text) {
        Append(text);
        return *this;
    }

    /// Compares up to `count` UTF-16 code units of two names. Ignores accents and the case of A to Z. Returns
    /// a negative number, 0 or a positive number.
    static int CompareRegion(const VoString& a, int indexA, const VoString& b, int indexB,
                             int count) noexcept;

    friend bool operator==(const VoString& a, const VoString& b) noexcept;
    friend std::strong_ordering operator<=>(const VoString& a, const VoString& b) noexcept;

    /// Formats an integer. Adds `fill` before the digits until there are `width` characters. A minus sign is
    /// added in front of them: `FromInt64(-5, 10, 3)` returns "-005".
    static VoString FromInt64(std::int64_t value, int radix = 10, int width = 0, char16_t fill = u'0');
    static VoString FromUInt64(std::uint64_t value, int radix = 10, int width = 0, char16_t fill = u'0');
    /// Formats a number with `precision` decimals. Uses a decimal point in all locales. Don't change the
    /// default precision, because stored settings have 4 decimals.
    static VoString FromDouble(double value, int precision = 4);
    /// Parses an integer at the start of the string, with an optional "-". Stops at the first character that
    /// isn't a digit. Values that are too large wrap around. `used` receives the number of parsed characters.
    std::int64_t ToInteger64(int radix = 10, int* used = nullptr) const noexcept;
    /// Parses a real number at the start of the string, after optional whitespace. Returns 0 if there is no
    /// number. Never returns infinity or NaN.
    double ToDouble() const;

    /// Converts to 8-bit text. Removes accents, and keeps only the low byte of each UTF-16 code unit.
    std::string ToNarrow() const;
    std::u16string ToWide() const;
    /// Returns the text as a view of UTF-16 code units. If the string refers to an 8-bit literal, converts it
    /// in `literalBuffer`; otherwise copies nothing. The view is valid until the string or `literalBuffer`
    /// changes.
    std::u16string_view ToView(std::u16string& literalBuffer) const;
    std::string ToUTF8() const;

private:
    struct Buffer;

    constexpr bool IsLiteral() const noexcept { return (flags_ & kLiteral) != 0; }
    char16_t* GetWritableUnits() noexcept { return static_cast<char16_t*>(const_cast<void*>(data_)); }
    Buffer* GetBuffer() const noexcept;
    void ReleaseBuffer() noexcept;
    /// Inserts `count` uninitialized UTF-16 code units at `index`. Returns a pointer to the first one.
    char16_t* InsertGap(int index, int count);
    void CopyUnits(char16_t* target, int start, int count) const noexcept;

    static constexpr std::uint8_t kLiteral = 1;

    const void* data_ = static_cast<const char*>("");
    std::int32_t length_ = 0;
    std::uint8_t flags_ = kLiteral;
};
static_assert(sizeof(VoString) == 16);

/// Formats a number with two decimals. Unlike `VoString::FromDouble`, this function has only one parameter,
/// so it can be used as a callback.
inline VoString VoFormatTwoDecimals(double value) {
    return VoString::FromDouble(value, 2);
}

using VoStringList = VoVector<VoString>;

/// Returns true for spaces, tabs, line ends and other control characters.
constexpr bool VoIsWhitespace(char16_t unit) noexcept {
    return unit <= u' ';
}
/// Converts A to Z to lower case. Other characters stay unchanged.
constexpr char16_t VoToLower(char16_t unit) noexcept {
    return unit >= u'A' && unit <= u'Z' ? static_cast<char16_t>(unit + 32) : unit;
}
/// Removes the accent of a character. Characters without an accent stay unchanged.
char16_t VoFoldCharacter(char16_t unit) noexcept;
/// Returns the value of a hexadecimal digit, from 0 to 15. Throws "Invalid character to be converted to a
/// number." for other characters.
int VoHexDigitValue(char16_t unit);

/// Compares two names without regard to case and accents. Used for XML elements and attributes, enumeration
/// values, encodings and file types.
inline int VoCompareNames(const VoString& a, const VoString& b) noexcept {
    return VoString::CompareRegion(a, 0, b, 0, std::numeric_limits<int>::max());
}
inline bool VoNamesMatch(const VoString& a, const VoString& b) noexcept {
    return VoCompareNames(a, b) == 0;
}
/// The order of names in sorted containers. It ignores case and accents.
struct VoNameLess {
    bool operator()(const VoString& a, const VoString& b) const noexcept { return VoCompareNames(a, b) < 0; }
};

/// Returns the index of a name in a list, or -1 if the list doesn't contain it. Ignores case and accents.
int VoFindNameIndex(const VoStringList& list, const VoString& name) noexcept;
/// Sorts names without regard to case and accents. Names that differ only in case or accents are compared
/// exactly, so that the order is always the same.
void VoSortNames(VoStringList& list);

/// Splits a string and appends its parts to `list`. Ignores separators at the start, and one separator at the
/// end. Two separators in a row produce an empty part.
void VoSplitString(const VoString& text, char16_t separator, VoStringList& list);
VoString VoJoinStrings(const VoStringList& list, const VoString& separator);
