#include "gui/controls/edit.h"

#include "core/clipboard/clipboard.h"
#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/description/members.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/stack.h"

VoEdit::VoEdit(VoControl* parent, const VoString& name, const VoString& text)
    : VoControl(parent, name), model_(text), verticalBar_(Add<VoScrollBar>("VScrollBar")),
      horizontalBar_(Add<VoScrollBar>("HScrollBar", VoAxis::kHorizontal)) {
    SetControlType(VoControlType::kEdit);
    Options().showsHover = true;
    Hints().ratio.y = 0;
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(verticalBar_);
    AddLayout<VoLayoutSide>(VoSide::kBottom).Place(horizontalBar_);
    for (VoScrollBar* bar : {&verticalBar_, &horizontalBar_}) {
        bar->SetVisible(false);
        bar->GetChangeEvent().Connect(*this, [this] { OnScrollBarChanged(); });
    }
    ApplyStyleSize();
}

VoMultiLineEdit::VoMultiLineEdit(VoControl* parent, const VoString& name, const VoString& text)
    : VoEdit(parent, name, text) {
    SetMultiLine(true);
    Hints().ratio.y = 100;
}

// Properties

void VoEdit::SetText(const VoString& text) {
    if (model_.GetText() == text)
        return;
    const VoGuiLock lock;
    model_.SetText(text);
    RewrapLines();
    Repaint();
}

VoString VoEdit::GetDisplayText() const {
    if (!IsMasked())
        return model_.GetText();
    VoString text;
    text.AppendRepeated(showCharacter_, model_.GetLength());
    return text;
}

void VoEdit::SetSelection(int anchor, int end) {
    const VoGuiLock lock;
    model_.Select(anchor, end);
    Repaint();
}

void VoEdit::SetCursorPosition(int index) {
    const VoGuiLock lock;
    model_.SetCursor(index);
    ScrollSingleLine();
    Repaint();
}

void VoEdit::SetMaxLength(int length) {
    const VoGuiLock lock;
    model_.SetMaxLength(length);
    RewrapLines();
    Repaint();
}

void VoEdit::SetMultiLine(bool isMultiLine) {
    const VoGuiLock lock;
    isMultiLine_ = isMultiLine;
    verticalBar_.SetVisible(isMultiLine);
    horizontalBar_.SetVisible(isMultiLine && !wrapsLines_);
    RewrapLines();
    Repaint();
}

void VoEdit::SetWrapLines(bool wrapsLines) {
    wrapsLines_ = wrapsLines;
    SetMultiLine(isMultiLine_);
}

void VoEdit::SetCenterText(bool centersText) {
    centersText_ = centersText;
    Repaint();
}

void VoEdit::SetShowCharacter(char16_t character) {
    showCharacter_ = character;
    ScrollSingleLine();
    Repaint();
}

// Places of characters

void VoEdit::Layout() {
    VoControl::Layout();
    RewrapLines();
}

void VoEdit::RewrapLines() {
    const VoRect area = GetClientRect();
    if (area.IsEmpty()) {
        lines_ = {}; // until there is room
        return;
    }
    if (!isMultiLine_) {
        ScrollSingleLine();
        return;
    }
    const VoFont& font = GetFont();
    lines_.Break(model_.GetText(), font, wrapsLines_ ? std::optional(area.right - area.left) : std::nullopt);
    visibleLineCount_ = std::max(area.GetHeight() / font.GetLineHeight(), 1);
    UpdateScrollBars();
}

void VoEdit::UpdateScrollBars() {
    const VoRect area = GetClientRect();
    if (!wrapsLines_)
        horizontalBar_.SetRange(0, lines_.GetWidth(), horizontalOffset_, area.right - area.left,
                                VoNotify::kNo);
    horizontalOffset_ = wrapsLines_ ? 0 : horizontalBar_.GetRange().position;
    verticalBar_.SetRange(0, lines_.GetCount() - 1, firstVisibleLine_, visibleLineCount_, VoNotify::kNo);
    firstVisibleLine_ = verticalBar_.GetRange().position;
}

