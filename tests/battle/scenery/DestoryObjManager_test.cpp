/*
 * Checks how trees, crates and cover are destroyed, by a vehicle on this client or by word from
 * the server. Destroy sets up a scene, steps it by hand and collects the map object updates the
 * client sends; BreakingCover adds a camera and walls that can break into pieces. A test adds
 * objects, reports a hit or feeds in a server message, then lets time pass with Run and looks at
 * tilt, colliders and active state. Objects are matched to server messages by id, and ids that
 * match nothing must do no harm.
 */
#include "battle/scenery/DestoryObjManager.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "net/session/NetSession.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "resources/ResourceSubsystem.h"
#include "scene/scenery/BunkerBroken.h"
#include "scene/scenery/ElectricWireObjDestroy.h"
#include "tests/scene/scenery/SceneryTest.h"

// Declared outside the unnamed namespace, since a declaration inside it would name something local
// to this file.
StageMessages SceneryBattleMessages;

namespace {

using engine::Node;
using engine::Vec3;
using namespace DestoryObjManager;
using namespace PROTO_ARENA_LOGIC;

struct Destroy : SceneryTest {
  Destroy()
      : SceneryTest(200,
                    {Subsystem<ResourceSubsystem>("ResourceSubsystem"), Subsystem<TimerSubsystem>("TimerSubsystem")}) {
    InitDestoryObjManager(nullptr);
    // Keeps only the map object updates and ignores other messages, so that tests can count what
    // was reported to the server.
    NetTap::Ins().sent = [this](SocketType, const MessageObject& message) {
      if (const auto record = message.Rec<TCM_MAPOBJ_UPDATE>()) received.push_back(*record);
    };
  }
  // Nothing falls or times out unless this runs: each round steps the game first and then the
  // manager by the same 0.03 seconds. It ends on a whole step, so Run(1) makes 34 rounds, or 1.02
  // seconds.
  void Run(float seconds) {
    for (float time = 0; time < seconds; time += 0.03f) {
      game.Step(0.03);
      UpdateObjManager(0.03f);
    }
  }
  // The trees share one spot and differ by id. The box gives a tree something to hit, and one game
  // step passes before a test uses it.
  Ref<Node> AddTree(int id, int layer = GameActor::LAYER_FALL_DOWN_TREE) {
    const auto tree = SceneryTest::AddTree({100, 0, 100}, id, layer);
    tree->Add<engine::BoxCollider>()->SetSize({1, 10, 1});
    game.Step();
    return tree;
  }
  // Room for one collider is enough, as only the presence of a hit matters. The default point is
  // just above the foot of the trees.
  static bool Blocks(engine::LayerMask layers, Vec3 at = {100, 1, 100}) {
    std::array<Ref<engine::Collider>, 1> found;
    return engine::OverlapSphere(at, 0.5f, layers, found) > 0;
  }
  // In degrees: 0 is upright and 90 is flat on the ground.
  static float Tilt(const Node& tree) { return Angle(tree.Up(), engine::kUp); }

