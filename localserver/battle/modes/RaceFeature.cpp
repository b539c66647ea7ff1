// The players' best times on each course, and a short way into a race.
#include "localserver/battle/Fights.h"
#include "localserver/match/Matchmaker.h"
#include "tables/rows_match.h"
#include "tables/store.h"

using namespace localserver;

namespace {
Counter Best(Player& player, std::uint32_t map) { return player.Tally("race" + std::to_string(map), Period::Ever); }
}  // namespace

std::uint32_t localserver::BestRace(Player player, std::uint32_t map) {
  return std::uint32_t(std::int64_t(Best(player, map)));
}

void RaceFeature(Lobby& lobby) {
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (const BattleResult::Of& of : result.seats) {
      if (of.role.empty() || !of.raceTime) continue;
      Player player = lobby.Of(RoleOf(of.role));
      Counter best = Best(player, result.map);
      if (best == 0 || of.raceTime < best) best = of.raceTime;
    }
  });
  // "@race": into the next one, with all who ask within a few seconds.
  lobby.Cheat("race", [&lobby](Player& player, const Lobby::Words&) -> std::string {
    const auto* mode = GetMetaData<StdTeamMode>(601);
    if (!mode) return "there are no races";
    lobby.Part<Matchmaker>().Enter(player.Uid(), *mode, {{player.role, 0}});
    return "The race begins soon";
  });
}
