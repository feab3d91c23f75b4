/*
 * Decides from the command line whether a person or a script uses a window, and runs the window
 * accordingly. The constructor creates either `screen_` or `script_`, never both, and the later
 * steps test which one exists. With a script, `Report` writes the tree and the picture when the
 * script finishes. `Run` then shows the window, hands the input to the desktop and closes the
 * window at the end. The size from "--size" is only stored for callers; `Run` doesn't apply it.
 */
#include "host/commands/stage.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/input_file.h"
#include "host/look/host_style.h"
#include "host/look/plain_style.h"
#include "host/output_file.h"
#include "host/window/listing.h"
#include "host/window/native_window.h"
#include "host/window/picture_file.h"
#include "host/window/screen.h"

#include <fstream>
#include <iostream>

namespace {

VoPoint ParseSize(const std::string& text) {
    const std::size_t sign = text.find('x');
    if (sign == std::string::npos)
        VoThrow(VoFormat("--size wants a width, \"x\" and a height, not \"{0}\".", VoString::FromUTF8(text)));
    // Both numbers must be from 1 to 16384. "640x480" is split at the first "x" into 640 and 480.
    const auto parse = [](const std::string& number) {
        return VoCommandLine::ParseNumber("--size", number, 1, 16'384);
    };
    return {parse(text.substr(0, sign)), parse(text.substr(sign + 1))};
}

std::unique_ptr<VoHostScreen> OpenScreen(VoHostDesktop& desktop) {
    try {
        return std::make_unique<VoHostScreen>(desktop);
    } catch (const VoException& failure) {
        // Adds the alternatives to the original message, because a missing screen matters only
        // without these options.
        VoThrow(failure.GetMessage() + " Or do without: --input, --picture and --tree need no screen.");
    }
}

} // namespace

VoHostStage::VoHostStage(VoHostWindows& windows, const VoCommandLine& line) : windows_(windows), line_(line) {
    const std::string* const input = line.Find("--input");
    if (const std::string* picture = line.Find("--picture"))
        VoCheckOutput(*picture, VoFileKind::kPicture); // before somebody's script has run for nothing
    double scale = 1;
    // The scale stays 1 unless a screen is opened, so pictures and scripts don't depend on the
    // monitor.
    if (!input && !line.Has("--picture") && !line.Has("--tree")) {
        auto screen = OpenScreen(desktop_);
        scale = screen->GetScale();
        screen_ = std::move(screen);
    }
    if (line.Has("--plain"))
        windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    else
        windows.SetDefaultStyle(std::make_unique<VoHostStyle>(scale));
    if (const std::string* size = line.Find("--size"))
        size_ = ParseSize(*size);
    if (screen_) {
        windows.SetClipboard(&clipboard_);
        return;
    }
    // An empty stream stands for a script without lines. With "--picture" or "--tree" alone, there
    // is then nothing to do before the results are written.
    if (!input) {
        lines_ = std::make_unique<std::istringstream>();
    } else if (*input != "-") {
        VoCheckInput(*input);
        lines_ = std::make_unique<std::ifstream>(*input);
    }
    script_ = std::make_unique<VoHostScript>(desktop_, lines_ ? *lines_ : std::cin, input ? *input : "");
    script_->SetFinish([this] { Report(); });
}

/// While all windows are still open.
void VoHostStage::Report() {
    if (line_.Has("--tree"))
        std::cout << VoDescribeControls(desktop_) << std::flush;
    if (const std::string* picture = line_.Find("--picture"))
        VoWritePicture(*picture, desktop_.TakePicture(desktop_.GetShownRect()));
}

void VoHostStage::Run(VoControl& window, const std::function<void()>& finish) {
    // Throws the script's failure before `finish`, so `finish` doesn't run after a failed script.
    const auto end = [&] {
        window.Close();
        if (script_)
            script_->ThrowFailure();
        finish();
    };
    if (screen_)
        VoSetServerEnd(end);
    window.Show();
    desktop_.Settle();
    // Sets the input only after the window is shown and the desktop has settled, so that the first
    // input meets a complete window.
    desktop_.SetInput(screen_ ? screen_.get() : script_.get());
    desktop_.Run();
    desktop_.SetInput(nullptr);
    // `end` refers to local variables of this call, so the handler must be removed before `Run`
    // returns.
    VoSetServerEnd(nullptr);
    end();
}
