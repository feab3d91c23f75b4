#include "gui/control/invalidator.h"
#include "support/gui_test.h"

#include <thread>

namespace {

struct Invalidator : GuiTest {
    /// Delivers what workers post, as the user interface does, until a moment after the last request.
    int CountRepaints(std::chrono::milliseconds time) {
        int repaints = 0;
        for (const auto end = std::chrono::steady_clock::now() + time;
             std::chrono::steady_clock::now() < end;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            desktop.Settle();
            repaints += static_cast<int>(desktop.TakeChanges(*window).size());
        }
        return repaints;
    }

    std::unique_ptr<VoWindow> window;
};

} // namespace

TEST_F(Invalidator, TakesWishesOfManyThreadsAsOne) {
    window = MakeWindow("window", {100, 100});
    auto& meter = window->Add<VoPanel>("meter");
    window->SetClientControl(&meter);
    window->Show();
    desktop.Settle();
    desktop.TakeChanges(*window);

    VoControlInvalidator invalidator(&meter);
    std::atomic<bool> isOver = false;
    std::atomic<int> wishes = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back([&] {
            while (!isOver) {
                invalidator.RequestRepaint();
                ++wishes;
                std::this_thread::sleep_for(std::chrono::microseconds(10));
            }
        });
    // The worker gives way to everybody: on a busy machine it takes its time.
    constexpr std::chrono::minutes kLongest(10);
    const auto start = std::chrono::steady_clock::now();
    const auto getTime = [&] { return std::chrono::steady_clock::now() - start; };
    int repaints = 0;
    while ((repaints < 4 || wishes <= 1000) && getTime() < kLongest)
        repaints += CountRepaints(std::chrono::milliseconds(50));
    EXPECT_GE(repaints, 4);
    EXPECT_LE(repaints, getTime() / std::chrono::milliseconds(50) + 1);
    EXPECT_GT(wishes, 1000) << "nobody waits";

    // The control ends while they go on, and the worker rests.
    window->Remove(meter);
    desktop.Settle();
    desktop.TakeChanges(*window); // where it was
    while (invalidator.IsActive() && getTime() < kLongest)
        EXPECT_EQ(CountRepaints(std::chrono::milliseconds(50)), 0);
    EXPECT_FALSE(invalidator.IsActive());
    isOver = true;
}
