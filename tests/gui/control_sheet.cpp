// Draws all kinds of controls in all states into one PNG file, together with icons, fonts, captions, lists
// and dialogs, so that a developer can look at them:
//   control_sheet SHEET.png [SCALE | plain]
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/icons.h"
#include "gui/content/stml.h"
#include "gui/control/panel.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/description/loader.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/waveform.h"
#include "host/look/host_style.h"
#include "host/look/plain_style.h"
#include "host/window_system.h"
#include "support/png_file.h"
#include "support/xml_text.h"

#include <cmath>
#include <cstdlib>
#include <fstream>

namespace {

/// The controls in the rows of the sheet. Each column shows them in a different state.
constexpr struct {
    const char* name;
    // Attributes are written with single quotes, which Parse turns into double ones. A description
    // may hold several controls, and Draw then captures each of them separately.
    const char* description;
} kRows[] = {
    {"Button", "<button text='Analyze'/>"},
    {"Switched on", "<button text='Sidechain' switchable='1' switched='1'/>"},
    {"With icon", "<button text='Save' icon='save'/>"},
    {"Icon switch",
     "<button icon='enable' switchable='1'/><button icon='enable' switchable='1' switched='1'/>"},
    {"No background", "<button icon='clipboardcopy' showbackground='0'/>"},
    {"Check box", "<checkbox/><checkbox check='1'/><checkbox threestate='1' check='2'/>"},
    {"Tracker", "<tracker><value type='frequency' value='440'/></tracker>"},
    {"Around zero", "<tracker><value type='panorama' value='-0.4'/></tracker>"},
    {"Range", "<tracker><value type='int' value='20'/><maxvalue type='int' value='60'/></tracker>"},
    {"Switcher", "<switcher><value type='stdfont' value='bold'/></switcher>"},
    {"Edit", "<edit text='Warm pad'/>"},
    {"Ready texts", "<comboedit text='Warm pad'/>"},
    {"Tabs", "<tabset fitallbuttons='1'><items><item text='A'/><item text='B'/></items></tabset>"},
    {"Progress", "<progressbar vomin='0' vomax='100' value='47'/>"},
    {"Scroll bar", "<scrollbar vertical='0' position='20' pagesize='40'/>"},
};
// Column captions, in the same order as State. The constructor uses the column number both as an
// index here and as a State, so the two lists have to change together.
constexpr const char* kStates[] = {"at rest", "hovered", "pressed", "focused", "disabled"};
enum State { kAtRest, kHovered, kPressed, kFocused, kDisabled };

constexpr struct {
    // Measured at scale 1, with the right and bottom edges included: 672 to 839 is 168 wide.
    // ToPixels applies the scale later.
    VoRect area;
    const char* description;
} kExamples[] = {
    {{672, 10, 839, 33},
     "<horizontal><menubar><item text='Edit'/><item text='View'/><item text='Help'/></menubar></horizontal>"},
    {{672, 38, 839, 197},
     "<vertical><multilineedit text='Slow strings in a large room. The text wraps at words, and what is "
     "longer is scrolled.'/></vertical>"},
    {{848, 10, 1009, 197},
     "<vertical><listbox itemchecks='1' selected='2'><item text='Warm pad' check='1'/><item text='Glass "
     "bell'/>"
     "<item text='Slow strings' check='1'/><item text='Deep organ'/><item text='Night choir'/>"
     "<item text='Old tape' enabled='0'/><item text='Rain on tin'/><item text='Wind'/><item text='Brass'/>"
     "<item text='Bells'/></listbox></vertical>"},
    {{1018, 10, 1179, 197},
     "<vertical><treecontrol showroot='0'><item><item text='Sounds'><item text='Drums' open='0'><item "
     "text='Kick'/></item>"
     "<item text='Voices'><item text='Choir'/><item text='Solo' selected='1'/></item><item "
     "text='Tape'/></item>"
     "<item text='Presets' open='0'><item text='Bass'/></item></item></treecontrol></vertical>"},
    {{16, 452, 655, 477},
     "<horizontal><tabset><items><item text='Shape'/><item text='Filter'/><item "
     "text='Envelope'/></items></tabset>"
     "</horizontal>"},
    {{16, 478, 655, 529},
     "<horizontal><panel><vertical><splitter "
     "columns='3'><panel/><panel/><panel/></splitter></vertical></panel>"
     "</horizontal>"},
    {{16, 534, 655, 600},
     "<horizontal><panel caption='Small' captiontype='small' help='.'/><panel caption='Normal' help='.'/>"
     "<panel caption='Large' captiontype='large' collapsable='1' help='.'/></horizontal>"},
    {{16, 606, 655, 710},
     "<top><static text='Normal 13'/><static font='bold' text='Bold 13'/><static font='italic' text='Italic "
     "13'/>"
     "<static font='small' text='Small 11'/><static font='large1' text='Large 15'/>"
     "<static font='large2' text='Large 18'/><static font='large3' text='Large 24'/></top>"},
    {{628, 950, 1189, 1219}, "<vertical><coloreditor/></vertical>"},
    {{16, 1228, 619, 1377}, "<vertical><signalgeneratoreditor type='Harmonics'/></vertical>"},
    {{628, 1228, 799, 1377}, "<top><vector2deditor value='2,-1'/></top>"},
    // A panel for each kind of layout.
    {{16, 1392, 1189, 1511},
     "<horizontal>"
     "<panel caption='Grid' captiontype='small'><grid columns='3'><button text='a'/><button text='b'/>"
     "<button text='c'/><button text='two columns' hspan='2'/><button text='d'/><button "
     "text='e'/></grid></panel>"
     "<panel caption='Sides' captiontype='small'><top><button text='top'/></top><left><button "
     "text='left'/></left>"
     "<right><button text='right'/></right><bottom><button text='bottom'/></bottom></panel>"
     "<panel caption='Stacks' captiontype='small'><horizontal><button text='1' layoutratiox='100'/>"
     "<button text='2' layoutratiox='200'/></horizontal></panel>"
     "<panel caption='Corners' captiontype='small'><corner><button text='0' target='corner0'/>"
     "<button text='1' target='corner1'/><button text='2' target='corner2'/><button text='3' "
     "target='corner3'/>"
     "<button text='top' target='top'/><button text='left' "
     "target='left'/></corner><vertical><edit/></vertical>"
     "</panel>"
     "<panel caption='Overlay' captiontype='small'><overlay><button text='seen'/><button text='hidden' "
     "visible='0'/>"
     "</overlay></panel>"
     "<panel caption='Border kept free' captiontype='small'><occupyborder x1='20' y1='10' x2='20'/>"
     "<vertical><button text='inside'/></vertical></panel>"
     "</horizontal>"},
};

/// Returns a stereo sound with two decaying notes.
std::shared_ptr<const VoSampleBuffer> MakeSound() {
    auto sound = std::make_shared<VoSampleBuffer>();
    sound->SetFormat(2, 44100, 44100, false);
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < sound->GetLength(); ++i) {
            // The time starts again at the middle of the buffer, which gives the second note. Each
            // note lasts 0.5 s and has faded to exp(-4), about 2 %, at its end. The factors in the
            // sine are radians per second, so 1500 is about 239 Hz in the first channel and 2400
            // about 382 Hz in the second.
            const double time = i % 22050 / 44100.0;
            (*sound)[channel][i] =
                static_cast<float>(std::exp(-8 * time) * std::sin((1500 + 900 * channel) * time));
        }
    return sound;
}

