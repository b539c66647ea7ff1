/*
 * Sells gift bags that are offered for a limited time, in two screens built on BagScreen. The base
 * draws a single bag and closes the screen once nothing is left to buy; the derived screens decide
 * which bag that is, one by turning pages and the other by a list. Both fetch the bags anew from
 * TimedBagDatas in ReloadDatas and hand the selected one to ShowBag. Since bags come and go
 * meanwhile, a selection is carried over by bag ID and not by position.
 */
#include "economy/giftbags/TimedBagUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/util/TimeText.h"
#include "resources/looks/Ink.h"
#include "tables/rows_shop.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"

#include <algorithm>
#include <utility>

using PROTO_FLASHSALEGIFT::emTaskRewardType_Gift1;

// ---- BagScreen: one gift bag

void BagScreen::LoadResource() {
  ClosesWith("CloseButton");
  need("Window", mBag);
  mBag->OnEnd = {this, &BagScreen::ReloadDatas};  // it is sold no longer, and others may be
  need("Vehicle", mVehicle);
  need("Wallet", mWallet);
  need("TryOutButton").click(this, &BagScreen::OnClickTryOut);
  mTrying.Holds(Find<engine::Node>("TryOutButton"));
}

void BagScreen::ShowUI(const Param& param) {
  TimedBagDatas::Ins().SetSeen(mPlace);
  Listen(TimedBagDatas::Ins().changed, &BagScreen::ReloadDatas);
  Screen::ShowUI(param);
}

void BagScreen::ShowBag(const TimedBag& bag) {
  // The exchange also stores the ID that OnClickTryOut sends. A reload with the same bag doesn't
  // slide: after bag 7, another 7 gives false and a 9 gives true.
  const bool other = std::exchange(mShown, bag.Id()) != bag.Id();
  mBag->ShowBag(bag);
  mWallet->ShowIf(!bag.info.CurrencyType);
  if (other) SlideIn(Find<engine::Node>("Face"));
  // Only the first item can be the vehicle on show; a bag without items passes 0.
  mVehicle->Show(bag.items.empty() ? 0 : std::uint32_t(bag.items[0].id));
  UpdateActive("TryOutButton", bag.CanTry());
}

void BagScreen::OnClickTryOut() {
  using namespace PROTO_FLASHSALEGIFT;
  mTrying.Send(TCM_TASK_REWARD{.ID = std::to_string(mShown), .reward_type = emTaskRewardType_Gift1});
}

void BagScreen::EverySecond() {
  const Ref<UIBase> self = this;  // the player may be closing it: then the screen below would go, too
  // Popping is left to a later second while another screen is on top, as that one would be closed
  // instead.
  if (TimedBagDatas::Ins().ToBuy(mPlace).empty() && UISubsystem::GetTopUI() == self && !UISubsystem::IsClosing(self))
    UISubsystem::PopUIPlugin();
}

// ---- TimedBagUILogic: the gift bags of the hall

void TimedBagUILogic::LoadResource() {
  BagScreen::LoadResource();
  need("Window", mPages);
  mPages->OnPage = {this, &TimedBagUILogic::ShowPage};
  need("DetailsButton").click({*this, [](const Ref<engine::Node>&) {
                                 Services::Ins().PointEvent("查看限时礼包", "");
                               }});
}

void TimedBagUILogic::ShowUI(const Param& param) {
  const auto bags = TimedBagDatas::Ins().Of(mPlace);
  // Pairs compare CanBuy first, then the start. Of (true, 100), (false, 900) and (true, 300) the
  // last wins: a newer bag that can't be bought doesn't count. Without bags this is end(), and the
  // page below becomes 0.
  auto first = std::ranges::max_element(
      bags, {}, [](const TimedBag& bag) { return std::pair(bag.CanBuy(), std::uint64_t(bag.info.BeginTime)); });
  if (const auto id = param.Int())
    if (const auto asked = std::ranges::find(bags, std::uint32_t(*id), &TimedBag::Id); asked != bags.end())
      first = asked;
  // -1 asks for no particular page, so ReloadDatas looks for the bag that was open. It must be set
  // before the base class shows the screen.
  const bool returns = IsCovered();  // from a bag's vehicle: to the same page
  mOpenAt = returns ? -1 : int(first - bags.begin());
  BagScreen::ShowUI(param);
}

