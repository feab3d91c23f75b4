#pragma once

#include "core/text/string.h"
#include "platform/file_system.h"

#include <functional>
#include <vector>

/// A type of files that the user may choose.
struct VoFileFilter {
    VoString description;
    VoStringList extensions; ///< without dots; none stands for every file
};
using VoFileFilterList = std::vector<VoFileFilter>;

/// True when one of the filters takes the file, or there are none.
bool VoAcceptsFile(const VoFileFilterList& filters, const VoString& name);

struct VoFoundFile {
    VoString name;
    bool isDirectory = false;

    bool operator==(const VoFoundFile& other) const = default;
};

/// Lists a folder, in the system's order. Names that are no text are left out, for their paths would lead
/// elsewhere. Raises "Could not access path \"{0}\" to get file list.".
class VoFileFinder {
public:
    VoFileFinder(const VoString& path, bool directories, bool files, VoFileFilterList filters = {});

    /// Answers false after the last.
    bool Next(VoFoundFile& found);

private:
    VoFolderListing listing_;
    bool directories_;
    bool files_;
    VoFileFilterList filters_;
};

struct VoFindOptions {
    bool directories = false;
    bool files = false;
    bool recursive = false;
    VoFileFilterList filters = {};
    /// Asked before each folder is listed, the first included; false passes over it.
    std::function<bool(const VoString& folder)> enters = {};
};

/// What is in a folder, with paths relative to `base`: with the folder itself as the base, bare names; with
/// an empty one, absolute paths. A file gives itself, a missing path nothing. The empty folder is the root.
/// Folders below that can't be read count as empty.
VoStringList VoFindFiles(const VoString& base, const VoString& folder, const VoFindOptions& options);

/// Does something with a file, or with all that is in a folder and then with the folder itself. Links count as
/// files: an action that deletes must not reach what they point to.
void VoWalkTree(const VoString& path,
                const std::function<void(const VoString& path, bool isDirectory)>& action);

/// A folder or file with what is in it, by name.
struct VoFileTreeEntry {
    VoString name;
    bool isFile = false;
    std::vector<VoFileTreeEntry> children = {};
};
/// What is below a folder, sorted by name. A folder that can't be read counts as empty.
std::vector<VoFileTreeEntry> VoFindFilesInTree(const VoString& folder, bool files);
