#pragma once

#include "engine/log.h"
#include "engine/math/types.h"
#include "scene/camera/CameraHelper.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <unordered_set>
#include <vector>

// Objects with boxes, found by their position. An object is in the smallest cube that contains its whole box; cubes are
// split when an object is added, down to a minimum size. Loose cubes are larger than their place, so that boxes on a
// border still fit into small ones.
//
// Can be read on several threads at once as long as it isn't changed.
template <class T> class BoundsOctree {
public:
  using Bounds = engine::Bounds;
  using Vec3 = engine::Vec3;

  BoundsOctree(float initialWorldSize, Vec3 initialWorldPos, float minNodeSize, float loosenessVal)
      : looseness(std::clamp(loosenessVal, 1.0f, 2.0f)),
        initialSize(initialWorldSize),
        minSize(std::min(minNodeSize, initialWorldSize)),
        rootNode(std::make_unique<Node>(initialWorldPos, initialWorldSize)) {}

  bool Add(T obj, const Bounds& objBounds) {
    for (int attempt = 0; !Holds(Loose(*rootNode), objBounds); ++attempt) {
      if (attempt > 20) {  // no number, or as good as endlessly far away
        engine::LogError("An octree can't grow to where an object is");
        return false;
      }
      Grow(objBounds.Center() - rootNode->center);
    }
    SubAdd(*rootNode, {std::move(obj), objBounds});
    ++Count;
    return true;
  }

  bool Remove(const T& obj) {
    if (!Remove(*rootNode, obj)) return false;
    --Count;
    Shrink();
    return true;
  }

  int Count = 0;

  // ---- queries: parents before children
  // All objects whose box `meets`, once each: `resultMapping` has those that were found before.
  template <class Meets>
  void GetColliding(std::vector<T>& result, std::unordered_set<T>& resultMapping, Meets&& meets) const {
    Visit(*rootNode, meets, [&](const T& obj) {
      if (resultMapping.insert(obj).second) result.push_back(obj);
      return false;
    });
  }
  void GetWithinFrustum(std::vector<T>& result, std::unordered_set<T>& resultMapping, const CameraHelper& sight) const {
    GetColliding(result, resultMapping, [&sight](const Bounds& box) { return sight.IsAABBInteract(box); });
  }

  // ---- Nothing in the game calls what follows.
  Bounds GetMaxBounds() const { return Loose(*rootNode); }
  template <class Meets> bool IsColliding(Meets&& meets) const {
    bool any = false;
    Visit(*rootNode, meets, [&any](const T&) { return any = true; });
    return any;
  }

private:
  static constexpr std::size_t NUM_OBJECTS_ALLOWED = 8;  // that eight children may have when they become one again

  struct OctreeObject {
    T Obj;
    Bounds bounds;
  };
  struct Node {
    Node(Vec3 center, float size) : center(center), size(size) {}
    Vec3 center;
    float size;
    std::vector<OctreeObject> objects;  // of this cube itself
    std::vector<Node> children;         // none or eight
  };

  static bool Holds(const Bounds& outer, const Bounds& inner) {
    return outer.Holds(inner.min) && outer.Holds(inner.max);
  }
  Bounds Loose(const Node& node) const {
    const Vec3 half = engine::kOne * (node.size * looseness / 2);
    return {node.center - half, node.center + half};
  }

  // Child 0 is at low x, high y, low z; bit 0 is +x, bit 1 +z, bit 2 -y.
  static std::size_t BestFitChild(const Node& node, Vec3 point) {
    return (point.x > node.center.x ? 1 : 0) + (point.z > node.center.z ? 2 : 0) + (point.y < node.center.y ? 4 : 0);
  }
  static Vec3 Corner(std::size_t child) {
    return {child & 1 ? 1.0f : -1.0f, child & 4 ? -1.0f : 1.0f, child & 2 ? 1.0f : -1.0f};
  }
  static void Split(Node& node) {
    for (std::size_t i = 0; i < 8; ++i)
      node.children.emplace_back(node.center + Corner(i) * (node.size / 4), node.size / 2);
  }

  void SubAdd(Node& node, OctreeObject object) {
    if (node.children.empty() && node.size / 2 >= minSize) {
      Split(node);
      for (OctreeObject& old : std::exchange(node.objects, {})) Place(node, std::move(old));
    }
    Place(node, std::move(object));
  }
  void Place(Node& node, OctreeObject object) {
    if (!node.children.empty()) {
      Node& child = node.children[BestFitChild(node, object.bounds.Center())];
      if (Holds(Loose(child), object.bounds)) return SubAdd(child, std::move(object));
    }
    node.objects.push_back(std::move(object));
  }

  // Twice as large, towards a direction; the old root becomes a child.
  void Grow(Vec3 direction) {
    const Vec3 side{direction.x >= 0 ? 1.0f : -1.0f, direction.y >= 0 ? 1.0f : -1.0f, direction.z >= 0 ? 1.0f : -1.0f};
    auto root = std::make_unique<Node>(rootNode->center + side * (rootNode->size / 2), rootNode->size * 2);
    if (HasAnyObjects(*rootNode)) {
      Split(*root);
      root->children[BestFitChild(*root, rootNode->center)] = std::move(*rootNode);
    }
    rootNode = std::move(root);
  }

  static bool HasAnyObjects(const Node& node) {
    return !node.objects.empty() || std::ranges::any_of(node.children, &HasAnyObjects);
  }

  bool Remove(Node& node, const T& obj) {
    const auto found = std::ranges::find(node.objects, obj, &OctreeObject::Obj);
    if (found != node.objects.end())
      node.objects.erase(found);
    else if (!std::ranges::any_of(node.children, [&](Node& child) { return Remove(child, obj); }))
      return false;
    Merge(node);
    return true;
  }
  static void Merge(Node& node) {
    std::size_t total = node.objects.size();
    for (const Node& child : node.children) {
      if (!child.children.empty()) return;
      total += child.objects.size();
    }
    if (total > NUM_OBJECTS_ALLOWED) return;
    for (Node& child : std::exchange(node.children, {}))
      std::ranges::move(child.objects, std::back_inserter(node.objects));
  }

  // Shrinks to one eighth while everything is in it.
  void Shrink() {
    while (rootNode->size >= 2 * initialSize && HasAnyObjects(*rootNode)) {
      Node& root = *rootNode;
      if (root.children.empty()) Split(root);
      const auto used = [](const Node& child) { return HasAnyObjects(child); };
      const auto child = root.objects.empty()
                             ? std::ranges::find_if(root.children, used)
                             : root.children.begin() + BestFitChild(root, root.objects[0].bounds.Center());
      const bool fits = std::ranges::all_of(root.objects, [&](const OctreeObject& object) {
        return &root.children[BestFitChild(root, object.bounds.Center())] == &*child &&
               Holds(Loose(*child), object.bounds);
      });
      if (!fits || std::ranges::count_if(root.children, used) > int(used(*child))) return;
      std::ranges::move(root.objects, std::back_inserter(child->objects));
      rootNode = std::make_unique<Node>(std::move(*child));
    }
  }

  // True when `found` has seen enough.
  template <class Meets, class Found> bool Visit(const Node& node, Meets& meets, const Found& found) const {
    if (!meets(Loose(node))) return false;
    for (const OctreeObject& object : node.objects)
      if (meets(object.bounds) && found(object.Obj)) return true;
    return std::ranges::any_of(node.children, [&](const Node& child) { return Visit(child, meets, found); });
  }

  float looseness, initialSize, minSize;
  std::unique_ptr<Node> rootNode;
};
