#pragma once

#include "core/error/exception.h"
#include "data/xml/item.h"

#include <string>
#include <vector>

class VoControl;

/// An exception that names the XML element from which no control or layout could be created.
class VoDescriptionException final : public VoException {
public:
    VoDescriptionException(const VoException& failure, const VoXMLItem& element)
        : VoException(failure), element_(element) {}

    /// Returns the element. It belongs to the XML description, which must still exist.
    const VoXMLItem& GetElement() const { return element_; }

private:
    const VoXMLItem& element_;
};

/// Creates the controls and layouts that an XML element contains, as children of `parent`. If `addsToLayout`
/// is true, places each control in the last layout of `parent`. Unknown elements are ignored, because other
/// functions may read them. Throws `VoDescriptionException` but keeps the controls that were created before
/// the error.
void VoCreateChildren(VoControl& parent, const VoXMLItem& element, bool addsToLayout = false);

/// Returns the names of all elements that create controls.
std::vector<std::string> VoGetControlElementNames();
