#include "data/values/value_number.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/text_scanner.h"
#include "data/values/typed_number.h"
#include "data/xml/tokenizer.h"

namespace {

/// The number as the type holds it: integers cut and limited.
template <class T>
T FromDouble(double value) {
    if constexpr (std::integral<T>)
        return VoTruncate<T>(value);
    else
        return VoNarrow<T>(value);
}

} // namespace

template <class T>
VoValueNumber<T>::VoValueNumber(const VoValueSource<T>& source, T lowest, T highest)
    : VoValueNumber(source, lowest, highest,
                    FromDouble<T>((static_cast<double>(highest) - static_cast<double>(lowest)) * 0.001), 0) {
    if (!(smallStep > 0))
        smallStep = 1;
    largeStep = static_cast<T>(smallStep * 10);
}

template <class T>
VoValueNumber<T>::VoValueNumber(const VoValueSource<T>& source, T lowest, T highest, T small, T large)
    : minimum(lowest), maximum(highest), smallStep(small), largeStep(large), source_(source),
      isAssigned_(source.IsGiven()) {
    VoValueNumber::Clamp();
    // What the value starts with is its default, even outside the range, unless it lives elsewhere.
    defaultValue = *(source.IsOwn() ? source : source_);
}

template <class T>
void VoValueNumber<T>::Load(const VoXMLItem& item) {
    if (const VoString* text = item.FindAttribute(GetName())) {
        VoTextScanner scanner("{0}", *text);
        isAssigned_ |= scanner.GetCount() > 0;
        scanner.Read(*source_);
    } else {
        Reset();
    }
}

template <class T>
void VoValueNumber<T>::ConfigureValue(const VoXMLItem& item) {
    SetName(VoMakeXMLName(item.GetAttribute("id", GetName())));
    const VoString* const defaultText = item.FindAttribute("default");
    if (defaultText)
        SetValue(defaultValue = FromText(*defaultText));
    if (const VoString* text = item.FindAttribute("value")) {
        SetText(*text);
        if (!defaultText)
            defaultValue = GetValue();
    }
}

template <class T>
void VoValueNumber<T>::Configure(const VoXMLItem& item) {
    ConfigureValue(item);
    const auto read = [&](const VoString& name, T& number) {
        const VoString* text = item.FindAttribute(name);
        if (text)
            number = FromText(*text);
        return text != nullptr;
    };
    read("vomin", minimum);
    read("vomax", maximum);
    read("inc", smallStep);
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
    return VoReadTyped<T>(text, format);
}

template <class T>
VoString VoValueNumber<T>::ToText(T value) const {
    if constexpr (std::integral<T>)
        return VoString::FromInt64(value);
    else
        return VoString::FromDouble(value);
}

template <class T>
T VoValueNumber<T>::FromText(const VoString& text) const {
    if constexpr (std::integral<T>)
        return VoNarrow<T>(text.ToInteger64());
    else
        return VoNarrow<T>(text.ToDouble());
}

template <class T>
VoContentDataRef VoValueNumber<T>::GetContentAtPosition(double position) const {
    return Format(AtPosition(position));
}

template <class T>
VoString VoValueNumber<T>::GetDisplayText() const {
    return textFunction ? textFunction(const_cast<VoValueNumber&>(*this), {}) : Format(GetValue());
}

template <class T>
bool VoValueNumber<T>::SetDisplayText(const VoString& text) {
    if (textFunction && !text.IsEmpty()) {
        textFunction(*this, text);
        Clamp();
        return true;
    }
    if (const std::optional<T> value = Parse(text))
        return Change(*value);
    const T before = GetValue();
    Clamp();
    return GetValue() != before;
}

template <class T>
void VoValueNumber<T>::Clamp() {
    if (GetValue() > maximum)
        SetValue(maximum);
    if (GetValue() < minimum)
        SetValue(minimum);
}

template <class T>
bool VoValueNumber<T>::Change(T value) {
    const T before = GetValue();
    SetValue(value);
    Clamp();
    return GetValue() != before;
}

template <class T>
bool VoValueNumber<T>::StepBy(int count, T size) {
    if constexpr (std::integral<T>) {
        // A step past the type's end stops there.
        std::int64_t value = 0;
        if (__builtin_mul_overflow(std::int64_t{count}, size, &value) ||
            __builtin_add_overflow(value, GetValue(), &value))
            value = (count < 0) == (size < 0) ? std::numeric_limits<std::int64_t>::max()
                                              : std::numeric_limits<std::int64_t>::min();
        return Change(VoNarrow<T>(value));
    } else {
        return Change(GetValue() + static_cast<T>(count) * size);
    }
}

template <class T>
bool VoValueNumber<T>::StepAccelerated(int count, int level) {
    const double size = std::ldexp(static_cast<double>(smallStep), level);
    return StepBy(count, size < static_cast<double>(largeStep) ? FromDouble<T>(size) : largeStep);
}

template <class T>
T VoValueNumber<T>::AtPosition(double position) const {
    const double offset = (static_cast<double>(maximum) - static_cast<double>(minimum)) * position;
    if constexpr (std::integral<T>)
        return VoTruncate<T>(static_cast<double>(minimum) + std::trunc(offset + 0.5));
    else
        return static_cast<T>(minimum + offset);
}

template <class T>
double VoValueNumber<T>::PositionOf(T value) const {
    if (minimum == maximum)
        return 0.0;
    const double low = static_cast<double>(minimum);
    return std::clamp((static_cast<double>(value) - low) / (static_cast<double>(maximum) - low), 0.0, 1.0);
}

template <class T>
std::optional<double> VoValueNumber<T>::GetZeroPosition() const {
    return minimum < 0 && maximum > 0 ? std::optional(PositionOf(0)) : std::nullopt;
}

template <class T>
T VoValueNumber<T>::GetItem(int index) const {
    return FromDouble<T>(std::ceil(static_cast<double>(minimum)) + index);
}

template <class T>
int VoValueNumber<T>::GetCount() const {
    return VoTruncate<int>(std::floor(static_cast<double>(maximum)) -
                           std::ceil(static_cast<double>(minimum)) + 1.0);
}

template <class T>
VoContentDataRef VoValueNumber<T>::GetItemContent(int index) const {
    return ToText(GetItem(index));
}

template <class T>
bool VoValueNumber<T>::SetByIndex(int index) {
    const T before = GetValue();
    SetValue(GetItem(index));
    return GetValue() != before;
}

template <class T>
int VoValueNumber<T>::GetIndex() const {
    return VoTruncate<int>(
        std::floor(static_cast<double>(GetValue()) - std::ceil(static_cast<double>(minimum)) + 0.5));
}

template class VoValueNumber<double>;
template class VoValueNumber<float>;
template class VoValueNumber<std::int16_t>;
template class VoValueNumber<std::int32_t>;
template class VoValueNumber<std::int64_t>;
