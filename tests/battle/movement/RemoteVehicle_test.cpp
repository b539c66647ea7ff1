// A vehicle as another client sees it: its messages arrive late, but it must neither jump nor go astray.
#include "battle/actions/ActionCatalogue.h"
#include "battle/actions/MovementActions.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "core/util/Geometry.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tests/battle/Driving.h"

#include <cmath>
#include <ostream>
#include <utility>

using engine::Vec3;
using enum ControlEvent;

namespace {

constexpr int kFrames = 240;

struct Ride {
  const char* name;
  bool hills = false, wall = false, tank = false, push = false;
  int victim = 1;  // id of the vehicle whose path is compared
  int dies = 0;    // game frame in which it is destroyed
  int cliff = 0;   // metres to a cliff; 0: there is none
  // How much less exact it may be: what happens between two vehicles is known late.
  float loose = 1;
  friend void PrintTo(const Ride& ride, std::ostream* out) { *out << ride.name; }
};

struct Sent {
  int frame;
  MessageObject message;
};
using Way = std::vector<Vec3>;  // the position in each game frame

struct World : Driving {
  float jump = 0;  // the largest distance that the visible vehicle moved in one picture
  void TestBody() override {}
  explicit World(const Ride& ride) {
    Ground([&](float x, float z) {
      if (ride.cliff) return z < float(ride.cliff) ? 40.f : 10.f;
      return ride.hills ? 12 + 3 * std::sin(x / 15) + 2 * std::sin(z / 9) : 10;
    });
    if (ride.wall) Block({3, 12, 60}, {2, 8, 90});
    LockStepSettings::Ins().runtime = [](int, int) { return 45; };  // game frames of 50 ms
  }
  // Another player's vehicle, which their client drives.
  Ref<VehicleBase> Others(Vec3 at, float heading = 0) {
    mine = 9;
    computesOthers = false;
    Vehicle(mine, {-60, at.y, -60});
    return Vehicle(1, at, heading);
  }
  // Drives for all game frames, and returns where the ride's `victim` was in each.
  Way Run(const Ride& ride, const std::function<void(int frame)>& step) {
    MoveSettings::Ins().s_bUsePush = ride.push;
    for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
      vehicle->GetActorProperty()->SetActorProperty(ActPropDef::OwnerMass, 30000);
      vehicle->GetActorProperty()->SetActorProperty(ActPropDef::PushPower, 40000);
    }
    Way way;
    const auto tank = arena->GetVehicle(ride.victim);
    Vec3 shown = tank->GetPosition();
    Begin();
    MoveSettings::Ins().s_bUseMutiplyGear = false;  // the default at the start of battles
    LockStepSettings::Ins().onGameFrame = [&] {
      way.push_back(Place(tank));
      step(LockStepManager::Instance().GameTurn());
    };
    while (way.size() < kFrames) {
      Step(0.02);
      jump = std::max(jump, GameUtil::DistanceWithoutY(std::exchange(shown, tank->GetPosition()), tank->GetPosition()));
      if (ride.dies && !tank->IsDie() && LockStepManager::Instance().GameTurn() >= ride.dies) tank->OnDie(1, false, 0);
    }
    LockStepSettings::Ins().onGameFrame = {};
    way.resize(kFrames);
    return way;
  }
};

// The player's own client. Its messages are written to `sent`.
Way Drive(const Ride& ride, std::vector<Sent>& sent) {
  World world(ride);
  const auto tank = world.Vehicle(1, {0, 12, 0}, ride.wall ? 5 : 0);
  if (ride.tank) world.Vehicle(2, {0, 10, 30}, 30);
  NetTap::Ins().sent = [&](SocketType, const MessageObject& message) {
    sent.push_back({LockStepManager::Instance().GameTurn(), message});
  };
  Way way = world.Run(ride, [&](int frame) {
    if (frame == 10) Driving::Order(tank, ForwardBegin);
    if (frame == 90 && !ride.wall) Driving::Order(tank, RightBegin);
    if (frame == 110 && !ride.wall) Driving::Order(tank, RightEnd);
    if (frame == 180) Driving::Order(tank, ForwardEnd);
  });
  NetTap::Ins().sent = {};
  return way;
}

// Vehicle 2 pushes vehicle 1 in this game frame.
void PushTank(int frame) {
  auto push = std::make_shared<SyncPushAction>(1, 2000, 2, 0, 0);
  push->GameTurn = frame;
  LockStepManager::Instance().ApplyAction(push, 2, 0);
}

