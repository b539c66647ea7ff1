#pragma once

#include "battle/visual/VehicleModel.h"
#include "engine/render/renderer.h"
#include "scene/GameActor.h"

#include <array>
#include <string>
#include <vector>

class VehicleBase;

// Wheels that turn, steer and feel the ground, and tracks that run. A node with a wheel's name and "_b" behind it is a
// bone that goes up and down with the wheel.
class VehicleWheelController {
public:
  VehicleWheelController() = default;
  VehicleWheelController(const VehicleBase& vehicle, const VehicleModel& model);

  void UpdateVehicleWheelLOD();
  // `step`: how far the vehicle went, in units of the drawn speed. `stopped`: it only turns, so that its sides run
  // against each other.
  void UpdateVehicleWheel(float step, bool stopped);
  void ThrowWheel(bool left);  // one of that side hangs off its axle until the repair
  void RepairWheels();

private:
  struct Wheel {
    Ref<engine::Node> node, joint, bone;  // joint: of a wheel that steers
    engine::Vec3 rest;
    float lowest = 0, highest = 0;  // local heights
    float yaw = 0;                  // of the joint at rest
    bool left = false;
    bool thrown = false;
    const Ref<engine::Node>& Moved() const { return joint ? joint : node; }
  };
  void AddSide(const VehicleModel::Side& side, bool left, float highest);
  Wheel NewWheel(const Ref<engine::Node>& node, bool carriesTrack, float highest) const;
  void Steer(Wheel& wheel, float step, bool stopped) const;
  void SampleGround(Wheel& wheel, float DeltaTime) const;
  static void Rest(const Wheel& wheel);
  void RunTracks(float step, bool stopped);

  const VehicleBase* vehicle_ = nullptr;
  Ref<engine::Node> model_;
  std::array<std::vector<Ref<engine::Node>>, 3> sets_;  // by level of detail
  std::vector<Wheel> wheels_;
  EVehicleViewLOD wheelLOD_ = ViewLOD_None;

  struct Track {
    Ref<engine::Renderer> renderer;
    bool left = false;
    float offset = 0;
  };
  std::vector<Track> tracks_;
};
