/*
 * Plays generated sound through an analyzer and compares the heights of its graphs. Calls go to
 * the plugin by command number as from a host, while freezing, peaks and the comparison spectrum
 * are used through the class as by a panel. Analysis is off in a new analyzer, so a test that
 * expects a graph has to enable it before it plays. Play also checks that the sound passes
 * unchanged and that processing allocates no memory.
 */
#include "plugins/effects/analyzer/analyzer_plugin.h"

#include "core/clipboard/clipboard.h"
#include "data/xml/item.h"
#include "support/allocation_counter.h"
#include "support/effect_test.h"
#include "support/expect_error.h"
#include "support/random_host.h"

#include <cmath>
#include <ctime>
#include <limits>

namespace {

/// Tests the class directly, because the entry function doesn't provide the operations of the panel.
struct Analyzer : testing::Test {
    /// Creates an analyzer and starts its analysis, as an open panel does.
    void CreateAnalyzer(int channels, int sampleRate) {
        analyzer = std::make_unique<VoAnalyzerAudioEffectPlugin>();
        analyzer->SetAnalysisEnabled(true);
        Call(kVoSetEffectFormat, channels, sampleRate);
    }
    // Packs the values in the given order. Nothing here checks that they fit the command, so
    // number, order and types must be what it reads, such as inputs, outputs and frames for
    // kVoProcess.
    template <class... Values>
    std::intptr_t Call(std::int32_t command, Values... values) {
        VoServiceArgs args(values...);
        return analyzer->Dispatch(command, &args);
    }
    // The description comes back as an integer that holds a pointer. The constness is that of the
    // info, not of its parameters, so tests can set values through the result.
    VoParameterDescriptor& GetParameter(int index) {
        return reinterpret_cast<const VoPluginInfo*>(Call(kVoDescribe))->parameters[index];
    }
    // The element lives only during the call. Attributes that are left out go back to their
    // defaults, so each call describes the complete settings.
    void Load(const std::string& attributes, const std::string& content = "") {
        VoXMLItem settings = ParseXML("<settings " + attributes + ">" + content + "</settings>");
        Call(kVoLoadSettings, &settings);
    }
    /// Plays loud noise on the left, which gets softer, and a tone with softer noise on the right.
    void Play(int block = 512) {
        std::vector<float> left, right;
        // Starts with the same number in every call, so that the sound and the expected heights
        // are repeatable. The unsigned product wraps around on purpose.
        unsigned random = 1;
        for (int i = 0; i < 20000; ++i) {
            random = random * 1664525 + 1013904223;
            // The upper 24 bits fit into a float exactly. Divided by 2^23 they are from 0 to just
            // below 2, so the noise is from -1 to just below 1.
            const float noise = static_cast<float>(random >> 8) / (1 << 23) - 1.0f;
            left.push_back(noise * (i < 12000 ? 8.0f : 4.0f));
            right.push_back(static_cast<float>(std::sin(0.1 * i)) + noise);
        }
        // Input and output are the same buffers below, so a copy is needed to notice a change.
        const std::vector<float> original = left;
        for (int start = 0; start < 20000; start += block) {
            float* channels[] = {left.data() + start, right.data() + start};
            const VoAllocationCounter counter;
            // The last block is shorter if the size doesn't divide 20000: blocks of 512 end with
            // 32 frames.
            Call(kVoProcess, channels, channels, std::min(block, 20000 - start));
            // A failure leaves only this method, and the calling test goes on.
            ASSERT_EQ(counter.GetAllocations(), 0);
        }
        EXPECT_EQ(left, original);
    }
    std::vector<float> GetGraphHeights(VoAnalyzerGraph graph = VoAnalyzerGraph::kCurrent) const {
        const VoDisplaySpectrum heights = analyzer->GetGraphHeights(graph);
        return {heights.begin(), heights.end()};
    }

