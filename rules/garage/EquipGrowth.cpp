#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WeaponValues.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

namespace {

// Attributes that are forged onto a weapon apply only to that weapon, except for the turret speed, which applies to
// all. Slot 0: the equipment serves the whole vehicle.
void AddForged(const PROTO_VEHICLE::stEquip& equip, int slot, FightShares& shares) {
  const auto add = [&](const Attribute& one) {
    const bool turret = one.type == AttributeType::Property && one.what == PropWord::TurretSpeed;
    AddAttribute(shares, PropertySource::S_Vehicle, one, turret ? 0 : slot);
  };
  for (const EquipForging::Place& place : equip.EquipForge)
    if (const auto kind = EquipForging::KindOf(*place.Prop)) add(kind->Of(place.Prop->Value));
  for (const AttributeSuit& suit : EquipForging::Suits(equip))
    if (EquipForging::IsActive(suit, equip)) add(suit.bonus);
}

}  // namespace

// Adds the mounted equipment by its rank and level, with its skills and forged attributes.
void EquipGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  // A slot may have values of its own. They add to those of the vehicle, even while nothing is mounted there, or to
  // those of the weapon in it.
  for (const StdEquipSlot* slot : SlotsOf(setup.vehicle))
    if (IsPlate(slot->equip_weapontype) || ServesAllWeapons(slot->equip_weapontype))
      shares.OwnRow(slot->fightpropid, slot->fightconvertid);
  for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
    const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
    const auto* place = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
    if (!row || !place) continue;
    const int slot = int(place->id % 100);
    const bool plate = IsPlate(row->Type);
    if (!plate && !ServesAllWeapons(*row)) shares.OwnRow(place->fightpropid, place->fightconvertid, slot);
    if (ServesAllWeapons(*row)) {
      for (const FightShare& share : ImprovementsOf(equip))
        AddValue(shares, PropertySource::S_Vehicle, share.id, share.value);
      AddForged(equip, 0, shares);
      continue;
    }
    shares.OwnRow(EquipProps(*row, int(equip.Rank), int(equip.Level)), row->fightconvertid, slot);
    // Turning and scatter depend on the slot. The turret belongs to the vehicle, whatever it fires.
    for (const auto& prop :
         WeaponServerProps(EVehicleEquipmentType(row->Type), TableWeaponValues(*row, *place, vehicle)))
      if (prop.prop_id != VehicleProp::TurretSpeed && !shares.Owns(prop.prop_id, slot))
        shares.Own(prop.prop_id, prop.prop_value, slot);
    for (const RankBonus& bonus : RankBonuses(*row))
      if (bonus.rank <= int(equip.Rank))
        AddValue(shares, PropertySource::S_Vehicle, bonus.share.id, bonus.share.value, slot);
    if (!plate && int(equip.Rank) >= row->unlock_rank1)  // armour plates are handled one by one in battle
      shares.Grant(std::uint32_t(row->passive_skill1));
    for (const PROTO_VEHICLE::stEquipSkill& skill : equip.Equipskill)
      shares.Grant(skill.EquipSkillStdID, skill.EquipSkillLevel);
    AddForged(equip, plate ? 0 : slot, shares);
  }
}
