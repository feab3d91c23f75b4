#pragma once

#include "gui/layout/layout.h"

/// A layout that places its first visible control in the top left corner. If the control stretches
/// horizontally, it fills the width of the area. Otherwise the next layout gets the remaining width. The same
/// applies to the height.
class VoLayoutOverlay final : public VoLayout {
public:
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
};

/// A layout that only reserves an empty margin. It can't contain controls.
class VoLayoutOccupyBorder final : public VoLayout {
public:
    void Place(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    /// Reads the margins. There is no attribute for the bottom margin: it equals the top margin.
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    VoPoint topLeftMargin_;
    VoPoint bottomRightMargin_;
};
