/*
 * Shows the growth funds as tabs, with the price, the terms and the tasks of the chosen one.
 * ReloadDatas settles which fund is chosen, then ReloadFundInfo draws it and goes on to
 * ReloadPrice and ReloadTasks, which rely on mClickTabFundID being the id of the row they get.
 * Buying and claiming only send requests; the signals of GrowFundDataManager that ShowUI listens
 * to cause the redraw. The template of the fund decides whether a plain list or DoubleFundAwardUI
 * shows its tasks.
 */
#include "economy/funds/GrowFundLogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/util/TimeText.h"
#include "economy/funds/DoubleFundAwardUI.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "rules/economy/Funds.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "tables/rows_shop.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string>

namespace NewStoreNamespace {
class NewStoreLeftTabsUILogic;
}

using namespace PROTO_FUND;

namespace {

std::string DateOf(std::uint64_t unixTime) { return GameUtil::DateText(std::int64_t(unixTime), "ID_DateSlashes"); }

}  // namespace

class GrowFundLogic::FundTabItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const StdGrowthFund& row, bool chosen) {
    mTData = std::uint32_t(row.ID);
    UpdateLabel("Name", L(row.labelname));
    UpdateActive("Red", GrowFundDataManager::Ins().HasFundTaskAward(mTData));
    ShowChosen(chosen);
  }
};

void GrowFundLogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mTabItemList.OnNew([this](FundTabItem& tab) { tab.OnSelect = {this, &GrowFundLogic::OnClickTab}; });
  need("TabWrap", mTabItemList);
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &GrowFundLogic::OnClickBuy};
  need("Wallet", mWallet);
  need("Toggle", mNotToday);
  need("NormalAward", mNormalAward);
  // The fund is read at the click, so the claim names the tab that is open then.
  mNormalAward.OnClaim = {*this, [this](std::uint32_t task) {
                            mNormalAward.wait.Send(TCM_TASK_REWARD{.fundID = mClickTabFundID, .fundTaskID = task});
                          }};
  mDoubleAward = AddSubUI<DoubleFundAwardUI>("DoubleAward");
}

void GrowFundLogic::ShowUI(const Param& param) {
  const bool returns = IsCovered();  // from the shop for what the fund costs, for example
  GrowFundDataManager& funds = GrowFundDataManager::Ins();
  Listen(funds.changed, &GrowFundLogic::ReloadDatas);
  Listen(funds.tasks.changed, &GrowFundLogic::ReloadDatas);
  Listen(funds.onFundUpdate, &GrowFundLogic::OnFundUpdate);
  // No fund has the focus after a fresh opening, so ReloadDatas picks the first one. After a
  // return the player's tab stays.
  if (!returns) mClickTabFundID = 0;
  Screen::ShowUI(param);
  if (!returns) {
    // The scroll position and the checkbox are set up only for a fresh opening, so a return leaves
    // them as they were. The parameter 1 comes from the offer in FundEntrance.
    UpdateScrollViewReposition("TabView");
    mNotToday->Show("PrefsType_PopWelfare", param.Int() == 1);
  }
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_FUND, CM_FUND_LIST);  // a new rank may have unlocked another fund
}

void GrowFundLogic::OnClickTab(std::uint32_t fund) {
  Services::Ins().PointEvent("查看成长基金", "");
  // The switch doesn't wait for the answer: the call below draws the tab with the figures known so
  // far.
  NetSubsystem::Send(TCM_FUND_BUYNUM{.fundID = fund});
  OnFundUpdate(fund);
}
// With its last claim a fund may leave the list, when the player is reading about another one.
void GrowFundLogic::OnFundUpdate(std::uint32_t fund) {
  // This also runs on the manager's signal, so an update of a listed fund brings its tab to the
  // front. An id that isn't listed leaves the choice alone, and ReloadDatas finds a substitute if
  // necessary.
  const auto all = GrowFundDataManager::Ins().GetStdGrowthFunds();
  if (std::ranges::any_of(all, [fund](const StdGrowthFund* row) { return std::uint32_t(row->ID) == fund; }))
    mClickTabFundID = fund;
  ReloadDatas();
}

void GrowFundLogic::ReloadDatas() {
  mPlayerCurrency->ShowUsual();
  const std::vector<const StdGrowthFund*> all = GrowFundDataManager::Ins().GetStdGrowthFunds();
  const auto chosen =
      std::ranges::find(all, mClickTabFundID, [](const StdGrowthFund* row) { return std::uint32_t(row->ID); });
  // Keeps the chosen fund if it is listed, else takes the first, else none. With the funds 3 and
  // 5, a stored 0 or 7 gives 3. The result is written back because the methods below and the
  // requests use mClickTabFundID.
  const StdGrowthFund* const fund = chosen != all.end() ? *chosen : all.empty() ? nullptr : all[0];
  mClickTabFundID = fund ? std::uint32_t(fund->ID) : 0;
  mTabItemList.Show(
      all, [fund](FundTabItem& tab, const StdGrowthFund* row) { tab.Show(*row, row == fund); }, kKeepPlace);
  UpdateActive("Fund", fund != nullptr);
  UpdateActive("NoFund", fund == nullptr);
  // Goes through the whole table, not just the listed funds: the text for an empty list depends on
  // whether every fund is finished or some are merely not listed.
  const bool finished = std::ranges::all_of(GetMetaDataMap<StdGrowthFund>(), [](const StdGrowthFund& row) {
    return GrowFundDataManager::Ins().FundSataFinish(std::uint32_t(row.ID));
  });
  UpdateLabel("NoFund", L(finished ? "ID_FundAllPaid" : "ID_FundNone"));
  if (fund) ReloadFundInfo(*fund);
}

