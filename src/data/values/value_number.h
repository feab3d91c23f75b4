#pragma once

#include "data/values/value.h"
#include "data/values/value_source.h"

#include <optional>

/// A number in a range, for double, float, int, 16-bit and 64-bit integers. Kinds of numbers supply their
/// texts and how positions map to numbers.
template <class T>
class VoValueNumber : public VoValue {
public:
    /// The small step is a thousandth of the range, the large one ten small ones.
    explicit VoValueNumber(const VoValueSource<T>& source = {}, T lowest = 0, T highest = 100);
    VoValueNumber(const VoValueSource<T>& source, T lowest, T highest, T small, T large);

    T GetValue() const { return *source_; }
    /// As it is, also outside the range.
    void SetValue(T value) {
        *source_ = value;
        isAssigned_ = true;
    }
    /// Whether it was given a value, at its start or since. A text alone that is stored or described gives none.
    bool IsAssigned() const { return isAssigned_; }
    void Bind(T& variable) { source_ = VoValueSource<T>::To(variable); }

    // Owners change these as they like; the value follows with the next change or `Clamp`.
    T minimum;
    T maximum;
    T smallStep;
    T largeStep;
    T defaultValue;
    VoString format = "{0}"; ///< of the display text, unless the kind has its own

    VoString GetText() const override { return ToText(GetValue()); }
    void SetText(const VoString& text) override { *source_ = FromText(text); }
    void Load(const VoXMLItem& item) override;
    bool Reset() override { return Change(defaultValue); }

    /// Reads "id", "vomin", "vomax", "default", "value", "inc", "maxinc" and "format".
    void Configure(const VoXMLItem& item) override;
    VoString GetDisplayText() const override;
    VoContentDataRef GetContentAtPosition(double position) const override;
    bool SetDisplayText(const VoString& text) override;
    void Clamp() override;
    bool Step(int count) override { return StepBy(count, smallStep); }
    bool StepAccelerated(int count, int level) override;
    double GetNormalized() const override { return PositionOf(GetValue()); }
    std::optional<double> GetZeroPosition() const override;
    bool SetNormalized(double position) override { return Change(AtPosition(position)); }
    /// The whole numbers in the range.
    int GetCount() const override;
    VoContentDataRef GetItemContent(int index) const override;
    bool SetByIndex(int index) override;
    int GetIndex() const override;

protected:
    virtual VoString Format(T value) const;
    virtual std::optional<T> Parse(const VoString& text) const;
    virtual T AtPosition(double position) const;
    virtual double PositionOf(T value) const;
    /// As documents store it.
    virtual VoString ToText(T value) const;
    virtual T FromText(const VoString& text) const;

    /// Reads "id", "default" and "value".
    void ConfigureValue(const VoXMLItem& item);

private:
    bool Change(T value);
    bool StepBy(int count, T size);
    T GetItem(int index) const;

    VoValueSource<T> source_;
    bool isAssigned_;
};

extern template class VoValueNumber<double>;
extern template class VoValueNumber<float>;
extern template class VoValueNumber<std::int16_t>;
extern template class VoValueNumber<std::int32_t>;
extern template class VoValueNumber<std::int64_t>;
