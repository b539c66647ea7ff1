/*
 * Draws and drives the panels that open over the board for the place where the token stands. They
 * look the place up in MonoplyGameManager through Cell and Row whenever they need it, so they hold
 * no copy of its state that could fall behind. In the event panel the buttons send a request
 * through one shared AnswerWait, and a reported change of the cell then makes ReloadDatas redraw
 * or close it. The random draw plays only on the client, as a routine of timed steps. On leaving,
 * a panel is popped from its owner first and then calls OnLeft or OnDrawn.
 */
#include "activities/board_game/MonoplyPanels.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/QuickUIData.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/offers/Paying.h"

#include <memory>
#include <utility>

using namespace PROTO_RICHMAN;

// Looked up by CurPos at each call, so the result follows the token. Callers must check for null.
const TRichmanCell* MonoplyPanel::Cell() const {
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  return game.GetTRCellInfoByIndex(game.CurPos);
}
const StdRichmanCell* MonoplyPanel::Row() const {
  const TRichmanCell* cell = Cell();
  return cell ? MonoplyGameManager::Ins().RowOf(cell->EventType) : nullptr;
}
void MonoplyPanel::Close() {
  // Popping comes before the callback, so a panel that OnLeft opens on the same owner isn't popped
  // along with this one.
  if (GetOwner()) GetOwner()->PopAllUI();
  OnLeft();
}

// ---- MonoplySubEventUILogic: battles and payments

void MonoplySubEventUILogic::LoadResource() {
  ClosesWith("CloseButton", &MonoplySubEventUILogic::Close);
  need("GotoButton").click(this, &MonoplySubEventUILogic::OnTotoTask);
  need("GetHelpButton").click(this, &MonoplySubEventUILogic::OnGetHelpTask);
  need("CancleButton").click(this, &MonoplySubEventUILogic::OnCancleTask);
  need("RewardButton").click(this, &MonoplySubEventUILogic::OnRewardCell);
  need("ItemGrid", items_);
  // These three buttons send requests and share wait_. GotoButton only opens another screen, so it
  // isn't held.
  for (const char* button : {"GetHelpButton", "CancleButton", "RewardButton"}) wait_.Holds(Find<engine::Node>(button));
  wait_.changed = {this, &MonoplySubEventUILogic::OnAnswer};
}

void MonoplySubEventUILogic::ShowUI(const Param& param) {
  Listen(MonoplyGameManager::Ins().onCellUpdate, &MonoplySubEventUILogic::ReloadDatas);
  Listen(MonoplyGameManager::Ins().changed, &MonoplySubEventUILogic::ReloadDatas);  // after a lost connection
  Screen::ShowUI(param);
}

void MonoplySubEventUILogic::ReloadDatas() {
  const TRichmanCell* cell = Cell();
  // Without a task nothing is touched, and the panel keeps what it showed last.
  if (!cell || !cell->Task) return;
  const TRichmanCellTask& task = *cell->Task;
  // Both states end the event. OnRewardCell and OnCancleTask only send their request, so the panel
  // closes here once the new state has arrived.
  if (task.EventStatus == emEventStatus_Reward || task.EventStatus == emEventStatus_Giveup) return Close();
  const bool done = task.EventStatus == emEventStatus_Complete;
  const bool battle = cell->EventType == emEventType_BattleCommon || cell->EventType == emEventType_BattleRank;
  const StdRichmanCell* row = Row();  // null: a board that the tables don't have can be played, too
  UpdateActive("RewardButton", done);
  for (const char* of : {"CancleButton", "EventTipsLabel"}) UpdateActive(of, !done);
  UpdateActive("GotoButton", !done && row && row->skip != 0);
  UpdateActive("GetHelpButton", !done && row && battle);
  // The price counts the whole need, not what is left of it: 200 gold at a need of 3 costs 600,
  // even at a progress of 2. Widening the first factor makes the product 64 bits wide.
  const std::int64_t help = row ? std::int64_t(row->JumpoffGold) * task.NeedProgress : 0;
  UpdateLabel("MoneyNum", std::to_string(help));
  UpdateColor(Find<engine::Label>("MoneyNum"), InkOfPrice({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), help}}));
  UpdateTexture("EventBGTexture",
                GamePathHelper::GetRichManTexturePath(battle ? "adventure_event1" : "adventure_event2"));
  UpdateLabel("TitleLabel", row ? L(row->StdRichmanCellName) : "");
  UpdateLabel("EventLabel",
              Format("{0} {1}/{2}", row ? L(row->StdRichmanCellDescribe) : "", task.CurProgress, task.NeedProgress));
  std::vector<std::shared_ptr<ItemData>> rewards;
  // Reading stops at the first empty id, so pairs after a gap don't appear. Without a reward row
  // the list is still shown, but empty, which clears the items of an earlier place.
  if (const auto* reward = GetMetaData<StdRichmanCellReward>(cell->RewardID))
    for (const ItemCount& one : ReadPairs(*reward, "Reward{}", "ItemNum{}", PairRule::StopAtEmptyId))
      if (auto item = ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)))
        rewards.push_back(std::move(item));
  items_.Show(std::move(rewards), [](PublicItemUI& item, const std::shared_ptr<ItemData>& data) { item.Init(data); });
}

