/*
 * Takes the Xlib connection and window out of an SDL window and talks to the X server and the
 * window manager directly. The functions that get a window build a `Native` and work on SDL's own
 * connection, while VoGetDotsPerInch opens one for itself. VoIgnoreNativeErrors and VoSetServerEnd
 * install handlers for the whole process. The first should run before VoFindHiddenPanel, which
 * asks about windows that can vanish at any time.
 */
#include "host/window/native_window.h"

#include "core/error/exception.h"
#include "gui/control/control.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/Xutil.h>
#include <X11/extensions/XInput2.h>
#include <X11/extensions/Xrandr.h>
#include <X11/extensions/shape.h>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <span>

namespace {

// Borrows the display and window from SDL, so nothing is closed here. If SDL gives no information,
// they stay null and None.
struct Native {
    explicit Native(SDL_Window& own) {
        SDL_SysWMinfo info;
        SDL_VERSION(&info.version)
        if (SDL_GetWindowWMInfo(&own, &info) == SDL_TRUE) {
            display = info.info.x11.display;
            window = info.info.x11.window;
        }
    }

    Display* display = nullptr;
    Window window = None;
};

VoPoint GetPosition(Display* display, Window window) {
    VoPoint position;
    Window child = None;
    // Converts the window's own 0,0 to the root window. The position in the window's attributes
    // would count from its parent, which is often the window manager's frame.
    XTranslateCoordinates(display, window, DefaultRootWindow(display), 0, 0, &position.x, &position.y,
                          &child);
    return position;
}

} // namespace

void VoIgnoreNativeErrors() {
    // Xlib's default handler prints the error and ends the program.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
}

namespace {

std::function<void()> finishAtServerEnd;

int EndWithServer(Display*) {
    // Who comes back from here is ended by Xlib, with threads and windows still at work.
    VoGuarded("EndWithServer", 0, [] {
        // Emptied before it runs, so that `finish` isn't run again if it talks to the dead server
        // itself and Xlib calls this handler once more.
        if (const auto finish = std::exchange(finishAtServerEnd, nullptr))
            finish();
        return 0;
    });
    std::fputs("The X server has ended.\n", stderr);
    // _Exit runs no destructors or exit handlers and needn't write out buffered output, so this is
    // done here.
    std::fflush(nullptr);
    std::_Exit(EXIT_FAILURE);
}

} // namespace

void VoSetServerEnd(std::function<void()> finish) {
    finishAtServerEnd = std::move(finish);
    XSetIOErrorHandler(EndWithServer);
}

double VoGetDotsPerInch() {
    constexpr double kInch = 25.4; // millimetres
    const std::unique_ptr<Display, int (*)(Display*)> display(XOpenDisplay(nullptr), XCloseDisplay);
    if (!display)
        return 0;
    int count = 0;
    const std::unique_ptr<XRRMonitorInfo, void (*)(XRRMonitorInfo*)> found(
        XRRGetMonitors(display.get(), DefaultRootWindow(display.get()), True, &count), XRRFreeMonitors);
    const std::span monitors(found.get(), static_cast<std::size_t>(found ? count : 0));
    const auto main = std::ranges::max_element(monitors, {}, &XRRMonitorInfo::primary); // or else the first
    const double size = main != monitors.end() ? std::hypot(main->mwidth, main->mheight) : 0;
    // Dividing the diagonals gives the same result if a turned monitor swaps width and height.
    // 1920 by 1080 pixels on 509 by 286 mm give 2203 / 584 * 25.4, about 96.
    return size > 0 ? std::hypot(main->width, main->height) / size * kInch : 0;
}

namespace {

/// Atoms or windows.
std::vector<unsigned long> GetList(Display* display, Window window, const char* name, Atom type) {
    constexpr long kMost = 1024;
    int format = 0;
    unsigned long count = 0, left = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, kMost, False, type, &type,
                       &format, &count, &left, &data);
    const std::unique_ptr<unsigned char, int (*)(void*)> owner(data, XFree);
    // Xlib returns items of 32 bits as an array of longs, even where a long has 64 bits. A missing
    // property leaves `data` null and gives an empty list.
    const std::span list(reinterpret_cast<const unsigned long*>(data), data ? count : 0);
    return {list.begin(), list.end()};
}

