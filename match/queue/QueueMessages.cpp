// Matchmaking messages: 102/7 the player waits, 102/8 and 102/9 the wait has ended, 102/10 a battle is ready. Some
// servers send 16/10 to 16/13 instead to players who wait alone.
#include "core/stage/IStageEventProcessor.h"
#include "lobby/stage/ArenaEntry.h"
#include "match/queue/MatchWait.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/lobby/LobbyNews.h"
#include "state/match/GamePlayType.h"
#include "state/match/MatchDatas.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/match/queue/QueueEvents.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <utility>

using namespace PROTO_TEAM;

class DepotMainUILogic;
class MatchPveRaceUILogic;
class MatchPveUILogic;
class MatchTimeUILogic;

// Opens the mode's waiting screen. If it is open already, QueueEvents has informed it.
void ShowMatchWait(const TSM_TEAM_MATCH_ENTER& answer) {
  const auto wait = [](GamePlayType type) { UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, type); };
  // A TeamModeID without a row isn't an error here: the switch then runs on the zero value of
  // EMatchMode.
  const auto* row = GetMetaData<StdTeamMode>(answer.TeamModeID);
  switch (row ? EMatchMode(row->battle_mode) : EMatchMode()) {
    case EMatchMode::EMatchModeNormal:
    case EMatchMode::EMatchModeLadder:
    case EMatchMode::EMatchModePVPDefend:
    case EMatchMode::EMatchModeLegionWar: return wait(GamePlayType::MorePlayer_Game);
    case EMatchMode::EMatchModeNormalScuffle: return wait(GamePlayType::MeleeFight_Game);
    case EMatchMode::EMatchModeInfinite: return wait(GamePlayType::EndLess_Game);
    case EMatchMode::EMatchModeRace: return UISubsystem::PushUIPlugin<MatchPveRaceUILogic>(nullptr, answer);
    case EMatchMode::EMatchModePVEEscort:
    case EMatchMode::EMatchModePVEDefend:
      // Only a player without a team record gets a screen of their own. A team keeps its room and
      // gets the loading sign, which the handlers for cancel and leave take away again.
      if (!MatchDatas::Ins().mTeamInfodata) return UISubsystem::PushUIPlugin<MatchPveUILogic>(nullptr, answer);
      return WaitingManager::ShowLoadingUI(WaitingManager::LOAD_TEAMPVE_CMD_TYPE,
                                           WaitingManager::START);  // a team waits in its room
    // Other modes open nothing, although ReceiveMatchTeamMatchEnter has already marked the player
    // as waiting.
    default: return;
  }
}

namespace {

// The order matters: MatchDatas is filled first, then listeners are told, and only then is a
// screen opened. Listeners, and the new screen, can therefore read the current wait from
// MatchDatas.
void ReceiveMatchTeamMatchEnter(const TSM_TEAM_MATCH_ENTER& answer) {
  MatchDatas& match = MatchDatas::Ins();
  // A refusal leaves the stored unit, the right to cancel and Waits untouched, so a wait that
  // already runs isn't lost.
  if (answer.Error == 0) {
    match.MatchTeamMatchUnitID = answer.MatchUnitID;
    match.MatchTeamCancel = answer.CanCancel;
    match.Waits = true;
  }
  // Listeners hear of refusals too, so that they can stop waiting for an answer. They have to
  // check Error themselves.
  QueueEvents::Ins().OnReceiveMatchTeamMatchEnter(answer);
  if (answer.Error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer.Error);
  // The hall may still be loading after a battle, and removes this screen: the team's room opens it again.
  if (!UISubsystem::GetUI(kScreenType<DepotMainUILogic>)) QueueEvents::Ins().missed = answer;
  ShowMatchWait(answer);
}

void ReceiveMatchTeamMatchCancel(const TSM_TEAM_MATCH_CANCEL& answer) {
  // If the cancel is refused, the wait goes on: Waits and the loading sign stay. The listeners get
  // the answer either way, and MatchWait shows the error.
  if (answer.Error == 0) {
    MatchDatas::Ins().Waits = false;
    WaitingManager::HideLoadingUI(WaitingManager::LOAD_TEAMPVE_CMD_TYPE, WaitingManager::STOP);
  }
  QueueEvents::Ins().OnReceiveMatchTeamMatchCancel(answer);
}

void ReceiveMatchTeamMatchLeave(const TSM_TEAM_MATCH_LEAVE& answer) {
  // Reads and clears the flag in one step. After an accepted cancel it is already false, so the
  // leave that follows brings no news; a leave without a cancel finds it true and tells the
  // player.
  const bool waited = std::exchange(MatchDatas::Ins().Waits, false);
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_TEAMPVE_CMD_TYPE, WaitingManager::STOP);
  QueueEvents::Ins().OnReceiveMatchTeamMatchLeave(answer);
  // Nobody has cancelled it: perhaps a member has left.
  if (waited) LobbyNews::Ins().Tell(L("ID_CancelMatching"));
}

