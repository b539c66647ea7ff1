#include "activities/board_game/MonoplyGameUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/math/trig.h"
#include "engine/ui/scroll/scroll_view.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "state/activities/board_game/BoardLayout.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/count/SelectControlParam.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/toast/CloseEnded.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace PROTO_RICHMAN;

namespace {
constexpr double kStep = 0.22;  // s per place that the token walks
constexpr double kRoll = 0.9;   // s that the die rolls
constexpr std::uint32_t kFaces = 6;

// The index of the last place. Other servers can have shorter boards than the layouts.
std::size_t Goal() {
  return std::clamp<std::size_t>(MonoplyGameManager::Ins().ClientCellList.size(), 1, BoardLayout::kPlaces) - 1;
}
}  // namespace

// ---- MGBlock: one place

void MGBlock::ReloadDatas(TRichmanCell cell) {
  mTData = std::move(cell);
  // Not every server says so of the first and the last place.
  const bool start = mTData.CellType == emCellType_Start || mTData.Idx == 0;
  const bool end = mTData.CellType == emCellType_End || mTData.Idx == Goal();
  const auto event = emEventType(mTData.EventTypeShow);
  const bool used = mTData.Task && mTData.Task->EventStatus >= emEventStatus_Reward;
  UpdateSprite("TypeSprite", start ? "board.begin"
                             : end ? "board.end"
                                   : MonoplyGameManager::GetCellSpriteNameByEvnetType(mTData.EventTypeShow));
  UpdateAlpha(Find<engine::Sprite>("TypeSprite"), used ? 0.35f : 1.f);
  const int steps = mTData.Task && !used ? mTData.Task->NeedProgress : 0;
  UpdateLabel("BlockLabel", event == emEventType_GoForward && steps  ? Format("+{0}", steps)
                            : event == emEventType_FallBack && steps ? Format("−{0}", steps)
                                                                     : "");
  UpdateLabel("NameLabel", start ? L("ID_expedition_origin") : end ? L("ID_expedition_destination") : "");
  if (start) Find<engine::Node>("NameLabel")->SetLocalPosition({0, -50, 0});  // above it is the first arrow
}

void MGBlock::ShowThrow(std::uint32_t eyes) {
  const bool reachable = eyes >= 1 && eyes <= kFaces;
  UpdateActive("ThrowSprite", reachable);
  if (reachable) UpdateSprite("ThrowSprite", Format("dice.{0}", eyes));
}

// ---- the board

void MonoplyGameUILogic::LoadResource() {
  ClosesWith("BackButton", &MonoplyGameUILogic::OnBack);
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  need("SceneScrollView", scrollview_);
  need("Target", target_);
  need("GOButton", goButton_).click(this, &MonoplyGameUILogic::onClickGO);
  throw_.Holds(goButton_);
  buying_.Holds(goButton_);
  throw_.changed = {this, &MonoplyGameUILogic::OnThrown};
  for (std::size_t i = 0; i < BoardLayout::kPlaces; ++i) need(Format("BlockProfile_{0}", i), blockList_.emplace_back());
  subEventUI_ = AddSubUI<MonoplySubEventUILogic>("SubCellTaskUI");
  subRandomUI_ = AddSubUI<MonoplySubRandomUILogic>("SubCellRandomUI");
  subToastUI_ = AddSubUI<MonoplySubToastUILogic>("SubToastUI");
  for (const Ref<MonoplyPanel>& panel : {Ref<MonoplyPanel>(subEventUI_), Ref<MonoplyPanel>(subRandomUI_)})
    panel->OnLeft = {this, &MonoplyGameUILogic::UpdateThrowButtonState};
  // Until the token moves on, a second request would be for the next place.
  subToastUI_->OnLeft = {*this, [this] { throw_.Around(&DepotStageEvent::SendToServerRichManTriggerEvent); }};
  subRandomUI_->OnDrawn = {*this, [this] {
                             MonoplyGameManager::Ins().drawn = MonoplyGameManager::Ins().CurPos;
                             GoToCellTask();
                           }};
}

