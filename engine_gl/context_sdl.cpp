/*
 * Opens the game's window with SDL, gives it an OpenGL ES 3.0 context and turns SDL's events into
 * calls on Input. PumpEvents first adapts text input to what the game wants now, then passes each
 * event to the window's own handler, the mouse and the game pad. Key presses go through KeyOf,
 * which weighs a key's place on the keyboard against the letter its layout gives it. Serve fills
 * Desktop and WindowControl with functions that use this window, so they must not be called after
 * it is gone.
 */
#include "engine_gl/context.h"

#include "base/FindProgram.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "engine/window_control.h"
#include "engine_gl/game_pad.h"
#include "engine_gl/mouse_and_fingers.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <iterator>
#include <ranges>
#include <string>
#include <string_view>
#include <utility>

namespace engine {
namespace {

// Keys with the same meaning in every layout. KeyOf compares their places before it looks at any
// symbol.
constexpr std::pair<SDL_Scancode, int> kKeys[] = {
    {SDL_SCANCODE_BACKSPACE, key::Backspace},
    {SDL_SCANCODE_TAB, key::Tab},
    {SDL_SCANCODE_RETURN, key::Return},
    {SDL_SCANCODE_ESCAPE, key::Escape},
    {SDL_SCANCODE_SPACE, key::Space},
    {SDL_SCANCODE_DELETE, key::Delete},
    {SDL_SCANCODE_KP_ENTER, key::KeypadEnter},
    {SDL_SCANCODE_UP, key::Up},
    {SDL_SCANCODE_DOWN, key::Down},
    {SDL_SCANCODE_RIGHT, key::Right},
    {SDL_SCANCODE_LEFT, key::Left},
    {SDL_SCANCODE_HOME, key::Home},
    {SDL_SCANCODE_END, key::End},
    {SDL_SCANCODE_RSHIFT, key::RightShift},
    {SDL_SCANCODE_LSHIFT, key::LeftShift},
    {SDL_SCANCODE_RCTRL, key::RightControl},
    {SDL_SCANCODE_LCTRL, key::LeftControl},
    {SDL_SCANCODE_RALT, key::RightAlt},
    {SDL_SCANCODE_LALT, key::LeftAlt},
};

// The keys to drive, which lie together under the left hand on every keyboard. On a French one, the letters W and A lie
// elsewhere.
constexpr SDL_Scancode kDriving[] = {SDL_SCANCODE_W, SDL_SCANCODE_A, SDL_SCANCODE_S,
                                     SDL_SCANCODE_D, SDL_SCANCODE_Q, SDL_SCANCODE_E};
// Works because both SDL's scancodes and ASCII list the letters in order: SDL_SCANCODE_W is 22
// after SDL_SCANCODE_A, and 'a' + 22 is 'w'.
constexpr int ByPlace(SDL_Scancode key) { return 'a' + key - SDL_SCANCODE_A; }  // its letter on an English keyboard

// Finds the key code to feed for a pressed key, or 0 if there is none. The first rule that fits
// wins: fixed keys, function keys, digits by place, driving keys by place, then the layout's own
// symbol. While the player types, the driving rule is off, so that shortcuts follow the letters of
// the layout.
int KeyOf(const SDL_Keysym& pressed, bool typing) {
  for (const auto& [scancode, code] : kKeys)
    if (scancode == pressed.scancode) return code;
  if (pressed.scancode >= SDL_SCANCODE_F1 && pressed.scancode <= SDL_SCANCODE_F12)
    return key::F1 + pressed.scancode - SDL_SCANCODE_F1;
  // Some layouts have accents or letters on the keys of the digits, which players still call "1" and "2".
  if (pressed.scancode >= SDL_SCANCODE_1 && pressed.scancode <= SDL_SCANCODE_9)
    return '1' + pressed.scancode - SDL_SCANCODE_1;
  // SDL puts 0 after 9, so it doesn't fit the range above.
  if (pressed.scancode == SDL_SCANCODE_0) return '0';
  const bool letter = pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z;
  // True for a key in a driving place, and also for one whose symbol is a driving letter. On a
  // French keyboard the key at W has the symbol 'z' and becomes 'w'; the key at Z has the symbol
  // 'w' and becomes 'z'. Without the second test, both would be 'w'.
  const auto drives = [&](SDL_Scancode key) { return key == pressed.scancode || ByPlace(key) == pressed.sym; };
  if (letter && !typing && std::ranges::any_of(kDriving, drives)) return ByPlace(pressed.scancode);
  // Symbols from 128 on, such as Cyrillic letters, fall through to the letter of the key's place.
  if (pressed.sym > 0 && pressed.sym < 128) return pressed.sym;
  return letter ? ByPlace(pressed.scancode) : 0;  // layouts without Latin letters
}

// A golden tile with a tank from the side, like the logo. SDL copies the pixels.
void SetIcon(SDL_Window* window) {
  constexpr int kSize = 64;
  constexpr std::uint32_t kGold = 0xffe8b54a, kInk = 0xff3a2205, kClear = 0;  // ARGB
  struct Part {
    int left, top, right, bottom;
  };
  // Left and top edges belong to a part, right and bottom edges don't: the first one covers x from
  // 24 to 41.
  constexpr Part kTank[] = {{24, 18, 42, 27}, {42, 20, 58, 23}, {12, 28, 54, 36}, {8, 38, 56, 48}, {12, 48, 52, 50}};
  std::array<std::uint32_t, std::size_t(kSize) * kSize> pixels;
  for (int y = 0; y < kSize; ++y)
    for (int x = 0; x < kSize; ++x) {
      constexpr int kRadius = 12;
      // Distance to the inner square from 12 to 51, which is 0 inside it. Only near a corner are
      // both above 0, which rounds the tile: pixel (0, 0) has 144 + 144 > 144 and is clear, while
      // (0, 32) has 144 + 0 and stays gold.
      const int dx = std::max({kRadius - x, x - (kSize - 1 - kRadius), 0}),
                dy = std::max({kRadius - y, y - (kSize - 1 - kRadius), 0});
      const bool ink = std::ranges::any_of(kTank, [&](const Part& part) {
        return x >= part.left && x < part.right && y >= part.top && y < part.bottom;
      });
      pixels[std::size_t(y * kSize + x)] = dx * dx + dy * dy > kRadius * kRadius ? kClear : ink ? kInk : kGold;
    }
  SDL_Surface* const icon =
      SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), kSize, kSize, 32, kSize * 4, SDL_PIXELFORMAT_ARGB8888);
  if (icon) SDL_SetWindowIcon(window, icon);
  SDL_FreeSurface(icon);
}

