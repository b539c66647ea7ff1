/*
 * Stores the week's best single results when battles end, and answers requests for them and for
 * the best times. The weekly records live in a table of their own with one row per week and stat,
 * while the times come from BestTimes, which is just read here. New weeks need no cleanup, because
 * the week is part of the key.
 */
#include "localserver/activities/Seasons.h"
#include "localserver/battle/Fights.h"
#include "localserver/match/BestTimes.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RANK.h"

using namespace localserver;
using namespace PROTO_RANK;
using namespace BATTLEPROP;

namespace {

constexpr EBattleStat kBestOfWeek[] = {EBattleStatAtkKill, EBattleStatAtkOut};

void NoteWeek(Lobby& lobby, const BattleResult& result) {
  if (!result.AgainstPlayers()) return;
  for (const BattleResult::Of& of : result.seats)
    for (const EBattleStat stat : kBestOfWeek)
      if (const RoleId role = RoleOf(of.role); role && of.Stat(stat) > 0)
        lobby.db.Run(
            "INSERT INTO week_best VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET role = excluded.role, "
            "value = excluded.value, vehicle = excluded.vehicle, grade = excluded.grade WHERE excluded.value > value",
            lobby.Week(), stat, role, of.Stat(stat), of.report.stdVehicleID, of.report.vehicleRank);
}

// Until there is a result this week, the player who asks is first, with 0 points, and as long as nobody else could be.
TRANK_TOP BestOfWeek(const Player& asking, EBattleStat stat) {
  const auto best = asking.db.First<std::string, std::uint32_t, std::uint32_t, std::uint32_t>(
      "SELECT role, value, vehicle, grade FROM week_best WHERE week = ? AND stat = ?", asking.lobby.Week(), stat);
  // The second query looks for any role besides the asking one. Without it, a player alone on the
  // server would see their own stored result instead of 0 points.
  if (!best || !asking.db.First<int>("SELECT 1 FROM role WHERE id <> ?", asking.role)) return {.role_id = asking.Uid()};
  const auto& [role, value, vehicle, grade] = *best;
  return {.role_id = role, .value = value, .vehicle_id = vehicle, .vehicle_rank = grade};
}

}  // namespace

// The best results of the week, and the best times of missions and the tower.
void RankFeature(Lobby& lobby) {
  lobby.Tables("week_best",
               {"CREATE TABLE week_best (week INTEGER, stat INTEGER, role INTEGER, value INTEGER, vehicle INTEGER, "
                "grade INTEGER, PRIMARY KEY (week, stat)) WITHOUT ROWID"});
  // No runner-up is stored, so deleting the holder leaves the stat empty until the next result of
  // that week.
  lobby.OnDelete([](Player& player) { player.db.Run("DELETE FROM week_best WHERE role = ?", player.role); });
  BestTimes& times = lobby.Part<BestTimes>();
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { NoteWeek(lobby, result); });

  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_RANK, CM_WEEK_REQUEST, [](Player& player) {
    TSM_WEEK_RESULT best;
    best.kill_top.Make() = BestOfWeek(player, EBattleStatAtkKill);
    best.hurt_top.Make() = BestOfWeek(player, EBattleStatAtkOut);
    player.Send(std::move(best));
  });
  lobby.On([&times](Player& player, const TCM_PVE_REQUEST& request) {
    TSM_PVE_RESULT answer{.difficult = request.difficult, .match_mode = request.match_mode};
    for (const BestTimes::Time& one : times.Places(BestTimes::Pve(request.match_mode, request.difficult), 1, 5))
      answer.pve_top.push_back({.role_id = std::to_string(one.role), .value = one.time, .vehicle_id = one.vehicle});
    player.Send(std::move(answer));
  });
  lobby.On([&lobby, &times](Player& player, const TCM_CLIMB_TOWER& request) {
    // The season is part of the board's name and is asked at each request, so a new season
    // switches to another board without a restart.
    const std::string board = BestTimes::Tower(request.level_id, lobby.Part<Seasons>().Now());
    const BestTimes::Time own = times.Of(board, player.role);
    TSM_RANK_CLIMB_TOWER answer{.level_id = request.level_id, .rank_idx = own.place, .rank_value = own.time};
    for (const BestTimes::Time& one : times.Places(board, request.from_idx, request.to_idx))
      answer.player_list.push_back(
          {.role_id = std::to_string(one.role), .rank_value = one.time, .rank_idx = one.place});
    answer.param_list = request.param_list;
    player.Send(std::move(answer));
  });
}
