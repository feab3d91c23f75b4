/*
 * Copies a tree of files into a folder, but replaces a differing file there only if the record has
 * a line with its checksum, size and name. The constructor loads these lines; `Update` compares
 * both sides, saves the extended record and then copies what differs.
 */
#include "host/demonstration/written_files.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "host/output_file.h"

#include <fstream>
#include <vector>
#include <zlib.h>

namespace fs = std::filesystem;

namespace {

/// A checksum, the size and the name of a file.
std::string Describe(const fs::path& folder, const fs::path& name) {
    // Reads in pieces of 64 KiB, so that large files need little memory. The initial count of 1
    // only lets the loop begin; a count of 0 ends it.
    VoSystemFile file;
    file.OpenRegular(folder / name);
    std::vector<std::byte> bytes(1 << 16);
    uLong checksum = 0;
    for (std::size_t count = 1; count > 0 && file.Read(bytes, count);)
        checksum = ::crc32_z(checksum, reinterpret_cast<const Bytef*>(bytes.data()), count);
    return std::to_string(checksum) + " " + std::to_string(file.GetSize()) + " " + name.string();
}

void Copy(const fs::path& from, const fs::path& to) {
    VoCreatePath(VoGetPathText(to.parent_path()));
    VoFileStream source(VoGetPathText(from), VoOpenMode::kRead), copy(VoGetPathText(to), VoOpenMode::kCreate);
    source.CopyTo(copy);
    copy.Close(false);
}

} // namespace

VoWrittenFiles::VoWrittenFiles(fs::path folder, fs::path record)
    : folder_(std::move(folder)), record_(std::move(record)) {
    // If the record can't be opened, no lines are known, and existing files that differ are kept.
    std::ifstream lines(record_);
    for (std::string line; std::getline(lines, line);)
        known_.insert(line);
}

void VoWrittenFiles::Update(const fs::path& tree) {
    std::vector<fs::path> names;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(tree)) {
        if (entry.is_directory())
            continue;
        const fs::path name = entry.path().lexically_relative(tree);
        const bool isThere = fs::exists(folder_ / name);
        const std::string now = Describe(tree, name), old = isThere ? Describe(folder_, name) : "";
        if (isThere && old != now && !known_.contains(old)) {
            VoWarn(VoFormat("\"{0}\" is somebody's own and stays as it is.", VoGetPathText(folder_ / name)));
            continue;
        }
        if (old != now)
            names.push_back(name);
        // Also records a file that is already identical. Older lines stay, so an earlier version
        // that comes back can still be replaced.
        known_.insert(now);
    }
    std::string record;
    for (const std::string& line : known_)
        record += line + "\n";
    VoOutputFile file(record_);
    file.Write(std::as_bytes(std::span(record)));
    file.Close(); // before anything is there that it doesn't know
    for (const fs::path& name : names)
        Copy(tree / name, folder_ / name);
}
