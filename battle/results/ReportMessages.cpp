// Messages that prepare the result: the values before the battle, and the report that the lobby server repeats.
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/InterminableBuffs.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/results/info/BattleRecord.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "net/codec/NetProtocolManager.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "state/match/pve/PVEDataManager.h"

std::span<const StageMessage> ReportBattleMessages();

namespace {

void BeginReport(const MessageObject& Msg) {
  BattleReportDataManager& reports = BattleReportDataManager::Ins();
  reports.ReportFlag = BattleReportDataManager::EReportFlag::EFlag_UnKnown;
  reports.mArenaBeforeMiliRank = GlobalDatas::Datas().Militaryrank();
  reports.mArenaBeforeExp = GlobalDatas::Datas().Exp;
  const auto scene = Msg.Rec<PROTO_ARENA_LOADING::TSM_SCENE_INFO>();
  reports.mArenaBeforeBattle = scene ? scene->battleId : "";
  BattleRecord::Ins().Begin(reports.mArenaBeforeBattle);
  if (!scene) return;
  PVEDataManager::Ins().Take(*scene);
  SpecialBattle::Ins().Begin(*scene);
  InterminableBuffs::Ins() = {};
}

// The lobby server repeats the report, in case the connection to the battle server was lost.
void ReceiveFightResult(const PROTO_MATCH::TSM_ROOM_FIGHT_RESULT& result) {
  constexpr std::size_t kHead = GameNetPackDefine::TPACK_HEAD_Length;
  if (ArenaMatch::Ins().ShownBattleId == result.battle_id || result.package.size() < kHead) return;
  const std::span<const std::uint8_t> package = result.package;
  const auto message = NetProtocolManager::DeserializeMessageObject(
      SerializeUtil::BytesToTPACK_HEAD(package.first<kHead>()), package.subspan(kHead), proto::Sender::Server);
  if (!message) return;
  ArenaMatch::Ins().ShowAgainBattleId = result.battle_id;
  // To spectators it is the result of an earlier battle, not of the one that they watch.
  if (StageSubsystem::CurStateType() == StageType_Arena && !GlobalDatas::Datas().IsLookBattle)
    return EventSubsystem::InnerProcessMessage(*message);
  // Experience that was gained in the lobby since the battle began counts, too.
  BattleReportDataManager::Ins().mArenaBeforeMiliRank = 0;
  for (const StageMessage& report : ReportBattleMessages())
    if (message->Is(report.CmdType, report.Cmd)) report.Func(*message);
}

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_RESULT, HandledBy<ReceiveFightResult>},
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_SCENE_INFO, BeginReport},
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_RACING_SCENE, BeginReport},
};

}  // namespace

std::span<const StageMessage> ReportMessages() { return kMessages; }
