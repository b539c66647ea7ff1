// A battle begins: what the result will be compared with.
#include "battle/arena/SpecialBattle.h"
#include "battle/hud/modes/InterminableBuffs.h"
#include "battle/results/BattleReportDataManager.h"
#include "battle/results/info/BattleRecord.h"
#include "core/stage/IStageEventProcessor.h"
#include "match/pve/PVEDataManager.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace {

void BeginReport(const MessageObject& Msg) {
  BattleReportDataManager& reports = BattleReportDataManager::Ins();
  reports.ReportFlag = BattleReportDataManager::EReportFlag::EFlag_UnKnown;
  reports.mArenaBeforeMiliRank = GlobalDatas::Datas().Militaryrank();
  reports.mArenaBeforeExp = GlobalDatas::Datas().Exp;
  BattleRecord::Ins().Begin();
  const auto scene = Msg.Rec<PROTO_ARENA_LOADING::TSM_SCENE_INFO>();
  if (!scene) return;
  PVEDataManager::Ins().Take(*scene);
  SpecialBattle::Ins().Take(*scene);
  InterminableBuffs::Ins() = {};
}

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_SCENE_INFO, BeginReport},
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_RACING_SCENE, BeginReport},
};

}  // namespace

std::span<const StageMessage> ReportMessages() { return kMessages; }
