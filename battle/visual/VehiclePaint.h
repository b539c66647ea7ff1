#pragma once

#include "battle/visual/VehicleMaterials.h"
#include "tables/enums.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>

class VehicleVisual;
struct StdPaint;

// A vehicle's paint: one row of StdPaint of each kind. A theme replaces all others. Otherwise a weapon shows its own
// paint, and parts without one the coat. Models that belong to a theme or a whole suit have their own look, and use
// none of these; flag, picture and mascot are put on every model.
class VehiclePaint : public Tracked {
public:
  explicit VehiclePaint(VehicleVisual& visual) : mVisual(visual) {}

  // The player's switches; they must be set before the model is chosen.
  bool UsePaintStyle = false;                                      // weapons and ammunition show their own paints
  bool UsePaintTheme = false;                                      // themes are shown
  std::string ChooseModel(std::span<const std::uint32_t> paints);  // which one the vehicle needs under these

  // Puts on what is in the list, and takes off all else. What was built without paint gets that of its row back.
  void PaintingVehicle(std::span<const std::uint32_t> paints);

  void OutlinePaintWeapons(const StdPaint& paint, bool Outline);  // the weapons that it is for
  void ResetOutlinePaintWeapons();

  // ---- what the parts ask
  bool IsUsingTheme() const { return UsePaintTheme && Worn(EPaintType::Theme); }
  const StdPaint* GetWeaponPaint(EVehicleEquipmentType kind) const;    // also while a theme covers it
  const StdPaint* ShownOn(EVehicleEquipmentType part) const;           // Equipment_None: on the hull
  void Coat(VehicleMaterials& materials, EVehicleEquipmentType part);  // now, or when the pictures come
  std::string GetWeaponThemeResId(EVehicleEquipmentType kind) const;   // its model; empty: none
  std::string GetPaintMineEffectlRes() const;  // how the vehicle's mines go off; empty: like all others

private:
  // The pictures of one row.
  struct Look {
    VehicleMaterials::Coat coat;
    std::shared_ptr<const engine::Texture> forParts;  // none: the same
    int awaited = 0;
  };
  const StdPaint* Worn(EPaintType kind) const;
  void FlagVehicle(const StdPaint* flag);  // null takes it off
  void AppliqueVehicle(const StdPaint* applique);
  void MascotVehicle(const StdPaint* mascot);
  std::shared_ptr<const Look> LookOf(const StdPaint& row);
  void Repaint();
  void OutlineWeapons(bool Outline);

  VehicleVisual& mVisual;
  std::map<EPaintType, const StdPaint*> mWorn;
  bool mOwnLook = false;  // the model is a theme's or a suit's
  std::map<const StdPaint*, std::shared_ptr<Look>> mLooks;
  EVehicleEquipmentType mOutlinePaintWeaponsType = EVehicleEquipmentType::Equipment_None;
};
