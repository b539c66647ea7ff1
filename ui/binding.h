#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <string>
#include <string_view>
#include <vector>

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

// What screens and cells do with their widgets. Lookup goes by name below a root and sees inactive objects too: a direct
// child comes first, then the order of the tree. Every setter does nothing when its target is missing.
class UIBinding {
public:
  virtual ~UIBinding() = default;

  static Ref<engine::Node> GetUIGameObject(const Ref<engine::Node>& root, std::string_view Name);
  template <class T> static Ref<T> GetUIComponet(const Ref<engine::Node>& root, std::string_view Name) {
    for (const Found& one : Named(root, Name))
      if (Ref<T> component = one.node->Get<T>()) return component;
    return {};
  }

protected:
  // For the step that binds the widgets. Both fill a Ref<Node>, or the Ref of a component that the object must have.
  // A name that is missing goes to the problem list; the field stays empty and the game goes on.
  template <class T> UIChild need(std::string_view name, Ref<T>& field) { return Bind(name, field, true); }
  // May be absent.
  template <class T> UIChild find(std::string_view name, Ref<T>& field) { return Bind(name, field, false); }

  virtual Ref<engine::Node> BindingRoot() const = 0;

private:
  struct Found {
    Ref<engine::Node> node;
    bool isChild;
  };
  static std::vector<Found> Named(const Ref<engine::Node>& root, std::string_view name);
  void Report(std::string_view name, std::string_view problem) const;

  template <class T> static Ref<T> As(const Ref<engine::Node>& node) {
    if constexpr (std::same_as<T, engine::Node>) return node;
    else return node->Get<T>();
  }
  template <class T> UIChild Bind(std::string_view name, Ref<T>& field, bool needed) {
    std::vector<Found> found = Named(BindingRoot(), name);
    const bool any = !found.empty();
    std::erase_if(found, [](const Found& one) { return !As<T>(one.node); });
    if (needed && found.empty()) Report(name, any ? "is something else" : "is missing");
    if (needed && found.size() > 1 && !found[0].isChild) Report(name, "stands for several objects");
    field = found.empty() ? nullptr : As<T>(found[0].node);
    return UIChild(found.empty() ? nullptr : found[0].node);
  }
};
