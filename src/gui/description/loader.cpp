/*
 * Builds controls and layouts from an XML description. `VoCreateChildren` looks up the name of
 * each child element in two tables and calls the creation function found there. The function for a
 * layout calls `VoCreateChildren` again for its own element, so layouts can be nested, while the
 * function for a control lets the control read its attributes. Errors travel up through this
 * recursion with the innermost failing element attached. The functions at the end fill the help of
 * controls with translated text.
 */
#include "gui/description/loader.h"

#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/combo_edit.h"
#include "gui/controls/list_box.h"
#include "gui/controls/menu_bar.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/splitter.h"
#include "gui/controls/static_text.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/tracker.h"
#include "gui/controls/tree_control.h"
#include "gui/controls/zoomer.h"
#include "gui/description/attribute_bindings.h"
#include "gui/dialogs/file_selector.h"
#include "gui/editors/color_editor.h"
#include "gui/editors/color_select_button.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/signal_editor.h"
#include "gui/editors/vector_editor.h"
#include "gui/layout/corner.h"
#include "gui/layout/grid.h"
#include "gui/layout/simple.h"
#include "gui/layout/stack.h"

namespace {

using CreateFunction = void (*)(VoControl& parent, const VoXMLItem& element, bool addsToLayout);

// Creates a control as a child of `parent` and lets it read its attributes before it is placed. If
// reading throws, the control remains a child of `parent` but isn't in the layout.
template <class Control>
void CreateControl(VoControl& parent, const VoXMLItem& element, bool addsToLayout) {
    Control& control = parent.Add<Control>();
    control.LoadXmlAttributes(element);
    // The client control of the parent isn't placed in a layout as well.
    if (!addsToLayout || parent.GetClientControl() == &control)
        return;
    // Requires that `parent` has a layout. `CreateLayout` ensures this, because it adds one before
    // it creates the controls. Other callers that pass true for `addsToLayout` must have added one
    // themselves.
    VoLayout& layout = *parent.GetLayouts().back();
    layout.Place(control);
    // One element holds both the attributes of the control and those that the layout reads for it.
    layout.LoadControlXmlAttributes(control, element);
}

/// Creates a layout and the controls that its element contains. Each control becomes a child of `parent` and
/// is placed in the layout that was created last. So the controls after a nested layout are placed in the
/// nested layout.
template <class Layout, auto... kArguments>
void CreateLayout(VoControl& parent, const VoXMLItem& element, bool) {
    // The flag of the caller is ignored: the contents of a layout element are placed in a layout
    // even if the element itself was reached with `addsToLayout` false.
    parent.AddLayout<Layout>(kArguments...).LoadXmlAttributes(element);
    VoCreateChildren(parent, element, true);
}

// A row of the tables below. The functions are instances of the two templates above, so that the
// tables can be compile-time constants.
struct ElementType {
    const char* name;
    CreateFunction create;
};

// The constructor arguments of a layout are template arguments here. This lets "top", "left",
// "right" and "bottom" share `VoLayoutSide` and differ just in the side.
constexpr ElementType kLayouts[] = {
    {"grid", CreateLayout<VoLayoutGrid>},
    {"top", CreateLayout<VoLayoutSide, VoSide::kTop>},
    {"left", CreateLayout<VoLayoutSide, VoSide::kLeft>},
    {"right", CreateLayout<VoLayoutSide, VoSide::kRight>},
    {"bottom", CreateLayout<VoLayoutSide, VoSide::kBottom>},
    {"corner", CreateLayout<VoLayoutCorner>},
    {"vertical", CreateLayout<VoLayoutClient, VoAxis::kVertical>},
    {"horizontal", CreateLayout<VoLayoutClient, VoAxis::kHorizontal>},
    {"overlay", CreateLayout<VoLayoutOverlay>},
    {"occupyborder", CreateLayout<VoLayoutOccupyBorder>},
};

// A control type needs a row here to be usable in descriptions. It must be possible to create it
// without a name or other arguments, because `CreateControl` passes none.
// `VoGetControlElementNames` returns the names in the order of these rows.
constexpr ElementType kControls[] = {
    {"control", CreateControl<VoControl>},
    {"panel", CreateControl<VoPanel>},
    {"container", CreateControl<VoContainer>},
    {"static", CreateControl<VoStatic>},
    {"multilinestatic", CreateControl<VoStaticMultiLine>},
    {"button", CreateControl<VoButton>},
    {"repeaterbutton", CreateControl<VoRepeaterButton>},
    {"checkbox", CreateControl<VoCheckBox>},
    {"comboedit", CreateControl<VoComboEdit>},
    {"edit", CreateControl<VoEdit>},
    {"multilineedit", CreateControl<VoMultiLineEdit>},
    {"tabset", CreateControl<VoTabSet>},
    {"listbox", CreateControl<VoListBox>},
    {"treecontrol", CreateControl<VoTreeControl>},
    {"menubar", CreateControl<VoMenuBar>},
    {"progressbar", CreateControl<VoProgressBar>},
    {"scrollbar", CreateControl<VoScrollBar>},
    {"tracker", CreateControl<VoTracker>},
    {"zoomer", CreateControl<VoZoomer>},
    {"splitter", CreateControl<VoSplitter>},
    {"switcher", CreateControl<VoSwitcher>},
    {"directorytree", CreateControl<VoDirectoryTreeControl>},
    {"coloreditor", CreateControl<VoColorEditor>},
    {"colorselectbutton", CreateControl<VoColorSelectButton>},
    {"filelistbox", CreateControl<VoFileListBox>},
    {"fileselector", CreateControl<VoFileSelector>},
    {"grapheditor", CreateControl<VoGraphEditor>},
    {"signalgeneratoreditor", CreateControl<VoSignalGeneratorEditor>},
    {"vector2deditor", CreateControl<VoVector2DEditor>},
};

// Searches the layouts before the controls, so a layout would win if both tables had a matching
// name. Returns null for an unknown name, which `VoCreateChildren` skips.
CreateFunction FindCreateFunction(const VoString& name) {
    for (const auto elements : std::initializer_list<std::span<const ElementType>>{kLayouts, kControls})
        for (const ElementType& element : elements)
            if (VoNamesMatch(VoString::FromLiteral(element.name), name))
                return element.create;
    return nullptr;
}

} // namespace

