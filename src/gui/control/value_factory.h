#pragma once

#include "data/values/value.h"

#include <memory>

/// The value that an element of a panel description asks for by its "type": "percents", "int", "stdicon".
/// Null for an unknown type. An element without a type raises "Could not find required attribute ({0}).".
std::unique_ptr<VoValue> VoCreateValue(const VoXMLItem& item);
