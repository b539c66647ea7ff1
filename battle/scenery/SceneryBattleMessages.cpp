/*
 * Passes the server's messages about scenery on to the code that shows it: two report map objects
 * that fall, two report cover that is hit or broken. The handlers keep no state; each unpacks its
 * record and calls DestoryObjManager or BunkerBroken. The table at the end ties each message to
 * its handler, and SceneryBattleMessages hands it out.
 */
#include "battle/scenery/DestoryObjManager.h"
#include "battle/vehicle/Battlefield.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/scenery/BunkerBroken.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// `object.status` is the time of the fall on the battle's clock. Its type doesn't matter: only trees fall.
void Fall(const TMapObj& object, bool earlier) {
  const Battlefield* arena = Battlefield::Now();
  if (!arena) return;
  // The last argument is how long ago the object fell: with the clock at 95 and a status of 90 it
  // is 5.
  DestoryObjManager::ServerAddFalldownObj(int(object.id), GameUtil::ToGamePos(*object.param), earlier,
                                          float(arena->GetGameTimeFromStart()) - object.status);
}

void OnMapObjects(const TSM_MAPOBJ_INIT& all) {
  for (const TMapObj& object : all.objs) Fall(object, true);
}
void OnMapObject(const TSM_MAPOBJ_UPDATE& one) { Fall(*one.obj, false); }

void OnCoverHit(const TSM_BULLET_HIT_BREAKABLE& hits) {
  for (const TBREAKABLE_INFO& hit : hits.breakable) BunkerBroken::SyncHp(hit.BreakableID, hit.NewHP);
}
void OnCoverBroken(const TSM_BREAKABLE_BROKEN& broken) {
  for (const std::uint32_t id : broken.BreakableID) DestoryObjManager::ServerBreakCover(id, broken.IsRelogin);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_MAPOBJ_INIT, HandledBy<OnMapObjects>},
    {kLogic, SM_MAPOBJ_UPDATE, HandledBy<OnMapObject>},
    {kLogic, SM_BULLET_HIT_BREAKABLE, HandledBy<OnCoverHit>},
    {kLogic, SM_BREAKABLE_BROKEN, HandledBy<OnCoverBroken>},
};

}  // namespace

std::span<const StageMessage> SceneryBattleMessages() { return kMessages; }
