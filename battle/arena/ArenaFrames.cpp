// GameArenaManager: what runs in each frame, from the loading of the scene to its end, and the clock.
#include "base/Format.h"
#include "base/Guard.h"
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/scenery/DestoryObjManager.h"
#include "battle/sound/SoundManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/TrapManager.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/stage/Practice.h"
#include "engine/engine.h"
#include "engine/math/trig.h"
#include "io/input/Joystick.h"
#include "platform/SDKInfoManager.h"
#include "scene/BattleRoot.h"
#include "scene/SceneSubsystem.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>

namespace {

constexpr float kViewInterval = 0.25f;  // s
constexpr float kMaxStep = 1;           // s; limits movement after a long stall

// Updates all vehicles, the player's last, since it reacts to the others.
void StepVehicles(std::span<VehicleBase* const> vehicles, void (GameActor::*step)(float), float time) {
  const std::vector<VehicleBase*> all(vehicles.begin(), vehicles.end());
  for (const bool local : {false, true})
    for (VehicleBase* vehicle : all)
      if (vehicle->IsLocalVehicle() == local) Guard("vehicle", [&] { (vehicle->*step)(time); });
}

}  // namespace

void GameArenaManager::PreInitVehicleManager() { vehicleRoot_ = engine::Node::New("_Vehicles_", BattleRoot()); }
void GameArenaManager::PostInitVehicleManager() {
  // In a practice the map's id is still that of the last battle.
  DestoryObjManager::InitDestoryObjManager(
      IsPractising() ? nullptr : GetMetaData<StdClientMap>(int(ArenaMatch::Ins().ClientMapId)));
  BulletManager::PreInitBulletManager();
}

void GameArenaManager::UpdateVehicleManager() {
  removed_.clear();
  const float time = std::clamp(GameManager::RealDeltaTime(), 0.f, kMaxStep);
  if (localPlayer_ && LockStepSettings::Ins().playerDrives) localPlayer_->PreUpdateLocalPlayer(time);
  UpdateVehicleTeamView(time);
  StepVehicles(mVehicles, &GameActor::Update, time);
  if (IsPveRaceMode()) RaceRoadCheckPointManage::Ins().UpdateRanks();
  if (localPlayer_) localPlayer_->PostUpdateLocalPlayer(time);
  DestoryObjManager::UpdateObjManager(time);
  ParticleManager::UpdateParticleManager();
  UpdateGameTime(GameManager::RealDeltaTime());  // without the limit, since the server's clock doesn't wait
  TrapManager::UpdateMineManager(time);
  Joystick::Ins().write(time);
}

// Counts the teammates that see each enemy: what one sees, the whole team sees. Spectators see what the side of the
// vehicle that they watch sees.
void GameArenaManager::UpdateVehicleTeamView(float time) {
  if ((updateVehicleViewTime_ -= time) > 0) return;
  updateVehicleViewTime_ = kViewInterval;
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  if (!followed) return;
  bool found = false;
  for (VehicleBase* enemy : mVehicles) {
    enemy->EnemyTeamViewFlag = 0;
    if (enemy->IsTeam(*followed)) continue;
    for (const VehicleBase* mate : mVehicles)
      if (mate->IsTeam(*followed) && !mate->IsDie() && VehicleSight::IsInVehicleViewDistance(*mate, *enemy))
        ++enemy->EnemyTeamViewFlag;
    found = found || enemy->EnemyTeamViewFlag > 0;
  }
  // Racers always see each other, and nobody listens while the battle loads.
  if (found && !IsPveRaceMode() && IsGameReady() && !std::exchange(foundEnemyFlag_, true))
    SoundManager::PlayFlat("arena_voice_foundane");
}

void GameArenaManager::LateUpdateVehicleManager() {
  const float time = std::clamp(std::min(engine::Time().smoothDelta, 1.1f / GameManager::AverageFPS()), 0.f, kMaxStep);
  if (localPlayer_) localPlayer_->PreLateUpdateLocalPlayer(time);
  StepVehicles(mVehicles, &GameActor::LateUpdate, time);
  BulletManager::LateUpdateBulletManager(time);
  if (localPlayer_) localPlayer_->PostLateUpdateLocalPlayer(time);
  SoundManager::LateUpdateSoundPlayer();
}

void GameArenaManager::OnApplicationPause(bool Pause) {
  for (const auto& [id, vehicle] : mVehiclesMapping)
    Guard("vehicle", [&] {
      vehicle->SynVheicleStateImmediate(0);
      vehicle->OnApplicationPause();
    });
  LockStepManager::Instance().OnAppFocusChange(!Pause);
}

// The player has to aim again after the window lost the focus.
void GameArenaManager::OnApplicationFocus(bool Focus) {
  if (const Ref<VehicleBase> own = GetLocalVehicle()) own->ClearAimedTarget();
  for (const auto& [id, vehicle] : mVehiclesMapping) Guard("vehicle", [&] { vehicle->OnApplicationFocus(Focus); });
}

void GameArenaManager::DestroyVehicleManager() {
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeNone;
  LockStepManager::Instance().Reset();
  TrapManager::ClearRemoteMines();
  for (const auto& [id, vehicle] : mVehiclesMapping) Guard("vehicle", [&] { vehicle->DestoryVechicle(); });
  if (localPlayer_) localPlayer_->DestoryLocalPlayer();
  localPlayer_.reset();
  mVehicles.clear();
  mVehiclesMapping.clear();
  removed_.clear();
  mCollisionRaziMapping.clear();
  voices_.clear();
  ArenaFlags::Ins().all.clear();
  BulletManager::DestroyBulletManager();
  SoundManager::DesotrySoundPlayer();
  DestoryObjManager::ClearDestoryObjManager();
  ParticleManager::DestoryParticleManager();
  engine::DestroyNow(BattleRoot());
}

// ---- clock

void GameArenaManager::OnArenaGameStart(float TimeToStartGame, float GameTime, float TotalGameTime) {
  bGameStart = true;
  mTimeToStartGame = std::min(10.f, TimeToStartGame);
  mGameTime = gameMaxTime_ = GameTime;
  totalGameTime_ = std::max(TotalGameTime, GameTime);
  isReport_ = false;
}

void GameArenaManager::UpdateGameTime(float time) {
  if (!bGameStart) return;
  mTimeToStartGame -= time;
  if (mTimeToStartGame < 0) mGameTime = std::max(0.f, mGameTime - time);
  if (gameMaxTime_ - mGameTime > gameMaxTime_ / 2 && !std::exchange(isReport_, true)) ReportFrameRate();
}

// Reports to the analytics how smoothly this machine shows a battle.
void GameArenaManager::ReportFrameRate() {
  Services::Ins().PointEvent("上报平均帧率",
                             Format("{0}|{1}|{2}|{3}", SceneSubsystem::LoadSceneName(), int(GameSetting::Quality()),
                                    GameManager::AverageFPS(), SDKInfoManager::GetCPUInfos()));
}

void GameArenaManager::SetRaceGameCountDown(int CountDown) {
  startRaceCountDown_ = true;
  mGameTime = float(CountDown);
}

int GameArenaManager::GetTimeToStartGame() const { return TruncToInt(mTimeToStartGame + 0.5f); }
int GameArenaManager::GetGameTime() const { return TruncToInt(mGameTime + 0.5f); }
int GameArenaManager::GetGameTimeFromRuning() const { return TruncToInt(totalGameTime_ - mGameTime); }
