#include "garage/vehicles/screens/RDEquipItem.h"

#include "base/Format.h"
#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/Improvement.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void RDEquipItem::LoadUI() {
  AddWidgetClickCallback(RootObj,
                         {*this, [this](const Ref<engine::Node>&) {
                            if (!mLocked) return OnSelect(*this);
                            UIHelper::ShowToast({.mDesc = Format(L("ID_OpensAtVehicleRank"), mDatas->unlock_rank)});
                          }});
}

void RDEquipItem::Init(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip) {
  mDatas = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
  if (!mDatas) return;
  ShowEquip(equip);
  mLocked = !vehicle.SharedSetup && mDatas->unlock_rank > std::max(vehicle.CurRank, 1);
  Shown("MaskSprite", mLocked);
  Shown("LevLabel", !mLocked);
  Shown("UpgradeIcon", CanImprove(vehicle, *mDatas));
  Text("UnlockInfo", Format(L("ID_OpensAtVehicleRank"), mDatas->unlock_rank));
}
