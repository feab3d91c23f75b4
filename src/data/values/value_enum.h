#pragma once

#include "data/values/names.h"
#include "data/values/value_number.h"

/// One value of an enumeration, shown and stored by its name. Documents mean the first by an unknown name.
template <class Enumeration>
class VoValueEnum : public VoValueNumber<int> {
public:
    explicit VoValueEnum(const VoValueSource<int>& source = {})
        : VoValueNumber(source, 0, static_cast<int>(VoNamesOf(Enumeration{}).size()) - 1, 1, 1) {
        SetValue(defaultValue = GetValue()); // it always has one
    }

    Enumeration Get() const { return static_cast<Enumeration>(GetValue()); }

    /// Reads "id", "default" and "value".
    void Configure(const VoXMLItem& item) override {
        ConfigureValue(item);
        Clamp();
    }
    void Load(const VoXMLItem& item) override {
        VoStorable::Load(item);
        Clamp();
    }

protected:
    VoString ToText(int value) const override { return VoNameOf(static_cast<Enumeration>(value)); }
    int FromText(const VoString& text) const override { return static_cast<int>(VoParse<Enumeration>(text)); }
    VoString Format(int value) const override { return ToText(value); }
    std::optional<int> Parse(const VoString& text) const override {
        const int value = FromText(text);
        return VoSameName(text, ToText(value)) ? std::optional(value) : std::nullopt;
    }
};
