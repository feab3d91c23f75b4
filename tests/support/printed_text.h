#pragma once

#include "core/text/string.h"

#include <ostream>

/// What tests print of a text that isn't the expected one. Every test has this, whatever it includes.
inline void PrintTo(const VoString& text, std::ostream* out) {
    *out << '"' << text.ToUTF8() << '"';
}
