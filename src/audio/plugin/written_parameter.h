#pragma once

#include "audio/plugin/parameter.h"

#include <optional>

/// A parameter as people read and write it: numbers with or without their unit, choices by name, "on" and "off".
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

    /// What a text stands for, also beyond the range; nothing where it means nothing here.
    std::optional<double> Understand(const VoString& text) const;
    /// The value for `VoParameterDescriptor::SetValue`. Raises when the text means nothing here or the parameter
    /// doesn't go so far; the message says what it would take.
    double Read(const VoString& text) const;

private:
    bool IsNumber() const {
        return parameter_.kind == VoParameterKind::kReal || parameter_.kind == VoParameterKind::kInteger;
    }
    VoParameterDescriptor MakeCopy(double value) const;

    const VoParameterDescriptor& parameter_;
};
