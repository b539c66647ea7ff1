// A race: all players drive the laps of a course, and pass its check points in order. Each client detects the check
// points of its own vehicle; the server verifies them, tells the others, and decides who has finished, and when.
#include "localserver/battle/Battle.h"
#include "localserver/battle/Score.h"
#include "rules/battle/RaceCourse.h"
#include "rules/battle/RaceOrder.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kFrames = Battle::kFramesPerSecond, kLook = kFrames / 5;

// Points for racers who have finished, by their places.
constexpr std::int32_t kPoints[] = {10, 8, 6, 5, 4, 3, 2, 1};
std::int32_t PointsOf(const BattleResult::Of& of) {
  return of.raceTime && of.raceRank && of.raceRank <= std::size(kPoints) ? kPoints[of.raceRank - 1] : 0;
}

// A check point that a racer's game has reported, and when.
struct Reported {
  RacePoint point;
  int frame;
};

struct Racer {
  RaceLaps laps;
  std::vector<Reported> reported;  // they count as soon as the vehicle is seen to have passed them
  Place seen;                      // where the vehicle was a moment ago
  RacePoint back;                  // where they drove in the wrong direction
  int ordered = 0;                 // frame of the last driving order for one without a player
  Place stood;                     // where it last got ahead, and when
  int stoodSince = 0;
};

class Race {
public:
  explicit Race(Battle& battle) : battle_(battle), map_(GetMetaData<StdLogicMapMatchRace>(battle.plan.map.id)) {
    std::vector<RacePointInfo> points;
    for (const auto& [name, gate] : battle.plan.map.gates) points.emplace_back(name, MapSpot{gate.x, gate.z});
    course_ = RaceCourse(points);
    for (const auto& [name, gate] : battle.plan.map.gates) gates_[RacePointInfo(name, {}).Name] = gate;
  }

  // ---- reports of the clients

  void Reports(Seat& from, const TCM_RACE_PROGRESS& request) {
    if (!battle_.Fighting()) return;
    std::vector<Reported>& reported = racers_[from.id].reported;
    constexpr std::size_t kMost = 8;  // while a connection is interrupted
    if (reported.size() >= kMost) reported.erase(reported.begin());
    reported.push_back({PointOf(request.pointId), battle_.Frame()});
    CountReported(from);
  }

  // Their place in the race follows from it, and those who are behind find better items.
  void DrivesBack(Seat& from, const TCM_RACE_NIXING& request) {
    constexpr float kNear = 40;  // metres
    Racer& racer = racers_[from.id];
    const RacePoint back = request.pointid.empty() ? nullptr : PointOf(request.pointid);
    const auto away = [&] { return Length(back->Position - MapSpot{from.place.x, from.place.z}); };
    if (back && (!racer.laps.last || back->MainPointIndex > racer.laps.last->MainPointIndex ||
                 !battle_.Within("gate passed backwards", away(), kNear)))
      throw TooLate();
    racer.back = back;
    battle_.ToOthers(from, TSM_RACE_NIXING{.remoteId = from.id, .pointid = request.pointid});
  }

  // ---- time

  void Step() {
    if (battle_.Fighting() && battle_.Frame() % kLook == 0) {
      DriveComputerPlayers();
      for (Seat& seat : battle_.Seats()) {
        CountReported(seat);
        racers_[seat.id].seen = seat.place;
      }
    }
    const bool over = battle_.FramesLeft() <= 0;
    if (over || battle_.Frame() % kFrames == 0) Rank();
    if (!over && battle_.Frame() % kFrames == 0 && EndSoon()) battle_.ToAll(Countdown());  // the last ones have left
    if (!over) return;
    if (battle_.endsAt) BringHome();
    const auto winner = std::ranges::find(battle_.Seats(), 1u, &Seat::raceRank);
    battle_.End(winner->raceTime ? winner->camp : BattleResult::kNobody, BATTLEPROP::EBattleWinReasonDefaultKillCount);
  }

  void Welcome(Seat& newcomer) {
    if (!battle_.Fighting()) return;
    TSM_RACE_STATUS all;
    for (const Seat& seat : battle_.Seats()) {
      const Racer& racer = racers_[seat.id];
      all.playerStatus.push_back({.guid = seat.id,
                                  .pointId = NameOf(racer.laps.last),
                                  .circle = std::uint32_t(racer.laps.RaceCircle),
                                  .completed = seat.raceTime > 0,
                                  .usedTime = seat.raceTime,
                                  .nixingPointId = NameOf(racer.back)});
    }
    battle_.To(newcomer, all);
    TSM_RACE_PASS_POINTS passed;
    for (const auto& [lap, points] : racers_[newcomer.id].laps.Passed()) {
      auto& circle = passed.circles.emplace_back(TRacePassCircle{.circle = std::uint32_t(lap)});
      for (const RacePoint& point : points) circle.points.push_back(point->Name);
    }
    battle_.To(newcomer, passed);
    if (battle_.endsAt) battle_.To(newcomer, Countdown());
  }

