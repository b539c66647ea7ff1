/*
 * Lets the player choose one of four lotteries, shows its price, its remaining draws and the time
 * until a free one, and presents what was drawn. The choice is kept in curSelectModeid_, and every
 * refill passes through SelectTypeBtn, which brings buttons, odds and cost in line with it.
 * OnClickBuyButton only sends the request; the items arrive later in OnReceiveShopLotteryResult,
 * which sorts them and opens the reward panel. From there the reward panel and the large card take
 * turns through the callbacks joined in LoadResource.
 */
#include "crew/school/MemberSchoolMainUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "crew/school/SchoolPanels.h"
#include "engine/ui/controls/button.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/GoodsPrice.h"
#include "state/economy/shop/ShopLocks.h"
#include "tables/row_names.h"
#include "tables/rows_crew.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/crew/MemberBigCard.h"

#include <algorithm>
#include <utility>

namespace {

// The buttons, and the ids of their lotteries.
constexpr std::pair<const char*, std::uint32_t> kDraws[] = {
    {"Zizu", 17}, {"Vavova", 19}, {"Helicopter", 18}, {"Artillery", 20}};

}  // namespace

bool MemberSchoolMainUILogic::HasFreeDraw() {
  // A free draw doesn't count while the crew is full. The red sprites on the buttons follow the
  // same rule for each lottery.
  return ShopLotteries::Ins().HasFree(DrawShopId::Members) && !MemberDataManager::Ins().IsFull();
}

void MemberSchoolMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrency_, this);
  playerCurrency_->ShowUsual();
  schoolViewUI_ = AddSubUI<MeberSchoolShopViewUILogic>("MemberVeiw");
  schoolRewardUI_ = AddSubUI<MemberSchoolRewardUILogic>("RewardView");
  schoolRewardMemberUI_ = AddSubUI<MemberGetRewarMemberUIlogic>("GetMemberObj");
  schoolRewardUI_->OnMember = {this, &MemberSchoolMainUILogic::ShowMemberCardWhenGetReward};
  // The reward panel has stopped itself before it asked for the large card, and
  // PlayRewardItemEffect sets it going again. Without this callback the remaining items would
  // never be turned.
  schoolRewardMemberUI_->OnClosed = {*schoolRewardUI_, [reward = schoolRewardUI_] { reward->PlayRewardItemEffect(); }};
  need("BuyCost", cost_);
  cost_->SetDraw();
  cost_->OnPay = {this, &MemberSchoolMainUILogic::OnClickBuyButton};
  need("ViewTeamButton").click(this, &MemberSchoolMainUILogic::OnViewMember);
  need("ProbabilityPromptBtn", odds_);
  for (const auto& [button, id] : kDraws) {
    // The choice comes before the effect, because PlayEffect looks for the button of the current
    // choice and would otherwise play on the previous one.
    need(button).click({*this, [this, id](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换载具类型");
                          SelectTypeBtn(id);
                          PlayEffect("SelectEffect");
                        }});
    // The button shows the best members that can be drawn.
    const auto* row = GetMetaData<StdShopLotteryDrop>(id);
    const auto members = row ? MembersOfPreview(row->preview) : MemberDataManager::Members();
    // At most four faces are filled. With two members only Face1 and Face2 are set, and without a
    // row none.
    for (std::size_t i = 0; i < std::min<std::size_t>(members.size(), 4); ++i)
      UIHelper::UpdateTexture(GetUIComponet<engine::Picture>(Find<engine::Node>(button), Format("Face{0}", i + 1)),
                              SmallFaceOf(*members[i]->protoMember));
  }
}

void MemberSchoolMainUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &MemberSchoolMainUILogic::ReloadDatas);
  // After a refused purchase the screen is filled again, just as after an update, so that it shows
  // the offers as they are now known.
  Listen(ShopLotteryEvents::Ins().OnReceiveShopBuyError, &MemberSchoolMainUILogic::ReloadDatas);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryResult, &MemberSchoolMainUILogic::OnReceiveShopLotteryResult);
  // The crew's screen has asked for them, but other ways lead here, too.
  if (!Chosen()) NetSubsystem::Send(PROTO_SHOP::TCM_SHOP_REQUEST{.type = PROTO_SHOP::eShop_Lottery3});
}

void MemberSchoolMainUILogic::HideUI() {
  // The panels above go first. If the reward panel is among them, its HideUI puts aside what the
  // player hasn't seen yet.
  PopAllUI();
  Screen::HideUI();
}

void MemberSchoolMainUILogic::ReloadDatas() { SelectTypeBtn(curSelectModeid_); }

void MemberSchoolMainUILogic::SelectTypeBtn(std::uint32_t id) {
  curSelectModeid_ = id;
  odds_->Show(std::to_string(id), L("ID_Help_Explain24"));
  for (const auto& [button, its] : kDraws) {
    const auto* offer = ShopLotteries::Ins().GetShopLottery(DrawShopId::Members, its);
    // The chosen button is disabled, so it can't be tapped a second time; the other three are open
    // to taps.
    UpdateEnabled(Find<engine::Button>(button), its != id);
    UpdateActive(GetUIGameObject(Find<engine::Node>(button), "RedSprite"),
                 offer && ShopLotteries::IsFree(*offer) && !MemberDataManager::Ins().IsFull());
  }
  SetDataWhenSelectBtn();
}

