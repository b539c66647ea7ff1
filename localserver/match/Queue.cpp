/*
 * Keeps the waiting units and the running battles, and turns them into orders to join or start a
 * battle. Step first offers the empty seats of running battles to waiting units, then gathers the
 * rest into new battles, mode by mode. Time comes from the caller, so Add and Step need the same
 * clock. A battle stays open for late players until Over ends it, Left takes its last player out,
 * or its time for joining has passed.
 */
#include "localserver/match/Queue.h"

#include <algorithm>
#include <utility>

namespace localserver {

namespace {
constexpr std::size_t kLeastAllies = 3;  // in battles against the computer
}

Queue::Queue(std::vector<QueueMode> modes, std::vector<MatchVehicle> vehicles, std::uint32_t seed)
    : modes_(std::move(modes)), vehicles_(std::move(vehicles)), random_(seed) {}

const QueueMode* Queue::Find(std::uint32_t mode) const {
  const auto found = std::ranges::find(modes_, mode, &QueueMode::id);
  return found == modes_.end() ? nullptr : &*found;
}

bool Queue::Add(MatchUnit unit, double now) {
  const QueueMode* mode = Find(unit.mode);
  if (!mode || unit.players.empty() || Waits(unit.id)) return false;
  // A unit has to fit on one side. A larger one could find no place in Gather and would wait
  // forever, so it is refused here.
  if (int(unit.players.size()) > (unit.Newcomers() ? std::min(kNewcomerSeats, mode->seats) : mode->seats)) return false;
  waiting_.push_back({std::move(unit), now});
  return true;
}

bool Queue::Remove(const std::string& unit) {
  return std::erase_if(waiting_, [&](const Waiting& one) { return one.unit.id == unit; }) > 0;
}

bool Queue::Waits(const std::string& unit) const {
  return std::ranges::any_of(waiting_, [&](const Waiting& one) { return one.unit.id == unit; });
}

Queue::Orders Queue::Step(double now, bool othersMayCome, std::size_t most) {
  constexpr double kShort = 3;  // s
  Orders orders;
  // Enter takes seats as it answers, so the limit is tested before it: after `most` joins, the
  // remaining units keep waiting and no seat is marked for them.
  std::erase_if(waiting_, [&](const Waiting& one) { return orders.joins.size() < most && Enter(one, now, orders); });
  // The limit of starts is shared by the modes, so earlier modes use it up first. With no others
  // to come, a wait of 10 s becomes 3 s, and one of 2 s stays.
  for (const QueueMode& mode : modes_)
    Gather(mode, othersMayCome ? mode.wait : std::min(mode.wait, kShort), now, most, orders);
  return orders;
}

// Puts players into a battle that has just begun, in place of computer opponents.
bool Queue::Enter(const Waiting& waiting, double now, Orders& orders) {
  const MatchUnit& unit = waiting.unit;
  for (Running& battle : running_) {
    if (battle.mode->id != unit.mode || battle.mode->ladder || now - battle.begin > battle.mode->late) continue;
    if (battle.newcomers != unit.Newcomers()) continue;
    if (std::ranges::any_of(unit.players, [&](const MatchPlayer& one) { return one.rank < battle.leastRank; }))
      continue;
    if (std::ranges::any_of(unit.players, [&](const MatchPlayer& one) { return battle.left.contains(one.role); }))
      continue;
    const int first = PeopleOf(battle.seats, 1) < PeopleOf(battle.seats, 0) ? 1 : 0;
    const auto mates =
        unit.guild.empty() ? battle.seats.end() : std::ranges::find(battle.seats, unit.guild, &MatchSeat::guild);
    // The side with fewer people is tried first, side 0 on a tie. A unit with a guild mate in the
    // battle can join the mate's side or not at all. In a mode against the computer side 1 has no
    // seats, so the second pass finds the place.
    for (const int camp : {first, 1 - first}) {
      if (mates != battle.seats.end() && mates->camp != camp) continue;
      if (battle.camp && *battle.camp != camp) continue;
      std::vector<MatchSeat*> free;
      for (MatchSeat& seat : battle.seats)
        if (seat.camp == camp && seat.role.empty()) free.push_back(&seat);
      if (free.size() < unit.players.size()) continue;
      for (std::size_t i = 0; i < unit.players.size(); i++)
        *free[i] = {unit.players[i].role, unit.id, camp, unit.players[i].vehicle, unit.guild};
      orders.joins.push_back({battle.number, unit, camp});
      return true;
    }
  }
  return false;
}

void Queue::Gather(const QueueMode& mode, double wait, double now, std::size_t most, Orders& orders) {
  for (const bool newcomers : {false, true}) {
    const int seats = newcomers ? std::min(kNewcomerSeats, mode.seats) : mode.seats;
    const int all = mode.together ? seats : 2 * seats;
    while (orders.starts.size() < most) {
      std::vector<MatchUnit> units;
      double since = now;
      int people = 0;
      for (const Waiting& one : waiting_) {
        if (people == all) break;
        if (one.unit.mode != mode.id || one.unit.Newcomers() != newcomers) continue;
        since = std::min(since, one.since);
        units.push_back(one.unit);
        // Fit judges the list with the new unit already in it, hence the pop_back. In a shared
        // side of 4 with 3 people chosen, a pair would make 5 and is passed over, but a single
        // player behind it gets in.
        if (mode.together ? people + int(one.unit.players.size()) <= seats : Fit(units, seats))
          people += int(one.unit.players.size());
        else
          units.pop_back();  // a smaller unit behind it may still fit
      }
      if (units.empty() || (now - since < wait && people < all)) break;
      // Started units must leave waiting_ before the next round, or they would be gathered again.
      // With 25 single players and 10 seats per side, 20 start at once and 5 wait until their time
      // is up.
      for (const MatchUnit& unit : units) Remove(unit.id);
      orders.starts.push_back(Begin(mode, std::move(units), now));
    }
  }
}

Queue::Start Queue::Begin(const QueueMode& mode, std::vector<MatchUnit> units, double now) {
  const bool newcomers = std::ranges::all_of(units, &MatchUnit::Newcomers);
  const int perSide = newcomers ? std::min(kNewcomerSeats, mode.seats) : mode.seats;
  std::vector<MatchSeat> seats;
  if (mode.together) {
    // A lone player gets two computer allies in copies of the player's vehicle. This needs at
    // least one player, which Gather ensures.
    for (const MatchUnit& unit : units)
      for (const MatchPlayer& player : unit.players) seats.push_back({player.role, unit.id, 0, player.vehicle});
    while (seats.size() < kLeastAllies) seats.push_back({{}, {}, 0, seats.front().vehicle});
  } else {
    seats = MakeSides(std::move(units), perSide, vehicles_, random_);
  }
  // The pointer to the mode stays valid because modes_ is const. The seats are copied here, since
  // Enter and Left change them later, and then moved into the order.
  running_.push_back({++last_, &mode, now, newcomers, seats});
  return {last_, mode.id, MapOf(newcomers && !mode.newcomerMaps.empty() ? mode.newcomerMaps : mode.maps),
          std::move(seats), newcomers};
}

// Each map comes before one comes again.
const std::string& Queue::MapOf(const std::vector<std::string>& maps) {
  static const std::string kNone;
  std::vector<const std::string*> others;
  const auto find = [&] {
    for (const std::string& map : maps)
      if (map != lastMap_ && !came_.contains(map)) others.push_back(&map);
    return !others.empty();
  };
  // When all maps have come, this mode's maps are released, but the last one is still left out:
  // after A, B, C the next is A or B. A mode with a single map gets it again.
  if (!find()) {
    for (const std::string& map : maps) came_.erase(map);
    if (!find()) return maps.empty() ? kNone : maps.front();
  }
  lastMap_ = *others[random_() % others.size()];
  came_.insert(lastMap_);
  return lastMap_;
}

void Queue::Left(int battle, const std::string& role) {
  const auto found = std::ranges::find(running_, battle, &Running::number);
  if (found == running_.end()) return;
  for (MatchSeat& seat : found->seats)
    if (seat.role == role) {
      seat.role.clear();
      seat.guild.clear();
    }
  // Enter reads this set to keep the player out. It has to be filled before the erase below, which
  // invalidates `found`.
  found->left.insert(role);
  if (PeopleOf(found->seats, 0) + PeopleOf(found->seats, 1) == 0) running_.erase(found);
}

void Queue::Over(int battle) {
  std::erase_if(running_, [&](const Running& one) { return one.number == battle; });
}

void Queue::NeedRank(int battle, int rank) {
  const auto found = std::ranges::find(running_, battle, &Running::number);
  if (found != running_.end()) found->leastRank = rank;
}
void Queue::NeedSide(int battle, int camp) {
  const auto found = std::ranges::find(running_, battle, &Running::number);
  if (found != running_.end()) found->camp = camp;
}

}  // namespace localserver
