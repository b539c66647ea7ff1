/*
 * Fills the pages for tasks, trades, free fuel, notices and gift codes. LoadResource finds the
 * widgets and connects their buttons, ReloadDatas copies the current rows of ActivityLines into
 * them, and a press sends a message to the server. The pages don't change the player's stock
 * themselves: they show a result when the shared state has changed and ReloadDatas runs again. The
 * overrides of ReloadDatas call ActivityPage's version first and then add their own part.
 */
#include "activities/centre/ActivityPages.h"

#include "base/Format.h"
#include "base/Lines.h"
#include "engine/render/screen.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Items.h"
#include "rules/economy/Prices.h"
#include "state/activities/ActivityDateManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/currency/CurrencyBars.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

// ---- tasks

void ActivityTaskLogic::LoadResource() {
  ActivityPage::LoadResource();
  need("Tasks", mTasks);
  mTasks.OnClaim = {*this,
                    [this](std::uint32_t task) { mTasks.wait.Send(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = task}); }};
}

void ActivityTaskLogic::ReloadDatas() {
  ActivityPage::ReloadDatas();
  // The page's own list, so that locked and text can be changed below without touching the shared
  // state.
  std::vector<TaskData> tasks = ActivityLines::Ins().TasksOf(mActivity);
  if (!IsOpen())
    for (TaskData& task : tasks) task.locked = L("ID_ActivityItemUnOpen");
  // Beside another picture, on a narrow screen, explanations would have tiny letters.
  constexpr float kNarrow = 1.5f;  // aspect ratio
  // The limit itself counts as narrow: a 3:2 screen (1.5) loses the explanations, a 16:9 one
  // (about 1.78) keeps them.
  if (!showsPicture && engine::Module<engine::Screen>().Aspect() <= kNarrow)
    for (TaskData& task : tasks) task.text.clear();
  mTasks.Show(std::move(tasks), mActivity);
}

// ---- goods

class ActivityExchangeLogic::Row : public GoodsView {
public:
  using GoodsView::GoodsView;
  // A copy that each reload refreshes, so that a press acts on the trade that the row shows now,
  // although the callback was connected just once.
  ActivityLines::Trade trade;
};

void ActivityExchangeLogic::LoadResource() {
  ActivityPage::LoadResource();
  need("Goods", mRows);
  mRows.OnNew([this](Row& row) {
    // The callback gets its row as a GoodsView. The cast back holds because it is given to rows of
    // this list alone.
    row.OnBuy = {*this, [this](GoodsView& view) { OnBuy(static_cast<Row&>(view).trade); }};
    mWait.Holds(row.Buy()->GetItemObj());
  });
}

namespace {

// Whether the player is asked for a quantity: if many can still be bought. Exchanges always ask, since the question
// also says what is given for what.
bool AsksHowMany(const ActivityLines::Trade& trade) {
  constexpr int kMany = 6;
  // With a limit of 10, 4 bought leave 6 and the player is asked; 5 bought leave 5 and a press
  // buys a single one.
  return !trade.sold || !trade.most || *trade.most - trade.done >= kMany;
}

// Empty for more than two kinds of items, whose names together would be too long to read.
std::string NameOf(const Items& goods) {
  constexpr std::size_t kReadable = 2;
  if (goods.size() > kReadable) return {};
  return UICommonUtil::GetItemNames(goods);
}

// Trades that open the quantity dialog get no question here, as that dialog asks already. The
// check for empty takes protects takes[0], the one price item that the question names.
std::string QuestionBefore(const ActivityLines::Trade& trade) {
  if (AsksHowMany(trade) || trade.takes.empty()) return {};
  return UICommonUtil::BuyQuestion(trade.takes[0], UICommonUtil::GetItemNames(trade.gives));
}

Goods GoodsOf(const ActivityLines::Trade& trade, bool open) {
  Goods goods{.name = NameOf(trade.gives), .items = trade.gives};
  if (trade.most) goods.left = Format(L(trade.sold ? "ID_Pass_BoughtOf" : "ID_Act_Had"), trade.done, *trade.most);
  // Sold out is tested before owned, so a trade that is both reads as sold out.
  if (!trade.IsLeft())
    goods.done = L("ID_Shop_SellOut");
  else if (trade.IsOwned())
    goods.done = L("ID_Shop_Owned");
  goods.price = {.items = trade.takes,
                 .before = trade.before,
                 .question = QuestionBefore(trade),
                 .blocked = open ? "" : L("ID_ActivityItemUnOpen"),
                 .goods = trade.id};
  return goods;
}

std::vector<SelectItemGroup> GroupsOf(const Items& items) {
  std::vector<SelectItemGroup> groups;
  // SelectItemGroup takes the count before the item's ID.
  for (const ItemCount& one : items)
    groups.push_back(
        {std::uint32_t(one.count), std::uint32_t(one.id), UICommonUtil::GetItemNameIncludeColorByLegionLog(one.id, 0)});
  return groups;
}

}  // namespace

