/*
 * Plays the results of a shop draw and offers the next one. Start stores the result, drops a chest
 * or opens the stage, and ShowHead lays out hidden cards. StartOpenItem and PopAnimation then call
 * each other through delays and callbacks until mOpenIndex reaches the end, where PlayFinished
 * allows closing and shows the offers and meters. The delayed steps are bound to mRun, so Stop can
 * end them before another result starts. Offer and Row look up the stored result's entries anew at
 * each call.
 */
#include "economy/draws/result/ShopLotteryResultUI.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/ItemType.h"
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "rules/economy/Wishes.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/row_names.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/obtain/NewVehicles.h"

#include <algorithm>
#include <utility>

class ShopMainUILogic;

namespace {

// The shops whose results are shown here, with the text above the results.
struct Shop {
  std::uint32_t id;
  const char* tip;
  bool chest;
};
constexpr Shop kShops[] = {{DrawShopId::Supplies, "ID_Shop_LotteryResult", false},
                           {DrawShopId::Materials, "ID_Shop_MaterielLotteryResult", true},
                           {DrawShopId::Blueprints, "ID_BluePrint_marquee", false},
                           {DrawShopId::CommandRoom, "ID_CommandRoom_marquee", false}};
const Shop* ShopOf(std::uint32_t id) {
  const auto* shop = std::ranges::find(kShops, id, &Shop::id);
  return shop == std::end(kShops) ? nullptr : shop;
}

constexpr int kRare = 3;  // StdItem::item_rarity above this is shown large

}  // namespace

bool ShopLotteryResultUI::Open(const Result& result) {
  if (!ShopOf(result.shop_id) || !UISubsystem::IsVisible<ShopMainUILogic>()) return false;
  UISubsystem::PushUIPlugin<ShopLotteryResultUI>(nullptr, result);
  return true;
}

std::shared_ptr<ObtainItemData> ShopLotteryResultUI::PrizesOf(const Result& result) {
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const auto& one : result.item_list) come->AddRepeat(ItemData::Received(one, one.std_id, one.count));
  return come;
}

void ShopLotteryResultUI::LoadResource() {
  ShowsNewVehicles(*this);
  ClosesWith("CloseButton", &ShopLotteryResultUI::OnClickCloseButton);
  need("MaskSprite").click({*this, [this](const Ref<engine::Node>&) {
                              if (mMayClose) OnClickCloseButton();
                            }});
  // The press comes before the click, so each tap is judged by the state at its start. If the last
  // card finishes between press and release, that tap doesn't close the screen.
  AddWidgetPressCallback(Find<engine::Node>("MaskSprite"), {*this, [this](const Ref<engine::Node>&, bool down) {
                                                              if (down) mMayClose = mIsCanClose;
                                                            }});
  need("Cards", mItems);
  need("BigImgPanel", mBigImgPanel);
  need("BuyButton", mBuyButton);
  need("ItemLotteryButton", mItemLotteryButton);
  need("ItemLotteryTenButton", mItemLotteryTenButton);
  mItemLotteryTenButton->SetQuiet();
  // The loop walks over copies of the pointers, so the lambda refers to the object behind them,
  // which the members keep alive.
  for (const auto& offer : {mBuyButton, mItemLotteryButton, mItemLotteryTenButton})
    offer->OnDraw = {*this, [this, &again = *offer] { BuyAgain(again); }};
}

void ShopLotteryResultUI::ShowUI(const Param& result) {
  // returns from a screen that covered this one
  const bool returns = IsCovered() && mCurInfos;
  Screen::ShowUI(result);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryResult, &ShopLotteryResultUI::OnReceiveShopLotteryResult);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopLotteryResultUI::UpdateBuyButton);
  // Another draw was refused: the player is told why, and goes on in the shop.
  Listen(ShopLotteryEvents::Ins().OnReceiveShopBuyError, &ShopLotteryResultUI::OnClickCloseButton);
  // The kept result is shown again and the parameter ignored, even if the cards were still opening
  // when the screen was covered.
  if (returns) return ShowAll();
  if (const auto shown = result.As<Result>()) Start(*shown);
}

// A battle or a lost connection can close it before the player has seen everything: the main screen shows it then.
void ShopLotteryResultUI::HideUI() {
  // While covered, the result is kept for the return. Otherwise the exchange empties it, so a
  // second call can't add the same prizes again.
  if (!IsCovered() && mCurInfos && !mIsCanClose) ObtainedEarlier::Ins().Add(PrizesOf(*std::exchange(mCurInfos, {})));
  Stop();
  mStage.Close();
  Screen::HideUI();
}

