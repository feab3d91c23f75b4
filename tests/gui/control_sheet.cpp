// Draws what the host's look makes of every kind of control in every state, for people to look at:
//   control_sheet SHEET.png [SCALE]
#include "gui/content/content_layout.h"
#include "gui/control/content_control.h"
#include "gui/control/panel.h"
#include "host/look/host_style.h"
#include "host/windows.h"
#include "support/png_file.h"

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
class Posed : public VoControlContent {
public:
    Posed(VoControl* parent, VoControlType type, const VoContentDataRef& content, VoControlFace face,
          std::uint8_t state)
        : VoControlContent(parent, "", content), face_(face), state_(state) {
        SetControlType(type);
        face_.isHeld = (state & kVoStatePressed) != 0;
        Options().autoDetectMinimalSize = Options().isAutoSized = Options().adaptSize = false;
    }
    std::uint8_t GetVisualState() const override { return state_; }
    VoControlFace GetFace() const override { return face_; }

private:
    VoControlFace face_;
    std::uint8_t state_;
};

/// Draws rows, tabs and bars as lists, trees and others do.
class Drawn : public Posed {
public:
    using Draw = std::function<void(const VoControl&, VoStyle&, VoDrawer&, const VoRect&)>;
    Drawn(VoControl* parent, VoControlType type, Draw draw)
        : Posed(parent, type, VoContentDataRef(), {}, kRest), draw_(std::move(draw)) {}
    void PaintContent(VoDrawer& drawer) const override { draw_(*this, GetStyle(), drawer, GetClientRect()); }

private:
    Draw draw_;
};

void Place(VoControl& control, const VoRect& area) {
    const auto toPixels = [](int length) { return static_cast<int>(std::lround(length * scale)); };
    control.SetFreePosition({toPixels(area.left), toPixels(area.top)});
    control.SetSize(
        {toPixels(area.right + 1) - toPixels(area.left), toPixels(area.bottom + 1) - toPixels(area.top)});
}

VoContentDataRef Text(const char* text, VoAlignment alignment = VoAlignment::kLeftTop) {
    return VoContentDataRef({.text = VoString::FromUTF8(text), .alignment = alignment});
}
VoContentDataRef Value(const char* text) {
    return VoContentDataRef(
        {.text = VoString::FromUTF8(text), .textFlags = kVoTextCentred | kVoTextMiddle | kVoTextSingleLine});
}

void AddText(VoControl& parent, VoPoint place, const char* text, VoStdFont font = VoStdFont::kNormal,
             int width = 110) {
    auto& label = parent.Add<Posed>(VoControlType::kStatic, Text(text), VoControlFace(), kRest);
    label.SetFont(font);
    Place(label, VoRectAt(place, {width, font == VoStdFont::kLarge3 ? 34 : 22}));
}

void AddStates(VoControl& sheet) {
    using Type = VoControlType;
    const auto centred = [](VoContentData data) {
        data.alignment = VoAlignment::kCenter;
        return VoContentDataRef(data);
    };
    const struct {
        const char* name;
        Type type;
        VoContentDataRef content;
        VoControlFace face = {};
        int width = 94;
        int x = 0;
    } rows[] = {
        {"Button", Type::kButton, centred({.text = VoString("Analyze")})},
        {"Switched on",
         Type::kButton,
         centred({.text = VoString("Sidechain")}),
         {.isSwitch = true, .isSwitched = true}},
        {"With icon", Type::kButton, centred({.text = VoString("Save"), .image = VoStdIcon::kSave})},
        {"Icon switch", Type::kButton, centred({.image = VoStdIcon::kEnable}), {.isSwitch = true}, 34},
        {nullptr,
         Type::kButton,
         centred({.image = VoStdIcon::kEnable}),
         {.isSwitch = true, .isSwitched = true},
         34,
         40},
        {"No background", Type::kNoBackground, centred({.image = VoStdIcon::kClipboardCopy}), {}, 24},
        {"Check box", Type::kCheckBox, Text("")},
        {nullptr, Type::kCheckBox, Text(""), {.check = VoCheckBoxState::kOn}, 20, 26},
        {nullptr, Type::kCheckBox, Text(""), {.check = VoCheckBoxState::kGrayed}, 20, 52},
        {"Tracker", Type::kTracker, Value("440 Hz"), {.last = 0.55}},
        {"Around zero", Type::kTracker, Value("-9.6dB"), {.last = 0.29, .zero = 0.5}},
        {"Range", Type::kTracker, Value("2 - 6 k"), {.first = 0.25, .last = 0.7}},
        {"Switcher", Type::kSwitcher, Value("Hann")},
        {"Edit", Type::kEdit, Text("Warm pad")},
        {"Progress", Type::kProgressBar, Value("47%"), {.last = 0.47}},
        {"Scroll bar", Type::kHorizontalScrollBar, VoContentDataRef(), {.first = 0.2, .last = 0.6}},
    };
    for (int column = 0; column < 5; ++column)
        AddText(sheet, {132 + 106 * column, 10}, kStates[column].name, VoStdFont::kSmall);
    int y = 6;
    for (const auto& row : rows) {
        if (row.name) {
            y += 28;
            AddText(sheet, {18, y}, row.name);
        }
        for (int column = 0; column < 5; ++column) {
            auto& control = sheet.Add<Posed>(row.type, row.content, row.face, kStates[column].state);
            const int height = row.type == Type::kHorizontalScrollBar ? 10 : 22;
            Place(control,
                  VoRectAt({132 + 106 * column + row.x, y + (22 - height) / 2}, {row.width, height}));
        }
    }
}

