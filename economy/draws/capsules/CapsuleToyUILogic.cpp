/*
 * Runs the capsule machine: the player spends tickets on capsules, gains stars, and stops to claim
 * the reward or draws on. Play sends a request and OnPlayed receives the result; ShowResult then
 * holds the buttons until EndResult, which redraws the machine and claims a finished round or has
 * the player choose. Stars, colours and prices come from CapsuleToyUIManager and CapsuleRules.
 * mAsked marks a draw without an answer, mShowing a result on view; while mShowing is set,
 * ReloadDatas does nothing, so it has to be cleared before a redraw.
 */
#include "economy/draws/capsules/CapsuleToyUILogic.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "economy/draws/DrawOdds.h"
#include "economy/draws/PossiblePrize.h"
#include "engine/ui/controls/toggle.h"
#include "engine/ui/touch_router.h"
#include "resources/looks/Ink.h"
#include "rules/economy/CapsuleRules.h"
#include "rules/garage/VehicleItem.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/NotToday.h"
#include "widgets/rewards/RewardData.h"

#include <algorithm>
#include <utility>

class ShopMainUILogic;
class VehicleUpgradeUILogic;

using namespace PROTO_GASHAPON;

namespace {

constexpr int kColours = 10;
constexpr int kVehicle = 1;  // StdCapsuletoysAdvertising::Skiptapy: SkipID is a vehicle, not an item
constexpr const char* kButtons[] = {"StopButton", "OrdiButton", "ProtectButton"};

// Other publishers' adverts are pictures with words in them, one for each language that has its own.
std::string AdvertPicture(const std::string& name) {
  const SystemLanguage language = StringMessageLoc::GameLanguage();
  return Format("GUI/Textures/gacha/ad/{0}{1}", name,
                language == SystemLanguage::Russian   ? "_ru"
                : language == SystemLanguage::English ? "_en"
                                                      : "");
}

std::string CapsuleOf(std::uint32_t colour) { return Format("GUI/Textures/gacha/tp_nd{0}", colour); }

std::string SkipCapsulesKey() { return GlobalDatas::Datas().Uid + "Ct_SkipAni_Key"; }

// Both questions, before a risky draw and before stopping, use the same key, so what NotToday
// remembers for one counts for the other too.
void AskOnceADay(std::string question, VoidFunctionCallback yes) {
  NotToday::Ask("Ct_CancelRemind_Key", std::move(question), std::move(yes));
}

}  // namespace

class CapsuleToyUILogic::Ball : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(std::uint32_t colour) { CellBase::UpdateSprite(RootObj->Get<engine::Sprite>(), CapsuleOf(colour)); }
};

// The reward for a number of stars. A tap shows all its items.
class CapsuleToyUILogic::Level : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    need("Award", mAward, ItemInput{.click = false});  // a crate would also open a window with its own content
    AddWidgetClickCallback(
        mAward->GetRoot(),
        {*this, [this](const Ref<engine::Node>&) {
           UIHelper::ShowBoxPreview({.Name = Format(L("ID_Capsules_Stars"), mStars), .RewardInfo = mAll});
         }});
  }
  void Show(int stars, bool lit) {
    const auto* row = CapsuleRules::AwardAt(CapsuleToyUIManager::Ins().ActivityGroupId, stars);
    mStars = stars;
    mAll = row ? CapsuleRules::ChoicesOf(*row) : Items();
    const std::size_t choices = mAll.size();
    // A row with choices shows those, a row without them its bonuses. Four choices show the first
    // with "1/4"; bonuses of 10 coins and a crate show the crate, the last, with "+10" from the
    // first. A single bonus has no extra text.
    if (row && !choices) mAll = CapsuleRules::BonusesOf(*row);
    if (UpdateActive("Lit", lit) && lit) UICommonUtil::PlayAnimation(Find<engine::Node>("Lit"));
    UpdateLabel("Number", std::to_string(stars));
    std::string extra;
    if (choices)
      extra = Format("1/{0}", choices);
    else if (mAll.size() > 1)
      extra = Format("+{0}", mAll.front().count);
    UpdateLabel("Extra", std::move(extra));
    if (mAll.empty()) return mAward->Init(nullptr);
    const ItemCount& best = choices ? mAll.front() : mAll.back();
    mAward->Init(ItemData::CreatItemData(best.id, std::uint32_t(best.count)));
  }

