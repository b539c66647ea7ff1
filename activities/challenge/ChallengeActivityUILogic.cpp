/*
 * Shows the peak challenge: a row of day cards, the tasks of the chosen day, the vehicle with its
 * price, and the orders that lease it for some battles. ReloadDatas draws all this from
 * ChallengeActivityManger when its changed event fires; presses send messages, and their results
 * arrive through the events that ShowUI listens to. EverySecond keeps the clocks running and calls
 * ReloadDatas when time alone has changed what the player may do. selectDayIndex_ ties the cards,
 * the task list and the tip together, and orders_ remembers the last number of orders so that a
 * new one can be noticed.
 */
#include "activities/challenge/ChallengeActivityUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/FirstLook.h"
#include "core/util/AssetLoads.h"
#include "core/util/TimeText.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_VEHICLE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "rules/activities/TaskStatus.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/constants.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/Countdown.h"
#include "widgets/toast/CloseEnded.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>
#include <utility>

using namespace PROTO_PEAK_CHALLENGE;

namespace {

using Data = ChallengeActivityManger;

std::int64_t MostOrders() { return Constant(OtherRow::LeaseOrderLimit); }

// Whether the player sees this for the first time in this run of the event, on this device.
bool IsFirstLook(std::string_view what, std::uint32_t id) {
  // The player's ID is part of the key, so that accounts on one device don't share their first
  // looks. Callers test this last in their conditions, so that it is asked when the effect would
  // really play.
  return FirstLook(Format("{0}_{1}_{2}", what, id, GlobalDatas::Datas().Uid), int(Data::Ins().BeginTime));
}

// Of its picture and name. Our events have seven days; longer ones begin again.
std::uint32_t LookOf(std::uint32_t day) {
  constexpr std::uint32_t kLooks = 7;
  // Days 1 to 7 stay as they are, and day 8 becomes 1: (8 + 6) % 7 + 1. Adding 6 instead of
  // subtracting 1 keeps the unsigned value from wrapping at day 0.
  return (day + kLooks - 1) % kLooks + 1;
}

// Other publishers' languages have names of their own. Ours only has the fourth of these texts, for something else.
std::string NameOf(std::uint32_t day) {
  const auto theirs = [](std::uint32_t which) { return Format("ID_TopChallengeDay{0}", which); };
  // A text for day 1 decides for all days. With such texts the day is used as it is; without them
  // it is folded, so day 9 takes ID_PeakDay_2.
  return L(HasText(theirs(1)) ? theirs(day) : Format("ID_PeakDay_{0}", LookOf(day)));
}

}  // namespace

// The card of one day: its picture, how many of its tasks are done, and whether it is locked,
// complete or has a reward to fetch.
class ChallengeActivityUILogic::TaskDayCard : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(std::uint32_t day, bool chosen) {
    mTData = day;
    const Data& event = Data::Ins();
    const auto tasks = event.DayInTask(day);
    const int done = event.DoneOf(day);
    // A day without tasks has 0 of 0 done, which must not count as complete; hence the test for
    // done > 0.
    const bool open = event.IsDayOpen(day), complete = done > 0 && std::cmp_equal(done, tasks.size());
    const bool today = event.CanPlay() && day == event.Today();
    UpdateTexture("LoadTexture", GamePathHelper::GetChallengeIconPath(Format("challenge{0}", LookOf(day))));
    constexpr float kOpen = 0.7f, kLocked = 0.25f;
    UpdateAlpha(Find<engine::Widget>("LoadTexture"), open ? kOpen : kLocked);
    UpdateLabel("CardTitleLabel", today ? L("ID_SignToday") : Format(L("ID_TheDay"), day));
    UpdateLabel("PercentLabel", open ? Format("{0}/{1}", done, tasks.size()) : "");
    UpdateActive("LockObj", !open);
    UpdateActive("CompleteState", complete);
    UpdateActive("PercentLabel", open && !complete && !tasks.empty());
    ShowChosen(chosen);
    // Marks the day if at least one of its tasks has a reward that can be claimed.
    UpdateActive("FunctionState", std::ranges::count(tasks, std::uint32_t(kTaskWaits), &TTask::Status) > 0);
    // Day 1 is open from the start and gets no effect. The key counts from 0, so day 3 is stored
    // under 2.
    if (open && day > 1 && IsFirstLook("PrefsType_DayPlayUnloc", day - 1))
      UIHelper::PlayParitcle(Find<engine::Node>("Opened"), true);
    // Sent once for each completed day. The value is the current day and not the card's: if day 1
    // is seen complete on day 3, it is 2.
    if (complete && IsFirstLook("PrefsType_DayComplete", day))
      Services::Ins().PointEvent("完成巅峰挑战任务", std::to_string(event.Today() - 1));  // days count from 0 there
  }
};

