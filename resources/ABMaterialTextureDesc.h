#pragma once

#include "core/setting/GameQuality.h"
#include "engine/component.h"
#include "engine/render/frame_list.h"

#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The large textures of one material, by the graphics quality that shows them; paths of resources.
struct ABTextureInfo {
  std::string MaterialName;
  std::string HDiffuseTexPath, MDiffuseTexPath, NormalTexPath, SpecularTexPath;
  bool BTrack = false;  // of a vehicle's tracks
  static void Describe(auto& v) {
    v("MaterialName", &ABTextureInfo::MaterialName);
    v("HDiffuseTexPath", &ABTextureInfo::HDiffuseTexPath);
    v("MDiffuseTexPath", &ABTextureInfo::MDiffuseTexPath);
    v("NormalTexPath", &ABTextureInfo::NormalTexPath);
    v("SpecularTexPath", &ABTextureInfo::SpecularTexPath);
    v("BTrack", &ABTextureInfo::BTrack);
  }
};

// Downloaded models don't include their large textures. This component on a model's root names them, and loads those
// that fit the graphics quality.
class ABMaterialTextureDesc final : public engine::Component {
public:
  static constexpr std::string_view kName = "ABMaterialTextureDesc";
  bool BundleDesc = false;  // loads them by itself; otherwise the owner of the model calls `FollowQuality`
  std::vector<ABTextureInfo> TextureInfos;
  static void Describe(auto& v) {
    v("BundleDesc", &ABMaterialTextureDesc::BundleDesc);
    v("TextureInfos", &ABMaterialTextureDesc::TextureInfos);
  }

  // In the lobby (`DepotAB`) a vehicle shows more than in battle. `Res` collects the paths, so that they can be dropped
  // with the model.
  void RebuildMaterialTextures(EQuality Quality, std::span<const std::shared_ptr<engine::Material>> CachedMaterials,
                               bool DepotAB, std::set<std::string>* Res = nullptr);
  // The same now and whenever the player changes the quality.
  void FollowQuality(std::vector<std::shared_ptr<engine::Material>> CachedMaterials, bool DepotAB);
  const ABTextureInfo* GetTextureInfo(std::string_view MatName) const;  // null when it has none

  void OnStart() override;

private:
  bool CheckStat() const;
  void ReloadTextures(EQuality Quality);
  void Load(const std::string& path, double delay, engine::PropertyId place, const std::weak_ptr<engine::Material>& to);

  int mRuns = 0;  // results of earlier loads are ignored
};
