// Forwards what the clients of a battle send to each other: orders, positions, pushes. Actions are passed on unchanged,
// or refused if they contradict what the server knows. Also opens the turns.
#include "localserver/battle/ActionHash.h"

#include "base/Bytes.h"
#include "localserver/battle/Battle.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/access.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WayGrid.h"
#include "rules/battle/WholeAction.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <concepts>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace localserver {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;
using PROTO_ARENA_LOGIC::TCM_VEHICLE_SIZE_INFO;

namespace {

constexpr int kOldest = 40, kNewest = 8;  // frames by which a timestamp may be behind or ahead
// The same for where a vehicle is. After a pause of the connection, old reports tell how it came to its new place, and
// a vehicle that has stopped sends nothing afterwards.
constexpr int kOldestReport = 200;
// The same for shots: if the others didn't see one, it couldn't hit them. Their games let the shell catch up.
constexpr int kOldestShot = 100;
// Frames of a vehicle's movement after which the others get all of it again, if they ignore its reports.
constexpr int kWhole = 30;
// Frames for which actions of a destroyed player are still accepted, since their client may not know it yet.
constexpr int kDeadGrace = 20;
// The same after the server has moved a vehicle: on a connection that pauses, its client hears of it seconds later.
constexpr int kForcedGrace = 100;

constexpr float kTouching = 12;  // metres between two vehicles that touch, if one of them is seen a little elsewhere

constexpr int kFocusLost = 999, kCollidePush = 3000;  // `source` of stops

SActionBaseInfo& BaseOf(auto& record) {
  if constexpr (requires { record.baseinfo; })
    return record.baseinfo.Make();
  else
    return record.baseInfo.Make();
}
// Lasting actions, which are valid until the next one: the turret's target, the weapon in use, the aimed enemy, and
// whether the player drives with the joystick.
template <class Record> constexpr bool kLasts =
    std::same_as<Record, CSFireRotAction> || std::same_as<Record, CSActiveWeaponChangeAction> ||
    std::same_as<Record, CSSyncAimTargetAction> || std::same_as<Record, CSChangeControlTypeAction>;
// Actions that only a player causes; clients send reports by themselves, and also aim (`NoteAim`).
template <class Record> constexpr bool kIsPlayersAction =
    std::same_as<Record, CSMoveAndRotAction> || std::same_as<Record, CSSkillCastAction> ||
    std::same_as<Record, CSActiveWeaponChangeAction> || std::same_as<Record, CSPathMoveAction>;
Place PlaceOf(const SVector3& at, float heading) { return {at.x, at.y, at.z, heading}; }

// A vehicle's movement in the format of the clients: 18 numbers. Each of the lists has a byte for driving, turning and
// sliding; the fourth byte of the orders is the gear.
Bytes MotionRecord(const Place& place, int orders, int directions, int states, std::array<float, 3> speeds) {
  Bytes record;
  const auto add = [&record](auto value) { std::ranges::copy(ByteUtil::Write(value), std::back_inserter(record)); };
  const auto part = [](int list, int shift) { return std::int32_t(std::uint32_t(list) >> shift & 0xff); };
  for (const int shift : {0, 8, 16}) add(part(directions, shift));
  add(part(orders, 0) | part(orders, 24) << 16);
  for (const int shift : {8, 16}) add(part(orders, shift));
  add(std::int32_t(0));  // not stopped
  add(std::int32_t(0));
  for (const int shift : {0, 8, 16}) add(part(states, shift));
  for (const float coordinate : {place.x, place.y, place.z}) add(coordinate);
  add(std::int32_t(place.heading * 1000));
  for (const float speed : speeds) add(std::int32_t(speed));
  return record;
}

}  // namespace

struct Battle::Relay {
  Battle& battle;
  Seat& from;

  // An action may arrive late, but it can't be ahead of the turns that were opened for the player.
  void CheckTimestamp(int frame, int oldest = kOldest) const {
    if (frame > battle.frame_ + kNewest) Refuse("a stamp from the future");
    if (frame < battle.frame_ - oldest) throw TooLate();
  }

  // Orders and shots: refused from destroyed vehicles, and before the fight begins.
  void CheckOrder(const Seat& actor, int frame, int oldest = kOldest) const {
    CheckTimestamp(frame, oldest);
    if (actor.dead && frame <= actor.diedAt + kDeadGrace) throw TooLate();
    if (actor.dead) Refuse("an order by a dead vehicle");
    if (battle.frame_ + kNewest < battle.plan.countdown * kFramesPerSecond) Refuse("an order before the start");
  }

