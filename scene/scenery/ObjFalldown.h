#pragma once

#include "core/state/RunDatas.h"
#include "engine/node.h"

#include <vector>

class StaticDynamicMeshHolder;

// A tree on its way to the ground, and lying there until it vanishes.
class ObjFalldown {
public:
  // The direction from its foot to where its top will fall.
  ObjFalldown(StaticDynamicMeshHolder& tree, engine::Vec3 direction);
  const Ref<StaticDynamicMeshHolder>& Tree() const { return tree_; }
  void FinishFall(float LiveTime);       // it has lain for so long
  bool UpdateFalldown(float DeltaTime);  // true at the end

private:
  void Fall(float DeltaTime);
  void Turn(float degrees);
  void BecomeGrass();

  Ref<StaticDynamicMeshHolder> tree_;
  engine::Vec3 rotateAxis_;
  float downAngle_;                     // degrees to the ground
  float totalAngle_ = 0, speed_ = 120;  // degrees, and a second
  float delayTime_ = 0.1f;              // seconds until it begins
  float liveTime_ = 0, maxLiveTime_;
  bool grass_;  // it stays longer than others, and turns into grass
  bool lying_ = false;
};

// All of them. They have no colliders, so queries don't find them.
struct FelledTrees : RunDatas<FelledTrees> {
  std::vector<ObjFalldown> all;
};
