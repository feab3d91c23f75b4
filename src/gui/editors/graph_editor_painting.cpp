/*
 * Paints the graph editor in layers: first the graphs, then the axis lines and grids over them,
 * then the read-out, and last the rectangle of a zoom drag. Each axis is painted on its own,
 * either with the marks of its renderer or with equally spaced numbers. Both ways end in
 * PaintGridLine, so their lines look the same. Pixel positions come from graphArea_, which has to
 * be up to date before painting; an empty area paints nothing. Painting changes no state of the
 * editor.
 */
#include "core/rounding.h"
#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/scoped_clip_rect.h"
#include "graphics/text_layout.h"
#include "gui/content/content_layout.h"
#include "gui/editors/axis_renderer.h"
#include "gui/editors/graph_editor.h"

namespace {

// With 4 parts there are three minor lines between two major ones.
constexpr int kSubdivisions = 4; ///< parts into which the grid divides the space between two labels
// Unscaled width; each use passes it through ScaleWidth.
constexpr int kLabelGap = 10;
constexpr int kMaxLabelIntervals = 256; ///< enough for any screen; limits the work for extremely long axes

} // namespace

// Colors for one paint pass. The axis lines and numbers derive from the shape color, but the grid
// uses its inverse, and the minor lines get a third of the alpha value of the major ones.
struct VoGraphEditor::GridColors {
    explicit GridColors(VoColor shape)
        : axis(shape.WithScaledAlpha(150)), majorGrid(VoInvertColor(shape).WithScaledAlpha(30)),
          minorGrid(VoInvertColor(shape).WithScaledAlpha(10)) {}

    VoColor axis;
    VoColor majorGrid;
    VoColor minorGrid;
};

void VoGraphEditor::PaintContent(VoDrawer& drawer) const {
    if (graphArea_.IsEmpty())
        return;
    // A link becomes null when its graph is destroyed, because the editor doesn't own the graphs.
    // Hidden graphs stay in the list and are skipped here.
    for (const VoLink<VoGraph>& graph : graphs_)
        if (graph && graph->isVisible)
            graph->Draw(*this, drawer);
    const GridColors colors(drawer.GetStyleValue(VoStdColor::kShape));
    drawer.FillRectangle({graphArea_.left, graphArea_.top, graphArea_.left, graphArea_.bottom}, colors.axis,
                         VoBlendMode::kAlphablend);
    drawer.FillRectangle({graphArea_.left, graphArea_.bottom, graphArea_.right, graphArea_.bottom},
                         colors.axis, VoBlendMode::kAlphablend);
    PaintGrid(drawer, colors, kX);
    PaintGrid(drawer, colors, kY);
    if (showsReadOut_)
        PaintReadOut(drawer);
    if (dragMode_ == DragMode::kZoom) {
        // The drag is stored in fractions of the axes, so the axes are requested without a value
        // range. The rectangle thus stays on the same values if the view or the size changes
        // during the drag. Its corners are in drag order and are sorted by
        // VoDrawSelectionRectangle.
        const VoGraphAxis x = GetAxis(kX), y = GetAxis(kY);
        VoDrawSelectionRectangle(drawer,
                                 {VoRound<int>(x.ToPixel(dragStart_.x)),
                                  VoRound<int>(y.ToPixel(dragStart_.y)), VoRound<int>(x.ToPixel(dragEnd_.x)),
                                  VoRound<int>(y.ToPixel(dragEnd_.y))},
                                 VoStdColor::kBlue);
    }
}

