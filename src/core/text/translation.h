#pragma once

#include "core/text/string.h"

#include <map>
#include <memory>
#include <utility>

/// Returns the translation of a text, or the text itself if it has none. Call this function for all texts
/// that the user sees. If a text has placeholders, translate it before they are replaced.
VoString VoTranslate(const VoString& text, const VoString& context = {});

/// A table of translations. The translation of a text may depend on its context. Text and context are
/// compared without regard to case and accents.
class VoTranslationTable : public VoObject {
public:
    void Add(const VoString& text, const VoString& context, const VoString& translation);
    VoString Lookup(const VoString& text, const VoString& context) const;

private:
    using Key = std::pair<VoString, VoString>;
    struct KeyLess {
        bool operator()(const Key& a, const Key& b) const noexcept;
    };
    std::map<Key, VoString, KeyLess> entries_;
};

/// Sets the table that `VoTranslate` uses, or removes it if `table` is null. No other thread may call
/// `VoTranslate` at the same time.
void VoInstallTranslationTable(std::unique_ptr<VoTranslationTable> table);
