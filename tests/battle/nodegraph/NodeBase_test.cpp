/*
 * Reads graphs of nodes from text, builds, copies, writes and runs them, and checks each of these
 * steps. FormatNodes turns text into plain NodeSession records, the NodeBase constructor makes
 * linked nodes of them, and SerializeToString goes the other way. To run, a node is queued in an
 * enabled graph and UpdateOp then follows the links from it. The fixture gives each test an engine
 * and an empty, enabled graph, while Note nodes log their runs in one static list that the fixture
 * clears.
 */
#include "battle/nodegraph/NodeBase.h"
#include "battle/nodegraph/CommonNodes.h"
#include "engine/engine.h"
#include "resources/CryptoDatas.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Records which operations ran, and with which impulses.
struct Note final : OpBase {
  // Both outputs fire by themselves after Activated, which therefore only has to take its note.
  static constexpr Ports kPorts{.in = {"In", "Other"}, .out = {"First", "Second"}, .bAutoActivateOuputLinks = true};
  // Shared by the Note nodes of all graphs and outliving them, so it has to be cleared before each
  // test.
  static inline std::vector<std::string> ran;
  // An entry is the node's name and the numbers of the inputs with an impulse: "c01" has both, and
  // a node that was queued by hand has none.
  void Activated() override { ran.push_back(OpName + (HasImpulse(0) ? "0" : "") + (HasImpulse(1) ? "1" : "")); }
};

struct NodeBaseTest : testing::Test {
  NodeBaseTest() {
    Note::ran.clear();
    graph.bEnabled = true;
  }
  // Starts a node by hand and does a single update. The name must exist, as the result of the
  // search is dereferenced unchecked.
  void Run(NodeBase& in, std::string_view name) {
    in.QueueOp(static_cast<OpBase&>(*in.GetOpByName(name)));
    in.UpdateOp();
  }
  engine::Engine engine;
  NodeBase graph;
};

// Only two of the pieces become nodes: the group frame is dropped, the lone semicolon is empty,
// and the text after the last semicolon is ignored.
TEST_F(NodeBaseTest, ReadsAFile) {
  const auto nodes = FormatNodes(
      "new NodeGroup_Frame1 Position(x=0,y=0);\r\n"
      "new AIArmsAttack_Attack1 value(EquipType=Equipment_MainCannon,List=Weapon[<Type=Gun,probility=70><Type=Mine>],"
      "At=Vector3<x=1,y=2>,b=True) output_2(Move_1 index 0, Aim index 1) var_0(Delay, Far) Position(x=1,y=-4) group=A; "
      ";"
      "new VariableInt_Far;left over");
  ASSERT_EQ(nodes.size(), 2u);
  const NodeSession& attack = nodes[0];
  // The first underscore parts type from name, and both keep their case, whereas names and values
  // in the brackets come out in lower case.
  EXPECT_EQ(attack.NodeType + " " + attack.NodeName, "AIArmsAttack Attack1");
  ASSERT_EQ(attack.ValueSessions.size(), 4u);
  EXPECT_EQ(attack.ValueSessions[0].VirableName, "equiptype");
  EXPECT_EQ(attack.ValueSessions[0].VirableValue, "equipment_maincannon");
  ASSERT_TRUE(attack.ValueSessions[1].VariableList);
  const auto& weapons = *attack.ValueSessions[1].VariableList;
  ASSERT_EQ(weapons.size(), 2u);
  EXPECT_EQ(weapons[0].ClassValueList[1].VirableValue, "70");
  EXPECT_EQ(weapons[1].ClassValueList[0].VirableValue, "mine");
  EXPECT_EQ(attack.ValueSessions[2].VariableClass->ClassValueList[1].VirableValue, "2");
  EXPECT_EQ(attack.ValueSessions[3].VirableValue, "true");
  // Only output_2 is given, so the list grows to three and the outputs before it stay empty.
  ASSERT_EQ(attack.OutSessions.size(), 3u);
  EXPECT_TRUE(attack.OutSessions[0].empty());
  // A link's target loses its underscore and its capitals: Move_1 is looked for as move1.
  EXPECT_EQ(attack.OutSessions[2][0].LinkNodeName, "move1");
  EXPECT_EQ(attack.OutSessions[2][1].LinkPortIndex, 1);
  EXPECT_EQ(attack.VarSessions[0][1].VarName, "far");
  EXPECT_EQ(nodes[1].NodeName, "Far");
}

