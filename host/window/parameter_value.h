#pragma once

#include "audio/plugin/parameter_formatter.h"
#include "data/values/value.h"

/// An adapter through which a control shows and edits a plug-in's parameter directly, without a copy.
class VoParameterValue final : public VoValue {
public:
    /// Keeps a reference to the parameter, which must outlive this object.
    explicit VoParameterValue(VoParameterDescriptor& parameter) : parameter_(parameter) {
        SetName(parameter.identifier);
    }

    void Configure(const VoXMLItem&) override {}
    /// Sets the parameter to its initial value.
    bool Reset() override;

    VoString GetDisplayText() const override { return VoParameterFormatter(parameter_).GetText(); }
    VoContentDataRef GetContentAtPosition(double position) const override;
    bool SetDisplayText(const VoString& text) override;
    void Clamp() override { SetClamped(parameter_.GetValue()); }
    bool Step(int count) override;
    bool StepAccelerated(int count, int level) override { return Step(count << std::clamp(level, 0, 8)); }
    double GetNormalized() const override;
    std::optional<double> GetZeroPosition() const override;
    bool SetNormalized(double position) override;
    /// Returns the number of choices, or 0 if the parameter isn't a choice.
    int GetCount() const override;
    VoContentDataRef GetItemContent(int index) const override;
    bool SetByIndex(int index) override { return SetClamped(index); }
    int GetCurrentItemIndex() const override { return static_cast<int>(parameter_.GetValue()); }

    /// Returns whether this object has changed the parameter since the last call of `TakeChangedFlag`.
    /// Changes by the host don't count.
    bool TakeChangedFlag() { return std::exchange(hasChanged_, false); }

private:
    struct Range {
        double minimum, maximum, initial;
    };
    Range GetRange() const;
    double GetValueAtPosition(double position) const;
    /// Sets the parameter to the value, clamped to the range. Returns whether the parameter has changed.
    bool SetClamped(double value);

    VoParameterDescriptor& parameter_;
    bool hasChanged_ = false;
};
