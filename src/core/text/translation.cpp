#include "core/text/translation.h"

VoString VoTranslate(const VoString& text, const VoString&) {
    return text;
}
