#pragma once

#include "engine/component.h"
#include "engine/engine.h"
#include "engine/ui/touch_router.h"

namespace engine {

// On a panel that a button opens: closes the panel when the player touches anything but the panel and that button.
class DropDown : public Component {
public:
  static constexpr std::string_view kName = "DropDown";
  static void Describe(auto&) {}

  void OnEnable() override { opener_ = Module<TouchRouter>().Selected(); }
  void OnUpdate() override {
    const Ref<class Node> touched = Module<TouchRouter>().Selected();
    if (touched != opener_ && !(touched && touched->IsBelow(Node()))) Node().SetActive(false);
  }

private:
  Ref<class Node> opener_;  // the node that was touched last when the panel opened
};

}  // namespace engine
