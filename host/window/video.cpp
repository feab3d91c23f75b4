#include "host/window/video.h"

#include "core/error/exception.h"
#include "host/window/native_window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cmath>
#include <csignal>

VoHostVideo::VoHostVideo() {
    // Wayland tells no program where its windows are; there, XWayland shows them.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);
    // Pictures are sent in parts, straight from the processor.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    // What the mouse does comes from the server, and SDL may not know that a button is free again.
    SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, "0");
    // SDL 3, which does the work of SDL 2 on newer systems, would neither tell the server's presses nor hear clicks
    // beside its windows.
    SDL_SetHint("SDL_VIDEO_X11_XINPUT2", "0");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    VoIgnoreNativeErrors(); // SDL hands them on
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        VoThrow("There is no X server to show windows (on Wayland: no XWayland). Start one.");
    // SDL answers all but the end of the terminal.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN); // as who started the program wants it
}

VoHostVideo::~VoHostVideo() {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

std::vector<VoRect> VoHostVideo::GetWorkAreas() const {
    std::vector<VoRect> areas;
    for (int display = 0; display < SDL_GetNumVideoDisplays(); ++display) {
        SDL_Rect area{};
        if (SDL_GetDisplayUsableBounds(display, &area) != 0 || area.w <= 0 || area.h <= 0)
            SDL_GetDisplayBounds(display, &area);
        areas.push_back(VoRectAt({area.x, area.y}, {std::max(area.w, 1), std::max(area.h, 1)}));
    }
    return areas;
}

double VoHostVideo::GetScale() const {
    constexpr double kDotsPerInch = 108; // up to half as many more, things keep their size
    return std::clamp(std::floor(2 * VoGetDotsPerInch() / kDotsPerInch) / 2, 1.0, 4.0);
}
