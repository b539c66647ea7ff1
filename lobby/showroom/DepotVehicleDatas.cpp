/*
 * Owns the vehicle in the hall and decides when it is kept, rebuilt or hidden. Rebuilding goes
 * through Build, which drops the old vehicle, clears the hidden and all-weapons flags, remembers
 * the weapon ids and updates the wall. Those flags and ids are what later calls compare against,
 * so a method that wants a flag set has to set it after Build. Screens that borrow the hall give
 * it back through ShowOwn or KeepOwn, which fall back on the selected vehicle.
 */
#include "lobby/showroom/DepotVehicleDatas.h"

#include "core/setting/GamePrefs.h"
#include "lobby/showroom/SceneWall.h"
#include "scene/GameActor.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/SelectedVehicle.h"

namespace {

// Writes the vehicle's values on the hall's wall. Players without a name haven't entered the hall yet.
void UpdateWall(const AVehicle& vehicle) {
  const GlobalDatas& player = GlobalDatas::Datas();
  if (player.Name.empty()) return;
  UICommonUtil::SetRadarData(vehicle);
  UICommonUtil::SetSceneWallMilitaryRankinfo(int(player.Militaryrank()));
  UICommonUtil::SetSceneWallTotalInfo();
}

DepotVehicle::Plan PlanOf(const std::shared_ptr<AVehicle>& vehicle, bool isNew) {
  DepotVehicle::Plan plan{.Vehicle = vehicle};
  // Default weapons are for vehicles of others and for those just received. A shared setup
  // overrules both, so that its mounted weapons are shown even if the vehicle is not the player's
  // own.
  if (!vehicle->SharedSetup && (!vehicle->IsOwn() || isNew))
    plan.EquipInfos = vehicle->GetProtoDefaultWeaponInfo(false);
  else
    plan.EquipInfos = vehicle->MountedWeapons();
  return plan;
}

std::vector<std::uint32_t> KindsOf(const VehicleParts::Weapons& weapons) {
  std::vector<std::uint32_t> kinds;
  if (weapons)
    for (const auto& weapon : *weapons) kinds.push_back(weapon.stdid);
  return kinds;
}

}  // namespace

void DepotVehicleDatas::SelectUserVehicle(Vehicle vehicle) {
  if (!vehicle || !vehicle->VehicleData()) return;
  SelectedVehicle::Ins().Select(vehicle);
  const bool hidden = hidden_;  // a screen has the hall's camera, for a picture of another vehicle
  // A hidden vehicle that is already the right one is skipped, because CreateDepotVehicle would
  // show it and move the camera. In the other cases Build may clear hidden_, so the next line
  // hides the vehicle again.
  if (!hidden || !curDepotVehicle_ || curDepotVehicle_->Vehicle != vehicle) CreateDepotVehicle(vehicle);
  if (hidden) ShowOrHideDepotVehicle(false);
  SelectedVehicle::Ins().changed();
}

void DepotVehicleDatas::Build(const DepotVehicle::Plan& wanted) {
  curDepotVehicle_.reset();  // first, since both would occupy the same place
  hidden_ = allWeapons_ = false;
  // A copy, since a callback is added to the caller's constant plan.
  DepotVehicle::Plan plan = wanted;
  plan.OnVehicleLoadedCallback += Loaded([this](const Ref<DepotVehicle>& vehicle) {
    if (hidden_ && vehicle) vehicle->Show(false);  // it was hidden while it was loading
  });
  curDepotVehicle_ = std::make_unique<DepotVehicle>(plan);
  weapons_ = KindsOf(plan.EquipInfos);
  UpdateWall(*plan.Vehicle);
}

void DepotVehicleDatas::CreateDepotVehicle(Vehicle NewVehicle, Loaded OnVehicleLoadedCallback, bool isNew,
                                           bool ForceLoad) {
  if (!NewVehicle || !NewVehicle->VehicleData()) return;
  // After CreateDriveDepotVehicle the same vehicle is built again, because it still carries every
  // weapon instead of the mounted ones.
  if (!ForceLoad && !allWeapons_ && curDepotVehicle_ && curDepotVehicle_->Vehicle == NewVehicle) {
    if (hidden_) ShowOrHideDepotVehicle(true);  // like a new one
    return;
  }
  DepotVehicle::Plan plan = PlanOf(NewVehicle, isNew);
  plan.OnVehicleLoadedCallback = OnVehicleLoadedCallback;
  Build(plan);
}

void DepotVehicleDatas::DestoryDepotVehicle() {
  curDepotVehicle_.reset();
  hidden_ = false;
}

