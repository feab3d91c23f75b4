#include "host/look/plain_style.h"
#include "support/random_window.h"

/// Simulates a user of a window with all kinds of controls, while the host removes and recreates parts of it.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    RandomUser(windows, RandomChoices({data, size})).Run();
    return 0;
}
