/*
 * Sends records through SerializeMessageObject and back through DeserializeMessageObject, and
 * checks what each refuses. A registry ties a pair of type and command to a record type: MessageOf
 * finds the pair by record, receiving finds the record by pair. It must be filled before messages
 * are built or decoded. Refusals show as empty results, missing records or reports, while
 * MessageOf throws for a record without a command.
 */
#include "net/codec/NetProtocolManager.h"

#include "base/Guard.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_GASHAPON.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_TITLE.h"
#include "protocol/PROTO_VEHICLE.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using namespace NetProtocolManager;
using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> sReports;

class NetProtocolManagerTest : public testing::Test {
protected:
  NetProtocolManagerTest() {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
    sReports.clear();
    // The callback captures nothing and therefore collects into the namespace-level sReports.
    // Context and text are joined, so one HasSubstr can match either; the destructor takes the
    // callback off again.
    SetExceptionReport([](std::string_view context, std::string_view what) {
      sReports.push_back(std::string(context) + "\n" + std::string(what));
    });
  }
  ~NetProtocolManagerTest() override { SetExceptionReport(nullptr); }

  // The message that the receiver decodes from a package.
  static std::optional<MessageObject> Receive(SerializeResult package, Sender sender) {
    if (package.size() < 4) return std::nullopt;
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
    EXPECT_EQ(head.usLen, package.size());
    return DeserializeMessageObject(head, package.subspan(4), sender);
  }
};

}  // namespace

TEST_F(NetProtocolManagerTest, CarriesRecordsInBothDirections) {
  const auto request =
      SerializeMessageObject(MessageOf(PROTO_ROLE::TCM_CHANGE_ROLENAME{.RoleName = std::string(98, 'a')}));
  // Length 104, low byte first: 4 bytes of head, 2 of key and length, 98 of name. Then come type
  // 11 and command 3.
  EXPECT_THAT(request.first(4), ElementsAre(0x68, 0x00, 0x0B, 0x03));
  const auto asked = Receive(request, Sender::Client);
  ASSERT_TRUE(asked && asked->Rec<PROTO_ROLE::TCM_CHANGE_ROLENAME>());
  EXPECT_EQ(asked->Rec<PROTO_ROLE::TCM_CHANGE_ROLENAME>()->RoleName, std::string(98, 'a'));
  EXPECT_FALSE(asked->Rec<PROTO_ROLE::TCM_CREATE_ROLE>());

  const auto answer = SerializeMessageObject(MessageOf(PROTO_VEHICLE::TSM_VEHICLE_ERROR{.error = 5}), Sender::Server);
  const auto got = Receive(answer, Sender::Server);
  ASSERT_TRUE(got && got->Rec<PROTO_VEHICLE::TSM_VEHICLE_ERROR>());
  EXPECT_EQ(got->CmdType, 17u);
  EXPECT_EQ(got->Cmd, 255u);
  EXPECT_EQ(got->Rec<PROTO_VEHICLE::TSM_VEHICLE_ERROR>()->error, 5u);
}

