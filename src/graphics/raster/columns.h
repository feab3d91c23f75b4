#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

#include <algorithm>
#include <bit>
#include <utility>

/// Finds the horizontal runs of pixels in an area that is given by its columns, such as the area below a
/// curve. The columns are one pixel wide and side by side.
class VoColumnRuns {
public:
    VoColumnRuns(std::size_t columns, VoRange rows)
        : topRow_(rows.first), firstChanges_(static_cast<std::size_t>(rows.last - rows.first + 2), kNone),
          nextChanges_(2 * columns), runBoundaries_(columns / 64 + 1) {}

    /// Adds a column. `rows` must be within the rows that were passed to the constructor.
    void AddColumn(std::size_t column, VoRange rows) {
        AddColumnChange(2 * column, rows.first);
        AddColumnChange(2 * column + 1, rows.last + 1);
    }
    /// Calls `visit(first, end)` for each run of columns in a row. `end` is exclusive. The first call of this
    /// function handles the top row, and each further call the next row.
    template <class Visit>
    void ForEachRunInNextRow(Visit visit) {
        for (std::size_t change = firstChanges_[nextRow_++]; change != kNone; change = nextChanges_[change]) {
            ToggleRunBoundary(change / 2);
            ToggleRunBoundary(change / 2 + 1);
        }
        std::size_t first = kNone;
        for (std::size_t word = 0; word < runBoundaries_.size(); ++word)
            for (std::uint64_t remainingBits = runBoundaries_[word]; remainingBits != 0;
                 remainingBits &= remainingBits - 1) {
                const std::size_t end = 64 * word + static_cast<std::size_t>(std::countr_zero(remainingBits));
                if (first != kNone)
                    visit(first, end);
                first = first == kNone ? end : kNone;
            }
    }

private:
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);

    void AddColumnChange(std::size_t change, int row) {
        nextChanges_[change] = std::exchange(firstChanges_[row - topRow_], change);
    }
    void ToggleRunBoundary(std::size_t column) {
        runBoundaries_[column / 64] ^= std::uint64_t{1} << column % 64;
    }

    int topRow_;
    std::size_t nextRow_ = 0;
    /// For each row, the first item of a linked list of changes. A change is the beginning or the end of a
    /// column.
    VoVector<std::size_t> firstChanges_;
    VoVector<std::size_t> nextChanges_; ///< for each change, the next change in the same row
    /// One bit for each column. The bit is set if a run of the current row begins at the column or ends just
    /// before it.
    VoVector<std::uint64_t> runBoundaries_;
};

/// Fills columns one pixel wide, each with a vertical gradient of its own. The columns are side by side,
/// beginning at `corner.x`, and their rows are relative to `corner.y`. Drawing row by row is several times
/// faster than drawing single columns.
inline void VoFillGradientColumns(VoBitmap& target, VoPoint corner, std::span<const VoRange> columns,
                                  VoColor firstColor, VoColor lastColor) {
    const VoRect clip = target.GetClipRect();
    const std::int64_t skipped = std::max<std::int64_t>(std::int64_t{clip.left} - corner.x, 0);
    const std::int64_t count =
        std::min<std::int64_t>(std::ssize(columns), std::int64_t{clip.right} - corner.x + 1) - skipped;
    if (count <= 0 || clip.IsEmpty())
        return;
    columns = columns.subspan(static_cast<std::size_t>(skipped), static_cast<std::size_t>(count));

    VoColumnRuns runs(columns.size(), clip.GetRows());
    VoVector<std::uint32_t> starts(columns.size()), steps(columns.size());
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const std::int64_t first = std::int64_t{columns[i].first} + corner.y,
                           last = std::int64_t{columns[i].last} + corner.y;
        if (columns[i].IsEmpty() || last < clip.top || first > clip.bottom)
            continue;
        const int top = static_cast<int>(std::max<std::int64_t>(first, clip.top));
        runs.AddColumn(i, {top, static_cast<int>(std::min<std::int64_t>(last, clip.bottom))});
        const double positionsPerRow =
            static_cast<double>(kVoMaxGradientPosition) / std::max<std::int64_t>(last - first, 1);
        steps[i] = static_cast<std::uint32_t>(positionsPerRow);
        starts[i] = static_cast<std::uint32_t>(positionsPerRow * (top - first)) -
                    static_cast<std::uint32_t>(top) * steps[i];
    }
    for (int y = clip.top; y <= clip.bottom; ++y)
        runs.ForEachRunInNextRow([&, row = target.GetRow(y).subspan(static_cast<std::size_t>(
                                         corner.x + skipped))](std::size_t first, std::size_t end) {
            VoBlendGradientRow(row.subspan(first, end - first), firstColor, lastColor, &starts[first],
                               &steps[first], static_cast<std::uint32_t>(y));
        });
}
