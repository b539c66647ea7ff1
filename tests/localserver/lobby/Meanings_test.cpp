/*
 * Feeds one Meanings object hand-made server messages, first correct and then wrong, and expects
 * failures whose text names the mistake.
 */
#include "tests/rig/Meanings.h"

#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/rows_vehicle.h"

#include <gtest/gtest-spi.h>

namespace {

using namespace PROTO_VEHICLE;

// The checks of all messages notice the usual mistakes.
TEST(Meanings, NoticeWrongValues) {
  // The path is relative, so the test must run from the directory that holds build/data/tables.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  static Meanings meanings;
  // A lambda without captures can use meanings because that is static.
  static const auto check = [](stVehicle vehicle) {
    meanings.Check(proto::Sender::Server,
                   NetProtocolManager::MessageOf(TSM_VEHICLE_ADD{.Vehicle = std::move(vehicle)}));
  };
  static const std::uint32_t id = std::uint32_t(GetMetaDataMap<StdVehicle>().front().id);
  check({.VehicleStdID = id, .Rank = 1, .DueTime = 86400});
  // EXPECT_NONFATAL_FAILURE wants exactly one failure with this text, so each message has a single
  // mistake. Here a date stands where a duration such as 86400 belongs.
  EXPECT_NONFATAL_FAILURE(check({.VehicleStdID = id, .Rank = 1, .DueTime = 1'700'086'400}), "isn't [seconds]");
  EXPECT_NONFATAL_FAILURE(check({.VehicleStdID = 3, .Rank = 1}), "VehicleStdID is 3, which isn't [StdVehicle]");
  EXPECT_NONFATAL_FAILURE(check({.VehicleStdID = id}), "Rank is 0, which isn't [from 1]");
}

TEST(Meanings, NoticeAListBeforeTheOneThatClearsIt) {
  static Meanings meanings;
  static const auto come = [](auto type, auto command) {
    meanings.Check(proto::Sender::Server, MessageObject::New(type, command));
  };
  using namespace PROTO_CMD_TYPE;
  come(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_BEGIN);
  come(CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_BEGIN);
  // Both lists have command type 17, so their order alone is the mistake.
  EXPECT_NONFATAL_FAILURE(come(CMD_TYPE_VEHICLE, SM_EQUIP_LIST_BEGIN), "17/50 came after 17/104");
}

}  // namespace
