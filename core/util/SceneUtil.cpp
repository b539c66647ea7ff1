/*
 * Finds, attaches, changes and loads nodes of the scene. Searches by part of a name and layer
 * changes walk the tree through ForTree, which visits a node before its children. The attaching
 * functions differ in what they overwrite after the change of parent. The particle loader hands
 * over its result through a callback.
 */
#include "core/util/SceneUtil.h"

#include "base/Enum.h"
#include "core/util/AssetLoads.h"
#include "engine/animation/clip.h"
#include "engine/engine.h"
#include "engine/render/screen.h"
#include "engine/ui/fx.h"
#include "engine/ui/touch.h"

#include <algorithm>

namespace GameUtil {
namespace {

using engine::Node;
using engine::Vec3;

template <class F> void ForTree(Node& root, F&& visit) {
  visit(root);
  for (Node* child : root.Children()) ForTree(*child, visit);
}

// Changes ASCII letters only, so the bytes of other UTF-8 characters stay whole and the length
// stays the same.
std::string LowerCase(std::string text) {
  std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
  return text;
}

}  // namespace

// The copied local values give the same place because the new node gets the same parent.
Ref<Node> NewGameObject(std::string name, const Node& original) {
  Ref<Node> node = Node::New(std::move(name), original.Parent());
  node->SetLocalPose(original.LocalPosition(), original.LocalRotation());
  node->SetLocalScale(original.LocalScale());
  return node;
}

void AttachGameObject(Ref<Node> parent, Ref<Node> node) {
  if (!parent || !node) return;
  // Keep::World preserves the size in the world, and the next line then clears only place and
  // rotation. In the reverse order the node would end at its old parent's origin.
  node->SetParent(parent, engine::Keep::World);
  node->SetLocalPose({}, {});
}

void AttachGameObject(Ref<Node> parent, Ref<Node> node, Vec3 position, Vec3 scale) {
  if (!parent || !node) return;
  // This changes the parent itself, so its other children are resized too.
  parent->SetLocalScale(engine::kOne);
  node->SetParent(parent, engine::Keep::Local);
  node->SetLocalPose(position, {});
  node->SetLocalScale(scale);
}

Ref<Node> FindSubGameObject(Ref<Node> root, std::string_view name) {
  return root ? engine::FindInTree(*root, name) : nullptr;
}

// Capital letters count here, and the first match is the one nearest the start of the walk.
Ref<Node> FindSubGameObjectApproach(Ref<Node> root, std::string_view part) {
  const auto found = FindSubGameObjects(root, part, false);
  return found.empty() ? nullptr : found.front();
}

std::vector<Ref<Node>> FindSubGameObjects(Ref<Node> root, std::string_view part, bool ignoreUpper) {
  std::vector<Ref<Node>> found;
  if (root)
    ForTree(*root, [&](Node& node) {
      // Only the name is lowered: with `ignoreUpper`, "close" finds "BtnClose" but "Close" finds
      // nothing. An empty part matches every node.
      const bool holds =
          ignoreUpper ? LowerCase(node.name).find(part) != node.name.npos : node.name.find(part) != node.name.npos;
      if (holds) found.emplace_back(&node);
    });
  return found;
}

void SetLayer(Ref<Node> root, int layer, int exclude) {
  if (root)
    ForTree(*root, [&](Node& node) {
      // An excluded node keeps its layer, but its children are still visited.
      if (node.Layer() != exclude) node.SetLayer(layer);
    });
}

void SetLayer(Ref<Node> root, int layer, int exclude, int exclude1) {
  if (root)
    ForTree(*root, [&](Node& node) {
      // Here too, the children of a skipped node are tested on their own.
      if (node.Active() && node.Layer() != exclude && node.Layer() != exclude1) node.SetLayer(layer);
    });
}

void SetTransformRot(Ref<Node> node, float degrees) {
  if (!node) return;
  const Vec3 angles = node->LocalEuler();
  node->SetLocalEuler({angles.x, degrees, angles.z});
}

void DestoryAnimtion(Ref<Node> root) {
  if (!root) return;
  std::vector<Ref<engine::Animation>> animations;
  // The list is complete before the first animation goes, so destroying them doesn't disturb the
  // search.
  root->Collect(animations, engine::Include::All);
  for (const auto& animation : animations) engine::DestroyNow(animation);
}

int GetSortingLayer(int index) {
  // Count is no layer itself: 8 is the last valid index, and 9 or -1 gives DEFAULT.
  return index >= 0 && index < Num(ECANVAS_SORTING_LAYER::Count) ? index : Num(ECANVAS_SORTING_LAYER::DEFAULT);
}

engine::Vec2 GetScreenSize() {
  const auto& screen = engine::Module<engine::Screen>();
  return {float(screen.width), float(screen.height)};
}

bool TouchUI(engine::Vec2 screenPos) { return bool(engine::TouchAt(screenPos)); }

bool CheckScreenPosIsInViewort(Ref<engine::Camera> camera, engine::Vec2 screenPos) {
  if (!camera) return false;
  const engine::Vec2 size = camera->PixelSize();
  return screenPos.x >= 0 && screenPos.x <= size.x && screenPos.y >= 0 && screenPos.y <= size.y;
}

void LoadResourceParticleSystemInstanceAsyn(std::string name, Ref<Node> parent, TFunctionCallback<Ref<Node>> loaded) {
  const std::string path = "Particles/Particles_UI/" + name;
  AssetLoads::Ins().request(path, engine::NodeTemplate::kKind, [=](const AssetLoads::Asset& asset) {
    const auto made = std::dynamic_pointer_cast<engine::NodeTemplate>(asset);
    // Without a parent nothing is made, so no effect is left loose in the scene. If the asset
    // isn't a node template, MakeEffect tries to make one from the name.
    const Ref<Node> node = !parent ? nullptr : made ? engine::Clone(*made->Root()) : engine::MakeEffect(name);
    if (!node) return;
    node->SetParent(parent, engine::Keep::Local);
    node->name = name;
    node->SetLocalPose({}, {});
    node->SetLocalScale(engine::kOne);
    loaded(node);
  });
}

}  // namespace GameUtil
