#pragma once

#include "data/values/unit_text.h"
#include "data/values/value_number.h"

#include <cmath>

/// A number that is shown and typed in a unit of its own.
template <VoString (*kText)(double), auto kParse>
class VoValueInUnit : public VoValueNumber<double> {
public:
    using VoValueNumber::VoValueNumber;

protected:
    VoString Format(double value) const override { return kText(value); }
    std::optional<double> Parse(const VoString& text) const override { return kParse(text); }
};

/// A fraction.
class VoValuePercents : public VoValueInUnit<VoPercentsText, VoParsePercents> {
public:
    explicit VoValuePercents(const VoValueSource<double>& source = 0.0, double lowest = 0.0,
                             double highest = 1.0)
        : VoValueInUnit(source, lowest, highest, 0.01F, 0.1F) {}
};

/// A linear gain, shown in decibels.
class VoValueVolume : public VoValueInUnit<VoVolumeText, VoParseVolume> {
public:
    explicit VoValueVolume(const VoValueSource<double>& source = 1.0, double lowest = 0.0,
                           double highest = 1.0)
        : VoValueInUnit(source, lowest, highest, 0.0004F, 0.1F) {}
};

/// A stereo position from -1 (left) to 1 (right).
class VoValuePan : public VoValueInUnit<VoPanText, VoParsePan> {
public:
    explicit VoValuePan(const VoValueSource<double>& source = 0.0, double lowest = -1.0, double highest = 1.0)
        : VoValueInUnit(source, lowest, highest, 0.01F, 0.1F) {}
};

/// Seconds, shown in milliseconds.
class VoValueTimeMS : public VoValueInUnit<VoMillisecondsText, VoParseMilliseconds> {
public:
    explicit VoValueTimeMS(const VoValueSource<double>& source = 1.0, double lowest = 0.0,
                           double highest = 1.0)
        : VoValueInUnit(source, lowest, highest, 0.001F, 0.01F) {}
};

/// Hertz, with an octave as long as any other on a slider. The range has to lie above 0.
class VoValueFrequency : public VoValueInUnit<VoFrequencyText, VoParseFrequency> {
public:
    explicit VoValueFrequency(const VoValueSource<double>& source = 1000.0, double lowest = 20.0,
                              double highest = 20000.0)
        : VoValueInUnit(source, lowest, highest, 1.0, 100.0) {}

protected:
    double AtPosition(double position) const override;
    double PositionOf(double value) const override;
};

/// The decimal logarithm of a frequency, shown as the frequency.
using VoValueFrequencyLog = VoValueInUnit<VoFrequencyLogText, VoParseFrequencyLog>;

/// A factor, shown with its sign.
class VoValuePitch : public VoValueNumber<double> {
public:
    explicit VoValuePitch(const VoValueSource<double>& source = 1.0, double lowest = 0.25,
                          double highest = 4.0)
        : VoValueNumber(source, lowest, highest, 0.1F, 1.0) {
        format = "{0;+.02}";
    }
};

/// A number that keeps to a grid.
class VoValueStepDouble : public VoValueNumber<double> {
public:
    using VoValueNumber::VoValueNumber;

    double gridStep = 0.01;

    void Configure(const VoXMLItem& item) override;
    void Clamp() override;
};

/// Any kind of number, with finer control of small ones: a slider's position is the square root of what it
/// would be.
template <class Value>
class VoValueScaleSqr : public Value {
public:
    using Value::Value;

protected:
    double AtPosition(double position) const override { return Value::AtPosition(position * position); }
    double PositionOf(double value) const override { return std::sqrt(Value::PositionOf(value)); }
};
