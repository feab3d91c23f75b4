#pragma once

#include <string>
#include <vector>

/// "vohost window" and "vohost panel": their arguments, the command's name first. Raises a message for the user
/// when something is wrong.
void VoRunWindowCommand(const std::vector<std::string>& arguments);
