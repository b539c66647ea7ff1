/*
 * Runs single behaviour nodes in a small graph of their own and checks which outputs they activate
 * and what they write to linked variables. Trial builds that graph around one node and one
 * vehicle; a test sets the node's options, moves vehicles or time, and calls Run() for the list of
 * outputs reached. The node and its graph live as long as the Trial, so what a node remembers
 * carries over from one Run() to the next, and the order of the calls matters. The vehicles come
 * from the battle fixture that the tests share.
 */
#include "battle/ai/AimingNodes.h"
#include "battle/ai/ConditionNodes.h"
#include "battle/ai/FightingNodes.h"
#include "battle/ai/MovingNodes.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/nodegraph/Variables.h"
#include "tests/battle/TestBattle.h"

#include <gmock/gmock.h>

namespace {

// Counts how often it was reached.
struct Reached final : OpBase {
  int times = 0;
  void Activated() override { ++times; }
};

struct Hub final : OpBase {
  static constexpr Ports kPorts{.bAutoActivateOuputLinks = true};
};

// A vehicle's graph with a single node, which runs on request.
template <class Node> struct Trial {
  // Puts a Hub before each input and a Reached behind each output, named "in0", "out0" and so on.
  // Run() finds the inputs by these names.
  explicit Trial(VehicleBase& vehicle) {
    graph.bEnabled = true;
    graph.AIVehicleBase = &vehicle;
    for (int i = 0; i < node.GetPorts().in.size(); ++i)
      graph.Link(graph.Add<Hub>("in" + std::to_string(i)), 0, node, i);
    for (int i = 0; i < node.GetPorts().out.size(); ++i)
      graph.Link(node, i, *outputs.emplace_back(&graph.Add<Reached>("out" + std::to_string(i))));
  }
  // Returns the outputs that were activated.
  std::vector<int> Run(int input = 0) {
    // The counters are cleared first, so the result belongs to this run alone: {0} means that only
    // output 0 was activated, and an empty list that none was.
    for (Reached* output : outputs) output->times = 0;
    graph.QueueOp(static_cast<OpBase&>(*graph.GetOpByName("in" + std::to_string(input))));
    graph.ExcuteActiveOps();
    std::vector<int> reached;
    for (std::size_t i = 0; i < outputs.size(); ++i)
      if (outputs[i]->times) reached.push_back(int(i));
    return reached;
  }
  // The order of these members matters: the node is added to the graph when it is initialised, so
  // the graph must be declared before it.
  AIMainNode graph;
  Node& node = graph.Add<Node>("node");
  std::vector<Reached*> outputs;
};

using Outputs = std::vector<int>;

struct Nodes : testing::Test, TestBattle {
  Ref<VehicleBase> Add(int id, int camp, engine::Vec3 at, bool driven = true) {
    const Ref<VehicleBase> vehicle = Vehicle(id);
    vehicle->ArenaCamp = camp;
    vehicle->ShowAt(at, 0);
    // Vehicles without this stand for those that another client computes.
    if (driven) vehicle->InitAINode("nothing");
    return vehicle;
  }
};

}  // namespace

// A graph with a name that a node doesn't know isn't loaded at all.
TEST_F(Nodes, GraphsOfOtherToolsNameTheirChoices) {
  const NodeBase graph(FormatNodes(
      "new AIBossBirth_A value(bType=DefendTarget,bUseOnce=True,bSync=False); new AIObjectIsDie_B value(EType=AI);"
      "new AIDetectTarget_C value(VehicleType=Vehicle_Artillery,DetectType=AIPlayer);"
      "new AIGetAtribute_D value(AtributeType=HP,VType=Current); new AIGetPos_E value(pType=CurrentTarget);"
      "new AIArmsAttack_F value(EquipType=Equipment_Rocket);"));
  // It is enough to look at one node: a single unknown name among all of these would have left the
  // graph empty.
  EXPECT_EQ(graph.GetTypeNodes<AIBossBirth>().at(0)->bType, EPataBattleMode::DefendTarget);
}

