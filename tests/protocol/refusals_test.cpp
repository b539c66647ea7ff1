#include "protocol/refusals.h"

#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/tables.h"

#include <gtest/gtest.h>

// Other games show no refusal of the lobby's own.
TEST(Refusals, OfClaimedTasksAreThoseOfTheActivities) {
  const proto::Command& refusal = proto::RefusalOf(PROTO_CMD_TYPE::CMD_TYPE_TASKACTIVITY);
  EXPECT_EQ(refusal.type, PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY);
  EXPECT_EQ(refusal.command, PROTO_ACTIVITY::SM_ERROR);
}
