/*
 * Plays battles between simulated clients on a clock that the tests move, and checks what the
 * server relays, corrects, refuses and scores. A test typically starts a battle, sends messages as
 * one player, lets some time pass, and then looks at what the others have received or at the
 * server's own seats. Movement comes as orders, reports and stops, each stamped with a frame; 20
 * frames make a second, and four make a turn. Many tests change that stamp, to act like a slow
 * line or a modified game.
 */
#include "localserver/battle/Battle.h"

#include "localserver/battle/ActionHash.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Score.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

#include <functional>
#include <limits>
#include <map>
#include <set>
#include <vector>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;

namespace {

// Stamps the order relative to the current frame, by default one frame ahead. A negative stamp
// makes it old: -41 means that it was given about two seconds ago.
CSMoveAndRotAction Order(TestBattle& test, int id, int stamp = 1) {
  CSMoveAndRotAction order;
  order.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = test.battle->Frame() / 4 + 2};
  order.particulData.Make() = {.predictGameTurn = test.battle->Frame() + stamp, .order = 5};
  return order;
}

// A report that the vehicle is at this x at the current frame. The other coordinates are those
// that the server has, so only the way along x is put to the test.
CSSyncMoveStateAction Report(TestBattle& test, int id, float x) {
  CSSyncMoveStateAction report;
  report.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = 1};
  auto& data = report.particulData.Make();
  data.predictGameTurn = test.battle->Frame();
  data.curOrderList = 0x00000105;
  const Place at = test.Seat(id).place;
  data.curPos.Make() = {.x = x, .y = at.y, .z = at.z};
  // Reports give the heading in thousandths of a degree, while stops give whole degrees.
  data.curRot = 90'000;  // it drives that way
  return report;
}

// Like a report, but says that the vehicle has come to rest. A test can set the rotation to -1 to
// leave the heading as it was.
CSSyncLocationAction Stop(TestBattle& test, int id, float x) {
  CSSyncLocationAction stop;
  stop.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = 1};
  auto& data = stop.particulData.Make();
  data.predictGameTurn = test.battle->Frame();
  const Place at = test.Seat(id).place;
  data.pos.Make() = {.x = x, .y = at.y, .z = at.z};
  data.rot = 90;
  return stop;
}

}  // namespace

TEST(Battle, BeginsTogetherAndOpensTheTurnsByTheClock) {
  TestBattle test(2, 1);
  test.Load(1);
  EXPECT_EQ(test[1].Last<TSM_NEW_LOCAL_PLAYER>().vehicle->RemoteID, 1u);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_LOGIC, SM_NEW_REMOTE_PLAYER), 2);
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  test.Run(1);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_FRAME_ALL_PREPARE), 0);  // waits for the second player
  test.Load(2);
  test.Say(2, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_FRAME_ALL_PREPARE), 1);
  EXPECT_EQ(test[1].Last<TSM_BATTLE_START>().leftTime, 420u);
  // Just one of the two clients is put in charge of the computer opponent, so the counts add up to
  // one.
  EXPECT_EQ(test[1].Last<SCRegistAICollide>().aiCount + test[2].Last<SCRegistAICollide>().aiCount, 1);

  test.Forget();
  // Ten turns of four frames take 2 s at 20 frames a second. The remaining 5 ms lie safely between
  // the tenth turn and the next.
  test.Run(2.005);  // the turns go on without messages from clients
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_NO_ACTION), 10);
  EXPECT_EQ(test[2].Last<SCNoAction>().baseinfo->lock_step_turnID, 10);
}

TEST(Battle, StartsWithoutPlayersWhoDontCome) {
  TestBattle test;
  test.Load(1);
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  // The second player hasn't even entered. The battle still waits after 7 s and has begun after 9
  // s.
  test.Run(7);
  EXPECT_FALSE(test.battle->Running());
  test.Run(2);
  EXPECT_TRUE(test.battle->Running());
}

TEST(Battle, ShowsEverybodyHowFarTheOthersHaveLoaded) {
  TestBattle test(2, 1);
  // The players only enter here, because loading the scene would end what this test wants to see.
  for (const int id : {1, 2}) test.battle->Enter(test.Seat(id), test[id]);
  test.Say(1, PROTO_ARENA_LOADING::TCM_LOADING_PROCESS{.procees = 40});
  test.Say(2, PROTO_ARENA_LOADING::TCM_LOADING_PROCESS{.procees = 70});
  for (const int id : {1, 2}) {
    // A later message replaces the progress shown for the same index, so the map holds what the
    // loading screen would show in the end. The computer opponent sends nothing and still counts
    // as 100.
    std::map<std::uint32_t, std::uint32_t> shown;
    for (const MessageObject& one : test[id].received)
      if (const auto progress = one.Rec<PROTO_ARENA_LOADING::TSM_LOADING_SYN>())
        shown[progress->index] = progress->procees;
    EXPECT_EQ(shown, (std::map<std::uint32_t, std::uint32_t>{{1, 40}, {2, 70}, {3, 100}})) << "for player " << id;
  }
}

TEST(Battle, BeginsWhenTheLastOneItWaitsForHasLeft) {
  TestBattle test;
  // Has entered but not loaded, so the battle waits for this player.
  test.battle->Enter(test.Seat(2), test[2]);
  test.Load(1);
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  test.Run(0.5);
  EXPECT_FALSE(test.battle->Running());
  // The battle begins within this call; no time passes before the check.
  test.battle->Dismiss(test.Seat(2));
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_FRAME_ALL_PREPARE), 1);
}

// Or one player who never loads could delay all battles.
TEST(Battle, WaitsOnlyOnceForThoseWhoAreLate) {
  const auto prepared = MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE);
  // The four battles share this record, so what happens in one decides how long the next one
  // waits.
  const auto punctuality = std::make_shared<Punctuality>();
  constexpr struct {
    bool waits, loads;  // the others, and the late player soon after that
  } kBattles[] = {{true, false}, {false, false}, {false, true}, {true, true}};
  // The first battle waits in vain for the late player. The second doesn't wait, and they fail
  // again. In the third they load after the start, which restores their credit, so the fourth
  // waits for them once more.
  for (const auto& [waits, loads] : kBattles) {
    TestBattle test;
    test.battle->punctuality = punctuality;
    test.battle->Enter(test.Seat(2), test[2]);
    test.Load(1);
    test.Say(1, prepared);
    test.Run(0.5);
    EXPECT_EQ(test.battle->Running(), !waits);
    // 24.5 s after the others were ready, the battle still waits. In the first round it gives up
    // within the following second.
    if (waits) test.Run(24);
    EXPECT_EQ(test.battle->Running(), !waits);
    if (loads) {
      test.Load(2);
      test.Say(2, prepared);
    }
    test.Run(1);
    EXPECT_TRUE(test.battle->Running());
    EXPECT_EQ(punctuality->Expects("role2", ""), loads);
  }
}

// New accounts cost nothing.
TEST(Battle, WaitsOnlyOnceForNewPlayersOfANetworkWhoAreLate) {
  Punctuality known;
  // One prompt and one late arrival at the same network: newcomers from there are still waited
  // for. A network whose one known player was late has no such credit, until somebody from there
  // is on time.
  known.Note("regular", "home", true);
  known.Note("regular", "home", false);
  EXPECT_TRUE(known.Expects("new", "home")) << "somebody was late once";
  known.Note("new", "far", false);
  EXPECT_FALSE(known.Expects("newer", "far"));
  EXPECT_TRUE(known.Expects("newer", "home"));
  known.Note("newer", "far", true);
  EXPECT_TRUE(known.Expects("newer", "far"));
}

TEST(Battle, RelaysActionsToAllOtherPlayers) {
  TestBattle test(3);
  test.Begin();
  test.Say(1, Order(test, 1));
  // The sender has already carried out its own order, so it doesn't get it back.
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_MOVEANDROT_ACTION), 0);
  for (const int id : {2, 3}) EXPECT_EQ(test[id].Last<SCMoveAndRotAction>().particulData->order, 5);

  // An action without a frame number is sent with a turn that hasn't opened yet.
  CSChangeControlTypeAction change;
  change.baseInfo.Make() = {.player_guid = 1, .lock_step_turnID = 2};
  change.particulData.Make().controlType = 1;
  test.Say(1, change);
  // The turn that the client wrote is replaced: at frame 21, for example, the action would go out
  // with turn 21 / 4 + 1 = 6.
  EXPECT_EQ(test[2].Last<SCChangeControlTypeAction>().baseInfo->lock_step_turnID, test.battle->Frame() / 4 + 1);
}

// The other vehicle is pushed.
MessageObject Push(TestBattle& test, int power, int pusher = 1) {
  // Player guids 1 and 2 add up to 3, so the action names the one who doesn't push. It reaches the
  // server as a message about somebody else's vehicle, which for pushes is the normal case.
  CSSyncPushAction push;
  push.baseInfo.Make().player_guid = 3 - pusher;
  push.particulData.Make() = {.predictGameTurn = test.battle->Frame(), .pushpowner = power, .pusherID = pusher};
  return NetProtocolManager::MessageOf(push);
}

// An action that is sent as text, with the name of its class.
MessageObject Named(std::string_view action) {
  // The text goes in as plain bytes, without a closing zero, and in the name of player 1.
  CSFrameAction record;
  record.action.Make() = {
      .player_guid = 1, .lock_step_turnID = 1, .detail_data = std::vector<std::uint8_t>(action.begin(), action.end())};
  return NetProtocolManager::MessageOf(std::move(record));
}

