/*
 * Shows the vehicles of one way of getting them as a section that folds, and requests the prices
 * of those sold for gold. Sections builds the lists, and Init takes one of them and finds its
 * heading by the first entry. The folded ways are kept in FoldedWays, which all sections share, so
 * a new section of the same way starts as the player left the last one.
 */
#include "garage/research/RDVehicleTypeProfile.h"

#include "core/state/LoginDatas.h"
#include "net/session/NetSubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <set>

namespace {

// The order of these rows is the order of the sections. A way without a row gets no section, and
// Init can't show it.
constexpr struct {
  VehicleRDType way;
  const char *text, *sprite;
} kWays[] = {{VehicleRDType::Rank_Vehicle, "ID_Rank_Vehicle", "type_normal1"},
             {VehicleRDType::Special_Vehicle, "ID_Special_Vehicle", "type_special1"},
             {VehicleRDType::Gold_Vehicle, "ID_Glod_Vehicle", "type_gold1"},
             {VehicleRDType::Recion_Vehicle, "ID_Remould", "type_recast1"},
             {VehicleRDType::Remould_Vehicle, "ID_EquipChange", "type_reform1"}};

struct FoldedWays : LoginDatas<FoldedWays> {
  std::set<VehicleRDType> ways;
};

}  // namespace

void RDVehicleTypeProfile::LoadUI() {
  need("Heading").click(this, &RDVehicleTypeProfile::OnFold);
  need("RDGrid", mListVehile);
  mListVehile.OnNew([this](VehicleCard& cell) {
    cell.onClickItemUI = {*this, [this](const VehicleDatas::Vehicle& vehicle) { OnSelect(vehicle); }};
  });
}

void RDVehicleTypeProfile::Init(const Vehicles& vehicles, const VehicleDatas::Vehicle& chosen) {
  // Needs at least one vehicle, and a way that has a row in kWays. The lists from Sections meet
  // both conditions.
  const auto& way = *std::ranges::find(kWays, vehicles.front().way, [](const auto& one) { return one.way; });
  UpdateLabel("TypeLabel", L(way.text));
  UpdateSprite("TypeSprite", way.sprite);
  mWay = way.way;
  mHasNews = std::ranges::any_of(vehicles, [](const auto& one) { return ResearchTree::IsNews(*one.vehicle); });
  ShowFolded();
  mListVehile.Show(vehicles, [chosen](VehicleCard& cell, const ResearchTree::Entry& entry) {
    cell.Show(entry, entry.vehicle == chosen);
  });
}

void RDVehicleTypeProfile::OnFold() {
  auto& folded = FoldedWays::Ins().ways;
  // erase returns how many elements it removed: 1 unfolds the section; 0 means that it wasn't
  // folded, so it is now.
  if (!folded.erase(mWay)) folded.insert(mWay);
  ShowFolded();
}

void RDVehicleTypeProfile::ShowFolded() {
  const bool folded = FoldedWays::Ins().ways.contains(mWay);
  UpdateActive("RDGrid", !folded);
  UpdateSprite("FoldSprite", folded ? "chart_btn_1" : "chart_btn_2");
  // Unfolded cards show their own red dots; the heading stands in for them only while they are
  // hidden.
  UpdateActive("FoldedRed", folded && mHasNews);
}

std::vector<RDVehicleTypeProfile::Vehicles> RDVehicleTypeProfile::Sections(EVehicleType type,
                                                                           RDVehicleSelectType which) {
  std::vector<Vehicles> sections;
  for (const auto& one : kWays)
    if (auto vehicles = ResearchTree::Vehicles(type, one.way, which); !vehicles.empty())
      sections.push_back(std::move(vehicles));
  return sections;
}

void RDVehicleTypeProfile::GetGoldVehicleDiscount() {
  // One request per vehicle. The default filter includes vehicles that the player already owns.
  for (const VehicleClassButton& one : kVehicleClasses)
    for (const ResearchTree::Entry& sold : ResearchTree::Vehicles(one.type, VehicleRDType::Gold_Vehicle))
      NetSubsystem::Send(PROTO_VEHICLE::TCM_VEHICLE_DISCOUNT{.VehicleStdID = std::uint32_t(sold.vehicle->Id())});
}
