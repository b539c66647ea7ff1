// Messages about the player's team. Every change is applied to its TeamRecord, whose screens then redraw.
#include "base/Format.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "match/team/MatchTeamUILogic.h"
#include "match/team/TeamRoom.h"
#include "net/session/SpeedDetector.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/RoomRules.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/LobbyNews.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "state/match/custom_room/CustomRoomRequests.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/match/invitations/InvitManager.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <utility>

using namespace PROTO_TEAM;

// The declaration is enough, since the screen is only pushed, looked up and closed by its type.
class FreedomRoomPaswordUILogic;

namespace {

constexpr engine::Color kWhite{1, 1, 1, 1};

// The type of the message decides at compile time which record changes. One with a MatchMode goes
// to the room kind of that mode, whether or not the player has a team there. Any other goes to the
// room of the player's current team and is dropped if there is none.
template <class T> void Apply(const T& record) {
  if constexpr (requires { record.MatchMode; })
    TeamRoomOf(record.MatchMode).team().Apply(record);
  else if (const TeamRoomKind* room = OwnTeamRoom())
    room->team().Apply(record);
}

void ReceiveTeamAdd(const TSM_TEAM_ADD& added) {
  Apply(added);
  // The message may come without a member, and then there is nobody to report.
  if (added.Members) InvitManager::Ins().JoinedTeam(added.Members->MemberID);
}

// It cancels that they are ready.
void ReceiveTeamChangeMode(const TSM_TEAM_CHANGE_MODE& change) {
  const TeamRoomKind* room = OwnTeamRoom();
  // Read before Apply, since the record afterwards no longer tells whether the player was ready.
  // The captain counts as ready all the time, so the hint isn't for them.
  const bool ready = room && room->team().OwnerisReady() && !room->team().OwnerisCaptain();
  Apply(change);
  if (ready) UIHelper::ShowToast({.mDesc = L("ID_TeamChangeTip"), .mColor = kWhite});
}

// They decide when the team fights, and may be on another screen.
void ReceiveNewCaptain(const TSM_TEAM_CAPTAIN_CHG& change) {
  Apply(change);
  if (change.MemberID == GlobalDatas::Datas().Uid) LobbyNews::Ins().Tell(L("ID_TeamNewCaptain"));
}

// The others wait for a captain who is on another screen.
void ReceiveReady(const TSM_TEAM_READY& change) {
  // Comes first, so that the checks below already count the player who has just become ready.
  Apply(change);
  const TeamRoomKind* room = OwnTeamRoom();
  const stTeamMember* member = room ? room->team().Member(change.MemberID) : nullptr;
  if (member && member->IsCaptain == 1)  // always ready; this says that they have stopped the countdown
    if (const auto open = UISubsystem::GetUI<MatchTeamUILogic>()) return open->StopCountdown();
  // Goes on only for a captain who is in the depot with something other than a team room on top. A
  // player who is no longer ready can't complete the team, so that ends here too.
  if (!change.IsReady || !room || !room->team().OwnerisCaptain() || StageSubsystem::CurStateType() != StageType_Depot ||
      RefCast<TeamRoom>(UISubsystem::GetTopUI()))
    return;
  // Neither the captain nor a watcher can hold up the team. With a captain, one ready player and
  // one watcher who isn't ready, the result is true.
  const bool all = std::ranges::all_of(room->team()->Members, [](const stTeamMember& one) {
    return one.IsCaptain == 1 || one.IsReady == 1 || one.unGroup == CAMP_WATCH;
  });
  if (all) UIHelper::ShowToast({L("ID_TeamIsReady")});
}

void ReceiveMatchTeamInfo(const TSM_TEAM_INFO& info) {
  const auto* mode = GetMetaData<StdTeamMode>(info.StdModeID);
  // A mode without a row is accepted only in the arena, where it falls to the room of battle mode
  // 0. Elsewhere the message is ignored.
  if (!mode && StageSubsystem::CurStateType() != StageType_Arena) return;
  const TeamRoomKind& room = TeamRoomOf(mode ? mode->battle_mode : 0);
  // Goes before Apply, since the team being left may use the same record as the new one.
  LeaveOtherTeam(info.TeamID);
  room.team().Apply(info);
  // Who has lost the connection while the team waited for its mission no longer waits.
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_TEAMPVE_CMD_TYPE, WaitingManager::STOP);
  // Comes after Apply, since a TeamRoom whose record has no team counts as outdated.
  EnterTeam(room);
}

// Takes what OtherRoles returns at once and doesn't wait for a name. Without one, the text stands
// alone.
std::string About(const std::string& role, const std::string& text) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  return who && !who->about.RoleName.empty() ? Format(L("ID_NameAndValue"), who->about.RoleName, text) : text;
}

