#pragma once

#include "audio/plugin/written_parameter.h"
#include "data/values/value.h"

/// A plug-in's parameter as controls show and edit it, in place.
class VoParameterValue final : public VoValue {
public:
    /// The parameter must outlive the value.
    explicit VoParameterValue(VoParameterDescriptor& parameter) : parameter_(parameter) {
        SetName(parameter.identifier);
    }

    void Configure(const VoXMLItem&) override {}
    /// Back to what the plug-in starts with.
    bool Reset() override;

    VoString GetDisplayText() const override { return VoWrittenParameter(parameter_).GetText(); }
    VoContentDataRef GetContentAtPosition(double position) const override;
    bool SetDisplayText(const VoString& text) override;
    void Clamp() override { Change(parameter_.GetValue()); }
    bool Step(int count) override;
    bool StepAccelerated(int count, int level) override { return Step(count << std::clamp(level, 0, 8)); }
    double GetNormalized() const override;
    std::optional<double> GetZeroPosition() const override;
    bool SetNormalized(double position) override;
    /// Only choices are listed.
    int GetCount() const override;
    VoContentDataRef GetItemContent(int index) const override;
    bool SetByIndex(int index) override { return Change(index); }
    int GetIndex() const override { return static_cast<int>(parameter_.GetValue()); }

    /// Whether the parameter has got another value here since the last call: what hosts write doesn't count.
    bool TakeChange() { return std::exchange(hasChanged_, false); }

private:
    struct Range {
        double minimum, maximum, initial;
    };
    Range GetRange() const;
    double AtPosition(double position) const;
    /// Limited to the range.
    bool Change(double value);

    VoParameterDescriptor& parameter_;
    bool hasChanged_ = false;
};
