#pragma once

#include "gui/controls/button.h"

/// A button that displays a color. A click opens a window in which the user edits the color.
class VoColorSelectButton final : public VoButton {
public:
    /// The button writes its changes to `color`, which may refer to a variable of the caller.
    explicit VoColorSelectButton(VoControl* parent, const VoString& name = {},
                                 const VoValueSource<VoColor>& color = VoColor(0xff000000));

    VoColor GetColor() const { return *color_; }
    void SetColor(VoColor color);
    /// Displays and edits `variable` from now on. If `variable` is null, the button keeps the current color
    /// in a variable of its own.
    void BindColor(VoColor* variable);

    /// Opens the color editor. Every change in the editor is applied at once. If the user cancels, the old
    /// color is restored.
    void Click(VoPoint point) override;

    VoPoint ComputeMinimalSize() override { return {ScaleWidth(32), ScaleHeight(16)}; }
    void PaintContent(VoDrawer& drawer) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    void LoadColor(const VoXMLItem& state);

    VoValueSource<VoColor> color_;
};
