#pragma once

#include <utility>

/// Holds the value of a control or a `VoValue`, or refers to a variable of the caller that contains the
/// value. The variable must outlive this object.
template <class T>
class VoValueSource {
public:
    VoValueSource() = default;
    VoValueSource(T value) : ownValue_(std::move(value)), hasInitialValue_(true) {}
    static VoValueSource FromVariable(T& variable) {
        VoValueSource source;
        source.variable_ = &variable;
        source.hasInitialValue_ = true;
        return source;
    }

    bool OwnsValue() const { return variable_ == nullptr; }
    /// Returns false if the source was created without a value or a variable.
    bool HasInitialValue() const { return hasInitialValue_; }
    const T& operator*() const { return OwnsValue() ? ownValue_ : *variable_; }
    T& operator*() { return OwnsValue() ? ownValue_ : *variable_; }

private:
    T ownValue_ = T();
    T* variable_ = nullptr;
    bool hasInitialValue_ = false;
};
