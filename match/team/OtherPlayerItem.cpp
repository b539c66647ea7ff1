#include "match/team/OtherPlayerItem.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "match/MatchRequests.h"
#include "match/team/TeamRecord.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

using PROTO_TEAM::stTeamMember;

void OtherPlayerItem::LoadUI() {
  need("InvitePlayer").click({*this, [this](const Ref<engine::Node>&) { OnInvite(); }});
  need("KickPlayer").click({*this, [this](const Ref<engine::Node>&) { DepotStageEvent::SendToServerExpelTeam(mMemberID); }});
}

void OtherPlayerItem::ReloadDatas(const stTeamMember* member) {
  UpdateActive("InvitePlayer", !member);
  UpdateActive("VehicleItem", member != nullptr);
  mMemberID = member ? std::string(member->MemberID) : "";
  if (!member) return;
  const bool own = mMemberID == GlobalDatas::Datas().Uid, captain = member->IsCaptain == 1, ready = member->IsReady == 1;
  UpdateActive("SelectFlag", own);
  UpdateActive("MastFlag", captain);
  UpdateActive("ReadyLabel", !captain && ready);
  UpdateActive("WaitLabel", !captain && !ready);
  UpdateActive("KickPlayer", !own && Team->OwnerisCaptain());
  ShowVehicle(*member, own);
  UpdateActive("ModeInfoLabel", member->EndlessRound > 0);
  UpdateLabel("ModeInfoLabel", Format(L("ID_PVEInterminable_HighestLevel"), member->EndlessRound));
  OtherRoles::Ins().GetOtherRoleInfo(mMemberID, {this, &OtherPlayerItem::UpdatePlayerinfo});
}

void OtherPlayerItem::ShowVehicle(const stTeamMember& member, bool own) {
  const auto* row = GetMetaData<StdVehicle>(member.VehicleID);
  UpdateActive("VehicleSprite", row != nullptr);
  UpdateActive("VehicleNameLabel", row != nullptr);
  UpdateActive("SelectVehicleLabel", !row && own);
  if (!row) return;
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row->item_icon));
  UpdateLabel("VehicleNameLabel", L(row->name));
}

void OtherPlayerItem::UpdatePlayerinfo(const OtherRoleInfo& who) {
  if (who.roleId == mMemberID) UpdateLabel("Playername", who.about.RoleName);  // the place may have changed hands
}
