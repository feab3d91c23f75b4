#include "host/look/host_style.h"

#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/icons.h"
#include "graphics/style_metric.h"

namespace {

/// A window stays the active one while a menu of its is open.
bool IsActiveWithMenus(const VoControl& window) {
    return window.IsActive() || std::ranges::any_of(window.GetOwnedWindows(), [](const VoControl* owned) {
               return owned->GetControlType() == VoControlType::kMenu && IsActiveWithMenus(*owned);
           });
}

/// Text of captions, which keep to one line.
constexpr unsigned kCaptionText = kVoTextLeft | kVoTextMiddle | kVoTextSingleLine;

} // namespace

/// A control as it is to be drawn now.
struct VoHostStyle::Face : VoControlFace {
    Face(const VoControl& shown, VoDrawer& target)
        : VoControlFace(shown.GetFace()), control(shown), drawer(target), area(shown.GetOwnRect()),
          type(shown.GetControlType()), state(target.GetVisualState()) {}

    bool Is(std::uint8_t bit) const { return (state & bit) != 0; }
    bool IsEnabled() const { return Is(kVoStateEnabled); }
    bool IsFocused() const { return IsEnabled() && Is(kVoStateFocused); }
    bool IsHovered() const { return IsEnabled() && Is(kVoStateHovered); }
    bool IsPressed() const { return IsEnabled() && Is(kVoStatePressed); }

    const VoControl& control;
    VoDrawer& drawer;
    VoRect area;
    VoControlType type;
    std::uint8_t state;
};

void VoHostStyle::DrawControl(const VoControl& control, VoDrawer& drawer) {
    const Face face(control, drawer);
    switch (face.type) {
    case VoControlType::kEmpty:
    case VoControlType::kStatic:
    case VoControlType::kTabSet:
    case VoControlType::kCount:
        break;
    case VoControlType::kNoBackground:
        DrawFocus(face, kRadius);
        break;
    case VoControlType::kWindow:
        DrawWindow(face);
        break;
    case VoControlType::kPanel:
        brush_.FillRound(drawer, face.area, brush_.Scale(kPanelRadius), palette_.panel);
        break;
    case VoControlType::kControl:
        DrawGround(face);
        break;
    case VoControlType::kButton:
    case VoControlType::kCaptionButton:
        DrawButton(face);
        break;
    case VoControlType::kCheckBox:
        DrawCheckBox(face);
        break;
    case VoControlType::kTracker:
    case VoControlType::kRotator:
    case VoControlType::kProgressBar:
        DrawTracker(face);
        break;
    case VoControlType::kSwitcher:
        DrawWell(face, kRadius);
        // Its buttons stand beside what is left to the text.
        brush_.Fill(drawer,
                    VoRectAt({control.GetFreeArea().right, brush_.Scale(5)},
                             {brush_.GetHairline(), face.area.GetHeight() - 2 * brush_.Scale(5)}),
                    palette_.hairline);
        DrawFocus(face, kRadius);
        break;
    case VoControlType::kEdit:
        DrawWell(face, kFieldRadius);
        DrawFocus(face, kFieldRadius);
        break;
    case VoControlType::kListBox:
    case VoControlType::kTreeControl:
        brush_.FillRound(drawer, face.area, brush_.Scale(kFieldRadius), palette_.well);
        DrawFocus(face, kFieldRadius);
        break;
    case VoControlType::kMenu:
        brush_.Fill(drawer, face.area, palette_.panel);
        brush_.FrameRound(drawer, face.area, brush_.Scale(kMenuRadius), brush_.GetHairline(),
                          palette_.outline);
        break;
    case VoControlType::kMenuBar:
        brush_.Fill(drawer, face.area, palette_.well);
        break;
    case VoControlType::kHorizontalScrollBar:
    case VoControlType::kVerticalScrollBar:
        DrawScrollBar(face);
        break;
    }
    if (GetCaptionHeight(control) != 0)
        DrawCaption(face);
}

/// Light all around, and a dark line between it and what it holds.
void VoHostStyle::DrawFocus(const Face& face, int radius) {
    if (!face.IsFocused())
        return;
    const int light = brush_.Scale(2), line = brush_.GetHairline();
    if (face.type != VoControlType::kListBox && face.type != VoControlType::kTreeControl)
        brush_.FrameRound(face.drawer, VoInset(face.area, light), std::max(0, brush_.Scale(radius) - light),
                          line, palette_.well);
    brush_.FrameRound(face.drawer, face.area, brush_.Scale(radius), light, palette_.light);
}

