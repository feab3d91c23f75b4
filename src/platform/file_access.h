#pragma once

#include "platform/file.h"

#include <string>
#include <sys/stat.h>

/// Lets those who may read or write a file do so with its new version, too, and nobody else. Only the root user gives files
/// away: for others the new version keeps the group, where it is one of theirs, and its access list names those who would
/// lose a right.
void VoKeepAccess(const std::string& path, const struct stat& old, const VoSystemFile& newVersion);
