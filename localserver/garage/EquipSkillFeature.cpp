/*
 * Fills, changes, raises and moves the skills of weapons. Each request first gets the weapon and
 * an open place from OpenSkillPlace, then checks whether the place must be empty or taken, and
 * pays. The change is made on a copy of the weapon, which Equips::Set must store afterwards. Draw
 * makes the random choice for new and changed skills, and also for weapons from rewards.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/EquipSkillDraws.h"
#include "localserver/garage/Equips.h"
#include "rules/garage/EquipRules.h"
#include "rules/lobby/Errors.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;

// Changes only the weapon in memory, so the caller has to store it. A skill already in this place
// is replaced.
void EquipSkillDraws::Draw(const Player& player, stEquip& equip, const EquipSkills::Place& place, std::uint32_t level) {
  std::vector<std::uint32_t> pool = EquipSkills::PoolOf(place.pool);
  // The skill now in this place is excluded too, so a change never gives the same skill again.
  std::erase_if(pool, [&equip](std::uint32_t skill) { return EquipSkills::Has(equip, skill); });
  if (pool.empty()) throw Refused(eRoom_NotForSale);
  // The same skill on two weapons of a vehicle counts once, so those that another one has are drawn last.
  std::vector<std::uint32_t> useful = pool;
  // A slot number is the vehicle's number times 100 plus the place, so slot 2305 belongs to
  // vehicle 23. With pool 1, 2, 3, where this weapon has 1 and another has 2, only 3 is left to
  // draw. If others have both 2 and 3, the choice is between these two again.
  if (equip.EquipSlotStdID)
    for (const stEquip& other : Equips::Of(player, equip.EquipSlotStdID / 100))
      std::erase_if(useful, [&other](std::uint32_t skill) { return EquipSkills::Has(other, skill); });
  if (!useful.empty()) pool = std::move(useful);
  stEquipSkill drawn{.EquipSkillSlot = place.number, .EquipSkillStdID = pool[player.lobby.Random() % pool.size()]};
  // Needs the drawn skill, since the highest level depends on it: a level of 5 kept from the old
  // skill becomes 3 if the new one ends at 3.
  drawn.EquipSkillLevel = std::min(level, std::uint32_t(EquipSkills::HighestLevel(drawn)));
  // Each place holds one skill, and the table's primary key (equip, place) would reject a second
  // one.
  std::erase_if(equip.Equipskill, [&place](const stEquipSkill& old) { return old.EquipSkillSlot == place.number; });
  equip.Equipskill.push_back(drawn);
}

namespace {

// Owns copies of the weapon and the place. Skill() points into this copy's list, so its result
// must not be used after the list has changed; it is null for an empty place.
struct SkillPlace {
  stEquip equip;
  EquipSkills::Place place;
  const stEquipSkill* Skill() const { return EquipSkills::SkillIn(equip, place.number); }
};

// A place for skills that the weapon's rank has opened. Refused otherwise.
SkillPlace OpenSkillPlace(const Player& player, const std::string& id, std::uint32_t number) {
  const stEquip equip = Equips::FindToImprove(player, id);
  const auto places = EquipSkills::PlacesOf(equip);
  const auto place = std::ranges::find(places, number, &EquipSkills::Place::number);
  if (place == places.end() || !place->IsOpen(equip)) throw Refused(eRoom_NotForSale);
  return {equip, *place};
}

void LearnEquipSkill(Player& player, const TCM_EQUIP_SKILL_SLOT_UNLOCK& request) {
  SkillPlace at = OpenSkillPlace(player, request.EquipID, request.EquipSkillSlot);
  // Only for empty places. A place with a skill goes through ChangeEquipSkill, which has other
  // prices.
  if (at.Skill()) throw Refused(eRoom_NotForSale);
  player.Pay(EquipSkills::PriceOfWork(at.equip, at.place, EquipSkills::Work::Open));
  EquipSkillDraws::Draw(player, at.equip, at.place);
  Equips::Set(player, at.equip);
}

void ChangeEquipSkill(Player& player, const TCM_EQUIP_SKILL_CHANGE& request) {
  SkillPlace at = OpenSkillPlace(player, request.EquipID, request.EquipSkillSlot);
  if (!at.Skill()) throw Refused(eRoom_NotForSale);
  player.Pay(EquipSkills::PriceOfWork(
      at.equip, at.place, request.IsReservedValue ? EquipSkills::Work::ProtectedChange : EquipSkills::Work::Change));
  // A protected change keeps the old skill's level as far as the new skill permits, and a plain
  // one starts at 1. The level is passed by value, so it is read before Draw removes the old
  // skill.
  EquipSkillDraws::Draw(player, at.equip, at.place, request.IsReservedValue ? at.Skill()->EquipSkillLevel : 1);
  Equips::Set(player, at.equip);
}

void RaiseEquipSkill(Player& player, const TCM_EQUIP_SKILL_LEVELUP& request) {
  SkillPlace at = OpenSkillPlace(player, request.EquipID, request.EquipSkillSlot);
  if (!at.Skill()) throw Refused(eRoom_NotForSale);
  // Checked before Pay, so that a skill at its limit costs nothing.
  if (int(at.Skill()->EquipSkillLevel) >= EquipSkills::HighestLevel(*at.Skill())) throw Refused(eGarage_Highest);
  player.Pay(EquipSkills::PriceOfWork(at.equip, at.place, EquipSkills::Work::Raise));
  for (stEquipSkill& skill : at.equip.Equipskill)
    if (skill.EquipSkillSlot == request.EquipSkillSlot) ++skill.EquipSkillLevel;
  Equips::Set(player, at.equip);
  Did(player, PROTO_TASKCOND::ETaskCondType_SkillRankUp);
}

// Moves a skill from a weapon in the storage to this one, where it replaces the place's old skill.
void TakeOverEquipSkill(Player& player, const TCM_EQUIP_SKILL_INHERIT& request) {
  player.Need(FunctionType::SkillInherit);
  SkillPlace to = OpenSkillPlace(player, request.DestID, request.DestSkillSlot);
  stEquip from = Equips::Find(player, request.SourceID);
  const stEquipSkill* found = EquipSkills::SkillIn(from, request.SourcekillSlot);
  if (!found || !CanTransfer(from, to.equip)) throw Refused(eRoom_NotForSale);
  // Must be a copy, because found points into the list that the next line changes.
  stEquipSkill skill = *found;
  // Both removals come before the check for duplicates. The replaced skill therefore doesn't
  // count: a place may take over the same skill that it held, for example at a higher level.
  std::erase_if(from.Equipskill, [&](const stEquipSkill& one) { return one.EquipSkillSlot == request.SourcekillSlot; });
  std::erase_if(to.equip.Equipskill,
                [&](const stEquipSkill& one) { return one.EquipSkillSlot == request.DestSkillSlot; });
  // A weapon can't have the same skill twice: the second one would have no effect.
  if (EquipSkills::Has(to.equip, skill.EquipSkillStdID)) throw Refused(eRoom_NotForSale);
  player.Pay(EquipSkills::PriceOfWork(to.equip, to.place, EquipSkills::Work::TakeOver));
  skill.EquipSkillSlot = request.DestSkillSlot;
  to.equip.Equipskill.push_back(skill);
  // Both weapons are stored, or the skill would exist twice or not at all.
  Equips::Set(player, from);
  Equips::Set(player, to.equip);
}

}  // namespace

// The skills of weapons, which act by themselves.
void EquipSkillFeature(Lobby& lobby) {
  lobby.On(LearnEquipSkill);
  lobby.On(ChangeEquipSkill);
  lobby.On(RaiseEquipSkill);
  lobby.On(TakeOverEquipSkill);
}