void GrowFundLogic::ReloadFundInfo(const StdGrowthFund& row) {
  // Expects the manager to have the info of the chosen fund; the pointer isn't checked.
  const TFundInfo& info = *GrowFundDataManager::Ins().GetFundInfo(mClickTabFundID);
  const bool bought = GrowFundDataManager::Ins().IsBuyTragetFund(mClickTabFundID);
  UpdateTexture("Picture", GamePathHelper::GetVehicleTexturePath(row.picture));
  // Compares the names of the effects, not the rows, so an effect shared by several funds stays
  // on.
  for (const StdGrowthFund& one : GetMetaDataMap<StdGrowthFund>())  // the layout may have one for each
    if (!one.effect.empty()) UpdateActive(GetUIGameObject(mRoot, one.effect), one.effect == row.effect);
  UpdateLabel("TitleMiddle", Format(L(row.Title), row.Profit));
  UpdateLabel("Describe", L(row.describe));
  UpdateLabel("Profit", bought ? L("ID_StdGrowthFund_Profit1") : Format(L("ID_GrowthFund_Desc1"), row.Profit));
  UpdateActive("Condition", !bought);  // leaves its room to the label beside it
  UpdateLabel("Condition", L(row.Conditiondescription1));
  UpdateLabel("BuyNum", Format(L("ID_BuyPersonNum"), Format("{0:D8}", info.TotalNum)));
  // Both ends must be set; with only one of them the period is hidden.
  const bool hasPeriod = info.beginTime && info.stopTime;
  UpdateActive("Time", hasPeriod);
  if (hasPeriod) UpdateLabel("Time", Format(L("ID_GrowthFund_Desc3"), DateOf(info.beginTime), DateOf(info.stopTime)));
  ReloadPrice(row);
  ReloadTasks(row);
}

void GrowFundLogic::ReloadPrice(const StdGrowthFund& row) {
  const TFundInfo& info = *GrowFundDataManager::Ins().GetFundInfo(mClickTabFundID);
  const bool money = row.Purchasetype == EFundBuyType_Charge;
  // A fund paid for with items has an empty offer, which also hides the label for the immediate
  // diamonds.
  const auto offer = money ? ChargeDatas::Ins().GetCardChargeItem(row.Rechargemark) : ChargeDatas::Offer();
  // A finished fund with a Buythenumber of 2 or more gets its price back instead of counting as
  // bought. The comparison below relies on the order of the states: from EFundState_Activate on, a
  // fund is bought.
  const bool again = info.fundState == EFundState_Finish && row.Buythenumber >= 2;
  const bool bought = info.fundState >= EFundState_Activate && !again;
  UpdateActive("WalletRow", money && !bought);
  UpdateActive("Addition", offer && offer.item->Diamond && !bought);
  if (offer) UpdateLabel("Addition", Format(L("ID_GetImmediately"), offer.item->Diamond));
  if (bought) return mBuy->ShowDone(L(info.fundState == EFundState_TimeEnd ? "ID_Shop_SellOut" : "ID_Shop_Owned"));
  const bool closed = info.fundState == EFundState_Close;
  // A closed fund that has a condition keeps its button, blocked with that text.
  if (closed && row.Conditiondescription1.empty()) return mBuy->SetActive(false);  // nothing says what it takes
  Price price{.items = Funds::PriceOf(row),
              .tag = money ? std::optional<std::string>(row.Rechargemark) : std::nullopt,
              .blocked = closed ? L(row.Conditiondescription1) : std::string(),
              .goods = std::uint32_t(row.ID)};
  // The question names the first item of the price, so there is none for a price without items.
  if (!price.items.empty())
    price.question = UICommonUtil::BuyQuestion(price.items[0], Format(L(row.Title), row.Profit));
  static constexpr int kDayBags = 202001;  // the store's page with the bags of the day (economy/store/StorePage.h)
  // Only a fund sold for items, with a pathway in its row, leads on to the store.
  if (row.Purchasetype == EFundBuyType_Item && row.pathway)
    price.missing = [] { UISubsystem::PushUIPlugin<NewStoreNamespace::NewStoreLeftTabsUILogic>(nullptr, kDayBags); };
  mBuy->Show(std::move(price));
}

void GrowFundLogic::ReloadTasks(const StdGrowthFund& row) {
  const GrowFundDataManager& funds = GrowFundDataManager::Ins();
  const std::vector<GrowFundTaskGroup> groups = funds.GetGrowFundTaskGroups(mClickTabFundID);
  const bool twice = row.TheTemplate == Funds::kDouble;
  UpdateActive("NormalAward", !twice);
  UpdateActive("DoubleAward", twice);
  // Only this panel gets the extra tasks of the groups; the plain list below uses just the main
  // task of each.
  if (twice) return mDoubleAward->ReloadSelfData(mClickTabFundID, groups);
  std::vector<TaskData> tasks;
  for (const GrowFundTaskGroup& group : groups) {
    // As in the double panel, a missing row puts 0 into the text.
    const auto* asked = GetMetaData<StdTaskComplete>(group.task->task);
    TaskData& task = tasks.emplace_back(funds.tasks.Fill(
        {.id = std::uint32_t(group.task->id),
         .name = Format(L(group.task->Taskdescription), asked ? asked->ConditionP1 : 0),
         .rewards = Funds::RewardOf(*group.task),
         .locked = funds.IsBuyTragetFund(mClickTabFundID) ? std::string() : L("ID_Fund_not_purchased")},
        group.task->task));
    // Comes after Fill so that its count can't replace the 0 of a task that shows no progress.
    if (!group.task->iscount) task.needed = 0;
  }
  mNormalAward.Show(std::move(tasks), mClickTabFundID);
}

void GrowFundLogic::OnClickBuy() { mBuy->Send(TCM_FUND_BUY{.fundID = mClickTabFundID}); }
