/*
 * Answers questions about a season's passes from the tables: the rewards of each level, the
 * experience it takes, what an offer brings and costs, and when a task is over. Nothing is stored
 * between calls. An offer's kind follows from BuyType and SetType together, so the checks for
 * honour decide the levels and prices, too.
 */
#include "rules/activities/PassLevels.h"

#include "base/Number.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

std::vector<const StdBattlepassAward*> PassLevels::RewardsOf(std::int64_t set, Track track) {
  std::vector<const StdBattlepassAward*> rewards;
  for (const StdBattlepassAward& row : GetMetaDataMap<StdBattlepassAward>())
    if (row.BattlepassSeasonID == set && row.Type == track) rewards.push_back(&row);
  std::ranges::sort(rewards, {}, &StdBattlepassAward::Level);
  return rewards;
}

Items PassLevels::ItemsOf(const StdBattlepassAward& reward) {
  return ReadPairs(reward, "Reward{}", "RewardNum{}", PairRule::SkipEmptyIds);
}

// Looks at both tracks; a set without rewards gives 0.
std::int64_t PassLevels::Highest(std::int64_t set) {
  std::int64_t highest = 0;
  for (const StdBattlepassAward& row : GetMetaDataMap<StdBattlepassAward>())
    if (row.BattlepassSeasonID == set) highest = std::max<std::int64_t>(highest, row.Level);
  return highest;
}

std::int64_t PassLevels::ExperienceOf(PassKind kind, std::int64_t level) {
  if (kind == PassKind::Career) {
    const auto* row = GetMetaData<StdRecordExp>(level);
    return row ? row->Exp : 0;
  }
  const auto* row = GetMetaData<StdBattlepassExp>(level);
  return row ? row->Exp : 0;
}

static bool IsHonourAlone(const StdBattlepassBuy& offer) { return PassLevels::IsHonour(offer) && offer.SetType == 0; }

// An offer for levels brings at least one, even if its row doesn't say how many.
std::int64_t PassLevels::LevelsOf(const StdBattlepassBuy& offer) {
  // Must come before the minimum of one level, which is only meant for offers of levels. Honour
  // with levels brings exactly LevelNum.
  if (IsHonourAlone(offer)) return 0;
  return IsHonour(offer) ? offer.LevelNum : std::max(1, offer.LevelNum);
}

// The honour of the career is, whatever else its row says.
bool PassLevels::IsForPlayMoney(const StdBattlepassBuy& offer) {
  return !offer.MoneyType || (PassKind(offer.StdBattlepassType) == PassKind::Career && IsHonourAlone(offer));
}

Items PassLevels::PriceOf(const StdBattlepassBuy& offer, std::int64_t count) {
  if (IsForPlayMoney(offer)) return {};
  // Price2 replaces Price1 whenever it is filled in. With "1,280" and a count of 3 the player pays
  // 3840.
  const std::int64_t price = AmountOf(offer.Price2.empty() ? offer.Price1 : offer.Price2);
  return {{MoneyItem(std::uint32_t(offer.MoneyType)), price * count}};
}

// Takes the text by value because it strips commas and spaces from it. Text that still isn't a
// number gives 0.
std::int64_t PassLevels::AmountOf(std::string price) {
  std::erase_if(price, [](char c) { return c == ',' || c == ' '; });
  return ReadNumber<std::int64_t>(price).value_or(0);
}

bool PassLevels::IsHonour(const StdBattlepassBuy& offer) { return offer.BuyType == 0; }
bool PassLevels::IsForLevels(const StdBattlepassBuy& offer) { return offer.BuyType == 1; }
bool PassLevels::HasCount(const StdBattlepassBuy& offer) {
  return !IsHonour(offer) && offer.SetType == 0 && offer.LevelNum == 1 && offer.MoneyType;
}
bool PassLevels::IsLimited(const StdBattlepassBuy& offer) { return IsForLevels(offer) && offer.LimitType == 1; }

int PassLevels::WeekOf(const StdTaskBattlePass& task) {
  constexpr int kWeekly = 2;  // BattlePassTaskType: 101 and 102, 201 to 204
  // 203 is week 3, while 101 has another hundred and gives 0.
  return task.BattlePassTaskType / 100 == kWeekly ? task.BattlePassTaskType % 100 : 0;
}
bool PassLevels::IsOver(const StdTaskBattlePass& task, int week) {
  const int own = WeekOf(task);
  // A task of week 2 is still open in week 2 and over from week 3 on. Week 0 has to be excluded,
  // or special daily tasks would be over at once.
  return task.Specialtask && own && own < week;
}