  void CheckOnMap(const Place& place) const {
    if (!battle.plan.map.Contains(place)) Refuse("a place off the map");
  }

  // Includes what buffs and upgrades add.
  static float TopSpeedOf(const Seat& actor) {
    return std::max(actor.topSpeed, float(FindProp(actor.vehicle.props, VehicleProp::Speed).value_or(0)) / 1000);
  }

  static bool IsPushed(const Seat& actor, int frame) {
    constexpr int kRolls = 5 * kFramesPerSecond;
    return frame <= actor.pushedAt + kRolls;
  }
  // Games only report the beginning of a push. It goes on while they touch.
  void NotePush(Seat& actor) const {
    const auto touches = [&actor](const Seat& other) {
      return &other != &actor && !other.dead && Distance(other.place, actor.place) - other.SeenAhead() < kTouching;
    };
    if (IsPushed(actor, actor.motion.frame) && std::ranges::any_of(battle.seats_, touches))
      actor.pushedAt = actor.motion.frame;
  }

  // Whether its player has finished the race, and had the time to stop.
  bool HasArrived(const Seat& actor, int frame) const {
    constexpr int kRollsOut = 3 * kFramesPerSecond;
    const int finish = battle.plan.countdown * kFramesPerSecond + int(actor.raceTime) / kFrameMs;
    return actor.Present() && actor.raceTime && frame > finish + kRollsOut;
  }

  // The highest speed on its way to this place, if it is `ahead` straight ahead: helicopters fly aside at the same
  // time.
  static float TopSpeedTo(const Seat& actor, const Place& place, float ahead) {
    const float aside = float(FindProp(actor.vehicle.props, VehicleProp::SidewaysSpeed).value_or(0)) / 1000;
    if (aside <= 0) return ahead;
    const float heading = actor.place.heading + std::remainder(place.heading - actor.place.heading, 360.f) / 2;
    const float way = std::atan2(place.x - actor.place.x, place.z - actor.place.z) - heading * kRadians;
    return std::max(ahead, std::min(ahead / std::abs(std::cos(way)), aside / std::abs(std::sin(way))));
  }

  // Metres that the vehicle can have got on in these seconds before this frame of its game. Nobody drives a wreck, or
  // the vehicle of a player who has lost the connection or finished the race: these only move if others push them.
  float WayIn(const Seat& actor, const Place& place, float seconds, int frame) const {
    constexpr float kPushed = 8;  // m/s
    constexpr int kBrakes = kFramesPerSecond;
    const bool driven = actor.dead        ? frame <= actor.diedAt + kNewest
                        : actor.Present() ? !HasArrived(actor, frame)
                                          : !actor.vehicle.AIkismit.empty();
    const float pushed = IsPushed(actor, frame) ? kPushed * seconds : 0;
    if (!driven) return pushed;
    const int now = FindProp(actor.vehicle.props, VehicleProp::Speed).value_or(0);
    const float top = now <= 0 || frame <= actor.slowedAt + kBrakes ? TopSpeedOf(actor) : float(now) / 1000;
    return std::max(pushed, TopSpeedTo(actor, place, top) * seconds);
  }

