/*
 * Fills the card of one vehicle in the lists: its source or price, lock, discount and red dot.
 * Show chooses the text and the signs by ownership, open research and the way of the entry. It
 * takes the text from GetSourceStrByRdType, except for research that still needs a higher rank,
 * which gets the sign and the level of that rank.
 */
#include "garage/research/VehicleCard.h"

#include "base/Format.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

std::string GetSourceStrByRdType(const ResearchTree::Entry& entry) {
  const AVehicle& vehicle = *entry.vehicle;
  const StdVehicle& row = *vehicle.VehicleData();
  // The order matters: an owned vehicle shows its rank whatever its way, and one made from another
  // vehicle names that one before the way is considered.
  if (vehicle.IsOwn()) return Format(L("ID_FullProperty"), vehicle.CurRank);
  if (const auto first = ResearchTree::MadeOf(vehicle)) return Format(L("ID_MadeOf"), L(first->VehicleData()->name));
  switch (entry.way) {
    case VehicleRDType::Rank_Vehicle:
      return vehicle.IsResearchOpen() ? L("ID_CanRd") : UICommonUtil::MilitaryRankText(row.unlock_level);
    case VehicleRDType::Gold_Vehicle: {
      const auto price = vehicle.RankPrice();
      // The price may be missing or have no items, and front() below needs at least one.
      if (!price || price->empty()) return {};
      // During a discount the regular price comes first in [s] tags: a gold_price of 1000 gives
      // "[s]1000[/s] ", followed by the current price.
      const std::string before = vehicle.PercentOff() ? Format("[s]{0}[/s] ", row.gold_price) : "";
      return before + Format(L("ID_Tip_Value"), UICommonUtil::GetCurrencyName(1), price->front().count);
    }
    case VehicleRDType::Special_Vehicle: return L(Format("ID_SourceName_{0}", row.function_id));
    default: return {};
  }
}

void VehicleCard::Show(const ResearchTree::Entry& entry, bool chosen) {
  AVehicle& vehicle = *entry.vehicle;
  vehicle.GetVehicleScore(false);
  ReloadDatas(entry.vehicle);
  RootObj->name = "ItemProfile";  // the guide points to the first cell with this name
  SetHighlight(chosen);
  const bool own = vehicle.IsOwn(), open = vehicle.IsResearchOpen();
  // The sign of the military rank that unlocks the research: names of ranks are long.
  const bool tooEarly = entry.way == VehicleRDType::Rank_Vehicle && !own && !open;
  const int rank = vehicle.VehicleData()->unlock_level;
  UpdateActive("RankSign", tooEarly);
  if (tooEarly) UpdateTexture("RankSign", UICommonUtil::MilitaryRankPicture(rank));
  UpdateLabel(Find<engine::Label>("SourceLabel"), tooEarly ? Format(L("ID_Lv"), rank) : GetSourceStrByRdType(entry),
              UICommonUtil::Ink(open ? "accent" : "dim"));
  // Vehicles for gold and special ones are locked by the feature that brings them, research
  // vehicles by the rank. For the remaining ways tooEarly is false, so their cards show no lock.
  const bool leads = entry.way == VehicleRDType::Gold_Vehicle || entry.way == VehicleRDType::Special_Vehicle;
  const bool locked = leads ? !ResearchTree::IsSourceOpen(vehicle) : tooEarly;
  UpdateActive("LockSprite", !own && locked);
  UpdateActive("DiscountPanel", vehicle.PercentOff() > 0);
  UpdateLabel("DiscountLabel", Format("-{0}%", vehicle.PercentOff()));
  UpdateActive("RedPoint", ResearchTree::IsNews(vehicle));
}
