#pragma once

#include "gui/control/control.h"

class VoContentDataRef;
class VoStatic;

/// A control that only holds others, with a background or without.
class VoPanel : public VoControl {
public:
    explicit VoPanel(VoControl* parent, const VoString& name = {}, bool hasBorder = true)
        : VoControl(parent, name) {
        Options().isTabStop = false;
        Options().isPassive = true;
        SetControlType(hasBorder ? VoControlType::kPanel : VoControlType::kEmpty);
        ApplyStyleSize();
    }

    /// Places a child of this panel in its last layout, with a label before it that is shown, hidden,
    /// enabled and disabled with it. Without a layout both become a row of a grid.
    VoStatic& AddLabeledControl(const VoContentDataRef& label, VoControl& control);
};

/// A panel without a background, whose help is that of the whole it lies in.
class VoContainer : public VoPanel {
public:
    explicit VoContainer(VoControl* parent, const VoString& name = {}) : VoPanel(parent, name, false) {
        Options().countsAsHelp = true;
    }
};

/// A window of the host's. Dialogs stand on the stack of whoever shows them.
class VoWindow : public VoControl {
public:
    /// The size is in pixels of a description.
    explicit VoWindow(VoControl* owner, const VoString& name = {}, const VoString& caption = {},
                      VoPoint size = {1, 1})
        : VoControl(nullptr, name) {
        InitializeWindow(owner, caption, {}, size);
    }
};