  // The local flag decides who reports: a fall caused by own goes to the server, one caused by
  // other doesn't.
  VehicleBase own{{.VehicleID = 1, .LocalPlayer = true}}, other{{.VehicleID = 2}};
  std::vector<TCM_MAPOBJ_UPDATE> received;
};

TEST_F(Destroy, TreesFallAwayFromTheVehicle) {
  const auto tree = AddTree(7);
  // The hit comes from x = 98 and the tree stands at x = 100, so it has to fall towards positive
  // x. The second call must neither restart the fall nor send a second report.
  AddFalldownObj(&own, tree, {98, 1, 100}, FalldownTreeEffectID());
  AddFalldownObj(&own, tree, {98, 1, 100}, FalldownTreeEffectID());  // both tracks hit it
  EXPECT_FALSE(Blocks(~0u)) << "a falling tree blocks no vehicle";
  Run(0.3f);
  EXPECT_GT(Tilt(*tree), 10);
  EXPECT_LT(Tilt(*tree), 60);
  Run(1.5f);
  EXPECT_NEAR(Tilt(*tree), 87, 2);
  EXPECT_GT(tree->Up().x, 0.99f);
  Run(4.5f);
  EXPECT_FALSE(tree->Active());

  ASSERT_EQ(received.size(), 1u) << "reported to the server once";
  EXPECT_EQ(received[0].obj->id, 7u);
  EXPECT_GT(received[0].obj->param->x, 0.99f);
  // The relay names another direction and comes after the tree has gone; it must not bring the
  // tree back.
  ServerAddFalldownObj(7, engine::kForward, false, 0);  // the server's relay of the same fall
  Run(0.3f);
  EXPECT_FALSE(tree->Active());
}

TEST_F(Destroy, OthersFellTreesToo) {
  const auto tree = AddTree(7);
  AddFalldownObj(&other, tree, {100, 0, 98}, 0);
  EXPECT_TRUE(received.empty());
  Run(1);
  EXPECT_GT(tree->Up().z, 0.99f);

  const auto second = AddTree(8), third = AddTree(9), fourth = AddTree(10);
  // The third argument tells whether the fall is already past, and the fourth how many seconds
  // ago. Tree 8 falls from upright in spite of its 1, tree 9 lies down at once, and tree 10,
  // felled 45 seconds ago, is gone.
  ServerAddFalldownObj(8, {-1, 0, 0}, false, 1);
  ServerAddFalldownObj(9, {0, 0, -1}, true, 2);  // before this player joined
  ServerAddFalldownObj(10, {0, 0, -1}, true, 45);
  ServerAddFalldownObj(11, {0, 0, -1}, true, 45);  // there is no such tree
  Run(0.1f);
  EXPECT_LT(Tilt(*second), 30);
  EXPECT_GT(third->Up().z, -1.01f);
  EXPECT_LT(third->Up().z, -0.99f);
  EXPECT_FALSE(fourth->Active());
  Run(1);
  EXPECT_LT(second->Up().x, -0.99f);
}

TEST_F(Destroy, SomeTreesTurnIntoGrass) {
  const auto tree = AddTree(7, GameActor::LAYER_FALL_DOWN_TREE_GRASS);
  AddFalldownObj(&own, tree, {98, 0, 100}, 0);
  Run(2);
  // The point is 4 units along the fallen trunk. Grass appears there between 2 and 5 seconds after
  // the hit, not as soon as the tree is down.
  EXPECT_FALSE(Blocks(engine::Layers(GameActor::LAYER_GRASS), {104, 1, 100}));
  Run(3);
  EXPECT_TRUE(Blocks(engine::Layers(GameActor::LAYER_GRASS), {104, 1, 100}));
  Run(10);
  // About 15 seconds in, this tree is still there, while an ordinary one is gone after little more
  // than 6.
  EXPECT_TRUE(tree->Active());
  Run(8);
  EXPECT_FALSE(tree->Active());
}

TEST_F(Destroy, ObjectsThatCantFallVanish) {
  const auto pole = Add("Pole", GameActor::LAYER_FALL_DOWN_TREE), crate = Add("Crate", GameActor::LAYER_DESTORY_WOOD);
  const auto tree = AddTree(7), wire = Node::New("Wire");
  tree->Add<ElectricWireObjDestroy>()->RightObj = wire;
  // No time passes in this test, so what vanishes has to do so within the call. The wire goes with
  // the tree it is tied to, though the tree itself stays active and no vehicle is given.
  AddFalldownObj(&own, pole, {}, 0);
  AddDestoryObj(&own, crate, 0);
  AddFalldownObj({}, tree, {98, 0, 100}, 0);
  EXPECT_FALSE(pole->Active());
  EXPECT_FALSE(crate->Active());
  EXPECT_FALSE(wire->Active());
  EXPECT_TRUE(tree->Active());
  EXPECT_TRUE(received.empty());
}

// ---- cover

struct BreakingCover : Destroy {
  BreakingCover() {
    // The camera's place matters: cover at z = 100 shows its pieces when it breaks, cover at z = 0
    // doesn't.
    GameActor::GetCachedCamera()->Node().SetPosition({100, 2, 80});
    const auto piece = Node::NewTemplate("Pieces");
    piece->Add<engine::MeshRenderer>();
    pieces = std::make_shared<engine::NodeTemplate>(piece);
  }
  Ref<Node> AddCover(int id, Vec3 at, bool breaks = true) {
    // The lightmap number is there to be found again on the pieces. Without a BrokenAsset the wall
    // can only vanish.
    const auto node = Add("Wall", GameActor::LAYER_BUNKER_BROKEN_BUFF, at);
    node->Add<engine::MeshRenderer>()->lightmap = 3;
    const auto cover = node->Add<BunkerBroken>();
    cover->mInstanceID = id;
    if (breaks) cover->BrokenAsset = pieces;
    game.Step();
    return node;
  }
  std::shared_ptr<engine::NodeTemplate> pieces;
};

TEST_F(BreakingCover, BreaksIntoPieces) {
  const auto wall = AddCover(5, {100, 2, 100});
  BunkerBroken::SyncHp(5, 70);
  BunkerBroken::SyncHp(6, 70);
  EXPECT_EQ(wall->Get<BunkerBroken>()->Hp, 70);
  BunkerBroken::Broken(5, false);
  EXPECT_FALSE(wall->Active());
  const auto shown = engine::Find("Pieces");
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->Position(), wall->Position());
  EXPECT_EQ(shown->Get<engine::MeshRenderer>()->lightmap, 3);
  // The pieces outlast 9 seconds but not 11; the reference turns false once their node is gone.
  Run(9);
  EXPECT_TRUE(shown);
  Run(2);
  EXPECT_FALSE(shown);
}