TEST(Battle, InvalidMessagesAreNotRelayed) {
  // Takes the action by value and lets the case spoil one field of it, so that the rest stays
  // valid and only this field can be the reason.
  const auto with = [](auto action, auto change) {
    change(action);
    return NetProtocolManager::MessageOf(std::move(action));
  };
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  struct Case {
    const char* what;
    std::function<MessageObject(TestBattle&)> message;
    // Refusals are held against the sender. Messages that are merely late or out of place are
    // dropped without one.
    std::size_t refused = 1;  // 0: an honest player on a bad connection may send it
  };
  // An order 41 frames old is dropped silently, while later tests send one of 39 frames and see it
  // relayed. Nine frames ahead of the battle count as a refusal, because no delay can explain
  // them.
  const Case cases[] = {
      {"another's vehicle", [&](TestBattle& t) { return with(Order(t, 2), [](auto&) {}); }},
      {"no vehicle",
       [&](TestBattle& t) { return with(Order(t, 1), [](auto& o) { o.baseinfo.Make().player_guid = 99; }); }},
      {"too old", [&](TestBattle& t) { return with(Order(t, 1, -41), [](auto&) {}); }, 0},
      {"the dead, who hasn't heard it yet",
       [&](TestBattle& t) {
         // Built before the vehicle is destroyed, as by a player whose game hasn't been told yet.
         const auto order = with(Order(t, 1), [](auto&) {});
         t.battle->Kill(t.Seat(1), t.Seat(1));
         t.Forget();
         return order;
       },
       0},
      {"from the future", [&](TestBattle& t) { return with(Order(t, 1, 9), [](auto&) {}); }},
      {"not a number", [&](TestBattle& t) { return with(Report(t, 1, kNan), [](auto&) {}); }},
      {"off the map", [&](TestBattle& t) { return with(Report(t, 1, 1e6f), [](auto&) {}); }},
      {"the dead",
       [&](TestBattle& t) {
         t.battle->Kill(t.Seat(1), t.Seat(1));
         // After three seconds the news must have arrived, so the same order now counts as a
         // refusal.
         t.Run(3);
         t.Forget();
         return with(Order(t, 1), [](auto&) {});
       }},
      {"another's push", [&](TestBattle& t) { return Push(t, 9, 2); }},
      {"a push from afar", [&](TestBattle& t) { return Push(t, 0); }, 0},
      {"an unknown action", [](TestBattle&) { return MessageObject::New(CMD_TYPE_ARENA_ACTION, 77); }},
      {"an action of an unknown name", [](TestBattle&) { return Named("SkillCastAction m_iGuid=2"); }},
      {"an action without a name", [](TestBattle&) { return Named(""); }},
      {"the empty action by its name", [](TestBattle&) { return Named("NoAction RuntimeAverage=20"); }, 0},
      {"another's fall",
       [](TestBattle&) { return NetProtocolManager::MessageOf(TCM_FALL{.remoteID = 2, .height_difference = 50}); }},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    TestBattle test;
    test.Begin();
    // Has to come before the hit points are read and the message is sent, since some cases destroy
    // a vehicle while they build it.
    const MessageObject message = one.message(test);
    const int hp = test.Seat(2).hp;
    test.Say(1, message);
    EXPECT_TRUE(test[2].received.empty());
    EXPECT_EQ(test.Seat(2).hp, hp);
    EXPECT_EQ(test.battle->Refusals().size(), one.refused);
  }
}

// The server's log shows operators who plays with a modified game. On bad lines, single reports of honest ones are
// beyond a limit, too.
TEST(Battle, RemembersWhoSendsWhatNoHonestGameDoes) {
  TestBattle test;
  test.Begin();
  // Each fall of 50 is beyond the limit of 10 and leaves a mark under the name "fall".
  test.battle->On([&test](Seat&, const TCM_FALL& fall) { test.battle->Within("fall", fall.height_difference, 10); });
  const auto fall = [&test](int id, int times) {
    for (int i = 0; i < times; ++i) test.Say(id, TCM_FALL{.remoteID = std::uint32_t(id), .height_difference = 50});
  };
  fall(1, 5);
  // Five marks are too few to be named, while 20 of the other player are. Two orders for a vehicle
  // that doesn't exist are enough.
  EXPECT_EQ(test.battle->Doubts(), "");
  test.Seat(2).vehicle.PlayerName = "Ann";
  for (int i = 0; i < 2; ++i) test.Say(2, Order(test, 99));
  fall(2, 20);
  EXPECT_EQ(test.battle->Doubts(),
            "Ann (role2): beyond the limit \"fall\", 20 times; Ann (role2): no such vehicle, 2 times");
}

// Otherwise nobody could hit it: other games drive a vehicle on by its orders and speeds.
TEST(Battle, EverybodySeesAVehicleWhereTheServerHasIt) {
  // Twenty reports in four seconds say that the vehicle is at x = 0, each stamped the given number
  // of frames ago. Static, so that the cases below can use it without capturing it and still be
  // plain function pointers.
  static constexpr auto kStands = [](TestBattle& t, int late, float speed) {
    for (int i = 0; i < 20; ++i) {
      CSSyncMoveStateAction report = Report(t, 1, 0);
      report.particulData.Make().predictGameTurn -= late;
      report.particulData.Make().curMoveSpeed = speed;
      t.Say(1, report);
      // Keeps the second player's connection alive during the four seconds.
      t.Say(2, CSNoAction{});
      t.Run(0.2);
    }
  };
  struct Case {
    const char* what;
    void (*happens)(TestBattle&);
    int last;  // what the others get then
  };
  const Case cases[] = {
      {"drives",
       [](TestBattle& t) {
         t.Say(1, Order(t, 1));
         t.Run(0.2);
         t.Say(1, Report(t, 1, 1));
       },
       SM_SNAPSHOT_MOVEANDROT_ACTION},
      {"drives without orders", [](TestBattle& t) { t.Say(1, Report(t, 1, 1)); }, SM_SNAPSHOT_MOVEANDROT_ACTION},
      {"reports late",
       [](TestBattle& t) {
         t.Say(1, Order(t, 1));
         t.Run(2);
         kStands(t, 35, 0);
       },
       SM_SNAPSHOT_MOVEANDROT_ACTION},
      {"stands, and reports late that it drives",
       [](TestBattle& t) {
         t.Run(2);
         t.Say(1, Order(t, 1));
         kStands(t, 25, 15'000);
       },
       SM_SNAPSHOT_MOVEANDROT_ACTION},
      {"only orders",
       [](TestBattle& t) {
         // Eight seconds with orders but no report of a place. The server then has to say itself
         // where it has the vehicle.
         for (int i = 0; i < 8; ++i) {
           t.Say(1, Order(t, 1));
           t.Live(1);
         }
         t.Say(1, Order(t, 1));
       },
       SM_SYNC_LOCATION_ACTION},
      {"only orders, and seems to pause all the time",
       [](TestBattle& t) {
         t.Say(1, Order(t, 1));
         for (int i = 0; i < 20; ++i) {
           t.Run(0.3);
           for (const int id : {1, 2}) t.Say(id, CSNoAction{});
         }
       },
       SM_SYNC_LOCATION_ACTION},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    TestBattle test;
    test.Begin();
    one.happens(test);
    // Empty turns arrive all the time. Without them, the last message is the one that decides
    // where the others see the vehicle.
    std::erase_if(test[2].received, [](const MessageObject& m) { return m.Is(CMD_TYPE_ARENA_ACTION, SM_NO_ACTION); });
    ASSERT_FALSE(test[2].received.empty());
    EXPECT_EQ(int(test[2].received.back().Cmd), one.last);
    EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 0) << "the player doesn't feel it";
    EXPECT_TRUE(test.battle->Refusals().empty());
  }
}

// On hills, games report each frame as a collision. Other games ignore those of vehicles that they see stand, also
// after their player has returned.
TEST(Battle, CollisionsAreEnoughForThoseWhoSeeTheVehicleDrive) {
  TestBattle test;
  test.Begin();
  // One collision in each frame, for 1.75 s, at 2 m/s.
  for (int frame = 0; frame < 35; ++frame) {
    CSCollideSyncAction slope;
    slope.baseInfo.Make().player_guid = 1;
    slope.particulData.Make() = {.predictGameTurn = test.battle->Frame(), .curOrderList = 1, .curDirList = 1};
    // Relies on Make handing out the record that is already there, so that the values set on the
    // line before stay.
    slope.particulData.Make().syncPos.Make() = {.x = float(frame) / 10};
    slope.particulData.Make().hitNormal.Make();
    test.Say(1, slope);
    test.Run(0.05);
  }
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_COLLIDE_SYNCACTION), 35);
  // All 35 collisions are passed on, but just four snapshots come with them. These are what makes
  // other games see the vehicle drive.
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SNAPSHOT_MOVEANDROT_ACTION), 4);
}

// Others see it set off, and their shells hit it there.
TEST(Battle, VehiclesGatherSpeedByTheirOrdersWhileTheConnectionPauses) {
  TestBattle test;
  test.Begin();
  test.Say(1, Order(test, 1));
  test.Run(2.5);
  // No report has come since the order, so this distance is the server's own estimate. At 3 t², as
  // in the next test, 2.5 s give 18.75 m.
  EXPECT_NEAR(test.Seat(1).movement.SeenAhead(), 19, 3);
}

