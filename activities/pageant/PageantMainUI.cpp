/*
 * Shows a contest in which items are turned into points: the progress of all players, the ranking,
 * the rewards for own points, and buttons that use or buy items. PageantManager and RankBoards
 * hold the state, and the screen redraws from them when they change: ReloadDatas renews
 * everything, OnBoard only the tab and the player's own line. Requests leave through Ask, mAnswer
 * and RankBoards, and no method here waits for a reply. EverySecond keeps the remaining time, the
 * periodic refresh of the board and the end of the contest.
 */
#include "activities/pageant/PageantMainUI.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/util/Text.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "rules/activities/PageantPlaces.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/constants.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/obtain/ObtainItemUILogic.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>
#include <utility>

using namespace PROTO_PAGEANT;

namespace {

// Of a mark. Rounded up, so that none seems to be reached too early.
int MarkPercent(const StdPageantserveraward& mark) {
  // At least 1, so that the division below is defined even when the way has no length. 64 bits
  // leave room for the multiplication by 100.
  const std::int64_t end = std::max<std::int64_t>(1, PageantManager::WayEnd());
  // A mark at 1 of 3 gives (100 + 2) / 3 = 34, where plain division would give 33.
  return int((std::int64_t(mark.serverintegral) * 100 + end - 1) / end);
}

// Of what all have reached, in tenths of a percent; not below the marks that are reached, since these are rounded up.
int ReachedTenths() {
  const std::int64_t reached = PageantManager::Ins().reached, end = PageantManager::WayEnd();
  std::int64_t tenths = end > 0 ? reached * 1000 / end : 0;
  // With 1 of 3 reached, the plain value is 333, but a mark at 1 is labelled 34%. Raising the
  // value to 340 keeps the progress from staying below a mark that has been reached.
  for (const StdPageantserveraward* mark : PageantWay())
    if (reached >= mark->serverintegral) tenths = std::max<std::int64_t>(tenths, MarkPercent(*mark) * 10);
  // Players can collect more than the way needs; the slider still ends at 1000 tenths.
  return int(std::min<std::int64_t>(1000, tenths));
}

constexpr std::int64_t kLastPlace = 9999;  // lower end of an open bracket

// The points for the place above the player's: one more than its player has, or what a free place requires. Without a
// place, those of the easiest one. 0: there is no better place, or the list isn't loaded that far.
std::uint32_t PointsOfNextPlace(std::uint32_t own) {
  if (!own) {
    std::uint32_t needed = 0;
    for (const StdPageant& row : GetMetaDataMap<StdPageant>())
      if (!needed || std::cmp_less(row.Forintegral, needed)) needed = std::uint32_t(row.Forintegral);
    return needed;
  }
  const std::vector<PageantManager::Seat> seats = PageantManager::Seats();
  const auto ahead = std::ranges::find(seats, own - 1, &PageantManager::Seat::place);
  // If the player ahead has 120 points, 121 are needed; a free seat that requires 100 gives 100.
  if (ahead != seats.end()) return ahead->who.empty() ? ahead->points : ahead->points + 1;
  // Free places after the 20th aren't listed: there is one if nobody is just above the player.
  const bool listed = std::ranges::count(seats, own, &PageantManager::Seat::place) > 0;
  // At place 25, with 25 listed but 24 missing, place 24 is free and its bracket tells the points.
  // If 25 isn't listed either, nothing is known about 24 and the result is 0.
  const StdPageant* bracket = listed ? PageantBracket(own - 1) : nullptr;
  return bracket ? std::uint32_t(bracket->Forintegral) : 0;
}

std::vector<ItemCount> RewardsOfPlace(std::uint32_t place) {
  const StdPageant* bracket = PageantBracket(place);
  // ShowOwn also asks for place 0 when the player has none. Without a bracket the list is empty,
  // which clears the rewards shown before.
  return bracket ? PageantRewards(*bracket) : std::vector<ItemCount>();
}

void Ask(CLT_CMD command) { NetSubsystem::Send(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_PAGEANT, command)); }

}  // namespace

