/*
 * Turns the type name in an XML element into a value object. `VoCreateValue` looks the name up in
 * a constant table that pairs names with creating functions, calls the function to get a value
 * with its default set, and then lets the value configure itself from the same element. A new type
 * needs only a row in the table and the functions that `Create` and `VoCreateValue` call.
 */
#include "gui/control/value_factory.h"

#include "data/values/enumerations.h"
#include "data/values/value_enum.h"
#include "data/values/value_kinds.h"
#include "graphics/icons.h"
#include "gui/control/enumerations.h"

#include <algorithm>

namespace {

struct ValueType {
    const char* name;
    std::unique_ptr<VoValue> (*create)();
};

template <class Value>
std::unique_ptr<VoValue> Create() {
    auto value = std::make_unique<Value>();
    value->Reset(); // sets the default value, in case the XML element contains no value
    return value;
}

// The search takes the first match, so names must be distinct. Two names may share a type, as
// "int" and "int32" do.
constexpr ValueType kTypes[] = {
    {"int", Create<VoValueNumber<std::int32_t>>},
    {"int32", Create<VoValueNumber<std::int32_t>>},
    {"int64", Create<VoValueNumber<std::int64_t>>},
    {"int16", Create<VoValueNumber<std::int16_t>>},
    {"float", Create<VoValueNumber<float>>},
    {"double", Create<VoValueNumber<double>>},
    {"stepdouble", Create<VoValueStepDouble>},
    {"percents", Create<VoValuePercents>},
    {"frequency", Create<VoValueFrequency>},
    {"volume", Create<VoValueVolume>},
    {"panorama", Create<VoValuePan>},
    {"pitch", Create<VoValuePitch>},
    {"timems", Create<VoValueTimeMS>},
    {"stdicon", Create<VoValueEnum<VoStdIcon>>},
    {"stdbitmap", Create<VoValueEnum<VoStdBitmap>>},
    {"stdcursor", Create<VoValueEnum<VoStdCursor>>},
    {"stdfont", Create<VoValueEnum<VoStdFont>>},
    {"stdcolor", Create<VoValueEnum<VoStdColor>>},
    {"horizontalobjectlayout", Create<VoValueEnum<VoHorizontalObjectLayout>>},
    {"verticalobjectlayout", Create<VoValueEnum<VoVerticalObjectLayout>>},
    {"language", Create<VoValueEnum<VoLocale::Language>>},
    {"country", Create<VoValueEnum<VoLocale::Country>>},
    {"threadpriority", Create<VoValueEnum<VoThread::Priority>>},
    {"controltype", Create<VoValueEnum<VoControlType>>},
    {"captiontype", Create<VoValueEnum<VoCaptionType>>},
    {"modalvalue", Create<VoValueEnum<VoModalValue>>},
    {"checkboxstate", Create<VoValueEnum<VoCheckBoxState>>},
};

} // namespace

std::unique_ptr<VoValue> VoCreateValue(const VoXMLItem& item) {
    const VoString name = item.GetRequiredAttribute("type");
    const auto type = std::ranges::find_if(kTypes, [&](const ValueType& candidate) {
        return VoNamesMatch(VoString::FromLiteral(candidate.name), name);
    });
    // An unknown name ends here, before anything is created, so callers must expect an empty
    // pointer.
    if (type == std::end(kTypes))
        return nullptr;
    std::unique_ptr<VoValue> value = type->create();
    // `Configure` must follow `Reset`, which ran in `Create`. In the reverse order, the defaults
    // would replace what the element sets.
    value->Configure(item);
    return value;
}