/// Returns an envelope that contains all kinds of curves and rounded points.
VoEnvelopeData MakeEnvelope() {
    using enum VoEnvelopeType;
    VoEnvelopeData data;
    // The points go from x = 0 to x = 1 in rising order. Fields that are left out keep their
    // defaults.
    data.points = {{.x = 0, .y = 0.1, .c = 0.6, .type = kMode1},
                   {.x = 0.15, .y = 0.9, .smoothX1 = 0.6, .smoothX2 = 0.6},
                   {.x = 0.35, .y = 0.4, .c = -0.5, .type = kMode3},
                   {.x = 0.55, .y = 0.8, .cx = 0.4, .c = 0.4, .type = kFree1},
                   {.x = 0.75, .y = 0.2, .type = kSmooth1},
                   {.x = 0.88, .y = 0.6, .type = kSmooth1},
                   {.x = 1, .y = 0}};
    return data;
}

/// Rich texts that use all elements. They are drawn side by side.
constexpr const char* kRichTexts[] = {
    "<left><l3>Large 3<p><l2>Large 2<p><l1>Large 1</l1></l2></l3><hline>"
    "<justify>A justified paragraph with <b>bold</b>, <i>italic</i> and <s>small</s> words, "
    "<cred>red</cred>, "
    "<cgreen>green</cgreen> and <cblue>blue</cblue> ones, <ci>inverse ones</ci> and an icon <img icon=eye> "
    "among "
    "them. It is long enough for four lines, to show how the blanks are spread.</justify>"
    "<center>In the middle</center><right>At the right",
    "<left><li size=1>First kind of bullet</li><li>Second one, whose text is so long that it wraps onto "
    "another "
    "line, and the bullet stands beside it</li><li size=3>Third one</li>"
    "<tr border=1 borderalpha=60 padding=3 cellspaces=4><td fillalpha=20><b>Name</b></td>"
    "<td fillalpha=20><b>Range</b></td><td fillalpha=20 width=20%><right><b>Step</b></td></tr>"
    "<tr border=1 borderalpha=60 padding=3 cellspaces=4><td valign=center><left>Feedback</td>"
    "<td>0 to 80 %, squared as the travel of a fader is</td><td valign=bottom width=20%><right>0.1 "
    "%</td></tr>"
    "<left><p invert=1>An inverse paragraph with <cred>red</cred> and <ci>inverse</ci> words"
    "<p fillalpha=30>A paragraph on a tinted ground",
};

