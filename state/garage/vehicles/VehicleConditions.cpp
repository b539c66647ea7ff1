/*
 * Answers what the player can do with a vehicle now: research it, raise it, buy it or convert it.
 * Rank questions combine the vehicle's row, its parts and the rules in NextRankOf; prices in gold
 * also use the discounts in VehicleDatas. Conversion questions start from the vehicle's
 * StdVehicleSkill row. The methods change nothing and compute their answer at each call.
 */
#include "core/state/GlobalDatas.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/garage/Remoulding.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

// Null for a vehicle without such a row, so callers test it first.
const StdVehicleSkill* ConversionRow(int vehicle) { return GetMetaData<StdVehicleSkill>(vehicle); }

}  // namespace

bool AVehicle::IsResearchOpen() const {
  return row_ && !SharedSetup && !IsOwn() && WayOf(*row_) == VehicleWay::Researched &&
         std::int64_t(GlobalDatas::Datas().Militaryrank()) >= row_->unlock_level;
}

RankUp AVehicle::NextRank() const {
  // Parts that the vehicle doesn't have are left out. A vehicle that isn't owned counts as rank 0
  // even if its record already has a first rank, so that the next step is the research.
  std::vector<PROTO_VEHICLE::stBasePart> parts;
  for (const VehicleBasePart& part : BasePartList)
    if (part.ProtoBasePart)
      parts.push_back({.PartStdID = std::uint32_t(part.ProtoBasePart->id), .Rank = std::uint32_t(part.CurPartRank)});
  return NextRankOf(std::uint32_t(Id()), IsOwn() ? CurRank : 0, parts);
}

// ---- ranks

// The price that remains, in ten-thousandths of the full price; 0 if there is no discount.
static std::uint32_t DiscountOf(const StdVehicle& row) {
  // A value of 8000 means that 80 % of the price remains. The 0 for a missing entry means the full
  // price, not a free vehicle.
  const auto& discounts = VehicleDatas::Ins().mGoldVehicleDiscount;
  const auto discount = discounts.find(std::uint32_t(row.id));
  return discount == discounts.end() ? 0 : discount->second;
}

std::optional<Items> AVehicle::RankPrice() const {
  if (!row_) return std::nullopt;
  // Gold only buys the vehicle itself. Once it is owned, its further ranks cost what
  // VehicleRankUpCost says, like those of other vehicles.
  if (IsOwn() || WayOf(*row_) != VehicleWay::ForGold) return PriceOf(VehicleRankUpCost(*row_, IsOwn() ? CurRank : 0));
  return GoldPriceOf(*row_, DiscountOf(*row_));
}

int AVehicle::PercentOff() const {
  // The `::` selects the free function; without it the name would mean this method, which takes no
  // argument.
  return row_ && !IsOwn() && WayOf(*row_) == VehicleWay::ForGold ? ::PercentOff(DiscountOf(*row_)) : 0;
}

bool AVehicle::VehicleRankLevAllContionEnough() const {
  if (!MayBeRaised(*this)) return false;
  const RankUp next = NextRank();
  // Being able to pay isn't enough: next.parts must be empty as well.
  return next.parts.empty() && ItemManager::CanPay(next.price);
}

bool AVehicle::VehicleRankLevIsUpgrade() const {
  // At the highest rank the answer is false before any part is looked at: with CurRank 5 and
  // rank_max 5, parts don't matter.
  if (!row_ || CurRank >= row_->rank_max || !MayBeRaised(*this)) return false;
  return std::ranges::any_of(BasePartList,
                             [this](const VehicleBasePart& part) { return part.PartLevIsUpgrade(*this); }) ||
         VehicleRankLevAllContionEnough();
}

bool AVehicle::IsVehicleReward() const {
  return row_ && (row_->RewardID1 || row_->RewardID2 || row_->RewardID3 || row_->RewardID4);
}

// A study node's ID is the vehicle's ID times 100 plus a number, so vehicle 1203 can study if node
// 120301 exists. The product is computed in 64 bits, so a long ID can't overflow.
bool AVehicle::CanStudy() const { return row_ && GetMetaData<StdVehicleStudyNode>(row_->id * std::int64_t{100} + 1); }

// ---- turning into another vehicle

bool AVehicle::VehicleISRemould() const {
  // Only an owned vehicle at its highest rank gets as far as the row. A target that the player
  // already owns rules the conversion out.
  const auto* row = row_ && IsOwn() && CurRank >= row_->rank_max ? ConversionRow(Id()) : nullptr;
  return row && row->LifteVehicleSkill && !VehicleDatas::Ins().IsOwnVehicleById(row->LifteVehicleSkill);
}

Items AVehicle::RemouldPrice() const {
  const auto* row = ConversionRow(Id());
  // Empty also if there is no row or its formula has no price. An empty price alone therefore
  // doesn't show that a conversion exists, and CanRemould has to ask VehicleISRemould too.
  return row ? PriceOf(row->Remouldformula).value_or(Items()) : Items();
}

bool AVehicle::CanRemould() const {
  return VehicleISRemould() && ItemManager::CanPay(RemouldPrice()) &&
         FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionOf(RemouldingOf(Id()))));
}

bool AVehicle::IsRemouldVehicle() const {
  constexpr int kRemoulding = 91;
  return row_ && row_->function_id == kRemoulding;
}

std::string AVehicle::RemouldBtnName() const {
  const auto* row = ConversionRow(Id());
  // A row without a name for the button gives an empty string, without a lookup of the text.
  return row && !row->buttonname.empty() ? L(row->buttonname) : "";
}

std::string AVehicle::GetCanRemouldTypeStr() const {
  const Remoulding kind = RemouldingOf(Id());
  return kind == Remoulding::Rebuilt     ? L("ID_VehicleSkill_CanRecoin")
         : kind == Remoulding::Converted ? L("ID_VehicleSkill_CanRemould")
                                         : "";
}

std::string AVehicle::GetRemouldSucessParticleName() const {
  // Distinguishes the same kinds as GetCanRemouldTypeStr, so that effect and text agree. Other
  // kinds have neither.
  const Remoulding kind = RemouldingOf(Id());
  return kind == Remoulding::Rebuilt     ? "razi_fx_ui_chongzhuchenggong"
         : kind == Remoulding::Converted ? "razi_fx_ui_gaizaochenggong2"
                                         : "";
}
