#include "core/files/file_finder.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"

#include <algorithm>

namespace {

/// The folders from the start of the search down to the current folder. The search doesn't follow links to
/// these folders, because it would never end.
using OpenFolders = std::vector<VoFileIdentity>;

template <class Visit>
void VisitFolder(const VoString& folder, OpenFolders openFolders, Visit&& visit) {
    const auto identity = VoGetFileIdentity(folder.ToUTF8());
    if (!identity || std::find(openFolders.begin(), openFolders.end(), *identity) != openFolders.end())
        return;
    openFolders.push_back(*identity);
    visit(openFolders);
}

void CollectFiles(const VoString& folder, const VoString& prefix, const VoFindOptions& options,
                  const OpenFolders& outerFolders, VoStringList& list) {
    if (options.shouldEnterFolder && !options.shouldEnterFolder(folder))
        return;
    VisitFolder(folder, outerFolders, [&](const OpenFolders& openFolders) {
        VoFileFinder finder(folder, options.directories || options.recursive, options.files, options.filters);
        for (VoFoundFile found; finder.Next(found);) {
            const VoString path = VoJoinPath(prefix, found.name);
            if (!found.isDirectory || options.directories)
                list.push_back(path);
            if (!found.isDirectory || !options.recursive)
                continue;
            try {
                CollectFiles(VoJoinPath(folder, found.name), path, options, openFolders, list);
            } catch (const VoException&) {
                // Treat a subfolder that can't be read as empty.
            }
        }
    });
}

std::vector<VoFileTreeEntry> BuildTree(const VoString& folder, bool files, const OpenFolders& outerFolders) {
    std::vector<VoFileTreeEntry> entries;
    VisitFolder(folder, outerFolders, [&](const OpenFolders& openFolders) {
        VoStringList names;
        try {
            names = VoFindFiles(folder, folder, {.directories = true, .files = files});
        } catch (const VoException&) {
            return;
        }
        VoSortNames(names);
        for (const VoString& name : names) {
            const VoString path = VoJoinPath(folder, name);
            if (VoDirectoryExists(path))
                entries.push_back({name, false, BuildTree(path, files, openFolders)});
            else
                entries.push_back({name, true});
        }
    });
    return entries;
}

} // namespace

bool VoMatchesAnyFilter(const VoFileFilterList& filters, const VoString& name) {
    const VoString extension = VoGetPathExtension(name);
    return filters.empty() || std::any_of(filters.begin(), filters.end(), [&](const VoFileFilter& filter) {
               return filter.extensions.empty() ||
                      std::any_of(
                          filter.extensions.begin(), filter.extensions.end(),
                          [&](const VoString& accepted) { return VoNamesMatch(accepted, extension); });
           });
}

VoFileFinder::VoFileFinder(const VoString& path, bool directories, bool files, VoFileFilterList filters)
    : directories_(directories), files_(files), filters_(std::move(filters)) {
    if (const std::error_code error = listing_.Open(path.ToUTF8()))
        VoThrowSystemError(VoFormat(VoTranslate("Could not access path \"{0}\" to get file list."), path),
                           error);
}

bool VoFileFinder::Next(VoFoundFile& found) {
    std::string name;
    while (listing_.Next(name, found.isDirectory)) {
        found.name = VoString::FromUTF8(name);
        if (found.name.ToUTF8() != name)
            continue;
        if (found.isDirectory ? directories_ : files_ && VoMatchesAnyFilter(filters_, found.name))
            return true;
    }
    return false;
}

VoStringList VoFindFiles(const VoString& base, const VoString& folder, const VoFindOptions& options) {
    const VoString path = folder.IsEmpty() ? "/" : VoGetAbsolutePath(folder);
    const VoString prefix = base.IsEmpty() ? path : VoGetRelativePath(path, VoGetAbsolutePath(base));
    VoStringList list;
    if (VoDirectoryExists(path))
        CollectFiles(path, prefix, options, {}, list);
    else if (options.files && VoPathExists(path) && VoMatchesAnyFilter(options.filters, path))
        list.push_back(prefix);
    return list;
}

void VoWalkTree(const VoString& path, const std::function<void(const VoString&, bool)>& action) {
    const bool isFolder = VoDirectoryExists(path) && !VoIsSymbolicLink(path.ToUTF8());
    if (isFolder)
        for (const VoString& name : VoFindFiles(path, path, {.directories = true, .files = true}))
            VoWalkTree(VoJoinPath(path, name), action);
    action(path, isFolder);
}

std::vector<VoFileTreeEntry> VoFindFilesInTree(const VoString& folder, bool files) {
    return BuildTree(VoGetAbsolutePath(folder), files, {});
}
