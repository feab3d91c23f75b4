/*
 * Feeds the window classes with random input from libFuzzer. The input bytes become a stream of
 * choices, which first produce a nested window description in XML. The window is loaded from it
 * and shown, and its state is saved. The bytes that are left then alter that saved state before it
 * is loaded again. Errors that the code reports as VoException count as a normal outcome.
 */
#include "host/look/plain_style.h"
#include "support/random_document.h"

namespace {

/// Elements that don't create controls.
constexpr const char* kElements[] = {
    "grid",    "top",        "left",         "right", "bottom", "corner", "vertical",
    "overlay", "horizontal", "occupyborder", "item",  "items",  "value",  "maxvalue",
};
// Names are drawn independently of the element and of each other, so an attribute can land on a
// control that doesn't know it, or occur twice in one tag.
constexpr const char* kAttributes[] = {
    "id",
    "visible",
    "enabled",
    "collapsed",
    "collapsable",
    "posx",
    "posy",
    "sizex",
    "sizey",
    "plastic",
    "minclientsizex",
    "minclientsizey",
    "autodetectminimalsize",
    "adaptsize",
    "plasticadaptsize",
    "overlaycontrol",
    "layoutratiox",
    "layoutratioy",
    "layoutborderx",
    "layoutbordery",
    "clientlayout",
    "layoutplacement",
    "caption",
    "captiontype",
    "controltype",
    "font",
    "columns",
    "rows",
    "hspan",
    "vspan",
    "verticalfill",
    "space",
    "layoutspace",
    "corner0",
    "corner",
    "left",
    "x1",
    "y1",
    "text",
    "stml",
    "icon",
    "alignment",
    "borderx",
    "check",
    "threestate",
    "switchable",
    "switched",
    "selected",
    "columncount",
    "columnwidth",
    "itemheight",
    "computecolumncount",
    "minvisiblerows",
    "itemchecks",
    "multiselect",
    "open",
    "showroot",
    "hascheckbox",
    "vomin",
    "vomax",
    "position",
    "pagesize",
    "minpagesize",
    "minx",
    "maxx",
    "miny",
    "maxy",
    "left",
    "right",
    "zoom",
    "value",
    "type",
    "fitallbuttons",
    "maxlength",
    "selectionstart",
    "selectionend",
    "wraplines",
    "cursorpos",
};
// These go into the document without further escaping, so markup has to be written as entities
// here. Numbers include both limits of a 32-bit integer and values beyond them.
constexpr const char* kValues[] = {
    "0",           "1",
    "2",           "-1",
    "3",           "40",
    "100",         "2147483647",
    "-2147483648", "99999999999",
    "0.5",         "1e30",
    "-0.25",       "",
    "text",        "a b",
    "LeftTop",     "double",
    "int",         "stdfont",
    "&lt;li&gt;a", "&lt;tr&gt;&lt;td width=0%&gt;a",
    "panorama",    "frequency",
};

// Appends one element with up to four attributes and calls itself for up to four children. Depth 0
// is the window, and elements at depth 6 get no children, so the recursion ends after seven
// levels.
void WriteRandomElement(RandomChoices& choices, std::string& document, int depth) {
    // Queried once, because the fuzzer calls this code again and again in one process.
    static const std::vector<std::string> controls = VoGetControlElementNames();
    // Below the window, one in three elements comes from kElements and the others are controls.
    const std::string name = depth == 0 ? "window"
                             : choices.PickBelow(3) == 0
                                 ? choices.PickFrom(kElements)
                                 : controls[choices.PickBelow(static_cast<int>(controls.size()))];
    document += "<" + name;
    for (int count = choices.PickBelow(5); count > 0; --count)
        document +=
            std::string(" ") + choices.PickFrom(kAttributes) + "=\"" + choices.PickFrom(kValues) + "\"";
    document += ">";
    for (int count = depth < 6 ? choices.PickBelow(5) : 0; count > 0; --count)
        WriteRandomElement(choices, document, depth + 1);
    document += "</" + name + ">";
}

} // namespace

/// Creates a window from a random description, shows it, and loads its state with random changes.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Declared before the window, so it is destroyed after it.
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
    RandomChoices choices({data, size});
    std::string description;
    WriteRandomElement(choices, description, 0);
    VoWindow window(nullptr, "window");
    try {
        window.LoadXmlAttributes(ParseXML(description));
        window.GetOptions().autoSaveState = false;
        window.Show();
        windows.GetDesktop().ProcessEvents();
        VoXMLItem state;
        window.SaveState(state);
        state.SetInteger("maximized", choices.PickBelow(2));
        // Uses up the remaining bytes, so longer inputs change the state more often.
        while (!choices.IsExhausted())
            MutateDocument(state, kValues, choices);
        window.LoadState(state);
        windows.GetDesktop().ProcessEvents();
    } catch (const VoException&) {
    }
    return 0;
}