/// Pictures and graphs stand on a ground of their own, beside trackers and zoomers that belong to them. A caption
/// holds all of it together on a panel.
void VoHostStyle::DrawGround(const Face& face) {
    if (GetCaptionHeight(face.control) != 0)
        brush_.FillRound(face.drawer, face.area, brush_.Scale(kPanelRadius), palette_.panel);
    Face ground = face;
    ground.area = face.control.GetControlRect();
    brush_.FillRound(face.drawer, ground.area, brush_.Scale(kRadius), palette_.raised);
    DrawFocus(ground, kRadius);
}

void VoHostStyle::DrawWindow(const Face& face) {
    // An outline, a frame in the colour of the caption, and the window's own ground.
    const int border = GetMetric(VoStyleMetric::kWindowBorderSizeX);
    const VoRect& area = face.area;
    const VoRect ground = VoInset(area, border, border + GetCaptionHeight(face.control), border, border);
    brush_.Fill(face.drawer, {area.left, area.top, area.right, ground.top - 1}, palette_.well);
    brush_.Fill(face.drawer, {area.left, ground.top, ground.left - 1, area.bottom}, palette_.well);
    brush_.Fill(face.drawer, {ground.right + 1, ground.top, area.right, area.bottom}, palette_.well);
    brush_.Fill(face.drawer, {ground.left, ground.bottom + 1, ground.right, area.bottom}, palette_.well);
    brush_.Fill(face.drawer, ground, palette_.window);
    brush_.FrameRound(face.drawer, area, brush_.Scale(kWindowRadius), brush_.GetHairline(), palette_.outline);
}

/// The frame tells what a control is doing; its ground is dark.
void VoHostStyle::DrawWell(const Face& face, int radius) {
    const int pixels = brush_.Scale(radius);
    if (face.IsEnabled())
        brush_.FillRound(face.drawer, face.area, pixels, palette_.well);
    const bool isActive = face.IsHovered() || face.IsPressed();
    brush_.FrameRound(face.drawer, face.area, pixels, brush_.GetHairline(),
                      isActive ? palette_.frame : palette_.hairline);
}

void VoHostStyle::DrawButton(const Face& face) {
    const int radius = brush_.Scale(kRadius);
    if (face.IsEnabled())
        brush_.FillRound(face.drawer, face.area, radius,
                         face.isHeld        ? palette_.well
                         : face.IsHovered() ? palette_.hovered
                                            : palette_.raised);
    if (!face.IsEnabled() || face.IsHovered() || face.isHeld)
        brush_.FrameRound(face.drawer, face.area, radius, brush_.GetHairline(),
                          face.IsEnabled() ? palette_.frame : palette_.hairline);
    DrawFocus(face, kRadius);
    if (face.isSwitched)
        DrawSwitchedLine(face, face.area);
}

void VoHostStyle::DrawSwitchedLine(const Face& face, const VoRect& area) {
    const int thickness = brush_.Scale(2), inset = brush_.Scale(5);
    const int bottom = area.bottom - brush_.Scale(face.IsFocused() ? 3 : 2);
    brush_.Fill(face.drawer, {area.left + inset, bottom - thickness + 1, area.right - inset, bottom},
                GetLight(face.IsEnabled()));
}

void VoHostStyle::DrawBox(VoDrawer& drawer, const VoRect& box, VoCheckBoxState check,
                          std::uint8_t visualState) {
    const bool isEnabled = (visualState & kVoStateEnabled) != 0, isOn = check != VoCheckBoxState::kOff;
    const bool isHovered = isEnabled && (visualState & kVoStateHovered) != 0;
    const int radius = brush_.Scale(kBoxRadius);
    if (isEnabled)
        brush_.FillRound(drawer, box, radius, isOn ? palette_.hovered : palette_.well);
    if (!isOn || !isEnabled || isHovered)
        brush_.FrameRound(drawer, box, radius, brush_.GetHairline(),
                          !isEnabled  ? palette_.hairline
                          : isHovered ? palette_.text
                                      : palette_.frame);
    const VoColor light = GetLight(isEnabled);
    if (check == VoCheckBoxState::kOn)
        brush_.DrawIcon(drawer, VoCentre(box, brush_.Scale(14), brush_.Scale(14)), VoStdIcon::kOk, light);
    else if (isOn)
        brush_.Fill(drawer, VoCentre(box, brush_.Scale(8), brush_.Scale(2)), light);
}

