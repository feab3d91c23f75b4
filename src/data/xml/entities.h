#pragma once

#include "core/text/string.h"

/// A character that must be escaped in markup, and its name between "&" and ";".
struct VoEntity {
    char16_t character;
    std::u16string_view name;
};

/// All characters that the library escapes. The last three are whitespace. They are escaped because readers
/// replace each run of whitespace by one space.
inline constexpr VoEntity kVoEntities[] = {{u'&', u"amp"},  {u'<', u"lt"},   {u'>', u"gt"},  {u'\'', u"apos"},
                                           {u'"', u"quot"}, {u'\n', u"#10"}, {u'\t', u"#9"}, {u' ', u"#32"}};

/// Replaces references such as "&lt;" and "&#246;" by their characters. Unknown references stay unchanged.
void VoDecodeEntities(std::u16string& text);

/// Escapes a text, such as a name from a user or a file, so that markup displays it unchanged.
VoString VoEscapeMarkup(VoString text);
