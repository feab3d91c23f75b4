#pragma once

#include "data/xml/item.h"
#include "gui/layout/axis.h"

class VoControl;

/// Selects whether layouts use the minimal or the current sizes of controls.
enum class VoSizeKind { kMinimal, kCurrent };

/// Returns the outer width or height of a control, including its margins.
int VoMeasureExtent(const VoControl& control, VoAxis axis, VoSizeKind kind);
/// Returns the control's share of the free space relative to other controls, or 0 if it doesn't stretch.
int VoGetStretchFactor(const VoControl& control, VoAxis axis);

/// The size that the layouts of a control need together. Usually each layout needs a strip along an edge, and
/// leaves the inner area to the next layout.
struct VoLayoutRequirement {
    VoPoint stripSize; ///< total size of the strips along the edges, including the spacing after each strip
    VoPoint innerSize; ///< size that is required between the strips
    // The spacing between the strips and the inner area. It is subtracted again if the inner area is empty.
    VoPoint trailingSpacingTopLeft;     ///< left and top
    VoPoint trailingSpacingBottomRight; ///< right and bottom

    /// Adds a strip along an edge. The strip uses a part of the inner size that earlier layouts require.
    /// Returns by how many pixels the strip is thicker than this inner size, or 0.
    int AddStrip(VoAxis axis, int thickness);
    void RequireInnerExtent(VoAxis axis, int extent);
    void ClearTrailingSpacing() { trailingSpacingTopLeft = trailingSpacingBottomRight = {}; }
};

/// A layout places some children of a control in a rectangle. The next layout of the control gets the
/// remaining area.
class VoLayout : public VoObject {
public:
    ~VoLayout() override;

    const VoVector<VoControl*>& GetControls() const { return controls_; }

    /// Places a control in the next free position. Removes it from its previous layout.
    virtual void Place(VoControl& control);
    /// Throws "Index out of range." if the layout doesn't contain the control.
    virtual void RemoveControl(VoControl& control);

    /// Places the controls in `area` and returns the remaining area.
    virtual VoRect Arrange(VoControl& owner, VoRect area) = 0;
    virtual void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) = 0;
    /// Returns the axes on which the controls can take any size, as `VoStretchAxes` bits.
    virtual std::uint8_t GetPlasticity() const { return 0; }

    virtual void LoadXmlAttributes(const VoXMLItem& element);
    /// Reads the layout attributes of a control. Called immediately after `Place` with the element that
    /// describes the control.
    virtual void LoadControlXmlAttributes(VoControl&, const VoXMLItem&) {}

protected:
    void AddControl(VoControl& control);
    /// Returns the spacing between controls, or 0 if the layout is empty.
    int GetSpacing() const;
    /// Returns the spacing between controls, even if the layout is still empty. `owner` provides the style.
    int GetSpacing(const VoControl& owner) const;

private:
    VoVector<VoControl*> controls_;
    int spacing_ = 0;
    VoPoint defaultMargin_{-1, -1}; ///< negative: controls keep their own margins
};
