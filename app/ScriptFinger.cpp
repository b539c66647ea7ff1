/*
 * Lets a script look for an object on the screen and touch it as a player would. Take stores what
 * is wanted, and Busy, called each frame, searches for it, lets it settle, and then feeds the
 * start and the end of a touch in separate frames. PlaceOf and List both go through Reach, so
 * covered objects are neither pressed nor printed.
 */
#include "app/ScriptFinger.h"

#include "engine/engine.h"
#include "engine/input.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/touch.h"
#include "net/wait/AnswerWait.h"
#include "ui/controls/UIEventListener.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <stdexcept>
#include <vector>

namespace {

constexpr double kPress = 0.1, kSettle = 0.4;  // s of game time

// The pixel where a touch reaches the target; none while it is covered.
std::optional<engine::Vec2> Reach(const engine::TouchTarget& target) {
  const engine::Node& node = target.area->Node();
  const engine::Vec2 pixel = engine::ToScreen(node, target.area->Center());
  // A touch may land on a child of the target, such as its caption, and that counts too.
  if (const auto reached = engine::TouchAt(pixel); reached && reached->Node().IsBelow(node)) return pixel;
  return {};
}

// Cells of a list can also be named by their template.
bool IsCalled(const engine::Node& node, std::string_view name) {
  const auto list = node.Parent() ? node.Parent()->Get<engine::ScrollList>() : nullptr;
  return node.name == name || (list && list->Template() && list->Template()->name == name);
}

bool Says(const engine::Node& node, std::string_view text) {
  std::vector<Ref<engine::Label>> labels;
  node.Collect(labels);
  return text.empty() || std::ranges::any_of(labels, [&](const Ref<engine::Label>& one) {
           return one->Text().find(text) != std::string::npos;
         });
}

// "MemberItem Ann" splits at the first blank into the name "MemberItem" and the text "Ann", and
// the text may have further blanks. Without a blank, both limits become the length, so the text is
// empty and matches anything; an unlimited blank + 1 would make substr throw. While the game loads
// or blocks events, nothing is found.
std::optional<engine::Vec2> PlaceOf(std::string_view wanted) {
  if (UIHelper::IsLoading() || !UIEventListener::CanTriggerEvent()) return {};
  const std::size_t blank = std::min(wanted.find(' '), wanted.size());
  const std::string_view name = wanted.substr(0, blank), text = wanted.substr(std::min(blank + 1, wanted.size()));
  for (const engine::TouchTarget& target : engine::TouchTargets())
    if (const engine::Node& node = target.area->Node();
        IsCalled(node, name) && Says(node, text) && !HeldButton::Is(node) && engine::SpendingButton::IsRead(node))
      if (const auto place = Reach(target)) return place;
  return {};
}

// The first text on the node, in one line.
std::string TextOn(const engine::Node& node) {
  std::vector<Ref<engine::Label>> labels;
  node.Collect(labels);
  const auto first = std::ranges::find_if(labels, [](const Ref<engine::Label>& one) { return !one->Text().empty(); });
  std::string text = first == labels.end() ? "" : (*first)->Text();
  std::ranges::replace(text, '\n', ' ');
  return text;
}

void List() {
  for (const engine::TouchTarget& target : engine::TouchTargets())
    if (const auto place = Reach(target)) {
      const engine::Node& node = target.area->Node();
      std::printf("%s %.0f %.0f %s\n", node.name.c_str(), place->x, place->y, TextOn(node).c_str());
    }
}

}  // namespace

bool ScriptFinger::Take(const std::string& text) {
  if (text == "list") return List(), true;
  const bool press = text.starts_with("press ");
  if (!press && !text.starts_with("see ")) return false;
  wanted_ = text.substr(text.find(' ') + 1);
  presses_ = press;
  // Negative means "not yet" for all three times. Busy sets since_ in its first call, because Take
  // doesn't know the time.
  since_ = seen_ = pressed_ = -1;
  return true;
}

bool ScriptFinger::Busy(double now) {
  if (wanted_.empty()) return false;
  auto& input = engine::Module<engine::Input>();
  // The touch ends where it began, even if the object has moved or gone since. The search isn't
  // repeated during a press.
  if (pressed_ >= 0) {
    if (now < pressed_ + kPress) return true;
    input.FeedTouch(1, engine::TouchPhase::Ended, at_);
    wanted_.clear();
    return false;
  }
  if (since_ < 0) since_ = now;
  const auto place = PlaceOf(wanted_);
  if (!place) {
    // An object that vanishes must settle anew when it returns, but the patience keeps running
    // from the first call.
    seen_ = -1;
    if (now > since_ + patience_) {
      std::puts("What can be pressed now:");
      List();
      throw std::runtime_error("the script waits for " + wanted_ + ", which doesn't come");
    }
    return true;
  }
  // Seen at 10.0 and still there, an object is touched in the first frame from 10.4 on, and
  // released in the first from 10.5 on.
  if (seen_ < 0) seen_ = now;
  if (now < seen_ + kSettle) return true;  // it may still be moving, or its screen be refilled
  if (presses_) {
    at_ = *place;
    pressed_ = now;
    input.FeedTouch(1, engine::TouchPhase::Began, at_);
    return true;
  }
  wanted_.clear();
  return false;
}
