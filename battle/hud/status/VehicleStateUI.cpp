#include "battle/hud/status/VehicleStateUI.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "scene/camera/CameraView.h"

void VehicleStateUI::Bind() {
  need("Offset", mOffset);
  need("RaziBody", mVehicleBody);
  need("RaziHead", mVehicleHead);
  need("RaziView", mVehicleView);
}

void VehicleStateUI::Update(float) {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const bool shown = vehicle && CameraView::Ins().CameraKickoff();
  UpdateActive(mOffset, shown);
  if (!shown) return;
  const auto turn = [](const Ref<engine::Node>& part, float heading) {
    if (part) part->SetLocalEuler({0, 0, -heading});
  };
  turn(mVehicleBody, vehicle->GetAngle());
  turn(mVehicleHead, ToEuler(vehicle->GetFireYawRotation()).y);
  turn(mVehicleView, vehicle->GetCameraFollowAngle());
}