    // A graph has 1024 heights, and silence has a height of exactly 0 in each of them.
    const std::vector<float> silentGraph = std::vector<float>(1024);
    std::unique_ptr<VoAnalyzerAudioEffectPlugin> analyzer = std::make_unique<VoAnalyzerAudioEffectPlugin>();
};

TEST_F(Analyzer, ShowsTheSpectrum) {
    // The heights are samples at a few of the 1024 positions. They hold for every block size, so
    // the analysis must not depend on how the host divides the sound.
    const struct {
        std::string settings;
        VoAnalyzerGraph graph;
        int sampleRate;
        std::vector<ExpectedSample> heights;
    } cases[] = {
        {"",
         VoAnalyzerGraph::kCurrent,
         48000,
         {{0, 0.4122027f}, {100, 0.5219824f}, {440, 0.4363021f}, {700, 0.4623445f}, {1023, 0.4708600f}}},
        {"",
         VoAnalyzerGraph::kPeaks,
         48000,
         {{0, 0.5516874f}, {100, 0.6245062f}, {440, 0.5760132f}, {700, 0.5837869f}, {1023, 0.5561179f}}},
        {R"(parametermode="1" parameterchannelmode="0")",
         VoAnalyzerGraph::kCurrent,
         48000,
         {{0, 0.4924381f}, {100, 0.5880723f}, {440, 0.5255223f}, {700, 0.3482881f}, {1023, 0.5473388f}}},
        {R"(parametermode="1" parameterchannelmode="1" parameterwindow="6" parameterfftsize="10"
            parameteroverlap="0.8" parametergain="6" parameteraverage="5")",
         VoAnalyzerGraph::kCurrent,
         48000,
         {{0, 0.4205483f}, {100, 0.4018463f}, {440, 0.3700210f}, {700, 0.3753234f}, {1023, 0.3754970f}}},
        {R"(parametermode="2" Normalize="1")",
         VoAnalyzerGraph::kCurrent,
         48000,
         {{0, 0.3435533f}, {100, 0.4826222f}, {440, 0.5667614f}, {700, 0.7410100f}, {1023, 0.9104702f}}},
        {R"(parametermode="1" parametersmooth="0.1" parameterslope="4.5" parameteraverage="0"
            parameterpsychoacousticsimulation="1")",
         VoAnalyzerGraph::kCurrent,
         48000,
         {{0, 0.0f}, {100, 0.1411011f}, {440, 0.7541587f}, {700, 1.0471876f}, {1023, 1.4787000f}}},
        {R"(parametermode="1" parameterchannelmode="0" parameterfftsize="13" parameterwindow="0"
            parameteroverlap="0" parameterpsychoacousticsimulation="1")",
         VoAnalyzerGraph::kCurrent,
         16000,
         {{0, 0.0f}, {100, 0.0670004f}, {440, 0.3923800f}, {700, 0.5770819f}, {1023, 0.0f}}},
    };
    for (const auto& [settings, graph, sampleRate, heights] : cases)
        for (const int block : {1, 512, 20000}) {
            SCOPED_TRACE(settings + ", blocks of " + std::to_string(block));
            // Create a new analyzer, because its first frame must not contain earlier sound.
            CreateAnalyzer(2, sampleRate);
            // The settings come after the format here, so they must also take effect in an
            // analyzer that is already set up.
            Load(settings);
            Play(block);
            ExpectSamples(GetGraphHeights(graph), heights);
        }
}

TEST_F(Analyzer, AnalyzesSoundOnlyWhileEnabled) {
    Call(kVoSetEffectFormat, 2, 48000);
    Play();
    EXPECT_EQ(GetGraphHeights(), silentGraph);
    analyzer->SetAnalysisEnabled(true);
    Play();
    const std::vector<float> graph = GetGraphHeights();
    EXPECT_NE(graph, silentGraph);

    // A frozen graph has to outlast both a restart of the analysis and 100000 frames of silence,
    // about two seconds.
    analyzer->GetDisplayOptions().isFrozen = true;
    analyzer->SetAnalysisEnabled(false);
    analyzer->SetAnalysisEnabled(true);
    Call(kVoSkip, 100000);
    EXPECT_EQ(GetGraphHeights(), graph);

    analyzer->GetDisplayOptions().isFrozen = false;
    Call(kVoSkip, 100000);
    EXPECT_EQ(GetGraphHeights(), silentGraph);
    // Silence lowers the current graph only. The peaks stay until they are cleared.
    EXPECT_NE(GetGraphHeights(VoAnalyzerGraph::kPeaks), silentGraph);
    analyzer->ClearPeaks();
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kPeaks), silentGraph);
}

