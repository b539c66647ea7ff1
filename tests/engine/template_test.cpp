/*
 * Checks that node templates written as JSON become trees of nodes with components, that copying
 * such a tree redirects its links, and that a faulty file still gives its usable parts. The
 * fixture registers the component types and writes the shared files; a test may add files of its
 * own and then calls Open() before it loads anything. Turret is the component that the templates
 * fill, with an enum, nested structs, links, an asset and a rotation among its fields.
 */
#include "engine/render/renderer.h"
#include "tests/engine/assets/files.h"

#include <algorithm>

namespace engine {
namespace {

struct Turret : Component {
  static constexpr std::string_view kName = "Turret";
  // Stored in one byte, so the 300 in the Odd template doesn't fit and has to be reported.
  enum class Kind : std::uint8_t { Small, Large };
  struct Barrel {
    float length = 1;
    Color color;
    static void Describe(auto& v) {
      v("length", &Barrel::length);
      v("color", &Barrel::color);
    }
  };
  Kind kind = Kind::Small;
  std::vector<Barrel> barrels;
  Ref<engine::Node> muzzle;
  std::vector<Ref<MeshRenderer>> plates;
  AssetRef wreck;
  Quat turn;
  // The quoted names are the keys used under "Turret" in the JSON below, so both must change
  // together.
  static void Describe(auto& v) {
    v("kind", &Turret::kind);
    v("barrels", &Turret::barrels);
    v("muzzle", &Turret::muzzle);
    v("plates", &Turret::plates);
    v("wreck", &Turret::wreck);
    v("turn", &Turret::turn);
  }
  bool sawFields = false;
  // Records whether kind and the link were already filled when the component woke; filling them
  // later would leave this false.
  void OnAwake() override { sawFields = kind == Kind::Large && muzzle; }
};

struct Templates : AssetTest {
  Templates() {
    RegisterComponent<Turret>();
    RegisterRenderComponents();
    Write("Wheel.obj", "v 0 0 0\nv 0 0 1\nv 1 0 0\nf 1 2 3\n");
    Write("Wheel.node.json", R"({"name": "Wheel", "scale": [2, 2, 2], "components": {"MeshRenderer": {"mesh": "Wheel"}},
                                 "children": [{"name": "Hub"}]})");
    // Muzzle gives no layer and Left gives no scale, so the tests can see the first take 3 from
    // Gun and the second take 2, 2, 2 from Wheel. The empty plate stands for a link to nothing.
    Write("Tank.node.json", R"({
      "layer": 10, "tag": "Player",
      "components": {"Turret": {"kind": 1, "barrels": [{"length": 4}, {"color": "#00FF00"}], "muzzle": "Gun/Muzzle",
                                "plates": ["Left", ""], "wreck": "Wrecks/Tank", "turn": [0, 90, 0]}},
      "children": [{"name": "Gun", "layer": 3, "children": [{"name": "Muzzle", "pos": [0, 0, 4]}]},
                   {"use": "Wheel", "name": "Left", "pos": [-1, 0, 0], "children": [{"name": "Mud"}],
                    "components": {"MeshRenderer": {"sortingOrder": 7, "enabled": false}}}]})");
  }
};

TEST_F(Templates, AreBuiltWithFieldsLinksAndOtherTemplates) {
  Open();
  const Ref<Node> tank = assets::Load<NodeTemplate>("Tank")->Root();
  EXPECT_EQ(tank->name, "Tank");
  EXPECT_FALSE(tank->Active());
  const Ref<Turret> turret = tank->Get<Turret>();
  ASSERT_EQ(turret->barrels.size(), 2u);
  EXPECT_EQ(turret->barrels[0].length, 4);
  EXPECT_EQ(turret->barrels[1].color, (Color{0, 1, 0, 1}));
  EXPECT_EQ(turret->muzzle, FindBelow(*tank, "Muzzle"));
  // 90 about the y axis takes forward to right, so the three numbers are angles in degrees.
  EXPECT_LT(Distance(turret->turn * kForward, kRight), 1e-5f);
  const Ref<Node> wheel = FindBelow(*tank, "Left");
  EXPECT_EQ(turret->plates.at(0), wheel->Get<MeshRenderer>());
  EXPECT_EQ(turret->plates.at(1), nullptr);
  EXPECT_EQ(wheel->LocalScale(), (Vec3{2, 2, 2}));
  // Hub comes from the Wheel template and Mud from the place that uses it: the children are added
  // to each other.
  EXPECT_EQ(wheel->Children().size(), 2u);
  EXPECT_EQ(wheel->Get<MeshRenderer>()->mesh, assets::Load<Mesh>("Wheel"));
  EXPECT_EQ(wheel->Get<MeshRenderer>()->sortingOrder, 7);
  EXPECT_FALSE(wheel->Get<MeshRenderer>()->Enabled());
  EXPECT_EQ(FindBelow(*tank, "Muzzle")->Layer(), 3);
}

