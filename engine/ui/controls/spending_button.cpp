/*
 * Tells whether a button's content has stood unchanged for long enough to be tapped. OnUpdate
 * hashes the active texts and icons below the button and restarts the wait when the hash differs;
 * IsRead measures from the later of that moment and the last tap, which all buttons share through
 * Module<LastTap>.
 */
#include "engine/ui/controls/spending_button.h"

#include "base/Clock.h"
#include "engine/engine.h"
#include "engine/ui/label.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>

namespace engine {
namespace {

struct LastTap {
  // One full wait before 0, so a clock that starts at 0 doesn't count as a recent tap.
  double time = -SpendingButton::kReading;
};

void AddLooks(const Node& node, std::size_t& sum) {
  // Multiplying by 31 makes the order count: swapped texts give another sum.
  const auto add = [&sum](const std::string& text) { sum = sum * 31 + std::hash<std::string>()(text); };
  for (const Node* child : node.Children()) {
    if (!child->ActiveSelf()) continue;
    if (const auto label = child->Get<Label>()) add(label->Text());
    if (const auto sprite = child->Get<Sprite>()) add(sprite->sprite);
    AddLooks(*child, sum);
  }
}

}  // namespace

bool SpendingButton::IsRead(const engine::Node& button) {
  const auto spending = button.Get<SpendingButton>();
  return !spending || Clock::Now() - std::max(spending->since_, Module<LastTap>().time) >= kReading;
}

void SpendingButton::Tapped() { Module<LastTap>().time = Clock::Now(); }

void SpendingButton::Restart() { since_ = Clock::Now(); }

void SpendingButton::OnUpdate() {
  std::size_t price = 0;
  AddLooks(Node(), price);
  if (std::exchange(price_, price) != price) Restart();
}

}  // namespace engine
