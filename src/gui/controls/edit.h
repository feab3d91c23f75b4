#pragma once

#include "gui/control/control.h"
#include "gui/controls/line_layout.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/text_model.h"

/// A text to edit. It is one line, unless it is made `SetMultiLine`.
///
/// What is typed, pasted or deleted posts the change event; what the program sets doesn't.
class VoEdit : public VoControl {
public:
    explicit VoEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});

    const VoString& GetText() const { return model_.GetText(); }
    void SetText(const VoString& text);
    /// With every character hidden behind the show character, if there is one.
    VoString GetDisplayText() const;
    VoString GetShownText() const override { return GetDisplayText(); }

    /// The selected characters; empty when there are none.
    VoRange GetSelection() const { return model_.GetSelection(); }
    /// From one place between characters to another, whichever comes first. An end of -1 selects nothing.
    void SetSelection(int anchor, int end);
    /// Characters before the caret. (`GetCursorPosition` is where the mouse is.)
    int GetCursorIndex() const { return model_.GetCursor(); }
    void SetCursorPosition(int index);

    /// That typing and pasting may reach. A longer text is cut now.
    void SetMaxLength(int length);
    void SetFilter(VoCharFilter::Interface filter) { model_.SetFilter(filter); }
    void SetReadOnly(bool isReadOnly) { isReadOnly_ = isReadOnly; }
    void SetMultiLine(bool isMultiLine);
    bool IsMultiLine() const { return isMultiLine_; }
    /// Breaks long lines between words. Else they are scrolled.
    void SetWrapLines(bool wrapsLines);
    void SetCenterText(bool centersText);
    /// For passwords: a single line shows this in place of every character, and neither copies nor saves its
    /// text. 0 shows the text.
    void SetShowCharacter(char16_t character);

    /// Enter was pressed in a single line. Without handlers the key goes on to the window's default button.
    VoNotifyEvent& GetEnterEvent() { return entered_; }

    void PaintContent(VoDrawer& drawer) const override;
    void Layout() override;
    VoPoint ComputeMinimalSize() override { return {0, GetFont().GetLineHeight()}; }
    std::uint8_t GetPlasticity() const override { return isMultiLine_ ? kVoPlasticBoth : kVoPlasticWidth; }
    bool OnInputEvent(const VoInputEvent& event) override;
    VoCursor GetCursor(VoPoint) const override { return VoStdCursor::kIBeam; }
    void OnTimer() override;
    void GetHelpText(VoXMLItem& hint) const override;
    bool HasOwnHelp() const override { return true; }

    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    bool IsMasked() const { return showCharacter_ != 0 && !isMultiLine_; }

    // Places between characters.
    int HitTestCharacter(VoPoint point) const;
    /// Where the characters from `first` up to `last` begin in a row.
    int GetTextLeft(const VoFont& font, int first, int last, const VoRect& row) const;
    /// So many pixels from the left.
    int FindPlaceInLine(int line, int x) const;
    int GetCursorLine() const { return lines_.FindLine(model_.GetCursor()); }
    /// Call it when the text or the width has changed.
    void RewrapLines();
    void UpdateScrollBars();
    void OnScrollBarChanged();
    void EnsureCursorVisible();
    /// A single line always shows its caret; several lines may be scrolled away from it.
    void ScrollSingleLine();
    void ScrollLines();
    void PaintLine(VoDrawer& drawer, int first, int last, const VoRect& row, bool hasCaret) const;

    // Input.
    void ShowCaret();
    void HideCaret();
    void MoveCursor(int place, bool isSelecting);
    void MoveCursorByLines(int lines, bool isSelecting);
    void OnTextEdited();
    bool OnKeyDown(const VoInputEvent& event);
    bool MoveByKey(const VoInputEvent& event);
    bool EditByKey(const VoInputEvent& event);
    void CopyToClipboard();
    void PasteFromClipboard();

    VoTextModel model_;
    VoLineLayout lines_; ///< of several lines
    bool isMultiLine_ = false;
    bool wrapsLines_ = true;
    bool isReadOnly_ = false;
    bool centersText_ = false;
    char16_t showCharacter_ = 0;

    // What is in view.
    int firstCharacter_ = 0;   ///< of a single line
    int firstVisibleLine_ = 0; ///< of several, as what follows
    int visibleLineCount_ = 1;
    int horizontalOffset_ = 0; ///< pixels scrolled to the left
    bool isCaretShown_ = false;

    VoScrollBar& verticalBar_;
    VoScrollBar& horizontalBar_;
    VoNotifyEvent entered_;
};

/// An edit for several lines.
class VoMultiLineEdit final : public VoEdit {
public:
    explicit VoMultiLineEdit(VoControl* parent, const VoString& name = {}, const VoString& text = {});
};
