/*
 * Answers the requests of the tower screen: it starts a battle on a floor, or sweeps a floor for
 * its rewards without one, and after each season it mails prizes for elite floors. Everything
 * rests on FloorsWon, one number against which floor IDs are compared, so a player wins floors in
 * the order of their IDs. The day's victories come from the Calendar, and the sweeps of each floor
 * from a daily counter. SendTower puts all of this into one message, sent on entering, on a new
 * day, after a sweep and when a tower battle releases its player.
 */
#include "localserver/World.h"
#include "localserver/activities/Seasons.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/modes/Tower.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Calendar.h"
#include "localserver/match/Teams.h"
#include "localserver/social/Mails.h"
#include "rules/economy/Crates.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TEAM;

namespace {

constexpr auto kMode = std::uint32_t(EMatchMode::EMatchModeClimbingTower);
constexpr std::uint32_t kAlone = 701;  // StdTeamMode
constexpr std::uint32_t kCoupon = 2208;

Counter SweptToday(const Player& player, std::int64_t floor) {
  return player.Tally("tower.swept " + std::to_string(floor), Period::Day);
}

TPVEDATE RunsToday(const Player& player) {
  for (const TPVEDATE& runs : player.lobby.Part<Calendar>().Runs(player))
    if (runs.Model == kMode) return runs;
  return {};
}
std::uint32_t VictoriesLeft(const Player& player) {
  const TPVEDATE runs = RunsToday(player);
  // The result is unsigned, so UsedCount must not exceed MaxCount.
  return runs.MaxCount - runs.UsedCount;
}

bool WonAll(const Player& player) {
  const std::int64_t won = FloorsWon(player);
  // Holds once the count has reached the highest floor ID in the table.
  return std::ranges::all_of(GetMetaDataMap<StdClimbingTower>(), [&](const auto& floor) { return floor.ID <= won; });
}

// `UsedCount` is what is left today: the game expects that here.
void SendTower(const Player& player) {
  const TPVEDATE runs = RunsToday(player);
  TSM_TEAM_CLIMB_TOWER tower{
      .UsedCount = runs.MaxCount - runs.UsedCount, .MaxCount = runs.MaxCount, .AllCleanUp = WonAll(player)};
  const std::int64_t won = FloorsWon(player);
  for (const StdClimbingTower& floor : GetMetaDataMap<StdClimbingTower>()) {
    if (floor.ID > won) continue;
    const bool again = IsRepeated(player, floor);
    tower.ClimbTowerDate.push_back(
        {.PassLevel = std::uint32_t(floor.ID), .FightCount = 1, .Repeated = again, .Completed = true});
    // Each repeatable floor overwrites the last, so the final one in table order remains.
    if (again) tower.LastEliteLevelID = std::uint32_t(floor.ID);
    if (const std::int64_t swept = SweptToday(player, floor.ID))
      tower.SweepData.push_back({.LevelID = std::uint32_t(floor.ID), .Count = std::uint32_t(swept)});
  }
  player.Send(std::move(tower));
}

const StdClimbingTower& Need(const Player& player, std::uint32_t level) {
  player.Need(FunctionType::ClimbTower);
  const auto* floor = GetMetaData<StdClimbingTower>(level);
  // The level comes straight from the request and may name no floor.
  if (!floor) throw Refused(eTeam_NoMode);
  return *floor;
}

// Players fight alone: the battle begins at once, without matchmaking.
void Fight(Player& player, const TCM_TEAM_CREATE_PVE_ALONE& request) {
  const StdClimbingTower& floor = Need(player, request.LevelId);
  if (request.StdModeID != kAlone || !request.SelectedVehicle) throw Refused(eTeam_NoMode);
  // If Recall returns true, the request ends here without an error and no new battle is planned.
  if (player.lobby.Part<Matchmaker>().Recall(player)) return;
  if (player.lobby.Part<Teams>().Of(player.role)) throw Refused(eTeam_InTeam);
  if (player.lobby.Part<Matchmaker>().IsBusy(player)) throw Refused(eTeam_Busy);
  // After 11 victories floor 12 is open. Any other floor needs IsRepeated.
  if (FloorsWon(player) + 1 != floor.ID && !IsRepeated(player, floor)) throw Refused(eTower_Floor);
  if (VictoriesLeft(player) == 0) throw Refused(eTower_Today);
  // The selected vehicle comes first and takes one of the floor's places. With three places, only
  // the first two of the others are added.
  std::vector<std::uint32_t> vehicles{request.SelectedVehicle->VehicleID};
  // Other games also bring another vehicle to floors with one place.
  for (const stTeamVehicle& next : request.NotSelectedVehicles)
    if (std::int64_t(vehicles.size()) < floor.ThewarSlot) vehicles.push_back(next.VehicleID);
  // Floor IDs start at 1 and the maps at 0, so floor 1 asks for map 0.
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeClimbingTower, std::uint32_t(floor.ID - 1),
                                         player.lobby.world.options.data),
                  .matchMode = EMatchMode::EMatchModeClimbingTower};
  for (std::size_t i = 0; i < vehicles.size(); ++i) {
    // A vehicle can be brought only once. All vehicles are checked before Start, so a refusal at
    // any of them leaves no battle behind.
    if (vehicles[i] == 0 || std::ranges::count(vehicles, vehicles[i]) > 1) throw Refused(eTeam_NoVehicle);
    const Garage::Owned owned = Garage::Chosen(player, vehicles[i]);
    player.lobby.Part<Calendar>().Need(kMode, owned.vehicle);
    SeatPlan seat = SeatOf(player, owned, 0);
    // The player has a single seat, with the first vehicle. The others wait in its standby list
    // and bring only their grade and vehicle, as the rest of their SeatPlan is dropped.
    if (i == 0)
      plan.seats.push_back(std::move(seat));
    else
      plan.seats.front().standby.push_back({.grade = seat.grade, .vehicle = std::move(seat.vehicle)});
  }
  MakeFloor(player.lobby, plan, floor);
  player.lobby.Part<Fights>().Start(std::move(plan));
}

