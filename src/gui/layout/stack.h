#pragma once

#include "gui/layout/layout.h"

#include <optional>

/// A layout that places controls in a row or column. Stretching controls share the free space in proportion
/// to their stretch factors. Pixels that remain after rounding stay empty at the end.
class VoStackLayout : public VoLayout {
public:
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

protected:
    struct StackMeasure {
        int visibleCount = 0;
        std::int64_t stretchSum = 0;
        int fixedExtent = 0;   ///< length of the controls that neither stretch nor wrap, and of all spacing
        int wrappedExtent = 0; ///< length of the controls that wrap their content
    };
    StackMeasure MeasureStack(VoAxis axis, int thickness, VoSizeKind kind);
    void PlaceStack(VoAxis axis, const VoRect& area, const StackMeasure& measure);
    /// Returns the smallest length at which each control gets at least the size that `kind` selects.
    int GetLength(VoAxis axis, const StackMeasure& measure, VoSizeKind kind) const;
    /// Returns the thickness of the thickest visible control, or no value if all controls are hidden.
    std::optional<int> GetThickness(VoAxis axis, VoSizeKind kind) const;
};

enum class VoSide { kLeft, kTop, kRight, kBottom };

/// A stack along one edge that is as thick as its thickest control.
class VoLayoutSide : public VoStackLayout {
public:
    explicit VoLayoutSide(VoSide side) : side_(side) {}

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    /// Returns the axis along which the controls are stacked.
    VoAxis GetAxis() const {
        return side_ == VoSide::kLeft || side_ == VoSide::kRight ? VoAxis::kVertical : VoAxis::kHorizontal;
    }
    bool IsLeftOrTop() const { return side_ == VoSide::kLeft || side_ == VoSide::kTop; }
    /// Sets the minimal thickness of a control that wraps its content, so that the content fits if the stack
    /// has the given length. Only has an effect if this control is the only one in the stack.
    void FitSingleWrappingControl(int length);

    VoSide side_;
};

/// A stack that uses all the space that is left, so that the next layout gets none.
class VoLayoutClient : public VoStackLayout {
public:
    explicit VoLayoutClient(VoAxis axis) : axis_(axis) {}

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutRequirement& requirement, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    VoAxis axis_;
};