class GlContextSdl final : public GlContext {
public:
  // The order matters: hints come before SDL starts its video part, and the context's attributes
  // before the window is created.
  GlContextSdl(PixelSize size, const std::string& title) {
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");  // otherwise it tries GLX first, and fails where that is missing
    // Otherwise SDL would report each touch a second time, as a mouse event.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    // Otherwise SDL would catch SIGINT and SIGTERM and turn them into SDL_QUIT events.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    const bool failed = SDL_InitSubSystem(SDL_INIT_VIDEO) != 0;
    // A driver chosen through SDL_VIDEODRIVER is accepted even if it shows nothing. The test of
    // `failed` must come first: without a driver the name is null, and no string_view can be made
    // from that.
    if (failed || (!SDL_getenv("SDL_VIDEODRIVER") && !Visible(SDL_GetCurrentVideoDriver())))
      throw NoDesktop("Can't open a window: there is no display" + (failed ? Reason() : "") +
                      ". Start the game from a desktop, or add --headless.");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    // One load more than windows need, so that the driver stays loaded until the program ends.
    SDL_GL_LoadLibrary(nullptr);
    window_ = SDL_CreateWindow(
        title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width, size.height,
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (Fits(size) ? 0 : SDL_WINDOW_MAXIMIZED));
    if (window_) context_ = SDL_GL_CreateContext(window_);
    // Also true if there is no window, since then no context was tried.
    if (!context_) {
      // Read before Close, whose calls to SDL could replace the error text. Close is needed
      // because the destructor doesn't run after a throw in the constructor.
      const std::string reason = Reason();
      Close();
      throw DisplayError(
          "Can't open a window: the graphics driver offers no OpenGL ES 3.0" + reason +
          ". Please update the driver, and restart the computer. If that doesn't help, the processor can "
          "draw, but slowly: start the game with LIBGL_ALWAYS_SOFTWARE=1 ./play");
    }
    SetIcon(window_);
    // Makes Swap wait for the screen's refresh. It applies to the current context, so it must
    // follow the context's creation.
    SDL_GL_SetSwapInterval(1);
  }
  ~GlContextSdl() override { Close(); }

