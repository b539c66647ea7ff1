// The way into a battle, as the server tells it: 102/7 he waits, 102/8 and 102/9 no longer, 102/10 there is one.
#include "battle/stage/ArenaEntry.h"
#include "core/stage/IStageEventProcessor.h"
#include "match/GamePlayType.h"
#include "match/MatchDatas.h"
#include "match/queue/QueueEvents.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"

using namespace PROTO_TEAM;

class MatchTimeUILogic;

namespace {

// How the wait screen is opened for a team of this mode; Null_Game: another screen waits.
GamePlayType WaitOf(std::uint32_t teamMode) {
  const auto* row = GetMetaData<StdTeamMode>(teamMode);
  switch (row ? EMatchMode(row->battle_mode) : EMatchMode()) {
    case EMatchMode::EMatchModeNormal:
    case EMatchMode::EMatchModeLadder:
    case EMatchMode::EMatchModePVPDefend:
    case EMatchMode::EMatchModeLegionWar: return GamePlayType::MorePlayer_Game;
    case EMatchMode::EMatchModeNormalScuffle: return GamePlayType::MeleeFight_Game;
    case EMatchMode::EMatchModeInfinite: return GamePlayType::EndLess_Game;
    default: return GamePlayType::Null_Game;
  }
}

void ReceiveMatchTeamMatchEnter(const MessageObject& Msg) {
  const auto answer = Msg.Rec<TSM_TEAM_MATCH_ENTER>();
  if (!answer) return;
  MatchDatas& match = MatchDatas::Ins();
  if (answer->Error == 0) {
    match.MatchTeamMatchUnitID = answer->MatchUnitID;
    match.MatchTeamCancel = answer->CanCancel;
  }
  QueueEvents::Ins().OnReceiveMatchTeamMatchEnter(*answer);
  if (answer->Error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer->Error);
  // Who is on the wait screen already has heard it there.
  if (const auto type = WaitOf(answer->TeamModeID); type != GamePlayType::Null_Game)
    UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, type);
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
