#include "scene/scenery/StaticDynamicMeshHolder.h"

#include "core/util/EffectRandom.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "scene/scenery/StaticDynamicMeshManager.h"

#include <algorithm>

void StaticDynamicMeshHolder::OnStart() {
  engine::Node& node = Node();
  CachedLayer = node.layer;
  if (AssetMaterial || !LOD0Mesh || !LOD0Render) return;
  const std::span<engine::Node* const> children = node.Children();
  PrepareRenderer(*LOD0Render);
  for (engine::Node* child : children)
    if (const auto renderer = child->Get<engine::MeshRenderer>()) PrepareRenderer(*renderer);
  if (!children.empty()) {
    GameObjLOD = children.back();
    GameObjLOD->SetActive(true);
    GameObjLOD->layer = GameActor::LAYER_INVISIBLE;
  }
  const bool felled =
      CachedLayer == GameActor::LAYER_FALL_DOWN_TREE || CachedLayer == GameActor::LAYER_FALL_DOWN_TREE_GRASS;
  if (felled && StaticDynamicMeshManager::RegisteStaticDynamicMesh(*this)) node.layer = GameActor::LAYER_INVISIBLE;
}

void StaticDynamicMeshHolder::PrepareRenderer(engine::MeshRenderer& renderer) {
  renderer.casting = engine::ShadowCasting::Off;
  renderer.receivesShadow = false;
  renderer.sortingOrder =
      StaticDynamicMeshManager::GetMeshSortOrder(renderer.Node().layer, renderer.mesh, renderer.SharedMaterial());
}

// ---- levels

float StaticDynamicMeshHolder::GetLODDistance(EQuality Quality, float MaxDistance) {
  const bool magnified = EnvorimentSetter::IsViewMagnify();
  const float most = Quality == EQuality_Low                   ? 300.0f
                     : Quality == EQuality_Medium && magnified ? 650.0f
                     : Quality == EQuality_Medium              ? 400.0f
                     : Quality == EQuality_High && magnified   ? 750.0f
                                                               : 500.0f;
  return std::min(most, MaxDistance);
}

void StaticDynamicMeshHolder::UpdateDynamicHolder(float MaxDistance, float DeltaTime) {
  if (bDestory) return;
  mUpdateTimeE -= DeltaTime;
  if (mUpdateTimeE >= 0) return;
  mUpdateTimeE = EffectRandom::Between(0.1f, 0.2f);
  const float distance = GameActor::GetCameraDistance(Node().Position());
  Show(distance > MaxDistance ? Shown::Nothing : distance > kSimplerFrom * MaxDistance ? Shown::LOD1 : Shown::LOD0);
}

void StaticDynamicMeshHolder::SetInvisible() {
  if (!bDestory) Show(Shown::Nothing);
}

void StaticDynamicMeshHolder::Show(Shown level) {
  if (std::exchange(mDistanceType, level) == level) return;
  Node().layer = level == Shown::LOD0 ? CachedLayer : GameActor::LAYER_INVISIBLE;
  if (GameObjLOD) GameObjLOD->layer = level == Shown::LOD1 ? CachedLayer : GameActor::LAYER_INVISIBLE;
}

// ---- the fall

void StaticDynamicMeshHolder::ResetToDefault() {
  bDestory = true;
  Show(Shown::LOD0);
  StaticDynamicMeshManager::RemoveDynamicMesh(GetObjInstanceID());
}

void StaticDynamicMeshHolder::AddMeshRender() {
  if (LOD0Render || !AssetMaterial) return;
  LOD0Render = LOD1Render = Node().Add<engine::MeshRenderer>();
  LOD0Render->mesh = LOD0Mesh;
  LOD0Render->casting = engine::ShadowCasting::Off;
  LOD0Render->receivesShadow = false;
  LOD0Render->SetSharedMaterial(AssetMaterial->Copy());
}
