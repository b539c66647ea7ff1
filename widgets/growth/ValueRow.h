#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

struct PropertyChange;

// One value of a thing and what it gains, in a `ValueRow` of a layout.
class ValueRow : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;

  void Show(const PropertyChange& change);
  void Write(std::string name, std::string value, std::string gain = {}, bool better = true);
  void Head(std::string name);  // whose values follow
};

// Such rows below each other. What belongs to a weapon, or to another source, stands below its name.
//
//   mProperties.Show(PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL));
class ValueList : public CellList<ValueRow> {
public:
  void Show(std::vector<PropertyChange> values, const WrapReload& wishes = {});
};
