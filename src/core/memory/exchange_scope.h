#pragma once

#include <exception>

/// Exchanges something for a scope that may fail: `const VoExchangeScope names([&] { std::swap(name_, name); });`
/// When an exception leaves the scope, the same exchange brings the old state back. It must not fail itself.
template <class Exchange>
class VoExchangeScope {
public:
    explicit VoExchangeScope(Exchange exchange) : exchange_(exchange) { exchange_(); }
    ~VoExchangeScope() {
        if (std::uncaught_exceptions() > failures_)
            exchange_();
    }
    VoExchangeScope(const VoExchangeScope&) = delete;
    VoExchangeScope& operator=(const VoExchangeScope&) = delete;

private:
    Exchange exchange_;
    int failures_ = std::uncaught_exceptions();
};
