#include "lobby/stage/ComingBack.h"

#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "core/app/GameManager.h"
#include "core/stage/Practice.h"
#include "core/stage/StageSubsystem.h"
#include "engine/engine.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "platform/SDKChannelManager.h"
#include "state/lobby/GuideDatas.h"
#include "tables/constants.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/waiting/WaitingUILogic.h"
#include "widgets/UIHelper.h"

#include <algorithm>

namespace {

constexpr double kPause = 2, kPauseWhileAsking = 5;  // s between a failure and the next attempt
constexpr double kTimeout = 8;                       // s until an attempt times out, for each connection
constexpr double kAskAfter = 20;                     // s after which the player is asked
constexpr double kSilenceTimeout = 6;                // s without anything, after which a battle's connection is dead
constexpr double kLongestFrame = 0.25;  // s; a program that was suspended for longer couldn't receive anything

// Whether the game reconnects automatically; otherwise it asks the player each time.
bool ReconnectsAutomatically() { return Constant(OtherRow::AutomaticReconnect) == 1; }

NetSubsystem* Net() { return GameManager::GetSubsystem<NetSubsystem>(); }

}  // namespace

ComingBack& ComingBack::Ins() {
  auto* running = GameManager::GetSubsystem<ComingBack>();
  return running ? *running : engine::Module<ComingBack>();
}

// ---- where the player is

bool ComingBack::NeedsBattle() const {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return StageSubsystem::CurStateType() == StageType_Arena && arena && !arena->IsGameEnd();
}

bool ComingBack::Plays() const { return IsPractising() || (battle_ && NeedsBattle()); }

// ---- events of the connections

void ComingBack::Connects(SocketType line) {
  (line == SocketType::Socket_Depot ? lobby_ : battle_) = false;
  Proceeds();
}
void ComingBack::Enters(SocketType line) {
  (line == SocketType::Socket_Depot ? lobby_ : battle_) = true;
  quiet_ = 0;
  Proceeds();
}

// The lobby and the battle have this time one after the other: on a slow connection both together take longer.
void ComingBack::Proceeds() {
  if (underWay_) next_ = Clock::Now() + kTimeout;
}

void ComingBack::Drops(SocketType line) {
  bool& in = line == SocketType::Socket_Depot ? lobby_ : battle_;
  const bool wasIn = std::exchange(in, false);
  const double now = Clock::Now();
  if (phase_ == Phase::Up) return Begin(wasIn ? now : now + kPause);
  // The battle's connection may drop after the lobby's; that isn't the result of the current attempt.
  if (wasIn || !std::exchange(underWay_, false)) return;
  next_ = now + (phase_ == Phase::Asking ? kPauseWhileAsking : kPause);
}

void ComingBack::NeedsLobby() {
  if (phase_ == Phase::Up) Begin(Clock::Now());
}

void ComingBack::Begin(double next) {
  phase_ = Phase::Trying;
  underWay_ = false;
  since_ = Clock::Now();
  next_ = next;
}

// ---- each frame

void ComingBack::Update() {
  if (phase_ == Phase::Up) {
    const bool silent = IsLobbySilent();
    if (std::exchange(silent_, silent) || silent) ShowMark(silent);
    return Listen();
  }
  if (DepotStageEvent::State::Ins().Refused) return Clear();
  WaitingManager::Reset();  // reconnecting has its own waiting sign and timeouts
  if (phase_ == Phase::Removed) {
    if (StageSubsystem::CurStateType() == StageType_Arena) return;
    Begin(Clock::Now());  // the battle has ended, and its dialog with it
  }
  if (IsThere()) {
    if (phase_ == Phase::Asking) UIHelper::HideDialog();
    phase_ = Phase::Up;
    return ShowMark(false);
  }
  ShowMark(phase_ == Phase::Trying && !Plays());
  if (Clock::Now() < next_) return;
  const bool automatic = ReconnectsAutomatically();
  if (phase_ == Phase::Trying && !Plays() && (!automatic || Clock::Now() - since_ > kAskAfter)) return Ask();
  if (automatic) Try();
}

