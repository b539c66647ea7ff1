/*
 * Applies a scene's stored settings to the renderer and answers questions about its map. OnStart
 * makes the setter current, writes fog, ambient light and sky into its scene, and tells GameActor
 * which colliders exist; OnUpdate then refreshes the shader globals every frame. The static
 * getters read through the shared reference to the current setter, so they don't see a scene's
 * values before its OnStart. The night-vision component keeps its own reference there and passes
 * its look to the camera.
 */
#include "scene/EnvorimentSetter.h"

#include "core/setting/GameQuality.h"
#include "core/state/RunDatas.h"
#include "core/util/AssetLoads.h"
#include "engine/render/camera.h"
#include "engine/terrain.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

using engine::Color;
using engine::Vec3;
using engine::Vec4;

namespace {

struct Setters : RunDatas<Setters> {
  Ref<EnvorimentSetter> current, last;
  Ref<NightfVisionSetter> night;
};

// A value of the current surroundings, or the fallback if there are none.
template <class T> T Current(T EnvorimentSetter::* value, T fallback) {
  // The member pointer picks the field, so each getter needs only its field and a fallback.
  const auto& setter = Setters::Ins().current;
  return setter ? (*setter).*value : fallback;
}

// Half the map's extent on the ground; MapSize.y runs along world z. Zero without a setter, so
// that minimum and maximum both fall on the centre.
Vec3 HalfMap() {
  const engine::Vec2 size = Current(&EnvorimentSetter::MapSize, {});
  return {size.x / 2, 0, size.y / 2};
}

}  // namespace

// ---- EnvorimentSetter: queries

float EnvorimentSetter::GetMapSize() {
  const engine::Vec2 size = Current(&EnvorimentSetter::MapSize, {1000, 1000});
  return std::max(size.x, size.y);
}
Vec3 EnvorimentSetter::GetMapCenterPos() {
  const auto& setter = Setters::Ins().current;
  return setter ? setter->Node().Position() : Vec3{};
}
Vec3 EnvorimentSetter::GetMapMin() { return GetMapCenterPos() - HalfMap(); }
Vec3 EnvorimentSetter::GetMapMax() { return GetMapCenterPos() + HalfMap(); }

Vec3 EnvorimentSetter::GetNormlizedMapPos(Vec3 Pos) {
  const engine::Vec2 size = Current(&EnvorimentSetter::MapSize, {});
  // Avoids a division by zero, also when there is no current setter.
  if (size.x <= 0 || size.y <= 0) return {};
  const Vec3 way = Pos - GetMapCenterPos();
  // On a map 512 wide, a point 128 m along x from the centre gives 0.25. World z lands in y, and
  // the height is dropped.
  return {way.x / size.x, way.z / size.y, 0};
}
Vec3 EnvorimentSetter::GetNormlizedWorldPos(Vec3 Pos) {
  // Twice the half is the full size, so 0.25 on a map 512 wide becomes 128 m from the centre
  // again. The height is the centre's, not that of the original point.
  return Vec3{Pos.x * HalfMap().x * 2, 0, Pos.y * HalfMap().z * 2} + GetMapCenterPos();
}
Vec3 EnvorimentSetter::GetRightBottomPoistion() {
  if (!Setters::Ins().current) return {};
  const Vec3 center = GetMapCenterPos();
  // A full map width from the centre, thus half a width beyond the edge: 512 m out on a map that
  // ends at 256. The z is world zero, not relative to the centre.
  return {center.x + HalfMap().x * 2, center.y + 100, 0};
}

std::shared_ptr<const engine::Texture> EnvorimentSetter::GetMapTexture() {
  return Current(&EnvorimentSetter::MapTexture, {});
}
Ref<engine::Node> EnvorimentSetter::GetLevelParticle() { return Current(&EnvorimentSetter::LevelParticles, {}); }
Ref<engine::Node> EnvorimentSetter::GetLevelRoadLine() { return Current(&EnvorimentSetter::LevelRoadLine, {}); }
Ref<engine::Node> EnvorimentSetter::GetLevelRoadLineParticles() {
  return Current(&EnvorimentSetter::LevelRoadLineParticles, {});
}
Ref<engine::Node> EnvorimentSetter::GetLevelCloud() { return Current(&EnvorimentSetter::LevelCloud, {}); }
Color EnvorimentSetter::GetFlagCircleColor() {
  return Current(&EnvorimentSetter::mFlagCircleColor_, {1, 0, 89 / 255.f, 1});
}
float EnvorimentSetter::GetMinMapFlagCircleFactor() { return Current(&EnvorimentSetter::MinMapFlagCircleFactor, 1.f); }
float EnvorimentSetter::GetMinMapZoomFlagCircleFactor() {
  return Current(&EnvorimentSetter::MinMapZoomFlagCircleFactor, 1.f);
}
float EnvorimentSetter::GetVehicleHLightFactor() {
  return engine::Clamp01(Current(&EnvorimentSetter::mVehicleHLightFactor, 1.f));
}
bool EnvorimentSetter::IsViewMagnify() { return Current(&EnvorimentSetter::ViewMagnify, false); }
std::string EnvorimentSetter::GetTrackDust() { return Current(&EnvorimentSetter::TrackDust, {}); }
void EnvorimentSetter::UpdateCheckTerrainOut(bool bCanCheck) {
  if (const auto& setter = Setters::Ins().current) setter->bCanCheckTerrainOut = bCanCheck;
}