// Takes the text by value because it rewrites the quotes in place. Every apostrophe is replaced,
// including one inside a displayed text, where it would end the attribute early, so descriptions
// must not contain any. The added root element is needed because a description may consist of
// several elements side by side, while XML allows a single root.
VoXMLItem Parse(std::string description) {
    std::replace(description.begin(), description.end(), '\'', '"');
    return ParseXML("<part>" + description + "</part>");
}

// Builds one window with all examples at rest, then makes a picture of it that is completed piece
// by piece. There is a single mouse and a single focus, so the states cannot all be on the screen
// at once. Draw therefore takes one screenshot of everything, brings one control after another
// into its state and pastes a small screenshot of each over the large one. Menus and the dialog
// are opened last and pasted in the same way. The window system has to outlive the sheet, which
// keeps a reference to its desktop.
class Sheet {
public:
    Sheet(VoHostWindowSystem& windows, double scale) : desktop_(windows.GetDesktop()), scale_(scale) {
        window_.GetOptions().autoSaveState = window_.GetOptions().startsCentered = false;
        for (int column = 0; column < 5; ++column)
            AddText(kStates[column], {120 + 106 * column, 6, 220 + 106 * column, 24}, VoStdFont::kSmall);
        // The rows begin below the captions of the columns, which end at 24.
        int y = 28;
        for (const auto& row : kRows) {
            AddText(row.name, {16, y, 116, y + 21});
            // Each column gets its own copy of the controls, so a state set in one cell leaves the
            // others alone.
            for (int column = 0; column < 5; ++column)
                cells_.push_back({&Add(std::string("<top>") + row.description + "</top>",
                                       {120 + 106 * column, y, 213 + 106 * column, y + 25}),
                                  static_cast<State>(column)});
            // The 15 rows begin at 28, 56 and so on up to 420, and the last ends at 445, just
            // above the example at 452. One more row would begin at 448 and overlap it, so the
            // areas below would have to move as well.
            y += 28;
        }
        for (const auto& example : kExamples)
            Add(example.description, example.area);
        AddIcons();
        AddGraphs();
        for (int part = 0; part < 2; ++part) {
            VoContentData content;
            VoSetRichText(content, VoString::FromLiteral(kRichTexts[part]));
            auto& container = window_.Add<VoContainer>();
            // The text becomes the client control of a container, and it is the container that
            // Place sizes. The two parts stand at x = 16 and x = 612.
            container.SetClientControl(&container.Add<VoStatic>(VoString(), VoContentDataRef(content), true));
            Place(container, VoMakeRectAt({16 + 596 * part, 716}, {560, 228}));
        }
        window_.Show();
        // Handles the pending events now, so that the window is laid out and painted before Draw
        // takes its first screenshot.
        desktop_.ProcessEvents();
    }

