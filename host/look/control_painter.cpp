/*
 * Paints controls, and the parts of lists, trees, tab sets, menu bars and splitters, with the
 * colors of a palette and a painter that scales lengths. `DrawControl` collects the state of a
 * control in a `DrawContext`, selects the drawing by its type and adds the caption last. The
 * shared helpers for focus frames, sunken fields, accent lines and check marks keep the controls
 * alike. Later layers cover earlier ones, so backgrounds come first, then marks and frames.
 */
#include "host/look/host_style.h"

#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/icons.h"
#include "graphics/style_metric.h"

namespace {

/// Returns whether a window is active. It also counts as active while one of its menus is open.
bool IsActiveWithMenus(const VoControl& window) {
    // Follows open submenus by recursion, because a menu can itself own the active menu. Owned
    // windows of other types don't make their owner look active.
    return window.IsActive() || std::ranges::any_of(window.GetOwnedWindows(), [](const VoControl* owned) {
               return owned->GetControlType() == VoControlType::kMenu && IsActiveWithMenus(*owned);
           });
}

/// Flags for drawing the text of a caption in one line.
constexpr unsigned kCaptionTextFlags = kVoTextLeft | kVoTextMiddle | kVoTextSingleLine;

} // namespace

/// The parameters of all drawing functions: the control, its current state and the drawer.
struct VoHostStyle::DrawContext : VoControlDisplayState {
    // The visual state comes from the drawer, everything else from the control. `area` starts as
    // the whole control, but a function may set it to a part before it passes the context on to a
    // helper.
    DrawContext(const VoControl& drawnControl, VoDrawer& targetDrawer)
        : VoControlDisplayState(drawnControl.GetDisplayState()), control(drawnControl), drawer(targetDrawer),
          area(drawnControl.GetOwnRect()), type(drawnControl.GetControlType()),
          state(targetDrawer.GetVisualState()) {}

    bool HasState(std::uint8_t stateBit) const { return (state & stateBit) != 0; }
    bool IsEnabled() const { return HasState(kVoStateEnabled); }
    // Like the next two, this requires the enabled bit, so that a disabled control isn't drawn as
    // focused, hovered or pressed even if such a bit is set.
    bool IsFocused() const { return IsEnabled() && HasState(kVoStateFocused); }
    bool IsHovered() const { return IsEnabled() && HasState(kVoStateHovered); }
    bool IsPressed() const { return IsEnabled() && HasState(kVoStatePressed); }

    // The context only refers to the control and the drawer, so it must not outlive the drawing
    // call that created it.
    const VoControl& control;
    VoDrawer& drawer;
    VoRect area;
    VoControlType type;
    std::uint8_t state;
};

void VoHostStyle::DrawControl(const VoControl& control, VoDrawer& drawer) {
    const DrawContext context(control, drawer);
    switch (context.type) {
    // These types get no background here. They can still have a caption, which is drawn after the
    // `switch`.
    case VoControlType::kEmpty:
    case VoControlType::kStatic:
    case VoControlType::kTabSet:
    case VoControlType::kCount:
        break;
    case VoControlType::kNoBackground:
        DrawFocusFrame(context, kControlRadius);
        break;
    case VoControlType::kWindow:
        DrawWindow(context);
        break;
    case VoControlType::kPanel:
        painter_.FillRoundedRect(drawer, context.area, painter_.Scale(kPanelRadius), palette_.panel);
        break;
    case VoControlType::kControl:
        DrawBackground(context);
        break;
    case VoControlType::kButton:
    case VoControlType::kCaptionButton:
        DrawButton(context);
        break;
    case VoControlType::kCheckBox:
        DrawCheckBox(context);
        break;
    case VoControlType::kTracker:
    case VoControlType::kRotator:
    case VoControlType::kProgressBar:
        DrawSlider(context);
        break;
    case VoControlType::kSwitcher:
        DrawSunkenField(context, kControlRadius);
        // Draws a line between the text and the buttons of the switcher.
        painter_.FillRect(
            drawer,
            VoMakeRectAt({control.GetFreeArea().right, painter_.Scale(5)},
                         {painter_.GetHairlineWidth(), context.area.GetHeight() - 2 * painter_.Scale(5)}),
            palette_.hairline);
        // Comes after the separating line, so that the frame isn't interrupted by it.
        DrawFocusFrame(context, kControlRadius);
        break;
    case VoControlType::kEdit:
        DrawSunkenField(context, kFieldRadius);
        DrawFocusFrame(context, kFieldRadius);
        break;
    case VoControlType::kListBox:
    case VoControlType::kTreeControl:
        painter_.FillRoundedRect(drawer, context.area, painter_.Scale(kFieldRadius), palette_.sunken);
        DrawFocusFrame(context, kFieldRadius);
        break;
    case VoControlType::kMenu:
        painter_.FillRect(drawer, context.area, palette_.panel);
        painter_.DrawRoundedRect(drawer, context.area, painter_.Scale(kMenuRadius),
                                 painter_.GetHairlineWidth(), palette_.outline);
        break;
    case VoControlType::kMenuBar:
        painter_.FillRect(drawer, context.area, palette_.sunken);
        break;
    case VoControlType::kHorizontalScrollBar:
    case VoControlType::kVerticalScrollBar:
        DrawScrollBar(context);
        break;
    }
    // Must follow the `switch`, because the backgrounds of windows and panels would cover the
    // caption.
    if (GetCaptionHeight(control) != 0)
        DrawCaption(context);
}

