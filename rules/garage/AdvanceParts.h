#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"
#include "rules/growth/RolledAttributes.h"

struct StdEquip;
struct StdEquipSlot;

// Advance parts: what a vehicle carries beside its weapons in up to four places of its own. Each has attributes that
// are rolled.
namespace AdvanceParts {

using Part = PROTO_VEHICLE::stAdvencePart;
using PartAttribute = PROTO_VEHICLE::stAdvencePartAttribute;

bool IsPart(const StdEquip& row);
bool IsPlace(const StdEquipSlot& slot);
bool Fits(const StdEquip& row, const StdEquipSlot& slot, int vehicleRank);

int PlacesAt(const StdEquip& row, int rank);   // the number of attributes
int OpensAt(const StdEquip& row, int place);   // the rank that opens a place, from 0 on
int LibraryAt(const StdEquip& row, int rank);  // of StdFightAdvenceAttribute: values grow with the rank
std::optional<AttributeKind> KindAt(const Part& part, int number, int rank = 0);  // 0: its own
std::vector<AttributeSuit> Suits(const StdEquip& row);
bool IsActive(const AttributeSuit& suit, const Part& part);
// The part has the same rank and attributes as before: results that were rolled then can still be chosen.
bool SameAttributes(const Part& before, const Part& now);

// What can be done with one, and what that takes. The more attributes are locked, the more it costs.
enum class Work : std::int32_t { RankUp, Remould, ProtectedRemould, Refine };
std::optional<Items> PriceOfWork(const Part& part, Work work, int times = 1);
int LocksOf(const Part& part, Work work);
inline bool IsLocked(const PartAttribute& attribute, Work work) {
  return work == Work::Refine ? attribute.isRefineLock != 0 : attribute.isRemouldLock != 0;
}

void Grow(Part& part);            // by one rank: what it has is worth more, and its new places are empty
void FillNextValues(Part& part);  // what its attributes will be worth

constexpr int kOdds = 2;  // of their colours: a group of StdEquipcastWeight

}  // namespace AdvanceParts
