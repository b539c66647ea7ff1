/*
 * Draws an event as a list of days, tabs, reward boxes, tasks and offers, and passes the player's
 * claims and purchases on to the event's data. ReloadDatas is the way to redraw: choosing a day or
 * tab changes mDay or mTab and calls it, and so does the event's change signal. It first replaces
 * a selection that doesn't exist, then ShowDay fills the part that depends on the day. Subclasses
 * supply the data through Events(), which must refer to the right event before ShowUI runs here,
 * since that starts listening to it.
 */
#include "activities/carnival/EventTasksScreen.h"

#include "base/Format.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "rules/economy/GoodsPrice.h"
#include "state/garage/items/ItemData.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

// The day's own picture comes first, and portrait selects its folder. Otherwise the prize decides:
// an item that stands for a crew member leads through item_to_param2 to the member's big icon, and
// if it isn't one or the member has no row, the item's own picture is used. The result is empty if
// the prize has no row either; callers then hide the widget.
std::string PictureOf(const EventPlan::Day& day) {
  if (!day.picture.empty())
    return day.portrait ? GamePathHelper::GetMemberPath(day.picture) : GamePathHelper::GetIconPath(day.picture);
  const auto* item = GetMetaData<StdItem>(day.prize);
  const auto* member = item && item->item_to_param1 == PROTO_ITEMPACK::ItemType_Member
                           ? GetMetaData<StdMember>(item->item_to_param2)
                           : nullptr;
  if (member) return GamePathHelper::GetMemberPath(member->member_icon_big);
  return item ? PictureOfItem(*item) : "";
}

// ---- cells

class EventTasksScreen::DayItem : public ChoiceCell<int> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const EventPlan::Day& day, const EventTasks& events, bool chosen) {
    mTData = day.id;
    UpdateLabel("DayName", L(day.name));
    ShowChosen(chosen);
    const auto* prize = GetMetaData<StdItem>(day.prize);
    const std::string picture = PictureOf(day);
    const bool reached = events.IsReached(day.id), owned = prize && ItemData::ShowOwnTip(prize);
    UpdateActive("Prize", !picture.empty());
    UpdateActive("PrizeName", prize != nullptr);
    if (!picture.empty()) UpdateTexture("Prize", picture);
    constexpr float kDim = 0.35f;
    // Prizes of days that aren't reached are drawn at 0.35 opacity unless the day is marked
    // bright. The lock below doesn't depend on that mark.
    UpdateAlpha(Find<engine::Picture>("Prize"), reached || day.bright ? 1 : kDim);
    if (prize) UpdateLabel("PrizeName", L(prize->item_name));
    UpdateActive("Owned", owned);
    // Owned takes precedence, so a lent item that the player owns shows one tag, not two.
    UpdateActive("Lent", prize && !owned && IsLoan(*prize));
    UpdateActive("Lock", !reached);
    // Waiting tasks can be counted for the whole day, but OfferWaits answers for a single tab, so
    // the tabs are asked in turn until one says yes.
    UpdateActive("Red",
                 events.CountWaiting(day.id) > 0 || std::ranges::any_of(day.tabs, [&](const EventPlan::Tab& tab) {
                   return events.OfferWaits(day.id, tab.id);
                 }));
  }
};

class EventTasksScreen::TabCell : public ChoiceCell<int> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const EventPlan::Tab& tab, const EventTasks& events, int day, bool chosen) {
    mTData = tab.id;
    UpdateLabel("BtnItemLabel", L(tab.name));
    ShowChosen(chosen);
    UpdateActive("Red", events.CountWaiting(day, tab.id) > 0 || events.OfferWaits(day, tab.id));
  }
};

// Carries the offer's id, because the buy callback receives just the GoodsView and has to find out
// which offer it belongs to.
class EventTasksScreen::OfferRow : public GoodsView {
public:
  using GoodsView::GoodsView;
  std::uint32_t id = 0;
};

// ---- EventTasksScreen

