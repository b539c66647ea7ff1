#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"

// What weapons can do by themselves. Each weapon has some places for skills, which its ranks open; a skill is drawn
// from the pool of its place and raised there.
namespace EquipSkills {

using Equip = PROTO_VEHICLE::stEquip;
using Skill = PROTO_VEHICLE::stEquipSkill;

const Skill* SkillIn(const Equip& equip, std::uint32_t place);  // null: it is empty

struct Place {
  std::uint32_t number = 0;  // from 0 on, as the protocol counts them
  int pool = 0, rank = 1, level = 1;
  int open = 0, change = 0, protectedChange = 0, raise = 0;  // formulas of what it costs
  // Each rank begins with level 1 again, but a place that has a skill stays open.
  bool IsOpen(const Equip& equip) const {
    return SkillIn(equip, number) || (int(equip.Rank) >= rank && int(equip.Level) >= level);
  }
};
std::vector<Place> PlacesOf(const Equip& equip);
bool Has(const Equip& equip, std::uint32_t skill);  // in any place, or by itself
int HighestLevel(const Skill& skill);

std::vector<std::uint32_t> PoolOf(int pool);  // rows of StdScience

enum class Work : std::int32_t { Open, Change, ProtectedChange, Raise, TakeOver };
std::optional<Items> PriceOfWork(const Equip& equip, const Place& place, Work work);

}  // namespace EquipSkills
