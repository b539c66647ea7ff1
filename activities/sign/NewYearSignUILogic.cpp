/*
 * Shows the New Year presents as a row of cells, with the rewards and claim button of one of them
 * below. The task log says which presents exist and their status, and StdTaskNewYear supplies
 * texts and pictures. mChosen holds the selected present, or 0 while the screen picks one itself.
 * Clicks and changes of the log lead to ReloadDatas, which settles what is shown; Take sends the
 * claim, and the log's signal then lets ShowNext move on.
 */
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

namespace {

// Those that the server offers, from the first day on.
std::vector<const StdTaskNewYear*> Presents() {
  std::vector<const StdTaskNewYear*> presents;
  // An entry whose id has no row in the table is skipped.
  for (const TaskLog::Entry& entry : NewYearDatas::Ins().tasks.All())
    if (const auto* row = GetMetaData<StdTaskNewYear>(entry.id)) presents.push_back(row);
  std::ranges::sort(presents, {}, &StdTaskNewYear::ID);
  return presents;
}

// The first one that can be claimed; 0: none.
std::uint32_t NextPresent() {
  // Presents() is sorted by ID, so the earliest wins: if 1 is claimed while 2 and 3 wait, the
  // result is 2.
  for (const StdTaskNewYear* present : Presents())
    if (NewYearDatas::Ins().tasks.StatusOf(std::uint32_t(present->ID)) == kTaskWaits) return std::uint32_t(present->ID);
  return 0;
}

}  // namespace

class NewYearSignUILogic::NewYearSignItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const StdTaskNewYear& present, bool chosen, int index) {
    constexpr float kHang = 8;  // units; the row zigzags like a garland
    // Cells at even places shift by 8 and those at odd places by -8.
    if (const auto place = RootObj->Get<engine::Place>()) place->shift.y = index % 2 ? -kHang : kHang;
    // BringIntoSight also finds the cell by this id.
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
    // A click only selects; claiming takes the button.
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
  // A fresh opening forgets the choice and scrolls anew, while a return from a covering screen
  // keeps both.
  if (!IsCovered()) mChosen = mInSight = 0;
  Screen::ShowUI(param);
}

void NewYearSignUILogic::ReloadDatas() {
  const std::vector<const StdTaskNewYear*> presents = Presents();
  const auto* event = ActivityDatas::Ins().Find(NewYearDatas::Event());
  mLeft->Until(event ? event->end_time : 0);
  // Must come before the fallback below, which reads the first present.
  if (presents.empty()) return CloseEnded(this);  // the rest comes by mail
  // Shows the chosen present, or else one that can be claimed.
  const auto found = std::ranges::find(presents, std::int64_t(mChosen ? mChosen : NextPresent()), &StdTaskNewYear::ID);
  // The first present stands in when none can be claimed or the chosen one has left the log.
  // mChosen stays as it is, so an automatic pick remains open to change.
  const auto* shown = found != presents.end() ? *found : presents[0];
  mPresents.Show(
      presents,
      [shown](NewYearSignItem& cell, const StdTaskNewYear* row, int index) { cell.Show(*row, row == shown, index); },
      kKeepPlace);
  ShowPresent(*shown);
  BringIntoSight(std::uint32_t(shown->ID));
}

void NewYearSignUILogic::BringIntoSight(std::uint32_t present) {
  constexpr double kArranged = 0.1;  // s until new cells have their places
  // Scrolls only when another present is shown. Otherwise each reload would pull the row back from
  // where the player has moved it.
  if (std::exchange(mInSight, present) == present) return;
  // The callback reads mInSight when it runs, so if the selection changes within the delay, both
  // callbacks go to the latest present.
  After(kArranged, [this] {
    mPresents.Each([this](NewYearSignItem& cell, int) {
      if (cell.ItemDatas() == mInSight) mView->SpringTo(mView->OffsetToShow(*cell.GetItemObj()));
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
  // Any status other than waiting or claimed counts as not yet, but only a running task gets the
  // text that explains it.
  mClaim->Show(status == kTaskWaits     ? Claim::Now
               : status == kTaskClaimed ? Claim::Taken
                                        : Claim::NotYet,
               status == kTaskRuns ? L("ID_Event_NotYet") : "");
}

void NewYearSignUILogic::Take() {
  // Checked at the click, since the event can end while the screen is open.
  if (!ActivityDatas::Ins().RunsNow(NewYearDatas::Event())) return UIHelper::ShowToast({L("ID_OP_UnOpenTask")});
  // The same choice as in ReloadDatas, so the button claims the present on display. If it doesn't
  // wait to be claimed, nothing is sent.
  const std::uint32_t due = mChosen ? mChosen : NextPresent();
  if (NewYearDatas::Ins().tasks.StatusOf(due) != kTaskWaits) return;
  // Fixes an automatic pick. After the last of three presents is claimed, mChosen 3 keeps it on
  // display, whereas 0 would fall back to the first.
  mChosen = due;
  mClaim->Send(TCM_TASKNEWYEAR_GETREWARD{.taskstdid = mChosen, .show = 1});
}

// After a claim and at midnight: selects the next one that can be claimed. One that the player has chosen to look
// forward to stays.
void NewYearSignUILogic::ShowNext() {
  const std::uint32_t next = NextPresent();
  // If the chosen present 2 is claimed and 3 waits, 3 is selected. A chosen present 5 that still
  // runs stays, and with nothing to claim the choice doesn't change.
  if (next && (!mChosen || NewYearDatas::Ins().tasks.StatusOf(mChosen) == kTaskClaimed)) mChosen = next;
  ReloadDatas();
}
