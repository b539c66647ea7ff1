#pragma once

#include "engine/input.h"

#include <SDL2/SDL.h>

#include <array>

namespace engine {

// What the mouse and the fingers do in a window. They share one cursor, and X11 also reports some fingers as buttons.
class MouseAndFingers {
public:
  MouseAndFingers() { fingers_.fill(kNoFinger); }
  void Follow(SDL_Window* window, Input& input);  // the game, which captures the mouse; before the events of a frame
  void Handle(SDL_Window* window, const SDL_Event& event, Input& input);

private:
  bool Touches() const;
  void Move(const SDL_MouseMotionEvent& event, Vec2 place, Input& input);
  void Press(const SDL_MouseButtonEvent& event, Vec2 place, Input& input);
  void TakeLeftButton(Input& input);
  bool StillFires(Uint32 press);
  void Finger(const SDL_TouchFingerEvent& event, Vec2 place, Input& input);
  void DropFingers(Input& input);

  static constexpr SDL_FingerID kNoFinger = -1;
  std::array<SDL_FingerID, 10> fingers_;
  enum { Up, Clicks, Fires } left_ = Up;  // what the left mouse button is to the game
  bool aims_ = false;                     // the game captured the mouse in the last frame
  bool freedByAlt_ = false;               // the mouse, which the game captures otherwise
  bool touched_ = false;                  // a finger has touched in this frame
  bool byFinger_ = false;                 // the mouse hasn't moved since the last touch
  Uint32 followsUntil_ = 0;               // ms: the cursor can still follow a finger
  Uint32 freed_ = 0, nextTap_ = 0;        // ms: when the game freed the mouse; until when that is still the trigger
};

}  // namespace engine
