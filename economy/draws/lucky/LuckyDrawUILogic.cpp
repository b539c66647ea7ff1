/*
 * Shows one pack per page and sends the player's purchase or draw to the server. A new list goes
 * through ReloadDatas to the page turner, whose OnPage callback calls SwitchJackpotView; that
 * stores the pack's ID, fills in what stays fixed for it, and lets RefreshUI set price, bar and
 * buttons. The buttons' handlers only send requests; the result comes back as a change of the
 * shared list, announced by LuckyDrawEvents. Everything after a page turn works from mBuyID, so it
 * must be set first.
 */
#include "economy/draws/lucky/LuckyDrawUILogic.h"

#include "base/Format.h"
#include "economy/draws/JackpotPreview.h"
#include "state/activities/ActivityDatas.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "tables/rows_lottery.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;
using JackpotType = LuckyDrawDataManager::JackpotType;

void LuckyDrawUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Window", mPages);
  mPages->OnPage = {this, &LuckyDrawUILogic::SwitchJackpotView};
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &LuckyDrawUILogic::OnClickBuy};
  need("LotteryBtn", mLottery);
  mLottery->first = L("ID_Lucky_FillFirst");
  mLottery->OnClaim = {this, &LuckyDrawUILogic::OnClickLotteryBtn};
  need("Ends", mEnds);
  mEnds->OnEnd = {this, &LuckyDrawUILogic::ReloadDatas};
  need("OddsButton", mOdds);
  need("JackpotItems", mContents);
  need("LuckyJackpotItems", mPrizes);
  need("LuckyPreviewBtn").click(this, &LuckyDrawUILogic::OnClickPreview);
  need("HelpBut").click(this, &LuckyDrawUILogic::OnClickHelpButton);
}

void LuckyDrawUILogic::ShowUI(const Param& param) {
  // From now on packs that can still be bought no longer light the red point, but a full bar still
  // does.
  Store::Ins().IsClick = true;
  // No pack is found for 0, so ReloadDatas falls back to page 0. A page that was merely covered
  // keeps its pack.
  if (!IsCovered()) mBuyID = 0;  // the first pack
  Screen::ShowUI(param);
  Listen(LuckyDrawEvents::Ins().changed, &LuckyDrawUILogic::ReloadDatas);
  Listen(ActivityDatas::Ins().changed, &LuckyDrawUILogic::ReloadDatas);  // for the end time
}

// Stays on the page of the same pack when the list changes, unless the player is turning to another one.
void LuckyDrawUILogic::ReloadDatas() {
  const auto& all = Store::Ins().LuckyDrawList;
  if (all.empty()) return CloseEnded(this);
  const auto shown = std::ranges::find(all, mBuyID, &Store::Info::buy_id);
  // The turner's page differs from the one last filled in while a turn is under way, and -1 then
  // names no page to go to. Otherwise the pack is looked up by ID: if it moved from index 0 to 2
  // in a list of three, this calls Show(3, 2). A pack that has vanished leads to page 0.
  const bool turns = mBuyID && mPages->Page() != mPage;
  mPages->Show(int(all.size()), turns ? -1 : shown == all.end() ? 0 : int(shown - all.begin()));
}

void LuckyDrawUILogic::SwitchJackpotView(int page) {
  const auto& all = Store::Ins().LuckyDrawList;
  // The cast turns a negative page into a huge number, so this one test rejects both ends.
  if (std::size_t(page) >= all.size()) return;
  const Store::Info& info = all[std::size_t(page)];
  mBuyID = info.buy_id;
  mPage = page;
  const auto show = [](PublicItemUI& cell, const PublicItemData& one) {
    cell.Init(ItemData::CreatItemData(one.ID, one.Count));
  };
  mContents.Show(Store::GetJackpotItemList(mBuyID, JackpotType::E_Buy), show);
  auto prizes = Store::GetJackpotItemList(mBuyID, info.first_reward ? JackpotType::E_Follow : JackpotType::E_First);
  // A pack without prizes of its own for later draws shows those of the first draw again.
  if (prizes.empty()) prizes = Store::GetJackpotItemList(mBuyID, JackpotType::E_First);
  mPrizes.Show(std::move(prizes), show);
  mEnds->UntilChangeOf(info.activity_id);
  // Pack 12 asks for the odds "lucky.12.first" until its first reward has been drawn, and for
  // "lucky.12" afterwards.
  mOdds->Show(Format("lucky.{0}{1}", mBuyID, info.first_reward ? "" : ".first"));
  const auto* row = Store::GetLuckyBuyData(mBuyID);  // null: a pack that only the server knows
  UpdateLabel("LuckyDrawTitle", row ? L(row->firstTitle) : "");
  UpdateLabel("LuckyTitle", L(row && !row->secondTitle.empty() ? row->secondTitle
                              : info.first_reward              ? "ID_LuckyFollowLottery"
                                                               : "ID_LuckyFirstLottery"));
  UpdateLabel("GivePrompt", row ? Format(L("ID_LuckyBuyAddValueTip"), row->luckyValue) : "");
  RefreshUI();
}