void ShopLotteryResultUI::OnReceiveShopLotteryResult(const Result& result, bool& shown) {
  if (!ShopOf(result.shop_id)) return;
  // Set for the shops in the table only; for others the flag keeps the value it came with.
  shown = true;
  Start(result);
}

void ShopLotteryResultUI::Later(double seconds, void (ShopLotteryResultUI::*step)()) {
  TimerSubsystem::After(seconds, {mRun, [this, step] { (this->*step)(); }});
}

void ShopLotteryResultUI::Stop() {
  mRun.Restart();
  // CancelUI rather than CloseUI, because the panel's callback would open the next card.
  mBigImgPanel->CancelUI();
  mReseting = false;
  for (const char* part : {"TapLabel", "RewardPanel", "BuyBtnGrid", "LuckPanel", "WishPanel", "LuckUp", "LuckReset"})
    UpdateActive(part, false);
}

// ---- the animation

void ShopLotteryResultUI::Start(const Result& result) {
  // The old steps have to end before the list and index change, since PopAnimation reads mRandom
  // at mOpenIndex.
  Stop();
  mCurInfos = result;
  mRandom.clear();
  // Extras get no card: of 12 results with 2 extras, 10 are revealed, and ShowTip sums up the
  // rest.
  std::ranges::remove_copy_if(result.item_list, std::back_inserter(mRandom), &ShopLotteries::IsExtra);
  mOpenIndex = 0;
  mIsCanClose = false;
  const Shop* shop = ShopOf(result.shop_id);
  if (!shop || !shop->chest) {
    mStage.Open();
    return Later(0.5, &ShopLotteryResultUI::ShowHead);
  }
  UpdateActive("TapLabel", true);
  const auto* row = Row();
  mStage.Drop(
      {.gold = row && row->currencyType == PROTO_ITEMPACK::CurrencyType_Gold, .many = row && row->lotteryType > 1},
      {mRun, [this] { ShowHead(); }}, {mRun, [this] { UpdateActive("TapLabel", false); }});
}

void ShopLotteryResultUI::ShowHead() {
  UpdateActive("TapLabel", false);
  UpdateActive("RewardPanel", true);
  ShowTip();
  ShowCards();
  const bool lucky = mCurInfos->shop_id == DrawShopId::CommandRoom && ShopLotteries::Ins().IsLucky;
  constexpr double kCelebrates = 4;  // s
  UpdateActive("Confetti", false);
  if (lucky) UIHelper::PlayParticleFor(Find<engine::Node>("Confetti"), kCelebrates);
  UIHelper::PlayTweenWithGroup(Find<engine::Node>("HeadPanel"), 0);
  // The tween's call returns a number of seconds, and the first card waits 0.2 s longer than that.
  Later(UIHelper::PlayTweenWithGroup(Find<engine::Node>("ItemBG"), 0) + 0.2, &ShopLotteryResultUI::StartOpenItem);
}

void ShopLotteryResultUI::ShowTip() {
  const Shop* shop = ShopOf(mCurInfos->shop_id);
  const auto* row = Row();
  const bool tickets = row && row->Subtypes == ShopMaterialNewLotteryManager::kTickets;
  UpdateLabel("RewardTip", L(tickets ? "ID_Shop_LuckyLotteryResult" : shop ? shop->tip : ""));
  // The counts of all extras are added under the id of the last one: 5 and 10 of the same item
  // show as 15.
  std::uint32_t sum = 0, item = 0;
  for (const auto& one : mCurInfos->item_list)
    if (ShopLotteries::IsExtra(one)) {
      sum += one.count;
      item = one.std_id;
    }
  const auto* certain = GetMetaData<StdItem>(item);
  UpdateActive("AdditionalReward", certain != nullptr);
  if (certain) UpdateLabel("AdditionalItem", Format("{0} × {1}", L(certain->item_name), sum));
}

// In two centred rows. Cards that aren't revealed yet have the scale 0.
void ShopLotteryResultUI::ShowCards() {
  constexpr float kWide = 146, kHigh = 184;  // units between the centres of two cards
  const int count = int(mRandom.size()), columns = (count + 1) / 2;
  mItems.Show(mRandom, [&](PublicBigItemUI& card, const PROTO_SHOP::TlotteryItemInfo& one, int index) {
    card.Init(ItemData::Received(one, one.std_id, one.count));
    // Ten cards give five columns. Index 7 is in column 2 of the second row, so x = 2 - 2 = 0 and
    // y = 0.5 - 1 = -0.5, which puts it at {0, -92}. A single card gets {0, 0}. With five cards,
    // index 3 stands right below index 0.
    const float x = float(index % columns) - float(columns - 1) / 2, y = count > 1 ? 0.5f - float(index / columns) : 0;
    UpdatePosition(card.GetRoot(), {x * kWide, y * kHigh, 0});
    UpdateLocalScale(card.GetRoot(), std::size_t(index) < mOpenIndex ? 1.0f : 0.0f);
  });
}