// Gives the rewards of a floor without a battle, as often a day as the floor allows. It costs a coupon. Players who
// have won all floors can use one of the day's victories instead.
void Sweep(Player& player, const TCM_TEAM_SWEEP_LEVEL& request) {
  const StdClimbingTower& floor = Need(player, request.LevelID);
  Counter swept = SweptToday(player, floor.ID);
  // Elite floors can't be swept, nor can floors that haven't been won.
  if (floor.Elite == 1 || floor.ID > FloorsWon(player)) throw Refused(eTower_Floor);
  if (swept >= floor.Moppingup) throw Refused(eTower_Today);
  // Coupons go first, even for players who have won everything. One of the day's victories is used
  // only if no coupon is left and all floors are won; without coupons and with floors still to
  // win, the player ends up in Pay as well.
  if (player.Count(kCoupon) > 0 || !WonAll(player)) {
    player.Pay({kCoupon, 1});
  } else {
    if (!player.lobby.Part<Calendar>().CountRun(player, kMode)) throw Refused(eTower_Today);
    SendRuns(player);
  }
  // Counted only after the payment, so that a refusal doesn't use up one of the day's sweeps.
  ++swept;
  player.Give(WholeDrop(floor.ThroughTheGateDorp));
  player.Send(TSM_TEAM_SWEEP_LEVEL_RESULT{
      .UsedCount = VictoriesLeft(player),
      .SweepData = {{.LevelID = std::uint32_t(floor.ID), .Count = std::uint32_t(std::int64_t(swept))}}});
  SendTower(player);
}

// The fastest players of a month on an elite floor get the prize by mail.
void RewardFastest(const Player& player, std::int64_t season) {
  for (const StdClimbingTower& floor : GetMetaDataMap<StdClimbingTower>()) {
    if (floor.Elite != 1) continue;
    const std::string board = BestTimes::Tower(std::uint32_t(floor.ID), season);
    const std::int64_t place = player.lobby.Part<BestTimes>().Of(board, player.role).place;
    for (const StdClimbingTowerrank& band : GetMetaDataMap<StdClimbingTowerrank>())
      if (band.StdClimbingTowerId == floor.ID && band.RANKUpperLimit <= place && place <= band.RANKLowerLimit)
        player.lobby.Part<Mails>().Send(player.role,
                                        {.template_ = kTowerMail,
                                         .params = {std::to_string(place), std::to_string(floor.ID)},
                                         .items = ReadPairs(band, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId)});
  }
}

}  // namespace

// The tower: battles against the computer, floor by floor. The floors don't adapt to the player, who gets further by
// getting stronger.
void TowerFeature(Lobby& lobby) {
  lobby.OnEnter(SendTower);
  lobby.OnNewDay([](Player& player) { SendTower(player); });
  lobby.On(Fight);
  lobby.On(Sweep);
  lobby.Part<Fights>().OnReleased([&lobby](const std::string& role, const std::string& battle) {
    const Battle* fought = lobby.Part<Fights>().battles.Find(battle);
    const auto player = lobby.Online(RoleOf(role));
    // The battle may already be gone when its player is released. Its kind is then unknown and the
    // tower is sent anyway; it is skipped only for a battle known to have no floor.
    if (player && (!fought || fought->plan.floor)) SendTower(*player);
  });
  lobby.Part<Seasons>().OnEnded(RewardFastest);
  // "@floor 12": the player has won all floors below it.
  lobby.Cheat("floor", [](Player& player, const Lobby::Words& words) {
    // Asking for floor 12 stores 11. A number beyond the table stores the number of floors, which
    // leaves all of them won.
    FloorsWon(player) = std::clamp(words.Number(0, 1) - 1, 0, int(GetMetaDataMap<StdClimbingTower>().size()));
    SendTower(player);
    return "floor " + std::to_string(std::int64_t(FloorsWon(player)) + 1) + " is open";
  });
}
