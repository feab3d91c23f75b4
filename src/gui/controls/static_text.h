#pragma once

#include "gui/control/content_control.h"

/// Shows a text, a picture or both, and takes no input.
class VoStatic : public VoControlContent {
public:
    /// Unless it stretches, it keeps the width of its content however much room there is.
    explicit VoStatic(VoControl* parent, const VoString& name = {},
                      const VoContentDataRef& content = VoString(), bool stretches = false);
};

/// Shows a text that wraps, in all the room there is.
class VoStaticMultiLine final : public VoStatic {
public:
    explicit VoStaticMultiLine(VoControl* parent, const VoString& name = {}, const VoString& text = {},
                               std::uint8_t textFlags = kVoTextMiddle);
};
