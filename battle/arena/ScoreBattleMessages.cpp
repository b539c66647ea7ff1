// What the battle's server says about the match: its start and end, rules, scores and statistics, and what players say.
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleEvents.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/stage/ArenaStageEvent.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// Passes a record on to whoever shows it.
template <class Record, auto Event> void Tell(const MessageObject& Msg) {
  if (const auto record = Msg.Rec<Record>()) (BattleEvents::Ins().*Event)(*record);
}

// ---- start and end

void ReceiveArenaGameStart(const MessageObject& Msg) {
  if (const auto start = Msg.Rec<TSM_BATTLE_START>())
    ArenaStageEvent::Ins().ReceiveArenaGameStart(float(start->countDown), float(start->leftTime),
                                                 float(start->durationTime));
}

void ReceiveBattleReport(const MessageObject& Msg) {
  GameArenaManager* arena = GameArenaManager::Manager();
  const auto report = Msg.Rec<TSM_BATTLE_REPORT>();
  if (!arena || !report) return;
  arena->OnArenaGameBattleReport(report->winnerCamp);
  BattleEvents::Ins().reported(Msg);
}

void ReceiveLoadingPlayerInfo(const MessageObject& Msg) {
  const auto progress = Msg.Rec<PROTO_ARENA_LOADING::TSM_LOADING_SYN>();
  if (!progress) return;
  for (LoadingPlayerInfo& player : ArenaRoster::Ins().ArenaLoadingPlayers)
    if (player.Player.index == progress->index) player.Process = int(progress->procees);
  BattleEvents::Ins().roster();
}

// ---- rules and scores

void ReceiveBattleRule(const MessageObject& Msg) {
  const auto rule = Msg.Rec<TSM_BATTLE_RULE>();
  if (!rule) return;
  ArenaRoster::Ins().WinScroe = float(rule->needScore);
  ArenaMatch::Ins().BattleMode = EBattleMode(rule->mode);
  ArenaFlags::Ins().Make(rule->circles);
  BattleEvents::Ins().score();
}

void ReceiveBattleScore(const MessageObject& Msg) {
  const auto score = Msg.Rec<TSM_BATTLE_SCORE>();
  if (!score) return;
  ArenaRoster::Ins().GetGameScroe(int(score->camp)).Scroe = int(score->score);
  BattleEvents::Ins().score();
}

void ReceiveOccupyPoint(const MessageObject& Msg) {
  const auto point = Msg.Rec<TSM_OCCUPY_POINT>();
  if (!point) return;
  ArenaFlags::Ins().Update(*point);
  BattleEvents::Ins().score();
}

void ReceiveBattleKill(const MessageObject& Msg) {
  const auto kills = Msg.Rec<TSM_BATTLE_KILL>();
  if (!kills) return;
  GameScroe& score = ArenaRoster::Ins().GetGameScroe(int(kills->camp));
  score.KillCount = int(kills->killCount);
  score.DeathCount = int(kills->dieCount);
  BattleEvents::Ins().score();
}

void ReceiveSyncScuffleScore(const MessageObject& Msg) {
  const auto score = Msg.Rec<TSM_SYNC_SCUFFLE_SCORE>();
  if (!score) return;
  ArenaRoster::Ins().UpdateScore(score->RemoteID, score->score);
  BattleEvents::Ins().score();
}

template <class Record, bool kInside> void ReceiveCircle(const MessageObject& Msg) {
  const auto record = Msg.Rec<Record>();
  if (!record) return;
  if (LoadingPlayerInfo* player = ArenaRoster::Ins().Player(std::uint32_t(record->remoteID)))
    player->IsOnCircle = kInside;
  BattleEvents::Ins().roster();
}

// ---- statistics

void ReceiveBattleState(const MessageObject& Msg) {
  const auto stats = Msg.Rec<TSM_BATTLE_STAT>();
  if (!stats) return;
  for (const TRealTimeStat& stat : stats->stats) {
    LoadingPlayerInfo* player = ArenaRoster::Ins().Player(stat.roleIndex);
    if (!player) continue;
    player->KillCount = int(stat.killCount);
    player->DeathCount = int(stat.die);
    player->SupportCount = int(stat.assistAtk);
    player->DamageCount = int(stat.atkCount);
  }
  BattleEvents::Ins().roster();
}

void ReceiveBattleStatSelf(const MessageObject& Msg) {
  if (const auto stats = Msg.Rec<TSM_BATTLE_STAT_SELF>()) BattleEvents::Ins().stats(stats->stats);
}

void ReceiveArenaVoice(const MessageObject& Msg) {
  GameArenaManager* arena = GameArenaManager::Manager();
  if (const auto voice = Msg.Rec<TSM_VOICE>(); arena && voice) arena->PushVoice(*voice);
}

void ReceiveCheckVehiclePosValid(const MessageObject& Msg) {
  if (const auto answer = Msg.Rec<TSM_CHECK_VEHICLE_POS_VALID>())
    BattleEvents::Ins().positionChecked(int(answer->status));
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_LOADING_SYN, ReceiveLoadingPlayerInfo},
    {kLogic, SM_BATTLE_START, ReceiveArenaGameStart},
    {kLogic, SM_BATTLE_STOP, [](const MessageObject&) { ArenaStageEvent::Ins().ReceiveArenaGameEnd(); }},
    {kLogic, SM_BATTLE_REPORT, ReceiveBattleReport},
    {kLogic, SM_BATTLE_RULE, ReceiveBattleRule},
    {kLogic, SM_BATTLE_SCORE, ReceiveBattleScore},
    {kLogic, SM_OCCUPY_POINT, ReceiveOccupyPoint},
    {kLogic, SM_BATTLE_KILL, ReceiveBattleKill},
    {kLogic, SM_SYNC_SCUFFLE_SCORE, ReceiveSyncScuffleScore},
    {kLogic, SM_ENTER_SCUFFLE_CIRCLE, ReceiveCircle<TSM_ENTER_SCUFFLE_CIRCLE, true>},
    {kLogic, SM_LEAVE_SCUFFLE_CIRCLE, ReceiveCircle<TSM_LEAVE_SCUFFLE_CIRCLE, false>},
    {kLogic, SM_BATTLE_STAT, ReceiveBattleState},
    {kLogic, SM_BATTLE_STAT_SELF, ReceiveBattleStatSelf},
    {kLogic, SM_VOICE, ReceiveArenaVoice},
    {kLogic, SM_CHECK_VEHICLE_POS_VALID, ReceiveCheckVehiclePosValid},
    {kLogic, SM_CHAT, Tell<TSM_CHAT, &BattleEvents::chat>},
    {kLogic, SM_CAMP_BOARDCAST, Tell<TSM_CAMP_BOARDCAST, &BattleEvents::sign>},
    {kLogic, SM_BATTLE_BROADCAST_CONTENT, Tell<TSM_BATTLE_BROADCAST_CONTENT, &BattleEvents::notice>},
};

}  // namespace

std::span<const StageMessage> ScoreBattleMessages() { return kMessages; }
