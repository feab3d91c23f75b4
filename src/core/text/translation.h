#pragma once

#include "core/text/string.h"

#include <map>
#include <memory>
#include <utility>

/// What the user reads in place of `text`; every visible text and message template passes through here before
/// its placeholders are filled. Without a translation the text comes back as it is.
VoString VoTranslate(const VoString& text, const VoString& context = {});

/// Translations by text and context, which match as names do.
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

/// Puts the table in place that `VoTranslate` reads, or none. No other thread may translate meanwhile.
void VoInstallTranslationTable(std::unique_ptr<VoTranslationTable> table);
