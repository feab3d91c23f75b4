/*
 * Drives plugins through Dispatch with plain command numbers, as a host does, and checks results,
 * stored settings, notifications and voices. The effect and the instrument do just enough to make
 * calls visible: one counts updates, the other has voices of constant level. A result of -1 means
 * that a command is unknown, while a voice that can't be created gives 1. Two tests would hang
 * instead of failing if the plugin held a lock at the wrong time.
 */
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/stream_plugin.h"
#include "core/error/exception.h"
#include "data/xml/item.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <latch>
#include <thread>
#include <vector>

namespace {

constexpr const char* kModes[] = {"Soft", "Hard"};
// The heading takes index 0, so the tests find the level at 1, the count at 2 and the mode at 3.
// The level starts at 1/3, which four decimals can't express.
constexpr VoParameterSpec kParameters[] = {
    VoHeadingParameter("Sound", ""),
    VoRealParameter("level", "Level", {0.0, 1.0, 1.0 / 3.0}, nullptr, ""),
    VoIntegerParameter("count", "Count", {-5, 5, -3}, nullptr, ""),
    VoChoiceParameter("mode", "Mode", kModes, 1, ""),
    VoSwitchParameter("power", "Power", true, ""),
};

class Effect final : public VoAudioEffectPlugin {
public:
    Effect() : VoAudioEffectPlugin(kParameters) {}

    void Notify(std::int32_t) override { NotifyHost(kVoSettingsChanged); }
    void UpdateParameters() override { ++updates; }
    using VoPlugin::GetParameter;

    int updates = 0;

protected:
    void Process(const VoChannels&, VoChannels) override {}
};

/// An instrument whose voices output 1 for each sample.
class Instrument final : public VoAudioStreamPlugin {
public:
    // The function runs whenever a voice is created, which lets a test make that fail.
    explicit Instrument(std::function<void()> prepare = [] {})
        : VoAudioStreamPlugin(std::span<const VoParameterSpec>()), prepare_(std::move(prepare)) {}

protected:
    std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest&) override {
        struct Voice final : VoVoice {
            bool Render(VoChannels output) override {
                // Fills the first channel only, which is enough for the single channel used here.
                std::fill_n(output[0], output.GetLength(), 1.0F);
                return true;
            }
        };
        prepare_();
        return std::make_unique<Voice>();
    }

private:
    std::function<void()> prepare_;
};

std::intptr_t Call(VoPlugin& plugin, std::int32_t command, VoServiceArgs&& args = VoServiceArgs()) {
    return plugin.Dispatch(command, &args);
}

} // namespace

// The lists differ because each kind of plugin has commands of its own: the effect doesn't know
// 201, nor the instrument 101.
TEST(Plugin, RejectsUnknownCommands) {
    Effect effect;
    Instrument instrument;
    for (const std::int32_t command : {-1, 7, 14, 15, 99, 105, 150, 201, 205, 300})
        EXPECT_EQ(Call(effect, command), -1) << command;
    for (const std::int32_t command : {-1, 7, 14, 15, 99, 101, 104, 150, 206})
        EXPECT_EQ(Call(instrument, command), -1) << command;
    EXPECT_EQ(Call(effect, 3), 0);
    EXPECT_EQ(Call(instrument, 203), 0);
    // Command 20 takes a name, and an unknown name is answered like an unknown command.
    EXPECT_EQ(Call(effect, 20, VoServiceArgs("MakeCoffee")), -1);
    const auto* info = reinterpret_cast<const VoPluginInfo*>(Call(effect, 2));
    EXPECT_EQ(info->status[0], 0);
    EXPECT_EQ(info->status[1], 1);
    // The heading is counted as well.
    EXPECT_EQ(info->parameterCount, 5);
}

TEST(Plugin, KeepsStoredParameterValues) {
    Effect effect;
    VoXMLItem settings("settings");
    // Command 11 saves the settings and command 12 loads them.
    Call(effect, 11, VoServiceArgs(&settings));
    std::string saved;
    for (const VoAttribute& attribute : settings.GetAttributes())
        saved += (attribute.name + "=" + attribute.value + " ").ToUTF8();
    // The attributes are in alphabetical order, not in that of the parameters, and the heading has
    // none. Real values are rounded to four decimals.
    EXPECT_EQ(saved, "parametercount=-3 parameterlevel=0.3333 parametermode=1 parameterpower=1 ");

    // Values outside the range are kept as loaded and limited only by the clamped getters: 99 is
    // read as 5 and -7 as 0.
    settings.SetAttribute("parametercount", "99");
    settings.SetAttribute("parametermode", "-7");
    Call(effect, 12, VoServiceArgs(&settings));
    EXPECT_EQ(effect.updates, 1);
    EXPECT_EQ(effect.GetParameter(2).GetInteger(), 99);
    EXPECT_EQ(effect.GetParameter(2).GetClampedInteger(), 5);
    EXPECT_EQ(effect.GetParameter(3).GetClampedInteger(), 0);

    effect.GetParameter(1).SetReal(1.0);
    // Has no attributes, so loading it must bring back the initial values instead of keeping the
    // current ones.
    VoXMLItem empty("settings");
    Call(effect, 12, VoServiceArgs(&empty));
    EXPECT_EQ(effect.GetParameter(1).GetReal(), 0.3333) << "the initial value must be rounded as in settings";
    EXPECT_EQ(effect.GetParameter(2).GetInteger(), -3);
}

