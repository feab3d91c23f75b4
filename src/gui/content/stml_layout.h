#pragma once

#include "gui/content/stml.h"

/// The layout of a rich text in one control. The constructor looks up all fonts, images and sizes. `items`
/// and `drawer` must outlive the layout.
class VoSTMLLayout {
public:
    /// `color` applies to text without a color of its own.
    VoSTMLLayout(const VoVector<VoSTMLItem>& items, VoDrawer& drawer, VoStdFont font, VoColor color);
    ~VoSTMLLayout();
    VoSTMLLayout(const VoSTMLLayout&) = delete;
    VoSTMLLayout& operator=(const VoSTMLLayout&) = delete;

    /// Returns the smallest width at which no word is cut.
    int GetMinimalWidth() const;
    /// Returns the height if each paragraph takes one line.
    int GetHeight() const;
    /// Returns the smallest width at which the text fits into the height.
    int GetWidthForHeight(int height) const;
    /// Returns the height of the text when it wraps at `width`, and the part of the width that it uses.
    VoPoint GetSizeForWidth(int width) const;
    void Draw(const VoRect& rectangle, bool isInverse = false);

private:
    struct Implementation;

    std::unique_ptr<Implementation> implementation_;
};
