/*
 * Turns a finite sequence of bytes into user and host actions on a window full of controls, so
 * that the same bytes lead to the same choices. Each decision takes its bytes from one shared
 * `RandomChoices`, and the run ends once they are used up. `RandomUser` fills three panels from
 * the list of control descriptions, and its `Run` then alternates between one action and the
 * processing of the events that follow. Actions either reach the window through the desktop, as a
 * user's input, or change the window and its panels directly.
 */
#pragma once

#include "core/error/exception.h"
#include "gui/control/panel.h"
#include "gui/description/loader.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "host/window_system.h"
#include "support/xml_text.h"

#include <array>
#include <random>

/// Makes random decisions. They are determined by a sequence of bytes, which comes from a fuzzer or from a
/// random generator.
class RandomChoices {
public:
    // Copies the bytes, so the caller's buffer needn't outlive this object.
    explicit RandomChoices(std::span<const std::uint8_t> bytes) : bytes_(bytes.begin(), bytes.end()) {}
    // The generator gives the same numbers for a seed on every platform, so a run can be repeated
    // from its seed. `count` bounds the length of the run, as each user action takes at least one
    // byte.
    explicit RandomChoices(std::uint32_t seed, std::size_t count) : bytes_(count) {
        std::mt19937 random(seed);
        std::ranges::generate(bytes_, [&] { return static_cast<std::uint8_t>(random()); });
    }

    bool IsExhausted() const { return next_ >= bytes_.size(); }
    int PickBelow(int limit) {
        // A limit of 1 or less uses no byte. Once the bytes have run out the result is 0, so an
        // action that is already under way still completes, with the first choice everywhere.
        if (IsExhausted() || limit <= 1)
            return 0;
        const int first = bytes_[next_++];
        // One byte is enough for limits up to 256; above that a second one is added if any is
        // left. With a limit of 300, the bytes 1 and 54 make 310, which gives 10.
        return limit <= 256 || IsExhausted() ? first % limit : (first * 256 + bytes_[next_++]) % limit;
    }
    template <class T, std::size_t N>
    const T& PickFrom(const T (&values)[N]) {
        return values[PickBelow(static_cast<int>(N))];
    }

private:
    std::vector<std::uint8_t> bytes_;
    std::size_t next_ = 0;
};

/// XML descriptions of controls with some content.
inline constexpr const char* kControlDescriptions[] = {
    "<static text='Text'/>",
    "<multilinestatic text='A text that is longer and wraps'/>",
    "<button text='Button' switchable='1'/>",
    "<repeaterbutton icon='up'/>",
    "<checkbox text='Check' threestate='1'/>",
    "<comboedit text='one'><items><item text='one'/><item text='two'/></items></comboedit>",
    "<edit text='Edit this text'/>",
    "<multilineedit text='Edit this text, which has several lines' wraplines='0'/>",
    "<tabset><items><item text='a'/><item text='b'/><item text='c'/></items></tabset>",
    "<listbox itemchecks='1' multiselect='1' itemmovable='1'><item text='a'/><item text='b'/><item text='c'/>"
    "<item text='d'/><item text='e'/></listbox>",
    "<treecontrol><item text='r'><item text='a'><item text='b' hascheckbox='1'/></item><item "
    "text='c'/></item>"
    "</treecontrol>",
    "<menubar><item text='File'><item text='Open' id='1'/><item text='More'><item text='Less' id='2'/></item>"
    "</item><item text='Help' id='3'/></menubar>",
    "<progressbar vomax='100' value='50'/>",
    "<scrollbar vomax='50' pagesize='7'/>",
    "<tracker help='Help'><value type='frequency' value='440'/></tracker>",
    "<tracker><value type='int'/><maxvalue type='int'/></tracker>",
    "<zoomer/>",
    "<splitter columns='2' rows='2'><panel/><edit/><panel/><listbox/></splitter>",
    "<switcher><value type='stdfont'/></switcher>",
    "<grapheditor/>",
    "<signalgeneratoreditor/>",
    "<vector2deditor/>",
    "<coloreditor/>",
    "<colorselectbutton/>",
    "<panel caption='Panel' collapsable='1'><vertical><button text='In a "
    "panel'/><tracker/></vertical></panel>",
};

/// Returns `kControlDescriptions` and all other types of controls. File controls are left out, because random
/// input could delete files.
inline std::vector<std::string> GetControlDescriptions() {
    std::vector<std::string> controls(std::begin(kControlDescriptions), std::end(kControlDescriptions));
    for (const std::string& name : VoGetControlElementNames()) {
        // The opening bracket and the space or slash after the name keep `multilineedit` from
        // counting as `edit`. Nested elements count too, such as the `panel` in the splitter.
        const auto isListed = [&](const std::string& control) {
            return control.find("<" + name + " ") != std::string::npos ||
                   control.find("<" + name + "/") != std::string::npos;
        };
        if (std::ranges::none_of(controls, isListed) && !name.starts_with("file") && name != "directorytree")
            controls.push_back("<" + name + "/>");
    }
    return controls;
}

/// A window with every type of control, and a user who performs random actions in it and in its menus and
/// dialogs. Sometimes the host also changes the window: it adds, removes, hides or disables controls, or
/// loads a state.
class RandomUser final : public VoHostInputSource {
public:
    RandomUser(VoHostWindowSystem& windows, RandomChoices choices)
        : desktop_(windows.GetDesktop()), choices_(std::move(choices)) {
        window_.GetOptions().autoSaveState = false;
        VoLayout& row = window_.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
        for (int i = 0; i < 3; ++i) {
            auto& panel = window_.Add<VoPanel>();
            panel.AddLayout<VoLayoutGrid>(2);
            row.Place(panel);
            panels_.push_back(&panel);
        }
        // Deals the controls out in turn: numbers 0, 3 and 6 go to the first panel, 1, 4 and 7 to
        // the second. `controls_` is already filled here, because members are initialized before
        // this body runs.
        for (std::size_t i = 0; i < controls_.size(); ++i)
            AddControl(*panels_[i % panels_.size()], controls_[i]);
    }

