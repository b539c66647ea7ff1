#pragma once

#include "base/Callback.h"
#include "engine/node.h"
#include "ui/WidgetName.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/UIEventListener.h"
#include "ui/setters.h"

#include <string>
#include <string_view>
#include <vector>

// A child that a screen has just looked up. Everything does nothing when the child is missing.
//
//   need("CloseButton", mCloseBut).click(this, &EmailUILogic::OnClickCloseBut);
class UIChild {
public:
  using Click = UIEventListener::VoidDelegate;

  explicit UIChild(Ref<engine::Node> node) : node_(std::move(node)) {}
  UIChild& text(std::string_view id);  // its caption or text, localised
  UIChild& click(const Click& handler);
  template <class T, class B> UIChild& click(T* owner, void (B::*method)(Ref<engine::Node>)) {
    return click(Click(owner, method));
  }

private:
  Ref<engine::Node> node_;
};

// What screens and cells do with their widgets. Lookup goes by name below a root and sees inactive objects too: a
// direct child comes first, then the order of the tree.
class UIBinding : public UISetters {
public:
  virtual ~UIBinding() = default;

  // Empty if there is none.
  static Ref<engine::Node> GetUIGameObject(const Ref<engine::Node>& root, WidgetName Name) {
    return Lookup<engine::Node>(root, Name);
  }
  template <class T> static Ref<T> GetUIComponet(const Ref<engine::Node>& root, WidgetName Name) {
    return Lookup<T>(root, Name);
  }

  // A copy beside its template, at its parent's origin.
  static Ref<engine::Node> NewUIObjectInstance(const Ref<engine::Node>& Template, bool ReScale = true);

  // ---- input. Handlers are added to those that are there, unless they override them. Clicks are also reported to the
  // analytics.
  static void AddWidgetClickCallback(const Ref<engine::Node>& Button, const UIEventListener::VoidDelegate& Func,
                                     bool isOverride = false);
  static void AddWidgetClickCallback(const Ref<engine::Component>& Button, const UIEventListener::VoidDelegate& Func,
                                     bool isOverride = false) {
    if (Button) AddWidgetClickCallback(Ref<engine::Node>(&Button->Node()), Func, isOverride);
  }
  static void AddWidgetPressCallback(const Ref<engine::Node>& Button, const UIEventListener::BoolDelegate& Func);
  static void AddWidgetHoverCallback(const Ref<engine::Node>& Button, const UIEventListener::BoolDelegate& Func);

  // For the controls over a battle: these handlers get the finger and its position.
  using IntDelegate = CanvasEventListener::IntDelegate;
  static void AddCanvasClickCallback(const Ref<engine::Node>& Obj, const IntDelegate& Func, bool bSimpleEvent = false);
  static void AddCanvasPressDownCallback(const Ref<engine::Node>& Obj, const IntDelegate& Func,
                                         bool bSimpleEvent = false);
  static void AddCanvasPressUpCallback(const Ref<engine::Node>& Obj, const IntDelegate& Func,
                                       bool bSimpleEvent = false);
  static void AddCanvasDragCallback(const Ref<engine::Node>& Obj, const IntDelegate& OnDrag);
  static void AddCanvasDragCallback(const Ref<engine::Node>& Obj, const IntDelegate& OnBeginDrag,
                                    const IntDelegate& OnDrag, const IntDelegate& OnEndDrag);

  // ---- Nothing in the game calls what follows.
  static void AddWidgetDragCallback(const Ref<engine::Node>& Obj, const UIEventListener::VectorDelegate& Func,
                                    bool isOverride = false);

protected:
  // For the step that binds the widgets. Both fill a Ref<Node>, or the Ref of a component that the object must have. A
  // missing name is added to the problem list; the field stays empty, and the game continues.
  template <class T> UIChild need(std::string_view name, Ref<T>& field) { return Bind(name, field, true); }
  // May be absent.
  template <class T> UIChild find(WidgetName name, Ref<T>& field) {
    const UIChild child = Bind(name.text, field, false);
    if (BindingRoot()) name.Note(bool(field));
    return child;
  }
  // Without a field.
  UIChild need(std::string_view name) {
    Ref<engine::Node> child;
    return need(name, child);
  }
  UIChild find(WidgetName name) {
    Ref<engine::Node> child;
    return find(name, child);
  }

  virtual Ref<engine::Node> BindingRoot() const = 0;

private:
  struct Found {
    Ref<engine::Node> node;
    bool isChild;
  };
  static std::vector<Found> Named(const Ref<engine::Node>& root, std::string_view name);
  void Report(std::string_view name, std::string_view problem) const;

  template <class T> static Ref<T> As(const Ref<engine::Node>& node) {
    if constexpr (std::same_as<T, engine::Node>)
      return node;
    else
      return node->Get<T>();
  }
  template <class T> static Ref<T> Lookup(const Ref<engine::Node>& root, const WidgetName& name) {
    if (!root) return {};
    Ref<T> result;
    for (const Found& one : Named(root, name.text))
      if ((result = As<T>(one.node))) break;
    name.Note(bool(result));
    return result;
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