void Bump(const Ref<VehicleBase>& tank) {
  const auto& moving = *FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(*tank);
  auto bump = std::make_shared<SyncCollisionAction>();
  bump->m_iGuid = tank->GetVehicleID();
  bump->GameTurn = LockStepManager::Instance().GameTurn();
  bump->m_vSyncPos = Driving::Place(tank) + Vec3{6, 0, 0};
  bump->m_bLastCollision = true;
  bump->m_iCurOrderList = moving.GetOrderList();
  bump->m_iCurDirList = moving.GetDirList();
  bump->m_iCurStatList = moving.GetStatList();
  LockStepManager::Instance().ApplyAction(bump, bump->m_iGuid, 0);
}

// The server tells where vehicle 1 was when this game frame began, and its orders.
void Tell(int frame, ControlEvent move, ControlEvent turn) {
  MoveAndRotLogicParam told{.pos = {0, 12, 0}};
  told.move.next = Num(move);
  told.rot.next = Num(turn);
  auto snapshot = std::make_shared<SnapshotMoveAndRotAction>();
  snapshot->m_iGuid = 1;
  snapshot->GameTurn = frame;
  snapshot->m_abSnapshotData = told.Serialize();
  LockStepManager::Instance().ApplyAction(snapshot, 1, 0);
}

// Another client, which receives everything `late` game frames later.
struct Seen : Way {
  float jump = 0;
};
// `bumped`: game frame in which it bumps into something that only this client sees there; 0: never.
Seen Watch(const Ride& ride, const std::vector<Sent>& sent, int late, int bumped = 0) {
  World world(ride);
  world.Others({0, 12, 0}, ride.wall ? 5 : 0);
  if (ride.tank) world.Vehicle(2, {0, 10, 30}, 30);
  auto next = sent.begin();
  // The server reports the destruction before the player's client can report where the wreck is.
  const Ref<VehicleBase> victim = world.arena->GetVehicle(ride.victim);
  Ride seen = ride;
  seen.dies = 0;
  Way way = world.Run(seen, [&](int frame) {
    if (ride.dies && frame == ride.dies + late) victim->OnDie(1, false, 0);
    if (bumped && frame == bumped) Bump(victim);
    for (; next != sent.end() && next->frame + late <= frame; ++next)
      if (auto action = ReadAction(next->message))
        if (action->guid == 1 || action->guid == 2)
          LockStepManager::Instance().ApplyAction(action->action, action->guid, action->turn);
  });
  return {std::move(way), world.jump};
}

struct RemoteVehicle : testing::TestWithParam<Ride> {};

}  // namespace

TEST_P(RemoteVehicle, FollowsThePlayersOwnVehicle) {
  std::vector<Sent> sent;
  const Way truth = Drive(GetParam(), sent);
  float fastest = 0;
  for (int i = 1; i < kFrames; ++i) fastest = std::max(fastest, GameUtil::DistanceWithoutY(truth[i], truth[i - 1]));
  // latency in game frames; largest deviation in metres
  const std::pair<int, float> lines[] = {{0, 0.1f}, {3, 0.5f}, {8, 1.5f}};
  for (const auto& [late, most] : lines) {
    const Seen seen = Watch(GetParam(), sent, late);
    float away = 0, hop = 0;
    for (int i = 1; i < kFrames; ++i) {
      away = std::max(away, GameUtil::DistanceWithoutY(seen[i], truth[i]));
      hop = std::max(hop, GameUtil::DistanceWithoutY(seen[i], seen[i - 1]));
    }
    EXPECT_LT(away, most * GetParam().loose) << late << " late";
    EXPECT_LT(hop, fastest * 1.3f * GetParam().loose) << late << " late";
    EXPECT_LT(seen.jump, fastest * 1.3f) << late << " late";
    EXPECT_LT(GameUtil::DistanceWithoutY(seen.back(), truth.back()), 0.01f) << "at rest, " << late << " late";
  }
}
INSTANTIATE_TEST_SUITE_P(, RemoteVehicle,
                         testing::Values(Ride{"Hills", true, false, false, true},
                                         Ride{"HillsWithoutPushing", true, false, false, false},
                                         Ride{.name = "PushesATank", .tank = true, .push = true, .loose = 4},
                                         Ride{"AlongAWall", false, true, false, false},
                                         Ride{"AlongAWallPushing", false, true, false, true}),
                         [](const auto& ride) { return ride.param.name; });

TEST(AstrayVehicle, ReturnsToWhereItsPlayerHasIt) {
  const Ride ride{.name = ""};
  std::vector<Sent> sent;
  const Way truth = Drive(ride, sent);
  const Seen seen = Watch(ride, sent, 3, 60);
  int astray = 0;
  for (int i = 0; i < kFrames; ++i) astray += GameUtil::DistanceWithoutY(seen[i], truth[i]) > 1;
  EXPECT_GT(astray, 0) << "nothing has moved it";
  EXPECT_LT(astray, 15);
}

