#pragma once

#include <memory>
#include <string>
#include <string_view>

/// A shared library that is loaded at run time. The destructor unloads it.
class VoSystemLibrary {
public:
    /// Loads the library at this path. On failure, returns false and sets `error` to the system's message.
    bool Load(const std::string& path, std::string& error);
    /// Returns the address of an exported function or variable, or null if the library doesn't export it.
    void* Find(const char* name) const;
    /// Returns the text of the library's first ELF note with this owner, or null if it has no such note.
    const char* FindELFNote(std::string_view owner) const;

private:
    struct Unload {
        void operator()(void* handle) const;
    };
    std::unique_ptr<void, Unload> handle_;
};
