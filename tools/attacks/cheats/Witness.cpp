/*
 * Keeps a picture of the battle as one game would have it from the server's packages alone. Send
 * decodes each sync action and stores the newest state of the vehicle it concerns, either a place
 * with speed and frame or a whole path. PlaceOf then carries that state forward to the battle's
 * current frame. On the way, Send also counts packages, displacements of its own vehicle and the
 * pushes that count against the liar's camp.
 */
#include "tools/attacks/cheats/Witness.h"

#include "base/Bytes.h"
#include "net/codec/NetProtocolManager.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "rules/battle/BattleProps.h"

#include <algorithm>
#include <cstring>

using namespace PROTO_FRAME_SyncAction;
using localserver::Place, localserver::Seat, localserver::VehiclePath;

namespace {

// A vehicle that drives. `heading`: thousandths of a degree; `speed`: mm/s.
template <class Seen> Seen Driving(Place at, int heading, int directions, float speed, int frame) {
  // Only the low byte of `directions` decides the sign: a speed of 5000 with direction 2 becomes
  // -5 m/s, and a heading of 90000 becomes 90 degrees.
  constexpr int kBackwards = 2;
  at.heading = float(heading) / 1000;
  return {
      .at = at, .speed = ((directions & 0xff) == kBackwards ? -speed : speed) / 1000, .frame = frame, .follows = true};
}
Place PlaceAt(const SVector3& at) { return {at.x, at.y, at.z}; }

}  // namespace

void Witness::Send(std::span<const std::uint8_t> package) {
  const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
  // Counted before the filter below, so that `received` also has the packages that are not
  // decoded.
  ++received[{head.btCmdType, head.btCommand}];
  if (head.btCmdType != PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION || head.btCommand == SM_NO_ACTION) return;
  const auto message = NetProtocolManager::DeserializeMessageObject(head, package.subspan(4), proto::Sender::Server);
  if (!message) return;
  if (const auto collision = message->Rec<SCCollideSyncAction>()) {
    const auto& data = *collision->particulData;
    Follow(collision->baseInfo->player_guid,
           Driving<Seen>(PlaceAt(*data.syncPos), data.syncRot, data.curDirList, data.moveSpeed, data.predictGameTurn));
  } else if (const auto whole = message->Rec<SCSnapshotMoveAndRotAction>()) {
    // 18 numbers: the first one is its direction, the place has 11 to 13, then follow heading and speed.
    const auto& data = whole->particulData->snapshotData;
    // `value` is the default as well as the buffer: if the data ends too early, it comes back
    // unchanged. Index 14 needs at least 60 bytes.
    const auto number = [&data]<class T>(T value, std::size_t index) {
      if (data.size() >= (index + 1) * sizeof value)
        std::memcpy(&value, data.data() + index * sizeof value, sizeof value);
      return value;
    };
    // A snapshot replaces the record whatever was known before, while a collision goes through
    // Follow, which may ignore it.
    seen_[whole->baseinfo->player_guid] =
        Driving<Seen>({number(0.f, 11), number(0.f, 12), number(0.f, 13)}, number(0, 14), number(0, 0),
                      float(number(0, 15)), whole->particulData->predictGameTurn);
  } else if (const auto stop = message->Rec<SCSyncLOcationAction>()) {
    const auto& data = *stop->particulData;
    moved += stop->baseinfo->player_guid == own_;
    // This resets speed, path and `follows`, so collision reports are ignored until an order or a
    // snapshot comes.
    seen_[stop->baseinfo->player_guid] = {.at = PlaceAt(*data.pos), .frame = data.predictGameTurn};
  } else if (const auto order = message->Rec<SCMoveAndRotAction>()) {
    // Until its next report, a vehicle that sets off is seen to drive ahead.
    constexpr float kSetsOff = 5;                             // m/s
    const int command = order->particulData->order & 0xffff;  // 1: begin to drive forwards, 3: backwards
    Seen& seen = Known(order->baseinfo->player_guid);
    seen.follows = true;
    // A vehicle that already moves keeps its speed and frame: a new frame with the old place would
    // throw it back to where that record began.
    if (seen.speed != 0 || (command != 1 && command != 3)) return;
    seen.speed = command == 1 ? kSetsOff : -kSetsOff;
    seen.frame = battle_.Frame();
  } else if (const auto move = message->Rec<SCPathMoveAction>()) {
    const auto& data = *move->particulData;
    moved += move->baseInfo->player_guid == own_;
    Place start = PlaceAt(*data.startPos);
    start.heading = data.startRot;
    VehiclePath path{.begins = data.predictGameTurn, .start = {.place = start, .speed = data.startVS}};
    path.ops.assign(data.initOpList->oplist.begin(), data.initOpList->oplist.end());
    seen_[move->baseInfo->player_guid] = {.path = std::move(path)};
  } else if (const auto push = message->Rec<SCSyncPushAction>()) {
    const Seat* target = battle_.Find(push->baseInfo->player_guid);
    if (!target || target->camp == liarsCamp_) return;
    const int mass = FindProp(target->vehicle.props, VehicleProp::Mass).value_or(1);
    // The push divided by the mass is a change of speed: 30000 on a mass of 15000 adds 2. The
    // lower bound of 1 prevents a division by zero.
    pushed += std::max(0.0, double(push->particulData->pushpowner) / std::max(1, mass));
  }
}

Place Witness::PlaceOf(const Seat& vehicle) const {
  const auto known = seen_.find(int(vehicle.id));
  if (known == seen_.end()) return vehicle.place;
  const auto& [at, speed, frame, follows, path] = known->second;
  // A path takes precedence, since a record with a path leaves `at` and `speed` at their defaults.
  if (path) return path->At(battle_.Frame()).place;
  return Ahead(at, speed * float(battle_.Frame() - frame) / localserver::Battle::kFramesPerSecond);
}

Witness::Seen& Witness::Known(int vehicle) {
  // An existing record stays as it is. The returned reference remains valid when others are added,
  // because std::map does not move its elements.
  const auto [known, isNew] = seen_.try_emplace(vehicle);
  const Seat* seat = isNew ? battle_.Find(vehicle) : nullptr;
  if (seat) known->second = {.at = seat->place, .frame = battle_.Frame()};  // at first it stands where it was put
  return known->second;
}

void Witness::Follow(int vehicle, const Seen& report) {
  constexpr int kOld = 30;  // frames
  Seen& seen = Known(vehicle);
  // A report of 30 frames ago still counts, one of 31 does not. Since `report` has `follows` set,
  // later ones are taken as well.
  if (seen.follows && battle_.Frame() - report.frame <= kOld) seen = report;
}
