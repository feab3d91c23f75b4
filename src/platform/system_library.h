#pragma once

#include <memory>
#include <string>
#include <string_view>

/// A shared library in memory for as long as the object lives.
class VoSystemLibrary {
public:
    /// Answers false, and tells the system's reason, when the library can't be loaded.
    bool Load(const std::string& path, std::string& error);
    /// Null when the library exports nothing of that name.
    void* Find(const char* name) const;
    /// What the file says in a note of that owner; null without one.
    const char* FindNote(std::string_view owner) const;

private:
    struct Unload {
        void operator()(void* handle) const;
    };
    std::unique_ptr<void, Unload> handle_;
};
