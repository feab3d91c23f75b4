#pragma once

#include "core/event/keyboard_shortcut.h"
#include "core/memory/link.h"
#include "core/memory/tag_table.h"
#include "core/module/host_interface.h"
#include "data/content/appearance.h"
#include "data/xml/item.h"
#include "gui/control/caption_button.h"
#include "gui/control/enumerations.h"
#include "gui/control/input_event.h"
#include "gui/control/style.h"
#include "gui/control/window_manager.h"
#include "gui/layout/axis.h"

#include <functional>
#include <limits>
#include <memory>

class VoBitmap;
class VoLayout;
enum class VoSizeKind;

/// On which axes something can take any size.
enum VoPlasticity : std::uint8_t {
    kVoPlasticNowhere = 0,
    kVoPlasticWidth = 1,
    kVoPlasticHeight = 2,
    kVoPlasticBoth = 3,
};

/// Whether a setter tells those who listen.
enum class VoNotify { kNo, kYes };

/// How a control wants to be placed by the layout that holds it. Changes count from the next layout on.
struct VoLayoutHints {
    VoPoint ratio{100, 100}; ///< share of what is free; 0 keeps the control's own extent
    VoPoint border;          ///< margin on each side
    int space = 0;           ///< distance to the next control, beyond that of the layout
    VoPoint span{1, 1};      ///< columns and rows of a grid
    VoAlignment alignment = VoAlignment::kLeftCenter;
};

/// Settings of a control that only take effect with the next layout, input or saving.
struct VoControlOptions {
    bool isTabStop = true;
    bool useParentHelp = false;
    bool isCollapsable = false;
    bool startsCollapsed = false; ///< until a saved state says otherwise
    bool isOverlay = false;       ///< lies over its siblings and takes no room
    bool autoDetectMinimalSize = true;
    bool isAutoSized = true;       ///< grows to its minimal size
    bool adaptSize = true;         ///< takes the size that its content likes best, once
    bool isPlastic = false;        ///< its height follows from its width
    bool plasticAdaptSize = false; ///< takes a size shaped like the screen
    double layoutFactor = 1.0;     ///< that shape's width, compared to the screen's

    bool isPassive = false;  ///< mere decoration to the mouse
    bool showsHover = false; ///< painted anew when hovered or pressed
    bool isLink = false;
    bool countsAsHelp = false; ///< its parent's help tells what is in it

    bool enableSaveState = true;     ///< the parent saves this control's state with its own
    bool saveSubControlState = true; ///< the states of its children are part of its own

    // Of windows only.
    bool closeOnEscape = true;
    bool moveToScreenCenter = true; ///< once
    bool autoSaveState = true;      ///< keeps the state in a file of its own
    bool saveWindowPosSize = true;
    bool saveOnlyAccepted = false; ///< not when the window was cancelled
    bool asksForHelp = true;       ///< F1 does
    bool isResizableX = true;
    bool isResizableY = true;
    bool isMovable = true;
    bool isFixed = false; ///< neither moved nor resized by hand
    bool movesByCaptionOnly = true;
    bool closeOnDeactivate = false;
    int borderGrip = 6; ///< pixels from the edge that resize
};

enum class VoClick { kLeft, kRight, kMiddle, kLink, kLeftDouble, kRightDouble, kMiddleDouble };

/// A row, tab or entry of a control, as scripts and listings name it.
struct VoControlRow {
    int index = 0;
    VoRect rectangle; ///< in the control
    VoString text = {};
    VoRowState state = {};
    bool isOpen = false; ///< its children are shown
};

/// A rectangle of a window that shows something and takes input. Controls form a tree: each belongs to its
/// parent, and one without a parent is a window.
///
/// Everything here happens on the user-interface thread. Whatever runs a modal loop, such as a menu, may end
/// any control: keep a `VoLink` over it. Handlers of events never run inside an operation.
class VoControl : public VoEventTarget, public VoLinkTarget {
public:
    /// Children are made by `Add`. Without a name a control gets a number.
    explicit VoControl(VoControl* parent, const VoString& name = {});
    ~VoControl() override;
    VoControl(const VoControl&) = delete;
    VoControl& operator=(const VoControl&) = delete;

