#include "core/error/exception.h"
#include "data/xml/item.h"
#include "gui/control/panel.h"
#include "host/commands/commands.h"
#include "host/window/stage.h"

namespace {

void ShowWindow(const VoCommandLine& line) {
    const VoString file = VoString::FromUTF8(line.GetArguments()[0]);
    VoHostWindows windows;
    VoHostStage stage(windows, line);
    VoWindow window(nullptr);
    try {
        VoXMLItem description;
        description.LoadFromFile(file);
        window.LoadXmlAttributes(description);
    } catch (const VoException& failure) {
        VoThrow(file + ": " + failure.GetMessage());
    }
    if (stage.GetSize())
        window.SetSize(*stage.GetSize());
    stage.Run(window);
}

constexpr auto kOptions = VoWithStageOptions(std::array<VoOption, 0>());

} // namespace

const VoCommand kVoWindowCommand = {"window", "FILE.xml", "opens a window from its description", kOptions,
                                    ShowWindow};
