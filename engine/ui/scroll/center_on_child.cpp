/*
 * Brings the child nearest to the middle of a scroll view to its centre when a drag ends. OnEnable
 * connects Recenter to the closest scroll view above, and OnLateUpdate keeps its margins right.
 * Recenter picks one of the Choices and hands it to CenterOn, which remembers it and starts the
 * spring.
 */
#include "engine/ui/scroll/center_on_child.h"

#include <algorithm>

namespace engine {

Ref<ScrollView> CenterOnChild::View() const {
  for (Ref<class Node> node = Node().Parent(); node; node = node->Parent())
    if (Ref<ScrollView> view = node->Get<ScrollView>()) return view;
  return {};
}

void CenterOnChild::OnEnable() {
  const Ref<ScrollView> view = View();
  if (!view) return;
  const VoidFunctionCallback recenter{this, &CenterOnChild::Recenter};
  // Removed first, so that enabling it again doesn't connect it twice.
  view->onDragFinished -= recenter;
  view->onDragFinished += recenter;
}

std::vector<class Node*> CenterOnChild::Choices() const {
  std::vector<class Node*> choices;
  std::ranges::copy_if(Node().Children(), std::back_inserter(choices),
                       [](const class Node* child) { return child->ActiveSelf() && child->Get<Widget>(); });
  return choices;
}

// Adds margins, so that the first and the last child can be centred too.
void CenterOnChild::OnLateUpdate() {
  const Ref<ScrollView> view = View();
  const auto choices = Choices();
  if (!view || !view->View() || choices.empty()) return;
  const Vec2 free = view->View()->size - choices.front()->Get<Widget>()->size;
  // Half of the free space: a view of 300 and a first child of 100 give 100 on either side. A
  // child larger than the view gives none.
  const Vec2 margin{std::max(free.x / 2, 0.0f), std::max(free.y / 2, 0.0f)};
  view->margin = margin;
}

void CenterOnChild::Recenter() {
  const Ref<ScrollView> view = View();
  if (!view || !Running()) return;
  // The offsets below depend on the margins, which may be out of date at this point.
  OnLateUpdate();
  view->Place();
  const auto choices = Choices();
  const Vec2 rest = view->RestingOffset();
  const auto nearest = std::ranges::min_element(
      choices, {}, [&](const class Node* child) { return Length(view->OffsetToCenter(*child) - rest); });
  if (nearest == choices.end()) return;
  auto chosen = nearest - choices.begin();
  const auto now = std::ranges::find(choices, centered_.get()) - choices.begin();
  // With `pages`, at most one step from the centred child: from 2, a flick to 5 ends at 3. If that
  // child is no longer among the choices, there is no limit.
  if (pages && now < std::ssize(choices)) chosen = std::clamp(chosen, std::max(now - 1, 0L), now + 1);
  CenterOn(choices[std::size_t(chosen)]);
}

void CenterOnChild::CenterOn(const Ref<class Node>& child) {
  const Ref<ScrollView> view = View();
  if (!view || !child) return;
  centered_ = child;
  view->SpringTo(view->OffsetToCenter(*child), springStrength, {*this, [this](bool arrived) {
                                                                  if (arrived) onFinished();
                                                                }});
  onCenter(child);
}

}  // namespace engine
