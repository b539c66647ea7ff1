/*
 * Shows the ranking of the selected tower floor and the rewards for its places. ShowUI empties the
 * list and requests the first places; each answer is merged into mPlaces, from which Show rebuilds
 * the whole list. Scrolling to the end requests the places that follow.
 */
#include "activities/tower/TOCRankUILogic.h"

#include "base/Clock.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "engine/ui/scroll/scroll_view.h"
#include "state/activities/tower/TowerFloor.h"
#include "state/match/Rankings.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>
#include <vector>

void ToCRankItem::ReloadDatas(RankBoard::Entry entry) {
  // Read before the entry is moved away. A score of 0 stands for no time and is shown as a dash.
  const std::uint32_t seconds = entry.score;
  RankRow::ReloadDatas(std::move(entry));
  UpdateLabel("ValueLabel", seconds ? GameUtil::FormatTimerToStringClockFixed(seconds) : "–");
}

void TowerRankRewards::InitData() {
  mRewardDatas.clear();
  const StdClimbingTower* floor = TowerFloor::Selected();
  for (const StdClimbingTowerrank& row : GetMetaDataMap<StdClimbingTowerrank>())
    if (floor && row.StdClimbingTowerId == floor->ID)
      mRewardDatas.push_back(RankBand(int(row.ID), row.RANKUpperLimit, row.RANKLowerLimit,
                                      ReadPairs(row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId)));
  std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
}

void TOCRankUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ScrollView", mView);
  // A scroll can end in both ways, and the pause in AskForMore keeps the two events from sending
  // two requests.
  mView->onDragFinished += {this, &TOCRankUILogic::AskForMore};
  mView->onStoppedMoving += {this, &TOCRankUILogic::AskForMore};
  need("UIwrapGrid", mRankWrap);
  need("SelfRankItem", mOwnerRank);
  mAwardWrap = AddSubUI<TowerRankRewards>("RewardGrid");
}

void TOCRankUILogic::ShowUI(const Param& param) {
  constexpr std::uint32_t kPlaces = 200;
  Listen(Rankings::Ins().OnReceiveClimbTowerRankResult, &TOCRankUILogic::OnReceiveClimbTowerRankResult);
  Screen::ShowUI(param);
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  mAwardWrap->ShowUI({});
  mPlaces.clear();
  Show({});
  // Show has just switched the label on for the empty list. Nobody should read it before the
  // answer is there.
  UpdateActive("NobodyLabel", false);
  DepotStageEvent::SendToServerGetClimbTowerRankInfo(std::uint32_t(floor->ID), 1, kPlaces);
}
void TOCRankUILogic::HideUI() {
  mAwardWrap->HideUI();
  Screen::HideUI();
}

void TOCRankUILogic::OnReceiveClimbTowerRankResult(const PROTO_RANK::TSM_RANK_CLIMB_TOWER& message) {
  const StdClimbingTower* floor = TowerFloor::Selected();
  // Drops an answer for a floor that is no longer the selected one.
  if (floor && std::uint32_t(floor->ID) == message.level_id) Show(message);
}

// Behind the last place that has come.
void TOCRankUILogic::AskForMore() {
  constexpr double kPause = 2;  // s between two requests
  constexpr std::uint32_t kFurther = 50;
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor || mPlaces.empty() || !mView->ShowsEnd() || Clock::Now() - mAsked < kPause) return;
  mAsked = Clock::Now();
  // The map is ordered by place, so its last key is the furthest place. If that is 200, the
  // request asks for 201 to 250.
  const std::uint32_t last = mPlaces.rbegin()->first;
  DepotStageEvent::SendToServerGetClimbTowerRankInfo(std::uint32_t(floor->ID), last + 1, last + kFurther);
}

void TOCRankUILogic::Show(const PROTO_RANK::TSM_RANK_CLIMB_TOWER& message) {
  // Decided before the merge fills the map: the first places start a new list, while later ones
  // keep the player's scroll position.
  const WrapReload place = mPlaces.empty() ? WrapReload() : kKeepPlace;
  // A place that is sent again replaces its old entry and doesn't appear twice.
  for (RankBoard::Entry& one : RankBoard::Read(message.player_list)) mPlaces[one.place] = std::move(one);
  std::vector<RankBoard::Entry> all;
  for (const auto& [place, one] : mPlaces) all.push_back(one);
  UpdateActive("NobodyLabel", all.empty());
  mRankWrap.Show(std::move(all), &ToCRankItem::ReloadDatas, place);
  mOwnerRank->ReloadDatas({std::string(GlobalDatas::Datas().Uid), message.rank_value, message.rank_idx});
}