void VoEdit::OnScrollBarChanged() {
    const VoGuiLock lock;
    firstVisibleLine_ = verticalBar_.GetRange().position;
    horizontalOffset_ = horizontalBar_.GetRange().position;
    Repaint();
}

void VoEdit::EnsureCursorVisible() {
    isMultiLine_ ? ScrollLines() : ScrollSingleLine();
}

void VoEdit::ScrollSingleLine() {
    const VoRect area = GetClientRect();
    if (isMultiLine_ || area.IsEmpty())
        return;
    const VoString text = GetDisplayText();
    const VoPlainText characters(text, GetFont());
    const auto widthOf = [&](int index) { return characters.GetCharacter(index).width; };
    const int cursor = model_.GetCursor(), former = std::min(firstCharacter_, cursor);
    int room = area.right - area.left;
    firstCharacter_ = cursor;
    while (firstCharacter_ > former && widthOf(firstCharacter_ - 1) <= room)
        room -= widthOf(--firstCharacter_);
    // What was deleted at the end makes room for what lies hidden before.
    for (int index = cursor; index < text.GetLength() && room >= 0; ++index)
        room -= widthOf(index);
    while (firstCharacter_ > 0 && widthOf(firstCharacter_ - 1) <= room)
        room -= widthOf(--firstCharacter_);
    if (text.IsWithinCharacter(firstCharacter_))
        ++firstCharacter_;
}

void VoEdit::ScrollLines() {
    const int line = GetCursorLine();
    if (line < firstVisibleLine_)
        firstVisibleLine_ = line;
    else if (line >= firstVisibleLine_ + visibleLineCount_)
        firstVisibleLine_ = line - visibleLineCount_ + 1;
    if (!wrapsLines_) {
        const int x =
            VoMeasureCharacters(model_.GetText(), GetFont(), lines_[line].first, model_.GetCursor());
        const int width = std::max(GetClientRect().right - GetClientRect().left, 0);
        horizontalOffset_ = std::clamp(horizontalOffset_, std::max(x - width, 0), x);
    }
    UpdateScrollBars();
}

int VoEdit::GetTextLeft(const VoFont& font, int first, int last, const VoRect& row) const {
    if (!centersText_)
        return row.left;
    const int space = row.GetWidth() - VoMeasureCharacters(GetDisplayText(), font, first, last);
    // A line without room begins in view; behind a full one the caret has its pixel.
    return row.left + std::max(std::min((space + 1) / 2, space - 1), 0);
}

int VoEdit::HitTestCharacter(VoPoint point) const {
    const VoRect area = GetClientRect();
    const VoFont& font = GetFont();
    const VoString text = GetDisplayText();
    if (isMultiLine_) {
        const std::int64_t y = std::int64_t{firstVisibleLine_} * font.GetLineHeight() + point.y - area.top;
        const int row =
            static_cast<int>(std::clamp<std::int64_t>(y / font.GetLineHeight(), 0, lines_.GetCount() - 1));
        return FindPlaceInLine(row, point.x - GetTextLeft(font, lines_[row].first, lines_[row].last,
                                                          {area.left - horizontalOffset_, 0, area.right, 0}));
    }
    const int left = GetTextLeft(font, firstCharacter_, text.GetLength(), area);
    if (point.x >= left)
        return firstCharacter_ + font.FitText(text.Substring(firstCharacter_), point.x - left).count;
    // Left of the edit: back as far as the mouse has left it.
    const VoPlainText characters(text, font);
    int index = firstCharacter_;
    for (int x = point.x - left; x < 0 && index > 0;)
        x += characters.GetCharacter(--index).width;
    return index;
}

