#pragma once

#include "data/content/appearance.h"
#include "data/content/content.h"
#include "data/xml/item.h"
#include "graphics/drawer.h"

// How large contents are and how they are drawn. The drawer is that of the control that shows them, whose
// fonts and spaces count. Borders are part of all sizes.

/// The size in which lines end only at line feeds. An empty text is a line high.
VoPoint VoMeasureContent(const VoContentData& content, VoDrawer& drawer);
/// The width without which a word would be cut.
int VoMeasureContentMinimalWidth(const VoContentData& content, VoDrawer& drawer);
/// The height in which lines end only at line feeds.
int VoMeasureContentHeight(const VoContentData& content, VoDrawer& drawer);
/// The narrowest width at which the content isn't higher than that.
int VoFitContentWidth(const VoContentData& content, VoDrawer& drawer, int height);
/// The height that the content takes in a width, and how much of the width it uses.
VoPoint VoFitContentHeight(const VoContentData& content, VoDrawer& drawer, int width);

void VoDrawContent(const VoContentData& content, VoDrawer& drawer, const VoRect& rectangle);

/// What there is to read, in a rich text too.
VoString VoGetShownText(const VoContentData& content);

/// Places a size in a rectangle. Left and top keep the rectangle's whole extent.
VoRect VoAlignRectangle(VoAlignment alignment, const VoRect& rectangle, VoPoint size);

/// Takes over what an element of a description says about the content. What it doesn't name stays. Other
/// references keep what they show.
void VoLoadContent(VoContentDataRef& content, const VoXMLItem& element);