TEST_F(NetProtocolManagerTest, KnowsWhatEachCommandCarries) {
  EXPECT_THAT(SerializeMessageObject(MessageObject::New(10, 2)), ElementsAre(4, 0, 10, 2))
      << "a message without a body";
  // Type 11 with command 3 belongs to TCM_CHANGE_ROLENAME, so nothing goes out under it without
  // that record. These refusals make no report, as the end of the test checks.
  EXPECT_TRUE(SerializeMessageObject(MessageObject::New(11, 3)).empty()) << "the record is missing";
  EXPECT_TRUE(SerializeMessageObject(MessageObject::New(11, 3, PROTO_ROLE::TCM_CREATE_ROLE{})).empty())
      << "a wrong record";
  EXPECT_TRUE(SerializeMessageObject(MessageObject::New(25, 5, PROTO_ACTIVITY::TCM_ACTIVITY_TASK_GETREWARD{})).empty())
      << "an unregistered command";
  EXPECT_EQ(MessageOf(PROTO_ACTIVITY::TCM_ACTIVITY_TASK_GETREWARD{}).CmdType, 27u);
  EXPECT_THROW(MessageOf(PROTO_ROOM_MAIN::TCltParam{}), std::logic_error);

  for (int command : {2, 4}) {  // two commands with the same record
    const auto message = DeserializeMessageObject(68, std::uint8_t(command), {});
    ASSERT_TRUE(message);
    // The command has to come from the package, since the record type alone can't tell 2 from 4.
    EXPECT_EQ(message->Cmd, std::uint32_t(command));
    EXPECT_TRUE(message->Rec<PROTO_GASHAPON::TSM_GASHAPON_INFO>());
  }
  const std::uint8_t ignored[]{1, 2, 3};
  const auto begin = DeserializeMessageObject(10, 4, ignored);
  EXPECT_TRUE(begin && !begin->Obj) << "the body is ignored";
  EXPECT_FALSE(DeserializeMessageObject(0, 1, {})) << "gateway messages aren't decoded here";
  EXPECT_TRUE(sReports.empty());
}

TEST_F(NetProtocolManagerTest, SendsAnEmptyBodyOnlyFromTheServer) {
  // A record with only default values encodes to no bytes. From a client that is refused and
  // reported; from the server it goes out as a bare head of 4 bytes.
  EXPECT_TRUE(SerializeMessageObject(MessageOf(PROTO_TITLE::TCM_TITLE_EQUIP{})).empty());
  EXPECT_THAT(sReports, ElementsAre(HasSubstr("TCM_TITLE_EQUIP")));
  const auto list = SerializeMessageObject(MessageOf(PROTO_VEHICLE::TSM_VEHICLE_USEING{}), Sender::Server);
  ASSERT_EQ(list.size(), 4u);
  const auto message = Receive(list, Sender::Server);
  ASSERT_TRUE(message && message->Rec<PROTO_VEHICLE::TSM_VEHICLE_USEING>())
      << "an empty list must still reach the handler";
  EXPECT_TRUE(message->Rec<PROTO_VEHICLE::TSM_VEHICLE_USEING>()->VehicleID.empty());
}

// The place is type times 255 plus command: 152 times 255 plus 43 is 38803. So 17, 255 and 18, 0
// both land on 4590, and a record registered for the first is decoded for the second. The message
// still keeps the pair it was received with.
TEST_F(NetProtocolManagerTest, LastRegistrationHoldsAndTwoPairsShareTheirPlace) {
  EXPECT_EQ(GetUniqueId(152, 43), 38803);
  AddRcvProtocol<PROTO_ROOM_MAIN::TSM_WAIT>(17, 255);
  const std::uint8_t body[]{8, 3};
  auto message = DeserializeMessageObject(18, 0, body);
  ASSERT_TRUE(message && message->Rec<PROTO_ROOM_MAIN::TSM_WAIT>());
  EXPECT_EQ(message->CmdType, 18u);
  EXPECT_EQ(message->Cmd, 0u);
}

TEST_F(NetProtocolManagerTest, ReportsBrokenBodiesAndTooLongOnes) {
  // The body stops after the key 16, whose value is missing. A message still comes back, but
  // without a record, so Obj needs a check before use.
  const std::uint8_t cut[]{8, 3, 16};
  const auto message = DeserializeMessageObject(10, 3, cut);
  EXPECT_TRUE(message && !message->Obj);
  EXPECT_THAT(sReports,
              ElementsAre(HasSubstr("[PROTO ERROR] SerializeUtil.Deserialize<T> Failed --- PROTO_ROOM_MAIN.TSM_WAIT")));

  // Key and length take four of the 65,535 bytes.
  EXPECT_EQ(SerializeMessageObject(MessageOf(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = std::string(65527, 'a')})).size(),
            65535u);
  // One more letter makes 65,536 bytes, more than the 16-bit length in the head can hold.
  EXPECT_TRUE(
      SerializeMessageObject(MessageOf(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = std::string(65528, 'a')})).empty());
  EXPECT_EQ(sReports.size(), 2u);
}
