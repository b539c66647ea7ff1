// Messages about the racers' items.
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/modes/AreanRacePveUI.h"
#include "battle/race/VehicleRace.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

void ReceiveBattleRacePropSkillUpdate(const TSM_ITEMPACK_UPDATE& pack) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own || !own->Race()) return;
  if (const auto fresh = own->Race()->Items.Replace(pack.items))
    AreanRacePveUI::ShowGetItemAni(L(fresh->ScienceRaceInfo()->name));
}

void ReceiveBattleRaceUseSkill(const TSM_USE_ITEM& use) {
  const GameArenaManager* arena = GameArenaManager::Manager();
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

std::span<const StageMessage> RaceItemBattleMessages() { return kMessages; }
