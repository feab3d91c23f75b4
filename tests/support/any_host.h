/*
 * Supplies what harnesses need to strain a plug-in: unusual rates and block sizes, noise, and
 * nonsense for parameters and settings. Generators have fixed seeds or come from the caller, so a
 * sequence of calls can be repeated with the same values. A Meddler repeats such an action on a
 * second thread, while the harness continues on its own.
 */
#pragma once

#include "data/xml/item.h"
#include "host/library.h"

#include <cmath>
#include <random>
#include <thread>
#include <vector>

// What the harnesses for effects and instruments do as the worst of hosts.

constexpr int kAnyRate[] = {1, 8000, 22050, 44100, 96000, 192000};
// Sizes such as 31 leave a remainder in code that works on groups of samples: after groups of 4, 3
// frames are left.
constexpr int kAnyBlock[] = {1, 2, 31, 64, 512, 3000, 10000};
/// More than plug-ins process.
constexpr int kMostChannels = 10;

template <class T, std::size_t N>
T PickAny(const T (&choices)[N], std::mt19937& random) {
    return choices[random() % N];
}

/// Channels of noise with buffers of their own.
class Noise {
public:
    // The seed is fixed, so two objects of the same size start with equal noise and can be
    // compared after different processing.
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
        // Sets the pointers anew on each call, because those in a copied object still refer to the
        // samples of the original. The array belongs to this object, and the next call overwrites
        // it.
        for (std::size_t i = 0; i < samples_.size(); ++i)
            pointers_[i] = samples_[i].data() + start;
        return pointers_.data();
    }
    /// Infinite when a sample isn't finite.
    float GetPeak() const {
        // NaN needs the explicit test, because std::max would skip it and keep the old peak. Once
        // the peak is infinite, finite samples can't lower it.
        float peak = 0.0f;
        for (const auto& channel : samples_)
            for (const float sample : channel)
                peak = std::isfinite(sample) ? std::max(peak, std::fabs(sample)) : INFINITY;
        return peak;
    }
    // Leaves out the pointers, which differ between objects even if the sounds are equal.
    bool operator==(const Noise& other) const { return samples_ == other.samples_; }

private:
    std::vector<std::vector<float>> samples_;
    std::vector<float*> pointers_;
};

/// Writes anything into any parameter.
inline void MeddleWithParameters(VoHostPlugin& plugin, std::mt19937& random) {
    constexpr double kOdd[] = {0.0, -1.0, 1.0, 1e30, -1e30, NAN, INFINITY, 0.5, 20000.0};
    for (VoParameterDescriptor& parameter : plugin.GetParameters()) {
        const double odd = PickAny(kOdd, random);
        // Half of the real values are odd ones, the others lie in the range in steps of 1%,
        // including both ends: from 20 to 220, step 50 gives 120. Two thirds of the integers are
        // below 12, where choices are likely to be valid, and the rest can be any 32-bit number.
        if (parameter.kind == VoParameterKind::kReal)
            parameter.SetReal(random() % 2
                                  ? odd
                                  : std::lerp(parameter.values.real.minimum, parameter.values.real.maximum,
                                              (random() % 101) * 0.01));
        else if (parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading)
            parameter.SetInteger(static_cast<std::int32_t>(random() % 3 ? random() % 12 : random()));
    }
}

/// Writes anything into some of the attributes, all through the document.
inline void MeddleWithSettings(VoXMLItem& settings, std::mt19937& random) {
    constexpr const char* kOdd[] = {"0",   "1",   "-1",          "1e300", "-1e300", "1e-300",
                                    "nan", "0.5", "99999999999", "",      "Free 1", "Smooth 1"};
    for (const VoAttribute& attribute : settings.GetAttributes())
        if (random() % 20 == 0)
            settings.SetAttribute(attribute.name, VoString::FromLiteral(PickAny(kOdd, random)));
    for (VoXMLItem* item : settings.GetSubItems())
        MeddleWithSettings(*item, random);
}

/// Does something again and again on a thread of its own, as long as it lives.
class Meddler {
public:
    template <class Action>
    explicit Meddler(Action action)
        : thread_([action](const std::stop_token& stop) {
              std::mt19937 random(2);
              // The request is noticed only between two calls, so the action must return by
              // itself.
              while (!stop.stop_requested()) {
                  action(random);
                  std::this_thread::yield();
              }
          }) {}

private:
    // The destructor requests the stop and waits for the thread. Whatever the action refers to
    // must therefore be declared before the Meddler.
    std::jthread thread_;
};
