#include "state/social/guild/LegionBasicInfoDataManager.h"

#include "net/session/NetSubsystem.h"

LegionBasicInfoDataManager::LegionBasicInfoDataManager()
    : Summaries([](const std::string& id) { NetSubsystem::Send(PROTO_ARMY_FRAME::TCM_ARMY_SID_ASK{.ArmyID = id}); }) {}

void LegionBasicInfoDataManager::ReceiveLegionList(const PROTO_ARMY_FRAME::TSM_ARMY_LIST& list) {
  for (const PROTO_ARMY_FRAME::TArmyInfo& one : list.List) {
    InfoOf(one.ID)->about = one;
    Answered(one.ID);
  }
}

void LegionBasicInfoDataManager::Meet(const PROTO_ARMY_ACTIVITY::TArmyInfo& guild) {
  PROTO_ARMY_FRAME::TArmyInfo& about = InfoOf(guild.ID)->about;
  about.Name = guild.Name;
  about.MasterID = guild.MasterID;
  about.Member = guild.Member;
}
