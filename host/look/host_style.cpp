#include "host/look/host_style.h"

#include "graphics/style_metric.h"
#include "host/look/icons.h"

namespace {

/// In the order of `VoStdFont`; sizes are pixels.
constexpr struct {
    const char* file;
    int size;
} kFonts[] = {
    {"Inter-Regular.otf", 13},       {"Inter-SemiBold.otf", 13}, {"Inter-Italic.otf", 13},
    {"InterDisplay-Medium.otf", 11}, {"Inter-SemiBold.otf", 15}, {"Inter-SemiBold.otf", 18},
    {"InterDisplay-Medium.otf", 24},
};

/// In the order of `VoStyleMetric`.
constexpr int kMetrics[] = {
    4,   2,     // spaces of layouts and of scroll bars in them
    6,   2,     // between text and picture
    2,   2,     // around contents
    22,  14,    // rows of lists and their boxes
    22,  14,    // those of trees
    255, 97,    // opacity of pictures, enabled and disabled
    10,  10, 0, // left and right of a tab's text, overlap
    8,   8,  0, // those of a menu bar
    20,         // from a check box to its text
    16,  16,    // icons
    32,  32,    // bitmaps
    6,   6,     // splitters
    4,   4,     // window borders
};

/// What each type of control needs around its client area, and its size when nothing asks for more.
struct TypeMeasures {
    int left = 0, top = 0, right = 0, bottom = 0;
    int width = 0, height = 0;
};
constexpr int kRow = 22;   ///< height of whatever stands in a row of controls
constexpr int kField = 96; ///< width in which values and texts can be read

constexpr TypeMeasures GetMeasures(VoControlType type) {
    switch (type) {
    case VoControlType::kWindow:
        return {8, 8, 8, 8};
    case VoControlType::kPanel:
        return {6, 6, 6, 6};
    case VoControlType::kButton:
    case VoControlType::kCaptionButton:
        return {4, 1, 4, 1, 0, kRow};
    case VoControlType::kCheckBox:
    case VoControlType::kStatic:
        return {0, 0, 0, 0, 0, kRow};
    case VoControlType::kTracker:
    case VoControlType::kRotator:
    case VoControlType::kProgressBar:
        return {6, 1, 6, 1, kField, kRow};
    case VoControlType::kSwitcher:
        return {6, 1, 2, 1, kField, kRow};
    case VoControlType::kEdit:
        return {6, 1, 2, 1, kField, kRow};
    case VoControlType::kHorizontalScrollBar:
        return {0, 0, 0, 0, 30, 10};
    case VoControlType::kVerticalScrollBar:
        return {0, 0, 0, 0, 10, 30};
    case VoControlType::kListBox:
    case VoControlType::kTreeControl:
        return {2, 2, 2, 2, kField, 3 * kRow + 4};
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

constexpr int kWindowCaption = 26;
constexpr int kSmallCaption = 18, kNormalCaption = 24, kLargeCaption = 30;
constexpr int kPartSize = 16, kWindowPartWidth = 24; ///< buttons in captions
constexpr int kPartGap = 4, kGroupGap = 8;
constexpr int kContentBorder = 2; ///< left of labels

} // namespace

VoHostStyle::VoHostStyle(double scale, const VoPalette& palette) : palette_(palette), brush_(scale) {
    for (std::size_t i = 0; i < std::size(fonts_); ++i) {
        const auto& [file, size] = VoRowOf(kFonts, static_cast<VoStdFont>(i));
        fonts_[i] = std::make_unique<VoHostFont>(file, brush_.Scale(size));
    }
    smallBold_ = std::make_unique<VoHostFont>("Inter-SemiBold.otf", brush_.Scale(11));
}

int VoHostStyle::GetMetric(VoStyleMetric metric) {
    const int value = VoRowOf(kMetrics, metric);
    const bool isOpacity = metric == VoStyleMetric::kAlphaEnabled || metric == VoStyleMetric::kAlphaDisabled;
    return isOpacity ? value : brush_.Scale(value);
}

VoColor VoHostStyle::GetValue(VoStdColor color, const VoControl* control, std::uint8_t visualState) {
    const VoColor colors[] = {palette_.text, palette_.light, palette_.hovered, palette_.frame,
                              palette_.well, palette_.red,   palette_.green,   palette_.blue};
    const VoColor result = VoRowOf(colors, color);
    if (color != VoStdColor::kText)
        return result;
    if ((visualState & kVoStateEnabled) == 0)
        return result.WithAlpha(palette_.disabledAlpha);
    // Labels step back behind what they name. A text that fills its parent is no label.
    const bool isLabel = control && control->GetControlType() == VoControlType::kStatic &&
                         control->GetParent() && control->GetParent()->GetClientControl() != control;
    return isLabel ? result.WithAlpha(palette_.quietAlpha) : result;
}

// Pictures

const VoBitmap& VoHostStyle::GetStdIcon(VoStdIcon icon, const VoControl* control, std::uint8_t) {
    const VoControlFace face = control ? control->GetFace() : VoControlFace();
    const IconTone tone = face.isSwitched ? IconTone::kLight
                          : face.isSwitch ? IconTone::kQuiet
                                          : IconTone::kNormal;
    auto [place, isNew] = icons_.try_emplace({icon, tone});
    if (isNew) {
        const VoColor color = tone == IconTone::kLight   ? palette_.light
                              : tone == IconTone::kQuiet ? palette_.text.WithAlpha(palette_.disabledAlpha)
                                                         : palette_.text.WithAlpha(palette_.iconAlpha);
        VoMakeIconMask(icon, GetMetric(VoStyleMetric::kMaxStdIconSizeX)).RenderToBitmap(place->second, color);
    }
    return place->second;
}

const VoBitmap& VoHostStyle::GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) {
    auto [place, isNew] = bitmaps_.try_emplace(bitmap);
    if (isNew)
        place->second = VoDrawStdBitmap(bitmap, GetMetric(VoStyleMetric::kMaxStdBitmapSizeX), palette_.light,
                                        palette_.raised);
    return place->second;
}

// Sizes

int VoHostStyle::GetCaptionHeight(const VoControl& control) const {
    if (control.GetControlType() == VoControlType::kMenu)
        return 0;
    if (control.GetControlType() == VoControlType::kWindow)
        return control.GetCaptionType() == VoCaptionType::kNone ? 0 : brush_.Scale(kWindowCaption);
    switch (control.GetCaptionType()) {
    case VoCaptionType::kSmall:
        return brush_.Scale(kSmallCaption);
    case VoCaptionType::kNormal:
        return brush_.Scale(kNormalCaption);
    case VoCaptionType::kLarge:
        return brush_.Scale(kLargeCaption);
    default:
        return 0;
    }
}

VoHostStyle::Frame VoHostStyle::GetFrame(const VoControl& control) const {
    const int caption = GetCaptionHeight(control);
    const bool isOnPanel = caption != 0 && control.GetControlType() == VoControlType::kControl;
    const TypeMeasures measures = GetMeasures(isOnPanel ? VoControlType::kPanel : control.GetControlType());
    const auto scale = [this](int length) {
        return length == 1 ? brush_.GetHairline() : brush_.Scale(length);
    };
    return {scale(measures.left), scale(measures.top) + caption, scale(measures.right),
            scale(measures.bottom)};
}

std::uint8_t VoHostStyle::GetTextShadow(const VoControl* control) {
    // The light numbers of graphs would get a dark blue fringe on the ground that graphs have.
    return control && control->GetControlType() == VoControlType::kControl ? 0 : palette_.textShadow;
}

int VoHostStyle::ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) {
    const Frame frame = GetFrame(control);
    return extent + (axis == VoAxis::kHorizontal ? frame.left + frame.right : frame.top + frame.bottom);
}

