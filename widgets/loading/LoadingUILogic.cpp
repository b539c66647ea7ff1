/*
 * Runs the loading screen: it builds one of two layouts, listens to the progress messages of the
 * scene and moves the display towards the latest value. Init registers the handlers and settles
 * the layout by the current stage. In an arena, a further screen that depends on the match and
 * battle mode is loaded asynchronously and added as a sub-screen. Progress messages set a target,
 * and OnUpdate eases the shown value towards it.
 */
#include "widgets/loading/LoadingUILogic.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/util/Text.h"
#include "engine/log.h"
#include "engine/ui/layout.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "resources/ResourceSubsystem.h"
#include "ui/ScreenTable.h"
#include "ui/WidgetHelper.h"
#include "widgets/loading/LoadingTexture.h"
#include "widgets/loading/LoadingTipsData.h"

#include <algorithm>
#include <utility>

// Declarations are enough for kScreenType, so the screens of the players needn't be included.
class ArenaClimbTowerLoadingUILogic;
class ArenaCustomLoadingUI;
class ArenaInterminableLoadingUILogic;
class ArenaLoadingUI;
class ArenaMeleeLoadingUI;
class ArenaPveLoadingUI;
class ArenaPveRaceLoadingUILogic;

namespace {

// One text for all loading screens instead of a member of each. LogStr hands it out for writing,
// and HideUI clears it.
struct Log : RunDatas<Log> {
  std::string text;
};

const ScreenType& PlayersOf(EBattleMode battleMode, EMatchMode matchMode) {
  // Tested first, so a custom match gets its own screen whatever its battle mode is.
  if (matchMode == EMatchMode::EMatchModeCustom) return kScreenType<ArenaCustomLoadingUI>;
  switch (battleMode) {
    case EBattleMode::EBattleModePVEEscort:
    case EBattleMode::EBattleModePVEDefendAthena: return kScreenType<ArenaPveLoadingUI>;
    case EBattleMode::EBattleModeRacingRazi: return kScreenType<ArenaPveRaceLoadingUILogic>;
    case EBattleMode::EBattleModeNormalScuffle: return kScreenType<ArenaMeleeLoadingUI>;
    case EBattleMode::EBattleModeClimbingTower: return kScreenType<ArenaClimbTowerLoadingUILogic>;
    case EBattleMode::EBattleModeInfinite: return kScreenType<ArenaInterminableLoadingUILogic>;
    default: return kScreenType<ArenaLoadingUI>;
  }
}

}  // namespace

std::string& LoadingUILogic::LogStr() { return Log::Ins().text; }

std::string LoadingUILogic::Report() {
  std::string text = LogStr();
  const auto* net = GameManager::GetSubsystem<NetSubsystem>();
  if (!net) return text;
  constexpr std::pair<const char*, SocketType> kSlots[] = {
      {"DS", SocketType::Socket_Depot}, {"AS", SocketType::Socket_Arena}, {"LS", SocketType::Socket_Login}};
  // All flags come before all states: "[DS]True[AS]False[LS]False", then "[DS-State]" and so on.
  for (const auto& [name, slot] : kSlots)
    text += Format("[{0}]{1}", name, net->IsSocketConnected(slot) ? "True" : "False");
  for (const auto& [name, slot] : kSlots) text += Format("[{0}-State]{1}", name, net->GetSocketConnectState(slot));
  return text;
}

void LoadingUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> canvas, OnDelegateCloseUI CloseUI) {
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Progress,
                                    {this, &LoadingUILogic::OnUpdateSceneProcess});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Finished, {this, &LoadingUILogic::OnSceneLoadFinished});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Res_PreLoadProgress,
                                    {this, &LoadingUILogic::OnUpdateSceneResPreLoadProcess});
  // Kept for the screen's lifetime, because the controls that LoadResource looks up and the form
  // of the percentage must fit the layout made here.
  isArena_ = StageSubsystem::CurStateType() == StageType_Arena;
  const auto root =
      engine::Module<engine::Layouts>().Make(isArena_ ? "AreanLoadingFrame" : "LoadingFrame", std::move(canvas));
  UIBase::Init(std::move(Owner), root, std::move(CloseUI));
  ActiveRoot(false);
}

