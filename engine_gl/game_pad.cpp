/*
 * Translates SDL's game controller events into keys and axes of Input. Buttons go through a table
 * to keys, sticks become named axes with a dead zone, and triggers, which SDL reports as axes,
 * become keys too. Nothing here tells pads apart, so the last event for a key or axis counts.
 */
#include "engine_gl/game_pad.h"

#include "engine/input.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float kDeadZone = 0.2f;  // around a stick's middle
constexpr int kTriggers = 4;       // key of the first trigger, from key::Pad

// The numbers are added to key::Pad. 4 and 5 are left out because Move feeds them for the
// triggers.
constexpr std::pair<SDL_GameControllerButton, int> kButtons[] = {
    {SDL_CONTROLLER_BUTTON_X, 0},
    {SDL_CONTROLLER_BUTTON_A, 1},
    {SDL_CONTROLLER_BUTTON_B, 2},
    {SDL_CONTROLLER_BUTTON_Y, 3},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, 6},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, 7},
    {SDL_CONTROLLER_BUTTON_BACK, 8},
    {SDL_CONTROLLER_BUTTON_START, 9},
    {SDL_CONTROLLER_BUTTON_LEFTSTICK, 10},
    {SDL_CONTROLLER_BUTTON_RIGHTSTICK, 11},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, 19},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, 19},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, 19},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, 19},
};

// SDL's vertical axes point downwards.
constexpr struct {
  SDL_GameControllerAxis axis;
  const char* name;
  float sign;
} kSticks[] = {{SDL_CONTROLLER_AXIS_LEFTX, "Horizontal", 1},
               {SDL_CONTROLLER_AXIS_LEFTY, "Vertical", -1},
               {SDL_CONTROLLER_AXIS_RIGHTX, "Horizontal_Pad", 1},
               {SDL_CONTROLLER_AXIS_RIGHTY, "Vertical_Pad", -1}};

void Press(const SDL_ControllerButtonEvent& event, Input& input) {
  for (const auto& [button, key] : kButtons)
    if (button == event.button) input.FeedKey(key::Pad + key, event.state == SDL_PRESSED);
}

void Move(const SDL_ControllerAxisEvent& event, Input& input) {
  const float value = float(event.value) / 32767;
  if (event.axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT) {
    const int key = key::Pad + kTriggers + event.axis - SDL_CONTROLLER_AXIS_TRIGGERLEFT;
    // A trigger sends an event for each small movement, but only crossing the middle changes the
    // key.
    if (const bool down = value > 0.5f; down != input.Held(key)) input.FeedKey(key, down);
    return;
  }
  for (const auto& stick : kSticks)
    if (stick.axis == event.axis) {
      // Rescales what lies beyond the dead zone, so that the axis starts at 0 there instead of
      // jumping to 0.2: a value of 0.6 gives 0.4 / 0.8 = 0.5. The clamp also catches -32768, which
      // is slightly beyond -1.
      const float moved = std::clamp((std::abs(value) - kDeadZone) / (1 - kDeadZone), 0.0f, 1.0f);
      // The left stick pushed up by 0.6 arrives as -0.6 and is fed as +0.5. The test for 0 avoids
      // a negative zero.
      input.FeedAxis(stick.name, moved == 0 ? 0 : std::copysign(moved, value * stick.sign));
    }
}

}  // namespace

// Errors are ignored, since game pads are optional.
GamePad::GamePad() { SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER); }
// SDL counts the starts of a subsystem, so each needs its own quit.
GamePad::~GamePad() { SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER); }

void GamePad::Handle(const SDL_Event& event, Input& input) {
  switch (event.type) {
    // SDL reports pads that are present at the start in this way, too. It sends no button or axis
    // events for a pad until it is opened.
    case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(event.cdevice.which); break;  // SDL closes it at the end
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: Press(event.cbutton, input); break;
    case SDL_CONTROLLERAXISMOTION: Move(event.caxis, input); break;
    default: break;
  }
}

}  // namespace engine