// Test drives begin without a wait. They may only be refused, or not begin.
void EndDriveRequest() {
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_DRIVEVEHICLE_CMD_TYPE, WaitingManager::STOP);
}
// Turns the answer for a lone player into the team's form, so that both kinds of wait share one
// path through ReceiveMatchTeamMatchEnter.
void ReceiveRoomMatchEnter(const PROTO_MATCH::TSM_ROOM_MATCH_ENTER& answer) {
  // An answer may leave out its mode as 0; the mode that the player selected then stands in for
  // it.
  const std::uint32_t mode = answer.Mode ? answer.Mode : MatchDatas::Ins().SingleModeSelect;
  if (answer.error) EndDriveRequest();
  // An accepted test drive has to stop here. Further on it would set Waits and might open a
  // waiting screen for a wait that doesn't exist.
  if (!answer.error && EMatchMode(mode) == EMatchMode::EMatchModeTestDrive) return;
  // The first row found is kept. With a difficulty of 3, the tables are asked for 3 and then, if
  // that gives nothing, for 1; with 0, for 0 and then 1.
  const StdTeamMode* row = nullptr;
  for (const int difficulty : {int(answer.Difficulty), 1})  // tables may give one to modes that have no choice
    if (!row) row = PVEDataManager::GetTeamModeDataByBattleModeAndDiff(mode, difficulty);
  // MatchUnitID isn't given, so an accepted answer replaces the stored unit with the default
  // value. TeamModeID becomes 0 if neither difficulty has a row.
  ReceiveMatchTeamMatchEnter({.Error = answer.error,
                              .WaitTime = answer.waittime,
                              .CanCancel = answer.can_Cancel,
                              .TeamModeID = row ? std::uint32_t(row->mode_id) : 0});
}

// Screens hear of the battle before ArenaFightStart gets it, so the waiting screen has already
// hidden its cancel button by then.
void ReceiveMatchTeamFightStart(const TSM_TEAM_FIGHT_START& fight) {
  QueueEvents::Ins().OnReceiveMatchTeamFightStart(fight);
  // Copies the message into the room's form, with the addresses in the same order, because
  // ArenaFightStart takes that form only.
  PROTO_MATCH::TSM_ROOM_FIGHT_START same{.battle_id = fight.battle_id, .check_code = fight.check_code};
  for (const TArenaAddress& at : fight.addresss)
    same.addresss.push_back({.address = at.address, .port = at.port, .Type = at.Type});
  ArenaEntry::ArenaFightStart(same);
}

}  // namespace

std::span<const StageMessage> QueueMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  // The table must be static: the returned span only points to it, and would dangle if the array
  // ended with the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER, HandledBy<ReceiveMatchTeamMatchEnter>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_CANCEL, HandledBy<ReceiveMatchTeamMatchCancel>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_LEAVE, HandledBy<ReceiveMatchTeamMatchLeave>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIGHT_START, HandledBy<ReceiveMatchTeamFightStart>},
      {CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_MATCH_ENTER, HandledBy<ReceiveRoomMatchEnter>},
      {CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_CANCEL_MATCH,
       [](const PROTO_MATCH::TSM_ROOM_CANCEL_MATCH& answer) {
         // Only the error and the time are carried over, so this cancel follows the same rules as
         // that of a team.
         ReceiveMatchTeamMatchCancel({.Error = answer.error, .WaitTime = answer.waittime});
       }},
      {CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_MATCH_LEAVE,
       [](const MessageObject&) {
         // This message also ends the request for a test drive that didn't begin. Such a request
         // never set Waits, so by itself it causes no news about a cancelled search.
         EndDriveRequest();
         ReceiveMatchTeamMatchLeave({});
       }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIGHT_END,
       [](const MessageObject&) { QueueEvents::Ins().OnReceiveMatchTeamFightEnd(); }},
  };
  return kMessages;
}
