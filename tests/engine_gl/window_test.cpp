#include "engine/engine.h"
#include "engine/input.h"
#include "engine_gl/display.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

using namespace engine;

// SDL's message bus (libdbus) leaks a little memory.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }

TEST(Window, SaysWhyThereIsNone) {
  setenv("SDL_VIDEODRIVER", "x11", 1);
  setenv("DISPLAY", ":no", 1);
  try {
    Display::Window(320, 200, "Test");
    FAIL();
  } catch (const DisplayError& error) {
    EXPECT_NE(std::string(error.what()).find("--headless"), std::string::npos) << error.what();
  }
  unsetenv("SDL_VIDEODRIVER");
}

TEST(Window, SaysWhatHelpsIfTheDriverIsTooOld) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process, which has no driver yet
  const auto open = [] {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("MESA_GLES_VERSION_OVERRIDE", "2.0", 1);
    try {
      Display::Window(320, 200, "Test");
    } catch (const NoDesktop&) {  // the game would go on without a window
    } catch (const DisplayError& error) {
      std::fputs(error.what(), stderr);
    }
    std::exit(0);
  };
  EXPECT_EXIT(open(), testing::ExitedWithCode(0), "OpenGL ES 3.0.*LIBGL_ALWAYS_SOFTWARE");
}

namespace {

struct WindowTest : testing::Test {
  WindowTest() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    window = Display::Window(320, 200, "Test");
  }
  ~WindowTest() override { unsetenv("SDL_VIDEODRIVER"); }
  void Push(SDL_Event event) { SDL_PushEvent(&event); }
  void Step() {
    window->PumpEvents(input);
    engine.Step(0.02);
  }
  Engine engine;
  Input& input = engine.Get<Input>();
  std::unique_ptr<Display> window;
};

SDL_Event Key(SDL_Scancode scancode, SDL_Keycode letter, bool down) {
  SDL_Event event{};
  event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
  event.key.keysym.scancode = scancode;
  event.key.keysym.sym = letter;
  return event;
}

SDL_Event Button(int x, int y) {
  SDL_Event event{};
  event.type = SDL_MOUSEBUTTONDOWN;
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = x;
  event.button.y = y;
  return event;
}

TEST_F(WindowTest, KeysAndMouseReachTheGame) {
  Push(Key(SDL_SCANCODE_W, 'w', true));
  Push(Key(SDL_SCANCODE_S, 0x44B, true));  // a Cyrillic letter
  Push(Key(SDL_SCANCODE_1, 0xE45, true));  // a Thai one
  Push(Key(SDL_SCANCODE_F2, SDLK_F2, true));
  Push(Button(10, 20));
  Step();
  EXPECT_TRUE(input.Held('w') && input.Held('s') && input.Held('1') && input.Held(key::FromName("f2")));
  ASSERT_EQ(input.Touches().size(), 1u);
  EXPECT_EQ(input.Touches()[0].position, (Vec2{10, 179}));  // from the bottom edge

  SDL_Event away{};
  away.type = SDL_WINDOWEVENT;
  away.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  Push(away);
  Step();
  EXPECT_FALSE(input.Held('w'));
  EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Canceled);
  EXPECT_FALSE(window->Closed());
  SDL_Event quit{};
  quit.type = SDL_QUIT;
  Push(quit);
  Step();
  EXPECT_TRUE(window->Closed());
}

TEST_F(WindowTest, ACapturedMouseIsAHandAndThreeKeys) {
  input.captured = true;
  SDL_Event moves{};
  moves.type = SDL_MOUSEMOTION;
  moves.motion.xrel = 7;
  moves.motion.yrel = -3;
  Push(moves);
  Push(Button(10, 20));
  Step();
  EXPECT_EQ(input.Look(), (Vec2{7, 3}));
  EXPECT_TRUE(input.Held(key::Mouse0) && input.Touches().empty());
  input.captured = false;  // the key event is still released
  SDL_Event up = Button(10, 20);
  up.type = SDL_MOUSEBUTTONUP;
  Push(up);
  Step();
  EXPECT_FALSE(input.Held(key::Mouse0));
  EXPECT_TRUE(input.Touches().empty());
}

