#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/drawer.h"
#include "graphics/icons.h"

#include <array>
#include <cmath>
#include <map>
#include <utility>

/// The basic drawing functions of the host's style, at the scale of the screen. Rounded corners and icons are
/// rendered once and then cached.
class VoStylePainter {
public:
    explicit VoStylePainter(double scale) : scale_(scale) {}

    /// Converts a length at scale 1 to pixels.
    int Scale(double length) const { return static_cast<int>(std::lround(length * scale_)); }
    /// Returns the thickness of thin lines in pixels. It is the scale rounded down, and at least 1.
    int GetHairlineWidth() const { return std::max(1, static_cast<int>(scale_)); }

    void FillRect(VoDrawer& drawer, const VoRect& area, VoColor color) const;
    /// Fills a rectangle with rounded corners. The radius is in pixels.
    void FillRoundedRect(VoDrawer& drawer, const VoRect& area, int radius, VoColor color);
    void DrawRoundedRect(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color);
    /// Draws an icon that fills the area, which must be square.
    void DrawIcon(VoDrawer& drawer, const VoRect& area, VoStdIcon icon, VoColor color);
    /// Returns the four corners of a rounded frame in one mask, without the straight edges between them. If
    /// `thickness` equals `radius`, the mask is a disc.
    const VoAlphaMask& GetCornerMask(int radius, int thickness);

private:
    void DrawCorners(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color);

    double scale_;
    std::map<std::pair<int, int>, VoAlphaMask> cornerMasks_;
    std::map<std::pair<VoStdIcon, int>, VoAlphaMask> iconMasks_;
};

/// Returns a rectangle of this size in the center of another one.
constexpr VoRect VoCenterRect(const VoRect& outer, int width, int height) {
    const int left = outer.left + (outer.GetWidth() - width) / 2,
              top = outer.top + (outer.GetHeight() - height) / 2;
    return {left, top, left + width - 1, top + height - 1};
}