/// Draws the frame of a focused control: a bright line along its edge and a dark line inside, which separates
/// the bright line from the contents.
void VoHostStyle::DrawFocusFrame(const DrawContext& context, int radius) {
    if (!context.IsFocused())
        return;
    // The dark line lies inside the bright one, and its radius is smaller by the width of the
    // bright one, which keeps both curves parallel: an outer radius of 6 pixels and a width of 2
    // give 4. The limit of 0 is for radii that are smaller than the width.
    const int frameWidth = painter_.Scale(2), lineWidth = painter_.GetHairlineWidth();
    // Lists and trees do without the dark line. Their background already has its color.
    if (context.type != VoControlType::kListBox && context.type != VoControlType::kTreeControl)
        painter_.DrawRoundedRect(context.drawer, VoInsetRect(context.area, frameWidth),
                                 std::max(0, painter_.Scale(radius) - frameWidth), lineWidth,
                                 palette_.sunken);
    painter_.DrawRoundedRect(context.drawer, context.area, painter_.Scale(radius), frameWidth,
                             palette_.accent);
}

/// Draws the background of an image or graph, but not of the sliders and zoom controls (`VoZoomer`) next to
/// it. If the control has a caption, also draws a panel behind all of them.
void VoHostStyle::DrawBackground(const DrawContext& context) {
    if (GetCaptionHeight(context.control) != 0)
        painter_.FillRoundedRect(context.drawer, context.area, painter_.Scale(kPanelRadius), palette_.panel);
    // The copy gets the area of the image alone, because `DrawFocusFrame` follows `context.area`
    // and would otherwise surround the caption and the sliders, too.
    DrawContext contentContext = context;
    contentContext.area = context.control.GetControlRect();
    painter_.FillRoundedRect(context.drawer, contentContext.area, painter_.Scale(kControlRadius),
                             palette_.raised);
    DrawFocusFrame(contentContext, kControlRadius);
}

void VoHostStyle::DrawWindow(const DrawContext& context) {
    // Draws the border in the color of the caption, then the background of the contents and the outline.
    const int border = GetMetric(VoStyleMetric::kWindowBorderSizeX);
    const VoRect& area = context.area;
    // The caption belongs to the top border, so the contents start below both.
    const VoRect contentRect =
        VoInsetRect(area, border, border + GetCaptionHeight(context.control), border, border);
    // Four strips surround the contents without overlapping. The top one has the full width, the
    // left and right ones reach from the contents' top to the window's bottom, and the last fills
    // the gap between them. In a window with columns 0 to 199 and a border of 4, the sides cover 0
    // to 3 and 196 to 199.
    painter_.FillRect(context.drawer, {area.left, area.top, area.right, contentRect.top - 1},
                      palette_.sunken);
    painter_.FillRect(context.drawer, {area.left, contentRect.top, contentRect.left - 1, area.bottom},
                      palette_.sunken);
    painter_.FillRect(context.drawer, {contentRect.right + 1, contentRect.top, area.right, area.bottom},
                      palette_.sunken);
    painter_.FillRect(context.drawer,
                      {contentRect.left, contentRect.bottom + 1, contentRect.right, area.bottom},
                      palette_.sunken);
    painter_.FillRect(context.drawer, contentRect, palette_.window);
    // Drawn last, because it lies on top of the border strips.
    painter_.DrawRoundedRect(context.drawer, area, painter_.Scale(kWindowRadius), painter_.GetHairlineWidth(),
                             palette_.outline);
}