    // Meant to be called once. The controls stay in the states they were given, for example
    // disabled, so the first screenshot of a second call would no longer show them at rest.
    VoBitmap Draw() {
        const VoRect area = desktop_.GetVisibleWindowBounds();
        // This copy is the ground for all that is pasted later. Changes in the window after this
        // point reach the sheet through Paste alone.
        VoBitmap sheet = desktop_.TakeScreenshot(area);
        for (const auto& [cell, state] : cells_)
            for (const auto& control : cell->GetChildren()) {
                SetState(*control, state);
                constexpr int kFocusRing = 3;
                // The negative inset widens the area by 3 pixels on each side, so that a focus
                // mark drawn around the control is captured too. The result is relative to the
                // window. Adding the window position gives desktop coordinates for the screenshot,
                // and subtracting the corner of the captured area gives the place on the sheet.
                const VoRect bounds =
                    VoInsetRect(control->GetOwnRect() + control->GetPositionInWindow(), -kFocusRing);
                Paste(sheet, desktop_.TakeScreenshot(bounds + window_.GetPosition()),
                      window_.GetPosition() + VoPoint{bounds.left - area.left, bounds.top - area.top});
                // Comes after the screenshot, since a released button would no longer look
                // pressed. Whatever the click then triggers does not show in the cell that was
                // just pasted. The call is made for all states, although SetState presses the
                // button for one of them.
                desktop_.ReleaseButton(VoClick::kLeft);
            }
        PasteMenus(sheet);
        PasteDialog(sheet);
        return sheet;
    }

private:
    // Scales the first pixel after the area and steps back by one, instead of scaling the included
    // edge itself. Areas that touch at scale 1 therefore touch at other scales, without gaps from
    // rounding. At 1.5, an area from 16 to 116 becomes 24 to 175, because 117 * 1.5 = 175.5 is
    // rounded to 176, and a neighbour that begins at 117 begins at 176.
    VoRect ToPixels(const VoRect& area) const {
        const auto scale = [this](int length) { return static_cast<int>(std::lround(length * scale_)); };
        return {scale(area.left), scale(area.top), scale(area.right + 1) - 1, scale(area.bottom + 1) - 1};
    }
    void Place(VoControl& control, const VoRect& area) {
        const VoRect pixels = ToPixels(area);
        // Automatic sizing is switched off first, as it could replace the size that is set below.
        control.GetOptions().isAutoSized = control.GetOptions().adaptSize = false;
        control.SetManualPosition({pixels.left, pixels.top});
        control.SetSize({pixels.GetWidth(), pixels.GetHeight()});
    }
    // Creates the controls of a description inside a new container and gives the container the
    // area. The container is returned because Draw walks through its children to find the controls
    // of a cell.
    VoControl& Add(const std::string& description, const VoRect& area) {
        auto& container = window_.Add<VoContainer>();
        VoCreateChildren(container, Parse(description), false);
        Place(container, area);
        return container;
    }
    void AddText(const char* text, const VoRect& area, VoStdFont font = VoStdFont::kNormal) {
        auto& label = window_.Add<VoStatic>(
            VoString(),
            VoContentDataRef({.text = VoString::FromUTF8(text), .borders = VoContentData::Borders{}}), true);
        label.SetFont(font);
        Place(label, area);
    }
    void AddIcons() {
        // The tables are read by index, and the same index is cast to the enumeration, so the
        // names have to be in the order of its values.
        const VoNameTable icons = VoGetNameTable(VoStdIcon()), bitmaps = VoGetNameTable(VoStdBitmap());
        for (int i = 0; i < static_cast<int>(icons.size()); ++i) {
            // Eight tiles form a row, 64 apart across and 40 apart down. Icon 10 is in column 2 of
            // row 1, at 800, 246. Seven rows end at 483, so up to 56 icons fit above the bitmaps
            // at 494, and an eighth row would run into them.
            const VoRect tile = VoMakeRectAt({672 + i % 8 * 64, 206 + i / 8 * 40}, {61, 37});
            AddText(icons[i], {tile.left, tile.top + 18, tile.right, tile.bottom}, VoStdFont::kSmall);
            Place(window_.Add<VoStatic>(VoString(), VoContentDataRef({.image = static_cast<VoStdIcon>(i)}),
                                        true),
                  {tile.left, tile.top, tile.right, tile.top + 19});
            Place(window_.Add<VoPanel>(), tile);
        }
        for (int i = 0; i < static_cast<int>(bitmaps.size()); ++i)
            Place(window_.Add<VoStatic>(VoString(), VoContentDataRef({.image = static_cast<VoStdBitmap>(i)}),
                                        true),
                  VoMakeRectAt({672 + 44 * i, 494}, {36, 36}));
    }

