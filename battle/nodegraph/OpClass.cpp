/*
 * Registers the classes of graph objects once, on the first lookup, and finds them by name; of
 * equal names the first registered wins.
 */
#include "battle/nodegraph/OpClass.h"

#include "battle/nodegraph/Variables.h"

#include <algorithm>

OpClasses::OpClasses() {
  Add<VariableBool, VariableInt, VariableFloat, VariableVector>();
  for (OpClassRows* rows : AllGraphNodes()) rows(*this);
}

const OpClass* FindOpClass(std::string_view name) {
  static const OpClasses classes;
  const auto found = std::ranges::find(classes.all, name, &OpClass::name);
  return found == classes.all.end() ? nullptr : *found;
}
