/*
 * Fills one cell of a vehicle list from the vehicle's state and its table row, and keeps the
 * vehicle as the cell's data. It can be called again for another vehicle, since each widget is set
 * anew.
 */
#include "garage/vehicles/screens/UserVehicleItemButton.h"

#include "base/Format.h"
#include "garage/vehicles/AVehicleHelper.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

void UserVehicleItemButton::ReloadDatas(VehicleDatas::Vehicle vehicle) {
  mTData = vehicle;
  const StdVehicle& row = *vehicle->VehicleData();
  RootObj->name = "Vehicle" + std::to_string(row.id);  // for who looks for it by name: scripts, the guide
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row.item_icon));
  UpdateLabel("VehicleNameLabel", L(row.name));
  UpdateLabel("GradeLabel", Format("{0}", vehicle->GradeScore()));
  UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
  UpdateSprite("LevelSprite", AVehicleHelper::GetVehicleQualitySpriteNameByqlev(vehicle->CurRank));
  constexpr int kLent = 6;  // StdVehicle::have_type
  // The mark invites the player to raise the vehicle, so it needs one that is theirs; a lent one
  // gets no mark, even if its rank could rise.
  UpdateActive("UpgradeIcon", vehicle->IsOwn() && row.have_type != kLent && vehicle->VehicleRankLevIsUpgrade());
  UpdateActive("LockObj", vehicle->VehicleUseing);
  UpdateActive("VehicleTimeOut", vehicle->VehicleTimeOut);
}
