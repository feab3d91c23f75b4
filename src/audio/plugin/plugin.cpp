/*
 * Turns the host's numbered commands into calls of a plug-in's virtual functions, and reports
 * changes back to the host and to the panel. `Dispatch` handles destruction, description and panel
 * commands directly, and passes the rest on under the edit lock. Notifications for the host
 * collect in `notifications_` until the outermost `EditScope` ends. Changes for the panel collect
 * as bits in `pendingPanelChanges_` until an event delivers them together. `settingsVersion_`
 * connects both directions: a panel edit that still carries an old number is dropped.
 */
#include "audio/plugin/plugin.h"

#include "audio/dsp/channels.h"
#include "core/error/exception.h"
#include "core/memory/swap_with_rollback.h"
#include "core/module/host_interface.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

// `SaveSettings` and `ReadParameterValues` must agree on this name. If it changes, settings that
// were saved before fall back to the initial values.
VoString GetAttributeName(const VoParameterDescriptor& parameter) {
    return "parameter" + parameter.identifier;
}

VoPluginPanelFactory panelFactory = nullptr;

} // namespace

void VoSetPanelFactory(VoPluginPanelFactory factory) {
    panelFactory = factory;
}

VoPlugin::VoPlugin(std::span<const VoParameterSpec> parameters)
    : parameters_(parameters.begin(), parameters.end()) {
    // The host reads the descriptors through this pointer, so `parameters_` must never grow or
    // shrink after this.
    info_.parameters = parameters_.empty() ? nullptr : parameters_.data();
    info_.parameterCount = static_cast<std::int32_t>(parameters_.size());
    panelChangeEvent_.Connect(*this, [this] { DeliverPanelChanges(); });
}

// Keeps only the address of the entries, so the caller must leave them in place while the host can
// use the plug-in.
void VoPlugin::ExposeGeneratorsToHost(std::span<VoPluginGeneratorEntry> generators) {
    info_.generators = generators.data();
    info_.generatorCount = static_cast<std::int32_t>(generators.size());
}

void VoPlugin::ApplyHostFormat(const VoServiceArgs& args) {
    const VoScopedLock lock(pluginLock_);
    const Format before = format_;
    // `SetFormat` reads the new format through the getters, so it is stored first. With ten host
    // channels, `hostChannelCount` is 10 and `channelCount` is 8.
    format_.hostChannelCount = std::max(args.GetInteger(0), 0);
    format_.channelCount = std::min(format_.hostChannelCount, kVoMaxChannels);
    format_.sampleRate = std::max(args.GetInteger(1), 1);
    // If a change from 2 to 6 channels fails, the format with 2 returns. If a change from 6 to 2
    // fails, 0 channels remain.
    try {
        SetFormat();
    } catch (...) {
        // The host may continue to send blocks, which may already have the new number of channels. Restores
        // the old format if these blocks have enough channels for it. Otherwise the plug-in has no format
        // until the host sets another one.
        format_ = before.hostChannelCount <= format_.hostChannelCount ? before : Format();
        throw;
    }
    // Takes the plug-in lock a second time on this thread, so the lock must allow nesting.
    RequestRepaint();
}

void VoPlugin::CreateEditor(VoControl& parent) {
    // Closes the old panel first, because a host may open the panel a second time without closing it.
    DestroyEditor();
    // `DestroyEditor` closes the panel but keeps the object, so the factory is called again only
    // if it returned null before.
    if (!panel_ && panelFactory)
        panel_ = panelFactory(*this);
    if (!panel_)
        return;
    // Must come before `SetOpenPanel`. Afterwards, another thread may already have added a change,
    // which this reset would erase.
    pendingPanelChanges_ = 0;
    // Sets `openPanel_` before the panel opens. Otherwise the panel would miss changes that happen while it
    // opens.
    SetOpenPanel(panel_.get());
    // After an exception, `Close` is called on a panel that may be only partly open.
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
    // Clears the pointer before closing. This waits for a `RequestRepaint` that is still using the
    // panel, and later calls no longer find it.
    SetOpenPanel(nullptr);
    panel_->Close();
}

void VoPlugin::SetOpenPanel(VoPluginPanel* panel) {
    const VoScopedLock lock(pluginLock_);
    openPanel_ = panel;
}

void VoPlugin::RequestRepaint() {
    const VoScopedLock lock(pluginLock_);
    if (openPanel_)
        openPanel_->RequestRepaint();
}

// Only the change that finds no other bits pending fires the event. If `kParametersChanged` (1) is
// followed by `kSettingsLoaded` (2), the first call gets 0 from `fetch_or` and fires; the second
// gets 1 and only adds its bit, so the delivery sees 3.
void VoPlugin::NotifyPanel(PanelChange change) {
    VoWindowsConfiguration* windows = VoGetWindowsConfiguration();
    const auto isOpen = [this] {
        const VoScopedLock lock(pluginLock_);
        return openPanel_ != nullptr;
    };
    if (windows && isOpen() && pendingPanelChanges_.fetch_or(change) == 0)
        panelChangeEvent_.Fire(*windows, {});
}

