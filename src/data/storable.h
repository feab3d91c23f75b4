#pragma once

#include "data/xml/item.h"

#include <memory>

/// An object that is saved as an attribute of an XML element, such as a `VoValue`.
class VoStorable : public VoObject {
public:
    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name; }

    virtual VoString GetText() const { return {}; }
    virtual void SetText(const VoString&) {}
    /// Resets the object to its default value. Returns true if the object has changed.
    virtual bool Reset() { return false; }

    virtual bool Save(VoXMLItem& item) const;
    /// Reads the object from its attribute. If the attribute is missing, resets the object, so that no value
    /// of earlier settings remains.
    virtual void Load(const VoXMLItem& item);

    /// An object that other code attaches to this object.
    std::shared_ptr<VoObject> userObject;

private:
    VoString name_ = "value"; ///< also the name of the attribute
};
