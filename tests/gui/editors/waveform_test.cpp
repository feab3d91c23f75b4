#include "gui/editors/waveform.h"

#include "gui/editors/graph_editor.h"
#include "support/expect_error.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <cmath>
#include <numbers>

namespace {

std::shared_ptr<VoSampleBuffer> MakeSound(int channels, int frames,
                                          const std::function<double(int, int)>& wave) {
    auto sound = std::make_shared<VoSampleBuffer>();
    sound->Allocate(channels, frames);
    for (int channel = 0; channel < channels; ++channel)
        for (int i = 0; i < frames; ++i)
            (*sound)[channel][i] = static_cast<float>(wave(channel, i));
    return sound;
}

VoBitmap Render(const VoSampleBuffer& sound, const VoWaveformView& view, VoPoint size) {
    VoBitmap picture(size.x, size.y);
    picture.Fill(VoColor(0x00ffffff));
    VoRenderWaveform(sound, VoWaveformPeaks(sound), view, picture);
    return picture;
}

/// The rows that a trace covers in a column, as "first-last".
std::string GetTrace(const VoBitmap& picture, int x) {
    int first = -1, last = -1;
    for (int y = 0; y < picture.GetHeight(); ++y)
        if (picture.GetPixel(x, y).alpha > 128) {
            first = first < 0 ? y : first;
            last = y;
        }
    return std::to_string(first) + "-" + std::to_string(last);
}

} // namespace

TEST(Waveform, PeaksAreThoseOfEverySample) {
    // Many frequencies, so that every block differs, and more than full scale.
    const auto sound = MakeSound(2, 5000, [](int channel, int i) {
        return 1.2 * std::sin(i * i * 1e-3 + channel) * std::cos(i * 0.01);
    });
    const VoWaveformPeaks peaks(*sound);
    for (const auto& [first, end] :
         {std::pair{0, 5000}, {0, 10}, {300, 700}, {255, 257}, {256, 512}, {4900, 5000}})
        for (int channel = 0; channel < 2; ++channel) {
            const auto [lowest, highest] =
                std::minmax_element((*sound)[channel] + first, (*sound)[channel] + end);
            const VoWaveformPeaks::Peak peak = peaks.GetPeak(channel, first, end);
            EXPECT_EQ(peak.lowest, std::clamp(*lowest, -1.0F, 1.0F)) << first;
            EXPECT_EQ(peak.highest, std::clamp(*highest, -1.0F, 1.0F)) << first;
        }
}

TEST(Waveform, ShowsEveryFrameAtItsTime) {
    // Silence, then full scale from two thirds on.
    for (const int frames : {9, 900, 1500, 1799, 90000}) {
        const auto sound = MakeSound(1, frames, [&](int, int i) {
            return i < frames * 2 / 3 ? 0 : i % 2 == 0 ? 0.9 : -0.9;
        });
        const VoBitmap picture = Render(*sound, {.lastFrame = frames - 1}, {900, 101});
        EXPECT_EQ(GetTrace(picture, 400), "50-50") << frames;
        EXPECT_EQ(GetTrace(picture, 520), "50-50") << frames;
        EXPECT_NE(GetTrace(picture, 899), "50-50") << frames << ": the end is there";
        if (frames > 900) {
            EXPECT_EQ(GetTrace(picture, 620), "5-95") << frames;
        }
    }
}

