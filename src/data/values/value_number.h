#pragma once

#include "data/values/value.h"
#include "data/values/value_source.h"

#include <optional>

/// A number with a range. `T` is double, float, or an integer of 16, 32 or 64 bits. Derived classes can
/// change the display text and the relation between slider positions and numbers.
template <class T>
class VoValueNumber : public VoValue {
public:
    /// The small step is a thousandth of the range (for integers at least 1), and the large step is ten small
    /// steps.
    explicit VoValueNumber(const VoValueSource<T>& source = {}, T minValue = 0, T maxValue = 100);
    VoValueNumber(const VoValueSource<T>& source, T minValue, T maxValue, T smallStepSize, T largeStepSize);

    T GetValue() const { return *source_; }
    /// Sets the value without clamping it to the range.
    void SetValue(T value) {
        *source_ = value;
        hasBeenSet_ = true;
    }
    /// Returns whether the value has ever been set, for example by an initial value. Also returns true if 0
    /// is outside the range, because the constructor then sets the value to a limit of the range. `SetText`
    /// and the attribute "value" of a panel description don't count.
    bool HasBeenSet() const { return hasBeenSet_; }
    void BindTo(T& variable) { source_ = VoValueSource<T>::FromVariable(variable); }

    // Owners may change these members at any time. A change of the range doesn't clamp the value. Call
    // `Clamp` if the value must be inside the new range at once.
    T minimum;
    T maximum;
    T smallStep;
    T largeStep;
    T defaultValue;
    VoString format = "{0}"; ///< format of the display text; some derived classes ignore it

    VoString GetText() const override { return FormatForStorage(GetValue()); }
    void SetText(const VoString& text) override { *source_ = ParseFromStorage(text); }
    void Load(const VoXMLItem& item) override;
    bool Reset() override { return SetClamped(defaultValue); }

    /// Reads the attributes "id", "vomin", "vomax", "default", "value", "inc", "maxinc" and "format".
    void Configure(const VoXMLItem& item) override;
    VoString GetDisplayText() const override;
    VoContentDataRef GetContentAtPosition(double position) const override;
    bool SetDisplayText(const VoString& text) override;
    void Clamp() override;
    bool Step(int count) override { return StepBy(count, smallStep); }
    bool StepAccelerated(int count, int level) override;
    double GetNormalized() const override { return ToPosition(GetValue()); }
    std::optional<double> GetZeroPosition() const override;
    bool SetNormalized(double position) override { return SetClamped(ToValue(position)); }
    /// Returns the number of whole numbers in the range, which are the items of a menu.
    int GetCount() const override;
    VoContentDataRef GetItemContent(int index) const override;
    bool SetByIndex(int index) override;
    int GetCurrentItemIndex() const override;

protected:
    virtual VoString Format(T value) const;
    virtual std::optional<T> Parse(const VoString& text) const;
    virtual T ToValue(double position) const;
    virtual double ToPosition(T value) const;
    /// Formats a value as it is stored in documents.
    virtual VoString FormatForStorage(T value) const;
    virtual T ParseFromStorage(const VoString& text) const;

    /// Reads the attributes "id", "default" and "value".
    void ConfigureNameAndValue(const VoXMLItem& item);

private:
    bool SetClamped(T value);
    bool StepBy(int count, T stepSize);
    T GetItemValue(int index) const;

    VoValueSource<T> source_;
    bool hasBeenSet_;
};

extern template class VoValueNumber<double>;
extern template class VoValueNumber<float>;
extern template class VoValueNumber<std::int16_t>;
extern template class VoValueNumber<std::int32_t>;
extern template class VoValueNumber<std::int64_t>;