TEST(Plugin, NotifiesTheHostWithoutHoldingALock) {
    Effect effect;
    // Static, so that the callback can use it without a capture, and set to 0 for the case that
    // the test is repeated in one process.
    static int calls;
    calls = 0;
    const VoHostCallback callback = [](std::intptr_t context, std::int32_t code,
                                       VoServiceArgs*) -> std::intptr_t {
        calls += code;
        // The host may save the settings during the notification, and on any thread.
        std::thread([context] {
            // The callback waits for this thread. If the plugin held its settings lock while
            // notifying, saving would never finish, even with a lock that its owner may take
            // twice.
            VoXMLItem settings("settings");
            Call(*reinterpret_cast<Effect*>(context), 11, VoServiceArgs(&settings));
        }).join();
        // The exception must end within the plugin, as otherwise the call below would throw.
        throw VoException({}, "The host failed.", 0);
    };
    // No host is attached yet, so this must do nothing. Command 0 then attaches the callback.
    Call(effect, 4);
    Call(effect, 0, VoServiceArgs(&effect, reinterpret_cast<std::intptr_t>(callback)));
    Call(effect, 4);
    // The sum of the codes is 1, so there was one notification, with code 1.
    EXPECT_EQ(calls, 1);
}

TEST(Plugin, SettingTheFormatDoesNotWaitForFiles) {
    struct Loading final : VoAudioStreamPlugin {
        Loading() : VoAudioStreamPlugin(std::span<const VoParameterSpec>()) {}
        void LoadSettings(const VoXMLItem&) override {
            // Tells the test that loading is under way, then keeps it from finishing until the
            // format is set.
            begun.count_down();
            hasFormat.wait();
        }
        std::unique_ptr<VoVoice> CreateVoice(const VoStreamRequest&) override { return nullptr; }
        std::latch begun{1}, hasFormat{1};
    } instrument;
    // Declared after the instrument, so it is joined before the instrument is destroyed.
    const std::jthread loader([&] {
        VoXMLItem settings("settings");
        Call(instrument, 12, VoServiceArgs(&settings));
    });
    instrument.begun.wait();
    // Must return while the other thread is still loading. If it waited for that, the latch below
    // would never be released.
    Call(instrument, 200, VoServiceArgs(2, 48000));
    instrument.hasFormat.count_down();
}

TEST(Plugin, VoiceCanStartWithinABlock) {
    Instrument instrument;
    Call(instrument, 200, VoServiceArgs(1, 44100));
    void* stream = nullptr;
    // The start delay is longer than the first block of 256, so the voice begins in the second
    // one.
    VoStreamRequest request{.startDelay = 300, .layerGain = {}, .gain = 1, .pitch = 1, .stream = &stream};
    ASSERT_EQ(Call(instrument, 201, VoServiceArgs(&request)), 0);
    // Filled with 5, which the voice never outputs, to reveal whether a call has written to the
    // block.
    std::vector<float> block(256, 5.0F);
    float* channel = block.data();
    // The result 2 means that there is no sound in this block yet, and the block stays untouched.
    EXPECT_EQ(Call(instrument, 202, VoServiceArgs(&channel, 256, &stream)), 2);
    EXPECT_EQ(block, std::vector<float>(256, 5.0F));
    EXPECT_EQ(Call(instrument, 202, VoServiceArgs(&channel, 256, &stream)), 0);
    // The remaining delay is 300 - 256 = 44 samples, which are cleared. The voice fills the other
    // 212.
    EXPECT_EQ(std::count(block.begin(), block.begin() + 44, 0.0F), 44);
    EXPECT_EQ(std::count(block.begin() + 44, block.end(), 1.0F), 212);
    EXPECT_EQ(Call(instrument, 204, VoServiceArgs(&stream)), 0);
}

TEST(Plugin, RejectsInvalidPitches) {
    Instrument instrument;
    void* stream = nullptr;
    // NaN is the tricky one: comparisons with it are false, so checking for too small or too large
    // values alone would let it pass.
    for (const double pitch : {0.0, -1.0, 1e-7, 1e7, double{INFINITY}, double{NAN}}) {
        VoStreamRequest request{.layerGain = {}, .gain = 1, .pitch = pitch, .stream = &stream};
        EXPECT_EQ(Call(instrument, 201, VoServiceArgs(&request)), 1) << pitch;
    }
    EXPECT_EQ(stream, nullptr);
}

TEST(Plugin, FailedVoiceIsSilent) {
    // One exception is the library's own type and one a standard type. Neither may leave Dispatch,
    // and both give the result 1.
    for (const std::function<void()>& fail :
         {std::function<void()>([] { throw VoException({}, "No such file.", 0); }),
          std::function<void()>([] { throw std::bad_alloc(); })}) {
        Instrument instrument(fail);
        // Its address serves as a handle that can be recognised afterwards; nothing is read
        // through it.
        int noVoice = 0;
        void* stream = &noVoice;
        VoStreamRequest request{.layerGain = {}, .gain = 1, .pitch = 1, .stream = &stream};
        EXPECT_EQ(Call(instrument, 201, VoServiceArgs(&request)), 1);
        EXPECT_EQ(stream, &noVoice) << "the host's handle must stay unchanged";
    }
}
