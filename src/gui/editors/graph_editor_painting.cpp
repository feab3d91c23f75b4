#include "core/rounding.h"
#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/scoped_clip_rect.h"
#include "graphics/text_layout.h"
#include "gui/content/content_layout.h"
#include "gui/editors/axis_renderer.h"
#include "gui/editors/graph_editor.h"

namespace {

constexpr int kSubdivisions = 4; ///< of the grid, from label to label
constexpr int kLabelGap = 10;
constexpr int kMostParts = 256; ///< between numbers: an axis with more is longer than any screen

} // namespace

struct VoGraphEditor::Colors {
    explicit Colors(VoColor shape)
        : axis(shape.Faded(150)), majorGrid(VoGetContrast(shape).Faded(30)),
          minorGrid(VoGetContrast(shape).Faded(10)) {}

    VoColor axis;
    VoColor majorGrid;
    VoColor minorGrid;
};

void VoGraphEditor::PaintContent(VoDrawer& drawer) const {
    if (area_.IsEmpty())
        return;
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph && graph->isShown)
            graph->Draw(*this, drawer);
    const Colors colors(drawer.GetStyleValue(VoStdColor::kShape));
    drawer.FillRectangle({area_.left, area_.top, area_.left, area_.bottom}, colors.axis,
                         VoBlendMode::kAlphablend);
    drawer.FillRectangle({area_.left, area_.bottom, area_.right, area_.bottom}, colors.axis,
                         VoBlendMode::kAlphablend);
    PaintGrid(drawer, colors, kX);
    PaintGrid(drawer, colors, kY);
    if (showsReadOut_)
        PaintReadOut(drawer);
    if (drag_ == Drag::kZoom) {
        const VoGraphAxis x = GetAxis(kX), y = GetAxis(kY);
        VoDrawSelectionRectangle(drawer,
                                 {VoRound<int>(x.ToPixel(anchor_.x)), VoRound<int>(y.ToPixel(anchor_.y)),
                                  VoRound<int>(x.ToPixel(corner_.x)), VoRound<int>(y.ToPixel(corner_.y))},
                                 VoStdColor::kBlue);
    }
}

void VoGraphEditor::PaintGrid(VoDrawer& drawer, const Colors& colors, VoAxis axis) const {
    const VoSpan& visible = GetVisible(axis);
    const bool isWhole = std::abs(visible.first) < kVoNothing && std::abs(visible.last - 1) < kVoNothing;
    if (GetScale(axis).renderer && isWhole)
        PaintMarks(drawer, colors, axis);
    else
        PaintNumbers(drawer, colors, axis);
}

void VoGraphEditor::PaintGridLine(VoDrawer& drawer, VoColor color, VoAxis axis, int place) const {
    drawer.FillRectangle(VoMakeRect(axis, {place, place}, VoAlong(area_, VoAcross(axis))), color,
                         VoBlendMode::kAlphablend);
}

/// The labels of an axis renderer, with the grid at its marks.
void VoGraphEditor::PaintMarks(VoDrawer& drawer, const Colors& colors, VoAxis axis) const {
    const VoRect whole = GetControlRect();
    const VoRect band = axis == kX ? VoRect{area_.left, area_.bottom + 1, area_.right, whole.bottom}
                                   : VoRect{whole.left, area_.top, area_.left - 4, area_.bottom};
    const VoVector<VoPlacedAxisMark> marks =
        GetScale(axis).renderer->Layout(drawer, band, axis, ScaleWidth(kLabelGap));
    for (std::size_t i = 0; i < marks.size(); ++i) {
        VoContentDataRef content = marks[i].mark->label;
        VoContentData& label = content.Edit();
        label.textColor = colors.axis.ToARGB();
        if (axis == kY)
            label.alignment = VoAlignment::kRightCenter;
        VoDrawContent(label, drawer, marks[i].label);
        if (i > 0 && i + 1 < marks.size())
            PaintGridLine(drawer, colors.majorGrid, axis, marks[i].pixel);
        for (int j = 1; i > 0 && j < kSubdivisions; ++j)
            PaintGridLine(drawer, colors.minorGrid, axis,
                          marks[i - 1].pixel + (marks[i].pixel - marks[i - 1].pixel) * j / kSubdivisions);
    }
}

/// The ends of the values and the numbers between them, with as many decimals as tell neighbours apart.
VoVector<VoString> VoGraphEditor::FormatApart(VoAxis axis, const VoSpan& values, int count) const {
    constexpr int kMostDecimals = 9;
    const auto format = [&](int decimals) {
        VoVector<VoString> texts;
        for (int i = 0; i <= count; ++i)
            texts.push_back(Format(axis, values.At(static_cast<double>(i) / count), decimals));
        return texts;
    };
    for (int decimals = 0; decimals <= kMostDecimals; ++decimals)
        if (VoVector<VoString> texts = format(decimals); std::ranges::adjacent_find(texts) == texts.end())
            return texts;
    return format(0);
}

