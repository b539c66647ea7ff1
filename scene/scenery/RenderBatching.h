#pragma once

#include "engine/assets/asset.h"
#include "engine/component.h"

#include <string>
#include <vector>

// Small components that make the fixed parts of maps and showrooms cheap to draw. Each acts once, when it starts.

// Merges all meshes on and below its node that share a material. Nodes that had nothing but their mesh are removed.
class MeshBatcher : public engine::Component {
public:
  static constexpr std::string_view kName = "MeshBatcher";
  void OnStart() override { CombinedStaticMesh(Node()); }
  static void CombinedStaticMesh(engine::Node& root);
};

// Takes the shadows from all renderers on and below its node, and draws equal ones together.
class OptimizedRenderBatch : public engine::Component {
public:
  static constexpr std::string_view kName = "OptimizedRenderBatch";
  void OnStart() override;
};

// The same for the renderer of its node alone, which keeps the shadows that fall on it.
class RenderSortOptimized : public engine::Component {
public:
  static constexpr std::string_view kName = "RenderSortOptimized";
  bool bDepotEnvoriment = false;  // it is in a lobby
  static void Describe(auto& v) { v("bDepotEnvoriment", &RenderSortOptimized::bDepotEnvoriment); }
  void OnStart() override;
};

// Gives its node's renderer materials of its own, which draw at another time.
class RenderQueueOptimize : public engine::Component {
public:
  static constexpr std::string_view kName = "RenderQueueOptimize";
  int mQueue = 3000;
  std::vector<std::string> mFiltrationNames;  // materials that keep theirs
  static void Describe(auto& v) {
    v("mQueue", &RenderQueueOptimize::mQueue);
    v("mFiltrationNames", &RenderQueueOptimize::mFiltrationNames);
  }
  void OnStart() override { SetMaterialRenderQueue(mQueue); }
  void SetMaterialRenderQueue(int queue);

private:
  bool IsFiltration(std::string name) const;
};

void RegisterRenderBatching();
