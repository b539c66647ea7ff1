#pragma once

#include "ui/LooseCell.h"

// One value of a thing and what it gains, in a `ValueRow` of a layout.
class ValueRow : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;

  void Write(std::string name, std::string value, std::string gain = {}, bool better = true);
};