    /// Makes a child at the end of the others: `panel.Add<VoButton>("ok", content)`.
    template <class T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        auto child = std::make_unique<T>(this, std::forward<Arguments>(arguments)...);
        T& result = *child;
        children_.push_back(std::move(child));
        return result;
    }
    /// Destroys a child.
    void Remove(VoControl& child);

    const VoString& GetName() const { return name_; }
    /// An empty one changes nothing.
    void SetName(const VoString& name) {
        if (!name.IsEmpty())
            name_ = name;
    }
    VoControl* GetParent() const { return parent_; }
    VoControl& GetWindow() { return *window_; }
    const VoControl& GetWindow() const { return *window_; }
    bool IsWindow() const { return window_ == this; }
    const VoVector<std::unique_ptr<VoControl>>& GetChildren() const { return children_; }
    /// The first one below this control, at any depth; null when there is none.
    VoControl* Find(const VoString& name) const;

    VoControlOptions& Options() { return options_; }
    const VoControlOptions& Options() const { return options_; }
    /// What others keep with the control until its end.
    VoTagTable& Tags() { return tags_; }
    VoLayoutHints& Hints() { return hints_; }
    const VoLayoutHints& Hints() const { return hints_; }

    // Properties. Each setter shows the change at once.
    bool IsVisible() const { return isVisible_; }
    void SetVisible(bool isVisible);
    /// The control and all its parents can be seen and have a size.
    bool IsShowing() const;
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);
    bool IsEnabledInTree() const;
    bool IsCollapsed() const { return isCollapsed_; }
    void SetCollapsed(bool isCollapsed);
    VoControlType GetControlType() const { return type_; }
    void SetControlType(VoControlType type);
    VoStdFont GetFontIndex() const { return font_; }
    void SetFont(VoStdFont font);
    const VoString& GetCaption() const { return caption_; }
    VoCaptionType GetCaptionType() const { return captionType_; }
    void SetCaption(const VoString& caption, VoCaptionType type = VoCaptionType::kNormal);
    void SetCaptionType(VoCaptionType type);
    const VoString& GetHelp() const { return help_; }
    void SetHelp(const VoString& help) { help_ = help; }
    /// Whether the caption has a help button; layouts find out whether there is anything to tell.
    bool ShowsHelpButton() const { return showsHelpButton_ && !options_.useParentHelp; }
    void SetShowHelp(bool showsHelpButton);
    const VoVector<std::unique_ptr<VoCaptionButton>>& GetCaptionButtons() const { return captionButtons_; }
    VoCaptionButton& AddCaptionButton(std::unique_ptr<VoCaptionButton> button);
    /// Shown, hidden, enabled and disabled with this control.
    VoControl* GetLabel() const { return label_; }
    virtual void SetLabel(VoControl* label) { label_ = label; }
    /// The child that fills what the layouts leave.
    VoControl* GetClientControl() const { return clientControl_; }
    void SetClientControl(VoControl* child);

    // What a control looks like, and what it says about itself.
    VoStyle& GetStyle() const;
    const VoFont& GetFont() const;
    virtual std::uint8_t GetVisualState() const;
    virtual VoColor GetStyleValue(VoStdColor color) const;
    virtual VoControlFace GetFace() const { return {}; }
    /// As a reader sees it, captions aside.
    virtual VoString GetShownText() const { return {}; }
    /// Those in view, if the control has any.
    virtual VoVector<VoControlRow> GetRows() const { return {}; }
    /// Fills a hint: attribute "info" (this control), "control" (its kind) and a child "controlitem" for each
    /// way to use it.
    virtual void GetHelpText(VoXMLItem& hint) const;
    /// Whether there is more to tell than `GetHelp`.
    virtual bool HasOwnHelp() const { return false; }

    // Painting. Both draw in the control's own coordinates, read the control and change nothing.
    virtual void DrawByStyle(VoDrawer& drawer) const;
    virtual void PaintContent(VoDrawer&) const {}
    /// Something that is shown has changed. Controls that keep prepared what they show prepare it anew.
    virtual void Invalidate() { Repaint(); }
    /// Has the control painted again as it is, soon.
    void Repaint() { RepaintRect(visibleRect_); }
    void RepaintRect(const VoRect& rectangle);
    void RepaintNow();

    // Sizes and places. Rectangles are in the control's own coordinates unless said otherwise.
    VoPoint GetSize() const { return size_; }
    void SetSize(VoPoint size);
    /// Changes the size by hand: never below the minimal one.
    virtual void Resize(VoPoint size);
    /// The size that it has now: a collapsed control may have another one.
    VoPoint GetShownSize() const;
    /// In the parent; `GetRect` is there as well.
    VoPoint GetPosition() const;
    VoRect GetRect() const { return VoRectAt(GetPosition(), GetShownSize()); }
    /// Of a child that no layout places: in the parent's free area.
    VoPoint GetFreePosition() const { return position_; }
    void SetFreePosition(VoPoint position) { position_ = position; }
    VoPoint GetPositionInWindow() const { return positionInWindow_; }
    VoRect GetOwnRect() const { return VoRectAt({}, GetShownSize()); }
    /// What the layouts leave of it.
    const VoRect& GetControlRect() const { return controlRect_; }
    /// Where children lie that no layout places: what layouts and decorations leave.
    const VoRect& GetFreeArea() const { return freeArea_; }
    /// Where the control draws its own content.
    VoRect GetClientRect() const;
    /// What no parent cuts off.
    const VoRect& GetVisibleRect() const { return visibleRect_; }
    /// Where the control answers to the mouse, as far as the style agrees.
    virtual VoRect GetMouseRect() const { return GetOwnRect(); }
    VoPoint GetMinimalSize() const { return minimalSize_; }
    void SetMinimalSize(VoPoint size) { minimalSize_ = size; }
    void SetMaximalSize(VoPoint size) { maximalSize_ = size; }
    /// The window's next layout gives every control in it the size that its content likes best.
    void AdaptWindowToContent();
    /// Of what the layouts leave, in pixels of a description.
    VoPoint GetMinimalClientSize() const { return minimalClientSize_; }
    void SetMinimalClientSize(VoPoint size) { minimalClientSize_ = size; }
    int ScaleWidth(int width) const { return GetStyle().ScaleWidth(width); }
    int ScaleHeight(int height) const { return GetStyle().ScaleHeight(height); }
    bool IsPointOnControl(VoPoint point) const;
    VoControl* ChildAt(VoPoint point) const;
    VoControl& DescendantAt(VoPoint point);
    /// A point of this control in another one, perhaps of another window.
    VoPoint MapPoint(VoPoint point, const VoControl& target) const;

    // What the sizing passes ask, content first.
    /// Client size that the control can't do without.
    virtual VoPoint ComputeMinimalSize() { return {}; }
    virtual VoPoint ComputePreferredSize() { return ComputeMinimalSize(); }
    virtual std::uint8_t GetPlasticity() const;
    /// Whether the control itself places the children that no layout does, and counts what they need.
    virtual bool PlacesFreeChildren() const { return false; }
    /// Client extent across the axis for one along it. Plastic controls supply it.
    virtual int ComputePlasticSize(VoAxis axis, int clientExtent);
    virtual void AdaptSize();
    /// The style has divided the control; a subclass may take some of the client area for itself.
    virtual void AdjustClientArea(VoRect& /*control*/, VoRect& /*client*/) {}
    virtual void Layout();

    /// Takes the style's default size. Every constructor ends with it.
    void ApplyStyleSize();
    void UpdateMinimalSize();
    /// Gives every control of the window its size anew, after others came into it, and lays it out.
    void ResetStyleSizes();
    /// Lays the control, or its whole window, out again.
    void UpdateLayout();
    void LayoutRecursive();

    // For layouts.

    /// `panel.AddLayout<VoLayoutGrid>(2)`
    template <class Layout, class... Arguments>
    Layout& AddLayout(Arguments&&... arguments) {
        auto layout = std::make_unique<Layout>(std::forward<Arguments>(arguments)...);
        Layout& result = *layout;
        layouts_.push_back(std::move(layout));
        return result;
    }
    /// Takes its room before the others do.
    VoLayout& AddOuterLayout(std::unique_ptr<VoLayout> layout);
    const VoVector<std::unique_ptr<VoLayout>>& GetLayouts() const { return layouts_; }
    VoLayout* GetPlacingLayout() const { return placingLayout_; }
    void SetPlacingLayout(VoLayout* layout);
    /// Extent on the other axis that a plastic control needs for an outer one on this.
    int ComputeAutoSize(VoAxis axis, int extent);
    /// Takes an extent without a new layout.
    void StoreExtent(VoAxis axis, int extent) { VoAlong(size_, axis) = extent; }
    void PlaceInCell(const VoRect& cell);

    // Input.
    /// Hands an event to whoever it is for. True when somebody used it.
    bool DispatchEvent(const VoInputEvent& event);
    /// An event of this control as another one gets it.
    VoInputEvent MapEvent(VoInputEvent event, const VoControl& target) const;
    /// Gives an event of this control to another one, perhaps of another window.
    bool ForwardEvent(VoControl& target, const VoInputEvent& event);
    /// Sees mouse and keys before `child` gets them, or the control itself where it is null. True keeps them.
    virtual bool PreviewEvent(VoControl* child, const VoInputEvent& event);
    /// What the control does with an event of its own. True when it used it; the base class knows the rest.
    virtual bool OnInputEvent(const VoInputEvent& event);
    /// Lets the control's shortcuts answer to a key that somebody else got.
    bool OfferShortcut(const VoInputEvent& event);
    /// A default control of a window is offered every event that nobody there used. The window, which is one
    /// itself, is moved and resized by it.
    virtual bool OnBorderMouseDown(const VoInputEvent& event);
    virtual void OnMouseEnter();
    /// The mouse is gone from the window, or a modal loop takes it away: nothing here holds it any longer.
    virtual void OnMouseLeave();
    /// The mouse has left this control, for another one of the window perhaps.
    virtual void OnMouseLeaveWindow();
    virtual VoCursor GetCursor(VoPoint point) const;
    /// Ticks of `StartTimer`.
    virtual void OnTimer() { RepaintNow(); }
    void StartTimer(int milliseconds);
    void StopTimer();
    bool IsHovered() const { return isHovered_; }
    bool IsPressed(VoClick button) const { return pressed_[static_cast<std::size_t>(button)]; }
    void SetMouseCapture();
    void ReleaseMouseCapture();
    bool HasMouseCapture() const;
    /// Ends what a held button does in the window, wherever the release goes. False when none is held.
    bool LetGoOfMouse();
    void UpdateCursorAtMouse();
    /// The mouse, in the control.
    VoPoint GetCursorPosition() const;

    // Focus. It moves through the window in the order of the tree.
    void SetFocus();
    bool HasFocus() const;
    /// The control or one below it has the focus.
    bool IsOnFocusPath() const;
    bool CanTakeFocus() const;
    void FocusNext();
    void FocusPrevious();

    // Events, which are posted to the windows configuration.
    VoClickEvent& GetClickEvent(VoClick click);
    /// The control's value was changed by hand.
    VoNotifyEvent& GetChangeEvent() { return Make(changed_); }
    /// Called at once when the control has loaded its state.
    VoCallback<VoOnNotifyParams>& GetLoadCallback() { return Make(loaded_); }
    VoOnKeyboardShortcut& GetShortcuts() { return Make(shortcuts_); }
    void NotifyChange();
    void NotifyChange(VoNotify notify) {
        if (notify == VoNotify::kYes)
            NotifyChange();
    }

    // Windows. Each of these works on the window that the control lies in.
    /// Makes this control, which has no parent, a window of the host's. The size is in pixels of a
    /// description.
    void InitializeWindow(VoControl* owner, const VoString& caption, VoPoint position = {},
                          VoPoint size = {1, 1});
    void Show();
    void Hide();
    void Close();
    virtual bool CanClose() { return true; }
    /// Shows the window above its owner and answers how it was closed. Any control may have ended meanwhile.
    virtual int ShowModal(VoControl* owner);
    /// Above the owner that it has.
    int ShowModal() { return ShowModal(GetOwner()); }
    void EndModal(int result);
    bool IsModal() const;
    int GetModalResult() const;
    /// For window managers, which write the result down when a loop ends.
    void SetModalResult(int result);
    VoControl* GetOwner() const;
    void SetOwner(VoControl* owner);
    VoVector<VoControl*> GetOwnedWindows() const;
    void ActivateWindow();
    bool IsActive() const;
    bool IsWindowVisible() const;
    bool IsWindowMaximized() const;
    void Maximize();
    void SetWindowPosition(VoPoint position);
    void SetWindowRect(const VoRect& rectangle);
    /// For a window that has grown: its screen shows as much of it as there is room for.
    void MoveOntoScreen();
    /// The window manager has moved or resized the window.
    void SyncWithNativeWindow();
    /// Another modal window keeps input from this one; null when none does.
    VoControl* GetActiveModalWindow();
    void AddDefaultControl(VoControl& control);
    VoControl* GetFocusedControl() const;
    void SetStyle(VoStyle* style);
    void UseStyleOf(const VoControl& other);
    /// Drawn in place of the style's background. Such a window has no borders to drag.
    void SetBackground(std::shared_ptr<const VoBitmap> background);
    /// `VoWindowEdge` bits of the border under a point.
    virtual int HitTestBorder(VoPoint point) const;
    /// Those that follow the mouse now, none while it moves the whole window; nothing while it doesn't drag.
    std::optional<int> GetDraggedEdges() const;

    // Descriptions and saved states.
    /// Reads what an element of a description says about the control, and makes what lies inside.
    virtual void LoadXmlAttributes(const VoXMLItem& element);
    /// Writes into an element what a person would like to find again. False when there is nothing.
    virtual bool SaveState(VoXMLItem& state) const;
    virtual void LoadState(const VoXMLItem& state);
    VoString GetStateFilePath() const;
    void SaveWindowState() const;
    void LoadWindowState();

