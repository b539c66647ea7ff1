// Messages about custom rooms. TeamMessages.cpp has those that are common to all teams.
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/RoomRules.h"
#include "state/match/custom_room/CustomRoomRequests.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

using namespace PROTO_TEAM;

// The names alone serve as arguments of kScreenType, so declarations are enough here.
class FreedomCreateRoomUILogic;
class FreedomRoomPaswordUILogic;
class FreedomRoomUILogic;

namespace {

// Closes the dialogs whose request the server has accepted.
void CloseDialogs() {
  // A dialog that doesn't exist or isn't visible is skipped.
  for (const ScreenType* type : {&kScreenType<FreedomCreateRoomUILogic>, &kScreenType<FreedomRoomPaswordUILogic>})
    if (const auto dialog = UISubsystem::GetUI(*type); dialog && dialog->IsVisible()) UISubsystem::CloseUI(dialog);
}

void ReceiveRoomList(const TSM_TEAM_CUSTOM_LIST& list) {
  FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
  // The answer replaces the whole list, so the old rows go first. OnRoomList follows once, after
  // the last row.
  rooms.ListFreeRoomData.clear();
  for (const TCUSTOMTEAM& room : list.TeamInfo) rooms.AddListData(room);
  rooms.OnRoomList();
}
void ReceiveFoundRoom(const TSM_TEAM_FIND_ROOM& found) {
  // Adds to the list without clearing it. OnRoomList runs even if no room was found, so listeners
  // learn that the search is over.
  if (found.TeamInfo) FreedomModeDataManager::Ins().AddListData(*found.TeamInfo);
  FreedomModeDataManager::Ins().OnRoomList();
}
void ReceiveRoomInfo(const TSM_TEAM_CUSTOM_INFO& info) {
  CloseDialogs();
  // The order matters: another team is left first, then the room's data is applied, and EnterTeam
  // comes last, when FreedomModeDataManager already holds the new room.
  if (info.TeamInfo) LeaveOtherTeam(RoomTeamId(info.TeamInfo->TeamID));
  FreedomModeDataManager::Ins().Apply(info);
  TriedDoor::Ins().door.reset();
  EnterTeam(TeamRoomOf(std::int64_t(EMatchMode::EMatchModeCustom)));
}
void ReceiveRoomChange(const TSM_TEAM_CHANGE_CUSTOM& change) {
  CloseDialogs();
  FreedomModeDataManager& rooms = FreedomModeDataManager::Ins();
  // Must be read before Apply, which can reset the ready state. The captain is left out, so he
  // gets no toast about the change.
  const bool ready = rooms.team.OwnerisReady() && !rooms.team.OwnerisCaptain();
  rooms.Apply(change);
  // Members who have closed the room must see the new settings, too: nobody is ready any more.
  const bool closed = !UISubsystem::IsExistUI(UISubsystem::GetUI(kScreenType<FreedomRoomUILogic>));
  // Tests the team after Apply, as the message has left it. Outside the depot the player isn't
  // brought back to the room.
  if (rooms.team && closed && StageSubsystem::CurStateType() == StageType_Depot) ReturnToTeam();
  if (ready) UIHelper::ShowToast({L("ID_RoomChangeTip")});
}
void ReceiveSeat(const TSM_TEAM_CHANGE_GROUP& moved) { FreedomModeDataManager::Ins().Apply(moved); }

}  // namespace

std::span<const StageMessage> RoomMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  // Static, so the returned span stays valid after the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CUSTOM_LIST, HandledBy<ReceiveRoomList>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIND_ROOM, HandledBy<ReceiveFoundRoom>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CUSTOM_INFO, HandledBy<ReceiveRoomInfo>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CHANGE_CUSTOM, HandledBy<ReceiveRoomChange>},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CHANGE_GROUP, HandledBy<ReceiveSeat>}};
  return kMessages;
}
