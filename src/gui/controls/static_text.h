#pragma once

#include "gui/control/content_control.h"

/// A control that displays a text, an image or both, and takes no input.
class VoStatic : public VoControlContent {
public:
    /// If `stretches` is false, the control is never wider than its content.
    explicit VoStatic(VoControl* parent, const VoString& name = {},
                      const VoContentDataRef& content = VoString(), bool stretches = false);
};

/// A text that wraps and uses all available space.
class VoStaticMultiLine final : public VoStatic {
public:
    explicit VoStaticMultiLine(VoControl* parent, const VoString& name = {}, const VoString& text = {},
                               std::uint8_t textFlags = kVoTextMiddle);
};
