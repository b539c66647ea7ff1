#include "battle/vehicle/RaziVehicle.h"

#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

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
    PaintingVehicle(made.PaintIDs);
    CreateVehicleEquipments(made.EquipInfos, made.VehicleProps.value_or(VehicleParts::Props()), {});
    if (made.VehicleProps) UpdateServerProps(*made.VehicleProps);
  }
  made.ResFinishedCallback(this);
}

// Who chose no paint gets the one that his vehicle was built with.
void RaziVehicle::PaintingVehicle(const std::vector<PROTO_ARENA_LOGIC::TPainting>& paints) {
  constexpr int kCoat = 1;  // a paint for the whole vehicle
  const ::StdVehicle* vehicle = Data().StdVehicle();
  const auto* row = vehicle ? GetMetaData<StdPaint>(vehicle->initialpaint_pbr) : nullptr;
  for (const auto& paint : paints)
    if (const auto* chosen = GetMetaData<StdPaint>(paint.stdID); chosen && chosen->type == kCoat) row = chosen;
  if (!row) return;
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(
      GamePathHelper::GetDecalPath(row->res_id), {*this, [this, row](std::shared_ptr<engine::Texture> picture) {
        mRaziVisual->CoatingVehicle({.picture = picture,
                                     .place = {row->u_tiling, row->v_tiling, row->u_offset, row->v_offset},
                                     .alpha = row->alpha,
                                     .emission = row->emission,
                                     .cubeness = row->Cubeness,
                                     .albedoAlpha = row->AlbedoAlpha,
                                     .animated = row->emission_anim != 0});
      }});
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
