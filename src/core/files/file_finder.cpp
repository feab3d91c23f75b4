#include "core/files/file_finder.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"

#include <algorithm>

namespace {

/// The folders that are being walked, outermost first. A link back to one of them isn't followed, or there
/// would be no end.
using Walk = std::vector<VoFileIdentity>;

template <class Visit>
void EnterFolder(const VoString& folder, Walk walk, Visit&& visit) {
    const auto identity = VoIdentifyFile(folder.ToUTF8());
    if (!identity || std::find(walk.begin(), walk.end(), *identity) != walk.end())
        return;
    walk.push_back(*identity);
    visit(walk);
}

void CollectFiles(const VoString& folder, const VoString& prefix, const VoFindOptions& options,
                  const Walk& outer, VoStringList& list) {
    if (options.enters && !options.enters(folder))
        return;
    EnterFolder(folder, outer, [&](const Walk& walk) {
        VoFileFinder finder(folder, options.directories || options.recursive, options.files, options.filters);
        for (VoFoundFile found; finder.Next(found);) {
            const VoString path = VoJoinPath(prefix, found.name);
            if (!found.isDirectory || options.directories)
                list.push_back(path);
            if (!found.isDirectory || !options.recursive)
                continue;
            try {
                CollectFiles(VoJoinPath(folder, found.name), path, options, walk, list);
            } catch (const VoException&) {
                // A folder below that can't be read counts as empty.
            }
        }
    });
}

std::vector<VoFileTreeEntry> MakeTree(const VoString& folder, bool files, const Walk& outer) {
    std::vector<VoFileTreeEntry> entries;
    EnterFolder(folder, outer, [&](const Walk& walk) {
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
                entries.push_back({name, false, MakeTree(path, files, walk)});
            else
                entries.push_back({name, true});
        }
    });
    return entries;
}

} // namespace

bool VoAcceptsFile(const VoFileFilterList& filters, const VoString& name) {
    const VoString extension = VoGetPathExtension(name);
    return filters.empty() || std::any_of(filters.begin(), filters.end(), [&](const VoFileFilter& filter) {
               return filter.extensions.empty() ||
                      std::any_of(filter.extensions.begin(), filter.extensions.end(),
                                  [&](const VoString& accepted) { return VoSameName(accepted, extension); });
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
        if (found.isDirectory ? directories_ : files_ && VoAcceptsFile(filters_, found.name))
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
    else if (options.files && VoPathExists(path) && VoAcceptsFile(options.filters, path))
        list.push_back(prefix);
    return list;
}

void VoWalkTree(const VoString& path, const std::function<void(const VoString&, bool)>& action) {
    const bool isFolder = VoDirectoryExists(path) && !VoIsSystemLink(path.ToUTF8());
    if (isFolder)
        for (const VoString& name : VoFindFiles(path, path, {.directories = true, .files = true}))
            VoWalkTree(VoJoinPath(path, name), action);
    action(path, isFolder);
}

std::vector<VoFileTreeEntry> VoFindFilesInTree(const VoString& folder, bool files) {
    return MakeTree(VoGetAbsolutePath(folder), files, {});
}
