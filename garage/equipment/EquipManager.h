#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_VEHICLE.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct StdEquipSlot;

// The player's weapons, mounted or in his storage, as the server has them. Only its messages change them
// (EquipMessages.cpp).
struct EquipManager : LoginDatas<EquipManager> {
  using Equip = PROTO_VEHICLE::stEquip;

  std::vector<Equip> mEquipList;  // in the order of their arrival

  const Equip* GetEquip(std::string_view id) const;
  const Equip* GetEquipDataByEquipSlotId(std::uint32_t slot) const;  // what is mounted there

  // What lies in his storage and fits there, at least at the vehicle's highest rank; the best first.
  std::vector<Equip> GetEquipList(const StdEquipSlot& slot) const;

  // What could pass something on to this one: others of its kind and class in his storage; the best first.
  std::vector<Equip> SourcesFor(const Equip& target) const;

  static bool EquipCanUpgrad(const Equip& equip);  // its next rank is due, and he can pay it

  void AddEquip(const Equip& equip);  // one that he has already stays as it is; what the game doesn't know is left out
  void UpdateEquip(const Equip& equip);  // never adds one
  void UpdateEquipForge(std::string_view id,
                        const std::vector<PROTO_VEHICLE::stEquipForge>& forged);  // all that is forged onto it
  void DelEquip(std::string_view id);

private:
  void Clear(const Equip& placed);  // a place holds one weapon
};

// For screens that show them.
struct EquipEvents : RunDatas<EquipEvents> {
  VoidFunctionCallback OnReceiveDelEquip, OnReceiveUpdateEquip;  // also when something was forged
  TFunctionCallback<const PROTO_EQUIP_FORGE::TSM_LEVEL_FORGE_RES_LIST&> OnReceiveForgeResList;
  VoidFunctionCallback OnReceiveForgeInheritSuccess;
};
