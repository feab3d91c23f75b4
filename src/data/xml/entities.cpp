#include "data/xml/entities.h"

#include <algorithm>

namespace {

const VoEntity* FindEntity(std::u16string_view reference) {
    for (const VoEntity& entity : kVoEntities) {
        const std::size_t length = entity.name.size();
        if (reference.size() > length && reference[length] == u';' &&
            std::equal(entity.name.begin(), entity.name.end(), reference.begin(),
                       [](char16_t name, char16_t c) { return name == VoToLower(c); }))
            return &entity;
    }
    return nullptr;
}

} // namespace

void VoDecodeEntities(std::u16string& text) {
    std::size_t to = text.find(u'&');
    if (to == std::u16string::npos)
        return;
    for (std::size_t from = to; from < text.size(); ++to) {
        const VoEntity* entity =
            text[from] == u'&' ? FindEntity(std::u16string_view(text).substr(from + 1)) : nullptr;
        text[to] = entity ? entity->character : text[from];
        from += entity ? entity->name.size() + 2 : 1;
    }
    text.resize(to);
}

VoString VoQuoteInMarkup(VoString text) {
    text.ReplaceChar(u'&', "&amp;");
    text.ReplaceChar(u'<', "&lt;");
    text.ReplaceChar(u'>', "&gt;");
    text.ReplaceChar(u'"', "&quot;");
    return text;
}
