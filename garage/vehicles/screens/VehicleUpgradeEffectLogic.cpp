/*
 * Shows cards for the equipment slots that the player's own vehicle unlocks next. ShowUI turns the
 * initial weapon of a slot into a card entry, and hides the screen if no entry results.
 */
#include "garage/vehicles/screens/VehicleUpgradeEffectLogic.h"

#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/motion/TweenPlayback.h"

void VehicleUpgradeEffectLogic::ShowUI(const Param& param) {
  std::vector<PROTO_VEHICLE::stEquip> opened;
  if (const auto vehicle = param.As<AVehicle>(); vehicle && vehicle->IsOwn())
    for (const StdEquipSlot* slot : vehicle->NextUnLockEquip()) {
      // A slot whose initial weapon has no table row gets no card.
      if (!GetMetaData<StdEquip>(slot->init_weapon_id)) continue;
      PROTO_VEHICLE::stEquip& first = opened.emplace_back();
      first.EquipStdID = std::uint32_t(slot->init_weapon_id);
      first.Rank = std::uint32_t(slot->init_weapon_rank);
      first.Level = std::uint32_t(slot->init_weapon_level);
    }
  if (opened.empty()) return HideUI();
  Screen::ShowUI(param);
  mIconGrid.Show(std::move(opened), &EquipCard::ShowEquip);
  UICommonUtil::PlayTweenByTarget(mRoot, 0);
}
