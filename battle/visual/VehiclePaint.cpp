#include "battle/visual/VehiclePaint.h"

#include "battle/vehicle/VehicleBase.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints) {
  constexpr int kCoat = 1;  // a paint for the whole vehicle
  const ::StdVehicle* own = vehicle.Data().StdVehicle();
  const auto* row = own ? GetMetaData<StdPaint>(own->initialpaint_pbr) : nullptr;
  for (const std::uint32_t id : paints)
    if (const auto* chosen = GetMetaData<StdPaint>(id); chosen && chosen->type == kCoat) row = chosen;
  if (!row) return;
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(
      GamePathHelper::GetDecalPath(row->res_id), {vehicle, [&vehicle, row](std::shared_ptr<engine::Texture> picture) {
        if (!vehicle.VehicleDestoryed() && vehicle.GetVehicleVisual())
          vehicle.GetVehicleVisual()->CoatingVehicle(
              {.picture = picture,
               .place = {row->u_tiling, row->v_tiling, row->u_offset, row->v_offset},
               .alpha = row->alpha,
               .emission = row->emission,
               .cubeness = row->Cubeness,
               .albedoAlpha = row->AlbedoAlpha,
               .animated = row->emission_anim != 0});
      }});
}
