/*
 * Fills a panel with the goals of one fund: each row has a common reward and an extra one for
 * buyers, and one more button claims everything. The owner passes the fund and its task groups to
 * ReloadSelfData, which hands each cell its group. Claims only go out as requests; what is
 * claimable or taken is read from GrowFundDataManager at the next reload.
 */
#include "economy/funds/DoubleFundAwardUI.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/Funds.h"
#include "tables/rows_shop.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicRewardItem.h"

#include <algorithm>

using namespace PROTO_FUND;

class DoubleFundAwardUI::DoubleGrowFundTaskItem : public Cell<GrowFundTaskGroup> {
public:
  using Cell<GrowFundTaskGroup>::Cell;
  void LoadUI() override {
    need("CommonAwardView", mCommon);
    need("ExtraAwardView", mExtra);
    need("CommonGetButton", mCommonGet);
    need("ExtraGetButton", mExtraGet);
  }
  // The same as for the button that claims all.
  void Await(AnswerWait& answer) {
    answer.Holds(mCommonGet->GetItemObj());
    answer.Holds(mExtraGet->GetItemObj());
    // Both callbacks read mTData at the click, so they claim for the group shown last. They hold a
    // reference to the wait of mGetButton, which must outlive them.
    mCommonGet->OnClaim = {*this, [this, &answer] { Claim(answer, {mTData.task}); }};
    mExtraGet->OnClaim = {*this, [this, &answer] { Claim(answer, mTData.extra); }};
  }

  void Show(const GrowFundTaskGroup& group) {
    mTData = group;
    const GrowFundDataManager& funds = GrowFundDataManager::Ins();
    // Without a row in StdTaskComplete the goal is formatted with 0 and has no progress line.
    const auto* asked = GetMetaData<StdTaskComplete>(group.task->task);
    std::string goal = Format(L(group.task->Taskdescription), asked ? asked->ConditionP1 : 0);
    if (group.task->iscount && asked)
      goal += "\n" + ProgressText(funds.tasks.Fill({.id = std::uint32_t(group.task->id)}, group.task->task));
    UpdateLabel("Condition", goal);
    mCommon.Show(Funds::RewardOf(*group.task), &PublicRewardItem::ShowReward);
    Items extra;
    for (const StdFundtask* one : group.extra) std::ranges::copy(Funds::RewardOf(*one), std::back_inserter(extra));
    mExtra.Show(extra, &PublicRewardItem::ShowReward);
    // The group is passed on without its extra tasks, so this state is that of the common reward
    // alone.
    mCommonGet->Show(StateOf({.task = group.task}));
    const bool bought = funds.IsBuyTragetFund(std::uint32_t(group.task->fund));
    UpdateActive("ExtraLock", !bought && !group.extra.empty());
    UpdateActive("ExtraGetButton", bought && !group.extra.empty());
    // Regroups the extra tasks to rate them alone: A, B and C become the task A with the extras B
    // and C. The check for an empty list protects the access to the first one.
    if (!group.extra.empty())
      mExtraGet->Show(StateOf({.task = group.extra[0], .extra = {group.extra.begin() + 1, group.extra.end()}}));
  }

private:
  static ::Claim StateOf(const GrowFundTaskGroup& group) {
    const std::uint32_t state = GrowFundDataManager::Ins().FundTaskState(group);
    return state == kTaskWaits ? ::Claim::Now : state == kTaskClaimed ? ::Claim::Taken : ::Claim::NotYet;
  }
  // Sends one request for each reward that can be claimed.
  static void Claim(AnswerWait& answer, const std::vector<const StdFundtask*>& tasks) {
    answer.Around([&] {
      for (const StdFundtask* one : tasks)
        if (GrowFundDataManager::Ins().tasks.StatusOf(std::uint32_t(one->id)) == kTaskWaits)
          NetSubsystem::Send(TCM_TASK_REWARD{.fundID = std::uint32_t(one->fund), .fundTaskID = std::uint32_t(one->id)});
    });
  }

  CellList<PublicRewardItem> mCommon, mExtra;
  std::shared_ptr<ClaimButton> mCommonGet, mExtraGet;
};

void DoubleFundAwardUI::LoadResource() {
  need("TaskWrap", mTaskList);
  need("GetButton", mGetButton);
  mGetButton->first = L("ID_GrowthFund_Desc2");
  mGetButton->OnClaim = {this, &DoubleFundAwardUI::OnClickGetBut};
  mTaskList.OnNew([this](DoubleGrowFundTaskItem& cell) { cell.Await(mGetButton->wait); });
}

void DoubleFundAwardUI::ReloadSelfData(std::uint32_t fund, const std::vector<GrowFundTaskGroup>& growFundTaskGroups) {
  const GrowFundDataManager& funds = GrowFundDataManager::Ins();
  // Stores the new fund and compares the old one: a reload of the same fund keeps the list's
  // place, another fund doesn't.
  const bool same = std::exchange(mFund, fund) == fund;
  // Counts groups by their common task; unclaimed extras don't matter. With 3 of 8 claimed the
  // label is 3/8 and the bar 0.375. The minimum of 1 below prevents a division by zero for an
  // empty list.
  const auto paid = std::ranges::count_if(growFundTaskGroups, [&](const GrowFundTaskGroup& group) {
    return funds.tasks.StatusOf(std::uint32_t(group.task->id)) == kTaskClaimed;
  });
  const auto count = std::ssize(growFundTaskGroups);
  UpdateLabel("ScheduleLabel", Format("{0}/{1}", paid, count));
  UpdateValue(Find<engine::Slider>("ScheduleBar"), float(paid) / float(std::max<std::ptrdiff_t>(count, 1)));
  UpdateActive("LockMask", !funds.IsBuyTragetFund(fund));
  if (funds.FundSataFinish(fund))
    mGetButton->Show(Claim::Taken);
  else
    mGetButton->Show(funds.HasFundTaskAward(fund) ? Claim::Now : Claim::NotYet, L("ID_OneKeyReceive"));
  const auto show = [](DoubleGrowFundTaskItem& cell, const GrowFundTaskGroup& group) { cell.Show(group); };
  if (same)
    mTaskList.Show(growFundTaskGroups, show, kKeepPlace);
  else
    mTaskList.Show(growFundTaskGroups, show);
}

void DoubleFundAwardUI::OnClickGetBut() { mGetButton->Send(TCM_REWARD_ONE_KEY{.fundID = mFund}); }
