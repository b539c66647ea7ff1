#pragma once

#include "battle/visual/VehicleMaterials.h"

class VehicleVisual;

// Decorations of a vehicle besides its paint: a picture on its sides, a flag, a mascot. The model's nodes "decal…",
// "flag_p" and "lucky" are their places; a model without them has none.
class Decorations : public Tracked {
public:
  using Texture = std::shared_ptr<const engine::Texture>;
  explicit Decorations(VehicleVisual& visual) : visual_(visual) {}

  // Null removes it.
  void AppliqueVehicle(const Texture& picture);
  void FlagVehicle(const Texture& picture);
  void MascotVehicle(const Ref<engine::Node>& mascot);

  void Show(bool shown);         // with the vehicle
  void Update(float DeltaTime);  // the flag waves, and what has rotors turns them
  void UpdateDamageTexture(float share);
  void ShowDeath();
  void ShowRelive();

private:
  // An object with its own look.
  struct Thing {
    Ref<engine::Node> node;
    VehicleMaterials materials;
  };
  Thing Attach(const Ref<engine::Node>& node, const char* place) const;
  static void Clear(Thing& thing);
  void PaintFlag();
  void ShadeApplique(bool wreck);

  VehicleVisual& visual_;
  Thing flag_, mascot_;
  Texture flagPicture_;
  bool flagLoads_ = false, shown_ = true;
  std::vector<Ref<engine::Node>> rotors_;
  Ref<engine::Node> cloth_;
  float waved_ = 0;  // s
};
