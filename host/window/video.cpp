#include "host/window/video.h"

#include "core/error/exception.h"
#include "host/window/x11_window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cmath>
#include <csignal>

VoHostVideo::VoHostVideo() {
    // Makes SDL use X11, because Wayland doesn't tell programs the positions of their windows. On Wayland,
    // XWayland shows the windows.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);
    // SDL must not use the GPU, because the host draws the windows itself and sends only the parts that have
    // changed.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    // SDL must not ask the compositor to pause. It would switch off shadows and transparency on the whole
    // desktop while a panel is open.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // SDL must not capture the mouse by itself. Mouse events come directly from the X server
    // (`VoX11MouseEvent`), so SDL may miss the release of a button and never end the capture.
    SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, "0");
    // Turns off XInput 2 in SDL 3, which replaces SDL 2 on newer systems. With XInput 2, SDL 3 would neither
    // pass on the button presses of the X server nor receive clicks outside its windows.
    SDL_SetHint("SDL_VIDEO_X11_XINPUT2", "0");
    // SDL must not follow changes of the monitors. It would crash while the only monitor is switched off.
    SDL_SetHint(SDL_HINT_VIDEO_X11_XRANDR, "0");
    // Makes the input method show the text that the user is composing, such as Japanese syllables. SDL would
    // leave this to the program.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    VoIgnoreX11Errors(); // SDL passes X errors on to the handler that this function sets
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        VoThrow("Windows need an X server (on Wayland: XWayland), and none can be reached.");
    // Tells other programs that files and texts can't be dropped on a panel. Otherwise the mouse cursor would
    // promise that this works.
    SDL_EventState(SDL_DROPFILE, SDL_DISABLE);
    SDL_EventState(SDL_DROPTEXT, SDL_DISABLE);
    // SDL handles SIGINT and SIGTERM, but not SIGHUP, which the program gets when its terminal closes.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN); // keeps SIGHUP ignored after a start with "nohup"
}

VoHostVideo::~VoHostVideo() {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

double VoHostVideo::GetScale() const {
    constexpr double kDotsPerInch = 108; // resolution for scale 1; scale 1.5 begins at 162
    return std::clamp(std::floor(2 * VoGetDotsPerInch() / kDotsPerInch) / 2, 1.0, 4.0);
}
