/*
 * Compares up to three vehicles, one per column, with their values in shared rows. The first
 * vehicle is given when the screen opens; the others come from the list of vehicles, which is a
 * panel within this screen. vehicles_, curOperation_ and fullLevel_ hold the state, and
 * ReloadDatas draws all columns and rows from it. Whether the list is open isn't stored but asked
 * with GetSubTopUI, so ReloadDatas must follow each opening or closing.
 */
#include "garage/comparison/VehiclePropertyCompareUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "state/garage/comparison/VehicleComparison.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

class VehiclePropertyCompareUILogic::CompareVehicle : public Cell<> {
public:
  using Cell<>::Cell;

  // An empty column shows a plus sign and an invitation to choose instead of the vehicle's
  // details. The frame for choosing is independent of that, since a filled column can be changed
  // too.
  void Init(const VehicleDatas::Vehicle& vehicle, const VehicleSetup& setup, bool choosing) {
    for (const char* object : {"IconTexture", "ScoreLabel", "TypeSprite"}) UpdateActive(object, bool(vehicle));
    UpdateActive("AddSprite", !vehicle);
    UpdateActive("CurAddSprite", choosing);
    UpdateLabel("VehicleNameLabel", L(vehicle ? vehicle->VehicleData()->name : "ID_CompareWith"));
    if (!vehicle) return;
    const StdVehicle& row = *vehicle->VehicleData();
    // Computed from the given set-up, so the score changes along with the rank that is shown.
    UpdateLabel("ScoreLabel", GameUtil::Localized(VehicleScore(setup)));
    UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
    UpdateTexture("IconTexture", GamePathHelper::GetIconPath(row.item_icon));
  }
};

class VehiclePropertyCompareUILogic::VehicleComparePropertyItem : public Cell<> {
public:
  using Cell<>::Cell;

  // Without a table row this is the heading of a weapon: its name in the accent color, no icon and
  // three empty values.
  void Init(const CompareAVehicleProperty& one) {
    constexpr std::array kValues{"PropertyValue1Label", "PropertyValue2Label", "PropertyValue3Label"};
    UpdateLabel(Find<engine::Label>("PropertyNameLabel"), NameInList({.row = one.row, .weapon = one.weapon}),
                UICommonUtil::Ink(one.row ? "dim" : "accent"));
    UpdateActive("PropertyIcon", one.row != nullptr);
    if (one.row) UpdateTexture("PropertyIcon", GamePathHelper::GetBufferIcon(one.row->AttrIcon));
    for (std::size_t i = 0; i < kValues.size(); ++i) {
      const auto label = Find<engine::Label>(kValues[i]);
      // A value of 0 means that the vehicle lacks this property. The label is cleared, so that it
      // neither shows a zero nor keeps an older text.
      if (!one.row || one.values[i] == 0) {
        UpdateLabel(label, "");
        continue;
      }
      using enum CompareAVehicleProperty::Verdict;
      // The color tells how this vehicle stands against the first one.
      const auto verdict = one.Against(i);
      const PropShowProperty value(*one.row, one.values[i]);
      UpdateLabel(label, ShellsInList(one.shells[i]) + value.AttrValueUI() + " " + value.ShowUnit(),
                  UICommonUtil::Ink(verdict == Better  ? "good"
                                    : verdict == Worse ? "bad"
                                                       : "text"));
    }
  }
};

void VehiclePropertyCompareUILogic::LoadResource() {
  ClosesWith("CloseButton", &VehiclePropertyCompareUILogic::Close);
  // The cells in the layout count from 1, the array from 0: index 0 is "vehicle1".
  for (std::size_t i = 0; i < vehicleCells_.size(); ++i) need(Format("vehicle{0}", i + 1), vehicleCells_[i]);
  // Only the second and third columns react to taps, so the first vehicle stays the one against
  // which the others are measured.
  need("vehicle2").click({*this, [this](const Ref<engine::Node>&) { addOtherVehicle(1); }});
  need("vehicle3").click({*this, [this](const Ref<engine::Node>&) { addOtherVehicle(2); }});
  need("CurrLevButton").click(this, &VehiclePropertyCompareUILogic::OnSelectCurRank);
  need("FullLevButton").click(this, &VehiclePropertyCompareUILogic::OnSelectFullRank);
  need("PropertyGrid", propertyItems_);
  compareListUI_ = AddSubUI<VehicleCompareListUILogic>("Selectvehicle");
  compareListUI_->OnSelect = {this, &VehiclePropertyCompareUILogic::SelectCompareVehicle};
}

