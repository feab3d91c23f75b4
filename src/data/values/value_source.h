#pragma once

#include <utility>

/// Where something that is shown and edited lives: with whoever holds this, or in a variable of somebody
/// else, which must outlive it. Controls and values take it as the way to say both what to start with and
/// what to change.
template <class T>
class VoValueSource {
public:
    VoValueSource() = default;
    VoValueSource(T value) : own_(std::move(value)), isGiven_(true) {}
    static VoValueSource To(T& variable) {
        VoValueSource source;
        source.variable_ = &variable;
        source.isGiven_ = true;
        return source;
    }

    bool IsOwn() const { return variable_ == nullptr; }
    /// False for a start with nothing but the type's own value.
    bool IsGiven() const { return isGiven_; }
    const T& operator*() const { return IsOwn() ? own_ : *variable_; }
    T& operator*() { return IsOwn() ? own_ : *variable_; }

private:
    T own_ = T();
    T* variable_ = nullptr;
    bool isGiven_ = false;
};
