#pragma once

#include <functional>
#include <string>

struct FT_FaceRec_;

// Access to all fonts that are installed on the system. The first call takes longer, because it lists the
// fonts. Any thread may call these functions.

/// Returns the path of the installed font file with this name, or an empty string if it isn't installed.
std::string VoFindInstalledFont(const std::string& fileName);
/// Draws a character with an installed font. Prefers fonts for the user's language. Calls `drawGlyph` with
/// one font after the other until it returns true. The font has the requested size, and `glyph` is the index
/// of the character in this font. Returns false if no font can draw the character.
bool VoDrawWithInstalledFonts(char32_t character, int pixelSize,
                              const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& drawGlyph);
