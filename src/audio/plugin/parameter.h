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

/// A function that converts a parameter to text and back. If `input` is empty, it returns the text of the
/// current value. Otherwise it sets the current value from `input` and returns an empty text.
using VoParameterTextFunction = VoString (*)(VoParameterDescriptor& parameter, const VoString& input);

enum class VoParameterKind : std::uint32_t {
    kNone,
    kReal,
    kInteger,
    kChoice,  ///< one of several names
    kSwitch,  ///< 0 or 1
    kHeading, ///< caption and help for the parameters that follow
};

/// The range, the initial value and the current value of a parameter. The parameter's kind determines which
/// member is valid.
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
        signed char* value; ///< null if the heading has no value
    } heading;
};

/// An entry in a plug-in's table of parameters.
struct VoParameterSpec {
    VoParameterKind kind;
    const char* identifier; ///< the settings attribute is called "parameter" + identifier
    const char* caption;
    VoParameterValues values;
    VoParameterTextFunction text;
    const char* help;
    const char* format = ""; ///< pattern of the display text, such as "{0} ms"; only used if `text` is null
    std::uint32_t scale = 0; ///< 0, 1 or 2; only for the host; the library ignores it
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
constexpr VoParameterSpec VoHeadingParameter(const char* caption, const char* help) {
    return {VoParameterKind::kHeading, "", caption, {.heading = {0, nullptr}}, nullptr, help};
}

/// A parameter of a running plug-in. The host reads and writes its members directly, on any thread.
///
/// The host may write a value outside the range. This value is stored and saved unchanged. Functions that
/// process sound clamp it with `GetClampedReal` or `GetClampedInteger`.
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

    /// Returns whether the parameter has a value. If not, `GetInitialValue` and `GetValue` return 0, and
    /// `SetValue` does nothing.
    bool HasValue() const;
    double GetInitialValue() const;
    /// Returns the current value of a parameter of any kind.
    double GetValue() const;
    /// Sets the current value of a parameter of any kind. If the kind only allows integers, removes the
    /// fraction and clamps the value to 32 bits.
    void SetValue(double value);

    double GetReal() const { return Load(values.real.current); }
    void SetReal(double value) { Store(values.real.current, value); }
    /// Returns the current real value clamped to its range, or the initial value if the current one is NaN.
    double GetClampedReal() const {
        const double value = GetReal();
        return value == value ? std::clamp(value, values.real.minimum, values.real.maximum)
                              : values.real.initial;
    }
    /// Returns the current real value, even if it is outside the range. If it is infinite or NaN, returns
    /// `GetClampedReal`.
    double GetFiniteReal() const {
        const double value = GetReal();
        return std::isfinite(value) ? value : GetClampedReal();
    }
    /// Returns the linear gain of a parameter that is in dB. Clamps the value only to twice the parameter's
    /// range, because older settings may contain values outside the range.
    double GetLinearGain() const;
    /// Returns the current value of an integer parameter, the index of a choice, or the state of a switch.
    std::int32_t GetInteger() const { return Load(*GetIntegerPointer()); }
    void SetInteger(std::int32_t value) { Store(*GetIntegerPointer(), value); }
    /// Returns the current value like `GetInteger`, but clamped to the range. An invalid index of a choice
    /// becomes 0.
    std::int32_t GetClampedInteger() const;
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
    const std::int32_t* GetIntegerPointer() const;
    std::int32_t* GetIntegerPointer() {
        return const_cast<std::int32_t*>(std::as_const(*this).GetIntegerPointer());
    }
};
static_assert(sizeof(VoParameterDescriptor) == 136);
static_assert(offsetof(VoParameterDescriptor, text) == 64);
static_assert(offsetof(VoParameterDescriptor, values) == 96);
static_assert(offsetof(VoParameterDescriptor, scale) == 128);
