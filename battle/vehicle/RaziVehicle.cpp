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

void RaziVehicle::PaintingVehicle(const std::vector<PROTO_ARENA_LOGIC::TPainting>& paints) {
  constexpr int kCoat = 1;  // a paint for the whole vehicle
  for (const auto& paint : paints) {
    const auto* row = GetMetaData<StdPaint>(paint.stdID);
    if (!row || row->type != kCoat) continue;
    ResourceSubsystem::LoadResourceAsyn<engine::Texture>(
        GamePathHelper::GetDecalPath(row->res_id),
        {*this, [this, row](std::shared_ptr<engine::Texture> picture) {
           mRaziVisual->CoatingVehicle({.picture = picture,
                                        .place = {row->u_tiling, row->v_tiling, row->u_offset, row->v_offset},
                                        .alpha = row->alpha,
                                        .emission = row->emission,
                                        .cubeness = row->Cubeness,
                                        .albedoAlpha = row->AlbedoAlpha,
                                        .animated = row->emission_anim != 0});
         }});
  }
}

void RaziVehicle::DestoryVechicle() {
  VehicleBase::DestoryVechicle();
  mRaziVisual->DestoryVheicle();
}
