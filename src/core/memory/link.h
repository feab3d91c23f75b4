#pragma once

#include <new>

/// What links can point to. Its end clears them all.
class VoLinkTarget {
public:
    VoLinkTarget() = default;
    VoLinkTarget(const VoLinkTarget&) {}
    VoLinkTarget& operator=(const VoLinkTarget&) { return *this; }
    ~VoLinkTarget() { ClearLinks(); }

protected:
    /// For destructors that would rather not be found half destroyed.
    void ClearLinks() noexcept;

private:
    friend class VoLinkBase;

    class VoLinkBase* links_ = nullptr;
};

/// The part of links that doesn't know what they point to.
class VoLinkBase {
protected:
    VoLinkBase() = default;
    explicit VoLinkBase(VoLinkTarget* target) { Attach(target); }
    ~VoLinkBase() { Detach(); }
    VoLinkBase(const VoLinkBase&) = delete;
    VoLinkBase& operator=(const VoLinkBase&) = delete;

    VoLinkTarget* GetTarget() const { return target_; }
    void Set(VoLinkTarget* target) {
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
            next_->previous_ = &next_;
        previous_ = &target->links_;
        // Or g++ 13 and later warn of links on the stack, which `Detach` takes back.
        target->links_ = std::launder(this);
    }
    void Detach() {
        if (!target_)
            return;
        *previous_ = next_;
        if (next_)
            next_->previous_ = previous_;
        target_ = nullptr;
    }

    VoLinkTarget* target_ = nullptr;
    VoLinkBase* next_ = nullptr;      ///< among the links to the same target
    VoLinkBase** previous_ = nullptr; ///< what points to this one
};

inline void VoLinkTarget::ClearLinks() noexcept {
    while (links_)
        links_->Detach();
}

/// A pointer to something that somebody else owns; null once that has ended. Link and target are used on one
/// thread.
template <class T>
class VoLink : private VoLinkBase {
public:
    VoLink() = default;
    VoLink(T* target) : VoLinkBase(target) {}
    VoLink(const VoLink& other) : VoLinkBase(other.GetTarget()) {}
    VoLink& operator=(const VoLink& other) {
        Set(other.GetTarget());
        return *this;
    }
    VoLink& operator=(T* target) {
        Set(target);
        return *this;
    }

    T* Get() const { return static_cast<T*>(GetTarget()); }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
};
