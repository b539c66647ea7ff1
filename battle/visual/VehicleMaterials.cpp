/*
 * Gives a vehicle or part its own copies of the model's materials and writes finish, shader,
 * outline, paint and damage into them. Entry i of own_ belongs to entry i of materials_ and keeps
 * what a paint or an outline would otherwise make unknowable. Shader names come from ShaderOf
 * alone, which combines the outline with the camera's focus, so UpdateMaterialSpec and SetOutline
 * can follow each other in either order.
 */
#include "battle/visual/VehicleMaterials.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/AssetLoads.h"
#include "engine/assets/files.h"
#include "engine/particles/system.h"
#include "resources/ABMaterialTextureDesc.h"
#include "resources/ResourceSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <cmath>
#include <map>

using engine::PropertyId;
using engine::Vec4;

namespace {

constexpr std::string_view kHull = "TarskWar/VehicleDecal", kHullFar = "TarskWar/VehicleDecalAgent",
                           kTrack = "TarskWar/VehicleTrack", kTrackFar = "TarskWar/VehicleTrackAgent",
                           kOutline = "TarskWar/VehicleDecalOutline",
                           kOutlineAtNight = "TarskWar/VehicleDecalOutlineFill",
                           kKeptOutline = "TarskWar/VehicleDecalKeepOutline";
constexpr engine::Color kGold{192 / 255.f, 151 / 255.f, 92 / 255.f, 1};
constexpr float kUsualShine = 0.25f;  // as in vehicle.glsl

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }
bool IsGlass(const engine::Material& material) { return Contains(engine::LowerCase(material.name), "glass"); }

// Erasing first keeps a keyword from being listed twice when it is switched on repeatedly.
void Switch(engine::Material& material, const char* keyword, bool on) {
  std::erase(material.keywords, keyword);
  if (on) material.keywords.push_back(keyword);
}

// Depends on both the quality and the normal map, so it is repeated after a change of either.
void ShowRelief(engine::Material& material) {
  Switch(material, "VEHICLE_RELIEF_ENABLED",
         GameSetting::Quality() == EQuality_High && material.properties.Picture("_BumpMap"));
}

// Applies the finish and the reflected cubemap of the vehicle's row. Where the row has 0, the model's own value stays.
void ApplyFinish(engine::Material& material, const StdVehicle& row) {
  engine::Properties& properties = material.properties;
  // A row without a cubemap gets "Vehicles/Common/CB_ComRef". If the texture doesn't exist, the
  // model keeps its own.
  const std::string cube = "Vehicles/Common/" + (row.vehicle_cubemap.empty() ? "CB_ComRef" : row.vehicle_cubemap);
  if (AssetLoads::Exists<engine::Texture>(cube))
    properties.Set("_Cube", ResourceSubsystem::LoadResourceSync<engine::Texture>(cube));
  // Glass takes the cubemap but none of the finish values.
  if (IsGlass(material)) return;
  const std::pair<PropertyId, float> values[] = {{"_Cubeness", row.vehicle_pbr_param1},
                                                 {"_CubeBrightness", row.vehicle_pbr_param2},
                                                 {"_EnvGlossy", row.vehicle_pbr_param3},
                                                 {"_EnvSmoothAdd", row.vehicle_pbr_param5}};
  for (const auto& [id, value] : values)
    if (value != 0) properties.Set(id, value);
  if (row.vehicle_pbr_param4 != 0) properties.Set("_EnvSmooth", engine::Clamp(row.vehicle_pbr_param4, 0.f, 5.f));
}

}  // namespace

