#pragma once

#include <new>

/// Base class of objects that a `VoLink` can point to. The destructor sets all links to the object to null.
class VoLinkTarget {
public:
    VoLinkTarget() = default;
    VoLinkTarget(const VoLinkTarget&) {}
    VoLinkTarget& operator=(const VoLinkTarget&) { return *this; }
    ~VoLinkTarget() { ClearLinks(); }

protected:
    /// Sets all links to this object to null. Call it at the start of a destructor, so that nothing can
    /// access the partly destroyed object.
    void ClearLinks() noexcept;

private:
    friend class VoLinkBase;

    class VoLinkBase* links_ = nullptr;
};

/// The part of `VoLink` that doesn't depend on the target's type.
class VoLinkBase {
protected:
    VoLinkBase() = default;
    explicit VoLinkBase(VoLinkTarget* target) { Attach(target); }
    ~VoLinkBase() { Detach(); }
    VoLinkBase(const VoLinkBase&) = delete;
    VoLinkBase& operator=(const VoLinkBase&) = delete;

    VoLinkTarget* GetTarget() const { return target_; }
    void SetTarget(VoLinkTarget* target) {
        if (target != target_) {
            Detach();
            Attach(target);
        }
    }

private:
    friend class VoLinkTarget;

    void Attach(VoLinkTarget* target) {
        target_ = target;
        if (!target)
            return;
        next_ = target->links_;
        if (next_)
            next_->pointerToThis_ = &next_;
        pointerToThis_ = &target->links_;
        // `launder` prevents a false warning of g++ 13 and later about links on the stack.
        target->links_ = std::launder(this);
    }
    void Detach() {
        if (!target_)
            return;
        *pointerToThis_ = next_;
        if (next_)
            next_->pointerToThis_ = pointerToThis_;
        target_ = nullptr;
    }

    VoLinkTarget* target_ = nullptr;
    VoLinkBase* next_ = nullptr;           ///< next link to the same target
    VoLinkBase** pointerToThis_ = nullptr; ///< the pointer in the target's list that points to this link
};

inline void VoLinkTarget::ClearLinks() noexcept {
    while (links_)
        links_->Detach();
}

/// A pointer that becomes null when its target is destroyed. It doesn't own the target. Use a link only on
/// the thread of its target.
template <class T>
class VoLink : private VoLinkBase {
public:
    VoLink() = default;
    VoLink(T* target) : VoLinkBase(target) {}
    VoLink(const VoLink& other) : VoLinkBase(other.GetTarget()) {}
    VoLink& operator=(const VoLink& other) {
        SetTarget(other.GetTarget());
        return *this;
    }
    VoLink& operator=(T* target) {
        SetTarget(target);
        return *this;
    }

    T* Get() const { return static_cast<T*>(GetTarget()); }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
};
