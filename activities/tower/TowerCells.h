#pragma once

#include "ui/LooseCell.h"

#include <cstdint>

struct StdClimbingTower;

// The recommended types of vehicles for a floor: TowerRecommended.ui.
class RecommendVehicle : public LooseCell<const StdClimbingTower*> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(const StdClimbingTower* floor) override;
};

// An enemy vehicle of a floor.
class TOCInfoVehicle : public LooseCell<std::uint32_t> {
public:
  using LooseCell::LooseCell;
  void ReloadDatas(std::uint32_t vehicle) override;
};
