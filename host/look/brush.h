#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/drawer.h"
#include "graphics/icons.h"

#include <array>
#include <cmath>
#include <map>
#include <utility>

/// What the host's look draws with, at the scale of a screen. Rounded corners and icons are rendered once.
class VoBrush {
public:
    explicit VoBrush(double scale) : scale_(scale) {}

    /// Pixels of a length of the design; 0 stays 0.
    int Scale(double length) const { return static_cast<int>(std::lround(length * scale_)); }
    /// Hairlines only grow with whole scales.
    int GetHairline() const { return std::max(1, static_cast<int>(scale_)); }

    void Fill(VoDrawer& drawer, const VoRect& area, VoColor color) const;
    /// Radii and thicknesses are pixels.
    void FillRound(VoDrawer& drawer, const VoRect& area, int radius, VoColor color);
    void FrameRound(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color);
    /// An icon as large as the area, which is square.
    void DrawIcon(VoDrawer& drawer, const VoRect& area, VoStdIcon icon, VoColor color);
    /// The four corners of a rounded frame, side by side. One as thick as the radius is a disc.
    const VoAlphaMask& GetCorners(int radius, int thickness);

private:
    void DrawCorners(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color);

    double scale_;
    std::map<std::pair<int, int>, VoAlphaMask> corners_;
    std::map<std::pair<VoStdIcon, int>, VoAlphaMask> icons_;
};

/// A rectangle of a size in the middle of another one.
constexpr VoRect VoCentre(const VoRect& r, int width, int height) {
    const int left = r.left + (r.GetWidth() - width) / 2, top = r.top + (r.GetHeight() - height) / 2;
    return {left, top, left + width - 1, top + height - 1};
}
