#pragma once

#include "core/text/string.h"
#include "platform/file_system.h"

#include <functional>
#include <vector>

/// A file type that the user can select in a file dialog.
struct VoFileFilter {
    VoString description;
    VoStringList extensions; ///< without dots; an empty list accepts all files
};
using VoFileFilterList = std::vector<VoFileFilter>;

/// Returns true if at least one filter accepts the file name, or if there are no filters.
bool VoMatchesAnyFilter(const VoFileFilterList& filters, const VoString& name);

struct VoFoundFile {
    VoString name;
    bool isDirectory = false;

    bool operator==(const VoFoundFile& other) const = default;
};

/// Lists the files and folders in a folder, in the order of the file system. Skips names that aren't valid
/// UTF-8, because a `VoString` can't represent them. The constructor throws "Could not access path \"{0}\" to
/// get file list." on failure.
class VoFileFinder {
public:
    VoFileFinder(const VoString& path, bool directories, bool files, VoFileFilterList filters = {});

    /// Reads the next name. Returns false if there are no more names.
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
    /// Called before the search enters a folder, including the first one. If it returns false, the folder is
    /// skipped.
    std::function<bool(const VoString& folder)> shouldEnterFolder = {};
};

/// Returns the paths of the files and folders in a folder. The paths are relative to `base`, or absolute if
/// `base` is empty. To get names without a path, pass the folder itself as `base`.
///
/// If `folder` is a file, returns only this file. If the path `folder` is empty, lists the root folder. If
/// `folder` doesn't exist, returns an empty list. Throws if `folder` can't be read. Subfolders that can't be
/// read are treated as empty.
VoStringList VoFindFiles(const VoString& base, const VoString& folder, const VoFindOptions& options);

/// Calls `action` for all files and folders in a folder, and then for the folder itself. `path` may also be a
/// file. Links to folders are treated as files, so that an action that deletes files can't delete the target
/// of a link.
void VoWalkTree(const VoString& path,
                const std::function<void(const VoString& path, bool isDirectory)>& action);

/// A file, or a folder with its content.
struct VoFileTreeEntry {
    VoString name;
    bool isFile = false;
    std::vector<VoFileTreeEntry> children = {};
};
/// Returns the content of a folder and its subfolders, sorted by name. If `files` is false, returns only
/// folders. Folders that can't be read are treated as empty.
std::vector<VoFileTreeEntry> VoFindFilesInTree(const VoString& folder, bool files);