void LuckyDrawUILogic::RefreshUI() {
  const auto* info = CurrentLuckyInfo();
  if (!info) return;
  // The inner min keeps the remainder from going below zero: 7 bought of at most 5 leaves 0.
  UpdateLabel("SurplusNub",
              Format(L("ID_ShopID_BuyCount"), info->max_count - std::min(info->buy_count, info->max_count)));
  const auto* row = Store::GetLuckyBuyData(mBuyID);
  const std::string before = row ? row->originalPrice : "";
  // The order matters, because `price` has two meanings. With a current_type it is an amount of
  // that currency; without one it is the ID of a charge item. If that item isn't known, there is
  // no price to show and the button disappears.
  if (!Store::CanClickBuy(*info))
    mBuy->ShowDone(L("ID_Shop_SellOut"));
  else if (info->current_type)
    mBuy->Show(
        {.items = {{MoneyItem(info->current_type), info->price}}, .beforeText = before, .caption = L("ID_Shop_Buy")});
  else if (const auto* charge = ChargeDatas::Ins().GetChargeItemByInsidID(info->price))
    mBuy->Show({.charge = *charge, .beforeText = before, .caption = L("ID_Shop_Buy")});
  else
    mBuy->SetActive(false);
  // At least 1, because it is a divisor below and a pack without a row has the maximum 0. A value
  // of 130 with a maximum of 100 fills the slider to 1 and reads "100/100".
  const std::uint32_t full = std::max(1u, Store::MaxLuckyValue(mBuyID));
  UpdateValue(Find<engine::Slider>("LuckySlider"), std::min(1.0f, float(info->lucky_value) / float(full)));
  UpdateLabel("LuckyValueProgress", Format("{0}/{1}", std::min(info->lucky_value, full), full));
  const bool drawn = info->reward_count && info->lucky_value >= full;  // other servers give one draw for each pack
  // With 20 of 100 and packs left to buy, the draw is still to come, even after an earlier reward.
  // With 40 of 100 and all packs bought, or with a full bar whose reward was taken, it counts as
  // taken.
  if (Store::CanOpenLottery(*info))
    mLottery->Show(Claim::Now, L("ID_LuckyLottery"));
  else if (!drawn && Store::CanClickBuy(*info))
    mLottery->Show(Claim::NotYet, L("ID_LuckyLottery"));
  else
    mLottery->Show(Claim::Taken);  // nothing can fill the bar again
  const auto& all = Store::Ins().LuckyDrawList;
  // The search can't fail here, since `info` was found in this same list by the same ID.
  const int page = int(std::ranges::find(all, mBuyID, &Store::Info::buy_id) - all.begin());
  UpdateActive("LeftRed", Store::Ins().IsCanLottery(page, -1));
  UpdateActive("RightRed", Store::Ins().IsCanLottery(page, 1));
}

void LuckyDrawUILogic::OnClickBuy() { mBuy->Send(TCM_ACTIVITY_LUCKY_BUY{.buy_id = mBuyID, .buy_count = 1}); }

void LuckyDrawUILogic::OnClickLotteryBtn() { mLottery->Send(TCM_ACTIVITY_LUCKY_REWARD{.buy_id = mBuyID}); }

void LuckyDrawUILogic::OnClickPreview() {
  using namespace JackpotPreviewUI;
  // Passing true lists the items that the page leaves out, too.
  JackpotPreviewParam all{PreviewType::E_Group,
                          {{"ID_LuckyFirstLottery", Store::GetJackpotItemList(mBuyID, JackpotType::E_First, true)},
                           {"ID_LuckyFollowLottery", Store::GetJackpotItemList(mBuyID, JackpotType::E_Follow, true)}}};
  auto pack = Store::GetJackpotItemList(mBuyID, JackpotType::E_Buy, true);
  const auto* row = Store::GetLuckyBuyData(mBuyID);
  // The pack's own content comes first in the preview, but only when it has more items than the
  // page already shows. It also needs the row, for its title.
  if (row && pack.size() > Store::GetJackpotItemList(mBuyID, JackpotType::E_Buy).size())  // the page lacks some
    all.JackpotPreviewList.insert(all.JackpotPreviewList.begin(), {row->firstTitle, std::move(pack)});
  UIHelper::ShowJackpotPreview(std::move(all));
}

void LuckyDrawUILogic::OnClickHelpButton() {
  if (const auto* row = Store::GetLuckyBuyData(mBuyID))
    UIHelper::ShowRuleDes({L("ID_LuckyRuleTitle"), L(row->helpRule)});
}
