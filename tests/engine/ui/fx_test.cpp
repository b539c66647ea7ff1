/*
 * Checks how particle effects take part in the drawing of widgets. The tests hang a one-particle
 * effect into a canvas, advance the rig and read the UI draw list of the current frame, so a step
 * has to come between a change and a look at the result. They cover draw order, inherited alpha
 * and scale, the table of effect names, and effects that a layout creates.
 */
#include "engine/ui/fx.h"

#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/particles/system.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/ui/layout.h"
#include "engine/ui/tween_kinds.h"
#include "engine/ui/words.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct FxTest : testing::Test {
  WidgetRig rig;
  // An effect of one resting particle, 100 units wide.
  Ref<ParticleSystem> MakeDot(const Ref<Node>& parent) {
    // An empty parent makes the node a root outside of the canvas, which the first test uses to
    // get a particle that only cameras draw.
    const Ref<Node> node = Node::New("Dot", parent);
    const Ref<ParticleSystem> dot = node->Add<ParticleSystem>();
    dot->SetSharedMaterial(assets::Load<Material>("Particles/Common/Glow"));
    dot->shape = ParticleShape::Point;
    dot->speed = 0;
    dot->size = 100;
    // With no emission over time, the single burst keeps the number of particles at one, so the
    // drawn text holds a single "+" entry.
    dot->rateOverTime = 0;
    dot->bursts = {{.count = 1}};
    dot->Restart();
    return dot;
  }
  // The drawn quads, from back to front: their widths, and "+" for additive blending.
  static std::string Drawn() {
    const DrawList& ui = CurrentFrame().ui;
    std::string text;
    // Six indices make up one quad. The first and the third belong to corners at opposite sides,
    // so their distance in x is the width, whichever corner is the left one.
    for (std::size_t i = 0; i + 5 < ui.indices.size(); i += 6) {
      const UiVertex &a = ui.vertices[ui.indices[i]], &b = ui.vertices[ui.indices[i + 2]];
      text += (std::uint32_t(a.paint) & std::uint32_t(UiPaint::Additive) ? "+" : "") +
              std::to_string(std::lround(std::abs(a.position.x - b.position.x))) + " ";
    }
    return text;
  }
};

TEST_F(FxTest, AreDrawnBetweenWidgetsAndNotByCameras) {
  const Ref<Node> eye = Node::New("Eye");
  eye->SetPosition({0, 0, -300});
  eye->Add<Camera>();
  Module<Layouts>().Put("Test", R"(Test box fill
  Below  box 300x300 look=bar
  Fx     box 10x10
  Above  box 200x200 look=bar
)");
  const Ref<Node> root = rig.Make("Test");
  // The comma makes the step happen before the draw list is read.
  const std::string plain = (rig.Step(0.01), Drawn());
  const Ref<ParticleSystem> dot = MakeDot({});
  rig.Step(0.01);
  EXPECT_EQ(Drawn(), plain);
  EXPECT_EQ(CurrentFrame().items.size(), 1);  // in the scene's list
  dot->Node().SetParent(FindBelow(*root, "Fx"), Keep::Local);
  rig.Step(0.05);
  // Widgets of 300 and 200 units are drawn 2 units wider. The dot stands between them, as "Fx"
  // does in the tree.
  EXPECT_EQ(Drawn(), "302 +100 202 ");
  EXPECT_EQ(CurrentFrame().items.size(), 0);
  dot->Node().Get<UIParticleLayer>()->depth = UIParticleLayer::kAboveAll;
  rig.Step(0.05);
  EXPECT_EQ(Drawn(), "302 202 +100 ");
}

TEST_F(FxTest, FadeAndScaleWithTheirParents) {
  const Ref<ParticleSystem> dot = MakeDot(rig.canvas);
  dot->Node().SetLocalScale(kOne * 2);
  const auto alpha = [&] {
    rig.Step(0.05);
    // Alpha is the highest byte of the packed colour.
    return CurrentFrame().ui.vertices.at(0).color >> 24;
  };
  EXPECT_EQ(alpha(), 255);
  EXPECT_EQ(Drawn(), "+200 ");
  rig.canvas->Add<Panel>()->alpha = 0.5f;
  // Half of 255 is 127.5, hence the tolerance of 1.
  EXPECT_NEAR(alpha(), 128, 1);
  BeginTween<TweenAlphaParticle>(rig.canvas, 0, 0.5f);
  // The tweened alpha multiplies that of the panel: 255 * 0.5 * 0.5 is about 64.
  EXPECT_NEAR(alpha(), 64, 1);
}

TEST_F(FxTest, NamesAreThoseOfTheEffectsFile) {
  const auto make = [&](std::string_view name) {
    const Ref<Node> effect = MakeEffect(name);
    effect->SetParent(rig.canvas, Keep::Local);
    return effect;
  };
  const auto tint = [&](std::string_view name) { return make(name)->Get<UIParticleLayer>()->color; };
  EXPECT_TRUE(FindBelow(*make("razi_ui_MainFrame_jiesuo"), "Ring"));
  EXPECT_NE(tint("razi_ui_MemberFrame_shengjie_pinzhikuang_lv"), tint("razi_ui_MemberFrame_shengjie_pinzhikuang_zi"));
  EXPECT_NE(tint("razi_ui_WarCampFrame_icon_lanse_liang"), tint("razi_ui_WarCampFrame_icon_hongse_liang"));
  EXPECT_FALSE(MakeEffect("anything"));
  const std::string table = GameUtil::GetStringFromFile("data/ui/effects.txt");
  // Each line that has words needs at least three, and the second one names an existing template
  // below "Particles/UI/".
  for (std::string_view line : SplitLines(table))
    if (const auto words = SplitWords(line); !words.empty()) {
      EXPECT_TRUE(words.size() > 2 && assets::Exists<NodeTemplate>("Particles/UI/" + std::string(words[1]))) << line;
    }
  EXPECT_EQ(rig.Problems(), "");
}

TEST_F(FxTest, AnEffectInALayoutIsThatOfItsNameUnlessItHasALook) {
  Layouts& layouts = Module<Layouts>();
  // "Unknown" stands in the fourth line, the one that the expected problem names.
  layouts.Put("Effects", "Effects box\n  razi_ui_kaiqi_1 fx\n  Other fx look=razi_ui_jiesuo\n  Unknown fx\n");
  const Ref<Node> root = layouts.Make("Effects", rig.canvas);
  for (const char* name : {"razi_ui_kaiqi_1", "Other"}) {
    std::vector<Ref<Node>> found;
    FindAllBelow(*root, name, found);
    ASSERT_EQ(found.size(), 1u) << name;
    EXPECT_TRUE(found[0]->GetBelow<ParticleSystem>(Include::All)) << name;
  }
  EXPECT_EQ(rig.Problems(), "Effects:4: an effect without \"look=\" has a name of data/ui/effects.txt (Unknown)\n");
}

}  // namespace
