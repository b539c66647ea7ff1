#include "lobby/showroom/Lifts.h"

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "engine/particles/system.h"
#include "engine/scene.h"
#include "scene/GameActor.h"
#include "ui/ObjectUtil.h"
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
  if (!ring) return;
  ring->onFinished = Finished;
  ring->Play(up);
}

void UICommonUtil::ControlDepotDizuoSec(bool up, const VoidFunctionCallback& Finished) {
  if (const auto ring = Ring()) ring->onFinished = Finished;
  PlayTweenByTarget(engine::Find("Level/dizuo2"), 0, {.Forward = up, .isReset = false});
}

void UICommonUtil::PLayVehicleRankParticle() {
  constexpr double kShines = 3;  // seconds
  const Ref<Node> light =
      GameActor::GetChildGameObject(engine::Find("Level/dizuo02"), "razi_ui_zaijushengji_dengguang");
  auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
  if (!light || !timers) return;
  SetActive(light, true);
  engine::PlayParticles(*light, true);
  timers->RegisteTime(kShines, [light] { SetActive(light, false); });
}
