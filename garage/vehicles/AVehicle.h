#pragma once

#include "garage/vehicles/VehicleBasePart.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/RankUp.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/enums.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct StdEquipSlot;
struct StdVehicle;

// A vehicle in the lobby: its row, and the server's data if it is the player's. `VehicleDatas::Of` has one of each.
class AVehicle {
public:
  using Record = PROTO_VEHICLE::stVehicle;
  // Without a record, that of the player's own vehicle with this id, if they have it.
  explicit AVehicle(std::uint32_t id, std::optional<Record> record = {});

  const StdVehicle* VehicleData() const { return row_; }  // null for an id without row
  int Id() const;                                         // of the row; 0 without one
  EVehicleType VehicleType() const;
  const std::optional<Record>& ServerDataVehicle() const { return record_; }
  void SetServerDataVehicle(std::optional<Record> record);
  bool IsOwn() const { return record_ && record_->IsGet; }
  bool IsBattleList() const { return record_ && record_->IsBattleList; }  // they may take it into battle

  int CurRank = 0;              // 0: not owned
  bool VehicleTimeOut = false;  // it was lent, and the time is over
  bool VehicleUseing = false;   // it is in a battle

  // Its slots, by their number on the vehicle: for weapons and armour, and for advance parts.
  const std::vector<const StdEquipSlot*>& EquipList() const { return slots_; }
  const std::vector<const StdEquipSlot*>& AdPartList() const { return advanceSlots_; }
  bool EquipSlotIsUnlock(int weaponType) const;
  int GetVehicleBulletUnlockRank() const;                    // the rank from which it has special ammunition; 0: never
  std::vector<const StdEquipSlot*> NextUnLockEquip() const;  // the slots that its next rank opens

  // What is mounted; in slots that open later the first weapon.
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> MountedWeapons() const;
  // The weapons that it comes with, or, with FullRank, those of slots that open later too.
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> GetProtoDefaultWeaponInfo(bool FullRank) const;
  std::vector<std::uint32_t> PaintIds;  // StdPaint
  bool UsePaintStyle = true,
       UsePaintTheme = true;  // the player's switches: weapons show their own paints, the vehicle its theme

  std::array<VehicleBasePart, 4> BasePartList;
  void UpdateVehicleBasePart();  // the server has new ranks of parts
  bool VehicleIsNeedItem(std::uint32_t itemId) const;

  // All that makes it strong, at its rank or at another one. One that the player doesn't own is as it would be once
  // they had it: from the factory, with their crew.
  VehicleSetup Setup(int rank = 0) const;
  std::optional<VehicleSetup> SharedSetup;  // another player's vehicle, from their data

  float GradeScore() const { return score_; }  // to compare vehicles by; one decimal
  void GetVehicleScore(bool fullLev);          // reckons it again: at its rank, or at the highest

  // ---- what can be done with it now (VehicleConditions.cpp). Screens offer it, the server decides
  bool IsResearchOpen() const;                  // they haven't got it, and their military rank opens its research
  RankUp NextRank() const;                      // of one that they haven't got: its research
  std::optional<Items> RankPrice() const;       // of that rank alone; of one that is sold for gold, its price
  int PercentOff() const;                       // of its price in gold, this week
  bool VehicleRankLevIsUpgrade() const;         // one of its parts can be raised, or it can itself
  bool VehicleRankLevAllContionEnough() const;  // it can itself
  bool IsVehicleReward() const;                 // its battles have a bonus
  bool CanStudy() const;

  // At its highest rank it can be converted to another one: StdVehicleSkill defines which, and the price.
  bool VehicleISRemould() const;
  bool ExpendEnough() const;
  bool CanRemould() const { return VehicleISRemould() && ExpendEnough(); }
  bool IsRemouldVehicle() const;  // it has come about that way
  std::string RemouldBtnName() const;
  std::string GetCanRemouldTypeStr() const;
  std::string GetRemouldSucessParticleName() const;

private:
  const StdVehicle* row_;
  std::optional<Record> record_;
  std::vector<const StdEquipSlot*> slots_, advanceSlots_;
  float score_ = 0;
};
