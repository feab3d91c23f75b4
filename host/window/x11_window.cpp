#include "host/window/x11_window.h"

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

struct X11Window {
    explicit X11Window(SDL_Window& sdlWindow) {
        SDL_SysWMinfo info;
        SDL_VERSION(&info.version)
        if (SDL_GetWindowWMInfo(&sdlWindow, &info) == SDL_TRUE) {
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
    XTranslateCoordinates(display, window, DefaultRootWindow(display), 0, 0, &position.x, &position.y,
                          &child);
    return position;
}

} // namespace

void VoIgnoreX11Errors() {
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
}

namespace {

std::function<void()> x11ExitHandler;

int ExitWithServer(Display*) {
    // This function must not return: Xlib would then call `exit`, which destroys global objects while threads
    // and windows still use them.
    VoCatchAll("ExitWithServer", 0, [] {
        if (const auto finish = std::exchange(x11ExitHandler, nullptr))
            finish();
        return 0;
    });
    std::fputs("The connection to the X server was lost.\n", stderr);
    std::fflush(nullptr);
    std::_Exit(EXIT_FAILURE);
}

} // namespace

void VoSetX11ExitHandler(std::function<void()> finish) {
    x11ExitHandler = std::move(finish);
    XSetIOErrorHandler(ExitWithServer);
}

namespace {

/// Reads a window property that contains a list of atoms or windows.
std::vector<unsigned long> GetPropertyList(Display* display, Window window, const char* name, Atom type) {
    constexpr long kMaxCount = 1024;
    int format = 0;
    unsigned long count = 0, remainingBytes = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, kMaxCount, False, type, &type,
                       &format, &count, &remainingBytes, &data);
    const std::unique_ptr<unsigned char, int (*)(void*)> owner(data, XFree);
    const std::span list(reinterpret_cast<const unsigned long*>(data), data ? count : 0);
    return {list.begin(), list.end()};
}

/// Returns a connection to the X server that works without an SDL window, or null. It receives an event when
/// monitors or taskbars change. It stays open, because opening a connection takes a second or more if the X
/// server is on another computer.
Display* GetMonitorDisplay() {
    static Display* const display = [] {
        Display* const opened = XOpenDisplay(nullptr);
        if (opened)
            XSelectInput(opened, DefaultRootWindow(opened), PropertyChangeMask | StructureNotifyMask);
        return opened;
    }();
    return display;
}

/// Returns the monitors that are switched on. The main monitor comes first. If the X server can't list its
/// monitors, returns a single one of unknown physical size.
std::vector<XRRMonitorInfo> GetMonitors(Display* display) {
    const Window root = DefaultRootWindow(display);
    int count = -1, unused = 0; // `count` stays -1 if the list isn't supported
    const std::unique_ptr<XRRMonitorInfo, void (*)(XRRMonitorInfo*)> found(
        XRRQueryExtension(display, &unused, &unused) ? XRRGetMonitors(display, root, True, &count) : nullptr,
        XRRFreeMonitors);
    if (count < 0) {
        XWindowAttributes desktop{};
        XGetWindowAttributes(display, root, &desktop);
        XRRMonitorInfo whole{};
        whole.width = desktop.width;
        whole.height = desktop.height;
        return {whole};
    }
    std::vector<XRRMonitorInfo> monitors(found.get(), found.get() + (found ? count : 0));
    std::ranges::stable_sort(monitors, std::greater(), &XRRMonitorInfo::primary);
    return monitors;
}

std::string GetProgramName(Display* display, Window window) {
    XClassHint hint{};
    XGetClassHint(display, window, &hint);
    const std::unique_ptr<char, int (*)(void*)> name(hint.res_name, XFree), program(hint.res_class, XFree);
    return program ? program.get() : "";
}

} // namespace

std::vector<VoRect> VoGetWorkAreas() {
    Display* const display = GetMonitorDisplay();
    if (!display)
        return {};
    // The window manager reports one rectangle for all monitors together.
    const std::vector<unsigned long> reported =
        GetPropertyList(display, DefaultRootWindow(display), "_NET_WORKAREA", XA_CARDINAL);
    VoRect withoutTaskbars;
    if (reported.size() >= 4)
        withoutTaskbars = VoMakeRectAt({static_cast<int>(reported[0]), static_cast<int>(reported[1])},
                                       {static_cast<int>(reported[2]), static_cast<int>(reported[3])});
    std::vector<VoRect> areas;
    for (const XRRMonitorInfo& monitor : GetMonitors(display)) {
        const VoRect whole = VoMakeRectAt({monitor.x, monitor.y}, {monitor.width, monitor.height});
        const VoRect area = whole.Intersect(withoutTaskbars);
        areas.push_back(area.IsEmpty() ? whole : area);
    }
    return areas;
}

