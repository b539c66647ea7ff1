// The players' best times on each course, and a cheat to enter a race.
#include "localserver/battle/Fights.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Matchmaker.h"
#include "tables/rows_match.h"
#include "tables/store.h"

using namespace localserver;

std::uint32_t localserver::BestRace(Player player, std::uint32_t map) {
  return player.lobby.Part<BestTimes>().Of(BestTimes::Race(map), player.role).time;
}

void RaceFeature(Lobby& lobby) {
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role); role && of.raceTime)
        lobby.Part<BestTimes>().Note(BestTimes::Race(result.map), role, of.raceTime, of.report.stdVehicleID);
  });
  // "@race" enters the next race, together with all players who do so within a few seconds.
  lobby.Cheat("race", [&lobby](Player& player, const Lobby::Words&) -> std::string {
    const auto* mode = GetMetaData<StdTeamMode>(601);
    if (!mode) return "there are no races";
    lobby.Part<Matchmaker>().Enter(player.Uid(), *mode, {{player.role, 0}});
    return "The race begins soon";
  });
}
