#pragma once

#include "data/values/value_source.h"
#include "gui/control/control.h"

/// Points a vector of length 1 in any direction. y grows downwards.
class VoVector2DEditor final : public VoControl {
public:
    explicit VoVector2DEditor(VoControl* parent, const VoString& name = {},
                              const VoValueSource<VoPointPrecise>& vector = VoPointPrecise{1, 0});

    const VoPointPrecise& GetVector() const { return *vector_; }
    /// Keeps the direction only. Without one the vector is 0, 0.
    void SetVector(VoPointPrecise vector);
    /// Edits a variable of somebody else, which must outlive the control.
    void BindVector(VoPointPrecise& variable);

    VoString GetShownText() const override;
    VoPoint ComputeMinimalSize() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    VoPoint GetCentre() const;
    /// The vector goes from the centre to a point of the control.
    void SetFromPoint(VoPoint point);

    VoValueSource<VoPointPrecise> vector_;
};
