#pragma once

#include "core/module/host_interface.h"
#include "core/module/service_args.h"

struct FT_LibraryRec_;

/// A loaded library or the host program. Its services are functions that the host calls by their names.
class VoModule : public VoObject {
public:
    VoModule();
    VoModule(const VoModule&) = delete;
    VoModule& operator=(const VoModule&) = delete;
    ~VoModule() override;

    /// Called once, before the host gets the module. Overrides must call the base class first.
    virtual void Initialize();
    /// Registers all plug-ins of the library at this path, so that the host can find them.
    virtual void RegisterAllPlugins(const VoString& library);

    /// Calls a service. Its name is compared without regard to case and accents. Returns -1 if the service
    /// doesn't exist or fails. Only the service "VoRegisterAllPlugins" throws a `VoException` if it fails, so
    /// that the host can show the message to the user.
    std::intptr_t CallService(const char* name, VoServiceArgs* args);

    const VoString& GetPath() const { return path_; }
    /// Sets the path that the host has passed. `Initialize` replaces it if the library can determine its path
    /// itself.
    void SetPath(const VoString& path) { path_ = path; }
    const VoString& GetName() const { return name_; }
    /// Returns the folder in which the module's windows save their states. Creates it if it is missing.
    VoString GetStateFolder() const;

protected:
    using ServiceHandler = std::intptr_t (*)(VoModule& module, const VoServiceArgs& args);

    /// `name` must be a string literal, because only the pointer is stored.
    void AddService(const char* name, ServiceHandler handler) { services_.push_back({name, handler}); }
    void SetName(const VoString& name) { name_ = name; }

private:
    struct Service {
        const char* name;
        ServiceHandler handler;
    };

    VoString path_;
    VoString name_;
    VoVector<Service> services_;
    FT_LibraryRec_* fontLibrary_ = nullptr;
};

/// A module with a user interface. It uses the host's windows configuration.
class VoWindowsModule : public VoModule {
public:
    void Initialize() override;

    /// Creates a drawing style for the host. Returns null if the library has no style with this name.
    virtual VoObject* CreateStyle(const VoString&) { return nullptr; }
    virtual void RegisterStyle(bool) {}
};
