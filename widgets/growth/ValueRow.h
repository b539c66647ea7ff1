#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

class PropShowProperty;
struct PropertyChange;
struct StdPropShow;

// One value and its gain, in a `ValueRow` of a layout.
class ValueRow : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;

  void Show(const PropertyChange& change);
  void Show(const PropShowProperty& bonus);
  void Write(std::string name, std::string value, std::string gain = {}, bool better = true);
  void Head(std::string name);  // whose values follow

private:
  void ShowIcon(const StdPropShow& row);
};

// A column of such rows. Values of a weapon, or of another source, are listed below its name.
//
//   mProperties.Show(PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL));
class ValueList : public CellList<ValueRow> {
public:
  void Show(std::vector<PropertyChange> values, const WrapReload& options = {});
};
