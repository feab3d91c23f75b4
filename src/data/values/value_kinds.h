#pragma once

#include "data/values/unit_text.h"
#include "data/values/value_number.h"

#include <cmath>

/// A number with a unit. `kFormat` and `kParse` convert between the number and its display text.
template <VoString (*kFormat)(double), auto kParse>
class VoValueInUnit : public VoValueNumber<double> {
public:
    using VoValueNumber::VoValueNumber;

protected:
    VoString Format(double value) const override { return kFormat(value); }
    std::optional<double> Parse(const VoString& text) const override { return kParse(text); }
};

/// A fraction, displayed in percent.
class VoValuePercents : public VoValueInUnit<VoFormatWholePercents, VoParsePercents> {
public:
    explicit VoValuePercents(const VoValueSource<double>& source = 0.0, double minValue = 0.0,
                             double maxValue = 1.0)
        : VoValueInUnit(source, minValue, maxValue, 0.01F, 0.1F) {}
};

/// A linear gain, displayed in decibels.
class VoValueVolume : public VoValueInUnit<VoVolumeText, VoParseVolume> {
public:
    explicit VoValueVolume(const VoValueSource<double>& source = 1.0, double minValue = 0.0,
                           double maxValue = 1.0)
        : VoValueInUnit(source, minValue, maxValue, 0.0004F, 0.1F) {}
};

/// A stereo position from -1 (left) to 1 (right).
class VoValuePan : public VoValueInUnit<VoPanText, VoParsePan> {
public:
    explicit VoValuePan(const VoValueSource<double>& source = 0.0, double minValue = -1.0,
                        double maxValue = 1.0)
        : VoValueInUnit(source, minValue, maxValue, 0.01F, 0.1F) {}
};

/// A time in seconds, displayed in milliseconds.
class VoValueTimeMS : public VoValueInUnit<VoFormatWholeMilliseconds, VoParseMilliseconds> {
public:
    explicit VoValueTimeMS(const VoValueSource<double>& source = 1.0, double minValue = 0.0,
                           double maxValue = 1.0)
        : VoValueInUnit(source, minValue, maxValue, 0.001F, 0.01F) {}
};

/// A frequency in hertz. Its slider is logarithmic: all octaves have the same length. The range must be above
/// 0 Hz.
class VoValueFrequency : public VoValueInUnit<VoFrequencyText, VoParseFrequency> {
public:
    explicit VoValueFrequency(const VoValueSource<double>& source = 1000.0, double minValue = 20.0,
                              double maxValue = 20000.0)
        : VoValueInUnit(source, minValue, maxValue, 1.0, 100.0) {}

protected:
    double ToValue(double position) const override;
    double ToPosition(double value) const override;
};

/// The decimal logarithm of a frequency in hertz, displayed as the frequency.
using VoValueFrequencyLog = VoValueInUnit<VoFrequencyLogText, VoParseFrequencyLog>;

/// A pitch factor, displayed with its sign, such as "+1.50".
class VoValuePitch : public VoValueNumber<double> {
public:
    explicit VoValuePitch(const VoValueSource<double>& source = 1.0, double minValue = 0.25,
                          double maxValue = 4.0)
        : VoValueNumber(source, minValue, maxValue, 0.1F, 1.0) {
        format = "{0;+.02}";
    }
};

/// A number that is rounded to multiples of `gridStep`.
class VoValueStepDouble : public VoValueNumber<double> {
public:
    using VoValueNumber::VoValueNumber;

    double gridStep = 0.01;

    void Configure(const VoXMLItem& item) override;
    void Clamp() override;
};

/// Makes small values easier to set by a slider: the slider position is the square root of the position that
/// `Value` calculates. `Value` is any numeric value class.
template <class Value>
class VoValueScaleSqr : public Value {
public:
    using Value::Value;

protected:
    double ToValue(double position) const override { return Value::ToValue(position * position); }
    double ToPosition(double value) const override { return std::sqrt(Value::ToPosition(value)); }
};
