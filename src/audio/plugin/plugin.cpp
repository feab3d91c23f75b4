#include "audio/plugin/plugin.h"

#include "audio/dsp/channels.h"
#include "core/error/exception.h"
#include "core/memory/exchange_scope.h"
#include "core/module/host_interface.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

VoString GetAttributeName(const VoParameterDescriptor& parameter) {
    return "parameter" + parameter.identifier;
}

VoPluginPanelFactory panelFactory = nullptr;

} // namespace

void VoInstallPanelFactory(VoPluginPanelFactory factory) {
    panelFactory = factory;
}

VoPlugin::VoPlugin(std::span<const VoParameterSpec> parameters)
    : parameters_(parameters.begin(), parameters.end()) {
    info_.parameters = parameters_.empty() ? nullptr : parameters_.data();
    info_.parameterCount = static_cast<std::int32_t>(parameters_.size());
    panelTold_.Connect(*this, [this] { DeliverPanelNews(); });
}

void VoPlugin::PublishGenerators(std::span<VoPluginGeneratorEntry> generators) {
    info_.generators = generators.data();
    info_.generatorCount = static_cast<std::int32_t>(generators.size());
}

void VoPlugin::ChangeFormat(const VoServiceArgs& args) {
    const VoScopedLock lock(lock_);
    const Format before = format_;
    format_.hostChannels = std::max(args.GetInteger(0), 0);
    format_.channels = std::min(format_.hostChannels, kVoMaxChannels);
    format_.sampleRate = std::max(args.GetInteger(1), 1);
    try {
        SetFormat();
    } catch (...) {
        // Blocks that come in the new format all the same may have fewer channels.
        format_ = before.hostChannels <= format_.hostChannels ? before : Format();
        throw;
    }
    RequestRepaint();
}

void VoPlugin::CreateEditor(VoControl& parent) {
    DestroyEditor(); // a host that opens twice has given up the first parent
    if (!panel_ && panelFactory)
        panel_ = panelFactory(*this);
    if (!panel_)
        return;
    panelNews_ = 0;
    SetOpenPanel(panel_.get()); // first, so that no change is missed while it opens
    try {
        panel_->Open(parent);
    } catch (...) {
        DestroyEditor();
        throw;
    }
}

void VoPlugin::DestroyEditor() {
    if (!openPanel_)
        return;
    SetOpenPanel(nullptr);
    panel_->Close();
}

void VoPlugin::SetOpenPanel(VoPluginPanel* panel) {
    const VoScopedLock lock(lock_);
    openPanel_ = panel;
}

void VoPlugin::RequestRepaint() {
    const VoScopedLock lock(lock_);
    if (openPanel_)
        openPanel_->RequestRepaint();
}

void VoPlugin::TellPanel(PanelNews news) {
    VoWindowsConfiguration* windows = VoGetWindowsConfiguration();
    const auto isOpen = [this] {
        const VoScopedLock lock(lock_);
        return openPanel_ != nullptr;
    };
    if (windows && isOpen() && panelNews_.fetch_or(news) == 0)
        panelTold_.Fire(*windows, {});
}

void VoPlugin::DeliverPanelNews() {
    const unsigned news = panelNews_.exchange(0);
    if (!openPanel_)
        return;
    if (news & kSettingsLoaded)
        openPanel_->OnSettingsLoaded();
    else if (news & kParametersChanged)
        openPanel_->OnParametersChanged();
}

void VoPlugin::NotifyHost(VoHostNotification notification) {
    if (std::ranges::find(notifications_, notification) == notifications_.end())
        notifications_.push_back(notification);
}

void VoPlugin::EditSettings(std::uint32_t version, const std::function<void()>& change) {
    {
        const EditScope edit(*this);
        if (!EditSettingsQuietly(version, change))
            return;
        NotifyHost(kVoSettingsChanged);
    }
    const EditScope edit(*this);
    UpdateParameters();
}

bool VoPlugin::EditSettingsQuietly(std::uint32_t version, const std::function<void()>& change) {
    const EditScope edit(*this);
    if (version != settingsVersion_)
        return false;
    change();
    return true;
}

