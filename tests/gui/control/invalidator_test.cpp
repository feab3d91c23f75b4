#include "gui/control/invalidator.h"
#include "support/gui_test.h"

#include <thread>

namespace {

struct Invalidator : GuiTest {
    /// Delivers events for the given time, as the user-interface thread does, and returns the number of
    /// repaints.
    int CountRepaints(std::chrono::milliseconds time) {
        int repaints = 0;
        for (const auto end = std::chrono::steady_clock::now() + time;
             std::chrono::steady_clock::now() < end;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            desktop.ProcessEvents();
            repaints += static_cast<int>(desktop.TakePaintedRects(*window).size());
        }
        return repaints;
    }

    std::unique_ptr<VoWindow> window;
};

} // namespace

TEST_F(Invalidator, CombinesRequestsOfManyThreads) {
    window = MakeWindow("window", {100, 100});
    auto& meter = window->Add<VoPanel>("meter");
    window->SetClientControl(&meter);
    window->Show();
    desktop.ProcessEvents();
    desktop.TakePaintedRects(*window);

    VoControlInvalidator invalidator(&meter);
    std::atomic<bool> isFinished = false;
    std::atomic<int> requestCount = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back([&] {
            while (!isFinished) {
                invalidator.RequestRepaint();
                ++requestCount;
                std::this_thread::sleep_for(std::chrono::microseconds(10));
            }
        });
    // The worker thread has the lowest priority, so it can be slow on a busy machine.
    constexpr std::chrono::minutes kTimeout(10);
    const auto start = std::chrono::steady_clock::now();
    const auto getElapsedTime = [&] { return std::chrono::steady_clock::now() - start; };
    int repaints = 0;
    while ((repaints < 4 || requestCount <= 1000) && getElapsedTime() < kTimeout)
        repaints += CountRepaints(std::chrono::milliseconds(50));
    EXPECT_GE(repaints, 4);
    EXPECT_LE(repaints, getElapsedTime() / std::chrono::milliseconds(50) + 1);
    EXPECT_GT(requestCount, 1000) << "requests must not block";

    // Destroys the control while the threads still request repaints. The worker thread then goes to sleep.
    window->Remove(meter);
    desktop.ProcessEvents();
    desktop.TakePaintedRects(*window); // ignores the repaint of the area where the control was
    while (invalidator.IsActive() && getElapsedTime() < kTimeout)
        EXPECT_EQ(CountRepaints(std::chrono::milliseconds(50)), 0);
    EXPECT_FALSE(invalidator.IsActive());
    isFinished = true;
}