void DrawText(VoDrawer& drawer, const VoRect& area, const char* text, bool isEnabled = true) {
    const std::uint8_t state = drawer.GetVisualState();
    drawer.SetVisualState(isEnabled ? kRest : kDisabled);
    VoDrawContent(*Text(text), drawer, area);
    drawer.SetVisualState(state);
}

void AddLists(VoControl& sheet) {
    auto& bar = sheet.Add<Drawn>(VoControlType::kMenuBar, [](const VoControl& control, VoStyle& style,
                                                             VoDrawer& drawer, const VoRect& area) {
        int x = area.left + 2, index = 0;
        for (const char* name : {"Edit", "View", "Help"}) {
            const int width =
                control.GetFont().GetTextWidth(VoString::FromUTF8(name)) + 2 * style.ScaleWidth(10);
            const VoRect entry = {x, area.top, x + width - 1, area.bottom};
            style.DrawMenuBarItem(control, drawer, entry, index++ == 0, true);
            DrawText(drawer, VoInset(entry, style.ScaleWidth(8), 0, 0, 0), name);
            x += width;
        }
    });
    Place(bar, {668, 34, 831, 57});
    auto& menu = sheet.Add<Drawn>(VoControlType::kMenu, [](const VoControl& control, VoStyle& style,
                                                           VoDrawer& drawer, const VoRect& area) {
        const struct {
            VoStdIcon icon;
            const char* name;
        } items[] = {{VoStdIcon::kDuplicate, "Duplicate"},  {VoStdIcon::kClipboardCopy, "Copy"},
                     {VoStdIcon::kClipboardPaste, "Paste"}, {VoStdIcon::kDefault, "Default shape"},
                     {VoStdIcon::kList, "Presets"},         {VoStdIcon::kDelete, "Delete"}};
        const int height = style.GetMetric(VoStyleMetric::kListBoxItemHeight);
        for (int i = 0; i < 6; ++i) {
            const VoRect row = {area.left, area.top + i * height, area.right,
                                area.top + (i + 1) * height - 1};
            const VoRowState state = {.isEnabled = i != 2, .isSelected = i == 3};
            style.DrawListItemBackground(control, drawer, row, state);
            drawer.SetVisualState(state.isEnabled ? kRest : kDisabled);
            VoDrawContent({.text = VoString::FromUTF8(items[i].name), .image = items[i].icon}, drawer,
                          VoInset(row, style.ScaleWidth(8), 0, 0, 0));
            drawer.SetVisualState(kRest);
        }
    });
    Place(menu, {668, 58, 831, 197});
    auto& list = sheet.Add<Drawn>(VoControlType::kListBox, [](const VoControl& control, VoStyle& style,
                                                              VoDrawer& drawer, const VoRect& area) {
        const char* const names[] = {"Warm pad",    "Glass bell", "Slow strings", "Deep organ",
                                     "Night choir", "Old tape",   "Rain on tin"};
        const int height = style.GetMetric(VoStyleMetric::kListBoxItemHeight);
        for (int i = 0; i < 7; ++i) {
            const VoRect row = {area.left, area.top + i * height, area.right,
                                area.top + (i + 1) * height - 1};
            const VoRowState state = {i == 0 || i == 2 ? VoCheckBoxState::kOn : VoCheckBoxState::kOff, i != 5,
                                      i == 2, i == 3};
            style.DrawListItemBackground(control, drawer, row, state);
            const VoRect box = {row.left + style.ScaleWidth(6), row.top,
                                row.left + style.ScaleWidth(6) +
                                    style.GetMetric(VoStyleMetric::kListBoxItemCheckBoxSize) - 1,
                                row.bottom};
            style.DrawListItemCheckBox(control, drawer, box, state);
            DrawText(drawer, {box.right + style.ScaleWidth(5), row.top, row.right, row.bottom}, names[i],
                     state.isEnabled);
        }
    });
    Place(list, {848, 34, 1005, 197});
    auto& tree = sheet.Add<Drawn>(VoControlType::kTreeControl, [](const VoControl& control, VoStyle& style,
                                                                  VoDrawer& drawer, const VoRect& area) {
        const struct {
            int depth;
            const char* name;
            int expander; // 0 none, 1 closed, 2 open
        } rows[] = {{0, "Sounds", 2}, {1, "Drums", 1}, {1, "Voices", 2}, {2, "Choir", 0},
                    {2, "Solo", 0},   {1, "Tape", 0},  {0, "Presets", 1}};
        const int height = style.GetMetric(VoStyleMetric::kTreeItemHeight), step = style.ScaleWidth(14);
        for (int i = 0; i < 7; ++i) {
            const VoRect row = {area.left, area.top + i * height, area.right,
                                area.top + (i + 1) * height - 1};
            style.DrawListItemBackground(control, drawer, row, {.isSelected = i == 4});
            const int x = row.left + style.ScaleWidth(8) + rows[i].depth * step,
                      y = (row.top + row.bottom) / 2;
            if (rows[i].depth > 0) {
                style.DrawTreeLine(control, drawer, {x + step / 2, row.top}, {x + step / 2, y});
                style.DrawTreeLine(control, drawer, {x + step / 2, y}, {x + step, y});
            }
            if (rows[i].expander != 0)
                style.DrawTreeExpander(control, drawer, {x, row.top, x + step - 1, row.bottom},
                                       rows[i].expander == 2);
            DrawText(drawer, {x + step + 2, row.top, row.right, row.bottom}, rows[i].name);
        }
    });
    Place(tree, {1022, 34, 1179, 197});
}

