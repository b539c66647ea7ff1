/*
 * Lets operations read and write the variables linked to them. A link holds numbers, which are
 * looked up in ParentNode at each access, so in a copied graph an operation finds the copy's
 * variables; it has to be in a graph by then. Reading takes the first variable of a link and gives
 * 0, false or a zero vector if there is none, while writing goes through all of them.
 */
#include "battle/nodegraph/OpBase.h"

#include "battle/nodegraph/NodeBase.h"
#include "battle/nodegraph/Variables.h"

namespace {

template <class F> void ForEachVariable(const OpBase& op, int link, F&& take) {
  // at() throws for a link the operation doesn't have. The cast relies on NodeBase::LinkVar(),
  // which refuses anything but variables.
  for (int number : op.VarLinks.at(std::size_t(link)))
    take(static_cast<VariableBase&>(*op.ParentNode->NodeObjects()[std::size_t(number)]));
}

const VariableBase* FirstVariable(const OpBase& op, int link) {
  const auto& numbers = op.VarLinks.at(std::size_t(link));
  return numbers.empty() ? nullptr
                         : static_cast<VariableBase*>(op.ParentNode->NodeObjects()[std::size_t(numbers[0])].get());
}

}  // namespace

const Ports& OpBase::GetPorts() const { return *Class->ports; }

float OpBase::GetVarValueF(int link) const {
  const VariableBase* variable = FirstVariable(*this, link);
  return variable ? variable->GetValuef() : 0;
}
int OpBase::GetVarValueI(int link) const {
  const VariableBase* variable = FirstVariable(*this, link);
  return variable ? variable->GetValuei() : 0;
}
bool OpBase::GetVarValueB(int link) const {
  const VariableBase* variable = FirstVariable(*this, link);
  return variable && variable->GetValueb();
}
engine::Vec3 OpBase::GetVarValueVec(int link) const {
  // A variable of another kind counts as missing here: its number isn't converted.
  const auto* variable = dynamic_cast<const VariableVector*>(FirstVariable(*this, link));
  return variable ? engine::Vec3{variable->x, variable->y, variable->z} : engine::Vec3{};
}

void OpBase::SetVarValueF(int link, float value) {
  ForEachVariable(*this, link, [&](VariableBase& variable) { variable.SetValuef(value); });
}
void OpBase::SetVarValueI(int link, int value) {
  ForEachVariable(*this, link, [&](VariableBase& variable) { variable.SetValuei(value); });
}
void OpBase::SetVarValueB(int link, bool value) {
  ForEachVariable(*this, link, [&](VariableBase& variable) { variable.SetValueb(value); });
}
void OpBase::SetVarValueBReverse(int link) {
  // Each flips its own value, so true and false become false and true.
  ForEachVariable(*this, link, [](VariableBase& variable) { variable.SetValueb(!variable.GetValueb()); });
}
void OpBase::SetVarValueVec(int link, engine::Vec3 value) {
  ForEachVariable(*this, link, [&](VariableBase& variable) {
    // Other variables on the link stay as they are.
    if (auto* vector = dynamic_cast<VariableVector*>(&variable)) {
      vector->x = value.x;
      vector->y = value.y;
      vector->z = value.z;
    }
  });
}