/// Numbers at regular distances, with a regular grid.
void VoGraphEditor::PaintNumbers(VoDrawer& drawer, const Colors& colors, VoAxis axis) const {
    const VoRange along = VoAlong(area_, axis);
    const int extent = along.last - along.first + 1;
    const VoPoint distances = GetLabelDistance();
    const int distance = VoAlong(distances, axis), other = VoAlong(distances, VoAcross(axis));
    const auto placeAt = [&](int index, int parts) {
        const int offset = static_cast<int>(std::int64_t{extent} * index / parts);
        return axis == kX ? along.first + offset : along.last - offset;
    };

    int count = std::min(extent / distance, kMostParts);
    if (GetScale(axis).hasLabels) {
        const VoRect whole = GetControlRect();
        const VoSpan values = GetRange(axis).GetPart(GetVisible(axis));
        const VoFont& font = drawer.GetFont(VoStdFont::kSmall);
        const auto write = [&](const VoString& text, VoRect box, unsigned flags) {
            // A wide one rather comes near the axis than loses its sign.
            box.right = std::max(box.right, box.left + font.GetTextWidth(text) - 1);
            drawer.DrawText(font, box, text, flags | kVoTextSingleLine, colors.axis,
                            VoBlendMode::kAlphablend);
        };
        const VoRect band = axis == kX ? VoRect{area_.left, area_.bottom + 1, area_.right, whole.bottom}
                                       : VoRect{whole.left, area_.top, area_.left - 4, area_.bottom};
        VoVector<VoString> texts = FormatApart(axis, values, std::max(count, 1));
        const auto fitSideBySide = [&] {
            const int gap = ScaleWidth(kLabelGap);
            int freeFrom = band.left + font.GetTextWidth(texts.front()) + gap;
            const int freeTo = band.right - font.GetTextWidth(texts.back()) - gap;
            for (int i = 1; i < count; ++i) {
                const int place = placeAt(i, count), half = font.GetTextWidth(texts[i]) / 2;
                if (place - half < freeFrom || place + half > freeTo)
                    return false;
                freeFrom = place + half + gap;
            }
            return true;
        };
        while (axis == kX && count > 1 && !fitSideBySide())
            texts = FormatApart(axis, values, --count);
        write(texts.front(), band, axis == kX ? kVoTextLeft | kVoTextMiddle : kVoTextRight | kVoTextBottom);
        write(texts.back(), band, axis == kX ? kVoTextRight | kVoTextMiddle : kVoTextRight | kVoTextTop);
        for (int i = 1; i < count; ++i) {
            const int place = placeAt(i, count);
            if (texts[i] == texts[i - 1]) // the same everywhere
                continue;
            if (axis == kX)
                write(texts[i], {place - distance, band.top, place + distance, band.bottom},
                      kVoTextCentred | kVoTextMiddle);
            else
                write(texts[i], {band.left, place - distance, band.right, place + distance},
                      kVoTextRight | kVoTextMiddle);
        }
    }

    const int lines = count * std::max(distance / other, 1) * kSubdivisions;
    for (int i = 1; i < lines; ++i)
        PaintGridLine(drawer, i % kSubdivisions == 0 ? colors.majorGrid : colors.minorGrid, axis,
                      placeAt(i, lines));
}

void VoGraphEditor::PaintReadOut(VoDrawer& drawer) const {
    const VoPoint cursor = GetCursorPosition();
    if (IsHovered() && area_.Contains(cursor) && !ChildAt(cursor))
        DrawPointLabel(drawer,
                       FormatPoint(GetAxis(kX, GetRange(kX)).ToValue(cursor.x),
                                   GetAxis(kY, GetRange(kY)).ToValue(cursor.y)),
                       drawer.GetStyleValue(VoStdColor::kShape));
}

void VoGraphEditor::DrawPointLabel(VoDrawer& drawer, const VoString& text, VoColor color) const {
    constexpr int kFar = 1000;
    const VoPoint size = VoMeasureText(VoPlainText(text, GetFont()), kFar, 0);
    const int height = std::max(ScaleHeight(30), size.y), distance = ScaleWidth(20);
    const VoPoint cursor = GetCursorPosition();
    int top = std::max(cursor.y - height / 2, area_.top + 1);
    if (top + height >= area_.bottom)
        top = std::max(area_.bottom - 1 - height, area_.top + 1);
    VoRect box = {0, top, 0, top + height};
    const bool isRightHalf = cursor.x > (area_.left + area_.right) / 2;
    if (isRightHalf) {
        box.right = std::min(cursor.x - distance, area_.right);
        box.left = area_.left - kFar;
    } else {
        box.left = std::max(cursor.x + distance, area_.left);
        box.right = area_.right + kFar;
    }

    // On a plate, for there may be anything behind it.
    const bool isLight = color.red + color.green + color.blue > 3 * 128;
    const VoColor plate = isLight ? drawer.GetStyleValue(VoStdColor::kDark) : VoGetContrast(color);
    const VoPoint margin = {ScaleWidth(4), ScaleHeight(2)};
    const int left = isRightHalf ? box.right - size.x + 1 : box.left;
    const int first = top + (height - size.y) / 2;
    drawer.FillRoundRect(
        {left - margin.x, first - margin.y, left + size.x - 1 + margin.x, first + size.y - 1 + margin.y},
        margin.x, plate.WithAlpha(235), VoBlendMode::kAlphablend);
    drawer.DrawText(GetFont(), box, text, (isRightHalf ? kVoTextRight : kVoTextLeft) | kVoTextMiddle, color,
                    VoBlendMode::kAlphablend);
}

void VoDrawSelectionRectangle(VoDrawer& drawer, const VoRect& corners, VoStdColor color) {
    const VoRect rectangle = {std::min(corners.left, corners.right), std::min(corners.top, corners.bottom),
                              std::max(corners.left, corners.right), std::max(corners.top, corners.bottom)};
    const VoColor frame = drawer.GetStyleValue(color);
    drawer.FillRectangle(rectangle, frame.Faded(50), VoBlendMode::kAlphablend);
    drawer.DrawRectangle(rectangle, frame, VoBlendMode::kAlphablend);
}
