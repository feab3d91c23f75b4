/*
 * Gives dialogs a common width, text that wraps at this width, and standard buttons.
 * `VoGetDialogSize` supplies the width to both the window and its text, so the two agree. The
 * buttons carry a modal value, and `VoDialogButtons` places the usual pair in a row.
 */
#include "gui/dialogs/dialog_window.h"

#include "core/text/translation.h"
#include "graphics/icons.h"
#include "gui/layout/stack.h"

namespace {

constexpr int kScreenDivisor = 4;

}

// On an unscaled work area of 1600 x 900 and with a divisor of 4, the result is 480 x 270 instead
// of 400 x 225, because the lower limit is 1920 x 1080 divided by 4.
VoPoint VoGetDialogSize(const VoControl& window, int screenDivisor) {
    const VoRect screen = VoGetControlScreenWorkArea(&window);
    return VoMax({screen.GetWidth() / screenDivisor, screen.GetHeight() / screenDivisor},
                 {window.ScaleWidth(1920 / screenDivisor), window.ScaleHeight(1080 / screenDivisor)});
}

void VoSetUpDialogWindow(VoControl& window) {
    // The height of 1 is just a starting value. The window gets its real height when it adapts at
    // the next layout.
    window.SetSize({VoGetDialogSize(window, kScreenDivisor).x, 1});
    window.GetOptions().autoSaveState = false;
    window.GetOptions().autoDetectMinimalSize = false;
    window.AdaptWindowOnNextLayout();
}

// Text that fits into the maximal width keeps its natural size. Wider text gets exactly this width
// and the height that it needs when wrapped there.
VoPoint VoDialogText::ComputeMinimalSize() {
    const VoPoint size = VoStatic::ComputeMinimalSize();
    const int maxWidth = VoGetDialogSize(GetWindow(), kScreenDivisor).x;
    return size.x <= maxWidth ? size : VoPoint{maxWidth, ComputePlasticSize(VoAxis::kHorizontal, maxWidth)};
}

// For the horizontal axis, `clientExtent` is a width and the result a height, so the input is
// limited. For the vertical axis it is the reverse, so the result is limited.
int VoDialogText::ComputePlasticSize(VoAxis axis, int clientExtent) {
    const int maxWidth = VoGetDialogSize(GetWindow(), kScreenDivisor).x;
    return axis == VoAxis::kVertical ? std::min(VoStatic::ComputePlasticSize(axis, clientExtent), maxWidth)
                                     : VoStatic::ComputePlasticSize(axis, std::min(clientExtent, maxWidth));
}

VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                            VoModalValue modalValue) {
    VoButton& button = parent.Add<VoButton>(name, content);
    button.SetModalValue(modalValue);
    return button;
}

VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind) {
    struct ButtonSpecification {
        const char* text;
        VoStdIcon icon;
        VoModalValue modalValue;
    };
    // The rows must be in the order of `VoDialogButtonKind`, which selects them. "Cancel" and
    // "Close" give the same modal value, so a caller can't tell them apart by the result.
    static constexpr ButtonSpecification kButtons[] = {
        {"Ok", VoStdIcon::kOk, VoModalValue::kOk},
        {"Cancel", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Close", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Yes", VoStdIcon::kOk, VoModalValue::kYes},
        {"No", VoStdIcon::kCancel, VoModalValue::kNo},
        {"Process", VoStdIcon::kProcess, VoModalValue::kNone},
    };
    const ButtonSpecification& specification = VoGetTableRow(kButtons, kind);
    return VoAddDialogButton(parent, name,
                             VoContentDataRef({.text = VoTranslate(VoString::FromLiteral(specification.text)),
                                               .image = specification.icon}),
                             specification.modalValue);
}

// The struct holds just references and a pointer to what it adds to the window, so it may be a
// temporary object. `cancel` stays null if there is no such button.
VoDialogButtons::VoDialogButtons(VoControl& window, bool hasCancel)
    : layout(window.AddLayout<VoLayoutSide>(VoSide::kBottom)),
      ok(VoAddDialogButton(window, "okbutton", VoDialogButtonKind::kOk)) {
    layout.Place(ok);
    if (hasCancel) {
        cancel = &VoAddDialogButton(window, "cancelbutton", VoDialogButtonKind::kCancel);
        layout.Place(*cancel);
    }
}
