/*
 * Reads and writes members of protocol records by field number instead of by name. Values travel
 * in a variant whose first alternative means that there is nothing to read, while records and
 * lists are handed out as references to the live data. A value of the wrong type throws, but an
 * unknown number doesn't.
 */
#include "protocol/access.h"

#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_ROOM_MAIN.h"

#include <gtest/gtest.h>

using namespace PROTO_FRAME_SyncAction;
using proto::GetValue;
using proto::SetValue;

TEST(Access, ReadsAndSetsByNumber) {
  SVector3 vector{.x = 1, .y = 2.5f, .z = 3};
  EXPECT_EQ(std::get<float>(GetValue(vector, 2)), 2.5f);
  SetValue(vector, 5.0f, 1);
  EXPECT_EQ(vector.x, 5);
  // Numbers count from 1, so these lie outside the three members; setting them must pass without
  // an exception.
  for (int number : {0, 4, -1}) {
    EXPECT_EQ(GetValue(vector, number).index(), 0u);
    SetValue(vector, 7.0f, number);
  }
  EXPECT_THROW(SetValue(vector, 5, 1), std::invalid_argument);
  EXPECT_THROW(SetValue(vector, nullptr, 1), std::invalid_argument);

  SPathMoveStopData stop;
  // The type must match exactly: the unsigned 7u is taken, the signed 7 below isn't.
  SetValue(stop, 7u, 3);
  EXPECT_EQ(stop.id, 7u);
  EXPECT_THROW(SetValue(stop, 7, 3), std::invalid_argument);
}

TEST(Access, ReachesRecordsBytesAndLists) {
  SCSyncExtendAction extend{.data = std::vector<std::uint8_t>{1, 2}};
  SetValue(extend, nullptr, 3);
  EXPECT_FALSE(extend.data.has_value());
  EXPECT_THROW(SetValue(extend, std::string("text"), 3), std::invalid_argument);

  CSNoAction none;
  EXPECT_EQ(GetValue(none, 2).index(), 0u);
  EXPECT_THROW(SetValue(none, SVector3{}, 2), std::invalid_argument);
  SetValue(none, SNoActionData{}, 2);
  EXPECT_EQ(std::get<proto::AnyRecord>(GetValue(none, 2)).As<SNoActionData>(), &*none.particulData);
  SetValue(none, nullptr, 2);
  EXPECT_FALSE(none.particulData);

  SPathMoveOpList list;
  // Setting a list appends one entry, so two calls leave two.
  for (int index : {4, 5}) SetValue(list, SPathMoveOpData{.index = index}, 1);
  EXPECT_THROW(SetValue(list, 5, 1), std::invalid_argument);
  ASSERT_EQ(list.oplist.size(), 2u);
  const auto live = std::get<proto::AnyList>(GetValue(list, 1));
  EXPECT_EQ(std::get<proto::AnyRecord>(live[1]).As<SPathMoveOpData>(), &list.oplist[1]);
}

TEST(Access, DescribesARecordOnOneLine) {
  PROTO_ROOM_MAIN::TCM_LOGIN login{.login_data = "我"};
  login.clt_param = {{.name = "a"}, {.name = "b", .value = ""}};
  EXPECT_EQ(proto::Describe(login), R"({login_data="我" clt_param=[{name="a"} {name="b" value=""}]})");
  PROTO_ROOM_MAIN::TSM_LOGIN answer{.Error = PROTO_ROOM_MAIN::EInsideLoginError_Timeout};
  EXPECT_EQ(proto::Describe(answer), "{Error=EInsideLoginError_Timeout}");
}
