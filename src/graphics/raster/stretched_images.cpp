#include "graphics/raster/stretched_images.h"

VoSampledColumns::VoSampledColumns(const VoBitmap& source, const VoAxisMapping& axis, std::int64_t first,
                                   std::size_t count)
    : source_(source), count_(count) {
    for (std::size_t i = 0; i < count; ++i) {
        const VoSamplePosition sample(axis.GetSourcePosition(first + i), source.GetWidth());
        leftColumns_[i] = sample.index;
        weights_[i] = sample.weight;
    }
}

const VoSampledColumns::Row& VoSampledColumns::GetRow(int y) {
    Row& row = cachedRows_[y % 2];
    if (row.y == y)
        return row;
    row.y = y;
    if (source_.GetWidth() == 1) { // there is no neighbor to mix with
        row.colors.fill(source_.GetPixel(0, y));
        return row;
    }
    const auto read = [&](auto getColor) {
        for (std::size_t i = 0; i < count_; ++i) {
            leftColors_[i] = getColor(leftColumns_[i]);
            rightColors_[i] = getColor(leftColumns_[i] + 1);
        }
    };
    if (source_.IsIndexed())
        read([&](int x) { return source_.GetPixel(x, y); });
    else
        read([pixels = source_.GetRow(y)](int x) { return pixels[x]; });
    VoMixRows(leftColors_, rightColors_, weights_, std::span(row.colors).first(count_));
    return row;
}

void VoSampledColumns::SampleRow(VoSamplePosition row, std::span<VoColor> colors) {
    const Row& upper = GetRow(row.index);
    const Row& lower = source_.GetHeight() == 1 ? upper : GetRow(row.index + 1);
    std::array<std::uint32_t, kMaxCount> weights;
    std::fill_n(weights.begin(), count_, row.weight);
    VoMixRows(upper.colors, lower.colors, weights, colors);
}

VoColor VoBitmap::SampleBilinear(float x, float y) const {
    VoColor color;
    if (IsEmpty())
        return color;
    // If the columns of the target are `x` source pixels apart, column 1 shows the position `x` of the
    // source. Column 0 can't be used, because it shows `sourceStart`, which is an integer.
    const VoAxisMapping columns = {.sourceStep = x};
    VoSampledColumns(*this, columns, 1, 1).SampleRow(VoSamplePosition(y, height_), {&color, 1});
    return color;
}
