#pragma once

#include "core/text/string.h"

/// Tells the failure listener, who writes it down for the user, what hinders nobody from going on.
void VoWarn(const VoString& sentence);
