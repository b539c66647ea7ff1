/*
 * Shows the items won in a battle, either at once or one after the other. `Take` binds the widgets
 * and has to come first; `Show` fills the cells and rewinds, `Begin` starts the playback, and
 * `Update` moves it on by the time passed. `mPlayIndex` is the next item to appear, and
 * `mTickPlay` the wait before it.
 */
#include "battle/results/RewardReveal.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/setters.h"

#include <utility>

namespace {
constexpr float kTickTime = 0.25f, kLastSeen = 1;  // s from one item to the next; from the last back to the first
}

std::string WhyNoItems(const PROTO_ARENA_LOGIC::TRoleReport& own, std::string_view usually) {
  const bool left = BattleReportDataManager::Ins().HasForfeited(own);
  // The first reason that applies wins: having left counts before missing fuel, and that before
  // `robot`.
  return L(left ? "ID_LeftIsLost" : own.noFule ? "ID_NoFightReward" : own.robot ? "ID_FightNoRewardTip2" : usually);
}

std::vector<PROTO_ARENA_LOGIC::TItemReward> KnownItems(std::vector<PROTO_ARENA_LOGIC::TItemReward> items) {
  std::erase_if(items, [](const auto& item) { return !GetMetaData<StdItem>(item.itemId); });
  return items;
}

void RewardReveal::Take(const Ref<engine::Node>& list) {
  mItems.Take(list);
  mView = list->Get<engine::ScrollView>();
  mGrid = list->GetBelow<engine::Grid>();
}

std::string RewardReveal::Show(const PROTO_ARENA_LOGIC::TRoleReport& own, bool atOnce, ItemRemark remark) {
  const auto all = ObtainItemData::CreatObtainItemData();
  // Rewards are left out in these two cases, so the list is empty and the reason is returned
  // instead.
  if (!own.noFule && !own.robot)
    for (const auto& reward : own.itemRewards) all->Add(ItemData::Received(reward, reward.itemId, reward.count));
  all->RankSort();
  mPlayin = false;
  mPlayIndex = 0;
  const auto fill = [atOnce, remark = std::move(remark)](PublicBattleResultItemUI& cell,
                                                         const std::shared_ptr<ItemData>& item) {
    cell.Init(item, PublicItemUI::kPlainCount, {1, 1, 1, 1});
    if (!remark.text.empty() && item->ItemStdID() == remark.item)
      UISetters::UpdateLabel(cell.GetItemObj(), "ItemName",
                             Format("{0}\n{1}", L(item->mItemData->item_name), remark.text));
    cell.SetActive(atOnce);
  };
  mItems.Show(all->ItemList, fill);
  if (!all->ItemList.empty()) return {};
  return WhyNoItems(own, "ID_BattleNoItems");
}

void RewardReveal::Begin() {
  mPlayin = true;
  // With no wait left, the first item appears at the next `Update`.
  mTickPlay = 0;
}

void RewardReveal::Update(float seconds) {
  if (!mPlayin || (mTickPlay -= seconds) > 0) return;
  PlayNext();
  // Three items come at about 0, 0.25 and 0.5 s. One second after the last, a further call scrolls
  // back and stops.
  mTickPlay = mPlayIndex < mItems.Count() ? kTickTime : kLastSeen;
}

void RewardReveal::PlayNext() {
  if (mPlayIndex >= mItems.Count()) {
    mPlayin = false;
    return mView->SpringTo({});
  }
  mItems.Each([next = mPlayIndex](PublicBattleResultItemUI& cell, int index) {
    if (index == next) cell.Play();
  });
  // Follows `Play`, so that the new cell has its place before the view scrolls. With cells 100
  // high, the third item scrolls to 200.
  UISetters::UpdateGridReposition(mGrid);                   // the grid leaves out hidden items
  mView->SpringTo({0, mGrid->cell.y * float(mPlayIndex)});  // to the end, where the new one is
  ++mPlayIndex;
  SoundReplace::PlayUISound(mSound);
}

void RewardReveal::Hide() {
  mPlayin = false;
  mItems.Each([](PublicBattleResultItemUI& cell, int) { cell.HideParticleobj(); });
}
