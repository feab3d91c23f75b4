/*
 * Implements a text edit whose model holds the text, cursor and selection, while the control keeps
 * the scroll position and the line breaks. Input events become calls to the model; after an edit
 * by the user the lines are broken again, the view is scrolled and repainted, and the change is
 * posted. Painting and hit testing share the same row geometry, so a click lands on the character
 * drawn there. A single-line edit scrolls by characters, whereas a multi-line edit scrolls by
 * lines and pixels and keeps both in step with its scroll bars.
 */
#include "gui/controls/edit.h"

#include "core/clipboard/clipboard.h"
#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/description/attribute_bindings.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/stack.h"

VoEdit::VoEdit(VoControl* parent, const VoString& name, const VoString& text)
    : VoControl(parent, name), model_(text), verticalScrollBar_(Add<VoScrollBar>("VScrollBar")),
      horizontalScrollBar_(Add<VoScrollBar>("HScrollBar", VoAxis::kHorizontal)) {
    SetControlType(VoControlType::kEdit);
    GetOptions().showsHover = true;
    GetLayoutHints().stretchFactor.y = 0;
    AddLayout<VoLayoutSide>(VoSide::kRight).Place(verticalScrollBar_);
    AddLayout<VoLayoutSide>(VoSide::kBottom).Place(horizontalScrollBar_);
    for (VoScrollBar* bar : {&verticalScrollBar_, &horizontalScrollBar_}) {
        bar->SetVisible(false);
        // Only movements of the bars themselves should arrive here. UpdateScrollBars sets the
        // ranges with VoNotify::kNo, so it doesn't call back into OnScrollBarChanged.
        bar->GetChangeEvent().Connect(*this, [this] { OnScrollBarChanged(); });
    }
    ApplyStyleSize();
}

VoMultiLineEdit::VoMultiLineEdit(VoControl* parent, const VoString& name, const VoString& text)
    : VoEdit(parent, name, text) {
    SetMultiLine(true);
    GetLayoutHints().stretchFactor.y = 100;
}

// Properties

void VoEdit::SetText(const VoString& text) {
    // Setting the same text again leaves the cursor, the selection and the scroll position as they
    // are.
    if (model_.GetText() == text)
        return;
    const VoGuiLock lock;
    model_.SetText(text);
    RewrapLines();
    Repaint();
}

// The result has the same length as the text, one mask character per UTF-16 unit: abc becomes ***.
// Indices of the model are therefore valid in both strings, which painting and hit testing rely
// on.
VoString VoEdit::GetMaskedText() const {
    if (!IsMasked())
        return model_.GetText();
    VoString text;
    text.AppendRepeated(maskCharacter_, model_.GetLength());
    return text;
}

void VoEdit::SetSelection(int anchor, int end) {
    const VoGuiLock lock;
    model_.SelectRange(anchor, end);
    Repaint();
}

void VoEdit::SetCursorPosition(int index) {
    const VoGuiLock lock;
    model_.SetCursorIndex(index);
    ScrollSingleLineToCursor();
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
    verticalScrollBar_.SetVisible(isMultiLine);
    horizontalScrollBar_.SetVisible(isMultiLine && !wrapsLines_);
    RewrapLines();
    Repaint();
}

void VoEdit::SetWrapLines(bool wrapsLines) {
    wrapsLines_ = wrapsLines;
    // Updates the horizontal bar and the line breaks without changing the mode. The new flag must
    // be stored first, because SetMultiLine reads it.
    SetMultiLine(isMultiLine_);
}

void VoEdit::SetTextCentered(bool isCentered) {
    isTextCentered_ = isCentered;
    Repaint();
}

void VoEdit::SetMaskCharacter(char16_t character) {
    maskCharacter_ = character;
    ScrollSingleLineToCursor();
    Repaint();
}

// Layout and scrolling

void VoEdit::Layout() {
    VoControl::Layout();
    RewrapLines();
}

void VoEdit::RewrapLines() {
    const VoRect area = GetClientRect();
    if (area.IsEmpty()) {
        lines_ = {}; // until the edit has a size, it has a single empty line
        return;
    }
    if (!isMultiLine_) {
        ScrollSingleLineToCursor();
        return;
    }
    const VoFont& font = GetFont();
    // The edges of rectangles are inclusive, so right minus left is one pixel less than the width
    // of the area. That pixel is left for the caret after a full line.
    lines_.BreakIntoLines(model_.GetText(), font,
                          wrapsLines_ ? std::optional(area.right - area.left) : std::nullopt);
    visibleLineCount_ = std::max(area.GetHeight() / font.GetLineHeight(), 1);
    UpdateScrollBars();
}

