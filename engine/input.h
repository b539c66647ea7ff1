#pragma once

#include "base/Callback.h"
#include "engine/math/types.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Engine;

// Key codes: letters and digits are their lower-case ASCII.
namespace key {
inline constexpr int Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Delete = 127, KeypadEnter = 271,
                     Up = 273, Down = 274, Right = 275, Left = 276, Home = 278, End = 279, F1 = 282, F12 = 293,
                     RightShift = 303, LeftShift = 304, RightControl = 305, LeftControl = 306, RightAlt = 307,
                     LeftAlt = 308, Mouse0 = 323, Mouse1 = 324, Mouse2 = 325, Pad = 350, Count = 512;
int FromName(std::string_view name);  // "w", "space", "f1", "left", …, "#324"; 0 when unknown
std::string Name(int code);
}  // namespace key

enum class TouchPhase : std::uint8_t { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
  int finger = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;            // pixels from the bottom left
  Vec2 delta;               // since the last frame
  std::uint32_t press = 0;  // see Input::PressOf
};

// What fingers, keys and pads did in this frame. A window, a script or a test adds events; they take effect together at
// the start of the next frame. The left mouse button is finger 0, until the game captures the mouse: then there is no
// cursor, `Look` returns the mouse's movement, and all buttons are keys.
class Input {
public:
  explicit Input(Engine& engine);

  // Events.
  void FeedKey(int code, bool down);
  void FeedTouch(int finger, TouchPhase phase, Vec2 position);
  void FeedMouse(Vec2 position);
  void FeedLook(Vec2 way);
  void FeedWheel(float steps);
  void FeedAxis(std::string_view name, float value);
  void FeedText(std::string_view text);
  // Lifts every key and cancels every touch: their releases will never arrive.
  void LoseFocus();
  void GainFocus();
  // Called for every event, as input scripts write it (input_script.h).
  Callback<void(const std::string& event)> onEvent;

  // State of this frame.
  bool Focused() const { return focused_; }
  bool Held(int code) const { return Valid(code) && held_[std::size_t(code)]; }
  bool Pressed(int code) const { return Valid(code) && pressed_[std::size_t(code)]; }
  bool Released(int code) const { return Valid(code) && released_[std::size_t(code)]; }
  // The press that holds a key now, or has just tapped it; 0: none. Presses of keys and fingers are numbered together
  // in their order: the highest number is the newest one.
  std::uint32_t PressOf(int code) const { return Held(code) || Pressed(code) ? press_[std::size_t(code)] : 0; }
  std::uint32_t LastPress() const { return presses_; }
  void ExpectFingers() { byFinger_ = true; }       // until the first press, on machines without a keyboard
  bool LastByFinger() const { return byFinger_; }  // the last press came from a finger, not from the mouse or a key
  std::span<const Touch> Touches() const { return touches_; }
  Vec2 Mouse() const { return mouse_; }
  Vec2 Look() const { return look_; }     // steps of the captured mouse since the last frame; y upwards
  float Wheel() const { return wheel_; }  // steps away from the player are positive
  float Axis(std::string_view name) const;
  const std::string& Text() const { return text_; }  // typed in this frame
  bool captured = false;                             // the game captures the mouse
  // Where on the screen the player types a text now, in pixels; without that, keys are only keys.
  std::optional<Rect> typing;

private:
  void Notify(std::string_view kind, auto... words) const;
  static bool Valid(int code) { return code > 0 && code < key::Count; }
  void BeginFrame();
  void StepTouches();

  struct KeyEvent {
    int code;
    bool down;
  };
  std::vector<KeyEvent> keys_;
  std::vector<Touch> events_;
  std::bitset<key::Count> held_, pressed_, released_;
  std::array<std::uint32_t, key::Count> press_{};  // the last one of each key
  std::uint32_t presses_ = 0;                      // of keys and fingers until now
  std::vector<Touch> touches_;
  std::map<std::string, float, std::less<>> axes_;
  Vec2 mouse_, nextMouse_, look_, nextLook_;
  bool focused_ = true, byFinger_ = false;
  float wheel_ = 0, nextWheel_ = 0;
  std::string text_, nextText_;
};

}  // namespace engine
