#include "localserver/match/Calendar.h"
#include "localserver/match/Matchmaker.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_match.h"

#include <algorithm>

using namespace localserver;

// Base battles can be fought a few times a day (data/server/calendar.tsv). They give plans instead of silver.
void BaseBattleFeature(Lobby& lobby) {
  lobby.Part<Matchmaker>().AddCondition(
      [&lobby](const StdTeamMode& mode, const std::vector<Matchmaker::Fighter>& fighters, MatchUnit&) {
        if (EMatchMode(mode.battle_mode) != EMatchMode::EMatchModePVPDefend) return;
        for (const Matchmaker::Fighter& one : fighters) {
          const auto runs = lobby.Part<Calendar>().Runs(lobby.Of(one.role));
          const auto today = std::ranges::find(runs, std::uint32_t(mode.battle_mode), &PROTO_TEAM::TPVEDATE::Model);
          if (today != runs.end() && today->UsedCount >= today->MaxCount) throw Refused(eTeam_NoRuns);
        }
      });
}
