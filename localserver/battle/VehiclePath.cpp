/*
 * Plans how a vehicle drives, as a list of timed sections, and computes where it is in any frame
 * from that list alone. PathTo and PathToStop let a Planner append sections; it keeps the state at
 * the end of the last one, from which the next begins. VehiclePath::At later walks through the
 * same list and lets Within compute the part of a section that has passed. Both directions have to
 * use the same motion formulas, or the vehicle would jump where two sections meet.
 */
#include "localserver/battle/VehiclePath.h"

#include "localserver/battle/Battle.h"
#include "rules/battle/AccMotion.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WayGrid.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

using PROTO_FRAME_SyncAction::SPathMoveOpData;

namespace {

float SecondsBetween(int from, int to) { return float(to - from) / Battle::kFramesPerSecond; }
float HeadingTo(const Place& from, const Place& to) {
  // x comes first because headings count from the z axis towards x: a goal straight along x is at
  // 90 degrees.
  return HeadingOf({.heading = std::atan2(to.x - from.x, to.z - from.z) / kRadians});
}
// The shorter way round, from -180 to 180: from 350 to 5 it is 15 to the right, not 345 to the
// left.
float TurnBetween(float from, float to) { return std::remainder(to - from, 360.f); }  // above 0: to the right

// What the vehicle can do; per second.
struct Motor {
  explicit Motor(const VehicleInfo& vehicle) {
    const auto* row = GetMetaData<StdVehicle>(vehicle.StdVehicleID);
    // The vehicle's own prop, in thousandths (12500 is 12.5), goes before the column of its row.
    // Zero or less from either gives the usual value, so that nothing here divides by zero.
    const auto value = [&](std::uint32_t prop, float StdVehicle::* column, float usual) {
      const auto own = FindProp(vehicle.props, prop);
      const float found = own ? float(*own) / 1000 : row ? row->*column : 0;
      return found > 0 ? found : usual;
    };
    speed = value(VehicleProp::Speed, &StdVehicle::move_speed, 10);
    acceleration = value(VehicleProp::Acceleration, &StdVehicle::start_speed_acc, 4);
    braking = value(VehicleProp::Braking, &StdVehicle::stop_speed_acc, 8);
    turning = value(VehicleProp::TurningSpeed, &StdVehicle::rotate_speed, 30);
    turningAcceleration = value(VehicleProp::TurningAcceleration, &StdVehicle::rotate_start_speed_acc, 60);
  }
  float speed, acceleration, braking;  // metres
  float turning, turningAcceleration;  // degrees
};

// Appends sections to a path, each where the last one ends.
class Planner {
public:
  Planner(const VehicleInfo& vehicle, const VehiclePath::State& from, int begins) : motor_(vehicle), now_(from) {
    now_.place.heading = HeadingOf(from.place);
    path = {.begins = begins, .start = now_};
  }

  const VehiclePath::State& Now() const { return now_; }

  // Speed falls evenly to 0, so the way is half of speed times duration: from 10 m/s, braking at
  // 8, it takes 1.25 s and 6.25 m. A standing vehicle gets no section.
  void Brake() {
    if (now_.speed <= 0) return;
    const float seconds = now_.speed / motor_.braking;
    Straight(Ahead(now_.place, now_.speed * seconds / 2), {.duration = seconds});
  }

  // Only for a standing vehicle: the section keeps its place and has no driving speed. The motion
  // is computed in degrees instead of metres, without a braking part.
  void TurnTo(float heading) {
    const float turn = TurnBetween(now_.place.heading, heading);
    const AccMotion motion =
        CalcResultTimeOfAccMotion(motor_.turningAcceleration, 0, motor_.turning, 0, std::abs(turn), 0);
    SPathMoveOpData& op = Add(now_.place, heading, motion);
    op.AccVAngle = motor_.turningAcceleration;
    op.MaxAngle = motor_.turning;
    op.TurnDir = std::int32_t(turn > 0 ? TurnDir::Right : TurnDir::Left);
  }

