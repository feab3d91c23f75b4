/*
 * Saves an object's text in the XML attribute called `name_`, and loads it back.
 */
#include "data/storable.h"

bool VoStorable::Save(VoXMLItem& item) const {
    item.SetAttribute(name_, GetText());
    return true;
}

void VoStorable::Load(const VoXMLItem& item) {
    if (const VoString* text = item.FindAttribute(name_))
        SetText(*text);
    else
        Reset();
}
