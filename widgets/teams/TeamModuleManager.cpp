/*
 * Opens the screen of the endless mode's team if there is one for this mode, or else asks the
 * server to create it.
 */
#include "widgets/teams/TeamModuleManager.h"

#include "state/match/MatchRequests.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"

class PVEInterminableInviteTeamUILogic;

bool TeamModuleManager::TeamIsExist(int matchMode) const {
  const StdTeamMode* mode = team.Mode();
  return mode && mode->battle_mode == matchMode && !team->Members.empty();
}

void TeamModuleManager::CreatePveInterminableTeamOrBackTeam(int matchMode) {
  if (TeamIsExist(matchMode)) return UISubsystem::PushUIPlugin<PVEInterminableInviteTeamUILogic>();
  // The first row with this battle mode decides which team is created. Without such a row nothing
  // is sent.
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>())
    if (row.battle_mode == matchMode) return DepotStageEvent::SendToServerCreatPVEteam(std::uint32_t(row.mode_id));
}
