#pragma once

#include "gui/control/control.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/text_line_layout.h"
#include "gui/controls/text_model.h"

/// A text edit. It has a single line unless `SetMultiLine` is called.
///
/// The change event is posted when the user types, pastes or deletes text, but not when the program sets the
/// text.
class VoEdit : public VoControl {
public:
    explicit VoEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});

    const VoString& GetText() const { return model_.GetText(); }
    void SetText(const VoString& text);
    /// Returns the text as it is displayed. If a mask character is set, it replaces every character of the
    /// text.
    VoString GetMaskedText() const;
    VoString GetDisplayText() const override { return GetMaskedText(); }

    /// Returns the range of selected characters, which is empty if nothing is selected.
    VoRange GetSelection() const { return model_.GetSelection(); }
    /// Selects the characters between two positions, in either order. An `end` of -1 selects nothing.
    void SetSelection(int anchor, int end);
    /// Returns the number of characters before the caret. (`GetCursorPosition` returns the position of the
    /// mouse.)
    int GetCursorIndex() const { return model_.GetCursorIndex(); }
    void SetCursorPosition(int index);

    /// Limits the length that the text can reach by typing and pasting. Truncates the current text if it is
    /// longer.
    void SetMaxLength(int length);
    void SetFilter(VoCharFilter::Interface filter) { model_.SetFilter(filter); }
    void SetReadOnly(bool isReadOnly) { isReadOnly_ = isReadOnly; }
    void SetMultiLine(bool isMultiLine);
    bool IsMultiLine() const { return isMultiLine_; }
    /// Sets whether long lines are wrapped between words. Otherwise they scroll horizontally.
    void SetWrapLines(bool wrapsLines);
    void SetTextCentered(bool isCentered);
    /// Sets a character that is displayed in place of every character, for example to hide a password. A
    /// masked text can't be copied and isn't saved. Has no effect in a multi-line edit. 0 removes the mask.
    void SetMaskCharacter(char16_t character);

    /// Posted when the user presses Enter in a single-line edit. If the event has no handlers, Enter clicks
    /// the default button of the window.
    VoNotifyEvent& GetEnterEvent() { return enterEvent_; }

    void PaintContent(VoDrawer& drawer) const override;
    void Layout() override;
    VoPoint ComputeMinimalSize() override { return {0, GetFont().GetLineHeight()}; }
    std::uint8_t GetPlasticity() const override { return isMultiLine_ ? kVoStretchBoth : kVoStretchWidth; }
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint) const override { return VoStdCursor::kIBeam; }
    void OnTimer() override;
    void GetHelpText(VoXMLItem& hint) const override;
    bool HasOwnHelp() const override { return true; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    bool IsMasked() const { return maskCharacter_ != 0 && !isMultiLine_; }

    // Layout and scrolling. In these functions, an index is the number of characters before a position.
    int HitTestCharacter(VoPoint point) const;
    /// Returns the x coordinate at which the characters from `first` to `last` (exclusive) start in a row.
    int GetTextLeft(const VoFont& font, int first, int last, const VoRect& row) const;
    /// Returns the index of the character that is `x` pixels to the right of the start of a line.
    int FindIndexInLine(int line, int x) const;
    int GetCursorLine() const { return lines_.FindLineOfCursor(model_.GetCursorIndex()); }
    /// Breaks the text into lines, or scrolls a single line to the caret. Must be called when the text or the
    /// size of the edit has changed.
    void RewrapLines();
    void UpdateScrollBars();
    void OnScrollBarChanged();
    void EnsureCursorVisible();
    /// Scrolls a single-line edit until the caret is visible. Does nothing in a multi-line edit, because the
    /// user may have scrolled away from the caret.
    void ScrollSingleLineToCursor();
    void ScrollMultiLineToCursor();
    void PaintLine(VoDrawer& drawer, int first, int last, const VoRect& row, bool hasCaret) const;

    // Input
    void ShowCaret();
    void HideCaret();
    void MoveCursor(int index, bool extendsSelection);
    void MoveCursorByLines(int lines, bool extendsSelection);
    void OnTextEdited();
    bool OnKeyDown(const VoInputEvent& event);
    bool MoveCursorByKey(const VoInputEvent& event);
    bool EditTextByKey(const VoInputEvent& event);
    void CopyToClipboard();
    void PasteFromClipboard();

    VoTextModel model_;
    VoTextLineLayout lines_; ///< only computed in a multi-line edit
    bool isMultiLine_ = false;
    bool wrapsLines_ = true;
    bool isReadOnly_ = false;
    bool isTextCentered_ = false;
    char16_t maskCharacter_ = 0;

    // Scroll position
    int firstVisibleCharacter_ = 0; ///< only used in a single-line edit
    int firstVisibleLine_ = 0;      ///< only used in a multi-line edit
    int visibleLineCount_ = 1;
    int horizontalOffset_ = 0; ///< pixels by which the lines are scrolled to the left
    bool isCaretVisible_ = false;

    VoScrollBar& verticalScrollBar_;
    VoScrollBar& horizontalScrollBar_;
    VoNotifyEvent enterEvent_;
};

/// A text edit with several lines. Unlike `VoEdit`, it also stretches vertically in layouts.
class VoMultiLineEdit final : public VoEdit {
public:
    explicit VoMultiLineEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});
};
