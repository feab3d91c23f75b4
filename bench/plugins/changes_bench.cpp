#include "host/demonstration/demonstration_sounds.h"
#include "plugins/plugin_table.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <unistd.h>

// Changes each setting of each plug-in during playback, and measures how long the next blocks take, at 48 kHz
// in stereo. Instruments play 100 notes. A block is too slow if it takes more than three times as long as a
// usual block ("times_usual"), and also more than 1 % of its playing time ("percent_of_block").

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kRate = 48000;
constexpr int kFrames = 256;
constexpr int kNotes = 100;

/// A plug-in that is playing.
class Player {
public:
    Player(const VoPluginDescriptor& descriptor, VoPluginEntryFunction entry)
        : isInstrument_(descriptor.isInstrument), plugin_(entry) {
        plugin_.Call(isInstrument_ ? kVoSetVoiceFormat : kVoSetEffectFormat, 2, kRate);
    }
    ~Player() { EndNotes(); }

    void Load(VoXMLItem settings) { plugin_.Call(kVoLoadSettings, &settings); }

    void StartNotes() {
        EndNotes();
        for (void*& note : notes_) {
            const VoStreamRequest request{0, {}, {1.0, 1.0}, 1.0, 1.0, &note};
            if (isInstrument_)
                plugin_.Call(kVoStartVoice, &request);
        }
    }

    /// Plays a block, and returns the computing time in seconds.
    double PlayBlock() {
        for (int i = 0; i < kFrames; ++i)
            for (int channel = 0; channel < 2; ++channel)
                sound_[channel][i] =
                    0.3f * std::sin(static_cast<float>(i) * 0.05f + static_cast<float>(channel));
        float* channels[] = {sound_[0], sound_[1]};
        const Clock::time_point start = Clock::now();
        if (!isInstrument_)
            plugin_.Call(kVoProcess, channels, channels, kFrames);
        for (void*& note : notes_)
            if (note)
                plugin_.Call(kVoRenderVoice, channels, kFrames, &note);
        return std::chrono::duration<double>(Clock::now() - start).count();
    }

private:
    void EndNotes() {
        for (void*& note : notes_)
            plugin_.Call(kVoEndVoice, &note);
    }

    bool isInstrument_;
    VoHostPlugin plugin_;
    std::array<void*, kNotes> notes_ = {};
    float sound_[2][kFrames];
};

/// Measures the change from `initial` to `changed`, and the change back.
void MeasureChange(benchmark::State& state, const VoPluginDescriptor& descriptor, VoPluginEntryFunction entry,
                   const VoXMLItem& initial, const VoXMLItem& changed) {
    Player player(descriptor, entry);
    player.Load(initial);
    struct {
        const VoXMLItem& settings;
        // The first seven blocks after the change, and the next seven blocks. Each value is the shortest
        // computing time of a block in all runs, in seconds.
        std::array<double, 7> firstBlocks, laterBlocks;
    } changes[] = {{changed, {}, {}}, {initial, {}, {}}};
    for (auto& change : changes) {
        change.firstBlocks.fill(INFINITY);
        change.laterBlocks.fill(INFINITY);
    }
    for (auto _ : state) {
        player.StartNotes();
        for (int i = 0; i < 4; ++i)
            player.PlayBlock();
        double seconds = 0;
        for (auto& [settings, firstBlocks, laterBlocks] : changes) {
            player.Load(settings);
            for (auto* blocks : {&firstBlocks, &laterBlocks})
                for (double& best : *blocks) {
                    const double block = player.PlayBlock();
                    best = std::min(best, block);
                    seconds += block;
                }
        }
        state.SetIterationTime(seconds);
    }
    double slowest = 0, usual = 0;
    for (const auto& change : changes) {
        slowest = std::max(slowest, std::ranges::max(change.firstBlocks));
        usual = std::max(usual, std::ranges::max(change.laterBlocks));
    }
    state.counters["usual_us"] = usual * 1e6;
    state.counters["dearest_us"] = slowest * 1e6;
    state.counters["times_usual"] = slowest / usual;
    state.counters["percent_of_block"] = slowest * 100 * kRate / kFrames;
}

/// Returns another value for a switch, a choice or a number. Other texts stay unchanged.
VoString ChangeNumber(const VoString& text) {
    const std::string digits = text.ToUTF8();
    if (digits.empty() || digits.find_first_not_of("-.0123456789") != std::string::npos)
        return text;
    if (digits.find('.') == std::string::npos)
        return digits == "0" ? "1" : "0";
    return VoString::FromDouble(text.ToDouble() / 2 + 0.1, 4);
}

/// Changes all numbers with a decimal point. Integers stay the same, because they may be switches that
/// silence the plug-in.
void ChangeValues(VoXMLItem& item) {
    for (const VoAttribute& attribute : VoVector<VoAttribute>(item.GetAttributes()))
        if (attribute.value.ToUTF8().find('.') != std::string::npos)
            item.SetAttribute(attribute.name, ChangeNumber(attribute.value));
    for (VoXMLItem* inner : item.GetSubItems())
        ChangeValues(*inner);
}

/// Changes the setting number `index`, which is a number or a whole curve, and returns its name. Returns an
/// empty name if there are fewer settings. Counts `index` down while it searches the elements.
std::string ChangeSetting(VoXMLItem& item, int& index) {
    for (const VoAttribute& attribute : item.GetAttributes())
        if (const VoString other = ChangeNumber(attribute.value); other != attribute.value && index-- == 0) {
            const std::string name = attribute.name.ToUTF8();
            item.SetAttribute(attribute.name, other);
            return name;
        }
    for (VoXMLItem* inner : item.GetSubItems()) {
        const bool isCurve = inner->FindSubItem("Point");
        std::string name;
        if (!isCurve)
            name = ChangeSetting(*inner, index);
        else if (index-- == 0)
            ChangeValues(*inner), name = "curve";
        if (!name.empty())
            return inner->GetName().ToUTF8() + "/" + name;
    }
    return {};
}

} // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("changes_bench." + std::to_string(getpid()));
    VoCreateInstrumentSounds(VoString::FromUTF8(folder.string()));
    VoHostLibrary library(VO_LIBRARY_PATH);
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        const VoPluginEntryFunction entry =
            library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8());
        VoHostPlugin plugin(entry);
        const VoXMLItem initial = VoGetDemonstrationSettings(descriptor, plugin);
        const auto measure = [&](const std::string& setting, const VoXMLItem& changed) {
            const auto run = [=, &descriptor](benchmark::State& state) {
                MeasureChange(state, descriptor, entry, initial, changed);
            };
            benchmark::RegisterBenchmark((descriptor.shortName + ("/" + setting)).c_str(), run)
                ->UseManualTime()
                ->Iterations(50)
                ->Unit(benchmark::kMicrosecond);
        };
        for (int i = 0;; ++i) {
            VoXMLItem changed = initial;
            int index = i;
            const std::string setting = ChangeSetting(changed, index);
            if (setting.empty())
                break;
            try {
                plugin.Call(kVoLoadSettings, &changed);
                measure(setting, changed);
            } catch (const VoException&) {
                // This setting is only valid together with others.
            }
        }
        VoXMLItem changed = initial;
        ChangeValues(changed);
        measure("all values", changed);
    }
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(folder);
}