// One task with its conditions and rewards. The player accepts it with one button and claims its
// reward with the other; the server's new list then redraws the card.
class ChallengeActivityUILogic::TaskCardItem : public Cell<TTask> {
public:
  using Cell<TTask>::Cell;
  void LoadUI() override {
    need("Rewards", mListReward);
    // Both buttons share one wait, so a press on either holds both until the answer.
    for (const char* button : {"AcceptButton", "GetButton"}) wait_.Holds(Find<engine::Node>(button));
    need("AcceptButton").click({*this, [this](const Ref<engine::Node>&) { Accept(); }});
    need("GetButton").click({*this, [this](const Ref<engine::Node>&) {
                               wait_.Send(TCM_TASK_GET_REWARD{.TaskID = mTData.TaskID});
                             }});
  }
  void ReloadDatas(TTask task) override {
    mTData = std::move(task);
    // A status of kTaskRuns doesn't mean that the player has accepted the task. It is under way
    // only if it is the current one too.
    const bool current = Data::Ins().CurrentTaskID == mTData.TaskID, runs = mTData.Status == kTaskRuns;
    UpdateLabel("TaskNameLabel", L(mTData.Headline));
    UpdateLabel("Progress", ProgressText());
    std::vector<ItemCount> rewards;
    for (const TItem& one : mTData.Reward) rewards.push_back({one.ItemID, one.Count});
    mListReward.Show(std::move(rewards), &PublicRewardItem::ShowReward);
    UpdateActive("Current", current && runs);
    // The task under way can't be accepted again; for the others CanAccept decides.
    const bool opens = !(runs && current) && Data::Ins().CanAccept(mTData);
    UpdateActive("AcceptButton", opens);
    const auto today = Data::Ins().DayInTask(mTData.DayIdx);
    // The day's first task plays no effect of its own, because from the second day on the day's
    // card plays one when it opens.
    const bool isFirst = !today.empty() && today[0].TaskID == mTData.TaskID;
    if (opens && !isFirst && IsFirstLook("PrefsType_TaskPlayUnloc", mTData.TaskID))
      UIHelper::PlayParitcle(Find<engine::Node>("Opened"), true);
    UpdateActive("GetButton", mTData.Status == kTaskWaits);
    // Unfinished, not accepted and not acceptable now. Once the event can't be played any more,
    // nothing is shown as locked.
    const bool locked = runs && !current && !opens && Data::Ins().CanPlay();
    UpdateActive("LockObj", locked);
    constexpr float kDim = 0.45f;
    // A claimed task that can be accepted again isn't dimmed and doesn't read as finished.
    const bool claimed = mTData.Status == kTaskClaimed && !opens;
    UpdateAlpha(Find<engine::Widget>("Line"), locked || claimed ? kDim : 1);
    // The first case that fits wins. A locked task says either that its day is still to come or
    // that the tasks before it must be done first.
    UpdateLabel("TaskStateLabel", claimed           ? L("ID_Task_Finished")
                                  : runs && current ? L("ID_AcceptTasked")
                                  : locked
                                      ? L(mTData.DayIdx > Data::Ins().Today() ? "ID_Event_NotYet" : "ID_Task_OneByOne")
                                      : "");
  }

private:
  // "Destroyed vehicles 1/2 · Victories 0/1 · in one battle". What the headline says isn't repeated.
  std::string ProgressText() const {
    constexpr std::uint32_t kHere = 1, kHereAndInBattle = 3;  // Show
    const std::string headline = L(mTData.Headline), once = L("ID_OnceTime");
    const std::vector<std::string> texts = Data::ConditionsOf(mTData);
    std::string progress;
    const auto add = [&progress](const std::string& part) {
      if (!part.empty()) progress += (progress.empty() ? "" : " · ") + part;
    };
    for (std::size_t i = 0; i < texts.size(); ++i) {
      // A condition that equals the headline loses its text, but its counter may still follow.
      std::string line = texts[i] == headline ? "" : texts[i];
      // Progress may have fewer entries than there are texts; a text without an entry gets no
      // counter.
      const std::uint32_t shown = i < mTData.Progress.size() ? mTData.Progress[i].Show : 0;
      const bool counted = shown == kHere || shown == kHereAndInBattle;
      // The counter stops at the goal: 5 vehicles where 2 are needed read 2/2. Without a row in
      // the table the goal is unknown, and the counter is left out.
      if (const auto* needs = counted ? GetMetaData<StdTaskComplete>(mTData.Progress[i].ConditionID) : nullptr)
        line += (line.empty() ? "" : " ") +
                Format("{0}/{1}", std::min<std::int64_t>(mTData.Progress[i].Progress, needs->ConditionP1),
                       needs->ConditionP1);
      add(line);
    }
    // Added at the end, unless the headline or one of the conditions says it already.
    if (mTData.OnceAchieve == 1 && (headline + progress).find(once) == std::string::npos) add(once);
    return progress;
  }
  void Accept() {
    const auto accept = [this] { wait_.Send(TCM_TASK_SELECT{.TaskID = mTData.TaskID}); };
    // Without a current task the choice is sent at once; otherwise the player has to confirm it
    // first.
    if (!Data::Ins().CurChallengeTask()) return void(accept());
    UIHelper::PushDialog({.Desc = L("ID_AcceptTaskTips"),
                          .OKStr = L("ID_OK"),
                          .OKCallback = {*this, accept},
                          .CancelStr = L("ID_Cancel")});
  }
  CellList<PublicRewardItem> mListReward;
  AnswerWait wait_;
};

void ChallengeActivityUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  need("CardGrid", dayCards_);
  dayCards_.OnNew([this](TaskDayCard& card) { card.OnSelect = {this, &ChallengeActivityUILogic::ChooseDay}; });
  need("TaskGrid", taskCards_);
  need("Vehicle", vehicle_);
  need("BuyVehicleButton", buyButton_);
  buyButton_->SetQuiet();
  buyButton_->OnPay = {*this,
                       [this] { buyButton_->wait.Send(PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE, CM_BUY_VEHICLE); }};
  need("OrdersButton", ordersButton_);
  ordersButton_->SetQuiet();
  ordersButton_->OnPay = {
      *this, [this] { ordersButton_->wait.Send(PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE, CM_BUY_LEASE_ORDER); }};
  lent_ = AddSubUI<ChallengeGetVehicleUILogic>("Lent");
  // RentButton and TmpButton share wait_, so that a lease and a trial can't be requested at the
  // same time. The two pay buttons have waits of their own.
  wait_.Holds(Find<engine::Node>("RentButton"));
  need("RentButton").click({*this, [this](const Ref<engine::Node>&) { OnRentVehicleClick(); }});
  wait_.Holds(Find<engine::Node>("TmpButton"));
  need("TmpButton").click({*this, [this](const Ref<engine::Node>&) {
                             wait_.Send(PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE, CM_GET_TMP_VEHICLE);
                           }});
}