int VoHostStyle::OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) {
    return extent - ClientToOuterExtent(control, axis, 0);
}

VoPoint VoHostStyle::ComputeOuterSize(const VoControl& control, VoPoint clientSize) {
    return {ClientToOuterExtent(control, VoAxis::kHorizontal, clientSize.x),
            ClientToOuterExtent(control, VoAxis::kVertical, clientSize.y)};
}

VoPoint VoHostStyle::GetMinimalClientSize(const VoControl& control) {
    // Windows have room for the default size of all that lies in them.
    const VoPoint size = GetDefaultSize(control);
    VoPoint least = VoMax({}, {OuterToClientExtent(control, VoAxis::kHorizontal, size.x),
                               OuterToClientExtent(control, VoAxis::kVertical, size.y)});
    if (GetCaptionHeight(control) == 0)
        return least;
    const std::vector<VoCaptionPart> parts = GetCaptionParts(control);
    const int partsWidth =
        parts.empty() ? 0 : parts.back().rectangle.right - parts.front().rectangle.left + 1;
    least.x = std::max(least.x, GetCaptionFont(control).GetTextWidth(control.GetCaption()) + partsWidth +
                                    brush_.Scale(24));
    return least;
}

VoPoint VoHostStyle::GetDefaultSize(const VoControl& control) {
    const TypeMeasures measures = GetMeasures(control.GetControlType());
    return {brush_.Scale(measures.width), brush_.Scale(measures.height)};
}

