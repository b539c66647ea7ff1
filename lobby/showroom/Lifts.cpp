/*
 * Plays the tweens of the devices in the hall's floor, which are looked up by name in the scene at
 * each call. The ring's tween holds the callback for both devices.
 */
#include "lobby/showroom/Lifts.h"

#include "engine/scene.h"
#include "scene/GameActor.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

using engine::Node;

namespace {

Ref<engine::TweenPosition> Ring() {
  const Ref<Node> ring = engine::Find("Level/dizuo02");
  return ring ? ring->Get<engine::TweenPosition>() : nullptr;
}

}  // namespace

void UICommonUtil::ControlDepotDizuo(bool up, const VoidFunctionCallback& Finished) {
  const auto ring = Ring();
  // Without a ring, Finished is dropped and not called.
  if (!ring) return;
  ring->onFinished = Finished;
  ring->Play(up);
}

void UICommonUtil::ControlDepotDizuoSec(bool up, const VoidFunctionCallback& Finished) {
  // An empty Finished also clears the callback that an earlier call left on the ring.
  if (const auto ring = Ring()) ring->onFinished = Finished;
  PlayTweenByTarget(engine::Find("Level/dizuo2"), 0, {.Forward = up, .isReset = false});
}

void UICommonUtil::PLayVehicleRankParticle() {
  constexpr double kShines = 3;  // seconds
  UIHelper::PlayParticleFor(
      GameActor::GetChildGameObject(engine::Find("Level/dizuo02"), "razi_ui_zaijushengji_dengguang"), kShines);
}
