/*
 * Lays out texts for the terminal and prints tables in one of two forms. `Print` picks the form:
 * aligned columns from `Format` on a terminal, or tab-separated lines for other programs. `Format`
 * first measures all rows with `GetColumnWidths`, then pads the cells and leaves the last cell and
 * the notes to `VoWrapText`. Widths are counted in characters rather than bytes, so that accented
 * letters don't shift the columns. A row without cells is a section title, which both forms treat
 * separately.
 */
#include "host/commands/table.h"

#include <algorithm>
#include <cstdio>
#include <sstream>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

/// Returns the number of characters in a UTF-8 text.
std::size_t CountCharacters(const std::string& text) {
    // Skips the continuation bytes of UTF-8, which have the form 10xxxxxx. "é" consists of the
    // bytes C3 and A9, and only C3 is counted.
    return static_cast<std::size_t>(
        std::count_if(text.begin(), text.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}

} // namespace

std::string VoWrapText(const std::string& text, std::size_t indentation, std::size_t lineWidth) {
    std::string result;
    std::size_t column = indentation;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        // The first word is never moved to a new line, because the caller has already written the
        // indentation before it.
        const bool isFirst = result.empty();
        // The 1 is the space before the word. With an indentation of 4 and a width of 10, "alpha"
        // ends at column 9, and "beta" would need 14, so it moves to the next line. A word that is
        // longer than a line isn't split.
        if (!isFirst && column + 1 + CountCharacters(word) > lineWidth) {
            result += "\n" + std::string(indentation, ' ');
            column = indentation;
        } else if (!isFirst) {
            result += ' ';
            ++column;
        }
        result += word;
        column += CountCharacters(word);
    }
    return result;
}

std::size_t VoGetTerminalWidth() {
    winsize terminalSize{};
    // The call fails if the output is a pipe or a file, and some terminals report 0 columns. Both
    // cases give 80.
    const bool isKnown = ioctl(STDOUT_FILENO, TIOCGWINSZ, &terminalSize) == 0 && terminalSize.ws_col != 0;
    return isKnown ? std::clamp<std::size_t>(terminalSize.ws_col, 40, 110) : 80;
}

std::vector<std::size_t> VoTextTable::GetColumnWidths() const {
    std::vector<std::size_t> columnWidths;
    const auto include = [&](const std::vector<std::string>& cells) {
        // Rows may have different numbers of cells. New columns start with the width 0.
        columnWidths.resize(std::max(columnWidths.size(), cells.size()));
        for (std::size_t i = 0; i < cells.size(); ++i)
            columnWidths[i] = std::max(columnWidths[i], CountCharacters(cells[i]));
    };
    include(columnTitles_);
    for (const Row& row : rows_)
        include(row.cells);
    return columnWidths;
}

std::string VoTextTable::Format(std::size_t lineWidth, std::size_t indentation) const {
    constexpr std::size_t kColumnGap = 2, kNoteIndentation = 4, kMinLastColumnWidth = 24;
    const std::vector<std::size_t> columnWidths = GetColumnWidths();
    std::string table, sectionTitle;
    const auto addLine = [&](const std::vector<std::string>& cells) {
        std::string line(indentation, ' ');
        std::size_t column = indentation;
        // Pads all cells except the last one, which is wrapped instead. The cells must not be
        // empty, because `cells.back()` is used below.
        for (std::size_t i = 0; i + 1 < cells.size(); ++i) {
            line += cells[i] + std::string(columnWidths[i] - CountCharacters(cells[i]) + kColumnGap, ' ');
            column += columnWidths[i] + kColumnGap;
        }
        // In a narrow terminal, the last column starts on a new line. All rows do the same, so that the
        // column titles match them.
        if (column + std::min(columnWidths.back(), kMinLastColumnWidth) > lineWidth) {
            // Removes the padding that would otherwise end the line. With columns of 10 and 30
            // characters and no indentation, the last column starts at 12 and needs 24 more, so
            // this happens in lines of fewer than 36 characters.
            line.erase(line.find_last_not_of(' ') + 1);
            column = indentation + kNoteIndentation;
            line += "\n" + std::string(column, ' ');
        }
        table += line + VoWrapText(cells.back(), column, lineWidth) + "\n";
    };
    if (!columnTitles_.empty())
        addLine(columnTitles_);
    for (const Row& row : rows_) {
        if (row.cells.empty()) {
            // Remembers the title, so that the notes below that repeat it for the tab-separated
            // form are left out here.
            sectionTitle = row.notes[0];
            table += "\n" + sectionTitle + "\n";
            continue;
        }
        addLine(row.cells);
        for (const std::string& note : row.notes)
            if (!note.empty() && note != sectionTitle)
                table +=
                    std::string(kNoteIndentation, ' ') + VoWrapText(note, kNoteIndentation, lineWidth) + "\n";
    }
    return table;
}

void VoTextTable::Print() const {
    if (isatty(STDOUT_FILENO) == 0)
        PrintTabSeparated();
    else
        std::fputs(Format(VoGetTerminalWidth()).c_str(), stdout);
}

void VoTextTable::PrintTabSeparated() const {
    for (const Row& row : rows_) {
        if (row.cells.empty())
            continue;
        std::string line;
        // Keeps empty cells and notes, so that each text stays in the same field for programs that
        // read the line.
        for (const auto* texts : {&row.cells, &row.notes})
            for (const std::string& text : *texts)
                line += text + "\t";
        // Removes the last tab. The line can't be empty, because the row has at least one cell.
        line.pop_back();
        std::puts(line.c_str());
    }
}
