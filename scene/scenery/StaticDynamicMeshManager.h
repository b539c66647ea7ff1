#pragma once

#include "scene/scenery/StaticDynamicMeshHolder.h"

// Scenery that can be felled, by the numbers that the server uses, and the drawing order of a map's scenery.
namespace StaticDynamicMeshManager {

// False for one whose number is taken already, or that stands beside the map: it is never switched.
bool RegisteStaticDynamicMesh(StaticDynamicMeshHolder& DynamicMesh);
void RemoveDynamicMesh(int InstanceID);
Ref<StaticDynamicMeshHolder> GetStaticDynamicMesh(int InstanceID);
std::vector<int> GetSceneDynamicHolderIDs();

// For `Renderer::sortingOrder`: things of one material draw together, and of these the equal meshes. Trees come after
// all else: they hide little, and cost most.
int GetMeshSortOrder(int Layer, const std::shared_ptr<const engine::Mesh>& M,
                     const std::shared_ptr<engine::Material>& Mat);

void ClearStaticDynamicMeshManager();  // at a battle's end

}  // namespace StaticDynamicMeshManager