VoPlugin::EditScope::~EditScope() {
    std::vector<VoHostNotification> notifications;
    if (--plugin_.editDepth_ == 0)
        notifications.swap(plugin_.notifications_);
    const VoHostCallback callback = plugin_.callback_;
    const std::intptr_t context = plugin_.context_;
    plugin_.editLock_.Unlock();
    if (!callback)
        return;
    for (const VoHostNotification notification : notifications) {
        VoServiceArgs args;
        VoGuarded("VoPlugin::CallHost", std::intptr_t{0},
                  [&] { return callback(context, notification, &args); });
    }
}

std::intptr_t VoPlugin::Dispatch(std::int32_t command, VoServiceArgs* args) {
    const VoServiceArgs none;
    switch (command) {
    case kVoDestroy:
        StopReceiving();
        DestroyEditor();
        panel_.reset(); // while there is still a whole plug-in behind it
        delete this;
        return 0;
    case kVoDescribe:
        return reinterpret_cast<std::intptr_t>(&info_);
    case kVoOpenPanel:
        if (auto* parent = args ? args->GetPointer<VoControl>(0) : nullptr)
            CreateEditor(*parent);
        return 0;
    case kVoClosePanel:
        DestroyEditor();
        return 0;
    default:
        break;
    }
    // A code beside changed parameters may ask for more than them.
    const bool bringsSettings = command == kVoLoadSettings || command == kVoRegenerate ||
                                command == kVoCallOperation ||
                                (command == kVoUpdateParameters && args && args->GetInteger(0) != 0);
    std::intptr_t result = 0;
    {
        const EditScope scope(*this);
        result = DispatchEdit(command, args ? *args : none);
        if (bringsSettings)
            ++settingsVersion_;
    }
    if (bringsSettings)
        TellPanel(kSettingsLoaded);
    else if (command == kVoUpdateParameters)
        TellPanel(kParametersChanged);
    return result;
}

std::intptr_t VoPlugin::DispatchEdit(std::int32_t command, const VoServiceArgs& args) {
    auto* settings = args.GetPointer<VoXMLItem>(0);
    switch (command) {
    case kVoAttach:
        context_ = args.GetValue(0);
        callback_ = reinterpret_cast<VoHostCallback>(args.GetValue(1));
        return reinterpret_cast<std::intptr_t>(this);
    case kVoReserved:
        return 0;
    case kVoUpdateParameters:
        Notify(args.GetInteger(0));
        UpdateParameters();
        return 0;
    case kVoSaveSettings:
        if (settings)
            SaveSettings(*settings);
        return 0;
    case kVoLoadSettings:
        if (settings)
            LoadSettings(*settings);
        return 0;
    case kVoRegenerate:
        Regenerate();
        return 0;
    case kVoCallOperation:
        return CallService(VoString::FromUTF8(args.GetPointer<char>(0) ? args.GetPointer<char>(0) : ""),
                           args.GetPointer<VoServiceArgs>(1));
    default:
        return -1;
    }
}

void VoPlugin::SaveSettings(VoXMLItem& settings) const {
    for (const VoParameterDescriptor& parameter : parameters_) {
        const VoString name = GetAttributeName(parameter);
        if (parameter.kind == VoParameterKind::kReal)
            settings.SetNumber(name, parameter.GetFiniteReal());
        else if (parameter.HasValue())
            settings.SetInteger(name, static_cast<std::int64_t>(parameter.GetValue()));
    }
}

VoVector<double> VoPlugin::ReadParameters(const VoXMLItem& settings) const {
    VoVector<double> values;
    for (const VoParameterDescriptor& parameter : parameters_) {
        const VoString name = GetAttributeName(parameter);
        if (parameter.kind == VoParameterKind::kReal)
            // The initial value comes back as if it had been stored: with four decimals.
            values.push_back(
                settings.GetAttribute(name, VoString::FromDouble(parameter.GetInitial())).ToDouble());
        else
            values.push_back(settings.GetInteger(name, static_cast<std::int32_t>(parameter.GetInitial())));
    }
    return values;
}

void VoPlugin::ExchangeParameters(VoVector<double>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
        const double previous = parameters_[i].GetValue();
        parameters_[i].SetValue(std::exchange(values[i], previous));
    }
}

void VoPlugin::LoadSettings(const VoXMLItem& settings) {
    VoVector<double> values = ReadParameters(settings);
    const VoExchangeScope parameters([&] { ExchangeParameters(values); });
    UpdateParameters();
}
