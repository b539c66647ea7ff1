#include "engine/input.h"

#include "base/Number.h"
#include "engine/engine.h"

#include <algorithm>
#include <charconv>

namespace engine {

namespace key {
namespace {
constexpr std::pair<std::string_view, int> kNames[] = {
    {"backspace", Backspace}, {"tab", Tab}, {"return", Return},      {"escape", Escape},       {"space", Space},
    {"delete", Delete},       {"up", Up},   {"down", Down},          {"right", Right},         {"left", Left},
    {"home", Home},           {"end", End}, {"shift", LeftShift},    {"control", LeftControl}, {"alt", LeftAlt},
    {"enter", KeypadEnter},   {"pad", Pad}, {"left-button", Mouse0}, {"right-button", Mouse1},
};
}  // namespace

std::string Name(int code) {
  for (const auto& [text, known] : kNames)
    if (known == code) return std::string(text);
  return code > ' ' && code < 127 ? std::string(1, char(code)) : "#" + std::to_string(code);
}
}  // namespace key

int key::FromName(std::string_view name) {
  if (name.size() == 1) return name[0];
  if (name.starts_with('#')) return ReadNumber<int>(name.substr(1)).value_or(0);
  for (const auto& [text, code] : kNames)
    if (text == name) return code;
  int number = 0;
  if (name.starts_with('f') && std::from_chars(name.data() + 1, name.data() + name.size(), number).ec == std::errc() &&
      number >= 1 && number <= 12)
    return F1 + number - 1;
  return 0;
}

Input::Input(Engine& engine) {
  engine.At(Phase::Input, [this] { BeginFrame(); });
}

void Input::Notify(std::string_view kind, auto... words) const {
  if (!onEvent) return;
  const auto text = [](auto word) {
    if constexpr (std::is_arithmetic_v<decltype(word)>)
      return WriteNumber(word);
    else
      return std::string(word);
  };
  onEvent((std::string(kind) + ... + (" " + text(words))));
}

void Input::FeedKey(int code, bool down) {
  if (!Valid(code)) return;
  keys_.push_back({code, down});
  // A phone's back button (Escape), its on-screen keyboard and game pads send key events too.
  if (down && code != key::Escape && code < key::Pad && !typing) byFinger_ = false;
  Notify("key", key::Name(code), down ? "down" : "up");
}

void Input::FeedTouch(int finger, TouchPhase phase, Vec2 position) {
  events_.push_back({finger, phase, position, {}});
  if (phase == TouchPhase::Began) byFinger_ = finger > 0;
  static constexpr const char* kPhases[] = {"down", "move", "move", "up", "cancel"};
  Notify("touch", finger, kPhases[int(phase)], position.x, position.y);
}

void Input::FeedMouse(Vec2 position) {
  nextMouse_ = position;
  Notify("mouse", position.x, position.y);
}

void Input::FeedLook(Vec2 way) {
  nextLook_ = nextLook_ + way;
  Notify("look", way.x, way.y);
}

void Input::FeedWheel(float steps) {
  nextWheel_ += steps;
  Notify("wheel", steps);
}

void Input::FeedAxis(std::string_view name, float value) {
  axes_[std::string(name)] = value;
  Notify("axis", name, value);
}

void Input::FeedText(std::string_view text) {
  nextText_ += text;
  Notify("text", text);
}

void Input::GainFocus() {
  focused_ = true;
  Notify("focus", "on");
}

void Input::LoseFocus() {
  Notify("focus", "off");
  focused_ = false;
  keys_.clear();
  for (int code = 1; code < key::Count; ++code)
    if (held_[std::size_t(code)]) keys_.push_back({code, false});
  // Drops touches that the game hasn't seen yet, and cancels the others.
  events_.clear();
  for (const Touch& touch : touches_) events_.push_back({touch.finger, TouchPhase::Canceled, touch.position, {}});
}

float Input::Axis(std::string_view name) const {
  const auto axis = axes_.find(name);
  return axis == axes_.end() ? 0 : axis->second;
}

void Input::BeginFrame() {
  pressed_.reset();
  released_.reset();
  // A key that is tapped twice in a long frame is pressed again in the next one.
  auto event = keys_.begin();
  for (; event != keys_.end(); ++event) {
    const auto i = std::size_t(event->code);
    if (event->down && !held_[i] && pressed_[i]) break;
    if (held_[i] != event->down) (event->down ? pressed_ : released_)[i] = true;
    if (event->down && !held_[i]) press_[i] = ++presses_;
    held_[i] = event->down;
  }
  keys_.erase(keys_.begin(), event);
  mouse_ = nextMouse_;
  look_ = std::exchange(nextLook_, {});
  wheel_ = std::exchange(nextWheel_, 0.0f);
  text_ = std::exchange(nextText_, {});
  StepTouches();
}

// Each finger begins or ends a touch at most once per frame, so that the game sees both events of a quick tap.
void Input::StepTouches() {
  std::erase_if(touches_, [](const Touch& t) { return t.phase >= TouchPhase::Ended; });
  for (Touch& touch : touches_) {
    touch.phase = TouchPhase::Stationary;
    touch.delta = {};
  }

  std::vector<Touch> later;
  for (const Touch& event : std::exchange(events_, {})) {
    const auto waits = [&event](const Touch& t) { return t.finger == event.finger; };
    const auto touch = std::ranges::find_if(touches_, waits);
    if (std::ranges::any_of(later, waits)) {
      later.push_back(event);
    } else if (event.phase == TouchPhase::Began) {
      if (touch == touches_.end())
        touches_.emplace_back(event).press = ++presses_;
      else if (touch->phase >= TouchPhase::Ended)
        later.push_back(event);
    } else if (touch != touches_.end()) {
      if (touch->phase == TouchPhase::Began || touch->phase >= TouchPhase::Ended) {
        later.push_back(event);
      } else {
        touch->delta = touch->delta + (event.position - touch->position);
        touch->position = event.position;
        touch->phase = event.phase;
      }
    }
  }
  events_.insert(events_.begin(), later.begin(), later.end());
}

}  // namespace engine
