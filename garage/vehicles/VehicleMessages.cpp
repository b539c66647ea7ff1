// Server messages about the player's vehicles.
#include "base/Format.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "garage/vehicles/screens/WonVehicleUILogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneWall.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/garage/vehicles/LoanTimes.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRemouldData.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/LobbyNews.h"
#include "tables/enums.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/obtain/NewVehicles.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

class DepotMainUILogic;

using namespace PROTO_VEHICLE;

namespace {

// If the selected vehicle can't fight any more, another one is selected. Call this before the events, since lists
// select one, too. Screens that cover the hall keep their vehicle in it until they close.
void KeepSelectionReady() {
  const VehicleDatas::Vehicle before = SelectedVehicle::Ins().vehicle, now = SelectedVehicle::Ins().Get();
  if (now == before || !before) return;
  if (UISubsystem::IsVisible<DepotMainUILogic>()) DepotVehicleDatas::Ins().CreateDepotVehicle(now);
  SelectedVehicle::Ins().changed();
}

void TellLoanOver(const AVehicle& vehicle) {
  LobbyNews::Ins().Tell(Format(L("ID_LoanOver"), L(vehicle.VehicleData()->name)));
}

void OnList(const TSM_VEHICLE_LIST& list) {
  VehicleDatas::Vehicles before = VehicleDatas::Ins().CurVehiclesHaveList;
  std::erase_if(before, [](const auto& vehicle) { return vehicle->VehicleTimeOut; });
  VehicleDatas::Ins().TakeList(list.Vehicle);
  for (const auto& vehicle : before)  // of the time before the connection was lost
    if (vehicle->VehicleTimeOut) TellLoanOver(*vehicle);
  DepotVehicleDatas::Ins().TakeListAnew();
  if (SelectedVehicle::Ins().vehicle) KeepSelectionReady();
  VehicleEvents::Ins().OnReceiveVehicleList();
}

// Presents new vehicles that can't be researched on a stage, unless the open screen shows them itself. While the
// player drives, it would cover the battle.
void PresentNewVehicle(const AVehicle& vehicle) {
  if (StageSubsystem::CurStateType() != StageType_Depot) return;
  const auto way = VehicleRDType(vehicle.VehicleData()->have_type);
  if (way != VehicleRDType::Gold_Vehicle && way != VehicleRDType::Special_Vehicle) return;
  bool shown = !UISubsystem::GetTopUI();
  NewVehicles::Ins().arrives(shown);
  if (shown) return;
  if (UISubsystem::IsTop<WonVehicleUILogic>() && !UISubsystem::IsClosing(UISubsystem::GetTopUI()))
    return;  // it goes on showing the one before
  Unseen::Told();
  UISubsystem::PushUIPlugin<WonVehicleUILogic>(nullptr, WonVehicle{std::uint32_t(vehicle.VehicleData()->id)});
}

void OnAdd(const TSM_VEHICLE_ADD& added) {
  if (!added.Vehicle) return;
  const stVehicle& record = *added.Vehicle;
  VehicleDatas::Ins().AddVehicle(record);
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(record.VehicleStdID));
  if (!vehicle) return;
  UICommonUtil::SetSceneWallTotalInfo();
  VehicleEvents::Ins().OnReceiveAddVhicle(record.VehicleStdID);
  if (!IsLent(*vehicle)) return PresentNewVehicle(*vehicle);
  // If the vehicle was lent already, this extends its time.
  auto now = *vehicle->ServerDataVehicle();
  now.DueTime = LoanTimes::Ins().EndOf(record);
  vehicle->SetServerDataVehicle(now);
  vehicle->VehicleTimeOut = false;
  // The event's screen shows leases, if the player hasn't closed it yet. Others may lend the same vehicle for days.
  const auto& event = ChallengeActivityManger::Ins();
  if (record.VehicleStdID == event.CountLimitStdVehicleID && !record.DueTime && !event.onLent)
    UIHelper::ShowToast({Unseen::Done(Format(L("ID_RentVehicle"), record.UseCount))});
  VehicleEvents::Ins().OnReceiveVehicleTimeout();
}

void OnDelete(const TSM_VEHICLE_DEL& gone) {
  VehicleDatas& vehicles = VehicleDatas::Ins();
  const auto vehicle = vehicles.GetVehicleById(int(gone.VehicleID));
  if (vehicle) vehicle->PaintIds.clear();  // the server has removed them, too
  vehicles.DelVehicle(gone.VehicleID);
  UICommonUtil::SetSceneWallTotalInfo();
  VehicleRemouldData::Ins().DeleteVSRemouldSkillDataByVehicleID(gone.VehicleID);
  KeepSelectionReady();
  if (vehicle && vehicle == SelectedVehicle::Ins().vehicle) SelectedVehicle::Ins().vehicle = {};  // there is no other
  VehicleEvents::Ins().OnReceiveDelVhicle(gone.VehicleID);
}

