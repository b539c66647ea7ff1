/*
 * Finds the record and screen for the player's team, and does what joining or leaving one
 * requires. The table kRooms pairs each kind's record with its screen; the other functions go
 * through it, so they needn't know the kinds. LeaveOtherTeam drops an old team before a new record
 * arrives, and EnterTeam runs once that record is filled.
 */
#include "widgets/teams/TeamRooms.h"

#include "core/app/GameManager.h"
#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/custom_room/FreedomModeDataManager.h"
#include "state/match/invitations/InvitManager.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "ui/UISubsystem.h"
#include "widgets/teams/TeamModuleManager.h"

#include <algorithm>
#include <utility>

class ChatMainUILogic;
class FreedomRoomUILogic;
class LegionWarTeamUILogic;
class MatchTeamUILogic;
class PVEInterminableInviteTeamUILogic;

namespace {
// Indices into kRooms: both must have the same order.
enum { kCommon, kEndless, kCustom, kGuildWar };
// The common and the guild war team share one record, so a filled record alone doesn't tell which
// screen is right. DestoryMatchTeam also clears this record twice.
constexpr TeamRoomKind kRooms[] = {
    {[]() -> TeamRecord& { return MatchDatas::Ins().mTeamInfodata; },
     [] { UISubsystem::PushUIPlugin<MatchTeamUILogic>(); }},
    {[]() -> TeamRecord& { return TeamModuleManager::Ins().team; },
     [] { UISubsystem::PushUIPlugin<PVEInterminableInviteTeamUILogic>(); }},
    {[]() -> TeamRecord& { return FreedomModeDataManager::Ins().team; },
     [] { UISubsystem::PushUIPlugin<FreedomRoomUILogic>(); }},
    {[]() -> TeamRecord& { return MatchDatas::Ins().mTeamInfodata; },
     [] { UISubsystem::PushUIPlugin<LegionWarTeamUILogic>(); }},
};
}  // namespace

std::span<const TeamRoomKind> TeamRooms() { return kRooms; }

// Modes without a case of their own, unknown numbers included, get the common room.
const TeamRoomKind& TeamRoomOf(std::int64_t matchMode) {
  switch (EMatchMode(matchMode)) {
    case EMatchMode::EMatchModeInfinite: return kRooms[kEndless];
    case EMatchMode::EMatchModeCustom: return kRooms[kCustom];
    case EMatchMode::EMatchModeLegionWar: return kRooms[kGuildWar];
    default: return kRooms[kCommon];
  }
}

const TeamRoomKind* OwnTeamRoom() {
  // The search stops at the first filled record. For a guild war team that is kCommon, as the
  // record is shared; its battle mode then leads to kRooms[kGuildWar]. If the mode has no row, the
  // entry that was found has to do.
  const auto own = std::ranges::find_if(kRooms, [](const TeamRoomKind& room) { return bool(room.team()); });
  if (own == std::end(kRooms)) return nullptr;
  const StdTeamMode* mode = own->team().Mode();
  return mode ? &TeamRoomOf(mode->battle_mode) : own;
}

bool HasTeammates() {
  const TeamRoomKind* own = OwnTeamRoom();
  return own && own->team().IsTeam();
}

void DestoryMatchTeam() {
  auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  if (voice && StageSubsystem::CurStateType() != StageType_Arena)
    voice->SDKLeaveChannel(true);  // else it is the side's
  ChatMsgDataManager::Ins().DeleteChatMsg(ChatChannel::Team);
  ChatOutbox::Ins().LeaveTeam();
  for (const TeamRoomKind& room : kRooms) room.team().Clear();
}
// A team with the same id stays as it is, with its chat and voice channel.
void LeaveOtherTeam(std::string_view id) {
  if (const TeamRoomKind* own = OwnTeamRoom(); own && own->team()->TeamID != id) DestoryMatchTeam();
}

void ReturnToTeam() {
  if (const TeamRoomKind* room = OwnTeamRoom()) room->open();
}

void EnterTeam(const TeamRoomKind& room) {
  TeamBefore::Ins().hadOthers = MatchDatas::Ins().Waits = false;
  ChatMsgDataManager::Ins().ClearJoinTeam();
  for (const auto& member : room.team()->Members) InvitManager::Ins().JoinedTeam(member.MemberID);
  // During a battle only the records above are updated: no vehicle is sent and no screen opens.
  if (StageSubsystem::CurStateType() == StageType_Arena) return;
  // New members bring the vehicle that they have chosen for this team, or selected in the hall.
  const auto selected = SelectedVehicle::Ins().Get();
  // The choice is taken out even if it was for another mode, so it can't affect a later team.
  const std::uint32_t chosen = std::exchange(VehicleForTeam::Ins().vehicle, 0);
  // If vehicle 12 was chosen for mode 3, a team of mode 3 gets 12, but one of mode 5 gets the
  // vehicle selected in the hall. 0 means that there is none to send.
  const std::uint32_t vehicle = chosen && VehicleForTeam::Ins().mode == room.team()->StdModeID ? chosen
                                : selected ? std::uint32_t(selected->Id())
                                           : 0;
  const bool fights = std::ranges::count(VehicleDatas::Ins().CurUseingVehicleList, vehicle) > 0;  // in another battle
  // A member who already has a vehicle in the record, such as one who is back in the team, keeps
  // it.
  if (vehicle && !fights && room.team().Own() && room.team().Own()->VehicleID == 0)
    DepotStageEvent::SendToServerTeamChangeVehicle(vehicle);
  if (IsPractising()) return;  // the lobby opens it afterwards
  room.open();
  // The player may have tapped a link there.
  const Ref<UIBase> chat = UISubsystem::GetUI(kScreenType<ChatMainUILogic>);
  if (UISubsystem::IsExistUI(chat)) UISubsystem::CloseUI(chat);
}
