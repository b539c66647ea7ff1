/*
 * Keeps two things: fellable scenery by number, and sorting numbers for materials and meshes.
 * Holders register when they start, which also hands them to the chunks, and leave the register
 * when they fall. Sorting numbers stay until everything is cleared.
 */
#include "scene/scenery/StaticDynamicMeshManager.h"

#include "core/state/RunDatas.h"
#include "scene/GameActor.h"
#include "scene/scenery/DynamicMeshChunkManager.h"

#include <map>

namespace {

// Numbers for assets in the order of their first use: trees count up from 1, all others down from -1.
struct Orders {
  std::map<std::uint32_t, int> known;  // by asset serial
  int tree = 1, other = -1;
  int Of(std::uint32_t asset, bool isTree) {
    // The first use decides the sign: an asset first seen on a tree keeps its positive number on
    // other objects too.
    const auto [found, fresh] = known.try_emplace(asset);
    if (fresh) found->second = isTree ? tree++ : other--;
    return found->second;
  }
};

struct Scenery : RunDatas<Scenery> {
  std::map<int, Ref<StaticDynamicMeshHolder>> holders;
  Orders materials, meshes;
};

}  // namespace

bool StaticDynamicMeshManager::RegisteStaticDynamicMesh(StaticDynamicMeshHolder& DynamicMesh) {
  Ref<StaticDynamicMeshHolder>& place = Scenery::Ins().holders[DynamicMesh.GetObjInstanceID()];
  if (place) return false;
  place = &DynamicMesh;
  // The entry remains even if this returns false, so the object can still be found by its number.
  return DynamicMeshChunkManager::Manager(*DynamicMesh.Node().Scene()).AddDynamicMesh(DynamicMesh);
}

void StaticDynamicMeshManager::RemoveDynamicMesh(int InstanceID) { Scenery::Ins().holders.erase(InstanceID); }

Ref<StaticDynamicMeshHolder> StaticDynamicMeshManager::GetStaticDynamicMesh(int InstanceID) {
  const auto& holders = Scenery::Ins().holders;
  const auto found = holders.find(InstanceID);
  return found == holders.end() ? nullptr : found->second;
}

int StaticDynamicMeshManager::GetMeshSortOrder(int Layer, const std::shared_ptr<const engine::Mesh>& M,
                                               const std::shared_ptr<engine::Material>& Mat) {
  if (!M || !Mat) return 0;
  // Changes the shared material itself, so it holds for all objects that use it.
  if (Mat->properties.Find("_Cutoff")) Mat->properties.Set("_Cutoff", 0.25f);
  const bool tree = Layer == GameActor::LAYER_FALL_DOWN_TREE || Layer == GameActor::LAYER_GRASS ||
                    Layer == GameActor::LAYER_FALL_DOWN_TREE_GRASS;
  Scenery& scenery = Scenery::Ins();
  // Material 2 with mesh 5 gives 205, and -1 with -3 gives -103. Materials stay apart while mesh
  // numbers are below 100.
  return 100 * scenery.materials.Of(Mat->serial, tree) + scenery.meshes.Of(M->serial, tree);
}

void StaticDynamicMeshManager::ClearStaticDynamicMeshManager() {
  Scenery& scenery = Scenery::Ins();
  scenery.holders.clear();
  scenery.materials = scenery.meshes = {};
}
