#pragma once

#include "core/text/string.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>

struct VoParameterDescriptor;

/// Two-way text of a parameter: an empty input asks for the display text of the current value; any other
/// input is read into the current value, and the answer is empty.
using VoParameterTextFunction = VoString (*)(VoParameterDescriptor& parameter, const VoString& input);

enum class VoParameterKind : std::uint32_t {
    kNone,
    kReal,
    kInteger,
    kChoice,  ///< one of several names
    kSwitch,  ///< 0 or 1
    kHeading, ///< caption and help of the parameters that follow
};

/// What a parameter may hold, starts with and holds now. The kind tells which member counts.
union VoParameterValues {
    struct Real {
        double minimum, maximum, initial, current;
    } real;
    struct Integer {
        std::int32_t minimum, maximum, initial, current;
    } integer;
    struct Choice {
        const char* const* names;
        std::int32_t count, initial, current;
    } choice;
    struct Switch {
        std::int32_t initial, current;
    } onOff;
    struct Heading {
        std::int32_t zero;
        signed char* value; ///< may be null
    } heading;
};

/// One line of a plug-in's table of parameters.
struct VoParameterSpec {
    VoParameterKind kind;
    const char* identifier; ///< names the settings attribute
    const char* caption;
    VoParameterValues values;
    VoParameterTextFunction text;
    const char* help;
    const char* format = ""; ///< template of the display text where there is no text function
    std::uint32_t scale = 0; ///< a hint for the host's control
};

struct VoRealRange {
    double minimum, maximum, initial;
};
struct VoIntegerRange {
    std::int32_t minimum, maximum, initial;
};

constexpr VoParameterSpec VoRealParameter(const char* identifier, const char* caption, VoRealRange range,
                                          VoParameterTextFunction text, const char* help,
                                          const char* format = "", std::uint32_t scale = 0) {
    return {VoParameterKind::kReal,
            identifier,
            caption,
            {.real = {range.minimum, range.maximum, range.initial, range.initial}},
            text,
            help,
            format,
            scale};
}
constexpr VoParameterSpec VoIntegerParameter(const char* identifier, const char* caption,
                                             VoIntegerRange range, VoParameterTextFunction text,
                                             const char* help, const char* format = "",
                                             std::uint32_t scale = 0) {
    return {VoParameterKind::kInteger,
            identifier,
            caption,
            {.integer = {range.minimum, range.maximum, range.initial, range.initial}},
            text,
            help,
            format,
            scale};
}
constexpr VoParameterSpec VoChoiceParameter(const char* identifier, const char* caption,
                                            std::span<const char* const> names, std::int32_t initial,
                                            const char* help) {
    return {VoParameterKind::kChoice,
            identifier,
            caption,
            {.choice = {names.data(), static_cast<std::int32_t>(names.size()), initial, initial}},
            nullptr,
            help};
}
constexpr VoParameterSpec VoSwitchParameter(const char* identifier, const char* caption, bool initial,
                                            const char* help) {
    return {VoParameterKind::kSwitch, identifier, caption, {.onOff = {initial, initial}}, nullptr, help};
}
constexpr VoParameterSpec VoParameterHeading(const char* caption, const char* help) {
    return {VoParameterKind::kHeading, "", caption, {.heading = {0, nullptr}}, nullptr, help};
}

/// A live parameter, which the host reads and writes in place on any thread. Its current value is kept
/// exactly as it was written or loaded, since saving gives it back; processing reads it limited to its range.
struct VoParameterDescriptor {
    VoParameterKind kind = VoParameterKind::kNone;
    VoString caption;
    VoString identifier;
    VoString help;
    void* reserved = nullptr;
    VoParameterTextFunction text = nullptr;
    VoString format;
    std::uint32_t flag = 1;
    VoParameterValues values = {};
    std::uint32_t scale = 0;

    VoParameterDescriptor() = default;
    explicit VoParameterDescriptor(const VoParameterSpec& spec)
        : kind(spec.kind), caption(VoString::FromLiteral(spec.caption)),
          identifier(VoString::FromLiteral(spec.identifier)), help(VoString::FromLiteral(spec.help)),
          text(spec.text), format(VoString::FromLiteral(spec.format)), values(spec.values),
          scale(spec.scale) {}

    /// Whether there is one; without it the next three know 0 only.
    bool HasValue() const;
    double GetInitial() const;
    /// The current value of any kind.
    double GetValue() const;
    /// Whole numbers lose their fraction and stay within 32 bits.
    void SetValue(double value);

    double GetReal() const { return Load(values.real.current); }
    void SetReal(double value) { Store(values.real.current, value); }
    /// The current real within its range; a value that is not a number counts as the initial one.
    double GetLimitedReal() const {
        const double value = GetReal();
        return value == value ? std::clamp(value, values.real.minimum, values.real.maximum)
                              : values.real.initial;
    }
    /// The current real as it was written, or what counts in its place where it isn't finite.
    double GetFiniteReal() const {
        const double value = GetReal();
        return std::isfinite(value) ? value : GetLimitedReal();
    }
    /// The factor that a gain in dB stands for. It may be twice as large as the range says: older settings
    /// turn out so.
    double GetGain() const;
    /// The current number of an integer parameter, index of a choice or state of a switch.
    std::int32_t GetInteger() const { return Load(*FindInteger()); }
    void SetInteger(std::int32_t value) { Store(*FindInteger(), value); }
    /// As `GetInteger`, within the range; an index outside the names counts as 0.
    std::int32_t GetLimitedInteger() const;
    bool IsOn() const { return GetInteger() != 0; }

private:
    template <class Number>
    static Number Load(const Number& value) {
        return std::atomic_ref(const_cast<Number&>(value)).load(std::memory_order_relaxed);
    }
    template <class Number>
    static void Store(Number& target, Number value) {
        std::atomic_ref(target).store(value, std::memory_order_relaxed);
    }
    const std::int32_t* FindInteger() const;
    std::int32_t* FindInteger() { return const_cast<std::int32_t*>(std::as_const(*this).FindInteger()); }
};
static_assert(sizeof(VoParameterDescriptor) == 136);
static_assert(offsetof(VoParameterDescriptor, text) == 64);
static_assert(offsetof(VoParameterDescriptor, values) == 96);
static_assert(offsetof(VoParameterDescriptor, scale) == 128);
