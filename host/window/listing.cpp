/*
 * Turns the shown windows into a flat list of entries, prints it as text, and finds one entry by
 * the name that a script gives. ListControl goes from parent to child and appends each control
 * with its caption buttons and rows, so the entries of one window lie next to each other.
 * VoFindListed relies on this, and on "hidden" standing first in the states.
 */
#include "host/window/listing.h"

#include "host/look/style_base.h"

#include <ranges>

namespace {

// Tabs and line breaks separate the printed fields and entries. Going byte by byte is enough,
// because UTF-8 doesn't use these two bytes within a longer character.
std::string ToOneLine(const VoString& text) {
    std::string line;
    for (const char unit : text.ToUTF8())
        line += unit == '\n' ? "\\n" : unit == '\t' ? "\\t" : std::string(1, unit);
    return line;
}

// Joins the words that apply in the order of the calls. If none applies, Get returns "-", so the
// field isn't empty.
class StateWords {
public:
    StateWords& Add(bool applies, const char* word) {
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

void ListControl(VoControl& control, const std::string& parentPath, VoPoint origin,
                 std::vector<VoHostListed>& listed) {
    const std::string path = parentPath + control.GetName().ToUTF8();
    const VoPoint place = origin + control.GetPositionInWindow();
    const VoControlFace face = control.GetFace();
    const bool isHidden = !IsVisibleInTree(control), isDisabled = !control.IsEnabledInTree();
    // "hidden" has to be added first, because VoFindListed tests only the start of the states.
    const auto begin = [&] { return StateWords().Add(isHidden, "hidden").Add(isDisabled, "disabled"); };
    listed.push_back({&control.GetWindow(), &control, path, control.GetOwnRect() + place,
                      begin()
                          .Add(control.HasFocus(), "focused")
                          .Add(face.check == VoCheckBoxState::kOn, "checked")
                          .Add(face.check == VoCheckBoxState::kGrayed, "grayed")
                          .Add(face.isSwitched, "switched")
                          .Get(),
                      ToOneLine(control.GetShownText()), control.GetMouseRect() + place});
    for (const auto& button : control.GetCaptionButtons()) {
        const VoRect rectangle = VoGetCaptionButtonRect(control, *button);
        listed.push_back({&control.GetWindow(), &control, path + "/" + button->GetName().ToUTF8(),
                          rectangle + place, begin().Add(button->IsSwitched(), "switched").Get(),
                          ToOneLine(button->GetContent().GetText())});
    }
    for (const VoControlRow& row : control.GetRows())
        listed.push_back({&control.GetWindow(), &control, path + "#" + std::to_string(row.index),
                          row.rectangle + place,
                          StateWords()
                              .Add(isHidden, "hidden")
                              .Add(isDisabled || !row.state.isEnabled, "disabled")
                              .Add(row.state.check == VoCheckBoxState::kOn, "checked")
                              .Add(row.state.check == VoCheckBoxState::kGrayed, "grayed")
                              .Add(row.state.isSelected, "selected")
                              .Add(row.isOpen, "open")
                              .Get(),
                          ToOneLine(row.text)});
    // `origin` stays the window's corner all the way down, because GetPositionInWindow already
    // counts from the window. Passing `place` would add the parents' offsets twice.
    for (const auto& child : control.GetChildren())
        ListControl(*child, path + "/", origin, listed);
}

} // namespace

std::vector<VoHostListed> VoListControls(VoHostDesktop& desktop) {
    desktop.Settle();
    std::vector<VoHostListed> listed;
    for (VoControl* window : desktop.GetShownWindows()) {
        const VoRect rectangle = desktop.GetWindowRect(*window);
        ListControl(*window, "", {rectangle.left, rectangle.top}, listed);
    }
    return listed;
}

std::string VoDescribeControls(VoHostDesktop& desktop) {
    std::string text;
    for (const VoHostListed& entry : VoListControls(desktop)) {
        VoRect r = entry.rectangle;
        // Caption buttons and rows of a window have the same control, but their path goes on after
        // its name. Only the window itself keeps its desktop rectangle. With a window at 100,50, a
        // button at 110,60 is printed as 10,10.
        const bool isWindow = entry.control->IsWindow() && entry.path == entry.control->GetName().ToUTF8();
        if (!isWindow) {
            const VoRect window = desktop.GetWindowRect(*entry.window);
            r = r - VoPoint{window.left, window.top};
        }
        text += entry.path + "\t" + std::to_string(r.left) + "," + std::to_string(r.top) + "," +
                std::to_string(r.right) + "," + std::to_string(r.bottom) + "\t" + entry.states + "\t" +
                entry.text + "\n";
    }
    return text;
}

// The result points into `listed`, so it is valid only as long as that vector is unchanged.
const VoHostListed* VoFindListed(const std::vector<VoHostListed>& listed, const std::string& name) {
    const bool isText = name.size() >= 2 && name.front() == '"' && name.back() == '"';
    const auto matches = [&](const VoHostListed& entry) {
        if (isText)
            return entry.text == name.substr(1, name.size() - 2);
        if (name.starts_with('#'))
            return entry.control->GetControlType() == VoControlType::kMenu && entry.path.ends_with(name);
        return entry.path == name || entry.path.ends_with("/" + name);
    };
    // Within a window the first that matches; what can be seen goes before what can't.
    for (const bool takesHidden : {false, true})
        for (auto window = listed.rbegin(); window != listed.rend();) {
            // `window` and `end` are reverse iterators around one window's entries. Their bases
            // give the same entries as a forward range, so parents are tested before their
            // children although the last window comes first.
            const auto end = std::find_if(window, listed.rend(), [&](const VoHostListed& entry) {
                return entry.window != window->window;
            });
            const auto found = std::find_if(end.base(), window.base(), [&](const VoHostListed& entry) {
                // The first pass skips hidden entries in all windows, so a visible match in a
                // lower window wins over a hidden one in the topmost.
                return matches(entry) && (takesHidden || !entry.states.starts_with("hidden"));
            });
            if (found != window.base())
                return &*found;
            window = end;
        }
    return nullptr;
}
