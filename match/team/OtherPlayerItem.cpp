#include "match/team/OtherPlayerItem.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "io/voice/VoiceSign.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "state/match/MatchRequests.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/TitleHeadControl.h"

#include <algorithm>
#include <utility>

using PROTO_TEAM::stTeamMember;

void OtherPlayerItem::LoadUI() {
  need("InvitePlayer").click({*this, [this](const Ref<engine::Node>&) { OnInvite(); }});
  need("VehicleItem").click({*this, [this](const Ref<engine::Node>&) { OnTap(*this); }});
  need("KickPlayer").click({*this, [this](const Ref<engine::Node>&) { AskToExpel(mMemberID); }});
}

void AskToExpel(const std::string& role) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  UIHelper::PushDialog({.Desc = Format(L("ID_TeamKickAsk"), who ? std::string(who->about.RoleName) : ""),
                        .OKStr = L("ID_TeamKick"),
                        .OKCallback = [role] { DepotStageEvent::SendToServerExpelTeam(role); },
                        .CancelStr = L("ID_Cancel")});
}

void OtherPlayerItem::ReloadDatas(const stTeamMember* member) {
  UpdateActive("InvitePlayer", !member);
  UpdateActive("VehicleItem", member != nullptr);
  mMemberID = member ? std::string(member->MemberID) : "";
  VoiceSign::Follow(RootObj, mMemberID);
  if (!member) return;
  const bool own = mMemberID == GlobalDatas::Datas().Uid;
  UpdateActive("SelectFlag", own);
  ShowState(*member);
  UpdateActive("KickPlayer", !own && Team->OwnerisCaptain());
  ShowVehicle(*member, own);
  const auto& victories = member->PveFightCount;
  UpdateActive("ModeInfoLabel", member->EndlessRound > 0 || victories.size() == 3);
  UpdateLabel("ModeInfoLabel", victories.size() == 3
                                   ? Format(L("ID_PveCompletTimes"), victories[0], victories[1], victories[2])
                                   : Format(L("ID_PVEInterminable_HighestLevel"), member->EndlessRound));
  OtherRoles::Ins().GetOtherRoleInfo(mMemberID, {this, &OtherPlayerItem::UpdatePlayerinfo});
}

// Shows the first of these that applies: why the player can't fight, that they fight or aren't ready, captain, ready.
// The server tells of friends only when a battle ends.
void OtherPlayerItem::ShowState(const stTeamMember& member) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mMemberID);
  const std::uint32_t least = Team->LeastRank();
  std::string waits;
  if (FriendDataManager::Ins().IsAway(mMemberID))
    waits = L("ID_TeamAway");
  else if (who && who->IsGetRoleInfo && who->about.Level < least)
    waits = Format(L("ID_FromRank"), least);
  else if (FriendDataManager::Ins().IsFriend(mMemberID) && who && who->State() == PersonState::Fights)
    waits = L("ID_InBattle");
  else if (member.IsCaptain != 1 && member.IsReady != 1)
    waits = L("ID_TeamNotReady");
  UpdateLabel("WaitLabel", waits);
  UpdateActive("WaitLabel", !waits.empty());
  UpdateActive("MastFlag", waits.empty() && member.IsCaptain == 1);
  UpdateActive("ReadyLabel", waits.empty() && member.IsCaptain != 1);
}

void OtherPlayerItem::ShowVehicle(const stTeamMember& member, bool own) {
  const auto* row = GetMetaData<StdVehicle>(member.VehicleID);
  UpdateActive("VehicleSprite", row != nullptr);
  UpdateActive("VehicleNameLabel", row != nullptr);
  UpdateActive("SelectVehicleLabel", !row && own);
  for (const char* about : {"LevelSprite", "GradeLabel"}) UpdateActive(about, row != nullptr);
  if (!row) return;
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row->item_icon));
  UpdateLabel("VehicleNameLabel", L(row->name));
  UpdateSprite("LevelSprite", Format("tp_denji_{0}", std::max(member.VehicleRank, 1u)));
  UpdateLabel("GradeLabel", GameUtil::Localized(float(member.VehicleScore) / 10));
}

void OtherPlayerItem::UpdatePlayerinfo(const OtherRoleInfo& who) {
  if (who.roleId != mMemberID) return;  // another player has taken the place
  UpdateLabel("Playername", who.about.RoleName);
  UpdateTexture("FlagSprite",
                GamePathHelper::GetCountryFlagIcon(UICommonUtil::GetCountryFlagIcon(int(who.about.country), 3)));
  // The guild war knows military ranks, the other modes grades.
  const bool war = Team->Mode() && std::cmp_equal(Team->Mode()->battle_mode, LegionWarManger::kMode);
  UpdateActive("Military", war);
  UpdateTexture("Military", GamePathHelper::GetMilitaryIcon(UICommonUtil::GetMilitaryRankIcon(who.about.Level)));
  UpdateActive("Ladder", who.HasLadder() && !war);
  UpdateTexture("Ladder", GamePathHelper::GetIconPath(SeasonDataManager::Ins().IsSingleOrTeam && Team->IsTeam()
                                                          ? who.rank_TeamSportIcon()
                                                          : who.rank_SportIcon()));
  TitleHeadControl(RootObj).ReloadTitleData(GetMetaData<StdTitle>(who.about.title));
  mSets.Show(GetUIGameObject(RootObj, "SetSigns"), who.about.colloctions);
  if (const stTeamMember* member = Team->Member(mMemberID)) ShowState(*member);
}