// A push that arrives late moves the player's tank from now on; frames that are over don't run again.
TEST(LatePush, DoesntThrowThePlayersTankForward) {
  const Ride ride{.name = "", .push = true};
  World world(ride);
  const auto tank = world.Vehicle(1, {0, 12, 0});
  world.Vehicle(2, {0, 12, -60});
  const Way way = world.Run(ride, [&](int frame) {
    if (frame == 10) Driving::Order(tank, ForwardBegin);
    if (frame == 100) PushTank(frame - 20);
  });
  float fastest = 0, hop = 0;
  for (int i = 1; i < kFrames; ++i) {
    float& most = i < 95 ? fastest : hop;
    most = std::max(most, GameUtil::DistanceWithoutY(way[i], way[i - 1]));
  }
  EXPECT_LT(hop, fastest * 3);
}

TEST(LatePush, DoesntActInEarlierFramesThatRunAgain) {
  const Ride ride{.name = "", .push = true};
  World world(ride);
  const auto tank = world.Vehicle(1, {0, 12, 0});
  tank->GetActorProperty()->SetActorProperty(ActPropDef::OwnerMass, 1000);
  PushImpluseInfo push;
  push.m_iPredectTurnID = 100;
  push.m_iPushPower = 8000;
  push.m_iPushAngle = 0;
  push.m_iPusherID = 2;
  ASSERT_TRUE(tank->AddPushImpluse(push));
  EXPECT_EQ(tank->GetPushImpluseDist(95), Vec3());
  EXPECT_GT(Length(tank->GetPushImpluseDist(101)), 0);
}

// The frames since the push run again, but the other vehicle touches it now.
TEST(LatePush, DoesntRepeatAContact) {
  const Ride ride{.name = "", .push = true};
  constexpr int kTouches = 40;
  constexpr float kDepth = 2;
  for (const int late : {1, 3, 8}) {
    World world(ride);
    world.Others({0, 10, 0});
    const auto pusher = world.Vehicle(2, {0, 10, -60});
    const Way way = world.Run(ride, [&](int frame) {
      if (frame != kTouches) return;
      PushTank(frame - late);  // acts in the next frame
      LockStepManager::AddLogicOwnerBePushedInfo(
          1, {.Normal = engine::kForward, .PenDis = kDepth, .Col = pusher->GetBodyCollider(), .GameTurn = frame + 1});
    });
    EXPECT_NEAR(way.back().z, kDepth, 0.1f) << late << " late";
  }
}

// The frame in which the push arrives runs again. The player's own vehicle may land in it.
TEST(LatePush, SavesNobodyFromAFall) {
  const Ride ride{.name = "", .push = true, .cliff = 30};
  const auto falls = [&ride](int pushed, int& landed) {
    World world(ride);
    const auto tank = world.Vehicle(1, {0, 40, 0});
    world.Vehicle(2, {0, 40, -60});
    int sent = 0;
    NetTap::Ins().sent = [&](SocketType, const MessageObject& message) {
      if (!message.Rec<PROTO_ARENA_LOGIC::TCM_FALL>()) return;
      ++sent;
      landed = LockStepManager::Instance().GameTurn();
    };
    world.Run(ride, [&](int frame) {
      if (frame == 10) Driving::Order(tank, ForwardBegin);
      if (frame == pushed) PushTank(frame);
    });
    NetTap::Ins().sent = {};
    return sent;
  };
  int usual = 0, landed = 0;
  ASSERT_EQ(falls(0, usual), 1);
  for (int pushed = usual - 4; pushed <= usual + 1; ++pushed) EXPECT_EQ(falls(pushed, landed), 1) << pushed - usual;
}

// The game that drives a vehicle reports where the push ends, and runs this report itself.
TEST(ForcedStop, HoldsWhenAPushEnds) {
  const Ride ride{.name = "", .push = true};
  const Vec3 home{60, 10, 60};
  for (const int mine : {1, 2})  // vehicle 1 is the player's, or a computer player's
    for (int stopped = 50; stopped < 60; ++stopped) {
      World world(ride);
      world.mine = mine;
      world.Vehicle(1, {0, 10, 0});
      world.Vehicle(2, {0, 10, -60});
      const Way way = world.Run(ride, [&](int frame) {
        if (frame == 40) PushTank(frame);
        if (frame != stopped) return;
        auto stop = std::make_shared<SyncLocationFrameAction>(
            1, home, SyncLocationFrameAction::SyncLocationSource::ServerForceStop, 0, false);
        stop->GameTurn = frame + 2;
        LockStepManager::Instance().ApplyAction(stop, 1, 0);
      });
      EXPECT_LT(GameUtil::DistanceWithoutY(way.back(), home), 5) << stopped << ", the player drives " << mine;
    }
}

