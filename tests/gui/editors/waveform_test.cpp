/*
 * Tests the drawing of sounds, from the peaks through VoRenderWaveform to the graph that shows the
 * picture in an editor. CreateSound computes a sound from a formula, Render draws it on a
 * transparent bitmap, and GetTrace reduces a column to its covered rows, so that many checks
 * compare short strings. In a bitmap of 101 rows, amplitude 0 lies in row 50 and 0.5 in row 25.
 * The AudioImageGraph tests overwrite samples after handing over the sound, to find out when they
 * are read.
 */
#include "gui/editors/waveform.h"

#include "gui/editors/graph_editor.h"
#include "support/expect_error.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <cmath>
#include <numbers>

namespace {

std::shared_ptr<VoSampleBuffer> CreateSound(int channels, int frames,
                                            const std::function<double(int, int)>& getSample) {
    auto sound = std::make_shared<VoSampleBuffer>();
    sound->Allocate(channels, frames);
    for (int channel = 0; channel < channels; ++channel)
        for (int i = 0; i < frames; ++i)
            (*sound)[channel][i] = static_cast<float>(getSample(channel, i));
    return sound;
}

VoBitmap Render(const VoSampleBuffer& sound, const VoWaveformView& view, VoPoint size) {
    VoBitmap bitmap(size.x, size.y);
    bitmap.Fill(VoColor(0x00ffffff));
    VoRenderWaveform(sound, VoWaveformPeaks(sound), view, bitmap);
    return bitmap;
}

/// Returns the rows that the waveform covers in column `x`, as "first-last".
std::string GetTrace(const VoBitmap& bitmap, int x) {
    // A column without a trace yields "-1--1", by which the tests recognize that nothing was
    // drawn. Gaps between the first and the last row go unnoticed.
    int first = -1, last = -1;
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        if (bitmap.GetPixel(x, y).alpha > 128) {
            first = first < 0 ? y : first;
            last = y;
        }
    return std::to_string(first) + "-" + std::to_string(last);
}

} // namespace

TEST(Waveform, FindsExactPeaks) {
    // The sound contains many frequencies, so that all blocks differ. It also exceeds full scale.
    const auto sound = CreateSound(2, 5000, [](int channel, int i) {
        return 1.2 * std::sin(i * i * 1e-3 + channel) * std::cos(i * 0.01);
    });
    const VoWaveformPeaks peaks(*sound);
    // Each pair is a first frame and the one after the last. Some ranges cross a multiple of 256
    // or begin and end at one, and others have an end between multiples, so peaks of whole blocks
    // alone can't give the right answer.
    for (const auto& [first, end] :
         {std::pair{0, 5000}, {0, 10}, {300, 700}, {255, 257}, {256, 512}, {4900, 5000}})
        for (int channel = 0; channel < 2; ++channel) {
            const auto [lowest, highest] =
                std::minmax_element((*sound)[channel] + first, (*sound)[channel] + end);
            const VoWaveformPeaks::Peak peak = peaks.GetPeak(channel, first, end);
            // The sound reaches 1.2, but peaks are limited to full scale.
            EXPECT_EQ(peak.minimum, std::clamp(*lowest, -1.0F, 1.0F)) << first;
            EXPECT_EQ(peak.maximum, std::clamp(*highest, -1.0F, 1.0F)) << first;
        }
}

TEST(Waveform, ShowsEveryFrameAtItsTime) {
    // The first two thirds of the sound are silent, and the rest is loud.
    for (const int frames : {9, 900, 1500, 1799, 90000}) {
        const auto sound = CreateSound(1, frames, [&](int, int i) {
            return i < frames * 2 / 3 ? 0 : i % 2 == 0 ? 0.9 : -0.9;
        });
        const VoBitmap bitmap = Render(*sound, {.lastFrame = frames - 1}, {900, 101});
        EXPECT_EQ(GetTrace(bitmap, 400), "50-50") << frames;
        // With 9 frames, the last silent one, frame 5, lies at 5 / 8 of the width, near column
        // 562, where the line to the first loud frame begins. Column 520 must therefore be silent,
        // while column 620 is checked only for sounds with more frames than columns.
        EXPECT_EQ(GetTrace(bitmap, 520), "50-50") << frames;
        EXPECT_NE(GetTrace(bitmap, 899), "50-50")
            << frames << ": the last column must show the end of the sound";
        if (frames > 900) {
            EXPECT_EQ(GetTrace(bitmap, 620), "5-95") << frames;
        }
    }
}

TEST(Waveform, DrawsAnyView) {
    const auto sound = CreateSound(1, 1000, [](int, int) { return 0.5; });
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 500, .lastFrame = 500}, {100, 101}), 50), "25-25")
        << "a single frame becomes a horizontal line";
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 500, .lastFrame = 1000}, {100, 101}), 0), "25-25")
        << "the first column must contain no vertical line";
    EXPECT_EQ(GetTrace(Render(*sound, {.lastFrame = 1000}, {100, 101}), 0), "25-50")
        << "the recording starts from silence";
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 5000, .lastFrame = 9000}, {100, 101}), 50), "-1--1")
        << "nothing is drawn behind the end";
    // As floats, both limits would round to 0.5 and leave an empty range, so the view has to keep
    // them as doubles.
    EXPECT_EQ(
        GetTrace(
            Render(*sound,
                   {.firstFrame = 2, .lastFrame = 9, .minAmplitude = 0.5 - 1e-8, .maxAmplitude = 0.5 + 1e-8},
                   {100, 101}),
            50),
        "50-50")
        << "the highest zoom";
    const VoBitmap rotated = Render(*CreateSound(1, 1000, [](int, int i) { return i < 500 ? 0 : 0.5; }),
                                    {.lastFrame = 999, .isRotated = true}, {101, 100});
    // Row 90 belongs to the silent first half of the sound, whose trace is in the middle column.
    // The loud half is at the top, and 0.5 lies halfway between the middle and the left edge.
    EXPECT_GT(rotated.GetPixel(50, 90).alpha, 128) << "the time axis must point up";
    EXPECT_GT(rotated.GetPixel(25, 10).alpha, 128) << "the amplitude axis must point to the left";
    VoBitmap emptyBitmap;
    ExpectError([&] { VoRenderWaveform(*sound, VoWaveformPeaks(*sound), {}, emptyBitmap); },
                "Bitmap is not initialized.");
}

