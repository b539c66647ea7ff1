#pragma once

#include "engine/component.h"
#include "engine/engine.h"
#include "engine/ui/touch_router.h"
#include "engine/ui/tween.h"

#include <algorithm>
#include <vector>

namespace engine {

// On a panel that a button opens: closes the panel when the player touches anything but the panel and that button, or
// presses the Back key. The button's tweens of group 55 play while the panel opens, and backwards when it closes: its
// arrow turns.
class DropDown : public Component {
public:
  static constexpr std::string_view kName = "DropDown";
  static void Describe(auto&) {}

  static Ref<DropDown> InFront() {  // the open one; null if there is none
    const Ref<DropDown>& last = Module<Last>().opened;
    return last && last->Node().Active() ? last : nullptr;
  }
  void Close() { Node().SetActive(false); }

  void OnEnable() override {
    opener_ = Module<TouchRouter>().Selected();
    Module<Last>().opened = this;
    Unfold(0);
    constexpr int kArrow = 55;
    arrow_ = TweensBelow(opener_);
    std::erase_if(arrow_, [](const Ref<Tween>& tween) { return tween->group != kArrow; });
    TurnArrow(true);
  }
  void OnDisable() override { TurnArrow(false); }
  void OnUpdate() override {
    constexpr float kTime = 0.12f;  // s
    if (unfolded_ < 1) Unfold(std::min(unfolded_ + Time().delta / kTime, 1.0f));
    const Ref<class Node> touched = Module<TouchRouter>().Selected();
    if (touched != opener_ && !(touched && touched->IsBelow(Node()))) Close();
  }

private:
  void TurnArrow(bool opens) const {
    for (const Ref<Tween>& tween : arrow_)
      if (tween) tween->Play(opens);
  }
  void Unfold(float share) {
    constexpr float kFolded = 0.75f;  // its height at first
    unfolded_ = share;
    Node().SetLocalScale({1, kFolded + (1 - kFolded) * share, 1});
  }
  struct Last {
    Ref<DropDown> opened;
  };
  Ref<class Node> opener_;  // the node that was touched last when the panel opened
  std::vector<Ref<Tween>> arrow_;
  float unfolded_ = 1;
};

}  // namespace engine