  // Turns a little while it drives part of the way.
  void Bend(const Place& goal) {
    constexpr float kPart = 0.5f, kLongest = 10;  // of the way; metres
    // 30 m before the goal, the bend takes 10 m; 12 m before it, 6 m. The goal must not be where
    // the vehicle is, because the way is divided by its length below.
    const float whole = Distance(now_.place, goal), far = std::min(whole * kPart, kLongest);
    Place to = now_.place;
    for (const auto member : {&Place::x, &Place::y, &Place::z})
      to.*member = std::lerp(to.*member, goal.*member, far / whole);
    const AccMotion motion = CalcResultTimeOfAccMotion(motor_.acceleration, now_.speed, TopSpeed(), 0, far, 0);
    SPathMoveOpData& op = Drive(to, HeadingTo(now_.place, goal), motion);
    op.TurnDir = std::int32_t(TurnDir::ApproximateLine);
    op.AccVSpeed = motor_.acceleration;
    // Unlike a straight section, a bend ends in motion, and the next section starts at this speed.
    now_.speed = op.DestVS = motion.endSpeed;
  }

  void DriveTo(const Place& goal) {
    Straight(goal, CalcResultTimeOfAccMotion(motor_.acceleration, now_.speed, TopSpeed(), -motor_.braking,
                                             Distance(now_.place, goal), 0));
  }

  VehiclePath path;

private:
  float TopSpeed() const { return std::max(motor_.speed, now_.speed); }  // it may have been faster, with a buff
  void Straight(const Place& to, const AccMotion& motion) {
    SPathMoveOpData& op = Drive(to, now_.place.heading, motion);
    op.AccVSpeed = motor_.acceleration;
    op.DecVSpeed = -motor_.braking;
    op.bOver = true;
    // Only after Drive, which takes the section's first speed and top speed from the old value.
    now_.speed = 0;
  }
  SPathMoveOpData& Drive(const Place& to, float heading, const AccMotion& motion) {
    SPathMoveOpData& op = Add(to, heading, motion);
    op.StartVS = now_.speed;
    op.MaxSpeed = TopSpeed();
    return op;
  }
  // The reference is valid until the next section is added, because the list may then move in
  // memory.
  SPathMoveOpData& Add(const Place& to, float heading, const AccMotion& motion) {
    // Read before the new section is appended, since `back()` would then be the new one.
    const float starts = path.ops.empty() ? 0 : path.ops.back().startTime + path.ops.back().duringTime;
    now_.place = {to.x, to.y, to.z, heading};
    SPathMoveOpData& op = path.ops.emplace_back();
    op.startTime = starts;
    op.duringTime = motion.duration;
    op.AccTime = motion.accTime;
    op.index = std::int32_t(path.ops.size()) - 1;
    op.DestPos.Make() = {.x = to.x, .y = to.y, .z = to.z};
    op.DestDir = heading;
    return op;
  }

  const Motor motor_;
  VehiclePath::State now_;
};

// `t`: seconds since the section's start.
VehiclePath::State Within(const SPathMoveOpData& op, const Place& from, float t) {
  VehiclePath::State now{.place = from};
  if (op.TurnDir == std::int32_t(TurnDir::Left) || op.TurnDir == std::int32_t(TurnDir::Right)) {
    const float turned = CalcResultDistOfAccMotion(op.AccVAngle, op.StartVA, op.MaxAngle, t);
    now.place.heading += op.TurnDir == std::int32_t(TurnDir::Right) ? turned : -turned;
    now.place.heading = HeadingOf(now.place);
    return now;
  }
  // AccTime is when braking begins, and includes any time at top speed. With 4 m/s², a top speed
  // of 10 and an AccTime of 5 s, `full` is 10; half a second later, braking at 8, the speed is 6.
  const float full = std::min(op.MaxSpeed, op.StartVS + op.AccTime * op.AccVSpeed),
              brakes = std::max(0.f, t - op.AccTime);
  const float far = CalcResultDistOfAccMotion(op.AccVSpeed, op.StartVS, op.MaxSpeed, std::min(t, op.AccTime)) +
                    (brakes > 0 ? CalcResultDistOfAccMotion(op.DecVSpeed, full, 0, brakes) : 0);
  const Place to{op.DestPos->x, op.DestPos->y, op.DestPos->z};
  // The lower limit avoids a division by zero in a section without length; the upper one keeps
  // rounding from carrying the vehicle past its end.
  const float share = std::min(1.f, far / std::max(0.01f, Distance(from, to)));
  // The heading changes evenly with time, not with distance. The duration can't be 0 here, because
  // At only picks a section that hasn't ended yet.
  now.place = {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), std::lerp(from.z, to.z, share),
               from.heading + TurnBetween(from.heading, op.DestDir) * t / op.duringTime};
  now.speed =
      brakes > 0 ? std::max(0.f, full + op.DecVSpeed * brakes) : std::min(op.MaxSpeed, op.StartVS + t * op.AccVSpeed);
  return now;
}