private:
  int mStars = 0;
  Items mAll;
  std::shared_ptr<PublicItemUI> mAward;
};

// ---- CapsuleToyUILogic

void CapsuleToyUILogic::LoadResource() {
  ClosesWith("CloseButton");
  const int ticket = int(CapsuleRules::TicketItem());
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->SetClickCallback(ticket, {this, &CapsuleToyUILogic::OpenTickets});
  mPlayerCurrency->ShowUsual({ticket, PROTO_ITEMPACK::CurrencyType_Gashapon});
  mHelp = AddSubUI<CapsuleToyUIHelp>("HelpPanel");
  need("HelpBtn").click({*this, [this](const Ref<engine::Node>&) { PushUIBase(mHelp); }});
  need("ShopButton").click({*this, [](const Ref<engine::Node>&) {
                              if (!CapsuleToyUIManager::Ins().IsTimeToOpen())
                                return UIHelper::ShowToast({L("ID_StdCapsuletoys_finish")});
                              UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, int(EShopShowType::GashaponUI));
                            }});
  std::vector<std::uint32_t> colours;
  // Three rounds of ten capsules. Steps of 3 modulo 10 reach each colour once before repeating: 1,
  // 4, 7, 10, 3, 6, 9, 2, 5, 8. OnUpdate relies on this repetition to move the strips back unseen.
  for (std::uint32_t i = 0; i < 3 * kColours; ++i) colours.push_back(i * 3 % kColours + 1);
  for (std::size_t i = 0; i < mStrips.size(); ++i) {
    const std::string name = Format("ItemWrap{0}", i + 1);
    need(name, mStripObjects[i]);
    need(name, mStrips[i]);
    mStrips[i].Show(colours, &Ball::Show);
    std::ranges::rotate(colours, colours.begin() + 1);
  }
  need("StarGroup", mLevels);
  need("ItemIcon", mAdvertised);
  mAdvertised->SetItemClickCallBack(&PossiblePrize::Explain);
  need("LookButton").click(this, &CapsuleToyUILogic::OnLook);
  need("Advertising", mPages);
  mPages->isRing = true;
  mPages->OnPage = {this, &CapsuleToyUILogic::ShowAdvertisement};
  need("OrdiButton", mOrdinary);
  need("ProtectButton", mProtected);
  mProtected->SetQuiet();
  mOrdinary->OnPay = {*this, [this] {
                        const auto play = [this] { Play(emPlayMode_Normal); };
                        // Our own server always leaves the first star.
                        const int asksFrom = mTellsOdds ? CapsuleRules::kSafeFrom : 1;
                        if (CapsuleToyUIManager::Ins().StarNum < asksFrom) return play();
                        AskOnceADay(L("ID_StdCapsuletoys_hint2"), {*this, play});
                      }};
  mProtected->OnPay = {*this, [this] { Play(emPlayMode_Protected); }};
  need("StopButton").click(this, &CapsuleToyUILogic::OnStop);
  const auto skips = Find<engine::UIToggle>("AniStateTog");
  // Set before the handler is added, so that loading the screen does not write the setting back.
  skips->SetValue(GamePrefs::GetBoolValue(SkipCapsulesKey()));
  skips->onChange += {*this, [](const Ref<engine::UIToggle>& changed) {
                        GamePrefs::SetBoolValue(SkipCapsulesKey(), changed->Value());
                      }};
  for (const char* button : kButtons) mWait.Holds(Find<engine::Node>(button));
  // The answer to a claim has a capsule's record, but another command, and may come after the player has left.
  CapsuleToyEvents::Ins().OnClaimed += {&mWait, &AnswerWait::End};
  mPay = AddSubUI<CapsuleToyUIPay>("PayPanel");
  mChoice = AddSubUI<CapsuleToyUIChoiceItem>("ChoiceItem");
  mChoice->OnChosen = {this, &CapsuleToyUILogic::Claim};
}

bool CapsuleToyUILogic::IsOutdated() const {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  return datas.ActivityPreEndTime && !datas.IsTimeToOpen();
}

