/*
 * Runs a carousel of event pages that turns by itself, by dragging or on request. Refresh compares
 * the list from Open with the one on display: a change rebuilds cells and dots, otherwise the
 * cells only update their times and badges. Page changes go through Turn, which sets mPage,
 * restarts the timer and records the front cell in FrontPage, where the static IsInFront finds it.
 */
#include "lobby/main/ActivityPageUILogic.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "engine/ui/scroll/scroll_view.h"
#include "lobby/main/Arrival.h"
#include "resources/GamePathHelper.h"
#include "state/activities/ActivityDatas.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/Countdown.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using engine::Node;

namespace {

// Page 0 means none, so a table row with activity_id 0 can't match. Of several rows for one
// activity the first wins.
const StdActivityPage* FindPage(int page) {
  if (page)
    for (const StdActivityPage& row : GetMetaDataMap<StdActivityPage>())
      if (row.activity_id == page) return &row;
  return nullptr;
}

struct FrontPage : RunDatas<FrontPage> {
  Ref<Node> node;
};

bool IsOffer(const ActivityPageUILogic::Page& page) { return page.row->IsOffer; }

// 0: it has none.
std::int64_t EndOf(const MainEntrance& entrance) {
  const std::int64_t end = entrance.ends ? entrance.ends() : 0;
  return end == Countdown::kNever ? 0 : end;
}

// The setting that holds the end of the event that the player last opened: a later run of it has another end.
std::string SeenKey(const MainEntrance& entrance) {
  // The Uid keeps players on one device apart: player 42 and page 7 give 42_ActivityPage_7.
  return Format("{0}_ActivityPage_{1}", GlobalDatas::Datas().Uid, entrance.page);
}

// Whether an event is in its last days, when rewards can only be claimed and spent: it then counts down to another end,
// but isn't new again.
bool IsOver(std::int64_t end) {
  // For example, with end_time 100, show_end_time 150 and a clock at 120, an entrance that reports
  // 150 is over, unless another activity has 150 as its end_time.
  const auto& all = ActivityDatas::Ins().activityList;
  return std::ranges::count(all, end, &ActivityDatas::Activity::end_time) == 0 &&  // another event may run until then
         std::ranges::any_of(all, [end](const ActivityDatas::Activity& one) {
           return one.show_end_time == end && one.end_time <= GlobalDatas::Datas().CurServerTime();
         });
}

}  // namespace

class ActivityPageUILogic::PageCell : public Named<CellBase> {
public:
  using Named<CellBase>::Named;
  void LoadUI() override {
    // Reads mEntrance at the click, so a cell that has been given another event opens that one.
    // The end is stored before opening, as 0 if it isn't known yet.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<Node>&) {
                                       if (mEntrance->ends)
                                         GamePrefs::SetIntValue(SeenKey(*mEntrance), int(EndOf(*mEntrance)));
                                       MainEntrances::Open(*mEntrance);
                                     }});
  }
  void Show(const Page& page) {
    mEntrance = page.entrance;
    RootObj->name = mEntrance->name;
    const std::string& title = page.row->activity_name;
    UpdateLabel("ItemTitleText", L(title.empty() ? mEntrance->text : std::string_view(title)));
    const std::string& picture = page.row->texture_path;
    UpdateTexture("ItemTexture", picture.empty() ? "" : Format("GUI/Textures/Activityad/{0}", picture));
    // What another event had announced here. Only some events announce something.
    UpdateActive("BubblePrize", true);
    UpdateActive("BubbleTip", false);
    Refresh();
  }
  void Refresh() {
    const std::int64_t end = EndOf(*mEntrance);
    UpdateActive("ItemTime", end != 0);
    if (end)
      UpdateLabel("ItemTimeText", end > GlobalDatas::Datas().CurServerTime() ? GameUtil::IntervalTimer(end)
                                                                             : L("ID_ChallengeActivityEnd"));
    const bool red = MainEntrances::IsRed(*mEntrance);
    UpdateActive("ItemRedPoint", red);
    const int seen = GamePrefs::GetIntValue(SeenKey(*mEntrance), -1);
    const bool isSeen = seen == int(end) || seen == 0;  // 0: its end was only known once it was open
    // The red dot takes precedence over the mark for new events, and an event without an end never
    // gets that mark.
    UpdateActive("ItemNew", !red && end && !isSeen && !IsOver(end));
    if (mEntrance->tick) mEntrance->tick(RootObj);
  }

private:
  const MainEntrance* mEntrance = nullptr;
};

bool ActivityPageUILogic::Has(int page) { return FindPage(page) != nullptr; }
bool ActivityPageUILogic::Has(const MainEntrance& entrance) { return Has(entrance.page); }
bool ActivityPageUILogic::IsInFront(const Ref<Node>& page) {
  // Without the null check, a null page would match the empty node that FrontPage holds while
  // there are no pages.
  return page && page == FrontPage::Ins().node && Arrival::Ins().InSight();
}

std::vector<ActivityPageUILogic::Page> ActivityPageUILogic::Open() {
  std::vector<Page> pages;
  for (const auto& entrance : MainEntrances::Ins().All())
    if (const StdActivityPage* row = FindPage(entrance->page);
        row && MainEntrances::IsShown(*entrance) && !MainEntrances::IsLocked(*entrance))
      pages.push_back({entrance.get(), row});
  // An offer where a reward waits mustn't be hidden by another one.
  const auto first = std::ranges::min_element(pages, {}, [](const Page& one) {
    // The smallest key wins: offers before other events, then those with a red dot, then the
    // earliest end. A red offer that ends at 900 beats a plain one that ends at 500. Without
    // offers, `first` is an ordinary event and nothing is erased below.
    const std::int64_t end = EndOf(*one.entrance);
    return IsOffer(one) ? std::tuple(false, !MainEntrances::IsRed(*one.entrance), end ? end : Countdown::kNever)
                        : std::tuple(true, true, std::int64_t(0));
  });
  if (first != pages.end()) {
    // A copy, since erase_if moves elements while it runs, and `first` may then refer to another
    // page.
    const Page kept = *first;
    std::erase_if(pages, [&](const Page& one) { return IsOffer(one) && !(one == kept); });
  }
  std::ranges::stable_sort(pages, {}, [](const Page& one) { return std::pair(one.row->Theorder, one.row->ID); });
  return pages;
}

