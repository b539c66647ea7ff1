// Abilities, which StdVehicleSkill gives to a vehicle by its rank. The columns of StdScience define what a cast does:
//
//   actionid1  actionid1_par1              actionid1_par2
//   1 gives    a buff                      metres around the caster in which its side gets the buff, too
//   2 lays     a trap
//   3 strikes  points of damage            how often it may hit; 0: everything in its area, once
//   4 loads    percent of extra damage     type of the weapon whose next shot has it
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Traps.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/StrikeArea.h"
#include "rules/garage/VehicleAbilities.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <set>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

// Tolerance in metres: for the position of a cast, and for those of its targets.
constexpr float kReach = 15, kMoved = 5;
constexpr int kEarly = Battle::kFramesPerSecond / 2;  // frames by which a cast may be early
// Frames from a cast to its hits: for bombs at least, and for all at most, on a line that pauses.
constexpr int kFallTime = 29 * Battle::kFramesPerSecond / 10, kLast = 8 * Battle::kFramesPerSecond;
using enum VehicleAbilities::Action;

// An active strike: its owner reports the hits.
struct Strike {
  int frame = 0;
  std::uint32_t castId = 0;
  StrikeArea area;
  Place from;               // the middle of the bombs, or where the rockets come from
  int power = 0, hits = 0;  // hits: how many can still be reported; 0: all in one report
};

struct Abilities {
  using Key = std::pair<std::uint32_t, std::uint32_t>;  // vehicle and skill
  std::map<Key, Strike> strikes;
};

// Who fires as soon as they begin to aim may still aim as far as with their gun: the nearest place in that direction.
TPosition InReach(const Place& from, const Place& aimed, float range) {
  const float far = Distance(from, aimed), share = far > range + kReach ? range / far : 1;
  return {.x = from.x + (aimed.x - from.x) * share, .y = aimed.y, .z = from.z + (aimed.z - from.z) * share};
}

// Rockets hit all vehicles on their way, up to their range.
StrikeArea StrikeAreaOf(const StdScience& science, const TPosition& at, const Place& from) {
  constexpr float kAside = 3;  // metres
  StrikeArea area = AreaOf(science);
  area.Lay(at.x, at.z, from.x, from.z);
  if (area.along > 0) return area;
  area.box = true;
  area.along = float(science.bombrange) / 2;
  area.across = kAside;
  area.x = from.x + area.wayX * area.along;
  area.z = from.z + area.wayZ * area.along;
  return area;
}

void Act(Battle& battle, Abilities& abilities, Seat& caster, const StdScience& science, int level,
         const TCM_SKILL_CAST& request, const TPosition& at) {
  switch (science.actionid1) {
    case GivesBuff:
      for (Seat& seat : battle.Seats())
        if (&seat == &caster ||
            (seat.camp == caster.camp && Distance(seat.place, caster.place) <= float(science.actionid1_par2)))
          GiveBuff(seat, caster, std::uint32_t(science.actionid1_par1));
      break;
    case LaysTrap: LayTrap(caster, std::uint32_t(science.actionid1_par1), at); break;
    case Strikes:
      abilities.strikes[{caster.id, request.instID}] = {.frame = battle.Frame(),
                                                        .castId = request.castId,
                                                        .area = StrikeAreaOf(science, at, caster.place),
                                                        .from = science.actionid1_par2 ? caster.place : PlaceOf(at),
                                                        .power = VehicleAbilities::Power(science, level),
                                                        .hits = int(science.actionid1_par2)};
      break;
    case Loads:
      battle.Bring({.seat = caster,
                    .equipType = std::uint32_t(science.actionid1_par2),
                    .power = VehicleAbilities::Power(science, level)});
      break;
  }
}

void Cast(Battle& battle, Abilities& abilities, Seat& caster, const TCM_SKILL_CAST& request) {
  const auto& skills = caster.vehicle.skills;
  const auto skill = std::ranges::find(skills, request.instID, &TSkill::instID);
  const auto* science = skill == skills.end() ? nullptr : GetMetaData<StdScience>(skill->stdID);
  // Other skills are triggered by hits.
  if (!science || skill->type != 1) Battle::Refuse("a skill that they don't have");
  if (!battle.CanAct(caster)) return;
  // One of the two positions is the caster's own, the other one is where they aim.
  const Place first = PlaceOf(*request.pos), second = PlaceOf(*request.targetPos);
  const bool aimsFirst = Distance(caster.place, first) > Distance(caster.place, second);
  const TPosition at = InReach(caster.place, aimsFirst ? first : second, float(science->bombrange));
  int& ready = caster.ready[request.instID];
  if (battle.Frame() + kEarly < ready) {
    TSM_SKILL_UPDATE wait{.remoteID = caster.id};
    TSkill& running = wait.skill.Make();
    running = *skill;
    running.escapeTime = int(skill->coolDownTime) - (ready - battle.Frame()) * Battle::kFrameMs;
    return battle.To(caster, wait);
  }
  ready = std::max(ready, battle.Frame()) + int(skill->coolDownTime) / Battle::kFrameMs;
  TSM_SKILL_CAST cast{.remoteID = caster.id, .instID = request.instID, .gameTurn = battle.Frame()};
  const bool strikes = science->actionid1 == Strikes;  // for these, clients expect the two positions in reverse
  cast.pos.Make() = strikes ? at : PositionOf(caster.place);
  cast.targetPos.Make() = strikes ? PositionOf(caster.place) : at;
  battle.ToAll(cast);
  Act(battle, abilities, caster, *science, int(skill->level), request, at);
}

// The player's client reports the hits. They count if the targets are in the area by the server's data, too.
void Hit(Battle& battle, Abilities& abilities, Seat& caster, const TCM_SKILL_HIT& report, float since) {
  const auto found = abilities.strikes.find({caster.id, report.instID});
  if (found == abilities.strikes.end() || found->second.castId != report.castId) return;
  Strike& strike = found->second;
  const int age = battle.Frame() - strike.frame;
  const bool rockets = strike.hits > 0;
  if ((!rockets && age < kFallTime) || !battle.Within("late strike", since - float(strike.frame), kLast)) return;
  const Strike now = strike;
  if (!rockets || --strike.hits == 0) abilities.strikes.erase(found);
  std::set<std::uint32_t> struck;
  for (const TCM_BULLET_HIT_INFO& hit : report.HitInfo) {
    Seat* target = battle.Find(hit.HitRemoteID);
    if (!target || target->dead || target->camp == caster.camp || !struck.insert(target->id).second) continue;
    if (!now.area.Holds(target->place.x, target->place.z, kMoved)) continue;
    HurtByHit(*target, caster, now.power, HitFrom(now.from, *target, target->place));
    if (rockets) break;
  }
}

}  // namespace

void SkillRules(Battle& battle) {
  const auto abilities = std::make_shared<Abilities>();
  battle.On(
      [&battle, abilities](Seat& from, const TCM_SKILL_CAST& request) { Cast(battle, *abilities, from, request); });
  battle.On([&battle, abilities](Seat& from, const TCM_AI_SKILL_CAST& request) {
    Cast(battle, *abilities, from.Drives(request.remoteID), *request.skillCast);
  });
  battle.On([&battle, abilities](Seat& from, const TCM_SKILL_HIT& report) {
    Hit(battle, *abilities, from, report, from.connection.SentSince());
  });
  battle.On([&battle, abilities](Seat& from, const TCM_AI_SKILL_HIT& report) {
    Hit(battle, *abilities, from.Drives(report.remoteID), *report.skillHit, from.connection.SentSince());
  });
}
