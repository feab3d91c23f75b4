/*
 * Keeps a number that documents, typed text, sliders, steps and menus read and change. Stored text
 * goes through `ParseFromStorage` or a scanner, typed text through `Parse`, and slider positions
 * through `ToValue`. Steps, slider positions and parsed text end in `SetClamped`, which stores the
 * number, calls the virtual `Clamp` and reports whether the value differs from before. Loaded
 * attributes, panel descriptions and menu choices are stored without clamping. All paths share
 * `source_`, so if it refers to a variable of the caller, they change that variable directly.
 */
#include "data/values/value_number.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/text_scanner.h"
#include "data/values/typed_number.h"
#include "data/xml/tokenizer.h"

namespace {

/// Converts a number to `T` and clamps it to the range of `T`. If `T` is an integer type, removes the
/// fraction.
template <class T>
T ConvertTo(double value) {
    if constexpr (std::integral<T>)
        return VoTruncate<T>(value);
    else
        return VoClampTo<T>(value);
}

} // namespace

template <class T>
VoValueNumber<T>::VoValueNumber(const VoValueSource<T>& source, T minValue, T maxValue)
    : VoValueNumber(source, minValue, maxValue,
                    ConvertTo<T>((static_cast<double>(maxValue) - static_cast<double>(minValue)) * 0.001),
                    0) {
    // An integer range below 1000 gives a step of 0, which would never move the value. The range 0
    // to 100 gives 0.1, truncated to 0, so the steps become 1 and 10.
    if (!(smallStep > 0))
        smallStep = 1;
    largeStep = static_cast<T>(smallStep * 10);
}

template <class T>
VoValueNumber<T>::VoValueNumber(const VoValueSource<T>& source, T minValue, T maxValue, T smallStepSize,
                                T largeStepSize)
    : minimum(minValue), maximum(maxValue), smallStep(smallStepSize), largeStep(largeStepSize),
      source_(source), hasBeenSet_(source.HasInitialValue()) {
    // Overrides in derived classes don't run during construction, so a `VoValueStepDouble` isn't
    // rounded to its grid here.
    VoValueNumber::Clamp();
    // If the value is stored in this object, the default is the initial value, even if it is outside the
    // range. If the value is in a variable of the caller, `Clamp` has already changed the variable, so the
    // default is the clamped value.
    defaultValue = *(source.OwnsValue() ? source : source_);
}

template <class T>
void VoValueNumber<T>::Load(const VoXMLItem& item) {
    // A loaded number may lie outside the range. Without the attribute, `Reset` restores the
    // default, clamps it and marks the value as set.
    if (const VoString* text = item.FindAttribute(GetName())) {
        VoTextScanner scanner("{0}", *text);
        hasBeenSet_ |= scanner.GetCount() > 0;
        scanner.Read(*source_);
    } else {
        Reset();
    }
}

template <class T>
void VoValueNumber<T>::ConfigureNameAndValue(const VoXMLItem& item) {
    // With default="5" and value="8", the value is 8 and `Reset` returns to 5. With value="8"
    // alone, 8 also becomes the default.
    SetName(VoToValidXMLName(item.GetAttribute("id", GetName())));
    const VoString* const defaultText = item.FindAttribute("default");
    if (defaultText)
        SetValue(defaultValue = ParseFromStorage(*defaultText));
    if (const VoString* text = item.FindAttribute("value")) {
        SetText(*text);
        if (!defaultText)
            defaultValue = GetValue();
    }
}

template <class T>
void VoValueNumber<T>::Configure(const VoXMLItem& item) {
    // The value is read before the limits and isn't clamped afterwards, so it can stay outside the
    // new range until the next `Clamp`.
    ConfigureNameAndValue(item);
    const auto read = [&](const VoString& name, T& number) {
        const VoString* text = item.FindAttribute(name);
        if (text)
            number = ParseFromStorage(*text);
        return text != nullptr;
    };
    read("vomin", minimum);
    read("vomax", maximum);
    read("inc", smallStep);
    // A large step that isn't given must not be smaller than the small step: "inc" 20 raises a
    // large step of 10 to 20. A given "maxinc" is used as it is.
    if (!read("maxinc", largeStep))
        largeStep = std::max(largeStep, smallStep);
    format = item.GetAttribute("format", format);
}

template <class T>
VoString VoValueNumber<T>::Format(T value) const {
    return VoFormat(format, value);
}

template <class T>
std::optional<T> VoValueNumber<T>::Parse(const VoString& text) const {
    return VoParseTypedNumber<T>(text, format);
}

template <class T>
VoString VoValueNumber<T>::FormatForStorage(T value) const {
    if constexpr (std::integral<T>)
        return VoString::FromInt64(value);
    else
        return VoString::FromDouble(value);
}

template <class T>
T VoValueNumber<T>::ParseFromStorage(const VoString& text) const {
    if constexpr (std::integral<T>)
        return VoClampTo<T>(text.ToInteger64());
    else
        return VoClampTo<T>(text.ToDouble());
}

template <class T>
VoContentDataRef VoValueNumber<T>::GetContentAtPosition(double position) const {
    // Shows the number that a slider would set at this position, without changing the value.
    return Format(ToValue(position));
}

template <class T>
VoString VoValueNumber<T>::GetDisplayText() const {
    // An empty text asks `textFunction` for the display text. The same function also accepts
    // input, so it takes a mutable reference.
    return textFunction ? textFunction(const_cast<VoValueNumber&>(*this), {}) : Format(GetValue());
}

