/*
 * Shows name, score, rank and main values of the selected vehicle, and opens its detail page.
 * ShowUI ties a number of events to ReloadDatas, which reads the vehicle afresh and fills the
 * whole panel, so no handler needs to know what has changed. Any new source that affects the
 * values needs its own Listen there.
 */
#include "garage/vehicles/screens/VehiclePropertyUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>

class VehicleUpgradeUILogic;

void VehiclePropertyUILogic::PropertyItemButton::Init(const PropertyChange& value) {
  const PropShowProperty property = value.Now();
  UpdateTexture("PropertyIcon", GamePathHelper::GetBufferIcon(property.Row().AttrIcon));
  UpdateLabel("PropertyLabel", property.PropName());
  // The text for the shells comes first, then the value with its unit.
  UpdateLabel("PropertyValue",
              ShellsInList(value.shells) + Format("{0} {1}", property.AttrValueUI(), property.ShowUnit()));
}

void VehiclePropertyUILogic::LoadResource() {
  need("PropertyGrid", mPropertyItems);
  need("DetailsButton").click(this, &VehiclePropertyUILogic::OnDetailsButtonClicl);
}

void VehiclePropertyUILogic::OnDetailsButtonClicl() {
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, SelectedVehicle::Ins().Get());
}

void VehiclePropertyUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(SelectedVehicle::Ins().changed, &VehiclePropertyUILogic::ReloadDatas);
  Listen(VehicleEvents::Ins().OnReceiveUpdateVehicle, &VehiclePropertyUILogic::OnVehicle);
  // Improvements depend on more than the vehicle itself, so their events are followed as well;
  // otherwise the mark and the caption would go stale.
  for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &VehiclePropertyUILogic::ReloadDatas);
  Listen(LegionSkillDatas::Ins().changed, &VehiclePropertyUILogic::ReloadDatas);  // other members raise them
}

void VehiclePropertyUILogic::ReloadDatas() {
  const auto vehicle = SelectedVehicle::Ins().Get();
  // Without a selected vehicle the panel is hidden, until a later reload finds one.
  UpdateActive(mRoot, bool(vehicle));
  if (!vehicle) return;
  const StdVehicle& row = *vehicle->VehicleData();
  UpdateLabel("VehicleName", L(row.name));
  UpdateLabel("GradeLabel", GameUtil::Localized(vehicle->GradeScore()));
  UpdateSprite("VehicleTypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
  // A vehicle at rank 0 gets the sign of rank 1.
  UpdateSprite("RankLevSprite", UICommonUtil::RankSign(std::max(vehicle->CurRank, 1)));
  VehicleSigns(mRoot).Show(std::uint32_t(vehicle->Id()));
  const Improvement improvement = ImprovementOf(*vehicle);
  UpdateActive("UpgradeObj", improvement != Improvement::None);
  UpdateSprite("UpgradeObj", SpriteOf(improvement));
  // The button opens the same page in both cases; the caption just tells whether something can be
  // improved there.
  UpdateLabel("DetailsButton", L(improvement != Improvement::None ? "ID_VehicleRankup" : "ID_LookDetail"));
  const VehicleSetup setup = vehicle->Setup();
  // The same setup on both sides gives a list without differences: this panel shows current
  // values, and PropertyItemButton::Init reads Now().
  mPropertyItems.Show(PropertyChanges(setup, setup, PropertyShowInUI::SHOW_MAIN), &PropertyItemButton::Init);
  DepotVehicleDatas::Ins().RefreshWall();  // it shows the same vehicle
}
