#pragma once

#include <memory>
#include <utility>

/// Returns a copy of `value` that reads and writes `variable`, so that a control can edit the variable. The
/// copy keeps the range, the default and the format of `value`.
template <class Value, class Number>
std::shared_ptr<Value> VoBindValue(Value value, Number& variable) {
    auto bound = std::make_shared<Value>(std::move(value));
    bound->BindTo(variable);
    return bound;
}
