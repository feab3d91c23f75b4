#pragma once

#include <string>
#include <vector>

/// Rows of text for people and programs.
class VoTextTable {
public:
    void AddRow(std::vector<std::string> cells) { rows_.push_back(std::move(cells)); }
    /// To standard output: in aligned columns on a terminal, separated by tabs elsewhere.
    void Print() const;

private:
    std::vector<std::vector<std::string>> rows_;
};
