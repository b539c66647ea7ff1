#include "lobby/main/DepotMainUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "core/state/LoginDatas.h"
#include "engine/ui/arrange.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/Arrival.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneWall.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_guide.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/people/TitleHeadControl.h"

#include <algorithm>
#include <cmath>
#include <set>

using engine::Node;

namespace {

constexpr float kRefreshEvery = 0.25f;  // seconds
constexpr double kShine = 1;
constexpr int kSlideTween = 30;  // tween group in which the columns and the lower row come and go

struct Session : LoginDatas<Session> {
  bool seen = false;                               // whether the main screen has been shown
  double asked = 0;                                // Clock::Now() of the last comparison of balances
  std::map<std::int32_t, std::uint32_t> balances;  // by currency, as the main screen last showed them
};

// The light that sweeps over a balance which has grown.
std::string_view ShineOf(std::int32_t currency) {
  switch (currency) {
    case PROTO_ITEMPACK::CurrencyType_Medals: return "razi_ui_saoguang_jungongzhang";
    case PROTO_ITEMPACK::CurrencyType_Silver: return "razi_ui_saoguang_chaopiao";
    default: return "razi_ui_saoguang_jintiao";
  }
}

std::vector<std::int32_t> MainBalances() {
  using namespace PROTO_ITEMPACK;
  std::vector<std::int32_t> types{CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold, CurrencyType_BlackGold};
  std::erase_if(types, [](std::int32_t type) { return !PlayerCurrencyUI::IsUseful(type); });
  return types;
}

// The objects of the layout that contain the buttons of each place.
std::string_view BoxOf(MainPlace place) {
  switch (place) {
    case MainPlace::Menu: return "RootMenuGrid";
    case MainPlace::Options: return "OptionsGrid";
    case MainPlace::Offers: return "TLbuttons";
    case MainPlace::Events: return "RightBtnGrid";
    default: return {};
  }
}

}  // namespace

void DepotMainUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  Screen::Init(std::move(Owner), std::move(UIObj), {*this, [this](const Ref<Node>&) {
                                                      if (!mAway.empty()) return OnClickShowHideVehicle();
                                                      if (mPlay && mPlay->IsOpen()) return mPlay->CloseModes();
                                                      SDKChannelManager::Quit();
                                                    }});
}

void DepotMainUILogic::LoadResource() {
  PaintDataManager::Ins().LoadPaintRedPoint();
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("ShowUserVehicleButton").click(this, &DepotMainUILogic::OnClickShowHideVehicle);
  mPlay = MakeCell<PlayButton>(mRoot);
  MakeButtons();
  if (const auto area = Find<engine::TouchArea>("Vip")) area->SetSize({60, 44});  // fingers need more room
  mPages = AddSubUI<ActivityPageUILogic>("ActivityPage");
  mPanels.push_back({mPages, Find<Node>("ActivityPage"), true});
  MakePanels();
}

void DepotMainUILogic::MakeButtons() {
  for (const auto& entrance : MainEntrances::Ins().All()) {
    if (entrance->place == MainPlace::Modes || !MainEntrances::IsWritten(entrance->open) ||
        ActivityPageUILogic::Has(*entrance))
      continue;
    mButtons.push_back(entrance->place == MainPlace::Own
                           ? MakeCell<EntranceButton>(Find<Node>(entrance->name), *entrance)
                           : EntranceButton::New(*entrance, Find<Node>(BoxOf(entrance->place))));
  }
  for (const MainPlace place : {MainPlace::Menu, MainPlace::Options, MainPlace::Offers, MainPlace::Events})
    engine::ArrangeSoon(*Find<Node>(BoxOf(place)));
}

void DepotMainUILogic::MakePanels() {
  for (const MainEntrances::PanelRow& row : MainEntrances::Ins().Panels()) {
    const Ref<Node> box = Find<Node>(row.box);
    UpdateActive(box, true);
    const Ref<UIBase> panel = AddSubUI(row.create());
    const Ref<Node> root = engine::Module<engine::Layouts>().Make(row.layout, box);
    panel->Init(this, root, {});
    mPanels.push_back({panel, root, true});
  }
}

void DepotMainUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  DepotVehicleDatas::Ins().KeepOwn();  // another one may have been selected, for example because a loan has ended
  for (const auto& panel : mPanels) panel.ui->ShowUI({});
  mPlay->Show();
  UICommonUtil::ShowWallWords(true);
  FitEvents();
  mRedEvents.clear();
  MainEntrances::Return();
  for (const auto& button : mButtons)
    if (button->Entrance().ask) button->Entrance().ask();
  if (!std::exchange(Session::Ins().seen, true)) Services::Ins().PointEvent("账号登录成功后首页面", "");
  SDKChannelManager::ForceLogout();  // does so only if the platform rejected the player during the battle
}