void ActivityPageUILogic::LoadResource() {
  need("PageScrollView", mView);
  need("PageGrid", mCells);
  need("ItemIndex", mDots);
  UpdateActive("ScrollBar", false);  // the dots say which page it is
  const auto effect = [this](const char* name) {
    return std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath(name), mRoot, engine::Vec3{}, false);
  };
  mTurns = effect("razi_ui_MainFrame_duobao_qiehuan");
  mWaits = effect("razi_ui_MainFrame_duobao_kelingqu");
  mView->onDragStarted = {*this, [this] { mDragFrom = mView->Offset().x; }};
  mView->onDragFinished = {this, &ActivityPageUILogic::OnDragged};
}

void ActivityPageUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  // The main screen asks only for entrances with a button; those with a page have none, so they
  // are asked for here.
  for (const auto& entrance : MainEntrances::Ins().All())
    if (entrance->ask && Has(*entrance)) entrance->ask();
}

void ActivityPageUILogic::Refresh() {
  if (!mView) return;
  if (std::vector<Page> pages = Open(); pages != mPages) {
    // The page in front stays there when events before it come or go.
    const auto* front = mPages.empty() ? nullptr : mPages[std::size_t(mPage)].entrance;
    mPages = std::move(pages);
    FrontPage::Ins().node = {};  // until `Turn`: its cell may show another event now
    const auto kept = std::ranges::find(mPages, front, &Page::entrance);
    mCells.Show(mPages, &PageCell::Show);
    const std::vector<int> dots(mPages.size() > 1 ? mPages.size() : 0);
    mDots.Show(dots, [](CellBase&, int) {});
    // If the front event has gone, the index stays but is limited to the last page: index 4 with
    // three pages left gives 2. With no pages it is -1, which Turn makes 0.
    const int page = kept == mPages.end() ? std::min(mPage, int(mPages.size()) - 1) : int(kept - mPages.begin());
    mView->SetOffset({float(page) * Width(), 0});
    Turn(page);
  } else {
    mCells.Each([](PageCell& cell, int) { cell.Refresh(); });
  }
  UpdateActive(mRoot, !mPages.empty());
  const bool waits = !mPages.empty() && MainEntrances::IsRed(*mPages[std::size_t(mPage)].entrance);
  // Switches the effect only on a change, as Refresh runs several times a second.
  if (std::exchange(mGlows, waits) != waits) mWaits->PlayParticles(waits);
}

// ---- turning pages

float ActivityPageUILogic::Width() const { return mView->View()->size.x; }

// After the last page comes the first.
void ActivityPageUILogic::Turn(int page) {
  const int count = int(mPages.size());
  mSinceTurn = 0;
  // In C++ the remainder keeps its sign, hence the added count: with five pages, -1 becomes 4 and
  // 5 becomes 0.
  mPage = count ? (page % count + count) % count : 0;
  mCells.Each([this](PageCell& cell, int index) {
    if (index == mPage) FrontPage::Ins().node = cell.GetItemObj();
  });
  if (count > 1) mTurns->PlayParticles(true);
  mView->SpringTo({float(mPage) * Width(), 0});
  // Hidden dots aren't counted, so that the index keeps step with the pages.
  int index = 0;
  for (Node* dot : Find<Node>("ItemIndex")->Children())
    if (dot->ActiveSelf()) UpdateAlpha(dot->Get<engine::Widget>(), index++ == mPage ? 1 : 0.35f);
}

void ActivityPageUILogic::OnDragged() {
  constexpr float kMinDrag = 10;  // units that a drag needs to turn the page
  const float way = mView->Offset().x - mDragFrom;
  // Rounds up: with a width of 300, a drag of 40 turns one page and one of 320 turns two. At 10 or
  // less it is 0, and Turn springs back to the current page.
  const int pages = std::abs(way) > kMinDrag ? int(std::ceil(std::abs(way) / Width())) : 0;
  Turn(way > 0 ? mPage + pages : mPage - pages);
}

void ActivityPageUILogic::OnUpdate(float delta) {
  constexpr float kPerPage = 5;  // seconds per page
  if (mPages.size() < 2 || mView->Moving() || engine::Module<engine::TouchRouter>().IsHeld(mView->Node())) return;
  const float place = float(mPage) * Width();
  if (std::abs(mView->Offset().x - place) > 1) {  // the mouse wheel or a tap has stopped it between two pages
    // No drag has set the start here, so the distance counts from where the page belongs: 4 units
    // off springs back, 40 turns the page.
    mDragFrom = place;
    return OnDragged();
  }
  if ((mSinceTurn += delta) >= kPerPage) Turn(mPage + 1);
}

Ref<Node> ActivityPageUILogic::TurnTo(const std::function<bool(const MainEntrance&)>& fits) {
  // Updates mPages first, so that an event which has just opened can be found.
  Refresh();
  const auto found = std::ranges::find_if(mPages, [&](const Page& one) { return fits(*one.entrance); });
  if (found == mPages.end()) return {};
  Turn(int(found - mPages.begin()));
  return FrontPage::Ins().node;
}
