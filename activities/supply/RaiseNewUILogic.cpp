/*
 * Runs the fundraising screen, from the offer to the result. Raise sends the request, and the
 * result arrives in OnResult, which keeps it in mResult and starts the chain of ShowMultiplier
 * steps. While mResult holds entries, ReloadDatas draws nothing; ShowRaiseResultInfo empties it
 * through TakeResult and only then redraws. Each delayed step carries the number of its run and
 * stops once mRun has moved on, be it through a new result, a skip or the closing of the screen.
 */
#include "activities/supply/RaiseNewUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "state/economy/vip/VipDatas.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/enums.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <utility>

using namespace PROTO_EXCHANGE;

class RaiseNewUILogic::RaiseRecordItem : public Cell<TLog> {
public:
  using Cell<TLog>::Cell;
  void ReloadDatas(TLog log) override {
    mTData = std::move(log);
    UpdateLabel("RecordTime", GameUtil::DateText(std::int64_t(mTData.time), "ID_DateSlashes"));
    // Multipliers of 0 and 1 show the plain amount. Otherwise the text has the multiplier and the
    // product: 200 with a multiplier of 5 gives 1000.
    UpdateLabel("RecordTip", mTData.double_ < 2
                                 ? Format(L("ID_RaiseRecordTip1"), mTData.money)
                                 : Format(L("ID_RaiseRecordTip2"), mTData.double_, mTData.money * mTData.double_));
  }
};

void RaiseNewUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("ProbabilityPromptBtn", mOdds);
  mOdds->Show("fundraising", L("ID_RaiseHelp"));
  need("OperateParent1", mOperate1);
  need("OperateParent2", mOperate2);
  mOperate1->OnDraw = {*this, [this] { Raise(1); }};
  mOperate2->SetQuiet();
  mOperate2->OnDraw = {*this, [this] { Raise(2); }};
  need("ProgressBox", mBox);
  mBox.OnClaim = {*this, [this](std::uint32_t box) { mBox.wait.Send(TCM_GOLD_EXCHANGE_REWARD{.reward_id = box}); }};
  need("RecordWrapEx", mRecords);
  need("Mask").click({*this, [this](const Ref<engine::Node>&) { ShowRaiseResultInfo(); }});
  need("VIPLeave").click({*this, [](const Ref<engine::Node>&) {
                            UICommon::ShowQuickUI({QuickUIType(FunctionType::VIP)});
                          }});
}

void RaiseNewUILogic::ShowUI(const Param& param) {
  Listen(RaiseDataManager::Ins().changed, &RaiseNewUILogic::ReloadDatas);
  Listen(RaiseDataManager::Ins().OnReceiveResultInfoCallBack, &RaiseNewUILogic::OnResult);
  Listen(VipEvents::Ins().onVipUpdate, &RaiseNewUILogic::ReloadDatas);  // a higher level raises more at once
  // ReloadDatas returns early as long as a result is held, so the screen starts with none.
  mResult = {};
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ShowUsual();
  for (const char* stage : {"MaskPanel", "MagnificationParent"}) UpdateActive(stage, false);
}

void RaiseNewUILogic::HideUI() {
  // Ends the steps that are still scheduled, before the result is taken from them.
  ++mRun;
  if (!mResult.data_list.empty()) ObtainedEarlier::Ins().Add(TakeResult());  // the main screen shows it
  Screen::HideUI();
}

void RaiseNewUILogic::Raise(std::uint32_t way) {
  // The two offers share one wait: an unanswered request from either blocks both.
  if (mOperate1->Waits() || mOperate2->Waits()) return;
  (way == 1 ? mOperate1 : mOperate2)->Send(TCM_GOLD_EXCHANGE{.exchange_id = way});
}

void RaiseNewUILogic::ReloadDatas() {
  if (!mResult.data_list.empty()) return;  // it would reveal the results that are still to be shown
  const RaiseDataManager& datas = RaiseDataManager::Ins();
  const int left = datas.SurplusRaiseCount();
  UpdateLabel("RaiseCount", Format(L("ID_TodayRaiseCount"), left));
  const bool higher = GetMetaData<StdVip>(VipDatas::Ins().GetVipLv() + 2) != nullptr;
  // With no raises left, this panel replaces the offers only if the StdVip row exists. Otherwise
  // the offers stay visible, and ShowOffer blocks them.
  UpdateActive("VIPParent", left == 0 && higher);
  UpdateActive("RaiseStartParent", left > 0 || !higher);
  ShowOffer(*mOperate1, 1);
  ShowOffer(*mOperate2, 2);
  mBox.Show(datas.Boxes(), datas.GetNewRaiseCount());
  std::vector<TLog> logs = datas.RaiseInfo ? datas.RaiseInfo->log_list : std::vector<TLog>();
  // Newest first; among logs of the same time, the higher ID comes first.
  std::ranges::sort(logs, std::greater(), [](const TLog& log) { return std::pair(log.time, log.id); });
  UpdateActive("NoRecords", logs.empty());
  mRecords.Show(std::move(logs), &RaiseRecordItem::ReloadDatas, kKeepPlace);
}