void ReceiveMatchTeamError(const TSM_TEAM_ERROR& error) {
  // Taken out whatever the error is, so that a later password error isn't matched with an old
  // attempt. If the room wants a password, its screen opens and nothing below runs.
  const auto door = std::exchange(TriedDoor::Ins().door, std::nullopt);
  if (door && error.Error == eRoom_Password)
    return UISubsystem::PushUIPlugin<FreedomRoomPaswordUILogic>(nullptr, *door);
  // Nobody can enter the room whose password they type. First, since closing hides toasts.
  const bool shut = error.Error == eTeam_Gone || error.Error == eTeam_Late || error.Error == eTeam_Removed;
  // An unknown room closes the password screen too, but isn't part of shut, which also chooses the
  // chat cleanup at the end.
  if (error.Error == eRoom_Unknown || shut)
    if (const auto asks = UISubsystem::GetUI(kScreenType<FreedomRoomPaswordUILogic>); asks && asks->IsVisible())
      UISubsystem::CloseUI(asks);
  // A number other than 0 names a refused chat line. TeamChatUILogic listens to the outbox and can
  // give the player their text back.
  if (error.Number) ChatOutbox::Ins().Refused(error.Number);
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_FREEDOMROOM_CMD_TYPE,
                                WaitingManager::STOP);  // the room's battle doesn't start
  // An error with a MemberID is about that player, so their name goes before the text.
  if (error.MemberID.empty())
    UIHelper::ShowSvrReceiveErrorMsg(error.Error);
  else
    UIHelper::ShowToast({.mDesc = About(error.MemberID, UICommon::TextOfRefusal(error.Error))});
  // Of the three errors in shut, only this one ends the player's own team here.
  if (error.Error == eTeam_Gone) DestoryMatchTeam();
  if (error.Error == eRoom_Unknown || error.Error == eTeam_Full || error.Error == eTeam_Busy)
    FreedomModeDataManager::Ins().OnMissed();
  if (shut)
    ChatMsgDataManager::Ins().TeamNotExit();
  else
    ChatMsgDataManager::Ins().ClearJoinTeam();
}

void ReceiveMatchTeamInvitationError(const TSM_TEAM_INVITATION_ERR& answer) {
  static constexpr std::pair<EInvitationErr, const char*> kTexts[] = {{EIErr_RoleNotFind, "ID_UnFindFriendInfo"},
                                                                      {EIErr_RoleInTeam, "1033"},
                                                                      {EIErr_RoleNoFightCount, "ID_InvitRoleNoRuns"},
                                                                      {EIErr_RoleIsLed, "ID_InvitRoleIsLed"},
                                                                      {EIErr_RoleRankLow, "ID_InvitRoleRankLow"}};
  for (const TInvitationErr& one : answer.Err) {
    // Stands outside the search for a text, so a player is marked even if their error has no row
    // in kTexts. No toast appears then.
    InvitManager::Ins().CantBeAsked(one.RoleID);
    for (const auto& [error, text] : kTexts)
      if (one.Err == std::uint32_t(error)) UIHelper::ShowToast({.mDesc = About(one.RoleID, L(text))});
  }
}

}  // namespace

// Links each team message to its handler. Changes that need nothing beyond the update of the
// record use Apply directly. The lambdas for exit, expulsion and dissolution ignore the message's
// content, since its arrival alone ends the team.
std::span<const StageMessage> TeamMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_INFO, HandledBy<ReceiveMatchTeamInfo>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_ADD, HandledBy<ReceiveTeamAdd>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_DEL, HandledBy<Apply<TSM_TEAM_DEL>>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_READY, HandledBy<ReceiveReady>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CHANGE_MODE, HandledBy<ReceiveTeamChangeMode>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CHANGE_VEHICLE, HandledBy<Apply<TSM_TEAM_CHANGE_VEHICLE>>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CAPTAIN_CHG, HandledBy<ReceiveNewCaptain>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT,
       [](const MessageObject&) {
         DestoryMatchTeam();
         const bool waited = std::exchange(MatchDatas::Ins().Waits, false);  // the server forgets who leaves
         // Both flags are cleared on every exit, even if only one leads to a text. If both were
         // set, the player reads ID_TeamKickInfo; with waited alone, ID_CancelMatching; with
         // neither, nothing.
         if (std::exchange(TeamBefore::Ins().hadOthers, false))
           LobbyNews::Ins().Tell(L("ID_TeamKickInfo"));
         else if (waited)
           LobbyNews::Ins().Tell(L("ID_CancelMatching"));
       }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXPEL,
       [](const MessageObject&) {
         // Unlike an exit, this is news in any case, so no flag is asked.
         DestoryMatchTeam();
         LobbyNews::Ins().Tell(L("ID_TeamKickInfo"));
       }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_DISSOLUTION,
       [](const MessageObject&) {
         DestoryMatchTeam();
         LobbyNews::Ins().Tell(UICommon::TextOfRefusal(eTeam_Gone));
       }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_INVITATION_ERR, HandledBy<ReceiveMatchTeamInvitationError>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_ERROR, HandledBy<ReceiveMatchTeamError>},
      {CMD_TYPE_SOCIAL_TEAM, SM_ARENA_COUNTRY_CITY,  // for servers with battle servers in several places
       [](const MessageObject& Msg) {
         ArenaCountryCitySpeedDetector::ReceiveArenaCountryCityMessage(Msg.Rec<TSM_ARENA_COUNTRY_CITY>());
       }},
  };
  return kMessages;
}
