/*
 * Runs the activity centre: a list of daily or limited events and, beside it, the page of the
 * chosen one. Clicks change mChosen or mPage and call ReloadDatas, which checks both against the
 * events that exist now, draws the list and ends in ShowPage. That swaps the page only if mChosen
 * differs from mOpen, so repeated reloads don't disturb an open page. EverySecond compares the
 * current counts with those of the last reload and so notices events that begin or end without a
 * message.
 */
#include "activities/centre/ActivityMainUILogic.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "state/activities/ActivityDateManager.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "ui/motion/PageSlide.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

namespace {

const std::vector<const ActivityDatas::Activity*> ListOf(std::uint32_t page) {
  const ActivityDatas& all = ActivityDatas::Ins();
  return page == EPAGE_TIME_LIMIT ? all.GetTimeLimitActivityList() : all.GetDaylyActivityList();
}

int CountRed(const std::vector<const ActivityDatas::Activity*>& list) {
  return int(std::ranges::count_if(
      list, [](const auto* one) { return ActivityDatas::Ins().IsShowActivityRedPoint(one->activity_id); }));
}

// Sums up both lists for a cheap comparison: 3 daily events with 1 red dot and 2 limited ones with
// 2 give {5, 3}.
std::pair<std::size_t, int> CountsNow() {
  const auto daily = ListOf(EPAGE_DAILY), limited = ListOf(EPAGE_TIME_LIMIT);
  return {daily.size() + limited.size(), CountRed(daily) + CountRed(limited)};
}

}  // namespace

class ActivityMainUILogic::ActivityItem : public Cell<Activity> {
public:
  explicit ActivityItem(Ref<engine::Node> object) : Cell<Activity>(std::move(object), true) {}
  Callback<void(std::uint32_t activity)> OnChoose;
  void OnClickItem(Ref<engine::Node>) override { OnChoose(mTData.activity_id); }
  void Show(const Activity& activity, bool chosen) {
    mTData = activity;
    UpdateLabel("ItemTitle", L(activity.activity_name));
    // The chosen event's button is disabled, so it can't be chosen a second time.
    UpdateEnabled(RootObj->Get<engine::Button>(), !chosen);
    UpdateActive("RedPoint", ActivityDatas::Ins().IsShowActivityRedPoint(activity.activity_id));
    constexpr const char* kTags[] = {"", "ID_NoticeHot", "ID_NoticeRecommend", "ID_NoticeNEW"};
    // Status is the index into kTags: 2 gives ID_NoticeRecommend. 0 and values past the table's
    // end mean no tag, and the test keeps the access below in range.
    const bool tagged = activity.status > 0 && activity.status < std::size(kTags);
    UpdateActive("Tag", tagged);
    constexpr float kBelowTag = -8;
    // Set in both cases, so that a cell which loses its tag gets its title back at 0.
    Find<engine::Node>("ItemTitle")->SetLocalPosition({0, tagged ? kBelowTag : 0, 0});
    if (tagged) UpdateLabel("TagText", L(kTags[activity.status]));
  }
};

void ActivityMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &ActivityMainUILogic::Close);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("ActivityWrap", mList);
  mList.OnNew([this](ActivityItem& cell) { cell.OnChoose = {this, &ActivityMainUILogic::Choose}; });
  need("DaylyActivity").click({*this, [this](const Ref<engine::Node>&) { Turn(EPAGE_DAILY); }});
  need("TimeActivity").click({*this, [this](const Ref<engine::Node>&) { Turn(EPAGE_TIME_LIMIT); }});
  mPages.Load(*this);
}