// Players of higher ranks regularly send their balances to the server, which answers with those that differ.
void DepotMainUILogic::EverySecond() {
  constexpr std::uint32_t kMinRank = 15;  // a military rank
  constexpr double kPause = 20;           // s
  GlobalDatas& player = GlobalDatas::Datas();
  double& last = Session::Ins().asked;
  if (player.Militaryrank() < kMinRank || Clock::Now() < last + kPause) return;
  last = Clock::Now();
  PROTO_ROLE::TCM_SYNC_CURRENCY_CHECK shown;
  for (const StdCurrencyType& row : GetMetaDataMap<StdCurrencyType>())
    if (const std::uint32_t* balance = row.open == 1 ? player.Balance(std::int32_t(row.id)) : nullptr)
      shown.check_list.push_back({.cur_type = std::uint32_t(row.id), .cur_value = *balance});
  if (!shown.check_list.empty()) NetSubsystem::Send(shown);
}
void DepotMainUILogic::HideUI() {
  if (!mAway.empty()) OnClickShowHideVehicle();
  for (const auto& panel : mPanels) panel.ui->HideUI();
  mPlay->CloseModes();
  UICommonUtil::ShowWallWords(false);
  Screen::HideUI();
}

void DepotMainUILogic::ReloadDatas() {
  DepotVehicleDatas::Ins().GetCurDepotVehicle();  // shows the vehicle in the hall
  DepotVehicleDatas::Ins().RefreshWall();
  ShowMoney();
  Refresh();
}

void DepotMainUILogic::RefreshUI() {
  MainEntrances::Return();
  Refresh();
}

void DepotMainUILogic::ShowMoney() { mPlayerCurrency->ReloadDatas(MainBalances(), std::exchange(mMoneyShown, true)); }

// Balances that have grown shine as soon as the player sees them, also after a battle.
void DepotMainUILogic::ShineOnMoney() {
  auto& last = Session::Ins().balances;
  const bool known = !last.empty();
  if (known && !Arrival::Ins().InSight()) return;
  for (const std::int32_t type : MainBalances()) {
    const std::uint32_t now = ItemManager::BalanceOf(type).value_or(0);
    if (now <= std::exchange(last[type], now) || !known) continue;
    auto& shine = mShines[type];
    shine = std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath(ShineOf(type)),
                                                 mPlayerCurrency->GetIconTrans(type));
    After(kShine, [&shine, ended = shine.get()] {
      if (shine.get() == ended) shine.reset();  // otherwise the balance has grown again
    });
  }
}

void DepotMainUILogic::OnUpdate(float delta) {
  // A panel that appears or disappears by itself changes the room of its neighbours.
  for (Panel& panel : mPanels)
    if (panel.root && panel.shown != panel.root->ActiveSelf()) {
      panel.shown = !panel.shown;
      engine::ArrangeSoon(*panel.root->Parent());
    }
  if ((mSinceRefresh += delta) >= kRefreshEvery) Refresh(true);
}

void DepotMainUILogic::Refresh(bool greets) {
  mSinceRefresh = 0;
  ShowPlayer();
  mPages->Refresh();
  std::set<MainPlace> changed;
  constexpr int kOffers = 3;  // that fit into their line
  int offers = 0;
  for (const auto& button : mButtons) {
    const MainPlace place = button->Entrance().place;
    if (button->Refresh(place != MainPlace::Offers || offers < kOffers)) changed.insert(place);
    offers += place == MainPlace::Offers && button->GetItemObj()->ActiveSelf();
  }
  for (const MainPlace place : changed)
    if (const Ref<Node> box = GetUIGameObject(mRoot, BoxOf(place))) engine::ArrangeSoon(*box);
  FitEvents();
  ShowRedEvents();
  ShineOnMoney();
  mPlay->Refresh();
  // Nothing opens by itself over the vehicle that the player looks at, and no greeting while they choose a mode.
  if (mAway.empty()) Arrival::Ins().Step(greets && !mPlay->IsOpen());
}

// If there are more buttons than the view has room for, it ends with half of one: the player scrolls to the others.
void DepotMainUILogic::FitEvents() {
  const int events = UIHelper::GetChildCount(Find<Node>("RightBtnGrid"), false);
  UICommonUtil::ShowWallChart(events);
  constexpr float kStep = 94;  // from one button to the next
  const float room = UIHelper::GetUIWidgetWidth(Find<engine::Widget>("EventRoom")) / kStep;
  const float width = (float(events) <= room ? std::floor(room) : std::floor(room + 0.5f) - 0.5f) * kStep;
  const auto view = Find<engine::Place>("EventView");
  if (!view || std::exchange(view->size.x, width) == width) return;
  engine::ArrangeSoon(*Find<Node>("EventRoom"));
}

