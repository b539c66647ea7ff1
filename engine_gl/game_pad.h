#pragma once

union SDL_Event;

namespace engine {

class Input;

// Feeds a game pad: its buttons as keys from key::Pad on, the left stick as the axes "Horizontal" and "Vertical", the
// right one as "Horizontal_Pad" and "Vertical_Pad". All pads count as one.
class GamePad {
public:
  GamePad();
  ~GamePad();
  GamePad(const GamePad&) = delete;
  GamePad& operator=(const GamePad&) = delete;
  void Handle(const SDL_Event& event, Input& input);
};

}  // namespace engine
