#pragma once

#include "battle/vehicle/aiming/VehicleCollimation.h"

class ArtilleryVehicle;

// Finds the ground where an artillery vehicle aims, and whether its shell gets there.
class ArtilleryCollimation final : public VehicleCollimation {
public:
  explicit ArtilleryCollimation(ArtilleryVehicle& vehicle);
  void UpdateVehicleCollimation(float DeltaTime) override;
  std::uint32_t CameraTargetLayer() const override;

private:
  engine::Vec3 Under(engine::Vec3 place) const;
  void FollowArc();
  float Spread() const;

  ArtilleryVehicle& mArtilleryVehicle;
};
