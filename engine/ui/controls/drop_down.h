#pragma once

#include "engine/component.h"
#include "engine/engine.h"
#include "engine/ui/touch_router.h"

namespace engine {

// On a panel that a button opens: closes the panel when the player touches anything but the panel and that button, or
// presses the Back key.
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
  }
  void OnUpdate() override {
    const Ref<class Node> touched = Module<TouchRouter>().Selected();
    if (touched != opener_ && !(touched && touched->IsBelow(Node()))) Close();
  }

private:
  struct Last {
    Ref<DropDown> opened;
  };
  Ref<class Node> opener_;  // the node that was touched last when the panel opened
};

}  // namespace engine
