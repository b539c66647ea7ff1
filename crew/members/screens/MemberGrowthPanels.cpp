#include "crew/members/screens/MemberGrowthPanels.h"

#include "base/Format.h"
#include "net/wait/SendOnce.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "rules/lobby/Errors.h"
#include "state/garage/items/ItemManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/rows_crew.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

using namespace PROTO_MEMBER;

namespace {

std::vector<PropertyChange> MemberChanges(const MemberData& now, const MemberData& next) {
  const auto before = now.GetMemberPropertyList();
  std::vector<PropertyChange> changes;
  for (const PropShowProperty& one : next.GetMemberPropertyList()) {
    const auto same = std::ranges::find(before, &one.Row(), [](const PropShowProperty& other) { return &other.Row(); });
    changes.push_back({&one.Row(), same == before.end() ? 0 : same->PropValue(), one.PropValue()});
  }
  return changes;
}

}  // namespace

void MemberGrowthPanel::ShowMember(MemberDataManager::Member member) {
  mMemberData = std::move(member);
  ReloadDatas();
}

void MemberGrowthPanel::ShowNext(const MemberData& next, Growth growth) {
  const auto face = [](const MemberData& member) {
    return Stage{.icon = GamePathHelper::GetMemberPath(member.protoMember->member_icon_big),
                 .quality = int(member.serverMember.Stage),
                 .sign = UICommonUtil::RankSign(member.serverMember.Stage),
                 .text = member.RankName()};
  };
  growth.title = mMemberData->MemberName();
  growth.now = face(*mMemberData);
  if (growth.next) growth.next = face(next);
  growth.changes = MemberChanges(*mMemberData, next);
  growth.what = mMemberData->serverMember.MemberID;
  growth.height = {int(mMemberData->serverMember.Stage), int(mMemberData->serverMember.Level)};
  ShowGrowth(std::move(growth));
}

// ---- MemberLevelUpExpend: raising the level

void MemberLevelUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  need("More", mLessons, PROTO_ITEMPACK::ItemType_MemberExp);
  mLessons->OnPicked = {this, &MemberLevelUpExpend::OnAddDelBtnhandle};
}

void MemberLevelUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  const auto& member = mMemberData->serverMember;
  mLessons->Show({16001, 16002, 16003, 16004, 16005},
                 StillShows(Format("{0} {1} {2}", member.MemberID, member.Level, member.Exp)));
  OnAddDelBtnhandle();
  mLessons->Jump();
}

void MemberLevelUpExpend::OnAddDelBtnhandle() {
  const std::int64_t exp = mLessons->Exp();
  const MemberData next = mMemberData->Learned(exp);
  mLessons->ShowLevel(int(mMemberData->serverMember.Level), int(next.serverMember.Level), next.LevelShare(),
                      mMemberData->protoMember->max_level);
  ShowNext(next, {.next = mMemberData->IsMaxLevel() ? std::nullopt : std::optional<Stage>(Stage{}),
                  .price = mLessons->Price(),
                  .button = L(mLessons->Price() ? "ID_MemberTrain" : "ID_MemberPickBooks"),
                  .finished = L("ID_MemberLevelMax")});
}

void MemberLevelUpExpend::OnUpdate(float DeltaTime) {
  if (mMemberData) mLessons->Update(DeltaTime);
}

void MemberLevelUpExpend::OnPaid() {
  SoundReplace::PlayUISound("点击升级");
  TCM_MEMBER_LEVELUP request{.MemberID = mMemberData->serverMember.MemberID};
  for (const ItemCount& one : mLessons->Picked())
    request.List.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  Unseen::Pays(mRoot, mLessons->Picked(), Unseen::Done(L("ID_MemberTrain")));
  mCost->Send(std::move(request));
}

// ---- MemberStageUpExpend: raising the rank

void MemberStageUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  need("CardButton").click(this, &MemberStageUpExpend::OnSelectMemberCardItem);
  mRising.Holds(Find<engine::Node>("CardButton"));
  mRising.Holds(mCost->PayButton());
}

void MemberStageUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  MemberRules::PromotionPrice price = mMemberData->StageUpPrice();
  const int others = int(MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData).size());
  UpdateActive("CardButton", price.withOthers.has_value());
  UpdateLabel("CardButton", Format(L("ID_MemberSpendOthers"), others, price.others));
  const bool can = others >= price.others && ItemManager::CanPay(price.withOthers);  // otherwise a tap says why not
  UpdateColor(GetUIComponet<engine::Label>(Find<engine::Node>("CardButton"), "Label"),
              UICommonUtil::Ink(can ? "text" : "dim"));
  const bool badges = price.withBadges.has_value();  // some are only promoted with others
  ShowNext(mMemberData->Promoted(), {.next = mMemberData->IsMaxRank() ? std::nullopt : std::optional<Stage>(Stage{}),
                                     .price = std::move(price.withBadges),
                                     .button = L("ID_MemberRankUp"),
                                     .finished = L("ID_MemberGradeMax")});
  UpdateActive("NeedItemUpgrade", badges);
}

void MemberStageUpExpend::OnSelectMemberCardItem() {
  if (ChoiceWaits()) return;
  auto others = MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData);
  const MemberRules::PromotionPrice price = mMemberData->StageUpPrice();
  const auto wanted = std::size_t(price.others);
  if (others.size() < wanted) return UIHelper::ShowToast({UICommon::TextOfRefusal(eRoom_ItemNotEnough)});
  if (!CanPayOrShowSources(price.withOthers.value_or(Items()))) return;
  others.resize(wanted);
  std::vector<std::string> ids;
  for (const auto& one : others) ids.push_back(one->serverMember.MemberID);
  const auto send = [this, ids, member = mMemberData->serverMember.MemberID] {
    if (mMemberData->serverMember.MemberID == member) Send(ids);
  };
  if (std::ranges::none_of(others, [](const auto& one) { return one->HasGrown(); })) return send();
  UIHelper::ShowDialog({.Desc = L("ID_MemberGradeUpTip"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, send},
                        .CancelStr = L("ID_Cancel")});
}

void MemberStageUpExpend::Send(std::vector<std::string> others) {
  SoundReplace::PlayUISound("点击升级");
  Unseen::Pays(mRoot, mMemberData->StageUpPrice().withOthers.value_or(Items()), Unseen::Done(L("ID_MemberRankUp")));
  mRising.Send(TCM_MEMBER_STAGEUP{.MemberID = mMemberData->serverMember.MemberID, .MemberIDs = std::move(others)});
}