void MonoplyGameUILogic::ShowUI(const Param& param) {
  MonoplyGameManager& game = MonoplyGameManager::Ins();
  Listen(game.onMoveResult, &MonoplyGameUILogic::OnReceiveRichmanMoveResultCallback);
  Listen(game.onNewBoard, &MonoplyGameUILogic::OnNewBoard);
  Listen(game.onCellUpdate, &MonoplyGameUILogic::ReloadDatas);
  Listen(game.changed, &MonoplyGameUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &MonoplyGameUILogic::UpdateThrowButtonState);
  Stop();
  Screen::ShowUI(param);
  Follow(true);
  UpdateTexture("bgTexture3", GamePathHelper::GetRichManTexturePath("board"));
  UpdateTexture("Head", UICommonUtil::MilitaryRankPicture(GlobalDatas::Datas().Militaryrank()));
  TitleHeadControl(target_).ReloadTitleHeadData(TitleNameManager::Ins().Looks());
  Settle();
}
void MonoplyGameUILogic::HideUI() {
  Stop();
  if (std::exchange(arrives_, false)) MonoplyGameManager::Ins().TriggerEvent();
  PopAllUI();
  Screen::HideUI();
}

// Ends a running move: the token is put on its destination at once.
void MonoplyGameUILogic::Stop() {
  if (IsMoving()) {
    move_->Stop();
    MonoplyGameManager::Ins().CurPos = goal_;
  }
  move_.reset();
  finished_ = false;
  UpdateActive("RandomPoint", false);
  Fade(1e9);
}

// Places appear one after the other, each with the arrow that leads there. False: all are there.
bool MonoplyGameUILogic::Fade(double passed) {
  constexpr double kEach = 0.03, kFade = 0.2;  // s
  for (std::size_t i = 0; i < blockList_.size(); ++i) {
    const auto alpha = float(std::clamp((passed - kEach * double(i)) / kFade, 0.0, 1.0));
    blockList_[i]->Fade(alpha);
    if (i > 0) UpdateAlpha(Find<engine::Sprite>(Format("Arrow_{0}", i)), alpha);
  }
  return passed < kEach * double(blockList_.size()) + kFade;
}

void MonoplyGameUILogic::ReloadDatas() {
  using namespace PROTO_ITEMPACK;
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  playerCurrencyUI_->ShowUsual({CurrencyType_Richman});
  if (finished_) return;
  if (!IsMoving()) {  // the server may have moved the token, or laid the next board, while the connection was lost
    SetBlockPosition();
    PutToken();
  }
  for (std::size_t i = 0; i < blockList_.size(); ++i) {
    const bool exists = i <= Goal();
    blockList_[i]->SetActive(exists);
    if (i > 0) UpdateActive(Format("Arrow_{0}", i), exists);
    if (i < game.ClientCellList.size()) blockList_[i]->ReloadDatas(game.ClientCellList[i]);
  }
  UpdateLabel("Where", Format(L("ID_Board_Places"), game.CurPos, Goal()));
  UpdateThrowButtonState();
}

void MonoplyGameUILogic::SetBlockPosition() {
  const auto layout = BoardLayout::Load(MonoplyGameManager::Ins().layout);
  if (!layout) return;
  scrollview_->movement = layout->scrolling == 0   ? engine::Scrolling::Horizontal
                          : layout->scrolling == 1 ? engine::Scrolling::Vertical
                                                   : engine::Scrolling::Free;
  for (const char* ground : {"BGWidget", "bgTexture3"})
    if (layout->size) UpdateSizeDelta(Find<engine::Widget>(ground), *layout->size);
  for (std::size_t i = 0; i < blockList_.size(); ++i)
    if (layout->places[i]) blockList_[i]->SetPosition(*layout->places[i]);
  LayArrows();
}

