// What players have done in all their battles against others, as their summary shows it.
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/match/Ladder.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Sharing.h"
#include "protocol/PROTO_SHARE.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace BATTLEPROP;
using PROTO_ROLEABSTRACT::stRoleAbstract;

namespace {

// The counters that add up all battles.
constexpr std::pair<const char*, std::uint32_t stRoleAbstract::*> kSums[] = {
    {"career.battles", &stRoleAbstract::battle_count},   {"career.wins", &stRoleAbstract::win_count},
    {"career.losses", &stRoleAbstract::lose_count},      {"career.kills", &stRoleAbstract::atk_kill},
    {"career.deaths", &stRoleAbstract::die_count},       {"career.shots", &stRoleAbstract::atk_count},
    {"career.hits", &stRoleAbstract::atk_hit},           {"career.damage", &stRoleAbstract::atk_out},
    {"career.mvp", &stRoleAbstract::mvp_count},          {"career.max kills", &stRoleAbstract::max_kill},
    {"career.max damage", &stRoleAbstract::max_atk_out}, {"ladder.battles", &stRoleAbstract::rank_count},
    {"ladder.wins", &stRoleAbstract::rank_win},          {"ladder.mvp", &stRoleAbstract::mvp_rank},
    {"raised silver", &stRoleAbstract::raise_money}};

// The summary's statistics for each class of vehicles.
struct ClassSums {
  ::EVehicleType type;
  // Pointers to members, so that one loop can add to the right fields of the summary for whatever
  // class a vehicle has.
  std::uint32_t stRoleAbstract::*vehicles, stRoleAbstract::*battles, stRoleAbstract::*wins, stRoleAbstract::*kills,
      stRoleAbstract::*mvps;
};
constexpr ClassSums kClasses[] = {
    {::EVehicleType::Vehicle_Razi, &stRoleAbstract::razi_count, &stRoleAbstract::razi_use, &stRoleAbstract::razi_win,
     &stRoleAbstract::razi_kill, &stRoleAbstract::razi_mvp},
    {::EVehicleType::Vehicle_Helicopter, &stRoleAbstract::helicopter_count, &stRoleAbstract::helicopter_use,
     &stRoleAbstract::helicopter_win, &stRoleAbstract::helicopter_kill, &stRoleAbstract::helicopter_mvp},
    {::EVehicleType::Vehicle_Vavova, &stRoleAbstract::vavova_count, &stRoleAbstract::vavova_use,
     &stRoleAbstract::vavova_win, &stRoleAbstract::vavova_kill, &stRoleAbstract::vavova_mvp},
    {::EVehicleType::Vehicle_Artillery, &stRoleAbstract::artillery_count, &stRoleAbstract::artillery_use,
     &stRoleAbstract::artillery_win, &stRoleAbstract::artillery_kill, &stRoleAbstract::artillery_mvp}};

// Null if the vehicle has no row in the table or its class isn't in `kClasses`. Callers must check
// this; the summary simply leaves such vehicles out of the sums per class.
const ClassSums* ClassOf(std::uint32_t vehicle) {
  const StdVehicle* row = GetMetaData<StdVehicle>(vehicle);
  const auto found =
      row ? std::ranges::find(kClasses, ::EVehicleType(row->type), &ClassSums::type) : std::end(kClasses);
  return found == std::end(kClasses) ? nullptr : found;
}

// Adds one battle to the player's row for this vehicle, or begins the row. The values have no
// column names, so their order must be that of the table in `CareerFeature`. In a new row, kills
// (?4) and damage (?8) are used twice, because the first battle's figures are also the best so
// far. On a conflict, counts are added up, but the two maxima only grow.
void CountVehicle(const Player& player, const BattleResult::Of& of, bool won) {
  player.db.Run(
      "INSERT INTO career_vehicle VALUES (?1, ?2, 1, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, ?4, ?8) ON CONFLICT (role, "
      "vehicle) DO UPDATE SET "
      "battles = battles + 1, wins = wins + excluded.wins, kills = kills + excluded.kills, mvps = mvps + "
      "excluded.mvps, "
      "shots = shots + excluded.shots, hits = hits + excluded.hits, damage = damage + excluded.damage, "
      "deaths = deaths + excluded.deaths, metres = metres + excluded.metres, trees = trees + excluded.trees, "
      "max_kills = MAX(max_kills, excluded.max_kills), max_damage = MAX(max_damage, excluded.max_damage)",
      player.role, of.report.stdVehicleID, won, of.Stat(EBattleStatAtkKill), of.report.mvp == 1,
      of.Stat(EBattleStatAtkCount), of.Stat(EBattleStatAtkHit), of.Stat(EBattleStatAtkOut), of.Stat(EBattleStatDie),
      of.Stat(EBattleStatDriveDistance), of.Stat(EBattleStatTree));
  // Replaced by each battle, not added up: this tally holds a vehicle's id.
  player.Tally(kLastVehicle, Period::Ever) = of.report.stdVehicleID;
}

// What the player has done in each class, and in which vehicles most.
void ShowVehicles(const Player& player, stRoleAbstract& shown) {
  std::uint32_t mostBattles = 0;
  for (const auto& [vehicle, battles, wins, kills, mvps] :
       player.db.Rows<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT vehicle, battles, wins, kills, mvps FROM career_vehicle WHERE role = ?", player.role)) {
    // `exchange` gives the old maximum and stores the new one, so the comparison is with the
    // earlier rows only. With 5, 9 and 9 battles, the first two rows each set the vehicle and the
    // third doesn't: in a tie the earlier row stays.
    if (battles > std::exchange(mostBattles, std::max(mostBattles, battles))) shown.vehicle_use = vehicle;
    // Vehicles without an MVP never pass this, so a player who has none gets no vehicle here.
    if (mvps > shown.vehicle_mvp_count) {
      shown.vehicle_mvp_id = vehicle;
      shown.vehicle_mvp_count = mvps;
    }
    if (const ClassSums* sums = ClassOf(vehicle)) {
      // These add to what is there, which works because `Abstracts::Of` makes a new summary for
      // each request.
      shown.*sums->battles += battles;
      shown.*sums->wins += wins;
      shown.*sums->kills += kills;
      shown.*sums->mvps += mvps;
    }
  }
  // The number of vehicles comes from the garage, not from the battles, so one that hasn't fought
  // yet counts too.
  for (const Garage::Owned& owned : Garage::All(player))
    if (const ClassSums* sums = ClassOf(owned.vehicle)) ++(shown.*sums->vehicles);
}

// Data for a picture that players share: about a vehicle, or with 0 about the player and the vehicle that they drive
// most.
void SendMoment(Player& player, const PROTO_SHARE::TCM_VEHICLE_MOMENT& request) {
  // 0 stands for no particular vehicle, so there is no row to look for.
  if (request.VehicleStdID) NeedRow<StdVehicle>(request.VehicleStdID);
  using N = std::uint32_t;
  // With 0, the second condition lets all the player's vehicles through, and the order puts the
  // one with the most battles first. The columns must be in the same order as the fields in
  // `std::tie` below. Kills come last because their field depends on the vehicle's class.
  const auto most = player.db.First<N, N, N, N, N, N, N, N, N, N, N, N>(
      "SELECT vehicle, battles, mvps, shots, hits, damage, deaths, metres, trees, max_kills, max_damage, kills FROM "
      "career_vehicle "
      "WHERE role = ?1 AND (vehicle = ?2 OR ?2 = 0) ORDER BY battles DESC",
      player.role, request.VehicleStdID);
  PROTO_SHARE::TSM_VEHICLE_MOMENT message{.VehicleStdID = request.VehicleStdID};
  N kills = 0;
  // Without a row, the counts stay as they are and only the vehicle is filled in: the requested
  // one, or the chosen one if the request had 0.
  if (most)
    std::tie(message.UseVehicleID, message.UseCount, message.MVPCount, message.AtkCount, message.AtkHit, message.AtkOut,
             message.DieCount, message.Distance, message.DestroyTree, message.MaxKill, message.MaxAtkOut, kills) =
        *most;
  else
    message.UseVehicleID = request.VehicleStdID ? N(request.VehicleStdID) : Garage::Chosen(player, 0).vehicle;
  const ClassSums* sums = ClassOf(message.UseVehicleID);  // kills are listed by the class of the vehicle
  const auto type = sums ? sums->type : ::EVehicleType::Vehicle_Razi;
  (type == ::EVehicleType::Vehicle_Razi         ? message.RaziKill
   : type == ::EVehicleType::Vehicle_Helicopter ? message.HelicopterKill
                                                : message.VavovaKill) = kills;
  player.Send(std::move(message));
}

// Adds one seat's result to the tallies that `kSums` copies into the summary, and to the vehicle's
// row. A name that is changed here must be changed there too.
void CountBattle(const Player& player, const BattleResult& result, const BattleResult::Of& of) {
  const auto add = [&](const char* name, std::int64_t more) {
    // Zeros are skipped, so a battle without kills doesn't touch that tally.
    if (more) player.Tally(name, Period::Ever) += more;
  };
  const auto most = [&](const char* name, std::int64_t value) {
    // Keeps the record: after battles with 7, 4 and 9 kills it has been 7, 7 and 9.
    if (Counter best = player.Tally(name, Period::Ever); value > best) best = value;
  };
  const bool won = result.Won(of);
  add("career.battles", 1);
  // In this mode, not winning isn't counted as a loss. Wins and losses can therefore add up to
  // less than the battles.
  const bool loses = result.Lost(of) && result.matchMode != EMatchMode::EMatchModeNormalScuffle;
  if (won || loses) add(won ? "career.wins" : "career.losses", 1);
  add("career.kills", of.Stat(EBattleStatAtkKill));
  add("career.deaths", of.Stat(EBattleStatDie));
  add("career.shots", of.Stat(EBattleStatAtkCount));
  add("career.hits", of.Stat(EBattleStatAtkHit));
  add("career.damage", of.Stat(EBattleStatAtkOut));
  add("career.mvp", of.report.mvp == 1);
  most("career.max kills", of.Stat(EBattleStatAtkKill));
  most("career.max damage", of.Stat(EBattleStatAtkOut));
  CountVehicle(player, of, won);
  // Ladder battles have already been counted in the career tallies above, and are now counted
  // again on their own. The summary relies on this when it subtracts them to get the other
  // battles.
  if (result.matchMode != EMatchMode::EMatchModeLadder) return;
  add("ladder.battles", 1);
  add("ladder.wins", won);
  add("ladder.mvp", of.report.mvp == 1);
}

// Rows that exist already get 0 in the new column, so later additions to it work; adding to NULL
// would give NULL.
std::string AddColumn(const std::string& column) {
  return "ALTER TABLE career_vehicle ADD COLUMN " + column + " INTEGER NOT NULL DEFAULT 0";
}

}  // namespace

