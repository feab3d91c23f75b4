#include "host/window/screen.h"

#include "core/error/exception.h"
#include "host/look/style_base.h"

#include <SDL2/SDL.h>
#include <array>
#include <cmath>
#include <thread>

namespace {

[[noreturn]] void Fail(const char* what) {
    VoThrow(VoString::FromUTF8(std::string(what) + ": " + SDL_GetError()));
}

VoClick GetButton(std::uint8_t button) {
    return button == SDL_BUTTON_RIGHT    ? VoClick::kRight
           : button == SDL_BUTTON_MIDDLE ? VoClick::kMiddle
                                         : VoClick::kLeft;
}

std::uint32_t GetKeyCode(SDL_Keycode key) {
    constexpr std::pair<SDL_Keycode, std::uint32_t> kKeys[] = {
        {SDLK_RETURN, kVoKeyEnter},  {SDLK_KP_ENTER, kVoKeyEnter}, {SDLK_TAB, kVoKeyTab},
        {SDLK_ESCAPE, kVoKeyEscape}, {SDLK_SPACE, kVoKeySpace},    {SDLK_BACKSPACE, kVoKeyBackspace},
        {SDLK_DELETE, kVoKeyDelete}, {SDLK_INSERT, kVoKeyInsert},  {SDLK_HOME, kVoKeyHome},
        {SDLK_END, kVoKeyEnd},       {SDLK_PAGEUP, kVoKeyPageUp},  {SDLK_PAGEDOWN, kVoKeyPageDown},
        {SDLK_LEFT, kVoKeyLeft},     {SDLK_RIGHT, kVoKeyRight},    {SDLK_UP, kVoKeyUp},
        {SDLK_DOWN, kVoKeyDown},     {SDLK_F1, kVoKeyF1},
    };
    for (const auto& [known, code] : kKeys)
        if (key == known)
            return code;
    if (key >= SDLK_a && key <= SDLK_z)
        return static_cast<std::uint32_t>('A' + (key - SDLK_a));
    return key >= SDLK_0 && key <= SDLK_9 ? static_cast<std::uint32_t>(key) : 0;
}

SDL_SystemCursor GetSystemCursor(VoStdCursor cursor) {
    switch (cursor) {
    case VoStdCursor::kWait:
        return SDL_SYSTEM_CURSOR_WAIT;
    case VoStdCursor::kCross:
    case VoStdCursor::kPen:
    case VoStdCursor::kEraser:
    case VoStdCursor::kSelection:
        return SDL_SYSTEM_CURSOR_CROSSHAIR;
    case VoStdCursor::kIBeam:
        return SDL_SYSTEM_CURSOR_IBEAM;
    case VoStdCursor::kLink:
        return SDL_SYSTEM_CURSOR_HAND;
    case VoStdCursor::kNo:
        return SDL_SYSTEM_CURSOR_NO;
    case VoStdCursor::kMove:
        return SDL_SYSTEM_CURSOR_SIZEALL;
    case VoStdCursor::kSize:
        return SDL_SYSTEM_CURSOR_SIZENWSE;
    case VoStdCursor::kArrowUpDown:
        return SDL_SYSTEM_CURSOR_SIZENS;
    case VoStdCursor::kArrowLeftRight:
        return SDL_SYSTEM_CURSOR_SIZEWE;
    default:
        return SDL_SYSTEM_CURSOR_ARROW;
    }
}

} // namespace

VoHostVideo::VoHostVideo() {
    // Two quick clicks on neighbours are no double click.
    SDL_SetHint(SDL_HINT_MOUSE_DOUBLE_CLICK_RADIUS, "4");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        Fail("There is no screen");
    // Without a screen, one that nobody sees would take its place.
    const std::string driver = SDL_GetCurrentVideoDriver();
    if (!SDL_getenv("SDL_VIDEODRIVER") && (driver == "offscreen" || driver == "dummy" || driver == "evdev")) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        VoThrow("There is no screen: --input, --picture and --tree need none.");
    }
}

