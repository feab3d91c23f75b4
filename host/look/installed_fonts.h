#pragma once

#include <functional>

struct FT_FaceRec_;

/// Draws a character that the host's own fonts lack with others of the system, those first that the user's language
/// prefers: `draw` gets a font in that size and the character's number in it, until it answers true. False when no
/// font will do. Any thread may ask. The system's fonts are looked for at the first time, which takes a moment.
bool VoDrawByInstalledFonts(char32_t character, int pixelSize,
                            const std::function<bool(FT_FaceRec_* font, unsigned glyph)>& draw);
