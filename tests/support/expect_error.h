#pragma once

#include "core/error/exception.h"

#include <gtest/gtest.h>

/// Checks that `action` throws a `VoException` with exactly this message and code.
template <class Action>
void ExpectError(Action&& action, const std::string& message, std::uint32_t code = kVoGeneralFailure) {
    try {
        action();
        ADD_FAILURE() << "no error, but expected: " << message;
    } catch (const VoException& error) {
        EXPECT_EQ(error.GetMessage().ToUTF8(), message);
        EXPECT_EQ(error.GetCode(), code);
    }
}
