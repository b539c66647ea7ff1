// Hit points, death and relive. The server alone decides them.
#include "localserver/battle/Battle.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <algorithm>
#include <limits>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

constexpr std::uint32_t kWholeVehicle = 4294967295, kRelived = 4294967293;  // instead of an equipment slot
constexpr int kOffer = 10;                                                  // s in which he may pay for coming back
constexpr int kAssistFrames = 20 * Battle::kFramesPerSecond;  // who took a fifth of him that long before has helped

TSM_SYN_HP HpOf(const Seat& whom, std::uint32_t slot, std::uint32_t by, EDamageType type, const HitBy& with) {
  TSM_SYN_HP told;
  told.hps.push_back({.RemoteID = whom.id,
                      .NewHP = std::uint32_t(whom.hp),
                      .slotID = slot,
                      .SourceRemoteID = by,
                      .DamageType = type,
                      .equipType = with.equipType,
                      .weaponId = with.weaponId,
                      .shake = with.shake});
  return told;
}

}  // namespace

int Battle::Hurt(Seat& whom, Seat& by, int points, EDamageType type, const HitBy& with) {
  if (!Running() || whom.dead) return 0;
  Blow blow{whom, by, points, type, with};
  const auto invincible = std::ranges::find(whom.vehicle.flags, std::uint32_t(eFlag_Invincible), &TFlag::flagID);
  if (invincible != whom.vehicle.flags.end() && invincible->value) blow.points = 0, blow.type = eDamange_Invincible;
  for (const auto& change : onHurt_) change(blow);
  if (plates && blow.points > 0) blow.points -= plates(blow);
  blow.points = std::clamp(blow.points, 0, whom.hp);
  whom.hp -= blow.points;
  ToAll(HpOf(whom, kWholeVehicle, by.id, blow.type, blow.with));
  if (whom.camp != by.camp) {
    Count(by, EBattleStatAtkOut, blow.points);
    std::erase_if(whom.harms, [this](const Seat::Harm& harm) { return frame_ - harm.frame > kAssistFrames; });
    whom.harms.push_back({by.id, blow.points, frame_});
  }
  Count(whom, EBattleStatTotalDamage, blow.points);
  for (const auto& hear : onHarmed_) hear(blow);
  if (whom.hp == 0) Kill(whom, by);
  return blow.points;
}

int Battle::Heal(Seat& whom, Seat& by, int points) {
  if (!Running() || whom.dead) return 0;
  points = std::clamp(points, 0, whom.maxHp - whom.hp);
  if (points == 0) return 0;
  whom.hp += points;
  Count(by, EBattleStatRestoreHp, points);
  ToAll(HpOf(whom, kWholeVehicle, by.id, eDamage_Normal, {}));
  return points;
}

void Battle::Kill(Seat& whom, Seat& by) {
  if (!Running() || whom.dead) return;
  whom.hp = 0;
  whom.dead = true;
  whom.diedAt = frame_;
  const bool back = relives && whom.returns && whom.lives != 0u;
  const bool offered = !back && plan.buyReturn && whom.atOnce > 0 && !whom.role.empty();
  const int wait = back ? plan.reliveSeconds : offered ? kOffer : 0;
  whom.relivesAt = frame_ + wait * kFramesPerSecond;
  whom.motion.drives = false;
  // The killer must be known to the receivers: who dies by himself is his own.
  TSM_DIE death{.RemoteID = whom.id, .reliveCountDown = std::uint32_t(wait), .KillerID = by.id};
  death.remainPVEReliveCount = whom.lives.value_or(0);
  death.remainImmReliveCount =
      (back && !whom.lives) || offered ? whom.atOnce : 0;  // a few lives are used up as they come
  // An enemy's hit blows its turret off; who drives into the water or rams a wall to pieces keeps it.
  death.status = !whom.harms.empty() && whom.harms.back().frame == frame_;
  std::map<std::uint32_t, int> helped;
  for (const Seat::Harm& harm : whom.harms)
    if (harm.by != by.id && frame_ - harm.frame <= kAssistFrames) helped[harm.by] += harm.points;
  for (const auto& [helper, points] : helped)
    if (points * 5 >= whom.maxHp) {
      death.AssistId.push_back(helper);
      Count(*Find(helper), EBattleStatAssistAtk);
    }
  whom.harms.clear();
  ToAll(death);
  Count(whom, EBattleStatDie);
  if (whom.camp != by.camp) Count(by, EBattleStatAtkKill);
  if (back)
    After(wait * kFramesPerSecond, [this, &whom] {
      if (frame_ >= whom.relivesAt) Relive(whom);  // he may have come back at once, and been destroyed again
    });
  for (const auto& hear : onDeath_) hear(whom, by);
}

// Of its side's places the one that is furthest from enemies.
Place Battle::SafestFor(const Seat& whom) const {
  Place place = whom.place;
  float safest = -1;
  for (const Place& born : plan.BornOf(whom.camp)) {
    float nearest = std::numeric_limits<float>::max();
    for (const Seat& other : seats_) {
      if (&other == &whom || other.dead) continue;
      const float distance = Distance(born, other.place);
      if (other.camp != whom.camp)
        nearest = std::min(nearest, distance);
      else if (distance < 8)
        nearest = 0;  // a friend stands there
    }
    if (nearest > safest) safest = nearest, place = born;
  }
  return place;
}

void Battle::Relive(Seat& whom, std::optional<Place> at) {
  if (!Running() || !whom.dead) return;
  whom.place = at ? *at : home ? home(whom) : SafestFor(whom);
  whom.dead = false;
  if (whom.lives && *whom.lives > 0) --*whom.lives;
  whom.hp = whom.maxHp;
  whom.relivedAt = whom.forcedAt = frame_;
  whom.motion = {.frame = frame_};
  std::erase_if(whom.lasting,
                [](const auto& one) { return one.first != PROTO_FRAME_SyncAction::SM_ACTIVE_WEAPON_CHANGED; });
  ToAll(TSM_RELIVE{.RemoteID = whom.id,
                   .x = whom.place.x,
                   .y = whom.place.y,
                   .z = whom.place.z,
                   .Angle = std::uint32_t(whom.place.heading),
                   .gameTurn = std::uint32_t(frame_)});
  ToAll(HpOf(whom, kRelived, whom.id, eDamage_Relive, {}));  // reliving alone leaves the hit points at 0
  for (const auto& hear : onRelive_) hear(whom);
}

}  // namespace localserver
