#include "host/look/host_style.h"

#include "graphics/style_metric.h"
#include "host/look/icons.h"

namespace {

/// The fonts in the order of `VoStdFont`. Sizes are in pixels at scale 1.
constexpr struct {
    const char* file;
    int size;
} kFonts[] = {
    {"Inter-Regular.otf", 13},       {"Inter-SemiBold.otf", 13}, {"Inter-Italic.otf", 13},
    {"InterDisplay-Medium.otf", 11}, {"Inter-SemiBold.otf", 15}, {"Inter-SemiBold.otf", 18},
    {"InterDisplay-Medium.otf", 24},
};

/// The metrics in the order of `VoStyleMetric`, in pixels at scale 1.
constexpr int kMetrics[] = {
    4,   2,     // spacing in layouts: between controls, before a scroll bar
    6,   2,     // between the text and the image of a control
    2,   2,     // around text and images
    22,  14,    // height of list items, size of their check boxes
    22,  14,    // height of tree items, size of their check boxes
    255, 97,    // opacity of images in enabled and disabled controls
    10,  10, 0, // tabs: left and right of the text, overlap
    8,   8,  0, // entries of menu bars: left and right of the text, overlap
    20,         // from the left edge of a check box to its text
    16,  16,    // largest icons
    32,  32,    // largest bitmaps
    6,   6,     // thickness of splitters
    4,   4,     // window borders
};

/// The sizes of a type of control, in pixels at scale 1: the distances between its edges and its client area,
/// and its default width and height.
struct ControlMetrics {
    int left = 0, top = 0, right = 0, bottom = 0;
    int width = 0, height = 0;
};
constexpr int kRowHeight = 22;  ///< height of buttons, sliders and other controls with one line of text
constexpr int kFieldWidth = 96; ///< default width of controls that show a value or text

constexpr ControlMetrics GetControlMetrics(VoControlType type) {
    switch (type) {
    case VoControlType::kWindow:
        return {8, 8, 8, 8};
    case VoControlType::kPanel:
        return {6, 6, 6, 6};
    case VoControlType::kButton:
    case VoControlType::kCaptionButton:
        return {4, 1, 4, 1, 0, kRowHeight};
    case VoControlType::kCheckBox:
    case VoControlType::kStatic:
        return {0, 0, 0, 0, 0, kRowHeight};
    case VoControlType::kTracker:
    case VoControlType::kRotator:
    case VoControlType::kProgressBar:
        return {6, 1, 6, 1, kFieldWidth, kRowHeight};
    case VoControlType::kSwitcher:
        return {6, 1, 2, 1, kFieldWidth, kRowHeight};
    case VoControlType::kEdit:
        return {6, 1, 2, 1, kFieldWidth, kRowHeight};
    case VoControlType::kHorizontalScrollBar:
        return {0, 0, 0, 0, 30, 10};
    case VoControlType::kVerticalScrollBar:
        return {0, 0, 0, 0, 10, 30};
    case VoControlType::kListBox:
    case VoControlType::kTreeControl:
        return {2, 2, 2, 2, kFieldWidth, 3 * kRowHeight + 4};
    case VoControlType::kMenu:
        return {1, 4, 1, 4};
    case VoControlType::kMenuBar:
    case VoControlType::kTabSet:
        return {0, 0, 0, 0, 0, 24};
    case VoControlType::kEmpty:
    case VoControlType::kNoBackground:
    case VoControlType::kControl:
    case VoControlType::kCount:
        break;
    }
    return {};
}

constexpr int kWindowCaptionHeight = 26;
constexpr int kSmallCaptionHeight = 18, kNormalCaptionHeight = 24, kLargeCaptionHeight = 30;
/// The size of caption buttons. In the captions of windows, they are wider.
constexpr int kCaptionPartSize = 16, kWindowCaptionPartWidth = 24;
constexpr int kCaptionPartSpacing = 4, kCaptionGroupSpacing = 8;
constexpr int kTextMargin = 2; ///< space on the left and right of labels and captions

} // namespace

