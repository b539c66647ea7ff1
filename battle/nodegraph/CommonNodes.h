/*
 * Declares general-purpose graph nodes, one struct for each kind. Where a struct has kPorts, it
 * names the inputs, outputs and variable ports, and the position in each list is the number that
 * Activated uses, so names can't be reordered without changing the code. Describe hands the
 * adjustable fields to a visitor under their names. Nodes whose Activated fires an output itself
 * leave bAutoActivateOuputLinks unset; those whose Activated only writes variables set it.
 */
#pragma once

#include "battle/nodegraph/Variables.h"

// Operations for any graph: branches, logic, counters, arithmetic. CommonNodes.cpp describes their effects.

// The three answers of a comparison: A is less than B, equal to it, greater.
inline constexpr PortNames kComparison{"A小于B", "A等于B", "A大于B"};

// Doesn't ask which input was hit: an activation always goes to output 0.
struct NodeKismitHub final : OpBase {
  void Activated() override { ActiveOutputLink(0); }
};

struct NodeProcessBranch final : OpBase {
  static constexpr Ports kPorts{.out = {"Out0", "Out1", "Out2", "Out3", "Out4", "Out5", "Out6", "Out7", "Out8", "Out9"},
                                .bAutoActivateOuputLinks = true};
};

// One of the two outputs fires at each activation, so a chain can continue on False as well.
struct NodeLogicAnd final : OpBase {
  static constexpr Ports kPorts{.out = {"True", "False"}, .vars = {"A", "B"}};
  void Activated() override { ActiveOutputLink(GetVarValueB(0) && GetVarValueB(1) ? 0 : 1); }
};

struct NodeLogicOr final : OpBase {
  static constexpr Ports kPorts{.out = {"True", "False"}, .vars = {"A", "B"}};
  void Activated() override { ActiveOutputLink(GetVarValueB(0) || GetVarValueB(1) ? 0 : 1); }
};

struct NodeVarSwitch final : OpBase {
  static constexpr Ports kPorts{.out = {"true", "false"}, .vars = {"param"}};
  void Activated() override { ActiveOutputLink(GetVarValueB(0) ? 0 : 1); }
};

struct NodeVarSwitchInt final : OpBase {
  // Activated checks the value against the size of this list, so a further case needs only a
  // further name.
  static constexpr Ports kPorts{
      .out = {"case 0", "case 1", "case 2", "case 3", "case 4", "case 5", "case 6", "case 7", "case 8", "case 9"},
      .vars = {"Switcher"}};
  void Activated() override;
};

struct NodeBoolSwitch final : OpBase {
  // Result is both read and written: Reverse flips what the variable holds at that moment, while
  // Open and Close set it regardless.
  static constexpr Ports kPorts{
      .in = {"Open", "Close", "Reverse"}, .vars = {"Result"}, .bAutoActivateOuputLinks = true};
  void Activated() override;
};

struct NodeVariableCompare final : OpBase {
  static constexpr Ports kPorts{.out = kComparison, .vars = {"VA", "VB"}};
  // A linked port replaces the field for good: if the port later stops being valid, the last value
  // read is compared.
  float A = 0, B = 0;  // what isn't linked
  static void Describe(auto& v) {
    v("A", &NodeVariableCompare::A);
    v("B", &NodeVariableCompare::B);
  }
  void Activated() override;
};

// Counts impulses and compares their number with B.
struct NodeCounter final : OpBase {
  // Inc receives the running count A after each activation, resets included; it isn't read as the
  // step.
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = kComparison, .vars = {"Inc"}};
  // A is the running count and also its starting value: with A at 2 and B at 3, the first impulse
  // already gives equal. A reset goes to 0, not back to this start.
  int IncrementAmount = 1, A = 0, B = 1;
  bool bCollectA = false, bCollectB = false;  // NodeCollectCounterValue adds it up
  static void Describe(auto& v) {
    v("IncrementAmount", &NodeCounter::IncrementAmount);
    v("A", &NodeCounter::A);
    v("bCollectA", &NodeCounter::bCollectA);
    v("B", &NodeCounter::B);
    v("bCollectB", &NodeCounter::bCollectB);
  }
  void Activated() override;
};

struct NodeProbability final : OpBase {
  // A valid GetValue replaces Probability, on the same scale of 10000.
  static constexpr Ports kPorts{.out = {"Hit", "Miss"}, .vars = {"GetValue"}};
  int Probability = 0;  // of 10000
  static void Describe(auto& v) { v("Probability", &NodeProbability::Probability); }
  void Activated() override;
};

// Copies a variable, or its own value when that is 0 or isn't linked.
struct NodeVarSet final : OpBase {
  static constexpr Ports kPorts{.vars = {"Src", "Dest"}, .bAutoActivateOuputLinks = true};
  // Decides which ports' type is used and which of the fields below stands in: i, f, b, or Vx, Vy
  // and Vz together. It has to fit the linked variables.
  VariableBase::VariableType VarType = VariableBase::VariableType::Var_Vector;
  int i = 0;
  // True, so that a bool node without a source sets Dest to true.
  bool b = true;
  float f = 0, Vx = 0, Vy = 0, Vz = 0;
  static void Describe(auto& v) {
    v("VarType", &NodeVarSet::VarType);
    v("i", &NodeVarSet::i);
    v("b", &NodeVarSet::b);
    v("f", &NodeVarSet::f);
    v("Vx", &NodeVarSet::Vx);
    v("Vy", &NodeVarSet::Vy);
    v("Vz", &NodeVarSet::Vz);
  }
  void Activated() override;
};

