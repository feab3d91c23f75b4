#include "audio/plugin/plugin.h"

#include "audio/dsp/channels.h"
#include "core/error/exception.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

VoString GetAttributeName(const VoParameterDescriptor& parameter) {
    return "parameter" + parameter.identifier;
}

} // namespace

VoPlugin::VoPlugin(std::span<const VoParameterSpec> parameters, std::uint8_t thirdStatusByte)
    : parameters_(parameters.begin(), parameters.end()) {
    info_.status[2] = thirdStatusByte;
    info_.parameters = parameters_.empty() ? nullptr : parameters_.data();
    info_.parameterCount = static_cast<std::int32_t>(parameters_.size());
}

void VoPlugin::PublishGenerators(std::span<VoPluginGeneratorEntry> generators) {
    info_.generators = generators.data();
    info_.generatorCount = static_cast<std::int32_t>(generators.size());
}

void VoPlugin::ChangeFormat(const VoServiceArgs& args) {
    const EditScope edit(*this);
    const VoScopedLock lock(lock_);
    hostChannels_ = std::max(args.GetInteger(0), 0);
    channels_ = std::min(hostChannels_, kVoMaxChannels);
    sampleRate_ = std::max(args.GetInteger(1), 1);
    SetFormat();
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
    if (command == 1) {
        StopReceiving();
        delete this;
        return 0;
    }
    if (command == 2)
        return reinterpret_cast<std::intptr_t>(&info_);
    const VoServiceArgs none;
    const EditScope scope(*this);
    return DispatchEdit(command, args ? *args : none);
}

std::intptr_t VoPlugin::DispatchEdit(std::int32_t command, const VoServiceArgs& args) {
    auto* settings = args.GetPointer<VoXMLItem>(0);
    switch (command) {
    case 0:
        context_ = args.GetValue(0);
        callback_ = reinterpret_cast<VoHostCallback>(args.GetValue(1));
        return reinterpret_cast<std::intptr_t>(this);
    case 3:
        return 0;
    case 4:
        Notify(args.GetInteger(0));
        UpdateParameters();
        return 0;
    case 5:
        CreateEditor(args.GetPointer<VoControl>(0));
        return 0;
    case 6:
        DestroyEditor(args.GetPointer<VoControl>(0));
        return 0;
    case 11:
        if (settings)
            SaveSettings(*settings);
        return 0;
    case 12:
        if (settings)
            LoadSettings(*settings);
        return 0;
    case 13:
        Regenerate();
        return 0;
    case 20:
        return CallService(VoString::FromUTF8(args.GetPointer<char>(0) ? args.GetPointer<char>(0) : ""),
                           args.GetPointer<VoServiceArgs>(1));
    default:
        return -1;
    }
}

void VoPlugin::SaveSettings(VoXMLItem& settings) const {
    for (const VoParameterDescriptor& parameter : parameters_) {
        const VoString name = GetAttributeName(parameter);
        switch (parameter.kind) {
        case VoParameterKind::kReal:
            settings.SetNumber(name, parameter.GetReal());
            break;
        case VoParameterKind::kInteger:
        case VoParameterKind::kChoice:
        case VoParameterKind::kSwitch:
            settings.SetInteger(name, parameter.GetInteger());
            break;
        case VoParameterKind::kHeading:
            if (parameter.values.heading.value)
                settings.SetInteger(name, *parameter.values.heading.value);
            break;
        case VoParameterKind::kNone:
            break;
        }
    }
}

void VoPlugin::LoadSettings(const VoXMLItem& settings) {
    for (VoParameterDescriptor& parameter : parameters_) {
        const VoString name = GetAttributeName(parameter);
        switch (parameter.kind) {
        case VoParameterKind::kReal:
            // The initial value comes back as if it had been stored: with four decimals.
            parameter.SetReal(
                settings.GetAttribute(name, VoString::FromDouble(parameter.values.real.initial)).ToDouble());
            break;
        case VoParameterKind::kInteger:
            parameter.SetInteger(settings.GetInteger(name, parameter.values.integer.initial));
            break;
        case VoParameterKind::kChoice:
            parameter.SetInteger(settings.GetInteger(name, parameter.values.choice.initial));
            break;
        case VoParameterKind::kSwitch:
            parameter.SetInteger(settings.GetInteger(name, parameter.values.onOff.initial));
            break;
        case VoParameterKind::kHeading:
            if (signed char* value = parameter.values.heading.value)
                *value = static_cast<signed char>(settings.GetInteger(name, *value));
            break;
        case VoParameterKind::kNone:
            break;
        }
    }
    UpdateParameters();
}
