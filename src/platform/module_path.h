#pragma once

#include <string>

/// The absolute path of the library or program that this code was linked into; empty when the system doesn't
/// tell.
std::string VoGetOwnModulePath();
