/*
 * Moves units of players from the lobby through a queue into battles. Enter checks a unit and
 * hands it to the queue; while units wait, Step runs regularly and carries out the queue's orders:
 * Begin starts battles, Join seats late units in running ones. waiting_ holds the units until Take
 * removes them, and battles_ links the queue's battle numbers to the ids in Fights until Released
 * sees the end. Queues are keyed by match mode, or by mode_id where a mode has its own, and rules_
 * and seconds_ share these keys. Fuel is checked on entering but taken only with the seat.
 */
#include "localserver/match/Matchmaker.h"

#include "base/Clock.h"
#include "localserver/World.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/economy/Fuel.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Calendar.h"
#include "localserver/match/Ladder.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/battle/ModeFuel.h"
#include "rules/battle/ModeFunctions.h"
#include "rules/garage/VehicleWays.h"
#include "rules/lobby/Errors.h"
#include "tables/constants.h"
#include "tables/helpers.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace localserver {

using namespace PROTO_TEAM;

namespace {

constexpr double kStep = 0.25;      // s between two checks of the queue
constexpr double kCancelShown = 1;  // s for which players see that they have cancelled

constexpr bool Drives(EVehicleType type) {
  return type == EVehicleType::Vehicle_Razi || type == EVehicleType::Vehicle_Vavova ||
         type == EVehicleType::Vehicle_Artillery;
}

// The grade stays 1 for computer opponents; Enter passes the rank of the player's own vehicle.
MatchVehicle MatchVehicleOf(const StdVehicle& row, std::uint32_t grade = 1) {
  return {std::uint32_t(row.id), int(row.type), int(row.unlock_level), int(grade)};
}

// The vehicles of computer opponents, which fill empty seats: those that all players can research.
std::vector<MatchVehicle> OpponentVehicles() {
  std::vector<MatchVehicle> all;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (WayOf(row) == VehicleWay::Researched && Drives(EVehicleType(row.type))) all.push_back(MatchVehicleOf(row));
  // Sorting by id makes the list independent of the order in which the table is walked.
  std::ranges::sort(all, {}, &MatchVehicle::id);
  return all;
}

// Only vehicles of similar strength fight in it.
bool HasRange(const StdTeamMode& mode) { return mode.max_vehicle_score > 0; }

constexpr bool HasOneLife(EBattleMode rules) { return rules == EBattleMode::EBattleModeMultiFlag; }

// Without `night`, maps marked as night maps are left out; ReadModes uses this for the maps of
// newcomers.
std::vector<std::string> MapsOf(const Lobby& lobby, EBattleMode rules, bool night = true) {
  std::vector<std::string> scenes;
  for (const BattleMap& map : BattleMaps::All(lobby.world.options.data))
    if (map.Plays(rules) && (night || !map.night)) scenes.push_back(map.scene);
  return scenes;
}

// In races best times are compared, so upgrades don't count.
void PrepareRacer(SeatPlan& seat, std::uint32_t vehicle, const Player& player, std::uint32_t course) {
  // The seat arrives with the player's upgraded vehicle. Only its properties, weapons and HP are
  // replaced by those of the plain vehicle, so the rest of the seat stays as SeatFor made it.
  seat.bestTime = BestRace(player, course);
  const VehicleInfo bare = VehicleOf(vehicle);
  seat.vehicle.props = bare.props;
  seat.vehicle.weapons = bare.weapons;
  seat.vehicle.HP = bare.HP;
}

// The credit that ranked battles require.
std::int64_t LeastCredit() { return Constant(OtherRow::LadderCredit); }

}  // namespace

Matchmaker::Matchmaker(Lobby& lobby) : lobby_(lobby), fights_(lobby.Part<Fights>()) {
  // The listener keeps `this`, so the matchmaker must stay at its address for as long as Fights
  // can call it.
  fights_.OnReleased([this](const std::string& role, const std::string& battle) { Released(role, battle); });
  ReadModes();
}