VoHostStyle::VoHostStyle(double scale, const VoPalette& palette) : palette_(palette), painter_(scale) {
    for (std::size_t i = 0; i < std::size(fonts_); ++i) {
        const auto& [file, size] = VoGetTableRow(kFonts, static_cast<VoStdFont>(i));
        fonts_[i] = std::make_unique<VoHostFont>(file, painter_.Scale(size));
    }
    smallBoldFont_ = std::make_unique<VoHostFont>("Inter-SemiBold.otf", painter_.Scale(11));
}

int VoHostStyle::GetMetric(VoStyleMetric metric) {
    const int value = VoGetTableRow(kMetrics, metric);
    const bool isOpacity = metric == VoStyleMetric::kAlphaEnabled || metric == VoStyleMetric::kAlphaDisabled;
    return isOpacity ? value : painter_.Scale(value);
}

VoColor VoHostStyle::GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) {
    const VoColor colors[] = {palette_.text,   palette_.accent, palette_.hovered, palette_.frame,
                              palette_.sunken, palette_.red,    palette_.green,   palette_.blue};
    const VoColor result = VoGetTableRow(colors, color);
    if (color != VoStdColor::kText)
        return result;
    if ((visualState & kVoStateEnabled) == 0)
        return result.WithAlpha(palette_.disabledAlpha);
    // Makes labels less prominent than the controls that they name. A static text that fills its parent isn't
    // a label, and neither is a long text, such as help.
    const bool isLabel = control && control->GetControlType() == VoControlType::kStatic &&
                         !control->GetOptions().adaptsToScreenShape && control->GetParent() &&
                         control->GetParent()->GetClientControl() != control;
    return isLabel ? result.WithAlpha(palette_.dimmedAlpha) : result;
}

// Icons and bitmaps

const VoBitmap& VoHostStyle::GetStdIcon(VoStdIcon icon, const VoControl* control, std::uint8_t) {
    const VoControlDisplayState displayState = control ? control->GetDisplayState() : VoControlDisplayState();
    const IconTone tone = displayState.isSwitched ? IconTone::kAccent
                          : displayState.isSwitch ? IconTone::kDimmed
                                                  : IconTone::kNormal;
    auto [entry, isNew] = icons_.try_emplace({icon, tone});
    if (isNew) {
        const VoColor color = tone == IconTone::kAccent   ? palette_.accent
                              : tone == IconTone::kDimmed ? palette_.text.WithAlpha(palette_.disabledAlpha)
                                                          : palette_.text.WithAlpha(palette_.iconAlpha);
        VoCreateIconMask(icon, GetMetric(VoStyleMetric::kMaxStdIconSizeX))
            .RenderToBitmap(entry->second, color);
    }
    return entry->second;
}

const VoBitmap& VoHostStyle::GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) {
    auto [entry, isNew] = bitmaps_.try_emplace(bitmap);
    if (isNew)
        entry->second = VoCreateStdBitmap(bitmap, GetMetric(VoStyleMetric::kMaxStdBitmapSizeX),
                                          palette_.accent, palette_.raised);
    return entry->second;
}

// Sizes

int VoHostStyle::GetCaptionHeight(const VoControl& control) const {
    if (control.GetControlType() == VoControlType::kMenu)
        return 0;
    if (control.GetControlType() == VoControlType::kWindow)
        return control.GetCaptionType() == VoCaptionType::kNone ? 0 : painter_.Scale(kWindowCaptionHeight);
    switch (control.GetCaptionType()) {
    case VoCaptionType::kSmall:
        return painter_.Scale(kSmallCaptionHeight);
    case VoCaptionType::kNormal:
        return painter_.Scale(kNormalCaptionHeight);
    case VoCaptionType::kLarge:
        return painter_.Scale(kLargeCaptionHeight);
    default:
        return 0;
    }
}

VoHostStyle::Insets VoHostStyle::GetInsets(const VoControl& control) const {
    const int captionHeight = GetCaptionHeight(control);
    const bool isOnPanel = captionHeight != 0 && control.GetControlType() == VoControlType::kControl;
    const ControlMetrics metrics =
        GetControlMetrics(isOnPanel ? VoControlType::kPanel : control.GetControlType());
    const auto scale = [this](int length) {
        return length == 1 ? painter_.GetHairlineWidth() : painter_.Scale(length);
    };
    return {scale(metrics.left), scale(metrics.top) + captionHeight, scale(metrics.right),
            scale(metrics.bottom)};
}