void MonoplySubEventUILogic::OnTotoTask() {
  if (const StdRichmanCell* row = Row()) UICommon::ShowQuickUI(QuickUIData(std::int32_t(row->skip)));
}
void MonoplySubEventUILogic::OnGetHelpTask() {
  if (wait_.Waits()) return;
  // Giving up and claiming use the same wait_, so this flag tells OnAnswer that the answer belongs
  // to a call for help.
  helped_ = true;
  wait_.Around(&DepotStageEvent::SendToServerRichManCellTaskJump);
}
void MonoplySubEventUILogic::OnAnswer() {
  // While the wait lasts, the flag is left alone. Afterwards the exchange clears it, so one
  // request plays the effect at most once.
  if (wait_.Waits() || !std::exchange(helped_, false)) return;
  const TRichmanCell* cell = Cell();
  if (cell && cell->Task && cell->Task->EventStatus == emEventStatus_Complete)
    UIHelper::PlayParitcle(Find<engine::Node>("Reinforced"), true);
}
void MonoplySubEventUILogic::OnCancleTask() {
  if (wait_.Waits()) return;
  wait_.Around(&DepotStageEvent::SendToServerRichManGiveUpCellReward);
}
void MonoplySubEventUILogic::OnRewardCell() {
  if (wait_.Waits()) return;
  wait_.Around(&DepotStageEvent::SendToServerRichManGetCellReward);
}

// ---- MonoplySubToastUILogic: moves

void MonoplySubToastUILogic::LoadResource() { ClosesWith("Mask", &MonoplySubToastUILogic::Close); }

void MonoplySubToastUILogic::ShowUI(const Param& param) {
  constexpr double kOpens = 0.23;  // s
  MonoplyPanel::ShowUI(param);
  const TRichmanCell* cell = Cell();
  // Without a cell the event is None: both effects are stopped and neither starts.
  const std::uint32_t event = cell ? cell->EventType : std::uint32_t(emEventType_None);
  for (const auto& [effect, plays] :
       {std::pair("GoodLuck", event == emEventType_GoForward), {"BadLuck", event == emEventType_FallBack}}) {
    const Ref<engine::Node> node = Find<engine::Node>(effect);
    // Stopping comes first, since an effect from an earlier showing could otherwise run beside the
    // new one.
    UIHelper::PlayParitcle(node, false);
    // The closure holds its own reference to the node, because the loop's variable is gone when
    // the delay ends.
    if (plays) After(kOpens, [node] { UIHelper::PlayParitcle(node, true); });
  }
}

