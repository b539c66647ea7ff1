#include "battle/hud/parts/ScreenFollower.h"

#include "engine/render/camera.h"
#include "engine/ui/touch.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using engine::Vec3;

namespace {
constexpr Vec3 kAway{0, 100000, 0};  // units; outside the screen, but still active, so that it continues to update
}

void ScreenFollower::Place() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!canvas_) canvas_ = engine::Canvas::Of(Node());
  const Ref<engine::Canvas>& canvas = canvas_;
  const Ref<engine::Node> parent = Node().Parent();
  if (!camera || !canvas || !parent) return Node().SetLocalPosition(kAway);
  if (target) point = target->Position();
  const Vec3 pixel = camera->WorldToScreen(point + engine::kUp * above);
  distance_ = pixel.z;
  const Vec2 half = canvas->Size() * 0.5f;
  Vec2 place = engine::FromScreen(canvas->Node(), {pixel.x, pixel.y});
  const bool onScreen = pixel.z > 0 && std::abs(place.x) <= half.x && std::abs(place.y) <= half.y;
  if (unseen && !onScreen)
    place = {(unseen->x * 2 - 1) * half.x, (unseen->y * 2 - 1) * half.y};
  else if (!rim && pixel.z <= 0)
    return Node().SetLocalPosition(kAway);
  if (bottom > 0) place.y = std::max(place.y, bottom - half.y);
  place = place + beside;
  if (clear) place = KeepOver(place);
  if (top > 0) place.y = std::min(place.y, half.y - top);
  if (rim) place = KeepInside(place, half - *rim);
  const Vec3 inParent = parent->PointToLocal(canvas->Node().PointToWorld({place.x, place.y, 0}));
  Node().SetLocalPosition({inParent.x, inParent.y, 0});
}

// Beside the middle it sinks back little by little, so that it doesn't jump while the player turns.
Vec2 ScreenFollower::KeepOver(Vec2 place) const {
  const float least = clear->y - std::max(0.f, std::abs(place.x) - clear->x);
  return {place.x, place.y > -clear->y ? std::max(place.y, least) : place.y};
}

// Moves a place outside towards the middle, to the rim. Points behind the camera are projected mirrored.
Vec2 ScreenFollower::KeepInside(Vec2 place, Vec2 half) const {
  if (distance_ <= 0) place = place * -1;
  const float beyond = std::max(std::abs(place.x) / half.x, std::abs(place.y) / half.y);
  if (beyond > 1 || (distance_ <= 0 && beyond > 0)) place = place * (1 / beyond);
  return place;
}
