#include "gui/dialogs/dialog_window.h"

#include "core/text/translation.h"
#include "graphics/icons.h"
#include "gui/layout/stack.h"

namespace {

constexpr int kPartOfScreen = 4;

}

VoPoint VoGetDialogSize(const VoControl& window, int part) {
    const VoRect screen = VoGetControlScreenWorkArea(&window);
    return VoMax({screen.GetWidth() / part, screen.GetHeight() / part},
                 {window.ScaleWidth(1920 / part), window.ScaleHeight(1080 / part)});
}

void VoSetUpDialog(VoControl& window) {
    window.SetSize({VoGetDialogSize(window, kPartOfScreen).x, 1});
    window.Options().autoSaveState = false;
    window.Options().autoDetectMinimalSize = false;
    window.AdaptWindowToContent();
}

VoPoint VoDialogText::ComputeMinimalSize() {
    const VoPoint size = VoStatic::ComputeMinimalSize();
    const int most = VoGetDialogSize(GetWindow(), kPartOfScreen).x;
    return size.x <= most ? size : VoPoint{most, ComputePlasticSize(VoAxis::kHorizontal, most)};
}

int VoDialogText::ComputePlasticSize(VoAxis axis, int clientExtent) {
    const int most = VoGetDialogSize(GetWindow(), kPartOfScreen).x;
    return axis == VoAxis::kVertical ? std::min(VoStatic::ComputePlasticSize(axis, clientExtent), most)
                                     : VoStatic::ComputePlasticSize(axis, std::min(clientExtent, most));
}

VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                            VoModalValue answer) {
    VoButton& button = parent.Add<VoButton>(name, content);
    button.SetModalValue(answer);
    return button;
}

VoButton& VoAddDialogButton(VoControl& parent, const VoString& name, VoDialogButtonKind kind) {
    struct Look {
        const char* text;
        VoStdIcon icon;
        VoModalValue answer;
    };
    static constexpr Look kLooks[] = {
        {"Ok", VoStdIcon::kOk, VoModalValue::kOk},
        {"Cancel", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Close", VoStdIcon::kCancel, VoModalValue::kCancel},
        {"Yes", VoStdIcon::kOk, VoModalValue::kYes},
        {"No", VoStdIcon::kCancel, VoModalValue::kNo},
        {"Process", VoStdIcon::kProcess, VoModalValue::kNone},
    };
    const Look& look = VoRowOf(kLooks, kind);
    return VoAddDialogButton(
        parent, name,
        VoContentDataRef({.text = VoTranslate(VoString::FromLiteral(look.text)), .image = look.icon}),
        look.answer);
}

VoDialogButtons::VoDialogButtons(VoControl& window, bool hasCancel)
    : layout(window.AddLayout<VoLayoutSide>(VoSide::kBottom)),
      ok(VoAddDialogButton(window, "okbutton", VoDialogButtonKind::kOk)) {
    layout.Place(ok);
    if (hasCancel) {
        cancel = &VoAddDialogButton(window, "cancelbutton", VoDialogButtonKind::kCancel);
        layout.Place(*cancel);
    }
}
