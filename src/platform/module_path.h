#pragma once

#include <string>

/// Returns the absolute path of the library or program that contains this code. Returns an empty string on
/// failure.
std::string VoGetOwnModulePath();