void CapsuleToyUILogic::ShowUI(const Param& param) {
  const int page = IsCovered() ? -1 : 0;  // who only returns finds the same advertisement
  mAsked = mAsked && mWait.Waits();       // the player may return before the answer
  // HideUI may have dropped the timer for EndResult in the middle of a result; without this the
  // buttons would stay held and ReloadDatas would go on doing nothing.
  SetShowing(false);
  mStarNum = CapsuleToyUIManager::Ins().StarNum;
  mOddsOf.clear();
  for (const char* shown : {"CTItemIcon1", "Result"}) UpdateActive(shown, false);
  Screen::ShowUI(param);
  Listen(CapsuleToyEvents::Ins().OnPlayed, &CapsuleToyUILogic::OnPlayed);
  Listen(CapsuleToyEvents::Ins().OnClaimed, &CapsuleToyUILogic::OnClaimed);
  Listen(CapsuleToyEvents::Ins().OnRefused, &CapsuleToyUILogic::OnRefused);
  Listen(DrawOddsEvents::Ins().OnOdds, &CapsuleToyUILogic::OnOdds);
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  mAdvertisements.clear();
  for (const StdCapsuletoysAdvertising& row : GetMetaDataMap<StdCapsuletoysAdvertising>())
    if (row.StdCapsuletoysid == datas.ActivityGroupId) mAdvertisements.push_back(&row);
  // Rows of equal Rank keep the order of the table. The list has to be complete before mPages
  // shows a page, because ShowAdvertisement indexes it.
  std::ranges::stable_sort(mAdvertisements, {}, &StdCapsuletoysAdvertising::Rank);
  mPages->Show(int(mAdvertisements.size()), page);
  ShowTime();
  WhetherCompulsoryGetAward();
  // Comes last, so that the rules lie above a choice window that the line before may have opened.
  if (!CapsuleToyUIHelp::WasRead()) PushUIBase(mHelp);
}

