#pragma once

#include <string>
#include <vector>

/// Breaks a text between words so that no line is longer than `width` characters. It begins at `column`, and so do the
/// lines that follow.
std::string VoWrapText(const std::string& text, std::size_t column, std::size_t width);

/// Rows of text for people and programs.
class VoTextTable {
public:
    /// Stands above the rows that follow. Programs don't see it: they want it among the notes of each row.
    void AddTitle(const std::string& title) { rows_.push_back({{}, {title}}); }
    /// Notes say more about a row.
    void AddRow(std::vector<std::string> cells, std::vector<std::string> notes = {}) {
        rows_.push_back({std::move(cells), std::move(notes)});
    }
    /// To standard output: on a terminal in aligned columns, with the notes below their row; elsewhere all of a row
    /// in one line, separated by tabs.
    void Print() const;

private:
    struct Row {
        std::vector<std::string> cells; ///< none: a title
        std::vector<std::string> notes;
    };

    void PrintForPrograms() const;
    void PrintForPeople(int width) const;

    std::vector<Row> rows_;
};