void VoHostStyle::DrawCheckBox(const Face& face) {
    if (face.checkIcon) {
        DrawCheckIcon(face);
        return;
    }
    const int size = brush_.Scale(14);
    const VoRect box = VoRectAt({brush_.Scale(3), (face.area.GetHeight() - size) / 2}, {size, size});
    DrawBox(face.drawer, box, face.check, face.state);
    if (face.IsFocused())
        brush_.FrameRound(face.drawer, VoInset(box, -brush_.Scale(3)), brush_.Scale(5), brush_.Scale(2),
                          palette_.light);
}

/// A picture in place of the box looks like a small switch.
void VoHostStyle::DrawCheckIcon(const Face& face) {
    const bool isOn = face.check != VoCheckBoxState::kOff;
    const int radius = brush_.Scale(kRadius), size = GetMetric(VoStyleMetric::kMaxStdIconSizeX);
    VoRect area = face.area;
    area.right = std::min(area.right, area.left + brush_.Scale(24) - 1); // the text follows
    if (isOn)
        brush_.FillRound(face.drawer, area, radius, palette_.raised);
    if (face.IsFocused() || face.IsHovered())
        brush_.FrameRound(face.drawer, area, radius,
                          face.IsFocused() ? brush_.Scale(2) : brush_.GetHairline(),
                          face.IsFocused() ? palette_.light : palette_.frame);
    brush_.DrawIcon(face.drawer, VoCentre(area, size, size), *face.checkIcon,
                    isOn && face.IsEnabled() ? face.checkColor
                                             : palette_.text.WithAlpha(palette_.disabledAlpha));
    if (isOn)
        DrawSwitchedLine(face, area);
}

void VoHostStyle::DrawTracker(const Face& face) {
    const int radius = brush_.Scale(kRadius);
    if (face.IsEnabled())
        brush_.FillRound(face.drawer, face.area, radius, palette_.well);
    const VoRect area = GetValueArea(face.control);
    const auto place = [&](double position) {
        const double share = position > 0 ? std::min(position, 1.0) : 0; // also of what is no number
        return area.left + static_cast<int>(std::lround(share * area.GetWidth()));
    };
    const bool isAcrossZero = face.zero && *face.zero > 0 && *face.zero < 1;
    const double start = isAcrossZero && face.first == 0 ? *face.zero : face.first;
    VoRect marked = {place(std::min(start, face.last)), area.top, place(std::max(start, face.last)) - 1,
                     area.bottom};
    const bool isZero = isAcrossZero && marked.GetWidth() < brush_.Scale(3);
    if (isZero) // is something to see, too
        marked = VoCentre(marked, brush_.Scale(3), marked.GetHeight());
    // Beside a text, a mark in the middle would read as one more letter.
    const int zero = isAcrossZero ? std::min(place(*face.zero), area.right) : 0;
    const VoRange text = face.control.GetClientRect().GetColumns();
    const bool hasMark = isAcrossZero && face.IsEnabled() && (zero < text.first || zero > text.last);
    const bool isActive = face.IsHovered() || face.IsPressed();
    if (face.IsEnabled() && (!isZero || hasMark))
        brush_.Fill(face.drawer, marked, face.IsPressed() ? palette_.hovered : palette_.raised);
    const int light =
        !face.IsEnabled() ? brush_.GetHairline() : brush_.Scale(isActive && (!isZero || hasMark) ? 4 : 2);
    brush_.Fill(face.drawer, VoInset(marked, 0, marked.GetHeight() - light, 0, 0),
                GetLight(face.IsEnabled()));
    if (hasMark)
        brush_.Fill(face.drawer,
                    {zero, area.top, zero + brush_.GetHairline() - 1, area.top + brush_.Scale(3) - 1},
                    palette_.frame);
    if (isActive || !face.IsEnabled())
        brush_.FrameRound(face.drawer, face.area, radius, brush_.GetHairline(),
                          isActive ? palette_.frame : palette_.hairline);
    DrawFocus(face, kRadius);
}