void CapsuleToyUILogic::HideUI() {
  // Drops the timers of a result in progress. ShowUI does the part of EndResult that is then
  // missed.
  mResult.Restart();
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void CapsuleToyUILogic::ReloadDatas() {
  if (mShowing) return;
  ShowMachine();
  ShowButtons();
}

// New stars are lit one after the other.
void CapsuleToyUILogic::ShowMachine() {
  constexpr double kNextStar = 0.1;  // s
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  // With 2 stars lit and 4 gained, this lights the third now and the fourth 0.1 s later through
  // ReloadDatas. When a round ends and StarNum is 0, min puts them all out in one step.
  mStarNum = std::min(mStarNum + 1, datas.StarNum);
  if (mStarNum < datas.StarNum) After(kNextStar, [this] { ReloadDatas(); });
  UpdateSprite("CTItemIcon2", CapsuleOf(datas.Window()));
  UpdateActive("CTItemIcon2", true);
  mLevels.Show(std::vector{1, 2, 3, 4, 5, 6, 7}, [&](Level& cell, int stars) { cell.Show(stars, stars <= mStarNum); });
}

void CapsuleToyUILogic::ShowButtons() {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  const bool begun = datas.StarNum > 0, ended = datas.MustClaim();
  // A round that must be claimed has no price, which hides both draw buttons below and leaves the
  // stop button.
  const auto* price = ended ? nullptr : CapsuleRules::PriceAt(datas.ActivityGroupId, datas.StarNum);
  mClosed = datas.IsTimeToClose();
  const std::string closed = mClosed ? L("ID_StdCapsuletoys_finish") : "";
  const auto tickets = [](int count) { return Items{{CapsuleRules::TicketItem(), count}}; };
  if (price) {
    mOrdinary->Show({.items = tickets(price->CurrencyNum),
                     .caption = L(begun ? "ID_StdCapsuletoys_Smokereward" : "ID_StdCapsuletoys_begin_Smokereward"),
                     .blocked = closed});
    mProtected->Show({.items = tickets(price->ProtectCurrencyNum),
                      .caption = L("ID_StdCapsuletoys_protect_Smokereward"),
                      .blocked = closed});
  }
  UpdateActive("OrdiPlace", price != nullptr);
  UpdateActive("ProtectPlace", price && !datas.IsFirstRound);
  UpdateActive("StopButton", begun || ended);
  UpdateActive("Running", begun);
  const bool plays = price && closed.empty();
  // Other servers have rules of their own for capsules of another colour.
  const std::string rule = mTellsOdds       ? L("ID_Capsules_Other")
                           : datas.SafeLeft ? Format(L("ID_StdCapsuletoys_safeguard"), datas.SafeLeft)
                                            : "";
  UpdateLabel("ChanceNote", !plays ? closed : begun ? rule : L("ID_Capsules_BeginNote"));
  std::string odds = plays && begun ? Format("capsules{0}", datas.StarNum) : "";
  // With 3 stars the name is "capsules3". If it was asked for already, the label keeps its answer,
  // or waits for it. An empty name goes on, because the label still has to switch between the text
  // for the start and nothing.
  if (odds == mOddsOf && !odds.empty()) return;
  mOddsOf = std::move(odds);
  UpdateLabel("Chance", plays && !begun ? L("ID_Capsules_Begin") : "");
  if (!mOddsOf.empty()) NetSubsystem::Send(PROTO_SHOP::TCM_DRAW_ODDS{.draw = mOddsOf});
}

void CapsuleToyUILogic::OnOdds(const PROTO_SHOP::TSM_DRAW_ODDS& message) {
  // An answer for an earlier number of stars may arrive late and must not overwrite the present
  // chance.
  if (message.draw != mOddsOf || message.list.empty()) return;
  const double other = message.list.back().share / 1e6;  // the last line is the chance of another colour
  // Shares are in millionths: 123456 for another colour gives 0.123456, so the label says 88,
  // rounded from 87.65.
  UpdateLabel("Chance", Format(L("ID_Capsules_Chance"), int((1 - other) * 100 + 0.5)));
  // The first answer shows that this server tells odds, which changes the text of ChanceNote. The
  // redraw does not ask for the odds again, since mOddsOf still has the same name.
  if (!std::exchange(mTellsOdds, true)) ReloadDatas();
}

void CapsuleToyUILogic::ShowAdvertisement(int page) {
  mSeconds = 0;
  const StdCapsuletoysAdvertising& row = *mAdvertisements[std::size_t(page)];
  const auto id = std::uint32_t(row.SkipID);
  const bool vehicle = row.Skiptapy == kVehicle;
  mAdvertised->Init(ItemData::CreatItemData(vehicle ? VehicleItem(id) : id, 1), PublicItemUI::kNoCount);
  // The resource is either the name of a picture or the key of a text; HasText tells which. An
  // empty one counts as text.
  const bool pictured = !row.resource.empty() && !HasText(row.resource);
  UpdateLabel("AdLabel", pictured ? "" : L(row.resource));
  UpdateActive("AdWords", !pictured);
  UIHelper::UpdateTexture(Find<engine::Picture>("AdPicture"), pictured ? AdvertPicture(row.resource) : "", pictured);
  // Skip alone is not enough: the vehicle or item must exist too, because OnLook passes it on
  // without a check.
  UpdateActive("LookButton", row.Skip == 1 && (vehicle ? VehicleDatas::Ins().Of(id) != nullptr
                                                       : mAdvertised->ItemUIdata() != nullptr));
}

void CapsuleToyUILogic::OnLook() {
  const StdCapsuletoysAdvertising& row = *mAdvertisements[std::size_t(mPages->Page())];
  if (row.Skiptapy == kVehicle)
    return UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(std::uint32_t(row.SkipID)));
  PossiblePrize::Explain(mAdvertised->ItemUIdata());  // the same as a tap on the prize
  UIHelper::ClickItem(mAdvertised->ItemUIdata());
}

void CapsuleToyUILogic::ShowTime() {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  const bool closed = datas.IsTimeToClose();
  const std::int64_t until = std::int64_t(closed ? datas.ActivityPreEndTime : datas.ActivityEndTime);
  const std::string text = L(closed ? "ID_StdCapsuletoys_conversion_time" : "ID_StdCapsuletoys_activity_time");
  const auto date = [](std::int64_t time) {
    return GameUtil::DateText(time, "ID_DateSlashes") + " " + GameUtil::HourText(time);
  };
  if (text.find("{1}") != text.npos)  // other publishers' texts name the begin and the end
    return UpdateLabel("AcTime", Format(text, date(std::int64_t(datas.ActivityBeginTime)), date(until)));
  const std::int64_t left = std::max<std::int64_t>(0, until - GlobalDatas::Datas().CurServerTime());
  UpdateLabel("AcTime", Format(text, GameUtil::FormatTimerToStringEx(left)));
}

