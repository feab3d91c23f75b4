#pragma once

#include "gui/controls/button.h"

/// A button that shows a colour. A click opens an editor for it in a window.
class VoColorSelectButton final : public VoButton {
public:
    /// The colour may be a variable of somebody else.
    explicit VoColorSelectButton(VoControl* parent, const VoString& name = {},
                                 const VoValueSource<VoColor>& color = VoColor(0xff000000));

    VoColor GetColor() const { return *color_; }
    void SetColor(VoColor color);
    /// Shows and changes a variable from now on; null takes the colour back, with its value.
    void BindColor(VoColor* variable);

    /// The colour changes while it is edited, and goes back unless the person accepts it.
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