int VoEdit::FindPlaceInLine(int line, int x) const {
    const VoTextLine& row = lines_[line];
    const VoString text = model_.GetText().Substring(row.first, row.last - row.first);
    return row.first + GetFont().FitText(text, x).count;
}

// Painting

void VoEdit::PaintContent(VoDrawer& drawer) const {
    const VoRect area = GetClientRect();
    const VoScopedClipRect clip(drawer, area, true);
    if (!isMultiLine_) {
        PaintLine(drawer, firstCharacter_, model_.GetLength(), area, true);
        return;
    }
    const int height = GetFont().GetLineHeight();
    const int cursorLine = GetCursorLine();
    VoRect row = {area.left - horizontalOffset_, area.top, area.right, area.top + height - 1};
    for (int line = firstVisibleLine_; line < lines_.GetCount() && row.top <= area.bottom; ++line) {
        PaintLine(drawer, lines_[line].first, lines_[line].last, row, line == cursorLine);
        row = row + VoPoint{0, height};
    }
}

/// The characters from `first` up to `last`, what is selected of them, and perhaps the caret.
void VoEdit::PaintLine(VoDrawer& drawer, int first, int last, const VoRect& row, bool hasCaret) const {
    const VoFont& font = drawer.GetFont(GetFontIndex());
    const VoColor color = GetStyleValue(VoStdColor::kText);
    const VoString text = GetDisplayText();
    const VoPlainText characters(text, font);
    int left = GetTextLeft(font, first, last, row);

    // Only what is in view of a long line. Letters may reach beyond their cells.
    const VoRect area = GetClientRect();
    const int reach = row.GetHeight();
    for (; first < last; ++first) {
        const int next = left + characters.GetCharacter(first).width;
        if (next >= area.left - reach)
            break;
        left = next;
    }
    int end = first;
    for (int right = left; end < last && right <= area.right + reach; ++end)
        right += characters.GetCharacter(end).width;
    drawer.DrawText(font, {left, row.top, row.right, row.bottom}, text.Substring(first, end - first),
                    kVoTextMiddle | kVoTextSingleLine, color, VoBlendMode::kAlphablend);

    const auto placeOf = [&](int index) { return left + VoMeasureCharacters(text, font, first, index); };
    const VoRange selection = GetSelection();
    const VoRange marked = {std::max(selection.first, first), std::min(selection.last, end - 1)};
    if (!marked.IsEmpty())
        drawer.FillRectangle({placeOf(marked.first), row.top, placeOf(marked.last + 1) - 1, row.bottom},
                             color, VoBlendMode::kInvert);
    if (isCaretShown_ && hasCaret) {
        const int x = placeOf(std::min(model_.GetCursor(), end));
        drawer.FillRectangle({x, row.top, x + ScaleWidth(1) - 1, row.bottom}, color, VoBlendMode::kInvert);
    }
}

void VoEdit::ShowCaret() {
    isCaretShown_ = true;
    Repaint();
    StartTimer(200);
}

void VoEdit::HideCaret() {
    isCaretShown_ = false;
    Repaint();
    StopTimer();
}

void VoEdit::OnTimer() {
    isCaretShown_ = !isCaretShown_;
    RepaintNow();
}

// Input

bool VoEdit::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
        MoveCursor(HitTestCharacter(event.point), event.IsHeld(kVoShiftHeld));
        return true;
    case VoInputKind::kMove: {
        if (!IsPressed(VoClick::kLeft))
            break;
        // A hand that trembles in a double click leaves the word selected.
        if (const int place = HitTestCharacter(event.point); place != model_.GetCursor())
            MoveCursor(place, true);
        return true;
    }
    case VoInputKind::kDoubleClick:
        model_.SelectWord(HitTestCharacter(event.point));
        EnsureCursorVisible();
        Repaint();
        return true;
    case VoInputKind::kWheel:
        return isMultiLine_ ? verticalBar_.OnInputEvent(event) : VoControl::OnInputEvent(event);
    case VoInputKind::kFocusGained:
        ShowCaret();
        break;
    case VoInputKind::kFocusLost:
        HideCaret();
        break;
    case VoInputKind::kCharacter:
        if (!isReadOnly_ && model_.Type(static_cast<char16_t>(event.key)))
            OnTextEdited();
        return true;
    case VoInputKind::kKeyDown:
        return OnKeyDown(event);
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