VehicleMaterials::VehicleMaterials(std::span<const Ref<engine::Node>> objects, const VehicleBase& vehicle)
    : vehicle_(&vehicle) {
  std::vector<Ref<engine::Renderer>> renderers;
  for (const auto& object : objects) object->Collect(renderers, engine::Include::All);
  std::map<const Material*, std::shared_ptr<Material>> copies;  // only for look-up: the order of addresses is random
  for (const auto& renderer : renderers)
    for (std::shared_ptr<Material>& material : renderer->materials) {
      if (!material || dynamic_cast<engine::ParticleSystem*>(renderer.get())) continue;
      // Renderers that share a material go on sharing its copy, so each material is changed once,
      // not once per renderer.
      std::shared_ptr<Material>& copy = copies[material.get()];
      if (!copy) {
        copy = std::make_shared<Material>(*material);
        copy->properties.Set("_HLightFactor", EnvorimentSetter::GetVehicleHLightFactor());
        Switch(*copy, "VEHICLE_DECAL_GLASS", IsGlass(*copy));
        if (const StdVehicle* row = vehicle.Data().StdVehicle()) ApplyFinish(*copy, *row);
        materials_.push_back(copy);
        // Read after ApplyFinish, so that the value includes the row's; Paint returns to it.
        // Whether it is a track must be noted now, because the night outline replaces the shader
        // name that tells it.
        own_.push_back({.cubeness = copy->properties.Float("_Cubeness", kUsualShine),
                        .track = Contains(copy->shader, "VehicleTrack")});
      }
      material = copy;
    }
  for (const auto& object : objects)
    if (const auto textures = object->Get<ABMaterialTextureDesc>())
      textures->FollowQuality(materials_, !vehicle.ArenaVehicle());
  // Parts may be loaded after the vehicle was damaged or destroyed.
  UpdateDamageTexture(float(vehicle.GetHP()) / float(vehicle.GetMaxHp()));
  if (vehicle.IsDie()) ShowDeath();
}

// Whether the player looks at this vehicle: in a battle if the camera follows it, elsewhere always.
bool VehicleMaterials::IsFine() const { return vehicle_->IsCameraFocused() || !vehicle_->ArenaVehicle(); }

void VehicleMaterials::SetFloat(PropertyId id, float value) {
  for (const auto& material : materials_) material->properties.Set(id, value);
}

// The usual outline leaves out the tracks; the one that fills the vehicle at night doesn't.
std::string_view VehicleMaterials::ShaderOf(bool track) const {
  // Tracks therefore keep their track shader under the usual and the golden outline.
  if (!outline_.empty() && (!track || outline_ == kOutlineAtNight)) return outline_;
  return track ? IsFine() ? kTrack : kTrackFar : IsFine() ? kHull : kHullFar;
}

void VehicleMaterials::UpdateMaterialSpec(EVehicleViewLOD lod) {
  const bool focused = vehicle_->IsCameraFocused();
  // A focused vehicle shines at any quality and distance; others do so only at high quality and
  // ViewLOD_0.
  const bool spec = focused || (GameSetting::Quality() == EQuality_High && lod == ViewLOD_0);
  for (std::size_t i = 0; i < materials_.size(); ++i) {
    Material& material = *materials_[i];
    // Each shader that ShaderOf returns contains this text, so a material is still recognised
    // after a change. Materials with other shaders keep them.
    if (!Contains(material.shader, "TarskWar/Vehicle")) continue;
    Switch(material, "VEHICLE_SPEC_ENABLED", spec);
    Switch(material, "VEHICLE_HIGH_QUALITY_ENABLED", IsFine());
    ShowRelief(material);
    material.shader = ShaderOf(own_[i].track);
  }
}

void VehicleMaterials::Outline(bool on, engine::Color color) {
  SetOutline(on, NightfVisionSetter::IsNightfVisionScene() ? kOutlineAtNight : kOutline, color);
}
void VehicleMaterials::KeepOutline(bool on) { SetOutline(on, kKeptOutline, kGold); }

void VehicleMaterials::SetOutline(bool on, std::string_view look, engine::Color color) {
  if (!on && outline_.empty()) return;
  // Set before the loop, since ShaderOf reads it. It is only a view, so the text must outlive it,
  // as the constants passed here do.
  outline_ = on ? look : "";
  for (std::size_t i = 0; i < materials_.size(); ++i) {
    Material& material = *materials_[i];
    if (Contains(material.shader, "TarskWar/Vehicle")) material.shader = ShaderOf(own_[i].track);
    material.properties.Set("_AimColor", on ? Vec4{1, 1, 1, 1} : Vec4{0, 0, 0, 1});
    material.properties.Set("_OutlineColor", Vec4{color.r, color.g, color.b, color.a});
  }
}