void ChallengeActivityUILogic::ShowUI(const Param& param) {
  Listen(Data::Ins().changed, &ChallengeActivityUILogic::ReloadDatas);
  Listen(VehicleEvents::Ins().OnReceiveVehicleTimeout, &ChallengeActivityUILogic::ReloadDatas);
  Listen(VehicleEvents::Ins().OnReceiveAddVhicle, &ChallengeActivityUILogic::OnReceiveAddVe);
  Listen(VehicleEvents::Ins().OnReceiveUpdateVehicle, &ChallengeActivityUILogic::OnReceiveVehicleUpdate);
  Listen(Data::Ins().onLent, &ChallengeActivityUILogic::ShowLent);
  const Data& event = Data::Ins();
  if (!IsCovered()) {  // else the player returns to the day that they were looking at
    // Picks the last open day, or day 1 if none is open.
    selectDayIndex_ = 1;
    for (std::uint32_t day = 1; day <= event.Days; ++day)
      if (event.IsDayOpen(day)) selectDayIndex_ = day;
  }
  // Set before the base call, so that orders which came while the page was closed don't play the
  // effect for a new one.
  orders_ = event.LeaseOrderCount;
  Screen::ShowUI(param);
  using namespace PROTO_ITEMPACK;
  playerCurrencyUI_->ReloadDatas({CurrencyType_Silver, CurrencyType_Gold});
  ShowVehicle();
  constexpr double kArranged = 0.1;  // s until new cards have their places
  if (!IsCovered())
    After(kArranged, [this] {
      // Brings the chosen day's card into view. Its offset can't be known before the cards are
      // arranged, hence the delay.
      const auto days = Find<engine::ScrollView>("CardList");
      dayCards_.Each([&](TaskDayCard& card, int) {
        if (days && card.ItemDatas() == selectDayIndex_) days->SetOffset(days->OffsetToShow(*card.GetItemObj()));
      });
    });
}

void ChallengeActivityUILogic::HideUI() {
  preview_.ClearPreview();
  // Also closes the window about a leased vehicle if it is still open.
  PopAllUI();
  Screen::HideUI();
}

// Of the days that aren't open yet, players can only look at the next one, if the event allows it.
void ChallengeActivityUILogic::ChooseDay(std::uint32_t day) {
  const Data& event = Data::Ins();
  const auto* row = GetMetaData<StdTopChallenge>(event.TaskGroupID);
  // With Preview on and today being day 3, day 4 can be looked at, while day 5 answers with a tip.
  const bool preview = row && row->Preview == 1 && day <= event.Today() + 1;
  // When the event can't be played any more, each day can be chosen, open or not.
  if (event.CanPlay() && !event.IsDayOpen(day) && !preview) return UIHelper::ShowToast({.mDesc = TipOf(day)});
  selectDayIndex_ = day;
  ReloadDatas();
}

// Takes the picture named in the event's row if that file exists, and otherwise renders a preview
// of the vehicle into the same widget. If the vehicle is unknown, the widgets stay as they are.
void ChallengeActivityUILogic::ShowVehicle() {
  const auto vehicle = VehicleDatas::Ins().Of(Data::Ins().PermanentStdVehicleID);
  if (!vehicle) return;
  vehicle_->Show(vehicle);
  VehicleSigns(Find<engine::Node>("Signs")).Show(Data::Ins().PermanentStdVehicleID);
  if (const auto* row = GetMetaData<StdTopChallenge>(Data::Ins().TaskGroupID); row && !row->Picture.empty())
    if (const std::string picture = GamePathHelper::GetVehicleTexturePath(row->Picture);
        AssetLoads::Exists<engine::Texture>(picture))
      return UpdateTexture("VehicleRender", picture);
  constexpr PreviewController::Size kView{1000, 640};
  preview_.CreateVehiclePreview(vehicle, kView);
  if (const auto picture = Find<engine::Picture>("VehicleRender")) picture->SetTexture(preview_.GetTexture());
}

// The values that change as time passes, without a message from the server. EverySecond compares
// them with those of the last redraw.
ChallengeActivityUILogic::Hours ChallengeActivityUILogic::HoursNow() {
  const Data& event = Data::Ins();
  return {event.Today(), event.CanPlay(), event.MayTryVehicle()};
}