TEST_F(Templates, CloneWithLinksOfTheirOwnAndSharedMeshes) {
  Open();
  std::shared_ptr<NodeTemplate> model;
  assets::LoadAsync<NodeTemplate>("Tank", [&](std::shared_ptr<NodeTemplate> loaded) { model = loaded; });
  ASSERT_TRUE(StepUntil([&] { return model != nullptr; }));
  const Ref<Turret> original = model->Root()->Get<Turret>();
  // Moved from Muzzle to Gun after loading, so the copies must follow the link as it stands now
  // and not the path in the file.
  original->muzzle = FindBelow(*model->Root(), "Gun");
  const Ref<Node> outside = Node::New("outside");
  // b is a copy of a copy, so the links have to be redirected a second time.
  const Ref<Node> a = Clone(*model->Root()), b = Clone(*a, outside);
  for (const Ref<Node>& copy : {a, b}) {
    const Ref<Turret> turret = copy->Get<Turret>();
    EXPECT_TRUE(turret->sawFields);
    EXPECT_EQ(turret->muzzle, FindBelow(*copy, "Gun"));
    EXPECT_EQ(&turret->plates.at(0)->Node(), FindBelow(*copy, "Left").get());
    EXPECT_EQ(turret->plates.at(0)->mesh, original->plates.at(0)->mesh);
    EXPECT_EQ(copy->tag, "Player");
    EXPECT_EQ(copy->Layer(), 10);
  }
  EXPECT_EQ(b->Parent(), outside);
  // This node lies outside the copied tree and has no counterpart in the copy, so the link must
  // stay as it is.
  a->Get<Turret>()->muzzle = outside;
  EXPECT_EQ(Clone(*a)->Get<Turret>()->muzzle, outside);
}

TEST_F(Templates, ReportFaultsAndKeepTheRest) {
  Write("Odd.node.json", R"({"naem": "x", "components": {"Tyre": {}, "Turret": {"kind": 300, "colour": 1}},
                             "children": [{"use": "None"}, 5, {"name": "Good"}, {"use": "Odd"}]})");
  Open();
  testing::internal::CaptureStderr();
  std::shared_ptr<NodeTemplate> odd;
  assets::LoadAsync<NodeTemplate>("Odd", [&](std::shared_ptr<NodeTemplate> loaded) { odd = loaded; });
  ASSERT_TRUE(StepUntil([&] { return odd != nullptr; }));
  const Ref<Node> root = odd->Root();
  const std::string log = testing::internal::GetCapturedStderr();
  for (const char* fault : {"\"naem\"", "\"Tyre\"", "300", "there is no template \"None\"", "uses itself"})
    EXPECT_NE(log.find(fault), std::string::npos) << fault << " in " << log;
  // An exact count also catches a message that is repeated or added.
  EXPECT_EQ(std::ranges::count(log, '\n'), 6) << log;
  EXPECT_TRUE(FindBelow(*root, "Good"));
  // The four entries each leave a child, even the 5 and the two whose templates can't be used.
  EXPECT_EQ(root->Children().size(), 4u);
}

TEST_F(Templates, HaveALimitedDepth) {
  std::string deep;
  // A reader that recursed without a limit could use up the stack on so many levels.
  for (int i = 0; i < 100000; ++i) deep += R"({"children": [)";
  for (int i = 0; i < 100000; ++i) deep += "]}";
  Write("Deep.node.json", deep);
  Open();
  testing::internal::CaptureStderr();
  bool arrived = false;
  // The callback has to come for a refused file too, or a caller would wait forever; what it
  // delivers isn't looked at.
  assets::LoadAsync<NodeTemplate>("Deep", [&](std::shared_ptr<NodeTemplate>) { arrived = true; });
  EXPECT_TRUE(StepUntil([&] { return arrived; }));
  EXPECT_NE(testing::internal::GetCapturedStderr().find("too deep"), std::string::npos);
}

}  // namespace
}  // namespace engine
