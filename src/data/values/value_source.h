#pragma once

#include <utility>

/// Where something that is shown and edited lives: with whoever holds this, or in a variable of somebody
/// else, which must outlive it. Controls and values take it as the way to say both what to start with and
/// what to change.
template <class T>
class VoValueSource {
public:
    VoValueSource(T value = T()) : own_(std::move(value)) {}
    static VoValueSource To(T& variable) {
        VoValueSource source;
        source.variable_ = &variable;
        return source;
    }

    bool IsOwn() const { return variable_ == nullptr; }
    const T& operator*() const { return IsOwn() ? own_ : *variable_; }
    T& operator*() { return IsOwn() ? own_ : *variable_; }

private:
    T own_;
    T* variable_ = nullptr;
};