void VoHostStyle::DrawScrollBar(const Face& face) {
    if (face.first <= 0 && face.last >= 1)
        return; // all is in view
    const VoAxis axis = VoGetBarAxis(face.control);
    const int thickness = brush_.Scale(!face.IsEnabled() ? 2 : face.IsHovered() || face.IsPressed() ? 10 : 6);
    const VoRange across = VoAlong(face.area, VoAcross(axis));
    const int start = across.first + (across.last - across.first + 1 - thickness) / 2;
    const VoRect thumb = VoMakeRect(axis, GetThumb(face.control), {start, start + thickness - 1});
    brush_.FillRound(face.drawer, thumb, thickness / 2,
                     !face.IsEnabled()  ? palette_.hairline
                     : face.IsPressed() ? palette_.light
                     : face.IsHovered() ? palette_.frame
                                        : palette_.thumb);
}

void VoHostStyle::DrawCaption(const Face& face) {
    const bool isWindow = face.type == VoControlType::kWindow;
    const bool isActive = !isWindow || IsActiveWithMenus(face.control);
    VoRect row = GetCaptionRow(face.control);
    const int middle = (row.top + row.bottom) / 2;
    if (isWindow && isActive) {
        brush_.Fill(face.drawer,
                    VoRectAt({row.left + brush_.Scale(2), middle - brush_.Scale(6) + 1},
                             {brush_.Scale(3), brush_.Scale(12)}),
                    palette_.light);
        row.left += brush_.Scale(12);
    }

    const std::vector<VoCaptionPart> parts = GetCaptionParts(face.control);
    const VoRect text = {row.left, row.top, parts.empty() ? row.right : parts.front().rectangle.left - 1,
                         row.bottom};
    const VoFont& font = GetCaptionFont(face.control);
    const bool isQuiet = !isActive || face.control.GetCaptionType() == VoCaptionType::kSmall;
    face.drawer.DrawText(font, text, face.control.GetCaption(), kCaptionText,
                         palette_.text.WithAlpha(!face.IsEnabled() ? palette_.disabledAlpha
                                                 : isQuiet         ? palette_.quietAlpha
                                                                   : 255),
                         VoBlendMode::kAlphablend);
    if (!isWindow)
        brush_.Fill(face.drawer,
                    {row.left + font.GetTextWidth(face.control.GetCaption()) + brush_.Scale(7), middle,
                     text.right - (parts.empty() ? 0 : brush_.Scale(6)), middle + brush_.GetHairline() - 1},
                    palette_.hairline);

    for (const VoCaptionPart& part : parts) {
        const VoCaptionPart* const hovered = GetHoveredPart(face.control);
        const bool isHovered = hovered && hovered->rectangle == part.rectangle;
        if (isHovered)
            brush_.FillRound(face.drawer, part.rectangle, brush_.Scale(3),
                             IsPartHeld() ? palette_.window : palette_.raised);
        DrawCaptionPart(face, part, isHovered || (isWindow && isActive));
    }
}

void VoHostStyle::DrawCaptionPart(const Face& face, const VoCaptionPart& part, bool isBright) {
    using Action = VoCaptionPart::Action;
    VoStdIcon icon = VoStdIcon::kHelp;
    VoColor color = palette_.text.WithAlpha(isBright ? palette_.iconAlpha : palette_.disabledAlpha);
    switch (part.action) {
    case Action::kClick: {
        if (part.button->IsSwitched())
            color = palette_.light;
        const VoContentData& content = part.button->GetContent();
        const auto* const ownIcon = std::get_if<VoStdIcon>(&content.image);
        if (!ownIcon) {
            face.drawer.DrawText(*smallBold_, part.rectangle, content.GetText(),
                                 kVoTextCentred | kCaptionText, color, VoBlendMode::kAlphablend);
            return;
        }
        icon = *ownIcon;
        break;
    }
    case Action::kHelp:
        break;
    case Action::kCollapse:
        icon = face.control.IsCollapsed() ? VoStdIcon::kDown : VoStdIcon::kCollapse;
        break;
    case Action::kMinimize:
        icon = VoStdIcon::kMinimize;
        break;
    case Action::kMaximize:
        icon = face.control.IsWindowMaximized() ? VoStdIcon::kUnmaximize : VoStdIcon::kMaximize;
        break;
    case Action::kClose:
        icon = VoStdIcon::kClose;
        break;
    }
    const int size = GetMetric(VoStyleMetric::kMaxStdIconSizeX);
    brush_.DrawIcon(face.drawer, VoCentre(part.rectangle, size, size), icon, color);
}

// Parts of lists, trees, tab sets, menu bars and splitters

