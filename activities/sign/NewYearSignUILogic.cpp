#include "activities/sign/NewYearSignUILogic.h"

#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "protocol/PROTO_TASK.h"
#include "state/activities/ActivityDatas.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>
#include <utility>

using namespace PROTO_TASK;

class NewYearSignUILogic::NewYearSignItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const StdTaskNewYear& present, bool chosen, int index) {
    constexpr float kHang = 8;  // units; the row zigzags like a garland
    if (const auto place = RootObj->Get<engine::Place>()) place->shift.y = index % 2 ? -kHang : kHang;
    mTData = std::uint32_t(present.ID);
    const std::uint32_t status = NewYearDatas::Ins().tasks.StatusOf(mTData);
    UpdateLabel("ItemLabel", L(present.TaskName));
    UpdateSprite("Pendant", Format("newyear.{0}", present.Pendant));
    ShowChosen(chosen);
    UpdateActive("Chosen", chosen);
    UpdateActive("Red", status == kTaskWaits);
    UpdateActive("Got", status == kTaskClaimed);
  }
};

void NewYearSignUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ActivityTimeLab", mLeft);
  need("BtnItemScrollView", mView);
  need("BtnItemGrid", mPresents);
  mPresents.OnNew([this](NewYearSignItem& cell) {
    cell.OnSelect = {*this, [this](std::uint32_t present) {
                       mChosen = present;
                       ReloadDatas();
                     }};
  });
  need("ItemGrid", mRewards);
  need("GetButton", mClaim);
  mClaim->OnClaim = {this, &NewYearSignUILogic::Take};
}

void NewYearSignUILogic::ShowUI(const Param& param) {
  Listen(NewYearDatas::Ins().tasks.changed, &NewYearSignUILogic::ShowNext);
  if (!IsCovered()) mChosen = mInSight = 0;
  Screen::ShowUI(param);
}

void NewYearSignUILogic::ReloadDatas() {
  const TaskLog& tasks = NewYearDatas::Ins().tasks;
  std::vector<const StdTaskNewYear*> presents;
  for (const TaskLog::Entry& entry : tasks.All())
    if (const auto* row = GetMetaData<StdTaskNewYear>(entry.id)) presents.push_back(row);
  const auto* event = ActivityDatas::Ins().Find(NewYearDatas::Event());
  mLeft->Until(event ? event->end_time : 0);
  if (presents.empty()) return CloseEnded(this);  // the rest comes by mail
  // Shows the chosen present, or else one that can be claimed.
  const auto waits = std::ranges::find_if(
      presents, [&](const auto* row) { return tasks.StatusOf(std::uint32_t(row->ID)) == kTaskWaits; });
  const auto chosen =
      std::ranges::find_if(presents, [this](const auto* row) { return std::cmp_equal(row->ID, mChosen); });
  const auto* shown = chosen != presents.end() ? *chosen : waits != presents.end() ? *waits : presents[0];
  mPresents.Show(
      presents,
      [shown](NewYearSignItem& cell, const StdTaskNewYear* row, int index) { cell.Show(*row, row == shown, index); },
      kKeepPlace);
  ShowPresent(*shown);
  BringIntoSight(std::uint32_t(shown->ID));
}

void NewYearSignUILogic::BringIntoSight(std::uint32_t present) {
  constexpr double kArranged = 0.1;  // s until new cells have their places
  if (std::exchange(mInSight, present) == present) return;
  After(kArranged, [this] {
    mPresents.Each([this](NewYearSignItem& cell, int) {
      if (cell.ItemDatas() == mInSight) mView->SpringTo(mView->OffsetToCenter(*cell.GetItemObj()));
    });
  });
}

void NewYearSignUILogic::ShowPresent(const StdTaskNewYear& present) {
  const auto id = std::uint32_t(present.ID);
  const std::uint32_t status = NewYearDatas::Ins().tasks.StatusOf(id);
  UpdateLabel("TitleLab", L(present.Title));
  UpdateLabel("ActivityDesLab", L(present.Describe));
  UpdateTexture("ActiveBG", Format("GUI/Textures/festival/{0}", present.Picture));
  UpdateSprite("PendantObj", Format("newyear.{0}", present.Pendant));
  mRewards.Show(ReadPairs(present, "Item{}", "Number{}", PairRule::StopAtEmptyPair), &PublicRewardItem::ShowReward);
  mClaim->Show(status == kTaskWaits     ? Claim::Now
               : status == kTaskClaimed ? Claim::Taken
                                        : Claim::NotYet,
               status == kTaskRuns ? L("ID_Event_NotYet") : "");
}

void NewYearSignUILogic::Take() {
  if (!ActivityDatas::Ins().RunsNow(NewYearDatas::Event())) return UIHelper::ShowToast({L("ID_OP_UnOpenTask")});
  const auto& all = NewYearDatas::Ins().tasks.All();
  const auto waits = std::ranges::find_if(all, [this](const TaskLog::Entry& entry) {
    return entry.status == kTaskWaits && (!mChosen || entry.id == mChosen);
  });
  if (waits == all.end()) return;
  mChosen = waits->id;
  mClaim->Send(TCM_TASKNEWYEAR_GETREWARD{.taskstdid = mChosen, .show = 1});
}

// After a claim and at midnight: selects the next one that can be claimed. One that the player has chosen to look
// forward to stays.
void NewYearSignUILogic::ShowNext() {
  const TaskLog& tasks = NewYearDatas::Ins().tasks;
  const auto next = std::ranges::find(tasks.All(), std::uint32_t(kTaskWaits), &TaskLog::Entry::status);
  if (next != tasks.All().end() && (!mChosen || tasks.StatusOf(mChosen) == kTaskClaimed)) mChosen = next->id;
  ReloadDatas();
}