/// Draws the dark background and the frame of a control that shows a value or text. The frame is brighter
/// while the mouse is over the control.
void VoHostStyle::DrawSunkenField(const DrawContext& context, int radius) {
    const int scaledRadius = painter_.Scale(radius);
    // A disabled field isn't filled: what is behind it stays visible, and only the thin frame
    // marks its place.
    if (context.IsEnabled())
        painter_.FillRoundedRect(context.drawer, context.area, scaledRadius, palette_.sunken);
    // A pressed control keeps the brighter frame even if it isn't hovered.
    const bool isActive = context.IsHovered() || context.IsPressed();
    painter_.DrawRoundedRect(context.drawer, context.area, scaledRadius, painter_.GetHairlineWidth(),
                             isActive ? palette_.frame : palette_.hairline);
}

void VoHostStyle::DrawButton(const DrawContext& context) {
    const int radius = painter_.Scale(kControlRadius);
    // Being held down takes precedence over hovering, so the button looks sunken under the mouse.
    // A disabled one has no fill.
    if (context.IsEnabled())
        painter_.FillRoundedRect(context.drawer, context.area, radius,
                                 context.isHeldDown    ? palette_.sunken
                                 : context.IsHovered() ? palette_.hovered
                                                       : palette_.raised);
    // An enabled button at rest needs no frame, since its fill sets it off. A disabled one has
    // nothing but the frame.
    if (!context.IsEnabled() || context.IsHovered() || context.isHeldDown)
        painter_.DrawRoundedRect(context.drawer, context.area, radius, painter_.GetHairlineWidth(),
                                 context.IsEnabled() ? palette_.frame : palette_.hairline);
    DrawFocusFrame(context, kControlRadius);
    if (context.isSwitched)
        DrawAccentLine(context, context.area);
}

void VoHostStyle::DrawAccentLine(const DrawContext& context, const VoRect& area) {
    const int thickness = painter_.Scale(2), inset = painter_.Scale(5);
    // Makes room for the focus frame. At scale 1 and with a bottom edge of 23, that frame takes
    // rows 22 and 23 and its dark line row 21, so the accent line moves from rows 20 and 21 to
    // rows 19 and 20.
    const int bottom = area.bottom - painter_.Scale(context.IsFocused() ? 3 : 2);
    painter_.FillRect(context.drawer, {area.left + inset, bottom - thickness + 1, area.right - inset, bottom},
                      GetAccentColor(context.IsEnabled()));
}

// Takes the states as plain values instead of a `DrawContext`, because rows of a list use it as
// well, and their state differs from that of the list.
void VoHostStyle::DrawCheckIndicator(VoDrawer& drawer, const VoRect& box, VoCheckBoxState checkState,
                                     std::uint8_t visualState) {
    // `isOn` includes the state between on and off.
    const bool isEnabled = (visualState & kVoStateEnabled) != 0, isOn = checkState != VoCheckBoxState::kOff;
    const bool isHovered = isEnabled && (visualState & kVoStateHovered) != 0;
    const int radius = painter_.Scale(kCheckBoxRadius);
    if (isEnabled)
        painter_.FillRoundedRect(drawer, box, radius, isOn ? palette_.hovered : palette_.sunken);
    // An enabled box that is on has no frame until the mouse is over it. Its brighter fill is
    // enough.
    if (!isOn || !isEnabled || isHovered)
        painter_.DrawRoundedRect(drawer, box, radius, painter_.GetHairlineWidth(),
                                 !isEnabled  ? palette_.hairline
                                 : isHovered ? palette_.text
                                             : palette_.frame);
    const VoColor accent = GetAccentColor(isEnabled);
    // Only the full state gets the check mark. The state in between gets a short horizontal bar.
    if (checkState == VoCheckBoxState::kOn)
        painter_.DrawIcon(drawer, VoCenterRect(box, painter_.Scale(14), painter_.Scale(14)), VoStdIcon::kOk,
                          accent);
    else if (isOn)
        painter_.FillRect(drawer, VoCenterRect(box, painter_.Scale(8), painter_.Scale(2)), accent);
}

