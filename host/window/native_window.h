#pragma once

#include "graphics/alpha_mask.h"
#include "gui/control/control.h"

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
/// Whether the window manager gives the window the whole screen. SDL 3 doesn't know of one that opened like that.
bool VoIsNativeMaximized(SDL_Window& window);
/// The corner of another panel, also of another program's, whose caption a window would hide there.
std::optional<VoPoint> VoFindHiddenPanel(SDL_Window& window, const VoRect& place);
/// Where the window lies. SDL doesn't hear of a first move into the corner of the screen.
VoPoint VoGetNativePosition(SDL_Window& window);
/// The server makes a mouse of fingers, also for the window manager. SDL 2 would keep them to itself.
void VoLeaveFingersToServer(SDL_Window& window);
/// Before the window is shown: it lies above its owner. SDL 3 would also keep the owner from being used.
void VoOwnNativeWindow(SDL_Window& window, SDL_Window& owner);
/// The sizes that a hand can give it. SDL would also resize the window, to what it had been told before.
void VoLimitNativeWindow(SDL_Window& window, VoPoint minimal, VoPoint maximal);
void VoPlaceNativeWindow(SDL_Window& window, const VoRect& rectangle);
/// What is less than half covered can't be seen or clicked.
void VoShapeNativeWindow(SDL_Window& window, const VoAlphaMask& shape);
/// Asks the server for the mouse's position on the screen. Returns nothing if the left button isn't held.
std::optional<VoPoint> VoGetDragPosition(SDL_Window& window);
/// The window manager goes on with a drag that the left button has begun, with all that it knows of screens, edges
/// and tiles. `edges` are those that follow the mouse (`VoWindowEdge`); none move the window.
void VoHandOverDrag(SDL_Window& window, VoPoint mouse, int edges);
/// Cancels this drag. Call this function when the user has released the button. It does nothing if the window
/// manager has already ended the drag.
void VoCancelDrag(SDL_Window& window);

/// The mouse as the server tells of it. SDL's own events say when the program heard of it, which is late while it has
/// other things to do, end beside the window, and leave out a press when the release before went to another program.
struct VoNativeMouse {
    std::uint32_t time; ///< milliseconds
    unsigned long window;
    VoPoint place; ///< in the window
    std::optional<VoClick> pressed;
    std::vector<VoClick> held; ///< since earlier, and still

    bool IsIn(SDL_Window& other) const;
};
/// Nothing for events of other kinds.
std::optional<VoNativeMouse> VoGetNativeMouse(const SDL_SysWMEvent& event);
