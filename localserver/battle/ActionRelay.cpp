// Forwards what the clients of a battle send to each other: orders, positions, pushes. Actions are passed on unchanged,
// or refused if they contradict what the server knows. Also opens the turns.
#include "localserver/battle/ActionHash.h"

#include "base/Bytes.h"
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/access.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WeaponValues.h"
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
// The same for where a vehicle has stopped. It sends nothing afterwards, and the others would see it drive on.
constexpr int kOldestStop = 200;
constexpr int kFollowed = 30;  // the other clients ignore older reports of movement, since they can't go back so far
// Frames for which actions of a destroyed player are still accepted, since their client may not know it yet.
constexpr int kDeadGrace = 20;
constexpr int kForcedGrace = 20;                  // the same after the server has moved a vehicle
constexpr float kSpeedSlack = 1.05f, kSlack = 5;  // tolerance: factor of the top speed, and metres
constexpr float kQuiet = 3;                       // s without reports for which a vehicle may have driven on
constexpr float kSlip = 0.5f;                     // s by which the timestamps of reports of different kinds may differ
constexpr float kCrash = 15;  // metres from where a helicopter is destroyed to where its wreck falls

constexpr int kFocusLost = 999;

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
  void CheckOrder(const Seat& actor, int frame) const {
    CheckTimestamp(frame);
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

  // Until the next report, the other games let the vehicle drive on at these speeds.
  static void CheckSpeeds(const Seat& actor, const Seat::Motion& motion) {
    constexpr float kDownhill = 2;  // factor of the top speed
    const float most = kDownhill * std::max(1.f, TopSpeedOf(actor)) * 1000;
    if (std::abs(motion.speed) > most || std::abs(motion.slideSpeed) > most) Refuse("a speed that can't be");
  }

  // Stores where a vehicle is by its own report, unless it can't have driven there.
  void UpdatePosition(Seat& actor, const Place& place, Seat::Motion motion) const {
    CheckOnMap(place);
    CheckSpeeds(actor, motion);
    if (motion.frame < actor.relivedAt) throw TooLate();  // from before its respawn
    if (!actor.paths.empty()) throw TooLate();            // the server leads it
    const bool late = motion.frame < actor.motion.frame;
    const float since = float(std::abs(motion.frame - actor.motion.frame)) / kFramesPerSecond,
                seconds = std::min(kQuiet, since);
    // `ahead` adds up by how much all its reports exceed the top speed; it decreases while the vehicle drives slower.
    const float before = late ? 0 : actor.ahead;
    const float ahead =
        std::max(0.f, before + Distance(place, actor.place) - kSpeedSlack * TopSpeedOf(actor) * seconds);
    if (ahead > kSlack + kSlip * TopSpeedOf(actor) + (actor.dead ? kCrash : 0)) {
      if (motion.frame <= actor.forcedAt + kForcedGrace) throw TooLate();
      battle.StopAt(actor, kForcedStop);
      if (since > kQuiet) throw TooLate();  // the connection was interrupted
      Refuse("a vehicle faster than it can be");
    }
    if (late) return;
    if (!actor.followed || battle.frame_ - motion.frame > kFollowed) actor.strayed += Distance(place, actor.place);
    // A vehicle that pushes against something reports its player's new orders with its movement.
    const bool reports = motion.drives && actor.motion.drives;
    if (reports && &actor == &from && motion.orders != actor.motion.orders) actor.acted = battle.frame_;
    actor.ahead = ahead;
    actor.place = place;
    actor.motion = motion;
    if (Distance(place, actor.stood) > 1) {
      actor.stood = place;
      actor.stoodSince = battle.frame_;
    }
  }

  // ---- checks of each action

  void Check(Seat& actor, const CSMoveAndRotAction& order) const {
    CheckOrder(actor, order.particulData->predictGameTurn);
    if (!actor.paths.empty()) throw TooLate();  // the server leads it by now
    actor.ordered = battle.frame_;
    ++actor.orders;
    NoteSetOff(actor, order.particulData->order);
    if (order.particulData->predictGameTurn < actor.stopped) return;
    actor.followed = true;
    actor.strayed = 0;
  }
  void Check(Seat& actor, const CSDelayMoveAndRotAction& order) const {
    CheckOrder(actor, order.particulData->predictGameTurn);
    NoteSetOff(actor, order.particulData->order);
  }
  void NoteSetOff(Seat& actor, int order) const {
    const bool begins = order % 2;  // each direction has an order to begin, and then one to end
    if (begins && !actor.motion.drives && !actor.motion.setOff) actor.motion.setOff = battle.frame_;
  }
  void Check(Seat& actor, const CSSkillCastAction& cast) const {
    CheckOrder(actor, cast.particulData->predictGameTurn);
    CheckPause(actor, std::uint32_t(cast.particulData->skillid));
  }
  // The others see shells for each cast, and behind a hundred explosions a second nothing else.
  void CheckPause(Seat& actor, std::uint32_t skill) const {
    constexpr float kAbility = 1, kFast = 0.45f;   // s; two guns fire in turn
    constexpr int kJitter = 3 * kFramesPerSecond;  // frames by which the connection may delay casts
    const auto& weapons = actor.vehicle.weapons;
    const auto gun = std::ranges::find(weapons, skill, &PROTO_ARENA_LOGIC::TWEAPON_INFO::index);
    const bool isGun = gun != weapons.end();
    const WeaponValues values = isGun ? ValuesOf(actor.vehicle.StdVehicleID, *gun) : WeaponValues();
    const float pause = !isGun                   ? kAbility
                        : values.BulletCount > 1 ? values.CachedPreFireCD
                                                 : values.CachedTotolReloadCD;
    float& next = actor.shown[isGun ? skill : 0];
    if (float(battle.frame_ + kJitter) < next) throw TooLate();
    next = std::max(next, float(battle.frame_)) + pause * kFast * kFramesPerSecond;
  }
  // Along a path that the server hasn't planned (DriverRules.cpp), the others would see the vehicle where the server
  // doesn't have it. They see it by its next reports instead.
  void Check(Seat&, const CSPathMoveAction&) const { throw TooLate(); }
  void Check(Seat&, const CSPathMoveStopAction&) const { throw TooLate(); }
  // Vehicles push what they touch, and the faster and heavier they are, the harder. That slows them down, so that they
  // have to gather speed again.
  void Check(Seat& pushed, const CSSyncPushAction& push) const {
    constexpr float kTouching = 12, kRunUp = 5, kHardest = 2;  // metres; factor of what the top speed brings
    const auto& data = *push.particulData;
    CheckTimestamp(data.predictGameTurn);
    Seat& pusher = battle.Need(data.pusherID);
    // One of them may just have respawned.
    if (Distance(pusher.place, pushed.place) > kTouching + pusher.SeenAhead() + pushed.SeenAhead()) throw TooLate();
    if (data.pushpowner <= 0) return;  // it leans on it
    const float mass = float(FindProp(pusher.vehicle.props, VehicleProp::Mass).value_or(0));
    if (float(data.pushpowner) > kHardest * mass * TopSpeedOf(pusher)) Refuse("a push harder than it can be");
    if (pusher.pushed && Distance(*pusher.pushed, pusher.place) < kRunUp) throw TooLate();
    pusher.pushed = pusher.place;
  }
  void Check(Seat& actor, const CSSyncLocationAction& location) const {
    const auto& data = *location.particulData;
    CheckTimestamp(data.predictGameTurn, kOldestStop);
    UpdatePosition(actor, PlaceOf(*data.pos, data.rot < 0 ? actor.place.heading : data.rot),
                   {.frame = data.predictGameTurn});
    actor.followed = false;
    actor.stopped = std::max(actor.stopped, data.predictGameTurn);
  }
  void Check(Seat& actor, const CSCollideSyncAction& collision) const {
    const auto& data = *collision.particulData;
    CheckTimestamp(data.predictGameTurn);
    UpdatePosition(actor, PlaceOf(*data.syncPos, float(data.syncRot) / 1000),
                   {data.predictGameTurn, data.curOrderList, data.curDirList, data.curStatList, data.moveSpeed,
                    data.rotSpeed, data.shiftSpeed, true});
  }
  void Check(Seat& actor, const CSSyncMoveStateAction& report) const {
    const auto& data = *report.particulData;
    CheckTimestamp(data.predictGameTurn);
    UpdatePosition(actor, PlaceOf(*data.curPos, float(data.curRot) / 1000),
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
    for (Seat& seat : battle.seats_)
      if (seat.Present() && &seat != &from) seat.unseen.insert(actor.id);
  }

  // Other games only follow the reports of a vehicle that has an order to drive, if they aren't old. Otherwise nobody
  // would see where it is, and all would shoot at the place that it has left: a modified game would like that.
  void ShowStray(Seat& actor) const {
    constexpr float kReach = 15, kMost = 10, kMostPushed = 40;  // metres; hits count within the first
    const auto pushes = [&](const Seat& seat) { return &seat != &actor && Distance(seat.place, actor.place) < kReach; };
    if (actor.strayed < kMost || (actor.strayed < kMostPushed && std::ranges::any_of(battle.seats_, pushes))) return;
    actor.strayed = 0;
    if (actor.followed) return ShowWhole(actor);
    battle.Spread(battle.StopOf(actor, kForcedStop, battle.frame_), Seat::Playing,
                  [this](const Seat& seat) { return &seat != &from; });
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
      turn = std::max(turn, battle.gate_ + 1);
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
        if (kReportsMotion && seat.unseen.erase(actor.id))
          battle.Send(seat, battle.MotionOf(actor));
        else
          battle.Send(seat, package);
      }
    relay.ShowStray(actor);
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
      if (focus && focus->particulData->focuseState == 0) StopAt(seat, kFocusLost);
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

// Games report twice a second where a driving vehicle is. If one only sends orders, the others would see it drive on by
// these, and couldn't hit it where it is.
void Battle::StopUnreported() {
  constexpr double kHeard = 0.5;  // s since its last message: the reports aren't held up by the connection
  for (Seat& seat : seats_) {
    const Seat* game = seat.Present() ? &seat : Find(seat.computer);
    if (!game || !game->Present() || now_ - game->lastMessage > kHeard || seat.dead) continue;
    const Seat::Motion& motion = seat.motion;
    const int since = std::max(motion.setOff, motion.drives ? motion.frame : 0);
    if (since && frame_ - since > int(kQuiet) * kFramesPerSecond) StopAt(seat, kForcedStop);
  }
}

float Seat::SeenAhead() const {
  if (!motion.drives) return 0;
  return std::abs(motion.speed) / 1000 * float(std::max(0, battle.Frame() - motion.frame)) / Battle::kFramesPerSecond;
}

void Battle::StopAt(Seat& target, int source) {
  if (source == kForcedStop) target.forcedAt = frame_;
  target.followed = false;
  target.stopped = frame_ + kFramesPerTurn;
  EndPath(target);
  target.motion.drives = false;
  target.motion.setOff = 0;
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
  target.motion = {.frame = frame_};
  StopAt(target, kForcedStop);
}

Battle::Package Battle::MotionOf(const Seat& of) const {
  SCSnapshotMoveAndRotAction whole;
  whole.baseinfo.Make() = {.player_guid = std::int32_t(of.id), .lock_step_turnID = gate_};
  auto& data = whole.particulData.Make();
  data.predictGameTurn = of.motion.frame + 1;
  data.snapshotData = MotionRecord(of.place, of.motion.orders, of.motion.directions, of.motion.states,
                                   {of.motion.speed, of.motion.turnSpeed, of.motion.slideSpeed});
  data.curruntime = 0;
  data.frametime = kFrameMs;
  data.iscontrolauto = of.controlType == 1;
  data.isWaitingCollideInfo = false;
  return Pack(whole);
}

}  // namespace localserver
