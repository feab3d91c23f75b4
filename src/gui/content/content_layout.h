#pragma once

#include "data/content/appearance.h"
#include "data/content/content.h"
#include "data/xml/item.h"
#include "graphics/drawer.h"

// Measuring and drawing contents. `drawer` determines the fonts and spacing, so it must belong to the control
// that displays the content. All sizes include the borders.

/// Returns the size without wrapping: lines only end at line feeds. An empty text is one line high.
VoPoint VoMeasureContent(const VoContentData& content, VoDrawer& drawer);
/// Returns the smallest width at which no word is cut.
int VoMeasureContentMinimalWidth(const VoContentData& content, VoDrawer& drawer);
/// Returns the height without wrapping: lines only end at line feeds.
int VoMeasureContentHeight(const VoContentData& content, VoDrawer& drawer);
/// Returns the smallest width at which the content fits into the height.
int VoMeasureContentWidthForHeight(const VoContentData& content, VoDrawer& drawer, int height);
/// Returns the height of the content when it wraps at `width`, and the part of the width that it uses.
VoPoint VoMeasureContentSizeForWidth(const VoContentData& content, VoDrawer& drawer, int width);

void VoDrawContent(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle);

/// Returns the text that the user sees. For rich text, this is the text without markup.
VoString VoGetDisplayText(const VoContentData& content);

/// Returns a rectangle of the given size, aligned in `rectangle`. There are two exceptions: with left
/// alignment, the result has the whole width of `rectangle`, and with top alignment, it has the whole height.
VoRect VoAlignRectangle(VoAlignment alignment, const VoRect& rectangle, VoPoint size);

/// Reads the attributes of an XML element that concern the content. Missing attributes change nothing. Other
/// references to the same content keep the old content.
void VoLoadContent(VoContentDataRef& content, const VoXMLItem& element);
