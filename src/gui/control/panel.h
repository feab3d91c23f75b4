#pragma once

#include "gui/control/control.h"

class VoContentDataRef;
class VoStatic;

/// A control that groups other controls, with or without a background.
class VoPanel : public VoControl {
public:
    explicit VoPanel(VoControl* parent, const VoString& name = {}, bool hasBorder = true)
        : VoControl(parent, name) {
        GetOptions().isTabStop = false;
        GetOptions().isPassive = true;
        SetControlType(hasBorder ? VoControlType::kPanel : VoControlType::kEmpty);
        ApplyStyleSize();
    }

    /// Adds a label for a child. Places the label and then the child in the last layout of the panel, or in a
    /// new grid with two columns if the panel has no layout. The label is shown, hidden, enabled and disabled
    /// together with the child.
    VoStatic& AddLabeledControl(const VoContentDataRef& label, VoControl& control);
};

/// A panel without a background. The help of its parent includes the help of the panel's children.
class VoContainer : public VoPanel {
public:
    explicit VoContainer(VoControl* parent, const VoString& name = {}) : VoPanel(parent, name, false) {
        GetOptions().mergesHelpIntoParent = true;
    }
};

/// A control that is displayed in its own system window. Dialogs are usually local variables of the function
/// that shows them.
class VoWindow : public VoControl {
public:
    /// `size` is in pixels, and is scaled up on high-resolution screens.
    explicit VoWindow(VoControl* owner, const VoString& name = {}, const VoString& caption = {},
                      VoPoint size = {1, 1})
        : VoControl(nullptr, name) {
        InitializeWindow(owner, caption, {}, size);
    }
};
