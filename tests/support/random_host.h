#pragma once

#include "data/xml/item.h"
#include "host/library.h"

#include <cmath>
#include <random>
#include <thread>
#include <vector>

// Tools to test plug-ins with unusual hosts: random formats, parameters and settings.

constexpr int kSampleRates[] = {1, 8000, 22050, 44100, 96000, 192000};
constexpr int kBlockSizes[] = {1, 2, 31, 64, 512, 3000, 10000};
/// The number of channels of the test sounds. Plug-ins process fewer channels.
constexpr int kMaxTestChannels = 10;

template <class T, std::size_t N>
T PickRandom(const T (&choices)[N], std::mt19937& random) {
    return choices[random() % N];
}

/// Noise in several channels. Each channel has its own buffer.
class Noise {
public:
    Noise(int channels, int frames) : samples_(static_cast<std::size_t>(channels)) {
        std::mt19937 random(1);
        std::uniform_real_distribution<float> level(-0.5f, 0.5f);
        for (auto& channel : samples_) {
            for (int i = 0; i < frames; ++i)
                channel.push_back(level(random));
            pointers_.push_back(channel.data());
        }
    }

    float** GetChannels(int start = 0) {
        for (std::size_t i = 0; i < samples_.size(); ++i)
            pointers_[i] = samples_[i].data() + start;
        return pointers_.data();
    }
    /// Returns the highest absolute value of all samples, or infinity if a sample is infinite or NaN.
    float GetPeak() const {
        float peak = 0.0f;
        for (const auto& channel : samples_)
            for (const float sample : channel)
                peak = std::isfinite(sample) ? std::max(peak, std::fabs(sample)) : INFINITY;
        return peak;
    }
    bool operator==(const Noise& other) const { return samples_ == other.samples_; }

private:
    std::vector<std::vector<float>> samples_;
    std::vector<float*> pointers_;
};

/// Sets all parameters to random values, some of which are invalid.
inline void RandomizeParameters(VoHostPlugin& plugin, std::mt19937& random) {
    constexpr double kUnusualValues[] = {0.0, -1.0, 1.0, 1e30, -1e30, NAN, INFINITY, 0.5, 20000.0};
    for (VoParameterDescriptor& parameter : plugin.GetParameters()) {
        const double unusualValue = PickRandom(kUnusualValues, random);
        if (parameter.kind == VoParameterKind::kReal)
            parameter.SetReal(random() % 2
                                  ? unusualValue
                                  : std::lerp(parameter.values.real.minimum, parameter.values.real.maximum,
                                              (random() % 101) * 0.01));
        else if (parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading)
            parameter.SetInteger(static_cast<std::int32_t>(random() % 3 ? random() % 12 : random()));
    }
}

/// Sets random attributes of the settings to unusual or invalid values.
inline void RandomizeSettings(VoXMLItem& settings, std::mt19937& random) {
    constexpr const char* kUnusualValues[] = {"0",   "1",   "-1",          "1e300", "-1e300", "1e-300",
                                              "nan", "0.5", "99999999999", "",      "Free 1", "Smooth 1"};
    for (const VoAttribute& attribute : settings.GetAttributes())
        if (random() % 20 == 0)
            settings.SetAttribute(attribute.name, VoString::FromLiteral(PickRandom(kUnusualValues, random)));
    for (VoXMLItem* item : settings.GetSubItems())
        RandomizeSettings(*item, random);
}

/// Repeats an action on its own thread. The destructor stops the thread.
class RepeatingThread {
public:
    template <class Action>
    explicit RepeatingThread(Action action)
        : thread_([action](const std::stop_token& stop) {
              std::mt19937 random(2);
              while (!stop.stop_requested()) {
                  action(random);
                  std::this_thread::yield();
              }
          }) {}

private:
    std::jthread thread_;
};