TEST_F(NodeBaseTest, RefusesADamagedFile) {
  for (const char* text :
       {"new AITimer;", "new AITimer_A output(B index 0);", "new AITimer_A output_x(B index 0);",
        "new AITimer_A output_0(B 0);", "new AITimer_A output_0(B index 0;", "new AITimer_A value(a=B[c=1]);"})
    EXPECT_THROW(FormatNodes(text), std::runtime_error) << text;
  // These can be split into nodes but not built: an unknown type, two names that differ only in
  // case, an output that a hub doesn't have, a variable link to a node that is no variable, and a
  // word in place of a number.
  for (const char* text :
       {"new Nothing_A;", "new NodeKismitHub_A; new NodeKismitHub_a;", "new NodeKismitHub_A output_1(A index 0);",
        "new NodeVarSwitch_A var_0(B);new NodeKismitHub_B;", "new VariableInt_A value(i=many);"})
    EXPECT_THROW(NodeBase(FormatNodes(text)), std::runtime_error) << text;
}

TEST_F(NodeBaseTest, ReadsBackWhatItWrites) {
  auto& set = graph.Add<NodeVarSet>("Set");
  set.VarType = VariableBase::VariableType::Var_Float;
  set.f = 0.1f;
  set.b = false;
  auto& hub = graph.Add<NodeKismitHub>("Hub");
  graph.Add<VariableFloat>("Speed").f = -3.5f;
  graph.Link(hub, 0, set);
  // With links in both directions, one node is named in the text before it is defined, so reading
  // has to make all nodes before it links them.
  graph.Link(set, 0, hub);
  graph.LinkVar(set, 1, *graph.GetOpByName("speed"));
  const std::string text = graph.SerializeToString();
  EXPECT_THAT(text, testing::HasSubstr("new NodeKismitHub_Hub value(bSync=False) output_0(Set index 0) ; \r\n"));
  // Comparing the text of a second graph covers values and links at once. It also shows that 0.1,
  // which has no exact binary form, comes back unchanged.
  EXPECT_EQ(NodeBase(FormatNodes(text)).SerializeToString(), text);
  std::vector<std::uint8_t> bytes(text.begin(), text.end());
  // Applied to plain text first, so each of the two calls has to undo the other in this order.
  CryptoDatas::DoDecryptoDatas(bytes);
  EXPECT_FALSE(std::ranges::equal(bytes, text));
  CryptoDatas::DoEncryptoDatas(bytes);
  EXPECT_TRUE(std::ranges::equal(bytes, text));
}

// Node a sends impulses to b and c, but b and what follows it run first. By the time c has its
// turn it holds input 1 from a and input 0 from b, and so runs once, as "c01". The link to input 7
// doesn't start a again.
TEST_F(NodeBaseTest, RunsDepthFirst) {
  auto &a = graph.Add<Note>("a"), &b = graph.Add<Note>("b"), &c = graph.Add<Note>("c"), &d = graph.Add<Note>("d");
  graph.Link(a, 0, b);
  graph.Link(a, 1, c, 1);
  graph.Link(b, 0, d);
  graph.Link(b, 1, c);
  graph.Link(b, 0, a, 7);  // there is no such input
  Run(graph, "a");
  EXPECT_THAT(Note::ran, ElementsAre("a", "b0", "d0", "c01"));
}

