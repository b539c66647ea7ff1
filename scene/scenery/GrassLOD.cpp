/*
 * Shows baked grass near the camera and drives its wind. On start the component makes itself the
 * one that the static functions reach, gathers its chunks and follows the quality setting. Each
 * update then moves the wind in the material and lets half of the chunks choose by distance which
 * of their halves are visible.
 */
#include "scene/scenery/GrassLOD.h"

#include "core/app/GameManager.h"
#include "core/util/EffectRandom.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

namespace {

struct CurrentGrass : RunDatas<CurrentGrass> {
  Ref<GrassLOD> grass;
};

// Metres up to which grass is visible; at high quality it is complete up to half of that.
constexpr float kHigh = 300, kMedium = 200;

}  // namespace

Ref<GrassLOD> GrassLOD::Grass() { return CurrentGrass::Ins().grass; }

void GrassLOD::ShowGrass(bool Show) {
  if (const auto& grass = CurrentGrass::Ins().grass) grass->Node().SetActive(Show);
}

bool GrassLOD::Shown() {
  const auto& grass = CurrentGrass::Ins().grass;
  return !grass || grass->Node().Active();
}

void GrassLOD::OnStart() {
  CurrentGrass::Ins().grass = this;
  FindChunks();
  GameSetting::AddQualityCallback({this, &GrassLOD::OnQualityChanged});
  OnQualityChanged(GameSetting::Quality());
}

void GrassLOD::OnDestroy() { GameSetting::RemoveQualityCallback({this, &GrassLOD::OnQualityChanged}); }

// Pilots of helicopters never see it (GameSetting::UpdateGameSetting).
void GrassLOD::OnQualityChanged(EQuality Quality) {
  Node().SetActive(Quality != EQuality_Low && !CameraView::Ins().bHelicopter);
}

void GrassLOD::FindChunks() {
  for (const engine::Node* group : Node().Children())
    for (engine::Node* chunk : group->Children()) GrassLODs.push_back({chunk, chunk->Child(0)});
  std::vector<Ref<engine::MeshRenderer>> renderers;
  Node().Collect(renderers);
  for (const auto& renderer : renderers) {
    // The last one found wins, also over a material stored with the scene; the wind is set on this
    // one alone.
    GrassMat = renderer->SharedMaterial();
    renderer->casting = engine::ShadowCasting::Off;
    renderer->receivesShadow = false;
  }
}

void GrassLOD::OnUpdate() {
  if (GrassMat)
    GrassMat->properties.Set(
        "_WaveAndDistance",
        engine::Vec4{std::max(0.5f, WindSpeed) * GameManager::ShaderGameTime() / 10, WaveSize, WindAmount, 3600});
  const EQuality quality = GameSetting::Quality();
  // Chunks at even and odd indexes take turns, so each gets twice the frame's time to keep its
  // countdown in real seconds.
  for (std::size_t i = Index; i < GrassLODs.size(); i += 2) GrassLODs[i].UpdateLOD(quality, 2 * engine::Time().delta);
  Index = 1 - Index;
}

void GrassLOD::GrassSubLOD::UpdateLOD(EQuality Quality, float DeltaTime) {
  UpdateTime -= DeltaTime;
  if (UpdateTime > 0 || !LOD0) return;
  // The random wait spreads the distance checks over different frames.
  UpdateTime = EffectRandom::Between(0.1f, 0.33f);
  const bool high = Quality == EQuality_High;
  const float distance = GameActor::GetCameraDistance(LOD0->Position()), end = high ? kHigh : kMedium;
  const auto show = [](const Ref<engine::Node>& half, bool shown) {
    if (half) half->SetLayer(shown ? GameActor::LAYER_DEFAULT : GameActor::LAYER_INVISIBLE);
  };
  // High quality shows both halves up to 150 m and LOD1 alone up to 300 m; otherwise LOD0 stays
  // hidden and LOD1 ends at 200 m.
  show(LOD0, high && distance <= end / 2);
  show(LOD1, distance <= end);
}
