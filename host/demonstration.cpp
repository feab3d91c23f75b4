#include "host/demonstration.h"

#include "audio/dsp/vector_ops.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "host/session.h"
#include "host/table.h"
#include "host/wave_file.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace {

constexpr int kRate = 44100;
constexpr int kBlock = 512;

/// A plucked string: bright at first, then dying away from the top.
void AddPluck(VoChannels sound, double start, double frequency, double position) {
    constexpr int kPartials = 12;
    const int first = static_cast<int>(start * kRate);
    for (int partial = 1; partial <= kPartials; ++partial) {
        const double angle = 2.0 * std::numbers::pi * frequency * partial / kRate;
        for (int i = first; i < sound.GetLength(); ++i) {
            const double time = static_cast<double>(i - first) / kRate;
            const double level =
                0.2 / partial * std::exp(-time * (1.5 + partial)) * std::min(time * 500.0, 1.0);
            const double sample = level * std::sin(angle * (i - first));
            sound[0][i] += static_cast<float>(sample * (1.0 - position));
            sound[1][i] += static_cast<float>(sample * position);
        }
    }
}

/// Four seconds of a broken chord, wide in stereo.
VoSampleBuffer MakePiece() {
    constexpr double kNotes[] = {110.0, 164.81, 220.0, 261.63, 329.63, 440.0, 329.63, 261.63};
    VoSampleBuffer piece;
    piece.SetFormat(2, kRate, 4 * kRate, true);
    double start = 0.0;
    for (const double note : kNotes) {
        AddPluck(piece, start, note, std::fmod(start * 0.7 + 0.2, 1.0));
        start += 0.4;
    }
    return piece;
}

std::string GetLevel(const VoChannels& sound) {
    double squares = 0.0;
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        squares += VoVectorSumOfSquares(sound[channel], sound.GetLength());
    const double samples = std::max(1.0, static_cast<double>(sound.GetChannelCount()) * sound.GetLength());
    char text[32];
    std::snprintf(text, sizeof text, "%.1f dB", 10.0 * std::log10(std::max(squares / samples, 1e-12)));
    return text;
}

} // namespace

void VoPlayDemonstration(const VoHostLibrary& library, const std::string& folder) {
    const VoString path = VoGetAbsolutePath(VoString::FromUTF8(folder));
    VoCreatePath(path);
    const VoSampleBuffer piece = MakePiece();
    VoTextTable table;
    for (const VoPluginListing& listing : kVoPlugins) {
        if (listing.isInstrument || !library.FindEntry(listing.GetEntryFunction().ToUTF8()))
            continue;
        const auto effect = VoCreatePlugin(library, listing);
        VoSampleBuffer sound = piece;
        const auto start = std::chrono::steady_clock::now();
        VoProcessSound(*effect, sound, kRate, kBlock);
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        const VoString name = VoString::FromLiteral(listing.shortName);
        VoWriteWaveFile(VoJoinPath(path, name + ".wav"), sound, kRate);
        const double seconds = static_cast<double>(sound.GetLength()) / kRate;
        table.AddRow({name.ToUTF8(), GetLevel(sound),
                      std::to_string(std::lround(seconds / time.count())) + " times real time"});
    }
    table.Print();
    std::printf("The sounds are in %s\n", path.ToUTF8().c_str());
}