std::uint8_t VoHostStyle::GetTextShadowAlpha(const VoControl* control) {
    // Turns off the text shadow in graphs. On their background, it would look like a dark blue edge around
    // the bright numbers.
    return control && control->GetControlType() == VoControlType::kControl ? 0 : palette_.textShadow;
}

int VoHostStyle::ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) {
    const Insets insets = GetInsets(control);
    return extent + (axis == VoAxis::kHorizontal ? insets.left + insets.right : insets.top + insets.bottom);
}

int VoHostStyle::OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) {
    return extent - ClientToOuterExtent(control, axis, 0);
}

VoPoint VoHostStyle::ComputeOuterSize(const VoControl& control, VoPoint clientSize) {
    return {ClientToOuterExtent(control, VoAxis::kHorizontal, clientSize.x),
            ClientToOuterExtent(control, VoAxis::kVertical, clientSize.y)};
}

VoPoint VoHostStyle::GetMinimalClientSize(const VoControl& control) {
    // Includes the default size, so that windows are large enough to show all controls in their default size.
    const VoPoint size = GetDefaultSize(control);
    VoPoint minimum = VoMax({}, {OuterToClientExtent(control, VoAxis::kHorizontal, size.x),
                                 OuterToClientExtent(control, VoAxis::kVertical, size.y)});
    if (GetCaptionHeight(control) == 0)
        return minimum;
    const std::vector<VoCaptionPart> parts = GetCaptionParts(control);
    const int partsWidth =
        parts.empty() ? 0 : parts.back().rectangle.right - parts.front().rectangle.left + 1;
    minimum.x = std::max(minimum.x, GetCaptionFont(control).GetTextWidth(control.GetCaption()) + partsWidth +
                                        painter_.Scale(24));
    return minimum;
}

VoPoint VoHostStyle::GetDefaultSize(const VoControl& control) {
    const ControlMetrics metrics = GetControlMetrics(control.GetControlType());
    return {painter_.Scale(metrics.width), painter_.Scale(metrics.height)};
}

VoPoint VoHostStyle::GetCollapsedSize(const VoControl& control) {
    const int captionHeight = GetCaptionHeight(control);
    return {0,
            captionHeight == 0
                ? 0
                : captionHeight + painter_.Scale(control.GetControlType() == VoControlType::kWindow ? 8 : 4)};
}

// Positions

VoRect VoHostStyle::ComputeClientArea(const VoControl& control, const VoRect& rectangle) {
    const Insets insets = GetInsets(control);
    return VoInsetRect(rectangle, insets.left, insets.top, insets.right, insets.bottom);
}

VoRect VoHostStyle::GetClientRect(const VoControl& control, const VoRect& rectangle) {
    const VoControlType type = control.GetControlType();
    if (type == VoControlType::kButton) {
        // Moves the text of a pressed button down. If the button is switched on, moves the text up instead,
        // because there is a line below it.
        const VoControlDisplayState displayState = control.GetDisplayState();
        return rectangle + VoPoint{0, (displayState.isSwitched ? -1 : int{displayState.isHeldDown}) *
                                          painter_.GetHairlineWidth()};
    }
    // Keeps the text of an edit field away from the focus frame and from the buttons in the field.
    if (type == VoControlType::kEdit)
        return VoInsetRect(rectangle, 0, painter_.Scale(2), painter_.Scale(2), painter_.Scale(2));
    if (type != VoControlType::kTracker && type != VoControlType::kSwitcher)
        return rectangle;
    // Texts of these controls are drawn in the center of their client rect. Returns a rectangle that is only
    // as wide as the text, so that the text is at the left end of a switcher and at the right end of a
    // slider.
    const int width =
        control.GetFont().GetTextWidth(control.GetDisplayText()) + 2 * painter_.Scale(kTextMargin);
    if (width >= rectangle.GetWidth())
        return rectangle;
    if (type == VoControlType::kSwitcher)
        return {rectangle.left, rectangle.top, rectangle.left + width - 1, rectangle.bottom};
    // Moves the text of a slider up, away from the bright line at the slider's lower edge.
    const int upwardShift = painter_.GetHairlineWidth();
    return {rectangle.right - width + 1, rectangle.top - upwardShift, rectangle.right,
            rectangle.bottom - upwardShift};
}