template <class T>
bool VoValueNumber<T>::SetDisplayText(const VoString& text) {
    // An empty input must not reach `textFunction`, where it would mean a query. It goes to
    // `Parse` instead.
    if (textFunction && !text.IsEmpty()) {
        textFunction(*this, text);
        Clamp();
        return true;
    }
    // If the text can't be parsed, the old value stays, but it is still clamped. The result is
    // then true only if clamping moved it.
    if (const std::optional<T> value = Parse(text))
        return SetClamped(*value);
    const T oldValue = GetValue();
    Clamp();
    return GetValue() != oldValue;
}

template <class T>
void VoValueNumber<T>::Clamp() {
    // The minimum is applied last, so it wins if the limits are reversed: with minimum 10 and
    // maximum 5, the value 7 becomes 5, then 10.
    if (GetValue() > maximum)
        SetValue(maximum);
    if (GetValue() < minimum)
        SetValue(minimum);
}

template <class T>
bool VoValueNumber<T>::SetClamped(T value) {
    const T oldValue = GetValue();
    SetValue(value);
    Clamp();
    // Comparing after clamping means that setting 150 when the value is already at its maximum of
    // 100 reports no change.
    return GetValue() != oldValue;
}

template <class T>
bool VoValueNumber<T>::StepBy(int count, T stepSize) {
    if constexpr (std::integral<T>) {
        // A result outside the range of the type becomes the largest or smallest number of the type.
        std::int64_t value = 0;
        // An addition overflows only if both numbers have the same sign, so the sign of the
        // product picks the right limit in both cases.
        if (__builtin_mul_overflow(std::int64_t{count}, stepSize, &value) ||
            __builtin_add_overflow(value, GetValue(), &value))
            value = (count < 0) == (stepSize < 0) ? std::numeric_limits<std::int64_t>::max()
                                                  : std::numeric_limits<std::int64_t>::min();
        return SetClamped(VoClampTo<T>(value));
    } else {
        return SetClamped(GetValue() + static_cast<T>(count) * stepSize);
    }
}

template <class T>
bool VoValueNumber<T>::StepAccelerated(int count, int level) {
    // The step doubles with each level up to `largeStep`. Steps 1 and 10 give 1, 2, 4 and 8 for
    // levels 0 to 3, then 10.
    const double stepSize = std::ldexp(static_cast<double>(smallStep), level);
    return StepBy(count, stepSize < static_cast<double>(largeStep) ? ConvertTo<T>(stepSize) : largeStep);
}

template <class T>
T VoValueNumber<T>::ToValue(double position) const {
    // The limits are converted before the subtraction, because the width of a large integer range
    // may not fit in `T`. For integers, the offset is rounded rather than the result, so negative
    // ranges round alike: from -3 to 0, position 0.5 gives offset 1.5, rounded to 2, and the value
    // -1.
    const double offset = (static_cast<double>(maximum) - static_cast<double>(minimum)) * position;
    if constexpr (std::integral<T>)
        return VoTruncate<T>(static_cast<double>(minimum) + std::trunc(offset + 0.5));
    else
        return static_cast<T>(minimum + offset);
}

template <class T>
double VoValueNumber<T>::ToPosition(T value) const {
    if (minimum == maximum)
        return 0.0;
    const double low = static_cast<double>(minimum);
    return std::clamp((static_cast<double>(value) - low) / (static_cast<double>(maximum) - low), 0.0, 1.0);
}

template <class T>
std::optional<double> VoValueNumber<T>::GetZeroPosition() const {
    // A range that starts or ends at 0 has no zero position. From -50 to 50, the linear position
    // is 0.5.
    return minimum < 0 && maximum > 0 ? std::optional(ToPosition(0)) : std::nullopt;
}

template <class T>
T VoValueNumber<T>::GetItemValue(int index) const {
    // Items are the whole numbers inside the range: from 0.5 to 3.7, the indices 0 to 2 stand for
    // 1, 2 and 3. The index isn't checked against `GetCount`.
    return ConvertTo<T>(std::ceil(static_cast<double>(minimum)) + index);
}

template <class T>
int VoValueNumber<T>::GetCount() const {
    return VoTruncate<int>(std::floor(static_cast<double>(maximum)) -
                           std::ceil(static_cast<double>(minimum)) + 1.0);
}

template <class T>
VoContentDataRef VoValueNumber<T>::GetItemContent(int index) const {
    return FormatForStorage(GetItemValue(index));
}

template <class T>
bool VoValueNumber<T>::SetByIndex(int index) {
    const T oldValue = GetValue();
    SetValue(GetItemValue(index));
    return GetValue() != oldValue;
}

template <class T>
int VoValueNumber<T>::GetCurrentItemIndex() const {
    // Rounds to the nearest item: in a range from 0, the value 2.4 gives index 2 and 2.5 gives 3.
    return VoTruncate<int>(
        std::floor(static_cast<double>(GetValue()) - std::ceil(static_cast<double>(minimum)) + 0.5));
}

// The member templates are defined here, so a new number type needs a line here and an `extern
// template` line in the header.
template class VoValueNumber<double>;
template class VoValueNumber<float>;
template class VoValueNumber<std::int16_t>;
template class VoValueNumber<std::int32_t>;
template class VoValueNumber<std::int64_t>;
