/*
 * Asks the player to confirm the reset of a vehicle's study, showing the items that come back.
 * ShowUI takes the vehicle and starts the reading time, ReloadDatas lists the returns from the
 * current record, and OnBreak sends the request and closes the screen.
 */
#include "garage/study/VehicleStudyDestoryUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/BestFirst.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

void VehicleStudyDestoryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mListItemUI);
  need("BreakButton").click(this, &VehicleStudyDestoryUILogic::OnBreak);
  mReadingTime.Blocks(Find<engine::Button>("BreakButton"), Find<engine::Label>("protectLabel"));
}

void VehicleStudyDestoryUILogic::ShowUI(const Param& vehicle) {
  // A parameter without a vehicle keeps the one shown last.
  if (const auto shown = vehicle.As<AVehicle>()) mVehicle = shown;
  constexpr int kReadingTime = 3;  // s
  mReadingTime.Begin(kReadingTime);
  Screen::ShowUI(vehicle);
  Listen(VehicleStudyEvents::Ins().OnStudyChanged, &VehicleStudyDestoryUILogic::ReloadDatas);
}

void VehicleStudyDestoryUILogic::ReloadDatas() {
  if (!mVehicle) return;
  UpdateLabel("InfoLabel", Format(L("ID_VS_DestoryDialog"), L(mVehicle->VehicleData()->name)));
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(std::uint32_t(mVehicle->Id()));
  mListItemUI.Show(BestFirst(VehicleStudy::ReturnsOfStudy(study)), &PublicItemUI::ShowReward);
}

void VehicleStudyDestoryUILogic::OnBreak() {
  if (!mReadingTime.IsOver()) return;
  SoundReplace::PlayUISound("点击拆解");
  NetSubsystem::Send(PROTO_VEHICLE_STUDY::TCM_STUDY_RESET{.vehicle_std_id = std::uint32_t(mVehicle->Id())});
  // Closes without waiting for the answer; the study screen learns of the new record through
  // OnStudyChanged.
  if (OnCloseUI) OnCloseUI({});
}