// After a pause of the connection, or of the server itself, reports arrive that are seconds old.
TEST(Battle, VehiclesDriveOnAfterAPause) {
  for (const bool serverPauses : {false, true}) {
    SCOPED_TRACE(serverPauses);
    TestBattle test;
    test.Begin();
    test.Say(1, Order(test, 1));
    const int start = test.battle->Frame();
    if (serverPauses) {
      // The whole pause comes in a single step, as when the process was held up. In the other case
      // the clock goes on normally while the reports are missing.
      test.battle->Step(test.now += 4);
    } else {
      test.Run(2);
      test.Say(2, CSNoAction{});
      test.Run(2);
    }
    // Now the reports of the pause arrive at once, one for each turn, with the frames at which
    // they were made.
    for (int frame = start; frame < test.battle->Frame(); frame += 4) {
      const float seconds = float(frame - start) / 20;
      // The distance is 3 t² for the first 2.5 s and then grows by 15 m/s. Both parts meet at
      // 18.75 m, and after 4 s it has reached 60 - 18.75 = 41.25 m.
      CSSyncMoveStateAction report =
          Report(test, 1, std::min(3 * seconds * seconds, 15 * seconds - 18.75f * (seconds > 2.5f)));
      report.particulData.Make().predictGameTurn = frame;
      test.Say(1, report);
    }
    EXPECT_GT(test.Seat(1).place.x, 30);
    // Neither kind of pause may throw the player back in their own game.
    EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 0);
    EXPECT_TRUE(test.battle->Refusals().empty());
  }
}

TEST(Battle, IdlePlayersAreRemovedAfterTwoMinutes) {
  TestBattle test(3);
  std::vector<std::uint32_t> gone;
  test.battle->quit = [&](Seat& seat) { gone.push_back(seat.id); };
  test.Begin();
  test.Run(0.33);
  test.Say(2, Order(test, 2));  // their last action
  for (int i = 0; i < 125; ++i) {
    test.Run(1);
    // Everybody stays connected, yet these empty actions don't count as playing.
    for (int id : {1, 2, 3}) test.Say(id, CSNoAction{});
    if (i % 50 == 0) test.Say(1, Order(test, 1));
    CSSyncMoveStateAction pushes = Report(test, 3, test.Seat(3).place.x);  // against a wall
    // The vehicle doesn't move, but the orders change after 50 and 100 s. That is enough to count
    // as active.
    pushes.particulData.Make().curOrderList += i / 50;
    test.Say(3, pushes);
  }
  EXPECT_EQ(gone, std::vector{2u});
  EXPECT_EQ(test[2].Last<PROTO_ARENA_MAIN::TSM_ERROR>().error, 10002u);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ERROR), 0);
}

TEST(Battle, PlayersInAmbushOnlyHaveToLookAroundOrTalk) {
  TestBattle test(4);
  std::set<std::uint32_t> gone;
  test.battle->quit = [&](Seat& seat) { gone.insert(seat.id); };
  test.Begin();
  // Players 1 and 2 turn their guns each second, player 3 gives an order each 50 s, and player 4
  // writes to the chat as often. Calls continue the same battle, so the waiting times add up.
  const auto wait = [&](int seconds) {
    for (int i = 0; i < seconds; ++i) {
      test.Run(1);
      test.Say(3, CSNoAction{});
      for (int id : {1, 2}) {
        CSFireRotAction turn;
        turn.baseinfo.Make().player_guid = id;
        turn.particulData.Make() = {.predictGameTurn = test.battle->Frame(), .hrot = i % 40 * 1000};
        test.Say(id, turn);
      }
      if (i % 50 == 0) test.Say(3, Order(test, 3));
      test.Say(4, CSNoAction{});
      if (i % 50 == 0) test.Say(4, TCM_CHAT{.channel = 2, .text = "Behind the mill!"});
    }
  };
  CSSyncAimTargetAction aim;
  aim.baseInfo.Make().player_guid = 2;
  // From here on, player 2 has a target for the aim assist, so the turns of that gun prove
  // nothing.
  aim.particulData.Make() = {.predictGameTurn = test.battle->Frame(), .targetid = 3};
  test.Say(2, aim);
  wait(125);
  EXPECT_EQ(gone, std::set{2u}) << "the aim assist turns their gun";
  wait(160);
  EXPECT_EQ(gone, std::set{2u});
  // After 285 s, looking around and talking still suffice; after 305 s they don't. The player who
  // gives orders stays.
  wait(20);
  EXPECT_EQ(gone, (std::set{1u, 2u, 4u})) << "a script could do it forever";
}

TEST(Battle, WhoDoesntReturnIsReplacedIfOthersFight) {
  for (const bool alone : {false, true}) {
    TestBattle test;
    std::vector<std::uint32_t> gone;
    test.battle->quit = [&](Seat& seat) { gone.push_back(seat.id); };
    test.Begin();
    const auto wait = [&](int seconds) {
      for (int i = 0; i < seconds; ++i) {
        test.Run(1);
        if (!alone) test.Say(2, CSNoAction{});
      }
    };
    test.battle->Leave(test.Seat(1), test[1]);
    if (alone) test.battle->Leave(test.Seat(2), test[2]);
    // Nobody is replaced after 110 s. After 125 s the missing player is, but only if somebody else
    // is still connected.
    wait(110);
    EXPECT_EQ(std::ranges::count(gone, 1u), 0) << "they had no time to start their game again";
    wait(15);
    EXPECT_EQ(std::ranges::count(gone, 1u), alone ? 0 : 1);
  }
}

// The others see it drive there, which takes its time. Where no vehicle gets in the longest pause, its game is lost.
TEST(Battle, JumpsBecomeDrives) {
  TestBattle test;
  test.Begin();
  test.Say(1, Report(test, 1, 1));
  test.Run(0.2);
  test.Forget();
  test.Say(1, Report(test, 1, 60));
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SNAPSHOT_MOVEANDROT_ACTION), 1);
  const float now = test.Seat(1).place.x;
  // 0.2 s at 15 m/s make 3 m. The jump to 60 m becomes a goal to drive to, and the others get a
  // snapshot of the way there.
  EXPECT_LT(now, 3);
  test.Forget();
  // Too far even for a long pause. The player's own game is corrected along with the others, back
  // to where the server has the vehicle.
  test.Say(1, Report(test, 1, 150));
  for (const int id : {1, 2}) {
    const auto back = test[id].Last<SCSyncLOcationAction>();
    EXPECT_EQ(back.baseinfo->player_guid, 1);
    EXPECT_EQ(back.particulData->source, 2000);
    EXPECT_LT(back.particulData->pos->x, 5);
  }
}

// Its player's game decides where it falls. If the server moved it back, it would hang in the air.
TEST(Battle, AHelicoptersWreckMayFallFarAway) {
  TestBattle test;
  UseTables();
  test.Seat(1).vehicle.StdVehicleID = 110037;
  test.Begin();
  test.Say(1, Report(test, 1, 1));
  // Far more than the hit points, so the helicopter is destroyed at this place.
  test.battle->Hurt(test.Seat(1), test.Seat(2), 100000, eDamage_Normal);
  test.Forget();
  CSSyncLocationAction fallen;
  fallen.baseinfo.Make() = {.player_guid = 1, .lock_step_turnID = 1};
  auto& data = fallen.particulData.Make();
  data.predictGameTurn = test.battle->Frame();
  // 14 m from the last report. For a wreck the server takes the place over at once, instead of
  // driving there.
  data.pos.Make() = {.x = 15};
  test.Say(1, fallen);
  EXPECT_EQ(test[2].Last<SCSyncLOcationAction>().particulData->pos->x, 15);
  EXPECT_EQ(test.Seat(1).place.x, 15);
  test.Forget();
  // For an intact vehicle the others are told its place when the player leaves, as the test of
  // reconnecting shows. For the wreck nothing is sent.
  test.battle->Leave(test.Seat(1), test[1]);
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 0);
}

TEST(Battle, ClosesConnectionsWithManyInvalidMessages) {
  TestBattle test;
  test.Begin();
  // The check stands before the message, so 49 refusals leave the connection open and the 50th
  // closes it.
  for (int i = 0; i < 50; ++i) {
    EXPECT_FALSE(test[1].closed);
    test.Say(1, Order(test, 2));
  }
  EXPECT_TRUE(test[1].closed);
  EXPECT_EQ(test[2].Last<TSM_PLAYER_OFFLINE>().playerGuid, 1u);

  TestBattle flood;
  flood.Begin();
  for (int i = 0; i < 900; ++i) flood.Say(1, CSNoAction{});  // packets that a stalled connection has held up
  EXPECT_FALSE(flood[1].closed);
  // No time has passed, so the messages add up to 1100. The limit lies somewhere above the 900
  // that a line may deliver in one go.
  for (int i = 0; i < 200; ++i) flood.Say(1, CSNoAction{});
  EXPECT_TRUE(flood[1].closed);
}

TEST(Battle, PlayersStayConnectedWhenTheServerStalls) {
  TestBattle test;
  test.Begin();
  // In these 20 s the server couldn't read anything, so the silence isn't the player's. The six
  // seconds after that are, and they end the connection.
  test.battle->Step(test.now += 20);
  EXPECT_TRUE(test.Seat(1).Present());
  test.Run(6);
  EXPECT_FALSE(test.Seat(1).Present());
}

// As when a laptop that runs the server was closed for an hour.
TEST(Battle, ContinuesWhereItWasAfterTheServerHasSlept) {
  TestBattle test;
  test.Begin();
  const int frame = test.battle->Frame();
  // Shorter stalls are made up for: after four seconds, vehicles have driven on. An hour is
  // skipped instead, or the battle would be over by the time the players return.
  test.battle->Step(test.now += 3600);
  EXPECT_TRUE(test.battle->Running());
  EXPECT_LE(test.battle->Frame(), frame + 1);
  EXPECT_TRUE(test[1].closed) << "the game returns, and gets the time that is left";
  test.Run(1);
  EXPECT_NEAR(test.battle->Frame(), frame + localserver::Battle::kFramesPerSecond, 2);
}

TEST(Battle, ForgetsRareInvalidMessages) {
  TestBattle test;
  test.Begin();
  // Twice as many as close a connection in one go, but at one in two seconds they are forgotten as
  // fast as they come.
  for (int i = 0; i < 100; ++i) {
    test.Say(1, Order(test, 2));
    test.Live(2);
  }
  EXPECT_FALSE(test[1].closed);
}

