#pragma once

#include "core/text/string.h"

/// Operations on the text of paths. Paths are absolute and written with "/" inside the library; "\" is
/// understood where a path comes in. They compare exactly, by `==`.

/// The path that the system knows by these bytes. Raises when they are no text, as in old archives: the text would lead
/// elsewhere.
VoString VoGetPathText(const std::string& bytes);
VoString VoGetCurrentDirectory();
/// Puts the current folder before a relative path. The empty path stays empty.
VoString VoGetAbsolutePath(const VoString& path);
/// A "~" before a typed path is the user's own folder.
VoString VoExpandHome(const VoString& path);
/// Each leading ".." of `relative` takes a folder off the base. An absolute `relative` counts as a relative
/// one.
VoString VoJoinPath(const VoString& base, const VoString& relative);
/// The way from the folder `base` to `target`, which comes back unchanged when there is none.
VoString VoGetRelativePath(const VoString& target, const VoString& base);

/// The folder of a file, "/" for those directly in it; empty when there is none above.
VoString VoGetPathDirectory(const VoString& path);
VoString VoGetPathFileName(const VoString& path);
/// The file name without its extension.
VoString VoGetPathBaseName(const VoString& path);
/// Without its dot.
VoString VoGetPathExtension(const VoString& path);
VoString VoSetPathExtension(const VoString& path, const VoString& extension);
