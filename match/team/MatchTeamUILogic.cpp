#include "match/team/MatchTeamUILogic.h"

#include "base/Format.h"
#include "match/MatchDatas.h"
#include "match/MatchRequests.h"
#include "match/invitations/InvitFriendsUILogic.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/jumps/UICommon.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>

using PROTO_TEAM::stTeamMember;

namespace {
constexpr double kPatience = 20;  // s that a ready team waits for its captain
constexpr std::size_t kCrowd = 4;
TeamRecord& Team() { return MatchDatas::Ins().mTeamInfodata; }

// What the team could play instead: there are two modes for teams against each other.
const StdTeamMode* OtherMode() {
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>()) {
    const bool forTeams = EMatchMode(row.battle_mode) == EMatchMode::EMatchModeNormal ||
                          EMatchMode(row.battle_mode) == EMatchMode::EMatchModeLadder;
    if (forTeams && row.mode_id != std::int64_t(Team()->StdModeID)) return &row;
  }
  return nullptr;
}
}  // namespace

bool MatchTeamUILogic::B_IsTeam() { return bool(Team()); }
bool MatchTeamUILogic::IsTeam() { return Team().IsTeam(); }
bool MatchTeamUILogic::OwnerisCaptain() { return Team().OwnerisCaptain(); }
bool MatchTeamUILogic::OwnerisReady() { return Team().OwnerisReady(); }
std::uint32_t MatchTeamUILogic::GetTeamSelectVehicleID() { return Team().Own() ? Team().Own()->VehicleID : 0; }
void MatchTeamUILogic::DemountVehicle() { DepotStageEvent::SendToServerTeamChangeVehicle(0); }

void MatchTeamUILogic::Return() {
  if (B_IsTeam()) UISubsystem::PushUIPlugin<MatchTeamUILogic>();
}

// ---- the screen

void MatchTeamUILogic::LoadResource() {
  ClosesWith("BackButton");
  need("QuitTeamButton").click(this, &MatchTeamUILogic::OnQuitTeam);
  need("ModeSelection").click(this, &MatchTeamUILogic::OnModeSelection);
  need("StarFightButton").click(this, &MatchTeamUILogic::OnStarFight);
  need("Label", mStartLabel);
  mOtherPlayerList.OnNew([this](OtherPlayerItem& place) { place.OnInvite = {this, &MatchTeamUILogic::OnInvite}; });
  need("PlayerGrid", mOtherPlayerList);
  mVehicleSeletionLogic = AddSubUI<VehicleSelectionUILogic>("UserVehicleList");
  mVehicleSeletionLogic->OnSelect = {this, &MatchTeamUILogic::SendToserverChangeVehicle};
  mBattleSellUI = AddSubUI<BattleSellUILogic>("FastBugObj");
  mTeamChatUI = AddSubUI<TeamChatUILogic>("TweenBottom");
  mInvitFriendUI = AddSubUI<InvitFriendsUILogic>("InvitFriend");
}

void MatchTeamUILogic::ShowUI(const Param& param) {
  Listen(Team().changed, &MatchTeamUILogic::OnTeam);
  Screen::ShowUI(param);
  mVehicleSeletionLogic->ShowUI({});
  mBattleSellUI->ShowUI({});
  mTeamChatUI->ShowUI({});
}
void MatchTeamUILogic::HideUI() {
  Unlisten(Team().changed, &MatchTeamUILogic::OnTeam);
  mVehicleSeletionLogic->HideUI();
  mBattleSellUI->HideUI();
  mTeamChatUI->HideUI();
  Screen::HideUI();
}

void MatchTeamUILogic::OnTeam() {
  if (Team()) ReloadDatas();
  else UISubsystem::CloseUI(this);
}

void MatchTeamUILogic::ReloadDatas() {
  const StdTeamMode* mode = Team().Mode();
  if (!mode) return;
  ++mRound;
  UpdateLabel("ModeLabel", Format("{0}   {1}/{2}", L(mode->dis_name), Team()->Members.size(), mode->team_count));
  ShowPlaces();
  const ClassLimits limits = ShowLimits();
  const bool captain = Team().OwnerisCaptain();
  UpdateLabel(mStartLabel, L(captain ? "ID_StarFighting" : Team().OwnerisReady() ? "ID_TeamReadyCancle" : "ID_TeamReady"));
  const StdTeamMode* other = captain ? OtherMode() : nullptr;
  UpdateActive("ModeSelection", other != nullptr);
  if (other) UpdateLabel("ModeSelection", Format(L("ID_SwitchMode"), L(other->dis_name)));
  mVehicleSeletionLogic->HighlightUserVehicle(VehicleDatas::Ins().GetVehicleById(int(GetTeamSelectVehicleID())));
  if (captain) JudgAllPlayerIsReady(limits);
}

