/*
 * Gives a test a folder of its own on the disk for as long as an object lives, and helpers that
 * convert paths and read or write whole files without changing any bytes.
 */
#pragma once

#include "core/text/string.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

/// A new temporary folder. The destructor deletes it with its content.
class VoTemporaryFolder {
public:
    VoTemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "votest-XXXXXX";
        // Replaces the six X in `name` itself with a unique ending, so the path is stored only
        // afterwards.
        if (!::mkdtemp(name.data()))
            throw std::runtime_error("no temporary folder can be made");
        path_ = name;
    }
    // A copy would delete the same folder a second time.
    VoTemporaryFolder(const VoTemporaryFolder&) = delete;
    VoTemporaryFolder& operator=(const VoTemporaryFolder&) = delete;
    ~VoTemporaryFolder() {
        // With an error code, a failed deletion doesn't throw from the destructor.
        std::error_code error;
        std::filesystem::remove_all(path_, error);
    }

    const std::filesystem::path& GetPath() const { return path_; }
    std::filesystem::path operator/(const std::string& name) const { return path_ / name; }

private:
    std::filesystem::path path_;
};

inline VoString ToVoPath(const std::filesystem::path& path) {
    return VoString::FromUTF8(path.string());
}
inline std::string ReadWholeFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
inline void WriteWholeFile(const std::filesystem::path& path, const std::string& content) {
    std::ofstream(path, std::ios::binary) << content;
}