// ---- EnvorimentSetter: start and frames

void EnvorimentSetter::OnAwake() { Setters::Ins().last = this; }

void EnvorimentSetter::OnStart() {
  // Returns before the setter becomes current, so an ignored one neither answers the getters nor
  // touches the shaders.
  if (IngorEnvoriment) return Node().SetActive(false);
  Setters::Ins().current = this;
  auto& shaders = engine::Module<engine::ShaderGlobals>().properties;
  shaders.Set("_PowLookupTex", AssetLoads::Load<engine::Texture>("Common/PowLookup"));
  // At low quality, vehicles would keep the shadows of the previous map.
  shaders.Set("_LightmapShadowTexture", std::shared_ptr<const engine::Texture>());
  SetSettins();
  GameActor::SetSceneColliders(SceneHasBridge, SceneHasJump);
  if (bDepot) return;
  // With the default 512 by 512, the bounds reach 266 m from the node along x and z, and 100 m up
  // and down.
  const Vec3 half{MapSize.x / 2 + 10, 100, MapSize.y / 2 + 10};
  TerrainBounds = {Node().Position() - half, Node().Position() + half};
}

// In the node's own scene, since the loading scene remains the active one until this one is complete.
void EnvorimentSetter::SetSettins() {
  auto& air = Node().Scene()->surroundings;
  // Created only if the scene has none, so that existing contents such as lightmaps survive.
  // SetupShaodowLightmapping later relies on it being there.
  if (!air) air = std::make_shared<engine::Surroundings>();
  air->fog = bEnableFog ? mMode : engine::FogMode::None;
  air->fogColor = mFogColor;
  air->fogDensity = mFogDensity;
  air->fogStart = mFogStart;
  air->fogEnd = mFogEnd;
  air->ambientSky = mAmbientColor;
  // Without a material of its own, the scene keeps the sky it has.
  if (SkyMat) air->sky = SkyMat;
}

void EnvorimentSetter::OnUpdate() {
  auto& shaders = engine::Module<engine::ShaderGlobals>().properties;
  // Set before the quality check, so vehicles get their reflections at low quality too.
  shaders.Set("_Vehicle_SpecCube0", VehicleCubemap);
  // From here on low quality sets nothing, so the empty shadow texture from OnStart stays in
  // place.
  if (GameSetting::Quality() == EQuality_Low) return;
  shaders.Set("_TerrainSpecGloss", TerrainSpecGloss);
  shaders.Set("_TerrainSpecBright", TerrainSpecBright);
  SetupShaodowLightmapping();
  shaders.Set("_LightmapParam1", lightmapParam1_);
  shaders.Set("_LightmapParam2", lightmapParam2_);
  // Helicopters fly above the trees, so baked shadows don't reach them. A missing texture is white.
  shaders.Set("_LightmapShadowTexture", CameraView::Ins().bHelicopter ? nullptr : lightmap_);
}

void EnvorimentSetter::SetupShaodowLightmapping() {
  // The exchange lets the body run on the first call only; later frames reuse the stored texture
  // and parameters.
  if (std::exchange(lightmapKnown_, true)) return;
  const auto terrain = engine::Terrain::Active();
  if (!terrain || !terrain->Data()) return;
  const Vec3 from = terrain->Node().Position(), size = terrain->Data()->size;
  // The terrain's corner and the reciprocals of its size: 500 m along x is stored as 0.002.
  lightmapParam1_ = {from.x, from.z, 1 / size.x, 1 / size.z};
  lightmapParam2_ = terrain->lightmapArea;
  lightmap_ = ShadowLightmap;
  const auto& lightmaps = Node().Scene()->surroundings->lightmaps;
  // The scene's own shadow texture has priority. The index is checked for being negative before
  // the cast to an unsigned type, and then against the list's end.
  if (!lightmap_ && terrain->lightmap >= 0 && std::size_t(terrain->lightmap) < lightmaps.size())
    lightmap_ = lightmaps[std::size_t(terrain->lightmap)];
}

// ---- NightfVisionSetter

Ref<NightfVisionSetter> NightfVisionSetter::Instance() { return Setters::Ins().night; }
void NightfVisionSetter::OnStart() { Setters::Ins().night = this; }

void NightfVisionSetter::OnUpdate() {
  // Asked for anew each frame, since the main camera can be replaced.
  engine::PostSettings& post = GameActor::GetCachedCamera()->post;
  // Written even when off, or the camera would keep the effect after it is disabled. The inputs
  // below matter only while it is on.
  post.nightVision = EnableNightfVision;
  if (!EnableNightfVision) return;
  auto& inputs = post.inputs;
  inputs.Set("_VignetteTex", VignetteTexture);
  inputs.Set("_ScanLineTex", ScanLineTexture);
  inputs.Set("_NoiseTex", NoiseTexture);
  inputs.Set("_ScanLineTileAmount", ScanLineTileAmount);
  inputs.Set("_NoiseXSpeed", NoiseXSpeed);
  inputs.Set("_NoiseYSpeed", NoiseYSpeed);
  inputs.Set("_Contrast", Contrast);
  inputs.Set("_Brightness", Brightness);
  inputs.Set("_RandomValue", RandomValue);
  inputs.Set("_NightVisionColor", NightVisionColor);
  inputs.Set("_NightVisionLerpColor", NightVisionLerpColor);
  inputs.Set("_NightVisionBrightenssColor", NightVisionBrightenssColor);
}