// Such as who waits for a respawn with the button held.
TEST_F(WindowTest, AMouseButtonStaysHeldWhenTheMouseIsCaptured) {
  SDL_Event up = Button(10, 20);
  up.type = SDL_MOUSEBUTTONUP;
  for (const bool held : {true, false}) {
    input.captured = false;
    Push(Button(10, 20));
    Step();
    if (!held) Push(up);
    EXPECT_FALSE(input.Held(key::Mouse0));
    if (!held) window->PumpEvents(input);  // the game hasn't seen the release yet
    input.captured = true;
    Step();
    EXPECT_EQ(input.Held(key::Mouse0), held);
    if (held) Push(up);
    Step();
    EXPECT_FALSE(input.Held(key::Mouse0));
    EXPECT_TRUE(input.Touches().empty());
  }
}

// Who presses the trigger while they are destroyed would open their microphone, for example.
TEST_F(WindowTest, ATapOfTheTriggerThatComesTooLateClicksNothing) {
  for (const bool captured : {true, false}) {
    input.captured = captured;
    Step();
  }
  Push(Button(10, 20));
  Step();
  EXPECT_TRUE(input.Touches().empty());
}

TEST_F(WindowTest, WhoOpensTheMapWithAKeyClicksThereAtOnce) {
  for (const bool fires : {false, true}) {  // then the key rather steers, while the player is destroyed
    SDL_Event up = Button(10, 20);
    up.type = SDL_MOUSEBUTTONUP;
    input.captured = true;
    Step();
    if (fires) Push(Button(10, 20));
    if (fires) Push(up);
    Push(Key(SDL_SCANCODE_M, 'm', true));
    Step();
    input.captured = false;
    Push(Button(10, 20));
    Step();
    EXPECT_EQ(input.Touches().size(), fires ? 0u : 1u);
    Push(up);
    Push(Key(SDL_SCANCODE_M, 'm', false));
    Step();
  }
}

// As X11 reports one while the window holds the mouse, also for somebody who frees the cursor with Alt.
TEST_F(WindowTest, AFingerIsNoMouseButton) {
  SDL_Event finger{};
  finger.type = SDL_FINGERDOWN;
  for (const bool captured : {false, true}) {
    input.captured = captured;
    Push(finger);
    Push(Button(10, 20));
    Step();
    EXPECT_FALSE(input.Held(key::Mouse0));
    EXPECT_TRUE(input.LastByFinger());
    EXPECT_EQ(input.Touches().size(), 1u);
  }
}

// X11 never reports that fingers are lifted which touched while the mouse was captured or clicked.
TEST_F(WindowTest, OnlyAButtonOfTheMouseInterruptsFingers) {
  input.captured = true;
  SDL_Event finger{};
  finger.type = SDL_FINGERDOWN;
  Push(finger);
  Step();
  SDL_Delay(250);  // until the cursor can't follow the finger any more
  for (int i = 0; i < 2; ++i) {
    SDL_Event moves{};
    moves.type = SDL_MOUSEMOTION;
    moves.motion.xrel = 7;
    Push(moves);
    Step();
  }
  EXPECT_EQ(input.Look(), Vec2());
  Push(Button(10, 20));
  Step();
  EXPECT_TRUE(input.Held(key::Mouse0));
  ASSERT_EQ(input.Touches().size(), 1u);
  EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Canceled);
}

// The window of this test never has the cursor.
TEST_F(WindowTest, TheMouseAimsOnAfterATouchBesideTheWindow) {
  input.captured = true;
  SDL_Event finger{}, moves{};
  for (const Uint32 type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
    finger.type = type;
    Push(finger);
    Step();
  }
  moves.type = SDL_MOUSEMOTION;
  moves.motion.xrel = 7;
  Push(moves);
  Step();
  EXPECT_EQ(input.Look(), (Vec2{7, 0}));
}

TEST_F(WindowTest, CharactersAreComposedOnlyForTexts) {
  Step();
  EXPECT_FALSE(SDL_IsTextInputActive());
  input.typing = {10, 10, 100, 30};
  SDL_SetClipboardText("A1B2-好");
  SDL_Event paste = Key(SDL_SCANCODE_V, 0x43C, true);  // on a Russian keyboard
  paste.key.keysym.mod = KMOD_LCTRL;
  Push(paste);
  Step();
  EXPECT_TRUE(SDL_IsTextInputActive());
  EXPECT_EQ(input.Text(), "A1B2-好");
  input.typing.reset();
  Step();
  EXPECT_FALSE(SDL_IsTextInputActive());
}

}  // namespace