// Turns each row of modes.tsv into queues. An ordinary mode gets one under its own number, plus
// one for each StdTeamMode row with a range of vehicles; a mission gets one for each of its
// StdTeamMode rows and none under its own number.
void Matchmaker::ReadModes() {
  for (const DataRow& row : ServerRows(lobby_, "modes.tsv")) {
    const auto mode = std::uint32_t(row.Number("mode"));
    const auto& teams = GetMetaDataMap<StdTeamMode>();
    if (std::ranges::none_of(teams, [mode](const StdTeamMode& team) { return team.battle_mode == std::int64_t(mode); }))
      row.Report("mode", "isn't a mode");
    std::vector<EBattleMode>& rules = rules_[mode];
    for (const std::int32_t one : row.Ids("battle")) rules.push_back(EBattleMode(one));
    seconds_[mode] = row.Number("seconds");
    // Maps are picked for the first rules of the row alone. DrawRules therefore has to check
    // whether the map suits any of the other rules.
    QueueMode one{.id = mode,
                  .seats = int(row.Number("seats")),
                  .wait = double(row.Number("wait")),
                  .late = double(row.Number("late")),
                  .ladder = row.Number("ladder") != 0,
                  .together = IsMission(EMatchMode(mode)),
                  .maps = MapsOf(lobby_, rules.front()),
                  .newcomerMaps = MapsOf(lobby_, rules.front(), false)};
    if (one.maps.empty()) {
      row.Report("battle", "is played on no map of maps.tsv, so nobody can play this mode");
      continue;
    }
    if (!one.together) modes_.push_back(one);
    for (const StdTeamMode& team : GetMetaDataMap<StdTeamMode>()) {
      // `one` is reused for each special queue: only its id changes, so seats, waiting times and
      // maps are those of the mode's row.
      if (team.battle_mode != std::int64_t(mode) || (!one.together && !HasRange(team))) continue;
      one.id = std::uint32_t(team.mode_id);
      // Points into the table itself, so the table's rows must not move while the matchmaker
      // exists.
      special_[one.id] = &team;
      // Copied under the new id, so that Begin and DrawRules can look up either sort of queue in
      // the same way.
      rules_[one.id] = rules_[mode];
      seconds_[one.id] = seconds_[mode];
      modes_.push_back(one);
    }
  }
}

Queue& Matchmaker::Waiting() {
  return queue_ ? *queue_ : queue_.emplace(modes_, OpponentVehicles(), std::uint32_t(lobby_.Random()));
}

// A row with mode_id 31 and battle_mode 3, for example, goes to queue 31 if ReadModes gave it one,
// and otherwise shares queue 3 with the other rows of that mode.
std::uint32_t Matchmaker::QueueOf(const StdTeamMode& mode) const {
  return std::uint32_t(special_.contains(std::uint32_t(mode.mode_id)) ? mode.mode_id : mode.battle_mode);
}

