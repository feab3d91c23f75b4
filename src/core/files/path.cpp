/*
 * Takes paths apart and puts them together purely as text, so apart from asking the system for the
 * working and home folders, nothing here checks whether a file exists. The functions that return a
 * folder, name or extension search for the last separator or dot and cut there. Joining resolves a
 * leading ".." against the base, and the relative path function does the reverse by counting the
 * folders to climb.
 */
#include "core/files/path.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "platform/file_system.h"

#include <algorithm>

namespace {

/// Returns the index of the separator before the file name, or -1 if the path contains no separator. If the
/// path contains a "\", a "/" doesn't count as a separator.
int FindSeparator(const VoString& path) {
    const int backslash = path.FindLast(u'\\');
    return backslash >= 0 ? backslash : path.FindLast(u'/');
}

bool IsSeparator(char16_t unit) {
    return unit == u'/' || unit == u'\\';
}

// Drops empty parts, so "/a//b/" and "a/b" both give "a" and "b". The caller must therefore check
// itself whether a path is absolute.
VoStringList SplitPath(const VoString& path) {
    VoStringList parts;
    VoSplitString(path, u'/', parts);
    std::erase_if(parts, [](const VoString& part) { return part.IsEmpty(); });
    return parts;
}

} // namespace

VoString VoDecodePath(const std::string& bytes) {
    const VoString path = VoString::FromUTF8(bytes);
    // Bytes that aren't valid UTF-8 don't survive the conversion to a string and back, so a
    // difference reveals them.
    if (path.ToUTF8() != bytes)
        VoThrow(VoFormat(VoTranslate("The name \"{0}\" isn't written in UTF-8: choose another one."), path),
                kVoInvalidArgument);
    return path;
}

VoString VoGetCurrentDirectory() {
    return VoString::FromUTF8(VoGetWorkingFolder());
}

VoString VoGetAbsolutePath(const VoString& path) {
    if (path.IsEmpty())
        return path;
    VoString result = path;
    // A leading "\" also counts as absolute here, so "\a\b\" becomes "/a/b". A ".." inside the
    // path is kept.
    if (!IsSeparator(path[0])) {
        result = VoGetCurrentDirectory();
        if (result != "/")
            result += "/";
        result += path;
    }
    result.ReplaceChar(u'\\', "/");
    const int last = result.GetLength() - 1;
    // The root "/" must keep its only character, hence `last > 0`.
    if (last > 0 && result[last] == u'/')
        result.Remove(last, 1);
    return result;
}

VoString VoExpandHomeFolder(const VoString& path) {
    const bool isBelowHome = path == "~" || path.Substring(0, 2) == "~/";
    // "~/a" passes on "/a", whose "/" the join ignores. "~name" isn't expanded.
    return isBelowHome ? VoJoinPath(VoString::FromUTF8(VoGetHomeFolder()), path.Substring(1)) : path;
}

VoString VoJoinPath(const VoString& base, const VoString& relative) {
    if (base.IsEmpty())
        return relative;
    if (relative.IsEmpty())
        return base;
    VoString folder = base;
    if (folder[folder.GetLength() - 1] != u'/')
        folder += "/";
    VoString rest = relative[0] == u'/' ? relative.Substring(1) : relative;
    const auto endsInParent = [](const VoString& path) {
        const int length = path.GetLength();
        return path == "../" || (length >= 4 && path.Substring(length - 4) == "/../");
    };
    // Each round moves one level up: "/a/b" and "../c" start as "/a/b/" and "../c", then become
    // "/a/" and "c". The loop stops when the base is used up, so "a" and "../../b" give "../b". It
    // also stops at a base that ends in "../", because removing that part would cancel a step up
    // instead of adding one.
    while (folder.GetLength() > 1 && (rest == ".." || rest.Substring(0, 3) == "../") &&
           !endsInParent(folder)) {
        rest.Remove(0, 3);
        folder = folder.Substring(0, folder.FindLast(u'/', folder.GetLength() - 2) + 1);
    }
    return folder + rest;
}

VoString VoGetRelativePath(const VoString& target, const VoString& base) {
    const VoStringList targetParts = SplitPath(target);
    const VoStringList baseParts = SplitPath(base);
    const auto [targetRest, baseRest] =
        std::mismatch(targetParts.begin(), targetParts.end(), baseParts.begin(), baseParts.end());
    const bool areBothAbsolute = target[0] == u'/' && base[0] == u'/';
    // Two absolute paths share at least the root, so "/a" relative to "/b" can still be written as
    // "../a".
    if (targetRest == targetParts.begin() && !areBothAbsolute)
        return target;
    // Each base folder after the common start needs one "..": "/a/b/c" relative to "/a/d" gives
    // "../b/c". Equal paths give an empty string.
    VoStringList relativeParts(static_cast<std::size_t>(baseParts.end() - baseRest), "..");
    relativeParts.insert(relativeParts.end(), targetRest, targetParts.end());
    return VoJoinStrings(relativeParts, "/");
}

VoString VoGetPathDirectory(const VoString& path) {
    const int separator = FindSeparator(path);
    if (separator == 0 && path.GetLength() > 1)
        return path.Substring(0, 1);
    return path.Substring(0, separator);
}

VoString VoGetPathFileName(const VoString& path) {
    // Without a separator the index is -1, so the whole path is the name. A path that ends in a
    // separator has an empty name.
    return path.Substring(FindSeparator(path) + 1);
}

VoString VoGetPathBaseName(const VoString& path) {
    const VoString name = VoGetPathFileName(path);
    // Only the last dot counts: "a.tar.gz" gives "a.tar", and ".x" gives an empty name.
    const int dot = name.FindLast(u'.');
    return dot < 0 ? name : name.Substring(0, dot);
}

VoString VoGetPathExtension(const VoString& path) {
    const VoString name = VoGetPathFileName(path);
    const int dot = name.FindLast(u'.');
    return dot < 0 ? VoString() : name.Substring(dot + 1);
}

VoString VoSetPathExtension(const VoString& path, const VoString& extension) {
    const int dot = path.FindLast(u'.');
    // A dot in a folder name doesn't start an extension: "a.b/c" with "txt" becomes "a.b/c.txt",
    // not "a.txt".
    const bool hasExtension = dot >= 0 && dot > FindSeparator(path);
    return path.Substring(0, hasExtension ? dot : path.GetLength()) + "." + extension;
}
