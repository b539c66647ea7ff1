#include "localserver/battle/Movement.h"

#include "localserver/battle/Battle.h"
#include "localserver/battle/LateReports.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/AccMotion.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/PveVehicle.h"
#include "rules/battle/WayGrid.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace localserver {

namespace {

constexpr int kSecond = Battle::kFramesPerSecond;
constexpr int kReports = kSecond / 2;  // frames between two reports of a vehicle that drives
constexpr int kRoundTrip = 20;         // frames by which games on a slow line are behind
constexpr int kWaits = 3 * kReports;   // frames without a report, after which the others see it stand
constexpr int kPauses = int(PlayerConnection::kSilence) * kSecond;  // the same while its connection pauses
constexpr float kClock = 1.03f;                                     // games' clocks may be a little faster
constexpr float kTouching = 12;  // metres between two vehicles that touch, if one is seen a little elsewhere

MapSpot WayTo(const Place& from, const Place& to) { return {to.x - from.x, to.z - from.z}; }

}  // namespace

// ---- what the others see

float Movement::SeenAhead() const { return SeenAhead(vehicle_.battle.Frame()); }
float Movement::SeenAhead(int frame) const {
  const int frames = std::max(0, frame - course_.frame);
  const float speed = std::abs(course_.speed) / 1000, seconds = float(frames) / kSecond;
  if (!course_.drives || frames <= kReports) return speed * seconds;
  return CalcResultDistOfAccMotion(Gathers(), speed, std::max(speed, Fastest()), seconds);  // by its orders
}

// ---- what the vehicle can do, with all its buffs

float Movement::Ability(std::uint32_t prop, float StdVehicle::* column, float usual) const {
  if (const auto own = FindProp(vehicle_.vehicle.props, prop)) return float(*own) / 1000;
  const auto* row = GetMetaData<StdVehicle>(vehicle_.vehicle.StdVehicleID);
  return row ? row->*column : usual;
}

float Movement::Fastest() const { return Ability(VehicleProp::Speed, &StdVehicle::move_speed, 15); }
float Movement::Gathers() const { return Ability(VehicleProp::Acceleration, &StdVehicle::start_speed_acc, 6); }

// Nobody drives wrecks, and only computer players those whose player is away. Racers roll out behind the finish.
bool Movement::IsDriven(int frame) const {
  constexpr int kRollsOut = 3 * kSecond;
  if (vehicle_.dead) return frame <= vehicle_.diedAt + kStampAhead;
  if (!vehicle_.Present()) return !vehicle_.vehicle.AIkismit.empty();
  const int finish = vehicle_.battle.plan.countdown * kSecond + int(vehicle_.raceTime) / Battle::kFrameMs;
  return !vehicle_.raceTime || frame <= finish + kRollsOut;
}

// In this direction, with this heading. Only helicopters get aside, also while they fly ahead.
float Movement::TopSpeed(MapSpot direction, float heading) const {
  const float cosine = direction.x * std::sin(heading * kRadians) + direction.z * std::cos(heading * kRadians),
              along = std::abs(cosine), across = std::sqrt(std::max(0.f, 1 - cosine * cosine));
  const float ahead = cosine >= 0 ? Fastest() : Ability(VehicleProp::BackwardSpeed, &StdVehicle::move_back_speed, 15),
              aside = Ability(VehicleProp::SidewaysSpeed, &StdVehicle::shift_speed, 0);
  return kClock * (aside > 0 ? std::min(ahead / along, aside / across) : ahead * along);
}

// Nobody moves buildings, or the truck of a convoy.
bool Movement::IsFixed() const {
  const auto* row = GetMetaData<StdVehicle>(vehicle_.vehicle.StdVehicleID);
  return (row && row->move_speed <= 0) ||
         vehicle_.vehicle.extendVehicleType == std::uint32_t(EPVEVehicleType::BeEscorts);
}

bool Movement::Touches(const Seat& other) const {
  return &other != &vehicle_ && Distance(other.place, vehicle_.place) - other.movement.SeenAhead() < kTouching;
}

// How fast others push it in this direction, in m/s. Only who drives into it does that.
float Movement::Pushed(MapSpot direction) const {
  constexpr float kAhead = 0.6f;  // cosine of 53 degrees: it may be at a corner of their front
  float fastest = 0;
  if (IsFixed()) return fastest;
  for (const Seat& other : vehicle_.battle.Seats()) {
    const Movement& its = other.movement;
    if (other.dead || its.course_.speed == 0 || !Touches(other)) continue;
    const MapSpot way = WayTo(other.place, vehicle_.place), velocity = its.drive_.velocity;
    if (Dot(way, velocity) > kAhead * Length(way) * Length(velocity))
      fastest = std::max(fastest, Dot(velocity, direction));
  }
  return fastest;
}