void ActivityExchangeLogic::ReloadDatas() {
  ActivityPage::ReloadDatas();
  mRows.Show(
      ActivityLines::Ins().TradesOf(mActivity),
      [open = IsOpen()](Row& row, const ActivityLines::Trade& trade) {
        // Stored before the row is drawn, since OnBuy reads it from there.
        row.trade = trade;
        row.ShowGoods(GoodsOf(trade, open));
      },
      kKeepPlace);
}

void ActivityExchangeLogic::OnBuy(const ActivityLines::Trade& trade) {
  if (!AsksHowMany(trade)) return Send(trade, 1);
  // The trade is captured by value: a reload may overwrite the row's copy while the dialog is
  // open. The maximum is at least 1 even if Possible gives 0, so that the dialog has a valid
  // range.
  SelectControlParam question{
      .MaxCount = std::max(1, trade.Possible()),
      .Type = trade.sold ? SelectType::E_Buy : SelectType::E_Excahnge,
      .Title = L("ID_DialogTitle"),
      .SelectConfirmCallBack = {*this, [this, trade](int count, const Param&) { Send(trade, count); }}};
  if (trade.sold) {
    question.Currency = int(CurrencyOf(GetMetaData<StdItem>(trade.takes[0].id)));
    question.Price = std::uint32_t(trade.takes[0].count);
  }
  // A sale has its price in Currency and Price, so its list of things to give stays empty; an
  // exchange lists them.
  question.InitPromptInfo(trade.sold ? std::vector<SelectItemGroup>() : GroupsOf(trade.takes), GroupsOf(trade.gives));
  UIHelper::ShowSelectControl(std::move(question));
}

void ActivityExchangeLogic::Send(const ActivityLines::Trade& trade, int count) {
  if (count <= 0) return;
  std::int64_t price = 0;  // as the player has seen it
  // Adds up all kinds of items: 2 of one and 3 of another, taken 4 times, make 20.
  for (const ItemCount& one : trade.takes) price += one.count * count;
  if (trade.sold)
    mWait.Send(TCM_ACTIVITY_BUY{.buy_id = trade.id, .buy_count = std::uint32_t(count), .price = std::uint32_t(price)});
  else
    mWait.Send(TCM_ACTIVITY_EXCHANGE{
        .exchange_id = trade.id, .exchange_count = std::uint32_t(count), .price = std::uint32_t(price)});
}

// ---- fuel

void ActivityGetEnergyLogic::LoadResource() {
  ActivityPage::LoadResource();
  need("GetButton", mClaim);
  mClaim->OnClaim = {this, &ActivityGetEnergyLogic::Take};
  need("NextTime", mNext);
  // When the countdown ends, the page checks again whether fuel can be claimed.
  mNext->OnEnd = {this, &ActivityGetEnergyLogic::ReloadDatas};
}

void ActivityGetEnergyLogic::ShowUI(const Param& activity) {
  // Set before the base call, so that a reload caused by it already reads the new value.
  mTaken = mClaim->wait.Waits();  // fuel that came while the player was elsewhere doesn't fly any more
  ActivityPage::ShowUI(activity);
}

