/*
 * Resolves the text of a content and implements copying before changes.
 */
#include "data/content/content.h"

VoString VoContentData::GetText() const {
    if (const auto* function = std::get_if<TextFunction>(&text))
        return (*function)(*this);
    const auto* stored = std::get_if<VoString>(&text);
    return stored ? *stored : VoString();
}

void VoContentData::Reset() {
    *this = {.borders = borders, .alignment = alignment};
}

VoContentDataRef::VoContentDataRef(const VoContentData& data)
    : data_(std::allocate_shared<VoContentData>(VoAllocator<VoContentData>(), data)) {}

// Copies even if nothing else shares the content, so references obtained earlier from this object
// may become invalid.
VoContentData& VoContentDataRef::Edit() {
    *this = VoContentDataRef(*data_);
    return *data_;
}
