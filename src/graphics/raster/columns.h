#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

#include <algorithm>
#include <bit>
#include <utility>

/// Columns one pixel wide, side by side, which rows cross in runs. Each run is told from its first column to the
/// one after its last.
class VoColumnRuns {
public:
    VoColumnRuns(std::size_t columns, VoRange rows)
        : top_(rows.first), changes_(static_cast<std::size_t>(rows.last - rows.first + 2), kNone),
          others_(2 * columns), ends_(columns / 64 + 1) {}

    /// `rows` lie within those of all.
    void Add(std::size_t column, VoRange rows) {
        AddChange(2 * column, rows.first);
        AddChange(2 * column + 1, rows.last + 1);
    }
    /// Goes on to the next row, at first to the top one.
    template <class Take>
    void TakeRow(Take take) {
        for (std::size_t change = changes_[row_++]; change != kNone; change = others_[change]) {
            ToggleEnd(change / 2);
            ToggleEnd(change / 2 + 1);
        }
        std::size_t first = kNone;
        for (std::size_t word = 0; word < ends_.size(); ++word)
            for (std::uint64_t rest = ends_[word]; rest != 0; rest &= rest - 1) {
                const std::size_t end = 64 * word + static_cast<std::size_t>(std::countr_zero(rest));
                if (first != kNone)
                    take(first, end);
                first = first == kNone ? end : kNone;
            }
    }

private:
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);

    void AddChange(std::size_t change, int row) {
        others_[change] = std::exchange(changes_[row - top_], change);
    }
    void ToggleEnd(std::size_t column) { ends_[column / 64] ^= std::uint64_t{1} << column % 64; }

    int top_;
    std::size_t row_ = 0;
    VoVector<std::size_t> changes_; ///< for each row, the first of the columns that begin or end there
    VoVector<std::size_t> others_;  ///< for each of these, the next
    VoVector<std::uint64_t> ends_;  ///< bits for the places where the present row's runs begin or end
};

/// Fills columns one pixel wide, side by side from a corner on, each as a vertical gradient of its own. Row by row,
/// this takes a fraction of the time that single columns do.
inline void VoFillColumns(VoBitmap& target, VoPoint corner, std::span<const VoRange> columns,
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
        runs.Add(i, {top, static_cast<int>(std::min<std::int64_t>(last, clip.bottom))});
        const double pace =
            static_cast<double>(kVoLastGradientPlace) / std::max<std::int64_t>(last - first, 1);
        steps[i] = static_cast<std::uint32_t>(pace);
        starts[i] =
            static_cast<std::uint32_t>(pace * (top - first)) - static_cast<std::uint32_t>(top) * steps[i];
    }
    for (int y = clip.top; y <= clip.bottom; ++y)
        runs.TakeRow([&, row = target.GetRow(y).subspan(static_cast<std::size_t>(corner.x + skipped))](
                         std::size_t first, std::size_t end) {
            VoBlendGradients(row.subspan(first, end - first), firstColor, lastColor, &starts[first],
                             &steps[first], static_cast<std::uint32_t>(y));
        });
}
