/*
 * Raises single abilities of a vehicle for a price, and turns a vehicle at its top rank into the
 * one that its table row names. A remoulding takes equipment, advance parts and ability levels
 * along, so it reads all of them while the old vehicle still exists. The stored abilities also go
 * into the setup of a vehicle through a fitting.
 */
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/garage/Refit.h"
#include "rules/garage/Remoulding.h"
#include "rules/garage/VehicleAbilities.h"
#include "rules/garage/VehicleReturns.h"
#include "rules/growth/VehicleSlots.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_VEHICLE;
using namespace PROTO_ERROR;

namespace {

void RaiseAbility(Player& player, const TCM_VEHICLE_REMOULD_SKILL& request) {
  const Garage::Owned owned = Garage::FindToImprove(player, request.VehicleStdID);
  const auto all = VehicleAbilities::Of(owned.vehicle);
  const auto ability = std::ranges::find(all, std::int32_t(request.SkillID), &ProtoVehicleSkill::SkillID);
  const auto* science = GetMetaData<StdScience>(request.SkillID);
  // The ability has to belong to this vehicle, and the vehicle must have reached its unlock rank.
  // AbilitiesOf must list each ability that passes here, since the result of the next search is
  // dereferenced.
  if (ability == all.end() || !science || int(owned.rank) < ability->UnlockRank)
    throw Refused(eRoom_VehicleRemould_Skill_Err);
  const auto abilities = Garage::AbilitiesOf(player, owned.vehicle);
  stRemouldSkill raised = *std::ranges::find(abilities, request.SkillID, &stRemouldSkill::SkillID);
  if (int(raised.SkillLV) >= science->max_level) throw Refused(eRoom_VehicleRemould_Skill_LevelMax);
  // The formula gets the level before the raise: going from 2 to 3 asks for the price at 2.
  player.Pay(PriceOf(SkillLevelUpCost(ability->SkillLevUpformula, int(raised.SkillLV))));
  ++raised.SkillLV;
  Garage::SetAbility(player, raised);
}

// Moves the equipment of the old vehicle to the new one, as far as that can carry it.
void Refit(const Player& player, std::uint32_t from, std::uint32_t to, int rank) {
  for (const stEquip& equip : Refitted(Equips::Of(player, from), to, rank)) Equips::Set(player, equip);
  for (AdvancePartStore::Part& part : AdvancePartStore::Of(player, from)) {
    const auto* old = GetMetaData<StdEquipSlot>(part.AdvencePartSlotStdID);
    // Slot 0 remains if no slot of the new vehicle has the same weapon type and is open at this
    // rank. If several match, the last one wins, because the loop doesn't stop at the first.
    part.AdvencePartSlotStdID = 0;
    for (const StdEquipSlot* slot : SlotsOf(to))
      if (old && slot->equip_weapontype == old->equip_weapontype && slot->unlock_rank <= rank)
        part.AdvencePartSlotStdID = std::uint32_t(slot->id);
    AdvancePartStore::Set(player, part);
  }
}

// Adds the new vehicle before it removes the old one, so that the player always has a vehicle.
void Remould(Player& player, const TCM_VEHICLE_REMOULD& request) {
  const Garage::Owned owned = Garage::FindToReplace(player, request.VehicleStdID);
  const auto* row = GetMetaData<StdVehicle>(owned.vehicle);
  const auto* becomes = GetMetaData<StdVehicleSkill>(owned.vehicle);
  const auto* next = becomes ? GetMetaData<StdVehicle>(becomes->LifteVehicleSkill) : nullptr;
  if (!row || !next) throw Refused(eRoom_VehicleRemould_ID_Err);
  if (int(owned.rank) < row->rank_max) throw Refused(eRoom_VehicleRemould_Rank_Err);
  player.Need(FunctionOf(RemouldingOf(owned.vehicle)));
  // The new vehicle starts at its own top rank, which also decides the slots that Refit may use.
  const auto target = std::uint32_t(next->id), rank = std::uint32_t(next->rank_max);
  if (Garage::Find(player, target)) throw Refused(eGarage_HasIt);
  // The price is due only after all the refusals above, so a refused request costs nothing.
  player.Pay(PriceOf(becomes->Remouldformula));
  Refit(player, owned.vehicle, target, int(rank));
  // Kept in a copy, because the old vehicle is gone by the time its abilities are turned into
  // returns.
  const auto abilities = Garage::AbilitiesOf(player, owned.vehicle);
  Garage::Add(player, target, rank);
  // Carries over the levels of abilities that both vehicles share. Level 1 is skipped, so such an
  // ability stays as Add left it.
  for (const stRemouldSkill& ability : Garage::AbilitiesOf(player, target))
    if (const auto had = std::ranges::find(abilities, ability.SkillID, &stRemouldSkill::SkillID);
        had != abilities.end() && had->SkillLV > 1)
      Garage::SetAbility(player, {.VehicleStdID = target, .SkillID = ability.SkillID, .SkillLV = had->SkillLV});
  Garage::Remove(player, owned.vehicle);
  // the celebration of the new vehicle shows them
  player.Give(AbilityReturns(abilities, next->id), {.show = PROTO_ITEMPACK::emItemShowType_None});
}

}  // namespace

// The abilities of vehicles, which players upgrade. At the top rank some vehicles can be remoulded into another one.
void RemouldFeature(Lobby& lobby) {
  lobby.On(RaiseAbility);
  lobby.On(Remould);
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    setup.All<stRemouldSkill>() = Garage::AbilitiesOf(player, setup.vehicle);
  });
  // "@ability 3" sets all abilities of the first vehicle to that level.
  lobby.Cheat("ability", [](Player& player, const Lobby::Words& words) {
    // Levels outside 1 to 5 move to the nearest end, so 9 becomes 5.
    const int level = std::clamp(words.Number(0, 1), 1, 5);
    for (stRemouldSkill ability : Garage::AbilitiesOf(player, Garage::Chosen(player, 0).vehicle)) {
      ability.SkillLV = std::uint32_t(level);
      Garage::SetAbility(player, ability);
    }
    return "raised";
  });
}
