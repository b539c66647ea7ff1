#pragma once

#include "rules/economy/Prices.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

class VehicleIn;

// A possible result of a draw with its name: a `PossiblePrize` in the layout. Vehicles also show their class, nation,
// rank and strength.
class PossiblePrize : public Named<PublicItemUI> {
public:
  using Named<PublicItemUI>::Named;
  void LoadUI() override;
  void ShowReward(const ::ItemCount& prize) override;

  static bool IsOwnVehicle(const ::ItemCount& prize);
  // For clicks on any item that can be won: opens a vehicle's screen, or the item's description. Boxes show their
  // contents by themselves.
  static void Explain(const std::shared_ptr<ItemData>& item);

private:
  std::shared_ptr<VehicleIn> mVehicle;
};