// Vehicle 1 is the player's. On each side, this client computes one vehicle, and another client the other one.
TEST_F(Nodes, DetectTypesDependOnThePlayersSide) {
  using enum AIDetectTarget::EDetectType;
  // All vehicles stand on one line, so distances are differences in z. Seen from vehicle 2,
  // vehicle 5 is 15 m away and vehicle 3 is 20 m away.
  const auto friendly = Add(2, 0, {0, 0, 0}), hostile = Add(3, 1, {0, 0, 20});
  arena->GetLocalVehicle()->ShowAt({0, 0, -30}, 0);
  Add(4, 0, {0, 0, 5}, false);
  Add(5, 1, {0, 0, 15}, false);
  const struct {
    Ref<VehicleBase> who;
    AIDetectTarget::EDetectType type;
    int distance, found;
  } cases[] = {
      {friendly, AI, -1, 5},  {friendly, AIPlayer, -1, -1}, {friendly, Player, -1, 4},  {friendly, AI, 149, -1},
      {friendly, AI, 150, 5}, {hostile, AI, -1, 5},         {hostile, AIPlayer, -1, 2}, {hostile, Player, -1, 4},
  };
  // AI finds vehicle 5 for both searchers, though it is on vehicle 3's own side: the types count
  // from the player's side, not the searcher's. Player finds 4, the nearest on the player's side,
  // and AIPlayer finds 2, which this client computes. A limit of 150 reaches vehicle 5 at 15 m and
  // 149 doesn't, so it counts tenths of a metre; -1 sets no limit.
  for (const auto& one : cases) {
    Trial<AIDetectTarget> trial(*one.who);
    auto& found = trial.graph.Add<VariableInt>("found");
    trial.graph.LinkVar(trial.node, 0, found);
    trial.node.bUseRealDetect = false;
    trial.node.DetectType = one.type;
    trial.node.mCustomDetectDistance = one.distance;
    EXPECT_EQ(trial.Run(), Outputs{one.found < 0 ? 1 : 0});
    EXPECT_EQ(found.i, one.found) << one.who->GetVehicleID() << " " << int(one.type) << " " << one.distance;
  }
  Trial<AIDetectTarget> sees(*hostile);  // no vehicle is in the player's view
  // Here bUseRealDetect keeps its default, and the search that found vehicle 4 above now finds
  // nothing.
  sees.node.DetectType = Player;
  EXPECT_EQ(sees.Run(), Outputs{1});
}

TEST_F(Nodes, KeepsItsTargetForAWhile) {
  const auto vehicle = Add(2, 1, {});
  const auto target = Add(3, 0, {0, 0, 10}, false);
  Trial<AIDetectTarget> trial(*vehicle);
  trial.node.DetectType = AIDetectTarget::EDetectType::Player;
  trial.node.bUseRealDetect = false;
  Step(2);
  EXPECT_EQ(trial.Run(), Outputs{0});
  vehicle->SetAimedTarget(target);
  // With a target, the node stays silent at first: 1.4 s after its last answer it activates
  // nothing, after 1.6 s it answers again.
  Step(1.4);
  EXPECT_EQ(trial.Run(), Outputs{});
  Step(0.2);
  EXPECT_EQ(trial.Run(), Outputs{0});
}

TEST_F(Nodes, ATargetInAThicketIsLostAndSearchedForWhereItWasSeen) {
  const auto node = engine::Node::New("thicket");
  node->SetLayer(GameActor::LAYER_GRASS);
  node->SetPosition({0, 0, 50});
  node->Add<engine::BoxCollider>()->SetSize({8, 8, 8});
  const auto vehicle = Add(2, 1, {50, 0, 50});
  const auto target = Add(3, 0, {0, 0, 80}, false);
  Trial<AIDetectTarget> eyes(*vehicle);
  eyes.node.DetectType = AIDetectTarget::EDetectType::AI;
  eyes.node.bUseRealDetect = false;
  Trial<AIGetLostPos> search(*vehicle);
  auto& place = search.graph.Add<VariableVector>("place");
  search.graph.LinkVar(search.node, 0, place);
  const auto step = [&] {
    Step(0.5);
    arena->UpdateVehicleManager();
    search.graph.UpdateOp();
  };
  enum { Yes, No };
  PlayOffline();
  arena->OnArenaGameStart(0, 1000, -1);
  // The player changes to the searcher's side, so that vehicle 3 is an enemy of the player and the
  // type AI applies to it.
  arena->GetLocalVehicle()->ArenaCamp = 1;
  vehicle->SetAimedTarget(target);
  // This step must come before the target moves: the place expected later, z = 80, is where it
  // stood in the open, not the thicket at z = 50.
  step();
  EXPECT_EQ(vehicle->GetAimedTarget(), target);
  EXPECT_EQ(search.Run(), Outputs{No});
  target->ShowAt({0, 0, 50}, 0);
  step();
  EXPECT_TRUE(target->IsHidden());
  EXPECT_FALSE(vehicle->GetAimedTarget());
  EXPECT_EQ(eyes.Run(), Outputs{1});
  EXPECT_EQ(search.Run(), Outputs{Yes});
  EXPECT_EQ(place.z, 80);
  // The searcher is now 6 m from the place where the target was last seen, so there is nothing
  // left to drive to.
  vehicle->ShowAt({6, 0, 80}, 0);
  EXPECT_EQ(search.Run(), Outputs{No}) << "it is there";
  vehicle->ShowAt({6, 0, 50}, 0);
  step();
  EXPECT_EQ(eyes.Run(), Outputs{0}) << "from nearby, it sees it";
}

