/*
 * Shows members the running or finished war: a bar for each camp, its best player, the prizes and
 * the time left. Messages about camps or items redraw the bars through OnReceiveCamps, and those
 * about the ranking go to ReloadCommanders. OnUpdate adds what no message tells: phases that
 * change by the clock, the countdown, and a question for new points every five seconds. mPoints
 * and mPhase hold what was last seen, so that a change can be told from a repetition. The dialogs
 * belong to the surrounding WarCampEnterUILogin, which the buttons ask to open them.
 */
#include "social/guild/campwar/WarCampMainUILogic.h"

#include "base/Format.h"
#include "economy/shop/ShopTab.h"
#include "rules/social/CampRules.h"
#include "social/guild/campwar/WarCampEnterUILogin.h"
#include "social/guild/campwar/WarCampJoinUILogic.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "state/social/people/OtherRoles.h"
#include "tables/row_names.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/offers/Countdown.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

class ShopMainUILogic;

namespace {

// The points of a full bar. The leader's bar is filled to four fifths; while all camps have few points, all bars are
// short.
float FullBarPoints(const std::vector<std::uint32_t>& points) {
  constexpr std::uint32_t kFew = 1000;
  const std::uint32_t most = points.empty() ? 0 : std::ranges::max(points);
  // With 2000 points at most, a full bar is 2500: the leader fills 0.8 and a camp with 1000 points
  // 0.4. Exactly 1000 still counts as few and fills 0.1 of 10000. The result is never 0, so
  // InfoItem can divide by it, even before any points are known.
  return most > kFew ? float(most) / 0.8f : 10000;
}

}  // namespace

// ---- InfoItem: one camp

void InfoItem::LoadUI() {
  need("AddButton").click(this, &InfoItem::OnClickButton);
  CampDatas::Ins().pennants.Holds(Find<engine::Node>("AddButton"));
  ReloadCommander("-");
}

void InfoItem::ReloadDatas(std::uint32_t camp) {
  mTData = camp;
  const CampDatas& camps = CampDatas::Ins();
  // The camp has to be 1 or more. One that the list doesn't reach, as before the first message,
  // counts as 0 points.
  const std::uint32_t points = camp <= camps.mCampIntegrals.size() ? camps.mCampIntegrals[camp - 1] : 0;
  const bool own = camp == camps.mSelfCampID;
  UpdateActive("CampSign", own);
  UpdateTexture("Emblem", CampDatas::Emblem(camp));
  UpdateLabel("CampName", CampDatas::Name(camp));
  UpdateLabel("IntegralLabel", std::to_string(points));
  UpdateValue(Find<engine::Slider>("ProgressBar"), float(points) / FullBarPoints(camps.mCampIntegrals));

  mItemCount = ItemManager::GetItemCount(Pennant::kItem);
  const bool canRaise = mItemCount > 0 && camps.CanRaise();
  // The button has two uses, to donate pennants or to buy them, and one is enough to show it. With
  // 3 pennants that can be donated, the text beside it promises 3 times the points of one.
  const bool helps = canRaise || camps.IsSale();
  UpdateActive("Actions", own && helps);
  UpdateActive("ActionsRoom", !own && helps);   // all bars are equally long, so that they can be compared
  UpdateActive(Format("Light{0}", camp), own);  // in the camp's colour
  UpdateLabel("AddButton", L(canRaise ? "ID_Camp_Raise" : "ID_Camp_Buy"));
  UpdateLabel("AddToIntegral",
              canRaise ? Format(L("ID_Camp_More"), mItemCount * Pennant::Worth().points) : L("ID_Camp_NoPennants"));
}

void InfoItem::ReloadCommander(const std::string& name) { UpdateLabel("Commander", Format(L("ID_Camp_Best"), name)); }

void InfoItem::OnClickButton(Ref<engine::Node>) {
  if (mItemCount > 0)
    OnRaise();
  else
    OnBuy();
}

// ---- WarCampMainUILogic: the screen

void WarCampMainUILogic::LoadResource() {
  // The screen is looked up at each click. Its result is used unchecked, so this panel has to stay
  // inside a WarCampEnterUILogin.
  const auto screen = [this] { return RefCast<WarCampEnterUILogin>(GetOwner()); };
  for (std::size_t i = 0; i < mInfoItems.size(); ++i) {
    need(Format("InfoItem{0}", i + 1), mInfoItems[i]);
    mInfoItems[i]->OnRaise = {*this, [screen] { screen()->ShowDonateDialog(); }};
    mInfoItems[i]->OnBuy = {*this, [screen] { screen()->ShowBuyDialog(); }};
  }
  need("RewardView", mRewards);
  mRankCommonUILogic = AddSubUI<CampRankUILogic>("RankSub");
  need("RewardButton").click({*this, [screen](const Ref<engine::Node>&) { screen()->ShowRewardUI(); }});
  // The parameter matches the place in CampShopTab, so the shop opens for the camps.
  need("ArmoryButton").click({*this, [](const Ref<engine::Node>&) {
                                UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr,
                                                                           std::int32_t(EShopShowType::CampUI));
                              }});
}