// Offers the wanted scroll position to each bar and then takes back the position that the bar has
// kept. This way both agree after the text has become shorter or the edit larger.
void VoEdit::UpdateScrollBars() {
    const VoRect area = GetClientRect();
    if (!wrapsLines_)
        horizontalScrollBar_.SetRange(0, lines_.GetMaxLineWidth(), horizontalOffset_, area.right - area.left,
                                      VoNotify::kNo);
    // Wrapped lines start at the left edge. The range of the hidden horizontal bar isn't updated
    // then, so its position must not be read.
    horizontalOffset_ = wrapsLines_ ? 0 : horizontalScrollBar_.GetRange().position;
    verticalScrollBar_.SetRange(0, lines_.GetLineCount() - 1, firstVisibleLine_, visibleLineCount_,
                                VoNotify::kNo);
    firstVisibleLine_ = verticalScrollBar_.GetRange().position;
}

// Only the view moves here. The line breaks don't depend on the scroll position, and the cursor
// stays where it is, even outside the visible rows.
void VoEdit::OnScrollBarChanged() {
    const VoGuiLock lock;
    firstVisibleLine_ = verticalScrollBar_.GetRange().position;
    horizontalOffset_ = horizontalScrollBar_.GetRange().position;
    Repaint();
}

void VoEdit::EnsureCursorVisible() {
    isMultiLine_ ? ScrollMultiLineToCursor() : ScrollSingleLineToCursor();
}

// Searches backwards from the cursor for the first character to show. With a free width of 45,
// characters of 10 pixels, an old first character 0 and the cursor at index 10, four characters
// fit and the view starts at index 6. This first step goes no further left than the old view, so
// the view stays still while the cursor moves inside it.
void VoEdit::ScrollSingleLineToCursor() {
    const VoRect area = GetClientRect();
    if (isMultiLine_ || area.IsEmpty())
        return;
    const VoString text = GetMaskedText();
    const VoPlainTextSource characters(text, GetFont());
    const auto getWidth = [&](int index) { return characters.GetCharacter(index).width; };
    const int cursor = model_.GetCursorIndex(), oldFirst = std::min(firstVisibleCharacter_, cursor);
    int freeWidth = area.right - area.left;
    firstVisibleCharacter_ = cursor;
    while (firstVisibleCharacter_ > oldFirst && getWidth(firstVisibleCharacter_ - 1) <= freeWidth)
        freeWidth -= getWidth(--firstVisibleCharacter_);
    // If the rest of the text doesn't fill the edit, for example after a deletion, show more of the
    // characters that are hidden on the left.
    for (int index = cursor; index < text.GetLength() && freeWidth >= 0; ++index)
        freeWidth -= getWidth(index);
    // The loop above subtracts the characters after the cursor, and a negative rest stops this one
    // at once. If the text of 10 characters shrinks to 7 with the cursor at its end, the first
    // step gives index 6 and leaves 35 pixels, so the view goes back to index 3.
    while (firstVisibleCharacter_ > 0 && getWidth(firstVisibleCharacter_ - 1) <= freeWidth)
        freeWidth -= getWidth(--firstVisibleCharacter_);
    // A view must not begin with the second half of a surrogate pair. Going forward rather than
    // back keeps the text within the width.
    if (text.IsInsideSurrogatePair(firstVisibleCharacter_))
        ++firstVisibleCharacter_;
}

void VoEdit::ScrollMultiLineToCursor() {
    const int line = GetCursorLine();
    if (line < firstVisibleLine_)
        firstVisibleLine_ = line;
    else if (line >= firstVisibleLine_ + visibleLineCount_)
        firstVisibleLine_ = line - visibleLineCount_ + 1;
    if (!wrapsLines_) {
        const int x =
            VoMeasureTextWidth(model_.GetText(), GetFont(), lines_[line].first, model_.GetCursorIndex());
        const int width = std::max(GetClientRect().right - GetClientRect().left, 0);
        // The offset changes only as far as needed. In an edit 200 pixels wide, a cursor at 250
        // raises an offset of 0 to 50, and a cursor at 30 lowers an offset of 50 to 30. The width
        // must not be negative, because std::clamp needs a lower limit that isn't above the upper
        // one.
        horizontalOffset_ = std::clamp(horizontalOffset_, std::max(x - width, 0), x);
    }
    UpdateScrollBars();
}

