/*
 * Runs the screen on which the player selects a pool, buys boxes, opens them and claims rewards
 * for luck. LotteryServerData holds the pools, boxes and luck; the screen itself remembers the
 * selected pool, whether it sells, and what is still flying. ShowUI requests the list, OnList
 * selects a pool, and ReloadDatas draws everything but the prize and the log after each update.
 * Bought boxes and luck are in the server's numbers at once, but are subtracted from the shown
 * ones until their flight ends.
 */
#include "economy/draws/boxes/LotteryUILogic.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/TimeText.h"
#include "economy/draws/JackpotPreview.h"
#include "economy/draws/PossiblePrize.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "rules/economy/PreviewItems.h"
#include "scene/DepotSceneSwitcher.h"
#include "state/garage/items/SecondOne.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

class VehicleUpgradeUILogic;

using namespace PROTO_LOTTERY;

namespace {

constexpr int kPaint = 3;  // StdGlobalShop::itemtype

// For requests that consist of a command alone. Those with data go through mAnswer.
void Send(CLT_CMD command) { NetSubsystem::Send(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_LOTTERY, command)); }
void SwitchHall(DepotSceneSwitchType look) {
  if (const auto hall = DepotSceneSwitcher::Instance()) hall->SwitchScene(look);
}

// One way to buy from a pool. OffersOf fills it by position, and the members all have the same
// type, so a changed order would mix them up without an error.
struct BuyLotteryBoxInfo {
  std::int32_t Mode, CurrencyType, CurrencyQuantityRequired, BuyCount, LuckyValue;
};
// The position in the list is also the position of the cell, by which PlayBuyAnimation finds the
// button that was used.
std::vector<BuyLotteryBoxInfo> OffersOf(const StdGlobalShop& row) {
  return {{row.lottery_mode1, row.lottery_money_type1, row.lottery_money_count1, row.lottery_times1, row.active1},
          {row.lottery_mode2, row.lottery_money_type2, row.lottery_money_count2, row.lottery_times2, row.active2},
          {row.lottery_mode3, row.lottery_money_type3, row.lottery_money_count3, row.lottery_times3, row.active3}};
}

}  // namespace

// ---- cells

class LotteryUILogic::LotteryItem : public Cell<std::uint32_t> {
public:
  explicit LotteryItem(Ref<engine::Node> object) : Cell<std::uint32_t>(std::move(object), true) {}
  TFunctionCallback<std::uint32_t> OnSelect;

  void LoadUI() override { need("GoodsIconSprite", mIcon, ItemInput{.click = false, .press = false}); }
  // The first click selects the pool, and a click on the selected one opens its vehicle. If the
  // prize isn't a vehicle, that second click goes to OnSelect, which ignores the same pool.
  void OnClickItem(Ref<engine::Node>) override {
    const auto* row = GetMetaData<StdGlobalShop>(mTData);
    const auto vehicle = row && mSelected ? VehicleIn::Of(std::uint32_t(row->vehicle_id)) : nullptr;
    if (vehicle) return UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicle);
    OnSelect(mTData);
  }
  void Show(std::uint32_t pool, bool selected) {
    mTData = pool;
    mSelected = selected;
    UpdateActive("SelectedBackground", selected);
    const auto* row = GetMetaData<StdGlobalShop>(pool);
    const auto* item = row ? GetMetaData<StdItem>(row->vehicle_id) : nullptr;
    const auto* state = LotteryServerData::Ins().GetLotteryItem(pool);
    if (!item || !state) return;
    UpdateLabel("VehicleNameLabel", L(item->item_name));
    mIcon->Init(ItemData::CreatItemData(std::uint32_t(item->id), 1), PublicItemUI::kNoCount);
    // The smaller value is subtracted because the numbers are unsigned: 310 of 300 gives 0 instead
    // of a huge number. 230 of 300 leaves 70, which is shown in "accent".
    const std::uint32_t left = state->max_count - std::min(state->count, state->max_count);
    const char* const ink = left < 50 ? "bad" : left < 100 ? "accent" : "good";
    UpdateLabel("ProgressLabel", Format("{0}/{1}", UICommonUtil::Inked(std::to_string(left), ink), state->max_count));
    // The limit comes from a table. Without its row the effect stays off.
    const auto* urgent = GetMetaData<StdOther>(OtherRow::FewBoxesLeft);
    UpdateActive("UrgencyEffectParent", urgent && left <= std::uint32_t(urgent->type_int));
  }

