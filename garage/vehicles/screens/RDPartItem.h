#pragma once

#include "state/garage/vehicles/AVehicle.h"
#include "ui/ChoiceCell.h"

// One of the vehicle's four parts, on the garage's screen. Its data is the part's index.
class RDPartItem : public ChoiceCell<std::size_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Init(const AVehicle& vehicle, std::size_t part);
  void SetHighlight(bool on) { UpdateActive("SelectSprite", on); }
};