TEST(Battle, ReconnectingPlayersGetTheCurrentState) {
  TestBattle test(2, 1);
  test.Begin();
  test.Say(2, Report(test, 2, 101));
  test.Say(1, Report(test, 1, 1));
  // Set while the player is there and cleared while they are away. A client that learned only of
  // flags which are set would go on believing that it can't move.
  test.battle->Flag(test.Seat(1), BATTLEPROP::eFlag_Cannt_Move, true);
  test.battle->Leave(test.Seat(1), test[1]);
  test.battle->Flag(test.Seat(1), BATTLEPROP::eFlag_Cannt_Move, false);
  EXPECT_EQ(test[2].Last<TSM_PLAYER_OFFLINE>().playerGuid, 1u);
  EXPECT_EQ(test[2].Last<SCSyncLOcationAction>().particulData->pos->x, 1);
  // The client that remains takes charge of the vehicle whose player has gone, besides the
  // computer opponent.
  EXPECT_EQ(test[2].Last<SCRegistAICollide>().aiCount, 2);  // their own vehicle and the target
  test.battle->Hurt(test.Seat(1), test.Seat(2), 1000, eDamage_Normal);
  test.battle->Count(test.Seat(1), BATTLEPROP::EBattleStatAtkKill, 2);
  test.Live(2);

  test.Forget();
  test.Load(1);
  const auto own = test[1].Last<TSM_BATTLE_STAT_SELF>().stats;
  EXPECT_TRUE(std::ranges::any_of(own, [](const TStat& stat) {
    return stat.statID == std::uint32_t(BATTLEPROP::EBattleStatAtkKill) && stat.value == 2;
  })) << "their challenges go on from there";
  EXPECT_EQ(test[1].Last<TSM_NEW_LOCAL_PLAYER>().vehicle->HP, std::uint32_t(test.Seat(1).maxHp - 1000));
  EXPECT_EQ(test[1].Last<TSM_NEW_LOCAL_PLAYER>().vehicle->x, 1);
  EXPECT_FALSE(test[1].Last<TSM_UPDATE_PROP>().flags.at(0).value) << "it can move again";
  test.Run(0.5);
  // The turns have to wait until the client has built the scene and says so.
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_NO_ACTION), 0);  // not before the client is ready
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
  // Names the first frame that the client will compute itself, the one after the current frame.
  EXPECT_EQ(test[1].Last<TSM_LOCKSTEP_RESTORE_BEGIN>().gameTurn, std::uint32_t(test.battle->Frame() + 1));
  EXPECT_EQ(test[2].Last<TSM_PLAYER_ONLINE>().playerGuid, 1u);

  // They learn how the others drive on with the next report.
  test.Say(2, Report(test, 2, 101));
  EXPECT_EQ(test[1].Last<SCSnapshotMoveAndRotAction>().particulData->snapshotData.size(), 72u);
}

TEST(Battle, RelaysWhereAVehicleStoppedEvenIfItsClientLagsBehind) {
  TestBattle test;
  test.Begin();
  const int stopped = test.battle->Frame();
  test.Live(4);
  CSSyncLocationAction stop;
  stop.baseinfo.Make() = {.player_guid = 1, .lock_step_turnID = 1};
  auto& data = stop.particulData.Make();
  const Place at = test.Seat(1).place;
  data.pos.Make() = {.x = at.x + 1, .y = at.y, .z = at.z};
  // The stamp is four seconds old, about 80 frames. An order of that age would be dropped, but a
  // stop is the last word on where the vehicle is; without it, the others would see it somewhere
  // else for good.
  data.predictGameTurn = stopped;
  test.Say(1, stop);
  ASSERT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 1);
  EXPECT_EQ(test.Seat(1).place.x, at.x + 1);
}

TEST(Battle, ASecondLoginTakesTheSeat) {
  TestBattle test;
  test.Begin();
  TestBattle::Player second;
  test.battle->Enter(test.Seat(1), second);
  EXPECT_TRUE(test[1].closed);
  // Comes through the old connection, which no longer speaks for this seat.
  test.Say(1, Order(test, 1));  // too late
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_MOVEANDROT_ACTION), 0);
  // The end of the old connection is noticed late. It must not empty the seat that the second one
  // holds by then.
  test.battle->Leave(test.Seat(1), test[1]);
  EXPECT_FALSE(second.closed);
  EXPECT_EQ(second.Count(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_SCENE_INFO), 1);
  // The second client is destroyed before the battle, so the seat has to let go of it first.
  test.battle->Leave(test.Seat(1), second);
}

TEST(Battle, DiesRelivesAndWins) {
  TestBattle test;
  test.Begin();
  Battle& battle = *test.battle;
  Seat &ann = test.Seat(1), &bob = test.Seat(2);
  EXPECT_EQ(battle.Hurt(bob, ann, 4000, eDamage_Normal), 4000);
  battle.Hurt(bob, ann, 100000, eDamage_Normal);
  EXPECT_TRUE(bob.dead);
  const auto death = test[2].Last<TSM_DIE>();
  EXPECT_EQ(death.KillerID, 1u);
  EXPECT_EQ(death.reliveCountDown, 8u);
  EXPECT_EQ(test[1].Last<TSM_BATTLE_EFFECT>().effectID, std::uint32_t(EBattleEffectFirstKill));
  // The dead take no more damage, so nobody can be credited twice for one life.
  EXPECT_EQ(battle.Hurt(bob, ann, 1, eDamage_Normal), 0);
  // The player was told to wait 8 s: the vehicle is still destroyed after 7 and back after 9, with
  // all hit points.
  test.Live(7);
  EXPECT_TRUE(bob.dead);
  test.Live(2);
  EXPECT_FALSE(bob.dead);
  EXPECT_EQ(test[1].Last<TSM_SYN_HP>().hps.front().NewHP, std::uint32_t(bob.maxHp));

  battle.Kill(bob, ann);  // 1.5 kills per vehicle of a side are needed, rounded up to 2
  EXPECT_TRUE(battle.Over());
  const auto report = test[2].Last<TSM_BATTLE_REPORT>();
  EXPECT_EQ(report.winnerCamp, ann.camp);
  ASSERT_EQ(report.reports.size(), 2u);
  // The report has to come before the stop, which is the last thing that clients hear of the
  // battle.
  EXPECT_EQ(test[2].received.back().Cmd, std::uint32_t(SM_BATTLE_STOP));
}

TEST(Battle, ThanksHelpersOnlyForTheLifeInWhichTheyHelped) {
  TestBattle test(4);
  test.Begin();
  Seat &ann = test.Seat(1), &bob = test.Seat(2), &eve = test.Seat(3);
  const auto helpers = [&] {
    test.battle->Hurt(bob, ann, 100000, eDamage_Normal);
    return test[2].Last<TSM_DIE>().AssistId;
  };
  // Player 3 only does damage and player 1 destroys the vehicle, so the message of its end names
  // player 3 as the helper.
  test.battle->Hurt(bob, eve, 4000, eDamage_Normal);
  EXPECT_EQ(helpers(), std::vector{eve.id});
  // Longer than the 8 s until the vehicle returns. The damage from before must not count in this
  // new life.
  test.Live(9);
  ASSERT_FALSE(bob.dead);
  EXPECT_EQ(helpers(), std::vector<std::uint32_t>());
}

// Some roads and check points of the maps have negative headings.
TEST(Battle, PutsVehiclesInTheDirectionOfTheirPlace) {
  // With two vehicles on each side, 1.5 * 2 = 3 kills are needed, so the one below doesn't end the
  // battle.
  TestBattle test(2, 2);
  test.Begin();
  const Place west{.x = 10, .heading = -90};
  test.battle->MoveTo(test.Seat(2), west);
  // -90 is sent as -90 + 360 = 270, both when a vehicle is moved and when it returns.
  EXPECT_EQ(test[1].Last<SCSyncLOcationAction>().particulData->rot, 270);
  test.battle->Kill(test.Seat(2), test.Seat(1));
  test.battle->Relive(test.Seat(2), west);
  EXPECT_EQ(test[1].Last<TSM_RELIVE>().Angle, 270u);
}

