#pragma once

#include "localserver/battle/Battle.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/BattleRig.h"
#include "tests/rig/Distances.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeyPlayer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

// A battle of whole games whose players press keys as people do, and what honest ones would complain about: that they
// are thrown back or stopped, that the server or others have their vehicle elsewhere, that orders or shots are refused.
//
//   KeyBattle battle(0, 1);  // quick taps
//   battle.Run(60);
//   EXPECT_EQ(battle.Faults(), "");

struct KeyKind {
  const char* name;
  KeyPlayer::Way way;
  const char* map = "Amberfell";
  int tested = 0;  // the round that ./test begins: one that has shown a fault, if any has
  enum { Anywhere, Close, Narrow } where = Anywhere;  // Narrow: on bridges, and between walls
  bool flies = false;                                 // only helicopters
  bool dies = false;                                  // the vehicles are destroyed again and again
  int seconds = 420;                                  // of the battle, which may end while keys are held
};
// In all of them, the players press keys in the countdown already.
inline constexpr KeyKind kKeyKinds[] = {
    {.name = "quick taps", .way = &KeyPlayer::Tap, .tested = 1},
    {.name = "quick gears", .way = &KeyPlayer::ChangeGears, .tested = 3},
    {.name = "all keys", .way = &KeyPlayer::PressAll},
    {.name = "joystick", .way = &KeyPlayer::MoveFinger, .map = "Twinford", .tested = 1},
    {.name = "helicopters", .way = &KeyPlayer::PressAll, .map = "Stonegate", .tested = 1, .flies = true},
    {.name = "slides", .way = &KeyPlayer::Slide, .tested = 4, .flies = true},
    {.name = "races", .way = &KeyPlayer::Race, .map = "Ringmere"},
    {.name = "pushes", .way = &KeyPlayer::Ram, .tested = 5, .where = KeyKind::Close},
    {.name = "pushes in flight", .way = &KeyPlayer::Ram, .tested = 7, .where = KeyKind::Close, .flies = true},
    {.name = "bridges", .way = &KeyPlayer::Tap, .map = "Twinford", .tested = 3, .where = KeyKind::Narrow},
    {.name = "narrow streets", .way = &KeyPlayer::Tap, .map = "Stonegate", .tested = 1, .where = KeyKind::Narrow},
    {.name = "revivals", .way = &KeyPlayer::Tap, .map = "Coldwater", .tested = 1, .dies = true},
    {.name = "last second", .way = &KeyPlayer::Tap, .map = "ProvingGround", .seconds = 15},
};

class KeyBattle {
public:
  static constexpr std::size_t kPlayers = 3;  // the first and the last are friends
  // Of a line, each way, in s. Without any, a game would have all orders in the same step, which hides faults.
  static constexpr double kGood = 0.03, kSlow = 0.15;
  // Each round has other vehicles, rhythms and places, and every second one slow lines.
  KeyBattle(int kind, int round)
      : kind_(kKeyKinds[kind]),
        slow_(round % 2),
        seed_(kind + 13 * round),
        map_(*std::ranges::find(localserver::BattleMaps::All(), kind_.map, &localserver::BattleMap::scene)) {
    FindGoals();
    const std::vector<localserver::BadNetworkOptions> lines(kPlayers, {.delay = Delay()});
    rig_.emplace(BattleRig::Options{
        .lines = lines, .plan = [this] { return Plan(); }, .press = [this](BattleRig& rig) { Press(rig); }});
  }
  KeyBattle(const KeyBattle&) = delete;
  KeyBattle& operator=(const KeyBattle&) = delete;

  int trace = 0;  // a vehicle: prints where the server and each game have it, in every step
  void Run(double seconds) {
    for (const double end = Clock::Now() + seconds; Clock::Now() < end && rig_->battles->Find(rig_->battle);)
      rig_->Step();
  }

  // ---- what was measured

  Distances others;   // where others see the vehicles
  double server = 0;  // m from where the server has a vehicle to where it was lately, at most
  double late = 0;    // s since the vehicle was there, at most
  double jump = 0;    // m that a vehicle got on in one game frame, at most
  double driven = 0;  // m, all together
  int thrown = 0;     // how often a vehicle jumped
  int stopped = 0;    // how often the server stopped one
  int shots = 0;      // and uses of abilities
  std::map<std::string, int> refusals;
  int Lost() const {              // shots that another game never saw
    constexpr int kArrives = 40;  // steps
    return int(std::ranges::count_if(fired_, [&](const auto& shot) { return shot.second < fought_ - kArrives; }));
  }

