#pragma once

#include "graphics/alpha_mask.h"
#include "gui/layout/axis.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

struct SDL_SysWMEvent;
struct SDL_Window;

// What an X server and its window manager do with windows, beyond what SDL asks them for.

/// The server's complaints come late, mostly about windows that have ended meanwhile. They are no reason to end, too.
void VoIgnoreNativeErrors();
/// What is still to be done when the server ends, which it does in the middle of whatever is asked of it. Then the
/// program ends, too. Null: nothing.
void VoSetServerEnd(std::function<void()> finish);
/// How fine the main monitor is, by its own measures; 0 where it has none. SDL 3 would tell what the desktop wishes.
double VoGetDotsPerInch();
/// Whether the window manager gives the window all of the screen along an axis.
bool VoIsMaximizedAlong(SDL_Window& window, VoAxis axis);
/// Where windows of this program are to be seen, and those of others that run it, the lowest first.
std::vector<VoRect> VoGetOwnKind(SDL_Window& window);
/// Where the window lies. SDL doesn't hear of a first move into the corner of the screen.
VoPoint VoGetNativePosition(SDL_Window& window);
/// Before the window is shown: it lies above its owner. SDL 3 would also keep the owner from being used.
void VoOwnNativeWindow(SDL_Window& window, SDL_Window& owner);
/// The sizes that a hand can give it. SDL would also resize the window, to what it had been told before.
void VoLimitNativeWindow(SDL_Window& window, VoPoint minimal, VoPoint maximal);
void VoPlaceNativeWindow(SDL_Window& window, const VoRect& rectangle);
/// What is less than half covered can't be seen or clicked.
void VoShapeNativeWindow(SDL_Window& window, const VoAlphaMask& shape);
/// A window that closes while a button is held, or loses the mouse to another program, never hears of the release. SDL
/// does now: else it would ignore the next press.
void VoTellLostReleases(SDL_Window& window);
/// The window manager goes on with a drag that the left button has begun, with all that it knows of screens, edges
/// and tiles. `edges` are those that follow the mouse (`VoWindowEdge`); none move the window.
void VoHandOverDrag(SDL_Window& window, VoPoint mouse, int edges);

/// A mouse button that the server saw pressed, or a turn of the wheel. SDL's own events say when the program heard of
/// it, which is late while it has other things to do, and where the mouse has moved last, though the window may have
/// moved since.
struct VoNativePress {
    std::uint32_t time; ///< milliseconds
    VoPoint place;      ///< in the window
    unsigned long window;

    bool IsIn(SDL_Window& other) const;
};
/// Nothing for other events.
std::optional<VoNativePress> VoGetPress(const SDL_SysWMEvent& event);
/// Whether the event says that a window is maximized, or no longer.
bool VoIsNewState(const SDL_SysWMEvent& event, SDL_Window& window);
