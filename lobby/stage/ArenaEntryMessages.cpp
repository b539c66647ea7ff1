// Messages that lead a player from the lobby into a battle. They are also handled while the battle runs.
#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/stage/ArenaStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/traps/TrapManager.h"
#include "core/app/GameManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Geometry.h"
#include "lobby/stage/ArenaEntry.h"
#include "lobby/stage/ComingBack.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "scene/SceneSubsystem.h"
#include "state/lobby/LobbyState.h"
#include "tables/row_names.h"
#include "tables/rows_battle.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <utility>

using namespace PROTO_ARENA_LOADING;

namespace {

// ---- login at the battle server

// The battle may have ended before the player arrived.
void ReceiveRefusal(std::uint32_t error) {
  if (error == 0) return;
  UIHelper::ShowSvrReceiveErrorMsg(error);
  if (StageSubsystem::CurStateType() != StageType_Arena) ArenaEntry::GiveUp();
}

void ReceiveArenaServerLoginError(const PROTO_ARENA_MAIN::TSM_ERROR& answer) {
  if (answer.error != eArena_Idle) return UIHelper::ShowToast({.mDesc = Format(L("ID_Arena_Error_Num"), answer.error)});
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  net->Disconnect(SocketType::Socket_Depot);
  net->ProcessOnHookState();
  ComingBack::Ins().ShowRemoval("ID_BattleKick_Box");
}

// ---- scene information

// The data that both kinds of scene information contain.
struct Entry {
  std::string battleId;
  int players, frameLength, framesPerTurn;
  std::string scene;  // empty if the map doesn't exist
};

// After a reconnect, the server sends all buffs and traps again. Shells in flight are removed, since nothing would move
// them any more.
void RemoveShellsAndTraps() {
  TrapManager::DestoryRemoteMines();
  BulletManager::DestoryAliveBullets();
  if (const GameArenaManager* arena = GameArenaManager::Manager())
    for (const auto& [id, vehicle] : arena->GetAllVehicles()) vehicle->EffectManager().ClearEffects();
}

// Resets the lock-step engine. True if the player was already in this battle, and its scene is loaded or still loading.
// Whoever joins the battle that they have watched needs another display.
bool Prepare(const Entry& entry, bool watches) {
  ArenaMatch& match = ArenaMatch::Ins();
  const bool same = match.LastBattleId == entry.battleId && StageSubsystem::CurStateType() == StageType_Arena;
  const bool joins = same && !watches && GlobalDatas::Datas().IsLookBattle;
  // Whoever fought in it knows that it has begun, also if the server doesn't say so.
  const GameArenaManager* arena = GameArenaManager::Manager();
  match.Running = match.Running || (same && arena && arena->IsGameStart());
  const bool changed = joins || (!match.LastBattleId.empty() && match.LastBattleId != entry.battleId);
  match.LastBattleId = entry.battleId;
  LockStepManager& engine = LockStepManager::Instance();
  engine.Reset();
  RemoveShellsAndTraps();
  LockStepManager::SetMaxPlayerCount(entry.players);
  engine.SetSyncServerFrameLengthAndPerLockStepTurnFrameCount(entry.frameLength, entry.framesPerTurn, true);
  if (watches) engine.EConnectState = LockStepManager::ConnectState::LookBattle;
  if (changed) {
    LockStepManager::SetBackupMaxPlayerCount(entry.players);
    return false;
  }
  if (!same) return false;
  if (!ArenaStageEvent::Ins().IsSceneReady()) {  // it reports when it is loaded
    LockStepManager::SetBackupMaxPlayerCount(entry.players);
    return true;
  }
  engine.ForceAllPlayerIn();
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, CM_SCENE_LOAD_OVER);
  return true;
}

void UseRaceGravity() {
  if (const auto* gravity = GetMetaData<StdOther>(OtherRow::RaceGravity))
    MoveSettings::Ins().GRAVITY = gravity->type_int;
}

