/*
 * Decides which way to the next rank a vehicle offers, shows the price on the buttons and sends
 * the request. Show must come first, as the other methods read the vehicle that it stores. From
 * there, a vehicle sold for gold goes through a question in a dialog, while others go through a
 * preview, whose kind is kept in preview_ and affects the price, the reason for a refusal and the
 * request.
 */
#include "garage/vehicles/screens/VehicleNextRank.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/items/ItemManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

using namespace PROTO_VEHICLE;

bool VehicleNextRank::IsForSale(const AVehicle& vehicle) {
  return !vehicle.IsOwn() && WayOf(*vehicle.VehicleData()) == VehicleWay::ForGold;
}

bool VehicleNextRank::Rises(const AVehicle& vehicle) {
  const VehicleWay way = WayOf(*vehicle.VehicleData());
  // A vehicle at rank_max has nothing left to reach. One that the player doesn't own must be for
  // gold, or be researched and have a price; other ways of getting it have no button here.
  return !vehicle.SharedSetup && way != VehicleWay::Lent && vehicle.CurRank < vehicle.VehicleData()->rank_max &&
         (vehicle.IsOwn() || way == VehicleWay::ForGold || (way == VehicleWay::Researched && vehicle.RankPrice()));
}

void VehicleNextRank::LoadUI() {
  need("LevelUpButton").click(this, &VehicleNextRank::ToNextRank);
  need("OnKeyLevelUpButton").click({*this, [this](const Ref<engine::Node>&) { Preview(At::NextWithParts); }});
  need("StartLevelUpButton", start_);
  start_->OnPay = {this, &VehicleNextRank::Start};
}

// ---- what it costs

std::optional<Items> VehicleNextRank::Price(At what) const {
  return what == At::NextWithParts ? vehicle_->NextRank().price : vehicle_->RankPrice();
}

// An owned vehicle at rank 2 is offered rank 3. For the others a discount sets the caption before
// the way of getting them does.
std::string VehicleNextRank::Name() const {
  if (vehicle_->IsOwn()) return Format(L("ID_RankUpTo"), vehicle_->CurRank + 1);
  if (vehicle_->PercentOff())
    return Format(L(VehicleDatas::Ins().mDiscountsAreWeekly ? "ID_BuyVehicleCheaper" : "ID_BuyVehicleReduced"),
                  vehicle_->PercentOff());
  return L(IsForSale(*vehicle_) ? "ID_BuyVehicle" : "ID_RD_Now");
}

// An empty text means that nothing stands in the way. The order matters: for a sale just the
// unlocked function counts, then comes the rank that opens research, and last the parts. The parts
// are skipped in the preview that includes them, because its request raises them too.
std::string VehicleNextRank::Blocked() const {
  constexpr int kBuying = int(FunctionType::BuyVehicleByGold);
  if (IsForSale(*vehicle_))
    return FunctionUnlockManager::QueryFunctionUnlockState(kBuying)
               ? ""
               : UICommon::LevelLimitText(kBuying, L("ID_Glod_Vehicle"));
  if (!vehicle_->IsOwn() && !vehicle_->IsResearchOpen())
    return UICommonUtil::UnlocksAtRank(vehicle_->VehicleData()->unlock_level);
  if (preview_ == At::NextWithParts || vehicle_->NextRank().parts.empty()) return {};
  return L(vehicle_->IsOwn() ? "ID_RaisePartsFirst" : "ID_ResearchPartsFirst");
}

// Called again after a preview begins or ends, since this is where the two groups of buttons
// change places. The vehicle must not be null.
void VehicleNextRank::Show(VehicleDatas::Vehicle vehicle) {
  vehicle_ = std::move(vehicle);
  const bool rises = Rises(*vehicle_);
  UpdateActive("RDbtnObj", rises && !Previews());
  UpdateActive("StartObj", rises && Previews());
  if (!rises) return;
  ShowPrice("LevelUpButton", Price(At::Next), Name());
  // Raising all together is worth a button just while parts hold back the next rank of an owned
  // vehicle.
  const bool together = vehicle_->IsOwn() && !vehicle_->NextRank().parts.empty() &&
                        FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::OneKeyRank));
  UpdateActive("OnKeyLevelUpButton", together);
  if (together) ShowPrice("OnKeyLevelUpButton", Price(At::NextWithParts), L("ID_VehicleOneKeyRankUp"));
  // Kept for ShowGlow, which can then be called often without working out the price again.
  glows_ = Blocked().empty() && ItemManager::CanPay(Price(At::Next));
  if (Previews()) start_->Show(Price(preview_), vehicle_->IsOwn() ? L("ID_RankUp") : Name(), Blocked());
}