void VehiclePropertyCompareUILogic::ShowUI(const Param& param) {
  if (!IsCovered()) {  // otherwise the player returns to the same vehicles
    // The assignment also empties the second and third places.
    vehicles_ = {param.As<AVehicle>()};
    if (!vehicles_[0]) vehicles_[0] = SelectedVehicle::Ins().Get();
    fullLevel_ = false;
  }
  for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &VehiclePropertyCompareUILogic::ReloadDatas);
  Listen(LegionSkillDatas::Ins().changed, &VehiclePropertyCompareUILogic::ReloadDatas);  // other members raise them
  Screen::ShowUI(param);
}

void VehiclePropertyCompareUILogic::HideUI() {
  // Closes the list of vehicles along with the screen, so it isn't still open the next time.
  PopAllUI();
  Screen::HideUI();
}

void VehiclePropertyCompareUILogic::ReloadDatas() {
  // A place without a vehicle keeps an empty set-up, so the columns of the values still match
  // those of the vehicles.
  std::array<VehicleSetup, 3> setups;
  for (std::size_t i = 0; i < vehicles_.size(); ++i) {
    // Each vehicle is raised to its own highest rank: with maximums of 10 and 8, one is shown at
    // 10 and the other at 8.
    if (const auto& vehicle = vehicles_[i])
      setups[i] =
          fullLevel_ ? VehiclePropertyManager::Raised(*vehicle, vehicle->VehicleData()->rank_max) : vehicle->Setup();
    // Marks a column only while the list is open, because curOperation_ keeps its last value
    // afterwards.
    vehicleCells_[i]->Init(vehicles_[i], setups[i], GetSubTopUI() && i == curOperation_);
  }
  propertyItems_.Show(CompareVehicles(setups), &VehicleComparePropertyItem::Init, kKeepPlace);
  UpdateEnabled(Find<engine::Button>("CurrLevButton"), fullLevel_);
  UpdateEnabled(Find<engine::Button>("FullLevButton"), !fullLevel_);
  // The button names the highest rank of the first vehicle.
  if (vehicles_[0]) UpdateLabel("FullLevButton", Format(L("ID_FullProperty"), vehicles_[0]->VehicleData()->rank_max));
}

void VehiclePropertyCompareUILogic::ShowRank(bool full) {
  fullLevel_ = full;
  ReloadDatas();
}

// ---- the other vehicles

void VehiclePropertyCompareUILogic::Close() {
  if (!GetSubTopUI()) return UISubsystem::CloseUI(this);
  PopUIBase();
  ReloadDatas();
}

// Opens the list for a column. If it is already open, a tap on the other column only redirects the
// choice, and a second tap on the same column closes it.
void VehiclePropertyCompareUILogic::addOtherVehicle(std::size_t place) {
  // Has to be compared before the next line overwrites the old column.
  const bool again = place == curOperation_;
  curOperation_ = place;
  if (!GetSubTopUI())
    PushUIBase(compareListUI_);
  else if (again)
    PopUIBase();
  ReloadDatas();
}

void VehiclePropertyCompareUILogic::SelectCompareVehicle(VehicleDatas::Vehicle vehicle) {
  SoundReplace::PlayUISound("切换载具");
  // curOperation_ is 1 or 2 here, as only those columns open the list; choosing again replaces the
  // vehicle in that column.
  vehicles_[curOperation_] = std::move(vehicle);
  // Closed before the redraw, which would otherwise still mark the column as being chosen.
  PopUIBase();
  ReloadDatas();
}