void Begin(const Entry& entry, bool watches) {
  ComingBack::Ins().Enters(SocketType::Socket_Arena);
  if (Prepare(entry, watches) || entry.scene.empty()) return;
  SceneSubsystem::SetTargetLoadingScene(entry.scene);
  // Players who still watch another battle leave it here, which resets what is already known about the new one.
  const EBattleMode mode = ArenaMatch::Ins().BattleMode;
  StageSubsystem::EnterArenaStage();
  LockStepManager::SetMaxPlayerCount(entry.players);
  ArenaMatch::Ins().BattleMode = mode;
  GlobalDatas::Datas().IsLookBattle = watches;
  if (mode == EBattleMode::EBattleModeRacingRazi) UseRaceGravity();
}

void StorePlayers(const std::vector<TArenaPlayer>& players, std::uint32_t selfIndex) {
  ArenaRoster& roster = ArenaRoster::Ins();
  roster.Fill(players, selfIndex);
  ArenaMatch& match = ArenaMatch::Ins();
  const LoadingPlayerInfo* self = roster.Player(selfIndex);
  match.ArenaMyselfPLayer = self ? self->Player : TArenaPlayer{};
  match.NoFule = self && self->Player.noFule;
}

std::vector<engine::Vec3> Places(const std::vector<TPosition>& points) {
  std::vector<engine::Vec3> places;
  for (const TPosition& point : points) places.push_back(GameUtil::ToGamePos(point));
  return places;
}

void ReceiveArenaSceneInfo(const TSM_SCENE_INFO& scene) {
  ArenaMatch& match = ArenaMatch::Ins();
  match.ArenaBGM = scene.music;
  match.ArenaMapName = scene.mapName;
  match.ClientMapId = scene.mapId;
  match.ClientSceneName = scene.mapFile;
  match.MatchMode = EMatchMode(scene.matchMode);
  match.BattleMode = match.OnlyBattleMode = EBattleMode(scene.battleMode);
  match.IsShowBattleGifDes = scene.demoSwitch != 0;
  match.Running = scene.running;
  const bool bases = match.BattleMode == EBattleMode::EBattleModePVPDefendAthena;  // the map shows them instead
  match.BirthMapPosA = bases ? std::vector<engine::Vec3>() : Places(scene.smallMapPosA);
  match.BirthMapPosB = bases ? std::vector<engine::Vec3>() : Places(scene.smallMapPosB);
  StorePlayers(scene.players, scene.selfIndex);
  // Spectators see the first player's side as their own, as in the list of players; in a melee, whom they watch.
  const bool takesSide = scene.watchWar && !scene.players.empty() && !GameArenaManager::IsMeleeBattleMode();
  match.ArenaSelfCamp = takesSide ? scene.players.front().camp : match.ArenaMyselfPLayer.camp;
  const bool alone = scene.watchWar || GameArenaManager::IsDriveMode() || GameArenaManager::IsMeleeBattleMode() ||
                     GameArenaManager::IsPataBattleMode();
  match.VoiceRoomId = alone ? "" : scene.battleId + "_" + std::to_string(match.ArenaSelfCamp);

  GlobalDatas& player = GlobalDatas::Datas();
  player.IsLookBattle = scene.watchWar;
  player.CanLookEnemy = scene.watchWar && match.MatchMode == EMatchMode::EMatchModeCustom;
  if (scene.watchWar) {
    player.LookBattleRemote = 0;
    for (const TArenaPlayer& other : scene.players) {
      // Players of the computer have no role. A server that doesn't name the vehicle means the first player's side.
      const bool watched = scene.watchWarIndex            ? other.roleIndex == scene.watchWarIndex
                           : scene.watchWarRoleId.empty() ? other.camp == match.ArenaSelfCamp
                                                          : other.roleId == scene.watchWarRoleId;
      if (!watched || player.LookBattleRemote) continue;
      player.LookBattleRemote = int(other.roleIndex);
      if (GameArenaManager::IsMeleeBattleMode()) match.ArenaSelfCamp = other.camp;
    }
  }
  Begin({.battleId = scene.battleId,
         .players = int(scene.player_count),
         .frameLength = int(scene.frameLength),
         .framesPerTurn = int(scene.perLockstepTurn),
         .scene = scene.mapFile},
        scene.watchWar);
}

