// The way into a battle, as the server tells it: 102/7 he waits, 102/8 and 102/9 no longer, 102/10 there is one.
#include "battle/stage/ArenaEntry.h"
#include "core/stage/IStageEventProcessor.h"
#include "match/MatchDatas.h"
#include "match/queue/QueueEvents.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "ui/UIHelper.h"

using namespace PROTO_TEAM;

namespace {

void ReceiveMatchTeamMatchEnter(const MessageObject& Msg) {
  const auto answer = Msg.Rec<TSM_TEAM_MATCH_ENTER>();
  if (!answer) return;
  MatchDatas& match = MatchDatas::Ins();
  if (answer->Error == 0) {
    match.MatchTeamMatchUnitID = answer->MatchUnitID;
    match.MatchTeamCancel = answer->CanCancel;
  }
  QueueEvents::Ins().OnReceiveMatchTeamMatchEnter(*answer);
  if (answer->Error != 0) UIHelper::ShowSvrReceiveErrorMsg(answer->Error);
}

void ReceiveMatchTeamFightStart(const MessageObject& Msg) {
  const auto fight = Msg.Rec<TSM_TEAM_FIGHT_START>();
  if (!fight) return;
  QueueEvents::Ins().OnReceiveMatchTeamFightStart(*fight);
  PROTO_MATCH::TSM_ROOM_FIGHT_START same{.battle_id = fight->battle_id, .check_code = fight->check_code};
  for (const TArenaAddress& at : fight->addresss)
    same.addresss.push_back({.address = at.address, .port = at.port, .Type = at.Type});
  ArenaEntry::ArenaFightStart(same);
}

template <class T> void PassOn(const MessageObject& Msg, const Callback<void(const T&)>& to) {
  if (const auto record = Msg.Rec<T>()) to(*record);
}

}  // namespace

std::span<const StageMessage> QueueMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_ENTER, ReceiveMatchTeamMatchEnter},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_CANCEL,
       [](const MessageObject& Msg) { PassOn(Msg, QueueEvents::Ins().OnReceiveMatchTeamMatchCancel); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_MATCH_LEAVE,
       [](const MessageObject& Msg) { PassOn(Msg, QueueEvents::Ins().OnReceiveMatchTeamMatchLeave); }},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIGHT_START, ReceiveMatchTeamFightStart},
      {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_FIGHT_END,
       [](const MessageObject&) { QueueEvents::Ins().OnReceiveMatchTeamFightEnd(); }},
  };
  return kMessages;
}