void VoHostStyle::DrawCheckBox(const DrawContext& context) {
    if (context.checkIcon) {
        DrawCheckBoxWithIcon(context);
        return;
    }
    const int size = painter_.Scale(14);
    // The 3 pixels on the left leave room for the focus frame around the box. In a control with a
    // height of 24, the box starts at row 5.
    const VoRect box = VoMakeRectAt({painter_.Scale(3), (context.area.GetHeight() - size) / 2}, {size, size});
    DrawCheckIndicator(context.drawer, box, context.checkState, context.state);
    // The negative inset enlarges the rectangle: at scale 1 the box covers columns 3 to 16 and the
    // frame 0 to 19. As the frame is 2 pixels thick, a gap of 1 pixel remains.
    if (context.IsFocused())
        painter_.DrawRoundedRect(context.drawer, VoInsetRect(box, -painter_.Scale(3)), painter_.Scale(5),
                                 painter_.Scale(2), palette_.accent);
}

/// Draws a check box that has an icon instead of the box. It looks like a small toggle button.
void VoHostStyle::DrawCheckBoxWithIcon(const DrawContext& context) {
    const bool isOn = context.checkState != VoCheckBoxState::kOff;
    const int radius = painter_.Scale(kControlRadius), size = GetMetric(VoStyleMetric::kMaxStdIconSizeX);
    VoRect area = context.area;
    // Highlights only the icon, and not the text on its right.
    area.right = std::min(area.right, area.left + painter_.Scale(24) - 1);
    if (isOn)
        painter_.FillRoundedRect(context.drawer, area, radius, palette_.raised);
    // Focus takes precedence over hovering and makes the frame thicker and brighter in color, so
    // there is only one frame at a time.
    if (context.IsFocused() || context.IsHovered())
        painter_.DrawRoundedRect(context.drawer, area, radius,
                                 context.IsFocused() ? painter_.Scale(2) : painter_.GetHairlineWidth(),
                                 context.IsFocused() ? palette_.accent : palette_.frame);
    // The icon has its own color only while the box is on and enabled. In all other cases it is
    // drawn in the faded text color.
    painter_.DrawIcon(context.drawer, VoCenterRect(area, size, size), *context.checkIcon,
                      isOn && context.IsEnabled() ? context.checkColor
                                                  : palette_.text.WithAlpha(palette_.disabledAlpha));
    // Uses the narrowed area, so that the line is under the icon and not under the text.
    if (isOn)
        DrawAccentLine(context, area);
}