// Both analyzers hear the same three passages and end with the same average time. Their graphs
// must be exactly equal, so the time can't be worked into stored values as the sound arrives: the
// last one, 2.0, has to apply to all that is still averaged.
TEST_F(Analyzer, NewAverageTimeAlsoAppliesToEarlierSound) {
    const auto playWith = [this](std::initializer_list<double> averageTimes) {
        CreateAnalyzer(2, 48000);
        for (const double time : averageTimes) {
            GetParameter(1).SetReal(time);
            Call(kVoUpdateParameters, 0);
            Play();
        }
        return GetGraphHeights();
    };
    EXPECT_EQ(playWith({0.6, 0.1, 2.0}), playWith({2.0, 2.0, 2.0}));
    // With 1 instead of 0, the command also clears the graph. It goes to the analyzer that
    // playWith created last, whichever side was evaluated first.
    Call(kVoUpdateParameters, 1);
    EXPECT_EQ(GetGraphHeights(), silentGraph);
}

TEST_F(Analyzer, AnalyzesMonoSoundInEveryChannelMode) {
    std::vector<float> graphs[3];
    for (int mode = 0; mode < 3; ++mode) {
        CreateAnalyzer(1, 48000);
        GetParameter(7).SetInteger(mode);
        Noise sound(1, 20000);
        Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), 20000);
        graphs[mode] = GetGraphHeights();
    }
    // Without this check, three silent graphs would pass as equal.
    EXPECT_NE(graphs[0], silentGraph);
    EXPECT_EQ(graphs[1], graphs[0]);
    EXPECT_EQ(graphs[2], graphs[0]);
}

TEST_F(Analyzer, HandlesInvalidSoundAndSettings) {
    analyzer->SetAnalysisEnabled(true);
    // These values are outside the usable ranges. Loading must accept them without an error, and
    // none may lead to a wrong size or index later.
    Load(R"(parameterfftsize="20" parameteroverlap="1" parameterwindow="99" parameterchannelmode="-1"
            parameteraverage="1e300" parametermode="7" parameterpsychoacousticsimulation="1")");
    Call(kVoUpdateParameters, 0);
    for (const int rate : {1, 1000, 8000, 192000}) {
        Call(kVoSetEffectFormat, 1, rate);
        // The square of 1e38 is too large for a float, so even this finite level can turn into
        // infinity on the way to a spectrum.
        for (const float level : {1.0f, 1e38f, INFINITY, NAN}) {
            std::vector<float> sound(20000, level);
            float* channels[] = {sound.data()};
            Call(kVoProcess, channels, channels, 20000);
        }
    }
    // At 192000 Hz this is about 5 seconds. The graph can only be empty by then if the average
    // time of 1e300 wasn't taken literally and no NaN is left in the average, as NaN never equals
    // 0.
    Call(kVoSkip, 1000000);
    EXPECT_EQ(GetGraphHeights(), silentGraph);
    Play();
    for (const auto graph : {VoAnalyzerGraph::kCurrent, VoAnalyzerGraph::kPeaks})
        for (const float height : GetGraphHeights(graph))
            ASSERT_TRUE(std::isfinite(height));
}

TEST_F(Analyzer, PanelCanBeUsedDuringPlayback) {
    // The thread uses the analyzer while the test plays, so the test must not replace the object,
    // as CreateAnalyzer would.
    const RepeatingThread panel([this](std::mt19937& random) {
        analyzer->SetAnalysisEnabled(random() % 4 != 0);
        analyzer->GetDisplayOptions().isFrozen = random() % 4 == 0;
        GetGraphHeights(static_cast<VoAnalyzerGraph>(random() % 3));
        analyzer->ClearPeaks();
        analyzer->CopyComparison();
        analyzer->PasteComparison();
        Load(random() % 2 ? R"(parameterfftsize="10")" : R"(parameterfftsize="14")");
    });
    // What is checked here is in Play: even while the other thread changes sizes and clears peaks,
    // processing must not allocate or change the sound.
    for (const int rate : {8000, 48000, 192000}) {
        Call(kVoSetEffectFormat, 2, rate);
        Play();
    }
}