void ReceiveArenaRacingSceneInfo(const TSM_RACING_SCENE& race) {
  ArenaMatch& match = ArenaMatch::Ins();
  match.Running = race.running;
  const auto* map = GetMetaData<StdLogicMapMatchRace>(race.mapId);
  if (map) {
    match.ArenaBGM = map->music;
    match.ArenaMapName = map->mapName;
    match.ClientMapId = race.mapId;
    match.BattleMode = match.OnlyBattleMode = EBattleMode::EBattleModeRacingRazi;
    match.MatchMode = EMatchMode::EMatchModeRace;
    match.ClientSceneName = map->mapResName;
  }
  StorePlayers(race.players, race.selfIndex);
  match.ArenaSelfCamp = match.ArenaMyselfPLayer.camp;
  match.BirthMapPosA = match.BirthMapPosB = {};
  match.VoiceRoomId.clear();
  GlobalDatas::Datas().IsLookBattle = false;
  Begin({.battleId = race.battleId,
         .players = int(race.player_count),
         .frameLength = int(race.frameLength),
         .framesPerTurn = int(race.perLockstepTurn),
         .scene = map ? map->mapResName : ""},
        false);
}

// ---- battle found and battle over, from the lobby server

void ReceiveArenaRoomFightStart(const PROTO_MATCH::TSM_ROOM_FIGHT_START& fight) {
  // Only the connection to the lobby was lost.
  if (ArenaMatch::Ins().LastBattleId == fight.battle_id && ComingBack::Ins().Plays()) return;
  ArenaEntry::Ins().OnReceiveAreanFightStart(fight);
  ArenaEntry::ArenaFightStart(fight);
}

void ReceiveArenaRoomFightEnd(const MessageObject&) {
  ArenaMatch& match = ArenaMatch::Ins();
  // The connection to the battle server may be slower, or lost. Until the result has arrived, the lobby server must
  // keep it.
  const bool waits = StageSubsystem::CurStateType() == StageType_Arena && match.ShownBattleId != match.LastBattleId;
  if (!waits || GlobalDatas::Datas().IsLookBattle) BattleReportDataManager::Ins().ConfirmUnlessUnread();
  match.LastBattleId.clear();
  if (!match.ShowAgainBattleId.empty()) match.ShownBattleId = std::exchange(match.ShowAgainBattleId, {});
  const VoidFunctionCallback& onEnd = DepotStageEvent::Events::Ins().OnReceiveAreanFightEnd;
  if (onEnd)
    onEnd();
  else
    DepotStageEvent::State::Ins().BackDepotFromArenaFlag = true;
  GameArenaManager* arena = GameArenaManager::Manager();
  if (arena && StageSubsystem::CurStateType() == StageType_Arena) arena->OnArenaGameEnd();
}

}  // namespace

std::span<const StageMessage> ArenaEntryMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_START, HandledBy<ReceiveArenaRoomFightStart>},
      {CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_END, ReceiveArenaRoomFightEnd},
      {CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY, [](const MessageObject&) { ArenaEntry::OnReady(); }},
      {CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_LOGIN,
       [](const PROTO_ARENA_MAIN::TSM_LOGIN& answer) { ReceiveRefusal(answer.error); }},
      {CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ERROR, HandledBy<ReceiveArenaServerLoginError>},
      {CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_WATCH_WAR,
       [](const PROTO_ARENA_MAIN::TSM_WATCH_WAR& answer) { ReceiveRefusal(answer.error); }},
      {CMD_TYPE_ARENA_LOADING, SM_SCENE_INFO, HandledBy<ReceiveArenaSceneInfo>},
      {CMD_TYPE_ARENA_LOADING, SM_RACING_SCENE, HandledBy<ReceiveArenaRacingSceneInfo>},
  };
  return kMessages;
}
