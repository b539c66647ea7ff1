// Plays battles of the computer's vehicles, under all rules on all maps, beside a player who does nothing. Prints how
// each ended, how well they drove and shot, and the experience that players would have got for such results.
//   build/play/tests/bench_opponents [map, or all] [rules, an EBattleMode; 0: all] [battles of each] [first] [seconds]
// Without `seconds`, battles last until one side has won.
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Score.h"
#include "rules/battle/BattleRewards.h"
#include "tests/rig/DrivenBattle.h"
#include "tests/rig/DriverWatch.h"

#include <cstdio>
#include <map>
#include <string>

using namespace localserver;

namespace {

std::int64_t AverageExperience(const BattleResult& result) {
  std::int64_t sum = 0, count = 0;
  for (BattleResult::Of of : result.seats) {
    if (!of.role.empty()) continue;
    of.share = 1;  // like a player who was there all the time
    sum += TotalOf(ExperienceOf(result, of));
    ++count;
  }
  return sum / std::max<std::int64_t>(count, 1);
}

}  // namespace

int main(int count, char** words) {
  const auto word = [&](int i, const char* fallback) { return std::string(count > i ? words[i] : fallback); };
  const auto number = [&](int i, const char* fallback) { return std::stoi(word(i, fallback)); };
  const std::string only = word(1, "all");
  const int rules = number(2, "0"), first = number(4, "0"), end = first + number(3, "1"), seconds = number(5, "0");
  std::map<int, DriverStats> byRules;
  for (const BattleMap& map : BattleMaps::All())
    for (const EBattleMode mode : map.modes) {
      const bool wanted = rules ? rules == Num(mode) : mode != EBattleMode::EBattleModeTestDrive;
      if (!wanted || (only != "all" && only != map.scene)) continue;
      for (int i = first; i < end; ++i) {
        LobbyRig rig;
        rig.Login("Ann");
        BattlePlan plan = PlanBattle(rig, map, mode, i);
        if (seconds) plan.seconds = seconds;
        std::shared_ptr<const DriverStats> stats;
        const auto result = DriveBattle(rig, std::move(plan), std::uint32_t(i) + 1,
                                        [&](Battle& battle, Seat&) { stats = DriverWatch::Begin(battle); });
        std::printf("%s, rules %d: ", map.scene.c_str(), Num(mode));
        if (!result) {
          std::puts("didn't end");
          continue;
        }
        std::printf("%d s, won by side %u, score", int(result->seconds), result->winner);
        for (const std::uint32_t score : result->score) std::printf(" %u", score);
        std::printf(", experience %d\n  %s\n", int(AverageExperience(*result)), stats->Text().c_str());
        std::fflush(stdout);
        byRules[Num(mode)].Add(*stats);
      }
    }
  for (const auto& [mode, stats] : byRules) std::printf("all of rules %d: %s\n", mode, stats.Text().c_str());
}
