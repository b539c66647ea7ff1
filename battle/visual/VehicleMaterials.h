#pragma once

#include "core/setting/GameQuality.h"
#include "engine/node.h"
#include "engine/render/renderer.h"
#include "scene/GameActor.h"

#include <memory>
#include <span>
#include <string_view>
#include <vector>

class VehicleBase;

// The materials of one vehicle, or of one part on it. The first caller gets copies of the model's materials, which only
// this vehicle uses; paint, damage, outline and destruction change these.
class VehicleMaterials {
public:
  using Material = engine::Material;

  VehicleMaterials() = default;
  VehicleMaterials(std::span<const Ref<engine::Node>> objects, const VehicleBase& vehicle);

  std::span<const std::shared_ptr<Material>> All() const { return materials_; }

  // The vehicle that the player looks at has the better shaders; nearer ones shine.
  void UpdateMaterialSpec(EVehicleViewLOD lod);
  void Outline(bool on, engine::Color color = {1, 0, 0, 0.2f});
  void KeepOutline(bool on);  // a golden outline, for new parts

  struct Coat {
    std::shared_ptr<const engine::Texture> picture;  // none: no paint
    engine::Vec4 place{1, 1, 0, 0};                  // scale and offset of the picture
    float partScale = 0;                             // its scale on weapons and plates; 0: as on the hull
    float alpha = 0, emission = 0, cubeness = 0, albedoAlpha = 0;
    bool animated = false;
    std::shared_ptr<const engine::Texture> flash = {};    // moves over an animated one
    float flashWay = 0;                                   // 0: along the picture's height; 1: along its width
    std::shared_ptr<const engine::Texture> surface = {};  // below the part's own colours, instead of its own one
    std::shared_ptr<const engine::Texture> relief = {};   // its normal map; for high quality
  };
  void Paint(const Coat& coat);

  void UpdateDamageTexture(float share);  // of the hit points that are left: shows from half on
  void ShowDeath();
  void ShowRelive();

private:
  void SetFloat(engine::PropertyId id, float value);
  bool IsFine() const;
  void SetOutline(bool on, std::string_view look, engine::Color color);
  std::string_view ShaderOf(bool track) const;

  const VehicleBase* vehicle_ = nullptr;
  std::vector<std::shared_ptr<Material>> materials_;
  struct Own {
    std::shared_ptr<const engine::Texture> covered;  // the material's surface while a paint replaces it
    float cubeness;                                  // before any paint
    bool track;
  };
  std::vector<Own> own_;      // of each material
  std::string_view outline_;  // its shader; empty: none
  float cachedHpFactor_ = 0;
  engine::Vec2 cachedDamageTexOffset_;  // another place after each death
};