  // What honest players would notice; empty: nothing.
  std::string Faults() const {
    // Others let a vehicle drive on until its next order has come. That is the way in this time at the highest speed,
    // and what vehicles lose in collisions that games compute a little differently: 2.6 m on good lines.
    constexpr double kFastest = 25, kCollisions = 3;  // m/s, m
    const double mostApart = kCollisions + (slow_ ? 2 * kSlow * kFastest : 0);
    // Games report at least twice a second, in the next turn. Hits count within 15 m of the server's place.
    const double latest = 1 + Delay(), mostAstray = 3;  // s, m
    constexpr int kMostHops = 80;   // game frames of all; others only hear of a jump with the next report
    constexpr int kMostJerks = 65;  // the same; on slow lines, each turn is seen so late that it jerks
    std::string all;
    const auto add = [&all](bool fault, const std::string& text) {
      if (fault) all += (all.empty() ? "" : "; ") + text;
    };
    const auto tenths = [](double number) { return std::round(number * 10) / 10; };
    add(thrown, Format("thrown back {0} times, by up to {1} m", thrown, tenths(jump)));
    add(stopped, Format("stopped {0} times", stopped));
    add(server > mostAstray, Format("the server had a vehicle {0} m from its way", tenths(server)));
    add(late > latest, Format("the server had a vehicle where it was {0} s earlier", tenths(late)));
    add(others.lasting > mostApart,
        Format("others saw a vehicle {0} m from its place for half a second", tenths(others.lasting)));
    add(others.hops > kMostHops, Format("others saw a vehicle too high or low in {0} game frames", others.hops));
    add(!slow_ && others.jerks > kMostJerks, Format("others saw a vehicle jerk in {0} game frames", others.jerks));
    add(Lost(), Format("{0} of {1} shots were dropped", Lost(), shots));
    for (const auto& [why, times] : refusals) add(true, Format("refused {0} times: {1}", times, why));
    return all;
  }

private:
  struct Own {
    std::map<int, engine::Vec3> way;  // by game frame: where its player's game has lately had it
    int unsure = 0;                   // step until which it has just been destroyed or revived
    bool heard = false;               // its game's messages are counted
    bool fights = false;
  };

  double Delay() const { return slow_ ? kSlow : kGood; }

  void FindGoals() {
    for (const auto* places : {&map_.born[0], &map_.born[1], &map_.scattered, &map_.flags})
      for (const localserver::Place& place : *places) goals_.push_back({place.x, place.z});
    if (kind_.where != KeyKind::Narrow) return;
    goals_.clear();
    for (float x = map_.low.x; x < map_.high.x; x += WayGrid::kCell)
      for (float z = map_.low.z; z < map_.high.z; z += WayGrid::kCell)
        if (map_.ways->IsNarrow({x, z})) goals_.push_back({x, z});
  }

  localserver::BattlePlan Plan() {
    constexpr int kCountdown = 4;  // s in which the players press keys already
    const bool races = map_.Plays(EBattleMode::EBattleModeRacingRazi);
    localserver::BattlePlan plan{.map = kind_.where == KeyKind::Close ? map_.ForPractice() : map_,
                                 .mode = races ? EBattleMode::EBattleModeRacingRazi : EBattleMode::EBattleModeNormal,
                                 .seconds = kind_.seconds,
                                 .countdown = kCountdown,
                                 .reliveSeconds = 2};
    std::vector<std::uint32_t> vehicles;
    for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
      if (row.have_type != 0 && (!kind_.flies || row.type == Num(EVehicleType::Vehicle_Helicopter)))
        vehicles.push_back(std::uint32_t(row.id));
    std::ranges::sort(vehicles);
    for (std::size_t i = 0; i < kPlayers; ++i) {
      const std::uint32_t vehicle = races ? kKestrel : vehicles[(std::size_t(seed_) * 5 + i * 7) % vehicles.size()];
      localserver::SeatPlan& seat = plan.seats.emplace_back(localserver::SeatPlan{
          .role = std::to_string(i), .camp = std::uint32_t(i % 2), .vehicle = localserver::VehicleOf(vehicle)});
      if (!plan.HasSides()) seat.camp = localserver::kAlone + std::uint32_t(i);
      seat.vehicle.PlayerName = "P" + seat.role;
    }
    return plan;
  }

  // ---- each step

