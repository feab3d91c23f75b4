#pragma once

#include "data/xml/item.h"

class VoControl;

/// Makes the controls and layouts that an element of a description holds, as children of `parent`. `isPlaced`:
/// each control goes into the parent's last layout. Elements of other names are left to other readers.
void VoCreateChildren(VoControl& parent, const VoXMLItem& element, bool isPlaced = false);
