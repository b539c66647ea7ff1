#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/EquipRules.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct StdEquipSlot;

// The player's weapons, mounted or in the storage, as the server has them. Only its messages change them
// (EquipMessages.cpp).
struct EquipManager : LoginDatas<EquipManager> {
  using Equip = PROTO_VEHICLE::stEquip;

  std::vector<Equip> mEquipList;                        // in the order of their arrival
  PROTO_EQUIP_FORGE::TSM_LEVEL_FORGE_RES_LIST mForged;  // the last ten forgings, until the player has chosen one

  const Equip* GetEquip(std::string_view id) const;
  const Equip* GetEquipDataByEquipSlotId(std::uint32_t slot) const;  // the weapon mounted in this slot, or null

  // Weapons in the storage that fit this slot at a vehicle's rank, best first.
  std::vector<Equip> GetEquipList(const StdEquipSlot& slot, int vehicleRank = kAnyVehicleRank) const;

  // Weapons that could transfer skills or attributes to this one: others of its kind and class in the storage, best
  // first.
  std::vector<Equip> SourcesFor(const Equip& target) const;

  static bool IsFixed(const StdEquipSlot& slot);  // its weapon, or those of the whole vehicle, can't be exchanged

  // Both expect a slot that is unlocked at this vehicle rank (state/garage/vehicles/Improvement.h).
  bool CanRaise(const StdEquipSlot& slot, int vehicleRank) const;   // the next rank or version is due and affordable
  bool HasBetter(const StdEquipSlot& slot, int vehicleRank) const;  // the storage has a better weapon
  static bool IsBetter(const Equip& equip, const Equip& other);     // more stars, then ranks, then levels

  // the player lacks some of this item for the next rank
  static bool EquipIsNeedItem(const Equip& equip, std::uint32_t itemId);

  // Name of the weapon for which one of the last ten forgings can still be chosen; empty: there is none.
  std::string Forged() const;

  // Existing weapons stay unchanged; unknown ones are ignored. In a slot it takes the place of the former weapon, which
  // the server then doesn't delete.
  void AddEquip(const Equip& equip);
  void UpdateEquip(const Equip& equip);  // never adds a weapon
  void UpdateEquipForge(const PROTO_EQUIP_FORGE::TSM_UPDATE_EQUIP_FORGE& changed);
  void ReceiveForged(const PROTO_EQUIP_FORGE::TSM_LEVEL_FORGE_RES_LIST& rolled);
  void DelEquip(std::string_view id);

private:
  void Clear(const Equip& placed);  // frees a slot for its new weapon
};

// For screens that show weapons.
struct EquipEvents : RunDatas<EquipEvents> {
  VoidFunctionCallback OnReceiveDelEquip, OnReceiveUpdateEquip;  // also when something was forged
  VoidFunctionCallback OnMounted;                                // the player's vehicles may have other weapons
  VoidFunctionCallback OnReceiveForgeResList;
  VoidFunctionCallback OnReceiveForgeInheritSuccess;
};