// Marks the part of the track between two positions from 0 to 1. If the value range has its 0
// somewhere inside, the mark starts there and can extend to either side.
void VoHostStyle::DrawSlider(const DrawContext& context) {
    const int radius = painter_.Scale(kControlRadius);
    if (context.IsEnabled())
        painter_.FillRoundedRect(context.drawer, context.area, radius, palette_.sunken);
    const VoRect area = GetValueArea(context.control);
    // Converts a position to the column where a mark ends, exclusively, which is why 1 is
    // subtracted for `markedRect`. With an area from column 10 to 109, position 0.25 becomes 35,
    // and a mark from 0 to 0.25 covers columns 10 to 34. Position 1 becomes 110, one column after
    // the area.
    const auto toPixelColumn = [&](double position) {
        const double fraction = position > 0 ? std::min(position, 1.0) : 0; // NaN becomes 0
        return area.left + static_cast<int>(std::lround(fraction * area.GetWidth()));
    };
    const bool hasZeroInside = context.zeroPosition && *context.zeroPosition > 0 && *context.zeroPosition < 1;
    // A mark that would begin at the left edge begins at 0 instead. One with another start, such
    // as a selected range, keeps it.
    const double start =
        hasZeroInside && context.markedStart == 0 ? *context.zeroPosition : context.markedStart;
    // The end can be left of the start: with 0 at position 0.5 and the value at 0.25, the mark
    // reaches from 0.25 to 0.5.
    VoRect markedRect = {toPixelColumn(std::min(start, context.markedEnd)), area.top,
                         toPixelColumn(std::max(start, context.markedEnd)) - 1, area.bottom};
    // A value of exactly 0 gives a mark without any width, because start and end are the same
    // column.
    const bool isAtZero = hasZeroInside && markedRect.GetWidth() < painter_.Scale(3);
    if (isAtZero) // makes the mark wide enough to be visible
        markedRect = VoCenterRect(markedRect, painter_.Scale(3), markedRect.GetHeight());
    // Doesn't mark the position of 0 if the text is there, because the mark would look like a letter.
    const int zeroColumn = hasZeroInside ? std::min(toPixelColumn(*context.zeroPosition), area.right) : 0;
    const VoRange textColumns = context.control.GetClientRect().GetColumns();
    // The column of 0 was limited to `area.right`, since a position just below 1 can be rounded to
    // the column after the area. The text columns are inclusive, so a mark on their first or last
    // column is hidden, too.
    const bool showsZeroMark = hasZeroInside && context.IsEnabled() &&
                               (zeroColumn < textColumns.first || zeroColumn > textColumns.last);
    const bool isActive = context.IsHovered() || context.IsPressed();
    // The filled part is left out if the value is 0 and the text covers that place. Only the
    // accent line at the bottom remains.
    if (context.IsEnabled() && (!isAtZero || showsZeroMark))
        painter_.FillRect(context.drawer, markedRect,
                          context.IsPressed() ? palette_.hovered : palette_.raised);
    // The line grows from 2 to 4 pixels under the mouse, except where the filled part is left out,
    // as a thick line would then stand alone under the text.
    const int accentLineHeight = !context.IsEnabled()
                                     ? painter_.GetHairlineWidth()
                                     : painter_.Scale(isActive && (!isAtZero || showsZeroMark) ? 4 : 2);
    // Removes everything above the line from the marked rectangle: with a height of 20 and a line
    // of 2, the inset at the top is 18.
    painter_.FillRect(context.drawer,
                      VoInsetRect(markedRect, 0, markedRect.GetHeight() - accentLineHeight, 0, 0),
                      GetAccentColor(context.IsEnabled()));
    // A short tick at the top edge shows where 0 is, even when the value is elsewhere.
    if (showsZeroMark)
        painter_.FillRect(context.drawer,
                          {zeroColumn, area.top, zeroColumn + painter_.GetHairlineWidth() - 1,
                           area.top + painter_.Scale(3) - 1},
                          palette_.frame);
    if (isActive || !context.IsEnabled())
        painter_.DrawRoundedRect(context.drawer, context.area, radius, painter_.GetHairlineWidth(),
                                 isActive ? palette_.frame : palette_.hairline);
    DrawFocusFrame(context, kControlRadius);
}

void VoHostStyle::DrawScrollBar(const DrawContext& context) {
    // `markedStart` and `markedEnd` are the visible part of the contents, as fractions of the
    // whole.
    if (context.markedStart <= 0 && context.markedEnd >= 1)
        return; // everything is visible
    const VoAxis axis = VoGetScrollBarAxis(context.control);
    // The thumb is thin at rest and widens under the mouse or while it is pressed. Its length
    // doesn't depend on this.
    const int thickness = painter_.Scale(!context.IsEnabled()                         ? 2
                                         : context.IsHovered() || context.IsPressed() ? 10
                                                                                      : 6);
    const VoRange crossRange = VoGetComponent(context.area, VoGetOtherAxis(axis));
    // Centers the thumb across the bar. Ranges are inclusive: in a bar from 0 to 15, a thickness
    // of 6 starts at 5 and ends at 10.
    const int start = crossRange.first + (crossRange.last - crossRange.first + 1 - thickness) / 2;
    const VoRect thumb = VoMakeRect(axis, GetThumbRange(context.control), {start, start + thickness - 1});
    // Half the thickness as the radius makes the ends of the thumb round.
    painter_.FillRoundedRect(context.drawer, thumb, thickness / 2,
                             !context.IsEnabled()  ? palette_.hairline
                             : context.IsPressed() ? palette_.accent
                             : context.IsHovered() ? palette_.frame
                                                   : palette_.thumb);
}

