#pragma once

#include "data/values/value_source.h"
#include "gui/control/control.h"

/// An editor for the direction of a vector of length 1. The y axis points down.
class VoVector2DEditor final : public VoControl {
public:
    explicit VoVector2DEditor(VoControl* parent, const VoString& name = {},
                              const VoValueSource<VoPointPrecise>& vector = VoPointPrecise{1, 0});

    const VoPointPrecise& GetVector() const { return *vector_; }
    /// Normalizes the vector. A zero vector stays zero.
    void SetVector(VoPointPrecise vector);
    /// Displays and edits `variable`, which must outlive the control.
    void BindVector(VoPointPrecise& variable);

    VoString GetDisplayText() const override;
    VoPoint ComputeMinimalSize() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    VoPoint GetCenter() const;
    /// Sets the direction from the center of the control to `point`.
    void SetFromPoint(VoPoint point);

    VoValueSource<VoPointPrecise> vector_;
};