bool VoHaveWorkAreasChanged() {
    Display* const display = GetMonitorDisplay();
    bool hasChanged = false;
    while (display && XPending(display) > 0) {
        XEvent event;
        XNextEvent(display, &event);
        hasChanged = hasChanged || event.type == ConfigureNotify ||
                     (event.type == PropertyNotify &&
                      event.xproperty.atom == XInternAtom(display, "_NET_WORKAREA", False));
    }
    return hasChanged;
}

double VoGetDotsPerInch() {
    constexpr double kInch = 25.4; // millimeters
    Display* const display = GetMonitorDisplay();
    const auto monitors = display ? GetMonitors(display) : std::vector<XRRMonitorInfo>();
    if (monitors.empty())
        return 0;
    const XRRMonitorInfo& main = monitors.front();
    // Some televisions report their aspect ratio instead of their size: 160 x 90 or 16 x 9 millimeters.
    const bool hasSize = main.mwidth > 0 && main.mwidth != 160 && main.mwidth != 16;
    return hasSize ? std::hypot(main.width, main.height) / std::hypot(main.mwidth, main.mheight) * kInch : 0;
}

bool VoIsX11WindowMaximized(SDL_Window& window) {
    const X11Window handle(window);
    // Checks only the width, because some window managers also maximize the height of windows that fill half
    // of the screen.
    return std::ranges::count(GetPropertyList(handle.display, handle.window, "_NET_WM_STATE", XA_ATOM),
                              XInternAtom(handle.display, "_NET_WM_STATE_MAXIMIZED_HORZ", False)) != 0;
}

std::optional<VoPoint> VoFindCoveredWindow(SDL_Window& window, const VoRect& rectangle) {
    constexpr VoPoint kPointInCaption = {20, 10};
    const X11Window handle(window);
    for (const Window other :
         GetPropertyList(handle.display, DefaultRootWindow(handle.display), "_NET_CLIENT_LIST", XA_WINDOW)) {
        const VoPoint corner = GetPosition(handle.display, other);
        // Ignores windows that were closed while this loop runs. If the window still has attributes after its
        // position was read, the position is valid.
        XWindowAttributes attributes{};
        if (XGetWindowAttributes(handle.display, other, &attributes) != 0 &&
            attributes.map_state == IsViewable && rectangle.Contains(corner + kPointInCaption) &&
            GetProgramName(handle.display, other) == GetProgramName(handle.display, handle.window))
            return corner;
    }
    return std::nullopt;
}

VoPoint VoGetX11WindowPosition(SDL_Window& window) {
    const X11Window handle(window);
    return GetPosition(handle.display, handle.window);
}

void VoDisableTouchEvents(SDL_Window& window) {
    const X11Window handle(window);
    XIEventMask none{XIAllMasterDevices, 0, nullptr};
    XISelectEvents(handle.display, handle.window, &none, 1);
}

bool VoIsX11TouchScreenUsed(SDL_Window& window) {
    int count = 0;
    const std::unique_ptr<XIDeviceInfo, void (*)(XIDeviceInfo*)> mouse(
        XIQueryDevice(X11Window(window).display, XIAllMasterDevices, &count), XIFreeDeviceInfo);
    // The X server's mouse takes over the input classes of the device that moved it last, for example buttons
    // and axes. But it also keeps the touch class of a touch screen that was used earlier. So a touch class
    // only counts if it comes from the same device as the first class.
    return mouse && std::any_of(mouse->classes, mouse->classes + mouse->num_classes, [&](const auto* item) {
               return item->type == XITouchClass && item->sourceid == mouse->classes[0]->sourceid;
           });
}

void VoSetX11WindowOwner(SDL_Window& window, SDL_Window& owner) {
    const X11Window handle(window);
    XSetTransientForHint(handle.display, handle.window, X11Window(owner).window);
}

void VoSetX11WindowSizeLimits(SDL_Window& window, VoPoint minimal, VoPoint maximal) {
    const X11Window handle(window);
    XSizeHints hints{};
    long supplied = 0;
    XGetWMNormalHints(handle.display, handle.window, &hints, &supplied);
    hints.flags |= PMinSize | PMaxSize;
    std::tie(hints.min_width, hints.min_height) = std::tie(minimal.x, minimal.y);
    std::tie(hints.max_width, hints.max_height) = std::tie(maximal.x, maximal.y);
    XSetWMNormalHints(handle.display, handle.window, &hints);
}