VoRect VoHostStyle::GetValueArea(const VoControl& control) const {
    return VoInsetRect(control.GetOwnRect(),
                       painter_.Scale((control.GetVisualState() & kVoStateFocused) != 0 ? 3 : 2));
}

double VoHostStyle::GetTrackerPosition(const VoControl& tracker, int x) {
    const VoRect area = GetValueArea(tracker);
    return std::clamp(static_cast<double>(x - area.left) / std::max(area.GetWidth() - 1, 1), 0.0, 1.0);
}

VoRect VoHostStyle::GetTrackerRect(const VoControl& tracker) {
    // The width at scale 1 from which a click on the text lets the user type the value. In a narrower slider,
    // a click only starts a drag.
    constexpr int kMinWidthForTyping = 128;
    if (tracker.GetCurrentSize().x < painter_.Scale(kMinWidthForTyping))
        return {};
    VoRect text = tracker.GetClientRect();
    text.left = std::max(text.left, tracker.GetCurrentSize().x * 3 / 5);
    return text;
}

VoRange VoHostStyle::GetThumbRange(const VoControl& scrollBar) const {
    const VoAxis axis = VoGetScrollBarAxis(scrollBar);
    const int length = VoGetComponent(scrollBar.GetCurrentSize(), axis);
    const VoControlDisplayState displayState = scrollBar.GetDisplayState();
    const int minThumbLength = std::min(painter_.Scale(20), length);
    const int thumbLength =
        std::clamp(static_cast<int>((displayState.markedEnd - displayState.markedStart) * length),
                   minThumbLength, length);
    // Computes the position as a fraction of the distance that the thumb can move, not of the whole scroll
    // bar. Otherwise a thumb with the minimum length would extend beyond the end of the scroll bar.
    const double hiddenFraction = 1 - (displayState.markedEnd - displayState.markedStart);
    const double scrolledFraction =
        hiddenFraction > 0 ? std::min(displayState.markedStart / hiddenFraction, 1.0) : 0;
    const int start = static_cast<int>(std::lround(scrolledFraction * (length - thumbLength)));
    return {start, start + thumbLength - 1};
}

int VoHostStyle::GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                                      const VoInputEvent& event) {
    if (event.kind == VoInputKind::kLeftRelease)
        return range.position;
    const VoAxis axis = VoGetScrollBarAxis(scrollBar);
    const int mousePosition = VoGetComponent(event.point, axis);
    const VoRange thumb = GetThumbRange(scrollBar);
    const int thumbLength = thumb.last - thumb.first + 1;
    // A click outside the thumb moves the center of the thumb to the mouse.
    if (event.kind != VoInputKind::kMouseMove)
        thumbGrabOffset_ = thumb.Contains(mousePosition) ? mousePosition - thumb.first : thumbLength / 2;
    const int travel = VoGetComponent(scrollBar.GetCurrentSize(), axis) - thumbLength;
    if (travel <= 0)
        return range.position;
    const double fraction =
        std::clamp(static_cast<double>(mousePosition - thumbGrabOffset_) / travel, 0.0, 1.0);
    const double maxPosition =
        std::max<double>(range.minimum, static_cast<double>(range.maximum) - range.pageSize + 1);
    return static_cast<int>(std::floor(range.minimum + fraction * (maxPosition - range.minimum) + 0.5));
}

// Captions

const VoFont& VoHostStyle::GetCaptionFont(const VoControl& control) const {
    if (control.GetControlType() == VoControlType::kWindow ||
        control.GetCaptionType() == VoCaptionType::kNormal)
        return *VoGetTableRow(fonts_, VoStdFont::kBold);
    return control.GetCaptionType() == VoCaptionType::kSmall ? *smallBoldFont_
                                                             : *VoGetTableRow(fonts_, VoStdFont::kLarge1);
}

