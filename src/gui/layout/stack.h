#pragma once

#include "gui/layout/layout.h"

#include <optional>

/// Controls one behind the other. Those that stretch share by their ratios what the others leave free; pixels
/// that no share makes full stay empty at the end.
class VoStackLayout : public VoLayout {
public:
    void LoadControlXmlAttributes(VoControl& control, const VoXMLItem& element) override;

protected:
    struct Measure {
        int count = 0;           ///< visible controls
        std::int64_t weight = 0; ///< sum of the ratios
        int fixed = 0;           ///< extents that don't stretch, and a spacing after every control
        int plastic = 0;         ///< extents that follow from the width of the stack
    };
    Measure MeasureStack(VoAxis axis, int across, VoSizeKind kind);
    void PlaceStack(VoAxis axis, const VoRect& area, const Measure& measure);
    /// So that every stretching control's share reaches its own size.
    int GetLength(VoAxis axis, const Measure& measure, VoSizeKind kind) const;
    /// The thickest visible control across the axis; nothing when there is none.
    std::optional<int> GetThickness(VoAxis axis, VoSizeKind kind) const;
};

enum class VoSide { kLeft, kTop, kRight, kBottom };

/// A stack along one edge, as thick as its thickest control.
class VoLayoutSide : public VoStackLayout {
public:
    explicit VoLayoutSide(VoSide side) : side_(side) {}

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    /// Along which its controls are stacked.
    VoAxis GetAxis() const {
        return side_ == VoSide::kLeft || side_ == VoSide::kRight ? VoAxis::kVertical : VoAxis::kHorizontal;
    }
    bool IsFirst() const { return side_ == VoSide::kLeft || side_ == VoSide::kTop; }
    /// A plastic control that is alone is as thick as the length of the strip makes it.
    void FitLonePlasticControl(int length);

    VoSide side_;
};

/// A stack that fills all there is.
class VoLayoutClient : public VoStackLayout {
public:
    explicit VoLayoutClient(VoAxis axis) : axis_(axis) {}

    VoRect Arrange(VoControl& owner, VoRect area) override;
    void ComputeSize(VoControl& owner, VoLayoutNeed& need, VoSizeKind kind) override;
    std::uint8_t GetPlasticity() const override;

private:
    VoAxis axis_;
};