TEST_F(Nodes, FiresOverLowWallsButNotThroughFriends) {
  const auto wall = engine::Node::New("wall");
  wall->SetLayer(GameActor::LAYER_BUNKER);
  wall->SetPosition({0, 0, 30});
  const auto box = wall->Add<engine::BoxCollider>();
  // The mate stands only 1 m beside the line of fire, halfway to the target, which is enough to
  // forbid the shot.
  const auto vehicle = Add(2, 1, {}), mate = Add(3, 1, {1, 0, 40});
  vehicle->SetAimedTarget(Add(4, 0, {0, 0, 80}, false));
  Trial<AIHasShot> trial(*vehicle);
  enum { Yes, No };
  EXPECT_EQ(trial.Run(), Outputs{No});
  mate->ShowAt({8, 0, 40}, 0);
  box->SetSize({20, 2.4f, 1});  // up to 1.2 m
  EXPECT_EQ(trial.Run(), Outputs{Yes});
  // The box is centred on the ground, so it now rises to 3 m and blocks the shot.
  box->SetSize({20, 6, 1});
  EXPECT_EQ(trial.Run(), Outputs{No});
}

TEST_F(Nodes, MoveEndsAtTheTargetOrWhenStuck) {
  const auto vehicle = Add(2, 1, {50, 0, 50});
  Trial<AIMove> trial(*vehicle);
  auto& to = trial.graph.Add<VariableVector>("to");
  trial.graph.LinkVar(trial.node, 0, to);
  enum { Moving, Finished, Failed };
  const auto driveTo = [&](float x) {
    to.x = x;
    // With x = 0, z becomes 0 as well, because the node takes the zero vector for a missing
    // target. Otherwise the target lies on the vehicle's own line: x = 60 is 10 m away and counts
    // as reached, x = 90 is 40 m away.
    to.z = x == 0 ? 0.f : 50.f;
    return trial.Run();
  };
  EXPECT_EQ(driveTo(0), Outputs{Failed});  // no target
  EXPECT_EQ(driveTo(60), Outputs{Finished});
  EXPECT_EQ(driveTo(90), Outputs{Moving});
  LockStepManager& clock = LockStepManager::Instance();
  clock.SetGameTurn(clock.GameTurn() + 24);
  EXPECT_EQ(trial.Run(), Outputs{Moving});  // the server may still answer
  clock.SetGameTurn(clock.GameTurn() + 1);
  EXPECT_EQ(trial.Run(), Outputs{Failed});
  EXPECT_EQ(trial.Run(), Outputs{Moving});  // sends a new request

  // Some servers don't send a path, but drive it by orders.
  FrameLogicManager::Instance().GetLogicLock(*vehicle).SetActorState(Num(ControlEvent::ForwardBegin), true, 16);
  clock.SetGameTurn(clock.GameTurn() + 25);
  EXPECT_EQ(trial.Run(), Outputs{Moving});
}

TEST_F(Nodes, AMissingTargetHasNoPosition) {
  const auto vehicle = Add(2, 1, {50, 0, 50});
  Trial<AIGetPos> trial(*vehicle);
  auto& place = trial.graph.Add<VariableVector>("place");
  trial.graph.LinkVar(trial.node, 0, place);
  EXPECT_EQ(trial.Run(), Outputs{0});
  EXPECT_EQ(place.x, 50);
  // The vehicle has no target. The node still activates its output, but writes the zero vector,
  // which AIMove takes for no target.
  trial.node.pType = AIGetPos::PosType::CurrentTarget;
  EXPECT_EQ(trial.Run(), Outputs{0});
  EXPECT_EQ(place.x, 0);
  trial.node.bUseOnce = true;
  EXPECT_EQ(trial.Run(), Outputs{});  // used once, until a reset
  // Input 1 is the reset. It activates no output itself, but lets the next run answer again.
  EXPECT_EQ(trial.Run(1), Outputs{});
  EXPECT_EQ(trial.Run(), Outputs{0});
}

