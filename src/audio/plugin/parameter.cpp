#include "audio/plugin/parameter.h"

const std::int32_t* VoParameterDescriptor::FindInteger() const {
    switch (kind) {
    case VoParameterKind::kChoice:
        return &values.choice.current;
    case VoParameterKind::kSwitch:
        return &values.onOff.current;
    default:
        return &values.integer.current;
    }
}

std::int32_t VoParameterDescriptor::GetLimitedInteger() const {
    const std::int32_t value = GetInteger();
    switch (kind) {
    case VoParameterKind::kChoice:
        return value >= 0 && value < values.choice.count ? value : 0;
    case VoParameterKind::kSwitch:
        return value != 0 ? 1 : 0;
    default:
        return std::clamp(value, values.integer.minimum, values.integer.maximum);
    }
}
