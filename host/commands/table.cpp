#include "host/commands/table.h"

#include <algorithm>
#include <cstdio>
#include <sstream>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

/// Characters, not bytes.
std::size_t GetWidth(const std::string& text) {
    return static_cast<std::size_t>(
        std::count_if(text.begin(), text.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}

} // namespace

std::string VoWrapText(const std::string& text, std::size_t column, std::size_t width) {
    std::string result;
    std::size_t end = column;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const bool isFirst = result.empty();
        if (!isFirst && end + 1 + GetWidth(word) > width) {
            result += "\n" + std::string(column, ' ');
            end = column;
        } else if (!isFirst) {
            result += ' ';
            ++end;
        }
        result += word;
        end += GetWidth(word);
    }
    return result;
}

void VoTextTable::Print() const {
    if (isatty(STDOUT_FILENO) == 0) {
        PrintForPrograms();
        return;
    }
    winsize size{};
    const bool isKnown = ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col != 0;
    PrintForPeople(std::clamp<int>(isKnown ? size.ws_col : 80, 40, 110));
}

void VoTextTable::PrintForPrograms() const {
    for (const Row& row : rows_) {
        if (row.cells.empty())
            continue;
        std::string line;
        for (const auto* part : {&row.cells, &row.notes})
            for (const std::string& text : *part)
                line += text + "\t";
        line.pop_back();
        std::puts(line.c_str());
    }
}

void VoTextTable::PrintForPeople(int width) const {
    std::vector<std::size_t> widths;
    for (const Row& row : rows_) {
        widths.resize(std::max(widths.size(), row.cells.size()));
        for (std::size_t i = 0; i < row.cells.size(); ++i)
            widths[i] = std::max(widths[i], GetWidth(row.cells[i]));
    }
    std::string title;
    for (const Row& row : rows_) {
        if (row.cells.empty()) {
            title = row.notes[0];
            std::printf("\n%s\n", title.c_str());
            continue;
        }
        std::string line;
        std::size_t column = 0;
        for (std::size_t i = 0; i + 1 < row.cells.size(); ++i) {
            line += row.cells[i] + std::string(widths[i] - GetWidth(row.cells[i]) + 2, ' ');
            column += widths[i] + 2;
        }
        std::puts((line + VoWrapText(row.cells.back(), column, static_cast<std::size_t>(width))).c_str());
        for (const std::string& note : row.notes)
            if (!note.empty() && note != title)
                std::printf("    %s\n", VoWrapText(note, 4, static_cast<std::size_t>(width)).c_str());
    }
}