void VehicleMaterials::Paint(const Coat& coat) {
  for (std::size_t i = 0; i < materials_.size(); ++i) {
    const auto& material = materials_[i];
    if (IsGlass(*material) || Contains(material->name, "_d_wheel")) continue;
    engine::Properties& properties = material->properties;
    auto& [covered, cubeness, track] = own_[i];
    // Saved only for the first replacement. If one surface paint follows another, the texture
    // found here belongs to the earlier paint and must not pass for the material's own.
    if (coat.surface && !covered) covered = properties.Picture("_MainTex");
    // Without a new surface, the saved one is put back and forgotten, so that the next paint saves
    // it again. If none was saved, _MainTex isn't touched.
    if (const auto surface = coat.surface ? coat.surface : std::exchange(covered, nullptr))
      properties.Set("_MainTex", surface);
    properties.Set("_BumpMap", coat.relief);
    // Looks at the _BumpMap set just before, so the order matters.
    ShowRelief(*material);
    properties.Set("_DecalTex", coat.picture);
    properties.Set("_DecalTex_ST", coat.place);
    properties.Set("_ArmorUVTile", coat.partScale);
    properties.Set("_DecalAlpha", engine::Clamp01(coat.alpha));
    properties.Set("_DecalEmission", coat.emission);
    properties.Set("_DecalLut", coat.albedoAlpha);
    properties.Set("_DecalFlashTex", coat.flash);
    properties.Set("_DecalFlashDir", coat.flashWay);
    // Less than 0.01 counts as not given, and the material returns to its value from before any
    // paint.
    properties.Set("_Cubeness", coat.cubeness >= 0.01f ? coat.cubeness : cubeness);
    Switch(*material, "VEHICLE_DECAL_ENABLED", bool(coat.picture));
    // An empty coat switches off both keywords, which is how a paint is taken off.
    Switch(*material, "VEHICLE_DECAL_ANIM_ENABLED", coat.picture && coat.animated);
  }
}

// ---- damage

void VehicleMaterials::UpdateDamageTexture(float share) {
  constexpr float kUnhurt = 0.8f;  // from here on, the formula below shows nothing
  // Above half, damage is hidden: 0.8 gives 1 - 1.25 * 0.8 = 0. At exactly 0.5 it appears at once
  // with 0.375.
  if (share > 0.5f) share = kUnhurt;
  // Skips changes too small to see. A share of about zero is let through, because the cached value
  // is 0 at first and after ShowRelive, and the comparison would drop it.
  if (share > 0.001f && std::abs(cachedHpFactor_ - share) < 0.01f) return;
  cachedHpFactor_ = share;
  // A share of 0.2 gives 0.75; 0.1 would give 0.875 and is limited to 0.8.
  SetFloat("_DamageAlpha", engine::Clamp(1 - 1.25f * share, 0.f, 0.8f));
}

void VehicleMaterials::ShowDeath() {
  cachedDamageTexOffset_ = cachedDamageTexOffset_ + engine::Vec2{0.17f, -0.11f};
  SetFloat("_Darkness", 0.62f);
  SetFloat("_Shadow", 1);
  for (const auto& material : materials_)
    material->properties.Set("_DamageTex_ST", Vec4{2, 2, cachedDamageTexOffset_.x, cachedDamageTexOffset_.y});
}

void VehicleMaterials::ShowRelive() {
  // Makes the next update count. If 0.3 were still cached, a new share of 0.3 would be skipped and
  // _DamageAlpha would stay at 0.
  cachedHpFactor_ = 0;
  SetFloat("_Darkness", 1);
  SetFloat("_Shadow", 0.3f);
  SetFloat("_DamageAlpha", 0);
}