int VoEdit::GetTextLeft(const VoFont& font, int first, int last, const VoRect& row) const {
    if (!isTextCentered_)
        return row.left;
    // If 10 pixels are free, the text is indented by 5. If only 1 is free, the indent is 0 and the
    // pixel stays free on the right.
    const int space = row.GetWidth() - VoMeasureTextWidth(GetMaskedText(), font, first, last);
    // Center the text, but leave a pixel for the caret after it if possible. Text that is too long starts at
    // the left edge.
    return row.left + std::max(std::min((space + 1) / 2, space - 1), 0);
}

int VoEdit::HitTestCharacter(VoPoint point) const {
    const VoRect area = GetClientRect();
    const VoFont& font = GetFont();
    const VoString text = GetMaskedText();
    if (isMultiLine_) {
        const std::int64_t y = std::int64_t{firstVisibleLine_} * font.GetLineHeight() + point.y - area.top;
        const int row = static_cast<int>(
            std::clamp<std::int64_t>(y / font.GetLineHeight(), 0, lines_.GetLineCount() - 1));
        // The row has the same left and right edges as in PaintContent, which centered text
        // depends on. Top and bottom play no part in GetTextLeft and are 0.
        return FindIndexInLine(row, point.x - GetTextLeft(font, lines_[row].first, lines_[row].end,
                                                          {area.left - horizontalOffset_, 0, area.right, 0}));
    }
    const int left = GetTextLeft(font, firstVisibleCharacter_, text.GetLength(), area);
    if (point.x >= left)
        return firstVisibleCharacter_ +
               font.FitText(text.Substring(firstVisibleCharacter_), point.x - left).count;
    // The mouse is to the left of the visible text. Go back by as many characters as fit into this distance.
    const VoPlainTextSource characters(text, font);
    // For a point 15 pixels left of the text and characters of 10 pixels, x goes from -15 over -5
    // to 5, and the index ends two characters further left. MoveCursor then scrolls there, so a
    // drag beyond the left edge scrolls the text.
    int index = firstVisibleCharacter_;
    for (int x = point.x - left; x < 0 && index > 0;)
        x += characters.GetCharacter(--index).width;
    return index;
}

int VoEdit::FindIndexInLine(int line, int x) const {
    const VoTextLine& row = lines_[line];
    const VoString text = model_.GetText().Substring(row.first, row.end - row.first);
    return row.first + GetFont().FitText(text, x).count;
}

// Painting

void VoEdit::PaintContent(VoDrawer& drawer) const {
    const VoRect area = GetClientRect();
    const VoScopedClipRect clip(drawer, area, true);
    if (!isMultiLine_) {
        PaintLine(drawer, firstVisibleCharacter_, model_.GetLength(), area, true);
        return;
    }
    const int height = GetFont().GetLineHeight();
    const int cursorLine = GetCursorLine();
    VoRect row = {area.left - horizontalOffset_, area.top, area.right, area.top + height - 1};
    for (int line = firstVisibleLine_; line < lines_.GetLineCount() && row.top <= area.bottom; ++line) {
        PaintLine(drawer, lines_[line].first, lines_[line].end, row, line == cursorLine);
        row = row + VoPoint{0, height};
    }
}

/// Draws the characters from `first` to `last` (exclusive) and their selection. Also draws the caret if
/// `hasCaret` is true.
void VoEdit::PaintLine(VoDrawer& drawer, int first, int last, const VoRect& row, bool hasCaret) const {
    const VoFont& font = drawer.GetFont(GetStdFont());
    const VoColor color = GetStyleValue(VoStdColor::kText);
    const VoString text = GetMaskedText();
    const VoPlainTextSource characters(text, font);
    int left = GetTextLeft(font, first, last, row);

    // Skip the invisible parts of a long line. Keep a margin on both sides, because a glyph may be wider than
    // the space that it takes in the line.
    const VoRect area = GetClientRect();
    const int maxOverhang = row.GetHeight();
    for (; first < last; ++first) {
        const int next = left + characters.GetCharacter(first).width;
        if (next >= area.left - maxOverhang)
            break;
        left = next;
    }
    int end = first;
    for (int right = left; end < last && right <= area.right + maxOverhang; ++end)
        right += characters.GetCharacter(end).width;
    drawer.DrawText(font, {left, row.top, row.right, row.bottom}, text.Substring(first, end - first),
                    kVoTextMiddle | kVoTextSingleLine, color, VoBlendMode::kAlphablend);

    const auto getX = [&](int index) { return left + VoMeasureTextWidth(text, font, first, index); };
    const VoRange selection = GetSelection();
    // Both ends of the range are inclusive, so the last drawn character is end - 1, and the
    // highlight reaches to one pixel before the character after it.
    const VoRange visibleSelection = {std::max(selection.first, first), std::min(selection.last, end - 1)};
    if (!visibleSelection.IsEmpty())
        drawer.FillRectangle(
            {getX(visibleSelection.first), row.top, getX(visibleSelection.last + 1) - 1, row.bottom}, color,
            VoBlendMode::kInvert);
    if (isCaretVisible_ && hasCaret) {
        const int x = getX(std::min(model_.GetCursorIndex(), end));
        drawer.FillRectangle({x, row.top, x + ScaleWidth(1) - 1, row.bottom}, color, VoBlendMode::kInvert);
    }
}