// Each refusal is thrown before waiting_ changes, so a refused unit leaves no trace there. One
// member who fails a check keeps out the whole unit.
void Matchmaker::Enter(const std::string& unit, const StdTeamMode& mode, std::vector<Fighter> fighters) {
  MatchUnit waiting{.id = unit, .mode = QueueOf(mode), .players = {}};
  const bool ladder = EMatchMode(mode.battle_mode) == EMatchMode::EMatchModeLadder;
  const Ladder::Kind kind = fighters.size() > 1 ? Ladder::kTeam : Ladder::kAlone;
  for (const Fighter& one : fighters) {
    const Player player = lobby_.Of(one.role);
    if (IsBusy(player)) throw Refused(eTeam_Busy);  // waits or fights already, alone or with a team
    player.Need(FunctionOfMode(EMatchMode(mode.battle_mode)));
    // From here on the checks use owned.vehicle, because one.vehicle may be 0 for the player's
    // first vehicle.
    const Garage::Owned owned = Garage::Chosen(player, one.vehicle);
    const auto* vehicle = GetMetaData<StdVehicle>(owned.vehicle);
    if (!vehicle) throw Refused(eTeam_NoVehicle);
    lobby_.Part<Calendar>().Need(std::uint32_t(mode.battle_mode), owned.vehicle);
    if (const std::uint32_t lack = LackFor(player, mode, owned.vehicle)) throw Refused(lack);
    // Strength has two scales: the ladder score in ranked battles, taken from the team or solo
    // board by the size of the unit, and the strength of the vehicle as it is set up in other
    // modes.
    waiting.players.push_back({.role = player.Uid(),
                               .rank = int(player.Level()),
                               .vehicle = MatchVehicleOf(*vehicle, owned.rank),
                               .strength = ladder ? int(lobby_.Part<Ladder>().ScoreOf(player, kind))
                                                  : int(StrengthOf(VehicleOf(Garage::SetupOf(player, owned))))});
  }
  // Conditions run once all players are listed, since they may inspect or extend the unit, and
  // before it is moved into the queue.
  for (const Condition& ask : conditions_) ask(mode, fighters, waiting);
  if (!Waiting().Add(std::move(waiting), Clock::Now())) throw Refused(eTeam_NoMode);
  Send(fighters, TSM_TEAM_MATCH_ENTER{.Error = 0,
                                      .WaitTime = 0,
                                      .CanCancel = true,
                                      .MatchUnitID = unit,
                                      .TeamModeID = std::uint32_t(mode.mode_id)});
  // The assignment empties `fighters`, so the message above has to go out first. Moved gets the
  // stored list, and its listeners already find the unit waiting.
  Moved(waiting_[unit] = std::move(fighters));
  StepSoon();
}

// Listeners aren't told the direction. They can ask UnitOf, because both callers change waiting_
// before they call this.
void Matchmaker::Moved(const std::vector<Fighter>& fighters) const {
  for (const Fighter& one : fighters)
    for (const auto& listener : moved_) listener(one.role);
}

std::optional<std::string> Matchmaker::UnitOf(RoleId role) const {
  for (const auto& [unit, fighters] : waiting_)
    if (std::ranges::find(fighters, role, &Fighter::role) != fighters.end()) return unit;
  return {};
}

// The only way out of waiting_. A unit that is unknown or already taken gives an empty list and
// calls no listener, so repeated calls do no harm. Listeners run after the removal and no longer
// find the unit with Waits or UnitOf.
std::vector<Matchmaker::Fighter> Matchmaker::Take(const std::string& unit) {
  const auto found = waiting_.extract(unit);
  if (!found) return {};
  Waiting().Remove(unit);
  for (const auto& listener : done_) listener(unit);
  Moved(found.mapped());
  return std::move(found.mapped());
}

void Matchmaker::Cancel(const std::string& unit) {
  const std::vector<Fighter> fighters = Take(unit);
  Send(fighters, TSM_TEAM_MATCH_CANCEL{.Error = 0, .WaitTime = 0});
  if (fighters.empty()) return;
  // The task needs its own copy of the fighters, as waiting_ has forgotten them by now.
  lobby_.schedule.After(kCancelShown, [this, fighters] {
    for (const Fighter& one : fighters)  // players who enter again at once stay on their wait screen
      if (!UnitOf(one.role)) lobby_.Of(one.role).Send(TSM_TEAM_MATCH_LEAVE{.Error = 0});
  });
}

void Matchmaker::Drop(const std::string& unit) { Send(Take(unit), TSM_TEAM_MATCH_LEAVE{.Error = 0}); }

bool Matchmaker::Recall(const Player& player) {
  if (!fights_.IsFighting(player)) return false;
  player.Send(fights_.CallOf(player.Uid()));  // their game may show no screen that waits for a battle
  return true;
}

// Keeps at most one timed check pending, however many units enter meanwhile.
void Matchmaker::StepSoon() {
  if (stepping_) return;
  stepping_ = true;
  lobby_.schedule.After(kStep, [this] {
    stepping_ = false;
    // The next check is planned before Step runs, so it doesn't depend on how Step ends. With
    // nobody waiting the chain stops, and the next Enter starts it again.
    if (!waiting_.empty()) StepSoon();
    Step();
  });
}

