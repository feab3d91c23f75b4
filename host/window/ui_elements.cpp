/*
 * Flattens the open windows into a list of elements, which is then formatted as text or searched
 * by name. `ListElements` walks each window from a parent to its children, so the elements of one
 * window lie next to each other, and `VoFindUIElement` needs this order to search window by
 * window. The elements hold plain pointers to controls, so a list is usable only while these
 * controls exist.
 */
#include "host/window/ui_elements.h"

#include "host/look/style_base.h"

#include <ranges>

namespace {

// Works byte by byte, which suits UTF-8 because the bytes of longer characters never equal a line
// break or a tab. Unescaped, these would break the rows and columns of `VoFormatUIElements`. A
// quoted name in `VoFindUIElement` is compared with the escaped form.
std::string EscapeLineBreaks(const VoString& text) {
    std::string line;
    for (const char unit : text.ToUTF8())
        line += unit == '\n' ? "\\n" : unit == '\t' ? "\\t" : std::string(1, unit);
    return line;
}

class StateList {
public:
    // The words appear in the order of the calls. "hidden" must be added first, because
    // `VoFindUIElement` recognizes hidden elements by the start of the string.
    StateList& Add(bool applies, const char* word) {
        if (applies)
            words_ += (words_.empty() ? "" : " ") + std::string(word);
        return *this;
    }
    std::string Get() const { return words_.empty() ? "-" : words_; }

private:
    std::string words_;
};

bool IsVisibleInTree(const VoControl& control) {
    return control.IsVisible() && (!control.GetParent() || IsVisibleInTree(*control.GetParent()));
}

// `origin` is the window's corner on the desktop. It goes unchanged to the children, because
// positions are counted from the window, not from the parent. With a window at (100, 50) and a
// control at (10, 20) in it, `offset` is (110, 70).
void ListElements(VoControl& control, const std::string& parentPath, VoPoint origin,
                  std::vector<VoUIElement>& elements) {
    const std::string path = parentPath + control.GetName().ToUTF8();
    const VoPoint offset = origin + control.GetPositionInWindow();
    const VoControlDisplayState displayState = control.GetDisplayState();
    const bool isHidden = !IsVisibleInTree(control), isDisabled = !control.IsEnabledInTree();
    const auto createStateList = [&] {
        return StateList().Add(isHidden, "hidden").Add(isDisabled, "disabled");
    };
    elements.push_back({&control.GetWindow(), &control, path, control.GetOwnRect() + offset,
                        createStateList()
                            .Add(control.HasFocus(), "focused")
                            .Add(displayState.checkState == VoCheckBoxState::kOn, "checked")
                            .Add(displayState.checkState == VoCheckBoxState::kGrayed, "grayed")
                            .Add(displayState.isSwitched, "switched")
                            .Get(),
                        EscapeLineBreaks(control.GetDisplayText()), control.GetHitTestRect() + offset});
    for (const auto& button : control.GetCaptionButtons()) {
        const VoRect rectangle = VoGetCaptionButtonRect(control, *button);
        elements.push_back({&control.GetWindow(), &control, path + "/" + button->GetName().ToUTF8(),
                            rectangle + offset, createStateList().Add(button->IsSwitched(), "switched").Get(),
                            EscapeLineBreaks(button->GetContent().GetText())});
    }
    // A disabled control makes its rows disabled too, whatever their own state is.
    for (const VoControlRow& row : control.GetVisibleRows())
        elements.push_back({&control.GetWindow(), &control, path + "#" + std::to_string(row.index),
                            row.rectangle + offset,
                            StateList()
                                .Add(isHidden, "hidden")
                                .Add(isDisabled || !row.state.isEnabled, "disabled")
                                .Add(row.state.checkState == VoCheckBoxState::kOn, "checked")
                                .Add(row.state.checkState == VoCheckBoxState::kGrayed, "grayed")
                                .Add(row.state.isSelected, "selected")
                                .Add(row.isExpanded, "open")
                                .Get(),
                            EscapeLineBreaks(row.text)});
    for (const auto& child : control.GetChildren())
        ListElements(*child, path + "/", origin, elements);
}

} // namespace

std::vector<VoUIElement> VoListUIElements(VoHostDesktop& desktop) {
    desktop.ProcessEvents();
    std::vector<VoUIElement> elements;
    for (VoControl* window : desktop.GetVisibleWindows()) {
        const VoRect rectangle = desktop.GetWindowRect(*window);
        ListElements(*window, "", {rectangle.left, rectangle.top}, elements);
    }
    return elements;
}

std::string VoFormatUIElements(VoHostDesktop& desktop) {
    std::string text;
    for (const VoUIElement& element : VoListUIElements(desktop)) {
        VoRect rectangle = element.rectangle;
        // Rows and caption buttons of a window carry the same control pointer, so the path is
        // compared too: "dialog" is the window, "dialog#3" one of its rows.
        const bool isWindow =
            element.control->IsWindow() && element.path == element.control->GetName().ToUTF8();
        if (!isWindow) {
            const VoRect window = desktop.GetWindowRect(*element.window);
            rectangle = rectangle - VoPoint{window.left, window.top};
        }
        text += element.path + "\t" + std::to_string(rectangle.left) + "," + std::to_string(rectangle.top) +
                "," + std::to_string(rectangle.right) + "," + std::to_string(rectangle.bottom) + "\t" +
                element.states + "\t" + element.text + "\n";
    }
    return text;
}

const VoUIElement* VoFindUIElement(const std::vector<VoUIElement>& elements, const std::string& name) {
    const bool isText = name.size() >= 2 && name.front() == '"' && name.back() == '"';
    const auto matches = [&](const VoUIElement& element) {
        if (isText)
            return element.text == name.substr(1, name.size() - 2);
        // The "#" keeps row numbers whole: "#3" matches "menu#3" but not "menu#13".
        if (name.starts_with('#'))
            return element.control->GetControlType() == VoControlType::kMenu && element.path.ends_with(name);
        // The slash keeps names whole: "feedback" matches "delay/feedback" but not
        // "delay/nofeedback".
        return element.path == name || element.path.ends_with("/" + name);
    };
    // Returns the first match in the topmost window that has a match. Searches hidden elements only if no
    // visible element matches.
    for (const bool includesHidden : {false, true})
        for (auto window = elements.rbegin(); window != elements.rend();) {
            // The iterators run backwards, so `end` is the last element of the next lower window.
            const auto end = std::find_if(window, elements.rend(), [&](const VoUIElement& element) {
                return element.window != window->window;
            });
            // `base()` turns the reverse range into a forward one, so parents are tested before
            // their children. If four elements belong to the windows A, A, B, B, the first round
            // searches indexes 2 to 3 and the second 0 to 1.
            const auto found = std::find_if(end.base(), window.base(), [&](const VoUIElement& element) {
                return matches(element) && (includesHidden || !element.states.starts_with("hidden"));
            });
            if (found != window.base())
                return &*found;
            window = end;
        }
    return nullptr;
}
