#pragma once

#include "engine/component.h"
#include "engine/render/frame_list.h"

// The settings of a map or lobby: fog, light on the ground, and data about the map. Every such scene has one. The
// static getters return the values of the current scene, and a neutral value if there is none.
class EnvorimentSetter : public engine::Component {
public:
  static constexpr std::string_view kName = "EnvorimentSetter";

  // The map: a rectangle around the node's place, on the ground plane.
  static float GetMapSize();  // its longer side, metres
  static engine::Vec3 GetMapCenterPos();
  static engine::Vec3 GetMapMin();
  static engine::Vec3 GetMapMax();
  static engine::Vec3 GetNormlizedMapPos(engine::Vec3 Pos);    // (x, z, 0) from -0.5 to 0.5, as minimaps count
  static engine::Vec3 GetNormlizedWorldPos(engine::Vec3 Pos);  // and back
  static engine::Vec3 GetRightBottomPoistion();                // where supply flights begin
  static std::shared_ptr<const engine::Texture> GetMapTexture();

  static Ref<engine::Node> GetLevelParticle();
  static Ref<engine::Node> GetLevelRoadLine();
  static Ref<engine::Node> GetLevelRoadLineParticles();
  static Ref<engine::Node> GetLevelCloud();
  static engine::Color GetFlagCircleColor();
  static float GetMinMapFlagCircleFactor();
  static float GetMinMapZoomFlagCircleFactor();
  static float GetVehicleHLightFactor();
  static bool IsViewMagnify();
  static std::string GetTrackDust();  // the particle effect of tracks there; empty: the vehicle's own dust
  static void UpdateCheckTerrainOut(bool bCanCheck);

  // ---- stored with the scene
  bool IngorEnvoriment = false;  // switches itself off
  bool bDepot = false;           // a lobby
  bool bEnableFog = true;
  engine::FogMode mMode = engine::FogMode::Linear;
  engine::Color mFogColor, mFlagCircleColor_{1, 1, 1, 1};  // that of flags which nobody holds
  float mFogDensity = 0.002f, mFogStart = 0, mFogEnd = 0;
  engine::Color mAmbientColor{0.5f, 0.5f, 0.5f, 1};
  float mVehicleHLightFactor = 0.45f;
  std::shared_ptr<const engine::Texture> VehicleCubemap;  // what vehicles mirror
  std::shared_ptr<const engine::Texture> ShadowLightmap;  // shadows on the ground; none: the terrain's lightmap
  float TerrainSpecGloss = 5, TerrainSpecBright = 0.75f;
  Ref<engine::Node> LevelParticles, LevelRoadLine, LevelRoadLineParticles, LevelCloud;
  std::shared_ptr<const engine::Material> SkyMat;
  std::shared_ptr<const engine::Texture> MapTexture;  // for minimaps
  engine::Vec2 MapSize{512, 512};                     // along x and z, metres
  bool SceneHasBridge = false, SceneHasJump = false;  // false: queries for them are skipped
  float MinMapFlagCircleFactor = 1, MinMapZoomFlagCircleFactor = 1;
  bool ViewMagnify = false;  // sees further
  std::string TrackDust;
  static void Describe(auto& v) {
    using E = EnvorimentSetter;
    v("IngorEnvoriment", &E::IngorEnvoriment);
    v("bDepot", &E::bDepot);
    v("bEnableFog", &E::bEnableFog);
    v("mMode", &E::mMode);
    v("mFogColor", &E::mFogColor);
    v("mFlagCircleColor_", &E::mFlagCircleColor_);
    v("mFogDensity", &E::mFogDensity);
    v("mFogStart", &E::mFogStart);
    v("mFogEnd", &E::mFogEnd);
    v("mAmbientColor", &E::mAmbientColor);
    v("mVehicleHLightFactor", &E::mVehicleHLightFactor);
    v("VehicleCubemap", &E::VehicleCubemap);
    v("ShadowLightmap", &E::ShadowLightmap);
    v("TerrainSpecGloss", &E::TerrainSpecGloss);
    v("TerrainSpecBright", &E::TerrainSpecBright);
    v("LevelParticles", &E::LevelParticles);
    v("LevelRoadLine", &E::LevelRoadLine);
    v("LevelRoadLineParticles", &E::LevelRoadLineParticles);
    v("LevelCloud", &E::LevelCloud);
    v("SkyMat", &E::SkyMat);
    v("MapTexture", &E::MapTexture);
    v("MapSize", &E::MapSize);
    v("SceneHasBridge", &E::SceneHasBridge);
    v("SceneHasJump", &E::SceneHasJump);
    v("MinMapFlagCircleFactor", &E::MinMapFlagCircleFactor);
    v("MinMapZoomFlagCircleFactor", &E::MinMapZoomFlagCircleFactor);
    v("ViewMagnify", &E::ViewMagnify);
    v("TrackDust", &E::TrackDust);
  }

  engine::Bounds TerrainBounds;  // the map and 10 m around it; empty in a lobby
  bool bCanCheckTerrainOut = false;

  void OnAwake() override;
  void OnStart() override;
  void OnUpdate() override;

private:
  void SetSettins();
  void SetupShaodowLightmapping();

  bool lightmapKnown_ = false;
  std::shared_ptr<const engine::Texture> lightmap_;
  engine::Vec4 lightmapParam1_, lightmapParam2_;  // convert a world position to one in the lightmap
};

// A level at night: its look through the night-vision device, which the battle screen switches.
class NightfVisionSetter : public engine::Component {
public:
  static constexpr std::string_view kName = "NightfVisionSetter";

  static Ref<NightfVisionSetter> Instance();
  static bool IsNightfVisionScene() { return bool(Instance()); }

  bool EnableNightfVision = false;
  std::shared_ptr<const engine::Texture> ScanLineTexture, NoiseTexture, VignetteTexture;
  float ScanLineTileAmount = 2.21f, NoiseXSpeed = 150, NoiseYSpeed = 110, RandomValue = 0.5f, Contrast = 2.91f,
        Brightness = 3;
  engine::Color NightVisionBrightenssColor{0.095f, 0.396f, 0.095f, 1}, NightVisionColor{0.152f, 0.585f, 0.152f, 1},
      NightVisionLerpColor{0.126f, 0.811f, 0.126f, 1};
  static void Describe(auto& v) {
    using N = NightfVisionSetter;
    v("EnableNightfVision", &N::EnableNightfVision);
    v("ScanLineTexture", &N::ScanLineTexture);
    v("ScanLineTileAmount", &N::ScanLineTileAmount);
    v("NoiseTexture", &N::NoiseTexture);
    v("NoiseXSpeed", &N::NoiseXSpeed);
    v("NoiseYSpeed", &N::NoiseYSpeed);
    v("RandomValue", &N::RandomValue);
    v("VignetteTexture", &N::VignetteTexture);
    v("Contrast", &N::Contrast);
    v("Brightness", &N::Brightness);
    v("NightVisionBrightenssColor", &N::NightVisionBrightenssColor);
    v("NightVisionColor", &N::NightVisionColor);
    v("NightVisionLerpColor", &N::NightVisionLerpColor);
  }

  void OnStart() override;
  void OnUpdate() override;
};