// ---- PageantAwardPreUI: all rewards, for progress and for ranks

void PageantAwardPreUI::LoadResource() {
  CommonRankRewardUILogic::LoadResource();
  ClosesWith("CloseButton");
}

void PageantAwardPreUI::InitData() {
  // The same panel serves both previews, so the rows of the previous one must go first.
  mRewardDatas.clear();
  const auto add = [this](const MetaDataBase& row, int order, std::string title, std::int64_t points) {
    CommonRankData one = RankBand(order, 0, 0, PageantRewards(row));
    one.TitleName = Format("{0}\n{1}", title, Format(L("ID_StdPageant_integral"), points));
    mRewardDatas.push_back(std::move(one));
  };
  if (mPlaces) {
    for (const StdPageant& row : GetMetaDataMap<StdPageant>()) {
      // Places 4 to 10 become "4-10", a bracket of place 1 alone becomes "1", and one from 101 to
      // 9999 becomes "101+".
      const bool open = row.lowranking >= kLastPlace;
      add(row, int(row.tallranking),
          open                                ? Format("{0}+", row.tallranking)
          : row.tallranking == row.lowranking ? std::to_string(row.tallranking)
                                              : Format("{0}-{1}", row.tallranking, row.lowranking),
          row.Forintegral);
    }
    // The places are sorted here, so their order in the table doesn't matter; the marks keep the
    // order in which PageantWay gives them.
    std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
  } else {
    for (const StdPageantserveraward* row : PageantWay())
      add(*row, int(row->id), Format("{0}%", MarkPercent(*row)), row->Forintegral);
  }
  UpdateLabel("Title", L(mPlaces ? "ID_StdPageant_ranking" : "ID_StdPageant_preview"));
}

// ---- PageantMainUI

// A rank: taken by a player, or free, with the points that it requires.
class PageantMainUI::PageantRankItem : public RankRow {
public:
  using RankRow::RankRow;
  void LoadUI() override {
    RankRow::LoadUI();
    mRewards.Take(Part<engine::Node>("ItemGrid"));
  }
  void ShowSeat(const PageantManager::Seat& seat) {
    board = BoardId::Pageant;
    ReloadDatas({seat.who, seat.points, seat.place});
    // Must follow ReloadDatas, since it replaces texts that the base row has filled in for a
    // player.
    if (seat.who.empty()) {
      UpdateLabel("RoleName", L("ID_PageantXuweiyidai"));
      UpdateLabel("RankLabel", std::to_string(seat.place));
      UpdateActive("RankSprite", false);  // medals are for players
    }
    // Set in both cases, because a cell that showed a free seat can show a player next and must
    // become opaque again.
    UpdateAlpha(RootObj->Get<engine::Widget>(), seat.who.empty() ? 0.55f : 1);
    mRewards.Show(RewardsOfPlace(seat.place), &PublicRewardItem::ShowReward);
  }

private:
  CellList<PublicRewardItem> mRewards;
};

// An item that is worth points.
class PageantMainUI::AddScoreItem : public Cell<std::uint32_t> {
public:
  using Cell<std::uint32_t>::Cell;
  Callback<void(std::uint32_t item)> OnUse;
  void LoadUI() override {
    // mTData is read at the click, so the handler is added once and still reports the item that
    // the last ReloadDatas has set.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnUse(mTData); }});
  }
  void ReloadDatas(std::uint32_t item) override {
    mTData = item;
    const auto* row = GetMetaData<StdItem>(item);
    if (!row) return;
    UpdateTexture("ItemIcon", GamePathHelper::GetIconPath(row->item_icon));
    UpdateLabel("AddScoreLab", Format("+{0}", row->item_to_param2));
    UpdateLabel("Have", Format("×{0}", ItemManager::HowMany(item)));
  }
  void Celebrate() { UIHelper::PlayParticleFor(Find<engine::Node>("Fireworks"), 3); }
};