TEST(Battle, TimeAndDamageDecideWhenKillsDoNot) {
  BattlePlan plan;
  plan.seconds = 20;
  std::optional<BattleResult> result;
  plan.ended = [&](BattleResult& ended) { result = ended; };
  TestBattle test(2, 0, plan);
  test.Begin();
  // No one is destroyed, so these ten points are the whole difference between the sides when the
  // time is up.
  test.battle->Hurt(test.Seat(1), test.Seat(2), 10, eDamage_Normal);
  test.Live(18);
  EXPECT_FALSE(result);
  test.Live(3);
  ASSERT_TRUE(result);
  EXPECT_EQ(result->winner, test.Seat(2).camp);
  EXPECT_EQ(result->reason, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
  // The battle was looked at after 21 s, but the result gives the length that was planned.
  EXPECT_EQ(result->seconds, 20);
}

// Only computer opponents are left, and nobody whose game could drive them.
TEST(Battle, WithoutPlayersTheScoreDecidesUnlessTheyCouldHaveGoneOn) {
  struct Case {
    const char* name;
    bool ranked, out, leads;
    std::uint32_t winner;
  };
  // Side 0 is the player's. Who merely vanishes loses even in the lead. If the player was out for
  // good, the score decides, except in a ranked battle, where leaving costs the victory.
  for (const auto& [name, ranked, out, leads, winner] : {Case{"vanished in the lead", false, false, true, 1},
                                                         {"vanished behind", false, false, false, 1},
                                                         {"destroyed in the lead", false, true, true, 0},
                                                         {"destroyed behind", false, true, false, 1},
                                                         {"left a ranked battle", true, true, true, 1}}) {
    SCOPED_TRACE(name);
    std::optional<std::uint32_t> won;
    BattlePlan plan{.matchMode = ranked ? EMatchMode::EMatchModeLadder : EMatchMode::EMatchModeNormal};
    plan.ended = [&won](BattleResult& result) { won = result.winner; };
    TestBattle test(1, 3, std::move(plan));
    test.Begin();
    // Vehicles 1 and 3 are on one side, 2 and 4 on the other. One kill between computer opponents
    // gives either side the lead.
    test.battle->Kill(test.Seat(leads ? 2 : 3), test.Seat(leads ? 3 : 2));
    if (out) {
      // With no life left, the player couldn't have gone on, so leaving now isn't giving up.
      test.Seat(1).lives = 0;
      test.battle->Kill(test.Seat(1), test.Seat(1));
    }
    test.battle->Leave(test.Seat(1), test[1]);
    EndWithoutPlayers(*test.battle);
    EXPECT_EQ(won, winner);
  }
}

TEST(Battle, FallsHurtBeyondFiveMetres) {
  TestBattle test;
  test.Begin();
  Seat& seat = test.Seat(1);
  // Pairs of the height and the tenths of the hit points that are left. 7 m cost 10 %, and a later
  // test loses half from 15 m, so each metre beyond five costs 5 %. The fall that does no harm has
  // to come first, as the hit points aren't restored in between.
  for (const auto& [height, left] : {std::pair(5, 10), {7, 9}}) {
    // The server must have seen the vehicle up there itself before it believes in the fall.
    seat.place.y = float(height);
    test.Live(4);
    seat.place.y = 0;
    test.Say(1, TCM_FALL{.remoteID = 1, .height_difference = float(height)});
    test.Run(0.6);
    EXPECT_EQ(seat.hp, seat.maxHp * left / 10);
  }
}

TEST(Battle, WhoFallsToTheirDeathInAFightHasLostIt) {
  TestBattle test;
  test.Begin();
  const auto victories = [&](double later) {
    test.battle->Hurt(test.Seat(1), test.Seat(2), 100, eDamage_Normal);
    test.Live(later);
    test.battle->Kill(test.Seat(1), test.Seat(1));
    EXPECT_TRUE(test.Seat(1).killedItself);
    test.battle->Relive(test.Seat(1));
    // The count goes on over both calls. A second result of 1 therefore means that the fall 25 s
    // after the last hit brought the opponent nothing.
    return test.Seat(2).Stat(BATTLEPROP::EBattleStatAtkKill);
  };
  EXPECT_EQ(victories(5), 1u);
  EXPECT_EQ(victories(25), 1u) << "long after the fight";
}

TEST(Battle, SpectatorsSeeAllAndCantAct) {
  TestBattle test;
  test.Begin();
  TestBattle::Player guest;
  Seat& watcher = test.battle->Watch("guest", test.Seat(2), guest);
  // The guest isn't one of the rig's players, so their messages go straight to the battle with
  // their own connection.
  const auto say = [&](const MessageObject& message) { test.battle->Receive(watcher, message, guest); };
  EXPECT_TRUE(guest.Last<PROTO_ARENA_LOADING::TSM_SCENE_INFO>().watchWar);
  EXPECT_EQ(guest.Last<PROTO_ARENA_LOADING::TSM_SCENE_INFO>().watchWarRoleId, "role2");
  EXPECT_EQ(guest.Last<PROTO_ARENA_LOADING::TSM_SCENE_INFO>().players.at(0).roleId, "role2")
      << "games take the first player's side as the spectator's own";
  say(MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER));
  // Both vehicles belong to others for a spectator; there is no vehicle of their own.
  EXPECT_EQ(guest.Count(CMD_TYPE_ARENA_LOGIC, SM_NEW_REMOTE_PLAYER), 2);
  EXPECT_EQ(guest.Count(CMD_TYPE_ARENA_LOGIC, SM_NEW_LOCAL_PLAYER), 0);
  say(MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
  EXPECT_EQ(guest.Count(CMD_TYPE_ARENA_LOGIC, SM_LOCKSTEP_RESTORE_END), 1);
  // The players don't notice that somebody watches.
  EXPECT_TRUE(test[1].received.empty());

  test.Say(1, Order(test, 1));
  EXPECT_EQ(guest.Count(CMD_TYPE_ARENA_ACTION, SM_MOVEANDROT_ACTION), 1);
  say(NetProtocolManager::MessageOf(Order(test, 1)));
  // Still the one order that player 1 gave. The copy that the spectator sent wasn't passed on.
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_MOVEANDROT_ACTION), 1);
  test.battle->Leave(watcher, guest);
  // The same role gets the same seat again, which is why the old reference shows the new side.
  test.battle->Watch("guest", test.Seat(1), guest);
  EXPECT_EQ(watcher.camp, test.Seat(1).camp) << "now they read the chat of this side";
  test.battle->Leave(watcher, guest);
}

TEST(Battle, ALateComerTakesOverAVehicleWithoutPlayer) {
  TestBattle test(2, 2);
  test.Begin();
  const SeatPlan unit{.role = "late", .camp = 1, .vehicle = {.StdVehicleID = 110025, .PlayerName = "Late", .HP = 500}};
  Seat* seat = test.battle->Replace(unit);
  ASSERT_TRUE(seat);
  EXPECT_EQ(seat->id, 4u);  // the one of their camp
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_LOGIC, SM_REMOTE_PLAYER_CHANGED), 0) << "the old vehicle stays until then";
  // Belongs to the vehicle that is about to be replaced, and must not pass to the new one.
  test.battle->Buff(*seat, 1001, 1000);
  TestBattle::Player late;
  test.battle->Enter(*seat, late);
  test.battle->Receive(*seat, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
                       late);
  const auto changed = test[1].Last<TSM_REMOTE_PLAYER_CHANGED>();
  EXPECT_EQ(changed.vehicle->PlayerName, "Late");
  // The others began without counting a player here, so they must not start to wait for one now.
  EXPECT_FALSE(changed.vehicle->addToLockStep);
  EXPECT_TRUE(seat->buffs.empty()) << "those of the vehicle before";
  // Those who play already and the late comer themselves must get the same description. The fourth
  // entry of the list is seat 4.
  for (const auto& message : {*test[1].Last<PROTO_ARENA_LOADING::TSM_PLAYER>().player,
                              late.Last<PROTO_ARENA_LOADING::TSM_SCENE_INFO>().players[3]}) {
    EXPECT_EQ(message.roleId, "late");
    EXPECT_EQ(message.rolename, "Late");
    EXPECT_EQ(message.stdVehidleID, 110025u);
  }
  EXPECT_EQ(late.Last<TSM_NEW_LOCAL_PLAYER>().vehicle->StdVehicleID, 110025u);
  test.battle->Receive(*seat, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE), late);
  EXPECT_TRUE(seat->Present());
  test.battle->Leave(*seat, late);
}

// Their list of players was sent before.
TEST(Battle, WhoeverIsLoadingLearnsWhoHasJoined) {
  TestBattle test(2, 2);
  test.Load(2);
  // Player 1 has the list of players but no scene yet, whereas player 2 is ready. The two have to
  // be told in different ways.
  test.battle->Enter(test.Seat(1), test[1]);
  Seat* seat = test.battle->Replace({.role = "late", .camp = 1, .vehicle = {.PlayerName = "Late", .HP = 500}});
  ASSERT_TRUE(seat);
  TestBattle::Player late;
  test.battle->Enter(*seat, late);
  test.battle->Receive(*seat, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
                       late);
  const auto joins = test[1].Last<PROTO_ARENA_LOADING::TSM_PLAYER>();
  EXPECT_EQ(joins.player->rolename, "Late");
  EXPECT_EQ(joins.player->roleIndex, seat->id);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_LOGIC, SM_REMOTE_PLAYER_CHANGED), 0) << "the vehicles come after the scene";
  EXPECT_EQ(test[2].Last<TSM_REMOTE_PLAYER_CHANGED>().vehicle->RemoteID, seat->id);
  test.battle->Leave(*seat, late);
}

TEST(Battle, LateComersNeitherTakeAMissionsTargetNorAnEnemy) {
  TestBattle test(1, 3, {.matchMode = EMatchMode::EMatchModePVEEscort, .target = 3});
  test.Begin();
  // On side 0 there are the player and vehicle 3, which is the target of the mission. Neither can
  // be given away, and the free vehicles 2 and 4 are enemies, so there is no seat.
  EXPECT_FALSE(test.battle->Replace({.role = "late", .camp = 0, .vehicle = {.HP = 500}}));
}

// A client's battle stands still until all players that its loading screen counted have loaded.
TEST(Battle, ClientsNeverWaitForPlayersWhoHaveLeft) {
  TestBattle test(3);
  test.Begin();
  test.battle->Leave(test.Seat(1), test[1]);
  test.Forget();
  test.battle->Enter(test.Seat(1), test[1]);
  // Player 3 goes after the list was sent and before the vehicles are. The client has already
  // counted them, so their vehicle must still arrive as one that counts.
  test.battle->Dismiss(test.Seat(3));
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER));
  // Adds up the vehicles that the client will wait for: its own and those of the others. The sum
  // has to match the number on the loading screen.
  std::uint32_t waits = test[1].Last<TSM_NEW_LOCAL_PLAYER>().vehicle->addToLockStep;
  for (const MessageObject& message : test[1].received)
    if (const auto remote = message.Rec<TSM_NEW_REMOTE_PLAYER>()) waits += remote->vehicle->addToLockStep;
  EXPECT_EQ(waits, test[1].Last<PROTO_ARENA_LOADING::TSM_SCENE_INFO>().player_count);

  Seat* seat = test.battle->Replace({.role = "late", .camp = 0, .vehicle = {.HP = 500}});
  ASSERT_EQ(seat, &test.Seat(3));
  TestBattle::Player late;
  test.battle->Enter(*seat, late);
  test.battle->Receive(*seat, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
                       late);
  EXPECT_TRUE(test[2].Last<TSM_REMOTE_PLAYER_CHANGED>().vehicle->addToLockStep) << "counted since the start";
  test.battle->Leave(*seat, late);
}

