#include "battle/vehicle/RaziVehicle.h"

#include "battle/visual/VehiclePaint.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_vehicle.h"

RaziVehicle::RaziVehicle(const NewVehicle& made)
    : VehicleBase(made), mRaziVisual(std::make_unique<RaziVehicleVisual>(*this)) {
  constexpr float kSpread = 0.2f;  // s over which the models of a whole battle are asked for
  ResourceSubsystem::LoadResourceInstanceAsyn(kSpread, GamePathHelper::GetVehiclePath(made.Row->res_id),
                                              {*this, [this, made](Ref<engine::Node> model) { OnModel(model, made); }});
}

// A vehicle without model takes part all the same: others count on it.
void RaziVehicle::OnModel(Ref<engine::Node> model, const NewVehicle& made) {
  if (model && !VehicleDestoryed()) {
    mRaziVisual->LoadModel(model, made.Root);
    SetShape(mRaziVisual->Shape());
    std::vector<std::uint32_t> paints;
    for (const auto& paint : made.PaintIDs) paints.push_back(paint.stdID);
    PaintingVehicle(*this, paints);
    CreateVehicleEquipments(made.EquipInfos, made.VehicleProps.value_or(VehicleParts::Props()), {});
    if (made.VehicleProps) UpdateServerProps(*made.VehicleProps);
  }
  made.ResFinishedCallback(this);
}

// A helicopter's height over the ground below it.
float RaziVehicle::GetTerrainHeightOffset() const {
  const ::StdVehicle* row = Data().StdVehicle();
  return IsHelicopter() && row ? row->helicopter_height : -0.05f;
}

void RaziVehicle::DestoryVechicle() {
  VehicleBase::DestoryVechicle();
  mRaziVisual->DestoryVheicle();
}
