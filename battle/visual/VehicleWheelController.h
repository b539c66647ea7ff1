#pragma once

#include "engine/render/renderer.h"
#include "scene/GameActor.h"

#include <array>
#include <string>
#include <vector>

class VehicleBase;

// Wheels that turn, steer and feel the ground, and tracks that run. Wheels are the nodes of a model whose names contain
// "wheel": "_l_" and "_r_" tell the side, "_b" at the end a bone that goes up and down with its wheel. "wheel_lod1" and
// "wheel_lod2" stand for all of them farther away.
class VehicleWheelController {
public:
  VehicleWheelController() = default;
  VehicleWheelController(const VehicleBase& vehicle, const Ref<engine::Node>& body,
                         std::vector<Ref<engine::Node>> tracks);

  void UpdateVehicleWheelLOD();
  // `step`: how far the vehicle went, in units of the drawn speed. `stopped`: it only turns, so that its sides run
  // against each other.
  void UpdateVehicleWheel(float step, bool stopped);
  const std::vector<Ref<engine::Renderer>>& Renderers() const { return mWheelRenders; }

private:
  struct Wheel {
    Ref<engine::Node> node, joint, bone;  // joint: of a wheel that steers
    engine::Vec3 rest;
    float lowest = 0, highest = 0;  // local heights
    float yaw = 0;                  // of the joint at rest
    bool left = false;
  };
  void AddWheel(const Ref<engine::Node>& node, std::size_t index, std::size_t count, float highest);
  void Steer(Wheel& wheel, float step, bool stopped) const;
  void FeelGround(Wheel& wheel, float DeltaTime) const;
  void RunTracks(float step, bool stopped);

  const VehicleBase* vehicle_ = nullptr;
  Ref<engine::Node> body_;
  std::array<std::vector<Ref<engine::Node>>, 3> sets_;  // by level of detail
  std::vector<Wheel> mWheels;
  std::vector<Ref<engine::Renderer>> mWheelRenders;
  EVehicleViewLOD mWheelLOD = ViewLOD_None;

  struct Track {
    Ref<engine::Renderer> renderer;
    float offset = 0;
  };
  std::vector<Track> tracks_;
};
