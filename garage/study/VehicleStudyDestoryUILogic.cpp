#include "garage/study/VehicleStudyDestoryUILogic.h"

#include "base/Format.h"
#include "net/wait/SendOnce.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

void VehicleStudyDestoryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mListItemUI);
  need("BreakButton").click(this, &VehicleStudyDestoryUILogic::OnBreak);
  mReadingTime.Fills(GetUIGameObject(Find<engine::Node>("BreakButton"), "WaitSprite"));
}

void VehicleStudyDestoryUILogic::ShowUI(const Param& vehicle) {
  if (const auto shown = vehicle.As<AVehicle>()) mVehicle = shown;
  constexpr int kReadingTime = 3;  // s
  mReadingTime.Begin(kReadingTime);
  Screen::ShowUI(vehicle);
  ShowReadingTime();
  Listen(mReadingTime.changed, &VehicleStudyDestoryUILogic::ShowReadingTime);
  Listen(VehicleStudyEvents::Ins().OnStudyChanged, &VehicleStudyDestoryUILogic::ReloadDatas);
}

void VehicleStudyDestoryUILogic::ReloadDatas() {
  if (!mVehicle) return;
  UpdateLabel("InfoLabel", Format(L("ID_VS_DestoryDialog"), L(mVehicle->VehicleData()->name)));
  mListItemUI.Show(
      VehicleStudy::ReturnsOfStudy(VehicleStudyModuleManager::Ins().GetVehicleStudyData(std::uint32_t(mVehicle->Id()))),
      &PublicItemUI::ShowReward);
}

void VehicleStudyDestoryUILogic::ShowReadingTime() {
  UpdateLabel("protectLabel", mReadingTime.Text());
  UpdateNormalSprite(Find<engine::Button>("BreakButton"), mReadingTime.IsOver() ? "button.danger" : "button.quiet");
}

void VehicleStudyDestoryUILogic::OnBreak() {
  if (!mReadingTime.IsOver()) return;
  SoundReplace::PlayUISound("点击拆解");
  SendOnce(PROTO_VEHICLE_STUDY::TCM_STUDY_RESET{.vehicle_std_id = std::uint32_t(mVehicle->Id())});
  if (OnCloseUI) OnCloseUI({});
}