void VoHostStyle::DrawCaption(const DrawContext& context) {
    const bool isWindow = context.type == VoControlType::kWindow;
    // Only windows can be inactive. The captions of other controls count as active, whichever
    // window they are in.
    const bool isActive = !isWindow || IsActiveWithMenus(context.control);
    VoRect contentRect = GetCaptionContentRect(context.control);
    const int middle = (contentRect.top + contentRect.bottom) / 2;
    // A small bar in the accent color marks the active window. With the middle at row 15 and scale
    // 1, it covers rows 10 to 21.
    if (isWindow && isActive) {
        painter_.FillRect(context.drawer,
                          VoMakeRectAt({contentRect.left + painter_.Scale(2), middle - painter_.Scale(6) + 1},
                                       {painter_.Scale(3), painter_.Scale(12)}),
                          palette_.accent);
        // Moves the text to the right of the bar. In an inactive window the text starts at the
        // edge of the content instead.
        contentRect.left += painter_.Scale(12);
    }

    const std::vector<VoCaptionPart> parts = GetCaptionParts(context.control);
    // The text ends before the first part, which therefore has to be the leftmost one. Without
    // parts it can use the whole width.
    const VoRect textRect = {contentRect.left, contentRect.top,
                             parts.empty() ? contentRect.right : parts.front().rectangle.left - 1,
                             contentRect.bottom};
    const VoFont& font = GetCaptionFont(context.control);
    // Small captions are dimmed even when active. For a disabled control the disabled color takes
    // precedence over this.
    const bool isDimmed = !isActive || context.control.GetCaptionType() == VoCaptionType::kSmall;
    context.drawer.DrawText(font, textRect, context.control.GetCaption(), kCaptionTextFlags,
                            palette_.text.WithAlpha(!context.IsEnabled() ? palette_.disabledAlpha
                                                    : isDimmed           ? palette_.dimmedAlpha
                                                                         : 255),
                            VoBlendMode::kAlphablend);
    // Continues the caption of a control with a thin line, from 7 pixels after the text to 6
    // pixels before the first part, or to the right edge if there are no parts.
    if (!isWindow)
        painter_.FillRect(
            context.drawer,
            {contentRect.left + font.GetTextWidth(context.control.GetCaption()) + painter_.Scale(7), middle,
             textRect.right - (parts.empty() ? 0 : painter_.Scale(6)),
             middle + painter_.GetHairlineWidth() - 1},
            palette_.hairline);

    for (const VoCaptionPart& part : parts) {
        const VoCaptionPart* const hovered = GetHoveredPart(context.control);
        // Compares rectangles instead of addresses, because `parts` is a separate list and its
        // elements aren't the object that `GetHoveredPart` points to.
        const bool isHovered = hovered && hovered->rectangle == part.rectangle;
        if (isHovered)
            painter_.FillRoundedRect(context.drawer, part.rectangle, painter_.Scale(3),
                                     IsPartPressed() ? palette_.window : palette_.raised);
        // In an active window all parts are bright. Elsewhere only the one under the mouse is.
        DrawCaptionPart(context, part, isHovered || (isWindow && isActive));
    }
}