  // Counts pixels, which can be more than the window's own units on a high-density screen, and
  // asks anew each time because the player can resize the window.
  PixelSize Size() const override {
    PixelSize size;
    SDL_GL_GetDrawableSize(window_, &size.width, &size.height);
    return size;
  }
  bool HasWindow() const override { return true; }
  void Swap() override { SDL_GL_SwapWindow(window_); }
  bool Closed() const override { return closed_; }
  bool Minimised() const override { return SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED; }

  void Serve(Desktop& desktop) override {
    desktop.copyText = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    desktop.openAddress = [](const std::string& address) {
      // SDL starts this program, and reports success even if it is missing.
      return !FindProgram("xdg-open").empty() && SDL_OpenURL(address.c_str()) == 0;
    };
    desktop.fullScreen = [this](bool full) {
      const Uint32 flags = SDL_GetWindowFlags(window_);
      // Noted only on the way into full screen, so that a repeated request doesn't overwrite it.
      if (full && !(flags & SDL_WINDOW_FULLSCREEN_DESKTOP)) maximised_ = flags & SDL_WINDOW_MAXIMIZED;
      SDL_SetWindowFullscreen(window_, full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
      // The exchange forgets the note once it is used. A second request to leave full screen then
      // doesn't maximise a window that the player has made smaller since.
      if (!full && std::exchange(maximised_, false)) SDL_MaximizeWindow(window_);
    };
    // The way back from KeyOf for the driving keys: 'w' leads to the place of W, whose label on a
    // French keyboard is "Z". Other codes give an empty text.
    desktop.keyName = [](int code) {
      const auto key = std::ranges::find(kDriving, code, ByPlace);
      return key == std::end(kDriving) ? std::string() : std::string(SDL_GetKeyName(SDL_GetKeyFromScancode(*key)));
    };
    auto& window = Module<WindowControl>();
    window.show = [this](bool shown) { shown ? SDL_ShowWindow(window_) : SDL_HideWindow(window_); };
    window.raise = [this] {
      SDL_RestoreWindow(window_);
      SDL_RaiseWindow(window_);
    };
    // A rate of 0 means that SDL doesn't know it; refreshRate then keeps its earlier value.
    SDL_DisplayMode mode;
    if (SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window_), &mode) == 0 && mode.refresh_rate > 0)
      desktop.refreshRate = mode.refresh_rate;
  }

  void PumpEvents(Input& input) override {
    FollowTyping(input);
    mouse_.Follow(window_, input);
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
      Handle(event, input);
      mouse_.Handle(window_, event, input);
      pad_.Handle(event, input);
    }
  }

