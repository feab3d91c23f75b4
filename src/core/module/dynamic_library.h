#pragma once

#include "core/error/exception.h"
#include "core/module/module.h"
#include "platform/system_library.h"

/// Calls a function that uses a dynamic library. If the function throws, throws a copy of the exception,
/// because the original becomes invalid when the library is unloaded.
template <class Function>
decltype(auto) VoCallLibrary(Function&& function) {
    try {
        return function();
    } catch (const VoException& failure) {
        throw VoException(failure.GetSource().ToOwned(), failure.GetMessage().ToOwned(), failure.GetCode());
    }
}

/// A loaded library that uses the same framework as this program. The destructor unloads it. The library uses
/// the heap, event lock, failure listener and windows configuration of this program.
class VoDynamicLibrary {
public:
    /// Loads and initializes the library. Throws on failure, or if the library was built with other versions
    /// of the shared classes.
    explicit VoDynamicLibrary(const VoString& path);

    /// Returns the address of an exported function, or null if the library doesn't export it.
    void* GetProcAddress(const char* name) const { return library_.Find(name); }
    /// Calls `VoModule::CallService` of the library.
    std::intptr_t CallService(const char* name, VoServiceArgs* args) const;

private:
    VoSystemLibrary library_;
    VoModule* module_ = nullptr;
};
