#include "audio/plugin/effect_plugin.h"
#include "core/error/exception.h"
#include "data/xml/item.h"
#include "host/windows.h"

#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>

namespace {

class Effect final : public VoAudioEffectPlugin {
public:
    Effect() : VoAudioEffectPlugin(std::span<const VoParameterSpec>()) {}

    void UpdateParameters() override { log += "update "; }

    std::string log;

protected:
    void Process(const VoChannels&, VoChannels) override { RequestRepaint(); }
};

/// Does what panels do: every operation takes the GUI lock, as controls do.
class Panel final : public VoPluginPanel {
public:
    explicit Panel(Effect& effect) : log_(effect.log) {}
    ~Panel() override { log_ += "gone "; }

    void Open(VoControl&) override {
        Show("open ");
        if (fails)
            VoThrow("No icon.");
    }
    void Close() override { Show("close "); }
    void OnSettingsLoaded() override { Show("loaded "); }
    void OnParametersChanged() override { Show("changed "); }
    void RequestRepaint() override { ++repaints; }

    static inline bool fails = false;
    static inline std::atomic<int> repaints = 0;

private:
    void Show(const char* what) {
        const VoGuiLock lock;
        log_ += what;
    }

    std::string& log_;
};

class PluginPanel : public testing::Test {
protected:
    PluginPanel() {
        VoInstallPanelFactory([](VoPlugin& plugin) -> std::unique_ptr<VoPluginPanel> {
            return std::make_unique<Panel>(static_cast<Effect&>(plugin));
        });
        Panel::fails = false;
        Panel::repaints = 0;
    }
    ~PluginPanel() override { VoInstallPanelFactory(nullptr); }

    std::intptr_t Call(std::int32_t command, VoServiceArgs&& args = VoServiceArgs()) {
        return effect.Dispatch(command, &args);
    }
    /// Command 5; the panel above never looks at its parent.
    void Open() { Call(kVoOpenPanel, VoServiceArgs(reinterpret_cast<VoControl*>(&effect))); }
    std::string TakeLog() {
        while (windows.DeliverNext())
            ;
        return std::exchange(effect.log, "");
    }

    VoHostWindows windows;
    Effect effect;
};

} // namespace

TEST_F(PluginPanel, HearsOfEveryChangeWhileItIsOpen) {
    VoXMLItem settings("settings");
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    EXPECT_EQ(TakeLog(), "update ") << "a closed panel isn't even made";
    Open();
    EXPECT_EQ(TakeLog(), "open ");
    Call(kVoUpdateParameters);
    EXPECT_EQ(TakeLog(), "update changed ");
    Call(kVoUpdateParameters);
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    EXPECT_EQ(TakeLog(), "update update loaded ") << "one refresh is enough";
    float sample = 0;
    float* channel = &sample;
    Call(kVoSetEffectFormat, VoServiceArgs(1, 44100));
    Call(kVoProcess, VoServiceArgs(&channel, &channel, 1));
    EXPECT_EQ(Panel::repaints, 2);

    Call(kVoLoadSettings, VoServiceArgs(&settings));
    Call(kVoClosePanel);
    Call(kVoProcess, VoServiceArgs(&channel, &channel, 1));
    EXPECT_EQ(TakeLog(), "update update close ") << "news that come late are for nobody";
    EXPECT_EQ(Panel::repaints, 2);
    Open();
    Open();
    EXPECT_EQ(TakeLog(), "open close open ") << "the same panel, below another parent";
}

TEST_F(PluginPanel, ThatFailsToOpenIsClosed) {
    Panel::fails = true;
    EXPECT_THROW(Open(), VoException);
    EXPECT_EQ(TakeLog(), "open close ");
    Panel::fails = false;
    Open();
    EXPECT_EQ(TakeLog(), "open ");
}

TEST_F(PluginPanel, TakesTheGuiLockWhileOthersHoldIt) {
    std::atomic<int> paintings = 0;
    // As a repaint does, which draws from the settings.
    std::jthread painter([&](const std::stop_token& stop) {
        VoXMLItem settings("settings");
        while (!stop.stop_requested()) {
            const VoGuiLock lock;
            Call(kVoSaveSettings, VoServiceArgs(&settings));
            ++paintings;
        }
    });
    VoXMLItem settings("settings");
    while (paintings < 300) {
        Open();
        Call(kVoLoadSettings, VoServiceArgs(&settings));
        TakeLog();
        Call(kVoClosePanel);
    }
}

TEST_F(PluginPanel, TellsTheHostOfItsEditsBeforeTheyCount) {
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t code,
                                       VoServiceArgs*) -> std::intptr_t {
        reinterpret_cast<Effect*>(context)->log += "host" + std::to_string(code) + " ";
        return 0;
    };
    Call(kVoAttach, VoServiceArgs(&effect, reinterpret_cast<std::intptr_t>(callback)));
    const std::uint32_t version = effect.GetSettingsVersion();
    effect.EditSettings(version, [this] { effect.log += "change "; });
    EXPECT_EQ(TakeLog(), "change host1 update ");
    VoXMLItem settings("settings");
    Call(kVoLoadSettings, VoServiceArgs(&settings));
    TakeLog();
    effect.EditSettings(version, [this] { effect.log += "change "; });
    EXPECT_EQ(TakeLog(), "") << "an edit of what is gone";
}

TEST(PluginPanelWithoutPlugin, EndsBeforeWhatItShows) {
    VoHostWindows windows;
    static std::string log;
    log.clear();
    struct Watched final : VoPlugin {
        Watched() : VoPlugin(std::span<const VoParameterSpec>()) {}
        ~Watched() override { log += "plugin "; }
    };
    struct Watcher final : VoPluginPanel {
        ~Watcher() override { log += "panel "; }
        void Open(VoControl&) override {}
        void Close() override { log += "close "; }
        void OnSettingsLoaded() override {}
        void OnParametersChanged() override {}
        void RequestRepaint() override {}
    };
    VoInstallPanelFactory(
        [](VoPlugin&) -> std::unique_ptr<VoPluginPanel> { return std::make_unique<Watcher>(); });
    VoPlugin* plugin = new Watched;
    VoServiceArgs parent(reinterpret_cast<VoControl*>(&windows));
    plugin->Dispatch(kVoOpenPanel, &parent);
    plugin->Dispatch(kVoDestroy, nullptr);
    VoInstallPanelFactory(nullptr);
    EXPECT_EQ(log, "close panel plugin ");
}