void WarCampMainUILogic::ShowUI(const Param& isPlay) {
  Listen(CampDatas::Ins().changed, &WarCampMainUILogic::OnReceiveCamps);
  // A change of the player's items can change the number of pennants, and with it the button and
  // its text.
  Listen(ItemPackEvents::Ins().changed, &WarCampMainUILogic::OnReceiveCamps);
  Listen(RankBoards::Ins().changed, &WarCampMainUILogic::OnBoard);
  Listen(OtherRoles::Ins().changed, &WarCampMainUILogic::OnRole);
  // Makes the first OnUpdate ask for the points at once.
  mRefIntegralTime = 0;
  Screen::ShowUI(isPlay);
  mRankCommonUILogic->ShowUI({});
  // True only when the joining panel opens this one during its animation. In that case its
  // EndFlight shows the icon when the emblem has arrived.
  const bool plays = isPlay.Int().value_or(0) != 0;
  UpdateActive("CampIcon", !plays);  // hidden while the emblem flies to this place
  constexpr int kAppears = 21;       // tween group
  if (plays) UICommonUtil::PlayTweenByTarget(mRoot, kAppears);
}
void WarCampMainUILogic::HideUI() {
  // The ranking is shown separately in ShowUI, so it has to be hidden separately too.
  mRankCommonUILogic->HideUI();
  Screen::HideUI();
}

void WarCampMainUILogic::ReloadDatas() {
  const std::uint32_t own = CampDatas::Ins().mSelfCampID;
  UpdateTexture("CampIcon", CampDatas::Emblem(own));
  UpdateLabel("CampLabel", CampDatas::Name(own));
  if (const auto* war = CampDatas::Schedule()) UpdateLabel("DesLabel", L(war->description));
  mRewards->RefreshRewardItemInfo(CampPrizeItems());
  OnReceiveCamps();
  ReloadCommanders();
  RefreshTime();
}

void WarCampMainUILogic::OnReceiveCamps() {
  const auto& points = CampDatas::Ins().mCampIntegrals;
  // New points mean that the loaded ranking is out of date, so it is requested anew. The bars are
  // redrawn even with equal points, because the pennants, the phase or the player's camp may have
  // changed.
  if (std::exchange(mPoints, points) != points) RankBoards::Ins().ShowAnew(BoardId::CampWar);
  for (std::size_t i = 0; i < mInfoItems.size(); ++i) mInfoItems[i]->ReloadDatas(std::uint32_t(i + 1));
}

void WarCampMainUILogic::OnBoard(std::uint32_t board) {
  // The signal comes for other rankings too, and they don't matter here.
  if (board == BoardId::CampWar) ReloadCommanders();
}

// The best player of each camp, as far as the ranking is loaded.
void WarCampMainUILogic::ReloadCommanders() {
  std::array<std::string, 3> names;
  for (const RankBoard::Entry& one : RankBoards::Ins().Of(BoardId::CampWar).Entries()) {
    const auto& about = OtherRoles::Ins().Follow(one.who)->about;
    // The first name found for a camp stays, which relies on entries with the best first. If the
    // first two players are of camp 2 and the third of camp 1, camp 2 gets the first, camp 1 the
    // third and camp 3 a dash. IsCamp also keeps the index within the array.
    if (CampDatas::IsCamp(about.camp) && names[about.camp - 1].empty()) names[about.camp - 1] = about.RoleName;
  }
  for (std::size_t i = 0; i < names.size(); ++i) mInfoItems[i]->ReloadCommander(names[i].empty() ? "-" : names[i]);
}

void WarCampMainUILogic::RefreshTime() {
  const CampDatas::Phase phase = CampDatas::PhaseNow();
  const bool over = phase == CampDatas::Phase::Over;
  UpdateLabel("TipLabel", L(over ? "ID_Camp_CloseCountdownLabel" : "ID_Camp_EndCountdownLabel"));
  // Some servers let players in who still have the camp of their last war, before the next one begins.
  const auto* war = CampDatas::Schedule();
  // During the war the time runs to its end, and afterwards to the moment when the result is no
  // longer shown. If the war ends at 5000 and its result at 8000, then at 6000 there are 2000
  // seconds left. Without a schedule the end is 0.
  const std::int64_t end = !war ? 0 : over ? war->show_end_time : war->end_time;
  UpdateLabel("RefreshTime", Countdown::TextOf(end - GlobalDatas::Datas().CurServerTime()));
  const auto& points = CampDatas::Ins().mCampIntegrals;
  const std::int64_t most = points.empty() ? 0 : std::ranges::max(points);
  // The best camp needs the points of kForPrize pennants. If that were 100 pennants of 10 points,
  // 1000 would be enough and 999 not. A war without any points gives no prizes in any case.
  const bool prizes = most > 0 && most >= Pennant::kForPrize * Pennant::Worth().points;
  UpdateActive("MarkSub", over && prizes);
  UpdateLabel("NobodyLabel", L(over ? "ID_Contest_Nobody" : "ID_Camp_Nobody"));
  if (over) UpdateLabel("MarkLabel", CampDatas::Ins().Standing("ID_Camp_MarkLabel", "ID_Camp_DrawLabel"));
}

void WarCampMainUILogic::OnUpdate(float deltaTime) {
  constexpr float kAsksEvery = 5;
  // Once the result's time is over too, the whole screen closes, not just this panel. The early
  // return also keeps it from asking for more points.
  if (CampDatas::PhaseNow() == CampDatas::Phase::None) return CloseEnded(GetOwner());
  // Phases and the sale of pennants begin by the clock.
  const std::pair phase(CampDatas::PhaseNow(), CampDatas::Ins().IsSale());
  // No message announces these changes, so the bars and buttons are redrawn here, once for each
  // change of the pair.
  if (std::exchange(mPhase, phase) != phase) OnReceiveCamps();
  if ((mRefIntegralTime -= deltaTime) <= 0) {
    mRefIntegralTime = kAsksEvery;
    DepotStageEvent::SendToServerCampIntegralRef();
  }
  // Runs every frame, as the countdown and the texts of the end depend on the time alone.
  RefreshTime();
}
