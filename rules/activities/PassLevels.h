#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>
#include <string>
#include <vector>

struct StdBattlepassAward;
struct StdBattlepassBuy;
struct StdTaskBattlePass;

// The two passes of a season, as the protocol and StdBattlepassBuy have them.
enum class PassKind : std::uint32_t { Battle, Career };

// Requirements and rewards of their levels, and the prices of their offers. Each season has a set of rewards
// (StdBattlepassAward::BattlepassSeasonID), which the server sends as `activity_id`.
namespace PassLevels {

enum Track : std::int32_t { kFree = 1, kHonour = 2 };  // StdBattlepassAward::Type

std::vector<const StdBattlepassAward*> RewardsOf(std::int64_t set, Track track);  // by level
Items ItemsOf(const StdBattlepassAward& reward);
std::int64_t Highest(std::int64_t set);
std::int64_t ExperienceOf(PassKind kind, std::int64_t level);  // that leads to the next one; 0: nothing does

// Offers: for levels, or for honour alone or with levels. Rows of another kind aren't sold.
bool IsHonour(const StdBattlepassBuy& offer);
bool IsForLevels(const StdBattlepassBuy& offer);
std::int64_t LevelsOf(const StdBattlepassBuy& offer);  // that one of them brings
bool IsForPlayMoney(const StdBattlepassBuy& offer);
Items PriceOf(const StdBattlepassBuy& offer, std::int64_t count);  // empty for those that are sold for play money
std::int64_t AmountOf(std::string price);                          // of a price in a table, such as "1,280"
bool HasCount(const StdBattlepassBuy& offer);                      // the player chooses how many
bool IsLimited(const StdBattlepassBuy& offer);                     // to LimitNum purchases; honour never is

// Tasks of the battle pass.
int WeekOf(const StdTaskBattlePass& task);             // of the season, in which it begins: 1 to 4; 0: a daily task
bool IsOver(const StdTaskBattlePass& task, int week);  // special tasks end with their week

}  // namespace PassLevels
