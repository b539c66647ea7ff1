#pragma once

#include "garage/research/ResearchTree.h"
#include "lobby/showroom/PreviewController.h"
#include "ui/Screen.h"

// The vehicle that the player has chosen on the research screen: how it looks, what it can do, and what its research takes.
class VehicleRDShow : public Cell<> {
public:
  using Cell<>::Cell;
  void Init(const ResearchTree::Entry& entry);
  void ClearPreview() { mPreview.ClearPreview(); }

private:
  void ShowPrice(const AVehicle& vehicle);

  PreviewController mPreview;
};
