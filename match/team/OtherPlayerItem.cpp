/*
 * Draws one place in a team's room: an invitation button while it is empty, otherwise the member
 * with their state, vehicle and progress. ReloadDatas shows at once what the team's record holds
 * and asks for the player's summary; UpdatePlayerinfo adds the name, flag and rank from it.
 * mMemberID links the two, so a summary for someone who no longer has this place is dropped.
 * ShowState runs in both steps, because it draws on the record as well as the summary.
 */
#include "match/team/OtherPlayerItem.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "io/voice/VoiceSign.h"
#include "match/team/VehicleRange.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "state/match/MatchRequests.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/people/FriendDataManager.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <utility>

using PROTO_TEAM::stTeamMember;

void OtherPlayerItem::LoadUI() {
  need("InvitePlayer").click({*this, [this](const Ref<engine::Node>&) { OnInvite(); }});
  need("VehicleItem").click({*this, [this](const Ref<engine::Node>&) { OnTap(*this); }});
  // Reads mMemberID when the button is clicked, so this one handler serves whoever has the place
  // by then.
  need("KickPlayer").click({*this, [this](const Ref<engine::Node>&) { AskToExpel(mMemberID); }});
}

// The dialog's callback holds its own copy of the id. The caller's mMemberID may change while the
// question is open, and the answer must still concern the player it named. Without a summary, the
// name in the question is empty.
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
  // Has to be set before the calls below, since ShowState and UpdatePlayerinfo read it. An empty
  // place gets an empty id, which no longer matches the summary of the last member.
  mMemberID = member ? std::string(member->MemberID) : "";
  // Stands before the return so that an empty place passes 0, instead of following the voice of
  // the member who was here.
  VoiceSign::Follow(RootObj, member ? member->unNumID : 0);
  if (!member) return;
  const bool own = mMemberID == GlobalDatas::Datas().Uid;
  UpdateActive("SelectFlag", own);
  ShowState(*member);
  UpdateActive("KickPlayer", !own && Team->OwnerisCaptain());
  ShowVehicle(*member, own);
  // Comes last because UpdatePlayerinfo refines what was drawn above: it calls ShowState again,
  // now with the level and state from the summary.
  OtherRoles::Ins().GetOtherRoleInfo(mMemberID, {this, &OtherPlayerItem::UpdatePlayerinfo});
}

// The player's own level may just have risen; those of others are as old as their summaries. 0: unknown.
std::uint32_t OtherPlayerItem::LevelOf(const std::string& role) {
  if (role == GlobalDatas::Datas().Uid) return GlobalDatas::Datas().Militaryrank();
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  // A record may exist before its summary has been fetched. Its level isn't used then, and 0 keeps
  // ShowState from calling the player's rank too low.
  return who && who->IsGetRoleInfo ? who->about.Level : 0;
}

// Their level, and how far they have come in this mode.
std::string OtherPlayerItem::Experience(const stTeamMember& member, const OtherRoleInfo& who) const {
  const auto mode = Team->Mode() ? EMatchMode(Team->Mode()->battle_mode) : EMatchMode();
  const bool mission = mode == EMatchMode::EMatchModePVEEscort || mode == EMatchMode::EMatchModePVEDefend;
  // Other servers send these two in all modes. Or they don't count the victories by mission, but only all together.
  std::vector<std::uint32_t> victories = member.PveFightCount;
  // Fewer than three counts can't fill the text for the three difficulties, so those of the
  // summary replace them all. Without a summary the list stays short, and the check below leaves
  // the victories out.
  if (victories.size() < 3 && who.IsGetRoleInfo)
    victories = {who.about.pve_count_d1, who.about.pve_count_d2, who.about.pve_count_d3};
  // Drops the member's rounds in other modes, where they would say nothing about the battle ahead.
  const std::uint32_t waves = mode == EMatchMode::EMatchModeInfinite ? member.EndlessRound : 0;
  const std::uint32_t level = LevelOf(mMemberID);
  const std::string now = level > 0 ? Format(L("ID_Lv"), level) : "";
  if (mission && victories.size() >= 3)
    return Format("{0}   {1}", now, Format(L("ID_PveCompletTimes"), victories[0], victories[1], victories[2]));
  return waves > 0 ? Format("{0}   {1}", now, Format(L("ID_PVEInterminable_HighestLevel"), waves)) : now;
}