TEST_F(NodeBaseTest, CopiesAreIndependent) {
  auto& counter = graph.Add<NodeCounter>("Count");
  auto& number = graph.Add<VariableInt>("Number");
  graph.LinkVar(counter, 0, number);
  graph.Link(graph.Add<NodeKismitHub>("Hub"), 0, counter);
  // Copied after linking: if the copied link still led to the first graph's variable, the two runs
  // would change that one instead.
  NodeBase copy(graph);
  Run(copy, "Hub");
  Run(copy, "Hub");
  EXPECT_EQ(static_cast<VariableInt&>(*copy.GetOpByName("Number")).i, 2);
  EXPECT_EQ(number.i, 0);
}

TEST_F(NodeBaseTest, ValuesCanChangeAtRunTime) {
  NodeBase level(FormatNodes("new NodeCounter_Count; new VariableInt_Far value(i=3);"));
  // The node is found whatever the case of its name. Text without a node changes nothing, but an
  // unknown name is refused.
  level.SetOpObject("new VariableInt_far value(i=8);");
  level.SetOpObject("nothing");
  EXPECT_EQ(static_cast<VariableInt&>(*level.GetOpByName("Far")).i, 8);
  EXPECT_THROW(level.SetOpObject("new VariableInt_Near value(i=8);"), std::runtime_error);
}

TEST_F(NodeBaseTest, StopsEndlessLoops) {
  auto& a = graph.Add<Note>("a");
  graph.Link(a, 0, a);
  Run(graph, "a");
  EXPECT_EQ(Note::ran.size(), 50u);
  Run(graph, "a");
  // The limit of 50 isn't renewed by the next update: once stopped, the graph doesn't run again.
  EXPECT_EQ(Note::ran.size(), 50u);
}

// Two operands, an operation, and its result.
TEST_F(NodeBaseTest, Calculates) {
  using enum NodeVarAritmetic::AritmeticType;
  using enum VariableBase::VariableType;
  auto& sum = graph.Add<NodeVarAritmetic>("Sum");
  auto &a = graph.Add<VariableFloat>("A"), &b = graph.Add<VariableFloat>("B"), &result = graph.Add<VariableFloat>("R");
  graph.LinkVar(sum, 0, a);
  graph.LinkVar(sum, 1, b);
  graph.LinkVar(sum, 2, result);
  // Whole numbers are cut before they are added, so 1.9 and 1.9 give 1 + 1 = 2 and not 3. Division
  // cuts towards zero: 7 / -2 is -3, but -3.5 with floats.
  const struct {
    VariableBase::VariableType type;
    NodeVarAritmetic::AritmeticType how;
    float a, b, result;
  } cases[] = {{Var_Int, Division, 7, -2, -3}, {Var_Int, Division, 7, 0, -1},
               {Var_Int, Add, 1.9f, 1.9f, 2},  {Var_Float, Division, 7, -2, -3.5f},
               {Var_Float, Reduce, 7, 2, 5},   {Var_Float, Product, 7, 2, 14},
               {Var_Bool, Add, 1, 1, -1}};
  for (const auto& one : cases) {
    sum.paramType = one.type;
    sum.aritType = one.how;
    a.f = one.a;
    b.f = one.b;
    // A mark for "nothing written": it must survive a division by zero and an operation on truth
    // values.
    result.f = -1;
    Run(graph, "Sum");
    EXPECT_EQ(result.f, one.result) << int(one.type) << int(one.how);
  }
}

TEST_F(NodeBaseTest, LevelEventsFire) {
  const auto text =
      "new EventTrigPerFrame_Tick value(MaxTriggerCount=2) output_0(Count index 0);"
      "new EventLevelBegin_Begin output_0(Count index 0);"
      "new NodeCounter_Count;";
  NodeBase level(FormatNodes(text));
  const auto& count = static_cast<NodeCounter&>(*level.GetOpByName("Count"));
  level.bEnabled = true;
  level.BeginPlay();
  EXPECT_EQ(count.A, 0);
  level.UpdateOp();
  EXPECT_EQ(count.A, 1);
  for (int i = 0; i < 5; ++i) level.UpdateOp();
  // Six updates give three counts: one from the beginning of the level and two from the event per
  // frame, which its MaxTriggerCount then stops.
  EXPECT_EQ(count.A, 3);
}

}  // namespace
