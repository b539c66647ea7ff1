/*
 * Chooses what a pass has on sale and runs the card of each offer. OffersOf filters the table for
 * one pass and one kind of offer. PassOffer::Show then works out how many the player can still buy
 * and passes a count to Refresh, directly or through the count picker. Refresh draws everything
 * that depends on the count, including the price button, and Buy sends the order. The card keeps
 * pointers to the pass, the look and the row, so these must outlive its use.
 */
#include "activities/pass/PassOffer.h"

#include "base/Format.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "resources/looks/Items.h"
#include "rules/economy/GoodsPrice.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/garage/items/SecondOne.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

// Honour is sold alone (SetType 0) and with levels (1). Tables may keep former offers: the last one of each counts.
static std::vector<const StdBattlepassBuy*> LatestOfEach(const std::vector<const StdBattlepassBuy*>& offers) {
  // The search runs from the back, so the input must be sorted by ID: of rows 3 and 7 with the
  // same SetType, 7 is kept. A type without a row is left out.
  std::vector<const StdBattlepassBuy*> latest;
  for (const int type : {0, 1})
    if (const auto last = std::ranges::find(offers.rbegin(), offers.rend(), type, &StdBattlepassBuy::SetType);
        last != offers.rend())
      latest.push_back(*last);
  return latest;
}

std::vector<const StdBattlepassBuy*> OffersOf(const BattlePassManager& pass, bool honour) {
  const auto isWanted = honour ? &PassLevels::IsHonour : &PassLevels::IsForLevels;
  std::vector<const StdBattlepassBuy*> offers;
  for (const StdBattlepassBuy& row : GetMetaDataMap<StdBattlepassBuy>())
    if (PassKind(row.StdBattlepassType) == pass.Kind && isWanted(row)) offers.push_back(&row);
  std::ranges::sort(offers, {}, &StdBattlepassBuy::id);
  if (honour) offers = LatestOfEach(offers);
  std::erase_if(offers, [&pass](const StdBattlepassBuy* one) {
    // At level 95 of 100 an offer of 10 levels is dropped, while at level 90 it just fits. Offers
    // of one level or none stay even at the top, where the card can show that nothing is left.
    const std::int64_t levels = PassLevels::LevelsOf(*one);
    return levels > 1 && pass.BattlePassLevel + levels > pass.MaxBattlePassLevel();
  });
  return offers;
}

static std::string TitleOf(const StdBattlepassBuy& offer) {
  const std::int64_t levels = PassLevels::LevelsOf(offer);
  if (PassLevels::IsHonour(offer))
    return levels ? Format(L("ID_BattlePass_Buy_03"), levels) : L("ID_BattlePass_Main_07");
  return levels > 1 ? Format(L("ID_BattlePass_BuyLev_01"), levels) : L("ID_BattlePass_BuyLev_02");
}

// The payment service knows the honour's new price, so its row may only have the discount.
static bool IsReduced(const StdBattlepassBuy& offer) {
  // For honour, Icon alone tells of a discount; other offers need a second price.
  return PassLevels::IsHonour(offer) ? offer.Icon > 0 : !offer.Price2.empty();
}

void PassOffer::LoadUI() {
  need("CountControler", mCount, CountPicker::CountChanged{this, &PassOffer::Refresh});
  need("BuyRewardScrollView", mItems);
  need("MustRewardScrollView", mExtras);
  need("BestRewards", mBest);
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &PassOffer::Buy};
}