// In a battle with several players, another client may compute the convoy's truck.
TEST_F(Nodes, ATruckIsFoundOnAnyClient) {
  constexpr int kTruck = 110043;
  const auto guard = Add(2, 0, {});
  const auto truck =
      arena->CreateRemoteVehicle({.VType = EVehicleType::Vehicle_Razi, .VehicleID = 3, .StdVehicleID = kTruck});
  truck->ArenaCamp = 0;
  truck->ShowAt({50, 0, 50}, 0);
  Trial<AIGetPos> trial(*guard);
  auto& place = trial.graph.Add<VariableVector>("place");
  trial.graph.LinkVar(trial.node, 0, place);
  trial.node.pType = AIGetPos::PosType::AIPlayer;
  trial.node.StdVehicleID = kTruck;
  for (const bool player : {false, true}) {
    // An empty role means that the computer drives vehicle 3, so the truck is found at x = 50.
    // With a role, a player drives it, and the position stays zero.
    ArenaRoster::Ins().Fill({{.roleIndex = 3, .index = 3, .roleId = player ? "7" : ""}}, 1);
    EXPECT_EQ(trial.Run(), Outputs{0});
    EXPECT_EQ(place.x, player ? 0 : 50);
  }
}

TEST_F(Nodes, AHitIsReportedOnce) {
  const auto vehicle = Add(2, 1, {});
  Trial<AIBeAttacked> trial(*vehicle);
  auto& by = trial.graph.Add<VariableInt>("by");
  trial.graph.LinkVar(trial.node, 0, by);
  Step(1);
  vehicle->LastBeAttackTime = GameManager::RealtimeSinceStartup();
  vehicle->LastRemoteAttackId = 7;
  Step(0.9);
  EXPECT_EQ(trial.Run(), Outputs{0});
  EXPECT_EQ(by.i, 7);
  // The first answer uses up the hit, although it is still recent; the variable goes back to -1.
  EXPECT_EQ(trial.Run(), Outputs{1});
  EXPECT_EQ(by.i, -1);
  vehicle->LastBeAttackTime = GameManager::RealtimeSinceStartup();
  Step(1.1);
  EXPECT_EQ(trial.Run(), Outputs{1}) << "too long ago";
}

TEST_F(Nodes, ADestructionIsReportedOncePerLife) {
  const auto vehicle = Add(2, 1, {}), target = Add(3, 0, {});
  Trial<AIObjectIsDie> trial(*vehicle);
  trial.node.EType = AIObjectIsDie::EDieType::CurrentTarget;
  vehicle->SetAimedTarget(target);
  EXPECT_EQ(trial.Run(), Outputs{});
  // The second round shows that a new life makes the node ready to report again.
  for (int i = 0; i < 2; ++i) {
    target->OnDie(0, false, 0);
    EXPECT_EQ(trial.Run(), Outputs{0});
    EXPECT_EQ(trial.Run(), Outputs{});
    target->OnRelive();
    EXPECT_EQ(trial.Run(), Outputs{});
  }
}

TEST_F(Nodes, TimersCountTheFramesInWhichTheyRun) {
  const auto vehicle = Add(2, 1, {});
  Trial<AITimer> trial(*vehicle);
  const auto answers = [&](int frames) {
    std::string answers;
    for (int i = 0; i < frames; ++i) {
      Step(0.25);
      // Adds the number of the activated output for each frame of 0.25 s. "111000" means that the
      // time was up in the fourth frame, after 1 s, and stayed so.
      answers += std::to_string(trial.Run().at(0));
    }
    return answers;
  };
  EXPECT_EQ(answers(6), "111000");
  EXPECT_EQ(trial.Run(1), Outputs{}) << "a reset activates no output";
  trial.node.bAutoReset = true;
  // With the automatic reset, only the fourth frame gives 0; then the count begins again.
  EXPECT_EQ(answers(6), "111011");
}