VoPoint VoHostStyle::GetCollapsedSize(const VoControl& control) {
    const int caption = GetCaptionHeight(control);
    return {0, caption == 0
                   ? 0
                   : caption + brush_.Scale(control.GetControlType() == VoControlType::kWindow ? 8 : 4)};
}

// Places

VoRect VoHostStyle::ComputeClientArea(const VoControl& control, const VoRect& rectangle) {
    const Frame frame = GetFrame(control);
    return VoInset(rectangle, frame.left, frame.top, frame.right, frame.bottom);
}

VoRect VoHostStyle::GetClientRect(const VoControl& control, const VoRect& rectangle) {
    const VoControlType type = control.GetControlType();
    if (type == VoControlType::kButton) {
        // Pressed down, unless a line of light lies below.
        const VoControlFace face = control.GetFace();
        return rectangle + VoPoint{0, (face.isSwitched ? -1 : int{face.isHeld}) * brush_.GetHairline()};
    }
    // Buttons are higher than the text of an edit, which keeps clear of them and of the focus.
    if (type == VoControlType::kEdit)
        return VoInset(rectangle, 0, brush_.Scale(2), brush_.Scale(2), brush_.Scale(2));
    if (type != VoControlType::kTracker && type != VoControlType::kSwitcher)
        return rectangle;
    // Values are written in the middle of what they get: as much as they need, at one end.
    const int width =
        control.GetFont().GetTextWidth(control.GetShownText()) + 2 * brush_.Scale(kContentBorder);
    if (width >= rectangle.GetWidth())
        return rectangle;
    if (type == VoControlType::kSwitcher)
        return {rectangle.left, rectangle.top, rectangle.left + width - 1, rectangle.bottom};
    const int above = brush_.GetHairline(); // over the line of light
    return {rectangle.right - width + 1, rectangle.top - above, rectangle.right, rectangle.bottom - above};
}

VoRect VoHostStyle::GetValueArea(const VoControl& control) const {
    return VoInset(control.GetOwnRect(),
                   brush_.Scale((control.GetVisualState() & kVoStateFocused) != 0 ? 3 : 2));
}

double VoHostStyle::GetTrackerPosition(const VoControl& tracker, int x) {
    const VoRect area = GetValueArea(tracker);
    return std::clamp(static_cast<double>(x - area.left) / std::max(area.GetWidth() - 1, 1), 0.0, 1.0);
}

VoRect VoHostStyle::GetTrackerRect(const VoControl& tracker) {
    constexpr int kNarrow = 128; // needed as a whole to be dragged
    if (tracker.GetShownSize().x < brush_.Scale(kNarrow))
        return {};
    VoRect text = tracker.GetClientRect();
    text.left = std::max(text.left, tracker.GetShownSize().x * 3 / 5);
    return text;
}

VoRange VoHostStyle::GetThumb(const VoControl& scrollBar) const {
    const VoAxis axis = VoGetBarAxis(scrollBar);
    const int length = VoAlong(scrollBar.GetShownSize(), axis);
    const VoControlFace face = scrollBar.GetFace();
    const int least = std::min(brush_.Scale(20), length);
    const int thumb = std::clamp(static_cast<int>((face.last - face.first) * length), least, length);
    // A thumb that is longer than its share travels less far.
    const double hidden = 1 - (face.last - face.first);
    const double share = hidden > 0 ? std::min(face.first / hidden, 1.0) : 0;
    const int start = static_cast<int>(std::lround(share * (length - thumb)));
    return {start, start + thumb - 1};
}

int VoHostStyle::GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                                      const VoInputEvent& event) {
    if (event.kind == VoInputKind::kRelease)
        return range.position;
    const VoAxis axis = VoGetBarAxis(scrollBar);
    const int place = VoAlong(event.point, axis);
    const VoRange thumb = GetThumb(scrollBar);
    const int length = thumb.last - thumb.first + 1;
    if (event.kind != VoInputKind::kMove) // beside the thumb, its middle comes to the mouse
        thumbGrab_ = thumb.Contains(place) ? place - thumb.first : length / 2;
    const int way = VoAlong(scrollBar.GetShownSize(), axis) - length;
    if (way <= 0)
        return range.position;
    const double share = std::clamp(static_cast<double>(place - thumbGrab_) / way, 0.0, 1.0);
    const double last = std::max<double>(range.minimum, static_cast<double>(range.maximum) - range.page + 1);
    return static_cast<int>(std::floor(range.minimum + share * (last - range.minimum) + 0.5));
}

// Captions