  // Where a vehicle respawns: at the last gate that it has passed, or at the start. It doesn't drive there, so the
  // gates on its way don't count.
  Place HomeOf(const Seat& seat) {
    const auto& grid = battle_.plan.map.grid;
    Racer& racer = racers_[seat.id];
    return racer.seen = racer.laps.last ? LaneOf(seat, *racer.laps.last) : grid[(seat.id - 1) % grid.size()];
  }

  void Report(const BattleResult& result) {
    TSM_RACE_REPORT message;
    for (const BattleResult::Of& of : result.seats)
      message.reports.push_back({.roleName = of.report.roleName,
                                 .roleID = of.report.roleID,
                                 .level = of.report.level,
                                 .vipLevel = of.report.vipLevel,
                                 .stdVehicleID = of.report.stdVehicleID,
                                 .itemRewards = AllRewards(of.report),
                                 .countryId = of.report.countryId,
                                 .score = PointsOf(of),
                                 .noFule = of.report.noFule,
                                 .robot = of.report.robot || of.report.ai,
                                 .ranking = of.raceRank,
                                 .missioncomplete = of.raceTime > 0,
                                 .usedtime = of.raceTime,
                                 .historyUsedTime = BestOf(of.id),
                                 .remoteId = of.id});
    battle_.ToAll(message);
  }

private:
  int Laps() const { return map_ ? std::max(1, int(map_->circle)) : 1; }
  std::uint32_t BestOf(std::uint32_t id) const { return battle_.Need(id).bestTime; }
  static std::string NameOf(const RacePoint& point) { return point ? point->Name : ""; }
  RacePoint PointOf(const std::string& name) const {
    if (RacePoint point = course_.GetRacePointInfo(name)) return point;
    Battle::Refuse("no such check point");
  }

  // A position in a gate, beside the other vehicles.
  Place LaneOf(const Seat& seat, const RacePointInfo& gate) {
    constexpr float kApart = 4;  // metres
    Place place = gates_[gate.Name];
    const float side = (float(seat.id % 3) - 1) * kApart, turn = place.heading * kRadians;
    place.x += std::cos(turn) * side;
    place.z -= std::sin(turn) * side;
    return place;
  }

  // `frame`: in which they passed it.
  void CountPoint(Seat& who, const RacePoint& point, int frame) {
    Racer& racer = racers_[who.id];
    racer.laps.Pass(course_, point);
    racer.back = nullptr;
    battle_.ToOthers(who, ProgressOf(who));
    if (racer.laps.RaceCircle >= Laps()) Finishes(who, frame);
  }

  // Computer players drive from gate to gate, and leave the finish free once they are through.
  void DriveComputerPlayers() {
    constexpr float kPassed = 11, kAhead = 5;                         // metres
    constexpr int kReminder = 3 * kFrames, kPatience = 10 * kFrames;  // something may have stopped the vehicle
    for (Seat& seat : battle_.Seats()) {
      if (!seat.role.empty() || seat.dead) continue;
      Racer& racer = racers_[seat.id];
      const auto next = [&] {
        return racer.laps.last ? course_.PartAfter(racer.laps.last)->NextMainPointInfo
                               : course_.Points().front().CurMainPointInfo;
      };
      if (!seat.raceTime && Distance(seat.place, LaneOf(seat, *next())) < kPassed) {
        CountPoint(seat, next(), battle_.Frame());
        racer.ordered = 0;
      }
      if (!racer.ordered || Distance(seat.place, racer.stood) > kAhead) {
        racer.stood = seat.place;
        racer.stoodSince = battle_.Frame();
      }
      if (battle_.Frame() - racer.stoodSince > kPatience) seat.led = true;  // a modified game lets its rivals stand
      if (racer.ordered && (seat.raceTime || battle_.Frame() - racer.ordered < kReminder)) continue;
      racer.ordered = battle_.Frame();
      battle_.Drive(seat, LaneOf(seat, *next()));
    }
  }

  // Whether a vehicle that was seen at one place, and next at the other, can have touched the gate between them.
  static bool LeadsThrough(const Place& from, const Place& to, const RacePoint& gate) {
    constexpr float kGate = 13, kBend = 0.25f;  // metres: half its width, and the vehicle; share of the way
    const MapSpot start{from.x, from.z}, way = MapSpot{to.x, to.z} - start, there = gate->Position - start;
    const float length = Length(way), share = std::clamp(Dot(there, way) / std::max(1.f, length * length), 0.f, 1.f);
    return Length(there - way * share) <= kGate + kBend * length;
  }

