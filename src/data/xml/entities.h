#pragma once

#include "core/text/string.h"

/// A character that markup can't hold as it is, and what stands for it between "&" and ";".
struct VoEntity {
    char16_t character;
    std::u16string_view name;
};

/// The last ones keep white space that readers would fold into one blank.
inline constexpr VoEntity kVoEntities[] = {{u'&', u"amp"},  {u'<', u"lt"},   {u'>', u"gt"},  {u'\'', u"apos"},
                                           {u'"', u"quot"}, {u'\n', u"#10"}, {u'\t', u"#9"}, {u' ', u"#32"}};

/// Characters by their numbers, too, as other tools write them. Any other reference stays as it is.
void VoDecodeEntities(std::u16string& text);

/// A text as part of a markup, which shows it as it is: names that people or files gave.
VoString VoQuoteInMarkup(VoString text);
