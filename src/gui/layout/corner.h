#pragma once

#include "gui/layout/stack.h"

#include <array>

/// A control in each corner and a stack along each edge between them. The middle goes to the next layout.
class VoLayoutCorner final : public VoLayout {
public:
    enum Corner { kTopLeft, kTopRight, kBottomLeft, kBottomRight };

    /// A control that was in the corner leaves the layout.
    void SetCorner(Corner corner, VoControl& control);
    VoLayout& GetBand(VoSide side) { return bands_[static_cast<std::size_t>(side)]; }

    /// Controls are placed by the attribute "target" of their element only.
    void Place(VoControl&) override {}
    void RemoveControl(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

private:
    struct Borders {
        VoPoint first;  ///< thickness at the left and at the top
        VoPoint last;   ///< at the right and at the bottom
        VoPoint length; ///< that the stacks along the edges need
    };
    Borders ComputeBorderExtents(VoControl& owner);

    /// By `VoSide`.
    std::array<VoLayoutClient, 4> bands_{
        VoLayoutClient(VoAxis::kVertical), VoLayoutClient(VoAxis::kHorizontal),
        VoLayoutClient(VoAxis::kVertical), VoLayoutClient(VoAxis::kHorizontal)};
    std::array<VoControl*, 4> corners_{};
};