// Opens the next card or ends the series. An empty list goes straight to the end.
void ShopLotteryResultUI::StartOpenItem() {
  constexpr double kPause = 0.15;  // s before the second half
  if (mOpenIndex >= mRandom.size()) {
    PlayFinished();
    UIHelper::PlayTweenWithGroup(Find<engine::Node>("BuyBtnGrid"), 0);
    return;
  }
  // Ten cards pause before index 5, three cards before index 1.
  Later(mOpenIndex == mRandom.size() / 2 ? kPause : 0, &ShopLotteryResultUI::PopAnimation);
}

void ShopLotteryResultUI::PopAnimation() {
  constexpr double kTurns = 0.1, kBeforeVehicle = 0.4;
  // The index moves on before the delay, so the next StartOpenItem takes the following card.
  const std::size_t open = mOpenIndex++;
  SoundReplace::PlayUISound("军需开箱子后物品翻牌");
  mItems.Each([&](PublicBigItemUI& card, int index) {
    if (std::size_t(index) != open) return;
    UpdateLocalScale(card.GetRoot(), 1.0f);
    card.Play();
  });
  const auto* item = GetMetaData<StdItem>(mRandom[open].std_id);
  // Vehicles wait 0.4 s and return through the stage, items of rarity 4 or more return when the
  // large picture closes, and the others after 0.1 s. Each way has to lead back to StartOpenItem,
  // or mIsCanClose would stay false and the player couldn't leave.
  if (GameUtil::IsVehicleType(item))
    TimerSubsystem::After(kBeforeVehicle, {mRun, [this, item] { ShowVehicle(*item); }});
  else if (item && item->item_rarity > kRare)
    TimerSubsystem::After(kTurns,
                          {mRun, [this, item] { mBigImgPanel->ShowUI(*item, {mRun, [this] { StartOpenItem(); }}); }});
  else
    Later(kTurns, &ShopLotteryResultUI::StartOpenItem);
}

void ShopLotteryResultUI::ShowVehicle(const StdItem& item) {
  UpdateActive("RewardPanel", false);
  mStage.CreateVehicle({.vehicle = VehicleDatas::Ins().Of(std::uint32_t(item.item_to_param2)),
                        .title = Find<engine::Node>("GetVehicle"),
                        .finished = {mRun, [this] {
                                       UpdateActive("RewardPanel", true);
                                       StartOpenItem();
                                     }}});
}

void ShopLotteryResultUI::PlayFinished() {
  // Comes first, because UpdateBuyButton returns early while this is false.
  mIsCanClose = true;
  mItems.Each([](PublicBigItemUI& card, int) {
    if (card.CanPlaySourEffect()) card.PlayTransformEffect();
  });
  UpdateActive("BuyBtnGrid", true);
  UpdateBuyButton();
  const auto* offer = Offer();
  if (!offer) return;
  ShowWish(*offer);
  // Our server counts either luck or draws towards a wish, others both. Draws for tickets have no meter.
  const auto* row = Row();
  const bool luck = row && offer->shop_id == DrawShopId::Materials && offer->drop_circle &&
                    row->Subtypes != ShopMaterialNewLotteryManager::kTickets;
  UpdateActive("LuckPanel", luck);
  if (!luck) return;
  // An old value of 60 with a circle of 200 starts the meter at 0.3.
  mLuckFrom = float(ShopLotteries::Ins().LotteryOldLuckValue) / float(offer->drop_circle);
  ShowLuck(mLuckFrom);
  Later(0.3, &ShopLotteryResultUI::PlayLuck);
}

// The meter rises at once. When the best prize has been drawn, it runs down first, and the player has to wait for that.
void ShopLotteryResultUI::PlayLuck() {
  // Looked up again, because the offer may have gone or changed during the 0.3 s delay.
  const auto* offer = Offer();
  if (!offer || !offer->drop_circle) return;
  const float luck = float(offer->luck) / float(offer->drop_circle);
  // Zero luck after a meter above zero means that it was reset. OnUpdate then empties it, and
  // neither closing nor buying works until it has.
  if (!offer->luck && mLuckFrom > 0) {
    mReseting = true;
    return UIHelper::PlayParitcle(Find<engine::Node>("LuckReset"), true);
  }
  ShowLuck(luck);
  if (luck > mLuckFrom) UIHelper::PlayParitcle(Find<engine::Node>("LuckUp"), true);
}

