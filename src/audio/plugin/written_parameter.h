#pragma once

#include "audio/plugin/parameter.h"

/// A parameter as people read and write it: numbers with or without their unit, choices by name, "on" and "off".
///
/// The text functions of plug-ins take whatever begins with a number, and count anything else as 0. Here a text
/// counts only when the parameter, set to what it made of the text, shows the same number and unit.
class VoWrittenParameter {
public:
    /// The parameter must outlive this object, which never changes it.
    explicit VoWrittenParameter(const VoParameterDescriptor& parameter) : parameter_(parameter) {}

    /// The current value: "350 ms", "Hann", "on".
    VoString GetText() const { return GetText(parameter_.GetValue()); }
    VoString GetText(double value) const;
    double GetMinimum() const;
    double GetMaximum() const;
    /// What it takes: "0.0 ms to 500 ms", "Hard, Linear or Soft".
    VoString GetRangeText() const;

    /// The value for `VoParameterDescriptor::SetValue`. Raises when the parameter reads the text as something
    /// else or doesn't go so far; the message says what it would take.
    double Read(const VoString& text) const;

private:
    bool IsNumber() const {
        return parameter_.kind == VoParameterKind::kReal || parameter_.kind == VoParameterKind::kInteger;
    }
    VoParameterDescriptor MakeCopy(double value) const;
    /// Raises nothing, and answers a value even where the text has none.
    double ReadAnyhow(const VoString& text) const;

    const VoParameterDescriptor& parameter_;
};
