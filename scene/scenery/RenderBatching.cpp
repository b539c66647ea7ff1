/*
 * Makes fixed scenery cheaper to draw in two ways. Merging copies each part of each mesh, in world
 * coordinates, into one mesh per material and then removes the sources. The sorting components
 * leave renderers in place and give them order numbers from StaticDynamicMeshManager, which are
 * shared with the scenery that can be felled. RenderQueueOptimize stands apart and only changes
 * when a renderer's own materials draw.
 */
#include "scene/scenery/RenderBatching.h"

#include "core/stage/StageSubsystem.h"
#include "engine/node.h"
#include "engine/render/renderer.h"
#include "scene/scenery/StaticDynamicMeshManager.h"

#include <algorithm>
#include <map>

using engine::Mesh;
using engine::MeshRenderer;
using engine::Node;

namespace {

int SortOrder(const MeshRenderer& renderer) {
  return StaticDynamicMeshManager::GetMeshSortOrder(renderer.Node().Layer(), renderer.mesh, renderer.SharedMaterial());
}

// Appends a part of a mesh, transformed into the world.
void Append(Mesh& to, const Mesh& from, const engine::SubMesh& part, const engine::Mat4& matrix) {
  const engine::Mat4 inverse = engine::Inverse(matrix);
  const auto turned = [&inverse](engine::Vec3 n) {  // normals stay perpendicular on objects with different scales
    // Products with the columns of the inverse apply its transpose: at a scale of (2, 1, 1) the
    // normal's x is halved before the length is restored.
    return Normalize(engine::Vec3{Dot(inverse.Column(0), n), Dot(inverse.Column(1), n), Dot(inverse.Column(2), n)});
  };
  // From the index in the source to the one in the target, so that a vertex shared by triangles is
  // copied once per part. Indices 7, 9, 7 added to a mesh with 100 vertices become 100, 101, 100.
  std::map<std::uint32_t, std::uint32_t> places;
  for (const std::uint32_t index : std::span(from.indices).subspan(part.first, part.count)) {
    const auto [place, fresh] = places.try_emplace(index, std::uint32_t(to.vertices.size()));
    if (fresh) {
      engine::Vertex& vertex = to.vertices.emplace_back(from.vertices[index]);
      vertex.position = TransformPoint(matrix, vertex.position);
      vertex.normal = turned(vertex.normal);
    }
    to.indices.push_back(place->second);
  }
}

void TakeMesh(MeshRenderer& renderer, const Node& root) {
  Node& node = renderer.Node();
  // Other components or children still need the node, and the root must stay because the merged
  // nodes are attached to it.
  const bool bare = node.Components().size() == 1 && node.Children().empty() && &node != &root;
  if (bare)
    engine::Destroy(&node);
  else
    engine::Destroy(&renderer);
}

}  // namespace

void MeshBatcher::CombinedStaticMesh(engine::Node& root) {
  std::vector<Ref<MeshRenderer>> renderers;
  root.Collect(renderers);
  std::vector<std::pair<std::shared_ptr<engine::Material>, std::shared_ptr<Mesh>>> groups;  // in the order of the tree
  for (const auto& renderer : renderers) {
    if (!renderer->mesh || renderer->materials.empty()) continue;
    for (std::size_t i = 0; i < renderer->mesh->parts.size(); ++i) {
      // Parts beyond the last material share it: with two materials, parts 1, 2 and 3 all take the
      // second.
      const auto& material = renderer->materials[std::min(i, renderer->materials.size() - 1)];
      auto group = std::ranges::find(groups, material, &decltype(groups)::value_type::first);
      if (group == groups.end()) group = groups.insert(group, {material, std::make_shared<Mesh>()});
      Append(*group->second, *renderer->mesh, renderer->mesh->parts[i], renderer->Node().ToWorld());
    }
    // Comes after the loop, which still reads the renderer's mesh, materials and matrix.
    TakeMesh(*renderer, root);
  }
  for (const auto& [material, mesh] : groups) {
    mesh->Finish();
    const auto merged = engine::Node::New("_MeshBatcher_")->Add<MeshRenderer>();
    merged->Node().SetParent(&root);  // stays at the world's origin, since its vertices are in world coordinates
    merged->mesh = mesh;
    merged->SetSharedMaterial(material);
    merged->casting = engine::ShadowCasting::Off;
    merged->receivesShadow = false;
  }
}

void OptimizedRenderBatch::OnStart() {
  std::vector<Ref<engine::Renderer>> renderers;
  Node().Collect(renderers);
  for (const auto& renderer : renderers) {
    renderer->casting = engine::ShadowCasting::Off;
    // Outside the arena stage these renderers keep the shadows that fall on them.
    if (StageSubsystem::CurStateType() == StageType_Arena) renderer->receivesShadow = false;
    if (const auto mesh = RefCast<MeshRenderer>(renderer)) mesh->sortingOrder = SortOrder(*mesh);
  }
}

void RenderSortOptimized::OnStart() {
  if (const auto renderer = Node().Get<engine::Renderer>()) {
    renderer->casting = engine::ShadowCasting::Off;
    const auto mesh = RefCast<MeshRenderer>(renderer);
    // Without a lightmap the order stays as it was.
    if (mesh && mesh->lightmap >= 0) mesh->sortingOrder = SortOrder(*mesh);
  }
  SetEnabled(false);
}

bool RenderQueueOptimize::IsFiltration(std::string name) const {
  constexpr std::string_view kCopy = " (Instance)";
  // Removes the suffix as often as it occurs, so "Glass (Instance) (Instance)" matches "Glass" in
  // the list.
  for (std::size_t at; (at = name.find(kCopy)) != name.npos;) name.erase(at, kCopy.size());
  return std::ranges::count(mFiltrationNames, name) > 0;
}

void RenderQueueOptimize::SetMaterialRenderQueue(int queue) {
  const auto renderer = Node().Get<MeshRenderer>();
  if (!renderer) return;
  for (const auto& material : renderer->OwnMaterials())
    if (material && !IsFiltration(material->name)) material->queue = queue;
}

void RegisterRenderBatching() {
  engine::RegisterComponent<MeshBatcher>();
  engine::RegisterComponent<OptimizedRenderBatch>();
  engine::RegisterComponent<RenderSortOptimized>();
  engine::RegisterComponent<RenderQueueOptimize>();
}