void MonoplySubToastUILogic::ReloadDatas() {
  const TRichmanCell* cell = Cell();
  const StdRichmanCell* row = Row();
  if (!cell || !cell->Task || !row) return;
  const auto event = emEventType(cell->EventType);
  const bool steps = event == emEventType_GoForward || event == emEventType_FallBack;
  UpdateActive("TipLabel", event != emEventType_ThrowAgain);
  // Everything but a step forward gets the second text. For another throw the label is hidden, so
  // its text doesn't matter there.
  UpdateLabel("TipLabel",
              L(event == emEventType_GoForward ? "ID_expedition_receive_award" : "ID_expedition_punishmentzai"));
  // A further throw has a fixed text, steps put NeedProgress into theirs as the number, and the
  // other events show just the description of the row.
  UpdateLabel("NumLabel", event == emEventType_ThrowAgain ? L("ID_expedition_Turn_again")
                          : steps ? Format(L("ID_Tip_Value"), L(row->StdRichmanCellDescribe), cell->Task->NeedProgress)
                                  : L(row->StdRichmanCellDescribe));
}

// ---- MonoplySubRandomUILogic: random events

void RandomItem::ReloadDatas(const StdRichmanCell* row) {
  // The remainder of the row's ID is used as the event type: 20007 % 10000 gives 7.
  constexpr std::int64_t kBoards = 10000;
  mTData = row;
  UpdateLabel("NameLabel", L(row->StdRichmanCellName));
  UpdateSprite("Sign", MonoplyGameManager::GetCellSpriteNameByEvnetType(std::uint32_t(row->ID % kBoards)));
  // A cell may still carry the marks of an earlier draw, so both are taken off.
  SelectState(false);
  SetDrawn(false);
}
void RandomItem::SetDrawn(bool drawn) { UIHelper::PlayParitcle(Find<engine::Node>("Drawn"), drawn); }

void MonoplySubRandomUILogic::LoadResource() {
  ClosesWith("CloseButton", &MonoplySubRandomUILogic::Close);
  need("RandomGrid", randomItems_);
  need("RandomButton").click(this, &MonoplySubRandomUILogic::OnRandom);
  need("SureButton").click(this, &MonoplySubRandomUILogic::OnSure);
}

// Players who close it during the draw begin again.
void MonoplySubRandomUILogic::HideUI() {
  // Otherwise the remaining steps would go on to light cells and swap the buttons of a hidden
  // panel.
  if (draw_) draw_->Stop();
  MonoplyPanel::HideUI();
}

void MonoplySubRandomUILogic::ReloadDatas() {
  randomItems_.Show(MonoplyGameManager::Ins().GetAllRandomEventList(), &RandomItem::ReloadDatas);
  UpdateActive("RandomButton", true);
  UpdateEnabled(Find<engine::Button>("RandomButton"), true);
  UpdateActive("SureButton", false);
}

// A highlight runs over all events twice, then stops at the drawn one.
void MonoplySubRandomUILogic::OnRandom() {
  constexpr double kFirst = 0.2, kEach = 0.07;  // s
  // Disabled at once, so a second tap can't replace the running routine in draw_.
  UpdateEnabled(Find<engine::Button>("RandomButton"), false);
  const auto light = [this](const StdRichmanCell* row) {
    // Rows are compared by address, so exactly the cell that holds this table row is lit and the
    // others go dark.
    randomItems_.Each([row](RandomItem& item, int) { item.SelectState(item.ItemDatas() == row); });
  };
  // The steps are lined up here and play over time. With 6 events the highlight takes 0.2 + 2 * 6
  // * 0.07 = 1.04 s to reach the last step.
  engine::Routine& steps = draw_.emplace(*this);
  steps.Wait(kFirst);
  for (int round = 0; round < 2; ++round)
    for (const StdRichmanCell* row : MonoplyGameManager::Ins().GetAllRandomEventList())
      steps.Do([light, row] { light(row); }).Wait(kEach);
  // Row is asked for when this step runs, not when the draw begins. SureButton appears only here,
  // so OnDrawn can't be called before the result is visible.
  steps.Do([this, light] {
    light(Row());
    randomItems_.Each([row = Row()](RandomItem& item, int) { item.SetDrawn(item.ItemDatas() == row); });
    UpdateActive("RandomButton", false);
    UpdateActive("SureButton", true);
  });
}

// Calls OnDrawn where Close calls OnLeft, so the board can tell a result that was seen from a
// panel that was closed early.
void MonoplySubRandomUILogic::OnSure() {
  if (GetOwner()) GetOwner()->PopAllUI();
  OnDrawn();
}
