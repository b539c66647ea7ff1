#pragma once

#include "core/setting/GameQuality.h"
#include "core/state/RunDatas.h"
#include "engine/component.h"
#include "engine/render/renderer.h"

// Hides trees around the camera's target, while nothing may cover it.
struct Clearing : RunDatas<Clearing> {
  float radius = 0;  // metres
};

// A tree, or other scenery that can be felled, with two levels of detail: its own mesh, and a simpler one on its last
// child. The distance from the camera's target selects one; the other one is on the layer that no camera draws.
class StaticDynamicMeshHolder : public engine::Component {
public:
  static constexpr std::string_view kName = "StaticDynamicMeshHolder";

  // ---- stored with the scene
  std::shared_ptr<const engine::Mesh> LOD0Mesh, LOD1Mesh;
  Ref<engine::MeshRenderer> LOD0Render, LOD1Render;
  int ObjInstanceID = 0;                            // the same number as on the server
  std::shared_ptr<engine::Material> AssetMaterial;  // of one without renderers: it gets them when it falls
  static void Describe(auto& v) {
    using H = StaticDynamicMeshHolder;
    v("LOD0Mesh", &H::LOD0Mesh);
    v("LOD1Mesh", &H::LOD1Mesh);
    v("LOD0Render", &H::LOD0Render);
    v("LOD1Render", &H::LOD1Render);
    v("ObjInstanceID", &H::ObjInstanceID);
    v("AssetMaterial", &H::AssetMaterial);
  }
  int GetObjInstanceID() const { return ObjInstanceID < 0 ? -ObjInstanceID : ObjInstanceID; }

  void OnStart() override;
  void UpdateDynamicHolder(float MaxDistance, float DeltaTime);
  void SetInvisible();

  // It falls: the server's number is free, and it gets its look if it had none.
  void BeginFall();
  int Layer() const { return cachedLayer_; }  // on which it is shown
  void SetLayer(int layer);

  // Distance in metres at which scenery disappears; the simpler mesh is used from 0.6 of it.
  static float GetLODDistance(EQuality Quality, float MaxDistance);
  static constexpr float kSimplerFrom = 0.6f;

private:
  enum class Shown { LOD0, LOD1, Nothing };
  void Show(Shown level);
  void PrepareRenderer(engine::MeshRenderer& renderer);

  int cachedLayer_ = 0;
  Ref<engine::Node> gameObjLOD_;  // the child with the simpler mesh
  float updateTimeE_ = 0;         // seconds until its distance counts again
  Shown distanceType_ = Shown::Nothing;
};
