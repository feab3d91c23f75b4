#pragma once

#include <string>
#include <vector>

/// Breaks a text between words so that its lines have at most `lineWidth` characters. The text starts in the
/// column `indentation`, and all further lines are indented to this column.
std::string VoWrapText(const std::string& text, std::size_t indentation, std::size_t lineWidth);

/// Returns the number of characters in a line of the terminal, from 40 to 110. Returns 80 if standard output
/// isn't a terminal.
std::size_t VoGetTerminalWidth();

/// A table of texts. `Print` aligns the columns for users on a terminal, and separates them by tabs for
/// programs that read the table from a pipe or a file.
class VoTextTable {
public:
    /// Creates an empty table. Column titles are omitted if the columns are separated by tabs.
    explicit VoTextTable(std::vector<std::string> columnTitles = {})
        : columnTitles_(std::move(columnTitles)) {}

    /// Adds a title above the following rows. It is omitted if the columns are separated by tabs, so add it
    /// to the notes of these rows as well.
    void AddSectionTitle(const std::string& title) { rows_.push_back({{}, {title}}); }
    /// Adds a row. Notes are longer texts, such as a description. In the aligned table they are below the
    /// row, and a note that equals the section title is omitted.
    void AddRow(std::vector<std::string> cells, std::vector<std::string> notes = {}) {
        rows_.push_back({std::move(cells), std::move(notes)});
    }

    /// Returns the table with aligned columns. Breaks long texts in the last column and in the notes.
    std::string Format(std::size_t lineWidth, std::size_t indentation = 0) const;
    /// Prints the table to standard output. On a terminal, aligns the columns. Otherwise prints one line for
    /// each row, with its cells and notes separated by tabs.
    void Print() const;

private:
    struct Row {
        std::vector<std::string> cells; ///< empty for a section title
        std::vector<std::string> notes; ///< contains only the title if `cells` is empty
    };

    std::vector<std::size_t> GetColumnWidths() const;
    void PrintTabSeparated() const;

    std::vector<std::string> columnTitles_;
    std::vector<Row> rows_;
};
