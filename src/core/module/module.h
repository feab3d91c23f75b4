#pragma once

#include "core/module/host_interface.h"
#include "core/module/service_args.h"

struct FT_LibraryRec_;

/// The one object that stands for a loaded library. The host calls its named services.
class VoModule : public VoObject {
public:
    VoModule();
    VoModule(const VoModule&) = delete;
    VoModule& operator=(const VoModule&) = delete;
    ~VoModule() override;

    /// Runs once, before the host sees the object. A subclass calls its base first.
    virtual void Initialize();
    /// Writes down for the host which plug-ins the library at that path has.
    virtual void RegisterAllPlugins(const VoString& library);

    /// Names match in any letter case. -1 when there is no such service. "VoRegisterAllPlugins" lets a
    /// `VoException` through, whose message is for the user.
    std::intptr_t CallService(const char* name, VoServiceArgs* args);

    const VoString& GetPath() const { return path_; }
    /// As the host knows it, for a library that doesn't find its own file.
    void SetPath(const VoString& path) { path_ = path; }
    const VoString& GetName() const { return name_; }
    /// Where the states of the module's windows are kept, made when it is missing.
    VoString GetStateFolder() const;

protected:
    using ServiceHandler = std::intptr_t (*)(VoModule& module, const VoServiceArgs& args);

    /// `name` is a literal.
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
    FT_LibraryRec_* fonts_ = nullptr;
};

/// A module with a user interface: takes the host's windows configuration.
class VoWindowsModule : public VoModule {
public:
    void Initialize() override;

    /// A style of this library for the host to draw with; null when it has none of that name.
    virtual VoObject* CreateStyle(const VoString&) { return nullptr; }
    virtual void RegisterStyle(bool) {}
};
