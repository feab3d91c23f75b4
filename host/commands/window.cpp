#include "core/files/path.h"
#include "core/text/formatter.h"
#include "gui/control/panel.h"
#include "gui/description/loader.h"
#include "host/commands/commands.h"
#include "host/commands/stage.h"
#include "host/settings_file.h"

namespace {

/// The element's place in the order of the document; `index` is that of `root`.
bool FindPlace(const VoXMLItem& root, const VoXMLItem& element, std::size_t& index) {
    if (&root == &element)
        return true;
    for (const VoXMLItem* child : root.GetSubItems())
        if (FindPlace(*child, element, ++index))
            return true;
    return false;
}

/// What is wrong in the description is raised with its place there: "window.xml:12: …".
void LoadWindow(VoControl& window, const VoString& path) {
    VoXMLLines lines;
    const VoXMLItem description = VoLoadDocument(path, lines);
    const auto fail = [&](int line, const VoException& failure) {
        VoThrow(VoFormat("{0}:{1}: {2}", path, line, failure.GetMessage()));
    };
    try {
        window.LoadXmlAttributes(description);
        // Without a name it would take the state of any other such window.
        if (description.GetAttribute("id").IsEmpty())
            window.Options().autoSaveState = false;
    } catch (const VoDescriptionException& failure) {
        std::size_t index = 0;
        FindPlace(description, failure.GetElement(), index);
        fail(lines.elements[index], failure);
    } catch (const VoException& failure) {
        fail(lines.elements.front(), failure);
    }
}

void ShowWindow(const VoCommandLine& line) {
    VoHostWindows windows;
    VoHostStage stage(windows, line);
    VoWindow window(nullptr);
    LoadWindow(window, VoGetPathText(line.GetArguments()[0]));
    if (stage.GetSize())
        window.SetSize(*stage.GetSize());
    stage.Run(window);
}

} // namespace

const VoCommand kVoWindowCommand = {"window", "FILE.xml", "opens a window from its description",
                                    kVoStageOptions, ShowWindow};
