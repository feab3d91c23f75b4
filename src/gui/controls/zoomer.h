#pragma once

#include "gui/control/control.h"

class VoButton;
class VoScrollBar;

/// A control that selects the visible part of a range, with a scroll bar and with buttons that zoom in, zoom
/// out and show the whole range.
class VoZoomer final : public VoControl {
public:
    enum Button : unsigned { kZoomIn = 1, kZoomOut = 2, kZoomDefault = 4, kAllButtons = 7 };

    /// Creates an empty control. `LoadXmlAttributes` adds the scroll bar and the buttons.
    explicit VoZoomer(VoControl* parent, const VoString& name = {});
    VoZoomer(VoControl* parent, const VoString& name, VoAxis axis, double minimum, double maximum,
             unsigned buttons, double minimalPageSize);

    double GetPosition() const { return position_; }
    double GetPageSize() const { return pageSize_; }
    /// Sets the range, and the start and the size of its visible part. Clamps the visible part to the range,
    /// but never makes it smaller than the minimal page size.
    void SetViewRange(double minimum, double maximum, double position, double pageSize, VoNotify notify);
    /// Halves the size of the visible part and keeps its center. `ZoomOut` doubles the size.
    void ZoomIn(VoNotify notify);
    void ZoomOut(VoNotify notify);
    void ResetView(VoNotify notify);
    /// Scrolls forward by one step, or back if `direction` is negative.
    void ScrollByStep(int direction);

    bool HasOwnHelp() const override { return true; }
    void GetHelpText(VoXMLItem& hint) const override;
    /// Returns the start and the end of the visible part.
    VoString GetDisplayText() const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    void LoadState(const VoXMLItem& state) override;

private:
    struct Members;

    void CreateChildren(VoAxis axis, unsigned buttons);
    VoButton* AddButton(VoAxis axis, const VoString& name, VoStdIcon icon,
                        void (VoZoomer::*onClick)(VoNotify));
    void OnScrollBarChanged();
    void SetView(VoNotify notify);

    double minimum_ = 0;
    double maximum_ = 1;
    double minimalPageSize_ = 0.1;
    double position_ = 0;
    double pageSize_ = 1;
    VoScrollBar* scrollBar_ = nullptr;
    VoButton* zoomInButton_ = nullptr;
    VoButton* zoomOutButton_ = nullptr;
    VoButton* zoomDefaultButton_ = nullptr;
};
