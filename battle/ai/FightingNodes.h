#pragma once

#include "battle/ai/AIMainNode.h"
#include "tables/enums.h"

class BattleSkillBase;

// Whom a vehicle fights, and how. Shots and mines are asked of the server, and this client too fires only when they
// come back.

struct AIWeaponProbility {
  EVehicleEquipmentType EquipType = EVehicleEquipmentType::Equipment_None;
  int probility = 100;  // against the others'
  static void Describe(auto& v) {
    v("EquipType", &AIWeaponProbility::EquipType);
    v("probility", &AIWeaponProbility::probility);
  }
};

// Fires at the aimed target, or without one at "TargetPos", with a weapon that is ready and reaches so high. It keeps
// to one weapon as long as it can.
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

  int mLastUseSkill = -1;  // its id
};

// Fills empty weapons once their time has come. Without it a vehicle fires one magazine.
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

// Looks for the nearest vehicle of a kind. Kinds are named from the player's side, whichever side this vehicle is on:
// `AI` are their enemies, `AIPlayer` the driven ones among their friends, `Player` the people there.
struct AIDetectTarget final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Success", "Failed"}, .vars = {"TargetId"}};
  enum class EDetectType : std::int32_t { AI, AIPlayer, Player };
  EVehicleType VehicleType = EVehicleType::Vehicle_None;  // none: any
  EDetectType DetectType = EDetectType::AI;
  int VehicleId = -1;              // this one first
  bool bUseRealDetect = true;      // only those that the player sees
  int mCustomDetectDistance = -1;  // tenths of a metre; -1: any
  int ChangeTargetGate = 1500;     // ms for which it keeps to a target
  bool bNotChangeUntilTheTargetDie = false;
  static void Describe(auto& v) {
    v("VehicleType", &AIDetectTarget::VehicleType);
    v("DetectType", &AIDetectTarget::DetectType);
    v("VehicleId", &AIDetectTarget::VehicleId);
    v("bUseRealDetect", &AIDetectTarget::bUseRealDetect);
    v("mCustomDetectDistance", &AIDetectTarget::mCustomDetectDistance);
    v("ChangeTargetGate", &AIDetectTarget::ChangeTargetGate);
    v("bNotChangeUntilTheTargetDie", &AIDetectTarget::bNotChangeUntilTheTargetDie);
  }
  void Activated() override;

private:
  VehicleBase* GetDetectTarget() const;
  bool IsCanBeDetect(const VehicleBase& candidate) const;

  double mLastDetectTargetGate = 0;  // when it found one, s
};

// Aims at a vehicle. Ends the chain when that isn't there or dead.
struct AISetCurrentTarget final : AINodeBase {
  static constexpr Ports kPorts{.vars = {"TargetId"}};
  void Activated() override;
};

// The enemy at whom the player aims.
struct AIGetPlayerTargetID final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Success", "Failed"}, .vars = {"TargetId"}};
  static void Describe(auto& v) { v("bUseOnce", &AIGetPlayerTargetID::bUseOnce); }
  void Activated() override;
};