std::vector<std::string> VoGetControlElementNames() {
    std::vector<std::string> names;
    for (const ElementType& element : kControls)
        names.emplace_back(element.name);
    return names;
}

// Works through the child elements in document order, which decides the layout that a control
// gets.
void VoCreateChildren(VoControl& parent, const VoXMLItem& element, bool addsToLayout) {
    for (const VoXMLItem* child : element.GetSubItems()) {
        const CreateFunction create = FindCreateFunction(child->GetName());
        if (!create)
            continue;
        // The order of the handlers matters. `VoDescriptionException` is itself a `VoException`,
        // so without the first handler each outer level would wrap it again and name its own
        // element. If a button inside "top" fails, the exception therefore names the button and
        // not "top". Exceptions of unrelated types pass through unchanged.
        try {
            create(parent, *child, addsToLayout);
        } catch (const VoDescriptionException&) {
            throw; // already names the inner element that has caused the error
        } catch (const VoException& failure) {
            throw VoDescriptionException(failure, *child);
        }
    }
}

// Appends one "controlitem" element per hint after those that exist, so several calls add up. The
// untranslated literals are translated at the time of the call.
void VoAddUsageHints(VoXMLItem& help, std::initializer_list<const char*> hints) {
    for (const char* text : hints)
        help.AppendSubItem("controlitem").SetText(VoTranslate(VoString::FromLiteral(text)));
}

// Stores the kind of control as an attribute and the hints as sub-items. The help of `VoZoomer`,
// for instance, gets three hints this way.
void VoFillHelpText(VoXMLItem& help, const char* controlKind, std::initializer_list<const char*> usageHints) {
    help.SetAttribute("control", VoTranslate(VoString::FromLiteral(controlKind)));
    VoAddUsageHints(help, usageHints);
}
