#pragma once

#include "scene/GameActor.h"

class VehicleBase;

enum class EVehicleView : std::int32_t { View_None, View_InView, View_OutView };
using enum EVehicleView;

// Whether the player sees a vehicle, and in how much detail. Distances are metres along the ground, from the point that
// the camera looks at. Part of VehicleBase.
class VehicleSight {
public:
  EVehicleView GetVehicleView() const { return mVehicleView; }
  EVehicleViewLOD GetVehicleViewLOD() const { return mVehicleViewLOD; }
  float GetVehicleCameraDistance() const { return mCameraDistance; }

  // How far it sees another vehicle, and how much of an observer's sight its cover takes away.
  float GetVehicleViewDistance(const VehicleBase& Target) const;
  float GetVehicleDetectDistance(const VehicleBase& Target) const;
  float GetVehicleViewHideDistance(const VehicleBase& Observer) const;
  static bool IsInVehicleViewDistance(const VehicleBase& Searcher, const VehicleBase& Target);

  int EnemyTeamViewFlag = 0;                     // how many living team-mates of the player see it
  bool IsFreeView = false;                       // the spectator's camera flies freely: it sees all vehicles
  EVehicleViewLOD EditorViewLOD = ViewLOD_None;  // always this one

protected:
  void UpdateViewLOD(float DeltaTime);

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  bool IsInView() const;
  EVehicleViewLOD ChooseLOD() const;

  float mCameraDistance = 0;
  float mUpdateViewLODTime = 0;  // s until it is decided again
  EVehicleView mVehicleView = View_None, mDrawnView = View_None;
  EVehicleViewLOD mVehicleViewLOD = ViewLOD_None;
};
