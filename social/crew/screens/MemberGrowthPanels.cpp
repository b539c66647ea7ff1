/*
 * Shows what training or promotion would make of a crew member, and sends the player's wish to the
 * server. Both panels work out the member as it would become, with Learned or Promoted, and give
 * it to ShowNext, which compares it with the present one. In the level panel, each change of a
 * picker leads to OnAddDelBtnhandle, which adds up the experience and sets the goal towards which
 * OnUpdate moves the bar. The present member is only read here.
 */
#include "social/crew/screens/MemberGrowthPanels.h"

#include "base/Format.h"
#include "garage/items/ItemManager.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "ui/UIHelper.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Ink.h"

#include <algorithm>
#include <cmath>

using namespace PROTO_MEMBER;

namespace {

std::vector<PropertyChange> MemberChanges(const MemberData& now, const MemberData& next) {
  const auto before = now.GetMemberPropertyList();
  std::vector<PropertyChange> changes;
  for (const PropShowProperty& one : next.GetMemberPropertyList()) {
    // Properties are matched by the address of their row, so both lists have to refer to the same
    // table rows. One that the present member lacks starts at 0; one that only the present member
    // has is not listed.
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
                 .sign = Format("tp_denji_{0}", member.serverMember.Stage),
                 .text = member.RankName()};
  };
  growth.title = mMemberData->MemberName();
  growth.now = face(*mMemberData);
  // The caller passes an empty Stage if there is a further step, and it gets its content here.
  // Without a value, the member is at the end of this growth.
  if (growth.next) growth.next = face(next);
  growth.changes = MemberChanges(*mMemberData, next);
  ShowGrowth(std::move(growth));
}

// ---- what he learns from

void MemberNeedItem::LoadUI() {
  need("Item", mItem);
  need("Picker", mPicker, CountPicker::CountChanged{this, &MemberNeedItem::OnPicked});
}

void MemberNeedItem::Init(const std::uint32_t& item) {
  // The picker takes an int, so the count is capped before the casts: 3000000000 owned become
  // 2147483647 instead of a negative number.
  const std::uint32_t owned = std::uint32_t(std::min<std::int64_t>(ItemManager::GetItemCount(item), INT32_MAX));
  mItemdata = ItemData::CreatItemData(item, owned);
  mPicker.ReloadDatas(int(owned));
  mItem->Init(mItemdata, 0, UICommonUtil::Ink("text"));
}

void MemberNeedItem::OnPicked(std::uint32_t count) {
  mItem->Init(mItemdata, int(count), UICommonUtil::Ink(count ? "accent" : "text"));
  // Comes after the cell's own redraw; the panel then adds up all cells and may change this one
  // again through SetFull.
  AddDelbutHandler();
}

TItem MemberNeedItem::GetIitem() const { return {.ItemID = mItemdata->mItem.ItemStdID, .ItemCount = mPicker.GetItemCount()}; }

std::int64_t MemberNeedItem::Exp() const {
  const StdItem& row = *mItemdata->mItemData;
  const bool teaches = row.item_type == 1 && row.item_to_param1 == PROTO_ITEMPACK::ItemType_MemberExp;
  // An item of another kind gives nothing, however many are picked. The product is made in 64
  // bits: 100000 for each of 50000 items is 5000000000, too much for 32 bits.
  return teaches ? std::int64_t(row.item_to_param2) * mPicker.GetItemCount() : 0;
}

// ---- levels

void MemberLevelUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  mListNeedItem.OnNew([this](MemberNeedItem& cell) { cell.AddDelbutHandler = {this, &MemberLevelUpExpend::OnAddDelBtnhandle}; });
  need("LevelItems", mListNeedItem);
}

void MemberLevelUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  mListNeedItem.Show(std::vector<std::uint32_t>{16001, 16002, 16003, 16004, 16005}, &MemberNeedItem::Init);
  OnAddDelBtnhandle();
  // Puts the bar at its goal at once. Otherwise a newly shown member's bar would run there from
  // the value of the one before.
  ExpFromValue = ExpToValue;
  ShowExp();
}

std::int64_t MemberLevelUpExpend::CalculateTotalAddExp() const {
  std::int64_t exp = 0;
  mListNeedItem.Each([&exp](MemberNeedItem& cell, int) { exp += cell.Exp(); });
  return exp;
}

void MemberLevelUpExpend::OnAddDelBtnhandle() {
  const std::int64_t exp = CalculateTotalAddExp();
  const MemberData next = mMemberData->Learned(exp);
  // The first tells that the member can learn no more, the second that the picked items would
  // already lead to the highest level.
  const bool highest = mMemberData->IsMaxLevel(), full = next.IsMaxLevel();
  UpdateActive("LevelItems", !highest);
  mListNeedItem.Each([full](MemberNeedItem& cell, int) { cell.SetFull(full); });
  const std::uint32_t gain = next.serverMember.Level - mMemberData->serverMember.Level;
  UpdateLabel("LevelNow", std::to_string(mMemberData->serverMember.Level));
  UpdateLabel("AddLevel", gain ? Format("+{0}", gain) : "");
  // The whole part is the level, the fraction the way to the next one: level 7 and a quarter is
  // 7.25. At the highest level the fraction is left out.
  ExpToValue = float(next.serverMember.Level) + (full ? 0 : next.LevelShare());
  ShowNext(next, {.next = highest ? std::nullopt : std::optional<Stage>(Stage{}),
                  .price = exp ? std::optional(Items()) : std::nullopt,  // what he reads is chosen above
                  .button = L(exp ? "ID_MemberTrain" : "ID_MemberPickBooks"),
                  .finished = L("ID_MemberLevelMax")});
}

