#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <string>
#include <string_view>

// A child that a screen has just looked up. Everything does nothing when the child is missing.
//
//   need("CloseButton", mCloseBut).click(this, &EmailUILogic::OnClickCloseBut);
class UIChild {
public:
  using Click = Callback<void(Ref<engine::Node>)>;

  explicit UIChild(Ref<engine::Node> node) : node_(std::move(node)) {}
  UIChild& text(std::string_view id);  // its caption or text, localised
  UIChild& click(Click handler);
  template <class T, class B> UIChild& click(T* owner, void (B::*method)(Ref<engine::Node>)) {
    return click(Click(owner, method));
  }

private:
  Ref<engine::Node> node_;
};

// What screens, cells and helpers do with widgets. Lookup goes by name below a root and sees inactive objects too;
// every setter does nothing when its target is missing.
struct UIBinding {};
