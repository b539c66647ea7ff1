/*
 * Builds a scrolling list with one cell for each rank above the first, in ascending order, and
 * opens it at the rank the player reaches next. The list hands a table row to a cell, which
 * compares that rank with the player's own and fills in its texts, rewards and vehicle. The cell
 * keeps the vehicle's id, so that a later tap can open the detail view without looking at the
 * table again.
 */
#include "lobby/ranks/UserMilitaryAwardLogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Text.h"
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

void UserMilitaryAwardItem::LoadUI() {
  need("Rewards", rewards_);
  need("UnlockVehiclePanel").click(this, &UserMilitaryAwardItem::OnVehicle);
}

void UserMilitaryAwardItem::ReloadDatas(const StdRoleInfo* row) {
  mTData = row;
  const std::uint32_t own = GlobalDatas::Datas().Militaryrank(), rank = std::uint32_t(row->rank);
  UpdateActive("OverMask", own >= rank);
  // With an own rank of 4, ranks 2 to 4 get the mask, 5 is marked as next, and 6 gets neither.
  UpdateActive("Next", own + 1 == rank);
  UpdateLabel("MilitaryName", L(row->rankname));
  UpdateLabel("MilitaryLevel", Format(L("ID_Lv"), rank));
  UpdateTexture("AwardMilitaryIcon", UICommonUtil::MilitaryRankPicture(rank));
  rewards_.Show(ReadPairs(*row, "itemid{}", "count{}", PairRule::StopAtEmptyId), &PublicRewardItem::ShowReward);
  const auto vehicles = MilitaryVehicle(rank);
  // Only the first vehicle of a rank is shown. The id is also written when there is none, so a tap
  // can't open the vehicle of a row that the cell showed before.
  canUnlockVehicleID_ = vehicles.empty() ? 0 : std::uint32_t(vehicles.front()->id);
  UpdateActive("UnlockVehiclePanel", canUnlockVehicleID_);
  if (vehicles.empty()) return;
  const StdVehicle& vehicle = *vehicles.front();
  UpdateLabel("VehicleName", L(vehicle.name));
  UpdateLabel("VehicleScore", GameUtil::Localized(AVehicleHelper::GetVehicleScore(vehicle.id, vehicle.rank_begin)));
  UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(vehicle.item_icon));
  UpdateSprite("UnlockVehicleType", UICommonUtil::GetVehicleType(vehicle.type));
  UpdateLabel("UnlockGet", L(ComesWithRank(vehicle) ? "ID_GetVehicleTip" : "ID_RankOpensResearch"));
}

void UserMilitaryAwardItem::OnVehicle() {
  if (!canUnlockVehicleID_) return;
  UICommon::ShowQuickUI({.UIID = QUI_VehicleDetail, .ObjParam = VehicleDatas::Ins().Of(canUnlockVehicleID_)});
}

void UserMilitaryAwardLogic::LoadResource() {
  ClosesWith("CloseAwardButton");
  need("AwardWrap", awardList_);
}

void UserMilitaryAwardLogic::ReloadDatas() {
  constexpr int kFirst = 1;  // all players start with this rank
  std::vector<const StdRoleInfo*> rows;
  for (const StdRoleInfo& row : GetMetaDataMap<StdRoleInfo>())
    if (row.rank > kFirst) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdRoleInfo::rank);
  // Index 0 holds rank 2, so without gaps in the ranks the next one is at own rank - 1. With 10
  // rows, own rank 4 gives index 3, which is rank 5; own rank 11 is capped to index 9, the last
  // row. An own rank of 0 or an empty table gives -1, which is raised to 0 below. This has to be
  // worked out before the rows are moved away.
  const int next = std::min(int(GlobalDatas::Datas().Militaryrank()), int(rows.size())) - 1;
  awardList_.Show(std::move(rows), &UserMilitaryAwardItem::ReloadDatas, {.startIndex = std::max(next, 0)});
}