  // Games report a gate at once, but their vehicle's place only twice a second. A missed gate is reported together with
  // the next one.
  void CountReported(Seat& who) {
    Racer& racer = racers_[who.id];
    const auto counts = [&](const Reported& one) {
      const GameRacePointData* part = course_.GetGameRacePointData(one.point->MainPointIndex);
      return LeadsThrough(racer.seen, who.place, one.point) ||
             (part && LeadsThrough(racer.seen, who.place, part->NextMainPointInfo));
    };
    for (std::size_t i = 0; i < racer.reported.size();) {
      if (!counts(racer.reported[i])) {
        ++i;
        continue;
      }
      const auto [point, frame] = racer.reported[i];
      racer.reported.erase(racer.reported.begin(), racer.reported.begin() + std::ptrdiff_t(i) + 1);
      i = 0;
      RacePoint missed;
      if (!who.raceTime && racer.laps.CheckPassPointIsValid(course_, point, missed)) CountPoint(who, point, frame);
    }
  }

  TSM_RACE_PROGRESS ProgressOf(const Seat& seat) {
    const RaceLaps& laps = racers_[seat.id].laps;
    return {.guid = seat.id, .pointId = NameOf(laps.last), .circle = std::uint32_t(laps.RaceCircle)};
  }

  TSM_RACE_COUNTDOWN Countdown() const { return {.countdown = std::uint32_t(battle_.FramesLeft() * Battle::kFrameMs)}; }

  // After the first racer has finished, the others have limited time.
  void Finishes(Seat& who, int frame) {
    constexpr int kSeenAfter = kFrames / 2 + kLook;  // games report twice a second where a vehicle is
    frame = std::max(frame, battle_.Frame() - kSeenAfter);
    who.raceTime = std::uint32_t((frame - battle_.plan.countdown * kFrames) * Battle::kFrameMs);
    battle_.ToAll(
        TSM_RACE_PLAYER_COMPLETE{.remoteId = who.id, .usedTime = who.raceTime, .historyUsedTime = BestOf(who.id)});
    const bool first = battle_.endsAt == 0;
    if (first) battle_.endsAt = battle_.Frame() + int(map_ ? map_->countdown2 : 30) * kFrames;
    if (EndSoon() || first) battle_.ToAll(Countdown());
  }

  // When all players have finished or left, the race ends after a short delay. True if this shortens it.
  bool EndSoon() {
    const int soon = battle_.Frame() + 6 * kFrames;
    const auto drives = [](const Seat& seat) { return !seat.role.empty() && !seat.raceTime; };
    if (soon >= battle_.endsAt || std::ranges::any_of(battle_.Seats(), drives)) return false;
    battle_.endsAt = soon;
    return true;
  }

  // The race doesn't wait for computer players: those who are still driving get an estimated time, if they would have
  // finished at all, and no player is ahead of them who hasn't either.
  void BringHome() {
    const float gates = float(course_.Points().size()), needed = gates * float(Laps());
    std::uint32_t firstLeft = ~0u;  // the rank of the best player who is still driving
    for (const Seat& seat : battle_.Seats())
      if (!seat.raceTime && !seat.role.empty()) firstLeft = std::min(firstLeft, seat.raceRank);
    for (Seat& seat : battle_.Seats()) {
      const RaceLaps& laps = racers_[seat.id].laps;
      if (seat.raceTime || seat.raceRank >= firstLeft || !laps.last) continue;
      const float passed = gates * float(laps.RaceCircle) + float(laps.last->MainPointIndex % int(gates));
      const float frames = float(battle_.Frame() - battle_.plan.countdown * kFrames) * needed / std::max(passed, 1.f);
      if (frames > float(battle_.plan.seconds * kFrames)) continue;
      seat.raceTime = std::uint32_t(frames) * Battle::kFrameMs + seat.raceRank;  // the rank keeps them in order
    }
  }

  void Rank() {
    std::vector<RaceStanding> standings;
    for (const Seat& seat : battle_.Seats()) {
      const Racer& racer = racers_[seat.id];
      standings.push_back(StandingOf(course_, racer.laps, racer.back, {seat.place.x, seat.place.z}));
      standings.back().completed = seat.raceTime > 0;
      standings.back().time = seat.raceTime;
    }
    const std::vector<int> ranks = RaceOrder(course_.Ways()).Ranks(standings);
    for (Seat& seat : battle_.Seats()) seat.raceRank = std::uint32_t(ranks[seat.id - 1]);
  }

  Battle& battle_;
  const StdLogicMapMatchRace* map_;
  RaceCourse course_;
  std::map<std::string, Place> gates_;
  std::map<std::uint32_t, Racer> racers_;  // by seat
};

}  // namespace

void RaceRules(Battle& battle) {
  if (!battle.plan.IsRace() || battle.plan.map.gates.empty() || battle.plan.map.grid.empty()) return;
  const auto race = std::make_shared<Race>(battle);
  battle.On([race](Seat& from, const TCM_RACE_PROGRESS& request) { race->Reports(from, request); });
  battle.On([race](Seat& from, const TCM_RACE_NIXING& request) { race->DrivesBack(from, request); });
  battle.EachFrame([race] { race->Step(); });
  battle.OnJoin([race](Seat& newcomer) { race->Welcome(newcomer); });
  battle.home = [race](const Seat& seat) { return race->HomeOf(seat); };
  battle.report = [race](const BattleResult& result) { race->Report(result); };
}
