#pragma once

#include "gui/layout/stack.h"

#include <array>

/// A layout with a control in each corner and a stack of controls along each edge. The next layout gets the
/// center.
class VoLayoutCorner final : public VoLayout {
public:
    enum Corner { kTopLeft, kTopRight, kBottomLeft, kBottomRight };

    /// Places a control in a corner. The previous control in this corner leaves the layout.
    void SetCornerControl(Corner corner, VoControl& control);
    VoLayout& GetEdgeLayout(VoSide side) { return edgeLayouts_[static_cast<std::size_t>(side)]; }

    /// Does nothing: `LoadControlXmlAttributes` places the control according to its attribute "target".
    void Place(VoControl&) override {}
    void RemoveControl(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

private:
    struct BorderExtents {
        VoPoint topLeft;     ///< width of the left edge and height of the top edge
        VoPoint bottomRight; ///< width of the right edge and height of the bottom edge
        /// The minimal width of the top and bottom stacks, and the minimal height of the left and right
        /// stacks.
        VoPoint edgeLength;
    };
    BorderExtents ComputeBorderExtents(VoControl& owner);

    /// The stacks along the edges, indexed by `VoSide`.
    std::array<VoLayoutClient, 4> edgeLayouts_{
        VoLayoutClient(VoAxis::kVertical), VoLayoutClient(VoAxis::kHorizontal),
        VoLayoutClient(VoAxis::kVertical), VoLayoutClient(VoAxis::kHorizontal)};
    std::array<VoControl*, 4> corners_{};
};
