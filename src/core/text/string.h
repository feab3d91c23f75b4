#pragma once

#include "core/memory/memory_hooks.h"

#include <atomic>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

/// The one text type: UTF-16 in a shared buffer that is copied before a change, or a static 8-bit literal
/// that is never copied. The host reads its three fields in place.
///
/// `==` and `<=>` compare exactly, for paths and data. Names inside documents, of files' types and of
/// enumerations match by `VoSameName`, without regard to case and accents.
class VoString {
public:
    constexpr VoString() noexcept = default;
    /// Refers to a string literal. Bytes above 127 read sign-extended: write other text as u"…" or UTF-8.
    template <std::size_t N>
    constexpr VoString(const char (&literal)[N]) noexcept
        : data_(literal), length_(static_cast<std::int32_t>(std::char_traits<char>::length(literal))) {}
    /// A buffer is no literal: use `FromNarrow` or `FromUTF8`.
    template <std::size_t N>
    VoString(char (&buffer)[N]) = delete;

    VoString(const VoString& other) noexcept;
    VoString(VoString&& other) noexcept;
    VoString& operator=(const VoString& other) noexcept;
    VoString& operator=(VoString&& other) noexcept;
    constexpr ~VoString() {
        if (!IsLiteral())
            ReleaseBlock();
    }

    /// Refers to static text that lives as long as the library; null gives the empty text.
    static VoString FromLiteral(const char* text) noexcept;
    /// Copies 8-bit text, each byte sign-extended.
    static VoString FromNarrow(std::string_view text);
    static VoString FromWide(std::u16string_view text);
    static VoString FromChar(char16_t unit);
    /// 8-bit text of the host and of the system is UTF-8.
    static VoString FromUTF8(std::string_view text);

    int GetLength() const noexcept { return length_; }
    bool IsEmpty() const noexcept { return length_ == 0; }
    /// The unit at an index from 0 to the length; the last one is 0.
    char16_t operator[](int index) const noexcept {
        return IsLiteral()
                   ? static_cast<char16_t>(static_cast<signed char>(static_cast<const char*>(data_)[index]))
                   : static_cast<const char16_t*>(data_)[index];
    }
    /// The same text in a buffer of its own kind: never a literal, so that it outlives the library.
    VoString ToOwned() const;

    void Clear() noexcept;
    /// Makes the text owned, unshared and able to hold `units` units, terminator included.
    void Reserve(int units);
    void Append(const VoString& text);
    void Append(std::u16string_view text);
    void AppendNarrow(std::string_view text);
    void AppendNewLine() { AppendRepeated(u'\n', 1); }
    void AppendRepeated(char16_t unit, int count);
    void Insert(int index, const VoString& text);
    void InsertChar(int index, char16_t unit);
    void Remove(int index, int count);
    /// Answers how many units were replaced; the replacement itself isn't searched.
    int ReplaceChar(char16_t unit, const VoString& replacement);
    /// Controls become blanks.
    void BlanksToSpaces();
    void TrimLeft();
    void TrimRight();
    void Trim();

    /// Whether a place lies between the two units of one character.
    bool IsWithinCharacter(int index) const noexcept;
    /// First index at or after `start`, or -1.
    int Find(char16_t unit, int start = 0) const noexcept;
    /// Last index at or before `start`, or -1.
    int FindLast(char16_t unit, int start = std::numeric_limits<int>::max()) const noexcept;
    /// A to Z match a to z; an empty needle is nowhere.
    int FindCaseless(const VoString& needle, int start = 0) const;
    bool StartsWithName(const VoString& prefix) const noexcept;
    /// The same for texts that differ only in A to Z and a to z. It looks at a few characters of long ones.
    std::uint32_t HashCaseless() const noexcept;

    VoString Substring(int start, int count = std::numeric_limits<int>::max()) const;
    VoString ToLower() const;
    friend VoString operator+(const VoString& a, const VoString& b);
    VoString& operator+=(const VoString& text) {
        Append(text);
        return *this;
    }

