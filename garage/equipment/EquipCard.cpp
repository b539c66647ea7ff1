/*
 * Fills a card with the picture, name, level, rank and effects of a piece of equipment. Equipment
 * for all weapons is treated separately throughout: it is described by its rank alone, while other
 * pieces also have a level.
 */
#include "garage/equipment/EquipCard.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

std::string EquipCard::ShortLevel(const PROTO_VEHICLE::stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  if (!row) return {};
  // Stars appear from the second version on; the space separates them from the level.
  const std::string stars = row->equip_star > 1 ? UICommonUtil::GetEquipStars(*row) + " " : "";
  return ServesAllWeapons(*row) ? stars : stars + Format(L("ID_Lv"), equip.Level);
}

void EquipCard::ShowEquip(const PROTO_VEHICLE::stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // Without a table row the card is left as it was.
  if (!row) return;
  UpdateTexture("WeaponIcon", GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)));
  UpdateLabel("EquipName", LParsed(row->name));
  const bool levels = !ServesAllWeapons(*row);
  UpdateLabel("LevLabel", ShortLevel(equip));
  // A star count of 0 is shown as version 1.
  const int version = std::max(row->equip_star, 1);
  UpdateLabel("Stars", levels ? Format(L("ID_EquipStars"), version, equip.Rank, equip.Level)
                              : Format(L("ID_EquipRankOf"), version, equip.Rank, row->rank_max));
  UpdateSprite("LevelSprite", AVehicleHelper::GetVehicleQualitySpriteNameByqlev(EquipQuality(int(equip.Rank))));
  UpdateSprite("RankSprite", UICommonUtil::RankSign(equip.Rank));
  UpdateActive("RankSprite", row->rank_max > 0);
  // The effects are optional in the layout. Their cell is made on first use and kept for later
  // calls.
  if (const auto effects = Part<engine::Node>("Effects"); effects && !mEffects)
    mEffects = MakeCell<EquipEffects>(effects);
  // A weapon that nobody has yet, such as one in a shop, shows what its ranks will bring.
  using enum EquipEffects::Which;
  if (mEffects) mEffects->Show(equip, equip.EquipID.empty() ? OfItsKind : OfThisOne);
}