void RaiseNewUILogic::ShowOffer(DrawOffer& offer, std::uint32_t way) const {
  const RaiseDataManager& datas = RaiseDataManager::Ins();
  const auto* row = GetMetaData<StdGoldExchange>(way);
  // The offer shrinks to what is left today: a row for 10 raises with 3 left offers 3.
  const int times = row ? std::min(int(row->RaiseCount), datas.SurplusRaiseCount()) : 0;
  const bool one = way == 1;
  // With one raise left or none, the second offer would only repeat the first, so it is hidden.
  UpdateActive(offer.GetItemObj(), row && (one || times > 1));
  if (!row) return;
  DrawTerms terms{.caption = times > 1 ? Format(L("ID_RaiseCountTip"), times) : L("ID_RaiseOnce")};
  // Free raises are used up first: of 3 raises with 1 free, 2 are paid, and the price for all 3 is
  // shown as the earlier one. With none left, 0 counts as 1, so that a blocked offer can still
  // show the price of a single raise.
  const int paid = std::max(0, std::max(times, 1) - datas.FreeLeft());
  if (paid) {
    terms.price = {{MoneyItem(std::uint32_t(row->currency)), row->CostOfGold * paid}};
    if (paid < times) terms.before = row->CostOfGold * times;
  } else if (one) {
    // Only the single offer is renamed; the larger one keeps its number of raises when all of them
    // are free.
    terms.caption = L("ID_Shop_Free");
  }
  if (times == 0) terms.blocked = Format(L("ID_TodayRaiseCount"), 0);
  offer.Show(std::move(terms));
}

// ---- the result

void RaiseNewUILogic::OnResult(const TSM_GOLD_EXCHANGE_RESULT& result) {
  mResult = result;
  if (mResult.data_list.empty()) return;
  UpdateActive("MaskPanel", true);
  // The new number also stops the steps of a result that is still being shown.
  ShowMultiplier(++mRun, 0);
}

void RaiseNewUILogic::ShowMultiplier(int run, std::size_t index) {
  constexpr double kEach = 0.7;  // s
  if (run != mRun) return;
  // One step past the last entry ends the animation. With 3 entries, the steps come at 0, 0.7 and
  // 1.4 s, and the complete result at 2.1 s.
  if (index == mResult.data_list.size()) return ShowRaiseResultInfo();
  UpdateActive("MagnificationParent", true);
  constexpr std::uint32_t kLucky = 5;
  constexpr int kComes = 5, kComesLarge = 6;  // tween groups
  // A multiplier of 0 is shown as ×1.
  const std::uint32_t times = std::max(mResult.data_list[index].double_, 1u);
  const bool lucky = times >= kLucky;
  UpdateLabel("Magnification", Format("×{0}", times));
  if (index == 0) UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_RaiseFundingFrame_baoxiang_dakai"), true);
  UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_RaiseFundingFrame_huode"), true);
  UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_RaiseFundingFrame_guangdian"), lucky);
  UIHelper::PlayTweenWithGroup(Find<engine::Node>("MagnificationParent"), lucky ? kComesLarge : kComes);
  After(kEach, [this, run, index] { ShowMultiplier(run, index + 1); });
}

void RaiseNewUILogic::ShowRaiseResultInfo() {
  // Both a click on the mask and the last step lead here; whichever comes second finds the result
  // already taken.
  if (mResult.data_list.empty()) return;
  ++mRun;
  for (const char* stage : {"MaskPanel", "MagnificationParent"}) UpdateActive(stage, false);
  // Must come before ReloadDatas, which would return early if mResult still had its entries.
  UIHelper::ShowObtainItem(TakeResult());
  mRecords.Clear();  // begins with the new ones
  ReloadDatas();
}

std::shared_ptr<ObtainItemData> RaiseNewUILogic::TakeResult() {
  // Leaves an empty result behind, so the same entries can't be handed out twice.
  return RaiseDataManager::Obtained(std::exchange(mResult, {}));
}