    void Run() {
        // As the input source, this object can also be asked for actions by the desktop, which
        // then come from the same bytes.
        desktop_.SetInputSource(this);
        while (HandleNextInput())
            desktop_.ProcessEvents();
        // The desktop is only referenced and may outlive this object, so it must not keep the
        // pointer.
        desktop_.SetInputSource(nullptr);
    }

    bool HandleNextInput() override {
        if (choices_.IsExhausted())
            return false;
        // An earlier action may have hidden the window, and further input would then miss it.
        if (!window_.IsWindowVisible())
            window_.Show();
        PerformUserAction();
        return true;
    }

    VoWindow& GetWindow() { return window_; }

private:
    static void AddControl(VoControl& panel, std::string description) {
        // The descriptions use single quotes to stay readable in C++ strings. Only the copy is
        // changed, so the same entry can be added again later.
        std::ranges::replace(description, '\'', '"');
        VoCreateChildren(panel, ParseXML("<part>" + description + "</part>"), true);
    }

    void PerformUserAction() {
        constexpr std::uint32_t kKeys[] = {
            kVoKeyEnter, kVoKeySpace,     kVoKeyTab,  kVoKeyEscape, kVoKeyLeft,   kVoKeyRight,
            kVoKeyUp,    kVoKeyDown,      kVoKeyHome, kVoKeyEnd,    kVoKeyPageUp, kVoKeyPageDown,
            kVoKeyF1,    kVoKeyDelete,    'A',        'C',          'V',          'X',
            'Z',         kVoKeyBackspace, '1',
        };
        constexpr VoClick kButtons[] = {VoClick::kLeft, VoClick::kLeft, VoClick::kRight, VoClick::kMiddle};
        // Mouse moves have four of the sixteen shares, changes by the host one. Pressing and
        // releasing a button are separate actions, so moves between them become drags, and a
        // release can also come without a press.
        switch (choices_.PickBelow(16)) {
        case 0:
        case 1:
        case 2:
        case 3: {
            const VoRect visibleArea = desktop_.GetVisibleWindowBounds();
            desktop_.MoveMouse({visibleArea.left + choices_.PickBelow(std::max(visibleArea.GetWidth(), 1)),
                                visibleArea.top + choices_.PickBelow(std::max(visibleArea.GetHeight(), 1))});
            break;
        }
        case 4:
        case 5:
            desktop_.PressButton(choices_.PickFrom(kButtons));
            break;
        case 6:
        case 7:
            desktop_.ReleaseButton(choices_.PickFrom(kButtons));
            break;
        case 8:
            desktop_.PressButtonForDoubleClick(choices_.PickFrom(kButtons));
            break;
        case 9:
            desktop_.TurnWheel(choices_.PickBelow(2) == 0 ? 120 : -120);
            break;
        case 10:
        case 11: {
            const std::uint32_t key = choices_.PickFrom(kKeys);
            desktop_.PressKey(key);
            // Lets the window handle the key press while the key is still down.
            desktop_.ProcessEvents();
            desktop_.ReleaseKey(key);
            break;
        }
        case 12:
            // Covers the characters from 32, the space, to 331, which includes letters beyond
            // ASCII.
            desktop_.TypeCharacter(static_cast<char16_t>(32 + choices_.PickBelow(300)));
            break;
        case 13:
            // Sets any combination of the bits 4 to 6; a pick of 5 gives 0x50. It stays in force
            // for later actions until this case is chosen again.
            desktop_.SetModifierKeys(static_cast<std::uint8_t>(choices_.PickBelow(8) << 4));
            break;
        case 14:
            desktop_.AdvanceTime(choices_.PickBelow(500));
            break;
        default:
            PerformHostAction();
        }
    }

    void PerformHostAction() {
        VoControl& panel = *panels_[choices_.PickBelow(3)];
        const auto& children = panel.GetChildren();
        VoControl* const child = children.empty()
                                     ? nullptr
                                     : children[choices_.PickBelow(static_cast<int>(children.size()))].get();
        // An empty panel has no child to change, so it always gets a new control. Otherwise adding
        // and removing are equally likely, two shares of eight each, which keeps the number of
        // controls from drifting in one direction.
        switch (child ? choices_.PickBelow(8) : 0) {
        case 0:
        case 1:
            AddControl(panel, controls_[choices_.PickBelow(static_cast<int>(controls_.size()))]);
            window_.ResetStyleSizes();
            break;
        case 2:
        case 3:
            panel.Remove(*child);
            break;
        case 4:
            child->SetVisible(!child->IsVisible());
            break;
        case 5:
            child->SetEnabled(!child->IsEnabled());
            break;
        case 6: {
            VoXMLItem state;
            window_.SaveState(state);
            window_.LoadState(state);
            break;
        }
        default:
            // Widths range from 200 to 1199 and heights from 200 to 999. The bytes 3 and 132 make
            // 900, hence a width of 1100.
            window_.SetSize({200 + choices_.PickBelow(1000), 200 + choices_.PickBelow(800)});
        }
    }

    VoHostDesktop& desktop_;
    RandomChoices choices_;
    VoWindow window_{nullptr, "window", "Window"};
    // The panels made by the constructor. Host actions remove only their children, and
    // `PerformHostAction` relies on there being exactly three.
    std::vector<VoPanel*> panels_;
    const std::vector<std::string> controls_ = GetControlDescriptions();
};
