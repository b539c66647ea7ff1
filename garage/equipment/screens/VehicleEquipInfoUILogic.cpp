/*
 * Opens and closes the two lists that can stand beside a mounted weapon's panel, and decides
 * whether the panel has other or better weapons to offer. Both buttons go through Toggle, which
 * works on the screen that owns the panel.
 */
#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"

#include "garage/equipment/recommended/VehicleEquipRecommendUILogic.h"
#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"
#include "state/garage/equipment/EquipManager.h"

bool VehicleEquipInfoUILogic::HasOthers() const {
  return mShown.IsOwn() && !EquipManager::IsFixed(*mShown.slot) &&
         !EquipManager::Ins().GetEquipList(*mShown.slot).empty();
}

bool VehicleEquipInfoUILogic::HasBetter() const {
  return mShown.IsOwn() && EquipManager::Ins().HasBetter(*mShown.slot, mShown.vehicle->CurRank);
}

void VehicleEquipInfoUILogic::LoadResource() {
  EquipPanel::LoadResource();
  need("EquipRecommendBtn").click(this, &VehicleEquipInfoUILogic::OnOpenRecommendEquip);
}

// Only one list is open beside this panel.
template <class List> void VehicleEquipInfoUILogic::Toggle() {
  const Ref<UIBase> screen = GetOwner();
  const Ref<List> list = screen->GetSubUI<List>();
  // Read before the loop below pops the list. Otherwise a second click would find it closed and
  // open it again.
  const bool open = list && list->IsVisible();
  while (screen->GetSubTopUI() && screen->GetSubTopUI() != Ref<UIBase>(this)) screen->PopUIBase();
  // If the other list was open, the loop has popped it by now.
  if (list && !open) screen->PushUIBase(list, mShown);
}

void VehicleEquipInfoUILogic::OnChangeEquip() { Toggle<VehicleEquipReplaceListUILogic>(); }
void VehicleEquipInfoUILogic::OnOpenRecommendEquip() { Toggle<VehicleEquipRecommendUILogic>(); }