void CareerFeature(Lobby& lobby) {
  // The added columns follow the first six in this order, which `CountVehicle` depends on. A
  // further column belongs at the end, with its value there.
  lobby.Tables("career", {"CREATE TABLE career_vehicle (role INTEGER, vehicle INTEGER, battles INTEGER, wins INTEGER, "
                          "kills INTEGER, mvps INTEGER, PRIMARY KEY (role, vehicle)) WITHOUT ROWID",
                          AddColumn("shots"), AddColumn("hits"), AddColumn("damage"), AddColumn("deaths"),
                          AddColumn("metres"), AddColumn("trees"), AddColumn("max_kills"), AddColumn("max_damage")});
  lobby.On(SendMoment);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    if (!result.AgainstPlayers()) return;
    // Seats whose role is 0 have no player to count for.
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role)) CountBattle(lobby.Of(role), result, of);
  });
  lobby.Part<Abstracts>().parts.push_back([](const Player& player, stRoleAbstract& shown) {
    // Tallies have 64 bits and the summary 32. Larger values stop at the maximum instead of
    // wrapping round to small ones. This loop must come first, as everything below is derived from
    // its fields.
    for (const auto& [name, member] : kSums)
      shown.*member = std::uint32_t(std::min<std::int64_t>(player.Tally(name, Period::Ever), 0xffffffff));
    shown.mvp_count -= std::min(shown.mvp_rank, shown.mvp_count);  // screens add them
    // 30 battles with 12 on the ladder leave 18 others. `min` keeps the unsigned difference from
    // going below 0.
    shown.common_count = shown.battle_count - std::min(shown.rank_count, shown.battle_count);
    // At least 1, so that a player without battles gets averages of 0 and no division by zero.
    const std::uint32_t battles = std::max(shown.battle_count, 1u);
    shown.average_kill = shown.atk_kill / battles;
    shown.average_out = shown.atk_out / battles;
    shown.common_win = shown.win_count - std::min(shown.rank_win, shown.win_count);
    // Rates are in hundredths of a percent: 7 wins in 18 battles give 70000 / 18 = 3888, or
    // 38.88%. The product needs 64 bits, since from 429497 wins on it no longer fits in 32.
    shown.rate_common = std::uint32_t(std::uint64_t(shown.common_win) * 10000 / std::max(shown.common_count, 1u));
    shown.rate_total = std::uint32_t(std::uint64_t(shown.win_count) * 10000 / battles);
    shown.rate_rank = std::uint32_t(std::uint64_t(shown.rank_win) * 10000 / std::max(shown.rank_count, 1u));
    const Ladder& ladder = player.lobby.Part<Ladder>();
    shown.rank = shown.rank_single = std::uint32_t(ladder.ScoreOf(player, Ladder::kAlone));
    shown.rank_team = std::uint32_t(ladder.ScoreOf(player, Ladder::kTeam));
    ShowVehicles(player, shown);
  });
}
