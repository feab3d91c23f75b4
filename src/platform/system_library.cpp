/*
 * Wraps `dlopen` and its relatives, and reads ELF notes directly from the memory of the loaded
 * library. `Load` must have succeeded before the other functions are used.
 */
#include "platform/system_library.h"

#include <dlfcn.h>
#include <link.h>
#include <span>

bool VoSystemLibrary::Load(const std::string& path, std::string& error) {
    // RTLD_NOW resolves all functions here, so a missing one fails the load and not a later call.
    handle_.reset(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL));
    if (!handle_)
        error = dlerror();
    return handle_ != nullptr;
}

void* VoSystemLibrary::Find(const char* name) const {
    return dlsym(handle_.get(), name);
}

const char* VoSystemLibrary::FindELFNote(std::string_view owner) const {
    const link_map* library = nullptr;
    if (dlinfo(handle_.get(), RTLD_DI_LINKMAP, &library) != 0)
        return nullptr;
    // The load address is also that of the ELF header if the library is linked from address 0, as
    // shared libraries usually are.
    const char* const start = reinterpret_cast<const char*>(library->l_addr);
    const auto* const file = reinterpret_cast<const ElfW(Ehdr)*>(start);
    const std::span segments(reinterpret_cast<const ElfW(Phdr)*>(start + file->e_phoff), file->e_phnum);
    // Names and contents are padded to 4 bytes: 5 bytes take up 8.
    const auto pad = [](std::size_t size) { return (size + 3) / 4 * 4; };
    for (const auto& segment : segments) {
        const char* note = start + segment.p_vaddr;
        // Other segments get an empty range, which skips the loop.
        const char* const end = note + (segment.p_type == PT_NOTE ? segment.p_memsz : 0);
        while (note < end) {
            const auto* const sizes = reinterpret_cast<const ElfW(Nhdr)*>(note);
            const char* const name = note + sizeof *sizes;
            const char* const text = name + pad(sizes->n_namesz);
            if (owner == name)
                return text;
            note = text + pad(sizes->n_descsz);
        }
    }
    return nullptr;
}

void VoSystemLibrary::Unload::operator()(void* handle) const {
    dlclose(handle);
}