  static float TurningSpeedOf(const Seat& actor) {  // degrees a second
    return float(FindProp(actor.vehicle.props, VehicleProp::TurningSpeed).value_or(60'000)) / 1000;
  }

  // Until the next report, the other games let the vehicle drive on at these speeds.
  void CheckSpeeds(const Seat& actor, const Seat::Motion& motion) const {
    constexpr float kDownhill = 2, kTurning = 360;  // factor of the top speed; degrees a second
    const float most = kDownhill * std::max(1.f, TopSpeedOf(actor)) * 1000;
    if (!battle.Within("reported speed", std::max(std::abs(motion.speed), std::abs(motion.slideSpeed)), most) ||
        !battle.Within("reported turn", std::abs(motion.turnSpeed), kTurning * 1000))
      Refuse("a speed that can't be");
  }

  // The others see a vehicle at the height that its game reports, and it could be anywhere in the sky. Who drives off a
  // cliff comes from above.
  void LimitHeight(const Seat& actor, SVector3& at) const {
    constexpr float kJump = 10, kCliff = 30, kFlight = 50;  // metres; kFlight: helicopters
    const auto& ways = battle.plan.map.ways;
    if (!ways || !battle.plan.map.Contains({at.x, at.y, at.z})) return;
    const bool flies = VehicleTypeOf(actor) == ::EVehicleType::Vehicle_Helicopter;
    const float ground = ways->Height({at.x, at.z});
    const float most = flies ? kFlight : std::clamp(actor.place.y - ground, kJump, kCliff);
    if (!battle.Within(flies ? "height of helicopters" : "height over the ground", std::abs(at.y - ground), most))
      at.y = std::clamp(at.y, ground - most, ground + most);
  }

  // Whether the vehicle's game may not have known in this frame that the server had put it elsewhere.
  static bool MayNotKnow(const Seat& actor, int frame) { return frame <= actor.putAt + kForcedGrace; }

  // Stores where a vehicle is by its own report, unless it can't have driven there. If it has only got a part of the
  // way yet, the others also see it there.
  void UpdatePosition(Seat& actor, SVector3& reported, float heading, Seat::Motion motion) const {
    constexpr float kFaster = 1.03f, kBurst = 6, kMost = 15;  // tolerance: factor of the top speed, and metres
    constexpr float kSpin = 60;                               // degrees; pushes turn vehicles faster than they can
    constexpr float kLongest = 3;  // s without reports for which a vehicle may have driven on
    constexpr int kTogether = 2;   // frames by which the timestamps of messages that were sent together may differ
    Place place = PlaceOf(reported, heading);
    CheckOnMap(place);
    CheckSpeeds(actor, motion);
    if (motion.frame < actor.putAt) throw TooLate();  // from before the server has put it elsewhere
    if (!actor.paths.empty()) throw TooLate();        // the server leads it
    if (!battle.Within("reports in wrong order", actor.motion.frame - motion.frame, kTogether)) throw TooLate();
    const int start = battle.plan.countdown * kFramesPerSecond - kNewest;
    if (motion.frame < start) throw TooLate();  // nobody drives before the start
    const float since = float(std::max(0, motion.frame - std::max(start, actor.motion.frame))) / kFramesPerSecond;
    // `ahead` and `turned` add up by how much all its reports exceed the highest speeds; they decrease while it is
    // slower. What is only a little too much counts as soon as it can be.
    const float way = kFaster * WayIn(actor, place, std::min(kLongest, since), motion.frame),
                moved = Distance(place, actor.place), turn = std::remainder(place.heading - actor.place.heading, 360.f);
    const float ahead = std::max(std::min(0.f, actor.ahead), actor.ahead + moved - way),
                turned = std::max(0.f, actor.turned + std::abs(turn) - kFaster * TurningSpeedOf(actor) * since);
    if (ahead > kMost && MayNotKnow(actor, motion.frame)) throw TooLate();
    if (!battle.Within("way beyond the top speed", ahead, kMost)) {
      if (actor.dead || motion.frame <= actor.forcedAt + kForcedGrace) throw TooLate();
      battle.StopAt(actor, kForcedStop);
      if (since > kLongest) throw TooLate();  // the connection was interrupted
      Refuse("a vehicle faster than it can be");
    }
    if (const float early = std::min(moved, ahead - kBurst); early > 0) {
      const Place whole = place;
      reported.x = place.x = std::lerp(whole.x, actor.place.x, early / moved);
      reported.z = place.z = std::lerp(whole.z, actor.place.z, early / moved);
      if (!motion.drives && way > 0)  // it won't report again
        battle.After(int(early / TopSpeedOf(actor) * kFramesPerSecond),
                     [&battle = battle, &actor, whole, early, frame = motion.frame] {
                       if (actor.motion.frame != frame || actor.motion.drives || actor.dead) return;
                       actor.place = whole;
                       actor.ahead += early;  // its next report also counts the time for this
                       battle.ShowStop(actor);
                     });
    }
    if (turned > kSpin)
      place.heading = actor.place.heading + std::copysign(std::max(0.f, std::abs(turn) - (turned - kSpin)), turn);
    // A vehicle that pushes against something reports its player's new orders with its movement.
    const bool reports = motion.drives && actor.motion.drives;
    if (reports && &actor == &from && motion.orders != actor.motion.orders) actor.acted = battle.frame_;
    motion.astray = IsAstray(actor, place, since, motion.frame) && motion.drives;
    // Other games follow the reports of a vehicle that drives. Otherwise they need its whole movement.
    if (motion.drives && (motion.astray || !reports)) ShowWhole(actor);
    actor.ahead = std::min(ahead, kBurst);
    actor.turned = std::min(turned, kSpin);
    actor.way += Distance(place, actor.place);  // not what it has only claimed
    if (motion.drives) actor.told = actor.way;
    actor.place = place;
    actor.motion = motion;
    NotePush(actor);
    if (Distance(place, actor.stood) > 1) {
      actor.stood = place;
      actor.stoodSince = battle.frame_;
    }
  }

  // Other games run no report whose turn was over when it came. On a slow line that is so for all, and they see the
  // vehicle by its orders. On a good one, games are a turn ahead of the last one that was opened.
  bool IsIgnored(CSSyncMoveStateAction& report) const {
    int& turn = report.baseinfo.Make().lock_step_turnID;
    turn = std::clamp(turn, battle.gate_, battle.gate_ + 2);
    return report.particulData->predictGameTurn / kFramesPerTurn + 1 < battle.gate_;
  }
  bool IsIgnored(const CSCollideSyncAction& report) const {
    return battle.frame_ - report.particulData->predictGameTurn > kOldest;
  }

  // The others see a vehicle drive on by its last speeds until the next report arrives, which a modified game can
  // delay. Whether these speeds lead elsewhere than the reports. `since`: s since the last one.
  bool IsAstray(Seat& actor, const Place& place, float since, int frame) const {
    constexpr float kMost = 20;                 // metres; hits count within 15
    constexpr int kBackwards = 2, kToLeft = 5;  // directions of driving and sliding
    const Seat::Motion& last = actor.motion;
    if (last.drives && since > 0) {
      const auto way = [since](float speed, bool back) { return (back ? -since : since) * speed / 1000; };
      Place seen = actor.place;
      seen.heading += std::remainder(place.heading - seen.heading, 360.f) / 2;
      seen = Ahead(seen, way(last.speed, (last.directions & 0xff) == kBackwards));
      seen.heading += 90;
      seen = Ahead(seen, way(last.slideSpeed, (last.directions >> 16 & 0xff) == kToLeft));
      const float late = float(std::max(0, battle.frame_ - frame)) / kFramesPerSecond;
      const float away = Distance(seen, place) / since * (since + late);
      actor.strayed += (away - actor.strayed) * std::min(1.f, since / 2);  // the mean of about two seconds
    }
    return actor.strayed > kMost;
  }

  // ---- checks of each action

  void Check(Seat& actor, const CSMoveAndRotAction& order) const {
    CheckOrder(actor, order.particulData->predictGameTurn);
    if (!actor.paths.empty()) throw TooLate();  // the server leads it by now
    if (HasArrived(actor, order.particulData->predictGameTurn)) throw TooLate();
    actor.ordered = battle.frame_;
    ++actor.orders;
    if (actor.motion.silent || actor.motion.astray) throw TooLate();  // the others would see it where it isn't
    if (!actor.motion.drives)
      actor.motion = {.frame = std::max(actor.motion.frame, order.particulData->predictGameTurn), .drives = true};
  }
  void Check(Seat& actor, const CSDelayMoveAndRotAction& order) const {
    CheckOrder(actor, order.particulData->predictGameTurn);
    if (!actor.motion.drives) throw TooLate();  // other games only turn a vehicle by it that drives
  }
  // Only weapons are fired like this. The last shot before a vehicle's destruction may arrive after it.
  void Check(Seat& actor, const CSSkillCastAction& cast) const {
    const int frame = cast.particulData->predictGameTurn;
    if (actor.dead && frame <= actor.diedAt + kDeadGrace)
      CheckTimestamp(frame, kOldestShot);
    else
      CheckOrder(actor, frame, kOldestShot);
    if (!battle.fires(from, actor, *cast.particulData)) throw TooLate();
  }
  // Along a path that the server hasn't planned (DriverRules.cpp), the others would see the vehicle where the server
  // doesn't have it. They see it by its next reports instead.
  void Check(Seat&, const CSPathMoveAction&) const { throw TooLate(); }
  void Check(Seat&, const CSPathMoveStopAction&) const { throw TooLate(); }
  // Vehicles push what they touch, and the faster and heavier they are, the harder. That slows them down, so that they
  // have to gather speed again.
  void Check(Seat& pushed, CSSyncPushAction& push) const {
    constexpr float kGathers =
        16;  // m/s²: twice what the quickest vehicles gather; the top speed needs so much of a run-up
    constexpr float kUnseen = 1;     // metres that it may have driven since its last report
    constexpr int kLastReport = 10;  // frames before the push in which the pusher has reported its place
    constexpr int kMostTurn = 600;
    auto& data = push.particulData.Make();
    CheckTimestamp(data.predictGameTurn);
    Seat& pusher = battle.Need(data.pusherID);
    const float top = TopSpeedOf(pusher);
    const float apart = Distance(pusher.place, pushed.place) - pushed.SeenAhead(battle.frame_) -
                        pusher.SeenAhead(std::min(data.predictGameTurn, pusher.motion.frame + kLastReport));
    const bool elsewhere = MayNotKnow(pusher, data.predictGameTurn) || MayNotKnow(pushed, data.predictGameTurn);
    if (!battle.Fighting() || pusher.dead || HasArrived(pusher, data.predictGameTurn)) throw TooLate();
    if ((elsewhere && apart > kTouching) || !battle.Within("push distance", apart, kTouching)) throw TooLate();
    pushed.pushedAt = data.predictGameTurn;
    data.rotpart = std::clamp(data.rotpart, -kMostTurn, kMostTurn);
    if (data.pushpowner <= 0) return;  // it leans on it
    const auto mass = float(FindProp(pusher.vehicle.props, VehicleProp::Mass).value_or(0));
    const float speed = std::min(top, std::sqrt(kGathers * (pusher.way + kUnseen)));  // at the start it isn't as fast
    data.pushpowner = std::min(data.pushpowner, int(mass * speed));
    if (!battle.Within("run-up between pushes", top * top / kGathers, pusher.way - pusher.pushed)) throw TooLate();
    pusher.pushed = pusher.way;
  }
  void Check(Seat& actor, CSSyncLocationAction& location) const {
    auto& data = location.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    LimitHeight(actor, data.pos.Make());
    UpdatePosition(actor, data.pos.Make(), data.rot < 0 ? actor.place.heading : data.rot,
                   {.frame = data.predictGameTurn});
    // Other games compute pushes by themselves, and ignore where small ones lead.
    constexpr float kSmall = 5;  // metres
    const bool pushed = data.source == kCollidePush;
    if (pushed && actor.way - actor.told < kSmall) return;
    if (pushed) battle.ShowStop(actor);
    actor.told = actor.way;
  }
  void Check(Seat& actor, CSCollideSyncAction& collision) const {
    auto& data = collision.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    LimitHeight(actor, data.syncPos.Make());
    UpdatePosition(actor, data.syncPos.Make(), float(data.syncRot) / 1000,
                   {data.predictGameTurn, data.curOrderList, data.curDirList, data.curStatList, data.moveSpeed,
                    data.rotSpeed, data.shiftSpeed, true});
  }
  void Check(Seat& actor, CSSyncMoveStateAction& report) const {
    auto& data = report.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    LimitHeight(actor, data.curPos.Make());
    UpdatePosition(actor, data.curPos.Make(), float(data.curRot) / 1000,
                   {data.predictGameTurn, data.curOrderList, data.curDirList, data.curStatList, data.curMoveSpeed,
                    data.curRotSpeed, data.curShiftSpeed, true});
  }
  void Check(Seat& actor, const CSChangeControlTypeAction& change) const {
    actor.controlType = change.particulData->controlType;
  }
  template <class Record> void Check(Seat&, const Record& record) const {
    const int frame = record.particulData->predictGameTurn;
    // A lasting action stays valid, however old it is.
    CheckTimestamp(kLasts<Record> ? std::max(frame, battle.frame_ - kOldest) : frame);
  }

  // With the next report of its movement, the other clients get all of it.
  void ShowWhole(const Seat& actor) const {
    for (auto* list : {&battle.seats_, &battle.watchers_})
      for (Seat& seat : *list)
        if (seat.Present() && &seat != &from) seat.unseen.insert(actor.id);
  }

  // ---- players who lie in ambush only turn their gun

  static void NoteAim(Seat&, const auto&) {}
  static void NoteAim(Seat& actor, const CSSyncAimTargetAction& aim) {
    actor.gun.assisted = aim.particulData->targetid > 0;
  }
  void NoteAim(Seat& actor, const CSFireRotAction& turn) const {
    constexpr float kTurned = 3;  // degrees; through the scope players move it little, but being pushed turns it, too
    const float heading = float(turn.particulData->hrot) / 1000;
    if (!actor.gun.assisted) {
      if (std::abs(std::remainder(heading - actor.gun.heading, 360.f)) < kTurned) return;
      actor.attentive = battle.frame_;
    }
    actor.gun.heading = heading;
  }

  // ---- forwarding

  template <class Record, int kCommand> static void Pass(Battle& battle, Seat& from, const MessageObject& message) {
    auto record = message.Rec<Record>();
    if (!record || !proto::AllOf(*record, proto::IsFinite)) Refuse("a broken action");
    const Relay relay{battle, from};
    Seat& actor = battle.Need(BaseOf(*record).player_guid);
    if constexpr (std::same_as<Record, CSSyncPushAction>)
      from.Computes(record->particulData->pusherID);
    else if (kIsPlayersAction<Record> && &actor != &from)
      from.Drives(actor.id);
    else
      from.Computes(actor.id);
    constexpr bool kReportsMotion =
        std::same_as<Record, CSSyncMoveStateAction> || std::same_as<Record, CSCollideSyncAction>;
    if (kIsPlayersAction<Record> && &actor == &from) from.acted = battle.frame_;
    if (&actor == &from) relay.NoteAim(from, *record);
    try {
      relay.Check(actor, *record);
    } catch (const TooLate&) {  // the other clients may now lack a change of movement
      relay.ShowWhole(actor);
      throw;
    }
    // An action without a timestamp runs with its turn. If that is open already, the other clients would never run it.
    if constexpr (std::same_as<Record, CSChangeControlTypeAction>) {
      int& turn = record->baseInfo.Make().lock_step_turnID;
      turn = std::clamp(turn, battle.gate_ + 1, battle.gate_ + 2);
    }
    if constexpr (kReportsMotion)
      if (relay.IsIgnored(*record)) {
        if (actor.motion.frame < actor.wholeAt + kWhole) return;
        relay.ShowWhole(actor);
        actor.wholeAt = actor.motion.frame;
      }
    const Package package = Pack(Record::kRecord, record.get(), CMD_TYPE_ARENA_ACTION, kCommand);
    if (Summed(kCommand)) battle.stream += ActionHash(kCommand, package);
    if constexpr (kLasts<Record>)
      actor.lasting[kCommand] = [&battle, last = *record](Seat& newcomer) mutable {
        BaseOf(last).lock_step_turnID = battle.gate_ + 1;
        auto& data = last.particulData.Make();
        if constexpr (requires { data.predictGameTurn; }) data.predictGameTurn = battle.frame_ + 1;
        battle.Send(newcomer, Pack(Record::kRecord, &last, CMD_TYPE_ARENA_ACTION, kCommand));
      };
    for (auto* list : {&battle.seats_, &battle.watchers_})
      for (Seat& seat : *list) {
        if (!seat.Present() || &seat == &from) continue;  // an echo would run it twice
        const bool whole = kReportsMotion && seat.unseen.erase(actor.id);
        if (whole) battle.Send(seat, battle.MotionOf(actor));
        // Collisions also tell what was hit.
        if (!whole || (kCommand == SM_COLLIDE_SYNCACTION && !actor.motion.astray)) battle.Send(seat, package);
      }
  }

  struct Passing {
    int as;
    void (*pass)(Battle&, Seat&, const MessageObject&);
  };
  using Row = std::pair<int, Passing>;
  static constexpr Row kPassed[] = {
      {CM_MOVEANDROT_ACTION, {SM_MOVEANDROT_ACTION, Pass<CSMoveAndRotAction, SM_MOVEANDROT_ACTION>}},
      {CM_FIREROT_ACTION, {SM_FIREROT_ACTION, Pass<CSFireRotAction, SM_FIREROT_ACTION>}},
      {CM_SKILLCAST_ACTION, {SM_SKILLCAST_ACTION, Pass<CSSkillCastAction, SM_SKILLCAST_ACTION>}},
      {CM_SYNC_LOCATION_ACTION, {SM_SYNC_LOCATION_ACTION, Pass<CSSyncLocationAction, SM_SYNC_LOCATION_ACTION>}},
      {CM_ACTIVE_WEAPON_CHANGED,
       {SM_ACTIVE_WEAPON_CHANGED, Pass<CSActiveWeaponChangeAction, SM_ACTIVE_WEAPON_CHANGED>}},
      {CM_PATH_MOVE, {SM_PATH_MOVE, Pass<CSPathMoveAction, SM_PATH_MOVE>}},
      {CM_PATH_MOVE_STOP, {SM_PATH_MOVE_STOP, Pass<CSPathMoveStopAction, SM_PATH_MOVE_STOP>}},
      {CM_COLLIDE_SYNC_Action, {SM_COLLIDE_SYNCACTION, Pass<CSCollideSyncAction, SM_COLLIDE_SYNCACTION>}},
      {CM_SYNC_AIM_TARGET_ACTION, {SM_SYNC_AIM_TARGET_ACTION, Pass<CSSyncAimTargetAction, SM_SYNC_AIM_TARGET_ACTION>}},
      {CM_CHANGE_CONTROL_TYPE, {SM_CHANGE_CONTROL_TYPE, Pass<CSChangeControlTypeAction, SM_CHANGE_CONTROL_TYPE>}},
      {CM_DELAY_MOVEANDROT_ACTION,
       {SM_DELAY_MOVEANDROT_ACTION, Pass<CSDelayMoveAndRotAction, SM_DELAY_MOVEANDROT_ACTION>}},
      {CM_SYNC_PUSH_ACTION, {SM_SYNC_PUSH_ACTION, Pass<CSSyncPushAction, SM_SYNC_PUSH_ACTION>}},
      {CM_SYNC_MOVE_STATE_ACTION, {SM_SYNC_MOVE_STATE_ACTION, Pass<CSSyncMoveStateAction, SM_SYNC_MOVE_STATE_ACTION>}},
  };
};

int RelayedAs(int command) {
  const auto row = std::ranges::find(Battle::Relay::kPassed, command, &Battle::Relay::Row::first);
  return row == std::end(Battle::Relay::kPassed) ? 0 : row->second.as;
}

void Battle::Act(int command, const Package& package) {
  if (Summed(command)) stream += ActionHash(command, package);
  Spread(package, Seat::Playing);
}

bool Summed(int relayedAs) {
  // Goals are only sent to the client that computes the vehicle.
  return relayedAs != SM_SYNC_MOVE_STATE_ACTION && relayedAs != SM_PATH_MOVE && relayedAs != SM_PATH_MOVE_STOP &&
         std::ranges::find(Battle::Relay::kPassed, relayedAs, [](const auto& row) { return row.second.as; }) !=
             std::end(Battle::Relay::kPassed);
}

std::uint64_t ActionHash(int relayedAs, std::span<const std::uint8_t> package) {
  // Leaves out the turn. After the header comes the base part: its tag and length, a tag, the vehicle, a tag, the turn.
  std::uint64_t hash = 14695981039346656037u + std::uint64_t(relayedAs);
  const auto add = [&hash](std::uint8_t byte) { hash = (hash ^ byte) * 1099511628211u; };
  constexpr std::size_t kBase = 6;
  if (package.size() < kBase) return 0;
  const std::size_t end = std::min(package.size(), kBase + package[kBase - 1]);
  std::size_t at = kBase + 1;
  while (at < end && package[at] & 0x80) add(package[at++]);
  if (at < end) add(package[at]);
  for (const std::uint8_t byte : package.subspan(end)) add(byte);
  return hash ^ hash >> 31;
}

void Battle::Handle(Seat& seat, const MessageObject& message) {
  const auto is = [&](int type, int command) { return message.Is(type, command); };
  if (is(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_LOADING_PROCESS)) return Progress(seat, message);
  if (is(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER)) return SceneLoaded(seat);
  if (is(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE) ||
      is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_LOCKSTEP_RESTORE_READY))
    return Prepared(seat);
  if (is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT)) {
    if (quit) quit(seat);
    return;
  }
  // Spectators can't act.
  if (seat.Watches() && !is(CMD_TYPE_ARENA_ACTION, CM_NO_ACTION) &&
      !is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_PINGPONG))
    return;
  if (message.CmdType == CMD_TYPE_ARENA_ACTION) {
    // NoAction only shows that the client is alive.
    if (!seat.Present() || is(CMD_TYPE_ARENA_ACTION, CM_NO_ACTION)) return;
    if (const auto named = message.Rec<CSFrameAction>()) {  // NoAction by its name; all other actions have a record
      const auto whole = named->action ? WholeAction::Read(named->action->detail_data) : std::nullopt;
      if (!whole || whole->name != "NoAction") Refuse("an action of an unknown name");
      return;
    }
    if (is(CMD_TYPE_ARENA_ACTION, CM_FOCUS_CHANGE_ACTION)) {
      const auto focus = message.Rec<CSFocusChangeAction>();
      if (focus && focus->particulData->focuseState == 0 && !seat.dead) StopAt(seat, kFocusLost);
      return;
    }
    const auto row = std::ranges::find(Relay::kPassed, int(message.Cmd), &Relay::Row::first);
    if (row == std::end(Relay::kPassed)) Refuse("an unknown action");
    return row->second.pass(*this, seat, message);
  }
  if (seat.state < Seat::Loaded) return;
  const auto handlers = handlers_.find({std::uint8_t(message.CmdType), std::uint8_t(message.Cmd)});
  if (handlers == handlers_.end()) return;
  for (const auto& handler : handlers->second) handler(seat, message);
}

