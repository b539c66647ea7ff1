#include "engine/input_script.h"

#include "engine/engine.h"
#include "engine/input.h"

#include <algorithm>
#include <locale>
#include <sstream>

namespace engine {
namespace {

std::istringstream Words(const std::string& text) {
  std::istringstream words(text);
  words.imbue(std::locale::classic());
  return words;
}

bool PlayKey(std::istringstream& words) {
  std::string name, how;
  words >> name >> how;
  const int code = key::FromName(name);
  if (!code || (how != "down" && how != "up" && how != "tap")) return false;
  if (how != "up") Module<Input>().FeedKey(code, true);
  if (how != "down") Module<Input>().FeedKey(code, false);
  return true;
}

bool PlayTouch(std::istringstream& words) {
  int finger = 0;
  std::string how;
  Vec2 at;
  if (!(words >> finger >> how >> at.x >> at.y)) return false;
  static constexpr std::pair<std::string_view, TouchPhase> kPhases[] = {{"down", TouchPhase::Began},
                                                                        {"move", TouchPhase::Moved},
                                                                        {"up", TouchPhase::Ended},
                                                                        {"cancel", TouchPhase::Canceled}};
  const auto* phase = std::ranges::find(kPhases, how, [](const auto& p) { return p.first; });
  if (phase == std::end(kPhases)) return false;
  if (finger == 0) Module<Input>().FeedMouse(at);  // finger 0 may be the mouse button
  Module<Input>().FeedTouch(finger, phase->second, at);
  return true;
}

bool PlayMouse(std::istringstream& words) {
  Vec2 at;
  if (!(words >> at.x >> at.y)) return false;
  Module<Input>().FeedMouse(at);
  return true;
}

bool PlayLook(std::istringstream& words) {
  Vec2 way;
  if (!(words >> way.x >> way.y)) return false;
  Module<Input>().FeedLook(way);
  return true;
}

bool PlayAxis(std::istringstream& words) {
  std::string name;
  float value = 0;
  if (!(words >> name >> value)) return false;
  Module<Input>().FeedAxis(name, value);
  return true;
}

bool PlayText(std::istringstream& words) {
  std::string text;
  words.ignore(1);
  std::getline(words, text);
  Module<Input>().FeedText(text);
  return true;
}

bool PlayFocus(std::istringstream& words) {
  std::string how;
  words >> how;
  if (how == "on")
    Module<Input>().GainFocus();
  else if (how == "off")
    Module<Input>().LoseFocus();
  else
    return false;
  return true;
}

bool PlayWheel(std::istringstream& words) {
  float steps = 0;
  if (!(words >> steps)) return false;
  Module<Input>().FeedWheel(steps);
  return true;
}

constexpr std::pair<std::string_view, bool (*)(std::istringstream&)> kEvents[] = {
    {"key", PlayKey},   {"touch", PlayTouch}, {"wheel", PlayWheel}, {"mouse", PlayMouse},
    {"axis", PlayAxis}, {"text", PlayText},   {"focus", PlayFocus}, {"look", PlayLook}};

}  // namespace

bool PlayInput(const std::string& text) {
  std::istringstream words = Words(text);
  std::string verb;
  words >> verb;
  const auto* event = std::ranges::find(kEvents, verb, [](const auto& e) { return e.first; });
  if (event == std::end(kEvents)) return false;
  if (!event->second(words)) throw std::runtime_error("not a script event: " + text);
  return true;
}

void HeldKeys::Hold(const std::string& key, bool down) {
  if (held_.contains(key) == down) return;
  if (down)
    held_.insert(key);
  else
    held_.erase(key);
  PlayInput("key " + key + (down ? " down" : " up"));
}

InputScript::InputScript(std::string_view text) {
  std::istringstream lines{std::string(text)};
  for (std::string line; std::getline(lines, line);) {
    const std::size_t start = line.find_first_not_of(" \t\r");
    if (start == std::string::npos || line[start] == '#') continue;
    std::istringstream words = Words(line);
    Event event{};
    if (!(words >> event.at) || !std::getline(words >> std::ws, event.text))
      throw std::runtime_error("not a script line, which has seconds and an event: " + line);
    if (!event.text.starts_with("text "))  // typed text may contain anything
      if (const std::size_t comment = event.text.find("  # "); comment != std::string::npos)
        event.text.erase(event.text.find_last_not_of(' ', comment) + 1);
    events_.push_back(std::move(event));
  }
  std::ranges::stable_sort(events_, {}, &Event::at);
}

void InputScript::Play(double seconds, const Callback<void(const std::string&)>& command) {
  for (; next_ < events_.size() && events_[next_].at <= seconds; ++next_) {
    const std::string& text = events_[next_].text;
    if (!PlayInput(text)) command(text);
  }
}

}  // namespace engine
