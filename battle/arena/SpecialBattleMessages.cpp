// Messages of battles against the computer: targets and progress, reports, and the buffs that players choose between
// two waves of the endless mode.
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/InterminableBuffs.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/assets/store.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/camera/CameraFallow.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class PVEInterminableBattleBufferSelectUILogic;

using namespace PROTO_ARENA_LOGIC;

namespace {

// ---- targets and progress

void ReceiveBattlePveProgress(const TSM_PVE_PROGRESS& progress) {
  SpecialBattle& battle = SpecialBattle::Ins();
  if (!progress.progress.empty()) battle.percent = progress.progress.front().progress;
  if (!progress.anthena.empty()) {
    battle.wave = progress.anthena.front().cur;
    battle.waves = progress.anthena.front().total;
  }
}

void ReceiveBattlePveStatus(const TSM_PLAYER_STATUS& status) {
  SpecialBattle& battle = SpecialBattle::Ins();
  if (battle.target == int(status.guid)) battle.moving = status.moving;
}

// The target of a convoy or a defence is named by its rule, and stays the same whatever boss attacks it.
void ReceiveBattleTargetHpShowStyle(const TSM_SPECIAL_HP_TYPE& shown) {
  if (!GameArenaManager::IsPveBattleMode()) SpecialBattle::Ins().target = int(shown.remoteID);
}

// In all modes; the others belong to a panel of missions.
void ReceiveNotice(const MessageObject& Msg) {
  constexpr std::uint32_t kObstacle = 3;  // type
  constexpr float kShown = 0.75f;         // s
  const auto notice = Msg.Rec<TSM_NOTICE>();
  if (notice && notice->type == kObstacle)
    return UIHelper::ShowToast({.mDesc = L("vehicle_friction_stop"), .mTime = kShown});
  BattleEvents::Ins().progress(Msg);
}

// ---- reports

using enum GameArenaManager::EndEffect;
void EndBattle(GameArenaManager::EndEffect effect, double seconds = 1) {
  if (GameArenaManager* arena = GameArenaManager::Manager()) arena->ShowEnd(effect, seconds);
}

// Before the result of a mission that succeeded appears, the camera shows the target that was saved, from a side where
// no house blocks the view.
void ReceiveBattlePveReport(const TSM_PVE_REPORT& report) {
  constexpr double kSeen = 1.5;  // s
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> target = arena ? arena->GetVehicle(SpecialBattle::Ins().target) : nullptr;
  const Ref<CameraFallow> camera = CameraFallow::GetCameraFallow();
  if (!target || !camera || camera->IsFreeView() || !report.success) return EndBattle(MissionOver);
  constexpr float kFar = 40;  // m
  target->SetCameraFollowAngle(
      CameraFallow::OpenHeading(target->GetCameraTargetPosition(true), kFar, target->GetAngle()));
  camera->Setup(target, true);
  camera->ProcessorPveStartCameraZoomFactor();
  TimerSubsystem::After(kSeen, [] { EndBattle(MissionOver); });
}

// ---- the endless mode

std::vector<InterminableBufferData> BuffsOf(const auto& ids, int owner) {
  std::vector<InterminableBufferData> buffs;
  for (const std::uint32_t id : ids)
    if (const auto* row = GetMetaData<StdScienceBuff>(id))
      buffs.push_back({.mRemoteId = owner,
                       .mStdScienceBuff = row,
                       .mStdBattleEffect = GetMetaData<StdBattleEffect>(row->buffer_show)});
  return buffs;
}

void ReceiveInterminableSceneBuffLists(const TSM_SHOW_SCENE_BUFF_LIST& list) {
  constexpr int kOnOffer = -1;
  InterminableBuffs& buffs = InterminableBuffs::Ins();
  buffs.offer = BuffsOf(list.buff_list, kOnOffer);
  if (buffs.offer.empty()) return;  // this game knows none of them
  buffs.SelectBufferMaxTime = float(list.max_choose_time) / 1000;
  UISubsystem::PushUIPlugin<PVEInterminableBattleBufferSelectUILogic>();
}

void ReceiveInterminableChallengeBegin(const TSM_INFINITE_CHALLENGE_BEGIN& wave) {
  InterminableBuffs::Ins().CurChallengeProgress = wave.challenge_index;
  SpecialBattle::Ins().wave = wave.challenge_index;
  SpecialBattle::Ins().endlessWaves = wave.challenge_all;
}

// Unloads unused assets every five waves, since an endless battle would accumulate those of all waves. Players don't
// notice the pause: they are choosing a buff.
void ReceiveInterminableChallengeEnd(const TSM_INFINITE_CHALLENGE_END& wave) {
  if (wave.challenge_index % 5 == 0) engine::assets::UnloadUnused();
}

void ReceiveInterminableSyncSceneBuff(const TSM_SYNC_SCENE_BUFF& held) {
  InterminableBuffs::Ins().held[int(held.remoteID)] = BuffsOf(held.buff_list, int(held.remoteID));
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_PVE_PROGRESS, HandledBy<ReceiveBattlePveProgress>},
    {kLogic, SM_PLAYER_STATUS, HandledBy<ReceiveBattlePveStatus>},
    {kLogic, SM_SPECIAL_HP_TYPE, HandledBy<ReceiveBattleTargetHpShowStyle>},
    {kLogic, SM_NOTICE, &ReceiveNotice},
    {kLogic, SM_PVE_REPORT, HandledBy<ReceiveBattlePveReport>},
    {kLogic, SM_CLIMB_TOWER_REPORT,
     [](const MessageObject& Msg) {
       const auto report = Msg.Rec<TSM_CLIMB_TOWER_REPORT>();
       EndBattle(report && report->success ? Won : Lost, 1.5);
       BattleEvents::Ins().reported(Msg);
     }},
    {kLogic, SM_ENDLESS_FIGHT_REPORT, [](const MessageObject&) { EndBattle(Over); }},
    {kLogic, SM_SHOW_SCENE_BUFF_LIST, HandledBy<ReceiveInterminableSceneBuffLists>},
    {kLogic, SM_INFINITE_CHALLENGE_BEGIN, HandledBy<ReceiveInterminableChallengeBegin>},
    {kLogic, SM_INFINITE_CHALLENGE_END, HandledBy<ReceiveInterminableChallengeEnd>},
    {kLogic, SM_SYNC_SCENE_BUFF, HandledBy<ReceiveInterminableSyncSceneBuff>},
};

}  // namespace

std::span<const StageMessage> SpecialBattleMessages() { return kMessages; }
