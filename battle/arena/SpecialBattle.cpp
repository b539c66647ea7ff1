/*
 * Turns the scene's record into battle objectives, reading just the first rule, athena and escort.
 */
#include "battle/arena/SpecialBattle.h"

#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "state/activities/tower/TowerFloor.h"
#include "tables/enums.h"

// Starts from a blank state because the route's points are appended, so those of an earlier battle
// would remain.
void SpecialBattle::Begin(const PROTO_ARENA_LOADING::TSM_SCENE_INFO& scene) {
  *this = {};
  if (EBattleMode(scene.battleMode) == EBattleMode::EBattleModeClimbingTower) floor = TowerFloor::Selected();
  if (scene.rule.empty()) return;
  const auto& rule = scene.rule.front();
  difficulty = rule.difficultLevel;
  if (!rule.athena.empty()) target = int(rule.athena.front().targetGUID);
  if (rule.escort.empty()) return;
  const auto& escort = rule.escort.front();
  // Replaces an athena target set above.
  target = int(escort.targetGUID);
  r = float(escort.r);
  for (const auto& point : escort.points) points.push_back(GameUtil::ToGamePos(point));
}