TEST_F(Analyzer, CopiesAndSavesTheComparisonSpectrum) {
    analyzer->SetAnalysisEnabled(true);
    Call(kVoSetEffectFormat, 2, 48000);
    // Text that is no spectrum must be refused, and the comparison must stay hidden.
    VoClipboard::SetText("no spectrum");
    ExpectError([&] { analyzer->PasteComparison(); }, "No data present in clipboard. ");
    EXPECT_FALSE(analyzer->GetDisplayOptions().showsComparison);
    Play();
    // Taken before normalization is turned on, because the new analyzers below show their graphs
    // without it.
    const std::vector<float> copied = GetGraphHeights();
    analyzer->CopyComparison();
    analyzer->PasteComparison();
    analyzer->GetDisplayOptions().isNormalized = true;
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), GetGraphHeights())
        << "equal spectra must have equal graphs";

    // A new object has heard nothing, so its comparison can only come from the clipboard, and that
    // of the next one only from the settings.
    analyzer = std::make_unique<VoAnalyzerAudioEffectPlugin>();
    analyzer->PasteComparison();
    EXPECT_TRUE(analyzer->GetDisplayOptions().showsComparison);
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), copied);
    VoXMLItem settings("settings");
    Call(kVoSaveSettings, &settings);

    analyzer = std::make_unique<VoAnalyzerAudioEffectPlugin>();
    Call(kVoLoadSettings, &settings);
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), copied);

    // Incomplete settings change nothing.
    ExpectError([&] { Load(R"(ShowComparison="1" parametergain="3")"); },
                "Could not read required data from stream.", kVoBadData);
    // One amplitude has eight digits, and 1024 amplitudes are required.
    ExpectError([&] { Load(R"(ShowComparison="1" parametergain="3")", "<Comparison>0000803F</Comparison>"); },
                "Could not read required data from stream.", kVoBadData);
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), copied);
    Call(kVoSaveSettings, &settings);
    // The gain of 3 stood in the refused settings, so they must be checked completely before a
    // value is taken over.
    EXPECT_EQ(settings.GetNumber("parametergain", 0.0), 0.0);

    // Infinite and invalid amplitudes count as silence.
    std::string odd, text;
    for (int i = 0; i < 1024; ++i) {
        odd += i % 2 ? "0000807F" : "0000C07F";
        text += "0000803F";
    }
    Load(R"(ShowComparison="1" parametermode="1")", "<Comparison>" + odd + "</Comparison>");
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), silentGraph);
    Load(R"(ShowComparison="1")", "<Comparison>" + text + "</Comparison>");
    EXPECT_EQ(GetGraphHeights(VoAnalyzerGraph::kComparison), std::vector<float>(1024, 1.0f));
    Call(kVoSaveSettings, &settings);
    // Saving must give back the loaded digits exactly, so that repeated saving doesn't alter a
    // spectrum.
    EXPECT_EQ(settings.FindSubItem("Comparison")->GetText(), VoString::FromUTF8(text));
    Load("");
    Call(kVoSaveSettings, &settings);
    // The element still had a comparison from the last save, which saving must remove.
    EXPECT_EQ(settings.FindSubItem("Comparison"), nullptr);
    // The three digits are the defaults: not normalized, peaks shown, no comparison.
    EXPECT_EQ(settings.GetAttribute("Normalize") + settings.GetAttribute("ShowPeaks") +
                  settings.GetAttribute("ShowComparison"),
              "010");
}

TEST_F(Analyzer, SkipsLongSilenceQuickly) {
    CreateAnalyzer(2, 192000);
    Play();
    const std::clock_t start = std::clock();
    // About 2.1 billion frames are more than three hours at 192000 Hz. Analyzing them as zeros
    // would take too long, so the effect has to stop once nothing can change any more.
    Call(kVoSkip, std::numeric_limits<int>::max());
    EXPECT_LT(std::clock() - start, 3 * CLOCKS_PER_SEC);
    EXPECT_EQ(GetGraphHeights(), silentGraph);
}

// With a text, the function parses it and returns an error message, which is empty here even for
// unusable input. With an empty string it formats the current size. The sizes are powers of two,
// limited to 1024 and 16384.
TEST_F(Analyzer, FormatsAndParsesTheFFTSize) {
    VoParameterDescriptor& size = GetParameter(4);
    for (const auto& [input, text] : {std::pair("5000", "4096"),
                                      {"abc", "4096"},
                                      {"-1", "4096"},
                                      {"1", "1024"},
                                      {"99999999999999", "16384"}}) {
        EXPECT_EQ(size.text(size, VoString::FromLiteral(input)), "");
        EXPECT_EQ(size.text(size, {}), VoString::FromLiteral(text));
    }
}

} // namespace