private:
  bool mSelected = false;
  std::shared_ptr<PublicItemUI> mIcon;
};

class LotteryUILogic::BuyLotteryBoxItem : public Cell<BuyLotteryBoxInfo> {
public:
  using Cell<BuyLotteryBoxInfo>::Cell;
  TFunctionCallback<const BuyLotteryBoxInfo&> OnBuy;
  void LoadUI() override {
    need("Button", mButton);
    mButton->OnPay = {*this, [this] { OnBuy(mTData); }};
  }
  // `blocked` is the reason why the offer can't be bought now, and empty if it can.
  void Show(const BuyLotteryBoxInfo& info, std::string blocked, bool quiet) {
    mTData = info;
    mButton->SetQuiet(quiet);
    mButton->Show({.items = {{MoneyItem(std::uint32_t(info.CurrencyType)), info.CurrencyQuantityRequired}},
                   .caption = Format(L("ID_BuyButton"), info.BuyCount),
                   .blocked = std::move(blocked)});
    UpdateLabel("LuckyValue", Format(L("ID_Boxes_Luck"), info.LuckyValue));
  }
  Ref<engine::Node> ButtonObject() const { return mButton->GetItemObj(); }

private:
  std::shared_ptr<PriceButton> mButton;
};

// ---- LotteryUILogic

void LotteryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ShowUsual();
  need("ProbabilityPromptBtn", mOdds);
  need("LotteryPrompt").click(this, &LotteryUILogic::HidePrompt);
  need("PondPreviewButton").click(this, &LotteryUILogic::PondPreviewButtonOnClick);
  need("UserVehicleList", mPools);
  // Each cell is connected once, when it is made. Later refreshes only change what it shows.
  mPools.OnNew([this](LotteryItem& cell) { cell.OnSelect = {this, &LotteryUILogic::LotteryItemOnSelected}; });
  need("BuyGrid", mOffers);
  mOffers.OnNew([this](BuyLotteryBoxItem& cell) {
    mAnswer.Holds(cell.ButtonObject());
    // mSelected is read at the click, so the request names the pool that is selected then.
    cell.OnBuy = {*this, [this](const BuyLotteryBoxInfo& info) {
                    mAnswer.Send(TCM_BUY_REQUEST{.lottery_id = mSelected, .lottery_mode = std::uint32_t(info.Mode)});
                  }};
  });
  need("RecordGrid", mLog);
  need("GoodsItem", mGoods);
  mGoods->SetItemClickCallBack(&PossiblePrize::Explain);
  need("Vehicle", mVehicle);
  need("LuckBar", mLuck);
  mLuck.toScale = true;
  mLuck.OnClaim = {*this, [this](std::uint32_t luck) {
                     mAnswer.Send(TCM_PROGRESS_REWARD{.lottery_id = mSelected, .activie = luck});
                   }};
  Ref<engine::Button> open;
  need("LotteryButton", open).click({*this, [this](const Ref<engine::Node>&) {
                                       // Boxes that are still flying can't be opened yet: with 5
                                       // boxes, all 5 on their way, the click does nothing.
                                       if (LotteryServerData::Ins().BoxCount(mSelected) <= mOnTheWay) return;
                                       // If the request isn't sent, neither the opening is noted
                                       // nor its effect played.
                                       if (!mAnswer.Send(TCM_OPEN_REQUEST{.lottery_id = mSelected})) return;
                                       LotteryServerData::Ins().opening = mSelected;
                                       UIHelper::PlayParitcle(Find<engine::Node>("BoxOpened"), true);
                                     }});
  mAnswer.Holds(open);
}