// Shows the first of these that applies: why the player can't fight, that they fight or aren't ready, captain, ready.
void OtherPlayerItem::ShowState(const stTeamMember& member) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mMemberID);
  // An unknown level, 0, passes the test below. With a least rank of 10, a level of 7 shows the
  // demand for rank 10, while 0 goes on to the next reason.
  const std::uint32_t least = Team->LeastRank(), level = LevelOf(mMemberID);
  std::string waits;
  if (FriendDataManager::Ins().IsAway(mMemberID))
    waits = L("ID_TeamAway");
  else if (level > 0 && level < least)
    waits = Format(L("ID_FromRank"), least);
  else if (!GlobalDatas::Datas().IsSelf(mMemberID) && who && who->State() == PersonState::Fights)
    waits = L("ID_InBattle");
  else if (member.IsCaptain != 1 && member.IsReady != 1)
    waits = L("ID_TeamNotReady");
  // Exactly one of the label and the two signs is visible. A captain with a reason to wait loses
  // the captain's sign to that reason, and a captain is never shown as not ready, since IsReady
  // isn't asked of them.
  UpdateLabel("WaitLabel", waits);
  UpdateActive("WaitLabel", !waits.empty());
  UpdateActive("MastFlag", waits.empty() && member.IsCaptain == 1);
  UpdateActive("ReadyLabel", waits.empty() && member.IsCaptain != 1);
}

void OtherPlayerItem::ShowVehicle(const stTeamMember& member, bool own) {
  const auto* row = GetMetaData<StdVehicle>(member.VehicleID);
  UpdateActive("VehicleSprite", row != nullptr);
  UpdateActive("VehicleNameLabel", row != nullptr);
  // Without a known vehicle, the player is asked to select one, while for others the effect below
  // shows that they are still choosing.
  UpdateActive("SelectVehicleLabel", !row && own);
  UpdateActive("GradeLabel", row != nullptr);
  // Runs even without a vehicle, so that the signs don't keep those of an earlier one. A rank of 0
  // is raised to 1, the lowest that is shown.
  VehicleSigns(RootObj).Show(member.VehicleID, int(std::max(member.VehicleRank, 1u)));
  UIHelper::PlayParticles(GetUIGameObject(RootObj, "Choosing"), !row && !own);
  if (!row) return;
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row->item_icon));
  UpdateLabel("VehicleNameLabel", L(row->name));
  // While the team has no mode, each vehicle counts as admitted.
  const bool admitted = !Team->Mode() || HasVehicleFor(*Team->Mode(), member);
  // Scores are kept in tenths: 235 is shown as 23.5. The colour tells whether the mode admits the
  // vehicle.
  UpdateLabel(Find<engine::Label>("GradeLabel"), GameUtil::Localized(float(member.VehicleScore) / 10),
              UICommonUtil::Ink(admitted ? "accent" : "bad"));
}

void OtherPlayerItem::UpdatePlayerinfo(const OtherRoleInfo& who) {
  if (who.roleId != mMemberID) return;  // another player has taken the place
  UpdateLabel(Find<engine::Label>("Playername"), std::string(who.about.RoleName),
              UICommonUtil::Ink(GlobalDatas::Datas().IsSelf(mMemberID) ? "accent" : "text"));
  UpdateTexture("FlagSprite", UICommonUtil::CountryFlagPicture(int(who.about.country)));
  // Battles against players have tiers; where there are none, the military rank tells more.
  const auto mode = Team->Mode() ? EMatchMode(Team->Mode()->battle_mode) : EMatchMode::EMatchModeNormal;
  // Without a mode the team counts as a normal one, so the ladder's sign is preferred. The two
  // signs exclude each other, and a player without a ladder rank shows neither in these modes.
  const bool rank = mode != EMatchMode::EMatchModeNormal && mode != EMatchMode::EMatchModeLadder;
  UpdateActive("Military", rank);
  UpdateTexture("Military", UICommonUtil::MilitaryRankPicture(who.about.Level));
  UpdateActive("Ladder", who.HasLadder() && !rank);
  // The icon for teams needs both the season's setting and a team with others in it; otherwise the
  // player's own rank is shown.
  UpdateTexture("Ladder", GamePathHelper::GetIconPath(SeasonDataManager::Ins().IsSingleOrTeam && Team->IsTeam()
                                                          ? who.rank_TeamSportIcon()
                                                          : who.rank_SportIcon()));
  TitleHeadControl(RootObj).ReloadTitleData(GetMetaData<StdTitle>(who.about.title));
  mSets.Show(GetUIGameObject(RootObj, "SetSigns"), who.about.colloctions);
  // The summary may arrive after the member has left the record. What follows needs the record, so
  // it is skipped then.
  const stTeamMember* member = Team->Member(mMemberID);
  if (!member) return;
  // The summary may change the result: a level that was unknown can now prove too low, or the
  // player may turn out to be in a battle.
  ShowState(*member);
  UpdateLabel("ModeInfoLabel", Experience(*member, who));
}