void VoHostStyle::DrawListItemBackground(const VoControl&, VoDrawer& drawer, const VoRect& row,
                                         const VoRowState& state) {
    if (state.isSelected || state.isCurrent)
        brush_.Fill(drawer, row, state.isSelected ? palette_.hovered : palette_.raised);
    if (state.isCurrent && state.isOneOfSeveral)
        brush_.FrameRound(drawer, row, 0, brush_.GetHairline(), palette_.frame);
    if (state.isSelected)
        brush_.Fill(drawer, {row.left, row.top, row.left + brush_.Scale(3) - 1, row.bottom},
                    GetLight(state.isEnabled));
}

void VoHostStyle::DrawListItemCheckBox(const VoControl&, VoDrawer& drawer, const VoRect& box,
                                       const VoRowState& state) {
    const int size = GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize);
    DrawBox(drawer, VoCentre(box, size, size), state.check,
            state.isEnabled ? drawer.GetVisualState() & kVoStateEnabled : 0);
}

void VoHostStyle::DrawTreeExpander(const VoControl&, VoDrawer& drawer, const VoRect& box, bool isOpen) {
    const int size = brush_.Scale(9), line = brush_.GetHairline(), length = size - 2 * brush_.Scale(2);
    const VoRect tile = VoCentre(box, size, size);
    brush_.FillRound(drawer, tile, brush_.Scale(2), palette_.raised);
    brush_.Fill(drawer, VoCentre(tile, length, line), palette_.text);
    if (!isOpen)
        brush_.Fill(drawer, VoCentre(tile, line, length), palette_.text);
}

void VoHostStyle::DrawTreeLine(const VoControl&, VoDrawer& drawer, VoPoint from, VoPoint to) {
    const int thickness = brush_.GetHairline() - 1;
    brush_.Fill(drawer,
                {std::min(from.x, to.x), std::min(from.y, to.y),
                 std::max(from.x, to.x) + (from.x == to.x ? thickness : 0),
                 std::max(from.y, to.y) + (from.y == to.y ? thickness : 0)},
                palette_.hairline);
}

void VoHostStyle::DrawTab(const VoControl& tabSet, VoDrawer& drawer, const VoRect& tab, bool isSelected) {
    const int radius = brush_.Scale(kRadius), light = brush_.Scale(2);
    Face face(tabSet, drawer);
    face.area = tab;
    if (isSelected) {
        // Its foot runs into the page below.
        brush_.FillRound(drawer, VoInset(tab, 0, 0, 0, -radius), radius, palette_.panel);
        const int inset = brush_.Scale(10);
        if (face.IsFocused())
            DrawFocus(face, kRadius);
        else
            brush_.Fill(drawer,
                        {tab.left + inset, tab.top + light, tab.right - inset, tab.top + 2 * light - 1},
                        GetLight(face.IsEnabled()));
    } else if (face.Is(kVoStateHovered)) {
        brush_.FillRound(drawer, VoInset(tab, light), radius, palette_.raised);
    }
}

void VoHostStyle::DrawMenuBarItem(const VoControl&, VoDrawer& drawer, const VoRect& entry, bool isSelected,
                                  bool isEnabled) {
    if (!isSelected)
        return;
    const int border = brush_.GetHairline(), inset = brush_.Scale(8);
    const VoRect tile = VoInset(entry, 0, border, 0, border);
    brush_.FillRound(drawer, tile, brush_.Scale(3), palette_.raised);
    brush_.Fill(drawer,
                {tile.left + inset, tile.bottom - brush_.Scale(2), tile.right - inset, tile.bottom - border},
                GetLight(isEnabled));
}

void VoHostStyle::DrawSplitterBar(const VoControl&, VoDrawer& drawer, const VoRect& bar, VoAxis axis,
                                  bool isDragged) {
    const int size = brush_.Scale(2);
    if (isDragged) {
        const VoPoint extent =
            VoMakePoint(axis, VoAlong(VoPoint{bar.GetWidth(), bar.GetHeight()}, axis), size);
        brush_.Fill(drawer, VoCentre(bar, extent.x, extent.y), palette_.light);
        return;
    }
    const bool isHovered = (drawer.GetVisualState() & kVoStateHovered) != 0;
    for (int dot = -1; dot <= 1; ++dot)
        brush_.Fill(drawer, VoCentre(bar, size, size) + VoMakePoint(axis, dot * brush_.Scale(5), 0),
                    isHovered ? palette_.text : palette_.frame);
}