void Matchmaker::Step() {
  // Comparing this number with the players online tells the queue whether somebody is left who
  // could still enter.
  std::size_t people = 0;
  for (const auto& [unit, fighters] : waiting_) people += fighters.size();
  // One at a time: each battle takes a few milliseconds, for which all others wait.
  const Queue::Orders orders = Waiting().Step(Clock::Now(), lobby_.Online().size() > people, 1);
  // After an order the next step follows without the usual pause, so several battles that are
  // ready start one after another while other tasks get their turn between them. The first step
  // without orders ends this.
  if (!orders.joins.empty() || !orders.starts.empty()) lobby_.schedule.After(0, [this] { Step(); });
  // Must be registered before Join and Begin, which take units out of waiting_: the copy in
  // `before` is what TakeBack needs to find their players.
  if (!orders.joins.empty() || !orders.starts.empty())
    lobby_.IfUndone([this, orders, before = waiting_] { TakeBack(orders, before); });
  for (const Queue::Join& join : orders.joins) Join(join);
  for (const Queue::Start& start : orders.starts) Begin(start);
}

// If the transaction failed, such as on a full disk, these players must not wait for a battle that will never begin.
void Matchmaker::TakeBack(const Queue::Orders& orders, const std::map<std::string, std::vector<Fighter>>& before) {
  // A set, because a unit appears once for each of its seats.
  std::set<std::string> units;
  for (const Queue::Join& join : orders.joins) units.insert(join.unit.id);
  for (const Queue::Start& start : orders.starts)
    for (const MatchSeat& seat : start.seats) units.insert(seat.unit);
  for (const std::string& unit : units) {
    const auto fighters = before.find(unit);
    if (fighters == before.end()) continue;  // computer opponents
    // Join or Begin may have taken the unit already, in which case this does nothing. The players
    // are therefore read from the copy and not from the result.
    Take(unit);
    for (const Fighter& one : fighters->second) fights_.battles.Leave(lobby_.Of(one.role).Uid());
    Send(fighters->second, TSM_TEAM_MATCH_LEAVE{.Error = 0});
  }
  // Only battles that were to start are forgotten; one that a late unit was to join goes on.
  for (const Queue::Start& start : orders.starts) {
    Waiting().Over(start.battle);
    battles_.erase(start.battle);
  }
}

