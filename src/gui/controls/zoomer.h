#pragma once

#include "gui/control/control.h"

class VoButton;
class VoScrollBar;

/// Chooses which part of a range is in view: a scroll bar that moves the view, and buttons that enlarge it,
/// shrink it or show everything.
class VoZoomer final : public VoControl {
public:
    enum Button : unsigned { kZoomIn = 1, kZoomOut = 2, kZoomDefault = 4, kAllButtons = 7 };

    /// For descriptions, which tell the rest: without any children yet.
    explicit VoZoomer(VoControl* parent, const VoString& name = {});
    VoZoomer(VoControl* parent, const VoString& name, VoAxis axis, double minimum, double maximum,
             unsigned buttons, double minimalPage);

    double GetPosition() const { return position_; }
    double GetPage() const { return page_; }
    /// The page never leaves the range and never becomes smaller than the minimal one, which wins.
    void SetViewRange(double minimum, double maximum, double position, double page, VoNotify notify);
    /// Twice as large, around the middle of the view; or half as large; or all there is.
    void ZoomIn(VoNotify notify);
    void ZoomOut(VoNotify notify);
    void ResetView(VoNotify notify);
    /// By notches of the wheel, as if the scroll bar were moved.
    void Scroll(int notches);

    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    /// The two ends of what is in view.
    VoString GetShownText() const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Members;

    void AddParts(VoAxis axis, unsigned buttons);
    VoButton* AddButton(VoAxis axis, const VoString& name, VoStdIcon icon, void (VoZoomer::*click)(VoNotify));
    void OnScrollBarChanged();
    void SetView(VoNotify notify);

    double minimum_ = 0;
    double maximum_ = 1;
    double minimalPage_ = 0.1;
    double position_ = 0;
    double page_ = 1;
    VoScrollBar* scrollBar_ = nullptr;
    VoButton* zoomIn_ = nullptr;
    VoButton* zoomOut_ = nullptr;
    VoButton* zoomDefault_ = nullptr;
};