void VoEdit::MoveCursor(int place, bool isSelecting) {
    model_.MoveCursor(place, isSelecting);
    EnsureCursorVisible();
    Repaint();
}

/// As far from the left as before.
void VoEdit::MoveCursorByLines(int lines, bool isSelecting) {
    const int line = GetCursorLine();
    const int target = std::clamp(line + lines, 0, lines_.GetCount() - 1);
    if (target == line)
        return;
    const int x = VoMeasureCharacters(model_.GetText(), GetFont(), lines_[line].first, model_.GetCursor());
    MoveCursor(FindPlaceInLine(target, x), isSelecting);
}

void VoEdit::OnTextEdited() {
    RewrapLines();
    EnsureCursorVisible();
    Repaint();
    NotifyChange();
}

namespace {

bool IsLetterOrDigit(std::uint32_t key) {
    return (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9');
}

} // namespace

bool VoEdit::OnKeyDown(const VoInputEvent& event) {
    return MoveByKey(event) || (!isReadOnly_ && EditByKey(event)) || VoControl::OnInputEvent(event);
}

/// Keys that leave the text as it is.
bool VoEdit::MoveByKey(const VoInputEvent& event) {
    const bool isSelecting = event.IsHeld(kVoShiftHeld);
    const int cursor = model_.GetCursor();
    const VoTextLine& line = lines_[GetCursorLine()];
    switch (event.key) {
    case kVoKeyLeft:
        MoveCursor(cursor - 1, isSelecting);
        return true;
    case kVoKeyRight:
        MoveCursor(cursor + 1, isSelecting);
        return true;
    case kVoKeyHome:
        MoveCursor(isMultiLine_ ? line.first : 0, isSelecting);
        return true;
    case kVoKeyEnd:
        MoveCursor(isMultiLine_ ? line.last : model_.GetLength(), isSelecting);
        return true;
    case kVoKeyUp:
    case kVoKeyDown:
        if (isMultiLine_)
            MoveCursorByLines(event.key == kVoKeyUp ? -1 : 1, isSelecting);
        return isMultiLine_;
    case kVoKeyPageUp:
    case kVoKeyPageDown:
        if (isMultiLine_)
            MoveCursorByLines(event.key == kVoKeyPageUp ? -visibleLineCount_ : visibleLineCount_,
                              isSelecting);
        return isMultiLine_;
    case 'A':
        if (!event.IsHeld(kVoControlHeld))
            return false;
        model_.SelectAll();
        ScrollSingleLine();
        Repaint();
        return true;
    case 'C':
        if (!event.IsHeld(kVoControlHeld))
            return false;
        CopyToClipboard();
        return true;
    default:
        return false;
    }
}

bool VoEdit::EditByKey(const VoInputEvent& event) {
    const bool isControlHeld = event.IsHeld(kVoControlHeld);
    switch (event.key) {
    case kVoKeyBackspace:
        model_.DeleteBackwards();
        OnTextEdited();
        return true;
    case kVoKeyDelete:
        model_.DeleteForwards();
        OnTextEdited();
        return true;
    case kVoKeyTab:
        if (!isControlHeld)
            return false;
        model_.Insert("\t");
        OnTextEdited();
        return true;
    case kVoKeyEnter:
        if (!isMultiLine_)
            return entered_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
        model_.Insert("\n");
        OnTextEdited();
        return true;
    case kVoKeySpace:
        return true; // its character follows
    case 'V':
        if (isControlHeld)
            PasteFromClipboard();
        return true;
    default:
        // No shortcut reacts while somebody types.
        return IsLetterOrDigit(event.key);
    }
}

// Clipboard. The edit may end while an error is shown.

void VoEdit::CopyToClipboard() {
    if (GetSelection().IsEmpty() || IsMasked())
        return;
    try {
        VoClipboard::SetText(model_.GetSelectedText());
    } catch (const VoException& error) {
        VoShowErrorBox(error.GetMessage(), this);
    }
}

namespace {

/// Other programs end lines by CR and LF, or by CR alone.
VoString UnifyLineEnds(const VoString& text) {
    std::u16string units = text.ToWide();
    for (std::size_t i = 0; i < units.size(); ++i)
        if (units[i] == u'\r')
            units[i] = i + 1 < units.size() && units[i + 1] == u'\n' ? u'\0' : u'\n';
    std::erase(units, u'\0');
    return VoString::FromWide(units);
}

} // namespace

void VoEdit::PasteFromClipboard() {
    try {
        VoString text = UnifyLineEnds(VoClipboard::GetText());
        if (!isMultiLine_)
            text.BlanksToSpaces();
        if (!model_.Paste(text))
            return;
        RewrapLines();
        Repaint();
        NotifyChange();
    } catch (const VoException& error) {
        VoShowErrorBox(error.GetMessage(), this);
    }
}

// Descriptions and saved states

namespace {

/// In this order: a text may be longer than the greatest length before it.
constexpr VoMember<VoEdit> kEditAttributes[] = {
    {"wraplines", &VoEdit::SetWrapLines},
    {"readonly", &VoEdit::SetReadOnly},
    {"multiline", &VoEdit::SetMultiLine},
    {"centertext", &VoEdit::SetCenterText},
    {"maxlength", &VoEdit::SetMaxLength},
    {"text", &VoEdit::SetText},
    {"cursorpos", &VoEdit::SetCursorPosition},
    {"showchar",
     [](VoEdit& e, const VoString& text) {
         if (!text.IsEmpty())
             e.SetShowCharacter(text[0]);
     }},
    {"filter",
     [](VoEdit& e, const VoString& text) {
         e.SetFilter(VoSameName(text, "int")     ? VoCharFilter::IntegerFilter
                     : VoSameName(text, "float") ? VoCharFilter::FloatFilter
                                                 : VoCharFilter::AllFilter);
     }},
};

} // namespace

void VoEdit::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadMembers(*this, element, kEditAttributes);
    if (element.FindAttribute("selectionend"))
        SetSelection(element.GetInteger("selectionstart", GetCursorIndex()),
                     element.GetInteger("selectionend", -1));
}

bool VoEdit::SaveState(VoXMLItem& state) const {
    const bool hasState = VoControl::SaveState(state);
    if (IsMasked())
        return hasState;
    state.SetAttribute("text", model_.GetText());
    return true;
}

void VoEdit::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    if (!IsMasked())
        model_.SetText(state.GetAttribute("text", model_.GetText()));
    RewrapLines();
    Repaint();
    GetLoadCallback().CallHandlersNow({nullptr, this});
}

void VoEdit::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHint(hint,
               "Edit control provides standard way to specify any kind of text string. It can have limited "
               "length or set of allowed characters. This control is pretty common so we present only "
               "advanced usage info.",
               {"Hold <control>Shift</control> and press <control>arrows/home/end</control> to modify "
                "selection.",
                "Use <control>Ctrl+C</control> to copy selected text to clipboard.",
                "Use <control>Ctrl+V</control> to paste text from clipboard replacing selected text or "
                "inserting it into current cursor position.",
                "Use <control>Ctrl+A</control> to select whole text.",
                "Use <control>Ctrl+Tab</control> to insert tabulator character. This combination is provided "
                "because tab key alone moves keyboard focus to the next control."});
}
