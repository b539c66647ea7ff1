#pragma once

#include "activities/centre/ActivityPages.h"
#include "activities/centre/ActivityRankPages.h"

#include <map>

// The pages of all types of events, for a screen whose layout has an `ActivityPageSet` (data/ui/activities):
//
//   ActivityPageSet mPages;
//
//   mPages.Load(*this);                                          // in LoadResource
//   if (const auto page = mPages.Of(event)) PushUIBase(page, Param(event.activity_id));
class ActivityPageSet {
public:
  // To add a page for another type: write its class and layout, and add a line to ActivityPageSet.ui and one here.
  void Load(Screen& screen) {
    using namespace PROTO_ACTIVITY;
    const Ref<ActivityPage> notice = screen.AddSubUI<ActivityNoticeLogic>("ActivityNoticeLogic");
    const Ref<ActivityPage> trades = screen.AddSubUI<ActivityExchangeLogic>("ActivityExchangeLogic");
    pages_ = {{EACTIVITY_ENERGY, screen.AddSubUI<ActivityGetEnergyLogic>("ActivityGetEnergyLogic")},
              {EACTIVITY_TASK, screen.AddSubUI<ActivityTaskLogic>("ActivityTaskLogic")},
              {EACTIVITY_BUY, trades},
              {EACTIVITY_EXCHANGE, trades},
              {EACTIVITY_NOTICE, notice},
              {EACTIVITY_SWITCH, notice},
              {EACTIVITY_LIBAOMA, screen.AddSubUI<ActivityRedeemCodeLogic>("ActivityRedeemCodeLogic")},
              {EACTIVITY_RANK, screen.AddSubUI<ActivityRankAwardLogic>("ActivityRankAwardLogic")},
              {EACTIVITY_LEGION, screen.AddSubUI<ActivityLegionUILogic>("ActivityLegionUILogic")}};
  }
  Ref<ActivityPage> Of(const ActivityDatas::Activity& event) const {  // null if this type has no page
    const auto found = pages_.find(event.activity_type);
    return found == pages_.end() ? nullptr : found->second;
  }

private:
  std::map<std::uint32_t, Ref<ActivityPage>> pages_;
};
