/*
 * Fills the ranking, page by page, and the reward bands. Showing the ranking registers for the
 * manager's callback and asks for the first 50 ranks; entries merged there come back through
 * ReloadDatas. A drag that ends at the bottom asks for the following ranks, and mRequestMore tells
 * ReloadDatas that the list is being continued. Hiding empties the manager's list, since its size
 * decides where the next question starts.
 */
#include "match/melee/MeleeRankPanels.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "garage/items/ItemData.h"
#include "match/Rankings.h"
#include "match/melee/MeleeFightRankManager.h"
#include "tables/helpers.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>

namespace {
constexpr std::uint32_t kPage = 50;
constexpr double kPatience = 2;  // s between two questions for more
}  // namespace

void RankDetailItem::ReloadDatas(PROTO_RANK::TRANK_PLAYER player) {
  mTData = std::move(player);
  UpdateLabel("ScoreRank", std::to_string(mTData.rank_idx));
  UpdateLabel("ScoreNum", std::to_string(mTData.rank_value));
  UpdateActive("Self", mTData.role_id == GlobalDatas::Datas().Uid);
  // The record holds only the id, rank and score that are used here; the names follow through
  // ShowRole.
  OtherRoles::Ins().GetOtherRoleInfo(mTData.role_id, {this, &RankDetailItem::ShowRole});
}

void RankDetailItem::ShowRole(const OtherRoleInfo& who) {
  if (who.roleId != mTData.role_id) return;  // the cell shows somebody else by now
  UpdateLabel("RoleName", who.about.RoleName);
  UpdateLabel("LegionName", who.about.army_name);
}

void MeleeFightRankDetailUILogic::LoadResource() {
  need("RankDetailScrollView", mScrollView);
  need("RankDetailItemGrid", mItemList);
  mScrollView->onDragFinished += {this, &MeleeFightRankDetailUILogic::DragFinished};
}

void MeleeFightRankDetailUILogic::ShowUI(const Param& param) {
  Listen(MeleeFightRankManager::Ins().OnRequestScoreRankCallBack, &MeleeFightRankDetailUILogic::ReloadDatas);
  // A flag left over from an unanswered question would make the first page keep the old scroll
  // place.
  mRequestMore = false;
  Screen::ShowUI(param);
  DepotStageEvent::SendToServerGetRankInfo(MeleeFightRankManager::kRank, 1, kPage);
}
void MeleeFightRankDetailUILogic::HideUI() {
  // From here on, an answer still under way no longer refills this panel.
  Unlisten(MeleeFightRankManager::Ins().OnRequestScoreRankCallBack, &MeleeFightRankDetailUILogic::ReloadDatas);
  MeleeFightRankManager::Ins().ClearScoreRankData();
  Screen::HideUI();
}

void MeleeFightRankDetailUILogic::ReloadDatas() {
  const MeleeFightRankManager& ranking = MeleeFightRankManager::Ins();
  const auto fill = &RankDetailItem::ReloadDatas;
  // Reading the flag also resets it, so one question for more keeps the place for one refresh.
  if (std::exchange(mRequestMore, false)) mItemList.Show(ranking.ScoreRankDataList, fill, kKeepPlace);
  else mItemList.Show(ranking.ScoreRankDataList, fill);
  UpdateActive("NobodyLabel", ranking.ScoreRankDataList.empty());
  UpdateLabel("MyRankNum", ranking.MyRankIndex ? std::to_string(ranking.MyRankIndex) : "-");
  UpdateLabel("MyScoreNum", std::to_string(ranking.MyRankScore));
}

void MeleeFightRankDetailUILogic::DragFinished() {
  const auto* row = GetMetaData<StdRank>(MeleeFightRankManager::kRank);
  const auto next = std::uint32_t(MeleeFightRankManager::Ins().ScoreRankDataList.size()) + 1;
  // With 50 entries held and a shownum of 80, next is 51 and last is min(100, 80) = 80. Without a
  // table row last is 0, which stops the question below.
  const std::uint32_t last = row ? std::min(next + kPage - 1, std::uint32_t(row->shownum)) : 0;
  // Once 100 of 100 ranks are held, next is 101 and last 100, so nothing more is asked.
  if (!mScrollView->ShowsEnd() || Clock::Now() - mRefreshTime < kPatience || last < next + 1) return;
  // Set only when a question really goes out, so refused drags don't prolong the wait.
  mRefreshTime = Clock::Now();
  mRequestMore = true;
  DepotStageEvent::SendToServerGetRankInfo(MeleeFightRankManager::kRank, next, last);
}

void MeleeFightRankRewardRewardUILogic::InitData() {
  // The bands come from a static table and are built once; later calls would otherwise append them
  // again.
  if (!mRewardDatas.empty()) return;
  for (const StdRankReward& row : GetMetaDataMap<StdRankReward>()) {
    if (row.rank_type != MeleeFightRankManager::kRank) continue;
    CommonRankData band{.CustomID = int(row.ID),
                        .TitleName = row.rank_max == row.rank_min ? std::to_string(row.rank_max)
                                                                  : Format("{0}-{1}", row.rank_max, row.rank_min)};
    for (const ItemCount& one : ReadPairs(row, "reward_item_{}_id", "reward_item_{}_count", PairRule::StopAtEmptyId))
      if (auto item = ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)))
        band.RewardItemDataList.push_back(std::move(item));
    mRewardDatas.push_back(std::move(band));
  }
  // Sorted by the row's ID, not by its ranks.
  std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
}