private:
  // SDL falls back to drivers that show no window.
  static bool Visible(std::string_view driver) {
    return std::ranges::none_of(std::array{"offscreen", "dummy", "evdev"}, [&](auto name) { return driver == name; });
  }
  // Otherwise buttons would lie beyond the edges of a small screen.
  static bool Fits(PixelSize size) {
    // If 1366 x 728 are usable, a window of 1280 x 720 doesn't fit, because 720 + 40 is more than
    // 728, and it opens maximised. If the bounds are unknown, the size counts as fitting.
    constexpr int kTitle = 40;  // height of a window's title bar
    SDL_Rect free;              // without the desktop's panels
    return SDL_GetDisplayUsableBounds(0, &free) != 0 || (size.width <= free.w && size.height + kTitle <= free.h);
  }
  static std::string Reason() {
    const std::string reason = SDL_GetError();
    return reason.empty() ? "" : " (" + reason + ")";
  }
  // Copes with a constructor that stopped halfway, when either may be null. The context goes
  // before the window it was made for.
  void Close() {
    if (context_) SDL_GL_DeleteContext(context_);
    if (window_) SDL_DestroyWindow(window_);
  }

  void FollowTyping(const Input& input);
  void Key(const SDL_KeyboardEvent& event, Input& input);
  static void Paste(Input& input) {
    // SDL hands over a copy, which the caller must free.
    char* const text = SDL_GetClipboardText();
    input.FeedText(text);
    SDL_free(text);
  }
  void Handle(const SDL_Event& event, Input& input);

  SDL_Window* window_ = nullptr;
  SDL_GLContext context_ = nullptr;
  bool closed_ = false;
  bool maximised_ = false;                     // before it became full screen
  std::array<int, SDL_NUM_SCANCODES> held_{};  // what each held key was when it was pressed
  MouseAndFingers mouse_;
  GamePad pad_;
};

// Enables the desktop's input method only while the player types a text, and tells it where the text is.
void GlContextSdl::FollowTyping(const Input& input) {
  if (!input.typing) {
    if (SDL_IsTextInputActive()) SDL_StopTextInput();
    return;
  }
  if (!SDL_IsTextInputActive()) SDL_StartTextInput();
  int width = 1, height = 1;
  SDL_GetWindowSize(window_, &width, &height);
  const PixelSize pixels = Size();
  // Input gives the area in pixels with y upwards from the bottom, SDL wants window units with y
  // downwards from the top. With a window 720 high and 1440 pixels, the scale is 0.5: an area at y
  // 100 with height 60 has its top edge at 720 - 80 = 640.
  const float x = float(width) / float(pixels.width), y = float(height) / float(pixels.height);
  const Rect& area = *input.typing;
  const SDL_Rect place{int(area.x * x), height - int((area.y + area.height) * y), int(area.width * x),
                       int(area.height * y)};
  SDL_SetTextInputRect(&place);
}

void GlContextSdl::Handle(const SDL_Event& event, Input& input) {
  switch (event.type) {
    case SDL_QUIT: closed_ = true; break;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input.LoseFocus();
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) input.GainFocus();
      break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: Key(event.key, input); break;
    case SDL_TEXTINPUT:
      // Layouts without Latin letters send a letter for Ctrl+A, too. Ctrl+Alt is a third level of many layouts.
      if (const int held = SDL_GetModState(); !(held & KMOD_CTRL) || held & (KMOD_ALT | KMOD_MODE))
        input.FeedText(event.text.text);
      break;
    default: break;
  }
}

void GlContextSdl::Key(const SDL_KeyboardEvent& event, Input& input) {
  const bool down = event.type == SDL_KEYDOWN;
  int& held = held_[event.keysym.scancode];
  // A release must report the same code as its press, even if typing began in between. On a French
  // keyboard the key at W goes down as 'w'; worked out again while typing, its release would be
  // 'z', and 'w' would stay held.
  if (down && !event.repeat) held = KeyOf(event.keysym, input.typing.has_value());
  if (!event.repeat) input.FeedKey(held, down);
  // Stands outside the test for repeats, so holding Ctrl+V pastes again and again.
  if (down && input.typing && held == 'v' && (event.keysym.mod & KMOD_CTRL)) Paste(input);
}

}  // namespace

std::unique_ptr<GlContext> MakeWindowContext(int width, int height, const std::string& title) {
  return std::make_unique<GlContextSdl>(PixelSize{width, height}, title);
}

}  // namespace engine
