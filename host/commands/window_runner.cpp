/*
 * Opens a window on the screen or drives it by a script, as the options require. The constructor
 * does all checks that can fail early, and then creates either `screen_` or `script_`, which later
 * serves as the desktop's input source. `Run` shows the window, processes events until the desktop
 * stops, and closes the window. The tree and the picture are written by a handler when the script
 * finishes, not after `Run`, because the windows must still exist then.
 */
#include "host/commands/window_runner.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "host/input_file.h"
#include "host/look/host_style.h"
#include "host/look/plain_style.h"
#include "host/output_file.h"
#include "host/window/png_file.h"
#include "host/window/screen.h"
#include "host/window/ui_elements.h"
#include "host/window/x11_window.h"

#include <fstream>
#include <iostream>

namespace {

VoPoint ParseSize(const std::string& text) {
    const std::size_t separator = text.find('x');
    if (separator == std::string::npos)
        VoThrow(VoFormat("--size takes a width and a height, such as \"640x480\", not \"{0}\".",
                         VoString::FromUTF8(text)));
    // Accepts 1 to 16384 for each number. Only the first "x" separates, so for "640x480x2" the
    // second number would be "480x2".
    const auto parse = [](const std::string& number) {
        return VoCommandLine::ParseNumber("--size", number, 1, 16'384);
    };
    return {parse(text.substr(0, separator)), parse(text.substr(separator + 1))};
}

std::unique_ptr<VoHostScreen> OpenScreen(VoHostDesktop& desktop) {
    try {
        return std::make_unique<VoHostScreen>(desktop);
    } catch (const VoException& failure) {
        VoThrow(failure.GetMessage() + " --input, --picture and --tree work without a screen.");
    }
}

} // namespace

VoHostWindowRunner::VoHostWindowRunner(VoHostWindowSystem& windowSystem, const VoCommandLine& commandLine)
    : windowSystem_(windowSystem), commandLine_(commandLine) {
    const std::string* const scriptPath = commandLine.FindOptionValue("--input");
    // Reports an invalid path before the script runs.
    if (const std::string* picture = commandLine.FindOptionValue("--picture"))
        VoValidateOutputFile(*picture, VoFileKind::kPicture);
    double scale = 1;
    // Each of these options replaces the screen, so the command also works on a computer without
    // one. "--size" and "--plain" don't affect this choice.
    if (!scriptPath && !commandLine.HasOption("--picture") && !commandLine.HasOption("--tree")) {
        auto screen = OpenScreen(desktop_);
        scale = screen->GetScale();
        screen_ = std::move(screen);
    }
    if (commandLine.HasOption("--plain"))
        windowSystem.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    else
        windowSystem.SetDefaultStyle(std::make_unique<VoHostStyle>(scale));
    if (const std::string* size = commandLine.FindOptionValue("--size"))
        requestedSize_ = ParseSize(*size);
    // Only a window on the screen uses the clipboard of the system. The destructor resets it,
    // because `clipboard_` belongs to this object.
    if (screen_) {
        windowSystem.SetClipboard(&clipboard_);
        return;
    }
    // Without "--input", the script has no lines. It exists only so that its finish handler writes
    // the picture or the tree.
    if (!scriptPath) {
        scriptLines_ = std::make_unique<std::istringstream>();
    } else if (*scriptPath != "-") {
        // `std::ifstream` doesn't throw if a file can't be opened, so an unreadable script would
        // look like an empty one without this check.
        VoValidateInputFile(*scriptPath);
        scriptLines_ = std::make_unique<std::ifstream>(*scriptPath);
    }
    script_ = std::make_unique<VoHostScript>(desktop_, scriptLines_ ? *scriptLines_ : std::cin,
                                             scriptPath ? *scriptPath : "");
    script_->SetFinishHandler([this] { WriteTreeAndPicture(); });
}

/// Writes the results of "--tree" and "--picture". Must be called while the windows are still open.
void VoHostWindowRunner::WriteTreeAndPicture() {
    if (commandLine_.HasOption("--tree"))
        std::cout << VoFormatUIElements(desktop_) << std::flush;
    if (const std::string* picture = commandLine_.FindOptionValue("--picture"))
        VoWritePNGFile(*picture, desktop_.TakeScreenshot(desktop_.GetVisibleWindowBounds()));
}

void VoHostWindowRunner::Run(VoControl& window, const std::function<void()>& onClosed) {
    // Used for a normal end and for a lost connection to the X server. If the script has failed,
    // its exception comes before `onClosed`, which is then skipped.
    const auto closeWindow = [&] {
        window.Close();
        if (script_)
            script_->ThrowIfFailed();
        onClosed();
    };
    if (screen_)
        VoSetX11ExitHandler(closeWindow);
    // Scripts contain coordinates, so their windows always have the initial size, not the one that the user
    // has saved. A saved size must not replace a requested one either.
    if (script_ || requestedSize_)
        window.GetOptions().autoSaveState = false;
    if (requestedSize_)
        window.SetSize(*requestedSize_);
    // The window must be shown and its first events processed before the input source is set,
    // because a script may start with a click on a control.
    window.Show();
    desktop_.ProcessEvents();
    desktop_.SetInputSource(screen_ ? screen_.get() : script_.get());
    desktop_.Run();
    desktop_.SetInputSource(nullptr);
    // The handler refers to local variables of this method, so it must not remain set after the
    // method returns. Removing it first also keeps it from running during the normal close below.
    VoSetX11ExitHandler(nullptr);
    closeWindow();
    // The desktop can stop before the script reaches its end, and the finish handler then hasn't
    // written the results. This check comes after `closeWindow`, so a failure of the script is
    // reported first, and `onClosed` has already run when this exception is thrown.
    if (script_ && !script_->HasFinished() &&
        (commandLine_.HasOption("--picture") || commandLine_.HasOption("--tree")))
        VoThrow("--picture and --tree wrote nothing, because the script has closed the window.");
}