// Turns are opened by the server's clock. Nothing waits for a slow client.
void Battle::Gate() {
  gate_ = frame_ / kFramesPerTurn;
  SCNoAction open;
  open.baseinfo.Make() = {.player_guid = 0, .lock_step_turnID = gate_};
  open.particulData.Make().runtimeAverage = 20;
  Spread(Pack(open), Seat::Playing);
}

// The others see a vehicle drive on by its orders and speeds. If its game could report where to and doesn't, they see
// it stand where the server has it, until the next report.
void Battle::ShowSilent() {
  constexpr double kHeard = 0.5;                                                // s; otherwise the connection pauses
  constexpr int kLongest = 3 * kFramesPerSecond, kOldestReport = 2 * kLongest;  // frames
  for (Seat& seat : seats_) {
    Seat::Motion& motion = seat.motion;
    if (!motion.drives || seat.dead) continue;
    const Seat* game = seat.Present() ? &seat : Find(seat.computer);
    motion.waited += game && now_ - game->lastMessage < kHeard;
    if (motion.waited <= kLongest && frame_ - motion.frame <= kOldestReport) continue;
    motion = {.frame = motion.frame, .silent = true};
    ShowStop(seat);
  }
}

// All see where it stands, except the game that computes it.
void Battle::ShowStop(const Seat& target) {
  const Seat* game = target.Present() ? &target : Find(target.computer);
  Spread(StopOf(target, kForcedStop, frame_), Seat::Playing, [game](const Seat& seat) { return &seat != game; });
}

