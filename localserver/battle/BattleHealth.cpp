// Hit points, death and respawning. Only the server decides about them.
#include "localserver/battle/Battle.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <algorithm>
#include <limits>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

constexpr std::uint32_t kRelived = 4294967293;  // as a slot: the whole vehicle, which has respawned
constexpr int kOffer = 10;                      // s in which players may pay to respawn
constexpr int kStandby = 3;                     // s until the next vehicle replaces the destroyed one
// Players who caused a fifth of the damage within this time get an assist, and the last one the victory over who falls
// to their death. Otherwise modified games would do that before their enemy wins.
constexpr int kAssistFrames = 20 * Battle::kFramesPerSecond;
constexpr float kCrash = 15;  // metres from where a helicopter is destroyed to where its wreck falls

}  // namespace

void Battle::SendHp(const Seat& target, std::uint32_t slot, int hp, const Seat& attacker, EDamageType type,
                    const HitBy& with) {
  TSM_SYN_HP message;
  message.hps.push_back({.RemoteID = target.id,
                         .NewHP = std::uint32_t(hp),
                         .slotID = slot,
                         .SourceRemoteID = attacker.id,
                         .DamageType = type,
                         .equipType = with.equipType,
                         .weaponId = with.weaponId,
                         .shake = with.shake});
  ToAll(message);
}

int Battle::Hurt(Seat& target, Seat& attacker, int points, EDamageType type, const HitBy& with) {
  if (!Running() || target.dead) return 0;
  Damage damage{target, attacker, points, type, with};
  const auto invincible = std::ranges::find(target.vehicle.flags, std::uint32_t(eFlag_Invincible), &TFlag::flagID);
  if (invincible != target.vehicle.flags.end() && invincible->value) {
    damage.points = 0;
    damage.type = eDamange_Invincible;
  }
  for (const auto& change : onHurt_) change(damage);
  if (plates && damage.points > 0) damage.points -= plates(damage);
  damage.points = std::clamp(damage.points, 0, target.hp);
  target.hp -= damage.points;
  SendHp(target, kWholeVehicle, target.hp, attacker, damage.type, damage.with);
  if (target.camp != attacker.camp) {
    Count(attacker, EBattleStatAtkOut, damage.points);
    std::erase_if(target.harms, [this](const Seat::Harm& harm) { return frame_ - harm.frame > kAssistFrames; });
    target.harms.push_back({attacker.id, damage.points, frame_});
  }
  Count(target, EBattleStatTotalDamage, damage.points);
  for (const auto& listener : onHarmed_) listener(damage);
  if (target.hp == 0) Kill(target, attacker);
  return damage.points;
}

int Battle::Heal(Seat& target, Seat& attacker, int points) {
  if (!Running() || target.dead) return 0;
  points = std::clamp(points, 0, target.maxHp - target.hp);
  if (points == 0) return 0;
  target.hp += points;
  Count(attacker, EBattleStatRestoreHp, points);
  SendHp(target, kWholeVehicle, target.hp, attacker, eDamage_Normal);
  return points;
}

void Battle::Kill(Seat& target, Seat& by) {
  if (!Running() || target.dead) return;
  target.killedItself = &target == &by;
  const bool fought = !target.harms.empty() && frame_ - target.harms.back().frame <= kAssistFrames;
  Seat& attacker = target.killedItself && fought ? *Find(target.harms.back().attacker) : by;
  target.hp = 0;
  target.dead = true;
  target.diedAt = frame_;
  const bool next = !target.standby.empty(), back = next || (relives && target.returns && target.lives != 0u);
  const bool offered = !back && plan.buyReturn && target.atOnce > 0 && !target.role.empty();
  const int wait = next ? kStandby : back ? reliveSeconds : offered ? kOffer : 0;
  target.relivesAt = frame_ + wait * kFramesPerSecond;
  target.movement.Wreck(VehicleTypeOf(target) == ::EVehicleType::Vehicle_Helicopter ? kCrash : 0);
  // Clients need a killer: for players who destroy themselves it is their own vehicle.
  TSM_DIE death{.RemoteID = target.id, .reliveCountDown = std::uint32_t(wait), .KillerID = attacker.id};
  death.remainPVEReliveCount = target.lives.value_or(0);
  // In missions both tell how many lives are left: nobody can respawn at once there.
  death.remainImmReliveCount = target.lives ? *target.lives : (back && !next) || offered ? target.atOnce : 0;
  // Whether the turret is blown off: an enemy's hit does that, but not water or a wall.
  death.status = !target.harms.empty() && target.harms.back().frame == frame_;
  std::map<std::uint32_t, int> helped;
  for (const Seat::Harm& harm : target.harms)
    if (harm.attacker != attacker.id && frame_ - harm.frame <= kAssistFrames) helped[harm.attacker] += harm.points;
  for (const auto& [helper, points] : helped)
    if (points * 5 >= target.maxHp) {
      death.AssistId.push_back(helper);
      Count(*Find(helper), EBattleStatAssistAtk);
    }
  target.harms.clear();
  target.death = death;
  ToAll(death);
  Count(target, EBattleStatDie);
  if (target.camp != attacker.camp) Count(attacker, EBattleStatAtkKill);
  if (back)
    After(wait * kFramesPerSecond, [this, &target] {
      // The player may have respawned at once, and been destroyed again.
      if (frame_ >= target.relivesAt) Relive(target);
    });
  for (const auto& listener : onDeath_) listener(target, attacker);
}

// The start position of its side that is furthest from enemies.
Place Battle::SafestFor(const Seat& target) const {
  Place place = target.place;
  float safest = -1;
  for (const Place& born : plan.BornOf(target.camp)) {
    float nearest = std::numeric_limits<float>::max();
    for (const Seat& other : seats_) {
      if (&other == &target) continue;
      const float distance = Distance(born, other.place);
      if (distance < 8 && (other.dead || other.camp == target.camp))
        nearest = 0;  // a wreck or a team mate is there
      else if (!other.dead && other.camp != target.camp)
        nearest = std::min(nearest, distance);
    }
    if (nearest > safest) {
      safest = nearest;
      place = born;
    }
  }
  return place;
}

void Battle::Relive(Seat& target, std::optional<Place> at) {
  if (!Running() || !target.dead) return;
  const bool next = !target.standby.empty();
  if (at || !next || target.killedItself) target.place = at ? *at : home ? home(target) : SafestFor(target);
  target.dead = false;
  if (target.lives && *target.lives > 0) --*target.lives;
  target.hp = target.maxHp;
  target.ready.clear();  // as their game shows it: all abilities can be used again
  target.relivedAt = frame_;
  target.movement.Put();
  if (next) {
    TakeNext(target);
    for (const auto& listener : onRelive_) listener(target);
    return;
  }
  for (const int aiming :
       {PROTO_FRAME_SyncAction::SM_FIREROT_ACTION, PROTO_FRAME_SyncAction::SM_SYNC_AIM_TARGET_ACTION})
    target.lasting.erase(aiming);
  ToAll(TSM_RELIVE{.RemoteID = target.id,
                   .x = target.place.x,
                   .y = target.place.y,
                   .z = target.place.z,
                   .Angle = std::uint32_t(HeadingOf(target.place)),
                   .gameTurn = std::uint32_t(frame_)});
  SendHp(target, kRelived, target.hp, target, eDamage_Relive);  // TSM_RELIVE alone leaves the hit points at 0
  for (const auto& listener : onRelive_) listener(target);
}

}  // namespace localserver
