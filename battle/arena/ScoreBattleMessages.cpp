// Messages about the match: start and end, rules, scores, statistics and chat.
#include "battle/arena/ArenaFlag.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/stage/ArenaStageEvent.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// ---- start and end

void ReceiveArenaGameStart(const TSM_BATTLE_START& start) {
  // The three values differ in meaning and are easily swapped: the countdown, the time left and
  // the whole duration, in this order.
  ArenaStageEvent::Ins().ReceiveArenaGameStart(float(start.countDown), float(start.leftTime),
                                               float(start.durationTime));
}

// Takes the raw message instead of the record, because listeners are given the whole message.
void ReceiveBattleReport(const MessageObject& Msg) {
  GameArenaManager* arena = GameArenaManager::Manager();
  const auto report = Msg.Rec<TSM_BATTLE_REPORT>();
  if (!arena || !report) return;
  // The arena handles the report before the listeners hear of it, so they find its state already
  // updated.
  arena->OnArenaGameBattleReport(*report);
  BattleEvents::Ins().reported(Msg);
}

void ReceiveLoadingPlayerInfo(const PROTO_ARENA_LOADING::TSM_LOADING_SYN& progress) {
  // Compared by `index`, not by the roleIndex that other handlers look players up with. An unknown
  // index changes nobody, yet the event is still sent.
  for (LoadingPlayerInfo& player : ArenaRoster::Ins().ArenaLoadingPlayers)
    if (player.Player.index == progress.index) player.Process = int(progress.procees);
  BattleEvents::Ins().roster();
}

// ---- rules and scores

void ReceiveBattleRule(const TSM_BATTLE_RULE& rule) {
  ArenaRoster::Ins().WinScroe = float(rule.needScore);
  // A test drive remains one, whatever rules its server fights by.
  if (!GameArenaManager::IsDriveMode()) ArenaMatch::Ins().BattleMode = EBattleMode(rule.mode);
  // The flags are made before the score event, so whoever redraws on it finds the new ones.
  ArenaFlags::Ins().Make(rule.circles);
  BattleEvents::Ins().score();
}

void ReceiveBattleScore(const TSM_BATTLE_SCORE& score) {
  // The message holds the camp's total, which replaces the old one: after 30, a message with 45
  // gives 45, not 75. A lost or repeated message therefore does no lasting harm.
  ArenaRoster::Ins().GetGameScroe(int(score.camp)).Scroe = int(score.score);
  BattleEvents::Ins().score();
}

void ReceiveOccupyPoint(const TSM_OCCUPY_POINT& point) {
  ArenaFlags::Ins().Update(point);
  BattleEvents::Ins().score();
}

void ReceiveBattleKill(const TSM_BATTLE_KILL& kills) {
  // Must be a reference: with a copy, the counts set below would be lost. They are totals, too.
  GameScroe& score = ArenaRoster::Ins().GetGameScroe(int(kills.camp));
  score.KillCount = int(kills.killCount);
  score.DeathCount = int(kills.dieCount);
  BattleEvents::Ins().score();
}

void ReceiveSyncScuffleScore(const TSM_SYNC_SCUFFLE_SCORE& score) {
  ArenaRoster::Ins().UpdateScore(score.RemoteID, score.score);
  BattleEvents::Ins().score();
}

void SetOnCircle(std::int64_t id, bool inside) {
  // Serves both entering and leaving. The message has a 64-bit ID, which is cut to the 32 bits
  // that the roster looks up by.
  if (LoadingPlayerInfo* player = ArenaRoster::Ins().Player(std::uint32_t(id))) player->IsOnCircle = inside;
  BattleEvents::Ins().roster();
}

// ---- statistics

void ReceiveBattleState(const TSM_BATTLE_STAT& stats) {
  // Players missing from the roster are skipped, and those missing from the message keep their old
  // numbers. One event follows for the whole list, not one for each player.
  for (const TRealTimeStat& stat : stats.stats) {
    LoadingPlayerInfo* player = ArenaRoster::Ins().Player(stat.roleIndex);
    if (!player) continue;
    player->KillCount = int(stat.killCount);
    player->DeathCount = int(stat.die);
    player->SupportCount = int(stat.assistAtk);
    player->DamageCount = int(stat.atkCount);
  }
  BattleEvents::Ins().roster();
}

void ReceiveBattleStatSelf(const TSM_BATTLE_STAT_SELF& stats) {
  // OwnStats collects the latest value of each statID over all messages, while the event below
  // passes on only those of this message.
  for (const TStat& stat : stats.stats) ArenaRoster::Ins().OwnStats[stat.statID] = stat;
  BattleEvents::Ins().stats(stats.stats);
}

void ReceiveArenaVoice(const TSM_VOICE& voice) {
  // Without a battle the phrase is dropped, as there is no queue to keep it in.
  if (GameArenaManager* arena = GameArenaManager::Manager()) arena->PushVoice(voice);
}

void ReceiveCheckVehiclePosValid(const TSM_CHECK_VEHICLE_POS_VALID& answer) {
  BattleEvents::Ins().positionChecked(int(answer.status));
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
// SM_BATTLE_REPORT is entered without HandledBy since its handler reads the message itself.
// Entering and leaving a circle share SetOnCircle and differ only in the flag.
constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_LOADING_SYN, HandledBy<ReceiveLoadingPlayerInfo>},
    {kLogic, SM_BATTLE_START, HandledBy<ReceiveArenaGameStart>},
    {kLogic, SM_BATTLE_STOP, [](const MessageObject&) { ArenaStageEvent::Ins().ReceiveArenaGameEnd(); }},
    {kLogic, SM_BATTLE_REPORT, ReceiveBattleReport},
    {kLogic, SM_BATTLE_RULE, HandledBy<ReceiveBattleRule>},
    {kLogic, SM_BATTLE_SCORE, HandledBy<ReceiveBattleScore>},
    {kLogic, SM_OCCUPY_POINT, HandledBy<ReceiveOccupyPoint>},
    {kLogic, SM_BATTLE_KILL, HandledBy<ReceiveBattleKill>},
    {kLogic, SM_SYNC_SCUFFLE_SCORE, HandledBy<ReceiveSyncScuffleScore>},
    {kLogic, SM_ENTER_SCUFFLE_CIRCLE,
     [](const TSM_ENTER_SCUFFLE_CIRCLE& message) { SetOnCircle(message.remoteID, true); }},
    {kLogic, SM_LEAVE_SCUFFLE_CIRCLE,
     [](const TSM_LEAVE_SCUFFLE_CIRCLE& message) { SetOnCircle(message.remoteID, false); }},
    {kLogic, SM_BATTLE_STAT, HandledBy<ReceiveBattleState>},
    {kLogic, SM_BATTLE_STAT_SELF, HandledBy<ReceiveBattleStatSelf>},
    {kLogic, SM_VOICE, HandledBy<ReceiveArenaVoice>},
    {kLogic, SM_CHECK_VEHICLE_POS_VALID, HandledBy<ReceiveCheckVehiclePosValid>},
    {kLogic, SM_CHAT, [](const TSM_CHAT& line) { BattleEvents::Ins().chat(line); }},
    {kLogic, SM_CAMP_BOARDCAST, [](const TSM_CAMP_BOARDCAST& sign) { BattleEvents::Ins().sign(sign); }},
    {kLogic, SM_BATTLE_BROADCAST_CONTENT,
     [](const TSM_BATTLE_BROADCAST_CONTENT& notice) { BattleEvents::Ins().notice(notice); }},
};

}  // namespace

std::span<const StageMessage> ScoreBattleMessages() { return kMessages; }
