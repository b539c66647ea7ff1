/*
 * The effects of the common graph nodes, and the function that adds their types to an OpClasses.
 * An Activated typically reads its variable ports or its own fields, computes, and then writes a
 * variable port or fires an output. Port numbers are positions in the lists of the node's kPorts.
 */
#include "battle/nodegraph/CommonNodes.h"

#include "battle/nodegraph/NodeBase.h"
#include "core/util/EffectRandom.h"

using enum VariableBase::VariableType;
using engine::Vec3;

void CommonNodes(OpClasses& classes) {
  classes.Add<NodeKismitHub, NodeProcessBranch, NodeLogicAnd, NodeLogicOr, NodeVarSwitch, NodeVarSwitchInt,
              NodeBoolSwitch, NodeVariableCompare, NodeCounter, NodeProbability, NodeVarSet, NodeVarAritmetic,
              NodeCreateVector, NodeRandomVec, NodeVecDist, NodeBattleIsComplete, NodeConsoleCommand,
              NodeSpawnPointSetter, NodePlayParticle, NodePlaySound>();
}

namespace {

// The output of `kComparison` for this result; -1 if one of the values is NaN.
template <class T> int Compare(T a, T b) { return a < b ? 0 : a == b ? 1 : a > b ? 2 : -1; }

}  // namespace

// A value outside the cases 0 to 9 fires no output, so the chain ends there.
void NodeVarSwitchInt::Activated() {
  if (const int value = GetVarValueI(0); value >= 0 && value < kPorts.out.size()) ActiveOutputLink(value);
}

// Impulses that arrive together apply in this order: Open with Reverse ends as false.
void NodeBoolSwitch::Activated() {
  if (HasImpulse(0)) SetVarValueB(0, true);
  if (HasImpulse(1)) SetVarValueB(0, false);
  if (HasImpulse(2)) SetVarValueBReverse(0);
}

// Linked values overwrite the fields. A NaN on either side fires nothing.
void NodeVariableCompare::Activated() {
  if (IsVarValid(0)) A = GetVarValueF(0);
  if (IsVarValid(1)) B = GetVarValueF(1);
  if (const int output = Compare(A, B); output >= 0) ActiveOutputLink(output);
}

// Adds before it compares: with B at 3 and steps of 1 from 0, the impulses give less, less, equal,
// greater. If a reset comes along, the count is still compared first and then cleared.
void NodeCounter::Activated() {
  if (HasImpulse(0)) {
    A += IncrementAmount;
    ActiveOutputLink(Compare(A, B));
  }
  if (HasImpulse(1)) A = 0;
  SetVarValueI(0, A);
}

void NodeProbability::Activated() {
  if (IsVarValid(0)) Probability = GetVarValueI(0);
  // A draw up to Probability is a hit, so 2500 hits about a quarter of the time.
  ActiveOutputLink(FRandom::RangedRandom(EffectRandom::Ins().random, 0, 10000) > Probability ? 1 : 0);
}

void NodeVarSet::Activated() {
  switch (VarType) {
    case Var_Int: {
      const int value = GetVarValueI(0);
      return SetVarValueI(1, value ? value : i);
    }
    case Var_Float: {
      const float value = GetVarValueF(0);
      return SetVarValueF(1, value != 0 ? value : f);
    }
    // False is a proper value to copy, so a bool falls back on b only when its port isn't valid.
    // The other types fall back on any zero.
    case Var_Bool: return SetVarValueB(1, IsVarValid(0) ? GetVarValueB(0) : b);
    case Var_Vector: {
      const Vec3 value = GetVarValueVec(0);
      return SetVarValueVec(1, value != Vec3{} ? value : Vec3{Vx, Vy, Vz});
    }
  }
}

void NodeVarAritmetic::Activated() {
  // Comes before Use, so the impulse goes on even when Use refuses the calculation. A reset fires
  // nothing.
  if (!HasImpulse(1)) ActiveOutputLink(0);
  if (!Use()) return;
  using enum AritmeticType;
  if (paramType == Var_Vector) {
    const Vec3 a = GetVarValueVec(0), b = GetVarValueVec(1);
    if (aritType == Add) SetVarValueVec(2, a + b);
    if (aritType == Reduce) SetVarValueVec(2, a - b);
    // The dot product is a number, so Result is written as a float here, not as a vector.
    if (aritType == Product) SetVarValueF(2, Dot(a, b));
    if (aritType == Division) SetVarValueVec(2, Cross(a, b));
  } else if (paramType == Var_Float) {
    const float a = GetVarValueF(0), b = GetVarValueF(1);
    if (aritType == Add) SetVarValueF(2, a + b);
    if (aritType == Reduce) SetVarValueF(2, a - b);
    if (aritType == Product) SetVarValueF(2, a * b);
    if (aritType == Division && b != 0) SetVarValueF(2, a / b);
  } else if (paramType == Var_Int) {
    // 64 bits also keep -2147483648 / -1 from overflowing. Dividing by 0 leaves Result as it was.
    const std::int64_t a = GetVarValueI(0), b = GetVarValueI(1);  // results wrap around at 32 bits
    if (aritType == Add) SetVarValueI(2, int(a + b));
    if (aritType == Reduce) SetVarValueI(2, int(a - b));
    if (aritType == Product) SetVarValueI(2, int(a * b));
    if (aritType == Division && b != 0) SetVarValueI(2, int(a / b));
  }
}

void NodeCreateVector::Activated() {
  const Vec3 direction = IsVarValid(0) ? GetVarValueVec(0) : Vec3{X, Y, Z};
  SetVarValueVec(2, Normalize(direction) * (IsVarValid(1) ? GetVarValueF(1) : Length));
}

void NodeRandomVec::Activated() {
  if (!Use()) return;
  Vec3 direction;
  float far = 0;
  do {  // random points in a sphere, so that all directions are equally likely
    for (const int axis : {0, 1, 2}) direction[axis] = EffectRandom::Between(-1, 1);
    // Measured before y is dropped, so the test is the same for flat directions. Points in the
    // corners of the cube are drawn again, as they would favour the diagonals.
    far = engine::Length(direction);
    if (bIgnoreY) direction.y = 0;
  } while (far > 1 || Normalize(direction) == Vec3{});
  SetVarValueVec(0, Normalize(direction) * length);
}

void NodeVecDist::Activated() {
  Vec3 way = GetVarValueVec(0) - GetVarValueVec(1);
  if (bIgnoreY) way.y = 0;
  SetVarValueF(2, engine::Length(way));
}
