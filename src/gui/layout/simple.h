#pragma once

#include "gui/layout/layout.h"

/// One control at the top left, in its own size. What is right of it and below goes to the next layout.
class VoLayoutOverlay final : public VoLayout {
public:
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;
};

/// An empty margin. It takes no controls.
class VoLayoutOccupyBorder final : public VoLayout {
public:
    void Place(VoControl& control) override;
    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    /// The margin at the bottom is that at the top.
    void LoadXmlAttributes(const VoXMLItem& element) override;

private:
    VoPoint first_; ///< at the left and at the top
    VoPoint last_;  ///< at the right and at the bottom
};
