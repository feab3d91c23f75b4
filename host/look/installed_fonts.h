#pragma once

#include <functional>
#include <string>

struct FT_FaceRec_;

// The fonts that the system has, beside those of the host. They are looked for at the first time, which takes a moment.
// Any thread may ask.

/// Where a font file of that name lies; empty when there is none.
std::string VoFindInstalledFont(const std::string& name);
/// Draws a character that the host's own fonts lack with others, those first that the user's language prefers: `draw` gets a
/// font in that size and the character's number in it, until it answers true. False when no font will do.
bool VoDrawByInstalledFonts(char32_t character, int pixelSize,
                            const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& draw);
