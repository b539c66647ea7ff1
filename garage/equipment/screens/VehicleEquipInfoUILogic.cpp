#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"

#include "garage/equipment/EquipManager.h"
#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"

bool VehicleEquipInfoUILogic::HasOthers() const { return mShown.IsHis() && !EquipManager::Ins().GetEquipList(*mShown.slot).empty(); }

void VehicleEquipInfoUILogic::OnChangeEquip() {
  const Ref<VehicleEquipReplaceListUILogic> list = GetOwner()->GetSubUI<VehicleEquipReplaceListUILogic>();
  if (list && list->IsVisible()) GetOwner()->PopUIBase();
  else if (list) GetOwner()->PushUIBase(list, mShown);
}
