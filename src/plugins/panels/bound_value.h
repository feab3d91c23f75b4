#pragma once

#include <memory>
#include <utility>

/// A value for a control, which lives in `variable` from now on. What it was made with stays its default.
template <class Value, class Number>
std::shared_ptr<Value> VoBindValue(Value value, Number& variable) {
    auto bound = std::make_shared<Value>(std::move(value));
    bound->Bind(variable);
    return bound;
}