void ActivityMainUILogic::ShowUI(const Param& param) {
  const auto wanted = std::uint32_t(param.Int().value_or(0));
  // The remembered event is cleared even if it isn't used below, so it can bring the player back
  // only once.
  const std::uint32_t returnsTo = std::exchange(ActivityDateManager::Ins().PickOnActivityID, 0);
  // Players who return from another screen see the activity that they had chosen.
  if (!IsCovered() || !mChosen) {
    // An event asked for by the caller goes before the remembered one. With neither, mChosen is 0
    // and ReloadDatas takes the first in the list.
    mChosen = wanted ? wanted : returnsTo;
    mAnotherList = true;
    mPage = EPAGE_DAILY;
  }
  // The list has to match the event. Otherwise ReloadDatas wouldn't find a limited event among the
  // daily ones and would replace it.
  if (const Activity* start = ActivityDatas::Ins().GetActivity(mChosen)) mPage = start->page_type;
  Listen(ActivityDatas::Ins().changed, &ActivityMainUILogic::ReloadDatas);
  Listen(ActivityLines::Ins().changed, &ActivityMainUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void ActivityMainUILogic::HideUI() {
  // PopAllUI below removes the page, so ShowPage must not take it for open at the next showing.
  mOpen = 0;
  if (!IsCovered())
    ActivityDateManager::Ins().CacheActivityID = 0;  // vehicles looked at elsewhere don't lead back here
  PopAllUI();
  Screen::HideUI();
}

// Events begin and end by the game's clock. The server's message comes a little later or, if an operator begins an
// event, while that clock may still be behind.
void ActivityMainUILogic::EverySecond() {
  if (CountsNow() != mCounts) ReloadDatas();
}

void ActivityMainUILogic::ReloadDatas() {
  const auto daily = ListOf(EPAGE_DAILY), limited = ListOf(EPAGE_TIME_LIMIT);
  // True if exactly one list is empty: the other is then shown, whatever was selected. If both are
  // empty, mPage stays as it is.
  if (daily.empty() != limited.empty()) mPage = daily.empty() ? EPAGE_TIME_LIMIT : EPAGE_DAILY;
  const bool both = !daily.empty() && !limited.empty();
  UpdateActive("DaylyActivity", both);
  UpdateActive("TimeActivity", both);
  UpdateEnabled(Find<engine::Button>("DaylyActivity"), mPage != EPAGE_DAILY);
  UpdateEnabled(Find<engine::Button>("TimeActivity"), mPage != EPAGE_TIME_LIMIT);

  const auto& shown = mPage == EPAGE_TIME_LIMIT ? limited : daily;
  // Catches a chosen event that has ended as well as the 0 that Turn sets. The first event shown
  // takes over, or 0 if there is none.
  if (std::ranges::find(shown, mChosen, &Activity::activity_id) == shown.end()) {
    mChosen = shown.empty() ? 0 : shown[0]->activity_id;
    mAnotherList = true;  // from its start
  }
  const Activity* chosen = ActivityDatas::Ins().GetActivity(mChosen);
  if (chosen) {
    // Marked before the dots are counted. If this came after mCounts is taken, a dot that goes out
    // would look like a change to EverySecond and cause another reload.
    ActivityDatas::SetSeen(*chosen);
    ActivityLines::Ins().looked.insert(mChosen);
  }
  for (const auto& [dot, red] : {std::pair("DayRedPoint", CountRed(daily)), {"TimeRedPoint", CountRed(limited)}}) {
    UpdateActive(dot, red > 0);
    UpdateLabel(dot, std::to_string(red));
  }
  mCounts = CountsNow();
  std::vector<Activity> list;
  for (const Activity* one : shown) list.push_back(*one);
  // The wish to scroll is used up here, so later reloads keep the list's place.
  mList.Show(
      std::move(list), [this](ActivityItem& cell, const Activity& one) { cell.Show(one, one.activity_id == mChosen); },
      std::exchange(mAnotherList, false) ? InSight(mList.List(), shown, chosen) : kKeepPlace);
  UpdateActive("NoActivity", shown.empty());
  ShowPage();
}

void ActivityMainUILogic::ShowPage() {
  // Stores the new id and compares the old one: with mOpen 5 and mChosen 7 the page changes and
  // mOpen becomes 7, and the next call returns here.
  if (std::exchange(mOpen, mChosen) == mChosen) return;
  PopAllUI();
  ActivityDateManager::Ins().CacheActivityID = mChosen;
  // What its goods cost is shown at the top, too.
  std::vector<std::int32_t> own{PROTO_ITEMPACK::CurrencyType_BlackGold};
  for (const ActivityLines::Trade& trade : ActivityLines::Ins().TradesOf(mChosen))
    for (const ItemCount& one : trade.takes) {
      // CurrencyOf gives 0 for things that aren't money, such as tokens to exchange. Their item id
      // is listed instead.
      const std::uint32_t money = CurrencyOf(GetMetaData<StdItem>(one.id));
      own.push_back(std::int32_t(money ? money : one.id));
    }
  mPlayerCurrency->ShowUsual(std::move(own));
  const Activity* chosen = ActivityDatas::Ins().GetActivity(mChosen);
  const Ref<ActivityPage> page = chosen ? mPages.Of(*chosen) : nullptr;
  // Without a chosen event, or without a page for it, the area stays empty, as the old page has
  // been removed above.
  if (!page) return;
  PushUIBase(page, Param(mChosen));
  SlideIn(Find<engine::Node>("Pages"));
}

void ActivityMainUILogic::Choose(std::uint32_t activity) {
  mChosen = activity;
  ReloadDatas();
}

void ActivityMainUILogic::Turn(std::uint32_t page) {
  // Event ids belong to one list, so a change of list drops the choice and ReloadDatas picks the
  // first event. Pressing the current list's button keeps it.
  if (std::exchange(mPage, page) != page) mChosen = 0;
  ReloadDatas();
}

void ActivityMainUILogic::Close() {
  // A busy page holds the centre open, and the press on the close button has no effect. The cast
  // gives null if no page is open, and closing goes ahead.
  const Ref<ActivityPage> page = RefCast<ActivityPage>(GetSubTopUI());
  if (page && page->IsBusy()) return;
  UISubsystem::CloseUI(this);
}
