// Draws what the host's look makes of every kind of control in every state, for people to look at:
//   control_sheet SHEET.png [SCALE]
#include "gui/content/content_layout.h"
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/static_text.h"
#include "gui/description/loader.h"
#include "host/look/host_style.h"
#include "host/windows.h"
#include "support/png_file.h"
#include "support/xml_text.h"

#include <cstdlib>
#include <fstream>

namespace {

constexpr std::uint8_t kRest = kVoStateEnabled, kHovered = kRest | kVoStateHovered,
                       kPressed = kHovered | kVoStatePressed, kFocused = kRest | kVoStateFocused,
                       kDisabled = 0;
constexpr struct {
    const char* name;
    std::uint8_t state;
} kStates[] = {{"at rest", kRest},
               {"hovered", kHovered},
               {"pressed", kPressed},
               {"focused", kFocused},
               {"disabled", kDisabled}};

double scale = 1;

/// A control that stays in one state.
template <class Control>
class Posed final : public Control {
public:
    template <class... Arguments>
    Posed(VoControl* parent, std::uint8_t state, Arguments&&... arguments)
        : Control(parent, VoString(), std::forward<Arguments>(arguments)...), state_(state) {}

    std::uint8_t GetVisualState() const override { return state_; }
    VoControlFace GetFace() const override {
        VoControlFace face = Control::GetFace();
        face.isHeld = (state_ & kVoStatePressed) != 0;
        return face;
    }

private:
    std::uint8_t state_;
};

/// Stands for a control that shows a value.
class Value : public VoControlContent {
public:
    Value(VoControl* parent, const VoString& name, VoControlType type, const char* text,
          const VoControlFace& face)
        : VoControlContent(
              parent, name,
              VoContentDataRef({.text = VoString::FromUTF8(text),
                                .textFlags = kVoTextCentred | kVoTextMiddle | kVoTextSingleLine})),
          face_(face) {
        SetControlType(type);
    }
    VoControlFace GetFace() const override { return face_; }

private:
    VoControlFace face_;
};

/// Draws what only controls draw that don't exist yet.
class Drawn final : public VoControl {
public:
    using Draw = std::function<void(const VoControl&, VoStyle&, VoDrawer&, const VoRect&)>;
    Drawn(VoControl* parent, VoControlType type, Draw draw) : VoControl(parent), draw_(std::move(draw)) {
        SetControlType(type);
    }
    void PaintContent(VoDrawer& drawer) const override { draw_(*this, GetStyle(), drawer, GetClientRect()); }

private:
    Draw draw_;
};

void Place(VoControl& control, const VoRect& area) {
    const auto toPixels = [](int length) { return static_cast<int>(std::lround(length * scale)); };
    control.Options().isAutoSized = control.Options().adaptSize = false;
    control.SetFreePosition({toPixels(area.left), toPixels(area.top)});
    control.SetSize(
        {toPixels(area.right + 1) - toPixels(area.left), toPixels(area.bottom + 1) - toPixels(area.top)});
}

VoContentDataRef Text(const char* text) {
    return VoContentDataRef({.text = VoString::FromUTF8(text)});
}

void AddText(VoControl& parent, const VoRect& area, const char* text, VoStdFont font = VoStdFont::kNormal) {
    auto& label = parent.Add<VoStatic>(VoString(), Text(text), true);
    label.SetFont(font);
    Place(label, area);
}

void AddStates(VoControl& sheet) {
    constexpr int kFirstColumn = 132, kColumn = 106, kRow = 28;
    int column = 0, y = 6;
    std::uint8_t state = 0;
    const auto place = [&](VoControl& control, int x = 0, int width = 94, int height = 22) {
        Place(control,
              VoRectAt({kFirstColumn + kColumn * column + x, y + (22 - height) / 2}, {width, height}));
    };
    const auto addButton = [&](const VoContentData& content, bool isSwitched, int x = 0,
                               int width = 94) -> auto& {
        auto& button = sheet.Add<Posed<VoButton>>(state, VoContentDataRef(content));
        button.SetSwitchable(isSwitched || x != 0 || width == 34);
        button.SetSwitched(isSwitched);
        place(button, x, width);
        return button;
    };
    const auto addValue = [&](VoControlType type, const char* text, const VoControlFace& face,
                              int height = 22) {
        place(sheet.Add<Posed<Value>>(state, type, text, face), 0, 94, height);
    };
    const struct {
        const char* name;
        std::function<void()> add;
    } rows[] = {
        {"Button", [&] { addButton({.text = VoString("Analyze")}, false); }},
        {"Switched on", [&] { addButton({.text = VoString("Sidechain")}, true); }},
        {"With icon", [&] { addButton({.text = VoString("Save"), .image = VoStdIcon::kSave}, false); }},
        {"Icon switch",
         [&] {
             addButton({.image = VoStdIcon::kEnable}, false, 0, 34);
             addButton({.image = VoStdIcon::kEnable}, true, 40, 34);
         }},
        {"No background",
         [&] {
             addButton({.image = VoStdIcon::kClipboardCopy}, false, 0, 24)
                 .SetControlType(VoControlType::kNoBackground);
         }},
        {"Check box",
         [&] {
             for (int check = 0; check < 3; ++check)
                 place(sheet.Add<Posed<VoCheckBox>>(state, VoContentDataRef(), check), 26 * check, 22);
         }},
        {"Tracker", [&] { addValue(VoControlType::kTracker, "440 Hz", {.last = 0.55}); }},
        {"Around zero", [&] { addValue(VoControlType::kTracker, "-9.6dB", {.last = 0.29, .zero = 0.5}); }},
        {"Range", [&] { addValue(VoControlType::kTracker, "2 - 6 k", {.first = 0.25, .last = 0.7}); }},
        {"Switcher", [&] { addValue(VoControlType::kSwitcher, "Hann", {}); }},
        {"Edit",
         [&] {
             auto& edit = sheet.Add<Posed<VoEdit>>(state, VoString("Warm pad"));
             if (state == kPressed)
                 edit.SetSelection(0, 4);
             place(edit);
         }},
        {"Progress", [&] { addValue(VoControlType::kProgressBar, "47%", {.last = 0.47}); }},
        {"Scroll bar",
         [&] { addValue(VoControlType::kHorizontalScrollBar, "", {.first = 0.2, .last = 0.6}, 10); }},
    };
    for (const auto& shown : kStates) {
        AddText(sheet, VoRectAt({kFirstColumn + kColumn * column, 10}, {94, 18}), shown.name,
                VoStdFont::kSmall);
        state = shown.state;
        y = 6;
        for (const auto& row : rows) {
            y += kRow;
            if (column == 0)
                AddText(sheet, VoRectAt({18, y}, {110, 22}), row.name);
            row.add();
        }
        ++column;
    }
}

/// What a description says, over part of the sheet.
void AddDescribed(VoControl& sheet, const VoRect& area, const char* description) {
    auto& panel = sheet.Add<VoContainer>();
    VoCreateChildren(panel, ItemOf(description), true);
    Place(panel, area);
}

void AddLists(VoControl& sheet) {
    AddDescribed(
        sheet, {668, 34, 831, 197},
        R"(<panel><vertical><multilineedit text="Slow strings in a large room. The text wraps at words, and what is longer is scrolled."/></vertical></panel>)");
    AddDescribed(sheet, {848, 34, 1005, 197}, R"(<panel><vertical><listbox itemchecks="1" selected="2">
        <item text="Warm pad" check="1"/><item text="Glass bell"/><item text="Slow strings" check="1"/><item text="Deep organ"/>
        <item text="Night choir"/><item text="Old tape" enabled="0"/><item text="Rain on tin"/><item text="More"/></listbox></vertical></panel>)");
    AddDescribed(sheet, {1022, 34, 1179, 197}, R"(<panel><vertical><treecontrol>
        <item text="Sounds"><item text="Drums" open="0"><item text="Kick"/></item><item text="Voices"><item text="Choir"/><item text="Solo" selected="1"/></item>
        <item text="Tape"/></item><item text="Presets" open="0"><item text="Bass"/></item></treecontrol></vertical></panel>)");
}

void AddIcons(VoControl& sheet) {
    const VoNameTable names = VoNamesOf(VoStdIcon());
    for (int i = 0; i < static_cast<int>(names.size()); ++i) {
        const VoPoint place = {668 + i % 8 * 64, 216 + i / 8 * 40};
        auto& name = sheet.Add<VoStatic>(
            VoString(), VoContentDataRef({.text = VoString::FromUTF8(names[static_cast<std::size_t>(i)]),
                                          .borders = VoContentData::Borders{},
                                          .alignment = VoAlignment::kCenter}));
        name.SetFont(VoStdFont::kSmall);
        Place(name, VoRectAt(place + VoPoint{-1, 20}, {63, 16}));
        auto& icon = sheet.Add<VoStatic>(
            VoString(),
            VoContentDataRef({.image = static_cast<VoStdIcon>(i), .alignment = VoAlignment::kCenterTop}));
        Place(icon, VoRectAt(place, {61, 22}));
        Place(sheet.Add<VoPanel>(), VoRectAt(place, {61, 37}));
    }
}

void DrawText(VoDrawer& drawer, const VoRect& area, const char* text, bool isEnabled = true) {
    const std::uint8_t state = drawer.GetVisualState();
    drawer.SetVisualState(isEnabled ? kRest : kDisabled);
    VoDrawContent(*Text(text), drawer, area);
    drawer.SetVisualState(state);
}

void AddRest(VoControl& sheet) {
    auto& tabs = sheet.Add<Drawn>(VoControlType::kTabSet, [](const VoControl& control, VoStyle& style,
                                                             VoDrawer& drawer, const VoRect& area) {
        int x = area.left, index = 0;
        for (const char* name : {"Shape", "Filter", "Envelope", "Output"}) {
            const int width =
                control.GetFont().GetTextWidth(VoString::FromUTF8(name)) + 2 * style.ScaleWidth(12);
            const VoRect tab = {x, area.top, x + width - 1, area.bottom};
            drawer.SetVisualState(index == 1 ? kHovered : kRest);
            style.DrawTab(control, drawer, tab, index == 0);
            DrawText(drawer, VoInset(tab, style.ScaleWidth(10), 0, 0, 0), name, index != 3);
            ++index;
            x += width;
        }
    });
    Place(tabs, {20, 488, 639, 511});
    Place(sheet.Add<VoPanel>(), {20, 512, 639, 540});
    int x = 20;
    for (const VoCaptionType type : {VoCaptionType::kSmall, VoCaptionType::kNormal, VoCaptionType::kLarge}) {
        auto& panel = sheet.Add<VoPanel>();
        panel.SetCaption(VoNameOf(type), type);
        panel.Options().isCollapsable = type == VoCaptionType::kLarge;
        panel.AddCaptionButton(std::make_unique<VoCaptionButton>(
            "copy", VoContentDataRef({.image = VoStdIcon::kClipboardCopy})));
        panel.AddCaptionButton(
            std::make_unique<VoCaptionButton>("Presets", VoContentDataRef({.text = VoString("Presets")})));
        Place(panel, VoRectAt({x, 550}, {200, 60}));
        x += 208;
    }
    const VoNameTable names = VoNamesOf(VoStdBitmap());
    for (int i = 0; i < static_cast<int>(names.size()); ++i)
        Place(sheet.Add<VoStatic>(VoString(), VoContentDataRef({.image = static_cast<VoStdBitmap>(i)})),
              VoRectAt({20 + 40 * i, 620}, {36, 36}));
    x = 240;
    const struct {
        VoStdFont font;
        const char* text;
        int width;
    } fonts[] = {{VoStdFont::kNormal, "Normal 13", 80}, {VoStdFont::kBold, "Bold 13", 64},
                 {VoStdFont::kItalic, "Italic 13", 64}, {VoStdFont::kSmall, "Small 11", 56},
                 {VoStdFont::kLarge1, "Large 15", 80},  {VoStdFont::kLarge2, "Large 18", 92},
                 {VoStdFont::kLarge3, "Large 24", 130}};
    for (const auto& font : fonts) {
        auto& text = sheet.Add<VoStatic>(VoString(), Text(font.text));
        text.SetFont(font.font);
        Place(text, VoRectAt({x, 620}, {font.width, 36}));
        x += font.width;
    }
    for (const bool isDragged : {false, true})
        Place(sheet.Add<Drawn>(VoControlType::kEmpty,
                               [isDragged](const VoControl& control, VoStyle& style, VoDrawer& drawer,
                                           const VoRect& area) {
                                   style.DrawSplitterBar(control, drawer, area, VoAxis::kHorizontal,
                                                         isDragged);
                               }),
              VoRectAt({860 + 110 * isDragged, 630}, {94, 6}));
}

bool Write(const VoBitmap& picture, const char* path) {
    PngParts parts;
    parts.width = static_cast<std::uint32_t>(picture.GetWidth());
    parts.height = static_cast<std::uint32_t>(picture.GetHeight());
    for (int y = 0; y < picture.GetHeight(); ++y) {
        parts.rows += '\0';
        for (const VoColor pixel : picture.GetRow(y))
            for (const std::uint8_t byte : {pixel.red, pixel.green, pixel.blue, pixel.alpha})
                parts.rows += static_cast<char>(byte);
    }
    return !(std::ofstream(path, std::ios::binary) << MakePng(parts) << std::flush).fail();
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 2)
        return 1;
    scale = argc > 2 ? std::atof(argv[2]) : 1;
    VoHostWindows windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>(scale));
    VoHostDesktop& desktop = windows.GetDesktop();
    desktop.SetWorkArea({0, 0, 4000, 3000});
    VoWindow sheet(nullptr, "Controls", "Controls", {1210, 710});
    sheet.Options().autoSaveState = false;
    AddStates(sheet);
    AddLists(sheet);
    AddIcons(sheet);
    AddRest(sheet);
    sheet.Show();
    desktop.Settle();
    return Write(desktop.TakePicture(desktop.GetShownRect()), argv[1]) ? 0 : 1;
}
