#pragma once

#include "core/error/exception.h"
#include "gui/control/panel.h"
#include "gui/description/loader.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "host/windows.h"
#include "support/xml_text.h"

#include <array>
#include <random>

/// Decisions that bytes make: those of a fuzzer, or of a seed.
class Choices {
public:
    explicit Choices(std::span<const std::uint8_t> bytes) : bytes_(bytes.begin(), bytes.end()) {}
    explicit Choices(std::uint32_t seed, std::size_t count) : bytes_(count) {
        std::mt19937 random(seed);
        std::ranges::generate(bytes_, [&] { return static_cast<std::uint8_t>(random()); });
    }

    bool IsOver() const { return next_ >= bytes_.size(); }
    int Below(int limit) {
        if (IsOver() || limit <= 1)
            return 0;
        const int first = bytes_[next_++];
        return limit <= 256 || IsOver() ? first % limit : (first * 256 + bytes_[next_++]) % limit;
    }
    template <class T, std::size_t N>
    const T& Of(const T (&values)[N]) {
        return values[Below(static_cast<int>(N))];
    }

private:
    std::vector<std::uint8_t> bytes_;
    std::size_t next_ = 0;
};

/// Controls with something to use in them.
inline constexpr const char* kRandomControls[] = {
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

/// The above, and every other control of descriptions but those that open files: random keys might delete some.
inline std::vector<std::string> GetRandomControls() {
    std::vector<std::string> controls(std::begin(kRandomControls), std::end(kRandomControls));
    for (const std::string& name : VoGetControlElements()) {
        const auto isShown = [&](const std::string& control) {
            return control.find("<" + name + " ") != std::string::npos ||
                   control.find("<" + name + "/") != std::string::npos;
        };
        if (std::ranges::none_of(controls, isShown) && !name.starts_with("file") && name != "directorytree")
            controls.push_back("<" + name + "/>");
    }
    return controls;
}

/// A window with every control, and somebody who uses it as `choices` say, in menus and dialogs as well. Now and
/// then the host joins in: it removes, remakes, hides, disables and loads what it likes.
class RandomPerson final : public VoHostInput {
public:
    RandomPerson(VoHostWindows& windows, Choices choices)
        : desktop_(windows.GetDesktop()), choices_(std::move(choices)) {
        window_.Options().autoSaveState = false;
        VoLayout& row = window_.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
        for (int i = 0; i < 3; ++i) {
            auto& panel = window_.Add<VoPanel>();
            panel.AddLayout<VoLayoutGrid>(2);
            row.Place(panel);
            panels_.push_back(&panel);
        }
        for (std::size_t i = 0; i < controls_.size(); ++i)
            Make(*panels_[i % panels_.size()], controls_[i]);
    }

    void Run() {
        desktop_.SetInput(this);
        while (HandleNext())
            desktop_.Settle();
        desktop_.SetInput(nullptr);
    }

    bool HandleNext() override {
        if (choices_.IsOver())
            return false;
        if (!window_.IsWindowVisible())
            window_.Show();
        Act();
        return true;
    }

    VoWindow& GetWindow() { return window_; }

private:
    static void Make(VoControl& panel, std::string description) {
        std::ranges::replace(description, '\'', '"');
        VoCreateChildren(panel, ItemOf("<part>" + description + "</part>"), true);
    }

    void Act() {
        constexpr std::uint32_t kKeys[] = {
            kVoKeyEnter, kVoKeySpace,     kVoKeyTab,  kVoKeyEscape, kVoKeyLeft,   kVoKeyRight,
            kVoKeyUp,    kVoKeyDown,      kVoKeyHome, kVoKeyEnd,    kVoKeyPageUp, kVoKeyPageDown,
            kVoKeyF1,    kVoKeyDelete,    'A',        'C',          'V',          'X',
            'Z',         kVoKeyBackspace, '1',
        };
        constexpr VoClick kButtons[] = {VoClick::kLeft, VoClick::kLeft, VoClick::kRight, VoClick::kMiddle};
        switch (choices_.Below(16)) {
        case 0:
        case 1:
        case 2:
        case 3: {
            const VoRect shown = desktop_.GetShownRect();
            desktop_.MoveMouse({shown.left + choices_.Below(std::max(shown.GetWidth(), 1)),
                                shown.top + choices_.Below(std::max(shown.GetHeight(), 1))});
            break;
        }
        case 4:
        case 5:
            desktop_.PressButton(choices_.Of(kButtons));
            break;
        case 6:
        case 7:
            desktop_.ReleaseButton(choices_.Of(kButtons));
            break;
        case 8:
            desktop_.DoubleClickButton(choices_.Of(kButtons));
            break;
        case 9:
            desktop_.TurnWheel(choices_.Below(2) == 0 ? 120 : -120);
            break;
        case 10:
        case 11: {
            const std::uint32_t key = choices_.Of(kKeys);
            desktop_.PressKey(key);
            desktop_.Settle();
            desktop_.ReleaseKey(key);
            break;
        }
        case 12:
            desktop_.TypeCharacter(static_cast<char16_t>(32 + choices_.Below(300)));
            break;
        case 13:
            desktop_.HoldKeys(static_cast<std::uint8_t>(choices_.Below(8) << 4));
            break;
        case 14:
            desktop_.PassTime(choices_.Below(500));
            break;
        default:
            ActAsHost();
        }
    }

    void ActAsHost() {
        VoControl& panel = *panels_[choices_.Below(3)];
        const auto& children = panel.GetChildren();
        VoControl* const child =
            children.empty() ? nullptr : children[choices_.Below(static_cast<int>(children.size()))].get();
        switch (child ? choices_.Below(8) : 0) {
        case 0:
        case 1:
            Make(panel, controls_[choices_.Below(static_cast<int>(controls_.size()))]);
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
            window_.SetSize({200 + choices_.Below(1000), 200 + choices_.Below(800)});
        }
    }

    VoHostDesktop& desktop_;
    Choices choices_;
    VoWindow window_{nullptr, "window", "Window"};
    std::vector<VoPanel*> panels_;
    const std::vector<std::string> controls_ = GetRandomControls();
};