void ChallengeActivityUILogic::ReloadDatas() {
  const Data& event = Data::Ins();
  // Must be stored before EverySecond is called at the end. That method calls back here while
  // hours_ differs from the present values, so the two would call each other without end.
  hours_ = HoursNow();
  std::vector<std::uint32_t> days;
  for (std::uint32_t day = 1; day <= event.Days; ++day) days.push_back(day);
  dayCards_.Show(
      std::move(days), [this](TaskDayCard& card, std::uint32_t day) { card.Show(day, day == selectDayIndex_); },
      kKeepPlace);
  UpdateLabel("DayName", NameOf(selectDayIndex_));
  const auto tasks = event.DayInTask(selectDayIndex_);
  taskCards_.Show(tasks, &TaskCardItem::ReloadDatas);
  UpdateActive("NoTasks", tasks.empty());

  const auto* vehicle = GetMetaData<StdVehicle>(event.PermanentStdVehicleID);
  UpdateLabel("VehicleNameLabel", vehicle ? L(vehicle->name) : "");
  const auto* price = GetMetaData<StdTopChallenge>(event.TaskGroupID);
  // After the event nobody can finish the remaining tasks for a lower price.
  const bool cheaper =
      event.CanPlay() || std::ranges::count(event.AllTaskList, std::uint32_t(kTaskRuns), &TTask::Status) == 0;
  // The hint about a cheaper price goes away when the player has the vehicle, or when the event is
  // over with tasks unfinished.
  UpdateLabel("VehicleTipLabel", price && cheaper && !event.HasVehicle() ? L(price->AcquireTips) : "");
  if (event.HasVehicle()) {
    buyButton_->ShowDone(L("ID_Shop_Owned"));
  } else if (price) {
    const ItemCount cost{MoneyItem(std::uint32_t(price->Currency)), price->Parameter};
    // With Currency 0 there is no amount of game money to show or to ask about, so the button gets
    // a tag instead.
    if (price->Currency)
      buyButton_->Show({.items = {cost},
                        .caption = L("ID_ChallengeBuy"),
                        .question = UICommonUtil::BuyQuestion(cost, vehicle ? L(vehicle->name) : "")});
    else
      buyButton_->Show({.tag = event.szVehicleID, .caption = L("ID_ChallengeBuy")});
  } else {
    buyButton_->SetActive(false);  // it would seem to be free
  }

  // orders is what the player holds, lease how many of them can be used now.
  const std::int64_t orders = event.LeaseOrderCount, lease = event.CanLease();
  UpdateLabel("UsesLabel", Format(L("ID_ChallengeBattles"), event.BattlesLeft()));
  // After the event the mail returns the gold for those that were left.
  UpdateLabel("RenTimeCountLabel", event.CanPlay() ? Format(L("ID_ChallengeOrders"), orders, MostOrders()) : "");
  // The exchange stores the new number in any case, but the effect plays only on a rise: from 2 to
  // 3, not from 3 to 2.
  if (std::exchange(orders_, orders) < orders) UIHelper::PlayParitcle(Find<engine::Node>("NewOrder"), true);
  UpdateActive("RentButton", event.CanPlay() && lease > 0);
  UpdateLabel("RentButton", Format(L("ID_RentVehicle"), lease));
  // Orders are left but none can be used now. This notice and the rent button exclude each other
  // through lease, this notice and the offer of new orders through orders.
  UpdateActive("LeasedAll", event.CanPlay() && orders > 0 && lease <= 0);
  const auto* sold = GetMetaData<StdOther>(OtherRow::LeaseOrderPrice);
  if (sold) {
    // The row keeps the currency in type_int and the amount in type_float, which is cut to a whole
    // number.
    const ItemCount cost{MoneyItem(std::uint32_t(sold->type_int)), std::int64_t(sold->type_float)};
    const std::string leases = Format(L("ID_BuyLeaseOrder"), sold->type_string);
    ordersButton_->Show({.items = {cost}, .caption = leases, .question = UICommonUtil::BuyQuestion(cost, leases)});
  }
  // New orders are offered when none are left, and not at all if the table has no price for them.
  ordersButton_->SetActive(event.CanPlay() && orders == 0 && sold);
  for (const char* of : {"TmpButton", "TrialEnds"}) UpdateActive(of, event.MayTryVehicle());
  // Fills the labels with times at once, instead of leaving them old until the next tick.
  EverySecond();
}

