#include "graphics/text_layout.h"

// TODO: the layout is being written; until it lands, texts aren't drawn.
void VoDrawTextLines(VoDrawer&, const VoFont&, const VoRect&, const VoString&, unsigned, VoColor,
                     VoBlendMode) {}