void VoHostStyle::DrawCaptionPart(const DrawContext& context, const VoCaptionPart& part, bool isHighlighted) {
    using Action = VoCaptionPart::Action;
    // Serves as the icon of `kHelp`, whose case sets none. The other cases replace it or draw
    // text.
    VoStdIcon icon = VoStdIcon::kHelp;
    VoColor color = palette_.text.WithAlpha(isHighlighted ? palette_.iconAlpha : palette_.disabledAlpha);
    switch (part.action) {
    case Action::kClickButton: {
        // The accent color replaces the highlighting, so a switched button looks the same with and
        // without the mouse over it.
        if (part.button->IsSwitched())
            color = palette_.accent;
        const VoContentData& content = part.button->GetContent();
        const auto* const buttonIcon = std::get_if<VoStdIcon>(&content.image);
        // A button without a standard icon shows its text in the same place. That completes the
        // part, so the icon code at the end is skipped.
        if (!buttonIcon) {
            context.drawer.DrawText(*smallBoldFont_, part.rectangle, content.GetText(),
                                    kVoTextCentered | kCaptionTextFlags, color, VoBlendMode::kAlphablend);
            return;
        }
        icon = *buttonIcon;
        break;
    }
    case Action::kHelp:
        break;
    case Action::kCollapse:
        // The icon depends on the current state and shows what a click would do: open a collapsed
        // control or collapse an open one. Maximizing works likewise.
        icon = context.control.IsCollapsed() ? VoStdIcon::kDown : VoStdIcon::kCollapse;
        break;
    case Action::kMinimize:
        icon = VoStdIcon::kMinimize;
        break;
    case Action::kMaximize:
        icon = context.control.IsWindowMaximized() ? VoStdIcon::kUnmaximize : VoStdIcon::kMaximize;
        break;
    case Action::kClose:
        icon = VoStdIcon::kClose;
        break;
    }
    const int size = GetMetric(VoStyleMetric::kMaxStdIconSizeX);
    painter_.DrawIcon(context.drawer, VoCenterRect(part.rectangle, size, size), icon, color);
}

// Parts of lists, trees, tab sets, menu bars and splitters

void VoHostStyle::DrawListItemBackground(const VoControl&, VoDrawer& drawer, const VoRect& row,
                                         const VoRowState& state) {
    // Selection takes precedence over the current row in the choice of the fill.
    if (state.isSelected || state.isCurrent)
        painter_.FillRect(drawer, row, state.isSelected ? palette_.hovered : palette_.raised);
    // In a multiple selection, the fill of a selected row doesn't tell whether it is the current
    // one, so a frame does.
    if (state.isCurrent && state.isInMultiSelection)
        painter_.DrawRoundedRect(drawer, row, 0, painter_.GetHairlineWidth(), palette_.frame);
    // The bar at the left edge is drawn over the fill. At scale 1 it covers `row.left` to
    // `row.left + 2`.
    if (state.isSelected)
        painter_.FillRect(drawer, {row.left, row.top, row.left + painter_.Scale(3) - 1, row.bottom},
                          GetAccentColor(state.isEnabled));
}

void VoHostStyle::DrawListItemCheckBox(const VoControl&, VoDrawer& drawer, const VoRect& box,
                                       const VoRowState& state) {
    const int size = GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize);
    // Passes on the enabled bit alone. The hovered bit applies to the whole list and would light
    // up the boxes of all rows. A disabled row gets 0, and in a disabled list the mask gives 0 as
    // well.
    DrawCheckIndicator(drawer, VoCenterRect(box, size, size), state.checkState,
                       state.isEnabled ? drawer.GetVisualState() & kVoStateEnabled : 0);
}

void VoHostStyle::DrawTreeExpander(const VoControl&, VoDrawer& drawer, const VoRect& box, bool isOpen) {
    // At scale 1, strokes of 5 pixels in a tile of 9 leave 2 pixels on each side, so that they are
    // exactly in the middle.
    const int size = painter_.Scale(9), lineWidth = painter_.GetHairlineWidth(),
              lineLength = size - 2 * painter_.Scale(2);
    const VoRect tile = VoCenterRect(box, size, size);
    painter_.FillRoundedRect(drawer, tile, painter_.Scale(2), palette_.raised);
    painter_.FillRect(drawer, VoCenterRect(tile, lineLength, lineWidth), palette_.text);
    // The second stroke turns the minus of an open node into the plus of a closed one.
    if (!isOpen)
        painter_.FillRect(drawer, VoCenterRect(tile, lineWidth, lineLength), palette_.text);
}