// What counts on a day, or when it opens.
std::string ChallengeActivityUILogic::TipOf(std::uint32_t day) {
  const Data& event = Data::Ins();
  if (!event.CanPlay()) return "";
  if (event.IsDayOpen(day)) {
    const auto* row = GetMetaData<StdTopChallenge>(event.TaskGroupID);
    // The event's own tip if its row has one, else a general text.
    return L(row && !row->Tips.empty() ? std::string_view(row->Tips) : "ID_ChallengeTips");
  }
  const std::uint32_t before = day - 1;
  // Unfinished tasks of the day before are named first, because waiting alone wouldn't open the
  // day.
  if (std::cmp_less(event.DoneOf(before), event.DayInTask(before).size())) return L("ID_ChallengeUnlockDes1");
  // Day 1 begins with the event, so day 3 opens two full days after BeginTime.
  const std::int64_t opens = event.BeginTime + std::int64_t(before) * Clock::kDay;
  return Format(L("ID_TimeToStart"), Countdown::TextOf(opens - GlobalDatas::Datas().CurServerTime()));
}

void ChallengeActivityUILogic::EverySecond() {
  const Data& event = Data::Ins();
  // The order counts: an event that is over closes the screen before anything is redrawn. The
  // reload below ends in another call of this method, which fills the labels, so this call stops
  // there.
  if (IsOutdated()) return CloseEnded(this);
  if (hours_ != HoursNow()) return ReloadDatas();
  UpdateLabel("TaskTipsLabel", TipOf(selectDayIndex_));
  const auto wait = std::int64_t(event.nextOrder - Clock::Now());
  // No countdown when the player already holds as many orders as allowed, or when the time has
  // passed and the new order is still to be reported.
  const bool comes = event.CanPlay() && event.LeaseOrderCount < MostOrders() && wait > 0;
  UpdateLabel("InfoLabel1",
              comes ? Format(L("ID_ChallengeNextOrder"), GameUtil::FormatTimerToStringClockFixed(wait)) : "");
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  UpdateLabel("TrialEnds", Format(L("ID_ChallengeTmpEnds"),
                                  GameUtil::FormatTimerToStringEx(std::max<std::int64_t>(event.TrialEnds() - now, 0))));
  // There are two phases, first up to RewardTime and then up to EndTIme. With 500 and 800, a time
  // of 600 shows the 200 seconds that remain of the second.
  const bool runs = now < event.RewardTime;
  // In the second phase owners of the vehicle get a fixed text instead of a countdown.
  if (!runs && event.HasVehicle())
    return UpdateLabel("TimeLabel", L(event.JudeCanRewardAllTasks() ? "ID_StdPageant_closed" : "ID_ActivityClosed"));
  const std::int64_t left = (runs ? event.RewardTime : event.EndTIme) - now;
  UpdateLabel("TimeLabel", Format(L(runs ? "ID_ChallengeActivityRewardTime" : "ID_ChallengeOver"),
                                  GameUtil::FormatTimerToStringEx(std::max<std::int64_t>(left, 0))));
}

void ChallengeActivityUILogic::OnRentVehicleClick() {
  // Uses all orders that can be used now in one request.
  wait_.Send(TCM_USE_LEASE_ORDER{.UseCount = std::uint32_t(Data::Ins().CanLease())});
}

// The vehicle has been leased, or leased for more battles: it stands among the player's other ones.
void ChallengeActivityUILogic::OnReceiveAddVe(std::uint32_t id) {
  if (id == Data::Ins().TrialVehicle) return ShowLent(id);  // some servers send it after they have announced it
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(id));
  // A leased vehicle without battles left opens no window. Data from the server may be missing, so
  // they are tested before UseCount is read.
  if (vehicle && IsLent(*vehicle) && vehicle->ServerDataVehicle() && vehicle->ServerDataVehicle()->UseCount)
    ShowLent(id);
}

// This is how some servers report more battles with a vehicle that is already leased.
void ChallengeActivityUILogic::OnReceiveVehicleUpdate(std::uint32_t id) {
  // Updates of other vehicles don't concern this page.
  if (id != Data::Ins().CountLimitStdVehicleID) return;
  // Redraws first, so that the page under the window already has the new number of battles.
  ReloadDatas();
  OnReceiveAddVe(id);
}

void ChallengeActivityUILogic::ShowLent(std::uint32_t id) {
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(id));
  // Nothing opens for a vehicle that isn't known yet, or for the one that the player has already
  // selected.
  if (!vehicle || SelectedVehicle::Ins().Get() == vehicle) return;
  // The window gets its vehicle before it is pushed, so that it has something to show when it
  // opens.
  lent_->Take(vehicle);
  PushUIBase(lent_);
}
