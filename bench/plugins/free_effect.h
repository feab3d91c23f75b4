/*
 * Runs an installed LV2 plug-in through lilv on fixed blocks of sound. The constructor does all
 * the preparation: it looks the plug-in up by its URI, creates an instance, connects each port to
 * memory that the object owns, and activates it. When the plug-in is missing or can't be created,
 * the object remains without an instance, so callers ask `IsAvailable` before they call `Process`.
 * After that, `Process` runs one block on the connected memory.
 */
#pragma once

#include <lilv/lilv.h>
#include <lv2/atom/atom.h>
#include <lv2/buf-size/buf-size.h>
#include <lv2/options/options.h>
#include <lv2/urid/urid.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

/// A free LV2 plug-in that is installed on this machine, with its initial settings. The speed of our effects
/// is compared with it.
class FreeEffect {
public:
    /// `identifier` is the URI of the plug-in, and `frames` is the length of its blocks.
    FreeEffect(const std::string& identifier, int frames, double sampleRate) : frames_(frames) {
        lilv_world_load_all(world_.get());
        const Node uri(lilv_new_uri(world_.get(), identifier.c_str()), lilv_node_free);
        const LilvPlugin* plugin =
            lilv_plugins_get_by_uri(lilv_world_get_all_plugins(world_.get()), uri.get());
        if (!plugin)
            return;
        const LV2_URID integer = MapName(nullptr, LV2_ATOM__Int);
        // The least and the greatest block length both point to `frames_`, so the plug-in is told
        // that its blocks have one fixed length. The 4 is the size of that int in bytes.
        const LV2_Options_Option options[] = {
            {LV2_OPTIONS_INSTANCE, 0, MapName(nullptr, LV2_BUF_SIZE__minBlockLength), 4, integer, &frames_},
            {LV2_OPTIONS_INSTANCE, 0, MapName(nullptr, LV2_BUF_SIZE__maxBlockLength), 4, integer, &frames_},
            {}};
        LV2_URID_Map names{nullptr, MapName};
        const LV2_Feature features[] = {{LV2_URID__map, &names},
                                        {LV2_OPTIONS__options, const_cast<LV2_Options_Option*>(options)},
                                        {LV2_BUF_SIZE__boundedBlockLength, nullptr}};
        const LV2_Feature* const list[] = {&features[0], &features[1], &features[2], nullptr};
        effect_.reset(lilv_plugin_instantiate(plugin, sampleRate, list));
        if (effect_)
            Connect(plugin);
    }

    bool IsAvailable() const { return effect_ != nullptr; }
    // Needs an instance: call it only when `IsAvailable` is true.
    void Process() { lilv_instance_run(effect_.get(), static_cast<std::uint32_t>(frames_)); }

private:
    using Node = std::unique_ptr<LilvNode, void (*)(LilvNode*)>;

    // Gives each name a number, which is its place in a list that all objects share, plus 1,
    // because LV2 reserves 0 for "no URID". The first name gets 1, the second 2, and a repeated
    // name gets its old number again.
    static LV2_URID MapName(LV2_URID_Map_Handle, const char* name) {
        static std::vector<std::string> names;
        const auto found = std::find(names.begin(), names.end(), name);
        // Computed before the name is added, because adding may move the list and invalidate
        // `found`.
        const auto index = static_cast<LV2_URID>(found - names.begin());
        if (found == names.end())
            names.emplace_back(name);
        return index + 1;
    }

    /// Connects every port to memory that contains sound, the initial value of a control, or an empty list of
    /// events.
    void Connect(const LilvPlugin* plugin) {
        const Node audio(lilv_new_uri(world_.get(), LV2_CORE__AudioPort), lilv_node_free);
        const Node input(lilv_new_uri(world_.get(), LV2_CORE__InputPort), lilv_node_free);
        const std::uint32_t count = lilv_plugin_get_num_ports(plugin);
        std::vector<float> initial(count);
        // lilv reports NaN for a port that has no default value. The loop below uses this to tell
        // controls from event ports.
        lilv_plugin_get_port_ranges_float(plugin, nullptr, nullptr, initial.data());
        for (std::uint32_t i = 0; i < count; ++i) {
            const LilvPort* port = lilv_plugin_get_port_by_index(plugin, i);
            // Growing `ports_` moves the inner vectors but not their samples, so addresses that
            // are already connected stay valid. 16384 floats are 65536 bytes, enough for the 65000
            // bytes of events announced below and their 8-byte header.
            std::vector<float>& memory = ports_.emplace_back(16384 + static_cast<std::size_t>(frames_));
            if (lilv_port_is_a(plugin, port, audio.get())) {
                for (int frame = 0; frame < frames_; ++frame)
                    memory[frame] = 0.3f * std::sin(frame * 0.05f) + 0.1f * std::sin(frame * 0.7f);
            } else if (std::isfinite(initial[i])) {
                memory[0] = initial[i];
            } else {
                // An input list of 8 bytes holds just the body's own header and therefore no
                // events. For an output, the size tells the plug-in how much room it has.
                const std::uint32_t size = lilv_port_is_a(plugin, port, input.get()) ? 8 : 65000;
                std::memcpy(memory.data(), &size, sizeof size);
            }
            lilv_instance_connect_port(effect_.get(), i, memory.data());
        }
        // LV2 wants activation before the first run.
        lilv_instance_activate(effect_.get());
    }

    int frames_;
    // Declared before `effect_`, so that it is destroyed after it: the instance must not outlive
    // its world.
    std::unique_ptr<LilvWorld, void (*)(LilvWorld*)> world_{lilv_world_new(), lilv_world_free};
    std::vector<std::vector<float>> ports_;
    std::unique_ptr<LilvInstance, void (*)(LilvInstance*)> effect_{nullptr, lilv_instance_free};
};
