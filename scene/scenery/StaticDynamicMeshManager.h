#pragma once

#include "scene/scenery/StaticDynamicMeshHolder.h"

// Scenery that can be felled, by the numbers that the server uses, and the drawing order of a map's scenery.
namespace StaticDynamicMeshManager {

// False if its number is already used, or it is outside the map: it is then never switched.
bool RegisteStaticDynamicMesh(StaticDynamicMeshHolder& DynamicMesh);
void RemoveDynamicMesh(int InstanceID);
Ref<StaticDynamicMeshHolder> GetStaticDynamicMesh(int InstanceID);

// For `Renderer::sortingOrder`: objects of one material are drawn together, and of these the equal meshes. Trees come
// last: they hide little, and are the most expensive.
int GetMeshSortOrder(int Layer, const std::shared_ptr<const engine::Mesh>& M,
                     const std::shared_ptr<engine::Material>& Mat);

void ClearStaticDynamicMeshManager();  // at a battle's end

}  // namespace StaticDynamicMeshManager
