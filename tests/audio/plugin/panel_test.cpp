/*
 * Checks when a plugin creates, notifies, closes and destroys its panel. Commands go through
 * Dispatch, as from a host, while the effect and its panel append words to one common log, so that
 * comparing the log checks the order of calls. Changes reach the panel through window events:
 * TakeLog must deliver these first, and what happens between two calls of it may be merged into
 * one notification. Another test runs painting and loading at the same time to find lock
 * conflicts.
 */
#include "audio/plugin/effect_plugin.h"
#include "core/error/exception.h"
#include "data/xml/item.h"
#include "host/window_system.h"

#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>

namespace {

class Effect final : public VoAudioEffectPlugin {
public:
    Effect() : VoAudioEffectPlugin(std::span<const VoParameterSpec>()) {}

    // Logged during the command itself, whereas the panel's notifications wait for an event.
    void UpdateParameters() override { log += "update "; }

    std::string log;

protected:
    void Process(const VoChannels&, VoChannels) override { RequestRepaint(); }
};

/// A panel that logs the calls of its functions. Each function acquires the GUI lock, as real panels do.
class Panel final : public VoPluginPanel {
public:
    explicit Panel(Effect& effect) : log_(effect.log) {}
    ~Panel() override { log_ += "gone "; }

    void Open(VoControl&) override {
        Log("open ");
        if (fails)
            VoThrow("No icon.");
    }
    void Close() override { Log("close "); }
    void OnSettingsLoaded() override { Log("loaded "); }
    void OnParametersChanged() override { Log("changed "); }
    void RequestRepaint() override { ++repaints; }

    // Static, because a test sets it before the plugin has created its panel.
    static inline bool fails = false;
    static inline std::atomic<int> repaints = 0;

private:
    void Log(const char* what) {
        // Released at the end of this function, so Open doesn't hold it while throwing.
        const VoGuiLock lock;
        log_ += what;
    }

    std::string& log_;
};

class PluginPanel : public testing::Test {
protected:
    PluginPanel() {
        // The cast is valid because the tests of this fixture open panels of an Effect only.
        VoSetPanelFactory([](VoPlugin& plugin) -> std::unique_ptr<VoPluginPanel> {
            return std::make_unique<Panel>(static_cast<Effect&>(plugin));
        });
        Panel::fails = false;
        Panel::repaints = 0;
    }
    // The factory is global and would otherwise stay in use for later tests.
    ~PluginPanel() override { VoSetPanelFactory(nullptr); }

    // Takes temporary arguments, which live until the call returns, and gives Dispatch the pointer
    // it needs.
    std::intptr_t Call(std::int32_t command, VoServiceArgs&& args = VoServiceArgs()) {
        return effect.Dispatch(command, &args);
    }
    /// Opens the panel. `Panel` doesn't access its parent, so any address can be passed.
    void Open() { Call(kVoOpenPanel, VoServiceArgs(reinterpret_cast<VoControl*>(&effect))); }
    std::string TakeLog() {
        // Notifications may still be queued, and without this loop they would be missing here and
        // turn up in a later log.
        while (windows.DeliverNextEvent())
            ;
        return std::exchange(effect.log, "");
    }

    // Declared before the effect, so that the window system exists as long as the effect does.
    VoHostWindowSystem windows;
    Effect effect;
};

} // namespace

TEST_F(PluginPanel, IsNotifiedOfChangesWhileOpen) {
    VoXMLItem settings("settings");
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    EXPECT_EQ(TakeLog(), "update ") << "the panel must not exist before it is opened";
    Open();
    EXPECT_EQ(TakeLog(), "open ");
    Call(kVoUpdateParameters);
    EXPECT_EQ(TakeLog(), "update changed ");
    // Both changes are made before an event is delivered. The effect updates twice at once, but
    // the panel hears only of the loading, which includes the parameters.
    Call(kVoUpdateParameters);
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    EXPECT_EQ(TakeLog(), "update update loaded ") << "one notification is enough for both changes";
    float sample = 0;
    float* channel = &sample;
    Call(kVoSetEffectFormat, VoServiceArgs(1, 44100));
    // The effect gets the same buffer as input and output.
    Call(kVoProcess, VoServiceArgs(&channel, &channel, 1));
    EXPECT_EQ(Panel::repaints, 2);

    // Leaves a notification in the queue. Closing the panel before it is delivered must cancel it.
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    Call(kVoClosePanel);
    Call(kVoProcess, VoServiceArgs(&channel, &channel, 1));
    EXPECT_EQ(TakeLog(), "update update close ") << "a closed panel must not be notified";
    EXPECT_EQ(Panel::repaints, 2);
    // The log shows no "gone" between closing and opening, so the panel object is kept and opened
    // again.
    Open();
    Open();
    EXPECT_EQ(TakeLog(), "open close open ") << "opening an open panel must close it first";
}