// To reconnect to a battle, the lobby's connection comes first. A battle that is still connected isn't interrupted.
void ComingBack::Try() {
  const StageType stage = StageSubsystem::CurStateType();
  if (stage == StageType_Depot && !GuideDatas::IsFinished()) return SDKChannelManager::Logout();
  underWay_ = true;
  next_ = Clock::Now() + kTimeout;
  if (NeedsBattle() && !battle_) Net()->Disconnect(SocketType::Socket_Arena);
  DepotStageEvent::DoConnectDepotServer();
}

void ComingBack::Ask() {
  Begin(Clock::Now() + kPauseWhileAsking);
  phase_ = Phase::Asking;
  const VoidFunctionCallback again{*this, [this] {
                                     if (phase_ != Phase::Asking) return;
                                     Begin(Clock::Now());
                                     Try();
                                   }};
  // At the login there is no logout that ends the attempts.
  const VoidFunctionCallback back{*this, [this] {
                                    Clear();
                                    Net()->Disconnect(SocketType::Socket_Depot);
                                    SDKChannelManager::Logout();
                                  }};
  UIHelper::ShowDialog({.Desc = L("ID_Net_Error2"),
                        .OKStr = L("ID_BtnTryAgain"),
                        .OKCallback = again,
                        .CancelStr = L("ID_BackLogin"),
                        .CancelCallback = back,
                        .CloseCallback = again});
}

void ComingBack::ShowRemoval(const char* text) {
  for (const SocketType line : {SocketType::Socket_Depot, SocketType::Socket_Arena}) Drops(line);
  phase_ = Phase::Removed;
  UIHelper::ShowDialog({.Desc = L(text), .OKStr = L("ID_BattleQuit"), .OKCallback = {*this, [this] {
                                                                                       if (phase_ != Phase::Removed)
                                                                                         return;
                                                                                       Begin(Clock::Now());
                                                                                       Try();
                                                                                     }}});
}

void ComingBack::Clear() {
  phase_ = Phase::Up;
  lobby_ = battle_ = true;
  underWay_ = false;
  quiet_ = 0;
  ShowMark(false);
}

// A dead connection may not report an error, so this checks that turns arrive. A server may stop them while it waits
// for somebody, but then it still answers heartbeats.
void ComingBack::Listen() {
  const int turns = NoActionCounts::Ins().ReceiveNoActionCount;
  const GameArenaManager* arena = NeedsBattle() ? GameArenaManager::Manager() : nullptr;
  if (std::exchange(turns_, turns) != turns || !battle_ || !arena || !arena->IsGameStart() ||
      !LockStepManager::Instance().IsReady())
    quiet_ = 0;
  else
    quiet_ += std::min<double>(engine::Time().delta, kLongestFrame);
  const auto session = quiet_ > kSilenceTimeout && Net() ? Net()->GetSocket(SocketType::Socket_Arena) : nullptr;
  if (session &&
      double(Clock::UnixMilliseconds() - session->GetSocketState().mLastReceiveTime) > kSilenceTimeout * 1000)
    Net()->ActiveDisconnect(SocketType::Socket_Arena);
}

// Before an AnswerWait gives up: the first request may still arrive, and the next tap would pay again.
bool ComingBack::IsLobbySilent() {
  constexpr double kLongestAnswer = 4;  // s; with the pause between two heartbeats less than AnswerWait::kLongest
  const auto session = Net() ? Net()->GetSocket(SocketType::Socket_Depot) : nullptr;
  if (StageSubsystem::CurStateType() != StageType_Depot || !session || session->GetGateFlagCount() == 0)
    answered_ = Clock::Now();
  return Clock::Now() - answered_ > kLongestAnswer;
}

void ComingBack::ShowMark(bool on) {
  const Ref<WaitingExUILogic> mark = UISubsystem::GetUI<WaitingExUILogic>();
  if (mark && mark->IsVisible() != on) on ? mark->ShowUI({}) : mark->HideUI();
  if (mark || !on || Clock::Now() - marked_ < 1) return;
  marked_ = Clock::Now();
  UISubsystem::GetUIPlugin<WaitingExUILogic>({});  // once loaded, it is shown by the next frames
}
