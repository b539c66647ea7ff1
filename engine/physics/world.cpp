/*
 * Keeps colliders in one box tree per layer and answers rays, overlaps and questions about changes
 * from them. Refresh only marks a body as waiting; each query calls Settle first, which updates
 * the trees once a layer it asks for is concerned. Bodies are numbered slots that are reused, and
 * the number also serves as the item in the tree. Every change takes the next value of one
 * counter, which is noted for the layers it affects.
 */
#include "engine/physics/world.h"

#include <utility>

namespace engine::physics {
namespace {

// Metres; more than the rounding errors on the largest map.
constexpr float kMargin = 0.01f;

int LayerOf(const Collider& collider) { return collider.Node().Layer() & 31; }

}  // namespace

World::World(Engine& engine) {
  engine.At(Phase::FrameEnd, [this] { TakeMoves(); });  // so that moves don't pile up while there are no queries
}

void World::Refresh(Collider& collider) {
  if (collider.body_ < 0) {
    if (free_.empty()) {
      free_.push_back(int(bodies_.size()));
      bodies_.emplace_back();
    }
    collider.body_ = free_.back();
    free_.pop_back();
    bodies_[std::size_t(collider.body_)] = {.collider = &collider};
  }
  Body& body = bodies_[std::size_t(collider.body_)];
  waitingLayers_ |= 1u << LayerOf(collider);
  if (body.leaf >= 0) waitingLayers_ |= 1u << body.layer;  // it may have changed its layer
  // However often a body changes between two queries, it is listed once and placed once, with its
  // latest state.
  if (!std::exchange(body.waits, true)) waiting_.push_back(collider.body_);
}

void World::Remove(Collider& collider) {
  if (collider.body_ < 0) return;
  Body& body = bodies_[std::size_t(collider.body_)];
  if (body.leaf >= 0) {
    trees_[std::size_t(body.layer)].Remove(body.leaf);
    changedAt_[std::size_t(body.layer)] = ++changes_;
  }
  // This clears `waits` too, as the number may still be in waiting_, where Settle then passes over
  // it. If the slot is reused before that, the number can be listed twice, but the first Put
  // clears the flag.
  body = {};
  free_.push_back(std::exchange(collider.body_, -1));
}

void World::TakeMoves() {
  for (const Node* node : Engine::Current().TakeMoved())
    for (Component* component : node->Components())
      if (auto* collider = dynamic_cast<Collider*>(component); collider && collider->body_ >= 0) Refresh(*collider);
}

// Applies pending changes if they concern the layers of a query.
void World::Settle(LayerMask mask) {
  TakeMoves();
  if (!(waitingLayers_ & mask)) return;
  // Can be cleared as a whole, since the loop places all waiting bodies, including those in layers
  // outside the mask.
  waitingLayers_ = 0;
  for (const int number : waiting_)
    if (Body& body = bodies_[std::size_t(number)]; body.waits) Put(body);
  waiting_.clear();
}

void World::Put(Body& body) {
  const Collider& collider = *body.collider;
  const int layer = LayerOf(collider);
  body.waits = false;
  changedAt_[std::size_t(body.layer)] = changedAt_[std::size_t(layer)] = ++changes_;
  body.shape = collider.Form();
  // This has to happen before body.layer is overwritten, which still names the tree that holds the
  // leaf.
  if (body.leaf >= 0 && (!body.shape || layer != body.layer))
    trees_[std::size_t(body.layer)].Remove(std::exchange(body.leaf, -1));
  body.layer = layer;
  if (!body.shape) return;
  body.frame = Frame(collider.Place());
  const Bounds box = body.frame.Out(body.shape->Box()).Grown(kMargin);
  BoxTree& tree = trees_[std::size_t(layer)];
  if (body.leaf >= 0)
    tree.Move(body.leaf, box);
  else
    body.leaf = tree.Insert(box, BoxTree::Item(collider.body_));
}

bool World::Cast(const Ray& ray, float length, LayerMask mask, RayHit* hit, LayerMask* near) {
  Settle(mask);
  const Body* best = nullptr;
  LayerMask met = 0;
  Vec3 normal;
  const auto meet = [&](BoxTree::Item item, float enter) {
    const Body& body = bodies_[item];
    met |= 1u << body.layer;
    const auto contact = body.shape->Cast({body.frame.In(ray.origin), body.frame.TurnIn(ray.direction)}, length);
    if (!contact) return;
    // A hit can't be closer than its box. Otherwise rounding could make the result depend on the order of the boxes.
    const float distance = std::max(contact->distance, enter);
    // `length` is both the limit of the search and the best distance so far. A tie without a best
    // hit means a surface exactly at the end of the ray, which counts.
    if (distance > length || (distance == length && best && best->collider->serial < body.collider->serial)) return;
    length = distance;
    best = &body;
    normal = contact->normal;
  };
  const RayTest test(ray);
  EachTree(mask, [&](const BoxTree& tree) { tree.Along(test, length, meet); });
  if (near) *near = met;
  if (!best) return false;
  if (hit) *hit = {ray.At(length), best->frame.TurnOut(normal), length, best->collider};
  return true;
}

LayerMask World::Near(const Ray& ray, float length, LayerMask mask) {
  Settle(mask);
  const RayTest test(ray);
  LayerMask near = 0;
  for (LayerMask rest = mask; rest; rest &= rest - 1) {
    const int layer = std::countr_zero(rest);
    float limit = length;
    trees_[std::size_t(layer)].Along(test, limit, [&](BoxTree::Item, float) {
      near |= 1u << layer;
      limit = -1;  // stops the search
    });
  }
  return near;
}

LayerMask World::ChangedSince(std::uint64_t when, LayerMask mask) {
  // Pending changes get their numbers only when they are placed, so without this they would be
  // missed.
  Settle(mask);
  LayerMask changed = 0;
  // Goes through the mask from its lowest bit: for 12, `rest & -rest` is 4, and the next `rest` is
  // 8.
  for (LayerMask rest = mask; rest; rest &= rest - 1)
    if (changedAt_[std::size_t(std::countr_zero(rest))] > when) changed |= rest & -rest;
  return changed;
}

}  // namespace engine::physics
