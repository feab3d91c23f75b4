// Compares opening a folder of 10,000 entries in a file selector with only reading and sorting their names.
#include "gui/dialogs/file_selector.h"
#include "host/look/host_style.h"
#include "host/window_system.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

/// 10,000 folders in "tree" and 10,000 files in "list". The destructor deletes them.
struct ManyFiles {
    ManyFiles() {
        fs::create_directories(folder / "tree");
        fs::create_directories(folder / "list");
        for (int index = 0; index < 10'000; ++index) {
            // 7919 and 10,000 have no common divisor, so each number from 0 to 9999 occurs exactly
            // once, but not in ascending order: index 1 gives 7919, and index 2 gives 15,838 %
            // 10,000 = 5838. A repeated number would leave fewer entries.
            const std::string name = "Recording " + std::to_string(index * 7919 % 10'000);
            fs::create_directory(folder / "tree" / name);
            // The temporary stream creates an empty file and closes it at the end of the
            // statement.
            std::ofstream(folder / "list" / (name + ".wav"));
        }
    }
    ~ManyFiles() { fs::remove_all(folder); }

    // The process number keeps the folders of simultaneous runs apart.
    const fs::path folder = fs::temp_directory_path() / ("vobench" + std::to_string(::getpid()));
};

const fs::path& GetManyFiles() {
    // The entries are created on the first call, so a run that filters out these benchmarks
    // doesn't create them. Later calls share them, and they are deleted when the program exits
    // normally.
    static const ManyFiles files;
    return files.folder;
}

void ReadNames(benchmark::State& state) {
    // Fetching the folder before the loop keeps the creation of the entries out of the measured
    // time.
    const fs::path& folder = GetManyFiles();
    for (auto _ : state) {
        std::vector<std::string> names;
        for (const fs::directory_entry& entry : fs::directory_iterator(folder / "list"))
            names.push_back(entry.path().filename());
        std::ranges::sort(names);
        benchmark::DoNotOptimize(names);
    }
}

void ShowFolder(benchmark::State& state, const char* name) {
    const fs::path& folder = GetManyFiles();
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    VoWindow window(nullptr, "files", {}, {600, 400});
    window.GetOptions().autoSaveState = false;
    VoFileSelector& selector = window.Add<VoFileSelector>();
    window.SetClientControl(&selector);
    window.Show();
    for (auto _ : state) {
        selector.SetRootPath(VoString::FromUTF8((folder / name).string()));
        // Handling the events is timed too, so that work put off until then counts.
        windows.GetDesktop().ProcessEvents();
    }
}

BENCHMARK(ReadNames)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowFolder, OfFiles, "list")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowFolder, OfFolders, "tree")->Unit(benchmark::kMillisecond);

} // namespace
