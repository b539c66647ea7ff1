#include "state/match/GamePlayType.h"
#include "state/match/MatchRequests.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "widgets/jumps/QuickJump.h"
#include "widgets/teams/TeamRooms.h"

class BattleModeSelectUILogic;
class MatchTimeUILogic;
class PVEUILogic;

namespace {
// Members of a team fight with it: nobody would look for a battle for them alone.
void FindBattle(const Param&) {
  if (OwnTeamRoom())
    ReturnToTeam();
  else
    UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game);
}

void OpenTeam(const Param&) {
  if (OwnTeamRoom())
    ReturnToTeam();
  else
    DepotStageEvent::SendToServerCtreatTeam();  // its room opens with the answer
}

template <EMatchMode kMode> void FindMission(const Param&) {
  constexpr auto kId = std::uint32_t(kMode);
  if (PVEDataManager::Ins().IsTodayOpen(kId))
    UISubsystem::PushUIPlugin<PVEUILogic>(nullptr, kId);
  else
    UISubsystem::PushUIPlugin<BattleModeSelectUILogic>();  // shows when the mode opens
}
}  // namespace

std::span<const QuickJump> MatchJumps() {
  static constexpr QuickJump kJumps[] = {{QUI_NormalBattle, &FindBattle},
                                         {QUI_HighLadderBattle, &FindBattle},
                                         {QUI_Team, &OpenTeam},
                                         {QUI_PVE, &FindMission<EMatchMode::EMatchModePVEEscort>},
                                         {QUI_PVEDefendAthera, &FindMission<EMatchMode::EMatchModePVEDefend>}};
  return kJumps;
}
