// Forwards what the clients of a battle send to each other: orders, positions, pushes. Where these lead is decided in
// Movement.cpp, and whether a weapon fires in WeaponRules.cpp.
#include "localserver/battle/ActionHash.h"

#include "localserver/battle/Battle.h"
#include "localserver/battle/LateReports.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/access.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <iterator>
#include <utility>

namespace localserver {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;

namespace {

constexpr int kOldest = 40;  // frames by which a timestamp may be behind; kStampAhead: ahead
// The same for where a vehicle is. After a pause of the connection, old reports tell how it came to its new place, and
// a vehicle that has stopped sends nothing afterwards.
constexpr int kOldestReport = 200;
// The same for shots: if the others didn't see one, it couldn't hit them. Their games let the shell catch up.
constexpr int kOldestShot = 100;
// Frames for which actions of a destroyed player are still accepted, since their client may not know it yet.
constexpr int kDeadGrace = 20;

constexpr int kCollidePush = 3000, kPushEnd = 3001;  // `source` of stops that others have caused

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

}  // namespace

struct Battle::Relay {
  Battle& battle;
  Seat& from;

  // An action may arrive late, but it can't be ahead of the turns that were opened for the player.
  void CheckTimestamp(int frame, int oldest = kOldest) const {
    if (frame > battle.frame_ + kStampAhead) Refuse("a stamp from the future");
    if (frame < battle.frame_ - oldest) throw TooLate();
  }

  // Orders and shots: refused from destroyed vehicles, and before the fight begins.
  void CheckOrder(const Seat& actor, int frame, int oldest = kOldest) const {
    CheckTimestamp(frame, oldest);
    if (actor.dead && frame <= actor.diedAt + kDeadGrace) throw TooLate();
    if (actor.dead) Refuse("an order by a dead vehicle");
    if (battle.frame_ + kStampAhead < battle.plan.countdown * kFramesPerSecond) Refuse("an order before the start");
  }

  // Changes a report to where the server has the vehicle: all see it there.
  // False: that isn't what its game has reported.
  bool Correct(Seat& actor, SVector3& reported, float heading, Movement::Course& course) const {
    Place at = PlaceOf(reported, heading);
    if (!battle.plan.map.Contains(at)) Refuse("a place off the map");
    const Movement::Course before = actor.movement.Now();
    const bool there = actor.movement.Report(at, course);
    reported = {.x = at.x, .y = at.y, .z = at.z};
    if (course.drives) actor.shown = actor.place;
    // A vehicle that pushes against something reports its player's new orders with its movement.
    if (course.drives && before.drives && &actor == &from && course.orders != before.orders)
      actor.acted = battle.frame_;
    return there;
  }

  // ---- checks of each action

