// Abilities: what StdVehicleSkill gives a vehicle at its rank. StdScience tells what they do: actionid1 1 is a buff
// (actionid1_par1) for the caster, and for those of his side within actionid1_par2 units; 2 lays a trap (actionid1_par1).
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Traps.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr float kReach = 15;                                  // metres that a place may be off
constexpr int kEarly = Battle::kFramesPerSecond / 2;          // frames that a cast may come too soon
constexpr int kGivesBuff = 1, kLaysTrap = 2;                  // StdScience.actionid1

using Casts = std::map<std::pair<std::uint32_t, std::uint32_t>, int>;  // by vehicle and skill: when it may be used again

void Act(Battle& battle, Seat& caster, const StdScience& science, const TPosition& at) {
  if (science.actionid1 == kLaysTrap) LayTrap(caster, std::uint32_t(science.actionid1_par1), at);
  if (science.actionid1 != kGivesBuff) return;
  for (Seat& seat : battle.Seats())
    if (&seat == &caster || (seat.camp == caster.camp && Distance(seat.place, caster.place) <= float(science.actionid1_par2)))
      GiveBuff(seat, caster, std::uint32_t(science.actionid1_par1));
}

void Cast(Battle& battle, Casts& casts, Seat& caster, const TCM_SKILL_CAST& wish) {
  const auto& skills = caster.vehicle.skills;
  const auto skill = std::ranges::find(skills, wish.instID, &TSkill::instID);
  const auto* science = skill == skills.end() ? nullptr : GetMetaData<StdScience>(skill->stdID);
  if (!science) Battle::Refuse("a skill that he doesn't have");
  if (!battle.CanAct(caster)) return;
  const TPosition& at = *wish.targetPos;
  if (!(Distance({at.x, at.y, at.z}, caster.place) <= float(science->bombrange) + kReach)) Battle::Refuse("a cast too far away");
  int& next = casts[{caster.id, wish.instID}];
  if (battle.Frame() + kEarly < next) {
    TSM_SKILL_UPDATE wait{.remoteID = caster.id};
    TSkill& told = wait.skill.Make();
    told = *skill;
    told.escapeTime = int(skill->coolDownTime) - (next - battle.Frame()) * Battle::kFrameMs;
    return battle.To(caster, wait);
  }
  next = battle.Frame() + int(skill->coolDownTime) / Battle::kFrameMs;
  TSM_SKILL_CAST cast{.remoteID = caster.id, .instID = wish.instID, .gameTurn = battle.Frame()};
  cast.pos.Make() = {.x = caster.place.x, .y = caster.place.y, .z = caster.place.z};
  cast.targetPos.Make() = at;
  battle.ToAll(cast);
  Act(battle, caster, *science, at);
}

}  // namespace

void SkillRules(Battle& battle) {
  const auto casts = std::make_shared<Casts>();
  battle.On([&battle, casts](Seat& from, const TCM_SKILL_CAST& wish) { Cast(battle, *casts, from, wish); });
  battle.On([&battle, casts](Seat& from, const TCM_AI_SKILL_CAST& wish) {
    Cast(battle, *casts, from.Drives(wish.remoteID), *wish.skillCast);
  });
}