void LotteryUILogic::ShowUI(const Param& param) {
  // from a screen that covered this one, after the pools had come
  const bool returns = std::exchange(mShowed, true) && Current();
  // A new visit starts without a pool, and OnList selects one. A return keeps the player's choice.
  if (!returns) mSelected = 0;
  Screen::ShowUI(param);
  // These come before the request at the end, so that its answer finds them.
  Listen(LotteryEvents::Ins().OnClosed, &LotteryUILogic::OnClosed);
  Listen(LotteryEvents::Ins().OnList, &LotteryUILogic::OnList);
  Listen(LotteryEvents::Ins().OnItem, &LotteryUILogic::OnItem);
  Listen(LotteryEvents::Ins().OnLogs, &LotteryUILogic::ShowLogs);
  HidePrompt();
  SwitchHall(DepotSceneSwitchType::Lottery);
  if (returns) {
    // HideUI has given the hall back its usual look, so the prize must be put there again. The
    // pools are known and needn't be requested.
    ShowPrize();
    return ShowLogs();  // others may have won something meanwhile
  }
  FunctionUnlockManager::OpenFunction(FunctionType::Lottery);
  Send(CM_LOTTERY_REQUEST);
}

void LotteryUILogic::HideUI() {
  // What was tied to the flight ends here, including the timers that would have lowered the two
  // counts. Therefore the counts are reset with it.
  mFlight.Restart();
  mOnTheWay = mLuckOnTheWay = 0;
  // Also for the screen that covers this one, such as a team's room.
  SwitchHall(DepotSceneSwitchType::Default);
  DepotVehicleDatas::Ins().WearOwn();
  // The order matters: while another screen covers this one, mShowed must stay true, by which
  // ShowUI recognizes the return. Only a real closing tells the server, and only once.
  if (!IsCovered() && std::exchange(mShowed, false)) {
    Send(CM_LOTTERY_CLOSE);
    DepotVehicleDatas::Ins().ShowOwn();
  }
  Screen::HideUI();
}

void LotteryUILogic::OnClosed() { CloseEnded(this); }

const StdGlobalShop* LotteryUILogic::Row() const { return GetMetaData<StdGlobalShop>(mSelected); }

void LotteryUILogic::OnList() {
  if (Current()) {  // the player has selected it in the list of their last visit
    ReloadDatas();
    return ShowLogs();
  }
  // Forgets a pool that the server no longer lists, so that it doesn't stay selected when the list
  // is empty.
  mSelected = 0;
  const auto pools = Pools();
  if (pools.empty()) return CloseEnded(this);
  LotteryItemOnSelected(pools.front());
}

std::vector<std::uint32_t> LotteryUILogic::Pools() {
  std::vector<std::uint32_t> pools;
  for (const auto& [pool, item] : LotteryServerData::Ins().LotteryList) pools.push_back(pool);
  // The highest `sort` comes first, and OnList selects that pool. Equal ones keep the order of the
  // server's list. Each pool must have its row in StdGlobalShop.
  std::ranges::stable_sort(pools, std::greater(),
                           [](std::uint32_t pool) { return GetMetaData<StdGlobalShop>(pool)->sort; });
  return pools;
}

void LotteryUILogic::ReloadDatas() {
  mPools.Show(Pools(), [this](LotteryItem& cell, std::uint32_t pool) { cell.Show(pool, pool == mSelected); });
  // Until a pool is selected, only the list of pools is visible.
  UpdateActive("Details", mSelected != 0);
  if (!mSelected) return;
  const std::string second = Row() ? AnotherOneBrings(InsteadOf(std::uint32_t(Row()->vehicle_id))) : "";
  UpdateActive("SecondOne", !second.empty());
  UpdateLabel("SecondOne", second);
  ShowBuyButtons();
  ShowBoxes();
  ShowLuck();
  // Comes last because it updates mSells and, if that has changed, fills the buy buttons once
  // more.
  ShowState();
}

