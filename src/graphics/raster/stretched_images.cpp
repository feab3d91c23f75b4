#include "graphics/raster/stretched_images.h"

void VoSampleBilinear(const VoBitmap& source, std::span<const VoSample> columns, VoSample row,
                      std::span<VoColor> colors) {
    const bool hasOneColumn = source.GetWidth() == 1, hasOneRow = source.GetHeight() == 1;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const auto [x, weight] = columns[i];
        const auto mixColumns = [&, x = x, weight = weight](int y) {
            const VoColor color = source.GetPixel(x, y);
            return hasOneColumn ? color : VoMix(color, source.GetPixel(x + 1, y), weight);
        };
        const VoColor upper = mixColumns(row.index);
        colors[i] = VoMix(upper, hasOneRow ? upper : mixColumns(row.index + 1), row.weight);
    }
}
