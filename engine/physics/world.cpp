#include "engine/physics/world.h"

namespace engine::physics {
namespace {
// More than rounding can move a surface on the largest map.
constexpr float kMargin = 0.01f;
}  // namespace

World::World(Engine& engine) {
  engine.At(Phase::FrameEnd, [this] { TakeMoves(); });  // so that they don't pile up while nobody asks
}

void World::Refresh(Collider& collider) {
  const Shape* shape = collider.Form();
  if (!shape) return Remove(collider);
  const Frame frame(collider.Place());
  const Bounds box = frame.Out(shape->Box()).Grown(kMargin);
  if (collider.body_ >= 0) {
    Body& body = bodies_[std::size_t(collider.body_)];
    body.frame = frame;
    body.shape = shape;
    tree_.Move(body.leaf, box);
    return;
  }
  if (free_.empty()) {
    free_.push_back(int(bodies_.size()));
    bodies_.emplace_back();
  }
  collider.body_ = free_.back();
  free_.pop_back();
  const int leaf = tree_.Insert(box, BoxTree::Item(collider.body_));
  bodies_[std::size_t(collider.body_)] = {frame, shape, &collider.Node(), &collider, leaf};
}

void World::Remove(Collider& collider) {
  if (collider.body_ < 0) return;
  tree_.Remove(bodies_[std::size_t(collider.body_)].leaf);
  free_.push_back(std::exchange(collider.body_, -1));
}

void World::TakeMoves() {
  for (const Node* node : Engine::Current().TakeMoved())
    for (Component* component : node->Components())
      if (auto* collider = dynamic_cast<Collider*>(component); collider && collider->body_ >= 0) Refresh(*collider);
}

bool World::Cast(const Ray& ray, float length, LayerMask mask, RayHit* hit) {
  TakeMoves();
  const Body* best = nullptr;
  Vec3 normal;
  tree_.Along(RayTest(ray), length, [&](BoxTree::Item item, float enter) {
    const Body& body = bodies_[item];
    if (!body.Seen(mask)) return;
    const auto contact = body.shape->Cast({body.frame.In(ray.origin), body.frame.TurnIn(ray.direction)}, length);
    if (!contact) return;
    // No hit lies before its box: else the order in which boxes are visited could hide it behind another.
    const float distance = std::max(contact->distance, enter);
    if (distance > length || (distance == length && best && best->collider->serial < body.collider->serial)) return;
    length = distance;
    best = &body;
    normal = contact->normal;
  });
  if (!best) return false;
  if (hit) *hit = {ray.At(length), best->frame.TurnOut(normal), length, best->collider};
  return true;
}

}  // namespace engine::physics
