/*
 * Chooses texture paths for each material by quality and puts the loaded textures into the
 * material's properties. `OnStart` serves a model that looks after itself, `FollowQuality` an
 * owner that passes its own materials; both load once and then register for changes of quality.
 * Every run goes through `RebuildMaterialTextures` to `Load`, which waits, requests the texture
 * and sets it on arrival. They share `mRuns`: each run raises it, and a texture that was requested
 * by an earlier run is dropped.
 */
#include "resources/ABMaterialTextureDesc.h"

#include "core/event/TimerSubsystem.h"
#include "core/util/EffectRandom.h"
#include "engine/render/renderer.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>

using engine::Material;

void ABMaterialTextureDesc::OnStart() {
  if (!BundleDesc || !CheckStat()) return;
  ReloadTextures(GameSetting::Quality());
  GameSetting::AddQualityCallback({this, &ABMaterialTextureDesc::ReloadTextures});
}

// An entry without any path is a packing error; then the model keeps its own textures.
bool ABMaterialTextureDesc::CheckStat() const {
  // An empty list fails too, so `OnStart` then neither loads anything nor registers its callback.
  return !TextureInfos.empty() && std::ranges::none_of(TextureInfos, [](const ABTextureInfo& info) {
    return info.HDiffuseTexPath.empty() && info.MDiffuseTexPath.empty() && info.NormalTexPath.empty() &&
           info.SpecularTexPath.empty();
  });
}

void ABMaterialTextureDesc::ReloadTextures(EQuality Quality) {
  std::vector<Ref<engine::Renderer>> renderers;
  Node().Collect(renderers);
  std::vector<std::shared_ptr<Material>> materials;
  for (const auto& renderer : renderers) {
    renderer->receivesShadow = true;
    // Renderers may share a material; it is listed once, so that a run doesn't request its
    // textures twice.
    for (const auto& material : renderer->materials)
      if (material && !std::ranges::count(materials, material)) materials.push_back(material);
  }
  RebuildMaterialTextures(Quality, materials, false);
}

const ABTextureInfo* ABMaterialTextureDesc::GetTextureInfo(std::string_view MatName) const {
  const auto found = std::ranges::find(TextureInfos, MatName, &ABTextureInfo::MaterialName);
  return found != TextureInfos.end() ? &*found : nullptr;
}

void ABMaterialTextureDesc::RebuildMaterialTextures(EQuality Quality,
                                                    std::span<const std::shared_ptr<Material>> CachedMaterials,
                                                    bool DepotAB, std::set<std::string>* Res) {
  const bool low = Quality == EQuality_Low;
  constexpr float kSpread = 0.33f;  // seconds over which the loads of a model's textures are spread
  // This comes before the loads, which copy the new number. If run 1 still waits for a high
  // texture when run 2 starts, its late result finds 2 instead of 1 and can't replace the newer
  // choice.
  ++mRuns;
  for (const auto& material : CachedMaterials) {
    const ABTextureInfo* info = material ? GetTextureInfo(material->name) : nullptr;
    if (!info) continue;
    const bool close = DepotAB || info->BTrack;  // players look at it closely
    // Without a high path, high quality falls back to the medium one.
    const bool high = Quality == EQuality_High && !info->HDiffuseTexPath.empty();
    const std::string& diffuse = high ? info->HDiffuseTexPath : info->MDiffuseTexPath;
    const auto load = [&](const std::string& path, engine::PropertyId place) {
      if (path.empty()) return;
      if (Res) Res->insert(path);
      Load(path, info->BTrack ? 0 : EffectRandom::Between(0, kSpread), place, material);
    };
    // At low quality a close material still gets its medium diffuse texture, but no specular one;
    // others get nothing. Above low, others get the diffuse texture alone.
    if (close || !low) load(diffuse, "_MainTex");
    if (close && !low) load(info->SpecularTexPath, "_SpecTex");
  }
}

void ABMaterialTextureDesc::FollowQuality(std::vector<std::shared_ptr<Material>> CachedMaterials, bool DepotAB) {
  RebuildMaterialTextures(GameSetting::Quality(), CachedMaterials, DepotAB);
  // The first run must come before this line, which moves the materials into the callback. The
  // callback shares ownership of them from then on.
  GameSetting::AddQualityCallback({*this, [this, materials = std::move(CachedMaterials), DepotAB](EQuality Quality) {
                                     RebuildMaterialTextures(Quality, materials, DepotAB);
                                   }});
}

void ABMaterialTextureDesc::Load(const std::string& path, double delay, engine::PropertyId place,
                                 const std::weak_ptr<Material>& to) {
  // The run's number is copied when the load is ordered, not when the delay ends. The weak pointer
  // lets a material go while its texture is still on the way.
  const auto arrived = [this, place, to, run = mRuns](std::shared_ptr<engine::Texture> texture) {
    const auto material = to.lock();
    if (texture && material && run == mRuns) material->properties.Set(place, std::move(texture));
  };
  TimerSubsystem::After(delay, {*this, [this, path, arrived] {
                                  ResourceSubsystem::LoadResourceAsyn<engine::Texture>(path, {*this, arrived});
                                }});
}