void LoadingUILogic::LoadResource() {
  Ref<engine::Picture> picture;
  need("Picture", picture);
  LoadingTextureManager::ShowPicture(picture);
  need("ProgressValue", progressValue_);
  // In an arena only the percentage is looked up; progressBar_ and tipMsg_ stay unset.
  if (!isArena_) {
    need("ProgressBar", progressBar_);
    need("TipMsg", tipMsg_);
    UpdateTipMsg();
  }
}

void LoadingUILogic::ReloadDatas() {
  UpdateLoadingBar(0);
  if (isArena_) CreateConstomAreanloading(ArenaMatch::Ins().BattleMode, ArenaMatch::Ins().MatchMode);
}

void LoadingUILogic::HideUI() {
  LogStr().clear();
  UIBase::HideUI();
}

void LoadingUILogic::UpdateTipMsg() { UIHelper::SetLabelInfo(tipMsg_, LoadingTipsData::GetRandomTip()); }

void LoadingUILogic::CreateConstomAreanloading(EBattleMode battleMode, EMatchMode matchMode) {
  // Hides the waiting overlay that the choice of vehicles for the tower has opened. Players who are still in another
  // battle return to that one instead.
  WaitingManager::HideLoadingUI(WaitingManager::LOAD_CLIMBTOWER_CMD_TYPE, WaitingManager::STOP);
  const ScreenType& type = PlayersOf(battleMode, matchMode);
  const ScreenTable::Entry* entry = ScreenTable::Ins().Find(type);
  // Without an entry, loading goes on with the plain arena frame.
  if (!entry) return engine::LogError("{0} isn't written yet", type.name);
  ResourceSubsystem::LoadResourceInstanceAsyn(
      0, "GUI/" + entry->path, {*this, [this, create = entry->row.create](const Ref<engine::Node>& root) {
                                  // The same holds if the object couldn't be loaded.
                                  if (!root) return;
                                  root->SetParent(mRoot, engine::Keep::Local);
                                  // Fits the new object to the size of the loading screen, if its
                                  // root is a widget.
                                  if (const auto screen = mRoot->Get<engine::Widget>())
                                    engine::Arrange(*root, screen->size);
                                  const Ref<UIBase> players = AddSubUI(create());
                                  players->Init(this, root, {});
                                  players->ShowUI({});
                                  players->BeginShowAnimation();
                                }});
}

// ---- progress

void LoadingUILogic::OnUpdateSceneProcess(const MessageObject& Msg) {
  // A message without a float leaves the target as it was.
  if (const auto progress = Msg.Rec<float>()) targetProgress_ = *progress;
}
void LoadingUILogic::OnSceneLoadFinished(const MessageObject&) {
  UpdateLoadingBar(1);
  // Marks the change from loading the scene to preloading its resources, which counts from 0
  // again.
  resPreLoadStart_ = true;
}
void LoadingUILogic::OnUpdateSceneResPreLoadProcess(const MessageObject& Msg) {
  // The exchange clears the flag, so only the first preload message resets the bar. progress_ is
  // reset with it, or the next update would go on from the old value.
  if (std::exchange(resPreLoadStart_, false)) UpdateLoadingBar(progress_ = 0);
  OnUpdateSceneProcess(Msg);
}

void LoadingUILogic::OnUpdate(float DeltaTime) {
  // Covers a share of the remaining distance. With steps of 0.1 s that is half: towards 0.8 the
  // value goes from 0 to 0.4, then 0.6. The limit of 1 keeps a step longer than 0.2 s from
  // overshooting.
  progress_ += (targetProgress_ - progress_) * std::min(DeltaTime * 5, 1.0f);
  UpdateLoadingBar(progress_);
}

void LoadingUILogic::UpdateLoadingBar(float progress) {
  constexpr float kReady = 0.9f;  // in battles this progress is shown as 100%
  UpdateValue(progressBar_, progress);
  // In an arena the percentage is a whole number, cut off and not rounded: 0.456 gives 45, and
  // from 0.9 on it is 100. Elsewhere 0.456 is shown as 45.6%.
  if (isArena_)
    UpdateLabel(progressValue_, GameUtil::GetProcessingStr(progress >= kReady ? 100 : int(progress * 100)));
  else
    UpdateLabel(progressValue_, GameUtil::Localized(Format("{0:0.0}%", progress * 100)));
}
