#pragma once

#include "core/setting/GameQuality.h"
#include "engine/component.h"
#include "engine/render/renderer.h"

#include <vector>

// The grass of a map: meshes baked in chunks, each in two halves. Below this node are groups, in each its chunks, and
// below each chunk its other half. Further away only one half is shown, and then none; the wind moves them all.
class GrassLOD : public engine::Component {
public:
  static constexpr std::string_view kName = "GrassLOD";
  float WindSpeed = 0.5f, WaveSize = 1, WindAmount = 1;
  std::shared_ptr<engine::Material> GrassMat;
  static void Describe(auto& v) {
    v("WindSpeed", &GrassLOD::WindSpeed);
    v("WaveSize", &GrassLOD::WaveSize);
    v("WindAmount", &GrassLOD::WindAmount);
    v("GrassMat", &GrassLOD::GrassMat);
  }

  static Ref<GrassLOD> Grass();  // of the running scene
  static void ShowGrass(bool Show);
  static bool Shown();  // also when the scene has none: what else grows there asks this

  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;

private:
  struct GrassSubLOD {
    Ref<engine::Node> LOD0, LOD1;  // the chunk, and its other half, which stays longer
    float UpdateTime = 0;          // seconds until its distance counts again
    void UpdateLOD(EQuality Quality, float DeltaTime);
  };
  void FindChunks();
  void OnQualityChanged(EQuality Quality);

  std::vector<GrassSubLOD> GrassLODs;
  std::size_t Index = 0;  // 0 or 1: which half of the chunks has its turn
};
