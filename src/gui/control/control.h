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

/// The axes on which a control can take any size.
enum VoStretchAxes : std::uint8_t {
    kVoStretchNone = 0,
    kVoStretchWidth = 1,
    kVoStretchHeight = 2,
    kVoStretchBoth = 3,
};

/// Whether a setter posts the change event.
enum class VoNotify { kNo, kYes };

/// The settings that a layout uses to place a control. Changes take effect when the layout places the control
/// again.
struct VoLayoutHints {
    /// The shares of the free width and height that the control gets, relative to the other controls. With 0,
    /// the control keeps its own width or height.
    VoPoint stretchFactor{100, 100};
    VoPoint margin;       ///< pixels on each side
    int spacingAfter = 0; ///< pixels after the control, in addition to the layout's spacing
    VoPoint span{1, 1};   ///< number of columns and rows that the control covers in a grid
    VoAlignment alignment = VoAlignment::kLeftCenter;
};

/// Settings of a control. A change takes effect the next time the setting is used, for example when the
/// window is laid out again.
struct VoControlOptions {
    bool isTabStop = true;
    bool usesParentHelp = false;
    bool isCollapsible = false;
    /// Whether the control is collapsed by default. If so, `SaveState` also saves the expanded state, because
    /// it differs from the default.
    bool startsCollapsed = false;
    bool isOverlay = false; ///< covers its siblings; layouts reserve no space for it
    bool autoDetectMinimalSize = true;
    bool isAutoSized = true;   ///< the control gets the style's default size, but at least its minimal size
    bool adaptSize = true;     ///< `AdaptWindowOnNextLayout` lets the control grow to its preferred size
    bool wrapsContent = false; ///< the height follows from the width, as in wrapped text
    bool adaptsToScreenShape = false; ///< the control gets about the aspect ratio of the screen
    double screenShapeFactor = 1.0;   ///< desired aspect ratio divided by that of the screen

    bool isPassive = false;  ///< the control shows no reaction to the mouse, like a label or panel
    bool showsHover = false; ///< the control looks different while it is hovered or pressed
    bool isLink = false;
    bool mergesHelpIntoParent = false; ///< the parent's help includes the help of this control's children

    bool savesState = true;       ///< the parent's saved state includes this control
    bool savesChildStates = true; ///< the saved state includes the children

    // Settings that only apply to windows.
    bool closesOnEscape = true;
    bool startsCentered = true; ///< a new window is centered unless its saved bounds are restored
    bool autoSaveState = true;  ///< hiding the window saves the state, and the first `Show` loads it
    bool savesWindowBounds = true;
    bool savesOnlyIfAccepted = false; ///< a modal window only saves its state after "OK"
    bool opensHelpOnF1 = true;
    bool isResizableX = true;
    bool isResizableY = true;
    bool isMovable = true;
    bool hasFixedBounds = false; ///< the user can neither move nor resize the window
    bool movesByCaptionOnly = true;
    bool closesOnDeactivation = false;
    int resizeBorderWidth = 6; ///< pixels
};

enum class VoClick { kLeft, kRight, kMiddle, kLink, kLeftDouble, kRightDouble, kMiddleDouble };

/// A visible row, tab or menu entry of a control. The host uses it to describe the user interface, for
/// example to scripts.
struct VoControlRow {
    int index = 0;
    VoRect rectangle; ///< in the coordinates of the control
    VoString text = {};
    VoRowState state = {};
    bool isExpanded = false; ///< the children of the tree item are visible
};

/// A rectangular element of the user interface that displays something and handles input. Controls form a
/// tree: a parent owns its children, and a control without a parent is a window.
///
/// Only the user-interface thread may use controls. Handlers that run in a modal loop, for example while a
/// menu is open, can destroy any control. If you need a control after the loop, keep a `VoLink` to it, which
/// becomes null when the control is destroyed. Event handlers never run inside an operation of a control,
/// because events are queued and delivered later.
class VoControl : public VoEventTarget, public VoLinkTarget {
public:
    /// Use `Add` to create children. A control without a name gets a unique number as its name.
    explicit VoControl(VoControl* parent, const VoString& name = {});
    ~VoControl() override;
    VoControl(const VoControl&) = delete;
    VoControl& operator=(const VoControl&) = delete;