void MemberLevelUpExpend::OnUpdate(float DeltaTime) {
  constexpr float kSpeed = 6, kThere = 0.005f;
  // Comparing floats exactly works here, because the last step below sets one to the other.
  if (!mMemberData || ExpFromValue == ExpToValue) return;
  // Each frame covers a share of the way that is left. With frames of 0.05 s the share is 0.3, so
  // from 7 to 8 the bar goes to 7.3 and then 7.51. The cap of 1 keeps a long frame from running
  // past the goal.
  ExpFromValue += (ExpToValue - ExpFromValue) * std::min(1.0f, kSpeed * DeltaTime);
  // The steps get ever smaller, so the rest is skipped once it is under 0.005.
  if (std::abs(ExpToValue - ExpFromValue) < kThere) ExpFromValue = ExpToValue;
  ShowExp();
}

void MemberLevelUpExpend::ShowExp() {
  const bool full = ExpFromValue >= float(mMemberData->protoMember->max_level);
  // Only the fraction fills the line, which therefore starts again at each new level: 7.9 shows
  // 0.9 and 8.1 shows 0.1. The highest level has no fraction and would look empty, hence the 1.
  UpdateFillAmount(Find<engine::Sprite>("NextExpLine"), full ? 1 : ExpFromValue - std::floor(ExpFromValue));
}

void MemberLevelUpExpend::OnPaid() {
  SoundReplace::PlayUISound("点击升级");
  TCM_MEMBER_LEVELUP wish{.MemberID = mMemberData->serverMember.MemberID};
  mListNeedItem.Each([&wish](MemberNeedItem& cell, int) { wish.List.push_back(cell.GetIitem()); });
  NetSubsystem::Send(std::move(wish));
}

// ---- stages

void MemberStageUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  need("CardButton").click(this, &MemberStageUpExpend::OnSelectMemberCardItem);
}

void MemberStageUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  PromotionPrice price = mMemberData->StageUpPrice();
  const int others = int(MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData).size());
  // A promotion has two prices. The one with other members belongs to this button, which is hidden
  // if there is none; the one with badges goes to ShowNext.
  UpdateActive("CardButton", price.withOthers.has_value());
  UpdateLabel("CardButton", Format(L("ID_MemberSpendOthers"), others, price.others));
  // Both parts are needed: enough other members and the items that go with them.
  UpdateEnabled(Find<engine::Button>("CardButton"), others >= price.others && ItemManager::CanPay(price.withOthers));
  ShowNext(mMemberData->Promoted(), {.next = mMemberData->IsMaxRank() ? std::nullopt : std::optional<Stage>(Stage{}),
                                     .price = std::move(price.withBadges),
                                     .button = L("ID_MemberRankUp"),
                                     .finished = L("ID_MemberGradeMax")});
}

void MemberStageUpExpend::OnSelectMemberCardItem() {
  constexpr double kAnswerComes = 1;  // s
  auto others = MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData);
  const auto wanted = std::size_t(mMemberData->StageUpPrice().others);
  // Members are looked up anew at the tap, since there may be fewer than when the button was
  // drawn.
  if (others.size() < wanted) return;
  // Gives up no more than the price asks, taking the first ones of the list.
  others.resize(wanted);
  std::vector<std::string> ids;
  for (const auto& one : others) ids.push_back(one->serverMember.MemberID);
  // Keeps the ids by value, because the dialog may call it after this method has returned. The
  // button is off until ReloadDatas judges it again after a second, so a quick second tap doesn't
  // send the same members twice.
  const auto send = [this, ids] {
    UpdateEnabled(Find<engine::Button>("CardButton"), false);
    After(kAnswerComes, [this] { ReloadDatas(); });
    Send(ids);
  };
  // Members that have not grown are spent without a question; a single grown one among them is
  // enough to ask first.
  if (std::ranges::none_of(others, [](const auto& one) { return one->HasGrown(); })) return send();
  UIHelper::ShowDialog({.Desc = L("ID_MemberGradeUpTip"), .OKStr = L("ID_OK"), .OKCallback = {*this, send}, .CancelStr = L("ID_Cancel")});
}

void MemberStageUpExpend::Send(std::vector<std::string> others) {
  SoundReplace::PlayUISound("点击升级");
  NetSubsystem::Send(TCM_MEMBER_STAGEUP{.MemberID = mMemberData->serverMember.MemberID, .MemberIDs = std::move(others)});
}
