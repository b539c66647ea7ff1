#pragma once

#include "garage/vehicles/screens/VehicleUpgradeProperty.h"
#include "widgets/growth/CostView.h"

// The buttons that buy, research or raise a vehicle, and the preview that they open: the page shows the values of the
// next rank until the player pays or cancels.
class VehicleNextRank : public Cell<> {
public:
  using Cell<>::Cell;
  using At = VehicleUpgradeProperty::At;

  static bool IsForSale(const AVehicle& vehicle);  // for gold
  static bool Rises(const AVehicle& vehicle);      // its next rank can be reached here

  void LoadUI() override;
  void Show(VehicleDatas::Vehicle vehicle);
  void ShowGlow(bool inSight);  // on the button for the next rank, if it can be paid

  void ToNextRank();  // what the button for the next rank does

  VoidFunctionCallback OnPreview;         // it has begun
  TFunctionCallback<std::size_t> OnPart;  // this part must be researched first
  At Shown() const { return preview_; }
  bool Previews() const { return preview_ != At::Now; }
  bool EndPreview();  // false if there was none

private:
  void AskToBuy();  // for vehicles that are sold for gold: there are no changes to preview
  void Preview(At what);
  void Start();

  std::optional<Items> Price(At what) const;
  std::string Name() const;
  std::string Blocked() const;
  void ShowPrice(std::string_view button, const std::optional<Items>& price, std::string caption);

  VehicleDatas::Vehicle vehicle_;
  At preview_ = At::Now;
  bool glows_ = false;
  std::shared_ptr<CostView> start_;
};
