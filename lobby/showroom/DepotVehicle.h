#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "lobby/showroom/DepotVehicleVisual.h"
#include "state/garage/vehicles/AVehicle.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

class DepotCameraFollow;

// A vehicle that is only displayed: in the hall, or inside a screen. It has the model, paint and weapons of a vehicle
// in battle. Its model loads some frames later, and is destroyed with this object.
class DepotVehicle final : public VehicleBase {
public:
  using Loaded = Callback<void(Ref<DepotVehicle>)>;
  struct Plan {
    std::shared_ptr<AVehicle> Vehicle;      // one that has a row
    VehicleParts::Weapons EquipInfos = {};  // none: the first weapons of its slots
    // Parent of a preview; null: the vehicle is placed on the hall's stand.
    Ref<engine::Node> Root = {};
    bool Circled = false;                                   // a preview, too, has the lobby's camera around it
    std::optional<std::vector<std::uint32_t>> Paints = {};  // tried on; none: what it wears
    Loaded OnVehicleLoadedCallback = {};                    // called once: everything is loaded, or can't be loaded
  };
  explicit DepotVehicle(const Plan& plan);
  ~DepotVehicle() override;

  std::shared_ptr<AVehicle> Vehicle;
  // Its rotation in degrees, and its offset in metres from the middle of the stand. Changes are visible in the next
  // frame.
  float BodyAngle = 155, TurretAngle = 155, TurretYawAngle = 2.5f;
  float VehicleHeightOffset = 0, VehicleZOffset = 0;
  engine::Vec3 Place;  // more of that, in any direction

  void Update(float DeltaTime) override;  // its model calls it each frame
  DepotVehicleVisual* GetVehicleVisual() const override { return vehicleVisual_.get(); }
  bool ArenaVehicle() const override { return false; }
  bool IsGone() const { return VehicleResLoadFinished && !vehicleVisual_->GetGameObject(); }  // with its scene

  void Show(bool shown);  // with the objects beside it
  // Shows the weapons of the slots that a vehicle of this rank has unlocked; -1: its own rank. Newly unlocked ones
  // appear after a while.
  void SetVehicleEquipStateWhenRecyle(int vehiclerank);
  void OnHideArmorChanged();                // the player's option
  void SetVehicleArmorIsShow(bool hidden);  // the skirts along its sides
  // The camera flies to it, and it gets an outline. None: the camera circles again.
  void CameraAimEquipment(const std::shared_ptr<VehicleEquipment>& Equip);
  // Other weapons on the same vehicle. Those in `changed` (StdEquipSlot) get a golden outline, as all that is new.
  void ChangeVehicleEquippents(const VehicleParts::Weapons& EquipInfos, std::vector<std::int64_t> changed);
  void KeepOutlines(bool on);        // of new weapons; off: the player has seen them
  void HideAmmunition(bool hidden);  // beside it, while a ring of lamps stands there

  // Applies these rows of StdPaint. False if they need other models: the vehicle then has to be rebuilt.
  bool PutOn(std::span<const std::uint32_t> paints);
  // Shows where paints of this kind are: the weapons get an outline, and the camera flies to what it can't see from
  // afar. If the vehicle is still loading, this happens afterwards.
  void ShowPlaceOf(const StdPaint* paint, EPaintType kind);

private:
  void OnModel(Ref<engine::Node> model, const Plan& plan);
  void OnMounted(VehicleEquipment& part) override;
  void WearPaints();
  void MountWeapons(const VehicleParts::Weapons& infos);
  void Finish();
  void ShowAmmunition(bool shown);

  const bool preview_;
  std::unique_ptr<DepotVehicleVisual> vehicleVisual_;
  std::unique_ptr<DepotCameraFollow> camera_;  // in the hall
  Loaded loaded_;
  bool finished_ = false, ammunition_ = false, hidesAmmunition_ = false;
  std::vector<std::int64_t> new_;  // slots
  VehicleParts::Weapons chosen_;   // instead of the plan's, since it was made
  std::int64_t aimed_ = 0;         // the slot that the camera looks at; 0: none
  int rank_ = 0;                   // whose parts are shown; 0: none yet
  std::vector<std::uint32_t> paints_;
  std::string model_;
  const StdPaint* placePaint_ = nullptr;  // what ShowPlaceOf shows; EPaintType::Paint: nothing
  EPaintType placeKind_ = EPaintType::Paint;
};
