/*
 * Fills one cell of a vehicle list from the vehicle's current state: looks, ranks, hints and
 * locks. ReloadDatas redraws everything, while UpdateLimitVehicleTime redraws only the label of a
 * lent vehicle, so that the list can refresh it regularly at little cost. The latter reads mTData,
 * so ReloadDatas must have run before.
 */
#include "lobby/vehicles/UserVehicleItemButton.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/garage/vehicles/VehicleWaits.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

void UserVehicleItemButton::ReloadDatas(VehicleDatas::Vehicle vehicle) {
  mTData = vehicle;
  const StdVehicle& row = *vehicle->VehicleData();
  RootObj->name = "Vehicle" + std::to_string(row.id);  // scripts and the guide look for this name
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row.item_icon));
  UpdateLabel("VehicleNameLabel", L(row.name));
  UpdateLabel("GradeLabel", GameUtil::Localized(vehicle->GradeScore()));
  UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
  VehicleSigns(RootObj).Show(std::uint32_t(row.id));
  UpdateSprite("LevelSprite", AVehicleHelper::GetVehicleQualitySpriteNameByqlev(vehicle->CurRank));
  // Parts count from 0 but sprites from 1, so BasePartList[0] colours Part1Sprite. A part without
  // a sprite in the cell is skipped.
  for (std::size_t i = 0; i < vehicle->BasePartList.size(); ++i)
    if (const auto sprite = Find<engine::Sprite>(Format("Part{0}Sprite", i + 1)))
      sprite->color = UICommonUtil::GetVehiclePartRankColor(vehicle->BasePartList[i].CurPartRank);
  const Improvement improvement = ImprovementOf(*vehicle);
  UpdateActive("UpgradeIcon", improvement != Improvement::None);
  UpdateSprite("UpgradeIcon", SpriteOf(improvement));
  UpdateActive("VehicleRewardObj", vehicle->IsVehicleReward());
  const bool promotion =
      VehicleRDPromotionDataManager::Ins().VehiclePromotionState(*vehicle) == EPromotionState::E_CanPromotion;
  UpdateActive("PromotionTipObj", promotion);
  // The promotion hint wins over the remould hint, so the two never show together. The part ranks
  // give way only to the remould hint.
  const bool remoulding = !promotion && vehicle->CanRemould();
  UpdateActive("RemouldTipObj", remoulding);
  UpdateActive("RemouldLabel", remoulding);
  UpdateLabel("RemouldLabel", vehicle->GetCanRemouldTypeStr());
  UpdateActive("PartRanks", MayBeChanged(*vehicle) && !remoulding);
  UpdateActive("RedPoint", VehicleWaits(*vehicle));
  UpdateLimitVehicleTime();
  UpdateActive("LockObj", vehicle->VehicleUseing);
  UpdateActive("VehicleTimeOut", vehicle->VehicleTimeOut);
}

void UserVehicleItemButton::UpdateLimitVehicleTime() {
  const auto& record = mTData->ServerDataVehicle();
  // A due time or a number of uses marks a vehicle as lent. Once it has timed out the label goes
  // away.
  const bool lent = record && !mTData->VehicleTimeOut && (record->DueTime || record->UseCount);
  UpdateActive("LimitLabel", lent);
  if (!lent) return;
  // If both limits are set, the due time is the one shown.
  if (!record->DueTime) return UpdateLabel("LimitLabel", Format(L("ID_UseVehicleTimecount"), record->UseCount));
  // The difference is signed: a due time of 1000 gives 60 at server time 940, and -30 at 1030.
  const std::int64_t left = std::int64_t(record->DueTime) - GlobalDatas::Datas().CurServerTime();
  UpdateLabel("LimitLabel", GameUtil::CountdownText(left, true));
}
