// Compares the time for loading a WAVE file of 100 MB with the time for reading its bytes. Also measures how
// much memory loading needs in addition to the samples.
#include "audio/files/audio_file.h"
#include "core/stream/file_stream.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <memory>

namespace {

constexpr std::uint32_t kSize = 100'000'000;

/// A temporary stereo file with `bits` bits per sample.
class WaveFile {
public:
    explicit WaveFile(int bits) {
        const auto frameSize = static_cast<std::uint16_t>(bits / 4);
        const std::uint32_t numbers[] = {16, 0x20001, 44100, 44100U * frameSize,
                                         0U + frameSize + (static_cast<std::uint32_t>(bits) << 16)};
        std::ofstream file(path_, std::ios::binary);
        file.write("RIFF\0\0\0\0WAVEfmt ", 16).write(reinterpret_cast<const char*>(numbers), sizeof numbers);
        file.write("data", 4).write(reinterpret_cast<const char*>(&kSize), 4);
        const std::string tone = "a piece of sound, a hundred bytes long: " + std::string(60, '~');
        for (std::uint32_t i = 0; i < kSize / 100; ++i)
            file << tone;
    }
    ~WaveFile() { std::filesystem::remove(path_); }

    VoString GetPath() const { return VoString::FromUTF8(path_.string()); }

private:
    std::filesystem::path path_ = std::filesystem::temp_directory_path() / "wave_bench.wav";
};

/// Returns a value from the process status in MB. The system reports it in KiB.
double ReadMemoryUse(const std::string& name) {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(name))
            return std::stod(line.substr(name.size() + 1)) * 1.024e-3;
    return 0;
}

void ReadBytes(benchmark::State& state) {
    const WaveFile file(16);
    for (auto _ : state) {
        VoFileStream stream(file.GetPath(), VoOpenMode::kRead);
        const std::unique_ptr<std::byte[]> bytes(new std::byte[kSize]);
        stream.ReadExactly({bytes.get(), kSize});
        benchmark::DoNotOptimize(bytes.get());
    }
}

void Load(benchmark::State& state) {
    const WaveFile file(static_cast<int>(state.range(0)));
    const double before = ReadMemoryUse("VmRSS:");
    std::ofstream("/proc/self/clear_refs") << 5; // resets VmHWM, the peak of VmRSS
    const double samples = VoLoadAudioFile(file.GetPath()).GetLength() * 2.0 * sizeof(float) / 1e6;
    state.counters["MB beyond the samples"] = ReadMemoryUse("VmHWM:") - before - samples;
    for (auto _ : state)
        benchmark::DoNotOptimize(VoLoadAudioFile(file.GetPath()));
}

BENCHMARK(ReadBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(Load)->ArgName("bits")->Arg(16)->Arg(24)->Arg(32)->Arg(8)->Unit(benchmark::kMillisecond);

} // namespace
