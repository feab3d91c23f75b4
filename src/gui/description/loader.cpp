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
#include "gui/description/members.h"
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

using Create = void (*)(VoControl& parent, const VoXMLItem& element, bool isPlaced);

template <class Control>
void MakeControl(VoControl& parent, const VoXMLItem& element, bool isPlaced) {
    Control& control = parent.Add<Control>();
    control.LoadXmlAttributes(element);
    if (!isPlaced || parent.GetClientControl() == &control)
        return;
    VoLayout& layout = *parent.GetLayouts().back();
    layout.Place(control);
    layout.LoadControlXmlAttributes(control, element);
}

/// What an element of a layout holds belongs to the parent, too, and lies in the layout that is its last one
/// by then.
template <class Layout, auto... kArguments>
void MakeLayout(VoControl& parent, const VoXMLItem& element, bool) {
    parent.AddLayout<Layout>(kArguments...).LoadXmlAttributes(element);
    VoCreateChildren(parent, element, true);
}

struct Element {
    const char* name;
    Create create;
};

constexpr Element kLayouts[] = {
    {"grid", MakeLayout<VoLayoutGrid>},
    {"top", MakeLayout<VoLayoutSide, VoSide::kTop>},
    {"left", MakeLayout<VoLayoutSide, VoSide::kLeft>},
    {"right", MakeLayout<VoLayoutSide, VoSide::kRight>},
    {"bottom", MakeLayout<VoLayoutSide, VoSide::kBottom>},
    {"corner", MakeLayout<VoLayoutCorner>},
    {"vertical", MakeLayout<VoLayoutClient, VoAxis::kVertical>},
    {"horizontal", MakeLayout<VoLayoutClient, VoAxis::kHorizontal>},
    {"overlay", MakeLayout<VoLayoutOverlay>},
    {"occupyborder", MakeLayout<VoLayoutOccupyBorder>},
};

constexpr Element kControls[] = {
    {"control", MakeControl<VoControl>},
    {"panel", MakeControl<VoPanel>},
    {"container", MakeControl<VoContainer>},
    {"static", MakeControl<VoStatic>},
    {"multilinestatic", MakeControl<VoStaticMultiLine>},
    {"button", MakeControl<VoButton>},
    {"repeaterbutton", MakeControl<VoRepeaterButton>},
    {"checkbox", MakeControl<VoCheckBox>},
    {"comboedit", MakeControl<VoComboEdit>},
    {"edit", MakeControl<VoEdit>},
    {"multilineedit", MakeControl<VoMultiLineEdit>},
    {"tabset", MakeControl<VoTabSet>},
    {"listbox", MakeControl<VoListBox>},
    {"treecontrol", MakeControl<VoTreeControl>},
    {"menubar", MakeControl<VoMenuBar>},
    {"progressbar", MakeControl<VoProgressBar>},
    {"scrollbar", MakeControl<VoScrollBar>},
    {"tracker", MakeControl<VoTracker>},
    {"zoomer", MakeControl<VoZoomer>},
    {"splitter", MakeControl<VoSplitter>},
    {"switcher", MakeControl<VoSwitcher>},
    {"directorytree", MakeControl<VoDirectoryTreeControl>},
    {"coloreditor", MakeControl<VoColorEditor>},
    {"colorselectbutton", MakeControl<VoColorSelectButton>},
    {"filelistbox", MakeControl<VoFileListBox>},
    {"fileselector", MakeControl<VoFileSelector>},
    {"grapheditor", MakeControl<VoGraphEditor>},
    {"signalgeneratoreditor", MakeControl<VoSignalGeneratorEditor>},
    {"vector2deditor", MakeControl<VoVector2DEditor>},
};

Create Find(const VoString& name) {
    for (const auto elements : std::initializer_list<std::span<const Element>>{kLayouts, kControls})
        for (const Element& element : elements)
            if (VoSameName(VoString::FromLiteral(element.name), name))
                return element.create;
    return nullptr;
}

} // namespace

std::vector<std::string> VoGetControlElements() {
    std::vector<std::string> names;
    for (const Element& element : kControls)
        names.emplace_back(element.name);
    return names;
}

void VoCreateChildren(VoControl& parent, const VoXMLItem& element, bool isPlaced) {
    for (const VoXMLItem* child : element.GetSubItems()) {
        const Create create = Find(child->GetName());
        if (!create)
            continue;
        try {
            create(parent, *child, isPlaced);
        } catch (const VoDescriptionException&) {
            throw; // from an element inside
        } catch (const VoException& failure) {
            throw VoDescriptionException(failure, *child);
        }
    }
}

void VoAddHints(VoXMLItem& hint, std::initializer_list<const char*> items) {
    for (const char* item : items)
        hint.AppendSubItem("controlitem").SetText(VoTranslate(VoString::FromLiteral(item)));
}

void VoFillHint(VoXMLItem& hint, const char* control, std::initializer_list<const char*> items) {
    hint.SetAttribute("control", VoTranslate(VoString::FromLiteral(control)));
    VoAddHints(hint, items);
}
