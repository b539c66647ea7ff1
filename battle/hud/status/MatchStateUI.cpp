#include "battle/hud/status/MatchStateUI.h"

#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/state/GlobalDatas.h"
#include "state/activities/tower/TowerFloor.h"
#include "state/social/people/OtherRoles.h"
#include "tables/constants.h"
#include "tables/rows_activity.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void MatchStateUI::Bind() {
  need("Clock", clockObj_);
  need("ModeState", modeState_);
  need("DownTimeBg", downTimeBg_);
  need("NoTurn", noTurn_);
  need("Waits", waits_);
  need("GameCountDownTime", gameCountDownText_);
  need("GameMode", gameMode_);
  need("Desc", desc_);
  need("GameModeDesc", gameModeDesc_);
  need("GameModeGuideDesc", gameModeGuideDesc_);
  UpdateActive(gameModeGuideDesc_, false);
  clock_ = MatchClock(clockObj_);
  const HudMode& mode = HudMode::Current();
  UpdateActive(clockObj_, mode.clock);
  if (GameArenaManager::IsRunMapMode()) {  // nothing to win in this mode
    UpdateActive(desc_, false);
    showBattleGif_ = false;
    return;
  }
  if (GameArenaManager::IsPataBattleMode()) {  // each floor has its own task
    const StdClimbingTower* floor = TowerFloor::Selected();
    return UpdateLabel(gameModeDesc_, floor ? L(floor->BattleDescribe) : "");
  }
  UpdateActive(gameMode_, true);
  UpdateLabel(gameMode_, L("ID_" + std::string(mode.name)));
  const auto showGoal = [this] { UpdateLabel(gameModeDesc_, HudMode::Current().HowToWin()); };
  showGoal();
  BattleEvents::Ins().score += {*this, showGoal};
  AdviseNewPlayer();
}

// In their first battles, players also see advice on how to win.
void MatchStateUI::AdviseNewPlayer() {
  using enum EBattleMode;
  constexpr EBattleMode kModes[] = {EBattleModeNormal, EBattleModeCenterFlag, EBattleModeKillCount,
                                    EBattleModeMultiFlag};
  if (ArenaMatch::Ins().MatchMode != EMatchMode::EMatchModeNormal ||
      std::ranges::find(kModes, ArenaMatch::Ins().BattleMode) == std::end(kModes))
    return;
  const auto showAdvice = [this](const OtherRoleInfo& own) {
    if (!own.IsGetRoleInfo || own.about.common_count > std::uint32_t(Constant(OtherRow::AdvisedBattles, 6))) return;
    UpdateActive(gameModeGuideDesc_, true);
    UpdateLabel(gameModeGuideDesc_, L("ID_" + std::string(HudMode::Current().name) + "Desc_Guide"));
  };
  OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid, {*this, showAdvice}, true, false);
}

// Shrinks what the rule set shows below the clock, so that on a narrow screen it doesn't reach the map or the buttons
// beside it.
void MatchStateUI::FitBesideMap() {
  constexpr float kMap = 284, kButtons = 54;  // units from the side
  const Ref<engine::Widget> all = mRoot->Get<engine::Widget>();
  if (!all || !modeState_) return;
  const float room = all->size.x - 2 * (kMap + (PlayedByFingers::Now() ? kButtons : 0));
  for (engine::Node* const panel : modeState_->Children())
    if (const auto widget = panel->Get<engine::Widget>(); widget && widget->size.x > 0)
      panel->SetLocalScale(engine::kOne * std::min(1.f, room / widget->size.x));
}

void MatchStateUI::Update(float) {
  UpdateActive(mRoot, !MapView::Ins().Enlarged());  // it covers the clock and the countdown
  FitBesideMap();
  const GameArenaManager* arena = GameArenaManager::Manager();
  const bool started = arena && arena->IsGameStart();
  // These begin when all players have seen the briefing, or a race's opening, which hides this panel meanwhile.
  constexpr ModeSet kBriefed{EBattleMode::EBattleModePVEEscort, EBattleMode::EBattleModePVEDefendAthena,
                             EBattleMode::EBattleModeInfinite, EBattleMode::EBattleModeRacingRazi};
  const bool waits = !started && kBriefed.Holds(HudMode::CurrentMode()) && !UIHelper::IsLoading();
  if (UpdateActive(waits_, waits) && waits) UICommonUtil::PlayAnimation(waits_);
  if (!started) return;
  // Not for players who join a running battle: they have no time to read.
  if (!UIHelper::IsLoading() && std::exchange(showBattleGif_, false) && arena->GetTimeToStartGame() > 0)
    ArenaBattleGifDes::ShowBattleGifUI();
  UpdateCountDown(arena->GetTimeToStartGame());
  if (HudMode::Current().clock) clock_.Show(arena->GetGameTime());
  ShowInterruption();
}

// The battle stops if the server's next turn is late. A sign tells players that their own computer isn't the cause.
void MatchStateUI::ShowInterruption() {
  constexpr double kTolerated = 1;  // s
  const LockStepManager& steps = LockStepManager::Instance();
  const int turn = steps.GameTurn();
  if (std::exchange(turn_, turn) != turn || !steps.IsReady() || UIHelper::IsLoading()) turnSince_ = Clock::Now();
  UpdateActive(noTurn_, Clock::Now() - turnSince_ > kTolerated && !GameArenaManager::Manager()->IsGameEnd());
}

void MatchStateUI::UpdateCountDown(int seconds) {
  constexpr int kSecond = 10001, kStart = 10000, kRaceStart = 2500006;  // StdBattleEffect
  if (std::exchange(cachedCountDownTime_, seconds) == seconds || GlobalDatas::Datas().IsLookBattle) return;
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const bool counted = downTimeBg_ && downTimeBg_->ActiveSelf();
  UpdateActive(downTimeBg_, seconds > 0);
  if (seconds > 0) {
    const Ref<engine::Node> glow = GetUIGameObject(downTimeBg_, "razi_ui_fx_daojishi_texiao");
    if (glow && !glow->ActiveSelf()) UIHelper::PlayParitcle(glow, true);
    UpdateLabel(gameCountDownText_, std::to_string(seconds));
    UICommonUtil::PlayAnimation(gameCountDownText_ ? Ref<engine::Node>(&gameCountDownText_->Node()) : nullptr);
    // Behind the loading screen, sounds wait for its end: the ticks would all come at once.
    if (vehicle && !UIHelper::IsLoading()) vehicle->EffectManager().PlayEffect(kSecond);
  } else if (counted && vehicle) {  // not for players who join a running battle
    vehicle->EffectManager().PlayEffect(GameArenaManager::IsPveRaceMode() ? kRaceStart : kStart);
  }
}