void PageantMainUI::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("AwardItems", mProAwardItemList);
  need("MyAwards", mMyAwardItemList);
  need("RankView", mRankView);
  need("RankWrap", mRankList);
  // If one drag raises both events, the interval in AskForMore prevents a second request.
  mRankView->onDragFinished += {this, &PageantMainUI::AskForMore};
  mRankView->onStoppedMoving += {this, &PageantMainUI::AskForMore};  // the mouse wheel, or a fling
  need("ScoreAwards", mScoreItemList);
  mScoreItemList.OnClaim = {
      *this, [this](std::uint32_t row) { mAnswer.Send(TCM_ACTIVITY_PAGEANT_SCORE_REWARD{.reward_id = row}); }};
  mAnswer.Holds(Find<engine::Node>("GetAwardBtn"));
  need("GetAwardBtn").click({*this, [this](const Ref<engine::Node>&) {
                               // The mark is looked up at the click and not when the button is set
                               // up, so the request names the one that is next at that moment.
                               // Without a mark nothing is sent.
                               if (const auto* next = PageantManager::Ins().Next())
                                 mAnswer.Send(TCM_ACTIVITY_PAGEANT_REWARD{.reward_id = std::uint32_t(next->id)});
                             }});
  need("RankBtn").click({*this, [this](const Ref<engine::Node>&) { ChooseTab(true); }});
  need("ScoreBtn").click({*this, [this](const Ref<engine::Node>&) { ChooseTab(false); }});
  need("PageantHelpBtn").click({*this, [](const Ref<engine::Node>&) {
                                  UIHelper::ShowRuleDes(
                                      {.Title = L("ID_StdPageant_My_help"), .Rule = L("ID_StdPageant_My_helpcontent")});
                                }});
  mAwards = AddSubUI<PageantAwardPreUI>("Awards");
  for (const auto& [button, places] : {std::pair("AwardPreviewBtn", false), {"PlaceAwardBtn", true}})
    need(button).click({*this, [this, places](const Ref<engine::Node>&) {
                          // Both buttons open the same panel, so its kind must be chosen before it
                          // is shown.
                          mAwards->Choose(places);
                          PushUIBase(mAwards);
                        }});
  constexpr std::array kButtons{"AddScoreItem1", "AddScoreItem2", "AddScoreItem3"};
  for (std::size_t i = 0; i < kButtons.size(); ++i) {
    need(kButtons[i], mAddScore[i]);
    mAddScore[i]->OnUse = {this, &PageantMainUI::UseItem};
    mAnswer.Holds(Find<engine::Node>(kButtons[i]));  // they would still offer what has just been used
  }
}

void PageantMainUI::ShowUI(const Param& param) {
  // The listeners are registered before the requests below go out, so that no change caused by a
  // reply is missed.
  Listen(PageantManager::Ins().changed, &PageantMainUI::ReloadDatas);
  Listen(RankBoards::Ins().changed, &PageantMainUI::OnBoard);
  Listen(ItemPackEvents::Ins().changed, &PageantMainUI::ReloadDatas);
  if (!IsCovered()) mRankList.Clear();  // begins at the first place again
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ShowUsual();
  Ask(CM_ACTIVITY_PAGEANT);
  if (IsCovered())
    RankBoards::Ins().ShowAnew(BoardId::Pageant);  // as far as the player had read
  else
    RankBoards::Ins().Show(BoardId::Pageant);
}

void PageantMainUI::HideUI() {
  // Sent even when the screen is only covered. ShowUI asks again on return, so each showing has
  // its own opening and closing message.
  Ask(CM_ACTIVITY_PAGEANT_CLOSE);
  // Only a real closing returns to the ranks tab and drops the windows above; a covered screen
  // keeps both for the return.
  if (!IsCovered()) {
    mCurrentStateIsRank = true;
    PopAllUI();
  }
  Screen::HideUI();
}

