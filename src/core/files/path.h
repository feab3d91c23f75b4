#pragma once

#include "core/text/string.h"

/// Functions that analyze and combine paths. Inside the library, paths are absolute and have the separator
/// "/". Functions for paths from outside also accept "\". Compare paths by `==`, because they are
/// case-sensitive.

/// Converts a path of the operating system to a string. Throws if the path isn't valid UTF-8, because the
/// string would then be the path of another file.
VoString VoDecodePath(const std::string& bytes);
VoString VoGetCurrentDirectory();
/// Converts a relative path to an absolute one. An empty path stays empty.
VoString VoGetAbsolutePath(const VoString& path);
/// Replaces a "~" at the start of a path by the user's home folder.
VoString VoExpandHomeFolder(const VoString& path);
/// Joins two paths. Each ".." at the start of `relative` removes the last folder of `base`. A "/" at the
/// start of `relative` is ignored, unless `base` is empty.
VoString VoJoinPath(const VoString& base, const VoString& relative);
/// Returns the path of `target` relative to the folder `base`. If the paths don't begin with the same folder,
/// returns `target` unchanged, unless both paths are absolute.
VoString VoGetRelativePath(const VoString& target, const VoString& base);

/// Returns the folder that contains the file or folder `path`. Returns "/" for "/a", and an empty path for
/// "a" and "/".
VoString VoGetPathDirectory(const VoString& path);
VoString VoGetPathFileName(const VoString& path);
/// Returns the file name without its extension.
VoString VoGetPathBaseName(const VoString& path);
/// Returns the extension without its dot.
VoString VoGetPathExtension(const VoString& path);
VoString VoSetPathExtension(const VoString& path, const VoString& extension);
