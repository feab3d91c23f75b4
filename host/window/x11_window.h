#pragma once

#include "graphics/alpha_mask.h"
#include "gui/control/control.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

struct SDL_SysWMEvent;
struct SDL_Window;

// Functions that use the X server directly, because SDL doesn't offer them or implements them differently
// than the host needs. On newer systems, SDL 2 is only a wrapper around SDL 3, which behaves differently in
// some cases.

/// Makes the program ignore errors that the X server reports. They would otherwise end the program, although
/// most of them only mean that a window was closed before the server handled a request.
void VoIgnoreX11Errors();
/// Sets a function that is called when the X server ends, for example to save the user's work. The program
/// exits afterwards. The function may be called within any function of X or SDL. Null removes it.
void VoSetX11ExitHandler(std::function<void()> finish);
/// Returns the part of each monitor that taskbars leave free. The main monitor comes first. Returns an empty
/// list while all monitors are switched off. Doesn't use SDL, because SDL 2 doesn't notice a new resolution.
std::vector<VoRect> VoGetWorkAreas();
/// Returns whether monitors or taskbars have changed since the previous call.
bool VoHaveWorkAreasChanged();
/// Returns the physical resolution of the main monitor in dots per inch, or 0 if it is unknown. Doesn't use
/// SDL, because SDL 3 would return the resolution that the user has set for the desktop.
double VoGetDotsPerInch();
/// Returns whether the window manager has maximized the window. Doesn't use SDL, because the result of SDL 3
/// is wrong if the window was maximized when it opened.
bool VoIsX11WindowMaximized(SDL_Window& window);
/// Finds a window whose caption would be covered if `window` opened at `rectangle`. Searches only the windows
/// of this program, including those of other running copies. Returns the upper left corner of the covered
/// window, or nothing.
std::optional<VoPoint> VoFindCoveredWindow(SDL_Window& window, const VoRect& rectangle);
/// Returns the window's position on the screen. Doesn't use SDL, because SDL doesn't notice if the first move
/// of a window ends in the upper left corner of the screen.
VoPoint VoGetX11WindowPosition(SDL_Window& window);
/// Turns off SDL's touch events for the window. The X server then converts touches to mouse events, which the
/// window manager understands as well.
void VoDisableTouchEvents(SDL_Window& window);
/// Returns whether the latest mouse event was a touch that the X server has converted.
bool VoIsX11TouchScreenUsed(SDL_Window& window);
/// Keeps the window above its owner. Call this function before the window is shown. SDL's own function isn't
/// used, because SDL 3 would also block all input to the owner.
void VoSetX11WindowOwner(SDL_Window& window, SDL_Window& owner);
/// Sets the smallest and the largest size that the user can give the window. SDL's own functions aren't used,
/// because they would also resize the window to an outdated size.
void VoSetX11WindowSizeLimits(SDL_Window& window, VoPoint minimal, VoPoint maximal);
void VoSetX11WindowRect(SDL_Window& window, const VoRect& rectangle);
/// Sets the shape of the window. Each row of the shape reaches from the first to the last pixel that `shape`
/// covers by at least half. The user can't see or click the pixels outside the shape.
void VoSetX11WindowShape(SDL_Window& window, const VoAlphaMask& shape);
/// Asks the X server for the mouse position on the screen. Returns nothing if the left button isn't held.
std::optional<VoPoint> VoGetX11MousePositionIfDragging(SDL_Window& window);
/// Lets the window manager continue a drag that the user has begun with the left button, because the window
/// manager can also snap and tile windows.
///
/// `mouse` is in screen coordinates. `edges` (`VoWindowEdge` bits) are the edges of the window that follow
/// the mouse. If `edges` is 0, the whole window moves.
void VoStartX11WindowDrag(SDL_Window& window, VoPoint mouse, int edges);
/// Cancels a drag that `VoStartX11WindowDrag` has started. Call this function when the user has released the
/// button. It does nothing if the window manager has already ended the drag.
void VoCancelX11WindowDrag(SDL_Window& window);

/// A mouse event that comes directly from the X server. The host doesn't use SDL's mouse events for three
/// reasons:
/// - Their time is wrong if the program was busy, because SDL uses the time when the program received them.
/// - They stop when the mouse leaves the window.
/// - If another program has received the release of a button, SDL ignores the next press of this button.
struct VoX11MouseEvent {
    std::uint32_t time; ///< milliseconds
    unsigned long window;
    VoPoint position; ///< relative to the window
    std::optional<VoClick> pressed;
    std::vector<VoClick> held; ///< buttons that were pressed earlier and are still held

    bool IsInWindow(SDL_Window& sdlWindow) const;
};
/// Converts an event of the X server that SDL has received. Returns nothing if it isn't a mouse event.
std::optional<VoX11MouseEvent> VoGetX11MouseEvent(const SDL_SysWMEvent& event);