void PageantMainUI::ReloadDatas() {
  const std::uint32_t points = PageantManager::Ins().Points();
  // Own points can change the ranking, so the board is asked for again. On the first call mPoints
  // is empty and counts as unchanged; a later step from 50 to 70 sends the request. The board's
  // answer comes to OnBoard, which doesn't call this method, so there is no loop.
  if (std::exchange(mPoints, points).value_or(points) != points) RankBoards::Ins().ShowAnew(BoardId::Pageant);
  ShowProgress();
  ShowTab();
  const std::vector<std::int32_t> ids = PageantItems();
  // Buttons without an item, or with one that the table doesn't know, are hidden; items beyond the
  // number of buttons are ignored.
  for (std::size_t i = 0; i < mAddScore.size(); ++i) {
    const bool known = i < ids.size() && GetMetaData<StdItem>(ids[i]);
    mAddScore[i]->SetActive(known);
    if (known) mAddScore[i]->ReloadDatas(std::uint32_t(ids[i]));
  }
  // Fills in the remaining time at once instead of leaving it to the next tick.
  EverySecond();
}

void PageantMainUI::ShowProgress() {
  using enum PageantManager::Progress;
  const PageantManager& contest = PageantManager::Ins();
  const int tenths = ReachedTenths();
  UpdateLabel("ProgressValue", GameUtil::PercentText(tenths));
  // The slider takes a fraction: 345 tenths of a percent become 0.345.
  UpdateValue(Find<engine::Slider>("ProgressValueSpr"), float(tenths) / 1000);
  const auto* next = contest.Next();
  // The bar is already up to date here. The text for ReceivedAll below also needs a mark, so that
  // state is shown only while Next still returns one.
  if (!next) return;
  const PageantManager::Progress now = contest.ProgressNow();
  UpdateLabel("ProgressPercentDesLab", now == ReceivedAll
                                           ? L("ID_StdPageant_getfinish")
                                           : Format(L("ID_StdPageant_next"), MarkPercent(*next), next->Forintegral));
  mProAwardItemList.Show(PageantRewards(*next), &PublicRewardItem::ShowReward);
  UpdateActive("GetAwardBtn", now == CanReceive);
  // The two reasons belong to different shortages: all players together have too few points, or
  // this player has. In the other states the text is emptied, so that an old reason doesn't stay
  // beside the button.
  UpdateLabel("WhyNot", now == WorldScoreNotEnough  ? L("ID_StdPageant_Not_enough_points")
                        : now == SelfScoreNotEnough ? L("ID_StdPageant_Lack_of_integral")
                                                    : "");
}

// ---- tabs: ranks, and rewards for points

void PageantMainUI::ChooseTab(bool places) {
  // Choosing the visible tab again changes nothing and redraws nothing.
  if (std::exchange(mCurrentStateIsRank, places) != places) ShowTab();
}

void PageantMainUI::ShowTab() {
  UpdateEnabled(Find<engine::Button>("RankBtn"), !mCurrentStateIsRank);
  UpdateEnabled(Find<engine::Button>("ScoreBtn"), mCurrentStateIsRank);
  UpdateActive("RankView", mCurrentStateIsRank);
  UpdateActive("ScoreAwards", !mCurrentStateIsRank);
  UpdateActive("PointsWait", PageantManager::Ins().PointsWait());
  if (mCurrentStateIsRank)
    ShowSeats();
  else
    ShowPoints();
  ShowOwn();
}

// New data can come while the player reads further down, so the place is kept; ShowUI clears the
// list when it should start at the top.
void PageantMainUI::ShowSeats() { mRankList.Show(PageantManager::Seats(), &PageantRankItem::ShowSeat, kKeepPlace); }

void PageantMainUI::ShowPoints() {
  const PageantManager& contest = PageantManager::Ins();
  std::vector<TaskData> rows;
  // Progress is capped at the requirement: with 120 points, the row for 100 shows 100 of 100.
  for (const StdPageantpoints& row : GetMetaDataMap<StdPageantpoints>())
    rows.push_back({.id = std::uint32_t(row.id),
                    .name = Format(L("ID_StdPageant_integral"), row.Forintegral),
                    .status = contest.StateOf(row),
                    .reached = std::min<std::int64_t>(contest.Points(), row.Forintegral),
                    .needed = row.Forintegral,
                    .rewards = PageantRewards(row)});
  std::ranges::sort(rows, {}, &TaskData::needed);
  mScoreItemList.Show(std::move(rows));
}

