#pragma once

#include "data/xml/item.h"

#include <memory>

/// An object that is stored as one attribute of an element: the base of all parameter values.
class VoStorable : public VoObject {
public:
    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) { name_ = name; }

    virtual VoString GetText() const { return {}; }
    virtual void SetText(const VoString&) {}
    /// Back to the default; answers whether that changed anything.
    virtual bool Reset() { return false; }

    virtual bool Save(VoXMLItem& item) const;
    /// Resets the object when the element doesn't have its attribute, so that nothing of earlier settings
    /// stays.
    virtual void Load(const VoXMLItem& item);

    /// Whatever its owner wants to keep with it.
    std::shared_ptr<VoObject> userObject;

private:
    VoString name_ = "value"; ///< of the attribute
};