bool Movement::IsHeld() const {
  constexpr float kNear = 8;  // metres
  const Place& at = vehicle_.place;
  const WayGrid* ways = vehicle_.battle.plan.map.ways.get();
  for (float x = -kNear; ways && x <= kNear; x += WayGrid::kCell)
    for (float z = -kNear; z <= kNear; z += WayGrid::kCell)
      if (!ways->IsFree({at.x + x, at.z + z})) return true;
  return std::ranges::any_of(vehicle_.battle.Seats(), [this](const Seat& other) { return Touches(other); });
}

// ---- driving

// The first frame of its game from which a message can be that arrives now.
int Movement::OldestFrame() const {
  const Seat* game = vehicle_.Game();
  return game ? int(game->connection.DroveSince()) - kRoundTrip : 0;
}

// Its game may not have heard yet that the server has moved it: on a line that pauses, that takes seconds.
bool Movement::MayNotKnow(int frame) const { return frame <= put_ + 5 * kSecond; }

// A vehicle that has stood begins to drive.
void Movement::SetOff() {
  const int now = vehicle_.battle.Frame();
  const float kept = std::max(0.f, 1 - float(now - drive_.moved) / kSecond);  // share of its speed: none after a second
  drive_.velocity = drive_.velocity * kept;
  drive_.drift = drive_.drift * kept;
  drive_.pressed *= kept;
  drive_.moved = std::max(drive_.moved, now - 1);
  drive_.driven = std::max(drive_.driven, OldestFrame());
}

// Drives as far as it gets until this frame of its game. `speed`: which that reports, in m/s. False: it is still on the
// way.
bool Movement::DriveTo(const Place& to, int frame, float speed) {
  constexpr float kStands = 3;      // m/s, on average of a second
  constexpr float kBounces = 1.5f;  // vehicles that come off an obstacle gather speed so many times as fast
  constexpr float kPresses = 0.6f;  // share of its top speed that a vehicle has at most while something stops it
  constexpr float kHull = 1;        // metres that it may be ahead: a shell aimed at its middle still hits it
  constexpr float kTurn = 0.2f;     // s that it may be ahead: a turn of the game, in which others hear what it does
  constexpr float kSqueezed = 4;    // metres by which vehicles are moved out of what they touch
  const int now = vehicle_.battle.Frame();
  Place& at = vehicle_.place;

  // The time: as much as its game says. But who stood when a shell was fired at them sets off when the server hears of
  // it, so they only get the time that has passed here.
  const bool dodges = now <= shotAt_ && Length(drive_.drift) < kStands;
  drive_.moved = std::max(drive_.moved, now - kReports);
  const int frames = std::max(0, dodges ? std::min(frame - drive_.driven, now - drive_.moved) : frame - drive_.driven);
  drive_.moved = std::min(now, drive_.moved + frames);
  const float seconds = float(frames) / kSecond;

  const float heading = at.heading;
  const bool turned = TurnTo(to.heading, seconds);

  // The way in this time. Who turns back to dodge has to brake first.
  const MapSpot whole = WayTo(at, to);
  const float moved = Length(whole), last = Length(drive_.velocity);
  const MapSpot direction = moved > 0 ? whole / moved : drive_.velocity / std::max(1.f, last);
  const float before = dodges ? std::max(0.f, Dot(drive_.velocity, direction)) : std::max(last, drive_.pressed),
              top = IsDriven(frame) ? TopSpeed(direction, (heading + at.heading) / 2) : 0,
              gathers = Gathers() * (dodges ? 1 : kBounces),
              brakes = Ability(VehicleProp::Braking, &StdVehicle::stop_speed_acc, 11);
  float way = CalcResultDistOfAccMotion(before < top ? gathers : -brakes, before, top, seconds);
  if (!dodges) way = std::max(way, Pushed(direction) * seconds);

  // It is there, unless that is too far ahead. `ahead` is paid back when it is slower.
  drive_.ahead = std::max(std::min(0.f, drive_.ahead), drive_.ahead + moved - way);
  float granted = kHull + (dodges ? 0 : kTurn * before);
  if (drive_.ahead > granted && !dodges && !IsFixed() && IsHeld()) granted += kSqueezed;
  const float beyond = drive_.ahead - granted;
  const bool there = beyond <= 0;
  const float part = there ? 1 : std::max(0.f, moved - beyond) / std::max(moved, beyond);
  drive_.ahead = std::min(drive_.ahead, granted);
  // Who dodged gets their time afterwards.
  drive_.driven = drive_.ahead > 0 ? drive_.driven + frames : std::max(drive_.driven, frame);

  // Its speed: if it has set off and gathered speed all the time, it is twice as fast now as on average.
  if (seconds > 0) {
    const float slowest = std::max(0.f, std::min(before, last) - brakes * seconds),
                fastest = std::max(slowest, std::min(top, before + gathers * seconds)), mean = moved / seconds;
    const float faster = there ? std::clamp(std::max(mean, std::min(speed, 2 * mean + 1)), slowest, fastest) : fastest;
    drive_.velocity = direction * faster;
    drive_.drift = drive_.drift + (whole * part / seconds - drive_.drift) * std::min(1.f, seconds);
    // Who presses against something gathers speed, too, and has it at once when they come free. Until then the others
    // see the vehicle stand.
    const bool presses = there && speed > 2 * mean + 1 && IsHeld();
    drive_.pressed = presses ? std::min({speed, kPresses * Fastest(), before + Gathers() * seconds}) : 0;
  }
  at = {std::lerp(at.x, to.x, part), std::lerp(at.y, to.y, part), std::lerp(at.z, to.z, part), at.heading};
  return there && turned;
}

