#pragma once

#include <string>
#include <string_view>

/// A broken sequence gives U+0001 and swallows the byte that broke it; stray bytes and byte-order marks
/// vanish.
std::u16string VoDecodeUTF8(std::string_view bytes);
/// Half surrogate pairs vanish; a high one takes the unit behind it along.
std::string VoEncodeUTF8(std::u16string_view text);
