#include "gui/dialogs/dialog_window.h"

#include "core/text/translation.h"
#include "gui/layout/stack.h"

void VoSetUpDialog(VoControl& window) {
    window.SetSize({VoGetControlScreenWorkArea(&window).GetWidth() / 4, 1});
    window.Options().autoSaveState = false;
    window.Options().autoDetectMinimalSize = false;
    window.AdaptWindowToContent();
}

int VoDialogText::GetMostWidth() const {
    return VoGetControlScreenWorkArea(&GetWindow()).GetWidth() / 4;
}

VoPoint VoDialogText::ComputeMinimalSize() {
    const VoPoint size = VoStatic::ComputeMinimalSize();
    const int most = GetMostWidth();
    return size.x <= most ? size : VoPoint{most, ComputePlasticSize(VoAxis::kHorizontal, most)};
}

int VoDialogText::ComputePlasticSize(VoAxis axis, int clientExtent) {
    const int most = GetMostWidth();
    return axis == VoAxis::kVertical ? std::min(VoStatic::ComputePlasticSize(axis, clientExtent), most)
                                     : VoStatic::ComputePlasticSize(axis, std::min(clientExtent, most));
}

VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind) {
    struct Look {
        const char* text;
        VoStdIcon icon;
        VoModalValue value;
    };
    static constexpr Look kLooks[] = {
        {"Ok", VoStdIcon::kOk, VoModalValue::kOk},
        {"Cancel", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Close", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Yes", VoStdIcon::kOk, VoModalValue::kYes},
        {"No", VoStdIcon::kCancel, VoModalValue::kNo},
        {"Process", VoStdIcon::kProcess, VoModalValue::kNone},
    };
    const Look& look = kLooks[static_cast<std::size_t>(kind)];
    VoButton& button = parent.Add<VoButton>(
        name, VoContentDataRef({.text = VoTranslate(VoString::FromLiteral(look.text)), .image = look.icon}));
    button.SetModalValue(look.value);
    return button;
}

VoDialogButtons::VoDialogButtons(VoControl& window, bool hasCancel)
    : layout(window.AddLayout(std::make_unique<VoLayoutSide>(VoSide::kBottom))),
      ok(VoAddDialogButton(window, "okbutton", VoDialogButtonKind::kOk)) {
    layout.Place(ok);
    if (hasCancel) {
        cancel = &VoAddDialogButton(window, "cancelbutton", VoDialogButtonKind::kCancel);
        layout.Place(*cancel);
    }
}