void TimedBagUILogic::ReloadDatas() {
  // The page number belongs to the old list, so the old list is needed to learn the bag's ID. If
  // page 1 of bags 5, 8 was open and the list is now 8, 9, page 0 opens.
  const auto before = std::exchange(mBags, TimedBagDatas::Ins().Of(mPlace));
  if (const auto page = std::size_t(mPages->Page()); mOpenAt < 0 && page < before.size()) {
    // The same bag, wherever it is now: others may have come or ended.
    const auto same = std::ranges::find(mBags, before[page].Id(), &TimedBag::Id);
    if (same != mBags.end()) mOpenAt = int(same - mBags.begin());
  }
  // The wish for a page is used up here, so that later reloads stay with the player's bag. mBags
  // must be new by now, because ShowPage indexes it without a check.
  mPages->Show(int(mBags.size()), std::exchange(mOpenAt, -1));
}

void TimedBagUILogic::ShowPage(int page) { ShowBag(mBags[std::size_t(page)]); }

// ---- TyroLevelBagNewUILogic: the gift bags for newcomers

namespace {
// The role's number keeps players on one device apart: role 12 and bag 34 give "12_KEY_34".
std::string SeenKey(std::uint32_t bag) { return Format("{0}_KEY_{1}", GlobalDatas::Datas().RoleNumID, bag); }
}  // namespace

// One gift bag in the list. It is marked as new until the player has seen it, then as what its table praises it for.
// It counts down in its last hours.
class TyroLevelBagNewUILogic::TableItemInfo : public Cell<TimedBag> {
public:
  using Cell<TimedBag>::Cell;
  TFunctionCallback<std::uint32_t> OnChoose;

  void LoadUI() override {
    // The ID is read at the tap, so a reused cell reports the bag it shows by then.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnChoose(mTData.Id()); }});
  }
  void Show(const TimedBag& bag, bool chosen) {
    mTData = bag;
    UpdateEnabled(RootObj->Get<engine::Button>(), !chosen);
    UpdateLabel("Name", L(bag.Name()));
    // Being unseen outranks the label: a bag with label "1" is first new, and hot once it has been
    // seen.
    const std::string mark = !GamePrefs::GetBoolValue(SeenKey(bag.Id())) ? "ID_Shop_New"
                             : bag.row->label == "1"                     ? "ID_Shop_Hot"
                             : bag.row->label == "2"                     ? "ID_Shop_BestValue"
                                                                         : "";
    UpdateActive("NewMark", !mark.empty());
    UpdateLabel("New", L(mark));
    const std::int64_t left = bag.until - GlobalDatas::Datas().CurServerTime();
    UpdateLabel("Time",
                !chosen && !bag.bought && bag.until && left < bag.row->redtime ? GameUtil::FormatTimeLeft(left) : "");
  }
};

void TyroLevelBagNewUILogic::LoadResource() {
  BagScreen::LoadResource();
  mTabs.OnNew([this](TableItemInfo& cell) { cell.OnChoose = {this, &TyroLevelBagNewUILogic::Choose}; });
  need("LevelGrid", mTabs);
}

void TyroLevelBagNewUILogic::ShowUI(const Param& param) {
  // Returning from a covering screen keeps the selection; a fresh opening lets ReloadDatas pick
  // one.
  if (!IsCovered()) mChosen = 0;
  BagScreen::ShowUI(param);
}

void TyroLevelBagNewUILogic::ReloadDatas() {
  const std::vector<TimedBag> bags = TimedBagDatas::Ins().Of(mPlace);
  if (bags.empty()) return;
  auto chosen = std::ranges::find(bags, mChosen, &TimedBag::Id);
  // If the selected bag is gone, the first one that can be bought follows, or else the first of
  // the list. With bag 3 bought and bag 4 on sale, that is 4.
  if (chosen == bags.end()) chosen = std::ranges::find_if(bags, &TimedBag::CanBuy);
  if (chosen == bags.end()) chosen = bags.begin();
  mChosen = chosen->Id();
  // This and mChosen come before mTabs.Show, whose cells read both: the selected bag no longer
  // counts as new.
  GamePrefs::SetBoolValue(SeenKey(mChosen), true);
  UpdateActive("LevelSv", bags.size() > 1);
  ShowBag(*chosen);
  mTabs.Show(
      bags, [this](TableItemInfo& cell, const TimedBag& bag) { cell.Show(bag, bag.Id() == mChosen); }, kKeepPlace);
}

void TyroLevelBagNewUILogic::Choose(std::uint32_t id) {
  mChosen = id;
  ReloadDatas();
}

// Others may end while the player reads about one.
void TyroLevelBagNewUILogic::EverySecond() {
  // With an unchanged number of bags, redrawing the cells is enough to move their countdowns on.
  if (std::cmp_equal(TimedBagDatas::Ins().Of(mPlace).size(), mTabs.Count()))
    mTabs.Refresh();
  else
    ReloadDatas();
  BagScreen::EverySecond();
}