void AddIcons(VoControl& sheet) {
    const VoNameTable names = VoNamesOf(VoStdIcon());
    for (int i = 0; i < static_cast<int>(names.size()); ++i) {
        const VoPoint place = {668 + i % 8 * 64, 216 + i / 8 * 40};
        auto& tile = sheet.Add<Posed>(
            VoControlType::kPanel,
            VoContentDataRef({.image = static_cast<VoStdIcon>(i), .alignment = VoAlignment::kCenterTop}),
            VoControlFace(), kRest);
        Place(tile, VoRectAt(place, {61, 37}));
        auto& name =
            sheet.Add<Posed>(VoControlType::kStatic,
                             VoContentDataRef({.text = VoString::FromUTF8(names[static_cast<std::size_t>(i)]),
                                               .borders = VoContentData::Borders{},
                                               .alignment = VoAlignment::kCenter}),
                             VoControlFace(), kRest);
        name.SetFont(VoStdFont::kSmall);
        Place(name, VoRectAt(place + VoPoint{-1, 20}, {63, 16}));
    }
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
    Place(sheet.Add<Posed>(VoControlType::kPanel, VoContentDataRef(), VoControlFace(), kRest),
          {20, 512, 639, 540});
    int x = 20;
    for (const VoCaptionType type : {VoCaptionType::kSmall, VoCaptionType::kNormal, VoCaptionType::kLarge}) {
        auto& panel = sheet.Add<Posed>(VoControlType::kPanel, VoContentDataRef(), VoControlFace(), kRest);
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
        Place(sheet.Add<Posed>(VoControlType::kEmpty,
                               VoContentDataRef({.image = static_cast<VoStdBitmap>(i)}), VoControlFace(),
                               kRest),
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
        auto& text = sheet.Add<Posed>(VoControlType::kEmpty, Text(font.text), VoControlFace(), kRest);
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