// The captain stands first, then the others as they came; the rest can be filled.
void MatchTeamUILogic::ShowPlaces() {
  std::vector<const stTeamMember*> places;
  for (const stTeamMember& member : Team()->Members) places.push_back(&member);
  std::ranges::stable_partition(places, [](const stTeamMember* one) { return one->IsCaptain == 1; });
  places.resize(std::max(places.size(), std::size_t(Team().Mode()->team_count)));
  mOtherPlayerList.Show(std::move(places), &OtherPlayerItem::ReloadDatas);
}

ClassLimits MatchTeamUILogic::ShowLimits() {
  constexpr std::array<std::pair<const char*, const char*>, 4> kLabels{{{"LimitItem", "ID_Razi"},
                                                                        {"LimitItem1", "ID_Vavova"},
                                                                        {"LimitItem2", "ID_Helicopter"},
                                                                        {"LimitItem3", "ID_VehicleArtillery"}}};
  std::vector<std::uint32_t> vehicles;
  for (const stTeamMember& member : Team()->Members) vehicles.push_back(member.VehicleID);
  const ClassLimits limits = ClassLimitsOf(Team()->StdModeID, vehicles);
  UpdateActive("Limits", limits.limited);
  for (std::size_t i = 0; i < kLabels.size(); ++i) {
    const ClassLimits::Of& one = limits.classes[i];
    const std::string count = Format(one.Met() ? "[99ff00]{0}[-]" : "[ff3300]{0}[-]", one.count);
    UpdateLabel(kLabels[i].first, L(kLabels[i].second) + " " + Format(L("ID_TeamVehicleLimit"), one.min, one.max, count));
  }
  return limits;
}

// Nobody lets a large team wait that is ready.
void MatchTeamUILogic::JudgAllPlayerIsReady(const ClassLimits& limits) {
  const auto& members = Team()->Members;
  const auto ready = [](const stTeamMember& one) { return one.IsCaptain == 1 || (one.IsReady == 1 && one.VehicleID != 0); };
  if (members.size() < kCrowd || !limits.Met() || !std::ranges::all_of(members, ready)) return;
  UIHelper::ShowToast({.mDesc = L("ID_MatchTeamReadyTip"), .mColor = {1, 1, 1, 1}});
  After(kPatience, [this, round = mRound] { GiveUpTeam(round); });
}
void MatchTeamUILogic::GiveUpTeam(int round) {
  if (round != mRound || !Team().OwnerisCaptain()) return;
  DepotStageEvent::SendToServerExitTeam();
  UIHelper::ShowToast({.mDesc = L("ID_TeamLeaderKicked"), .mColor = {1, 1, 1, 1}});
}

// ---- what he does

void MatchTeamUILogic::OnStarFight() {
  ++mRound;
  if (Team().OwnerisCaptain()) DepotStageEvent::SendToServerTeamMatchEnter();
  else DepotStageEvent::SendToServerTeamReady();
}
void MatchTeamUILogic::OnQuitTeam() { DepotStageEvent::SendToServerExitTeam(); }
void MatchTeamUILogic::OnModeSelection() {
  const StdTeamMode* other = OtherMode();
  if (!other) return;
  const bool ladder = EMatchMode(other->battle_mode) == EMatchMode::EMatchModeLadder;
  if (ladder && !UICommon::FunctionUnlockPrompt(std::int32_t(FunctionType::HighLadderBattle))) return;
  DepotStageEvent::SendToServerTeamChangeMode(std::uint32_t(other->mode_id));
}
void MatchTeamUILogic::OnInvite() { PushUIBase(mInvitFriendUI); }

void MatchTeamUILogic::SendToserverChangeVehicle(VehicleDatas::Vehicle vehicle) {
  if (!vehicle) return;
  if (Team().OwnerisReady() && !Team().OwnerisCaptain()) {
    UIHelper::ShowToast({.mDesc = L("ID_ChangeVehicleReadyTip"), .mColor = {1, 1, 1, 1}});
    return ReloadDatas();  // the list shows the old one again
  }
  DepotStageEvent::SendToServerTeamChangeVehicle(std::uint32_t(vehicle->Id()));
}