// Between each field and the next one.
void MonoplyGameUILogic::LayArrows() {
  for (std::size_t i = 1; i < blockList_.size(); ++i) {
    const auto arrow = Find<engine::Node>(Format("Arrow_{0}", i));
    const engine::Vec3 from = blockList_[i - 1]->ObjlocalPosition(), to = blockList_[i]->ObjlocalPosition();
    UpdatePosition(arrow, (from + to) * 0.5f);
    UIHelper::SetTransformLocalRotation(arrow, {0, 0, std::atan2(to.y - from.y, to.x - from.x) * trig::kDegrees});
  }
}

// Arrows that the next throw can follow are golden, and the fields that it can reach show the die's face.
void MonoplyGameUILogic::ShowWay() {
  if (finished_) return;  // the next board isn't laid out yet
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  const bool throws = !game.IsGoOn() && !IsMoving() && !throw_.Waits();
  for (std::uint32_t i = 0; i < blockList_.size(); ++i) {
    const bool near = i > game.CurPos && i <= game.CurPos + kFaces;
    blockList_[i]->ShowThrow(throws && near ? i - game.CurPos : 0);
    if (i > 0)
      UpdateSprite(Format("Arrow_{0}", i), near ? "board.next" : i > game.CurPos ? "board.way" : "board.passed");
  }
}

void MonoplyGameUILogic::PutToken() {
  const std::size_t at = std::min<std::size_t>(MonoplyGameManager::Ins().CurPos, blockList_.size() - 1);
  UpdatePosition(target_, blockList_[at]->ObjlocalPosition());
}

// Scrolls the board to the token, which matters on narrow screens.
void MonoplyGameUILogic::Follow(bool atOnce) {
  const engine::Vec2 offset = scrollview_->OffsetToCenter(*target_);
  atOnce ? scrollview_->SetOffset(offset) : scrollview_->SpringTo(offset, 6);
}

// ---- throwing the die

void MonoplyGameUILogic::onClickGO() {
  if (IsMoving() || throw_.Waits()) return;
  // At the goal, the next board is on its way: the die would already be thrown there.
  if (MonoplyGameManager::Ins().IsGoOn() || MonoplyGameManager::Ins().IsAtGoal()) return Settle();
  if (ItemManager::HowMany(MonoplyGameManager::GetRichManExpendItemID()) == 0) return BuyDice();
  Unseen::Pays(Find<engine::Node>("GOButton"), {{MonoplyGameManager::GetRichManExpendItemID(), 1}},
               Unseen::Done(L("ID_Board_Throw")));
  throw_.Around(&DepotStageEvent::SendToServerRichManMove);
}

// After a lost connection, the token can be somewhere else without a move.
void MonoplyGameUILogic::OnThrown() {
  if (!throw_.Waits() && !IsMoving() && IsVisible()) return Settle();
  UpdateThrowButtonState();
}

// Animates a move: the die rolls if it was thrown, then the token walks, or jumps if it is transferred.
void MonoplyGameUILogic::OnReceiveRichmanMoveResultCallback(const TSM_RICHMAN_MOVE_RESULT& move) {
  MonoplyGameManager& game = MonoplyGameManager::Ins();
  Stop();
  constexpr std::uint32_t kLast = BoardLayout::kPlaces - 1;
  const std::uint32_t from = std::min(game.CurPos, kLast), to = std::min(move.CurPos, kLast);
  PopAllUI();
  goal_ = to;
  arrives_ = move.MoveType != emMoveType_Transfer;
  move_.emplace(*this);
  if (move.MoveType == emMoveType_ThrowDice) Roll(*move_, move.Move);
  if (move.MoveType == emMoveType_Transfer)
    Step(*move_, to);
  else
    for (std::uint32_t at = from; at != to;) Step(*move_, at += to > from ? 1 : -1);
  move_->NextFrame().Do([this] {
    move_.reset();
    std::exchange(arrives_, false) ? Arrive() : UpdateThrowButtonState();
  });
  UpdateThrowButtonState();
}

