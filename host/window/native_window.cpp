#include "host/window/native_window.h"

#include "core/error/exception.h"
#include "gui/control/control.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xinerama.h>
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

/// The lowest first.
std::vector<Window> GetChildren(Display* display, Window of) {
    Window root = None, parent = None, *children = nullptr;
    unsigned count = 0;
    if (XQueryTree(display, of, &root, &parent, &children, &count) == 0)
        return {};
    const std::unique_ptr<Window, int (*)(void*)> owner(children, XFree);
    return {children, children + count};
}

/// A window manager puts windows into frames, and keeps a list, unless it is as old as twm.
std::vector<Window> GetTopWindows(Display* display, bool isManaged) {
    const Window root = DefaultRootWindow(display);
    if (isManaged) {
        // Not all managers tell the order, and some do only when it changes.
        const std::vector<Window> ordered = GetNamed(display, root, "_NET_CLIENT_LIST_STACKING");
        return ordered.empty() ? GetNamed(display, root, "_NET_CLIENT_LIST") : ordered;
    }
    std::vector<Window> windows;
    for (const Window top : GetChildren(display, root)) {
        windows.push_back(top);
        std::ranges::copy(GetChildren(display, top), std::back_inserter(windows));
    }
    return windows;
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

namespace {

std::unique_ptr<Display, int (*)(Display*)> Connect() {
    return {XOpenDisplay(nullptr), XCloseDisplay};
}

} // namespace

std::vector<VoRect> VoGetMonitors() {
    const auto display = Connect();
    if (!display)
        return {};
    int count = 0;
    const std::unique_ptr<XineramaScreenInfo, int (*)(void*)> found(
        XineramaQueryScreens(display.get(), &count), XFree);
    std::vector<VoRect> monitors;
    for (const XineramaScreenInfo& monitor : std::span(found.get(), found ? count : 0))
        monitors.push_back(VoRectAt({monitor.x_org, monitor.y_org}, {monitor.width, monitor.height}));
    return monitors;
}

double VoGetDotsPerInch() {
    constexpr double kInch = 25.4; // millimetres
    const auto display = Connect();
    if (!display)
        return 0;
    const Window root = DefaultRootWindow(display.get());
    const std::unique_ptr<XRRScreenResources, void (*)(XRRScreenResources*)> all(
        XRRGetScreenResourcesCurrent(display.get(), root), XRRFreeScreenResources);
    if (!all) { // some servers know no monitors, only how large all of the screen is
        const Screen& screen = *DefaultScreenOfDisplay(display.get());
        return screen.mwidth > 0 ? screen.width * kInch / screen.mwidth : 0;
    }
    const std::span outputs(all->outputs, static_cast<std::size_t>(all->noutput));
    const RROutput main = XRRGetOutputPrimary(display.get(), root);
    std::stable_partition(outputs.begin(), outputs.end(), [main](RROutput output) { return output == main; });
    for (const RROutput output : outputs) {
        const std::unique_ptr<XRROutputInfo, void (*)(XRROutputInfo*)> monitor(
            XRRGetOutputInfo(display.get(), all.get(), output), XRRFreeOutputInfo);
        if (!monitor || monitor->crtc == None || monitor->connection == RR_Disconnected)
            continue;
        const std::unique_ptr<XRRCrtcInfo, void (*)(XRRCrtcInfo*)> picture(
            XRRGetCrtcInfo(display.get(), all.get(), monitor->crtc), XRRFreeCrtcInfo);
        const double size = std::hypot(monitor->mm_width, monitor->mm_height);
        return picture && size > 0 ? std::hypot(picture->width, picture->height) / size * kInch : 0;
    }
    return 0;
}

bool VoHasWindowManager(SDL_Window& window) {
    const Native own(window);
    // It names a window of its own, which names itself. What one has left that crashed names nobody.
    const auto getNamed = [&](Window from) {
        const std::vector<Window> named = GetNamed(own.display, from, "_NET_SUPPORTING_WM_CHECK");
        return named.empty() ? Window{None} : named.front();
    };
    const Window manager = getNamed(DefaultRootWindow(own.display));
    return manager != None && getNamed(manager) == manager;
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
    for (const Window other : GetTopWindows(own.display, VoHasWindowManager(window))) {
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

namespace {

void ChangeHints(const Native& own, const std::function<void(XSizeHints&)>& change) {
    XSizeHints hints{};
    long supplied = 0;
    XGetWMNormalHints(own.display, own.window, &hints, &supplied);
    change(hints);
    XSetWMNormalHints(own.display, own.window, &hints);
}

} // namespace

void VoPrepareNativeWindow(SDL_Window& window, SDL_Window* owner) {
    const Native own(window);
    ChangeHints(own, [](XSizeHints& hints) {
        hints.flags |= PWinGravity;
        hints.win_gravity = StaticGravity;
    });
    if (owner)
        XSetTransientForHint(own.display, own.window, Native(*owner).window);
}

void VoLimitNativeWindow(SDL_Window& window, VoPoint minimal, VoPoint maximal) {
    ChangeHints(Native(window), [&](XSizeHints& hints) {
        hints.flags |= PMinSize | PMaxSize;
        std::tie(hints.min_width, hints.min_height) = std::tie(minimal.x, minimal.y);
        std::tie(hints.max_width, hints.max_height) = std::tie(maximal.x, maximal.y);
    });
}

void VoPlaceNativeWindow(SDL_Window& window, const VoRect& rectangle) {
    const Native own(window);
    XMoveResizeWindow(own.display, own.window, rectangle.left, rectangle.top,
                      static_cast<unsigned>(rectangle.GetWidth()),
                      static_cast<unsigned>(rectangle.GetHeight()));
    XSync(own.display, False);
}

void VoFocusNativeWindow(SDL_Window& window) {
    const Native own(window);
    XSetInputFocus(own.display, own.window, RevertToNone, CurrentTime);
    XFlush(own.display);
}

namespace {

/// A byte of a colour, as large in the bits that a screen has for it.
unsigned long FillMask(unsigned long mask, std::uint8_t value) {
    const unsigned long lowest = mask & (~mask + 1);
    return mask / lowest * value / 255 * lowest;
}

} // namespace

bool VoDrawNativeWindow(SDL_Window& window, const VoBitmap& picture, const std::vector<VoRect>& parts) {
    const Native own(window);
    XWindowAttributes shape{};
    if (XGetWindowAttributes(own.display, own.window, &shape) == 0)
        return true; // it has just ended
    const Visual& bits = *shape.visual;
    if (bits.red_mask == 0)
        return false;
    const GC context = XCreateGC(own.display, own.window, 0, nullptr);
    for (const VoRect& part : parts) {
        const auto width = static_cast<unsigned>(part.GetWidth()),
                   height = static_cast<unsigned>(part.GetHeight());
        std::vector<char> pixels(std::size_t{4} * width * height);
        XImage* const image = XCreateImage(own.display, shape.visual, static_cast<unsigned>(shape.depth),
                                           ZPixmap, 0, pixels.data(), width, height, 32, 0);
        for (int y = 0; y < part.GetHeight(); ++y) {
            const auto row = picture.GetRow(part.top + y).subspan(static_cast<std::size_t>(part.left), width);
            for (int x = 0; x < part.GetWidth(); ++x)
                XPutPixel(image, x, y,
                          FillMask(bits.red_mask, row[x].red) | FillMask(bits.green_mask, row[x].green) |
                              FillMask(bits.blue_mask, row[x].blue));
        }
        XPutImage(own.display, own.window, context, image, 0, 0, part.left, part.top, width, height);
        image->data = nullptr; // not Xlib's to free
        XDestroyImage(image);
    }
    XFreeGC(own.display, context);
    XFlush(own.display);
    return true;
}

void VoShapeNativeWindow(SDL_Window& window, const VoAlphaMask& shape) {
    const Native own(window);
    std::vector<XRectangle> rows;
    for (int y = 0; y < shape.GetHeight(); ++y) {
        int left = 0, right = shape.GetWidth() - 1;
        while (left <= right && shape.GetValue(left, y) < 128)
            ++left;
        while (right > left && shape.GetValue(right, y) < 128)
            --right;
        if (left > right)
            continue;
        const XRectangle row = {static_cast<short>(left), static_cast<short>(y),
                                static_cast<unsigned short>(right - left + 1), 1};
        if (!rows.empty() && rows.back().x == row.x && rows.back().width == row.width &&
            rows.back().y + rows.back().height == y)
            ++rows.back().height;
        else
            rows.push_back(row);
    }
    for (const int kind : {ShapeBounding, ShapeInput})
        if (rows.empty())
            XShapeCombineMask(own.display, own.window, kind, 0, 0, None, ShapeSet);
        else
            XShapeCombineRectangles(own.display, own.window, kind, 0, 0, rows.data(),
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