std::string GetProgram(Display* display, Window window) {
    XClassHint hint{};
    XGetClassHint(display, window, &hint);
    const std::unique_ptr<char, int (*)(void*)> name(hint.res_name, XFree), program(hint.res_class, XFree);
    return program ? program.get() : "";
}

} // namespace

bool VoIsNativeMaximized(SDL_Window& window) {
    const Native own(window);
    // Some managers maximize a window in height only to make it fill a half of the screen.
    return std::ranges::count(GetList(own.display, own.window, "_NET_WM_STATE", XA_ATOM),
                              XInternAtom(own.display, "_NET_WM_STATE_MAXIMIZED_HORZ", False)) != 0;
}

std::optional<VoPoint> VoFindHiddenPanel(SDL_Window& window, const VoRect& place) {
    constexpr VoPoint kCaption = {20, 10};
    const Native own(window);
    for (const Window other :
         GetList(own.display, DefaultRootWindow(own.display), "_NET_CLIENT_LIST", XA_WINDOW)) {
        const VoPoint corner = GetPosition(own.display, other);
        XWindowAttributes shown{}; // asked last: the window may have gone meanwhile
        // Tests a point near the other window's corner: for a corner at 100,50 it is 120,60.
        // Unmapped windows aren't viewable and are passed over.
        if (XGetWindowAttributes(own.display, other, &shown) != 0 && shown.map_state == IsViewable &&
            place.Contains(corner + kCaption) &&
            GetProgram(own.display, other) == GetProgram(own.display, own.window))
            return corner;
    }
    return std::nullopt;
}

VoPoint VoGetNativePosition(SDL_Window& window) {
    const Native own(window);
    return GetPosition(own.display, own.window);
}

void VoLeaveFingersToServer(SDL_Window& window) {
    const Native own(window);
    // The empty mask replaces what SDL has selected for this window on the same connection.
    // Selections of other clients stay.
    XIEventMask none{XIAllMasterDevices, 0, nullptr};
    XISelectEvents(own.display, own.window, &none, 1);
}

void VoOwnNativeWindow(SDL_Window& window, SDL_Window& owner) {
    const Native own(window);
    XSetTransientForHint(own.display, own.window, Native(owner).window);
}

void VoLimitNativeWindow(SDL_Window& window, VoPoint minimal, VoPoint maximal) {
    const Native own(window);
    XSizeHints hints{};
    long supplied = 0;
    // XSetWMNormalHints replaces the whole property, so the present hints are read first to keep
    // those that aren't changed here.
    XGetWMNormalHints(own.display, own.window, &hints, &supplied);
    hints.flags |= PMinSize | PMaxSize;
    std::tie(hints.min_width, hints.min_height) = std::tie(minimal.x, minimal.y);
    std::tie(hints.max_width, hints.max_height) = std::tie(maximal.x, maximal.y);
    XSetWMNormalHints(own.display, own.window, &hints);
}

void VoPlaceNativeWindow(SDL_Window& window, const VoRect& rectangle) {
    const Native own(window);
    XMoveResizeWindow(own.display, own.window, rectangle.left, rectangle.top,
                      static_cast<unsigned>(rectangle.GetWidth()),
                      static_cast<unsigned>(rectangle.GetHeight()));
    // Waits until the server has handled the request. False keeps the events that are already
    // queued.
    XSync(own.display, False);
}

// Makes one rectangle for each row, from the first to the last pixel of at least 128, including
// gaps between them. The values 0, 200, 0, 255, 0 give left 1, right 3 and width 3. In a row
// without such a pixel, `left` ends one beyond `right` and the width is 0.
void VoShapeNativeWindow(SDL_Window& window, const VoAlphaMask& shape) {
    std::vector<XRectangle> rows;
    for (int y = 0; y < shape.GetHeight(); ++y) {
        int left = 0, right = shape.GetWidth() - 1;
        while (left <= right && shape.GetValue(left, y) < 128)
            ++left;
        while (right > left && shape.GetValue(right, y) < 128)
            --right;
        rows.push_back({static_cast<short>(left), static_cast<short>(y),
                        static_cast<unsigned short>(right - left + 1), 1});
    }
    const Native own(window);
    XShapeCombineRectangles(own.display, own.window, ShapeBounding, 0, 0, rows.data(),
                            static_cast<int>(rows.size()), ShapeSet, YXSorted);
}