float Seat::SeenAhead() const { return SeenAhead(battle.Frame()); }
float Seat::SeenAhead(int frame) const {
  if (!motion.drives || motion.astray) return 0;
  return std::abs(motion.speed) / 1000 * float(std::max(0, frame - motion.frame)) / Battle::kFramesPerSecond;
}

void Battle::StopAt(Seat& target, int source) {
  if (source == kForcedStop) target.forcedAt = frame_;
  EndPath(target);
  target.motion.drives = false;
  Spread(StopOf(target, source, frame_ + kFramesPerTurn), Seat::Playing);
}

Battle::Package Battle::StopOf(const Seat& target, int source, int frame) const {
  SCSyncLOcationAction stop;
  stop.baseinfo.Make() = {.player_guid = std::int32_t(target.id), .lock_step_turnID = gate_};
  auto& data = stop.particulData.Make();
  data.predictGameTurn = frame;
  data.pos.Make() = {.x = target.place.x, .y = target.place.y, .z = target.place.z};
  data.rot = HeadingOf(target.place);
  data.notlocal = false;
  data.source = source;
  return Pack(stop);
}

void Battle::MoveTo(Seat& target, const Place& place) {
  target.place = place;
  target.putAt = frame_;
  target.motion = {.frame = frame_};
  StopAt(target, kForcedStop);
}

Battle::Package Battle::MotionOf(const Seat& of) const {
  SCSnapshotMoveAndRotAction whole;
  whole.baseinfo.Make() = {.player_guid = std::int32_t(of.id), .lock_step_turnID = gate_};
  auto& data = whole.particulData.Make();
  const Seat::Motion& motion = of.motion;
  data.predictGameTurn = motion.frame + 1;
  data.snapshotData = motion.astray ? MotionRecord(of.place, 0, 0, 0, {})
                                    : MotionRecord(of.place, motion.orders, motion.directions, motion.states,
                                                   {motion.speed, motion.turnSpeed, motion.slideSpeed});
  data.curruntime = 0;
  data.frametime = kFrameMs;
  data.iscontrolauto = of.controlType == 1;
  data.isWaitingCollideInfo = false;
  return Pack(whole);
}

}  // namespace localserver
