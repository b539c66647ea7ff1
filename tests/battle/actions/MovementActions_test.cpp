/*
 * Checks the actions that carry positions, pushes, collisions and settings between clients. One
 * test sends them through encoding and decoding, another runs position syncs against the limits of
 * each source, and the rest feed in values and names that must be refused. PlacedVehicle replaces
 * the physical vehicle in the position test, so that a sync shows up as a plain change of two
 * fields.
 */
#include "battle/actions/MovementActions.h"

#include "battle/actions/ActionCatalogue.h"
#include "battle/actions/ControlActions.h"
#include "battle/lockstep/MoveSettings.h"
#include "protocol/codec.h"
#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

#include <limits>

using namespace PROTO_FRAME_SyncAction;
using enum SyncLocationFrameAction::SyncLocationSource;

namespace {

// Sends an action as this client does, reads it as another client does, and compares it with what that one would send.
template <class Server, class Client, class A> void ExpectTheSameAtOthers(const A& action) {
  // Comparing what both sides would send, rather than their fields, allows a value to be rounded
  // once on its way but not to change again when it is passed on. Both calls use the same
  // argument, so it can't cause a difference.
  const auto bytes = [](const A& sent) {
    std::uint8_t buffer[512];
    const auto encoded = proto::Encode(Client::kRecord, sent.GetSerializeData(9).template Rec<Client>().get(), buffer);
    EXPECT_EQ(encoded.error, "");
    return Bytes(encoded.bytes.begin(), encoded.bytes.end());
  };
  Server relayed;
  // The bytes of the client's record are read as the server's record, so this also fails if the
  // two lay out their fields differently.
  ASSERT_EQ(proto::Decode(Server::kRecord, &relayed, bytes(action)), "");
  A arrived;
  ASSERT_TRUE(arrived.InitFromData(relayed));
  EXPECT_EQ(bytes(arrived), bytes(action));
  EXPECT_EQ(arrived.GameTurn, action.GameTurn);
}

// A vehicle that has only a position and a heading.
struct PlacedVehicle : TestVehicle {
  using TestVehicle::TestVehicle;
  engine::Vec3 place;
  float heading = 10;
  int relived = 0;
  engine::Vec3 GetFrameLogicOwnerParamV(FrameParam param) override {
    return param == FrameParam::Location ? place : engine::Vec3();
  }
  void SetFrameLogicOwnerParamV(FrameParam, engine::Vec3 v) override { place = v; }
  float GetFrameLogicOwnerParamF(FrameParam) override { return heading; }
  void SetFrameLogicOwnerParamF(FrameParam, float v) override { heading = v; }
  int GetFrameLogicOwnerParamI(FrameParam param) override {
    return param == FrameParam::LastReliveGameTurn ? relived : 0;
  }
  engine::Vec3 push;
  // The same push is returned for any argument; a case without a push leaves it at its default.
  engine::Vec3 GetPushImpluseDist(int) override { return push; }
};

}  // namespace

TEST(MovementActions, ArriveUnchangedAtOtherClients) {
  TestBattle battle;
  ExpectTheSameAtOthers<SCSyncLOcationAction, CSSyncLocationAction>(
      SyncLocationFrameAction(3, {1.5f, -2, 3}, CollidePush, 12.5f, false));
  ExpectTheSameAtOthers<SCSyncPushAction, CSSyncPushAction>(SyncPushAction(3, 40, 5, 270, -300));
  ExpectTheSameAtOthers<SCFireRotAction, CSFireRotAction>(FireRotAction(3, 12.3456f, -7, 20));
  ExpectTheSameAtOthers<SCChangeControlTypeAction, CSChangeControlTypeAction>(ChangeControlTypeAction(3, 1));
  SyncCollisionAction collision;
  collision.m_vHitNormal = {0, 1, 0};
  collision.m_bLastCollision = true;
  collision.m_iCurStatList = 0x30201;
  collision.GameTurn = 12;
  ExpectTheSameAtOthers<SCCollideSyncAction, CSCollideSyncAction>(collision);
  SyncMoveStateAction report;
  report.m_iSyncTurn = 17;
  report.m_fRotSpeed = -90000;
  ExpectTheSameAtOthers<SCSyncMoveStateAction, CSSyncMoveStateAction>(report);
}

