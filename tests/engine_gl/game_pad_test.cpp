/*
 * Feeds hand-made SDL controller events to GamePad and checks which keys and axes the game's input
 * reports. Each event is followed by one engine step, so a test sees the frame in which a press or
 * release is new.
 */
#include "engine_gl/game_pad.h"

#include "engine/engine.h"
#include "engine/input.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Pad {
  void Press(SDL_GameControllerButton button, bool down) {
    SDL_Event event{};
    event.type = down ? SDL_CONTROLLERBUTTONDOWN : SDL_CONTROLLERBUTTONUP;
    event.cbutton.button = std::uint8_t(button);
    event.cbutton.state = down ? SDL_PRESSED : SDL_RELEASED;
    Receive(event);
  }
  void Move(SDL_GameControllerAxis axis, int value) {
    SDL_Event event{};
    event.type = SDL_CONTROLLERAXISMOTION;
    event.caxis.axis = std::uint8_t(axis);
    event.caxis.value = std::int16_t(value);
    Receive(event);
  }
  void Receive(const SDL_Event& event) {
    pad.Handle(event, input);
    engine.Step(0.03);
  }

  // Must stay before the input, which is taken from the modules once the engine exists.
  Engine engine;
  Input& input = Module<Input>();
  GamePad pad;
};

TEST(GamePad, PressesKeys) {
  Pad pad;
  pad.Press(SDL_CONTROLLER_BUTTON_A, true);
  EXPECT_TRUE(pad.input.Pressed(key::Pad + 1));
  pad.Press(SDL_CONTROLLER_BUTTON_A, false);
  EXPECT_FALSE(pad.input.Held(key::Pad + 1));

  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 30000);
  EXPECT_TRUE(pad.input.Pressed(key::Pad + 5));
  // A trigger is an axis that acts as a key. Moving it further while it is down must not count as
  // a second press.
  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 31000);
  EXPECT_TRUE(pad.input.Held(key::Pad + 5));
  EXPECT_FALSE(pad.input.Pressed(key::Pad + 5));
  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 100);
  EXPECT_TRUE(pad.input.Released(key::Pad + 5));
}

TEST(GamePad, MovesAxesUpwards) {
  Pad pad;
  // SDL's vertical axis grows downwards, so the sign is turned.
  pad.Move(SDL_CONTROLLER_AXIS_LEFTY, -32767);
  EXPECT_FLOAT_EQ(pad.input.Axis("Vertical"), 1);
  pad.Move(SDL_CONTROLLER_AXIS_LEFTY, 3000);  // sticks never rest exactly in the middle
  EXPECT_EQ(pad.input.Axis("Vertical"), 0);
  // The lowest 16-bit value is one further from zero than the highest, but must still give exactly
  // -1.
  pad.Move(SDL_CONTROLLER_AXIS_RIGHTX, -32768);
  EXPECT_FLOAT_EQ(pad.input.Axis("Horizontal_Pad"), -1);
}

}  // namespace
