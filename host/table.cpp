/*
 * Prints rows of cells in two passes: the first finds the widest cell of each column, the second
 * joins the cells to lines.
 */
#include "host/table.h"

#include <algorithm>
#include <cstdio>
#include <unistd.h>

namespace {

/// Characters, not bytes.
std::size_t GetWidth(const std::string& text) {
    // Skips UTF-8 continuation bytes, which begin with the bits 10: "é" has two bytes and counts
    // once.
    return static_cast<std::size_t>(
        std::count_if(text.begin(), text.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}

} // namespace

void VoTextTable::Print() const {
    const bool isForPeople = isatty(STDOUT_FILENO) != 0;
    std::vector<std::size_t> widths;
    for (const auto& row : rows_) {
        widths.resize(std::max(widths.size(), row.size()));
        for (std::size_t i = 0; i < row.size(); ++i)
            widths[i] = std::max(widths[i], GetWidth(row[i]));
    }
    for (const auto& row : rows_) {
        std::string line;
        for (std::size_t i = 0; i < row.size(); ++i) {
            line += row[i];
            // A cell of 5 in a column of 8 gets 5 spaces.
            if (i + 1 < row.size())
                line += isForPeople ? std::string(widths[i] - GetWidth(row[i]) + 2, ' ') : "\t";
        }
        std::puts(line.c_str());
    }
}
