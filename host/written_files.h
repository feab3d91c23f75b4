#pragma once

#include <filesystem>
#include <set>
#include <string>

/// Remembers what this program has written into a folder, to the byte. That it may replace, and nothing else.
class VoWrittenFiles {
public:
    VoWrittenFiles(std::filesystem::path folder, std::filesystem::path record);

    /// Whether there is no record yet.
    bool IsFirst() const { return known_.empty(); }
    /// Counts a file there, as it is now, as one of its own.
    void Add(const std::filesystem::path& name);
    /// Copies a tree of files into the folder. What somebody else has there stays, and is told.
    void Update(const std::filesystem::path& tree);

private:
    std::filesystem::path folder_;
    std::filesystem::path record_;
    std::set<std::string> known_; ///< a line for each file
};