void LotteryUILogic::LotteryItemOnSelected(std::uint32_t pool) {
  // Also keeps a running flight from being cut off by another click on the same pool.
  if (pool == mSelected) return;
  // The flying boxes belong to the previous pool and must not be subtracted from the numbers of
  // the new one.
  mFlight.Restart();
  mOnTheWay = mLuckOnTheWay = 0;
  mSelected = pool;
  UpdateActive("AddBoxParticleParent", false);
  // Pool 12, for example, asks for the odds of "boxes12".
  mOdds->Show(Format("boxes{0}", pool), L("ID_Boxes_Rules"));
  ReloadDatas();
  // The prize and the log depend on the selection and not on each purchase, so ReloadDatas leaves
  // them out.
  ShowPrize();
  ShowLogs();
}

// ---- the main prize

void LotteryUILogic::ShowPrize() {
  const auto* row = Row();
  const auto* item = row ? GetMetaData<StdItem>(row->vehicle_id) : nullptr;
  if (!item) return;
  UpdateLabel("RaziName", LParsed(row->tap_name));
  mVehicle->Show(std::uint32_t(row->vehicle_id));
  UpdateLabel("RaziDescribe", Format(LParsed(row->tap_desc), Current() ? Current()->max_count : 0));
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  const auto vehicle = VehicleIn::Of(std::uint32_t(row->vehicle_id));
  const bool paint = row->itemtype == kPaint;
  // The prize is a vehicle, a paint or something else. The first two stand in the hall, and the
  // rest appears as an item while the hall's vehicle is hidden.
  const bool goods = !vehicle && !paint;
  UpdateActive("GoodsPreview", goods);
  hall.ShowOrHideDepotVehicle(!goods);
  if (vehicle) return hall.CreateDriveDepotVehicle(vehicle);
  if (paint) {
    // The vehicle that wears the paint is kept as long as its ID fits, so a return to the same
    // pool doesn't make a new one.
    if (!mPainted || mPainted->Id() != row->Displaypaintedvehicle) {
      mPainted = std::make_shared<AVehicle>(std::uint32_t(row->Displaypaintedvehicle));
      mPainted->UsePaintTheme = true;
    }
    hall.CreateDriveDepotVehicle(mPainted);
    // Here vehicle_id names the paint's item, whose parameter is what the vehicle wears. It is
    // tried on after the vehicle has been placed.
    const std::uint32_t worn[] = {std::uint32_t(item->item_to_param2)};
    return hall.TryOn(worn);
  }
  mGoods->Init(ItemData::CreatItemData(std::uint32_t(row->vehicle_id), 1));
}

void LotteryUILogic::PondPreviewButtonOnClick() {
  const auto* row = Row();
  if (!row) return;
  // The main prize leads the list. A count of 1 isn't displayed by the cells.
  std::vector<PublicItemData> items{{.ID = std::uint32_t(row->vehicle_id), .Count = 1}};
  for (const StdPreviewItem* item : PreviewItems(row->GroupId))
    items.push_back({.ID = std::uint32_t(item->itemID), .Count = 1});
  UIHelper::ShowJackpotPreview(
      JackpotPreviewUI::JackpotPreviewParam{.JackpotPreviewList = {{.TypeItemList = std::move(items)}}});
}

// ---- buying and opening boxes

void LotteryUILogic::ShowBuyButtons() {
  const auto* row = Row();
  const Item* pool = Current();
  if (!row || !pool) return;
  const auto offers = OffersOf(*row);
  // A max_round of 0 means no limit. With a limit of 3, the pool is empty once `round` is 3.
  const bool empty = pool->max_round && pool->round >= pool->max_round;
  // Includes the flying boxes, because they already count towards the limit.
  const std::uint32_t boxes = LotteryServerData::Ins().BoxCount(mSelected);
  mOffers.Show(offers, [&](BuyLotteryBoxItem& cell, const BuyLotteryBoxInfo& info, int index) {
    // With a limit of 100 and 95 boxes, an offer of 10 is blocked, and one of 5 just fits.
    const bool full = boxes + std::uint32_t(info.BuyCount) > std::uint32_t(row->limit_buy_count);
    // Only the first reason that applies is shown: closed sales before an empty pool, and that
    // before a full store.
    cell.Show(info,
              !mSells ? StateText(*pool)
              : empty ? L("ID_Boxes_AllWon")
              : full  ? Format(L("ID_BoxFull"), row->limit_buy_count)
                      : "",
              index > 0 || boxes > 0);  // then the golden button is the one that opens them
  });
}

