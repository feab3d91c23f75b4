/*
 * Changes the environment of the process for one scope, and distinguishes a variable that was
 * unset from an empty one.
 */
#pragma once

#include <cstdlib>
#include <optional>
#include <string>

/// Sets an environment variable. The destructor restores the old value.
class VoEnvironmentVariable {
public:
    VoEnvironmentVariable(const char* name, const std::string& value) : name_(name) {
        if (const char* old = std::getenv(name))
            old_ = old;
        ::setenv(name, value.c_str(), 1);
    }
    ~VoEnvironmentVariable() {
        if (old_)
            ::setenv(name_, old_->c_str(), 1);
        else
            ::unsetenv(name_);
    }

private:
    // The text isn't copied, so it must outlive this object.
    const char* name_;
    std::optional<std::string> old_;
};