void MonoplyGameUILogic::Roll(engine::Routine& steps, std::uint32_t thrown) {
  constexpr double kFace = 0.08;  // s per face
  steps.Do([this] {
    UpdateActive("RandomPoint", true);
    SoundReplace::PlayUISound("点击后的轮盘音效");
  });
  steps.Until([this, begin = std::make_shared<double>(-1)] {
    if (*begin < 0) *begin = Clock::Now();
    const double passed = Clock::Now() - *begin;
    UpdateSprite("PointSprite", Format("dice.{0}", 1 + int(passed / kFace) * 5 % 6));
    return passed >= kRoll;
  });
  steps.Do([this, thrown] { UpdateSprite("PointSprite", Format("dice.{0}", thrown)); }).Wait(0.5).Do([this] {
    UpdateActive("RandomPoint", false);
  });
}

void MonoplyGameUILogic::Step(engine::Routine& steps, std::uint32_t to) {
  struct Start {
    double time = -1;
    engine::Vec3 place{};
  };
  steps.Until([this, to, start = std::make_shared<Start>()] {
    if (start->time < 0) *start = {Clock::Now(), target_->LocalPosition()};
    const float passed = std::min(1.f, float((Clock::Now() - start->time) / kStep));
    const engine::Vec3 goal = blockList_[to]->ObjlocalPosition();
    UpdatePosition(target_, start->place + (goal - start->place) * passed);
    return passed >= 1;
  });
  steps.Do([this, to] {
    MonoplyGameManager::Ins().CurPos = to;
    UpdateLabel("Where", Format(L("ID_Board_Places"), to, Goal()));
    ShowWay();
    Follow(false);
  });
}

// ---- events of places

void MonoplyGameUILogic::Arrive() {
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  game.TriggerEvent();
  if (game.HasEvent()) GoToCellTask();
  UpdateThrowButtonState();
}

// Shows the event of the current place when the player returns to the board.
void MonoplyGameUILogic::Settle() {
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  const TRichmanCell* cell = game.GetTRCellInfoByIndex(game.CurPos);
  if (!cell) return;
  const bool reward = cell->EventTypeShow == emEventType_Reward && game.IsGoOn();
  if (game.IsAtGoal() || reward) DepotStageEvent::SendToServerRichManTriggerEvent();
  if (game.IsGoOn() && !throw_.Waits()) GoToCellTask();
  UpdateThrowButtonState();
}

// The event of the token's place as the player knows it. That of a hidden place is drawn once, also if the player goes
// away to fight for it.
std::uint32_t MonoplyGameUILogic::EventHere() const {
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  const TRichmanCell* cell = game.GetTRCellInfoByIndex(game.CurPos);
  if (!cell || cell->CellType == emCellType_End) return emEventType_None;
  const bool drawn = cell->EventTypeShow == emEventType_Random && game.drawn == game.CurPos;
  return drawn ? cell->EventType : cell->EventTypeShow;
}

void MonoplyGameUILogic::GoToCellTask() {
  switch (EventHere()) {
    case emEventType_BattleCommon:
    case emEventType_BattleRank:
    case emEventType_CostGold:
    case emEventType_CostSilver: return PushUIBase(subEventUI_);
    case emEventType_GoForward:
    case emEventType_FallBack:
    case emEventType_BackToStart:
    case emEventType_ThrowAgain: return PushUIBase(subToastUI_);
    case emEventType_Random: return PushUIBase(subRandomUI_);
    case emEventType_Reward:
      if (const auto& game = MonoplyGameManager::Ins(); game.drawn == game.CurPos)
        DepotStageEvent::SendToServerRichManTriggerEvent();
  }
}

