#pragma once

#include "core/thread/thread.h"
#include "data/values/names.h"

// Enumerations for values in panel descriptions: languages, countries and thread priorities. Languages and
// countries have no constants, because no code refers to a single language or country.

struct VoLocale {
    enum class Language {};
    enum class Country {};
};

VoNameTable VoGetNameTable(VoLocale::Language);
VoNameTable VoGetNameTable(VoLocale::Country);
VoNameTable VoGetNameTable(VoThread::Priority);