void VoSetX11WindowRect(SDL_Window& window, const VoRect& rectangle) {
    const X11Window handle(window);
    XMoveResizeWindow(handle.display, handle.window, rectangle.left, rectangle.top,
                      static_cast<unsigned>(rectangle.GetWidth()),
                      static_cast<unsigned>(rectangle.GetHeight()));
    XSync(handle.display, False);
}

void VoSetX11WindowShape(SDL_Window& window, const VoAlphaMask& shape) {
    std::vector<XRectangle> rows;
    for (int y = 0; y < shape.GetHeight(); ++y) {
        int left = 0, right = shape.GetWidth() - 1;
        while (left <= right && shape.GetCoverage(left, y) < 128)
            ++left;
        while (right > left && shape.GetCoverage(right, y) < 128)
            --right;
        rows.push_back({static_cast<short>(left), static_cast<short>(y),
                        static_cast<unsigned short>(right - left + 1), 1});
    }
    const X11Window handle(window);
    XShapeCombineRectangles(handle.display, handle.window, ShapeBounding, 0, 0, rows.data(),
                            static_cast<int>(rows.size()), ShapeSet, YXSorted);
}

std::optional<VoPoint> VoGetX11MousePositionIfDragging(SDL_Window& window) {
    const X11Window handle(window);
    Window root = 0, child = 0;
    VoPoint mouse, pointInWindow;
    unsigned buttons = 0;
    XQueryPointer(handle.display, handle.window, &root, &child, &mouse.x, &mouse.y, &pointInWindow.x,
                  &pointInWindow.y, &buttons);
    return (buttons & Button1Mask) != 0 ? std::optional(mouse) : std::nullopt;
}

namespace {

void SendMoveResizeMessage(SDL_Window& window, VoPoint mouse, long direction) {
    const X11Window handle(window);
    XUngrabPointer(handle.display, CurrentTime); // otherwise the window manager couldn't grab the mouse
    XEvent message{};
    message.xclient.type = ClientMessage;
    message.xclient.window = handle.window;
    message.xclient.message_type = XInternAtom(handle.display, "_NET_WM_MOVERESIZE", False);
    message.xclient.format = 32;
    const long values[] = {mouse.x, mouse.y, direction, Button1, 1};
    std::copy(std::begin(values), std::end(values), message.xclient.data.l);
    XSendEvent(handle.display, DefaultRootWindow(handle.display), False,
               SubstructureRedirectMask | SubstructureNotifyMask, &message);
    XFlush(handle.display);
}

} // namespace

void VoStartX11WindowDrag(SDL_Window& window, VoPoint mouse, int edges) {
    constexpr long kDirections[3][3] = {{8, 7, 3}, {1, 0, 2}, {5, 6, 4}};
    SendMoveResizeMessage(window, mouse,
                          kDirections[(edges & (kVoTopEdge | kVoBottomEdge)) / kVoTopEdge]
                                     [edges & (kVoLeftEdge | kVoRightEdge)]);
}

void VoCancelX11WindowDrag(SDL_Window& window) {
    constexpr long kCancel = 11;
    SendMoveResizeMessage(window, {}, kCancel);
}

bool VoX11MouseEvent::IsInWindow(SDL_Window& sdlWindow) const {
    return X11Window(sdlWindow).window == window;
}

std::optional<VoX11MouseEvent> VoGetX11MouseEvent(const SDL_SysWMEvent& event) {
    const XEvent& native = event.msg->msg.x11.event;
    const auto convert = [](const auto& mouse, unsigned changedButton, bool isPress) {
        VoX11MouseEvent converted{
            static_cast<std::uint32_t>(mouse.time), mouse.window, {mouse.x, mouse.y}, {}, {}};
        constexpr std::pair<unsigned, VoClick> kButtons[] = {
            {Button1, VoClick::kLeft}, {Button2, VoClick::kMiddle}, {Button3, VoClick::kRight}};
        for (const auto& [button, click] : kButtons)
            if (button == changedButton && isPress)
                converted.pressed = click;
            else if (button != changedButton && (mouse.state & (Button1Mask << (button - Button1))) != 0)
                converted.held.push_back(click);
        return converted;
    };
    switch (native.type) {
    case EnterNotify:
        return convert(native.xcrossing, 0, false);
    case LeaveNotify: {
        XCrossingEvent leaveEvent = native.xcrossing;
        // Reports all buttons as held, because this event doesn't contain a button that the user holds by
        // touch. Otherwise the host would release the button.
        leaveEvent.state = ~0U;
        return convert(leaveEvent, 0, false);
    }
    case MotionNotify:
        return convert(native.xmotion, 0, false);
    case ButtonPress:
    case ButtonRelease:
        return convert(native.xbutton, native.xbutton.button, native.type == ButtonPress);
    default:
        return std::nullopt;
    }
}