TEST(SyncLocationFrameAction, MovesAVehicleByItsSourcesRules) {
  // The vehicle starts at the origin with a heading of 10. The distance is along x, and the turn
  // is added to that heading.
  struct Case {
    SyncLocationFrameAction::SyncLocationSource source;
    float distance, turn;
    int afterRelive;
    bool pushed, moves, turns;
  };
  // The rows sit on both sides of each limit. For CollidePush the distance and the turn must both
  // reach 5, so 4.9 metres with 30 degrees changes nothing. For MoveAndRot during a push, a
  // distance below 8 leaves the position alone but still takes the heading.
  const Case cases[] = {
      {MoveAndRot, 50, 30, 100, false, true, true},
      {MoveAndRot, 7.9f, 30, 100, true, false, true},  // a push will move it there
      {MoveAndRot, 8, 30, 100, true, true, true},
      {CollidePush, 4.9f, 30, 100, false, false, false},
      {CollidePush, 5, 4.99f, 100, false, false, false},
      {CollidePush, 5, 5, 100, false, true, true},
      {CollidePush, 50, 30, 19, false, false, false},
      {CollidePush, 50, 30, 20, false, true, true},
      {ServerForceStop, 1, -11, 0, false, true, false},  // a negative angle keeps the heading
  };
  for (const Case& c : cases) {
    // A new battle for each case keeps positions and turn counters from carrying over.
    TestBattle battle;
    // Set after the battle has made its own vehicle, so vehicle 1 stays a TestVehicle and just
    // vehicle 2 is placed.
    VehicleClasses::Ins().make[EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<PlacedVehicle>(made);
    };
    auto* vehicle = dynamic_cast<PlacedVehicle*>(battle.Vehicle(2).get());
    MoveSettings::Ins().s_bUsePush = c.pushed;
    if (c.pushed) vehicle->push = {1, 0, 0};
    battle.Engine().SetGameTurn(1000);
    // The turn of the relive counts as the first one: 20 gives 981 at turn 1000 and is accepted,
    // while 19 gives 982 and is still too early.
    vehicle->relived = 1001 - c.afterRelive;
    // In the last case the angle is 10 - 11 = -1, which is negative and so leaves the heading at
    // 10.
    SyncLocationFrameAction(2, {c.distance, 0, 0}, c.source, 10 + c.turn, false).ProcessAction(0);
    EXPECT_EQ(vehicle->place.x > 0, c.moves) << Num(c.source) << " " << c.distance << " " << c.turn;
    EXPECT_EQ(vehicle->heading != 10, c.turns) << Num(c.source) << " " << c.distance << " " << c.turn;
  }
}

// Other clients may send anything.
TEST(MovementActions, ImpossibleValuesAreRejected) {
  TestBattle battle;
  // Sends the values through ReadAction, where a refused record gives no action at all.
  const auto collision = [](float x, float speed) {
    SCCollideSyncAction record;
    record.particulData.Make().syncPos.Make().x = x;
    record.particulData.Make().moveSpeed = speed;
    return ReadAction(NetProtocolManager::MessageOf(std::move(record))).has_value();
  };
  constexpr float kNone = std::numeric_limits<float>::quiet_NaN(), kInfinite = std::numeric_limits<float>::infinity();
  EXPECT_TRUE(collision(300, 20));
  EXPECT_FALSE(collision(kNone, 20));
  // A finite number can be refused too, so testing for NaN and infinity alone wouldn't be enough.
  EXPECT_FALSE(collision(1e30f, 20));
  EXPECT_FALSE(collision(300, kInfinite));

  const int before = battle.Engine().NewFrameLength;
  // Covers zero, a negative length, and lengths far too short and far too long; none may replace
  // the current one.
  for (const int length : {0, 1, -50, 1 << 30}) {
    SyncFrameLengthAction action;
    action.m_iNewFrameLength = length;
    action.ProcessAction(0);
    EXPECT_EQ(battle.Engine().NewFrameLength, before) << length;
  }
}

TEST(MovementActions, OnlyNoActionIsReadByItsName) {
  TestBattle battle;
  // Puts the text into the record as raw bytes, with player 2 and turn 7 around it, which the
  // result must carry along.
  const auto read = [](std::string_view action) {
    SCFrameAction record;
    record.action.Make() = {.player_guid = 2,
                            .lock_step_turnID = 7,
                            .detail_data = std::vector<std::uint8_t>(action.begin(), action.end())};
    return ReadAction(NetProtocolManager::MessageOf(std::move(record)));
  };
  const auto empty = read("NoAction RuntimeAverage=20 NetworkAverage=3");
  ASSERT_TRUE(empty);
  EXPECT_EQ(std::tuple(empty->guid, empty->turn, empty->action->RuntimeAverage, empty->action->NetworkAverage),
            std::tuple(2, 7, 20, 3));
  // Keeps messages about the refused actions out of the test output; the captured text is thrown
  // away.
  testing::internal::CaptureStderr();
  // Besides another action's name and an empty text, a value that isn't a number and a field given
  // twice are refused.
  for (const char* other : {"SkillCastAction", "", "NoAction RuntimeAverage=x", "NoAction GameTurn=1 GameTurn=2"})
    EXPECT_FALSE(read(other)) << other;
  testing::internal::GetCapturedStderr();
}
