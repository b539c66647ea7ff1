/*
 * Fills one cell with the name, icon and rank of a part of the vehicle, or hides it when the
 * vehicle has no part at that index.
 */
#include "garage/vehicles/screens/RDPartItem.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void RDPartItem::Init(const AVehicle& vehicle, std::size_t place) {
  mTData = place;
  const VehicleBasePart& part = vehicle.BasePartList[place];
  SetActive(part.ProtoBasePart != nullptr);
  if (!part.ProtoBasePart) return;
  int rank = part.CurPartRank;
  // A shared setup brings its own ranks: the one with the same part id replaces the vehicle's,
  // which stays if none matches.
  if (vehicle.SharedSetup)
    for (const auto& one : vehicle.SharedSetup->All<PROTO_VEHICLE::stBasePart>())
      if (one.PartStdID == std::uint32_t(part.ProtoBasePart->id)) rank = int(one.Rank);
  UpdateLabel("PartName", L(part.ProtoBasePart->name));
  // The file name ends in the rank. Rank 0 borrows the icon of rank 1, and rank 3 gives the suffix
  // 3.
  UpdateTexture("PartIcon", GamePathHelper::GetIconPath(Format("{0}{1}", part.ProtoBasePart->icon, std::max(rank, 1))));
  UpdateSprite("LevelSprite", AVehicleHelper::GetVehicleQualitySpriteNameByqlev(rank));
  UpdateActive("RankSprite", rank > 0);
  UpdateSprite("RankSprite", UICommonUtil::RankSign(rank));
  UpdateActive("MaskSprite", rank == 0);
  UpdateActive("RDTipLabel", rank == 0 && vehicle.IsResearchOpen());
  UpdateActive("UpgradeIcon", part.PartLevIsUpgrade(vehicle));
}
