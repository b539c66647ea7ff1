/*
 * Finds the widgets of a screen or cell by name, reports names that fail or are ambiguous, and
 * attaches input handlers to nodes. All lookups go through Named, whose ordered candidates Bind
 * and Lookup then test for the wanted component; for a needed name, Bind calls Report when none or
 * too many remain. The input functions first get the node's listener, do nothing without one, and
 * otherwise add the handler or, where isOverride is set, replace those that are there.
 */
#include "ui/binding.h"

#include "engine/engine.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/part.h"
#include "engine/ui/problems.h"
#include "ui/ScreenType.h"
#include "ui/controls/GamePointEventListener.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using engine::Node;

// The order is the order of preference: direct children, then deeper nodes outside parts, then
// those inside parts. Bind and Lookup take the first with the right component, so a change of
// order can bind other widgets.
std::vector<UIBinding::Found> UIBinding::Named(const Ref<Node>& root, std::string_view name) {
  std::vector<Found> found;
  if (!root) return found;
  for (Node* child : root->Children())
    if (child->name == name) found.push_back({child, true});
  std::vector<Ref<Node>> all;
  FindAllBelow(*root, name, all);
  const auto isInPart = [&root](const Ref<Node>& node) {
    // Starts at the node's parent and stops before the root, so a Part on the node itself or on
    // the root does not count.
    for (Node* above = node->Parent().get(); above && above != root.get(); above = above->Parent().get())
      if (above->Get<engine::Part>()) return true;
    return false;
  };
  // Direct children are in the list already and would otherwise appear twice.
  for (const Ref<Node>& node : all)
    if (node->name == name && node->Parent() != root) found.push_back({node, false});
  // Objects of the root's own file come before those in parts. If there is only one, it is as certain as a direct
  // child.
  const auto rest = std::ranges::find(found, false, &Found::isChild);
  // The partition is stable, so both groups keep the order in which the nodes were found. The
  // returned range starts at the first node inside a part.
  const auto inParts =
      std::ranges::stable_partition(rest, found.end(), [&](const Found& one) { return !isInPart(one.node); });
  // With one node outside parts and two inside, the distance is 1: the first is marked, and Bind
  // reports no ambiguity. With two outside it is 2, nothing is marked, and a needed name that fits
  // both is reported, unless a direct child comes first. With no deeper nodes it is 0, so the end
  // is not dereferenced.
  if (inParts.begin() - rest == 1) rest->isChild = true;
  return found;
}

void UIBinding::Report(std::string_view name, std::string_view problem) const {
  const Ref<Node> root = BindingRoot();
  // PlaceOf may give nothing; the message then names the root instead, and without a root the
  // place stays empty.
  const std::string file = root ? engine::Module<engine::Layouts>().PlaceOf(root->name) : std::string();
  engine::Module<engine::UiProblems>().Add("{0}, {1}: \"{2}\" {3}", ClassName(typeid(*this)),
                                           file.empty() && root ? root->name : file, name, problem);
}

// ---- UIChild: an object that was found by its name

UIChild& UIChild::text(std::string_view id) {
  if (const Ref<engine::Label> label = node_ ? node_->GetBelow<engine::Label>(engine::Include::All) : nullptr)
    label->SetText(L(id));
  return *this;
}
UIChild& UIChild::click(const Click& handler) {
  UIBinding::AddWidgetClickCallback(node_, handler);
  return *this;
}

Ref<Node> UIBinding::NewUIObjectInstance(const Ref<Node>& Template, bool ReScale) {
  if (!Template) return {};
  const Ref<Node> made = Clone(*Template, Template->Parent());
  made->SetLocalPose({}, {});
  // Scale is set apart from the pose, so that without ReScale the copy keeps the one that Clone
  // gave it.
  if (ReScale) made->SetLocalScale(engine::kOne);
  return made;
}

// ---- input

namespace {

// An override also drops handlers that other code has added; with an empty `added` none remain.
template <class F> void Attach(F& handlers, const F& added, bool isOverride) {
  if (isOverride)
    handlers = added;
  else
    handlers += added;
}

// The listener of a control in battles. A node has only one, of the kind that was requested first.
Ref<CanvasSimpleEventListener> CanvasListener(const Ref<Node>& node, bool simple) {
  return simple ? CanvasSimpleEventListener::Get(node) : CanvasEventListener::Get(node);
}

}  // namespace

void UIBinding::AddWidgetClickCallback(const Ref<Node>& Button, const UIEventListener::VoidDelegate& Func,
                                       bool isOverride) {
  const Ref<UIEventListener> listener = UIEventListener::Get(Button);
  if (!listener) return;
  // Comes after the check, so a node without a listener gets no reporter either. Repeated calls
  // share one component.
  Button->GetOrAdd<GamePointEventListener>();
  Attach(listener->onClick, Func, isOverride);
}
void UIBinding::AddWidgetPressCallback(const Ref<Node>& Button, const UIEventListener::BoolDelegate& Func) {
  if (const auto listener = UIEventListener::Get(Button)) listener->onPress += Func;
}
void UIBinding::AddWidgetHoverCallback(const Ref<Node>& Button, const UIEventListener::BoolDelegate& Func) {
  if (const auto listener = UIEventListener::Get(Button)) listener->onHover += Func;
}
void UIBinding::AddWidgetDragCallback(const Ref<Node>& Obj, const UIEventListener::VectorDelegate& Func,
                                      bool isOverride) {
  const Ref<UIEventListener> listener = UIEventListener::Get(Obj);
  if (!listener) return;
  Obj->GetOrAdd<GamePointEventListener>();
  Attach(listener->onDrag, Func, isOverride);
}

void UIBinding::AddCanvasClickCallback(const Ref<Node>& Obj, const IntDelegate& Func, bool bSimpleEvent) {
  if (const auto listener = CanvasListener(Obj, bSimpleEvent)) listener->onClick += Func;
}
void UIBinding::AddCanvasPressDownCallback(const Ref<Node>& Obj, const IntDelegate& Func, bool bSimpleEvent) {
  if (const auto listener = CanvasListener(Obj, bSimpleEvent)) listener->onDown += Func;
}
void UIBinding::AddCanvasPressUpCallback(const Ref<Node>& Obj, const IntDelegate& Func, bool bSimpleEvent) {
  if (const auto listener = CanvasListener(Obj, bSimpleEvent)) listener->onUp += Func;
}
void UIBinding::AddCanvasDragCallback(const Ref<Node>& Obj, const IntDelegate& OnDrag) {
  // One handler is enough for drags to arrive, as CanvasEventListener::TakesDrag accepts them when
  // any of the three is set.
  AddCanvasDragCallback(Obj, {}, OnDrag, {});
}
void UIBinding::AddCanvasDragCallback(const Ref<Node>& Obj, const IntDelegate& OnBeginDrag, const IntDelegate& OnDrag,
                                      const IntDelegate& OnEndDrag) {
  const Ref<CanvasEventListener> listener = CanvasEventListener::Get(Obj);
  if (!listener) return;
  listener->onBeginDrag += OnBeginDrag;
  listener->onDrag += OnDrag;
  listener->onEndDrag += OnEndDrag;
}