TEST_F(BreakingCover, TheServerReportsFallenTreesAndBrokenCover) {
  // Plays the server: hands the record to the handler registered for the command.
  const auto say = [](std::uint32_t command, auto record) {
    for (const StageMessage& message : SceneryBattleMessages())
      if (message.Cmd == command) message.Func(MessageObject::New(message.CmdType, command, std::move(record)));
  };
  GameArenaManager arena;
  arena.OnArenaGameStart(0, 600, 600);
  const auto lying = AddTree(7), falling = AddTree(8), hit = AddCover(5, {100, 2, 100}),
             broken = AddCover(6, {100, 2, 100});
  // The status is the game time of the fall, so the arena must have started first. A fall 3
  // seconds ago gets the current time minus 3.
  const auto fall = [&](std::uint32_t id, int secondsAgo) {
    return TMapObj{.id = id, .status = float(arena.GetGameTimeFromStart() - secondsAgo), .param = TPosition{.x = 1}};
  };
  for (const StageMessage& message : SceneryBattleMessages())
    message.Func(MessageObject::New(message.CmdType, message.Cmd));  // empty messages
  // Ids 70 and 60 belong to nothing in the scene, and the handlers must still deal with the valid
  // id beside them.
  say(SM_MAPOBJ_INIT, TSM_MAPOBJ_INIT{.objs = {fall(7, 3), fall(70, 3)}});
  say(SM_MAPOBJ_UPDATE, TSM_MAPOBJ_UPDATE{.obj = fall(8, 0)});
  say(SM_BULLET_HIT_BREAKABLE, TSM_BULLET_HIT_BREAKABLE{.breakable = {{.BreakableID = 5, .NewHP = 40}}});
  say(SM_BREAKABLE_BROKEN, TSM_BREAKABLE_BROKEN{.BreakableID = {6, 60}});
  EXPECT_NEAR(Tilt(*lying), 89, 1);
  // A new fall starts upright and moves only with Run, while the older one is laid down by the
  // message itself.
  EXPECT_EQ(Tilt(*falling), 0);
  EXPECT_EQ(hit->Get<BunkerBroken>()->Hp, 40);
  EXPECT_TRUE(hit->Active());
  EXPECT_FALSE(broken->Active());
  Run(2.5f);
  EXPECT_FALSE(lying->Active()) << "it fell earlier";
  EXPECT_GT(falling->Up().x, 0.99f);
}

TEST_F(BreakingCover, IsGoneWhetherSeenOrNot) {
  const auto behind = AddCover(1, {100, 2, 0}), plain = AddCover(2, {100, 2, 100}, false),
             past = AddCover(3, {100, 2, 100});
  // Four ways to leave no pieces: out of view, nothing to break into, broken in the past, and no
  // such cover.
  BunkerBroken::Broken(1, false);
  BunkerBroken::Broken(2, false);
  BunkerBroken::Broken(3, true);
  BunkerBroken::Broken(4, false);
  for (const auto& wall : {behind, plain, past}) EXPECT_FALSE(wall->Active());
  EXPECT_FALSE(engine::Find("Pieces"));
  // Comes last because its pieces would spoil the check above. It also shows that a hit by a
  // vehicle breaks cover just as the server's word does.
  const auto shot = AddCover(8, {100, 2, 100});
  AddDestoryObj(&own, shot, DestoryConvreteEffectID());
  EXPECT_TRUE(engine::Find("Pieces"));
}

}  // namespace