// Builds the plan in steps that rely on each other: map and rules first, then the seats, then the
// opponents or mission, which need the players' average rank. Only then does the battle start and
// are its players called.
void Matchmaker::Begin(const Queue::Start& start) {
  const auto& maps = BattleMaps::All(lobby_.world.options.data);
  const auto map = std::ranges::find(maps, start.map, &BattleMap::scene);
  // If no map has the scene that the queue chose, the first map of the list is used.
  const BattleMap& place = map == maps.end() ? maps.front() : *map;
  BattlePlan plan{.map = place, .mode = DrawRules(start, place), .matchMode = EMatchMode(start.mode)};
  if (const auto special = special_.find(start.mode); special != special_.end()) {
    // The id of a special queue is a mode_id, so the match mode has to come from its row. The
    // difficulty is held within 1 to 3: a 0 becomes 1 and a 5 becomes 3.
    plan.matchMode = EMatchMode(special->second->battle_mode);
    plan.difficulty = int(std::clamp<std::int64_t>(special->second->difficulty, 1, 3));
  }
  // Gives the queue the same rank limit for this battle that DrawRules applies to the players of
  // its start.
  if (HasOneLife(plan.mode)) Waiting().NeedRank(start.battle, kOneLifeRank);
  const std::int64_t seconds = seconds_[start.mode];
  plan.seconds = seconds ? int(seconds) : plan.map.seconds;
  if (const auto* course = plan.IsRace() ? GetMetaData<StdLogicMapMatchRace>(place.id) : nullptr)
    plan.countdown = int(course->countdown1);
  const int rank = AddSeats(plan, start);
  // Where there are no sides, each seat becomes a camp of its own: the third one gets kAlone + 2.
  // This replaces the camps that AddSeats copied from the queue.
  if (!plan.HasSides())
    for (std::size_t i = 0; i < plan.seats.size(); ++i) plan.seats[i].camp = kAlone + std::uint32_t(i);
  // Missions and the defence of bases have makers of their own. Otherwise MakeOpponents may return
  // a side, which is passed on to the queue for this battle.
  if (IsMission(plan.matchMode))
    MakeMission(lobby_, plan, rank);
  else if (plan.mode == EBattleMode::EBattleModePVPDefendAthena)
    MakeBases(lobby_, plan, rank);
  else if (const auto side = MakeOpponents(plan, rank, lobby_.Random, lobby_.world.options.data))
    Waiting().NeedSide(start.battle, int(*side));
  // The plan is moved away here, so the seats are read from the running battle below. battles_
  // must know the id for Released to find the battle later.
  const std::string& battle = battles_[start.battle] = fights_.Start(std::move(plan), false);
  for (const Seat& seat : fights_.battles.Find(battle)->Seats()) {
    if (seat.role.empty()) continue;
    // Players who fight without fuel have paid nothing, so nothing is recorded for them.
    if (!seat.player.noFule) fights_.Paid(seat.role, FuelFor(start.mode));
    Call(seat.role, UnitOf(RoleOf(seat.role)).value_or(""), start.mode);
  }
  // Comes after the calls, because UnitOf above finds only units that still wait.
  for (const MatchSeat& seat : start.seats)
    if (!seat.role.empty()) Take(seat.unit);  // nothing the second time
}

// Returns the players' average rank.
int Matchmaker::AddSeats(BattlePlan& plan, const Queue::Start& start) {
  // Races need at least one player among the seats, as the opponents copy this one's vehicle.
  const auto first = std::ranges::find_if(start.seats, [](const MatchSeat& seat) { return !seat.role.empty(); });
  std::vector<std::string> teams;
  int ranks = 0, players = 0;
  for (const MatchSeat& seat : start.seats) {
    if (seat.role.empty()) {
      // Opponents in races drive the player's vehicle, so that all are equally fast.
      const MatchVehicle& vehicle = plan.IsRace() ? first->vehicle : seat.vehicle;
      const int grade = plan.IsRace() ? 1 : vehicle.grade;
      plan.seats.push_back(
          {.camp = std::uint32_t(seat.camp), .grade = std::uint32_t(grade), .vehicle = VehicleOf(vehicle.id, grade)});
      continue;
    }
    // Teams are numbered by the first appearance of their unit, and a unit with a single seat gets
    // 0. Seats of units A, A, B, C, C get the teams 1, 1, 0, 3, 3.
    const auto team = std::ranges::find(teams, seat.unit) - teams.begin();
    if (team == std::ssize(teams)) teams.push_back(seat.unit);
    const bool alone = std::ranges::count(start.seats, seat.unit, &MatchSeat::unit) == 1;
    SeatPlan& own =
        plan.seats.emplace_back(SeatFor(seat.role, seat.vehicle, seat.camp, alone ? 0 : std::uint32_t(team + 1)));
    // Fuel is taken here, and a failure only marks the seat: the player still fights.
    own.player.noFule = !TakeFuel(seat.role, start.mode);
    if (plan.IsRace()) PrepareRacer(own, seat.vehicle.id, lobby_.Of(RoleOf(seat.role)), plan.map.id);
    // Rules other than the mode's first are explained to each player once. The tally has to be
    // read before it is raised, or it would never be 0.
    if (plan.mode != rules_[start.mode].front()) {
      Counter before = lobby_.Of(RoleOf(seat.role)).Tally("rules" + std::to_string(int(plan.mode)), Period::Ever);
      own.explain = before == 0;
      ++before;
    }
    ranks += int(own.player.Level);
    ++players;
  }
  // Rounded down: ranks 10, 13 and 14 give 37 / 3 = 12. Without players the divisor is 1 and the
  // result 0.
  return ranks / std::max(1, players);
}