    /// Creates a child and appends it to the children, for example `panel.Add<VoButton>("ok", content)`.
    template <class T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        auto child = std::make_unique<T>(this, std::forward<Arguments>(arguments)...);
        T& result = *child;
        children_.push_back(std::move(child));
        return result;
    }
    /// Destroys a child. Throws "Index out of range." if the control has no such child.
    void Remove(VoControl& child);

    const VoString& GetName() const { return name_; }
    void SetName(const VoString& name) {
        if (!name.IsEmpty())
            name_ = name;
    }
    VoControl* GetParent() const { return parent_; }
    VoControl& GetWindow() { return *window_; }
    const VoControl& GetWindow() const { return *window_; }
    bool IsWindow() const { return window_ == this; }
    const VoVector<std::unique_ptr<VoControl>>& GetChildren() const { return children_; }
    /// Returns the first descendant with this name, or null.
    VoControl* Find(const VoString& name) const;

    VoControlOptions& GetOptions() { return options_; }
    const VoControlOptions& GetOptions() const { return options_; }
    /// Returns the data that other objects have attached to the control. The control owns this data.
    VoTagTable& GetTags() { return tags_; }
    VoLayoutHints& GetLayoutHints() { return hints_; }
    const VoLayoutHints& GetLayoutHints() const { return hints_; }

    // Properties. Setters repaint the control or lay it out again if necessary.
    bool IsVisible() const { return isVisible_; }
    void SetVisible(bool isVisible);
    /// Returns whether the control and all its parents are visible and its size isn't zero.
    bool IsShowing() const;
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);
    bool IsEnabledInTree() const;
    bool IsCollapsed() const { return isCollapsed_; }
    void SetCollapsed(bool isCollapsed);
    VoControlType GetControlType() const { return type_; }
    void SetControlType(VoControlType type);
    VoStdFont GetStdFont() const { return font_; }
    void SetFont(VoStdFont font);
    const VoString& GetCaption() const { return caption_; }
    VoCaptionType GetCaptionType() const { return captionType_; }
    void SetCaption(const VoString& caption, VoCaptionType type = VoCaptionType::kNormal);
    void SetCaptionType(VoCaptionType type);
    const VoString& GetHelp() const { return help_; }
    void SetHelp(const VoString& help) { help_ = help; }
    /// Returns whether the caption has a help button. `Layout` removes the button if there are no help texts.
    bool ShowsHelpButton() const { return showsHelpButton_ && !options_.usesParentHelp; }
    void SetShowHelp(bool showsHelpButton);
    const VoVector<std::unique_ptr<VoCaptionButton>>& GetCaptionButtons() const { return captionButtons_; }
    VoCaptionButton& AddCaptionButton(std::unique_ptr<VoCaptionButton> button);
    /// Returns the label of the control. It is shown, hidden, enabled and disabled together with the control.
    VoControl* GetLabel() const { return label_; }
    virtual void SetLabel(VoControl* label) { label_ = label; }
    /// Returns the child that fills the space remaining after all layouts have placed their controls.
    VoControl* GetClientControl() const { return clientControl_; }
    void SetClientControl(VoControl* child);

    // Appearance, displayed text and help
    VoStyle& GetStyle() const;
    const VoFont& GetFont() const;
    virtual std::uint8_t GetVisualState() const;
    virtual VoColor GetStyleValue(VoStdColor color) const;
    virtual VoControlDisplayState GetDisplayState() const { return {}; }
    /// Returns the text that the control displays, without its caption.
    virtual VoString GetDisplayText() const { return {}; }
    /// Returns the visible rows, tabs or menu entries. Most controls have none.
    virtual VoVector<VoControlRow> GetVisibleRows() const { return {}; }
    /// Fills an XML element with help: the attributes "info" (about this control) and "control" (about this
    /// kind of control), and a child "controlitem" for each way to use the control.
    virtual void GetHelpText(VoXMLItem& hint) const;
    /// Returns whether the control has more help than the text that `GetHelp` returns.
    virtual bool HasOwnHelp() const { return false; }

    // Painting. `DrawByStyle` and `PaintContent` draw in the coordinates of the control. They must not change
    // the control.
    virtual void DrawByStyle(VoDrawer& drawer) const;
    virtual void PaintContent(VoDrawer&) const {}
    /// Updates cached display data, such as formatted text, and repaints the control. Call it after a
    /// displayed value has changed.
    virtual void Invalidate() { Repaint(); }
    /// Requests a repaint. The control is painted when the current event has been handled.
    void Repaint() { RepaintRect(visibleRect_); }
    void RepaintRect(const VoRect& rectangle);
    void RepaintNow();

    // Sizes and positions. Rectangles are in the coordinates of the control unless a comment says otherwise.
    VoPoint GetSize() const { return size_; }
    void SetSize(VoPoint size);
    /// Applies a size that the user has chosen, but at least the minimal size.
    virtual void Resize(VoPoint size);
    /// Returns the size on the screen. It differs from `GetSize` while the control is collapsed.
    VoPoint GetCurrentSize() const;
    /// Returns the position in the coordinates of the parent. `GetRect` uses these coordinates, too.
    VoPoint GetPosition() const;
    VoRect GetRect() const { return VoMakeRectAt(GetPosition(), GetCurrentSize()); }
    /// Returns the position relative to `GetFreeArea` of the parent. This position is only used if no layout
    /// places the control.
    VoPoint GetManualPosition() const { return position_; }
    void SetManualPosition(VoPoint position) { position_ = position; }
    VoPoint GetPositionInWindow() const { return positionInWindow_; }
    VoRect GetOwnRect() const { return VoMakeRectAt({}, GetCurrentSize()); }
    /// Returns the part of the control that neither its decorations, such as the caption, nor its layouts
    /// use.
    const VoRect& GetControlRect() const { return controlRect_; }
    /// Returns the area in which children are placed if no layout places them. It excludes decorations and
    /// layouts, like `GetControlRect`, but isn't clipped to the control.
    const VoRect& GetFreeArea() const { return freeArea_; }
    /// Returns the area in which the control draws its own content.
    VoRect GetClientRect() const;
    /// Returns the part of the control that its parents don't clip.
    const VoRect& GetVisibleRect() const { return visibleRect_; }
    /// Returns the area that reacts to the mouse. The style can exclude parts of it.
    virtual VoRect GetHitTestRect() const { return GetOwnRect(); }
    VoPoint GetMinimalSize() const { return minimalSize_; }
    void SetMinimalSize(VoPoint size) { minimalSize_ = size; }
    void SetMaximalSize(VoPoint size) { maximalSize_ = size; }
    /// Lets the controls of the window grow to their preferred sizes the next time the window is laid out.
    /// Controls without the option `adaptSize` keep their sizes.
    void AdaptWindowOnNextLayout();
    /// Returns the minimal size of the area that the layouts leave free, in unscaled pixels.
    VoPoint GetMinimalClientSize() const { return minimalClientSize_; }
    void SetMinimalClientSize(VoPoint size) { minimalClientSize_ = size; }
    int ScaleWidth(int width) const { return GetStyle().ScaleWidth(width); }
    int ScaleHeight(int height) const { return GetStyle().ScaleHeight(height); }
    bool IsPointOnControl(VoPoint point) const;
    VoControl* ChildAt(VoPoint point) const;
    VoControl& DescendantAt(VoPoint point);
    /// Converts a point to the coordinates of another control, which may be in another window.
    VoPoint MapPointTo(VoPoint point, const VoControl& target) const;

    // Computing sizes. The sizes of the children are computed before the size of their parent. Client sizes
    // exclude the decorations of a control, such as its caption. Outer sizes include them.

    /// Returns the smallest client size in which the control is usable.
    virtual VoPoint ComputeMinimalSize() { return {}; }
    virtual VoPoint ComputePreferredSize() { return ComputeMinimalSize(); }
    /// Returns the axes on which the control can take any size, as `VoStretchAxes` bits.
    virtual std::uint8_t GetPlasticity() const;
    /// Returns whether the control itself arranges the children that no layout places, and includes them in
    /// its minimal size.
    virtual bool PlacesChildrenItself() const { return false; }
    /// Computes the client size of wrapped content. If `axis` is horizontal, returns the height for a width,
    /// otherwise the width for a height. Controls that set `wrapsContent` must override this function.
    virtual int ComputePlasticSize(VoAxis axis, int clientExtent);
    virtual void AdaptSize();
    /// Lets a derived class shrink the areas for its content and its children, for example to reserve space
    /// for the box of a check box.
    virtual void AdjustClientArea(VoRect& /*control*/, VoRect& /*client*/) {}
    virtual void Layout();

    /// Sets the size that the style defines for this type of control. A constructor that sets the control
    /// type must call this function afterwards.
    void ApplyStyleSize();
    void UpdateMinimalSize();
    /// Resets the controls in the layouts of the window to their default sizes, then lays out the window.
    /// Call this function after adding controls to a visible window.
    void ResetStyleSizes();
    /// Lays out the control and its descendants. If the control is a window, also computes their sizes if
    /// necessary.
    void UpdateLayout();
    void LayoutRecursive();

    // Functions for layouts

    /// Adds a layout, for example `panel.AddLayout<VoLayoutGrid>(2)`. Layouts get their space in the order of
    /// their creation.
    template <class Layout, class... Arguments>
    Layout& AddLayout(Arguments&&... arguments) {
        auto layout = std::make_unique<Layout>(std::forward<Arguments>(arguments)...);
        Layout& result = *layout;
        layouts_.push_back(std::move(layout));
        return result;
    }
    /// Adds a layout that gets its space before the existing layouts.
    VoLayout& PrependLayout(std::unique_ptr<VoLayout> layout);
    const VoVector<std::unique_ptr<VoLayout>>& GetLayouts() const { return layouts_; }
    VoLayout* GetContainingLayout() const { return containingLayout_; }
    void SetContainingLayout(VoLayout* layout);
    /// Computes the outer size of a control that wraps its content. If `axis` is horizontal, returns the
    /// height for a width, otherwise the width for a height.
    int ComputeAutoSize(VoAxis axis, int extent);
    /// Sets the width or height without laying out the window again.
    void SetExtentWithoutLayout(VoAxis axis, int extent) { VoGetComponent(size_, axis) = extent; }
    void PlaceInCell(const VoRect& cell);

    // Input

    /// Sends an event to the control that it is meant for: this control or one of its descendants. Returns
    /// whether the event was handled.
    bool DispatchEvent(const VoInputEvent& event);
    /// Returns a copy of the event with its point in the coordinates of another control.
    VoInputEvent MapEventTo(VoInputEvent event, const VoControl& target) const;
    /// Converts the event to the coordinates of another control, which may be in another window, and
    /// dispatches it there.
    bool ForwardEvent(VoControl& target, const VoInputEvent& event);
    /// Called before a mouse or key event is passed to `child`, or to this control if `child` is null.
    /// Returns true to stop the event.
    virtual bool PreviewEvent(VoControl* child, const VoInputEvent& event);
    /// Handles an event that is meant for this control. Returns whether the event was handled. Overrides
    /// should call the base class for all events that they don't handle.
    virtual bool OnInputEvent(const VoInputEvent& event);
    /// Passes a key event to the shortcuts of this control. Returns whether one of them matches.
    bool HandleShortcut(const VoInputEvent& event);
    /// Handles an event that no control in the window has handled. Called for the window itself, which can
    /// start a move or resize, and for the controls that `AddDefaultControl` has added, such as a default
    /// button.
    virtual bool OnBorderMouseDown(const VoInputEvent& event);
    virtual void OnMouseEnter();
    /// Called when the mouse leaves the window or the mouse capture is canceled. Ends hovering and mouse
    /// capture in this control and its descendants.
    virtual void OnMouseLeave();
    /// Called when the mouse leaves this control, even if the mouse is still in the window.
    virtual void OnMouseLeaveWindow();
    virtual VoCursor GetCursor(VoPoint point) const;
    /// Called at the interval that `StartTimer` has set.
    virtual void OnTimer() { RepaintNow(); }
    void StartTimer(int milliseconds);
    void StopTimer();
    bool IsHovered() const { return isHovered_; }
    bool IsPressed(VoClick button) const { return pressedButtons_[static_cast<std::size_t>(button)]; }
    void SetMouseCapture();
    void ReleaseMouseCapture();
    bool HasMouseCapture() const;
    /// Cancels the mouse capture and every drag in the window, as if the mouse had left the window. Returns
    /// whether a control had captured the mouse.
    bool CancelMouseCapture();
    void UpdateCursorAtMouse();
    /// Returns the position of the mouse in the coordinates of the control.
    VoPoint GetCursorPosition() const;

    // Focus. The Tab key moves the focus through the window in the order of the control tree.
    void SetFocus();
    bool HasFocus() const;
    /// Returns whether the control or one of its descendants has the focus.
    bool IsOnFocusPath() const;
    bool CanTakeFocus() const;
    void FocusNext();
    void FocusPrevious();

    // Events. They are queued, and the host delivers them on the user-interface thread.
    VoClickEvent& GetClickEvent(VoClick click);
    /// Returns the event that is posted when the user changes the value of the control.
    VoNotifyEvent& GetChangeEvent() { return GetOrCreate(changeEvent_); }
    /// Returns the callback that runs immediately after the control has loaded its state.
    VoCallback<VoOnNotifyParams>& GetStateLoadedCallback() { return GetOrCreate(stateLoadedCallback_); }
    VoOnKeyboardShortcut& GetShortcuts() { return GetOrCreate(shortcuts_); }
    void NotifyChange();
    void NotifyChange(VoNotify notify) {
        if (notify == VoNotify::kYes)
            NotifyChange();
    }

    // Windows. Most of these functions can be called for any control. They apply to the window that contains
    // it.

    /// Creates a system window for this control, which must have no parent. `size` is in pixels, and is
    /// scaled up on high-resolution screens.
    void InitializeWindow(VoControl* owner, const VoString& caption, VoPoint position = {},
                          VoPoint size = {1, 1});
    void Show();
    void Hide();
    void Close();
    virtual bool CanClose() { return true; }
    /// Shows the window in front of its owner, waits until it is closed, and returns the modal result. Any
    /// control may have been destroyed when this function returns.
    virtual int ShowModal(VoControl* owner);
    /// Shows the window modally in front of its current owner.
    int ShowModal() { return ShowModal(GetOwner()); }
    void EndModal(int result);
    bool IsModal() const;
    int GetModalResult() const;
    /// Stores the result of a modal window. Window managers call this function when the modal loop ends.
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
    /// Moves the window so that as much of it as possible is on its screen. Call it after the window has
    /// grown.
    void MoveOntoScreen();
    /// Updates position and size after the window manager has moved or resized the system window.
    void SyncWithNativeWindow();
    /// Returns the modal window that blocks input to this window, or null.
    VoControl* GetActiveModalWindow();
    void AddDefaultControl(VoControl& control);
    VoControl* GetFocusedControl() const;
    void SetStyle(VoStyle* style);
    void UseStyleOf(const VoControl& other);
    /// Sets a bitmap that replaces the background of the style. The user can't resize such a window.
    void SetBackground(std::shared_ptr<const VoBitmap> background);
    /// Returns the edges (`VoWindowEdge` bits) that a drag from this point would move.
    virtual int HitTestBorder(VoPoint point) const;
    /// Returns the edges that the user is dragging, 0 if the user moves the whole window, or no value if
    /// nothing is dragged.
    std::optional<int> GetDraggedEdges() const;

    // XML descriptions and saved states

    /// Reads the attributes of an XML element and creates the children that the element describes.
    virtual void LoadXmlAttributes(const VoXMLItem& element);
    /// Saves the user's changes to the control, such as the selection. Returns false if there is nothing to
    /// save.
    virtual bool SaveState(VoXMLItem& state) const;
    virtual void LoadState(const VoXMLItem& state);
    VoString GetStateFilePath() const;
    void SaveWindowState() const;
    void LoadWindowState();

