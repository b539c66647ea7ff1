/*
 * Presents one vehicle with its properties and equipment and asks the server to start a test drive
 * with it. ShowUI settles which vehicle it is before the base class shows the screen, because
 * ReloadDatas fills in nothing without one. The loading display that the start button opens stays
 * up until HideUI stops it.
 */
#include "garage/test_drive/DriveVehicleInfoUILogic.h"

#include "core/Services.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "net/wait/WaitingManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/match/MatchRequests.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "widgets/currency/TitleUILogic.h"

#include <memory>

using PROTO_VEHICLE::stEquip;

// A vehicle that the player doesn't own is driven as they would get it: some start above rank 1.
static VehicleDatas::Vehicle AsDelivered(const VehicleDatas::Vehicle& vehicle) {
  const StdVehicle* row = vehicle->VehicleData();
  if (!row || row->rank_begin <= 1 || vehicle->IsOwn()) return vehicle;
  // The rank is set on a copy, so other holders of the shared vehicle still see it as not owned.
  // With rank_begin 3, the copy's CurRank goes from 0 to 3, while its IsOwn stays false.
  const auto delivered = std::make_shared<AVehicle>(*vehicle);
  delivered->CurRank = row->rank_begin;
  return delivered;
}

void DriveVehicleInfoUILogic::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { UISubsystem::CloseUI(this); }};
  mTitleUIL = AddSubUI<TitleUILogic>("TweenUp");
  need("VehiclePropertys", mVehiclePropertyUILogic);
  need("WeaponGroup", mRDEquipList);
  need("StarDriveButton").click(this, &DriveVehicleInfoUILogic::OnClickDrive);
}

void DriveVehicleInfoUILogic::ShowUI(const Param& param) {
  // A parameter without a vehicle keeps the one shown before.
  if (const auto vehicle = param.As<AVehicle>()) mCurrAvehicle = AsDelivered(vehicle);
  DepotVehicleDatas::Ins().CreateDepotVehicle(mCurrAvehicle);
  Screen::ShowUI(param);
  mTitleUIL->ShowUI("ID_Test_Drive");
}

void DriveVehicleInfoUILogic::HideUI() {
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_DRIVEVEHICLE_CMD_TYPE, WaitingManager::STOP);
  SoundReplace::PlayUISound("关闭（退出）试驾");
  // Only going back restores the player's own vehicle in the hall; hidden in another way, the
  // screen leaves the model as it is.
  if (CurHideUIType == HideUIType::Back) DepotVehicleDatas::Ins().ShowOwn();
  Screen::HideUI();
}

void DriveVehicleInfoUILogic::ReloadDatas() {
  if (!IsInitUI() || !mCurrAvehicle) return;
  mVehiclePropertyUILogic->Init(mCurrAvehicle, VehicleUpgradeProperty::At::Now);
  mRDEquipList.Show(RDEquipItem::AllOf(*mCurrAvehicle), [this](RDEquipItem& cell, const stEquip& equip) {
    cell.Init(*mCurrAvehicle, equip);
    UpdateActive(GetUIGameObject(cell.GetItemObj(), "UpgradeIcon"), false);  // nothing can be upgraded here
  });
}

void DriveVehicleInfoUILogic::OnClickDrive() {
  if (!mCurrAvehicle) return;
  const auto vehicle = std::uint32_t(mCurrAvehicle->Id());
  WaitingManager::ShowLoadingUI(WaitingManager::LOAD_DRIVEVEHICLE_CMD_TYPE, WaitingManager::START);
  DepotStageEvent::SendToServerStarDrive(vehicle);
  Services::Ins().PointEvent("试驾载具", std::to_string(vehicle));
  SoundReplace::PlayUISound("点击开始试驾");
}