void CapsuleToyUILogic::EverySecond() {
  constexpr int kPage = 5;
  if (IsOutdated()) {  // the reward of an open round comes by mail
    UIHelper::ShowToast({L("ID_StdCapsuletoys_finish")});
    return UISubsystem::CloseUI(this);
  }
  ShowTime();
  if (mClosed != CapsuleToyUIManager::Ins().IsTimeToClose()) ReloadDatas();
  // not while the player drags the page, or holds its prize to read about it
  if (engine::Module<engine::TouchRouter>().IsHeld(*mPages->GetItemObj())) mSeconds = 0;
  // A held page starts this tick at 0 and leaves it at 1, so after release it turns on the fourth
  // further tick. Turning runs ShowAdvertisement, which resets the count.
  if (++mSeconds >= kPage) mPages->Turn(1);
}

// The strips of capsules move faster during a draw.
void CapsuleToyUILogic::OnUpdate(float deltaTime) {
  constexpr float kStep = 84 + 22, kRunning = 70, kPlaying = 480, kEase = 3;
  const bool runs = CapsuleToyUIManager::Ins().StarNum > 0;
  const float target = mAsked || mShowing ? kPlaying : runs ? kRunning : 0;
  // Closes part of the gap to the target each frame: at 1/60 s it is 5%, so from 70 towards 480
  // the first step adds 20.5. The limit of 1 keeps a frame longer than a third of a second from
  // overshooting.
  mSpeed += (target - mSpeed) * std::min(1.f, kEase * deltaTime);
  // After 1060 units, ten capsules, the strip looks as it did at 0, so the wrap is not visible and
  // mWay stays small.
  mWay = std::fmod(mWay + mSpeed * deltaTime, kStep * kColours);
  for (int i = 0; i < int(mStripObjects.size()); ++i) {
    engine::Vec3 place = mStripObjects[std::size_t(i)]->LocalPosition();
    // Neighbouring strips run in opposite directions. The first goes from x = 530 down to -530;
    // each further strip is shifted by another 37.
    place.x = (i % 2 ? 1 : -1) * (mWay - kStep * kColours / 2) + 37.f * float(i);
    mStripObjects[std::size_t(i)]->SetLocalPosition(place);
  }
}

// ---- drawing a capsule

void CapsuleToyUILogic::Play(emPlayMode mode) {
  if (mShowing || !mWait.Send(TCM_GASHAPON_PLAY{.mode = mode})) return;
  mAsked = true;
  mBefore = CapsuleToyUIManager::Ins().Capsules();
}

void CapsuleToyUILogic::OnPlayed() {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  // After a reconnect the server sends the round even if the request was lost: then there is no new capsule.
  const bool drawn = datas.Capsules() != mBefore;
  // The exchange has to come first: were drawn tested before it, a lost request would leave mAsked
  // set and the strips running fast.
  if (std::exchange(mAsked, false) && drawn)
    ShowResult();
  else
    ReloadDatas();
  // Ends after ShowResult has taken its own hold on the buttons, so there is no moment between the
  // two in which a tap counts.
  mWait.End();
}

// Until the player has seen the capsule, the buttons do nothing: they still have the prices of the last one.
void CapsuleToyUILogic::SetShowing(bool shows) {
  // ShowUI and EndResult can both release. Returning when nothing changes keeps each Hold paired
  // with one Release.
  if (std::exchange(mShowing, shows) == shows) return;
  for (const char* name : kButtons) {
    const auto button = Find<engine::Node>(name)->GetOrAdd<HeldButton>();
    if (shows)
      button->Hold();
    else
      button->Release();
  }
}

