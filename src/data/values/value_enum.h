#pragma once

#include "data/values/names.h"
#include "data/values/value_number.h"

/// A value of an enumeration, displayed and stored by its name. If a document contains an unknown name, the
/// first value is used.
template <class Enumeration>
class VoValueEnum : public VoValueNumber<int> {
public:
    explicit VoValueEnum(const VoValueSource<int>& source = {})
        : VoValueNumber(source, 0, static_cast<int>(VoGetNameTable(Enumeration{}).size()) - 1, 1, 1) {
        SetValue(defaultValue = GetValue()); // `SetValue` also makes `HasBeenSet` return true
    }

    Enumeration GetEnumValue() const { return static_cast<Enumeration>(GetValue()); }

    /// Reads the attributes "id", "default" and "value".
    void Configure(const VoXMLItem& item) override {
        ConfigureNameAndValue(item);
        Clamp();
    }
    void Load(const VoXMLItem& item) override {
        VoStorable::Load(item);
        Clamp();
    }

protected:
    VoString FormatForStorage(int value) const override { return VoGetName(static_cast<Enumeration>(value)); }
    int ParseFromStorage(const VoString& text) const override {
        return static_cast<int>(VoParseEnum<Enumeration>(text));
    }
    VoString Format(int value) const override { return FormatForStorage(value); }
    std::optional<int> Parse(const VoString& text) const override {
        const int value = ParseFromStorage(text);
        return VoNamesMatch(text, FormatForStorage(value)) ? std::optional(value) : std::nullopt;
    }
};
