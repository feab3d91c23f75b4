#include "support/environment.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <unistd.h>

namespace {

/// Ends the program, and says which test it was, where one would wait for ever. That is late, since the machine may be
/// busy, but before CTest ends it without a word. A `TimeLimit` comes sooner, and says what was waited for.
class EndOfTests final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo& test) override {
        constexpr unsigned kLongest = 1500; // seconds
        last_ = "Waited in vain for the end of " + std::string(test.test_suite_name()) + "." + test.name() +
                ".\n";
        std::signal(SIGALRM, [](int) {
            [[maybe_unused]] const auto written = ::write(STDERR_FILENO, last_.data(), last_.size());
            std::abort();
        });
        ::alarm(kLongest);
    }
    void OnTestEnd(const testing::TestInfo&) override { ::alarm(0); }

    static inline std::string last_;
};

} // namespace

/// Tests neither read nor change the settings of whoever runs them.
int main(int argumentCount, char** arguments) {
    testing::InitGoogleTest(&argumentCount, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new EndOfTests);
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable data("XDG_DATA_HOME", folder / "data");
    const VoEnvironmentVariable settings("XDG_CONFIG_HOME", folder / "settings");
    return RUN_ALL_TESTS();
}
