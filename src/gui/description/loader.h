#pragma once

#include "core/error/exception.h"
#include "data/xml/item.h"

#include <string>
#include <vector>

class VoControl;

/// An element that no control or layout could be made of.
class VoDescriptionException final : public VoException {
public:
    VoDescriptionException(const VoException& failure, const VoXMLItem& element)
        : VoException(failure), element_(element) {}

    /// Of the description, which must still be there.
    const VoXMLItem& GetElement() const { return element_; }

private:
    const VoXMLItem& element_;
};

/// Makes the controls and layouts that an element of a description holds, as children of `parent`. `isPlaced`:
/// each control goes into the parent's last layout. Elements of other names are left to other readers.
/// Raises `VoDescriptionException`; what was made before stays.
void VoCreateChildren(VoControl& parent, const VoXMLItem& element, bool isPlaced = false);

/// What the elements of all controls are called.
std::vector<std::string> VoGetControlElements();
