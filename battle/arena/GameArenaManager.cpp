#include "battle/arena/GameArenaManager.h"

#include "battle/race/RaceRoadCheckPointManage.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/widget.h"

namespace {

// The latest GameArenaManager. It stays available after its battle, until it is deleted or replaced.
struct Current : RunDatas<Current> {
  GameArenaManager* manager = nullptr;
};

bool Mode(EBattleMode mode) { return ArenaMatch::Ins().BattleMode == mode; }

// Finds or creates the child of this name. Without a parent: at the root of the scene.
Ref<engine::Node> FindOrCreate(const char* name, const Ref<engine::Node>& parent) {
  Ref<engine::Node> found = parent ? engine::FindBelow(*parent, name) : engine::Find(name);
  return found ? found : engine::Node::New(name, parent);
}

}  // namespace

GameArenaManager::GameArenaManager() { Current::Ins().manager = this; }
GameArenaManager::~GameArenaManager() {
  if (Current& current = Current::Ins(); current.manager == this) current.manager = nullptr;
}
GameArenaManager* GameArenaManager::Manager() { return Current::Ins().manager; }

bool GameArenaManager::IsMultiFlagMode() { return Mode(EBattleMode::EBattleModeMultiFlag); }
bool GameArenaManager::IsDriveMode() { return ArenaMatch::Ins().OnlyBattleMode == EBattleMode::EBattleModeTestDrive; }
bool GameArenaManager::IsPveEscortMode() { return Mode(EBattleMode::EBattleModePVEEscort); }
bool GameArenaManager::IsPveDefendAthena() { return Mode(EBattleMode::EBattleModePVEDefendAthena); }
bool GameArenaManager::IsPveRaceMode() { return Mode(EBattleMode::EBattleModeRacingRazi); }
bool GameArenaManager::IsMeleeBattleMode() { return Mode(EBattleMode::EBattleModeNormalScuffle); }
bool GameArenaManager::IsPataBattleMode() { return Mode(EBattleMode::EBattleModeClimbingTower); }
bool GameArenaManager::IsPVPDefendAthenaMode() { return Mode(EBattleMode::EBattleModePVPDefendAthena); }
bool GameArenaManager::IsRunMapMode() { return StageSubsystem::CurStateType() == StageType_RunMap; }

Ref<engine::Node> GameArenaManager::ArenaGlobalGameObject() { return FindOrCreate("_ArenaGlobalObjects_", {}); }
Ref<engine::Node> GameArenaManager::CanvasRootGameObject() {
  const Ref<engine::Node> root = FindOrCreate("_CanvasRoot_", ArenaGlobalGameObject());
  if (!root->Get<engine::Canvas>()) root->Add<engine::Canvas>()->band = engine::Band::Hud;
  return root;
}
void GameArenaManager::AddArenaCanvas(const Ref<engine::Node>& Root, GameUtil::ECANVAS_SORTING_LAYER Layer) {
  constexpr int kLayerDepth = 100;
  Root->SetParent(CanvasRootGameObject(), engine::Keep::Local);
  Root->GetOrAdd<engine::Panel>()->depth = kLayerDepth * int(Layer);
}
Ref<engine::Node> GameArenaManager::LocalHudUIRootObj() { return FindOrCreate("_HUDs_", CanvasRootGameObject()); }
void GameArenaManager::InitRootGameObject() {
  LocalHudUIRootObj();
  RaceRoadCheckPointManage& race = RaceRoadCheckPointManage::Ins();
  race.InitRaceCheckPointInfo(engine::Find("CheckPoints"));
  race.InitAwardStages(engine::Find("AwardStages"));
}
void GameArenaManager::ShowArenaCanvas(bool Show) {
  if (!Manager() || StageSubsystem::CurStateType() == StageType_Depot) return;
  if (Show && Manager()->IsGameEnd()) return;  // a dialog was closed during the last scene
  CanvasRootGameObject()->SetActive(Show);
  Manager()->OnShowArenaCanvasCallback(Show);
}

void GameArenaManager::PushVoice(PROTO_ARENA_LOGIC::TSM_VOICE Voice) {
  mVoices.push_back(std::move(Voice));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Arena, MsgCmd_Arean_Receive_Server_Voice));
}
std::optional<PROTO_ARENA_LOGIC::TSM_VOICE> GameArenaManager::PopVoice() {
  if (mVoices.empty()) return {};
  auto voice = std::move(mVoices.front());
  mVoices.pop_front();
  return voice;
}