TEST(Battle, WhoeverReturnsSeesWhereVehiclesStoppedMeanwhile) {
  for (const bool destroyed : {false, true}) {
    TestBattle test;
    test.Begin();
    test.battle->Leave(test.Seat(1), test[1]);
    // The scene is loaded, but the client hasn't yet said that it is ready for the turns. What
    // happens in between has to be kept for it.
    test.Load(1);
    CSSyncLocationAction stop;
    stop.baseinfo.Make() = {.player_guid = 2, .lock_step_turnID = 1};
    const Place at = test.Seat(2).place;
    stop.particulData.Make().pos.Make() = {.x = at.x + 1, .y = at.y, .z = at.z};
    stop.particulData.Make().predictGameTurn = test.battle->Frame();
    test.Say(2, stop);
    // Even if the vehicle is destroyed after its stop, the place must still be sent later, or the
    // wreck would lie where the vehicle was before.
    if (destroyed) test.battle->Kill(test.Seat(2), test.Seat(1));
    EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 0) << "it is still loading";
    test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
    EXPECT_EQ(test[1].Last<SCSyncLOcationAction>().particulData->pos->x, at.x + 1) << destroyed;
  }
}

// It changes how fast their vehicle drives and turns.
TEST(Battle, WhoeverReturnsLearnsWhoDrivesWithTheJoystick) {
  TestBattle test;
  test.Begin();
  CSChangeControlTypeAction joystick;
  joystick.baseInfo.Make() = {.player_guid = 2, .lock_step_turnID = 1};
  joystick.particulData.Make().controlType = 0;
  test.Say(2, joystick);
  test.battle->Leave(test.Seat(1), test[1]);
  // Drops what player 1 heard before leaving, so the message found below can only come from the
  // return.
  test.Forget();
  test.Load(1);
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
  const auto known = test[1].Last<SCChangeControlTypeAction>();
  EXPECT_EQ(known.baseInfo->player_guid, 2);
  EXPECT_EQ(known.particulData->controlType, 0);
}

TEST(Battle, ManySmallJumpsCountLikeALargeOne) {
  TestBattle test;
  test.Begin();
  // The reports ask for 100 * 4.9 = 490 m in one second of battle. Each one starts from where the
  // server has the vehicle, so none is a large jump by itself.
  for (int i = 1; i <= 100; ++i) {
    const float x = test.Seat(1).place.x;
    test.Say(1, Report(test, 1, x + 4.9f));
    if (i % 50 == 0) test.Run(0.5);
  }
  EXPECT_LT(test.Seat(1).place.x, 5 + 2 * 18);
}

// Messages keep their order: without a pause of the connection, nothing can be old.
TEST(Battle, WhoHasStoodSetsOffNow) {
  constexpr int kLate = 39, kSlowLine = 20;  // frames
  TestBattle test;
  test.Begin();
  test.Live(5);
  CSMoveAndRotAction order = Order(test, 1);
  // 39 frames are just young enough to be taken. The others still get a stamp that is at most 20
  // frames old, or their games would show the vehicle driving for a time in which it stood.
  order.particulData.Make().predictGameTurn -= kLate;
  test.Say(1, order);
  EXPECT_GE(test[2].Last<SCMoveAndRotAction>().particulData->predictGameTurn, test.battle->Frame() - kSlowLine);
  // First a report from where it stands, then one from 60 m away. The claimed delay must not count
  // as time spent driving there.
  for (const float x : {0, 60}) {
    CSSyncMoveStateAction report = Report(test, 1, x);
    report.particulData.Make().predictGameTurn -= kLate;
    test.Say(1, report);
    EXPECT_GE(test[2].Last<SCSnapshotMoveAndRotAction>().particulData->predictGameTurn,
              test.battle->Frame() - kSlowLine);
  }
  EXPECT_LT(test.Seat(1).place.x, 10);
}

// Other games ignore a stop that is older than the order before it.
TEST(Battle, StopsStayBehindOrdersThatCameLate) {
  TestBattle test;
  test.Begin();
  test.Live(5);
  for (const bool underFire : {false, true}) {
    SCOPED_TRACE(underFire);
    // Marks a shell that arrives in 30 frames, which is the other reason for the server to change
    // when others see the vehicle set off.
    if (underFire) test.Seat(1).movement.ShotAt(test.battle->Frame() + 30);
    CSMoveAndRotAction order = Order(test, 1);
    order.particulData.Make().predictGameTurn -= 39;
    CSSyncLocationAction stop = Stop(test, 1, test.Seat(1).place.x);
    // Given nine frames after the order. Since the order is passed on with a newer stamp than its
    // own, the stop's stamp has to move along to remain the later one.
    stop.particulData.Make().predictGameTurn -= 30;
    stop.particulData.Make().rot = -1;  // as before
    test.Say(1, order);
    test.Say(1, stop);
    EXPECT_GT(test[2].Last<SCSyncLOcationAction>().particulData->predictGameTurn,
              test[2].Last<SCMoveAndRotAction>().particulData->predictGameTurn);
  }
}

// The server still drives it to its last stop, and the others see each of its steps as one.
TEST(Battle, WhoSetsOffAgainAtOnceIsntSeenStanding) {
  TestBattle test;
  test.Begin();
  test.Live(5);
  // The stop lies 12 m ahead, so after 0.2 s the server is still on the way and sends places of
  // its own.
  test.Say(1, Stop(test, 1, test.Seat(1).place.x + 12));
  test.Run(0.2);
  // Stamped three frames ago, which may be before the server's last step. It has to go out with a
  // later frame than that step, or the others would ignore it.
  test.Say(1, Order(test, 1, -3));
  EXPECT_GT(test[2].Last<SCMoveAndRotAction>().particulData->predictGameTurn,
            test[2].Last<SCSyncLOcationAction>().particulData->predictGameTurn);
}

// It sets off late for the others, but must not stay behind for ever.
TEST(Battle, WhoDrivesOffUnderFireIsWhereTheyAreWhenTheShellHasPassed) {
  constexpr int kShell = 25, kPause = 20;      // frames
  constexpr float kGathers = 6.5f, kTop = 15;  // m/s², m/s
  TestBattle test;
  test.Begin();
  test.Live(5);
  const float from = test.Seat(1).place.x;
  // The shell arrives 25 frames from now, while the order below was given 20 frames ago.
  test.Seat(1).movement.ShotAt(test.battle->Frame() + kShell);
  test.Say(1, Order(test, 1, -kPause));
  int frames = 0;  // of its game, since the order
  // Sends the report of the next frame of the player's game and returns how many metres the server
  // is behind it.
  const auto behind = [&] {
    const float seconds = float(++frames) / Battle::kFramesPerSecond, gathers = std::min(seconds, kTop / kGathers);
    // Gathers speed at 6.5 m/s² until it reaches 15 m/s, after about 2.3 s. One second after the
    // order it has gone 3.25 m.
    const float x = from + kGathers / 2 * gathers * gathers + kTop * (seconds - gathers);
    CSSyncMoveStateAction report = Report(test, 1, x);
    // The first 20 reports were held up by the pause and carry past frames: the fifth is stamped
    // 15 frames ago. Later ones are stamped with the current frame.
    report.particulData.Make().predictGameTurn = test.battle->Frame() + std::min(0, frames - kPause);
    test.Say(1, report);
    return x - test.Seat(1).place.x;
  };
  while (frames < kPause) behind();
  EXPECT_GT(behind(), 1) << "the shell is on its way";
  while (frames < kPause + kShell) {
    test.Run(1. / Battle::kFramesPerSecond);
    behind();
  }
  // By now the vehicle has driven more than 16 m, so the server must have caught up, not just have
  // driven on at the same distance.
  EXPECT_LT(behind(), 0.1f);
}

// On a slow line, its game still reports where it was.
TEST(Battle, WhoWasPutElsewhereStaysThere) {
  TestBattle test;
  test.Begin();
  // Made before the vehicle is moved but delivered afterwards, so it names the old place at an old
  // frame. Taking it would undo the move.
  CSSyncLocationAction before = Stop(test, 1, 0);
  test.Run(0.2);
  test.battle->MoveTo(test.Seat(1), {.x = 1});
  test.Say(1, before);
  EXPECT_EQ(test.Seat(1).place.x, 1);
}

// A vehicle that presses against a house or another one gathers speed all the same. The others see it stand meanwhile.
TEST(Battle, VehiclesThatComeFreeAreSeenWhereTheyAre) {
  constexpr float kPressed = 9;  // m/s
  for (const bool held : {true, false}) {
    SCOPED_TRACE(held);
    TestBattle test;
    test.Begin();
    test.Live(3);
    // At 6 m the two vehicles touch; at 60 m nothing is in the way.
    test.Seat(2).place = localserver::Ahead(test.Seat(1).place, held ? 6 : 60);
    float x = test.Seat(1).place.x;
    const auto report = [&](float metres) {
      test.Live(0.2);
      CSSyncMoveStateAction now = Report(test, 1, x += metres);
      // The game claims 9 m/s throughout, even while the place doesn't change.
      now.particulData.Make().curMoveSpeed = int(kPressed * 1000);
      test.Say(1, now);
    };
    for (int i = 0; i < 10; ++i) report(0);
    // The server's speed counts thousandths of a metre, so this is half of what was claimed.
    EXPECT_LT(test.Seat(1).movement.Now().speed, kPressed * 500);
    // Four steps of 1.8 m, as far as 9 m/s bring it in 0.2 s. If something had held the vehicle,
    // the server accepts the full speed at once. Otherwise it must gather speed first and stays
    // behind.
    for (int i = 0; i < 4; ++i) report(kPressed / 5);
    EXPECT_EQ(test.Seat(1).place.x == x, held);
  }
}

