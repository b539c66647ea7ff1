/*
 * Draws one storage tile for a weapon or an advance part and reports clicks on it. Init keeps a
 * copy of the record in data_, and the click handler set in LoadUI passes that copy on, so a tile
 * that was never filled ignores clicks.
 */
#include "garage/equipment/storage/EquipItem.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "tables/rows_equip.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void EquipItem::Mark::Show(const engine::Color& colour) { UpdateColor(RootObj->Get<engine::Sprite>(), colour); }

static std::vector<engine::Color> MarksOf(const PROTO_VEHICLE::stEquip& weapon) {
  // The skills come first, all in the accent colour, then the forged attributes: two skills and
  // three forged attributes give five marks.
  std::vector<engine::Color> marks(weapon.Equipskill.size(), UICommonUtil::Ink("accent"));
  for (const PROTO_VEHICLE::stEquipForge& forged : weapon.EquipForge)
    marks.push_back(UICommonUtil::GetColorByInt(int(forged.Prop->Color)));
  return marks;
}

void EquipItem::LoadUI() {
  need("Marks", marks_);
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (data_) onDelegateClickItem_(StoredEquip(*data_));
                                   }});
}

void EquipItem::Init(const StoredEquip& equip) {
  data_ = equip;
  const StdEquip& row = equip.Row();
  const bool part = AdvanceParts::IsPart(row);
  // A row with 0 stars gets the look of one star.
  UpdateSprite("EquipQuality", UICommonUtil::GetShopQuality(std::max(row.equip_star, 1)));
  UpdateTexture("EquipIcon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(row)));
  UpdateLabel("EquipName", LParsed(row.name));
  UpdateActive("VehicleType", row.VehicleType1 > 0);
  UpdateSprite("VehicleType", UICommonUtil::GetVehicleType(row.VehicleType1));
  UpdateLabel("StarLabel", UICommonUtil::GetEquipStars(row));
  UpdateSprite("RankSprite", UICommonUtil::RankSign(equip.Rank()));
  UpdateLabel("EquipLevel", part ? "" : Format(L("ID_Lv"), equip.Level()));
  const auto* weapon = std::get_if<PROTO_VEHICLE::stEquip>(&equip.record);
  marks_.Show(weapon ? MarksOf(*weapon) : std::vector<engine::Color>(), &Mark::Show);
  // The selection is read only here, so a changed selection shows once the tile is initialised
  // again.
  UpdateActive("SelectSprite", IsSelect && IsSelect(equip));
}