void PassOffer::Show(const BattlePassManager& pass, const PassLook& look, const StdBattlepassBuy& offer) {
  mTData = &offer;
  mPass = &pass;
  mLook = &look;
  const bool honour = PassLevels::IsHonour(offer), counts = PassLevels::HasCount(offer);
  UpdateLabel("TitleLabel", TitleOf(offer));
  const auto bought = pass.BuyList.find(std::uint32_t(offer.id));
  const std::uint32_t had = bought == pass.BuyList.end() ? 0 : bought->second;
  // Tenths of the price that are left: 8.5 is 15% off.
  const int off = IsReduced(offer) ? PercentOff(std::int64_t(offer.Icon * 1000)) : 0;
  UpdateActive("DiscountPanel", off > 0);
  UpdateLabel("DiscountLabel", Format("-{0}%", off));
  UpdateActive("BugTipsLabel", PassLevels::IsLimited(offer));
  UpdateLabel("BugTipsLabel", Format(L("ID_Pass_BoughtOf"), had, offer.LimitNum));
  mExtras.Show(ReadPairs(offer, "Reward{}", "RewardNum{}", PairRule::SkipEmptyIds), &PublicRewardItem::ShowReward);
  // The inner minimum keeps the unsigned subtraction from wrapping if the level is above the
  // maximum. At level 98 of 100 this leaves 2.
  std::uint32_t most = pass.MaxBattlePassLevel() - std::min(pass.BattlePassLevel, pass.MaxBattlePassLevel());
  if (PassLevels::IsLimited(offer))
    most = std::min(most, std::uint32_t(offer.LimitNum) - std::min(had, std::uint32_t(offer.LimitNum)));
  mCount.SetActive(counts && most > 1);
  // The picker reports its count to Refresh through CountChanged, so this branch doesn't call it.
  // The old choice is kept but clamped: 5 becomes 2 when only 2 are left.
  if (counts && most)
    mCount.ReloadDatas(most, std::clamp(mCount.GetItemCount(), 1u, most));
  else
    Refresh(most || (honour && !PassLevels::LevelsOf(offer)) ? 1 : 0);
}

// Count 0: nothing is left to buy.
void PassOffer::Refresh(std::uint32_t count) {
  // StartAtOne can set the picker before the card has been given an offer.
  if (!mTData) return;
  const StdBattlepassBuy& offer = *mTData;
  const bool honour = PassLevels::IsHonour(offer);
  const std::int64_t each = PassLevels::LevelsOf(offer);
  const std::uint32_t level = mPass->BattlePassLevel, levels = std::uint32_t(each) * count;
  // Five levels each and a count of 2 at level 10 lead to 20; the displayed target never passes
  // the maximum.
  const std::uint32_t to = std::min(level + levels, mPass->MaxBattlePassLevel());
  UpdateLabel("BuTipLabel", !each   ? L("ID_BattlePass_Buy_05")
                            : count ? Format(L("ID_BattlePass_BuyLev_03"), level, to)
                                    : "");
  mItems.Show(AsReceived(mPass->GetLevRewardList(levels, honour)), &PublicRewardItem::ShowReward);
  const Items best = AsReceived(mPass->BestHonourRewards(level + levels));
  UpdateActive("Best", !best.empty());
  mBest.Show(best, &PublicRewardItem::ShowReward);
  // Must come before the prices, which are meant for a count of at least 1.
  if (!count) return mBuy->ShowDone(L(mPass->IsHighest() ? "ID_Pass_Highest" : "ID_Shop_SellOut"));
  // The order text is the look's prefix and the row's ID: row 7 gives 2|7 for the battle pass and
  // 4|1|7 for the career pass.
  if (PassLevels::IsForPlayMoney(offer))
    return mBuy->Show({.tag = offer.price,
                       .activity = Format("{0}{1}", mLook->order, offer.id),
                       .beforeText = IsReduced(offer) ? ChargeDatas::Ins().PriceText(offer.price, offer.Price1) : ""});
  const Items price = PassLevels::PriceOf(offer, count);
  // Price1 counts as the former price only if Price2 is filled. At 50 each, a count of 3 gives
  // 150; 0 stands for no former price.
  const std::int64_t before = offer.Price2.empty() ? 0 : PassLevels::AmountOf(offer.Price1) * count;
  const std::string goods = honour ? TitleOf(offer) : Format(L("ID_Pass_Levels"), levels);
  mBuy->Show({.items = price,
              .before = before,
              .question = UICommonUtil::BuyQuestion(price[0], goods),
              .period = mPass->BPstarTime});
}

void PassOffer::Buy() {
  // The picker's value only applies to offers with a count; for others it may be left from earlier
  // use, so 1 is sent.
  const std::uint32_t count = PassLevels::HasCount(*mTData) ? mCount.GetItemCount() : 1;
  mBuy->Send(PROTO_BATTLEPASS::TCM_BUY_LEVEL{
      .stdID = std::uint32_t(mTData->id), .buy_count = count, .activity_id = mPass->CurAcivityid});
}
