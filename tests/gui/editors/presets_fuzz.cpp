/*
 * Fuzzes the preset lists of the color editor and the envelope editor. Each input decides, through
 * RandomChoices, which editor is used, what its preset file contains and which mouse and key
 * actions follow. The file is written before the window is created, and then a script performs the
 * actions one by one. A run compares no results; it succeeds if nothing crashes or hangs.
 */
#include "gui/editors/color_editor.h"
#include "gui/editors/envelope_editor.h"
#include "host/look/plain_style.h"
#include "host/window/script.h"
#include "support/random_document.h"
#include "support/temporary_folder.h"

namespace {

// Besides plain numbers, these include the limits of a 32-bit integer, values beyond it and beyond
// a float, and words that aren't numbers.
constexpr const char* kValues[] = {
    "0",  "1",    "2",      "-1",     "3",          "0.5",         "-0.25",       "7",
    "20", "1e30", "1e300",  "-1e300", "2147483647", "-2147483648", "99999999999", "nan",
    "",   "text", "Free 1", "Mode 2", "Smooth 1",   "FF000080",    "0000803F",
};
/// Returns two valid presets, like those that the editors save.
VoXMLItem CreatePresets(bool areColors) {
    VoXMLItem presets("presets");
    for (const char* const color : {"FF000080", "0A141E28"})
        if (areColors)
            presets.AppendSubItem("preset").SetAttribute("value", VoString::FromLiteral(color));
        else
            VoEnvelopeData().Save(presets.AppendSubItem("preset"));
    return presets;
}

} // namespace

/// Opens the preset window with a random preset file, and applies, adds and deletes presets at random.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Static, so that all inputs in the process share one folder, in which the preset file is
    // overwritten each time.
    static const VoTemporaryFolder folder;
    ::setenv("XDG_CONFIG_HOME", folder.GetPath().c_str(), 1);
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    VoHostDesktop& desktop = windows.GetDesktop();
    RandomChoices choices({data, size});

    const bool areColors = choices.PickBelow(2) > 0;
    const std::string path = folder / (areColors ? "vocolorpresets.xml" : "voenvelopepresets.xml");
    // One choice in eight writes the input as it is, so the file needn't be XML at all.
    if (choices.PickBelow(8) == 0) {
        WriteWholeFile(path, {reinterpret_cast<const char*>(data), size});
    } else {
        VoXMLItem document = CreatePresets(areColors);
        for (int i = choices.PickBelow(20); i > 0; --i)
            MutateDocument(document, kValues, choices);
        document.SaveToFile(VoString::FromUTF8(path));
    }

    std::unique_ptr<VoWindow> window;
    if (areColors) {
        window = std::make_unique<VoWindow>(nullptr, "window", "window", VoPoint{500, 400});
        window->SetClientControl(&window->Add<VoColorEditor>("editor"));
    } else {
        window = std::make_unique<VoEnvelopeEditor>("window", "window", VoEnvelopeData());
    }
    window->GetOptions().autoSaveState = false;
    window->Show();
    desktop.ProcessEvents();
    // Opens the list and moves the mouse into it, where the random actions start.
    std::string lines = "move presetbutton\nclick\nmove listbox 10 10\n";
    constexpr const char* kActions[] = {"click",
                                        "key Down",
                                        "doubleclick",
                                        "key End",
                                        "key PageUp",
                                        "wheel -120",
                                        "move add\nclick\nmove presetbutton\nclick",
                                        "move delete\nclick\nkey Enter"};
    for (int i = choices.PickBelow(30); i > 0; --i)
        lines += std::string(choices.PickFrom(kActions)) + "\n";
    std::istringstream stream(lines);
    VoHostScript script(desktop, stream, "script");
    desktop.SetInputSource(&script);
    while (script.HandleNextInput())
        desktop.ProcessEvents();
    // The script is destroyed before the desktop, which must not keep a pointer to it.
    desktop.SetInputSource(nullptr);
    return 0;
}
