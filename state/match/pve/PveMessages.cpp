/*
 * Binds five team messages about special modes and the tower to PVEDataManager: each row names
 * command, message id and a lambda whose parameter type picks the Take overload.
 */
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/pve/PVEDataManager.h"

using namespace PROTO_TEAM;

std::span<const StageMessage> PveMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  // Static, because the returned span only points at these rows and they must outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_PVEMODEL, [](const TSM_TEAM_PVEMODEL& open) { PVEDataManager::Ins().Take(open); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_CLIMB_TOWER,
       [](const TSM_TEAM_CLIMB_TOWER& tower) { PVEDataManager::Ins().Take(tower); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_SWEEP_LEVEL_RESULT,
       [](const TSM_TEAM_SWEEP_LEVEL_RESULT& swept) { PVEDataManager::Ins().Take(swept); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_PVECOUNT, [](const TSM_TEAM_PVECOUNT& left) { PVEDataManager::Ins().Take(left); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_STARS_COUNT,
       [](const TSM_TEAM_STARS_COUNT& won) { PVEDataManager::Ins().Take(won); }},
  };
  return kMessages;
}
