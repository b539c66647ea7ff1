#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/RankUp.h"
#include "rules/growth/VehicleSetup.h"
#include "state/garage/vehicles/VehicleBasePart.h"
#include "tables/enums.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct StdEquipSlot;
struct StdVehicle;

// A vehicle in the lobby: its row, and the server's data if the player owns it.
// `VehicleDatas::Of` returns the shared object of each vehicle.
class AVehicle {
public:
  using Record = PROTO_VEHICLE::stVehicle;
  // Without a record it uses the data of the player's own vehicle with this ID, if there is one.
  explicit AVehicle(std::uint32_t id, std::optional<Record> record = {});

  const StdVehicle* VehicleData() const { return row_; }  // null for an id without row
  int Id() const;                                         // ID of the row; 0 if there is none
  EVehicleType VehicleType() const;
  const std::optional<Record>& ServerDataVehicle() const { return record_; }
  void SetServerDataVehicle(std::optional<Record> record);
  bool IsOwn() const { return record_ && record_->IsGet; }
  bool IsBattleList() const { return record_ && record_->IsBattleList; }  // in the list of vehicles for battles

  int CurRank = 0;              // 0: not owned
  bool VehicleTimeOut = false;  // the vehicle was lent, and has expired
  bool VehicleUseing = false;   // it is in a battle

  // The vehicle's slots, by number: for weapons and armour, and for advance parts.
  const std::vector<const StdEquipSlot*>& EquipList() const { return slots_; }
  const std::vector<const StdEquipSlot*>& AdPartList() const { return advanceSlots_; }
  bool EquipSlotIsUnlock(int weaponType) const;
  int GetVehicleBulletUnlockRank() const;                    // the rank from which it has special ammunition; 0: never
  std::vector<const StdEquipSlot*> NextUnLockEquip() const;  // the slots that the next rank unlocks

  // The mounted weapons. Locked slots have their default weapon.
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> MountedWeapons() const;
  // The default weapons; with FullRank also those of slots that later ranks unlock.
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> GetProtoDefaultWeaponInfo(bool FullRank) const;
  std::vector<std::uint32_t> PaintIds;  // StdPaint
  bool UsePaintStyle = true,
       UsePaintTheme = true;  // the player's switches: weapons show their own paints, the vehicle its theme

  std::array<VehicleBasePart, 4> BasePartList;
  void UpdateVehicleBasePart();  // the server has new ranks of parts
  bool VehicleIsNeedItem(std::uint32_t itemId) const;

  // Everything that determines the vehicle's strength, at its current rank or another one. A vehicle that the player
  // doesn't own gets the factory's equipment and the player's crew.
  VehicleSetup Setup(int rank = 0) const;
  std::optional<VehicleSetup> SharedSetup;  // set for another player's vehicle

  float GradeScore() const { return score_; }  // for comparing vehicles, with one decimal
  void GetVehicleScore(bool fullLev);          // updates the score, for the current or the highest rank

  // ---- possible actions (VehicleConditions.cpp). Screens use them for their buttons, the server decides
  bool IsResearchOpen() const;  // the player doesn't own the vehicle, and their military rank unlocks its research
  RankUp NextRank() const;      // for vehicles that the player doesn't own: the research
  // without parts; for vehicles that are sold for gold, the price of the vehicle
  std::optional<Items> RankPrice() const;
  int PercentOff() const;                       // this week's discount on the price in gold
  bool VehicleRankLevIsUpgrade() const;         // one of the parts or the vehicle itself can be raised
  bool VehicleRankLevAllContionEnough() const;  // the vehicle itself can get its next rank
  bool IsVehicleReward() const;                 // battles with this vehicle have a bonus
  bool CanStudy() const;

  // At its highest rank it can be converted to another one: StdVehicleSkill defines which, and the price.
  bool VehicleISRemould() const;
  Items RemouldPrice() const;     // empty: it is free
  bool CanRemould() const;        // now: the player's rank has unlocked it, too
  bool IsRemouldVehicle() const;  // the vehicle is the result of such a conversion
  std::string RemouldBtnName() const;
  std::string GetCanRemouldTypeStr() const;
  std::string GetRemouldSucessParticleName() const;

private:
  const StdVehicle* row_;
  std::optional<Record> record_;
  std::vector<const StdEquipSlot*> slots_, advanceSlots_;
  float score_ = 0;
};
