/*
 * Matches the live colliders to the ids named in this cycle: those no longer named are switched
 * off and kept for reuse, and new ids take a kept one before a node is created.
 */
#include "scene/scenery/AssetTypedColliderPool.h"

#include "engine/node.h"

using engine::BoxCollider;
using engine::MeshCollider;
using engine::Node;

void AssetTypedColliderPool::UpdateTypedColliderPool() {
  // Runs before the new ids are served, so that they can reuse what is freed here. An entry whose
  // node was destroyed is dropped too, and is created again below if still wanted.
  std::erase_if(live_, [this](const auto& live) {
    const auto& [id, collider] = live;
    if (wanted_.contains(id) && collider) return false;
    if (collider) {
      collider->SetActive(false);
      free_.push_back(collider);
    }
    return true;
  });
  for (const auto& [id, info] : wanted_)
    if (!live_.contains(id)) live_[id] = NewColliderObject(info);
  wanted_.clear();
}

Ref<Node> AssetTypedColliderPool::NewColliderObject(const ColliderInfo& info) {
  Ref<Node> collider;
  while (!collider && !free_.empty()) {  // skips colliders that were destroyed with their scene
    collider = free_.back();
    free_.pop_back();
  }
  if (!collider) {
    collider = Node::New("Collider", root_);
    if (mesh_)
      collider->Add<MeshCollider>()->SetMesh(mesh_);
    else
      collider->Add<BoxCollider>();
  }
  if (const auto box = collider->Get<BoxCollider>()) {
    box->SetCenter(info.ColliderCenter);
    box->SetSize(info.ColliderSize);
  }
  collider->SetLocalScale(engine::kOne * info.Scale);
  collider->SetPose(info.WorldPos, engine::FromEuler(info.Rotate));
  collider->SetLayer(info.Layer);
  collider->SetActive(true);
  return collider;
}
