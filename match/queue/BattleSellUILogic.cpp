/*
 * Fills the panel on which a player ticks cards for the next battles and pays for them in one go.
 * The ticks are kept in mSelect as ids of offers; a click on a cell changes that set and redraws
 * the list, so the cells hold no selection of their own. Buying goes through the same set, leaves
 * out what the player already holds, adds up the price and hands a single request to the payment
 * question.
 */
#include "match/queue/BattleSellUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "rules/lobby/Errors.h"
#include "state/activities/double/DoubleRewards.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/enums.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"

#include <algorithm>

namespace {

constexpr engine::Color kWhite{1, 1, 1, 1};

// Experience no longer brings anything to players with the highest rank.
bool IsUseful(const Stdmobilization& row) {
  // An offer whose card is missing from the tables stays in the list, as does a card of any other
  // type.
  const auto* card = GetMetaData<StdDouble>(row.StdDoubleID);
  return !card || card->type != PROTO_DOUBLE_REWARD::emDoubleTyppe_Exp ||
         !UICommonUtil::IsMaxMilitaryRank(GlobalDatas::Datas().Militaryrank());
}

// Compares the card of the offer with the held cards, not the offer's own ID. Both the display and
// the purchase rely on it, so that a held card can't be paid for again.
bool IsUsed(const Stdmobilization& row) {
  const auto& held = DoubleRewards::Ins().all;
  return std::ranges::find(held, row.StdDoubleID, &PROTO_DOUBLE_REWARD::stDouble::card_id) != held.end();
}

}  // namespace

void BattleSellItem::LoadUI() {
  // Reads mTData at the click, so a cell that has been given another row reports the row it shows
  // now.
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelect(int(mTData->ID)); }});
}
void BattleSellItem::ReloadDatas(const Stdmobilization* row) {
  mTData = row;
  if (const auto* card = GetMetaData<StdDouble>(row->StdDoubleID)) UpdateLabel("ItemName", L(card->describe));
  UpdateTexture("ItemIcon", GamePathHelper::GetIconPath(row->icon));
  UpdateLabel("Battles", Format(L("ID_ForBattles"), row->times));
  UpdateLabel("ItemCount", std::to_string(row->price));
  UpdateColor(Find<engine::Label>("ItemCount"),
              InkOfPrice({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), row->price}}, "accent"));
  const bool used = IsUsed(*row);
  UpdateActive("SelectFlag", !used);
  UpdateActive("Goldobj", !used);
  UpdateActive("BuyInfoLabel", used);
}

void BattleSellUILogic::LoadResource() {
  mItems.OnNew([this](BattleSellItem& cell) { cell.OnSelect = {this, &BattleSellUILogic::OnSelect}; });
  need("Items", mItems);
  need("BuyAndUseButton").click(this, &BattleSellUILogic::OnClickBuyBtn);
  mBuying.Holds(Find<engine::Node>("BuyAndUseButton"));
}

void BattleSellUILogic::ShowUI(const Param& param) {
  // Returns before Listen and Screen::ShowUI, so a locked panel gets no updates either.
  if (!FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BeforeBattle))) return;
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &BattleSellUILogic::ReloadDatas);
  // Ticks survive when the owning screen is covered, and are dropped otherwise.
  if (!GetRootOwner()->IsCovered()) mSelect.clear();
  Screen::ShowUI(param);
}

void BattleSellUILogic::ReloadDatas() {
  std::vector<const Stdmobilization*> rows;
  for (const Stdmobilization& row : GetMetaDataMap<Stdmobilization>())
    if (IsUseful(row)) rows.push_back(&row);
  std::ranges::sort(rows, {}, &Stdmobilization::ID);
  mItems.Show(std::move(rows), [this](BattleSellItem& cell, const Stdmobilization* row) {
    cell.ReloadDatas(row);
    // Set anew at every redraw, because a cell may have shown another row before.
    cell.Select(mSelect.contains(int(row->ID)));
  });
}

void BattleSellUILogic::OnSelect(int id) {
  // erase returns the number of removed ids, so 0 means that the offer wasn't ticked. With {3}
  // ticked, a click on 3 leaves {}, and a click on 5 gives {3, 5}.
  if (!mSelect.erase(id)) mSelect.insert(id);
  ReloadDatas();
}

void BattleSellUILogic::OnClickBuyBtn() {
  PROTO_DOUBLE_REWARD::TCM_DOUBLE_BUY_CARD request;
  std::int64_t gold = 0;
  std::string names;
  for (const int id : mSelect) {
    const auto* row = GetMetaData<Stdmobilization>(id);
    // A card can arrive after its offer was ticked, and the redraw leaves mSelect alone. Such
    // offers are neither sent nor paid for.
    if (!row || IsUsed(*row)) continue;
    // These are ids of offers, not the StdDoubleID of their cards.
    request.card_list.push_back(std::uint32_t(id));
    gold += row->price;
    if (const auto* card = GetMetaData<StdDouble>(row->StdDoubleID))
      names = UICommonUtil::Listed(names, L(card->describe));
  }
  // Also reached if everything ticked is held by now.
  if (request.card_list.empty()) return UIHelper::ShowToast({.mDesc = L("ID_SelectUseItemTips"), .mColor = kWhite});
  // The whole sum must be covered: for offers of 200 and 300, 500 gold is enough and 499 is
  // refused.
  if (std::int64_t(GlobalDatas::Datas().Gold) < gold)
    return UIHelper::ShowToast({.mDesc = UICommon::TextOfRefusal(eRoom_GoldNotEnough), .mColor = kWhite});
  const ItemCount price{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), gold};
  // The request is captured by value, since this function has returned by the time the player
  // confirms.
  AskToPay(mRoot, {.question = UICommonUtil::BuyQuestion(price, names),
                   .ok = L("ID_OK"),
                   .price = {price},
                   .done = L("ID_PurchaseSucceeds"),
                   .send = {*this, [this, request] { mBuying.Send(request); }}});
}