bool Movement::TurnTo(float heading, float seconds) {
  constexpr float kSpin = 60;  // degrees; pushes turn vehicles faster than they can
  const float turn = std::remainder(heading - vehicle_.place.heading, 360.f),
              most = kClock * seconds * Ability(VehicleProp::TurningSpeed, &StdVehicle::rotate_speed, 60);
  drive_.turned = std::max(0.f, drive_.turned + std::abs(turn) - most);
  const float beyond = std::max(0.f, drive_.turned - kSpin);
  drive_.turned -= beyond;
  vehicle_.place.heading += std::copysign(std::max(0.f, std::abs(turn) - beyond), turn);
  return beyond <= 0;
}

// The others see a vehicle at the height that its game reports, and it could be anywhere in the sky. Who drives off a
// cliff comes from above.
void Movement::LimitHeight(Place& at) const {
  constexpr float kJump = 10, kCliff = 30, kFlight = 50;  // metres; kFlight: helicopters
  const auto& ways = vehicle_.battle.plan.map.ways;
  if (!ways) return;
  const bool flies = VehicleTypeOf(vehicle_) == ::EVehicleType::Vehicle_Helicopter;
  const float ground = ways->Height({at.x, at.z});
  const float most = flies ? kFlight : std::clamp(vehicle_.place.y - ground, kJump, kCliff);
  at.y = std::clamp(at.y, ground - most, ground + most);
}

// ---- what its game says

void Movement::Order(int& frame) {
  if (!IsDriven(frame) || vehicle_.FollowsPath()) throw TooLate();
  const int now = vehicle_.battle.Frame();
  if (waited_ > kPauses) throw TooLate();  // nobody knows where it drives
  frame = std::max(frame, now <= shotAt_ && !course_.drives ? now - 1 : OldestFrame());
  if (!course_.drives) frame = std::max(frame, course_.frame + 1);  // the others ignore orders before its last stop
  setOff_ = frame;
  if (course_.drives) return;
  SetOff();
  course_ = {.frame = std::max(course_.frame, frame), .drives = true};
  goal_.reset();
}

bool Movement::Report(Place& at, Course& course) {
  constexpr float kLost = 100;  // metres that the fastest vehicles drive in the longest pause of a connection
  constexpr float kNear = 15;   // metres; if it is further off, its game hasn't heard yet that the server has moved it
  constexpr float kFaster = 3;  // m/s that it gathers until the next report
  Battle& battle = vehicle_.battle;
  const int start = battle.plan.countdown * kSecond - kStampAhead;  // nobody drives before
  if (course.frame < std::max(put_, start)) throw TooLate();
  LimitHeight(at);
  const auto before = std::pair(vehicle_.place, drive_);
  if (!course_.drives) SetOff();
  drive_.driven = std::max(drive_.driven, start);
  course.frame = std::max({course.frame, OldestFrame(), course.drives ? 0 : setOff_ + 1});
  const bool there = DriveTo(at, course.frame, std::hypot(course.speed, course.slideSpeed) / 1000);
  const float left = Distance(vehicle_.place, at);
  if (left > kNear && MayNotKnow(course.frame)) {
    std::tie(vehicle_.place, drive_) = before;
    throw TooLate();
  }
  goal_.reset();
  if (!battle.Within("way beyond the top speed", left, kLost)) {
    battle.StopAt(vehicle_, Battle::kForcedStop);
    Battle::Refuse("a vehicle faster than it can be");
  }
  if (!there) course.frame = battle.Frame();
  const float most = 1000 * (Length(drive_.velocity) + kFaster);
  for (float* speed : {&course.speed, &course.slideSpeed}) *speed = std::clamp(*speed, -most, most);
  const float mostTurn = 1000 * kClock * Ability(VehicleProp::TurningSpeed, &StdVehicle::rotate_speed, 60);
  course.turnSpeed = std::clamp(course.turnSpeed, -mostTurn, mostTurn);
  course_ = course.drives ? course : Course{.frame = course.frame};
  if (!course.drives && !there) goal_ = at;
  at = vehicle_.place;
  waited_ = 0;
  return there;
}