// Chooses between the rules that the mode has on this map. Newcomers get the first ones, and players of low ranks none
// in which they would only watch after their first destruction.
EBattleMode Matchmaker::DrawRules(const Queue::Start& start, const BattleMap& map) {
  // The loop removes the requests of all seats, even after one has been found, so none is left
  // over for a later battle. A request skips the checks of map and rank below.
  std::optional<EBattleMode> request;
  for (const MatchSeat& seat : start.seats)
    if (const auto one = nextRules_.extract(seat.role); one && !request) request = one.mapped();
  if (request) return *request;
  std::vector<EBattleMode> rules = rules_[start.mode];
  const bool beginners = std::ranges::any_of(start.seats, [this](const MatchSeat& seat) {
    return !seat.role.empty() && lobby_.Of(RoleOf(seat.role)).Level() < kOneLifeRank;
  });
  // Works on a copy, so rules_ keeps its full list. If nothing remains, the mode's first rules
  // apply.
  std::erase_if(rules, [&](EBattleMode mode) { return !map.Plays(mode) || (beginners && HasOneLife(mode)); });
  return start.newcomers || rules.empty() ? rules_[start.mode].front() : rules[lobby_.Random() % rules.size()];
}

// Puts players into a battle that has just begun, in place of computer opponents.
void Matchmaker::Join(const Queue::Join& join) {
  const std::string battle = battles_[join.battle];
  const Battle* running = fights_.battles.Find(battle);
  // The loop below pairs fighters[i] with join.unit.players[i], which relies on Enter listing both
  // in the same order.
  const std::vector<Fighter> fighters = Take(join.unit.id);
  std::vector<RoleId> late;
  for (std::size_t i = 0; i < fighters.size(); ++i) {
    const MatchPlayer& one = join.unit.players[i];
    // Members of a unit share one late number, while a player who joins alone gets 0, as in
    // AddSeats.
    SeatPlan seat = SeatFor(one.role, one.vehicle, join.camp, fighters.size() > 1 ? lateTeam_ : 0);
    if (running && running->plan.IsRace())
      PrepareRacer(seat, one.vehicle.id, lobby_.Of(RoleOf(one.role)), running->plan.map.id);
    // Has to be settled before the battle is joined, as the seat carries the result with it.
    seat.player.noFule = !TakeFuel(one.role, join.unit.mode);
    const std::int64_t fuel = seat.player.noFule ? 0 : FuelFor(join.unit.mode);
    if (fights_.Join(battle, seat)) {
      fights_.Paid(one.role, fuel);
      Call(one.role, join.unit.id, join.unit.mode);
      continue;
    }
    // The battle didn't accept the seat: fuel that was taken goes back, and the player is sent out
    // of the wait screen after the loop. Others of the unit may still have got in.
    if (fuel > 0) Fuel::Return(lobby_.Of(fighters[i].role), fuel, {.show = PROTO_ITEMPACK::emItemShowType_None});
    late.push_back(fighters[i].role);
  }
  // Rises once for each joining unit, so two late teams never share a number.
  ++lateTeam_;
  for (const RoleId role : late) lobby_.Of(role).Send(TSM_TEAM_MATCH_LEAVE{.Error = 0});
}

