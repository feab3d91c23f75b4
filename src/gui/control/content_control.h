#pragma once

#include "gui/control/control.h"

/// A control that displays text, images or both. Its size follows from this content.
class VoControlContent : public VoControl {
public:
    explicit VoControlContent(VoControl* parent, const VoString& name = {},
                              const VoContentDataRef& content = VoContentDataRef())
        : VoControl(parent, name), content_(content) {
        ApplyStyleSize();
    }

    /// Returns the current content. Derived classes may switch between several contents.
    virtual const VoContentDataRef& GetContent() const { return content_; }
    void SetContent(const VoContentDataRef& content);

    VoString GetDisplayText() const override;
    void PaintContent(VoDrawer& drawer) const override;
    VoPoint ComputeMinimalSize() override;
    int ComputePlasticSize(VoAxis axis, int clientExtent) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;

protected:
    /// Called after `SetContent` has replaced the content.
    virtual void OnContentChanged() {}

    VoContentDataRef content_;
};