// A modified game could gather speed like that.
TEST(Battle, ReportsFromBeforeTheVehicleWasMovedChangeNothing) {
  constexpr float kPut = 100;  // metres
  const auto drive = [](bool repeats) {
    TestBattle test;
    test.Begin();
    test.Live(3);
    test.battle->MoveTo(test.Seat(1), {.x = kPut});
    // For the first eight rounds, the game either repeats the place from before the move or is
    // silent. Then both variants ask for 15 m/s, and must get equally far.
    for (int i = 0; i < 16; ++i) {
      test.Live(0.2);
      if (i >= 8)
        test.Say(1, Report(test, 1, test.Seat(1).place.x + 3));
      else if (repeats)
        test.Say(1, Report(test, 1, 0));
    }
    return test.Seat(1).place.x - kPut;
  };
  EXPECT_GT(drive(false), 5);
  EXPECT_EQ(drive(true), drive(false));
}

TEST(Battle, StandingVehiclesPushNobodyAway) {
  TestBattle test;
  for (const int id : {1, 2}) test.Seat(id).vehicle.props = {{.prop_id = VehicleProp::Mass, .prop_value = 40}};
  test.Begin();
  const auto push = [&] {
    // Returns the power that has reached the other player, summed over nine pushes, so that
    // splitting one into many gains nothing.
    test.Forget();
    test.Seat(2).place = localserver::Ahead(test.Seat(1).place, 6);
    for (int i = 0; i < 9; ++i) test.Say(1, Push(test, 1'000'000));
    int power = 0;
    for (const MessageObject& one : test[2].received)
      if (const auto passed = one.Rec<SCSyncPushAction>()) power += passed->particulData->pushpowner;
    return power;
  };
  // Power is mass times speed: a vehicle of 40 that has only just been able to set off may pass on
  // 3 m/s, however much was claimed.
  EXPECT_LE(push(), 40 * 3) << "faster it can't be since its last report";
  test.Say(1, Order(test, 1));
  for (int i = 0; i < 20; ++i) {
    test.Live(0.2);
    // 2.8 m in 0.2 s make 14 m/s, for four seconds in all.
    test.Say(1, Report(test, 1, test.Seat(1).place.x + 2.8f));
  }
  EXPECT_GT(push(), 40 * 12);
  // The pushes before have used up the speed, so the same claims now bring less than half.
  EXPECT_LT(push(), 40 * 5) << "it has to gather speed again";
}

// Or it would hold others fast and turn them round, from any side.
TEST(Battle, PushesLeadAwayFromWhoPushes) {
  TestBattle test;
  for (const int id : {1, 2}) test.Seat(id).vehicle.props = {{.prop_id = VehicleProp::Mass, .prop_value = 40}};
  test.Begin();
  test.Say(1, Order(test, 1));
  for (int i = 0; i < 20; ++i) {
    test.Live(0.2);
    test.Say(1, Report(test, 1, test.Seat(1).place.x + 2.8f));
  }
  for (const bool before : {true, false}) {
    SCOPED_TRACE(before);
    test.Live(2);
    test.Seat(2).place = test.Seat(1).place;
    (before ? test.Seat(2).place.x : test.Seat(2).place.z) += 6;
    MessageObject push = Push(test, 1'000'000);
    // Both values are false on purpose. The server works out the direction from the two places: 90
    // along x and 0 along z. The turn survives only if the other vehicle is in the way.
    push.Rec<CSSyncPushAction>()->particulData.Make().pushAngle = 250;
    push.Rec<CSSyncPushAction>()->particulData.Make().rotpart = 600;
    test.Say(1, push);
    const auto passed = test[2].Last<SCSyncPushAction>();
    EXPECT_EQ(passed.particulData->pushAngle, before ? 90 : 0);
    EXPECT_EQ(passed.particulData->pushpowner > 40 * 10, before) << "it drives past";
    EXPECT_EQ(passed.particulData->rotpart > 400, before);
  }
}

// Its game would go on pushing it away, while all others see it stand.
TEST(Battle, WhoseLatePushIsIgnoredLearnsWhereTheVehicleIs) {
  constexpr int kPushEnd = 3001, kTooOld = 60;
  TestBattle test;
  test.Begin();
  test.Live(3);
  test.Seat(2).place = test.Seat(1).place;
  test.Say(1, Push(test, 0));
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_PUSH_ACTION), 1);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_LOCATION_ACTION), 0);
  test.Live(3);
  MessageObject late = Push(test, 0);
  // 60 frames are three seconds. The push isn't passed on, and the sender is told where the
  // vehicle really is, so that its own game ends the push.
  late.Rec<CSSyncPushAction>()->particulData.Make().predictGameTurn -= kTooOld;
  test.Say(1, late);
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_PUSH_ACTION), 1);
  const auto end = test[1].Last<SCSyncLOcationAction>();
  EXPECT_EQ(end.baseinfo->player_guid, 2);
  EXPECT_EQ(end.particulData->source, kPushEnd);
  EXPECT_EQ(end.particulData->pos->x, test.Seat(2).place.x);
}

TEST(Battle, NobodyDrivesFasterForLong) {
  TestBattle test;
  test.Begin();
  constexpr float kTop = 15, kSeconds = 60;  // metres a second
  for (int i = 0; i < 2 * int(kSeconds); ++i) {
    // Asks for 17.25 m/s from wherever the server has the vehicle, which would make 1035 m in a
    // minute. At most 972 m may come of it, so a short excess is tolerated but not a lasting one.
    test.Say(1, Report(test, 1, test.Seat(1).place.x + 1.15f * kTop / 2));
    test.Run(0.5);
  }
  EXPECT_LT(test.Seat(1).place.x, 1.08f * kTop * kSeconds);
}

// Between two stops the time counts once.
TEST(Battle, NobodyDrivesFasterFromStopToStop) {
  TestBattle test;
  test.Begin();
  constexpr float kTop = 15, kSeconds = 30;  // metres a second
  for (int i = 0; i < 2 * int(kSeconds); ++i) {
    // 14 m each half second would be 28 m/s. If a stop could claim time that the one before had
    // already used, the vehicle would get nearly twice as far as it may.
    test.Say(1, Stop(test, 1, test.Seat(1).place.x + 14));
    test.Run(0.5);
  }
  EXPECT_LT(test.Seat(1).place.x, 1.08f * kTop * kSeconds);
}

// The third player has lost the connection, and the second one drives behind their vehicle, or beside it.
void DriveNear(TestBattle& test, float x, float z) {
  constexpr float kSpeed = 5;  // m/s
  test.battle->Leave(test.Seat(3), test[3]);
  test.Seat(2).place = test.Seat(3).place;
  test.Seat(2).place.z += z;
  // Reports a step of 0.25 m in each frame for as long as the battle runs. The position is kept
  // inside the callback, so the vehicle goes on even if the server holds it back.
  test.battle->EachFrame([&test, at = test.Seat(3).place.x + x]() mutable {
    CSSyncMoveStateAction report = Report(test, 2, at += kSpeed / Battle::kFramesPerSecond);
    report.particulData.Make().curMoveSpeed = kSpeed * 1000;
    test.Say(2, report);
  });
}

// Nobody drives a wreck, or the vehicle of a player who has lost the connection, and torn tracks make slow.
TEST(Battle, VehiclesGetOnAsTheyCan) {
  struct Case {
    const char* what;
    int vehicle;
    void (*happens)(TestBattle&);
    float least, most;  // metres in 10 s
  };
  // The reports ask for 15 m/s over 10 s, so 150 m if nothing is wrong and about 75 m with torn
  // tracks. Whoever can't drive may still roll a few metres, and a building hardly moves at all.
  const Case cases[] = {
      {"nothing", 1, [](TestBattle&) {}, 130, 160},
      {"torn tracks", 1,
       [](TestBattle& t) { t.battle->Change(t.Seat(1), {{.prop_id = VehicleProp::Speed, .prop_value = 7500}}); }, 70,
       90},
      {"destroyed", 1, [](TestBattle& t) { t.battle->Kill(t.Seat(1), t.Seat(2)); }, 0, 7},
      {"lost the connection", 3, [](TestBattle& t) { t.battle->Leave(t.Seat(3), t[3]); }, 0, 7},
      {"finished the race", 1, [](TestBattle& t) { t.Seat(1).raceTime = 1; }, 0, 7},
      {"pushed by one that drives", 3, [](TestBattle& t) { DriveNear(t, -6, 0); }, 20, 90},
      {"beside one that drives", 3, [](TestBattle& t) { DriveNear(t, 0, 6); }, 0, 12},
      {"a building that is pushed", 3,
       [](TestBattle& t) {
         UseTables();
         t.Seat(3).vehicle.StdVehicleID = 110044;
         DriveNear(t, -6, 0);
       },
       0, 2}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    TestBattle test(3);
    // A destroyed vehicle would otherwise come back within the 10 s and drive again.
    test.battle->relives = false;
    test.Begin();
    test.Say(1, Order(test, 1));
    test.Live(2);
    one.happens(test);
    // Gives the vehicle time to slow down, so that the way it still rolls isn't counted.
    test.Live(1.5);
    const float from = test.Seat(one.vehicle).place.x;
    for (int i = 0; i < 50; ++i) {
      // Player 1 also reports for vehicle 3, as the client that looks after a vehicle without a
      // player does.
      test.Say(1, Report(test, one.vehicle, test.Seat(one.vehicle).place.x + 3));
      test.Live(0.2);
    }
    EXPECT_GE(test.Seat(one.vehicle).place.x - from, one.least);
    EXPECT_LE(test.Seat(one.vehicle).place.x - from, one.most);
  }
}

