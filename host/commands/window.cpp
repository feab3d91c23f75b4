#include "core/files/path.h"
#include "core/text/formatter.h"
#include "gui/control/panel.h"
#include "gui/description/loader.h"
#include "host/commands/commands.h"
#include "host/commands/window_runner.h"
#include "host/settings_file.h"

namespace {

/// Searches `root` and all elements below it for `element`, in the order of the document. Adds the number of
/// elements before `element` to `index`. Returns whether `element` was found.
bool FindElementIndex(const VoXMLItem& root, const VoXMLItem& element, std::size_t& index) {
    if (&root == &element)
        return true;
    for (const VoXMLItem* child : root.GetSubItems())
        if (FindElementIndex(*child, element, ++index))
            return true;
    return false;
}

/// Loads the window that an XML file describes. If the file has an error, throws an exception with its line,
/// such as "window.xml:12: …".
void LoadWindow(VoControl& window, const VoString& path) {
    VoXMLLineNumbers lineNumbers;
    const VoXMLItem description = VoLoadXMLDocument(path, lineNumbers);
    const auto throwWithLine = [&](int line, const VoException& failure) {
        VoThrow(VoFormat("{0}:{1}: {2}", path, line, failure.GetMessage()));
    };
    try {
        window.LoadXmlAttributes(description);
        // Windows without a name don't save their state, because all of them would share one saved state.
        if (description.GetAttribute("id").IsEmpty())
            window.GetOptions().autoSaveState = false;
    } catch (const VoDescriptionException& failure) {
        std::size_t index = 0;
        FindElementIndex(description, failure.GetElement(), index);
        throwWithLine(lineNumbers.elements[index], failure);
    } catch (const VoException& failure) {
        throwWithLine(lineNumbers.elements.front(), failure);
    }
}

void ShowWindow(const VoCommandLine& commandLine) {
    VoHostWindowSystem windowSystem;
    VoHostWindowRunner runner(windowSystem, commandLine);
    VoWindow window(nullptr);
    LoadWindow(window, VoDecodePath(commandLine.GetArguments()[0]));
    runner.Run(window);
}

} // namespace

const VoCommand kVoWindowCommand = {
    .name = "window",
    .argumentNames = "FILE.xml",
    .summary = "opens a window that is described in XML",
    .description =
        "Opens a window that is described in an XML file, such as <window caption=\"Hello\"><button "
        "text=\"OK\"/></window>. With --input, --picture or --tree, the window stays invisible and no "
        "screen is needed.",
    .options = kVoWindowOptions,
    .scriptCommands = kVoScriptCommands,
    .run = ShowWindow,
};
