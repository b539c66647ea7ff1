#pragma once

#include "battle/visual/VehicleEquipmentVisual.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <memory>
#include <optional>
#include <vector>

class VehicleBase;
struct StdEquip;
struct StdEquipSlot;

// From what a vehicle makes one part.
struct VehicleEquipInfo {
  int ServerSlotIndex = 0;
  const StdEquip* Equip = nullptr;
  const StdEquipSlot* EquipSlot = nullptr;
  std::optional<PROTO_ARENA_LOGIC::TWEAPON_INFO> EquipInfo = {};  // the server's record; none: a default part
  int HP = 1;
  std::vector<PROTO_ARENA_LOGIC::TProp> VehicleProps = {};  // those of the vehicle itself
};

// A part mounted on a vehicle: a gun, or a plate of armour. Its model hangs on one or more nodes of the vehicle's.
class VehicleEquipment : public Tracked {
public:
  VehicleEquipment(VehicleBase& vehicle, const VehicleEquipInfo& info);

  int GetHP() const { return hp_; }
  int GetMaxHP() const { return maxHP_; }
  void SetHp(int HP) { hp_ = std::max(HP, 0); }
  void SetMaxHp(int MaxHp) { maxHP_ = std::max(MaxHp, 1); }
  bool CanFire() const;
  bool bCanFire = true, OnlyRocketFireSign = false;  // the second stops all but rockets

  EVehicleEquipmentType EquipmentType() const;
  const StdEquip& EquipData() const { return *equip_; }
  const StdEquipSlot& EquipSlotData() const { return *slot_; }
  VehicleBase& Vehicle() const { return *vehicle_; }
  const int SlotServerIndex;  // its number for the server
  int ServerSyncID = 0;

  virtual void UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>&) {}
  VehicleEquipmentVisual* EquipmentVisual() const { return visual_.get(); }  // null until its model is loaded

  // Loads the model of this name. `done` is called with true when it is mounted, or false on failure.
  void LoadModel(const std::string& EquipRes, TFunctionCallback<bool> done);

protected:
  virtual std::vector<Ref<engine::Node>> Mounts() const;  // on which its models hang, one on each
  virtual std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) = 0;

private:
  struct Loading {
    std::string path;
    std::vector<Ref<engine::Node>> objects;
    std::size_t left;  // how many are still missing
    TFunctionCallback<bool> done;
  };
  void OnModel(Loading& loading, const Ref<engine::Node>& mount, const Ref<engine::Node>& object);

  const StdEquip* equip_;
  const StdEquipSlot* slot_;
  Ref<VehicleBase> vehicle_;
  int hp_, maxHP_;
  std::unique_ptr<VehicleEquipmentVisual> visual_;
};
