#pragma once

#include "battle/vehicle/AIMainNode.h"
#include "tables/enums.h"

class BattleSkillBase;

// How vehicles choose targets and fight. Shots and mines are requested from the server; this client, too, fires only
// when the server's action arrives.

struct AIWeaponProbility {
  EVehicleEquipmentType EquipType = EVehicleEquipmentType::Equipment_None;
  int probility = 100;  // weight, compared with the other weapons
  static void Describe(auto& v) {
    v("EquipType", &AIWeaponProbility::EquipType);
    v("probility", &AIWeaponProbility::probility);
  }
};

// Fires at the aimed target, or at "TargetPos" if there is none, with a weapon that is ready and can be raised or
// lowered far enough. Keeps using the same weapon as long as possible.
struct AIArmsAttack final : AINodeBase {
  static constexpr Ports kPorts{.vars = {"TargetPos"}};
  EVehicleEquipmentType EquipType = EVehicleEquipmentType::Equipment_None;  // only these weapons
  bool bEnableFireScale = true;                                             // shots scatter
  std::vector<AIWeaponProbility> AIWeaponProbilityList;                     // empty: all weapons are as likely
  static void Describe(auto& v) {
    v("EquipType", &AIArmsAttack::EquipType);
    v("bEnableFireScale", &AIArmsAttack::bEnableFireScale);
    v("AIWeaponProbilityList", &AIArmsAttack::AIWeaponProbilityList);
  }
  void Activated() override;

private:
  using Skills = std::vector<BattleSkillBase*>;
  BattleSkillBase* Choose(engine::Vec3 at) const;
  BattleSkillBase* ChooseByWeight(const Skills& ready) const;
  void Fire(BattleSkillBase& skill, engine::Vec3 at) const;

  int mLastUseSkill = -1;  // id of the last skill
};

// Reloads empty weapons after their reload time. Without this node, a vehicle fires only one magazine.
struct AIArmsReloadUpdate final : AINodeBase {
  void Activated() override;
};

struct AICastSpecialSkill final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{
      .in = {"In", "ResetNoOut"}, .out = {"Success", "Failed"}, .vars = {"TargetPos", "SkillID"}};
  int SkillId = -1;  // of the skill, or of the science that grants it
  static void Describe(auto& v) {
    v("bUseOnce", &AICastSpecialSkill::bUseOnce);
    v("SkillId", &AICastSpecialSkill::SkillId);
  }
  void Activated() override;
};

// Searches for the nearest vehicle of a kind. Kinds are seen from the player's side, whichever side this vehicle is on:
// `AI` are the player's enemies, `AIPlayer` their computer-controlled teammates, `Player` human players.
struct AIDetectTarget final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Success", "Failed"}, .vars = {"TargetId"}};
  enum class EDetectType : std::int32_t { AI, AIPlayer, Player };
  EVehicleType VehicleType = EVehicleType::Vehicle_None;  // none: any
  EDetectType DetectType = EDetectType::AI;
  int VehicleId = -1;              // preferred target
  bool bUseRealDetect = true;      // only those that the player sees
  bool bInSight = false;           // only those that no ground hides from this vehicle
  int mCustomDetectDistance = -1;  // tenths of a metre; -1: any
  int ChangeTargetGate = 1500;     // ms for which it keeps its target
  bool bNotChangeUntilTheTargetDie = false;
  static void Describe(auto& v) {
    v("VehicleType", &AIDetectTarget::VehicleType);
    v("DetectType", &AIDetectTarget::DetectType);
    v("VehicleId", &AIDetectTarget::VehicleId);
    v("bUseRealDetect", &AIDetectTarget::bUseRealDetect);
    v("bInSight", &AIDetectTarget::bInSight);
    v("mCustomDetectDistance", &AIDetectTarget::mCustomDetectDistance);
    v("ChangeTargetGate", &AIDetectTarget::ChangeTargetGate);
    v("bNotChangeUntilTheTargetDie", &AIDetectTarget::bNotChangeUntilTheTargetDie);
  }
  void Activated() override;

private:
  VehicleBase* GetDetectTarget() const;
  bool IsCanBeDetect(const VehicleBase& candidate) const;

  double mLastDetectTargetGate = 0;  // s; when it found its target
};

// Aims at a vehicle. Activates no output if the vehicle is missing or destroyed.
struct AISetCurrentTarget final : AINodeBase {
  static constexpr Ports kPorts{.vars = {"TargetId"}};
  void Activated() override;
};

// The enemy that the player aims at.
struct AIGetPlayerTargetID final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Success", "Failed"}, .vars = {"TargetId"}};
  static void Describe(auto& v) { v("bUseOnce", &AIGetPlayerTargetID::bUseOnce); }
  void Activated() override;
};
