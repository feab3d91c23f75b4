#pragma once

#include "data/values/value.h"

#include <memory>

/// Creates a value of the type that the attribute "type" of an XML element names, for example "percents",
/// "int" or "stdicon". Returns null for an unknown type. Throws "Could not find required attribute ({0})." if
/// the attribute is missing.
std::unique_ptr<VoValue> VoCreateValue(const VoXMLItem& item);
