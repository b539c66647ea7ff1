/*
 * Picks and draws small scenery one frame apart: the late update waits for the background task,
 * draws the batches it filled, copies camera and settings, and starts the task again. Worker and
 * main thread share one Filling without a lock, so registering, unregistering and the late update
 * wait for the queue before they touch it. If the frame builder's `waits` is set, filling and
 * drawing happen together in a callback instead.
 */
#include "scene/scenery/AssetInstanceManager.h"

#include "core/util/EngineThreadQueue.h"
#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "scene/GameActor.h"
#include "scene/scenery/AssetInstanceBatcher.h"
#include "scene/scenery/GrassLOD.h"
#include "scene/terrain/HexagonTerrain.h"

#include <algorithm>

namespace {

struct Current : RunDatas<Current> {
  Ref<AssetInstanceManager> manager;
};

}  // namespace

// The work of the thread, with all data that it reads and writes.
struct AssetInstanceManager::Filling : GameThreadTask {
  std::vector<HexagonTerrain*> Terrains;
  AssetInstanceBatcher::Sight sight;
  AssetInstanceBatcher InstanceBatcher;
  std::vector<HexagonTerrainCell*> VisibleTerrainCells;

  void RunThreadTask() override {
    // Near objects are drawn first, so that they hide others early: the terrain below the camera, then its nearest
    // cells.
    const auto below = std::ranges::find_if(
        Terrains, [this](const HexagonTerrain* terrain) { return terrain->ContantPoint(sight.camera.CameraPosition); });
    // This reorders the stored list itself, which is allowed because terrains are removed by
    // address, not by place.
    if (below != Terrains.end()) std::iter_swap(Terrains.begin(), below);
    for (HexagonTerrain* terrain : Terrains) {
      VisibleTerrainCells.clear();
      terrain->GetVisibleCells(sight.camera, VisibleTerrainCells);
      std::erase_if(VisibleTerrainCells, [this](HexagonTerrainCell* cell) {
        return !cell->UpdateVisibleHexagonCellLOD(sight.camera, sight.setting);
      });
      std::ranges::sort(VisibleTerrainCells, {}, &HexagonTerrainCell::DistanceFromCamera);
      for (const HexagonTerrainCell* cell : VisibleTerrainCells)
        InstanceBatcher.FillInstanceBatcher(sight, *cell, terrain->HeightMapData);
    }
  }
};

AssetInstanceManager::AssetInstanceManager() : filling_(std::make_shared<Filling>()) {}

AssetInstanceManager& AssetInstanceManager::Manager(engine::Scene& scene) {
  Ref<AssetInstanceManager>& manager = Current::Ins().manager;
  if (!manager || manager->Node().Scene() != &scene) {
    GameAssetResources::ResetResource();  // each map has its own
    engine::Node* node = engine::Node::New("InstanceManager").get();
    engine::Engine::Current().MoveToScene({&node, 1}, scene);  // the active scene may still be the loading scene
    manager = node->Add<AssetInstanceManager>();
  }
  return *manager;
}

void AssetInstanceManager::RegistHexagonTerrain(HexagonTerrain& terrain) {
  EngineThreadQueue::Ins().WaitForFinish();
  // The list holds a plain pointer, so a terrain must be unregistered before it is destroyed.
  filling_->Terrains.push_back(&terrain);
}

void AssetInstanceManager::UnregistHexagonTerrain(HexagonTerrain& terrain) {
  EngineThreadQueue::Ins().WaitForFinish();
  std::erase(filling_->Terrains, &terrain);
}

void AssetInstanceManager::OnLateUpdate() {
  EngineThreadQueue& worker = EngineThreadQueue::Ins();
  worker.WaitForFinish();
  if (!GameAssetResources::Manager()) return;
  auto& pictures = engine::Module<engine::FrameBuilder>();
  if (pictures.waits)
    return pictures.Make({*this, [this] {
                            Look();
                            filling_->RunThreadTask();
                            // The first pass leaves out kinds that aren't loaded yet. This picture
                            // can't leave them to a later frame, so everything is filled again
                            // from empty.
                            if (AssetInstanceBatcher& batcher = filling_->InstanceBatcher; batcher.FindNewKinds()) {
                              batcher.Clear();
                              filling_->RunThreadTask();
                            }
                            filling_->InstanceBatcher.RenderInstanceBatcher();
                          }});
  // The order matters: the batches of the last task are drawn before the new one refills them, and
  // the sight is complete before the thread reads it.
  filling_->InstanceBatcher.RenderInstanceBatcher();
  Look();
  worker.DoTask(filling_);
}

void AssetInstanceManager::Look() {
  GameGlobalSetting& setting = GameGlobalSetting::Ins();
  setting.UpdateGlobalParameters();
  AssetInstanceBatcher::Sight& sight = filling_->sight;
  sight.camera.CollectCameraFrustum(*GameActor::GetCachedCamera());
  // The thread reads this copy, so later changes to the global setting don't reach a running task.
  // Hiding grass below also changes only the copy.
  sight.setting = setting;
  sight.setting.RenderVegetationGrass &= GrassLOD::Shown();
}

// While disabled, no late update waits for the last task, so it is finished here.
void AssetInstanceManager::OnDisable() { EngineThreadQueue::Ins().WaitForFinish(); }
