// What the server itself tells the games about where vehicles are: that one stands, or its whole movement.
#include "base/Bytes.h"
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <algorithm>
#include <iterator>

namespace localserver {

using namespace PROTO_FRAME_SyncAction;

// A vehicle's movement in the format of the clients: 18 numbers. Each of the lists has a byte for driving, turning and
// sliding; the fourth byte of the orders is the gear.
static Bytes MotionRecord(const Place& place, const Movement::Course& now) {
  Bytes record;
  const auto add = [&record](auto value) { std::ranges::copy(ByteUtil::Write(value), std::back_inserter(record)); };
  const auto part = [](int list, int shift) { return std::int32_t(std::uint32_t(list) >> shift & 0xff); };
  for (const int shift : {0, 8, 16}) add(part(now.directions, shift));
  add(part(now.orders, 0) | part(now.orders, 24) << 16);
  for (const int shift : {8, 16}) add(part(now.orders, shift));
  add(std::int32_t(0));  // not stopped
  add(std::int32_t(0));
  for (const int shift : {0, 8, 16}) add(part(now.states, shift));
  for (const float coordinate : {place.x, place.y, place.z}) add(coordinate);
  add(std::int32_t(place.heading * 1000));
  for (const float speed : {now.speed, now.turnSpeed, now.slideSpeed}) add(std::int32_t(speed));
  return record;
}

// Lets all vehicles drive on, and tells the others where they are if their games don't.
void Battle::FollowVehicles() {
  for (Seat& seat : seats_) {
    const Seat* game = seat.Game();
    if (seat.movement.Step(game && !game->connection.IsPausing())) ShowStop(seat);
  }
}

// All see where it stands, except the game that computes it.
void Battle::ShowStop(Seat& target) {
  target.shown = target.place;
  Spread(StopOf(target, kForcedStop, frame_), Playing,
         [game = target.Game()](const Seat& seat) { return &seat != game; });
}

void Battle::StopAt(Seat& target, int source) {
  EndPath(target);
  target.movement.Put();
  target.shown = target.place;
  Spread(StopOf(target, source, frame_ + kFramesPerTurn), Playing);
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
  StopAt(target, kForcedStop);
}

// The others see how it drives on.
void Battle::ShowMotion(Seat& of, const Seat& sender) {
  of.toldAt = frame_;
  SCSnapshotMoveAndRotAction whole;
  whole.baseinfo.Make() = {.player_guid = std::int32_t(of.id), .lock_step_turnID = gate_};
  auto& data = whole.particulData.Make();
  const Movement::Course& now = of.movement.Now();
  data.predictGameTurn = now.frame + 1;
  data.snapshotData = MotionRecord(of.place, now);
  data.curruntime = 0;
  data.frametime = kFrameMs;
  data.iscontrolauto = of.controlType == 1;
  data.isWaitingCollideInfo = false;
  Spread(Pack(whole), Playing, [&sender](const Seat& seat) { return &seat != &sender; });
}

}  // namespace localserver