void VoHostStyle::DrawTreeLine(const VoControl&, VoDrawer& drawer, VoPoint from, VoPoint to) {
    const int thickness = painter_.GetHairlineWidth() - 1;
    // The two points may come in either order. Edges are inclusive, so a hairline of 1 pixel adds
    // nothing across the line, and one of 2 pixels adds one column or row.
    painter_.FillRect(drawer,
                      {std::min(from.x, to.x), std::min(from.y, to.y),
                       std::max(from.x, to.x) + (from.x == to.x ? thickness : 0),
                       std::max(from.y, to.y) + (from.y == to.y ? thickness : 0)},
                      palette_.hairline);
}

void VoHostStyle::DrawTab(const VoControl& tabSet, VoDrawer& drawer, const VoRect& tab, bool isSelected) {
    const int radius = painter_.Scale(kControlRadius), lineWidth = painter_.Scale(2);
    DrawContext context(tabSet, drawer);
    // Replaces the area of the tab set, so that `DrawFocusFrame` surrounds only this tab.
    context.area = tab;
    if (isSelected) {
        // Extends the tab into the page below, so that there is no gap between them.
        painter_.FillRoundedRect(drawer, VoInsetRect(tab, 0, 0, 0, -radius), radius, palette_.panel);
        const int inset = painter_.Scale(10);
        // The focus frame takes the place of the accent line, as both would be at the top of the
        // tab.
        if (context.IsFocused())
            DrawFocusFrame(context, kControlRadius);
        else
            painter_.FillRect(
                drawer,
                {tab.left + inset, tab.top + lineWidth, tab.right - inset, tab.top + 2 * lineWidth - 1},
                GetAccentColor(context.IsEnabled()));
    } else if (context.HasState(kVoStateHovered)) {
        // The inset makes a hovered tab smaller than the selected one and keeps it clear of the
        // page below.
        painter_.FillRoundedRect(drawer, VoInsetRect(tab, lineWidth), radius, palette_.raised);
    }
}

void VoHostStyle::DrawMenuBarItem(const VoControl&, VoDrawer& drawer, const VoRect& entry, bool isSelected,
                                  bool isEnabled) {
    if (!isSelected)
        return;
    const int border = painter_.GetHairlineWidth(), inset = painter_.Scale(8);
    // Leaves a hairline free above and below, so that the tile doesn't touch the edges of the menu
    // bar.
    const VoRect tile = VoInsetRect(entry, 0, border, 0, border);
    painter_.FillRoundedRect(drawer, tile, painter_.Scale(3), palette_.raised);
    // Both edges are inclusive: at scale 1 the line covers the two rows above the last row of the
    // tile.
    painter_.FillRect(
        drawer,
        {tile.left + inset, tile.bottom - painter_.Scale(2), tile.right - inset, tile.bottom - border},
        GetAccentColor(isEnabled));
}

void VoHostStyle::DrawSplitterBar(const VoControl&, VoDrawer& drawer, const VoRect& bar, VoAxis axis,
                                  bool isDragged) {
    const int size = painter_.Scale(2);
    if (isDragged) {
        // Along `axis` the line is as long as the bar, and across it 2 pixels thick, for bars in
        // both directions.
        const VoPoint extent =
            VoMakePoint(axis, VoGetComponent(VoPoint{bar.GetWidth(), bar.GetHeight()}, axis), size);
        painter_.FillRect(drawer, VoCenterRect(bar, extent.x, extent.y), palette_.accent);
        return;
    }
    // The state comes from the drawer, because no control is created for the bar. The brighter
    // color applies only while it isn't dragged.
    const bool isHovered = (drawer.GetVisualState() & kVoStateHovered) != 0;
    // Draws three dots as a grip, at -5, 0 and 5 pixels from the center of the bar, scaled and
    // along its axis.
    for (int dot = -1; dot <= 1; ++dot)
        painter_.FillRect(drawer,
                          VoCenterRect(bar, size, size) + VoMakePoint(axis, dot * painter_.Scale(5), 0),
                          isHovered ? palette_.text : palette_.frame);
}
