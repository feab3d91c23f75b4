/*
 * Serves translations from the one installed table, if there is one. Without a table or a matching
 * entry, the text itself comes back.
 */
#include "core/text/translation.h"

namespace {

std::unique_ptr<VoTranslationTable> installedTable;

} // namespace

VoString VoTranslate(const VoString& text, const VoString& context) {
    return installedTable ? installedTable->Lookup(text, context) : text;
}

void VoInstallTranslationTable(std::unique_ptr<VoTranslationTable> table) {
    installedTable = std::move(table);
}

bool VoTranslationTable::KeyLess::operator()(const Key& a, const Key& b) const noexcept {
    const int order = VoCompareNames(a.first, b.first);
    // The context decides only between matching texts.
    return order != 0 ? order < 0 : VoCompareNames(a.second, b.second) < 0;
}

void VoTranslationTable::Add(const VoString& text, const VoString& context, const VoString& translation) {
    // A key that differs only in case or accents replaces the translation of the earlier one.
    entries_.insert_or_assign({text, context}, translation);
}

VoString VoTranslationTable::Lookup(const VoString& text, const VoString& context) const {
    const auto entry = entries_.find({text, context});
    return entry == entries_.end() ? text : entry->second;
}