void MemberSchoolMainUILogic::PlayEffect(const char* effect) {
  for (const auto& [button, id] : kDraws)
    if (id == curSelectModeid_) UIHelper::PlayParticleFor(GetUIGameObject(Find<engine::Node>(button), effect), 1.5);
}

void MemberSchoolMainUILogic::SetDataWhenSelectBtn() {
  const auto* offer = Chosen();
  const auto* row = GetMetaData<StdShopLotteryDrop>(curSelectModeid_);
  // Before the server has sent its offers, or without a row in the table, there is no price to
  // show.
  if (!offer || !row) return cost_->Show(std::nullopt, L("ID_StartRecruiting"));
  // Remembered so that ShowTime can notice when a draw becomes free or stops being so.
  free_ = ShopLotteries::IsFree(*offer);
  // The server itself refuses people for whom the crew has no room, and draws beyond its limit.
  const std::string blocked = ShopLocks::Sentence(ShopLocks::Of(DrawShopId::Members));
  // This is only for the words on the button: a result of 20 adds "-20%", 0 adds nothing. The
  // amount to pay is the offer's price as it stands.
  const int cheaper = PercentOff(offer->discount);
  if (free_)
    cost_->Show(Items(), L("ID_RecruitForFree"), blocked);
  else
    cost_->Show(Items{{MoneyItem(std::uint32_t(row->currencyType)), offer->price}},
                cheaper > 0 ? Format("{0} -{1}%", L("ID_StartRecruiting"), cheaper) : L("ID_StartRecruiting"), blocked);
  // Other servers needn't count the draws.
  std::string left = offer->last_count ? Format(L("ID_residuedegree"), offer->last_count) : "";
  if (offer->vip_count) left += "\n" + Format(L("ID_Shop_LotteryDiscountTime"), offer->vip_count);
  UpdateLabel("TimecountLabel", left);
  const auto& sure = offer->must_get_info;
  UpdateLabel("SureLabel", sure.empty() ? "" : Format(L("ID_SchoolSureVeteran"), sure.front().left_count));
  // The remaining time is never below 0, so -1 differs from it and the label is written in any
  // case. Otherwise a lottery with the same remaining time as the last one shown would be taken
  // for unchanged.
  shownTime_ = -1;
  ShowTime();
}

void MemberSchoolMainUILogic::ShowTime() {
  const auto* offer = Chosen();
  if (!offer) return;
  // A change here concerns the price and the red sprites too, so everything is filled again. That
  // sets free_ to the new state and comes back to this method, which then passes this line.
  if (free_ != ShopLotteries::IsFree(*offer)) return ReloadDatas();
  // With recovry_time 1000 and a server time of 940 this gives 60; at 1005 it gives 0 instead of
  // -5.
  const std::int64_t left = std::max<std::int64_t>(0, offer->recovry_time - GlobalDatas::Datas().CurServerTime());
  if (left == shownTime_) return;
  shownTime_ = left;
  UpdateLabel("timeLabel",
              free_ || !left ? "" : Format(L("ID_TipsFree"), GameUtil::FormatTimerToStringClockFixed(left)));
}

void MemberSchoolMainUILogic::EverySecond() { ShowTime(); }

void MemberSchoolMainUILogic::OnClickBuyButton() {
  // It stays false if Around doesn't run the function or if the request isn't sent. In both cases
  // the screen is filled again and no effect is played.
  bool sent = false;
  cost_->Around([&] { sent = ShopLotteries::SendToServerShopLotteryRequest(DrawShopId::Members, curSelectModeid_); });
  if (!sent) return ReloadDatas();
  PlayEffect("BuyEffect");
}

void MemberSchoolMainUILogic::OnViewMember() {
  if (const auto* row = GetMetaData<StdShopLotteryDrop>(curSelectModeid_)) PushUIBase(schoolViewUI_, row->preview);
}

void MemberSchoolMainUILogic::OnReceiveShopLotteryResult(const PROTO_SHOP::TSM_LOTTERY_RESULT& result, bool& shown) {
  // Results of other shops are left alone, and so is `shown`, which the caller handed in by
  // reference.
  if (result.shop_id != DrawShopId::Members) return;
  shown = true;
  const auto come = ObtainItemData::CreatObtainItemData();
  std::shared_ptr<ItemData> must;
  for (const auto& one : result.item_list)
    if (auto item = ItemData::Received(one, one.std_id, one.count)) {
      // What was certain is kept apart from the rest: the reward panel names it in a label of its
      // own and doesn't turn it over in the grid.
      if (ShopLotteries::IsExtra(one))
        must = std::move(item);
      else
        come->AddRepeat(std::move(item));
    }
  // This must come before MustDropItem is set. A reward panel that is still open saves its unseen
  // items when it is hidden, together with its MustDropItem, and would otherwise mix the new one
  // into the old result.
  PopAllUI();
  // Set before the push, because the panel's ShowUI reads it for its title and label.
  schoolRewardUI_->MustDropItem = std::move(must);
  PushUIBase(schoolRewardUI_, come);
}

void MemberSchoolMainUILogic::ShowMemberCardWhenGetReward(std::shared_ptr<MemberData> member) {
  PushUIBase(schoolRewardMemberUI_, std::move(member));
}
