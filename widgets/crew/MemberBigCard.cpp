/*
 * Fills crew member cards and handles their taps. LoadUI binds the two grids, which ReloadDatas
 * then fills with properties and bonuses next to the member's own texts and pictures. The derived
 * cards call the base LoadUI and add their buttons, which send a request or pass the member to a
 * callback.
 */
#include "widgets/crew/MemberBigCard.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "tables/rows_crew.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "widgets/growth/Risen.h"
#include "widgets/tips/TipData.h"

#include <algorithm>

void ShowMemberStars(const Ref<engine::Node>& card, const StdMember& row) {
  // Sets all five sprites each time, so a reused card loses surplus stars: a memberstar of 3 shows
  // S1 to S3 and hides S4 and S5.
  for (int star = 1; star <= 5; ++star) {
    const auto sprite = UIBinding::GetUIComponet<engine::Sprite>(card, Format("S{0}", star));
    UISetters::UpdateSprite(sprite, row.StarColour == 1 ? "member_card_star2" : "member_card_star");
    UISetters::UpdateActive(sprite, star <= row.memberstar);
  }
}

std::string SmallFaceOf(const StdMember& row) {
  // Falls back to the big picture for members without a small one.
  return GamePathHelper::GetMemberPath(row.member_icon_small.empty() ? row.member_icon_big : row.member_icon_small);
}

void MemberBuffer::LoadUI() { AddWidgetPressCallback(RootObj, {this, &MemberBuffer::OnHold}); }

void MemberBuffer::OnHold(Ref<engine::Node>, bool held) {
  if (!held) return UISubsystem::HideotherTip();
  // Uses the strings that Show has stored, so the tip matches the bonus that the cell shows now.
  ShowSkillTip(RootObj, mIcon, mName, mValue);
}

void MemberBuffer::Show(const UnLockMemberBufferStruct& bonus, int stage, const std::string& member) {
  mName = bonus.LockPsp.PropName();
  mValue = bonus.LockPsp.AttrFormatValueUI();
  mIcon = GamePathHelper::GetBufferIcon(bonus.LockPsp.Row().AttrIcon);
  UpdateTexture("BufferIcon", mIcon);
  UpdateLabel("PropertyLabel", mValue);
  UpdateLabel("PropertyName", mName);
  UpdateSprite("QuatilyLev", UICommonUtil::RankSign(bonus.LockLevel));
  // Reaching the level is enough: at stage 3 a bonus with LockLevel 3 is clear and one with 4 is
  // dark.
  UpdateActive("Mask", stage < bonus.LockLevel);
  ShowRisen(Part<engine::Node>("RisenLight"), member, {stage >= bonus.LockLevel});
}

void MemberBigCard::LoadUI() {
  need("PGrid", mPropertyItems);
  need("BGrid", mListBufferItem);
}

void MemberBigCard::ReloadDatas(MemberDataManager::Member member) {
  mTData = std::move(member);
  // An empty member is stored, but the widgets keep their previous content.
  if (!mTData) return;
  const StdMember& row = *mTData->protoMember;
  const int stage = int(mTData->serverMember.Stage);
  RootObj->name = Format("Member{0}", row.memberid);  // scripts and the guide look it up by this name
  UpdateTexture("MemberTexture", GamePathHelper::GetMemberPath(row.member_icon_big));
  UpdateSprite("QualitySprite", UICommonUtil::GetMemberQuitilyBigByRank(stage, 1));
  UpdateSprite("MemberType", UICommonUtil::GetMemberType(row.ship_type, row.membertype));
  UpdateActive("SpecialSprite", row.member_sign == 1);
  UpdateLabel("MemberTypeLabel", mTData->MemberTypeName());
  UpdateLabel("MebmerName", mTData->MemberName());
  UpdateLabel("MemberLev", Format(L("ID_Lv"), mTData->serverMember.Level));
  ShowMemberStars(RootObj, row);
  mPropertyItems.Show(mTData->GetMemberPropertyList(),
                      [](ValueRow& cell, const PropShowProperty& one) { cell.Show(one); });
  constexpr std::size_t kRoom = 5;  // all of them are in the details
  auto bonuses = mTData->GetMemberUnlockPropertyList();
  // The minimum keeps the iterator in range: of 8 bonuses the last 3 go, while with 3 bonuses the
  // range is empty and nothing is erased.
  bonuses.erase(bonuses.begin() + std::ptrdiff_t(std::min(bonuses.size(), kRoom)), bonuses.end());
  mListBufferItem.Show(std::move(bonuses),
                       [stage, id = mTData->serverMember.MemberID](
                           MemberBuffer& cell, const UnLockMemberBufferStruct& bonus) { cell.Show(bonus, stage, id); });
  // A possible promotion is marked just for members who are selected; a possible replacement is
  // marked regardless of that.
  UpdateActive("RedSprite", mTData->bCanReplaceMember() || (mTData->serverMember.Select && mTData->bMemberISStageup()));
}

void MemberCandidate::LoadUI() {
  // Binds the grids that the inherited ReloadDatas fills; without it they would have no layout
  // object.
  MemberBigCard::LoadUI();
  need("ReplaceButton").click(this, &MemberCandidate::OnClickReplace);
}

void MemberCandidate::OnClickReplace() {
  // Nothing changes on the card here. It needs to hold a member by the time of the tap.
  NetSubsystem::Send(PROTO_MEMBER::TCM_MEMBER_SELECT{.MemberID = mTData->serverMember.MemberID});
}

void MemberLeaveCard::LoadUI() {
  MemberBigCard::LoadUI();
  // The constructor makes the card as a whole not clickable, so these two widgets take the taps:
  // one selects the member, the other ticks them.
  need("Card").click(this, &MemberLeaveCard::OnSelectThisMember);
  need("CheckBox").click(this, &MemberLeaveCard::OnSelectDismiss);
}
