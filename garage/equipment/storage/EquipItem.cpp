#include "garage/equipment/storage/EquipItem.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_equip.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Quality.h"
#include "widgets/looks/Vehicles.h"

#include <algorithm>

void EquipItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (mData) OnDelegateClickItem(StoredEquip(*mData));
                                   }});
}

void EquipItem::Init(const StoredEquip& equip) {
  mData = equip;
  const StdEquip& row = equip.Row();
  const bool part = AdvanceParts::IsPart(row);
  const int stars = std::max(row.equip_star, 1);
  Look("EquipQuality", UICommonUtil::GetShopQuality(stars));
  Picture("EquipIcon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(row)));
  Text("EquipName", LParsed(row.name));
  Text("StarLabel", Format("{0}★", stars));
  Text("EquipLevel",
       part ? Format(L("ID_EquipRankShort"), equip.Rank()) : Format("Lv.{0}.{1}", equip.Rank(), equip.Level()));
  Shown("SelectSprite", IsSelect && IsSelect(equip));
}