void ActivityGetEnergyLogic::ReloadDatas() {
  ActivityPage::ReloadDatas();
  const auto& energy = ActivityLines::Ins().energy;
  const bool waits = ActivityLines::Ins().EnergyWaits();
  UpdateLabel("Amount", energy.amount ? std::to_string(energy.amount) : "");  // other servers don't say it
  UpdateActive("GetButton", waits);
  mClaim->Show(waits ? Claim::Now : Claim::NotYet);
  // Zero while fuel waits, as there is no next time to count down to.
  mNext->Until(waits ? 0 : energy.next_time, "ID_NextGetEnergy");
  // Take sets mTaken, and the first reload after the fuel is gone uses it up, so the trails fly
  // once. While fuel still waits, the test stops before the exchange and mTaken is kept.
  if (waits || !std::exchange(mTaken, false)) return;
  constexpr int kTrails = 10;
  constexpr float kApart = 0.05f;  // s
  constexpr auto kFuel = PROTO_ITEMPACK::CurrencyType_Medals;
  const Ref<engine::Node> to = CurrencyBars::Ins().IconOf(kFuel);
  for (int i = 0; to && i < kTrails; ++i)
    TrailingUILogic::PlayTrailingAnimation(Find<engine::Node>("Fuel"), to, kFuel, i, kApart);
  if (to) UISoundPlayer::PlayCurrencyUpSound(int(MoneyItem(kFuel)));
  // Ten trails 0.05 s apart start between 0 and 0.45 s, which leaves the last one 0.6 s to fly.
  constexpr double kFlight = 1.05;  // s until the last one arrives
  mFlies = true;
  After(kFlight, [this] { mFlies = false; });
}

void ActivityGetEnergyLogic::EverySecond() {
  // Compares the state with what the button shows, so the page reloads when the two differ and not
  // at each tick.
  if (ActivityLines::Ins().EnergyWaits() == (mClaim->State() == Claim::Now)) return;
  mTaken = false;  // a claim that came too late brings nothing
  ReloadDatas();
}

void ActivityGetEnergyLogic::Take() {
  mTaken = true;
  // An amount of 0 means that the server hasn't told it, so there is nothing to announce.
  if (const std::uint32_t amount = ActivityLines::Ins().energy.amount)
    Unseen::Comes(Find<engine::Node>("GetButton"), {{MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals), amount}});
  mClaim->Send(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, CM_ACTIVITY_ENERGY);
}

// ---- notices, and gift codes

void ActivityNoticeLogic::ReloadDatas() {
  ActivityPage::ReloadDatas();
  UpdateActive("ActivityDesc", false);  // the whole text is below
  if (const Activity* event = Event()) UpdateLabel("Content", WithLines(L(event->description)));
}

void ActivityRedeemCodeLogic::LoadResource() {
  ActivityPage::LoadResource();
  need("CodeInput", mInput);
  need("GetButton").click(this, &ActivityRedeemCodeLogic::Redeem);
}

void ActivityRedeemCodeLogic::ShowUI(const Param& activity) {
  ActivityPage::ShowUI(activity);
  Listen(ActivityDateManager::Ins().CodeTaken, &ActivityRedeemCodeLogic::OnTaken);
  // A code that was being typed survives a visit to a covering screen; otherwise the field begins
  // empty.
  if (!GetRootOwner()->IsCovered()) Clear();
}

void ActivityRedeemCodeLogic::Clear() { UpdateLabel(mInput, ""); }

// A window shows what the code has brought. Other servers may send that by mail.
void ActivityRedeemCodeLogic::OnTaken() {
  constexpr double kOpens = 0.2;  // s until the window is there
  Clear();
  After(kOpens, [this] {
    // If this screen is still on top after the delay, no window has opened, and a toast reports
    // the success instead.
    if (UISubsystem::GetTopUI() == GetRootOwner()) UIHelper::ShowToast({L("ID_CodeExchangeSuccess")});
  });
}

void ActivityRedeemCodeLogic::Redeem() {
  // The code goes out as it was typed. The field is emptied in OnTaken and not here, so a refused
  // code can be corrected.
  const std::string& code = mInput->Value();
  if (code.empty()) return UIHelper::ShowToast({L("ID_InputRedeemCode")});
  NetSubsystem::Send(TCM_ACTIVITY_LIBAOMA{.libaoma = code});
}
