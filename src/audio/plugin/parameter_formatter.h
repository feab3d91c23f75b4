#pragma once

#include "audio/plugin/parameter.h"

#include <optional>

/// A converter between the value of a parameter and its text, as the user reads and types it: a number with
/// or without its unit, the name of a choice, "on" or "off".
class VoParameterFormatter {
public:
    /// Keeps a reference to the parameter, which must outlive this object.
    explicit VoParameterFormatter(const VoParameterDescriptor& parameter) : parameter_(parameter) {}

    /// Returns the text of the current value, such as "350 ms", "Hann" or "on".
    VoString GetText() const { return GetText(parameter_.GetValue()); }
    VoString GetText(double value) const;
    double GetMinimum() const;
    double GetMaximum() const;
    /// Returns a text with all valid values, such as "0.0 ms to 500 ms" or "Hard, Linear or Soft".
    VoString GetRangeText() const;

    /// Parses a text that the user has typed. Returns the value even if it is outside the range. Returns
    /// nothing if the text is invalid.
    std::optional<double> TryParse(const VoString& text) const;
    /// Parses a text that the user has typed, and returns a value for `VoParameterDescriptor::SetValue`. If
    /// the text is invalid or the value is outside the range, throws an exception that lists the valid
    /// values.
    double Parse(const VoString& text) const;

private:
    bool IsNumber() const {
        return parameter_.kind == VoParameterKind::kReal || parameter_.kind == VoParameterKind::kInteger;
    }
    VoParameterDescriptor CopyWithValue(double value) const;

    const VoParameterDescriptor& parameter_;
};
