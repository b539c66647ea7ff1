// Walls that break only when the battle's server says so: they hide and protect on all screens alike.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/scenery/BunkerBroken.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

void ReceiveBattleHitBreakable(const TSM_BULLET_HIT_BREAKABLE& hit) {
  for (const TBREAKABLE_INFO& cover : hit.breakable) BunkerBroken::SyncHp(cover.BreakableID, cover.NewHP);
}
void ReceiveBattleBreakableBroken(const TSM_BREAKABLE_BROKEN& broken) {
  for (const std::uint32_t cover : broken.BreakableID) BunkerBroken::Broken(cover, broken.IsRelogin);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_BULLET_HIT_BREAKABLE, Told<ReceiveBattleHitBreakable>},
    {kLogic, SM_BREAKABLE_BROKEN, Told<ReceiveBattleBreakableBroken>},
};

}  // namespace

std::span<const StageMessage> CoverBattleMessages() { return kMessages; }
