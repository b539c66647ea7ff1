#include "battle/visual/VehiclePaint.h"

#include "battle/vehicle/VehicleBase.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <map>

namespace {

// StdPaint.type. From 101 on: the weapons of type - 100.
enum EPaintType : std::int64_t { Paint = 1, Flag, Applique, Mascot, Theme, MainCannon = 101, Artillery = 113 };
constexpr std::int64_t kWeapons = 100;

VehicleMaterials::Coat CoatOf(const StdPaint& row, std::shared_ptr<const engine::Texture> picture) {
  return {.picture = std::move(picture),
          .place = {row.u_tiling, row.v_tiling, row.u_offset, row.v_offset},
          .alpha = row.alpha,
          .emission = row.emission,
          .cubeness = row.Cubeness,
          .albedoAlpha = row.AlbedoAlpha,
          .animated = row.emission_anim != 0};
}

// Hands the row's picture to the vehicle, if that is still there.
void WithPicture(VehicleBase& vehicle, const StdPaint& row,
                 std::function<void(VehicleVisual&, std::shared_ptr<engine::Texture>)> use) {
  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(
      GamePathHelper::GetDecalPath(row.res_id),
      {vehicle, [&vehicle, use = std::move(use)](std::shared_ptr<engine::Texture> picture) {
         if (!vehicle.VehicleDestoryed() && vehicle.GetVehicleVisual()) use(*vehicle.GetVehicleVisual(), picture);
       }});
}

}  // namespace

void PaintingVehicle(VehicleBase& vehicle, std::span<const std::uint32_t> paints) {
  VehicleVisual* visual = vehicle.GetVehicleVisual();
  const ::StdVehicle* own = vehicle.Data().StdVehicle();
  if (!visual || !own) return;
  std::map<std::int64_t, const StdPaint*> chosen;  // by type; of several the last one
  for (const std::uint32_t id : paints)
    if (const auto* row = GetMetaData<StdPaint>(id)) chosen[row->type] = row;
  const auto find = [&chosen](std::int64_t type) {
    const auto found = chosen.find(type);
    return found == chosen.end() ? nullptr : found->second;
  };

  // A theme covers all of it.
  const StdPaint* theme = find(Theme);
  const StdPaint* coat = theme ? theme : find(Paint) ? find(Paint) : GetMetaData<StdPaint>(own->initialpaint_pbr);
  visual->ForgetWeaponCoats();
  if (coat)
    WithPicture(vehicle, *coat, [coat](VehicleVisual& model, auto picture) { model.CoatingVehicle(CoatOf(*coat, picture)); });
  for (const auto& [type, row] : chosen)
    if (!theme && type >= MainCannon && type <= Artillery)
      WithPicture(vehicle, *row, [row](VehicleVisual& model, auto picture) {
        model.CoatingWeapons(EVehicleEquipmentType(row->type - kWeapons), CoatOf(*row, picture));
      });

  Decorations& decorations = visual->Decorated();
  if (const StdPaint* flag = find(Flag))
    WithPicture(vehicle, *flag, [](VehicleVisual& model, auto picture) { model.Decorated().FlagVehicle(picture); });
  else
    decorations.FlagVehicle(nullptr);
  if (const StdPaint* applique = find(Applique))
    WithPicture(vehicle, *applique, [](VehicleVisual& model, auto picture) { model.Decorated().AppliqueVehicle(picture); });
  else
    decorations.AppliqueVehicle(nullptr);
  decorations.MascotVehicle(nullptr);
  if (const StdPaint* mascot = find(Mascot))
    ResourceSubsystem::LoadResourceInstanceAsyn(0, GamePathHelper::GetMascotPath(mascot->res_id),
                                                {decorations, [&decorations](Ref<engine::Node> object) {
                                                   decorations.MascotVehicle(object);
                                                   if (object && !object->Parent()) engine::DestroyNow(object);
                                                 }});
}