void LotteryUILogic::ShowBoxes() {
  const std::uint32_t boxes = LotteryServerData::Ins().BoxCount(mSelected);
  // With 12 boxes, 10 of them flying, the button shows 2. The smaller value keeps the result from
  // falling below zero if the server's number has dropped meanwhile.
  const std::uint32_t shown = boxes - std::min(boxes, mOnTheWay);
  const auto* row = Row();
  const auto button = Find<engine::Button>("LotteryButton");
  UpdateEnabled(button, shown > 0);
  UpdateNormalSprite(button, shown ? "button.main" : "button.quiet");
  UpdateLabel(Find<engine::Label>("LotteryButtonTitle"),
              Format(L("ID_XinDongOpenBox"), Format("{0}/{1}", shown, row ? row->limit_buy_count : 0)),
              UICommonUtil::Ink(shown ? "onmain" : "dim"));
  UpdateActive("BoxCanOpen", shown > 0);
}

void LotteryUILogic::ShowLuck() {
  const LotteryServerData& datas = LotteryServerData::Ins();
  const auto awards = datas.LuckyAwards(mSelected);
  // The same subtraction as for the boxes, so the bar grows only when the luck arrives.
  const std::uint32_t luck = datas.LuckyValue(mSelected), shown = luck - std::min(luck, mLuckOnTheWay);
  UpdateActive("CurrentLuckyParent", !awards.empty());
  UpdateLabel("CurrentLuckyValue", Format(L("ID_heartbeat_Lucky_value"), shown));
  mLuck.Show(awards, shown);
}

std::string LotteryUILogic::StateText(const Item& pool) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime(), begin = pool.begin_time, end = pool.end_time;
  // Less than 60 days away is a countdown, and from exactly 60 days on it is a date.
  const auto until = [now](std::int64_t time, const char* countdown, const char* date) {
    return time - now < 60 * Clock::kDay ? Format(L(countdown), GameUtil::FormatTimerToStringEx(time - now))
                                         : Format(L(date), GameUtil::DateText(time));
  };
  // Both limits belong to the sale, as in ShowState. The two must agree, or a blocked button would
  // show the wrong reason.
  return now < begin ? until(begin, "ID_heartbeat_open", "ID_heartbeat_opentime")
         : now > end ? L("ID_heartbeat_finish")
                     : until(end, "ID_heartbeat_count_down", "ID_heartbeat_finishtime");
}

void LotteryUILogic::ShowState() {
  const Item* item = Current();
  if (!item) return UpdateLabel("LotteryStateContent", "");
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const bool sells = now >= item->begin_time && now <= item->end_time;
  // Stores the new value before ShowBuyButtons reads it, and tells whether the sale has just begun
  // or ended.
  const bool changed = std::exchange(mSells, sells) != sells;
  if (changed || now < item->begin_time) ShowBuyButtons();  // their explanation counts down, too
  // The boxes that the player has can still be opened, unless the whole event is over.
  if (changed && !sells) LotteryServerData::CheckServerLotteryState();
  UpdateActive("LotteryNumber", item->max_round > 0);
  // Shows the rounds that are left: after 2 of 5 it says 3 and 5. More rounds than the maximum
  // give 0.
  UpdateLabel("LotteryNumber", Format(L("ID_heartbeat_round"), item->max_round - std::min(item->round, item->max_round),
                                      item->max_round));
  UpdateLabel("LotteryStateContent", StateText(*item));
}

void LotteryUILogic::ShowLogs() {
  const auto& logs = LotteryServerData::Ins().LotteryLogList;
  const auto found = logs.find(mSelected);
  std::vector<WinLog::Win> wins;
  if (found != logs.end())
    for (const TLotteryLog& log : found->second)
      wins.push_back({.role = log.role_id, .item = log.item_id, .count = log.item_count, .box = log.drop_idx});
  // Also called with an empty list, which removes the wins of the pool that was selected before.
  mLog.ShowWins(std::move(wins));
}