// The last board is finished, and the server has sent the next one. It is laid out when the player has seen the reward.
void MonoplyGameUILogic::OnNewBoard() {
  constexpr double kCelebrates = 1.2;  // s
  if (move_) move_->Stop();
  move_.reset();  // first, so that Stop doesn't put the new board's token on the last one's goal
  Stop();
  PopAllUI();
  goal_ = 0;
  arrives_ = false;
  finished_ = true;
  move_.emplace(*this);
  move_->NextFrame().Until([] { return UISubsystem::IsTop<MonoplyGameUILogic>(); });
  move_->Do([this] {
    UIHelper::PlayParticleFor(Find<engine::Node>("Finished"), 3);
    SoundReplace::PlayUISound("获得稀有物品");
  });
  move_->Wait(kCelebrates).Do([this] { LayNewBoard(); });
  UpdateThrowButtonState();
}

void MonoplyGameUILogic::LayNewBoard() {
  finished_ = false;
  ReloadDatas();
  SetBlockPosition();
  PutToken();
  Follow(false);
  move_.emplace(*this);
  move_->Until([this, begin = Clock::Now()] { return !Fade(Clock::Now() - begin); });
  move_->NextFrame().Do([this] {
    move_.reset();
    UpdateThrowButtonState();
  });
}

// ---- the throw button

void MonoplyGameUILogic::UpdateThrowButtonState() {
  // Rewards come by themselves, and moves after a tap on their notice.
  constexpr std::uint32_t kBlocking[] = {emEventType_BattleCommon, emEventType_BattleRank, emEventType_CostGold,
                                         emEventType_CostSilver, emEventType_Random};
  const bool busy = IsMoving() || throw_.Waits();
  const bool blocked = !busy && MonoplyGameManager::Ins().IsGoOn() && std::ranges::count(kBlocking, EventHere()) > 0;
  const std::uint32_t die = MonoplyGameManager::GetRichManExpendItemID();
  const auto* item = GetMetaData<StdItem>(die);
  UpdateEnabled(goButton_, !busy);
  UpdateActive("GoonLabel", blocked);
  UpdateActive("ItemNumLabel", !blocked);
  UpdateLabel("ItemNumLabel", Format("{0} × {1}", item ? L(item->item_name) : "", ItemManager::HowMany(die)));
  ShowWay();
}

void MonoplyGameUILogic::BuyDice() {
  const std::uint32_t die = MonoplyGameManager::GetRichManExpendItemID();
  const auto* item = GetMetaData<StdItem>(die);
  if (!item) return;
  SelectControlParam buy{
      .MaxCount = MonoplyGameManager::GetMaxCountByFastBuy(),
      .Type = SelectType::E_Buy,
      .Title = L("ID_FastBuy"),
      .Currency = int(item->quick_buy_currency_type),
      .Price = std::uint32_t(item->quick_buy_price),
      .SelectConfirmCallBack = {*this, [this, die](int count, const Param&) {
                                  using namespace PROTO_ITEMPACK;
                                  buying_.Send(TCM_ITEM_QUICKBUY{.ItemStdID = die, .Num = std::uint32_t(count)});
                                }}};
  const SelectItemGroup dice[] = {
      {.GroupCount = 1, .ItemId = die, .Name = UICommonUtil::GetItemNameIncludeColorByLegionLog(die, 0)}};
  buy.InitPromptInfo({}, dice);
  UIHelper::ShowSelectControl(std::move(buy));
}

void MonoplyGameUILogic::OnBack() {
  if (!IsMoving()) UISubsystem::CloseUI(this);
}

// On the last day, only the main screen is of use.
bool MonoplyGameUILogic::IsOutdated() const {
  const std::uint32_t end = MonoplyGameManager::Ins().ActivityEndTime;
  return end && GlobalDatas::Datas().CurServerTime() >= end;
}
void MonoplyGameUILogic::EverySecond() {
  if (IsOutdated()) CloseEnded(this);
}
