/*
 * Measures and wraps text by asking a text source for each character, so `VoPlainTextSource`
 * decides which glyph and width a character has. The three methods treat control characters and
 * line feeds differently, so their results for the same text can differ.
 */
#include "graphics/font.h"

#include "graphics/text_layout.h"

int VoFont::GetTextWidth(const VoString& text) const {
    const VoPlainTextSource characters(text, *this);
    int width = 0;
    for (int i = 0; i < text.GetLength(); ++i) {
        const VoTextCharacter character = characters.GetCharacter(i);
        // Characters without a width of their own still count with their glyph's advance and
        // spacing.
        width += character.HasWidth() ? character.width : character.glyph->advance + characterSpacing_;
    }
    return width;
}

VoTextFit VoFont::FitText(const VoString& text, int maxWidth) const {
    const VoPlainTextSource characters(text, *this);
    VoTextFit fit;
    for (; fit.count < text.GetLength() && text[fit.count] != u'\n'; ++fit.count) {
        const int width = characters.GetCharacter(fit.count).width;
        // Subtracting avoids a sum that could overflow. A negative `maxWidth` stops at the first
        // character.
        if (width > maxWidth - fit.width)
            break;
        fit.width += width;
    }
    return fit;
}

VoTextFit VoFont::FindLineBreak(const VoString& text, int maxWidth, int start) const {
    const VoTextLine line = VoBreakLine(VoPlainTextSource(text, *this), start, maxWidth);
    // The length is relative to the first character of the line, not an index into the text.
    return {line.nextStart - line.first, line.width};
}
