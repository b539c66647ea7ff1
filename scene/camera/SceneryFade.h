#pragma once

#include "core/state/RunDatas.h"
#include "engine/render/renderer.h"

#include <cstddef>
#include <memory>
#include <vector>

// Draw order of what is see-through. Effects (data/assets/Particles/Common) come before it: it would hide those behind
// it.
inline constexpr int kSeeThroughQueue = 3200;

// Makes trees, lamps and the like transparent while they are between the camera and what it looks at; in the views for
// aiming they vanish.
class SceneryFade : public RunDatas<SceneryFade> {
public:
  void Update(float DeltaTime);
  void Restore(float DeltaTime);  // instead, while the camera looks at nothing in particular: all become visible again

  // ---- Nothing in the game calls what follows.
  std::size_t GetCachedCollisionObjsCount() const { return mCachedCollisionObjs.size(); }

private:
  struct CamCollisionResult {
    Ref<engine::MeshRenderer> Render;
    std::vector<Ref<engine::MeshRenderer>> lights;
    std::vector<std::shared_ptr<engine::Material>> OrigMats = {};  // the original ones while it is transparent
    float alpha = 1;
    bool inTheWay = true;
    void BindCollision();
    void UnBindCollision();
    void Step(float DeltaTime);
  };
  void Probe();
  void Step(float DeltaTime);

  float mCameraCollisionUpdateTime = 0;  // seconds until the next look
  std::vector<CamCollisionResult> mCachedCollisionObjs;
};