void PageantMainUI::ShowOwn() {
  const std::uint32_t place = PageantManager::OwnPlace();
  // Free seats count too, so an empty list means that the board hasn't arrived yet. The player
  // then sees a dash instead of being told that they aren't listed.
  const bool arrived = !PageantManager::Seats().empty();
  UpdateLabel("MyRankLab", Format(L("ID_StdPageant_My_ranking"), place     ? std::to_string(place)
                                                                 : arrived ? L("ID_Rank_NotListed")
                                                                           : "–"));
  const PageantManager& contest = PageantManager::Ins();
  // After the contest needed is 0, which hides the gap. With 30 points and 100 needed the gap is
  // 70. The comparisons below also protect the unsigned subtraction, which would wrap around if
  // the player already had more than needed.
  const std::uint32_t points = contest.Points(), needed = contest.IsOpenPageant() ? PointsOfNextPlace(place) : 0;
  UpdateLabel("MyScoreLab", Format(L("ID_StdPageant_My_integral"), points));
  UpdateLabel("MyScoreGapLab", needed > points ? Format(L("ID_StdPageant_gap"), needed - points) : "");
  UpdateActive("MyScoreGapLab", needed > points);
  mMyAwardItemList.Show(RewardsOfPlace(place), &PublicRewardItem::ShowReward);
}

void PageantMainUI::OnBoard(std::uint32_t board) {
  // The event is shared by all boards, so changes of the others are ignored.
  if (board == BoardId::Pageant) ShowTab();
}

void PageantMainUI::AskForMore() {
  constexpr double kRequestInterval = 2;  // s between two requests
  // The order matters: More comes last, so it is called only at the end of the list and after the
  // interval. If it returns false, the time isn't renewed and the next scroll can try again at
  // once.
  if (!mRankView->ShowsEnd() || Clock::Now() - mRefreshTime < kRequestInterval ||
      !RankBoards::Ins().More(BoardId::Pageant))
    return;
  mRefreshTime = Clock::Now();
}

void PageantMainUI::EverySecond() {
  // Nothing below runs once the contest is outdated, so no further refresh is requested while the
  // screen closes.
  if (IsOutdated()) return CloseEnded(this);
  constexpr int kRefreshInterval = 180;  // s between two refreshes
  // mSeconds counts calls, including those from ReloadDatas, so the board is refreshed at every
  // 180th call.
  if (++mSeconds % kRefreshInterval == 0) RankBoards::Ins().ShowAnew(BoardId::Pageant);
  const PageantManager& contest = PageantManager::Ins();
  // Without contest data, or after its end, the value isn't positive and the label says that the
  // contest is closed.
  const std::int64_t left = contest.info ? contest.info->activity_end - GlobalDatas::Datas().CurServerTime() : 0;
  UpdateLabel("PageantTimeLab2", left > 0 ? Format(L("ID_StdPageant_ends"), GameUtil::FormatTimerToStringEx(left))
                                          : L("ID_StdPageant_closed"));
}

// ---- points for items

// After a purchase: when the player has closed the window with the items, they are asked how many to use.
void PageantMainUI::UseWhenSeen(std::uint32_t item) {
  // Both conditions are checked when the window closes, not when this is set up. The count matters
  // because UseItem with none owned would open the purchase dialog again, for example after a
  // purchase that failed.
  const auto use = [this, item] {
    if (IsVisible() && ItemManager::HowMany(item) > 0) UseItem(item);
  };
  UISubsystem::GetUIPlugin<ObtainItemUILogic>({*this, [this, use](const Ref<ObtainItemUILogic>& window) {
                                                 if (window) window->SetOnHideHandler({*this, use});
                                               }});
}

// The parade can end while the player chooses how many items they use or buy.
static bool IsOver() {
  // Tells the player about the end as well, so callers simply return when the result is true.
  const bool over = !PageantManager::Ins().IsOpenPageant();
  if (over) UIHelper::ShowToast({L("ID_StdPageant_over")});
  return over;
}