protected:
    /// A control's client area depends on its own content, such as scroll bars that come and go.
    void ArrangeChildren();
    /// The window is laid out, and about to be shown for the first time.
    virtual void MoveToScreenCenter();

private:
    struct WindowPart;

    template <class T>
    static T& Make(std::unique_ptr<T>& event) {
        if (!event)
            event = std::make_unique<T>();
        return *event;
    }

    // Tree and layout.
    void ReleaseStyle();
    void NotifyHidden();
    void GiveMouseUp();
    bool IsFreeChild() const { return placingLayout_ == nullptr && !isClientControl_ && !options_.isOverlay; }
    bool IsPlaced() const { return placingLayout_ != nullptr || isClientControl_; }
    VoPoint FitContent(VoSizeKind kind);
    VoPoint ComputeAdaptedSize(VoPoint size);
    void AdaptSizeRecursive();
    void ApplyStyleSizeRecursive();
    void UpdateCollapsedSize();
    void UpdateClientArea();
    void UpdateWindowPosition();
    void UpdateHelpButtonFlag();

    // Input.
    bool DispatchMouse(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool DispatchOther(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool HandleEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool OfferUnusedEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    void TrackInputState(const VoInputEvent& event);
    void PostClicks(const VoInputEvent& event);
    void PostClick(VoClick click, VoPoint point);
    void RepaintForMouse();
    void SetHoveredChild(VoControl* child);
    void UpdateHover(VoPoint point, VoControl* child);
    void SendMouseNotice(VoInputKind kind);
    void UpdateCursor(VoPoint point);
    bool PostShortcut(const VoInputEvent& event, bool isPreview);
    bool HasShortcut(const VoInputEvent& event, bool isPreview) const;
    VoControl* GetNextInTree() const;
    VoControl* GetPreviousInTree() const;
    void MoveFocus(VoControl* (VoControl::*step)() const);

    // Windows.
    bool IsLive() const;
    void LayoutWindow();
    VoControl* FindShownModalWindow();
    bool HasBorder() const;
    void StartBorderDrag(VoPoint point, int edges);
    bool OnBorderDragMove(VoPoint point);
    bool EndBorderDrag(VoPoint point);
    VoRect ComputeDragRect(VoPoint point) const;
    void LoadWindowPlace(const VoXMLItem& state);
    void LoadNormalPlace(const VoXMLItem& state);

    VoString name_;
    VoControl* parent_;
    VoControl* window_;
    std::unique_ptr<WindowPart> windowPart_; ///< what only windows have
    VoVector<std::unique_ptr<VoControl>> children_;

    VoControlOptions options_;
    VoTagTable tags_;
    VoLayoutHints hints_;
    bool isVisible_ = true;
    bool isEnabled_ = true;
    bool isCollapsed_ = false;
    VoControlType type_ = VoControlType::kControl;
    VoStdFont font_ = VoStdFont::kNormal;
    VoString caption_;
    VoCaptionType captionType_ = VoCaptionType::kNone;
    VoString help_;
    bool showsHelpButton_ = true;
    VoVector<std::unique_ptr<VoCaptionButton>> captionButtons_;
    VoLink<VoControl> label_;

    VoVector<std::unique_ptr<VoLayout>> layouts_;
    VoLayout* placingLayout_ = nullptr; ///< takes itself out when it ends
    VoLink<VoControl> clientControl_;
    bool isClientControl_ = false;
    bool isLaidOut_ = false; ///< the style keeps something for the control
    VoPoint position_;
    VoPoint size_;
    VoPoint minimalSize_;
    VoPoint maximalSize_{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
    VoPoint minimalClientSize_;
    VoPoint collapsedSize_; ///< 0 on an axis: the size itself
    VoPoint positionInWindow_;
    VoRect controlRect_; ///< what the layouts leave of the whole
    VoRect clientArea_;  ///< what the decorations leave to children
    VoRect freeArea_;    ///< what the layouts leave of that
    VoRect visibleRect_;

    bool hasTimer_ = false;
    bool isHovered_ = false;
    bool pressed_[3] = {};      ///< by `VoClick`
    std::uint32_t usedKey_ = 0; ///< that went down last; 0 when it was left to others
    VoLink<VoControl> focusedChild_;
    VoLink<VoControl> hoveredChild_;
    VoLink<VoControl> capturedChild_;

    std::unique_ptr<VoClickEvent> clicks_[7];
    std::unique_ptr<VoNotifyEvent> changed_;
    std::unique_ptr<VoCallback<VoOnNotifyParams>> loaded_;
    std::unique_ptr<VoOnKeyboardShortcut> shortcuts_;
};

/// Edges that a drag of a window's border moves.
enum VoWindowEdge { kVoLeftEdge = 1, kVoRightEdge = 2, kVoTopEdge = 4, kVoBottomEdge = 8 };

/// A drawer to measure with, lent by the control's style for a scope.
class VoScopedDrawer {
public:
    explicit VoScopedDrawer(const VoControl& control)
        : control_(control), state_(control.GetStyle().GetControlState(control)),
          drawer_(state_.AcquireDrawer(control)) {}
    ~VoScopedDrawer() { state_.ReleaseDrawer(control_, drawer_); }
    VoScopedDrawer(const VoScopedDrawer&) = delete;
    VoScopedDrawer& operator=(const VoScopedDrawer&) = delete;

    VoDrawer& operator*() const { return drawer_; }

private:
    const VoControl& control_;
    VoStyle::ControlState& state_;
    VoDrawer& drawer_;
};

/// The work area of the screen that holds the control's middle, or of the main screen for null.
VoRect VoGetControlScreenWorkArea(const VoControl* control);
