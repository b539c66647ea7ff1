/*
 * Packs graph designs with PackDesign and checks the text that comes out, the graph that NodeBase
 * reads from it, and the messages for faulty designs. The game's own designs come from data/ai.
 * The others are written into a temporary folder with Write, and Fault turns the exception of a
 * failed pack into its text so that it can be compared.
 */
#include "tools/graphpack/Designer.h"

#include "base/Files.h"
#include "battle/nodegraph/NodeBase.h"

#include <gmock/gmock.h>

#include <unistd.h>

namespace {

namespace fs = std::filesystem;

struct GraphPack : testing::Test {
  GraphPack() { fs::create_directories(folder); }
  ~GraphPack() override { fs::remove_all(folder); }
  void Write(const std::string& name, std::string_view text) { GameUtil::SaveStringToFile(folder / name, text); }
  // Returns "none" if the design could be packed, which matches none of the expected messages.
  // Exceptions other than runtime_error pass through and fail the test.
  std::string Fault(const std::string& name) {
    try {
      PackDesign(folder, name, {"enemy", 'B'});
      return "none";
    } catch (const std::runtime_error& fault) {
      return fault.what();
    }
  }
  // The process ID keeps test processes that run at the same time out of each other's files.
  const fs::path folder = fs::temp_directory_path() / ("graphpack" + std::to_string(::getpid()));
};

// The graphs that the game ships: client and server get their own parts, and the game can read them.
TEST_F(GraphPack, PacksTheGamesGraphs) {
  EXPECT_THAT(FindDesigns("data/ai"), testing::IsSupersetOf({"attack", "defend", "flank", "hunt", "snipe", "stand"}));
  for (const std::string& name : FindDesigns("data/ai")) {
    const std::string text = PackDesign("data/ai", name, {"enemy", 'A'});
    // Reading the packed text and writing it again must give the same text, so nothing gets lost
    // or reordered on the way.
    EXPECT_EQ(NodeBase(FormatNodes(text)).SerializeToString(), text);
  }
  const std::string flank = PackDesign("data/ai", "flank", {"enemy", 'A'});
  EXPECT_THAT(flank, testing::HasSubstr("new AIGetPos_drive.March value(pType=SpawnPoint,StdVehicleID=0,SpawnPointList="
                                        "SpawnPointPos[<SpawnPointName=left,probility=3500><SpawnPointName=right,"
                                        "probility=3500><SpawnPointName=bbase,probility=3000>]"));
  EXPECT_NE(PackDesign("data/ai", "flank", {"friend", 'A'}), flank);
  EXPECT_THAT(flank,
              testing::HasSubstr(
                  "output_1(drive.March index 1, drive.Home index 1, drive.Press index 1) output_2(drive.Aside"));
}

TEST_F(GraphPack, PutsFilesIntoEachOther) {
  // For "enemy", part is found in part.enemy.txt, its {far} becomes 7.5 and its nodes get names
  // that start with "part.".
  Write("all.txt", "use part far=7.5\nEnd: AIBegin\n");
  Write("part.enemy.txt",
        "x position: VariableFloat f={far}  # names that graph files can't hold\n"
        "Begin: AIBegin -> Compare, Set\n"
        "Set: NodeVarSet Src=position Dest=x\n"
        "Compare: NodeVariableCompare VA=x B=3\n"
        "  2 -> Set, Timer.ResetNoOut\n"
        "Timer: AITimer\n");
  const NodeBase graph(FormatNodes(PackDesign(folder, "all", {"enemy", 'B'})));
  // End, the two variables x and position, and Begin, Set, Compare and Timer.
  ASSERT_EQ(graph.NodeObjects().size(), 7u);
  const auto& compare = static_cast<const OpBase&>(*graph.GetOpByName("part.Compare"));
  // The line "2 -> Set, Timer.ResetNoOut" gives output 2 two links in the order written, so the
  // second leads to the timer. ResetNoOut is the timer's second input, hence index 1.
  ASSERT_EQ(compare.Outputs[2].size(), 2u);
  EXPECT_EQ(graph.NodeObjects()[std::size_t(compare.Outputs[2][1].LinkedOp)]->OpName, "part.Timer");
  EXPECT_EQ(compare.Outputs[2][1].InputLinkIdx, 1);
  EXPECT_EQ(FindDesigns(folder), std::vector<std::string>{"all"});
}

TEST_F(GraphPack, SaysWhatIsWrongAndWhere) {
  // The number after the colon is the line in the design, with empty lines counted: two of them
  // before a faulty node give :3. A bad link is reported where it is written, not at the node it
  // points to.
  const struct {
    std::string_view text, fault;
  } cases[] = {
      {"A: AIBegin\nB: AITimer\n  Over Gaet -> A\n",
       ":3: AITimer has no output Over Gaet, but: Over Gate, Time Counting"},
      {"A: AIBegin -> B.Reset\nB: AITimer\n", ":1: AITimer has no input Reset, but: In, ResetNoOut"},
      {"A: AIBegin -> C\nB: AITimer\n", ":1: there is no C here"},
      {"\n\nA: AITimer GateTim=3\n", ":3: AITimer has no GateTim, but: bAutoReset, GateTime"},
      {"A: AITimer GateTime=soon\n", ":1: GateTime can't be \"soon\""},
      {"A: AIGetPos pType=Slef\n", ":1: pType can't be \"slef\""},
      {"A: AIGetPos SpawnPointList=\n", ":1: SpawnPointList is a list"},
      {"A: AIGetPos SpawnPointList=(Left 1 2)\n", ":1: \"left 1 2\" is too long"},
      {"A: AIMove MoveTargetPos=goal\n", ":1: there is no variable goal above"},
      {"A: AITimre\n", ":1: there is no AITimre"},
      {"A: AIBegin\nA: AIBegin\n", ":2: there are two A"},
      {"A: AITimer GateTime={time}\n", ":1: who uses this file must say time=…"},
      {"use other\n", ":1: there is no "},
      {"use bad\n", "uses itself"},
  };
  for (const auto& [text, fault] : cases) {
    // Each case replaces the same file, and its name matters: "use bad" is a file that uses
    // itself.
    Write("bad.txt", text);
    EXPECT_THAT(Fault("bad"), testing::AllOf(testing::HasSubstr("bad.txt"), testing::HasSubstr(fault))) << text;
  }
}

}  // namespace
