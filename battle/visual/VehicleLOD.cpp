/*
 * Swaps the meshes of a vehicle's hull and turret according to the level of detail. The
 * constructor collects up to three meshes for each, and ChangeViewLOD puts one of them into the
 * single renderer that stays.
 */
#include "battle/visual/VehicleLOD.h"

#include "battle/vehicle/VehicleBase.h"

VehicleLOD::VehicleLOD(const VehicleBase& vehicle, const Ref<engine::Node>& model)
    : vehicle_(&vehicle), body_(Take(model, "vehicle_body")), head_(Take(model, "vehicle_head")) {}

VehicleLOD::Part VehicleLOD::Take(const Ref<engine::Node>& model, const std::string& name) {
  Part part;
  const auto meshOf = [&model](const std::string& node) {
    const auto found = engine::FindInTree(*model, node);
    return found ? found->Get<engine::MeshRenderer>() : Ref<engine::MeshRenderer>();
  };
  part.renderer = meshOf(name);
  if (part.renderer) part.meshes[0] = part.renderer->mesh;
  for (const int lod : {1, 2})
    if (const auto simpler = meshOf(name + "_lod" + std::to_string(lod))) {
      part.meshes[std::size_t(lod)] = simpler->mesh;
      // Only the shared mesh is needed from here on; the node would otherwise be drawn together
      // with the full one.
      engine::DestroyNow(&simpler->Node());
    }
  return part;
}

// Only the vehicle that the player watches or drives has all details.
void VehicleLOD::ChangeViewLOD(EVehicleViewLOD lod) {
  if (!vehicle_ || lod == ViewLOD_None) return;
  const bool watched = vehicle_->IsCameraFocused() || vehicle_->IsLocalVehicle();
  // An unwatched vehicle gets level 1 even for ViewLOD_0, while ViewLOD_2 gives level 2 to a
  // watched one too.
  const std::size_t level = lod == ViewLOD_0 && watched ? 0 : lod == ViewLOD_2 ? 2 : 1;
  for (Part* part : {&body_, &head_})
    if (part->renderer && part->meshes[level]) part->renderer->mesh = part->meshes[level];
}