// The points at which a way bends, and its end.
std::vector<Place> BendsTo(const Place& goal, const Place& from, const WayGrid* ways) {
  if (!ways) return {goal};
  std::vector<Place> bends;
  // The search leads to a free spot near the goal, as the goal itself may be blocked. If it finds
  // no way, the list stays empty and the vehicle drives nowhere.
  for (const MapSpot at : ways->Find({from.x, from.z}, ways->FreeNear({goal.x, goal.z})))
    bends.push_back({at.x, ways->Height(at), at.z});
  if (!bends.empty()) bends.erase(bends.begin());  // where it is now
  return bends;
}

}  // namespace

// Each finished section hands its end to the next one as the place where that starts. Before the
// path begins, the vehicle has its starting state, including the speed; after the last section it
// stands.
VehiclePath::State VehiclePath::At(int frame) const {
  const float time = SecondsBetween(begins, frame);
  State now = start;
  if (time <= 0) return now;
  for (const SPathMoveOpData& op : ops) {
    if (time < op.startTime + op.duringTime) return Within(op, now.place, time - op.startTime);
    now = {.place = {op.DestPos->x, op.DestPos->y, op.DestPos->z, op.DestDir}, .speed = op.DestVS};
  }
  now.speed = 0;
  return now;
}

// The state's speed is left at 0, also for a path without sections.
VehiclePath::State VehiclePath::End() const {
  if (ops.empty()) return {start.place};
  const SPathMoveOpData& last = ops.back();
  return {{last.DestPos->x, last.DestPos->y, last.DestPos->z, last.DestDir}};
}

bool VehiclePath::IsOver(int frame) const {
  return ops.empty() || SecondsBetween(begins, frame) >= ops.back().startTime + ops.back().duringTime;
}

VehiclePath PathTo(const Place& goal, const VehicleInfo& vehicle, const VehiclePath::State& from, int begins,
                   const WayGrid* ways) {
  constexpr float kSlight = 20, kStraight = 0.1f, kThere = 0.5f;  // degrees, metres
  Planner plan(vehicle, from, begins);
  // A reference into the planner: it moves along with each section that is added, so the distances
  // and headings below are measured from the latest place.
  const Place& at = plan.Now().place;
  std::vector<Place> bends = BendsTo(goal, at, ways);
  // Clients interpolate the heading of a bend between the two numbers: across north, it would go all the way round.
  if (from.speed > 0 && !bends.empty() && std::abs(HeadingTo(at, bends.front()) - at.heading) <= kSlight &&
      Distance(at, bends.front()) > kThere) {
    // The first bend stays in the list: the loop below drives the rest of the way to it, without
    // stopping to turn.
    plan.Bend(bends.front());
  } else if (from.speed > 0) {
    plan.Brake();
    // Braking has carried the vehicle on, so the way is searched again from where it stops.
    bends = BendsTo(goal, at, ways);
  }
  for (const Place& next : bends) {
    if (Distance(at, next) <= kThere) continue;
    // After a straight section the vehicle stands, so it can turn at each further bend. Only after
    // Bend is it still moving here, and then it already faces the point.
    if (plan.Now().speed <= 0 && std::abs(TurnBetween(at.heading, HeadingTo(at, next))) > kStraight)
      plan.TurnTo(HeadingTo(at, next));
    plan.DriveTo(next);
  }
  // A member isn't moved by itself on return; without this, the sections would be copied.
  return std::move(plan.path);
}

// For a vehicle that stands already, the path has no sections and is over at once.
VehiclePath PathToStop(const VehicleInfo& vehicle, const VehiclePath::State& from, int begins) {
  Planner plan(vehicle, from, begins);
  plan.Brake();
  return std::move(plan.path);
}

}  // namespace localserver
