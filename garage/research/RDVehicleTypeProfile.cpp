#include "garage/research/RDVehicleTypeProfile.h"

#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

constexpr struct {
  VehicleRDType way;
  const char *text, *sprite;
} kWays[] = {{VehicleRDType::Rank_Vehicle, "ID_Rank_Vehicle", "type_normal1"},
             {VehicleRDType::Special_Vehicle, "ID_Special_Vehicle", "type_special1"},
             {VehicleRDType::Gold_Vehicle, "ID_Glod_Vehicle", "type_gold1"},
             {VehicleRDType::Recion_Vehicle, "ID_Remould", "type_recast1"},
             {VehicleRDType::Remould_Vehicle, "ID_EquipChange", "type_reform1"}};

}  // namespace

void RDVehicleTypeProfile::LoadUI() {
  need("RDGrid", mListVehile);
  mListVehile.OnNew([this](VehicleCard& cell) {
    cell.onClickItemUI = {*this, [this](const VehicleDatas::Vehicle& vehicle) { OnSelect(vehicle); }};
  });
}

void RDVehicleTypeProfile::Init(const Vehicles& vehicles, const VehicleDatas::Vehicle& chosen) {
  const auto& way = *std::ranges::find(kWays, vehicles.front().way, [](const auto& one) { return one.way; });
  UpdateLabel("TypeLabel", L(way.text));
  UpdateSprite("TypeSprite", way.sprite);
  mListVehile.Show(vehicles, [chosen](VehicleCard& cell, const ResearchTree::Entry& entry) {
    cell.Show(entry, entry.vehicle == chosen);
  });
}

std::vector<RDVehicleTypeProfile::Vehicles> RDVehicleTypeProfile::Sections(EVehicleType type,
                                                                           RDVehicleSelectType which) {
  std::vector<Vehicles> sections;
  for (const auto& one : kWays)
    if (auto vehicles = ResearchTree::Vehicles(type, one.way, which); !vehicles.empty())
      sections.push_back(std::move(vehicles));
  return sections;
}
