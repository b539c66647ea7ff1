#pragma once

#include "rules/crew/Learning.h"
#include "tables/helpers.h"

#include <cstdint>
#include <vector>

struct StdCommander;
struct StdCommanderUpgrade;

// Learning, promotion and service of commanders, for the server and for the screens.
namespace CommanderRules {

enum Status : std::uint32_t { kChief = 0, kSecond = 1 };  // TCommander::status of active ones
constexpr std::uint32_t kMaxFailed = 5;                   // promotions in a row; the table makes the next one certain

// What they can do, with the rank that unlocks it. Their abilities for battles come first and last.
struct UnlockSkillstruct {
  std::uint32_t SkillID = 0;  // StdScience
  int UnlockRank = 0;
};
std::vector<UnlockSkillstruct> SkillsOf(const StdCommander& commander);
// The ability that they bring into battles as chief: at the highest rank the final one.
std::uint32_t AbilityOf(const StdCommander& commander, int rank);

// ---- levels
std::int64_t ExpAfter(const StdCommander& commander, int level);  // from this level to the next; 0: it is the highest
std::int64_t ExpToHighest(const StdCommander& commander, const Learning& now);
Learning Learned(const StdCommander& commander, const Learning& now, std::int64_t exp);

// ---- ranks. A promotion can fail; then the next one is likelier.
constexpr int kCertain = 1000000;                                              // chances are shares of this
const StdCommanderUpgrade* NextRank(const StdCommander& commander, int rank);  // null at the highest
ItemCount MedalsFor(const StdCommanderUpgrade& step, int boosts);     // a boost: more of them for a better chance
int BoostsFor(const StdCommanderUpgrade& step, std::int64_t medals);  // the chance for this many medals
int ChanceOf(const StdCommanderUpgrade& step, int boosts);
int ChanceByFailures(const StdCommanderUpgrade& step, std::uint32_t failed);      // comes on top
int ChanceOf(const StdCommanderUpgrade& step, int boosts, std::uint32_t failed);  // of both together

// What they add to the points for strategy.
std::int64_t StrategyPoints(const StdCommander& commander, int level, int rank);

}  // namespace CommanderRules