TEST(Waveform, ShowsAnyView) {
    const auto sound = MakeSound(1, 1000, [](int, int) { return 0.5; });
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 500, .lastFrame = 500}, {100, 101}), 50), "25-25")
        << "a single frame";
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 500, .lastFrame = 1000}, {100, 101}), 0), "25-25")
        << "no stroke at the edge";
    EXPECT_EQ(GetTrace(Render(*sound, {.lastFrame = 1000}, {100, 101}), 0), "25-50") << "out of silence";
    EXPECT_EQ(GetTrace(Render(*sound, {.firstFrame = 5000, .lastFrame = 9000}, {100, 101}), 50), "-1--1")
        << "behind the end";
    EXPECT_EQ(
        GetTrace(Render(*sound, {.firstFrame = 2, .lastFrame = 9, .low = 0.5 - 1e-8, .high = 0.5 + 1e-8},
                        {100, 101}),
                 50),
        "50-50")
        << "the deepest zoom";
    const VoBitmap rotated = Render(*MakeSound(1, 1000, [](int, int i) { return i < 500 ? 0 : 0.5; }),
                                    {.lastFrame = 999, .isRotated = true}, {101, 100});
    EXPECT_GT(rotated.GetPixel(50, 90).alpha, 128) << "time runs upwards";
    EXPECT_GT(rotated.GetPixel(25, 10).alpha, 128) << "and amplitudes to the left";
    VoBitmap none;
    ExpectError([&] { VoRenderWaveform(*sound, VoWaveformPeaks(*sound), {}, none); },
                "Bitmap is not initialized.");
}

TEST(Waveform, ChannelsHaveColors) {
    const VoBitmap picture =
        Render(*MakeSound(2, 1000, [](int channel, int) { return channel == 0 ? 0.5 : -0.5; }),
               {.lastFrame = 999}, {100, 101});
    EXPECT_GT(picture.GetPixel(50, 25).blue, picture.GetPixel(50, 25).red);
    EXPECT_LT(picture.GetPixel(50, 75).blue, picture.GetPixel(50, 75).red);
}

TEST(Waveform, EndsWhereTheRecordingDoes) {
    for (const int frames : {20, 2000}) { // frame by frame, and peaks
        const auto sound = MakeSound(1, frames, [](int, int) { return 1.0; });
        const VoBitmap picture = Render(*sound, {.lastFrame = 2 * frames}, {100, 101});
        EXPECT_NE(GetTrace(picture, 48), "-1--1");
        EXPECT_EQ(GetTrace(picture, 52), "-1--1");
    }
}

class AudioImageGraph : public GuiTest {
protected:
    AudioImageGraph() {
        window->Options().autoDetectMinimalSize = false;
        window->SetClientControl(&editor);
        editor.AddGraph(graph);
        window->SetSize({300, 200});
        window->Show();
        desktop.Settle();
    }
    auto Take() {
        desktop.Settle();
        return GetPixels(desktop.TakePicture(editor.GetGraphArea()));
    }

    VoAudioImageGraph graph;
    std::unique_ptr<VoWindow> window = MakeWindow();
    VoGraphEditor& editor = window->Add<VoGraphEditor>("editor");
};

TEST_F(AudioImageGraph, FollowsSoundAndView) {
    const auto empty = Take();
    const int length = editor.GetGraphArea().GetWidth() * 1024;
    auto sound = MakeSound(1, length, [](int, int i) { return std::sin(i * 1e-3); });
    const std::weak_ptr<VoSampleBuffer> watched = sound;
    graph.SetSound(sound, &editor);
    const auto whole = Take();
    EXPECT_NE(whole, empty);
    std::fill_n((*sound)[0], length, 0.0F);
    graph.SetSound(std::move(sound), &editor);
    EXPECT_EQ(Take(), whole) << "a long recording is read once";
    EXPECT_FALSE(watched.expired()) << "the graph keeps what it shows";
    desktop.MoveMouse({150, 100});
    desktop.TurnWheel(120);
    EXPECT_NE(Take(), whole);
    graph.SetSound(nullptr, &editor);
    EXPECT_TRUE(watched.expired());
}

TEST_F(AudioImageGraph, LeavesOutTheBeginningOfAPathForTheEndOfAMessage) {
    const auto show = [this](const std::string& message) {
        graph.SetMessage(VoString::FromUTF8(message));
        editor.Repaint();
        return Take();
    };
    std::string path = "\"";
    for (int i = 0; i < 200; ++i)
        path += "/folder";
    for (const char* reason : {"", " Input/output error."})
        EXPECT_TRUE(show(path + "\" isn't here." + reason) != show(path + "\" isn't there." + reason));
}
