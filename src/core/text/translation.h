#pragma once

#include "core/text/string.h"

/// What the user reads in place of `text`; every visible text and message template passes through here before
/// its placeholders are filled. Without a translation the text comes back as it is.
VoString VoTranslate(const VoString& text, const VoString& context = {});
