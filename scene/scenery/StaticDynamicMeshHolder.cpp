/*
 * Switches scenery between its full mesh, a simpler one and nothing by moving nodes between
 * layers. OnStart prepares the renderers and registers what can be felled. UpdateDynamicHolder
 * then picks a level every few frames, and Show hands a change to SetLayer, which remembers the
 * real layer while a node is on the invisible one.
 */
#include "scene/scenery/StaticDynamicMeshHolder.h"

#include "core/util/EffectRandom.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"
#include "scene/scenery/StaticDynamicMeshManager.h"

#include <algorithm>

void StaticDynamicMeshHolder::OnStart() {
  const std::span<engine::Node* const> children = Node().Children();
  // The sort order depends on the node's layer, so renderers are prepared before SetLayer can make
  // it invisible.
  if (LOD0Render) PrepareRenderer(*LOD0Render);
  for (engine::Node* child : children)
    if (const auto renderer = child->Get<engine::MeshRenderer>()) PrepareRenderer(*renderer);
  if (!children.empty()) {
    gameObjLOD_ = children.back();
    // From here on the layer hides this child, not its active state.
    gameObjLOD_->SetActive(true);
  }
  const int layer = Node().Layer();
  const bool felled = layer == GameActor::LAYER_FALL_DOWN_TREE || layer == GameActor::LAYER_FALL_DOWN_TREE_GRASS;
  const bool switched = felled && StaticDynamicMeshManager::RegisteStaticDynamicMesh(*this);
  // What was registered stays hidden until its first update picks a level; the rest starts with
  // its full mesh.
  distanceType_ = switched ? Shown::Nothing : Shown::LOD0;
  SetLayer(layer);
}

void StaticDynamicMeshHolder::PrepareRenderer(engine::MeshRenderer& renderer) {
  renderer.casting = engine::ShadowCasting::Off;
  renderer.receivesShadow = false;
  renderer.sortingOrder =
      StaticDynamicMeshManager::GetMeshSortOrder(renderer.Node().Layer(), renderer.mesh, renderer.SharedMaterial());
}

// ---- StaticDynamicMeshHolder: levels of detail

float StaticDynamicMeshHolder::GetLODDistance(EQuality Quality, float MaxDistance) {
  const bool magnified = EnvorimentSetter::IsViewMagnify();
  const float most = Quality == EQuality_Low                   ? 300.0f
                     : Quality == EQuality_Medium && magnified ? 650.0f
                     : Quality == EQuality_Medium              ? 400.0f
                     : Quality == EQuality_High && magnified   ? 750.0f
                                                               : 500.0f;
  // The smaller limit wins: high quality without magnification allows 500 m, but a MaxDistance of
  // 350 gives 350.
  return std::min(most, MaxDistance);
}

void StaticDynamicMeshHolder::UpdateDynamicHolder(float MaxDistance, float DeltaTime) {
  updateTimeE_ -= DeltaTime;
  if (updateTimeE_ >= 0) return;
  updateTimeE_ = EffectRandom::Between(0.1f, 0.2f);
  const float distance = GameActor::GetCameraDistance(Node().Position());
  // With a MaxDistance of 400 the full mesh shows up to 240 m and the simpler one up to 400 m.
  // Inside the clearing neither does, however close.
  Show(distance > MaxDistance || distance < Clearing::Ins().radius ? Shown::Nothing
       : distance > kSimplerFrom * MaxDistance                     ? Shown::LOD1
                                                                   : Shown::LOD0);
}

void StaticDynamicMeshHolder::SetInvisible() { Show(Shown::Nothing); }

void StaticDynamicMeshHolder::Show(Shown level) {
  if (std::exchange(distanceType_, level) != level) SetLayer(cachedLayer_);
}

void StaticDynamicMeshHolder::SetLayer(int layer) {
  // Kept even while nothing is shown, so that the next Show uses the new layer.
  cachedLayer_ = layer;
  Node().SetLayer(distanceType_ == Shown::LOD0 ? layer : GameActor::LAYER_INVISIBLE);
  if (gameObjLOD_) gameObjLOD_->SetLayer(distanceType_ == Shown::LOD1 ? layer : GameActor::LAYER_INVISIBLE);
}

// ---- StaticDynamicMeshHolder: falling

void StaticDynamicMeshHolder::BeginFall() {
  StaticDynamicMeshManager::RemoveDynamicMesh(GetObjInstanceID());
  // An existing renderer is kept, and without a material there is nothing to draw with.
  if (LOD0Render || !AssetMaterial) return;
  LOD0Render = Node().Add<engine::MeshRenderer>();
  LOD0Render->mesh = LOD0Mesh;
  LOD0Render->casting = engine::ShadowCasting::Off;
  LOD0Render->receivesShadow = false;
  LOD0Render->SetSharedMaterial(AssetMaterial);
}