// As hard as it is heavy and drives towards the other one. That costs it its speed, which it has to gather again.
void Movement::Push(Seat& other, Impulse& impulse, int frame) {
  constexpr float kHits = 3;        // m/s; slower ones only lean on each other
  constexpr float kAside = 60;      // degrees by which it may be seen in another direction
  constexpr float kMostTurn = 600;  // at top speed
  Battle& battle = vehicle_.battle;
  Movement& its = other.movement;
  const float apart =
      Distance(vehicle_.place, other.place) - its.SeenAhead() - SeenAhead(std::min(frame, course_.frame + kReports));
  const bool elsewhere = MayNotKnow(frame) || its.MayNotKnow(frame);
  if (!battle.Fighting() || &other == &vehicle_ || vehicle_.dead || !IsDriven(frame) ||
      (elsewhere && apart > kTouching) || !battle.Within("push distance", apart, kTouching))
    throw TooLate();
  const bool leans = impulse.power <= 0;
  if (leans && frame < its.wasPushedAt_ + kReports) throw TooLate();  // all know that
  its.wasPushedAt_ = frame;
  if (leans) return void(impulse.turn = 0);
  const int now = battle.Frame();
  const float gathered = Gathers() * float(now - hasPushedAt_) / kSecond;
  if (gathered < kHits) throw TooLate();
  hasPushedAt_ = now;
  const MapSpot way = WayTo(vehicle_.place, other.place);
  const float towards = std::max(0.f, Dot(drive_.velocity, way) / std::max(1.f, Length(way))),
              speed = std::min(gathered, towards + Gathers() * kReports / kSecond), top = std::max(1.f, Fastest());
  const auto mass = float(FindProp(vehicle_.vehicle.props, VehicleProp::Mass).value_or(0));
  impulse.power = std::min(impulse.power, int(mass * speed));
  const float away = std::atan2(way.x, way.z) / kRadians;
  if (std::abs(std::remainder(float(impulse.angle) - away, 360.f)) > kAside) impulse.angle = int(away + 360) % 360;
  const int most = int(kMostTurn * std::min(1.f, speed / top));
  impulse.turn = std::clamp(impulse.turn, -most, most);
}

// ---- what happens to it

void Movement::Put() {
  course_ = {.frame = vehicle_.battle.Frame()};
  put_ = course_.frame;
  drive_.driven = std::max(drive_.driven, put_);
  goal_.reset();
  drive_.velocity = drive_.drift = {};
  drive_.pressed = 0;
  drive_.ahead = std::max(0.f, drive_.ahead);  // what it has got on too soon stays so: games can ask to be stopped
}

void Movement::Join() {
  Put();
  waited_ = 0;
}

void Movement::Wreck(float falls) {
  course_ = {.frame = course_.frame};
  goal_.reset();
  // It slides for a moment, and its game knows at once where to.
  drive_.ahead = -std::max(falls, Length(drive_.velocity));
}

void Movement::ShotAt(int until) { shotAt_ = std::max(shotAt_, until); }

bool Movement::Step(bool heard) {
  const int now = vehicle_.battle.Frame();
  CountTries();
  if (goal_ && now % Battle::kFramesPerTurn == 0) {
    const Place before = vehicle_.place;
    if (DriveTo(*goal_, now, 0) || Distance(vehicle_.place, before) == 0) goal_.reset();
    course_.frame = now;
    return true;
  }
  if (!course_.drives || ++waited_ <= (heard ? kWaits : kPauses)) return false;
  waited_ = kPauses + 1;
  course_ = {.frame = now};
  return true;
}

// By the server's clock alone: games choose their stamps and when they send something.
void Movement::CountTries() {
  constexpr int kDriveOrSlide = 0xff00ff;  // bytes of its orders; who only turns isn't trying to get away
  constexpr int kForgets = 5 * kSecond;    // who has rested for so long tries anew
  if (!course_.drives || !(course_.orders & kDriveOrSlide)) return;
  const BattlePlan& plan = vehicle_.battle.plan;
  const int now = vehicle_.battle.Frame();
  const bool rested = now > std::exchange(tried_, now) + kForgets;
  if (rested || Distance(vehicle_.place, stood_) > 1) {
    stood_ = vehicle_.place;
    vain_ = 0;
  } else if (plan.IsRace() || !plan.map.ways || IsHeld()) {  // nobody gains by it in a race
    ++vain_;
  }
}

bool Movement::IsStuck() const { return vain_ > 3 * kSecond && Distance(vehicle_.place, stood_) <= 1; }

}  // namespace localserver
