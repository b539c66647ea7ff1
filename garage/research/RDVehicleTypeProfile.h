#pragma once

#include "garage/research/VehicleCard.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "ui/lists/CellList.h"

// The vehicles that players get in one way (research, gold, events, …): a section of the lists of all vehicles. A tap
// on its heading folds it, on all screens and for all classes, until the next login.
//
//   mTableGrid.Show(RDVehicleTypeProfile::Sections(type), …);
class RDVehicleTypeProfile : public Cell<> {
public:
  using Cell<>::Cell;
  using Vehicles = std::vector<ResearchTree::Entry>;
  TFunctionCallback<VehicleDatas::Vehicle> OnSelect;

  void LoadUI() override;
  void Init(const Vehicles& vehicles, const VehicleDatas::Vehicle& chosen);

  // The sections of one vehicle type; empty ones are left out.
  static std::vector<Vehicles> Sections(EVehicleType type, RDVehicleSelectType which = RDVehicleSelectType::ID_ALL);
  // Requests this week's prices. Call it when a list opens; VehicleEvents::OnReceiveVehicleDiscount has the answers.
  static void GetGoldVehicleDiscount();

private:
  void OnFold();
  void ShowFolded();
  VehicleRDType mWay{};
  bool mHasNews = false;  // one of its vehicles has a red dot
  CellList<VehicleCard> mListVehile;
};

// A filter button beside such a list.
struct VehicleClassButton {
  const char* button;
  DepotVehicleSelectType kind;
  EVehicleType type;
};
inline constexpr VehicleClassButton kVehicleClasses[] = {
    {"RaziButton", DepotVehicleSelectType::ID_Razi, EVehicleType::Vehicle_Razi},
    {"VavovaButton", DepotVehicleSelectType::ID_Vavova, EVehicleType::Vehicle_Vavova},
    {"HelicopterButton", DepotVehicleSelectType::ID_Helicopter, EVehicleType::Vehicle_Helicopter},
    {"RocketButton", DepotVehicleSelectType::ID_VehicleArtillery, EVehicleType::Vehicle_Artillery}};