static std::int64_t MostAtOnce() { return Constant(OtherRow::PageantItemsAtOnce, INT32_MAX); }

// How many the player can pay is counted again when they return from buying gold.
static BuyConfirmParam PurchaseOf(const StdItem& row,
                                  Callback<void(std::uint32_t, std::uint32_t, std::uint32_t)> onBuy) {
  const auto& info = PageantManager::Ins().info;
  // A daily limit of 0 counts as none, and the general maximum applies instead.
  const std::int64_t most = info && info->buys_a_day ? info->buys_a_day : MostAtOnce();
  // A price of at least 1 keeps the division defined. With a balance of 100 and a price of 30, the
  // player can pay for 3; an unknown balance counts as 0.
  const std::int64_t price = std::max<std::int64_t>(1, row.quick_buy_price),
                     payable = ItemManager::BalanceOf(row.quick_buy_currency_type).value_or(0) / price;
  const auto item = std::uint32_t(row.id);
  // With 3 payable and a maximum of 2 the dialog gets 2. With 0 payable it still gets 1, and
  // IsCanBuy carries the refusal. The clamp requires a maximum of at least 1. Again keeps a
  // reference to row, so row must outlive the dialog, as a table entry does and a local copy would
  // not.
  return {.BuyItemData = ItemData::CreatItemData(item, std::uint32_t(std::clamp<std::int64_t>(payable, 1, most))),
          .BuyID = item,
          .Price = std::uint32_t(price),
          .CurrencyIcon = UICommonUtil::GetCurrencySpriteName(row.quick_buy_currency_type, false),
          .IsCanBuy = payable > 0,
          .CantBuyTip = Format(L("ID_NotEnough"), UICommonUtil::GetMoneyName(row.quick_buy_currency_type)),
          .Currency = row.quick_buy_currency_type,
          .Again = [&row, onBuy] { return PurchaseOf(row, onBuy); },
          .EnterCallBack = onBuy};
}

void PageantMainUI::UseItem(std::uint32_t item) {
  if (IsOver()) return;
  const auto* row = GetMetaData<StdItem>(item);
  if (!row) return;
  const std::int64_t owned = ItemManager::HowMany(item);
  // The same button buys when the player has none and uses otherwise; this is also how UseWhenSeen
  // gets from a purchase to the choice of how many to use.
  if (owned == 0)
    return UIHelper::ShowBuyConfirm(
        PurchaseOf(*row, {*this, [this](std::uint32_t, std::uint32_t id, std::uint32_t count) {
                            // Checked again, since the first check was made when the dialog
                            // opened.
                            if (IsOver()) return;
                            mAnswer.Send(PROTO_ITEMPACK::TCM_ITEM_QUICKBUY{.ItemStdID = id, .Num = count});
                            UseWhenSeen(id);
                          }}));
  // The smaller value is taken in 64 bits before the cast, so a huge stock can't overflow the int.
  // It is both the preset and the maximum: 12 owned with a limit of 10 offers 10.
  const int count = int(std::min(owned, MostAtOnce()));
  UIHelper::ShowSelectControl(
      {.DefaultCount = count,
       .MaxCount = count,
       .Title = L(row->item_name),
       .SelectConfirmCallBack = {*this,
                                 [this, item](int chosen, const Param&) {
                                   if (IsOver()) return;
                                   mAnswer.Send(TCM_ACTIVITY_PAGEANT_INC_SCORE{
                                       .item_list = {{.ItemID = item, .ItemCount = std::uint32_t(chosen)}}});
                                   // The effect starts with the request and doesn't wait for the
                                   // answer. The button is found by its item, because the callback
                                   // keeps only the item's id.
                                   for (const auto& button : mAddScore)
                                     if (button->ItemDatas() == item) button->Celebrate();
                                 }},
       .Des = L(row->item_desc),
       .ExchangeItemList = {{.GroupCount = 1, .ItemId = item}}});
}
