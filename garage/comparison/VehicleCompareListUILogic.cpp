/*
 * Lists the vehicles of one class in sections and reports the one that the player taps through
 * OnSelect. The class in mVehicleStype decides both the sections and which class button is
 * disabled, so every change of it is followed by ReloadDatas. The owner must set OnSelect and
 * closes the panel itself.
 */
#include "garage/comparison/VehicleCompareListUILogic.h"

#include "ui/UISoundPlayer.h"

void VehicleCompareListUILogic::LoadResource() {
  need("TableGrid", mTableGrid);
  mTableGrid.OnNew([this](RDVehicleTypeProfile& section) {
    section.OnSelect = {*this, [this](const VehicleDatas::Vehicle& vehicle) {
                          ResearchTree::RecordClickRankVehicleItem(*vehicle);  // no red dot after this
                          OnSelect(vehicle);
                        }};
  });
  // The type is copied into the handler, since the loop is over when a click comes.
  for (const VehicleClassButton& one : kVehicleClasses)
    need(one.button).click({*this, [this, type = one.type](const Ref<engine::Node>&) { OnSelectType(type); }});
}

void VehicleCompareListUILogic::ShowUI(const Param& param) {
  mVehicleStype = EVehicleType::Vehicle_Razi;
  Screen::ShowUI(param);
  UpdateScrollViewReposition("ExpandScrollView");
  Listen(VehicleEvents::Ins().OnReceiveVehicleDiscount, &VehicleCompareListUILogic::ReloadDatas);
  // Requested only after the listener is in place, so that each answer redraws the list.
  RDVehicleTypeProfile::GetGoldVehicleDiscount();
}

// Unlike a redraw for new prices, a new class moves the list back to its start.
void VehicleCompareListUILogic::OnSelectType(EVehicleType type) {
  SoundReplace::PlayUISound("切换载具分类按钮");
  mVehicleStype = type;
  ReloadDatas();
  UpdateScrollViewReposition("ExpandScrollView");
}

void VehicleCompareListUILogic::ReloadDatas() {
  for (const VehicleClassButton& one : kVehicleClasses)
    UpdateEnabled(Find<engine::Button>(one.button), one.type != mVehicleStype);
  mTableGrid.Show(
      RDVehicleTypeProfile::Sections(mVehicleStype),
      [](RDVehicleTypeProfile& cell, const RDVehicleTypeProfile::Vehicles& vehicles) { cell.Init(vehicles, nullptr); },
      kKeepPlace);  // the prices arrive one by one
}