void VoEdit::ShowCaret() {
    // Shows the caret at once, so that the focus is visible before the first tick. From then on
    // OnTimer toggles it.
    isCaretVisible_ = true;
    Repaint();
    StartTimer(200);
}

void VoEdit::HideCaret() {
    isCaretVisible_ = false;
    Repaint();
    StopTimer();
}

void VoEdit::OnTimer() {
    isCaretVisible_ = !isCaretVisible_;
    RepaintNow();
}

// Input

bool VoEdit::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
        MoveCursor(HitTestCharacter(event.point), event.IsHeld(kVoShiftHeld));
        return true;
    case VoInputKind::kMouseMove: {
        if (!IsPressed(VoClick::kLeft))
            break;
        // Ignore movements within a character. Otherwise a small movement during a double click would
        // deselect the word.
        if (const int index = HitTestCharacter(event.point); index != model_.GetCursorIndex())
            MoveCursor(index, true);
        return true;
    }
    case VoInputKind::kLeftDoubleClick:
        model_.SelectWord(HitTestCharacter(event.point));
        EnsureCursorVisible();
        Repaint();
        return true;
    case VoInputKind::kWheel:
        return isMultiLine_ ? verticalScrollBar_.OnInputEvent(event) : VoControl::OnInputEvent(event);
    case VoInputKind::kFocusGained:
        ShowCaret();
        break;
    case VoInputKind::kFocusLost:
        HideCaret();
        break;
    case VoInputKind::kCharacter:
        // Characters are consumed even if the edit is read-only or the model refuses them. Only an
        // accepted one breaks the lines again and posts a change.
        if (!isReadOnly_ && model_.TypeCharacter(static_cast<char16_t>(event.key)))
            OnTextEdited();
        return true;
    case VoInputKind::kKeyDown:
        return OnKeyDown(event);
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

// Callers may pass an index one before the start or after the end, as the arrow keys do. Nothing
// is checked here; the range is up to the model.
void VoEdit::MoveCursor(int index, bool extendsSelection) {
    model_.MoveCursor(index, extendsSelection);
    EnsureCursorVisible();
    Repaint();
}

/// Moves the cursor up or down and keeps its horizontal position.
void VoEdit::MoveCursorByLines(int lines, bool extendsSelection) {
    const int line = GetCursorLine();
    // Page Down near the end stops at the last line. If the cursor is already there, the method
    // returns and leaves the selection untouched, even without Shift.
    const int target = std::clamp(line + lines, 0, lines_.GetLineCount() - 1);
    if (target == line)
        return;
    const int x =
        VoMeasureTextWidth(model_.GetText(), GetFont(), lines_[line].first, model_.GetCursorIndex());
    MoveCursor(FindIndexInLine(target, x), extendsSelection);
}

// The lines must be broken before scrolling, because a multi-line edit looks up the cursor's line
// in them. The change is posted last, when text, lines and view agree.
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
    // The order matters: moving and copying work in a read-only edit, changing the text doesn't.
    // What neither handles goes to the base class directly, as VoEdit::OnInputEvent would call
    // this method again.
    return MoveCursorByKey(event) || (!isReadOnly_ && EditTextByKey(event)) || VoControl::OnInputEvent(event);
}

