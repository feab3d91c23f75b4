#pragma once

#include "gui/control/control.h"

/// A control that shows a content and has its size.
class VoControlContent : public VoControl {
public:
    explicit VoControlContent(VoControl* parent, const VoString& name = {},
                              const VoContentDataRef& content = VoContentDataRef())
        : VoControl(parent, name), content_(content) {
        ApplyStyleSize();
    }

    /// What is shown now.
    virtual const VoContentDataRef& GetContent() const { return content_; }
    void SetContent(const VoContentDataRef& content);

    VoString GetShownText() const override;
    void PaintContent(VoDrawer& drawer) const override;
    VoPoint ComputeMinimalSize() override;
    int ComputePlasticSize(VoAxis axis, int clientExtent) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

protected:
    /// `SetContent` has brought another content.
    virtual void OnContentChanged() {}

    VoContentDataRef content_;
};
