#pragma once

#include "data/xml/item.h"
#include "gui/layout/axis.h"

class VoControl;

/// Which sizes a layout works with: those that controls can't do without, or those that they have.
enum class VoSizeKind { kMinimal, kCurrent };

/// The outer extent of a control with its margins.
int VoMeasureExtent(const VoControl& control, VoAxis axis, VoSizeKind kind);
/// The share of what is free that a control wants; 0 when it doesn't stretch.
int VoGetRatio(const VoControl& control, VoAxis axis);

/// What the layouts of a control need, summed up from the outermost one inwards.
struct VoLayoutNeed {
    VoPoint taken;    ///< strips along the edges, each with the spacing that follows it
    VoPoint required; ///< by what lies inside them
    // Spacing after the last strip of a side that is only needed when something follows it.
    VoPoint trailingFirst; ///< at the left and at the top
    VoPoint trailingLast;  ///< at the right and at the bottom

    /// A strip of this thickness takes its part of what is required inside. Answers by how much it exceeds
    /// that.
    int TakeStrip(VoAxis axis, int thickness);
    void Require(VoAxis axis, int extent);
    void ClearTrailing() { trailingFirst = trailingLast = {}; }
};

/// Places some children of a control within a rectangle, and leaves the rest of it to the next layout.
class VoLayout : public VoObject {
public:
    ~VoLayout() override;

    const VoVector<VoControl*>& GetControls() const { return controls_; }

    /// Puts a control where the next one belongs. It leaves the layout that it was in.
    virtual void Place(VoControl& control);
    /// Raises "Index out of range." when the layout doesn't hold the control.
    virtual void RemoveControl(VoControl& control);

    /// Answers what is left of the area.
    virtual VoRect Arrange(VoControl& owner, VoRect area) = 0;
    virtual void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) = 0;
    virtual std::uint8_t GetPlasticity() const { return 0; }

    virtual void LoadXmlAttributes(const VoXMLItem& element);
    /// What the element of a control that was just placed says about its place.
    virtual void LoadControlXmlAttributes(VoControl&, const VoXMLItem&) {}

protected:
    void AddControl(VoControl& control);
    /// 0 for a layout without controls.
    int GetSpacing() const;
    /// The same, whether or not there are any.
    int GetSpacing(const VoControl& owner) const;

private:
    VoVector<VoControl*> controls_;
    int spacing_ = 0;
    VoPoint defaultBorder_{-1, -1}; ///< negative: controls keep their own
};