void EventTasksScreen::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("ActivityTime", mLeft);
  need("DayGrid", mDays);
  mDays.OnNew([this](DayItem& cell) {
    cell.OnSelect = {*this, [this](int id) {
                       const EventPlan::Day* day = Events().plan.FindDay(id);
                       // A day that isn't reached answers with a toast about its opening and
                       // leaves the selection as it was. Preview days can be entered early; their
                       // offers are then shown as blocked.
                       if (day && !day->preview && !Events().IsReached(id))
                         return UIHelper::ShowToast({Events().WhenOpen(id)});
                       mDay = id;
                       // Tab ids belong to a day, so the old one is dropped. ShowDay replaces 0 by
                       // the day's first tab unless a tab has that id.
                       mTab = 0;
                       ReloadDatas();
                       // ReloadDatas keeps the scroll positions, which is right for updates but
                       // not for new content. So the views are sent back to their start here,
                       // after they have been filled.
                       UpdateScrollViewReposition("TabView");
                       UpdateScrollViewReposition("OfferView");
                       SlideIn(Find<engine::Node>("Lists"));
                     }};
  });
  need("TabGrid", mTabs);
  mTabs.OnNew([this](TabCell& cell) {
    cell.OnSelect = {*this, [this](int id) {
                       mTab = id;
                       ReloadDatas();
                       UpdateScrollViewReposition("OfferView");
                       SlideIn(Find<engine::Node>("Lists"));
                     }};
  });
  need("Progress", mBar);
  mBar.OnClaim = {*this, [this](std::uint32_t box) { Events().OpenBox(mBar.wait, box); }};
  need("Tasks", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t task) { Events().Claim(mTasks.wait, task); }};
  need("Offers", mOffers);
  mOffers.OnNew([this](OfferRow& row) {
    // The cast is valid because this callback is set only on cells of mOffers, which are
    // OfferRows.
    row.OnBuy = {*this, [this](GoodsView& view) { Events().Buy(mBuying, static_cast<OfferRow&>(view).id); }};
    mBuying.Holds(row.Buy()->GetItemObj());
  });
}

void EventTasksScreen::ShowUI(const Param& param) {
  Listen(Events().changed, &EventTasksScreen::ReloadDatas);
  // A fresh opening forgets the selection, and ReloadDatas picks the default day. A player who
  // returns from a screen on top finds the same day and tab again.
  if (!IsCovered()) mDay = mTab = 0;
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
}

void EventTasksScreen::ReloadDatas() {
  const EventTasks& events = Events();
  if (!events.Runs()) return CloseEnded(this);
  const std::vector<EventPlan::Day>& days = events.plan.days;
  // Also protects the dereferenced FindDay below: with at least one day, mDay is certain to name
  // an existing one by then.
  if (days.empty()) return;
  // True on a fresh opening, but also if the selected day has disappeared from the plan. In both
  // cases the list scrolls to the new day; otherwise it stays where the player left it.
  const bool opens = !events.plan.FindDay(mDay);
  if (opens) {  // default: today
    mDay = days.front().id;
    // The last reached day in the plan's order wins: of days 1 to 7 with 1 to 3 reached, it is 3.
    // If none is reached, the first day stays.
    for (const EventPlan::Day& day : days)
      if (events.IsReached(day.id)) mDay = day.id;
    mTab = 0;
  }
  const std::string title = events.plan.title.empty() ? "" : L(events.plan.title);
  const std::string_view picture = events.plan.titlePicture, ground = events.plan.titleGround;
  for (const char* label : {"Title", "GroundTitle"}) UpdateLabel(label, title);
  UpdateActive("TitleGround", !ground.empty());
  UpdateSprite("TitleGround", std::string(ground));
  UpdateActive("TitlePicture", !picture.empty());
  if (!picture.empty()) UpdateTexture("TitlePicture", GamePathHelper::GetVehicleTexturePath(picture));
  mLeft->Until(events.end);
  mBar.Show(events.Boxes(), events.points);
  UpdateLabel("PointsLabel", Format(L("ID_Event_Points"), events.points));
  // Comes before the days are drawn: ShowDay reports the selected tab as looked at, and the days'
  // red dots should be computed after that.
  ShowDay(*events.plan.FindDay(mDay));
  std::vector<int> ids;
  for (const EventPlan::Day& day : days) ids.push_back(day.id);
  mDays.Show(
      days, [this](DayItem& cell, const EventPlan::Day& day) { cell.Show(day, Events(), day.id == mDay); },
      opens ? InSight(mDays.List(), ids, mDay) : kKeepPlace);
}

