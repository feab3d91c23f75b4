#pragma once

#include "core/thread/thread.h"
#include "data/values/names.h"

// Enumerations that documents name and no room has for its own.

struct VoLocale {
    enum class Language {};
    enum class Country {};
};

VoNameTable VoNamesOf(VoLocale::Language);
VoNameTable VoNamesOf(VoLocale::Country);
VoNameTable VoNamesOf(VoThread::Priority);
