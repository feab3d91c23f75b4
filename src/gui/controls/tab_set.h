#pragma once

#include "gui/control/control.h"

class VoRepeaterButton;
enum class VoSide;

/// A row of tabs. The page of the selected tab is visible, and all other pages are hidden.
class VoTabSet final : public VoControl {
public:
    explicit VoTabSet(VoControl* parent, const VoString& name = {}, bool fitsAllTabs = false);

    /// `page` is the control that is visible while the tab is selected, or null. With a `width` of 0, the tab
    /// is as wide as its content.
    void AddTab(const VoContentDataRef& content, VoControl* page = nullptr, int width = 0);
    void ClearTabs();
    int GetTabCount() const { return static_cast<int>(tabs_.size()); }
    /// Sets whether the tabs fill the whole width in equal parts. Otherwise the row of tabs scrolls if it is
    /// too long.
    void SetFitAllButtons(bool fitsAllTabs);

    int GetSelectedIndex() const;
    void SetSelected(int index, VoNotify notify);
    /// Uses `variable` as the index of the selected tab from now on.
    void BindSelected(int& variable);
    void ShowItemMenu();

    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return fitsAllTabs_ ? kVoStretchNone : kVoStretchBoth; }
    void Layout() override;
    void Invalidate() override;
    void PaintContent(VoDrawer& drawer) const override;
    VoVector<VoControlRow> GetVisibleRows() const override;
    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    VoCursor GetCursor(VoPoint point) const override;
    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override;
    bool OnInputEvent(const VoInputEvent& event) override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Tab {
        VoContentDataRef content;
        VoLink<VoControl> page;
        int width;
    };

    VoRepeaterButton& AddScrollButton(const VoString& name, VoStdIcon icon, VoSide side,
                                      void (VoTabSet::*onClick)());
    VoRect GetTabRect(int index) const;
    /// Returns the index of the tab at a point, or -1.
    int HitTestTab(VoPoint point) const;
    void PaintTab(VoDrawer& drawer, int index) const;
    void EnsureTabVisible(int index);
    void UpdateScrollButtons();
    void ScrollBack();
    void ScrollForward();

    VoVector<Tab> tabs_;
    VoValueSource<int> selectedIndex_ = 0;
    int hoveredTab_ = -1;
    int scrollOffset_ = 0; ///< pixels by which the row is scrolled to the left
    bool fitsAllTabs_;
    VoRepeaterButton& scrollBackButton_;
    VoRepeaterButton& scrollForwardButton_;
};
