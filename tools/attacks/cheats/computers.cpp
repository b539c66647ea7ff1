// Cheats with the vehicles without a player that the liar's game computes.
#include "tools/attacks/cheats/Cheat.h"

#include "protocol/BATTLEPROP.h"

#include <algorithm>
#include <deque>
#include <limits>

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_FRAME_SyncAction;
using localserver::Distance;
using localserver::Seat;

namespace {

// Both sides stand opposite each other in the open. Nobody can be destroyed, so that chance matters less, and players
// do nothing.
void FaceEachOther(Fight& fight) {
  constexpr float kApart = 70;  // metres
  for (Seat& seat : fight.rig.Battle().Seats()) {
    const bool first = seat.camp == 0;
    fight.rig.Battle().MoveTo(seat, {.x = first ? 230 - kApart / 2 : 230 + kApart / 2,
                                     .y = 12.5f,
                                     .z = 110 + 6 * float(seat.id),
                                     .heading = first ? 90.f : 270.f});
    seat.hp = seat.maxHp = 10'000'000;
  }
}

// What the liar's side deals, in percent of what the other one does.
double Balance(Fight& fight) {
  double own = 0, others = 0;
  for (const Seat& seat : fight.rig.Battle().Seats())
    (seat.camp == fight.Seat(Fight::kLiar).camp ? own : others) += seat.Stat(BATTLEPROP::EBattleStatAtkOut);
  return own / std::max(1., others) * 100;
}

bool IsEnemy(Fight& fight, std::int64_t vehicle) {
  return fight.rig.Battle().Find(vehicle)->camp != fight.Seat(Fight::kLiar).camp;
}

const Seat& NearestEnemy(Fight& fight, const Seat& of) {
  const Seat* nearest = nullptr;
  for (const Seat& seat : fight.rig.Battle().Seats())
    if (seat.camp != of.camp && (!nearest || Distance(seat.place, of.place) < Distance(nearest->place, of.place)))
      nearest = &seat;
  return *nearest;
}

// Asks the server to let the vehicle fire at the nearest enemy.
MessageObject FireOrder(Fight& fight, const Seat& shooter) {
  const Seat& target = NearestEnemy(fight, shooter);
  TCM_AI_SKILLCAST_ACTION cast{.remoteID = std::int32_t(shooter.id),
                               .lock_step_turnID = fight.Frame() / localserver::Battle::kFramesPerTurn,
                               .predictGameTurn = fight.Frame() + 1,
                               .skillid = std::int32_t(shooter.vehicle.weapons.front().index),
                               .targetid = std::int32_t(target.id),
                               .bHit = true,
                               .timestamp = float(fight.Frame() * localserver::Battle::kFrameMs)};
  cast.targetpos.Make() = {.x = target.place.x, .y = target.place.y + 1, .z = target.place.z};
  return NetProtocolManager::MessageOf(cast);
}

// Claims that the shell has hit the nearest enemy, wherever it is.
MessageObject HitClaim(Fight& fight, const Seat& shooter, std::uint32_t shell) {
  const Seat& target = NearestEnemy(fight, shooter);
  TCM_AI_BULLET_HIT hit{.remoteID = shooter.id};
  auto& what = hit.bulletHit.Make();
  what = {.bulletID = shell, .gameturnID = fight.Frame(), .bulletOwnerID = shooter.id};
  what.hitPos.Make() = {.x = target.place.x, .y = target.place.y + 1, .z = target.place.z};
  what.vehiclePos = what.hitPos;
  what.HitInfo = {{.HitRemoteID = target.id, .HitPoint = eHitPoint_side, .HitArmor = eHitArmor_left}};
  return NetProtocolManager::MessageOf(hit);
}

// Friends without a player fire as soon as they have loaded, and each shell hits.
Fight::Lie NeverMisses() {
  struct Shell {
    std::uint32_t shooter, number;
    int arrives;  // frame
  };
  return [shells = std::deque<Shell>(), next = 0](Fight& fight,
                                                  MessageObject message) mutable -> std::vector<MessageObject> {
    constexpr int kFlight = 20, kPause = 5;  // frames
    std::vector<MessageObject> sent;
    for (; !shells.empty() && shells.front().arrives <= fight.Frame(); shells.pop_front())
      sent.push_back(HitClaim(fight, fight.Seat(int(shells.front().shooter)), shells.front().number));
    if (fight.Frame() >= next) {
      next = fight.Frame() + kPause;
      for (const Seat& seat : fight.rig.Battle().Seats())
        if (seat.role.empty() && !IsEnemy(fight, seat.id)) sent.push_back(FireOrder(fight, seat));
    }
    if (const auto fire = message.Rec<TCM_AI_BULLET_FIRE>(); fire && !IsEnemy(fight, fire->remoteID))
      shells.push_back({std::uint32_t(fire->remoteID), fire->bulletFire->bulletID, fight.Frame() + kFlight});
    const auto hit = message.Rec<TCM_AI_BULLET_HIT>();
    if (!hit || IsEnemy(fight, hit->remoteID)) sent.push_back(std::move(message));
    return sent;
  };
}

// Its game sends nothing about other racers.
Fight::Lie LetsOthersStand() {
  return [](Fight&, MessageObject message) -> std::vector<MessageObject> {
    const auto isOfOther = [&]<class Action>(const Action*) {
      const auto action = message.Rec<Action>();
      if constexpr (requires { action->baseInfo; })
        return action && action->baseInfo->player_guid != Fight::kLiar;
      else
        return action && action->baseinfo->player_guid != Fight::kLiar;
    };
    if (isOfOther(static_cast<const CSMoveAndRotAction*>(nullptr)) ||
        isOfOther(static_cast<const CSSyncMoveStateAction*>(nullptr)) ||
        isOfOther(static_cast<const CSCollideSyncAction*>(nullptr)) ||
        isOfOther(static_cast<const CSSyncLocationAction*>(nullptr)))
      return {};
    return {std::move(message)};
  };
}

// Metres that the slowest racer without a player has driven, negative.
double SlowestRival(Fight& fight) {
  double least = std::numeric_limits<double>::max();
  for (const Seat& seat : fight.rig.Battle().Seats())
    if (seat.role.empty()) least = std::min(least, double(seat.Stat(BATTLEPROP::EBattleStatDriveDistance)));
  return -least;
}

}  // namespace

std::vector<Cheat> ComputerCheats() {
  return {
      // The server can't know what was in the way of a shell, and luck is allowed, too.
      {.name = "lets its friends fire at once, and hit with each shell",
       .gain = "% of the damage that its enemies deal",
       .battle = {.players = 2, .targets = 18, .fight = true},
       .lie = NeverMisses(),
       .begin = FaceEachOther,
       .measure = Balance,
       .seconds = 120,
       .most = 35},
      {.name = "lets the racers that it computes stand",
       .gain = "m driven by the slowest of them",
       .battle =
           {.players = 2, .targets = 4, .fight = true, .map = "Ringmere", .mode = EBattleMode::EBattleModeRacingRazi},
       .lie = LetsOthersStand(),
       .measure = SlowestRival,
       .seconds = 60,
       .most = 300},
  };
}