std::optional<VoPoint> VoGetDragPosition(SDL_Window& window) {
    const Native own(window);
    Window root = 0, child = 0;
    VoPoint mouse, inside;
    unsigned buttons = 0;
    XQueryPointer(own.display, own.window, &root, &child, &mouse.x, &mouse.y, &inside.x, &inside.y, &buttons);
    return (buttons & Button1Mask) != 0 ? std::optional(mouse) : std::nullopt;
}

namespace {

void SendMoveResizeMessage(SDL_Window& window, VoPoint mouse, long direction) {
    const Native own(window);
    XUngrabPointer(own.display, CurrentTime); // the window manager takes it
    XEvent message{};
    message.xclient.type = ClientMessage;
    message.xclient.window = own.window;
    message.xclient.message_type = XInternAtom(own.display, "_NET_WM_MOVERESIZE", False);
    message.xclient.format = 32;
    const long values[] = {mouse.x, mouse.y, direction, Button1, 1};
    std::copy(std::begin(values), std::end(values), message.xclient.data.l);
    // The message is about this window but goes to the root window, where the window manager
    // listens with these masks.
    XSendEvent(own.display, DefaultRootWindow(own.display), False,
               SubstructureRedirectMask | SubstructureNotifyMask, &message);
    XFlush(own.display);
}

} // namespace

void VoHandOverDrag(SDL_Window& window, VoPoint mouse, int edges) {
    // Rows stand for no edge, top and bottom, columns for no edge, left and right. This needs left
    // to be 1, right 2, and the bottom edge twice the top edge. Opposite edges together would lie
    // outside the table. Bottom and right pick row 2, column 2: 4, the bottom right corner.
    constexpr long kDirections[3][3] = {{8, 7, 3}, {1, 0, 2}, {5, 6, 4}};
    SendMoveResizeMessage(window, mouse,
                          kDirections[(edges & (kVoTopEdge | kVoBottomEdge)) / kVoTopEdge]
                                     [edges & (kVoLeftEdge | kVoRightEdge)]);
}

void VoCancelDrag(SDL_Window& window) {
    constexpr long kCancel = 11;
    SendMoveResizeMessage(window, {}, kCancel);
}

bool VoNativeMouse::IsIn(SDL_Window& other) const {
    return Native(other).window == window;
}

std::optional<VoNativeMouse> VoGetNativeMouse(const SDL_SysWMEvent& event) {
    const XEvent& native = event.msg->msg.x11.event;
    // `state` holds the buttons as they were just before the event, so a release still includes
    // its own button, which `changed` leaves out. Releasing the left button while the right one is
    // down gives only the right one as held. `changed` is 0 if no button has changed. Other
    // buttons, such as those of the wheel, leave `pressed` empty.
    const auto describe = [](const auto& mouse, unsigned changed, bool isPress) {
        VoNativeMouse described{
            static_cast<std::uint32_t>(mouse.time), mouse.window, {mouse.x, mouse.y}, {}, {}};
        constexpr std::pair<unsigned, VoClick> kButtons[] = {
            {Button1, VoClick::kLeft}, {Button2, VoClick::kMiddle}, {Button3, VoClick::kRight}};
        for (const auto& [button, click] : kButtons)
            if (button == changed && isPress)
                described.pressed = click;
            else if (button != changed && (mouse.state & (Button1Mask << (button - Button1))) != 0)
                described.held.push_back(click);
        return described;
    };
    switch (native.type) {
    case EnterNotify:
        return describe(native.xcrossing, 0, false);
    case LeaveNotify: {
        XCrossingEvent left = native.xcrossing;
        // With all bits set, `describe` lists all three buttons as held.
        left.state = ~0U; // a finger's doesn't tell that it still presses
        return describe(left, 0, false);
    }
    case MotionNotify:
        return describe(native.xmotion, 0, false);
    case ButtonPress:
    case ButtonRelease:
        return describe(native.xbutton, native.xbutton.button, native.type == ButtonPress);
    default:
        return std::nullopt;
    }
}
