#pragma once

#include "ui/LooseCell.h"

struct PropertyChange;

// One value of a thing and what it gains, in a `ValueRow` of a layout:
//
//   mProperties.Show(PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL), &ValueRow::Show);
class ValueRow : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;

  void Show(const PropertyChange& change);
  void Write(std::string name, std::string value, std::string gain = {}, bool better = true);
  void Head(std::string name);  // whose values follow
};
