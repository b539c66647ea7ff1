#pragma once

#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/vehicles/AVehicle.h"

#include <memory>
#include <optional>

// Parameter of the garage's panels for advance parts: the slot whose mounted part they show.
struct AdvancePartParam {
  std::shared_ptr<AVehicle> vehicle;
  const StdEquipSlot* slot = nullptr;

  std::optional<AdvanceParts::Part> Mounted() const;
  bool IsOwn() const;  // the player may change it: the vehicle is neither lent nor another player's
};