  void Press(BattleRig& rig) {
    ++step_;
    if (players_.empty())
      for (std::size_t i = 0; i < rig.games.size(); ++i)
        players_.emplace_back(rig[i], kind_.way, std::uint32_t(seed_ * 10) + std::uint32_t(i), *map_.ways, goals_);
    own_.resize(players_.size());
    for (std::size_t i = 0; i < players_.size(); ++i) {
      if (!own_[i].heard && rig[i].Running()) Hear(rig[i], i);
      players_[i].Step();
    }
    localserver::Battle* battle = rig.battles->Find(rig.battle);
    if (!battle) return;
    refusals = battle->Refusals();
    if (!battle->Fighting()) return;
    fought_ = step_;
    constexpr int kDies = 160;  // steps
    for (std::size_t i = 0; i < players_.size(); ++i) {
      localserver::Seat& seat = *battle->Find(std::int64_t(i) + 1);
      if (!std::exchange(own_[i].fights, true)) battle->Flag(seat, BATTLEPROP::eFlag_Invincible, true);
      if (kind_.dies && (step_ + int(i) * 50) % kDies == 0) battle->Kill(seat, seat);
    }
    if (!std::ranges::all_of(rig.games, [](BattleRig::Game& game) { return game.Ready(); })) return;
    for (std::size_t i = 0; i < players_.size(); ++i) Watch(rig[i], *battle->Find(std::int64_t(i) + 1), own_[i]);
    others.Watch(rig);
    if (trace) Print(rig, *battle);
  }

  void Print(BattleRig& rig, localserver::Battle& battle) const {
    const localserver::Seat& seat = *battle.Find(trace);
    std::printf("%d: server %.1f, %.1f%s", battle.Frame(), seat.place.x, seat.place.z, seat.dead ? " destroyed" : "");
    for (BattleRig::Game& game : rig.games) {
      const engine::Vec3 place = game.Place(trace);
      std::printf(" | game %s, %d: %.1f, %.1f%s", game.role.c_str(), game.Frame(), place.x, place.z,
                  game.Alive(trace) ? "" : " destroyed");
    }
    std::puts("");
  }

  void Watch(BattleRig::Game& game, const localserver::Seat& seat, Own& own) {
    constexpr int kSettles = 20;  // steps after a revival
    if (seat.dead || !game.Alive(int(seat.id))) own.unsure = step_ + kSettles;
    if (step_ < own.unsure) return own.way.clear();
    const int frame = game.Frame();
    const engine::Vec3 place = game.Place(int(seat.id));
    if (!own.way.empty()) {
      constexpr double kThrown = 6;  // m; collisions push vehicles apart by up to 4 m
      const auto& [last, from] = *own.way.rbegin();
      const double way = GameUtil::DistanceWithoutY(place, from) / std::max(1, frame - last);
      jump = std::max(jump, way);
      thrown += way > kThrown;
      driven += way;
    }
    own.way[frame] = place;
    const int oldest = frame - localserver::Battle::kFramesPerSecond * 2 - int(Delay() * 20);
    while (own.way.begin()->first < oldest) own.way.erase(own.way.begin());
    if (own.way.begin()->first > oldest + 1) return;
    const auto away = [&seat](const auto& was) {
      return double(GameUtil::DistanceWithoutY(was.second, {seat.place.x, 0, seat.place.z}));
    };
    const auto there = std::ranges::min_element(own.way, {}, away);
    server = std::max(server, away(*there));
    const auto since = std::ranges::find_if(own.way | std::views::reverse,
                                            [&](const auto& was) { return away(was) < away(*there) + 1; });
    late = std::max(late, double(frame - since->first) / localserver::Battle::kFramesPerSecond);
  }

  // Notes stops, and shots that others see.
  void Hear(BattleRig::Game& game, std::size_t player) {
    using namespace PROTO_FRAME_SyncAction;
    own_[player].heard = true;
    game.In([&] {
      NetTap::Ins().received += [this, player](SocketType, const MessageObject& message) {
        constexpr int kForced = 2000;  // `source` of a stop that the server forces
        if (const auto stop = message.Rec<SCSyncLOcationAction>())
          stopped += stop->baseinfo->player_guid == int(player) + 1 && stop->particulData->source == kForced;
        if (const auto shot = message.Rec<SCSkillCastAction>()) fired_.erase(KeyOf(*shot));
      };
      NetTap::Ins().sent += [this, player](SocketType, const MessageObject& message) {
        const auto shot = message.Rec<CSSkillCastAction>();
        if (!shot || step_ < own_[player].unsure) return;
        ++shots;
        fired_.emplace(KeyOf(*shot), step_);
      };
    });
  }

  // Its vehicle, frame and skill.
  static std::array<int, 3> KeyOf(const auto& shot) {
    return {shot.baseinfo->player_guid, shot.particulData->predictGameTurn, shot.particulData->skillid};
  }

  const KeyKind& kind_;
  const bool slow_;
  const int seed_;
  const localserver::BattleMap& map_;
  std::vector<MapSpot> goals_;
  std::vector<KeyPlayer> players_;
  std::vector<Own> own_;
  std::map<std::array<int, 3>, int> fired_;  // shots that no other game has seen yet, and their steps
  int step_ = 0, fought_ = 0;                // fought_: the last one before the battle's end
  std::optional<BattleRig> rig_;
};