struct NodeVarAritmetic final : UseOnce<OpBase> {
  // No automatic output here: Activated fires output 0 itself, so that ResetNoOut can stay silent.
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .vars = {"A", "B", "Result"}};
  enum class AritmeticType : std::int32_t { Add, Reduce, Product, Division };  // of vectors: dot and cross product
  AritmeticType aritType = AritmeticType::Add;
  // Picks the branch in Activated. Var_Bool has none, so Result then stays untouched.
  VariableBase::VariableType paramType = VariableBase::VariableType::Var_Int;
  static void Describe(auto& v) {
    v("aritType", &NodeVarAritmetic::aritType);
    v("paramType", &NodeVarAritmetic::paramType);
    v("bUseOnce", &NodeVarAritmetic::bUseOnce);
  }
  void Activated() override;
};

struct NodeCreateVector final : OpBase {
  static constexpr Ports kPorts{.vars = {"Dir", "Length", "Result"}, .bAutoActivateOuputLinks = true};
  // X, Y and Z give only the direction, since Activated normalizes them: (0, 0, 5) with a Length
  // of 2 becomes (0, 0, 2). A negative Length turns the vector round. As a member, Length hides
  // engine::Length in this struct's methods, so the function needs its full name there.
  float X = 0, Y = 0, Z = 1, Length = 1;
  static void Describe(auto& v) {
    v("X", &NodeCreateVector::X);
    v("Y", &NodeCreateVector::Y);
    v("Z", &NodeCreateVector::Z);
    v("Length", &NodeCreateVector::Length);
  }
  void Activated() override;
};

struct NodeRandomVec final : UseOnce<OpBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNotOut"}, .vars = {"Result"}, .bAutoActivateOuputLinks = true};
  // Keeps the vector level. It is normalized after y is dropped, so it still has the full length.
  bool bIgnoreY = true;
  float length = 1;
  static void Describe(auto& v) {
    v("bIgnoreY", &NodeRandomVec::bIgnoreY);
    v("length", &NodeRandomVec::length);
    v("bUseOnce", &NodeRandomVec::bUseOnce);
  }
  void Activated() override;
};

struct NodeVecDist final : OpBase {
  static constexpr Ports kPorts{.vars = {"VA", "VB", "Result"}, .bAutoActivateOuputLinks = true};
  // Compares places on the map only: from (0, 0, 0) to (3, 10, 4) the distance is 5, not about
  // 11.2.
  bool bIgnoreY = true;
  static void Describe(auto& v) { v("bIgnoreY", &NodeVecDist::bIgnoreY); }
  void Activated() override;
};

// These only pass impulses on, or end a chain: older graphs have them.
struct NodeBattleIsComplete final : UseOnce<OpBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Yes", "No"}};
  static void Describe(auto& v) { v("bUseOnce", &NodeBattleIsComplete::bUseOnce); }
};

struct NodeConsoleCommand final : OpBase {
  static constexpr Ports kPorts{.vars = {"param"}, .bAutoActivateOuputLinks = true};
  std::string ConsoleLog;
  static void Describe(auto& v) { v("ConsoleLog", &NodeConsoleCommand::ConsoleLog); }
};

struct NodeSpawnPointSetter final : OpBase {
  static constexpr Ports kPorts{.bAutoActivateOuputLinks = true};
  // The values follow from the order of the names, so a name put in between would renumber those
  // after it. Count has to stay last to equal the number of methods, 3.
  enum class SpawnType : std::int32_t { Default, OnlyCenterPoint, RandomPosInRange, Count };
  enum class PositionType : std::int32_t { Local, World };
  std::string SpawnPointName, SourceSpawnPointName;
  float Vx = 0, Vy = 0, Vz = 0, SpawnRange = -1;
  SpawnType SpawnMethod = SpawnType::Default;
  PositionType PosType = PositionType::Local;
  static void Describe(auto& v) {
    v("SpawnPointName", &NodeSpawnPointSetter::SpawnPointName);
    v("SourceSpawnPointName", &NodeSpawnPointSetter::SourceSpawnPointName);
    v("Vx", &NodeSpawnPointSetter::Vx);
    v("Vy", &NodeSpawnPointSetter::Vy);
    v("Vz", &NodeSpawnPointSetter::Vz);
    v("SpawnRange", &NodeSpawnPointSetter::SpawnRange);
    v("SpawnMethod", &NodeSpawnPointSetter::SpawnMethod);
    v("PosType", &NodeSpawnPointSetter::PosType);
  }
};

// Neither this nor the next one declares ports, fields or an Activated, so what OpBase provides
// applies unchanged.
struct NodePlayParticle final : OpBase {};
struct NodePlaySound final : OpBase {};
