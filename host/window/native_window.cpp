#include "host/window/native_window.h"

#include "core/error/exception.h"
#include "gui/control/control.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xrandr.h>
#include <X11/extensions/shape.h>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <span>

namespace {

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

/// What a property of a window names; nothing where it is missing, or the window has ended.
std::vector<XID> GetNamed(Display* display, Window from, const char* property, Atom kind = XA_WINDOW) {
    constexpr long kMost = 1024;
    Atom type = None;
    int format = 0;
    unsigned long count = 0, left = 0;
    unsigned char* data = nullptr;
    std::vector<XID> named;
    if (XGetWindowProperty(display, from, XInternAtom(display, property, False), 0, kMost, False, kind, &type,
                           &format, &count, &left, &data) == Success &&
        type == kind && format == 32)
        named.assign(reinterpret_cast<XID*>(data), reinterpret_cast<XID*>(data) + count);
    if (data)
        XFree(data);
    return named;
}

/// The lowest first, unless the window manager doesn't tell the order: some do only when it changes.
std::vector<Window> GetAllWindows(Display* display) {
    const Window root = DefaultRootWindow(display);
    const std::vector<Window> ordered = GetNamed(display, root, "_NET_CLIENT_LIST_STACKING");
    return ordered.empty() ? GetNamed(display, root, "_NET_CLIENT_LIST") : ordered;
}

VoPoint GetPosition(Display* display, Window window) {
    VoPoint position;
    Window child = None;
    XTranslateCoordinates(display, window, DefaultRootWindow(display), 0, 0, &position.x, &position.y,
                          &child);
    return position;
}

} // namespace

void VoIgnoreNativeErrors() {
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
}

namespace {

std::function<void()> finishAtServerEnd;

int EndWithServer(Display*) {
    // Who comes back from here is ended by Xlib, with threads and windows still at work.
    VoGuarded("EndWithServer", 0, [] {
        if (const auto finish = std::exchange(finishAtServerEnd, nullptr))
            finish();
        return 0;
    });
    std::fputs("The X server has ended.\n", stderr);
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
    return size > 0 ? std::hypot(main->width, main->height) / size * kInch : 0;
}

bool VoIsMaximizedAlong(SDL_Window& window, VoAxis axis) {
    const Native own(window);
    const std::vector<Atom> state = GetNamed(own.display, own.window, "_NET_WM_STATE", XA_ATOM);
    const char* const name =
        axis == VoAxis::kHorizontal ? "_NET_WM_STATE_MAXIMIZED_HORZ" : "_NET_WM_STATE_MAXIMIZED_VERT";
    return std::ranges::find(state, XInternAtom(own.display, name, False)) != state.end();
}

std::vector<VoRect> VoGetOwnKind(SDL_Window& window) {
    const Native own(window);
    const auto getKind = [&](Window from) {
        XClassHint kind{};
        XGetClassHint(own.display, from, &kind);
        const std::unique_ptr<char, int (*)(void*)> name(kind.res_name, XFree), type(kind.res_class, XFree);
        return std::string(type ? type.get() : "");
    };
    const std::string ownKind = getKind(own.window);
    std::vector<VoRect> places;
    for (const Window other : GetAllWindows(own.display)) {
        XWindowAttributes shape{};
        if (other != own.window && getKind(other) == ownKind &&
            XGetWindowAttributes(own.display, other, &shape) != 0 && shape.map_state == IsViewable)
            places.push_back(VoRectAt(GetPosition(own.display, other), {shape.width, shape.height}));
    }
    return places;
}

VoPoint VoGetNativePosition(SDL_Window& window) {
    const Native own(window);
    return GetPosition(own.display, own.window);
}

void VoOwnNativeWindow(SDL_Window& window, SDL_Window& owner) {
    const Native own(window);
    XSetTransientForHint(own.display, own.window, Native(owner).window);
}

void VoLimitNativeWindow(SDL_Window& window, VoPoint minimal, VoPoint maximal) {
    const Native own(window);
    XSizeHints hints{};
    long supplied = 0;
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
    XSync(own.display, False);
}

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

namespace {

unsigned GetMask(unsigned button) {
    return static_cast<unsigned>(Button1Mask) << (button - Button1);
}

/// SDL hears of a release that somebody else gets.
void TellRelease(const Native& own, VoPoint mouse, unsigned button) {
    XEvent release{};
    release.xbutton = {.type = ButtonRelease,
                       .serial = 0,
                       .send_event = True,
                       .display = own.display,
                       .window = own.window,
                       .root = DefaultRootWindow(own.display),
                       .subwindow = None,
                       .time = CurrentTime,
                       .x = 0,
                       .y = 0,
                       .x_root = mouse.x,
                       .y_root = mouse.y,
                       .state = GetMask(button),
                       .button = button,
                       .same_screen = True};
    XPutBackEvent(own.display, &release);
    SDL_PumpEvents();
}

} // namespace

void VoTellLostReleases(SDL_Window& window) {
    const Native own(window);
    Window root = None, child = None;
    VoPoint mouse, inside;
    unsigned held = 0;
    XQueryPointer(own.display, DefaultRootWindow(own.display), &root, &child, &mouse.x, &mouse.y, &inside.x,
                  &inside.y, &held);
    SDL_PumpEvents();
    if (SDL_HasEvents(SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP) == SDL_TRUE)
        return; // the answer is older than these
    for (const unsigned button : {Button1, Button2, Button3})
        if ((SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON(button)) != 0 && (held & GetMask(button)) == 0)
            TellRelease(own, mouse, button);
}

void VoHandOverDrag(SDL_Window& window, VoPoint mouse, int edges) {
    constexpr long kDirections[3][3] = {{8, 7, 3}, {1, 0, 2}, {5, 6, 4}};
    const Native own(window);
    TellRelease(own, mouse, Button1); // the window manager gets it
    XUngrabPointer(own.display, CurrentTime);
    XEvent message{};
    message.xclient.type = ClientMessage;
    message.xclient.window = own.window;
    message.xclient.message_type = XInternAtom(own.display, "_NET_WM_MOVERESIZE", False);
    message.xclient.format = 32;
    const long values[] = {mouse.x, mouse.y,
                           kDirections[(edges & (kVoTopEdge | kVoBottomEdge)) / kVoTopEdge]
                                      [edges & (kVoLeftEdge | kVoRightEdge)],
                           Button1, 1};
    std::copy(std::begin(values), std::end(values), message.xclient.data.l);
    XSendEvent(own.display, DefaultRootWindow(own.display), False,
               SubstructureRedirectMask | SubstructureNotifyMask, &message);
    XFlush(own.display);
}

bool VoNativePress::IsIn(SDL_Window& other) const {
    return Native(other).window == window;
}

std::optional<VoNativePress> VoGetPress(const SDL_SysWMEvent& event) {
    if (event.msg->subsystem != SDL_SYSWM_X11 || event.msg->msg.x11.event.type != ButtonPress)
        return std::nullopt;
    const XButtonEvent& press = event.msg->msg.x11.event.xbutton;
    return VoNativePress{static_cast<std::uint32_t>(press.time), {press.x, press.y}, press.window};
}

bool VoIsNewState(const SDL_SysWMEvent& event, SDL_Window& window) {
    if (event.msg->subsystem != SDL_SYSWM_X11 || event.msg->msg.x11.event.type != PropertyNotify)
        return false;
    const XPropertyEvent& change = event.msg->msg.x11.event.xproperty;
    return change.window == Native(window).window &&
           change.atom == XInternAtom(change.display, "_NET_WM_STATE", False);
}