void VoGraphEditor::PaintGrid(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const {
    const VoValueRange& visible = GetViewRange(axis);
    // The tolerance is needed because zooming and scrolling leave rounding errors in the
    // fractions. A view from 0.2 to 0.7 isn't the whole range, so even an axis with a renderer
    // then gets numbers.
    const bool isWholeRange =
        std::abs(visible.first) < kVoNegligible && std::abs(visible.last - 1) < kVoNegligible;
    if (GetAxisState(axis).renderer && isWholeRange)
        PaintGridWithMarks(drawer, colors, axis);
    else
        PaintGridWithNumbers(drawer, colors, axis);
}

// The line is one pixel thick at `pixel` on `axis`, and spans the whole graph area along the other
// axis.
void VoGraphEditor::PaintGridLine(VoDrawer& drawer, VoColor color, VoAxis axis, int pixel) const {
    drawer.FillRectangle(VoMakeRect(axis, {pixel, pixel}, VoGetComponent(graphArea_, VoGetOtherAxis(axis))),
                         color, VoBlendMode::kAlphablend);
}

/// Draws the labels of the axis renderer, and grid lines at their positions.
void VoGraphEditor::PaintGridWithMarks(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const {
    const VoRect controlRect = GetControlRect();
    const VoRect labelArea =
        axis == kX ? VoRect{graphArea_.left, graphArea_.bottom + 1, graphArea_.right, controlRect.bottom}
                   : VoRect{controlRect.left, graphArea_.top, graphArea_.left - 4, graphArea_.bottom};
    // The renderer decides which labels fit. The results are used in their order, with neighboring
    // entries as the ends of one grid interval.
    const VoVector<VoVisibleAxisMark> marks =
        GetAxisState(axis).renderer->Layout(drawer, labelArea, axis, ScaleWidth(kLabelGap));
    for (std::size_t i = 0; i < marks.size(); ++i) {
        VoContentDataRef content = marks[i].mark->label;
        VoContentData& label = content.Edit();
        label.textColor = colors.axis.ToARGB();
        if (axis == kY)
            label.alignment = VoAlignment::kRightCenter;
        VoDrawContent(label, drawer, marks[i].labelRect);
        // The first and the last mark get a label but no major line; only the marks between them
        // do.
        if (i > 0 && i + 1 < marks.size())
            PaintGridLine(drawer, colors.majorGrid, axis, marks[i].pixel);
        // Divides the space between the previous mark and this one. Marks at pixels 100 and 140
        // give lines at 110, 120 and 130. Multiplying before dividing keeps the rounding error
        // below one pixel, and a negative distance works too. The first mark has no predecessor,
        // so the loop ends at once for it.
        for (int j = 1; i > 0 && j < kSubdivisions; ++j)
            PaintGridLine(drawer, colors.minorGrid, axis,
                          marks[i - 1].pixel + (marks[i].pixel - marks[i - 1].pixel) * j / kSubdivisions);
    }
}

/// Formats equally spaced values, including both ends of the range. Uses as many decimals as are needed to
/// distinguish neighboring labels.
VoVector<VoString> VoGraphEditor::FormatDistinctLabels(VoAxis axis, const VoValueRange& values,
                                                       int intervalCount) const {
    // Bounds the search, because a formatter may return equal texts however many decimals it is
    // asked for.
    constexpr int kMaxDecimals = 9;
    const auto format = [&](int decimals) {
        VoVector<VoString> texts;
        // Returns one text more than there are intervals. `intervalCount` must be at least 1,
        // because it is the divisor.
        for (int i = 0; i <= intervalCount; ++i)
            texts.push_back(
                FormatValue(axis, values.Interpolate(static_cast<double>(i) / intervalCount), decimals));
        return texts;
    };
    // Only neighbors are compared. With whole percentages, the values 0.501, 0.502 and 0.503 all
    // read 50, so the next pass tries one more decimal and gets 50.1, 50.2 and 50.3.
    for (int decimals = 0; decimals <= kMaxDecimals; ++decimals)
        if (VoVector<VoString> texts = format(decimals); std::ranges::adjacent_find(texts) == texts.end())
            return texts;
    // No number of decimals separates the labels, so the short texts are used. The caller leaves
    // out repeated inner ones.
    return format(0);
}

/// Draws equally spaced numbers and a grid that matches them.
void VoGraphEditor::PaintGridWithNumbers(VoDrawer& drawer, const GridColors& colors, VoAxis axis) const {
    const VoRange axisPixels = VoGetComponent(graphArea_, axis);
    // The last pixel belongs to the area, hence the 1.
    const int extent = axisPixels.last - axisPixels.first + 1;
    const VoPoint spacing = GetLabelSpacing();
    const int labelSpacing = VoGetComponent(spacing, axis),
              otherLabelSpacing = VoGetComponent(spacing, VoGetOtherAxis(axis));
    // Converts a grid index to a pixel. The vertical axis counts upwards from the bottom: with an
    // extent of 400, index 1 of 4 lies 100 pixels right of the left edge or 100 above the bottom
    // edge. The 64-bit product can't overflow for long axes. Callers pass only indexes strictly
    // between the ends.
    const auto getPixel = [&](int index, int intervals) {
        const int offset = static_cast<int>(std::int64_t{extent} * index / intervals);
        return axis == kX ? axisPixels.first + offset : axisPixels.last - offset;
    };

    // The count is 0 if the area is shorter than one label spacing. Then only the two end labels
    // are drawn, without grid lines.
    int intervalCount = std::min(extent / labelSpacing, kMaxLabelIntervals);
    if (GetAxisState(axis).hasLabels) {
        const VoRect controlRect = GetControlRect();
        const VoValueRange values = GetRange(axis).GetSubrange(GetViewRange(axis));
        const VoFont& font = drawer.GetFont(VoStdFont::kSmall);
        const auto drawLabel = [&](const VoString& text, VoRect box, unsigned flags) {
            // Right-aligned text that is too long would begin to the left of the box, and its minus sign
            // would be cut off. Therefore the box is extended to the right.
            box.right = std::max(box.right, box.left + font.GetTextWidth(text) - 1);
            drawer.DrawText(font, box, text, flags | kVoTextSingleLine, colors.axis,
                            VoBlendMode::kAlphablend);
        };
        const VoRect labelArea =
            axis == kX ? VoRect{graphArea_.left, graphArea_.bottom + 1, graphArea_.right, controlRect.bottom}
                       : VoRect{controlRect.left, graphArea_.top, graphArea_.left - 4, graphArea_.bottom};
        // At least one interval is needed for the two end labels, and to avoid a division by zero
        // in the formatting.
        VoVector<VoString> texts = FormatDistinctLabels(axis, values, std::max(intervalCount, 1));
        // Checks a horizontal axis from left to right. The end labels touch the edges of the area,
        // while the inner ones are centered on their lines. If the first label ends at 30 and the
        // gap is 10, the next may start at 40: a label 24 pixels wide centered at 50 would start
        // at 38 and doesn't fit. With a single interval there are no inner labels to check.
        const auto doLabelsFit = [&] {
            const int gap = ScaleWidth(kLabelGap);
            int freeFrom = labelArea.left + font.GetTextWidth(texts.front()) + gap;
            const int freeTo = labelArea.right - font.GetTextWidth(texts.back()) - gap;
            for (int i = 1; i < intervalCount; ++i) {
                const int pixel = getPixel(i, intervalCount), halfWidth = font.GetTextWidth(texts[i]) / 2;
                if (pixel - halfWidth < freeFrom || pixel + halfWidth > freeTo)
                    return false;
                freeFrom = pixel + halfWidth + gap;
            }
            return true;
        };
        // Fewer intervals change the values between the ends, so the texts are formatted again for
        // each attempt. The reduced count also applies to the grid below, which keeps lines and
        // labels together.
        while (axis == kX && intervalCount > 1 && !doLabelsFit())
            texts = FormatDistinctLabels(axis, values, --intervalCount);
        // The first text belongs to the start of the visible range, which is at the left or at the
        // bottom.
        drawLabel(texts.front(), labelArea,
                  axis == kX ? kVoTextLeft | kVoTextMiddle : kVoTextRight | kVoTextBottom);
        drawLabel(texts.back(), labelArea,
                  axis == kX ? kVoTextRight | kVoTextMiddle : kVoTextRight | kVoTextTop);
        for (int i = 1; i < intervalCount; ++i) {
            const int pixel = getPixel(i, intervalCount);
            if (texts[i] == texts[i - 1]) // skips repeated numbers
                continue;
            if (axis == kX)
                drawLabel(texts[i],
                          {pixel - labelSpacing, labelArea.top, pixel + labelSpacing, labelArea.bottom},
                          kVoTextCentered | kVoTextMiddle);
            else
                drawLabel(texts[i],
                          {labelArea.left, pixel - labelSpacing, labelArea.right, pixel + labelSpacing},
                          kVoTextRight | kVoTextMiddle);
        }
    }

    // If labels need more space along this axis than along the other, each label interval gets
    // several major cells, so that the cells of both axes have similar sizes. Spacings of 90 and
    // 40 give 90 / 40 = 2 cells, so 4 label intervals make 4 * 2 * 4 = 32 steps. Step 8 of 32
    // falls on the same pixel as label 1 of 4.
    const int lineCount = intervalCount * std::max(labelSpacing / otherLabelSpacing, 1) * kSubdivisions;
    for (int i = 1; i < lineCount; ++i)
        PaintGridLine(drawer, i % kSubdivisions == 0 ? colors.majorGrid : colors.minorGrid, axis,
                      getPixel(i, lineCount));
}

void VoGraphEditor::PaintReadOut(VoDrawer& drawer) const {
    const VoPoint cursor = GetCursorPosition();
    // A child control under the mouse, such as a zoomer, suppresses the read-out.
    if (IsHovered() && graphArea_.Contains(cursor) && !ChildAt(cursor))
        DrawPointLabel(drawer,
                       FormatPoint(GetAxis(kX, GetRange(kX)).ToValue(cursor.x),
                                   GetAxis(kY, GetRange(kY)).ToValue(cursor.y)),
                       drawer.GetStyleValue(VoStdColor::kShape));
}

void VoGraphEditor::DrawPointLabel(VoDrawer& drawer, const VoString& text, VoColor color) const {
    constexpr int kMaxTextWidth = 1000;
    const VoPoint size = VoMeasureText(VoPlainTextSource(text, GetFont()), kMaxTextWidth, 0);
    const int height = std::max(ScaleHeight(30), size.y), distance = ScaleWidth(20);
    const VoPoint cursor = GetCursorPosition();
    // Centers the label vertically on the mouse, then keeps it inside the graph area. With the
    // bottom at 200, a height of 30 and the mouse at 190, the top moves from 175 to 169. If the
    // area is too low for the label, the top edge takes precedence.
    int top = std::max(cursor.y - height / 2, graphArea_.top + 1);
    if (top + height >= graphArea_.bottom)
        top = std::max(graphArea_.bottom - 1 - height, graphArea_.top + 1);
    VoRect textRect = {0, top, 0, top + height};
    const bool isRightHalf = cursor.x > (graphArea_.left + graphArea_.right) / 2;
    // The text is aligned to the side near the mouse, and its box reaches far beyond the opposite
    // edge, so that the box doesn't limit the text. The limits matter when the mouse is outside
    // the graph area, for example during a drag.
    if (isRightHalf) {
        textRect.right = std::min(cursor.x - distance, graphArea_.right);
        textRect.left = graphArea_.left - kMaxTextWidth;
    } else {
        textRect.left = std::max(cursor.x + distance, graphArea_.left);
        textRect.right = graphArea_.right + kMaxTextWidth;
    }

    // Draws a background behind the text, so that the text is readable over any graph.
    const bool isLight = color.red + color.green + color.blue > 3 * 128;
    const VoColor backgroundColor = isLight ? drawer.GetStyleValue(VoStdColor::kDark) : VoInvertColor(color);
    const VoPoint margin = {ScaleWidth(4), ScaleHeight(2)};
    // Repeats the alignment of the text with its measured size, because the box is much wider than
    // the text. A right edge of 480 and a width of 60 give a background from 421 to 480, before
    // the margins.
    const int left = isRightHalf ? textRect.right - size.x + 1 : textRect.left;
    const int textTop = top + (height - size.y) / 2;
    drawer.FillRoundRect(
        {left - margin.x, textTop - margin.y, left + size.x - 1 + margin.x, textTop + size.y - 1 + margin.y},
        margin.x, backgroundColor.WithAlpha(235), VoBlendMode::kAlphablend);
    drawer.DrawText(GetFont(), textRect, text, (isRightHalf ? kVoTextRight : kVoTextLeft) | kVoTextMiddle,
                    color, VoBlendMode::kAlphablend);
}

void VoDrawSelectionRectangle(VoDrawer& drawer, const VoRect& corners, VoStdColor color) {
    // A drag to the upper left delivers the corners reversed: 80, 90, 20, 30 becomes 20, 30, 80,
    // 90.
    const VoRect rectangle = {std::min(corners.left, corners.right), std::min(corners.top, corners.bottom),
                              std::max(corners.left, corners.right), std::max(corners.top, corners.bottom)};
    const VoColor frame = drawer.GetStyleValue(color);
    drawer.FillRectangle(rectangle, frame.WithScaledAlpha(50), VoBlendMode::kAlphablend);
    drawer.DrawRectangle(rectangle, frame, VoBlendMode::kAlphablend);
}
