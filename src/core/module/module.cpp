#include "core/module/module.h"

#include "class_digest.h"
#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "platform/module_path.h"

#include <atomic>
#include <filesystem>
#include <ft2build.h>
#include FT_MODULE_H

// An ELF note in the library's file. It contains a digest of the class declarations that the host and the
// library share. `VoDynamicLibrary` checks the digest before it uses these classes. The three numbers are the
// length of the name, the length of the digest, and the type of the note.
asm(R"(
    .pushsection .note.VoAudioPlugins, "a", @note
    .balign 4
    .long 15, 33, 1
    .string "VoAudioPlugins"
    .balign 4
    .string ")" VO_CLASS_DIGEST R"("
    .balign 4
    .popsection
)");

namespace {

std::atomic<VoWindowsConfiguration*> windowsConfiguration = nullptr;

/// The memory functions for FreeType, which expects null if there isn't enough memory. They allocate with the
/// host's functions, which may return null. `VoAllocateMemory` would throw an exception instead.
FT_MemoryRec_ fontMemory{
    nullptr, [](FT_Memory, long size) { return VoGetMemoryTable().allocate(static_cast<std::size_t>(size)); },
    [](FT_Memory, void* block) { VoFreeMemory(block); },
    [](FT_Memory, long, long size, void* block) {
        return VoGetMemoryTable().reallocate(block, static_cast<std::size_t>(size));
    }};

} // namespace

VoWindowsConfiguration* VoGetWindowsConfiguration() {
    return windowsConfiguration;
}

void VoSetWindowsConfiguration(VoWindowsConfiguration* configuration) {
    windowsConfiguration = configuration;
}

// Initializes FreeType for code that draws text with its own fonts. No code does this yet, because all
// controls use the host's fonts.
VoModule::VoModule() {
    if (FT_New_Library(&fontMemory, &fontLibrary_) == 0)
        FT_Add_Default_Modules(fontLibrary_);
}

VoModule::~VoModule() {
    VoInstallTranslationTable(nullptr);
    if (fontLibrary_)
        FT_Done_Library(fontLibrary_);
}

void VoModule::Initialize() {
    AddService("VoFailureListener", [](VoModule&, const VoServiceArgs& args) -> std::intptr_t {
        VoInstallFailureListener(reinterpret_cast<VoFailureListener>(args.GetValue(0)));
        return 0;
    });
    if (const std::string path = VoGetOwnModulePath(); !path.empty())
        path_ = VoString::FromUTF8(path);
    name_ = VoString::FromUTF8(std::filesystem::path(path_.ToUTF8()).stem().string());
}

void VoModule::RegisterAllPlugins(const VoString&) {}

VoString VoModule::GetStateFolder() const {
    const VoString folder = VoGetAbsolutePath(VoJoinPath(VoGetSystemPath(VoSystemFolder::kUserData), name_));
    VoCreatePath(folder);
    return folder;
}

std::intptr_t VoModule::CallService(const char* name, VoServiceArgs* args) {
    const VoServiceArgs noArguments;
    const VoServiceArgs& arguments = args ? *args : noArguments;
    const VoString serviceName = VoString::FromLiteral(name);
    if (VoNamesMatch(serviceName, "VoRegisterAllPlugins")) {
        const char* library = arguments.GetPointer<const char>(0);
        VoConvertExceptions([&] { RegisterAllPlugins(VoString::FromUTF8(library ? library : "")); });
        return 0;
    }
    for (const Service& service : services_)
        if (VoNamesMatch(serviceName, VoString::FromLiteral(service.name)))
            return VoCatchAll("VoModule::CallService", std::intptr_t{-1},
                              [&] { return service.handler(*this, arguments); });
    return -1;
}

void VoWindowsModule::Initialize() {
    VoModule::Initialize();
    AddService("VoWindowsConfiguration", [](VoModule&, const VoServiceArgs& args) -> std::intptr_t {
        VoSetWindowsConfiguration(args.GetPointer<VoWindowsConfiguration>(0));
        return 0;
    });
    AddService("VoWindowsCreateStyle", [](VoModule& module, const VoServiceArgs& args) {
        const char* name = args.GetPointer<const char>(0);
        return reinterpret_cast<std::intptr_t>(
            static_cast<VoWindowsModule&>(module).CreateStyle(VoString::FromUTF8(name ? name : "")));
    });
    AddService("VoWindowsRegisterStyle", [](VoModule& module, const VoServiceArgs& args) -> std::intptr_t {
        static_cast<VoWindowsModule&>(module).RegisterStyle(args.GetInteger(0) != 0);
        return 0;
    });
}