VoHostVideo::~VoHostVideo() {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

VoHostScreen::VoHostScreen(VoHostDesktop& desktop, VoControl& first) : desktop_(desktop), first_(&first) {
    const VoRect rectangle = desktop.GetWindowRect(first);
    // The windows bring their own captions and borders.
    window_ = SDL_CreateWindow(first.GetCaption().ToUTF8().c_str(), rectangle.left, rectangle.top,
                               rectangle.GetWidth(), rectangle.GetHeight(),
                               SDL_WINDOW_BORDERLESS | SDL_WINDOW_RESIZABLE);
    if (!window_)
        Fail("The screen shows no window");
    LimitSize();
    SDL_SetWindowHitTest(
        window_,
        [](SDL_Window*, const SDL_Point* point, void* screen) {
            return static_cast<SDL_HitTestResult>(
                static_cast<VoHostScreen*>(screen)->HitTest({point->x, point->y}));
        },
        this);
    SDL_StartTextInput();
    FollowWindow();
}

VoHostScreen::~VoHostScreen() {
    SDL_DestroyWindow(window_);
}

void VoHostScreen::SetScreenState(ScreenState state) {
    if (state == ScreenState::kMinimized)
        SDL_MinimizeWindow(window_);
    else if (state == ScreenState::kMaximized)
        SDL_MaximizeWindow(window_);
    else
        SDL_RestoreWindow(window_);
}

void VoHostScreen::FollowWindow() {
    VoPoint place, size;
    SDL_GetWindowPosition(window_, &place.x, &place.y);
    SDL_GetWindowSize(window_, &size.x, &size.y);
    area_ = asked_ = VoRectAt(place, size);
    desktop_.SetWorkArea(area_);
    for (VoControl* window : desktop_.GetShownWindows())
        desktop_.SetWindowRect(*window,
                               window == first_ ? area_ : VoMoveInto(desktop_.GetWindowRect(*window), area_));
    desktop_.Settle();
}

/// The contents may have grown since.
void VoHostScreen::LimitSize() {
    const VoPoint minimal = first_ ? VoMax(first_->GetMinimalSize(), {1, 1}) : VoPoint{1, 1};
    if (std::exchange(minimal_, minimal) != minimal)
        SDL_SetWindowMinimumSize(window_, minimal.x, minimal.y);
}

/// What floats above a window that is smaller makes it larger for as long as it is open.
VoRect VoHostScreen::MakeRoom(const VoRect& window) {
    VoPoint floating;
    for (const VoControl* shown : desktop_.GetShownWindows())
        if (shown != first_)
            floating = VoMax(floating, desktop_.GetWindowRect(*shown).GetSize());
    if (floating == floating_)
        return window;
    floating_ = floating;
    const VoRect own = std::exchange(small_, std::nullopt).value_or(window);
    const VoPoint size = VoMax(own.GetSize(), floating);
    if (size == own.GetSize())
        return own;
    small_ = own;
    return VoMoveInto(VoRectAt({own.left, own.top}, size), VoGetScreenArea());
}

/// The system may refuse, so it is asked once.
void VoHostScreen::AskForPlace() {
    LimitSize();
    const VoRect wanted = first_ ? MakeRoom(desktop_.GetWindowRect(*first_)) : area_;
    if (wanted == area_ || wanted == asked_)
        return;
    asked_ = wanted;
    SDL_SetWindowPosition(window_, wanted.left, wanted.top);
    SDL_SetWindowSize(window_, wanted.GetWidth(), wanted.GetHeight());
}

int VoHostScreen::HitTest(VoPoint point) const {
    if (!first_ || desktop_.GetShownWindows().size() != 1)
        return SDL_HITTEST_NORMAL;
    // What the system drags, no control hears of.
    const VoControl& under = first_->DescendantAt(point);
    if (&under != first_ && !under.Options().isPassive && under.GetControlType() != VoControlType::kStatic)
        return SDL_HITTEST_NORMAL;
    constexpr SDL_HitTestResult kEdges[3][3] = {
        {SDL_HITTEST_NORMAL, SDL_HITTEST_RESIZE_TOP, SDL_HITTEST_RESIZE_BOTTOM},
        {SDL_HITTEST_RESIZE_LEFT, SDL_HITTEST_RESIZE_TOPLEFT, SDL_HITTEST_RESIZE_BOTTOMLEFT},
        {SDL_HITTEST_RESIZE_RIGHT, SDL_HITTEST_RESIZE_TOPRIGHT, SDL_HITTEST_RESIZE_BOTTOMRIGHT},
    };
    auto& style = static_cast<VoHostStyleBase&>(first_->GetStyle());
    for (const VoCaptionPart& part : style.GetCaptionParts(*first_))
        if (part.rectangle.Contains(point))
            return SDL_HITTEST_NORMAL;
    const int edges = first_->HitTestBorder(point);
    const int column = edges & (kVoLeftEdge | kVoRightEdge),
              row = (edges & (kVoTopEdge | kVoBottomEdge)) / kVoTopEdge;
    if (edges != 0)
        return kEdges[column][row];
    return style.IsPointOnCaption(*first_, point) ? SDL_HITTEST_DRAGGABLE : SDL_HITTEST_NORMAL;
}

void VoHostScreen::Present() {
    if (desktop_.TakeChanges().empty())
        return;
    SDL_Surface* const surface = SDL_GetWindowSurface(window_);
    if (!surface)
        return;
    VoBitmap picture = desktop_.TakePicture(VoRectAt({area_.left, area_.top}, {surface->w, surface->h}));
    SDL_Surface* const source =
        SDL_CreateRGBSurfaceWithFormatFrom(picture.GetRow(0).data(), picture.GetWidth(), picture.GetHeight(),
                                           32, picture.GetWidth() * 4, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetSurfaceBlendMode(source, SDL_BLENDMODE_NONE);
    SDL_BlitSurface(source, nullptr, surface, nullptr);
    SDL_FreeSurface(source);
    SDL_UpdateWindowSurface(window_);
}

bool VoHostScreen::HandleNext() {
    constexpr int kFrame = 15; // milliseconds
    if (isClosed_)
        return false;
    if (desktop_.GetCursor().standard != cursor_) {
        cursor_ = desktop_.GetCursor().standard;
        SDL_Cursor* const old = SDL_GetCursor();
        SDL_SetCursor(SDL_CreateSystemCursor(GetSystemCursor(cursor_)));
        SDL_FreeCursor(old); // the default one stays whatever is asked
    }
    AskForPlace();
    Present();
    SDL_Event event;
    if (SDL_WaitEventTimeout(&event, kFrame))
        do {
            Handle(event);
            desktop_.Settle();
        } while (!isClosed_ && SDL_PollEvent(&event));
    const auto now = std::chrono::steady_clock::now();
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(now - now_);
    now_ += passed;
    desktop_.PassTime(static_cast<int>(passed.count()));
    return !isClosed_;
}

void VoHostScreen::HandleKey(std::uint32_t key, std::uint32_t modifiers, bool isDown) {
    std::uint8_t held = 0;
    if ((modifiers & KMOD_CTRL) != 0)
        held |= kVoControlHeld;
    if ((modifiers & KMOD_ALT) != 0)
        held |= kVoAltHeld;
    if ((modifiers & KMOD_SHIFT) != 0)
        held |= kVoShiftHeld;
    desktop_.HoldKeys(held);
    const std::uint32_t code = GetKeyCode(static_cast<SDL_Keycode>(key));
    if (code != 0)
        isDown ? desktop_.PressKey(code) : desktop_.ReleaseKey(code);
}

void VoHostScreen::Handle(const SDL_Event& event) {
    const VoPoint origin = {area_.left, area_.top};
    switch (event.type) {
    case SDL_QUIT:
        isClosed_ = true;
        break;
    case SDL_MOUSEMOTION:
        desktop_.MoveMouse(origin + VoPoint{event.motion.x, event.motion.y});
        break;
    case SDL_MOUSEBUTTONDOWN:
        desktop_.MoveMouse(origin + VoPoint{event.button.x, event.button.y});
        event.button.clicks % 2 == 0 ? desktop_.DoubleClickButton(GetButton(event.button.button))
                                     : desktop_.PressButton(GetButton(event.button.button));
        break;
    case SDL_MOUSEBUTTONUP:
        desktop_.ReleaseButton(GetButton(event.button.button));
        break;
    case SDL_MOUSEWHEEL:
        desktop_.TurnWheel(event.wheel.y * 120);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        HandleKey(static_cast<std::uint32_t>(event.key.keysym.sym), event.key.keysym.mod,
                  event.type == SDL_KEYDOWN);
        break;
    case SDL_TEXTINPUT: {
        const VoString text = VoString::FromUTF8(event.text.text);
        for (int i = 0; i < text.GetLength(); ++i)
            desktop_.TypeCharacter(text[i]);
        break;
    }
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED || event.window.event == SDL_WINDOWEVENT_MOVED)
            FollowWindow();
        else if (event.window.event == SDL_WINDOWEVENT_EXPOSED && first_)
            first_->Repaint();
        else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED ||
                 event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
            desktop_.SetInFront(event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED);
        break;
    default:
        break;
    }
}

VoRect VoGetScreenArea() {
    const VoHostVideo video;
    SDL_Rect area{0, 0, 0, 0};
    if (SDL_GetDisplayUsableBounds(0, &area) != 0)
        Fail("The size of the screen is unknown");
    return VoRectAt({area.x, area.y}, {area.w, area.h});
}

double VoGetScreenScale() {
    constexpr double kDotsPerInch = 108; // up to half as many more, things keep their size
    const VoHostVideo video;
    float dots = 0;
    const bool isKnown = SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) == 0;
    return isKnown ? std::clamp(std::floor(2 * dots / kDotsPerInch) / 2, 1.0, 4.0) : 1;
}

