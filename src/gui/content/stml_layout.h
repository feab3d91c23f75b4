#pragma once

#include "gui/content/stml.h"

/// A rich text as one control shows it: all fonts, pictures and measures are looked up once. It refers to the
/// items and to the drawer.
class VoSTMLLayout {
public:
    /// `color` is that of text without one of its own.
    VoSTMLLayout(const VoVector<VoSTMLItem>& items, VoDrawer& drawer, VoStdFont font, VoColor color);
    ~VoSTMLLayout();
    VoSTMLLayout(const VoSTMLLayout&) = delete;
    VoSTMLLayout& operator=(const VoSTMLLayout&) = delete;

    /// The width without which a word would be cut.
    int GetMinimalWidth() const;
    /// The height when every paragraph takes one line.
    int GetHeight() const;
    /// The narrowest width at which the text isn't higher than that.
    int FitWidth(int height) const;
    /// The height that the text takes in a width, and how much of the width it uses.
    VoPoint FitHeight(int width) const;
    void Draw(const VoRect& rectangle, bool isInverse = false);

private:
    struct Parts;

    std::unique_ptr<Parts> parts_;
};