    void AddGraphs() {
        waveform_.SetSound(MakeSound(), nullptr);
        // Both editors get the same envelope object, alone in the first and together with the
        // waveform in the second. The lists hold pointers to members of the sheet, so no graph is
        // created here.
        const std::initializer_list<VoGraph*> graphs[] = {{&envelope_}, {&waveform_, &envelope_}};
        for (int i = 0; i < 2; ++i) {
            auto& editor = window_.Add<VoGraphEditor>();
            for (VoGraph* graph : graphs[i])
                editor.AddGraph(*graph);
            // The editors stand at x = 16 and x = 322. With a width of 298, that leaves 8 pixels
            // between them.
            Place(editor, VoMakeRectAt({16 + 306 * i, 950}, {298, 270}));
        }
    }

    /// Brings a control into a state by simulated user input.
    void SetState(VoControl& control, State state) {
        // Mouse positions are desktop coordinates, so the position of the window is added to that
        // of the control.
        const VoRect area = control.GetOwnRect() + control.GetPositionInWindow() + window_.GetPosition();
        const bool isUnderMouse = state == kHovered || state == kPressed;
        // The pointer has to be over the control before the button goes down, or the press would
        // reach something else. For the other states it moves to -1, -1, outside the work area
        // that begins at 0, 0, which also ends the hovering over the previous control.
        desktop_.MoveMouse(isUnderMouse ? VoPoint{(area.left + area.right) / 2, (area.top + area.bottom) / 2}
                                        : VoPoint{-1, -1});
        if (state == kPressed)
            desktop_.PressButton(VoClick::kLeft);
        // A control can hold the focus before its turn, for instance because the previous one
        // passed it on with FocusNext. It then has to give it away, or it would be drawn as
        // focused at rest, hovered or disabled. A pressed control is left as it is, since a press
        // may bring the focus with it.
        if (state == kFocused)
            control.SetFocus();
        else if (state != kPressed && control.HasFocus())
            control.FocusNext();
        // Follows the focus change, so that a control is not disabled while it still holds the
        // focus.
        control.SetEnabled(state != kDisabled);
        // Lets the control repaint itself before the caller takes the screenshot.
        desktop_.ProcessEvents();
    }
    void PasteDialog(VoBitmap& sheet) {
        // The array and the dialog are both local, so the buttons outlive the dialog that was
        // given them.
        const VoMessageDialogWindow::Button buttons[] = {
            {VoContentDataRef({.text = VoString("Yes"), .image = VoStdIcon::kOk}), VoModalValue::kYes},
            {VoContentDataRef({.text = VoString("No"), .image = VoStdIcon::kClose}), VoModalValue::kNo}};
        VoMessageDialogWindow dialog(&window_, "Question",
                                     VoContentDataRef({.text = VoString("Replace the preset \"Warm pad\"?")}),
                                     VoStdBitmap::kQuestion, buttons);
        dialog.GetOptions().autoSaveState = dialog.GetOptions().startsCentered = false;
        dialog.Show();
        desktop_.ProcessEvents();
        // Converts a single point: the left and top edges are used, and the zeros for right and
        // bottom have no effect. At scale 1.5 the dialog moves to 1050, 855 within the sheet.
        const VoRect bounds = ToPixels({700, 570, 0, 0});
        dialog.SetWindowPosition(window_.GetPosition() + VoPoint{bounds.left, bounds.top});
        PasteWindow(sheet, dialog);
    }
    void PasteMenus(VoBitmap& sheet) {
        VoMenu menu;
        menu.AddItem("Duplicate", VoStdIcon::kDuplicate, 1);
        menu.AddItem("Paste", VoStdIcon::kClipboardPaste, 2).isEnabled = false;
        menu.AddSeparator();
        auto presets = std::make_unique<VoMenu>();
        presets->AddItem("Warm pad", std::nullopt, 3);
        presets->AddItem("Glass bell", std::nullopt, 4);
        // The menu takes over the ownership of the submenu, so presets is empty from here on. This
        // item has to stay the last one, because the End key below is meant to reach it.
        menu.AddItem("Presets", VoStdIcon::kList, 5).SetSubmenu(std::move(presets));
        const VoRect bounds = ToPixels({820, 1254, 0, 0});
        // The rectangle has no size, so the menu opens directly at the point, as it would at a
        // mouse click.
        menu.ShowBelow(window_, VoMakeRectAt(window_.GetPosition() + VoPoint{bounds.left, bounds.top}, {}));
        // End goes to the last item, Presets, and Right opens its submenu. Both windows have to be
        // open before the screenshots.
        desktop_.PressKey(kVoKeyEnd);
        desktop_.PressKey(kVoKeyRight);
        desktop_.ProcessEvents();
        PasteWindow(sheet, menu);
        // Relies on the submenu being the last of the visible windows, as it was opened last.
        // Another window opened in between would be pasted in its place.
        PasteWindow(sheet, *desktop_.GetVisibleWindows().back());
        // Closes the menu before PasteDialog opens the next window.
        menu.Close();
    }
    void PasteWindow(VoBitmap& sheet, const VoControl& window) {
        // The rectangle is in desktop coordinates, and the corner of the main window is the origin
        // of the sheet. A menu at x = 920 lands at 820 if the main window is at 100.
        const VoRect bounds = desktop_.GetWindowRect(window);
        Paste(sheet, desktop_.TakeScreenshot(bounds),
              VoPoint{bounds.left, bounds.top} - window_.GetPosition());
    }
    static void Paste(VoBitmap& sheet, const VoBitmap& bitmap, VoPoint position) {
        // Copying replaces the pixels together with their alpha. Blending would let the control at
        // rest show through wherever the new picture is not opaque. The drawer is a temporary
        // object and is gone at the end of the statement, before the sheet is used again.
        VoDrawerToVoBitmap(sheet, *VoGetWindowsConfiguration()->GetDefaultStyle())
            .DrawBitmap(bitmap.GetBounds() + position, bitmap, {}, 255, VoBlendMode::kCopy);
    }