    /// Order of names: accented letters count as their base letters, A to Z as a to z. Negative, 0 or
    /// positive.
    static int CompareRegion(const VoString& a, int indexA, const VoString& b, int indexB,
                             int count) noexcept;

    friend bool operator==(const VoString& a, const VoString& b) noexcept;
    friend std::strong_ordering operator<=>(const VoString& a, const VoString& b) noexcept;

    /// `width` is the least number of digits, filled up with `fill`; the sign stands before them.
    static VoString FromInt64(std::int64_t value, int radix = 10, int width = 0, char16_t fill = u'0');
    static VoString FromUInt64(std::uint64_t value, int radix = 10, int width = 0, char16_t fill = u'0');
    /// Fixed-point text with that many decimals; settings are stored with 4. The decimal sign is always ".".
    static VoString FromDouble(double value, int precision = 4);
    /// Reads an optional "-" and digits up to the first other unit; too large values wrap. `used` receives
    /// the number of units read.
    std::int64_t ToInteger64(int radix = 10, int* used = nullptr) const noexcept;
    /// Reads the number that begins the text after blanks, 0 when there is none. Never infinite or
    /// not-a-number.
    double ToDouble() const;

    /// 8-bit text: accents folded, low bytes kept.
    std::string ToNarrow() const;
    std::u16string ToWide() const;
    /// The units in place; those of a literal are put into `space`. Valid as long as both are unchanged.
    std::u16string_view ToView(std::u16string& space) const;
    std::string ToUTF8() const;

private:
    struct Block;

    constexpr bool IsLiteral() const noexcept { return (flags_ & kLiteral) != 0; }
    char16_t* Units() noexcept { return static_cast<char16_t*>(const_cast<void*>(data_)); }
    Block* GetBlock() const noexcept;
    void ReleaseBlock() noexcept;
    /// Opens a gap of `count` units at `index`; answers its place.
    char16_t* OpenGap(int index, int count);
    void CopyUnits(char16_t* target, int start, int count) const noexcept;

    static constexpr std::uint8_t kLiteral = 1;

    const void* data_ = static_cast<const char*>("");
    std::int32_t length_ = 0;
    std::uint8_t flags_ = kLiteral;
};
static_assert(sizeof(VoString) == 16);

/// A number with two decimals, for those that take a function from numbers to texts.
inline VoString VoFormatTwoDecimals(double value) {
    return VoString::FromDouble(value, 2);
}

using VoStringList = VoVector<VoString>;

/// White space and controls.
constexpr bool VoIsBlank(char16_t unit) noexcept {
    return unit <= u' ';
}
/// A to Z become a to z; any other unit stays as it is.
constexpr char16_t VoToLower(char16_t unit) noexcept {
    return unit >= u'A' && unit <= u'Z' ? static_cast<char16_t>(unit + 32) : unit;
}
/// The base character of an accented one; any other unit as it is.
char16_t VoFoldCharacter(char16_t unit) noexcept;
/// 0 to 15; any other unit raises "Invalid character to be converted to a number.".
int VoHexDigitValue(char16_t unit);

/// How names match everywhere: XML elements and attributes, enumerations, encodings, file types.
inline int VoCompareNames(const VoString& a, const VoString& b) noexcept {
    return VoString::CompareRegion(a, 0, b, 0, std::numeric_limits<int>::max());
}
inline bool VoSameName(const VoString& a, const VoString& b) noexcept {
    return VoCompareNames(a, b) == 0;
}
/// For sorted lists of names.
struct VoNameLess {
    bool operator()(const VoString& a, const VoString& b) const noexcept { return VoCompareNames(a, b) < 0; }
};

/// Where a name stands in a list, or -1.
int VoIndexOfName(const VoStringList& list, const VoString& name) noexcept;
/// By name; names that differ only in case and accents have a fixed order too.
void VoSortNames(VoStringList& list);

/// Leading separators vanish, doubled ones give an empty item, a trailing one adds nothing.
void VoSplitString(const VoString& text, char16_t separator, VoStringList& list);
VoString VoJoinStrings(const VoStringList& list, const VoString& separator);
