/*
 * Turns a weapon into the icon, quality, sign and text of a stage. VersionOf builds on StepOf and
 * replaces what depends on rank and level.
 */
#include "garage/equipment/screens/EquipStages.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/EquipRules.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_VEHICLE::stEquip;

GrowthPanel::Stage EquipStages::StepOf(const stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // An unknown kind gets no icon, and its level as the text.
  return {.icon = row ? GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(*row)) : std::string(),
          .quality = EquipQuality(int(equip.Rank)),
          .sign = UICommonUtil::RankSign(equip.Rank),
          .text = row && ServesAllWeapons(*row) ? Format(L("ID_EquipRankShort"), equip.Rank)
                                                : Format(L("ID_X_Level"), equip.Level)};
}

GrowthPanel::Stage EquipStages::VersionOf(const stEquip& equip) {
  Stage stage = StepOf(equip);
  stage.sign.clear();
  if (const auto* row = GetMetaData<StdEquip>(equip.EquipStdID)) {
    // At least one star is shown, even if the table has 0. Without a row, the quality and text of
    // StepOf remain.
    stage.quality = std::max(row->equip_star, 1);
    stage.text = Format(L("ID_EquipStarsOnly"), stage.quality);
  }
  return stage;
}
