/*
 * Gathers the screens for matches, from the queue and teams to missions and custom rooms, into one
 * table that is handed out as a span. Other code, such as match/MatchEntrance.cpp, only declares
 * these classes and opens them by type, while their headers come together here.
 */
#include "match/custom_room/FreedomCreateRoomUILogic.h"
#include "match/custom_room/FreedomModeRoomListUILogic.h"
#include "match/custom_room/FreedomRoomPaswordUILogic.h"
#include "match/custom_room/FreedomRoomUILogic.h"
#include "match/endless/PVEInterminableMainUILogic.h"
#include "match/invitations/InvitUILogic.h"
#include "match/melee/MeleeFightUILogic.h"
#include "match/pve/BattleModeSelectUILogic.h"
#include "match/pve/PVEUILogic.h"
#include "match/pve/PveModeBattleRaceUILogic.h"
#include "match/queue/MatchPveUILogic.h"
#include "match/queue/MatchTimeUILogic.h"
#include "match/team/MatchTeamUILogic.h"
#include "match/team/PVEInterminableInviteTeamUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> MatchScreens() {
  // Static, because the span refers to this array and would dangle if the array ended with the
  // call. A further screen takes a row here and the header that declares it.
  static constexpr ScreenRow kScreens[] = {Add<MatchTimeUILogic>(),
                                           Add<MatchTeamUILogic>(),
                                           Add<InvitUILogic>(),
                                           Add<BattleModeSelectUILogic>(),
                                           Add<MeleeFightUILogic>(),
                                           Add<MatchPveUILogic>(),
                                           Add<MatchPveRaceUILogic>(),
                                           Add<PveModeBattleRaceUILogic>(),
                                           Add<PVEUILogic>(),
                                           Add<PVEInterminableMainUILogic>(),
                                           Add<PVEInterminableInviteTeamUILogic>(),
                                           Add<FreedomModeRoomListUILogic>(),
                                           Add<FreedomCreateRoomUILogic>(),
                                           Add<FreedomRoomPaswordUILogic>(),
                                           Add<FreedomRoomUILogic>()};
  // The span takes its length from the array, so there is no count to keep in step.
  return kScreens;
}