void CapsuleToyUILogic::ShowResult() {
  constexpr double kShown = 1.2;  // s
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  SetShowing(true);
  const auto capsule = Find<engine::Node>("CTItemIcon1");
  UpdateSprite("CTItemIcon1", CapsuleOf(datas.CurColor));
  UpdateActive(capsule, true);
  UpdateActive("CTItemIcon2", false);
  const bool atOnce = Find<engine::UIToggle>("AniStateTog")->Value();
  // The length of the fall sets when the result appears. With the animation switched off it is 0,
  // and the result is still displayed for kShown.
  const double fall = atOnce ? 0 : UIHelper::PlayTweenWithGroup(capsule, 1);
  const auto show = [this] {
    const CapsuleToyUIManager& now = CapsuleToyUIManager::Ins();
    // A capsule of another colour than the one in the window ends the round. The two are compared
    // when the timer fires, from the state of that moment.
    const bool other = now.CurColor != now.Window();
    UpdateLabel(Find<engine::Label>("ResultLabel"),
                other ? L("ID_Capsules_Over") : Format(L("ID_Capsules_More"), now.CurFigure),
                UICommonUtil::Ink(other ? "bad" : "accent"));
    UpdateActive("Result", true);
    UIHelper::PlayTweenWithGroup(Find<engine::Node>("Result"), 2);
    UIHelper::PlayParitcle(Find<engine::Node>("GotCapsule"), !other);
  };
  // Both timers belong to mResult, so HideUI can drop them together. A fall of 0.8 s shows the
  // result at 0.8 s and ends it at 2 s.
  TimerSubsystem::After(fall, {mResult, show});
  TimerSubsystem::After(fall + kShown, {mResult, [this] { EndResult(); }});
}

void CapsuleToyUILogic::EndResult() {
  SetShowing(false);
  for (const char* shown : {"CTItemIcon1", "Result"}) UpdateActive(shown, false);
  ReloadDatas();
  WhetherCompulsoryGetAward();
}

// ---- rewards

void CapsuleToyUILogic::OnStop() {
  if (mShowing) return;
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  // A finished round needs no question. This also reopens the choice window after the player has
  // closed it.
  if (datas.MustClaim()) return WhetherCompulsoryGetAward();
  const auto* award = CapsuleRules::AwardAt(datas.ActivityGroupId, datas.StarNum);
  const int coins = award ? award->FixedBonusNum1 : 0;  // other publishers' texts name them instead of the stars
  AskOnceADay(Format(L("ID_StdCapsuletoys_hint1"), coins, datas.StarNum), {*this, [this] { Claim(0); }});
}

void CapsuleToyUILogic::Claim(std::uint32_t choice) {
  // Noted before sending, because OnClaimed runs when the stars of the round may already be gone.
  mClaimsTop = CapsuleToyUIManager::Ins().StarNum >= CapsuleRules::kTopLevel;
  // 0 stands for no choice, as with stopping early or a reward without alternatives; choices count
  // from 1.
  mWait.Send(TCM_GASHAPON_GET_REWARD{.ChooseIndex = choice});
}

// The reward of a finished round is claimed automatically. If there are several, the player chooses one.
void CapsuleToyUILogic::WhetherCompulsoryGetAward() {
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  // Several paths lead here, so a claim or draw still without an answer must not be followed by a
  // second request.
  if (!datas.MustClaim() || mWait.Waits()) return;
  const auto* award = CapsuleRules::AwardAt(datas.ActivityGroupId, datas.StarNum);
  if (!award || CapsuleRules::ChoicesOf(*award).empty()) return Claim(0);
  if (GetSubTopUI() != mChoice) PushUIBase(mChoice);  // otherwise the player returns to it, and has perhaps chosen
}

void CapsuleToyUILogic::OnClaimed() {
  ReloadDatas();
  // Other servers also call a round over that has reached all stars.
  const bool failed = CapsuleToyUIManager::Ins().IsGameOver && !mClaimsTop;
  // With IsGameOver set, a claim at fewer than kTopLevel stars plays the effect for a lost round,
  // one at the top the effect for a win.
  UIHelper::PlayParitcle(Find<engine::Node>(failed ? "Failed" : "Won"), true);
}

void CapsuleToyUILogic::OnRefused() {
  mWait.End();
  // No capsule will come for this request: the strips slow down, and a round sent later is not
  // displayed as its result.
  mAsked = false;
}