TEST(Waveform, DrawsChannelsInDifferentColors) {
    const VoBitmap bitmap =
        Render(*CreateSound(2, 1000, [](int channel, int) { return channel == 0 ? 0.5 : -0.5; }),
               {.lastFrame = 999}, {100, 101});
    EXPECT_GT(bitmap.GetPixel(50, 25).blue, bitmap.GetPixel(50, 25).red);
    EXPECT_LT(bitmap.GetPixel(50, 75).blue, bitmap.GetPixel(50, 75).red);
}

TEST(Waveform, EndsWithTheRecording) {
    for (const int frames : {20, 2000}) { // short sounds are drawn frame by frame, long ones as peaks
        const auto sound = CreateSound(1, frames, [](int, int) { return 1.0; });
        // The view is twice as long as the sound, so the trace has to end near column 50 of 100.
        const VoBitmap bitmap = Render(*sound, {.lastFrame = 2 * frames}, {100, 101});
        EXPECT_NE(GetTrace(bitmap, 48), "-1--1");
        EXPECT_EQ(GetTrace(bitmap, 52), "-1--1");
    }
}

class AudioImageGraph : public GuiTest {
protected:
    AudioImageGraph() {
        window->GetOptions().autoDetectMinimalSize = false;
        window->SetClientControl(&editor);
        editor.AddGraph(graph);
        window->SetSize({300, 200});
        window->Show();
        desktop.ProcessEvents();
    }
    auto TakePixels() {
        desktop.ProcessEvents();
        return GetPixels(desktop.TakeScreenshot(editor.GetGraphArea()));
    }

    // Declared before the window and so destroyed after the editor that shows it.
    VoAudioImageGraph graph;
    std::unique_ptr<VoWindow> window = MakeWindow();
    VoGraphEditor& editor = window->Add<VoGraphEditor>("editor");
};

TEST_F(AudioImageGraph, ShowsTheCurrentSoundAndView) {
    const auto empty = TakePixels();
    const int length = editor.GetGraphArea().GetWidth() * 1024;
    auto sound = CreateSound(1, length, [](int, int i) { return std::sin(i * 1e-3); });
    const std::weak_ptr<VoSampleBuffer> weakSound = sound;
    graph.SetSound(sound, &editor);
    const auto whole = TakePixels();
    EXPECT_NE(whole, empty);
    // Changes the samples without telling the graph. Peaks computed anew would show silence.
    std::fill_n((*sound)[0], length, 0.0F);
    // Hands over the last strong reference, so that from here on only the graph keeps the sound
    // alive.
    graph.SetSound(std::move(sound), &editor);
    EXPECT_EQ(TakePixels(), whole) << "the peaks must not be computed again";
    EXPECT_FALSE(weakSound.expired()) << "the graph must own the recording that it shows";
    desktop.MoveMouse({150, 100});
    desktop.TurnWheel(120);
    EXPECT_NE(TakePixels(), whole);
    graph.SetSound(nullptr, &editor);
    EXPECT_TRUE(weakSound.expired());
}

TEST_F(AudioImageGraph, IsRenderedOnlyWhenItIsPainted) {
    const auto sound = CreateSound(1, 100, [](int, int i) { return i % 2 - 0.5; });
    graph.SetSound(sound, &editor);
    desktop.MoveMouse({150, 100});
    desktop.TurnWheel(120);
    // If the wheel has already rendered the sound, the first picture doesn't show the silence.
    std::fill_n((*sound)[0], sound->GetLength(), 0.0F);
    const auto silence = TakePixels();
    graph.SetSound(sound, &editor);
    EXPECT_EQ(TakePixels(), silence);
    // Rendering again would now show a line at 0.5.
    std::fill_n((*sound)[0], sound->GetLength(), 0.5F);
    editor.Repaint();
    EXPECT_EQ(TakePixels(), silence) << "only the first paint may render the sound";
}

TEST_F(AudioImageGraph, ShortensPathsInLongMessages) {
    const auto show = [this](const std::string& message) {
        graph.SetMessage(VoString::FromUTF8(message));
        editor.Repaint();
        return TakePixels();
    };
    std::string path = "\"";
    for (int i = 0; i < 200; ++i)
        path += "/folder";
    // The path has 1400 characters, and the two messages differ only behind it. Their pictures can
    // differ only if the path is shortened enough to make the end of the message visible.
    for (const char* reason : {"", " Input/output error."})
        EXPECT_TRUE(show(path + "\" isn't here." + reason) != show(path + "\" isn't there." + reason));
}
