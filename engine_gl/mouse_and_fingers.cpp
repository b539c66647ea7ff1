#include "engine_gl/mouse_and_fingers.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace engine {
namespace {

constexpr Uint32 kNextTap = 400;  // ms

bool HoldsAlt(const Input& input) { return input.Held(key::LeftAlt) || input.Held(key::RightAlt); }
bool PressesKey(const Input& input) {
  return std::ranges::any_of(std::views::iota(1, key::Mouse0), [&](int code) { return input.Pressed(code); });
}

// From shares of the window, from its top, to pixels above its bottom.
Vec2 Place(SDL_Window* window, float x, float y) {
  int width = 1, height = 1;
  SDL_GL_GetDrawableSize(window, &width, &height);
  return {x * float(width), (1 - y) * float(height)};
}
Vec2 MousePlace(SDL_Window* window, int x, int y) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  return Place(window, float(x) / float(std::max(width, 1)), float(y + 1) / float(std::max(height, 1)));
}

}  // namespace

void MouseAndFingers::Follow(SDL_Window* window, Input& input) {
  // A finger beside the window takes the cursor there. The mouse would stay there, and click something else.
  if (!Touches() && !(SDL_GetWindowFlags(window) & SDL_WINDOW_MOUSE_FOCUS)) byFinger_ = false;
  // While the window holds the mouse, X11 reports the first finger also as its left button, and the others twice. If
  // it takes the mouse during a touch, X11 never reports that the finger is lifted.
  const bool holds = input.captured && !byFinger_;
  if (const bool held = SDL_GetRelativeMouseMode(); holds != held) {
    SDL_SetRelativeMouseMode(SDL_bool(holds));
    freedByAlt_ = held && HoldsAlt(input);
    if (holds) TakeLeftButton(input);
  }
  if (std::exchange(aims_, input.captured) && !input.captured) {
    freed_ = SDL_GetTicks();
    // Who opens the map with a key clicks there at once, but not who only drives on.
    if (!PressesKey(input) || left_ == Fires) nextTap_ = freed_ + kNextTap;
  }
  SDL_ShowCursor(!input.captured);
  // Many window managers keep clicks with Alt for themselves, unless the window holds the mouse.
  freedByAlt_ = freedByAlt_ && HoldsAlt(input) && input.Focused();
  if (freedByAlt_ != bool(SDL_GetWindowMouseGrab(window))) SDL_SetWindowMouseGrab(window, SDL_bool(freedByAlt_));
  touched_ = false;
}

void MouseAndFingers::Handle(SDL_Window* window, const SDL_Event& event, Input& input) {
  switch (event.type) {
    case SDL_WINDOWEVENT:
      if (event.window.event != SDL_WINDOWEVENT_FOCUS_LOST) break;
      fingers_.fill(kNoFinger);
      left_ = Up;
      break;
    case SDL_MOUSEWHEEL: input.FeedWheel(event.wheel.preciseY); break;
    case SDL_MOUSEMOTION: Move(event.motion, MousePlace(window, event.motion.x, event.motion.y), input); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: Press(event.button, MousePlace(window, event.button.x, event.button.y), input); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: Finger(event.tfinger, Place(window, event.tfinger.x, event.tfinger.y), input); break;
    default: break;
  }
}

// ---- the mouse

void MouseAndFingers::Move(const SDL_MouseMotionEvent& event, Vec2 place, Input& input) {
  if (!input.captured) {
    input.FeedMouse(place);
    if (event.state & SDL_BUTTON_LMASK) input.FeedTouch(0, TouchPhase::Moved, place);
  } else if (byFinger_) {  // the cursor comes from where the finger was, or the mouse was only pushed during a touch
    byFinger_ = Touches() || event.timestamp < followsUntil_;
  } else {
    input.FeedLook({float(event.xrel), float(-event.yrel)});  // whatever the screen's scale
  }
}

void MouseAndFingers::Press(const SDL_MouseButtonEvent& event, Vec2 place, Input& input) {
  const bool down = event.type == SDL_MOUSEBUTTONDOWN, left = event.button == SDL_BUTTON_LEFT;
  // The first finger, which has just touched while the window held the mouse. X11 reports both together.
  if (left && (down ? touched_ : left_ == Up)) return;
  if (down) DropFingers(input);
  // A button that was pressed as a key is released as a key, and one pressed as a touch as a touch.
  if (left && down) left_ = input.captured ? Fires : Clicks;
  if (left && down && input.captured) nextTap_ = event.timestamp + kNextTap;
  if (left && down && !input.captured && !freedByAlt_ && StillFires(event.timestamp)) return;
  if (left && (down ? left_ : std::exchange(left_, Up)) == Fires) return input.FeedKey(key::Mouse0, down);
  if (!input.captured) input.FeedMouse(place);
  if (left)
    input.FeedTouch(0, down ? TouchPhase::Began : TouchPhase::Ended, place);
  else if (event.button == SDL_BUTTON_RIGHT)
    input.FeedKey(key::Mouse1, down);
  else if (event.button == SDL_BUTTON_MIDDLE)
    input.FeedKey(key::Mouse2, down);
}

// Who pressed it while there was a cursor, such as before a respawn, and still holds it, fires from now on.
void MouseAndFingers::TakeLeftButton(Input& input) {
  if (left_ != Clicks) return;
  left_ = Fires;
  input.FeedTouch(0, TouchPhase::Canceled, input.Mouse());
  input.FeedKey(key::Mouse0, true);
}

// Who presses the trigger while they are destroyed needs a moment to notice it. That would click whatever is below the
// cursor at its last place, such as the button of their microphone.
bool MouseAndFingers::StillFires(Uint32 press) {
  constexpr Uint32 kNotices = 1500;  // ms
  const bool fires = press < std::min(nextTap_, freed_ + kNotices);
  if (fires) nextTap_ = press + kNextTap;
  return fires;
}

// ---- fingers

bool MouseAndFingers::Touches() const {
  return std::ranges::any_of(fingers_, [](SDL_FingerID finger) { return finger != kNoFinger; });
}

// Fingers get the lowest free number from 1 on; 0 is the mouse.
void MouseAndFingers::Finger(const SDL_TouchFingerEvent& event, Vec2 place, Input& input) {
  constexpr Uint32 kFollows = 200;  // ms
  const bool begins = event.type == SDL_FINGERDOWN, ends = event.type == SDL_FINGERUP;
  byFinger_ = true;
  touched_ |= begins;
  followsUntil_ = event.timestamp + kFollows;
  auto finger = std::ranges::find(fingers_, event.fingerId);
  if (finger == fingers_.end() && begins) {
    finger = std::ranges::find(fingers_, kNoFinger);
    if (finger == fingers_.end()) return;
    *finger = event.fingerId;
  }
  if (finger == fingers_.end()) return;
  input.FeedTouch(int(finger - fingers_.begin()) + 1,
                  begins ? TouchPhase::Began
                  : ends ? TouchPhase::Ended
                         : TouchPhase::Moved,
                  place);
  if (ends) *finger = kNoFinger;
}

// X11 never reports that fingers are lifted which touched while a button of the mouse was pressed.
void MouseAndFingers::DropFingers(Input& input) {
  for (const Touch& touch : input.Touches())
    if (touch.finger > 0) input.FeedTouch(touch.finger, TouchPhase::Canceled, touch.position);
  fingers_.fill(kNoFinger);
}

}  // namespace engine
