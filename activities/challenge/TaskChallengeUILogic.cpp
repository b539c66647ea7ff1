/*
 * Shows the challenges of the day as cells with progress, rewards and the one control that fits
 * their status. A click changes no task here: it sends a request through the AnswerWait that all
 * cells share, and the new state arrives by way of TaskChallenges. Its changed signal makes the
 * screen redraw every cell from the stored tasks. Each cell must therefore be given the AnswerWait
 * before its buttons are used, which the list's OnNew hook does.
 */
#include "activities/challenge/TaskChallengeUILogic.h"

#include "base/Format.h"
#include "core/setting/GameSetting.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "rules/activities/ChallengePrice.h"
#include "state/activities/challenge/TaskChallenges.h"
#include "state/activities/tasks/TaskData.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/PriceButton.h"

#include <algorithm>
#include <utility>

using namespace PROTO_TASKCHALLENGE;

namespace {

// Levels 5 and 6 share one sign, and whatever lies outside 2 to 6 gets the default.
const char* SignOfQuality(int level) {
  switch (level) {
    case 2: return "tp_jx_lv";
    case 3: return "tp_jx_lan";
    case 4: return "tp_jx_zi";
    case 5:
    case 6: return "tp_jx_cheng";
    default: return "tp_jx_bai";
  }
}

}  // namespace

// Keeps a copy of the task it last showed; the click handlers read their slot from that copy, so a
// request concerns the challenge on display.
class TaskChallengeUILogic::TaskItem : public Cell<stTask> {
public:
  using Cell<stTask>::Cell;
  void LoadUI() override {
    need("Rewards", mItems);
    need("ExchangeButton", mExchange);
    mExchange->SetQuiet();
    mExchange->OnPay = {*this, [this] {
                          // Noted before the request goes out, so that ReloadDatas can recognise
                          // the replacement when it comes.
                          mSwapped = mTData.taskstdid;
                          mAnswer->Send(TCM_TASKCHALLENGE_REFRESH{.idx = mTData.idx});
                        }};
    need("OKButton").click({*this, [this](const Ref<engine::Node>&) {
                              SoundReplace::PlayUISound("点击领取");
                              mAnswer->Send(TCM_TASKCHALLENGE_GETREWARD{.idx = mTData.idx});
                            }});
  }
  // Keeps a plain pointer without owning the object. It must run before any click, since both
  // handlers go through that pointer.
  void Await(AnswerWait& answer) {
    mAnswer = &answer;
    answer.Holds(mExchange->GetItemObj());
    answer.Holds(Find<engine::Node>("OKButton"));
  }
  void ReloadDatas(stTask task) override {
    // Has to be worked out before mTData is overwritten, as it compares the old task with the new.
    // If the player exchanges 7 and 9 arrives, the old id equals mSwapped and differs from 9, so
    // the effect plays; a further reload with 9 no longer matches 7. The test for 0 keeps a new
    // cell, where both ids may be 0, from playing it.
    const bool exchanged = mSwapped && mTData.taskstdid == mSwapped && mTData.taskstdid != task.taskstdid;
    mTData = std::move(task);
    const auto* row = GetMetaData<StdTaskChallenge>(mTData.taskstdid);
    if (!row) return;
    if (exchanged) UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_TaskChallengeFrame_shuaxin"), true);
    UpdateTexture("IconTexture", GamePathHelper::GetFlashGiftTexturePath(row->icon));
    UpdateLabel("Name", L(row->taskName));
    UpdateLabel("Des", TaskExplanation(row->taskName, row->describe));
    UpdateSprite("TaskQuality", SignOfQuality(row->level));
    ShowProgress(row->completeID1);
    mItems.Show(ReadPairs(*row, "unLvReward{}", "unLvRewardNum{}", PairRule::StopAtEmptyId),
                &PublicRewardItem::ShowReward);
    // The status has a single value, so at most one of these three is visible.
    UpdateActive("OKButton", mTData.status == TaskChallenges::Claimable);
    UpdateActive("FinishedSprite", mTData.status == TaskChallenges::Rewarded);
    UpdateActive("ExchangeButton", mTData.status == TaskChallenges::InProgress);
    if (mTData.status == TaskChallenges::InProgress) ShowPrice();
  }

private:
  void ShowProgress(int condition) {
    const auto* asked = GetMetaData<StdTaskComplete>(condition);
    if (!asked) return;
    const auto one = std::ranges::find(mTData.progress, std::uint32_t(condition), &stProgress::conditionid);
    // With 5 asked, a running task shows 0/5 if its progress has no entry for the condition, and
    // 5/5 if the entry says 7. A task that is no longer in progress shows 5/5 whatever its entries
    // say.
    const std::int64_t reached = mTData.status != TaskChallenges::InProgress ? asked->ConditionP1
                                 : one == mTData.progress.end()
                                     ? 0
                                     : std::min<std::int64_t>(one->progressval, asked->ConditionP1);
    UpdateLabel(Find<engine::Label>("Progress"), Format("{0}/{1}", reached, asked->ConditionP1),
                UICommonUtil::Ink(mTData.status == TaskChallenges::InProgress ? "text" : "accent"));
    // The lower bound of 1 prevents a division by zero when the table asks for 0. The casts keep
    // the fraction: 2 of 5 gives 0.4, where whole numbers would give 0.
    if (const auto bar = Find<engine::Slider>("ProgressBar"))
      UpdateValue(bar, float(reached) / float(std::max<std::int64_t>(asked->ConditionP1, 1)));
  }
  void ShowPrice() {
    const TaskChallenges& all = TaskChallenges::Ins();
    // Looks up the price of the coming exchange, not of the last: after 2 paid ones it asks for
    // number 3.
    const auto* price = PriceOfExchange(all.paid + 1);
    // Free exchanges come first, even when none are left to pay for or no price exists. After
    // them, a missing price ends the offer just as a used-up count does, so the last branch can
    // rely on the price.
    if (all.free)
      mExchange->Show({.caption = Format(L("ID_TaskChallenge_Free"), all.free)});
    else if (!all.left || !price)
      mExchange->ShowDone(L("ID_TaskChallenge_CountNotEnough"));
    else
      mExchange->Show({.items = {{MoneyItem(std::uint32_t(price->currencyType)), price->currencyCount}},
                       .caption = L("ID_TaskChallenge_Exchange")});
  }