void VoPlugin::DeliverPanelChanges() {
    // Takes the bits even if the panel has been closed meanwhile. If they stayed set,
    // `NotifyPanel` would never fire again.
    const unsigned changes = pendingPanelChanges_.exchange(0);
    if (!openPanel_)
        return;
    // Loaded settings include the parameters, so the value 3 leads to a single call.
    if (changes & kSettingsLoaded)
        openPanel_->OnSettingsLoaded();
    else if (changes & kParametersChanged)
        openPanel_->OnParametersChanged();
}

void VoPlugin::NotifyHost(VoHostNotification notification) {
    if (std::ranges::find(notifications_, notification) == notifications_.end())
        notifications_.push_back(notification);
}

// Uses two scopes, so that the host hears of the change before the possibly slow
// `UpdateParameters` starts. Between them, other threads may get the edit lock; `UpdateParameters`
// then works with whatever values are current. If the caller already holds an `EditScope`, the
// notification waits until that one ends.
void VoPlugin::EditSettings(std::uint32_t version, const std::function<void()>& change) {
    {
        const EditScope edit(*this);
        if (!EditSettingsWithoutNotification(version, change))
            return;
        NotifyHost(kVoSettingsChanged);
    }
    const EditScope edit(*this);
    UpdateParameters();
}

bool VoPlugin::EditSettingsWithoutNotification(std::uint32_t version, const std::function<void()>& change) {
    const EditScope edit(*this);
    // The comparison and the change happen under the same lock, so the host can't replace the
    // settings in between.
    if (version != settingsVersion_)
        return false;
    change();
    return true;
}

VoPlugin::EditScope::~EditScope() {
    std::vector<VoHostNotification> notifications;
    // An inner scope leaves the list alone, and its own `notifications` stays empty.
    if (--plugin_.editDepth_ == 0)
        notifications.swap(plugin_.notifications_);
    // Copies both members while the lock is still held, because `kVoAttach` writes them under it.
    const VoHostCallback callback = plugin_.callback_;
    const std::intptr_t context = plugin_.context_;
    plugin_.editLock_.Unlock();
    if (!callback)
        return;
    for (const VoHostNotification notification : notifications) {
        VoServiceArgs args;
        // An exception that left this destructor would end the program, so a failing callback must
        // not get through. The remaining notifications are still sent.
        VoCatchAll("VoPlugin::CallHost", std::intptr_t{0},
                   [&] { return callback(context, notification, &args); });
    }
}

std::intptr_t VoPlugin::Dispatch(std::int32_t command, VoServiceArgs* args) {
    const VoServiceArgs none;
    switch (command) {
    case kVoDestroy:
        StopReceiving();
        DestroyEditor();
        // Destroys the panel before the plug-in, because the panel refers to the plug-in.
        panel_.reset();
        // No member may be used after this line.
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
    // `kVoUpdateParameters` with an argument other than 0 may also change settings that aren't parameters.
    const bool replacesSettings = command == kVoLoadSettings || command == kVoRegenerate ||
                                  command == kVoCallOperation ||
                                  (command == kVoUpdateParameters && args && args->GetInteger(0) != 0);
    std::intptr_t result = 0;
    {
        const EditScope scope(*this);
        // If this throws, the version stays the same and the panel isn't notified.
        result = DispatchUnderEditLock(command, args ? *args : none);
        // Counts up before the lock is released. If a panel has read version 4 and the host then
        // loads settings, an edit that was waiting for the lock finds 5 and does nothing.
        if (replacesSettings)
            ++settingsVersion_;
    }
    if (replacesSettings)
        NotifyPanel(kSettingsLoaded);
    else if (command == kVoUpdateParameters)
        NotifyPanel(kParametersChanged);
    return result;
}

std::intptr_t VoPlugin::DispatchUnderEditLock(std::int32_t command, const VoServiceArgs& args) {
    // Only the commands that save or load may use this pointer. For others, argument 0 is
    // something else, such as the context in `kVoAttach`.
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

VoVector<double> VoPlugin::ReadParameterValues(const VoXMLItem& settings) const {
    VoVector<double> values;
    // Adds one value for each parameter, in the same order, because `SwapParameterValues` matches
    // them by index.
    for (const VoParameterDescriptor& parameter : parameters_) {
        const VoString name = GetAttributeName(parameter);
        if (parameter.kind == VoParameterKind::kReal)
            // If the value is missing, uses the initial value. `FromDouble` rounds it to four decimals, as if
            // it had been saved.
            values.push_back(
                settings.GetAttribute(name, VoString::FromDouble(parameter.GetInitialValue())).ToDouble());
        else
            values.push_back(
                settings.GetInteger(name, static_cast<std::int32_t>(parameter.GetInitialValue())));
    }
    return values;
}

// A second call with the same vector restores the first state. `LoadSettings` relies on this to
// undo its change.
void VoPlugin::SwapParameterValues(VoVector<double>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
        const double previous = parameters_[i].GetValue();
        parameters_[i].SetValue(std::exchange(values[i], previous));
    }
}

void VoPlugin::LoadSettings(const VoXMLItem& settings) {
    VoVector<double> values = ReadParameterValues(settings);
    const VoSwapWithRollback parameters([&] { SwapParameterValues(values); });
    // Runs while `parameters` still exists, so that an exception here brings back the old values.
    UpdateParameters();
}
