/*
 * Passes the battle server's news about trees and cover on to the scene. The table ties each
 * message number to a handler, which unpacks the record and calls DestoryObjManager for trees or
 * BunkerBroken for cover. Nothing is stored here.
 */
#include "battle/arena/GameArenaManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/scenery/BunkerBroken.h"
#include "scene/scenery/DestoryObjManager.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// `status`: when it fell, on the battle's clock.
void Fall(const TMapObj& object, bool earlier) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  // Without an arena there is no clock to tell how long ago the tree fell.
  if (!arena || object.type != EMapObj_Tree) return;
  // The last argument is the time since the fall: at 90 on the clock, a status of 75 gives 15.
  DestoryObjManager::ServerAddFalldownObj(int(object.id), GameUtil::ToGamePos(*object.param), earlier,
                                          float(arena->GetGameTimeFromStart()) - object.status);
}

void OnMapObjects(const MessageObject& Msg) {
  for (const TMapObj& object : Msg.Rec<TSM_MAPOBJ_INIT>()->objs) Fall(object, true);
}
void OnMapObject(const MessageObject& Msg) { Fall(*Msg.Rec<TSM_MAPOBJ_UPDATE>()->obj, false); }

void OnCoverHit(const MessageObject& Msg) {
  for (const TBREAKABLE_INFO& hit : Msg.Rec<TSM_BULLET_HIT_BREAKABLE>()->breakable)
    BunkerBroken::SyncHp(hit.BreakableID, hit.NewHP);
}
void OnCoverBroken(const MessageObject& Msg) {
  const auto broken = Msg.Rec<TSM_BREAKABLE_BROKEN>();
  // The flag belongs to the whole message, so all its ids share it.
  for (const std::uint32_t id : broken->BreakableID) BunkerBroken::Broken(id, broken->IsRelogin);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_MAPOBJ_INIT, OnMapObjects},
    {kLogic, SM_MAPOBJ_UPDATE, OnMapObject},
    {kLogic, SM_BULLET_HIT_BREAKABLE, OnCoverHit},
    {kLogic, SM_BREAKABLE_BROKEN, OnCoverBroken},
};

}  // namespace

std::span<const StageMessage> SceneryBattleMessages() { return kMessages; }
