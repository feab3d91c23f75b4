#pragma once

#include "core/error/exception.h"
#include "core/module/module.h"
#include "platform/system_library.h"

/// Calls into a dynamic library. A failure that it raises would end with the library's code and texts: it goes
/// on as one of this side.
template <class Function>
decltype(auto) VoCallLibrary(Function&& function) {
    try {
        return function();
    } catch (const VoException& failure) {
        throw VoException(failure.GetSource().ToOwned(), failure.GetMessage().ToOwned(), failure.GetCode());
    }
}

/// Another library of this framework, loaded and started for as long as the object lives. It works with what
/// this side has: the heap, the event lock, the failure listener and the windows configuration.
class VoDynamicLibrary {
public:
    /// Raises when the library can't be loaded, was built with other classes, or doesn't start.
    explicit VoDynamicLibrary(const VoString& path);

    /// Null when the library exports nothing of that name.
    void* GetProcAddress(const char* name) const { return library_.Find(name); }
    /// As the library's module answers it.
    std::intptr_t CallService(const char* name, VoServiceArgs* args) const;

private:
    VoSystemLibrary library_;
    VoModule* module_ = nullptr;
};
