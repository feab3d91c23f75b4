#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/geometry.h"

#include <cstdint>
#include <optional>

struct SDL_SysWMEvent;
struct SDL_Window;

// What an X server and its window manager do with windows, beyond what SDL asks them for.

/// The server's complaints come late, mostly about windows that have ended meanwhile. They are no reason to end, too.
void VoIgnoreNativeErrors();
/// Whether somebody places, raises and maximizes windows. Without, they do as they are told.
bool VoHasWindowManager(SDL_Window& window);
/// Before the window is shown: it lies above its owner and takes the place that it asks for, whatever frame others
/// would draw around it.
void VoPrepareNativeWindow(SDL_Window& window, SDL_Window* owner);
void VoPlaceNativeWindow(SDL_Window& window, const VoRect& rectangle);
/// What is less than half covered can't be seen or clicked. An empty shape is all of the window.
void VoShapeNativeWindow(SDL_Window& window, const VoAlphaMask& shape);
/// The window manager goes on with a drag that the left button has begun, with all that it knows of screens, edges
/// and tiles. `edges` are those that follow the mouse (`VoWindowEdge`); none move the window.
void VoHandOverDrag(SDL_Window& window, VoPoint mouse, int edges);
/// When the server saw a mouse button pressed, in milliseconds; nothing for other events. SDL's own times say when the
/// program heard of it, which is late while it has other things to do.
std::optional<std::uint32_t> VoGetPressTime(const SDL_SysWMEvent& event);
