// Messages about the racers' items.
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// The pack replaces the local racer's whole item list. A pickup is announced only if Replace
// returns an item, so a pack without a new one changes the list silently.
void ReceiveBattleRacePropSkillUpdate(const TSM_ITEMPACK_UPDATE& pack) {
  const Battlefield* arena = Battlefield::Now();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own || !own->Race()) return;
  if (const auto fresh = own->Race()->Items.Replace(pack.items))
    BattleEvents::Ins().pickedUp(L(fresh->ScienceRaceInfo()->name));
}

// Shows the item use of another racer. The local player is left out, since their missile has
// already been fired at once on this client. The message must carry a position, because `pos` is
// dereferenced without a test.
void ReceiveBattleRaceUseSkill(const TSM_USE_ITEM& use) {
  const Battlefield* arena = Battlefield::Now();
  const Ref<VehicleBase> racer = arena ? arena->GetVehicle(use.remoteId) : nullptr;
  if (racer && racer->Race() && !racer->IsLocalVehicle())
    racer->Race()->Items.ShowUse(use.itemId, GameUtil::ToGamePos(*use.pos), use.targetId);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_ITEMPACK_UPDATE, HandledBy<ReceiveBattleRacePropSkillUpdate>},
    {kLogic, SM_USE_ITEM, HandledBy<ReceiveBattleRaceUseSkill>},
};

}  // namespace

// The span refers to an array with static storage, so it stays valid after the call.
std::span<const StageMessage> RaceItemBattleMessages() { return kMessages; }
