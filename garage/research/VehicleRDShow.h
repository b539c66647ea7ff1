#pragma once

#include "garage/bonuses/VehicleRewardUILogic.h"
#include "garage/research/ResearchTree.h"
#include "lobby/showroom/PreviewController.h"
#include "ui/Screen.h"

// The vehicle that the player has chosen on the research screen: how it looks, what it can do, and what its research
// takes.
class VehicleRDShow : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override { need("VehicleRwardListObj", mVehicleRewardUI); }
  void Init(const ResearchTree::Entry& entry);
  void Clear();  // when its screen goes

private:
  void ShowPrice(const AVehicle& vehicle);

  PreviewController mPreview;
  std::shared_ptr<VehicleRewardUILogic> mVehicleRewardUI;
};
