#include "battle/hud/status/VehicleStateUI.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

void VehicleStateUI::Bind() {
  need("Offset", mOffset);
  need("RaziBody", mVehicleBody);
  need("RaziHead", mVehicleHead);
  need("RaziView", mVehicleView);
  PlaceForFingers(mOffset, engine::Side::Bottom, {0, 100});  // the weapons have the corner
}

// Each kind of vehicle has its own top view. Helicopters, for example, have only a gun instead of a turret.
void VehicleStateUI::Follow(const Ref<VehicleBase>& vehicle) {
  if (!vehicle) return;
  const EVehicleType type = vehicle->GetVehicleType();
  const char* look = type == EVehicleType::Vehicle_Helicopter ? "state.helicopter"
                     : type == EVehicleType::Vehicle_Vavova   ? "state.car"
                                                              : "state.hull";
  UpdateSprite(GetUIComponet<engine::Sprite>(mRoot, "RaziBody"), look);
  const StdVehicle* row = vehicle->Data().StdVehicle();
  // Tables may say it only of armoured cars. All tanks have a turret.
  const bool gun = type == EVehicleType::Vehicle_Vavova && row && row->is_turret == 0;
  const bool turret = type != EVehicleType::Vehicle_Helicopter && !gun;
  UpdateSprite(GetUIComponet<engine::Sprite>(mRoot, "RaziHead"), turret ? "state.turret" : "state.gun");
}

void VehicleStateUI::Update(float) {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  // While an ability is aimed, the keys or the button for it need the place.
  const bool shown = vehicle && CameraView::Ins().CameraKickoff() && !vehicle->CanceledSkillTriggered;
  UpdateActive(mOffset, shown);
  if (!shown) return;
  const auto turn = [](const Ref<engine::Node>& part, float heading) {
    if (part) part->SetLocalEuler({0, 0, -heading});
  };
  turn(mVehicleBody, vehicle->GetAngle());
  turn(mVehicleHead, ToEuler(vehicle->GetFireYawRotation()).y);
  turn(mVehicleView, vehicle->GetCameraFollowAngle());
}