// If only buttons beyond the end of the row have a red dot, it scrolls there.
void DepotMainUILogic::ShowRedEvents() {
  std::vector<Ref<Node>> red;
  for (const auto& button : mButtons)
    if (button->Entrance().place == MainPlace::Events && button->IsRed()) red.push_back(button->GetItemObj());
  if (red == mRedEvents) return;
  mRedEvents = red;
  ScrollTo(std::move(red));
}

// To the first of these buttons, unless one of them is in sight.
void DepotMainUILogic::ScrollTo(std::vector<Ref<Node>> events) {
  constexpr double kArranged = 0.1;  // s until new buttons have their places
  if (events.empty()) return;
  After(kArranged, [this, events = std::move(events)] {
    const auto view = Find<engine::ScrollView>("EventView");
    const auto seen = [&view](const Ref<Node>& button) { return view->OffsetToShow(*button) == view->Offset(); };
    if (std::ranges::none_of(events, seen)) view->SpringTo(view->OffsetToShow(*events.front()));
  });
}

// Hides everything except the button itself; the next click shows it again. Not during the guide, which needs its
// targets.
void DepotMainUILogic::OnClickShowHideVehicle() {
  if (mAway.empty() && !GuideDatas::IsFinished()) return;
  if (mAway.empty()) {
    mPlay->CloseModes();  // their panel disappears by itself, and mustn't come back with the others
    for (Node* part : mRoot->Children())
      if (part->name != "ShowUserVehicleButton" && part->name != "MatchType" && part->ActiveSelf())
        mAway.emplace_back(part);
    const auto hide = [this] {
      for (const auto& part : mAway) UpdateActive(part, false);
    };
    UICommonUtil::PlayTweenByTarget(mRoot, kSlideTween,
                                    {.Forward = false, .isReset = false, .OnFinish = {*this, hide}});
  } else {
    for (const auto& part : std::exchange(mAway, {})) UpdateActive(part, true);
    UICommonUtil::PlayTweenByTarget(mRoot, kSlideTween);
  }
}

void DepotMainUILogic::ShowPlayer() {
  const GlobalDatas& player = GlobalDatas::Datas();
  const std::uint32_t rank = player.Militaryrank();
  UpdateLabel("UserNameLabel", player.Name);
  UpdateLabel("RankLabel", Format(L("ID_Lv"), rank));
  UpdateLabel("RankNameLabel", UICommonUtil::GetMilitaryRankName(rank));
  UpdateTexture("MilitaryIcon", UICommonUtil::MilitaryRankPicture(rank));
  const TitleNameManager& titles = TitleNameManager::Ins();
  TitleHeadControl(Find<engine::Node>("LTAnchor")).ReloadTitleHeadData(titles.Looks());
  // A title takes the place of the rank's name, which the profile shows, too.
  if (UpdateActive("RankNameLabel", titles.Worn(PROTO_TITLE::eTitleType_Title) == 0))
    engine::ArrangeSoon(*Find<Node>("RankRow"));
  const StdRoleInfo* row = UICommonUtil::GetRoleInfo(rank);
  if (row && row->exp > 0)
    UpdateFillAmount(Find<engine::Sprite>("Exp"),
                     UICommonUtil::IsMaxMilitaryRank(rank) ? 1 : float(player.Exp) / float(row->exp));
}

void DepotMainUILogic::EnterGuide(const StdFunctionGuideStep* step, bool showMask) {
  Screen::EnterGuide(step, showMask);
  if (step) FunctionGuideSubsystem::SelectLessonVehicle(step->id);
  // The lesson about better vehicles begins and ends with the vehicle that the player drives. Then they pick their new
  // one.
  constexpr int kBegins = 201300, kEnds = 201401;
  if (!step || (step->id != kBegins && step->id != kEnds)) return;
  if (const auto own = SelectedVehicle::Ins().Get()) DepotVehicleDatas::Ins().SelectUserVehicle(own);
}

Ref<Node> DepotMainUILogic::ButtonOf(FunctionType function) {
  const auto leads = [function](const MainEntrance& entrance) {
    return entrance.function == function || std::ranges::find(entrance.locks, function) != entrance.locks.end();
  };
  for (const auto& button : mButtons)
    if (leads(button->Entrance())) {
      if (button->Entrance().place == MainPlace::Events) ScrollTo({button->GetItemObj()});
      return button->GetItemObj();
    }
  for (const auto& mode : mPlay->Modes())
    if (leads(mode->Entrance())) return mPlay->Button();
  return mPages->TurnTo(leads);
}
