#pragma once

#include "core/memory/memory_hooks.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <type_traits>

/// A value that the host and the library exchange, together with its type.
struct VoTaggedValue {
    enum Kind : std::uint32_t {
        kEmpty = 0,
        kValue = 1,      ///< an integer or a pointer that isn't owned
        kOwnedObject = 2 ///< a `VoObject` that is deleted together with the value
    };

    Kind kind = kEmpty;
    std::intptr_t value = 0;
};
static_assert(sizeof(VoTaggedValue) == 16);

/// Deletes the object if the value owns one, and makes the value empty.
inline void VoClearTaggedValue(VoTaggedValue& taggedValue) {
    if (taggedValue.kind == VoTaggedValue::kOwnedObject)
        delete reinterpret_cast<VoObject*>(taggedValue.value);
    taggedValue = {};
}

template <class T>
concept VoIntegerOrPointer = std::integral<T> || std::is_pointer_v<T>;

/// The four arguments of a service, a plug-in command or a notification to the host. The called function must
/// not change them.
class VoServiceArgs {
public:
    VoServiceArgs() = default;
    /// Stores up to four integers and pointers. Pointers aren't owned.
    template <VoIntegerOrPointer First, VoIntegerOrPointer... Rest>
    explicit VoServiceArgs(First first, Rest... rest)
        : values_{MakeTaggedValue(first), MakeTaggedValue(rest)...} {}
    VoServiceArgs(const VoServiceArgs&) = delete;
    VoServiceArgs& operator=(const VoServiceArgs&) = delete;
    ~VoServiceArgs() {
        for (auto taggedValue = values_.rbegin(); taggedValue != values_.rend(); ++taggedValue)
            VoClearTaggedValue(*taggedValue);
    }

    /// Stores an object, which is deleted together with the arguments.
    void SetOwnedObject(int index, VoObject* object) {
        VoClearTaggedValue(values_[index]);
        values_[index] = {VoTaggedValue::kOwnedObject, reinterpret_cast<std::intptr_t>(object)};
    }

    std::intptr_t GetValue(int index) const { return values_[index].value; }
    /// Returns only the lower 32 bits of the value.
    std::int32_t GetInteger(int index) const { return static_cast<std::int32_t>(GetValue(index)); }
    template <class T>
    T* GetPointer(int index) const {
        return reinterpret_cast<T*>(GetValue(index));
    }

private:
    static VoTaggedValue MakeTaggedValue(std::integral auto value) {
        return {VoTaggedValue::kValue, static_cast<std::intptr_t>(value)};
    }
    static VoTaggedValue MakeTaggedValue(const void* value) {
        return {VoTaggedValue::kValue, reinterpret_cast<std::intptr_t>(value)};
    }

    std::array<VoTaggedValue, 4> values_;
};
static_assert(sizeof(VoServiceArgs) == 64);