// ---- server messages

void LotteryUILogic::OnItem(const TSM_LOTTERY_ITEM_UPDATE& update) {
  // 0 stands for an update that no purchase caused, so nothing flies.
  const std::uint32_t mode = update.mode.empty() ? 0 : update.mode.front();
  if (update.item->lottery_id == mSelected) {
    // Must run before ReloadDatas: it first counts the new boxes as flying, or the button would
    // show them before they arrive.
    if (mode) PlayBuyAnimation(mode);
    if (!update.role_id.empty() && update.vehicle_id) CheckLotteryWinning(update.role_id, update.vehicle_id);
  }
  // Also for updates of other pools, since their cells in the list show what is left.
  ReloadDatas();
}

// The new boxes fly to the button, and the luck that they bring to its own number. Both are counted when they arrive.
void LotteryUILogic::PlayBuyAnimation(std::uint32_t mode) {
  constexpr double kFlight = 0.7;  // s
  const auto* row = Row();
  if (!row) return;
  const auto offers = OffersOf(*row);
  // The server names the mode, not the position. An unknown mode skips the animation, and the new
  // numbers show at once.
  const auto bought = std::ranges::find(offers, std::int32_t(mode), &BuyLotteryBoxInfo::Mode);
  if (bought == offers.end()) return;
  mOffers.Each([&](BuyLotteryBoxItem& cell, int index) {
    if (index != int(bought - offers.begin())) return;
    TrailingUILogic::PlayTrailingSpecialAnimation(cell.GetItemObj(), Find<engine::Node>("LotteryButton"), 0);
    TrailingUILogic::PlayTrailingSpecialAnimation(cell.GetItemObj(), Find<engine::Node>("Luck"), 1);
  });
  // Added up, because a second purchase may start during the first flight: two times 10 makes 20,
  // and each timer takes off its own 10.
  mOnTheWay += std::uint32_t(bought->BuyCount);
  mLuckOnTheWay += std::uint32_t(bought->LuckyValue);
  // Tied to mFlight, so it ends when the player leaves or selects another pool.
  TimerSubsystem::After(
      kFlight, {mFlight, [this, boxes = std::uint32_t(bought->BuyCount), luck = std::uint32_t(bought->LuckyValue)] {
                  mOnTheWay -= std::min(mOnTheWay, boxes);
                  mLuckOnTheWay -= std::min(mLuckOnTheWay, luck);
                  ShowBoxes();
                  ShowLuck();
                  for (const char* effect : {"AddBoxParticleParent", "LuckAdded"})
                    UIHelper::PlayParitcle(Find<engine::Node>(effect), true);
                }});
}

void LotteryUILogic::CheckLotteryWinning(const std::string& role, std::uint32_t item) {
  // Runs when the winner's name is known. Without a name there is no message.
  const auto show = [this, item](const OtherRoleInfo& who) {
    constexpr double kShown = 2;  // s
    if (who.about.RoleName.empty()) return;
    UpdateLabel("PromptLabel", Format(L("ID_ShopReflash"), who.about.RoleName, UICommonUtil::GetItemName(item)));
    // Ends the timer of an earlier message, which would otherwise hide this one too soon.
    mPrompt.Restart();
    UpdateActive("LotteryPrompt", true);
    UIHelper::PlayTweenWithGroup(Find<engine::Node>("LotteryPrompt"), 3);
    TimerSubsystem::After(kShown, {mPrompt, [this] { HidePrompt(); }});
  };
  // Tied to mFlight as well: a name that comes after the player has changed the pool or left is no
  // longer announced.
  OtherRoles::Ins().GetOtherRoleInfo(role, {mFlight, show}, false, false);  // once
}

void LotteryUILogic::HidePrompt() {
  // A click can hide the message early, and then its timer has nothing left to do.
  mPrompt.Restart();
  UpdateActive("LotteryPrompt", false);
}