// Sound

VoHostSpeaker::VoHostSpeaker(VoHostSoundLoop& loop)
    : silent_([&loop](VoThread& thread) -> std::uint32_t {
          constexpr int kBlock = 512;
          VoSampleBuffer block;
          block.SetFormat(loop.GetChannelCount(), loop.GetSampleRate(), kBlock, true);
          auto next = std::chrono::steady_clock::now();
          while (!thread.IsStopRequested()) {
              loop.Play(block);
              next += std::chrono::microseconds(1'000'000LL * kBlock / loop.GetSampleRate());
              std::this_thread::sleep_until(next);
          }
          return 0;
      }) {
    SDL_AudioSpec wanted{};
    wanted.freq = loop.GetSampleRate();
    wanted.format = AUDIO_F32SYS;
    wanted.channels = static_cast<std::uint8_t>(loop.GetChannelCount());
    wanted.samples = 512;
    wanted.userdata = &loop;
    wanted.callback = [](void* userData, std::uint8_t* bytes, int size) {
        auto& source = *static_cast<VoHostSoundLoop*>(userData);
        const int channels = source.GetChannelCount();
        const int frames = size / static_cast<int>(sizeof(float)) / channels;
        thread_local std::array<std::array<float, 4096>, kVoMaxChannels> planes;
        std::array<float*, kVoMaxChannels> pointers{};
        for (std::size_t i = 0; i < planes.size(); ++i)
            pointers[i] = planes[i].data();
        source.Play(VoChannels(pointers.data(), channels, std::min(frames, 4096)));
        auto* const samples = reinterpret_cast<float*>(bytes);
        for (int frame = 0; frame < frames; ++frame)
            for (int channel = 0; channel < channels; ++channel)
                samples[frame * channels + channel] =
                    frame < 4096 ? planes[static_cast<std::size_t>(channel)][static_cast<std::size_t>(frame)]
                                 : 0;
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device_ != 0)
        SDL_PauseAudioDevice(device_, 0);
    else
        silent_.Start();
}

VoHostSpeaker::~VoHostSpeaker() {
    if (device_ != 0)
        SDL_CloseAudioDevice(device_);
}
