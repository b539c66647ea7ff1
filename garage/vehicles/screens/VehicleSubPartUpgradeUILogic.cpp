/*
 * Shows what the next rank of one part changes and costs, sends the request, and moves on when the
 * part can't rise further. mShown says which vehicle and part this is about, and the other methods
 * read it. ReloadDatas builds the page by comparing two setups of the vehicle that differ in this
 * part's rank. The update event then reloads the page and may choose another part, which OnPart
 * reports.
 */
#include "garage/vehicles/screens/VehicleSubPartUpgradeUILogic.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_VEHICLE;

void VehicleSubPartUpgradeUILogic::ShowUI(const Param& param) {
  // Without such a parameter the panel stays with the part that it showed last.
  if (const auto shown = param.As<VehiclePartParam>()) mShown = *shown;
  GrowthPanel::ShowUI(param);
  OnPart(mShown.part);
  Listen(VehicleEvents::Ins().OnReceiveUpdateVehicleBasePart, &VehicleSubPartUpgradeUILogic::ReceiveUpdateBasePart);
  // The answer may have been lost with the connection.
  Listen(VehicleEvents::Ins().OnReceiveVehicleList, &VehicleSubPartUpgradeUILogic::ReloadDatas);
}

void VehicleSubPartUpgradeUILogic::HideUI() {
  // Asked before the base class hides the panel, so that hiding it twice plays the sound once.
  if (IsVisible()) SoundReplace::PlayUISound("关闭配件界面");
  GrowthPanel::HideUI();
}

GrowthPanel::Stage VehicleSubPartUpgradeUILogic::StageOf(int rank, const char* text) const {
  const StdFightparts& row = *mShown.vehicle->BasePartList[mShown.part].ProtoBasePart;
  return {.icon = GamePathHelper::GetIconPath(Format("{0}{1}", row.icon, std::max(rank, 1))),
          .quality = rank,
          .sign = rank > 0 ? UICommonUtil::RankSign(rank) : "",
          .text = *text ? L(text) : ""};
}

VehicleSetup VehicleSubPartUpgradeUILogic::SetupWith(int rank) const {
  VehicleSetup setup = mShown.vehicle->Setup();
  const auto id = std::uint32_t(mShown.vehicle->BasePartList[mShown.part].ProtoBasePart->id);
  // A part that the setup doesn't contain is not added; both sides of the comparison are then
  // equal and no change is listed.
  for (stBasePart& part : setup.All<stBasePart>())
    if (part.PartStdID == id) part.Rank = std::uint32_t(rank);
  return setup;
}

void VehicleSubPartUpgradeUILogic::ReloadDatas() {
  if (!mShown.vehicle) return;
  const VehicleBasePart& part = mShown.vehicle->BasePartList[mShown.part];
  const StdFightparts* row = part.ProtoBasePart;
  if (!row) return;
  const int rank = part.CurPartRank;
  // With a maximum of 5, a part at rank 2 is compared with rank 3. At rank 5 there is no next one,
  // so ranks 4 and 5 are compared, just to find which properties the part affects.
  const bool grows = rank < row->rank_max;
  UpdateActive("TishiLabel", rank == 0);  // research changes no value of the vehicle
  // Only the properties that the part changes. The vehicle's other properties are listed beside this panel.
  std::vector<PropertyChange> changes = OnlyChanged(PropertyChanges(
      SetupWith(grows ? rank : rank - 1), SetupWith(grows ? rank + 1 : rank), PropertyShowInUI::SHOW_VEHICLEDETAIL));
  // At the highest rank both sides get the value of that rank, so the list shows what the part
  // gives now and no gain.
  if (!grows)
    for (PropertyChange& change : changes) change.now = change.next;
  ShowGrowth({.title = L(row->name),
              .now = StageOf(rank, grows ? "ID_CurrentRankLev" : ""),
              .next = grows ? std::optional(StageOf(rank + 1, "ID_NextRankLev")) : std::nullopt,
              .changes = std::move(changes),
              .price = PriceOf(PartRankUpCost(*row, rank)),
              .button = L(rank > 0 ? "ID_RankUp" : "ID_RD_Now"),
              .blocked = Blocked(),
              .what = std::to_string(row->id),
              .height = {rank}});
}

// An empty text allows the payment. The vehicle comes before the part: it must be owned or open to
// research. After that, a part of an owned vehicle waits for the vehicle's rank, and a part of an
// unowned one counts as researched.
std::string VehicleSubPartUpgradeUILogic::Blocked() const {
  const AVehicle& vehicle = *mShown.vehicle;
  const int opens = vehicle.VehicleData()->unlock_level;
  if (!vehicle.IsOwn() && WayOf(*vehicle.VehicleData()) != VehicleWay::Researched) return L("ID_GetVehicleFirst");
  if (!vehicle.IsOwn() && !vehicle.IsResearchOpen()) return UICommonUtil::UnlocksAtRank(opens);
  if (vehicle.BasePartList[mShown.part].CanRise(vehicle)) return "";
  return L(vehicle.IsOwn() ? "ID_RaiseVehicleFirst" : "ID_PartResearched");
}

void VehicleSubPartUpgradeUILogic::OnPaid() {
  SoundReplace::PlayUISound("点击配件进阶");
  mCost->Send(
      TCM_BASEPART_RANKUP{.VehicleStdID = std::uint32_t(mShown.vehicle->Id()),
                          .PartStdID = std::uint32_t(mShown.vehicle->BasePartList[mShown.part].ProtoBasePart->id)});
}

// When a part can't be raised any more, the panel shows the next part that can, or closes.
void VehicleSubPartUpgradeUILogic::ReceiveUpdateBasePart() {
  constexpr double kDisplayTime = 0.5;  // s
  // Before the test, so that the new rank is seen for half a second even if the panel then moves
  // on.
  ReloadDatas();
  if (mShown.vehicle->BasePartList[mShown.part].CanRise(*mShown.vehicle)) return;
  // Vehicle and part are kept to compare them later: if the player has closed the panel or turned
  // to another part within that time, nothing is changed under their hands.
  After(kDisplayTime, [this, vehicle = mShown.vehicle, part = mShown.part] {
    if (!IsVisible() || mShown.vehicle != vehicle || mShown.part != part) return;
    const auto& parts = vehicle->BasePartList;
    // The search starts at the first part, not after the current one. When part 2 is done and
    // parts 0 and 3 can rise, part 0 is next.
    const auto next = std::ranges::find_if(parts, [&](const VehicleBasePart& one) { return one.CanRise(*vehicle); });
    if (next == parts.end()) return OnCloseUI({});
    mShown.part = std::size_t(next - parts.begin());
    ReloadDatas();
    OnPart(mShown.part);
  });
}
