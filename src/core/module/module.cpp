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

// For loaders, which read it before they use any class of this library: lengths of name and text, a kind, and both.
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

/// Fonts take their memory from the host's heap as everything else does; here failure is a null block.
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

// Ready for what draws letters of its own. Nothing here does yet: the fonts of all controls are the host's.
VoModule::VoModule() {
    if (FT_New_Library(&fontMemory, &fonts_) == 0)
        FT_Add_Default_Modules(fonts_);
}

VoModule::~VoModule() {
    VoInstallTranslationTable(nullptr);
    if (fonts_)
        FT_Done_Library(fonts_);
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
    const VoServiceArgs none;
    const VoServiceArgs& arguments = args ? *args : none;
    const VoString wanted = VoString::FromLiteral(name);
    if (VoSameName(wanted, "VoRegisterAllPlugins")) {
        const char* library = arguments.GetPointer<const char>(0);
        VoOnlyVoExceptions([&] { RegisterAllPlugins(VoString::FromUTF8(library ? library : "")); });
        return 0;
    }
    for (const Service& service : services_)
        if (VoSameName(wanted, VoString::FromLiteral(service.name)))
            return VoGuarded("VoModule::CallService", std::intptr_t{-1},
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