  CellList<PublicRewardItem> mItems;
  std::shared_ptr<PriceButton> mExchange;
  std::uint32_t mSwapped = 0;  // the last challenge that the player has exchanged: new ones also come at midnight
  AnswerWait* mAnswer = nullptr;
};

void TaskChallengeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("Grid", mTaskItems);
  // Set before the list is first filled, so that no cell is created without its AnswerWait.
  mTaskItems.OnNew([this](TaskItem& cell) { cell.Await(mAnswer); });
  need("BattleCloseShow").click({*this, [this](const Ref<engine::Node>&) {
                                   // Flips the stored setting; the reload then brings the mark in
                                   // line with it.
                                   GameSetting::EnableBattleCloseTaskChallenge.Set(
                                       !GameSetting::EnableBattleCloseTaskChallenge());
                                   ReloadDatas();
                                 }});
}

void TaskChallengeUILogic::ShowUI(const Param& param) {
  Listen(TaskChallenges::Ins().changed, &TaskChallengeUILogic::ReloadDatas);
  Screen::ShowUI(param);
  using namespace PROTO_ITEMPACK;
  mPlayerCurrencyUI->ReloadDatas({CurrencyType_Silver, CurrencyType_Gold});
}

// Draws everything from TaskChallenges and the setting, with no copy in the screen, so it can be
// called again after any change.
void TaskChallengeUILogic::ReloadDatas() {
  const TaskChallenges& all = TaskChallenges::Ins();
  mTaskItems.Show(all.tasks, &TaskItem::ReloadDatas);
  UpdateLabel("ResidueRefNum", Format(L("ID_Tip_Value"), L("ID_TaskChallenge_ResidueRefNum"), all.left));
  // The mark is the reverse of the setting: it shows while the setting is off.
  UpdateActive("Selection", !GameSetting::EnableBattleCloseTaskChallenge());
}
