#pragma once

#include "platform/file.h"

#include <functional>
#include <string>
#include <sys/types.h>

/// A file without a name vanishes when it is closed, also by the end of the process. Not open where the system has none
/// that could get a name later.
VoSystemFile VoMakeNamelessFile(const VoSystemFile& folder, mode_t mode);
/// Gives it a name in its folder. Never replaces anything: `errno` is `EEXIST` then.
bool VoNameFile(const VoSystemFile& file, const VoSystemFile& folder, const std::string& name);

/// Calls `take` with "take.wav", "take 2.wav", "take 3.wav" and so on until one is free, shorter where the system takes no
/// such long ones. Answers that name, or nothing when the system refuses; `errno` says why.
std::string VoTakeFreeName(const std::string& wanted, const std::function<bool(const std::string&)>& take);
