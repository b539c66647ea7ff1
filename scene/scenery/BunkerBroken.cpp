/*
 * Keeps a register of destructible cover by server number, through which messages from the server
 * reach the object in the scene. OnStart enters each cover with a positive number; the static
 * methods look it up and do nothing if it is missing. Breaking hides the cover and, if the camera
 * sees its position, leaves a temporary copy of the pieces in its place.
 */
#include "scene/scenery/BunkerBroken.h"

#include "core/event/TimerSubsystem.h"
#include "core/state/RunDatas.h"
#include "engine/assets/asset.h"
#include "engine/render/renderer.h"
#include "scene/GameActor.h"
#include "scene/scenery/StaticDynamicMeshManager.h"

#include <map>

namespace {

constexpr float kPiecesTime = 10;  // seconds

struct Covers : RunDatas<Covers> {
  std::map<std::uint32_t, Ref<BunkerBroken>> byId;
};

void PrepareRenderer(engine::MeshRenderer& renderer) {
  renderer.casting = engine::ShadowCasting::Off;
  renderer.receivesShadow = false;
}

}  // namespace

void BunkerBroken::OnStart() {
  if (const auto renderer = Node().Get<engine::MeshRenderer>()) {
    PrepareRenderer(*renderer);
    renderer->sortingOrder =
        StaticDynamicMeshManager::GetMeshSortOrder(Node().Layer(), renderer->mesh, renderer->SharedMaterial());
  }
  if (mInstanceID <= 0) return;
  Ref<BunkerBroken>& place = Covers::Ins().byId[std::uint32_t(mInstanceID)];
  // With duplicate numbers the first cover keeps the entry, unless it has been destroyed since.
  if (!place) place = this;
}

Ref<BunkerBroken> BunkerBroken::Find(std::uint32_t Id) {
  const auto& covers = Covers::Ins().byId;
  const auto found = covers.find(Id);
  return found == covers.end() ? nullptr : found->second;
}

void BunkerBroken::SyncHp(std::uint32_t Id, std::uint32_t hp) {
  if (const auto cover = Find(Id)) cover->Hp = int(hp);
}
void BunkerBroken::ClearBunkerBrokens() { Covers::Ins().byId.clear(); }

void BunkerBroken::Broken(std::uint32_t Id, bool Reconnect) {
  const auto cover = Find(Id);
  if (!cover) return;
  if (Reconnect)
    cover->Node().SetActive(false);
  else
    cover->Broken();
}

void BunkerBroken::Broken() {
  // A cover that is already hidden ignores a repeated message, so its pieces don't appear twice.
  if (!Node().Active()) return;
  if (GameActor::IsPointVisible(Node().Position(), false)) ShowPieces();
  Node().SetActive(false);
}

void BunkerBroken::ShowPieces() {
  const auto whole = Node().Get<engine::MeshRenderer>();
  if (!BrokenAsset || !whole) return;
  // The pieces hang from the cover's parent, not from the cover, which is hidden right afterwards.
  // With the same parent, the local pose and scale can be copied unchanged.
  const Ref<engine::Node> pieces = engine::Clone(*BrokenAsset->Root(), Node().Parent());
  pieces->SetLocalPose(Node().LocalPosition(), Node().LocalRotation());
  pieces->SetLocalScale(Node().LocalScale());
  std::vector<Ref<engine::MeshRenderer>> renderers;
  pieces->Collect(renderers);
  for (const auto& renderer : renderers) {
    PrepareRenderer(*renderer);
    // The pieces take over the baked light of the whole cover.
    renderer->lightmap = whole->lightmap;
    renderer->lightmapArea = whole->lightmapArea;
  }
  TimerSubsystem::After(kPiecesTime, [pieces] { engine::Destroy(pieces); });
}
