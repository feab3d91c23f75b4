#pragma once

#include <exception>

/// A scope guard that swaps in a new state, and swaps the old state back if an exception leaves the scope:
///
///     const VoSwapWithRollback names([&] { std::swap(name_, name); });
///
/// The function must not throw, because the destructor calls it again to swap back.
template <class SwapFunction>
class VoSwapWithRollback {
public:
    explicit VoSwapWithRollback(SwapFunction swap) : swap_(swap) { swap_(); }
    ~VoSwapWithRollback() {
        if (std::uncaught_exceptions() > exceptionCount_)
            swap_();
    }
    VoSwapWithRollback(const VoSwapWithRollback&) = delete;
    VoSwapWithRollback& operator=(const VoSwapWithRollback&) = delete;

private:
    SwapFunction swap_;
    int exceptionCount_ = std::uncaught_exceptions();
};