TEST(Battle, NobodyDrivesOrPushesBeforeTheStart) {
  TestBattle test;
  for (const int id : {1, 2}) test.Load(id);
  // Everybody is ready, but the start itself comes a little later. The test goes through these
  // steps itself to stay in the time between.
  for (const int id : {1, 2}) test.Say(id, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  const float from = test.Seat(1).place.x;
  for (int i = 0; i < 5; ++i) {
    test.Run(0.1);
    test.Say(1, Report(test, 1, test.Seat(1).place.x + 1.5f));
  }
  EXPECT_EQ(test.Seat(1).place.x, from);
  test.Seat(2).place = test.Seat(1).place;
  test.Say(1, Push(test, 9));
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SYNC_PUSH_ACTION), 0);
  // Honest games may send such messages too early, so they are dropped without being held against
  // the player.
  EXPECT_TRUE(test.battle->Refusals().empty());
}

// A modified game could fire with two guns.
TEST(Battle, NobodyFiresForAPlayerWhoHasLostTheConnection) {
  TestBattle test(3);
  test.Begin();
  // Accepts whatever it is asked, so if the shot isn't passed on, the battle itself has stopped
  // it.
  test.battle->fires = [](auto&&...) { return true; };
  test.battle->Leave(test.Seat(3), test[3]);
  CSSkillCastAction shot;
  shot.baseinfo.Make().player_guid = 3;
  shot.particulData.Make() = {.predictGameTurn = test.battle->Frame(), .skillid = 1};
  test.Say(1, shot);
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_ACTION, SM_SKILLCAST_ACTION), 0);
  EXPECT_TRUE(test.battle->Refusals().empty());
}

// That is faster than straight ahead, which keeps its limit.
TEST(Battle, HelicoptersFlyAheadAndAsideAtOnce) {
  constexpr float kAhead = 20, kAside = 12, kSeconds = 30;  // metres a second
  for (const bool aslant : {true, false}) {
    TestBattle test;
    test.Seat(1).vehicle.props = {{.prop_id = VehicleProp::Speed, .prop_value = int(kAhead * 1000)},
                                  {.prop_id = VehicleProp::SidewaysSpeed, .prop_value = int(kAside * 1000)}};
    test.Begin();
    for (float since = 0; since < kSeconds; since += 0.5f) {
      CSSyncMoveStateAction report = Report(test, 1, aslant ? since * kAside : 0);
      // Aslant, 20 m/s ahead and 12 m/s aside make 23.3 m/s together. The other run asks for the
      // same speed straight ahead, where only 20 are allowed.
      report.particulData.Make().curPos.Make().z = since * (aslant ? kAhead : std::hypot(kAhead, kAside));
      report.particulData.Make().curRot = 0;
      test.Say(1, report);
      test.Run(0.5);
    }
    // The last report is from 29.5 s: 354 m aside and 590 m ahead, or 688 m straight ahead.
    const localserver::Place there{aslant ? (kSeconds - 0.5f) * kAside : 0, 0,
                                   (kSeconds - 0.5f) * (aslant ? kAhead : std::hypot(kAhead, kAside))};
    EXPECT_EQ(Distance(test.Seat(1).place, there) < 1, aslant);
  }
}

TEST(Battle, FallsAndRamsCountOnceAndHarmNoFriends) {
  UseTables();
  TestBattle test(3, 4);
  test.Begin();
  float heading = 0;  // of the targets
  // Returns the damage to all targets.
  const auto ram = [&](const std::vector<int>& targets, float runUp, float away, int power = 1 << 30) {
    for (Seat& seat : test.battle->Seats()) {
      seat.vehicle.props = {{.prop_id = VehicleProp::Speed, .prop_value = 15'000},
                            {.prop_id = VehicleProp::Mass, .prop_value = 50}};
      seat.place = {.heading = seat.id == 1 ? 180.f : heading};
      seat.hp = seat.maxHp;
    }
    test.Seat(1).place.x = away + runUp;
    test.Live(4);
    test.Seat(1).place.x = away;
    for (const int target : targets)
      for (int i = 0; i < 12; ++i) test.Say(1, TSM_CRASH_DMG{.power = power, .selfID = 1, .otherID = target});
    test.Run(0.6);
    int lost = 0;
    for (const int target : targets) lost += test.Seat(target).maxHp - test.Seat(target).hp;
    return lost;
  };
  EXPECT_EQ(ram({3}, 10, 5), 0);
  // Mass 50 times 15 m/s makes 750, however high the claim is. Hitting two targets shares this sum
  // instead of doubling it.
  EXPECT_EQ(ram({2, 4}, 10, 5), 750) << "no harder than its mass and top speed allow";
  EXPECT_EQ(ram({2}, 10, 5, 300), 300);
  EXPECT_EQ(ram({2}, 0, 5), 0) << "it stands";
  EXPECT_EQ(ram({2}, 10, 20), 0) << "they don't touch";
  heading = 180;
  // Both now face the same way, so the one in front may simply be shoved along.
  EXPECT_EQ(ram({2}, 10, 5), 0) << "it could be pushed from behind";
  constexpr std::uint32_t kBase = 110044;
  test.Seat(2).vehicle.StdVehicleID = kBase;
  EXPECT_EQ(ram({2}, 10, 5), 750) << "no base can";
  for (Seat& seat : test.battle->Seats()) seat.place = {};
  // Each opponent is controlled by one client, and only that client may report its falls. They must have been seen.
  for (const float height : {0.f, 15.f}) {
    int fell = 0;
    // Each client in turn claims a fall for every computer opponent. Those that lose hit points
    // belong to its own side, and 15 m cost (15 - 5) * 5 % = half of them, though each fall is
    // reported three times.
    for (int client = 1; client <= 3; ++client) {
      const auto place = [&](float y) {
        for (int id = 4; id <= 7; ++id) test.Seat(id).place.y = y;
      };
      place(height);
      test.Live(4);
      place(0);
      for (int id = 4; id <= 7; ++id) {
        test.Seat(id).hp = test.Seat(id).maxHp;
        for (int i = 0; i < 3; ++i) test.Say(client, TCM_FALL{.remoteID = std::uint32_t(id), .height_difference = 15});
      }
      test.Live(2);
      for (int id = 4; id <= 7; ++id) {
        const Seat& seat = test.Seat(id);
        if (seat.hp == seat.maxHp) continue;
        EXPECT_EQ(seat.hp, seat.maxHp / 2);
        EXPECT_EQ(seat.camp, test.Seat(client).camp);
        ++fell;
      }
    }
    // With height zero the server has seen no vehicle up there, so the same reports do nothing.
    EXPECT_EQ(fell > 0, height > 0);
  }
}

// Reports could name any height.
TEST(Battle, NobodyFallsFromTheSky) {
  BattlePlan plan;
  // With the roads of a real map, the server can tell how high the ground is. In the test before,
  // which has none, the same 15 m did count as a fall.
  plan.map.ways = BattleMaps::All().front().ways;
  TestBattle test(1, 3, plan);
  test.Begin();
  for (const float height : {15.f, 0.f}) {
    // First all vehicles are shown 15 m up and then on the ground, as a game would claim that
    // wants its opponents to fall.
    for (Seat& seat : test.battle->Seats()) seat.place.y = height;
    test.Live(1);
  }
  test.Say(1, TCM_FALL{.remoteID = 3, .height_difference = 15});
  test.Live(2);
  EXPECT_EQ(test.Seat(3).hp, test.Seat(3).maxHp);
}

// Or a modified game would compute them from its first hits, and fire when the next one will be critical.
TEST(Battle, OnlyTestsHaveNumbersThatCanBeRepeated) {
  const auto numbers = [](std::uint32_t seed) {
    Battle battle("battle", {}, seed);
    std::vector<std::uint32_t> drawn;
    for (int i = 0; i < 20; ++i) drawn.push_back(battle.Random(1000));
    return drawn;
  };
  EXPECT_EQ(numbers(1), numbers(1));
  // A seed of zero asks for different numbers each time. Twenty equal draws out of 1000 by chance
  // are practically impossible.
  EXPECT_NE(numbers(0), numbers(0));
}

TEST(Battle, ValuesOfVehiclesChangeInTheSameFrameEverywhere) {
  TestBattle fight(3);
  fight.Begin();
  fight.battle->Leave(fight.Seat(3), fight[3]);
  fight.Load(3);  // reconnected, and still loading the scene
  fight.Forget();
  fight.battle->Change(fight.Seat(1), {{.prop_id = 6, .prop_value = 900}});
  for (const int id : {1, 2}) {
    const auto message = fight[id].Last<PROTO_FRAME_SyncAction::SCSyncExtendAction>();
    // The change names a frame that is still to come, so that games apply it at the same moment
    // and keep computing the same movement.
    EXPECT_GT(message.predictGameTurn, fight.battle->Frame());
    EXPECT_EQ(message.cmd, int(SM_UPDATE_PROP));
    // Nor may it come a second time as a plain message, which would take effect on arrival.
    EXPECT_FALSE(fight[id].Count(CMD_TYPE_ARENA_LOGIC, SM_UPDATE_PROP));
  }
  // This client doesn't compute frames yet, so it gets the new value directly.
  EXPECT_EQ(fight[3].Last<TSM_UPDATE_PROP>().props.at(0).prop_value, 900);
}