// Takes either sort of queue id. An ordinary queue costs what the first StdTeamMode row of its
// mode costs, and a mode without a row costs nothing.
std::int64_t Matchmaker::FuelFor(std::uint32_t queue) const {
  if (const auto special = special_.find(queue); special != special_.end()) return ModeFuel::CostOf(*special->second);
  const auto& teams = GetMetaDataMap<StdTeamMode>();
  const auto mode =
      std::ranges::find_if(teams, [queue](const StdTeamMode& one) { return one.battle_mode == std::int64_t(queue); });
  return mode == teams.end() ? 0 : ModeFuel::CostOf(*mode);
}
// Players without enough fuel fight without rewards.
bool Matchmaker::TakeFuel(const std::string& role, std::uint32_t queue) const {
  return Fuel::Take(lobby_.Of(RoleOf(role)), FuelFor(queue));
}
std::uint32_t Matchmaker::LackFor(const Player& player, const StdTeamMode& mode, std::uint32_t vehicle) {
  if (vehicle && HasRange(mode)) {
    // Tenths, as players see it.
    const long score = std::lround(10 * VehicleScore(Garage::SetupOf(player, Garage::Chosen(player, vehicle))));
    // The score is rounded to tenths before it is compared: 7.96 becomes 80 and passes a minimum
    // of 8, because 80 isn't below 10 * 8.
    if (score < 10 * mode.min_vehicle_score || score > 10 * mode.max_vehicle_score) return eTeam_Limits;
  }
  const auto battle = EMatchMode(mode.battle_mode);
  // Ranked battles ask for credit and return here, so fuel isn't checked for them.
  if (battle == EMatchMode::EMatchModeLadder)
    return player.Count(MoneyItem(PROTO_ITEMPACK::CurrencyType_Credit)) < LeastCredit() ? std::uint32_t(eTeam_Credit)
                                                                                        : 0;
  if (!ModeFuel::IsNeeded(mode)) return 0;
  // Must come before the count, which would otherwise miss fuel that the refill adds.
  Fuel::Refill(player);
  return player.Count(Fuel::Item()) < ModeFuel::CostOf(mode) ? std::uint32_t(eTeam_Fuel) : 0;
}

SeatPlan Matchmaker::SeatFor(const std::string& role, const MatchVehicle& vehicle, int camp, std::uint32_t team) const {
  const Player player = lobby_.Of(RoleOf(role));
  SeatPlan seat = SeatOf(player, {vehicle.id, std::uint32_t(vehicle.grade)}, std::uint32_t(camp));
  seat.team = team;
  // Only members of a team get their team score here; for others the seat keeps what SeatOf has
  // set.
  if (team) seat.player.rankScore = std::uint32_t(lobby_.Part<Ladder>().ScoreOf(player, Ladder::kTeam));
  return seat;
}

// Games follow the queue's call on the screens that wait for a battle. Teams wait for missions in their room, where
// only the call into rooms' battles counts.
void Matchmaker::Call(const std::string& role, const std::string& unit, std::uint32_t queue) {
  const PROTO_MATCH::TSM_ROOM_FIGHT_START call = fights_.CallOf(role);
  const auto special = special_.find(queue);
  const auto mode = special == special_.end() ? EMatchMode() : EMatchMode(special->second->battle_mode);
  const bool mission = mode == EMatchMode::EMatchModePVEEscort || mode == EMatchMode::EMatchModePVEDefend;
  // A unit id that differs from the player's own role stands for a team here. Otherwise the same
  // battle id, check code and addresses are copied into the queue's message.
  if (mission && unit != role) return lobby_.Of(RoleOf(role)).Send(call);
  TSM_TEAM_FIGHT_START team{.battle_id = call.battle_id, .check_code = call.check_code};
  for (const PROTO_MATCH::TArenaAddress& at : call.addresss)
    team.addresss.push_back({.address = at.address, .port = at.port, .Type = at.Type});
  lobby_.Of(RoleOf(role)).Send(std::move(team));
}

void Matchmaker::Released(const std::string& role, const std::string& battle) {
  // battles_ is keyed by the queue's number, so the id from Fights has to be searched among the
  // values.
  const auto found = std::ranges::find(battles_, battle, &decltype(battles_)::value_type::second);
  if (found == battles_.end()) return;  // a test drive
  const Battle* ended = fights_.battles.Find(battle);
  // While the battle goes on, the queue only learns that this player has left. Once it is over or
  // can't be found, its number is dropped, and further releases from the same battle end at the
  // check above.
  if (ended && !ended->Over()) return Waiting().Left(found->first, role);
  Waiting().Over(found->first);
  battles_.erase(found);
}

}  // namespace localserver