/// Handles the keys that don't change the text.
bool VoEdit::MoveCursorByKey(const VoInputEvent& event) {
    const bool extendsSelection = event.IsHeld(kVoShiftHeld);
    const int cursor = model_.GetCursorIndex();
    const VoTextLine& line = lines_[GetCursorLine()];
    switch (event.key) {
    case kVoKeyLeft:
        MoveCursor(cursor - 1, extendsSelection);
        return true;
    case kVoKeyRight:
        MoveCursor(cursor + 1, extendsSelection);
        return true;
    case kVoKeyHome:
        MoveCursor(isMultiLine_ ? line.first : 0, extendsSelection);
        return true;
    case kVoKeyEnd:
        MoveCursor(isMultiLine_ ? line.end : model_.GetLength(), extendsSelection);
        return true;
    case kVoKeyUp:
    case kVoKeyDown:
        if (isMultiLine_)
            MoveCursorByLines(event.key == kVoKeyUp ? -1 : 1, extendsSelection);
        return isMultiLine_;
    case kVoKeyPageUp:
    case kVoKeyPageDown:
        if (isMultiLine_)
            MoveCursorByLines(event.key == kVoKeyPageUp ? -visibleLineCount_ : visibleLineCount_,
                              extendsSelection);
        return isMultiLine_;
    case 'A':
        if (!event.IsHeld(kVoControlHeld))
            return false;
        model_.SelectAll();
        // Does nothing in a multi-line edit, so selecting everything doesn't scroll away from what
        // the user is reading.
        ScrollSingleLineToCursor();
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

bool VoEdit::EditTextByKey(const VoInputEvent& event) {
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
        // The result of the event tells whether Enter counts as handled. If not, the key goes on
        // to the base class.
        if (!isMultiLine_)
            return enterEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this});
        model_.Insert("\n");
        OnTextEdited();
        return true;
    case kVoKeySpace:
        return true; // the space is inserted by the character event that follows
    case 'V':
        if (isControlHeld)
            PasteFromClipboard();
        return true;
    default:
        // Consume letters and digits, so that typing triggers no shortcuts.
        return IsLetterOrDigit(event.key);
    }
}

// Clipboard. The edit may be destroyed while an error box is open, so don't use the edit after that.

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

/// Converts line ends from CR LF or CR to LF.
VoString NormalizeLineEnds(const VoString& text) {
    // A CR before an LF is marked with a null and removed at the end; any other CR becomes an LF.
    // So a, CR, LF, b, CR, c turns into a, LF, b, LF, c. Nulls that were already in the text are
    // removed too.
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
        VoString text = NormalizeLineEnds(VoClipboard::GetText());
        if (!isMultiLine_) {
            // A copied line ends with a line feed, which must not become an invisible space after a path.
            while (!text.IsEmpty() && text[text.GetLength() - 1] == u'\n')
                text.Remove(text.GetLength() - 1, 1);
            text.BlanksToSpaces();
        }
        // If the model reports that it took nothing, no change is posted.
        if (!model_.Paste(text))
            return;
        RewrapLines();
        Repaint();
        NotifyChange();
    } catch (const VoException& error) {
        VoShowErrorBox(error.GetMessage(), this);
    }
}

// XML attributes and saved state

namespace {

/// The attributes are applied in this order. `maxlength` must come before `text`. Otherwise `SetMaxLength`
/// would truncate the new text.
constexpr VoAttributeBinding<VoEdit> kEditAttributes[] = {
    {"wraplines", &VoEdit::SetWrapLines},
    {"readonly", &VoEdit::SetReadOnly},
    {"multiline", &VoEdit::SetMultiLine},
    {"centertext", &VoEdit::SetTextCentered},
    {"maxlength", &VoEdit::SetMaxLength},
    {"text", &VoEdit::SetText},
    {"cursorpos", &VoEdit::SetCursorPosition},
    {"showchar",
     [](VoEdit& edit, const VoString& text) {
         // An empty value has no first character, so it leaves the mask as it is.
         if (!text.IsEmpty())
             edit.SetMaskCharacter(text[0]);
     }},
    {"filter",
     [](VoEdit& edit, const VoString& text) {
         edit.SetFilter(VoNamesMatch(text, "int")     ? VoCharFilter::IntegerFilter
                        : VoNamesMatch(text, "float") ? VoCharFilter::FloatFilter
                                                      : VoCharFilter::AllFilter);
     }},
};

} // namespace

void VoEdit::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, kEditAttributes);
    // Positions refer to the loaded text, so the selection comes after the attributes. If only the
    // end is given, the selection starts at the cursor: cursorpos 3 and selectionend 7 select the
    // characters between 3 and 7.
    if (element.FindAttribute("selectionend"))
        SetSelection(element.GetInteger("selectionstart", GetCursorIndex()),
                     element.GetInteger("selectionend", -1));
}

bool VoEdit::SaveState(VoXMLItem& state) const {
    const bool hasState = VoControl::SaveState(state);
    // A masked text must not end up in a saved state, so only the state of the base class counts.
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
    // Handlers run at once, while the lock is still held, and find the lines already broken.
    // NotifyChange isn't called, since the text doesn't come from the user's typing.
    GetStateLoadedCallback().CallHandlersNow({nullptr, this});
}

void VoEdit::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(
        hint,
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