void OnUpdate(const TSM_VEHICLE_UPDATE& changed) {
  if (!changed.Vehicle) return;
  const stVehicle& record = *changed.Vehicle;
  // Updates may be about vehicles that aren't owned yet, but an update never takes an owned one away.
  if (VehicleDatas::Ins().IsOwnVehicleById(int(record.VehicleStdID)) && !record.IsGet) return;
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(record.VehicleStdID));
  const int before = vehicle ? vehicle->CurRank : 0;
  const bool own = vehicle && vehicle->IsOwn(), fought = vehicle && vehicle->IsBattleList();
  VehicleDatas::Ins().UpdateVehicle(record);
  UICommonUtil::SetSceneWallTotalInfo();
  KeepSelectionReady();
  VehicleEvents::Ins().OnReceiveUpdateVehicle(record.VehicleStdID);
  if (!vehicle) return;
  if (!own && vehicle->IsOwn()) {  // the server has listed it before the player got it
    VehicleEvents::Ins().OnReceiveAddVhicle(record.VehicleStdID);
    PresentNewVehicle(*vehicle);
  }
  // Not every server gives this reason.
  const bool listed = own && vehicle->IsBattleList() != fought && changed.Reason == UPDATE_DEFAULT;
  VehicleEvents::Ins().OnUpdated({.id = record.VehicleStdID,
                                  .rankBefore = before,
                                  .rank = vehicle->CurRank,
                                  .reason = listed ? UPDATE_BATTLELIST : changed.Reason});
}

void OnUseing(const TSM_VEHICLE_USEING& record) {
  VehicleDatas& vehicles = VehicleDatas::Ins();
  vehicles.CurUseingVehicleList = record.VehicleID;
  // Also those that the player has taken out of the battle list while they fought.
  for (const auto& vehicle : vehicles.CurVehiclesHaveList)
    vehicle->VehicleUseing = std::ranges::count(vehicles.CurUseingVehicleList, std::uint32_t(vehicle->Id())) > 0;
  VehicleEvents::Ins().OnReceiveUseingVehicle();
}

void OnTimeout(const TSM_VEHICLE_TIMEOUT& record) {
  if (const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(record.VehicleID))) {
    vehicle->VehicleTimeOut = true;  // an update of its record may have said so already
    TellLoanOver(*vehicle);
  }
  KeepSelectionReady();
  VehicleEvents::Ins().OnReceiveVehicleTimeout();
}

}  // namespace

std::span<const StageMessage> VehicleMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VEHICLE, SM_VEHICLE_LIST, HandledBy<OnList>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_ADD, HandledBy<OnAdd>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_DEL, HandledBy<OnDelete>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_UPDATE, HandledBy<OnUpdate>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_USEING, HandledBy<OnUseing>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_TIMEOUT, HandledBy<OnTimeout>},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_ERROR,
       [](const TSM_VEHICLE_ERROR& refused) {
         UIHelper::ShowSvrReceiveErrorMsg(refused.error);
         VehicleEvents::Ins().OnRefused();
       }},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_DISCOUNT,
       [](const TSM_VEHICLE_DISCOUNT& message) {
         VehicleDatas::Ins().mGoldVehicleDiscount[message.VehicleID] = message.Discount;
         VehicleDatas::Ins().mDiscountsAreWeekly = message.weekly;
         VehicleEvents::Ins().OnReceiveVehicleDiscount();
       }},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_REMOULD_LIST,
       [](const TSM_VEHICLE_REMOULD_LIST& list) {
         VehicleRemouldData::Ins().AddVSRemouldskillData(list);
         VehicleEvents::Ins().OnReceiveVehicleRemouldUpdate();  // a level may have risen while the connection was lost
       }},
      {CMD_TYPE_VEHICLE, SM_VEHICLE_REMOULD_UPDATE,
       [](const TSM_VEHICLE_REMOULD_UPDATE& update) {
         VehicleRemouldData::Ins().UpdateVSRemouldSkill(update);
         VehicleEvents::Ins().OnReceiveVehicleRemouldUpdate();
       }},
      {CMD_TYPE_VEHICLE, SM_BASEPART_LIST,
       [](const TSM_BASEPART_LIST& list) {
         VehicleDatas::Ins().VehiclesBasePartList = list.Part;
         VehicleDatas::Ins().RefreshParts();
       }},
      {CMD_TYPE_VEHICLE, SM_BASEPART_ADD,
       [](const TSM_BASEPART_ADD& added) {
         if (!added.Part) return;
         VehicleDatas::Ins().UpdateVehicleBasePart(*added.Part);
         VehicleDatas::Ins().RefreshParts();  // the vehicle may have come before them
       }},
      {CMD_TYPE_VEHICLE, SM_BASEPART_DEL,
       [](const TSM_BASEPART_DEL& gone) {
         std::erase_if(VehicleDatas::Ins().VehiclesBasePartList,
                       [&](const stBasePart& part) { return part.PartStdID == gone.PartID; });
         VehicleDatas::Ins().RefreshParts();
       }},
      {CMD_TYPE_VEHICLE, SM_BASEPART_UPDATE,
       [](const TSM_BASEPART_UPDATE& changed) {
         if (!changed.Part) return;
         VehicleDatas::Ins().UpdateVehicleBasePart(*changed.Part);
         VehicleDatas::Ins().RefreshParts();
         VehicleEvents::Ins().OnReceiveUpdateVehicleBasePart();
       }},
  };
  return kMessages;
}
