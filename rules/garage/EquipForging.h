#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"
#include "rules/growth/RolledAttributes.h"

struct StdEquipSkill;

// Forging: weapons with three stars or more have places for rolled attributes, which count for that weapon alone.
namespace EquipForging {

using Equip = PROTO_VEHICLE::stEquip;
using Place = PROTO_VEHICLE::stEquipForge;
using Prop = PROTO_VEHICLE::stEquipForgeProp;

const StdEquipSkill* RowOf(const Equip& equip);  // null: nothing can be forged onto it
int Places(const Equip& equip);                  // numbered from 1 on. One is open when the weapon has a record of it
const Place* PlaceOf(const Equip& equip, std::uint32_t number);  // or null
// Nothing was forged there in the meantime: results that were rolled before can still be chosen.
bool SameForged(const Place& before, const Place& now);

std::vector<AttributeKind> Library(const Equip& equip);
// What the server says that it is. The range comes from its row, which may be missing.
std::optional<AttributeKind> KindOf(const Prop& prop);
Prop PropOf(const AttributeKind& kind, const RolledAttribute& rolled);

std::vector<AttributeSuit> Suits(const Equip& equip);
bool IsActive(const AttributeSuit& suit, const Equip& equip);

// The oftener a place was forged, the better the odds: a line for each range of times.
struct OddsLine {
  int from = 1, to = 0;  // 0: for ever
  ColourOdds odds{};
  bool Holds(int times) const { return times >= from && (to == 0 || times <= to); }
};
std::vector<OddsLine> OddsLines(const Equip& equip);

enum class Work : std::int32_t { Open, Change, ProtectedChange, Forge, TakeOver };
constexpr int kTenTimes = 10;
std::optional<Items> PriceOfWork(const Equip& equip, Work work, int times = 1);

}  // namespace EquipForging
