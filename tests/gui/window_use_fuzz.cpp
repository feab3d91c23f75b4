#include "host/look/plain_style.h"
#include "support/random_window.h"

/// Uses a window with every control in it, while the host removes and remakes parts of it.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    VoHostWindows windows;
    windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    RandomPerson(windows, Choices({data, size})).Run();
    return 0;
}