TEST(LateOrder, DoesntPullDownAVehicleInTheAir) {
  const Ride ride{.name = "", .cliff = 30};
  const auto heights = [&ride](bool late) {
    World world(ride);
    const auto tank = world.Others({0, 40, 0});
    std::vector<float> heights;
    world.Run(ride, [&](int frame) {
      const auto order = [&](ControlEvent event, int at) {
        auto action = std::make_shared<MoveAndRotAction>(1, Num(event));
        action->GameTurn = at;
        LockStepManager::Instance().ApplyAction(action, 1, 0);
      };
      if (frame == 10) order(ForwardBegin, frame);
      if (late && tank->IsInAir()) order(frame % 2 ? ShiftLeftBegin : ShiftLeftEnd, frame - 6);  // tanks can't slide
      heights.push_back(tank->Logic().pose.position.y);
    });
    return heights;
  };
  const std::vector<float> usual = heights(false), late = heights(true);
  for (std::size_t i = 0; i < kFrames; ++i) ASSERT_NEAR(late[i], usual[i], 0.1f) << "frame " << i;
}

// On slow lines, the last orders arrive after the vehicle's destruction.
TEST(LateOrder, DoesntDriveAWreck) {
  World world({});
  const auto tank = world.Others({0, 12, 0});
  const Way way = world.Run({}, [&](int frame) {
    if (frame == 20) tank->OnDie(1, false, 0);
    if (frame != 25) return;
    auto order = std::make_shared<MoveAndRotAction>(1, GetOrderEvt(5, ForwardBegin));
    order->GameTurn = 19;
    LockStepManager::Instance().ApplyAction(order, 1, 0);
  });
  EXPECT_LT(GameUtil::DistanceWithoutY(way.back(), way.front()), 0.1f);
}

// Sounds, wheels and rotors follow the orders that a vehicle carries out. Who has just returned only knows them from
// the server.
TEST(Snapshot, TellsTheOrdersOfAVehicle) {
  World world({});
  const auto tank = world.Others({0, 12, 0});
  world.Run({}, [&](int frame) {
    if (frame == 20) Tell(frame, ForwardBegin, LeftBegin);
    if (frame == 24) {
      EXPECT_TRUE(tank->IsMoveForward());
      EXPECT_TRUE(tank->IsTurningLeft());
      Tell(frame, ForwardBegin, None);
    }
    if (frame == 28) {
      EXPECT_TRUE(tank->IsMoveForward());
      EXPECT_FALSE(tank->IsTurningLeft());
    }
  });
}

// Its game reports both in the same game frame. Others saw vehicles twitch that pushed each other.
TEST(Snapshot, IsOlderThanACollisionOfItsFrame) {
  World world({});
  const auto tank = world.Others({0, 12, 0});
  const Way way = world.Run({}, [&](int frame) {
    if (frame == 20) Tell(frame, None, None);
    if (frame != 30) return;
    Bump(tank);
    Tell(frame, None, None);
  });
  EXPECT_NEAR(way.back().x, 6, 0.1f);
}

struct Wreck : testing::TestWithParam<Ride> {};

TEST_P(Wreck, LiesAtTheSamePlaceForAll) {
  std::vector<Sent> sent;
  const Way truth = Drive(GetParam(), sent);
  const Vec3 died = truth[std::size_t(GetParam().dies) - 8];  // approximately
  EXPECT_GT(Distance(truth.back(), died), 0.5f) << "it stops dead";
  for (const int late : {0, 3, 8}) {
    const Way seen = Watch(GetParam(), sent, late);
    EXPECT_LT(GameUtil::DistanceWithoutY(seen.back(), truth.back()), 0.01f) << late << " late";
    EXPECT_NEAR(seen.back().y, truth.back().y, 0.1f) << late << " late";
  }
}
INSTANTIATE_TEST_SUITE_P(, Wreck,
                         testing::Values(Ride{.name = "AtFullSpeed", .dies = 85},
                                         Ride{.name = "InTheAir", .dies = 75, .cliff = 30},
                                         Ride{.name = "Pushed", .tank = true, .push = true, .victim = 2, .dies = 75}),
                         [](const auto& ride) { return ride.param.name; });