void ShopLotteryResultUI::ShowLuck(float share) {
  mLuck = share;
  UpdateValue(Find<engine::Slider>("LuckBar"), share);
  UpdateActive("LuckGlow", share >= ShopMaterialNewLotteryManager::kLuckGlows);
}

void ShopLotteryResultUI::OnUpdate(float DeltaTime) {
  constexpr float kRunsOut = 1.5f;  // share of the meter per second
  mBigImgPanel->Step(DeltaTime);
  if (!mReseting) return;
  // From 0.9 the meter needs 0.6 s to run out. The lower bound keeps the bar from going below zero
  // in the last step.
  ShowLuck(std::max(0.0f, mLuck - kRunsOut * DeltaTime));
  if (mLuck > 0) return;
  mReseting = false;
  UpdateActive("LuckReset", false);
}

// Shows everything without animation when the player returns to this screen.
void ShopLotteryResultUI::ShowAll() {
  Stop();
  mStage.Open();
  // Set before ShowCards, which gives full scale to cards below this index only.
  mOpenIndex = mRandom.size();
  UpdateActive("RewardPanel", true);
  ShowTip();
  ShowCards();
  // With the old value equal to the current one, PlayLuck finds nothing to raise or empty.
  ShopLotteries::Ins().LotteryOldLuckValue = Offer() ? Offer()->luck : 0;  // no animation of the meter
  PlayFinished();
}

void ShopLotteryResultUI::ShowWish(const PROTO_SHOP::TLotteryInfo& offer) {
  const auto* wish = offer.stDesire ? GetMetaData<StdShopLotteryWish>(offer.stDesire->unStdID) : nullptr;
  UpdateActive("WishPanel", wish != nullptr);
  if (!wish) return;
  for (const WishDrop& drop : WishesOf(*wish))
    if (drop.id == std::int32_t(offer.stDesire->unDropID)) UpdateLabel("WishLabel", L(drop.name));
  // A value of 30 with a limit of 120 fills a quarter. The lower bound of 1 avoids a division by
  // zero.
  UpdateValue(Find<engine::Slider>("WishProgressBar"),
              float(offer.stDesire->unCurValue) / float(std::max(1, int(wish->upper_limit))));
}

// ---- drawing again

const PROTO_SHOP::TLotteryInfo* ShopLotteryResultUI::Offer() const {
  // Null without a stored result; callers also have to expect null for a draw that isn't listed.
  return mCurInfos ? ShopLotteries::Ins().GetShopLottery(mCurInfos->shop_id, mCurInfos->lottery_id) : nullptr;
}
const StdShopLotteryDrop* ShopLotteryResultUI::Row() const {
  return mCurInfos ? GetMetaData<StdShopLotteryDrop>(mCurInfos->lottery_id) : nullptr;
}

void ShopLotteryResultUI::UpdateBuyButton() {
  const auto* row = Row();
  // EverySecond calls this during the animation, too, when the buttons aren't due yet.
  if (!mIsCanClose || !row) return;
  const bool tickets = row->Subtypes == ShopMaterialNewLotteryManager::kTickets;
  const auto show = [](DrawOffer& offer, const StdShopLotteryDrop* shown, std::string caption = {}) {
    UpdateActive(offer.GetItemObj(), shown != nullptr);
    if (shown) offer.ShowOffer(std::uint32_t(shown->shopID), std::uint32_t(shown->id), std::move(caption));
  };
  using ShopMaterialNewLotteryManager::GetLotteryAllStdShopLotteryDrop;
  show(*mBuyButton, tickets ? nullptr : row, L("ID_Shop_AgainBuy"));
  show(*mItemLotteryButton, tickets ? GetLotteryAllStdShopLotteryDrop(1) : nullptr);
  show(*mItemLotteryTenButton, tickets ? GetLotteryAllStdShopLotteryDrop(10) : nullptr);
}

void ShopLotteryResultUI::BuyAgain(DrawOffer& offer) {
  // Another draw is refused while cards open or the meter empties, as a new result would cut both
  // off.
  if (mReseting || !mIsCanClose) return;
  ShopMaterialNewLotteryManager::AskIfAllOwned(offer.Offer(), {*this, [&offer] { offer.DrawInShop(); }});
}

void ShopLotteryResultUI::OnClickCloseButton() {
  if (mIsCanClose && !mReseting) UISubsystem::CloseUI(this);
}