void EventTasksScreen::ShowDay(const EventPlan::Day& day) {
  EventTasks& events = Events();
  // An id that this day doesn't have, such as the 0 left by a change of day, becomes its first
  // tab. A day without tabs is queried with tab 0.
  if (std::ranges::find(day.tabs, mTab, &EventPlan::Tab::id) == day.tabs.end())
    mTab = day.tabs.empty() ? 0 : day.tabs[0].id;
  // A preview of a day that isn't reached doesn't count as a look.
  if (events.IsReached(day.id)) events.LookAt(day.id, mTab);
  // A single tab leaves nothing to choose, so the strip is hidden and emptied. mTab still holds
  // that tab's id and selects the content below.
  UpdateActive("TabView", day.tabs.size() > 1);
  mTabs.Show(
      day.tabs.size() > 1 ? day.tabs : std::vector<EventPlan::Tab>(),
      [this](TabCell& cell, const EventPlan::Tab& tab) { cell.Show(tab, Events(), mDay, tab.id == mTab); }, kKeepPlace);

  const std::vector<EventPlan::Offer> offers = events.OffersOf(day.id, mTab);
  std::vector<TaskData> tasks = events.TasksOf(day.id, mTab);
  // The task area disappears only if offers take its place. With neither tasks nor offers it
  // stays.
  UpdateActive("Tasks", offers.empty() || !tasks.empty());
  UpdateActive("OfferView", !offers.empty());
  mTasks.points = {mBar.ValueIcon()};
  // Combines day and tab into one number: day 3 with tab 2 gives 302. The numbers stay distinct as
  // long as tab ids are below 100.
  mTasks.Show(std::move(tasks), std::int64_t(day.id) * 100 + mTab);
  mOffers.Show(
      offers,
      [this](OfferRow& row, const EventPlan::Offer& offer) {
        row.id = offer.id;
        const std::string name = offer.goods.empty() ? "" : UICommonUtil::GetItemName(offer.goods[0].id);
        // An offer is named after its first item, and the question before buying uses that name,
        // too. A non-empty blocked text says when the offer's day opens; it is empty once the day
        // is reached.
        Goods goods{.name = name,
                    .items = offer.goods,
                    .price = {.items = {offer.price},
                              .before = offer.before,
                              .question = UICommonUtil::BuyQuestion(offer.price, name),
                              .blocked = Events().IsReached(offer.day) ? "" : Events().WhenOpen(offer.day),
                              .goods = offer.id},
                    .left = L(offer.name)};
        if (Events().IsBought(offer.id)) goods.done = L("ID_OP_Bought");
        row.ShowGoods(goods);
      },
      kKeepPlace);
}

// ---- CarnivalUILogic and VeteransUILogic

void CarnivalUILogic::ShowUI(const Param& param) {
  // A type without data is ignored, and mType keeps its earlier value. It has to be settled before
  // the base's ShowUI, which calls Events() and would otherwise listen to the previous event.
  if (const auto wanted = param.As<CarnivalUIParam>(); wanted && CarnivalDataManager::Ins().Of(wanted->showType))
    mType = wanted->showType;
  EventTasksScreen::ShowUI(param);
}
EventTasks& CarnivalUILogic::Events() const { return *CarnivalDataManager::Ins().Of(mType); }

void VeteransUILogic::LoadResource() {
  ClosesWith("CloseButton");
  UpdateTexture("Picture", "GUI/Textures/Activityad/back");
  need("GoButton").click({*this, [this](const Ref<engine::Node>&) {
                            // Set before the push, so this screen is already outdated when the
                            // event's screen covers it.
                            mFollowed = true;
                            UISubsystem::PushUIPlugin<CarnivalUILogic>(
                                nullptr, CarnivalUIParam{CarnivalEnterType::E_Depot, CarnivalShowType::E_Veteran});
                          }});
}
void VeteransUILogic::ShowUI(const Param& param) {
  // A new showing is a new welcome; without this reset IsOutdated would stay true after the first
  // visit.
  mFollowed = false;
  Screen::ShowUI(param);
}
