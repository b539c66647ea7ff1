#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "state/social/people/Summaries.h"

#include <cstdint>
#include <string>

// What the player sees of another guild. Without a name it is unknown, or there is none of this id any more.
struct OtherLegionInfo {
  std::string LegionId;
  PROTO_ARMY_FRAME::TArmyInfo about{};
  std::int64_t timestamp = 0, sendTime = 0;  // see Summaries.h
};

// Summaries of guilds, by their ids:
//
// `changed` is called when the answer arrives
class LegionBasicInfoDataManager : public LoginDatas<LegionBasicInfoDataManager>, public Summaries<OtherLegionInfo> {
public:
  LegionBasicInfoDataManager();
  void ReceiveLegionList(const PROTO_ARMY_FRAME::TSM_ARMY_LIST& list);  // requested by any screen
  void Meet(const PROTO_ARMY_ACTIVITY::TArmyInfo& guild);  // a ranking contains this much: until its summary comes
};
