/*
 * Turns the reward table of endless mode into a list for one category. A row with a drop becomes
 * an entry that is titled and sorted by the row's ID.
 */
#include "match/endless/PVEInterminableManager.h"

#include "base/Format.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <array>

std::vector<CommonRankData> PVEInterminableManager::GetRewardList(int category) {
  // Must keep the order of enum Category: 2 reads HotTimeReward. A category outside 0 to 2 fails
  // in at().
  constexpr std::array kDrops{&StdEndlessModeReward::FirstChallengeStageReward,
                              &StdEndlessModeReward::ChallengeStageReward, &StdEndlessModeReward::HotTimeReward};
  std::vector<CommonRankData> waves;
  for (const StdEndlessModeReward& row : GetMetaDataMap<StdEndlessModeReward>()) {
    const std::int32_t drop = row.*kDrops.at(std::size_t(category));
    if (drop == 0) continue;
    CommonRankData wave{.CustomID = row.ID, .TitleName = Format(L("ID_PVEInterminable_LevelTitle"), row.ID)};
    UIHelper::SetItemDataListByStdDrop(drop, wave.RewardItemDataList, true);
    if (!wave.RewardItemDataList.empty()) waves.push_back(std::move(wave));
  }
  std::ranges::sort(waves, {}, &CommonRankData::CustomID);
  return waves;
}
