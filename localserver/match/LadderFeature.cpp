/*
 * Announces the ranked season to players and passes their requests for grade rewards on to Ladder,
 * which keeps the scores. Players who enter get the ladder switch, the season's dates and their
 * grades, in this order; a new day sends the dates again. A cheat sets a score directly.
 */
#include "localserver/activities/Seasons.h"
#include "localserver/match/Ladder.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_SEASON.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SEASON;

namespace {

void SendSeason(const Player& player) {
  const auto begins = std::uint64_t(Seasons::Begins()), ends = std::uint64_t(Seasons::Ends());
  const std::int64_t week = player.lobby.Week();
  // The personal span is the current week: it ends where the next one begins, so there is no gap
  // between weeks.
  player.Send(TSM_SEASON_INFO{.BeginTime = begins,
                              .SettlementTime = ends - Seasons::kSettlement,
                              .EndTime = ends,
                              .MiniBeginTime = begins,
                              .MiniEndTime = ends,
                              .PersonalBeginTime = std::uint64_t(Scores::WeekBegins(week)),
                              .PersonalEndTime = std::uint64_t(Scores::WeekBegins(week + 1))});
}

}  // namespace

// The seasons of ranked battles: when they end, and the rewards of each grade.
void LadderFeature(Lobby& lobby) {
  Ladder& ladder = lobby.Part<Ladder>();
  lobby.OnEnter([&ladder](Player& player) {
    player.Send(PROTO_RANK::TSM_RANK_SWITCH{.rank_switch = 1});  // single players have a separate ladder
    SendSeason(player);
    ladder.SendGrades(player);
  });
  lobby.OnNewDay(SendSeason);
  lobby.On([&ladder](Player& player, const TCM_GET_GRADE_AWARD& request) {
    ladder.ClaimGrade(player, request.Grade, request.Single);
  });
  // "@ladder 1200" sets the player's own score, "@ladder 1200 team" the one in teams.
  lobby.Cheat("ladder", [&ladder](Player& player, const Lobby::Words& words) {
    const Ladder::Kind kind = words.Text(1) == "team" ? Ladder::kTeam : Ladder::kAlone;
    // Change expects a difference, so the present score is subtracted: at 1500, "@ladder 1200"
    // passes -300. Targets outside 0 to 9999 are clamped first.
    ladder.Change(player, kind, std::clamp(words.Number(0), 0, 9999) - int(ladder.ScoreOf(player, kind)));
    return std::to_string(ladder.ScoreOf(player, kind));
  });
}