    VoHostDesktop& desktop_;
    double scale_;
    // Both graphs are declared before the window. Members are destroyed in reverse order, so the
    // editors inside the window go first and do not outlive the graphs they were given.
    VoAudioImageGraph waveform_;
    VoEnvelopeGraph envelope_{MakeEnvelope()};
    VoWindow window_{nullptr, "Controls", "Controls", {1204, 1522}};
    // Points to containers that were added to the window, each with the state its controls are to
    // show. Removing a container from the window would leave its pointer dangling.
    std::vector<std::pair<VoControl*, State>> cells_;
};

bool WritePng(const VoBitmap& sheet, const char* path) {
    PngParts parts;
    parts.width = static_cast<std::uint32_t>(sheet.GetWidth());
    parts.height = static_cast<std::uint32_t>(sheet.GetHeight());
    for (int y = 0; y < sheet.GetHeight(); ++y) {
        // In a PNG image each row begins with a byte for its filter, and 0 means that the pixels
        // follow unfiltered. A row of 1204 pixels thus takes 1 + 4 * 1204 = 4817 bytes.
        parts.rows += '\0';
        for (const VoColor pixel : sheet.GetRow(y))
            for (const std::uint8_t byte : {pixel.red, pixel.green, pixel.blue, pixel.alpha})
                parts.rows += static_cast<char>(byte);
    }
    // The flush belongs to the tested expression, so that an error in writing the last bytes is
    // noticed before the temporary stream closes. A file that could not be opened is reported in
    // the same way.
    return !(std::ofstream(path, std::ios::binary) << EncodePng(parts) << std::flush).fail();
}

} // namespace

// Returns 0 on success, 1 if the picture could not be written and 2 if its path is missing.
int main(int argc, char** argv) {
    if (argc < 2) {
        std::puts("usage: control_sheet SHEET.png [SCALE | plain]");
        return 2;
    }
    // The third argument is either this word or a number. The plain style is drawn at scale 1.
    const bool isPlain = argc > 2 && std::string(argv[2]) == "plain";
    const double scale = argc > 2 && !isPlain ? std::atof(argv[2]) : 1;
    VoHostWindowSystem windows;
    // The style is set before the sheet creates its window and controls, and Paste asks for it
    // again later. One branch is converted explicitly, because the pointers to two different
    // styles have no common type of their own.
    windows.SetDefaultStyle(isPlain ? std::unique_ptr<VoStyle>(std::make_unique<VoHostPlainStyle>())
                                    : std::make_unique<VoHostStyle>(scale));
    // Edges are included here as well, hence the - 1: at scale 2 the area runs from 0 to 3839
    // across.
    windows.GetDesktop().SetWorkAreas(
        {{0, 0, static_cast<int>(1920 * scale) - 1, static_cast<int>(1440 * scale) - 1}});
    Sheet sheet(windows, scale);
    return WritePng(sheet.Draw(), argv[1]) ? 0 : 1;
}
