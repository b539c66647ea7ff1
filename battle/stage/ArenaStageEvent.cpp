#include "battle/stage/ArenaStageEvent.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "io/input/CameraInput.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "net/session/NetSubsystem.h"
#include "platform/phones/PhoneHints.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/LobbyNews.h"
#include "state/lobby/LobbyState.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"
#include "widgets/teams/TeamRooms.h"

namespace {

constexpr double kSettle = 2;              // s between the start and the end of the loading screen
constexpr double kMAX_TIME_OUT_TIME = 90;  // s; a battle that hasn't begun by then never will
constexpr double kENDED_TIME_OUT_TIME = 5;

VoiceChatSubSystem* Voice() { return GameManager::GetSubsystem<VoiceChatSubSystem>(); }

}  // namespace

// Friends who return to their room stay in its voice chat, with their microphones as they were.
void ArenaStageEvent::ReturnToRoomChat(const VoiceChat& chat) {
  const TeamRoomKind* room = OwnTeamRoom();
  if (!room || !chat.joined) return Voice()->SDKLeaveChannel(true);
  Voice()->SDKJoinChannel(room->team()->TeamID, std::uint32_t(GlobalDatas::Datas().RoleNumID), chat.talks, chat.listens,
                          {}, "extra");
}

ArenaStageEvent& ArenaStageEvent::Ins() { return engine::Module<ArenaStageEvent>(); }

void ArenaStageEvent::RegisteArenaStageEvent() { Ins().Serve(StageSubsystem::ArenaStage()); }

// ---- the stage

void ArenaStageEvent::OnCreate() {
  auto* voice = Voice();
  if (!voice) return;
  if (const auto own = OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid); own && own->IsGetRoleInfo)
    GameSetting::RealTimeVoiceEnableBattleCount.Set(int(own->about.battle_count));
  mCacheMicOpen = GuideDatas::IsFinished() && (voice->IsMicOpen() || GameSetting::LocalCacheMicOpen()) &&
                  GameSetting::IsRealTimeVoiceEnableBattleCount();
  mRoomChat = {voice->IsInChannel(), voice->IsMicOpen(), voice->IsListenOpen()};
  if (mRoomChat.joined) voice->SDKLeaveChannel(true);
}

void ArenaStageEvent::OnEnter() {
  NoActionCounts::Ins().ReceiveNoActionCount = NoActionCounts::Ins().SendNoActionCount = 0;
  const bool listens = GameSetting::LocalCacheListenOpen();
  auto* voice = Voice();
  if (!voice) return;
  voice->MicCloseAndListenCloseProceedSDKDeseroy = true;
  const std::string& room = ArenaMatch::Ins().VoiceRoomId;
  mJoinsVoice = !room.empty() && (mCacheMicOpen || listens);
  if (mJoinsVoice)
    voice->SDKJoinChannel(room, std::uint32_t(GlobalDatas::Datas().RoleNumID), mCacheMicOpen, listens, {}, "extra");
}

void ArenaStageEvent::OnSceneReady() {
  using namespace PROTO_ARENA_LOADING;
  NetSubsystem::Send(TCM_LOADING_PROCESS{.procees = 100});
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, CM_SCENE_LOAD_OVER);
  WatchForStart();
}

// Returns to the lobby if the battle doesn't begin.
void ArenaStageEvent::WatchForStart() {
  if (!UIHelper::IsLoading() || mVehicleManager->IsGameStart()) return;
  // If the battle has ended meanwhile, the change of the scene may have cleared the timer that leads back.
  const double wait = mVehicleManager->IsGameEnd() ? kENDED_TIME_OUT_TIME : kMAX_TIME_OUT_TIME;
  TimerSubsystem::After(
      wait, {*this, [wait, world = Ref<GameArenaManager>(mVehicleManager.get())] {
               if (!world || world->IsGameStart() || StageSubsystem::CurStateType() != StageType_Arena) return;
               engine::LogError("The battle didn't begin within {0} s: {1}", wait, LoadingUILogic::Report());
               if (!world->IsGameEnd()) LobbyNews::Ins().Tell(L("ID_ArenaLogin_ConnectFailded"));
               StageSubsystem::EnterDepotStage();
             }});
}

void ArenaStageEvent::OnSceneFailed() {
  BattleStage::OnSceneFailed();
  LobbyNews::Ins().Tell(L("ID_MapMissing"));
  GlobalDatas::Datas().IsLookBattle = false;
}

void ArenaStageEvent::OnLeave() {
  GlobalDatas& player = GlobalDatas::Datas();
  if (player.IsLookBattle) DepotStageEvent::State::Ins().BackDepotFromArenaLookBattleFlag = true;
  player.IsLookBattle = false;
  // What a mode has changed for its battle must end with it, also if the player leaves early or the connection breaks.
  CameraInput::Ins().BlockCameraAxis = false;
  MoveSettings::Ins().GRAVITY = MoveSettings().GRAVITY;
  Clearing::Ins().radius = 0;
  if (auto* voice = Voice()) {
    voice->MicCloseAndListenCloseProceedSDKDeseroy = false;
    const bool silent = !mJoinsVoice && !voice->IsInChannel();  // no voice chat in the battle, or the player is too new
    ReturnToRoomChat(silent ? mRoomChat : VoiceChat{voice->IsInChannel(), voice->IsMicOpen(), voice->IsListenOpen()});
  }
}

void ArenaStageEvent::OnDestroy() {
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
}

// ---- start and end

void ArenaStageEvent::ReceiveArenaGameStart(float countDown, float leftTime, float durationTime) {
  // A battle that has ended while it was loading doesn't begin any more: WatchForStart leads back.
  if (!mVehicleManager || mVehicleManager->IsGameEnd()) return;
  if (UIHelper::IsLoading()) TimerSubsystem::After(kSettle, UIHelper::CloseLoadingUI);
  PlayBGMMusic();
  constexpr int kStartsRace = 2500001, kSeconds = 3;  // StdBattleEffect; its duration in s
  const Ref<VehicleBase> own = mVehicleManager->GetLocalVehicle();
  if (GameArenaManager::IsPveRaceMode() && countDown >= kSeconds && own) own->EffectManager().PlayEffect(kStartsRace);
  mVehicleManager->OnArenaGameStart(countDown, leftTime, durationTime);
  LoadingUILogic::LogStr() += "_ReceiveBattleStart";
  LockStepManager& engine = LockStepManager::Instance();
  if (!engine.IsPlayerFull()) engine.ForceAllPlayerIn();
}

void ArenaStageEvent::ReceiveArenaGameEnd() {
  ArenaMatch::Ins().ShownBattleId = ArenaMatch::Ins().LastBattleId;
  if (mVehicleManager && !GameArenaManager::IsPveBattleMode()) mVehicleManager->OnArenaGameEnd();
  PhoneHints::WriteHints(PhoneHints::Moment::FromBattle);
}
