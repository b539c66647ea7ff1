#pragma once

#include "battle/arena/SpecialBattle.h"
#include "battle/vehicle/AIMainNode.h"
#include "tables/enums.h"

// What a vehicle's graph can ask of the battle, and waits for.

// Whether the vehicle was just hit, and by which vehicle. Reading a hit clears it: of several such nodes, only the
// first one gets it.
struct AIBeAttacked final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Yes", "No"}, .vars = {"TargetId"}};
  float EffectiveTimeGate = 1;  // s for which a hit counts
  bool IsDisbaledEffectiveTimeGate = false;
  static void Describe(auto& v) {
    v("EffectiveTimeGate", &AIBeAttacked::EffectiveTimeGate);
    v("bUseOnce", &AIBeAttacked::bUseOnce);
    v("IsDisbaledEffectiveTimeGate", &AIBeAttacked::IsDisbaledEffectiveTimeGate);
  }
  void Activated() override;
};

// Activates its output once each time a vehicle is destroyed: the aimed target, or one that is selected by `VehicleID`
// and kind. Kinds are those of AIDetectTarget.
struct AIObjectIsDie final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .vars = {"VehicleID"}};
  enum class EDieType : std::int32_t { AI, AIPlayer, Player, CurrentTarget };
  int VehicleID = -1;
  EDieType EType = EDieType::Player;
  static void Describe(auto& v) {
    v("VehicleID", &AIObjectIsDie::VehicleID);
    v("EType", &AIObjectIsDie::EType);
    v("bUseOnce", &AIObjectIsDie::bUseOnce);
  }
  void Activated() override;

private:
  enum class Sight { Nobody, Alive, Dead };
  Sight LookAtTarget();
  Sight LookAtListed();

  int curTargetId_ = -1, curVehicleId_ = -1;  // the watched target, and its kind of vehicle
  bool dieOutPutOver_ = false;                // its destruction was reported
};

// Announces this vehicle as the objective of a tower's floor, such as a leader who appears late.
struct AIBossBirth final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}};
  EPataBattleMode bType = EPataBattleMode::Boss;  // of the floors that it is meant for
  AIBossBirth() { bUseOnce = true; }
  static void Describe(auto& v) {
    v("bType", &AIBossBirth::bType);
    v("bUseOnce", &AIBossBirth::bUseOnce);
  }
  void Activated() override;
};

struct AIGetAtribute final : AINodeBase {
  static constexpr Ports kPorts{.vars = {"TargetId", "Result"}, .bAutoActivateOuputLinks = true};
  enum class EAtributeType : std::int32_t { HP };
  enum class EValueType : std::int32_t { Max = 1, Current };
  EAtributeType AtributeType = EAtributeType::HP;
  EValueType VType = EValueType::Max;
  static void Describe(auto& v) {
    v("AtributeType", &AIGetAtribute::AtributeType);
    v("VType", &AIGetAtribute::VType);
  }
  void Activated() override;
};

struct AIHasSpecialBuff final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}};
  int StdBattleEffectID = 0;  // the buff
  static void Describe(auto& v) { v("StdBattleEffectID", &AIHasSpecialBuff::StdBattleEffectID); }
  void Activated() override;
};

// Whether a weapon reaches the aimed target, or "TargetPos".
struct AIIsTargetInDistance final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}, .vars = {"TargetPos"}};
  EVehicleEquipmentType EquipType = EVehicleEquipmentType::Equipment_None;  // only weapons of this kind
  bool bUseMinDistance = false;                                             // true: all weapons
  static void Describe(auto& v) {
    v("EquipType", &AIIsTargetInDistance::EquipType);
    v("bUseMinDistance", &AIIsTargetInDistance::bUseMinDistance);
  }
  void Activated() override;
};

// Whether the main gun needs long enough to reload that the vehicle can take cover.
struct AIIsLoading final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}};
  float GateTime = 1200;  // ms
  static void Describe(auto& v) { v("GateTime", &AIIsLoading::GateTime); }
  void Activated() override;
};

// Measures the time of the frames in which it runs. After the gate time it activates its output in every frame, or with
// `bAutoReset` restarts.
struct AITimer final : AINodeBase {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Over Gate", "Time Counting"}, .vars = {"Time"}};
  bool bAutoReset = false;
  float GateTime = 1000;  // ms
  bool IsRandomGateTime = false;
  float MinRandomGateTime = 100, MaxRandomGateTime = 2000;
  static void Describe(auto& v) {
    v("bAutoReset", &AITimer::bAutoReset);
    v("GateTime", &AITimer::GateTime);
    v("IsRandomGateTime", &AITimer::IsRandomGateTime);
    v("MinRandomGateTime", &AITimer::MinRandomGateTime);
    v("MaxRandomGateTime", &AITimer::MaxRandomGateTime);
  }
  void Activated() override;

private:
  void Reset() {
    timeCounter_ = 0;
    randomGateTime_ = -1;
  }
  float timeCounter_ = 0;      // s
  float randomGateTime_ = -1;  // ms; -1: not drawn yet
};

struct AISetModelScale final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.bAutoActivateOuputLinks = true};
  float ScaleAmount = 1;
  static void Describe(auto& v) {
    v("ScaleAmount", &AISetModelScale::ScaleAmount);
    v("bUseOnce", &AISetModelScale::bUseOnce);
  }
  void Activated() override;
};

// These only pass impulses on.
struct AIOpenWeaked final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNotOut"}};
  AIOpenWeaked() { bUseOnce = true; }
  int WeakedIndex = -1;
  float WeakedCritVal = 2;
  std::string particleName;
  static void Describe(auto& v) {
    v("WeakedIndex", &AIOpenWeaked::WeakedIndex);
    v("WeakedCritVal", &AIOpenWeaked::WeakedCritVal);
    v("particleName", &AIOpenWeaked::particleName);
    v("bUseOnce", &AIOpenWeaked::bUseOnce);
  }
  void Activated() override {
    if (!HasImpulse(1)) ActiveOutputLink(0);
  }
};
struct AICloseWeaked final : AINodeBase {
  static constexpr Ports kPorts{.bAutoActivateOuputLinks = true};
};
