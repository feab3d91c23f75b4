/*
 * Opens one window from an XML description, lets a script operate it, and prints or saves what the
 * options ask for. The options are parsed before any window object is created, and the description
 * is loaded before the window is shown. `RunScript` then connects the script to the desktop and
 * runs it. Mistakes found here end in `Refuse`, whose exception leaves the command.
 */
#include "host/window/window_command.h"

#include "core/text/formatter.h"
#include "gui/control/panel.h"
#include "host/look/host_style.h"
#include "host/look/plain_style.h"
#include "host/window/listing.h"
#include "host/window/picture_file.h"
#include "host/window/script.h"
#include "host/windows.h"

#include <charconv>
#include <fstream>
#include <iostream>
#include <optional>

namespace {

[[noreturn]] void Refuse(const std::string& message) {
    VoThrow(VoString::FromUTF8(message));
}

struct Options {
    std::string file;
    // Empty without "--input"; "-" stands for standard input.
    std::optional<std::string> input;
    std::optional<std::string> picture;
    std::optional<VoPoint> size;
    bool printsTree = false;
    bool isPlain = false;
};

// In "640x480", the first number stops at the "x" and the second must reach the end of the text,
// so "640x480px" is refused. Both extents must lie between 1 and `kVoLargestExtent`.
VoPoint ParseSize(const std::string& text) {
    VoPoint size;
    const char* const end = text.data() + text.size();
    const auto width = std::from_chars(text.data(), end, size.x);
    if (width.ec != std::errc() || width.ptr == end || *width.ptr != 'x' ||
        std::from_chars(width.ptr + 1, end, size.y).ptr != end || size.x < 1 || size.y < 1 ||
        size.x > kVoLargestExtent || size.y > kVoLargestExtent)
        Refuse("--size wants WIDTHxHEIGHT, not \"" + text + "\".");
    return size;
}

Options ParseOptions(const std::vector<std::string>& arguments) {
    Options options;
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        // Advances the loop's own index, so that the loop doesn't read the value as an argument
        // again. It takes whatever follows: in "--input --tree", "--tree" is the name of the
        // script.
        const auto value = [&]() -> const std::string& {
            if (++i == arguments.size())
                Refuse(argument + " wants a value: see \"vohost help\".");
            return arguments[i];
        };
        if (argument == "--input")
            options.input = value();
        else if (argument == "--picture")
            options.picture = value();
        else if (argument == "--size")
            options.size = ParseSize(value());
        else if (argument == "--tree")
            options.printsTree = true;
        else if (argument == "--plain")
            options.isPlain = true;
        else if (argument.starts_with("--") || !options.file.empty())
            Refuse("\"vohost " + arguments[0] + "\" has no option " + argument + ".");
        else
            options.file = argument;
    }
    if (options.file.empty())
        Refuse("\"vohost " + arguments[0] + "\" wants a file: see \"vohost help\".");
    return options;
}

/// What is asked for at the end, while all windows are still open.
void Report(VoHostDesktop& desktop, const Options& options) {
    if (options.printsTree)
        std::cout << VoDescribeControls(desktop);
    if (options.picture)
        VoWritePicture(*options.picture, desktop.TakePicture(desktop.GetShownRect()));
}

void RunScript(VoHostDesktop& desktop, const Options& options) {
    std::ifstream file;
    const bool isFile = options.input && *options.input != "-";
    if (isFile)
        file.open(*options.input);
    if (isFile && !file)
        Refuse("The script \"" + *options.input + "\" can't be read.");
    // Without "--input", the script gets this empty stream and so finds no commands. Both streams
    // are declared before `script`, so they outlive it.
    std::istringstream nothing;
    VoHostScript script(desktop,
                        isFile          ? file
                        : options.input ? std::cin
                                        : static_cast<std::istream&>(nothing),
                        options.input.value_or(""));
    script.SetFinish([&] { Report(desktop, options); });
    desktop.SetInput(&script);
    desktop.Run();
    // The desktop must not keep the pointer to `script`, which is destroyed at the end of this
    // function. A failure of the script is thrown only after this.
    desktop.SetInput(nullptr);
    script.ThrowFailure();
}

} // namespace

void VoRunWindowCommand(const std::vector<std::string>& arguments) {
    const Options options = ParseOptions(arguments);
    // Declared before `window`, so it is destroyed after it.
    VoHostWindows windows;
    windows.SetDefaultStyle(options.isPlain ? std::unique_ptr<VoStyle>(std::make_unique<VoHostPlainStyle>())
                                            : std::make_unique<VoHostStyle>());
    VoXMLItem description;
    VoWindow window(nullptr);
    try {
        description.LoadFromFile(VoString::FromUTF8(options.file));
        window.LoadXmlAttributes(description);
    } catch (const VoException& failure) {
        Refuse(options.file + ": " + failure.GetMessage().ToUTF8());
    }
    // Comes after loading, so that "--size" wins over a size in the description.
    if (options.size)
        window.SetSize(*options.size);
    window.Show();
    RunScript(windows.GetDesktop(), options);
    window.Close();
}