  void Check(Seat& actor, CSMoveAndRotAction& order) const {
    int& frame = order.particulData.Make().predictGameTurn;
    CheckOrder(actor, frame);
    actor.movement.Order(frame);
    ++actor.orders;
  }
  void Check(Seat& actor, const CSDelayMoveAndRotAction& order) const {
    CheckOrder(actor, order.particulData->predictGameTurn);
    if (!actor.movement.Now().drives) throw TooLate();  // other games only turn a vehicle by it that drives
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
  void Check(Seat& pushed, CSSyncPushAction& push) const {
    auto& data = push.particulData.Make();
    Movement::Impulse impulse{data.pushpowner, data.pushAngle, data.rotpart};
    try {
      CheckTimestamp(data.predictGameTurn);
      battle.Need(data.pusherID).movement.Push(pushed, impulse, data.predictGameTurn);
    } catch (const TooLate&) {  // only its sender sees this push, and would go on pushing there
      if (&from != pushed.Game() && !pushed.movement.Now().drives)
        battle.Send(from, battle.StopOf(pushed, kPushEnd, battle.frame_));
      throw;
    }
    data.pushpowner = impulse.power;
    data.pushAngle = impulse.angle;
    data.rotpart = impulse.turn;
  }
  void Check(Seat& actor, CSSyncLocationAction& location) const {
    auto& data = location.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    Movement::Course stands{.frame = data.predictGameTurn};
    if (!Correct(actor, data.pos.Make(), data.rot < 0 ? actor.place.heading : data.rot, stands))
      data.rot = HeadingOf(actor.place);
    data.predictGameTurn = stands.frame;
    // Other games compute pushes by themselves, and ignore where small ones lead.
    constexpr float kSmall = 5;  // metres
    const bool pushed = data.source == kCollidePush;
    if (pushed && Distance(actor.place, actor.shown) < kSmall) return;
    if (pushed) battle.ShowStop(actor);
    actor.shown = actor.place;
  }
  void Check(Seat& actor, CSCollideSyncAction& collision) const {
    auto& data = collision.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    Movement::Course now{data.predictGameTurn, data.curOrderList, data.curDirList, data.curStatList,
                         data.moveSpeed,       data.rotSpeed,     data.shiftSpeed, true};
    const bool stood = !actor.movement.Now().drives;
    if (!Correct(actor, data.syncPos.Make(), float(data.syncRot) / 1000, now))
      data.syncRot = int(HeadingOf(actor.place) * 1000);
    data.moveSpeed = now.speed;
    data.rotSpeed = now.turnSpeed;
    data.shiftSpeed = now.slideSpeed;
    // On hills, each frame has a collision, and the others follow the vehicle by these. But they ignore them if they
    // see it stand, as those do who have just returned. And they run them in the frame that its game says, which the
    // server may have changed.
    constexpr int kAgain = kFramesPerSecond / 2;
    if (stood || now.frame != data.predictGameTurn || battle.frame_ >= actor.toldAt + kAgain)
      battle.ShowMotion(actor, from);
  }
  void Check(Seat& actor, CSSyncMoveStateAction& report) const {
    auto& data = report.particulData.Make();
    CheckTimestamp(data.predictGameTurn, kOldestReport);
    Movement::Course now{data.predictGameTurn, data.curOrderList, data.curDirList,    data.curStatList,
                         data.curMoveSpeed,    data.curRotSpeed,  data.curShiftSpeed, true};
    Correct(actor, data.curPos.Make(), float(data.curRot) / 1000, now);
    battle.ShowMotion(actor, from);
  }
  void Check(Seat& actor, const CSChangeControlTypeAction& change) const {
    actor.controlType = change.particulData->controlType;
  }
  template <class Record> void Check(Seat&, const Record& record) const {
    const int frame = record.particulData->predictGameTurn;
    // A lasting action stays valid, however old it is.
    CheckTimestamp(kLasts<Record> ? std::max(frame, battle.frame_ - kOldest) : frame);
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
    if (kIsPlayersAction<Record> && &actor == &from) from.acted = battle.frame_;
    if (&actor == &from) relay.NoteAim(from, *record);
    relay.Check(actor, *record);
    // An action without a timestamp runs with its turn. If that is open already, the other clients would never run it.
    if constexpr (std::same_as<Record, CSChangeControlTypeAction>) {
      int& turn = record->baseInfo.Make().lock_step_turnID;
      turn = std::clamp(turn, battle.gate_ + 1, battle.gate_ + 2);
    }
    // The server has told the others itself (ShowMotion): they could run this report too late, or not at all.
    if constexpr (std::same_as<Record, CSSyncMoveStateAction>) return;
    const Package package = Pack(Record::kRecord, record.get(), CMD_TYPE_ARENA_ACTION, kCommand);
    if (Summed(kCommand)) battle.stream += ActionHash(kCommand, package);
    if constexpr (kLasts<Record>)
      actor.lasting[kCommand] = [&battle, last = *record](Seat& newcomer) mutable {
        BaseOf(last).lock_step_turnID = battle.gate_ + 1;
        auto& data = last.particulData.Make();
        if constexpr (requires { data.predictGameTurn; }) data.predictGameTurn = battle.frame_ + 1;
        battle.Send(newcomer, Pack(Record::kRecord, &last, CMD_TYPE_ARENA_ACTION, kCommand));
      };
    battle.Spread(package, Playing, [&from](const Seat& seat) { return &seat != &from; });  // it has run it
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
  Spread(package, Playing);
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

void Battle::Forward(Seat& from, const MessageObject& action) {
  const auto row = std::ranges::find(Relay::kPassed, int(action.Cmd), &Relay::Row::first);
  if (row == std::end(Relay::kPassed)) Refuse("an unknown action");
  row->second.pass(*this, from, action);
}

}  // namespace localserver