// The button also works if the player can't pay yet, since it opens the preview.
void VehicleNextRank::ShowPrice(std::string_view button, const std::optional<Items>& price, std::string caption) {
  const Ref<engine::Node> object = Find<engine::Node>(button);
  // Tests the whole price, while the amount below is coloured by its currency alone. If gold
  // suffices but another item is lacking, the button turns quiet and the amount keeps its normal
  // ink.
  const bool due = Blocked().empty() && ItemManager::CanPay(price);
  const bool main = button == "LevelUpButton" && due;
  const auto ink = [&](bool enough) { return UICommonUtil::Ink(!enough ? "bad" : main ? "onmain" : "text"); };
  if (button == "LevelUpButton")
    UpdateNormalSprite(Find<engine::Button>(button), main ? "button.main" : "button.quiet");
  UpdateLabel(GetUIComponet<engine::Label>(object, "Label"), std::move(caption), ink(true));
  const Items all = price.value_or(Items());
  // The button has room for one amount, so the first currency in the price is shown. A price
  // without any, or no price at all, hides the row.
  const auto money =
      std::ranges::find_if(all, [](const ItemCount& one) { return CurrencyOf(GetMetaData<StdItem>(one.id)) != 0; });
  UpdateActive(GetUIGameObject(object, "PriceRow"), money != all.end());
  if (money == all.end()) return;
  const int currency = int(CurrencyOf(GetMetaData<StdItem>(money->id)));
  UpdateSprite(GetUIComponet<engine::Sprite>(object, "IconSprite"),
               UICommonUtil::GetCurrencySpriteName(currency, false));
  // With a discount the full price stands before the reduced one: 1000 and 800 give "[s]1000[/s]
  // 800".
  const std::string before = vehicle_->PercentOff() ? Format("[s]{0}[/s] ", vehicle_->VehicleData()->gold_price) : "";
  UpdateLabel(GetUIComponet<engine::Label>(object, "NeedcurrentyLabel"), before + std::to_string(money->count),
              ink(ItemManager::CanPay(Items{*money})));
}

void VehicleNextRank::ShowGlow(bool inSight) { UpdateActive("razi_ui_jinjie", glows_ && inSight); }

// ---- buying and raising it

void VehicleNextRank::ToNextRank() {
  if (IsForSale(*vehicle_)) return AskToBuy();
  const auto& parts = vehicle_->BasePartList;
  // Finds the first part still at rank 0. With ranks 2, 0, 1 and research open, OnPart gets index
  // 1 instead of a preview being opened. Entries without a part are passed over.
  const auto missing =
      std::ranges::find_if(parts, [](const VehicleBasePart& part) { return part.ProtoBasePart && !part.CurPartRank; });
  // While research is closed the preview opens all the same, and Blocked gives the reason there.
  if (!vehicle_->IsResearchOpen() || missing == parts.end()) return Preview(At::Next);
  OnPart(std::size_t(missing - parts.begin()));
}

void VehicleNextRank::AskToBuy() {
  const Items price = Price(At::Next).value_or(Items());
  if (price.empty()) return;
  if (std::string blocked = Blocked(); !blocked.empty()) return UIHelper::ShowToast({.mDesc = std::move(blocked)});
  if (!CanPayOrShowSources(price)) return;
  // The dialog keeps the vehicle and price that it asked about, as the page may turn to another
  // vehicle meanwhile. In that case the price isn't compared again, because AskToBuy would ask
  // about the other vehicle.
  UIHelper::PushDialog(
      {.Desc = UICommonUtil::BuyQuestion(price.front(), L(vehicle_->VehicleData()->name)),
       .OKStr = L("ID_BuyVehicle"),
       .OKCallback = {*this,
                      [this, asked = vehicle_, price] {
                        // The week's discount may have ended while the question was open.
                        if (asked == vehicle_ && asked->RankPrice() != price) return AskToBuy();
                        // The whole page, since these buttons are hidden while a new vehicle is celebrated.
                        Unseen::Pays(RootObj->Parent(), price, Format(L("ID_Act_Got"), L(asked->VehicleData()->name)));
                        NetSubsystem::Send(TCM_VEHICLE_BUY{.VehicleStdID = std::uint32_t(asked->Id())});
                      }},
       .CancelStr = L("ID_Cancel")});
}

void VehicleNextRank::Preview(At what) {
  SoundReplace::PlayUISound("点击进阶");
  // Set before the callback, so that a listener which asks Shown or Previews finds the new state.
  preview_ = what;
  OnPreview();
}

// Reads and clears the state in one step, so a second call returns false. The buttons stay as they
// are until the next Show.
bool VehicleNextRank::EndPreview() { return std::exchange(preview_, At::Now) != At::Now; }

// An unowned vehicle comes here to be researched, since ToNextRank sends those for gold to
// AskToBuy.
void VehicleNextRank::Start() {
  const auto id = std::uint32_t(vehicle_->Id());
  SoundReplace::PlayUISound("点击进阶");
  if (vehicle_->IsOwn())
    start_->Send(TCM_VEHICLE_RANKUP{.VehicleStdID = id, .OneKey = preview_ == At::NextWithParts});
  else
    start_->Send(TCM_VEHICLE_UNLOCK{.VehicleStdID = id});
}