const VoFont& VoHostStyle::GetCaptionFont(const VoControl& control) const {
    if (control.GetControlType() == VoControlType::kWindow ||
        control.GetCaptionType() == VoCaptionType::kNormal)
        return *VoRowOf(fonts_, VoStdFont::kBold);
    return control.GetCaptionType() == VoCaptionType::kSmall ? *smallBold_
                                                             : *VoRowOf(fonts_, VoStdFont::kLarge1);
}

VoRect VoHostStyle::GetCaptionRow(const VoControl& control) const {
    const int top = brush_.Scale(2), bottom = top + GetCaptionHeight(control) - 1,
              width = control.GetShownSize().x;
    if (control.GetControlType() == VoControlType::kWindow)
        return {brush_.Scale(8), top, width - brush_.Scale(8) - 1, bottom};
    // In line with the labels and controls below it.
    const Frame frame = GetFrame(control);
    return {frame.left + brush_.Scale(kContentBorder), top, width - frame.right - 1, bottom};
}

bool VoHostStyle::IsPointOnCaption(const VoControl& control, VoPoint point) {
    const VoRect row = GetCaptionRow(control);
    return GetCaptionHeight(control) != 0 &&
           VoRect{0, 0, control.GetShownSize().x - 1, row.bottom}.Contains(point);
}

std::vector<VoCaptionPart> VoHostStyle::GetCaptionParts(const VoControl& control) {
    using Action = VoCaptionPart::Action;
    std::vector<VoCaptionPart> parts;
    if (GetCaptionHeight(control) == 0)
        return parts;
    const bool isWindow = control.GetControlType() == VoControlType::kWindow;
    const VoControlOptions& options = control.Options();
    for (const auto& button : control.GetCaptionButtons())
        parts.push_back({.button = button.get()});
    if (control.ShowsHelpButton())
        parts.push_back({Action::kHelp});
    if (options.isCollapsable)
        parts.push_back({Action::kCollapse});
    if (isWindow && VoGetDesktop().CanMinimize(control))
        parts.push_back({Action::kMinimize});
    if (isWindow && !options.isFixed && (options.isResizableX || options.isResizableY))
        parts.push_back({Action::kMaximize});
    if (isWindow)
        parts.push_back({Action::kClose});

    const VoRect row = GetCaptionRow(control);
    const auto getWidth = [&](const VoCaptionPart& part) {
        const int width = brush_.Scale(isWindow ? kWindowPartWidth : kPartSize);
        const bool hasText =
            part.button && !std::holds_alternative<VoStdIcon>(part.button->GetContent().image);
        return hasText ? std::max(width, smallBold_->GetTextWidth(part.button->GetContent().GetText()) +
                                             brush_.Scale(kPartGap))
                       : width;
    };
    const int height = std::min(brush_.Scale(isWindow ? kRow : kPartSize), row.GetHeight());
    int right = row.right;
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
        if (part->button && part->button->EndsGroup())
            right -= brush_.Scale(kGroupGap);
        const int width = getWidth(*part), top = row.top + (row.GetHeight() - height) / 2;
        part->rectangle = {right - width + 1, top, right, top + height - 1};
        right -= width + brush_.Scale(isWindow ? 0 : kPartGap);
    }
    return parts;
}

bool VoHostStyle::FilterEvent(VoControl& control, const VoInputEvent& event) {
    if (VoHostStyleBase::FilterEvent(control, event))
        return true;
    const bool isTitleDoubleClick = event.kind == VoInputKind::kDoubleClick && control.IsWindow() &&
                                    IsPointOnCaption(control, event.point) && !control.Options().isFixed;
    if (isTitleDoubleClick)
        VoToggleMaximized(control);
    return isTitleDoubleClick;
}

void VoHostStyle::GetWindowShape(const VoControl& window, VoAlphaMask& shape) {
    const VoPoint size = window.GetShownSize();
    const bool fillsScreen = window.IsWindowMaximized();
    const int designed = fillsScreen                                         ? 0
                         : window.GetControlType() == VoControlType::kWindow ? kWindowRadius
                                                                             : kMenuRadius;
    const int radius = std::min({brush_.Scale(designed), size.x / 2, size.y / 2});
    const VoAlphaMask& corners = brush_.GetCorners(radius, radius);
    shape.Resize(size.x, size.y, 255);
    for (int y = 0; y < 2 * radius; ++y)
        for (int x = 0; x < 2 * radius; ++x)
            shape.SetValue(x < radius ? x : x + size.x - 2 * radius, y < radius ? y : y + size.y - 2 * radius,
                           corners.GetValue(x, y));
}