void DepotVehicleDatas::ShowOwn(Vehicle own) {
  ShowOrHideDepotVehicle(true);
  if (!GameActor::IsOnDepotStage()) return;  // the screen closes because the hall does
  CreateDepotVehicle(own ? own : SelectedVehicle::Ins().Get());
  // CreateDepotVehicle keeps a vehicle that is already there, along with paints that were tried
  // on. This puts its own back.
  WearOwn();
}

void DepotVehicleDatas::KeepOwn(Vehicle own) {
  if (!own) own = SelectedVehicle::Ins().Get();
  // An empty hall stays empty here; GetCurDepotVehicle fills it when somebody asks.
  if (curDepotVehicle_ && (hidden_ || allWeapons_ || curDepotVehicle_->Vehicle != own)) ShowOwn(own);
}

void DepotVehicleDatas::TryOn(std::span<const std::uint32_t> paints) {
  // PutOn is tried first. Only if it returns false is the vehicle built again with the paints in
  // its plan.
  if (!curDepotVehicle_ || curDepotVehicle_->IsGone() || curDepotVehicle_->PutOn(paints)) return;
  DepotVehicle::Plan plan = PlanOf(curDepotVehicle_->Vehicle, false);
  plan.Paints.emplace(paints.begin(), paints.end());
  Build(plan);
}
void DepotVehicleDatas::WearOwn() {
  if (curDepotVehicle_) TryOn(PaintDataManager::Ins().ShownOn(*curDepotVehicle_->Vehicle));
}

void DepotVehicleDatas::ShowWeapons() {
  if (!curDepotVehicle_ || curDepotVehicle_->IsGone() || !curDepotVehicle_->Vehicle->IsOwn()) return;
  const auto mounted = curDepotVehicle_->Vehicle->MountedWeapons();
  // The new ids are stored at once, so a second call without another change ends at the next line.
  const auto before = std::exchange(weapons_, KindsOf(mounted));
  if (before == weapons_) return;
  std::vector<std::int64_t> changed;
  // Compares by position: with ids 5, 7 before and 5, 9, 4 now, the slots of the second and third
  // weapon are passed on. If a weapon at the end was only removed, the list of slots is empty, but
  // the vehicle still gets the shorter set.
  for (std::size_t i = 0; i < mounted.size(); ++i)
    if (i >= before.size() || before[i] != mounted[i].stdid) changed.push_back(mounted[i].slot);
  curDepotVehicle_->ChangeVehicleEquippents(mounted, std::move(changed));
}

void DepotVehicleDatas::CreateDriveDepotVehicle(Vehicle NewVehicle) {
  if (!NewVehicle || !NewVehicle->VehicleData() || (curDepotVehicle_ && curDepotVehicle_->Vehicle == NewVehicle))
    return;
  Build({.Vehicle = NewVehicle, .EquipInfos = NewVehicle->GetProtoDefaultWeaponInfo(true)});
  // Has to follow Build, which clears the flag.
  allWeapons_ = true;
}

Ref<DepotVehicle> DepotVehicleDatas::GetCurDepotVehicle() {
  // While a screen hides the vehicle, nothing is built, as a new one would be visible. The result
  // may then be null.
  if (hidden_) return curDepotVehicle_.get();
  // A vehicle that is gone is dropped first, so that the next line can replace it in the same
  // call.
  if (curDepotVehicle_ && curDepotVehicle_->IsGone()) DestoryDepotVehicle();
  if (!curDepotVehicle_ && GameActor::IsOnDepotStage()) CreateDepotVehicle(SelectedVehicle::Ins().Get());
  return curDepotVehicle_.get();
}

void DepotVehicleDatas::ShowOrHideDepotVehicle(bool show) {
  // Set even if the hall is empty, which keeps GetCurDepotVehicle from filling it behind the
  // screen.
  hidden_ = !show;
  if (!curDepotVehicle_) return;
  curDepotVehicle_->Show(show);
  if (show) DepotCameraFollow::SetCameraDistance(curDepotVehicle_->GetCameraData().DepotCameraDistance);
}

void DepotVehicleDatas::TakeListAnew() {
  Vehicle& selected = SelectedVehicle::Ins().vehicle;
  // A copy of the pointer, because the next line assigns through the reference. It also keeps the
  // old vehicle alive for the comparison below.
  const Vehicle before = selected;
  if (before) selected = VehicleDatas::Ins().GetVehicleById(before->Id());
  // Any other vehicle in the hall stays: a screen shows it, and it may not be the player's.
  if (before && !selected && curDepotVehicle_ && curDepotVehicle_->Vehicle == before) return DestoryDepotVehicle();
  RefreshWall();
}

void DepotVehicleDatas::RefreshWall() {
  if (curDepotVehicle_) UpdateWall(*curDepotVehicle_->Vehicle);
}
