#pragma once

#include "engine/node.h"
#include "engine/render/renderer.h"

#include <array>
#include <deque>

// The mark that one track leaves on the ground: a strip that fades behind the vehicle.
class VehicleTrail {
public:
  VehicleTrail() = default;
  VehicleTrail(Ref<engine::Node> wheel, float width);  // metres

  void SetEnabled(bool enabled, bool reset);
  void UpdateTrail(float DeltaTime, bool onGround);  // a vehicle that jumps leaves a gap
  void ResetTrail();                                 // restarts where the track is
  void DestoryTrail();

private:
  struct Element {
    engine::Vec3 position, left, right;
    float alpha = 1;
  };
  static constexpr std::size_t MAX_ELEMENT_COUNT = 30;
  Element ElementHere(float alpha) const;
  bool TrackUpdated(bool onGround);
  void UpdateMesh();

  Ref<engine::Node> mWheel, mTrack;
  std::shared_ptr<engine::Mesh> mTrace;
  std::deque<Element> mElementList;  // the newest first
  float mElementWidth = 0;
  bool mEnabled = false;
};