protected:
    /// Updates the client area and places the children in it. `Layout` calls this function.
    void ArrangeChildren();
    /// Centers the window on its owner or screen. `Show` calls this function before the window appears for
    /// the first time.
    virtual void MoveToScreenCenter();

private:
    struct WindowData;

    template <class T>
    static T& GetOrCreate(std::unique_ptr<T>& event) {
        if (!event)
            event = std::make_unique<T>();
        return *event;
    }

    // Tree and layout
    void ReleaseStyleState();
    void DispatchHiddenEvents();
    void CancelMouseCaptureInSubtree();
    bool IsManuallyPlaced() const {
        return containingLayout_ == nullptr && !isClientControl_ && !options_.isOverlay;
    }
    bool IsPlacedByLayout() const { return containingLayout_ != nullptr || isClientControl_; }
    VoPoint ComputeRequiredSize(VoSizeKind kind);
    VoPoint ComputeAdaptedSize(VoPoint size);
    void AdaptSizeRecursive();
    void ApplyStyleSizeRecursive();
    void UpdateCollapsedSize();
    void UpdateClientArea();
    void UpdateWindowPosition();
    void UpdateHelpButtonFlag();

    // Input
    bool DispatchMouseEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool DispatchNonMouseEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool HandleOwnEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    bool OnUnhandledEvent(const VoInputEvent& event, const VoLink<VoControl>& self);
    void TrackInputState(const VoInputEvent& event);
    void PostClickEvents(const VoInputEvent& event);
    void PostClickEvent(VoClick click, VoPoint point);
    void RepaintIfShowsHover();
    void SetHoveredChild(VoControl* child);
    void UpdateHover(VoPoint point, VoControl* child);
    void DispatchEnterOrLeave(VoInputKind kind);
    void UpdateCursor(VoPoint point);
    bool PostShortcutEvent(const VoInputEvent& event, bool isPreview);
    bool HasShortcutFor(const VoInputEvent& event, bool isPreview) const;
    VoControl* GetNextInTree() const;
    VoControl* GetPreviousInTree() const;
    void MoveFocus(VoControl* (VoControl::*getNeighbor)() const);

    // Windows
    bool AreUpdatesEnabled() const;
    void LayoutWindow();
    VoControl* FindShownModalWindow();
    bool HasResizeBorder() const;
    void StartBorderDrag(VoPoint point, int edges);
    bool OnBorderDragMove(VoPoint point);
    bool EndBorderDrag(VoPoint point);
    VoRect ComputeDragRect(VoPoint point) const;
    void LoadWindowBounds(const VoXMLItem& state);
    void LoadUnmaximizedBounds(const VoXMLItem& state);

    VoString name_;
    VoControl* parent_;
    VoControl* window_;
    std::unique_ptr<WindowData> windowData_; ///< null unless the control is a window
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
    VoLayout* containingLayout_ = nullptr; ///< the destructor of the layout sets this pointer to null
    VoLink<VoControl> clientControl_;
    bool isClientControl_ = false;
    bool hasStyleState_ = false; ///< the style stores data about this control
    VoPoint position_;
    VoPoint size_;
    VoPoint minimalSize_;
    VoPoint maximalSize_{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
    VoPoint minimalClientSize_;
    VoPoint collapsedSize_; ///< size while collapsed; 0 means that the width or height doesn't change
    VoPoint positionInWindow_;
    VoRect controlRect_; ///< `freeArea_`, clipped to the control
    VoRect clientArea_;  ///< the area inside the decorations, such as border and caption
    VoRect freeArea_;    ///< the part of the client area that no layout uses
    VoRect visibleRect_;

    bool hasTimer_ = false;
    bool isHovered_ = false;
    bool pressedButtons_[3] = {};  ///< left, right and middle mouse button
    std::uint32_t handledKey_ = 0; ///< the latest pressed key if the control has handled it, otherwise 0
    VoLink<VoControl> focusedChild_;
    VoLink<VoControl> hoveredChild_;
    VoLink<VoControl> capturedChild_;

    std::unique_ptr<VoClickEvent> clickEvents_[7];
    std::unique_ptr<VoNotifyEvent> changeEvent_;
    std::unique_ptr<VoCallback<VoOnNotifyParams>> stateLoadedCallback_;
    std::unique_ptr<VoOnKeyboardShortcut> shortcuts_;
};

/// Edges that the user can drag to resize a window.
enum VoWindowEdge { kVoLeftEdge = 1, kVoRightEdge = 2, kVoTopEdge = 4, kVoBottomEdge = 8 };

/// Borrows a drawer from the style to measure texts and images. The destructor returns the drawer.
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

/// Returns the work area of the screen that shows the center of the control's window, or of the main screen
/// if `control` is null.
VoRect VoGetControlScreenWorkArea(const VoControl* control);
