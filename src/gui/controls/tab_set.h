#pragma once

#include "gui/control/control.h"

class VoRepeaterButton;
enum class VoSide;

/// A row of tabs, of which the selected one shows its page. Tabs that don't fit scroll.
class VoTabSet final : public VoControl {
public:
    explicit VoTabSet(VoControl* parent, const VoString& name = {}, bool fitsAll = false);

    /// The page may be null. A width of 0 is that of the content.
    void AddTab(const VoContentDataRef& content, VoControl* page = nullptr, int width = 0);
    void ClearTabs();
    int GetTabCount() const { return static_cast<int>(tabs_.size()); }
    /// All tabs share the width instead of scrolling.
    void SetFitAllButtons(bool fitsAll);

    int GetSelected() const;
    void SetSelected(int index, VoNotify notify);
    /// Keeps the index in a variable.
    void BindSelected(int& variable);
    void ShowItemMenu();

    VoPoint ComputeMinimalSize() override;
    std::uint8_t GetPlasticity() const override { return fitsAll_ ? kVoPlasticNowhere : kVoPlasticBoth; }
    void Layout() override;
    void Invalidate() override;
    void PaintContent(VoDrawer& drawer) const override;
    VoVector<VoControlRow> GetRows() const override;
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
                                      void (VoTabSet::*click)());
    VoRect GetTabRect(int index) const;
    /// -1 where there is none.
    int HitTestTab(VoPoint point) const;
    void PaintTab(VoDrawer& drawer, int index) const;
    void EnsureTabVisible(int index);
    void UpdateScrollButtons();
    void ScrollBack();
    void ScrollForward();

    VoVector<Tab> tabs_;
    VoValueSource<int> selected_ = 0;
    int hovered_ = -1;
    int offset_ = 0; ///< pixels by which the row is scrolled
    bool fitsAll_;
    VoRepeaterButton& back_;
    VoRepeaterButton& forward_;
};