VoRect VoHostStyle::GetCaptionContentRect(const VoControl& control) const {
    const int top = painter_.Scale(2), bottom = top + GetCaptionHeight(control) - 1,
              width = control.GetCurrentSize().x;
    if (control.GetControlType() == VoControlType::kWindow)
        return {painter_.Scale(8), top, width - painter_.Scale(8) - 1, bottom};
    // Aligns the caption with the labels and controls below it.
    const Insets insets = GetInsets(control);
    return {insets.left + painter_.Scale(kTextMargin), top, width - insets.right - 1, bottom};
}

bool VoHostStyle::IsPointOnCaption(const VoControl& control, VoPoint point) {
    const VoRect row = GetCaptionContentRect(control);
    return GetCaptionHeight(control) != 0 &&
           VoRect{0, 0, control.GetCurrentSize().x - 1, row.bottom}.Contains(point);
}

std::vector<VoCaptionPart> VoHostStyle::GetCaptionParts(const VoControl& control) {
    using Action = VoCaptionPart::Action;
    std::vector<VoCaptionPart> parts;
    if (GetCaptionHeight(control) == 0)
        return parts;
    const bool isWindow = control.GetControlType() == VoControlType::kWindow;
    const VoControlOptions& options = control.GetOptions();
    for (const auto& button : control.GetCaptionButtons())
        parts.push_back({.button = button.get()});
    if (control.ShowsHelpButton())
        parts.push_back({Action::kHelp});
    if (options.isCollapsible)
        parts.push_back({Action::kCollapse});
    if (isWindow && VoGetDesktop().CanMinimize(control))
        parts.push_back({Action::kMinimize});
    if (isWindow && !options.hasFixedBounds && (options.isResizableX || options.isResizableY))
        parts.push_back({Action::kMaximize});
    if (isWindow)
        parts.push_back({Action::kClose});

    const VoRect row = GetCaptionContentRect(control);
    const auto getWidth = [&](const VoCaptionPart& part) {
        const int width = painter_.Scale(isWindow ? kWindowCaptionPartWidth : kCaptionPartSize);
        const bool hasText =
            part.button && !std::holds_alternative<VoStdIcon>(part.button->GetContent().image);
        return hasText ? std::max(width, smallBoldFont_->GetTextWidth(part.button->GetContent().GetText()) +
                                             painter_.Scale(kCaptionPartSpacing))
                       : width;
    };
    const int height = std::min(painter_.Scale(isWindow ? kRowHeight : kCaptionPartSize), row.GetHeight());
    int right = row.right;
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
        if (part->button && part->button->IsLastInGroup())
            right -= painter_.Scale(kCaptionGroupSpacing);
        const int width = getWidth(*part), top = row.top + (row.GetHeight() - height) / 2;
        part->rectangle = {right - width + 1, top, right, top + height - 1};
        right -= width + painter_.Scale(isWindow ? 0 : kCaptionPartSpacing);
    }
    return parts;
}

bool VoHostStyle::FilterEvent(VoControl& control, const VoInputEvent& event) {
    if (VoHostStyleBase::FilterEvent(control, event))
        return true;
    const bool isTitleDoubleClick = event.kind == VoInputKind::kLeftDoubleClick && control.IsWindow() &&
                                    IsPointOnCaption(control, event.point) &&
                                    !control.GetOptions().hasFixedBounds;
    if (isTitleDoubleClick)
        VoToggleMaximized(control);
    return isTitleDoubleClick;
}

void VoHostStyle::GetWindowShape(const VoControl& window, VoAlphaMask& shape) {
    const VoPoint size = window.GetCurrentSize();
    const bool fillsScreen = window.IsWindowMaximized();
    const int unscaledRadius = fillsScreen                                         ? 0
                               : window.GetControlType() == VoControlType::kWindow ? kWindowRadius
                                                                                   : kMenuRadius;
    const int radius = std::min({painter_.Scale(unscaledRadius), size.x / 2, size.y / 2});
    const VoAlphaMask& corners = painter_.GetCornerMask(radius, radius);
    shape.Resize(size.x, size.y, 255);
    for (int y = 0; y < 2 * radius; ++y)
        for (int x = 0; x < 2 * radius; ++x)
            shape.SetCoverage(x < radius ? x : x + size.x - 2 * radius,
                              y < radius ? y : y + size.y - 2 * radius, corners.GetCoverage(x, y));
}