TEST_F(PluginPanel, IsClosedIfOpeningFails) {
    Panel::fails = true;
    EXPECT_THROW(Open(), VoException);
    // The panel may have been opened partly when it failed, so it is closed before the exception
    // reaches the caller.
    EXPECT_EQ(TakeLog(), "open close ");
    Panel::fails = false;
    Open();
    // No further "close" appears, so the plugin didn't take the failed panel for an open one.
    EXPECT_EQ(TakeLog(), "open ");
}

TEST_F(PluginPanel, DoesNotDeadlockWithRepaints) {
    std::atomic<int> paintings = 0;
    // Simulates repaints, which hold the GUI lock while they read the settings.
    std::jthread painter([&](const std::stop_token& stop) {
        VoXMLItem settings("settings");
        while (!stop.stop_requested()) {
            // Takes the GUI lock first and then whatever the plugin locks for saving. If the
            // plugin called a panel function while holding that lock, the panel would wait for the
            // GUI lock and both threads would be stuck.
            const VoGuiLock lock;
            Call(kVoSaveSettings, VoServiceArgs(&settings));
            ++paintings;
        }
    });
    VoXMLItem settings("settings");
    // Repeats until 300 paintings have run alongside, to give the threads many chances to collide.
    // A deadlock shows as a test that never ends, not as a failed expectation.
    while (paintings < 300) {
        Open();
        Call(kVoLoadSettings, VoServiceArgs(&settings));
        TakeLog();
        Call(kVoClosePanel);
    }
}

TEST_F(PluginPanel, NotifiesTheHostBeforeApplyingEdits) {
    // Has no captures, so that it converts to a function pointer; the effect arrives as the
    // context.
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t code,
                                       VoServiceArgs*) -> std::intptr_t {
        reinterpret_cast<Effect*>(context)->log += "host" + std::to_string(code) + " ";
        return 0;
    };
    Call(kVoAttach, VoServiceArgs(&effect, reinterpret_cast<std::intptr_t>(callback)));
    // Identifies the settings that the edit below is meant for.
    const std::uint32_t version = effect.GetSettingsVersion();
    effect.EditSettings(version, [this] { effect.log += "change "; });
    EXPECT_EQ(TakeLog(), "change host1 update ");
    VoXMLItem settings("settings");
    // Replaces the settings, which makes the version from above outdated.
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    TakeLog();
    effect.EditSettings(version, [this] { effect.log += "change "; });
    // Even the edit function must not be called, or "change" would be logged.
    EXPECT_EQ(TakeLog(), "") << "an edit of replaced settings must have no effect";
}

TEST(PluginPanelWithoutPlugin, IsDestroyedBeforeThePlugin) {
    VoHostWindowSystem windows;
    // Static, since local classes can't use ordinary local variables. It is also outside the
    // plugin, whose destructor still writes to it.
    static std::string log;
    log.clear();
    struct LoggingPlugin final : VoPlugin {
        LoggingPlugin() : VoPlugin(std::span<const VoParameterSpec>()) {}
        ~LoggingPlugin() override { log += "plugin "; }
    };
    struct LoggingPanel final : VoPluginPanel {
        ~LoggingPanel() override { log += "panel "; }
        void Open(VoControl&) override {}
        void Close() override { log += "close "; }
        void OnSettingsLoaded() override {}
        void OnParametersChanged() override {}
        void RequestRepaint() override {}
    };
    VoSetPanelFactory(
        [](VoPlugin&) -> std::unique_ptr<VoPluginPanel> { return std::make_unique<LoggingPanel>(); });
    // Not deleted here, because the destroy command does that.
    VoPlugin* plugin = new LoggingPlugin;
    VoServiceArgs parent(reinterpret_cast<VoControl*>(&windows));
    plugin->Dispatch(kVoOpenPanel, &parent);
    plugin->Dispatch(kVoDestroy, nullptr);
    VoSetPanelFactory(nullptr);
    // The panel must be closed before it is destroyed, and both must happen while the plugin still
    // exists.
    EXPECT_EQ(log, "close panel plugin ");
}
