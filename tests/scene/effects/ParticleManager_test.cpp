/*
 * Checks the life of particle effects: Spawn() returns a reference at once, the object arrives
 * when its template has loaded, and it goes back to a pool when the effect ends or is returned.
 * The fixture writes small effect files, and Frame() steps the game before it updates the manager.
 * The tests watch references, callbacks and ParticleCount() to see that objects are reused and
 * that old references lose their control.
 */
#include "scene/effects/ParticleSorting.h"

#include "core/setting/GameQuality.h"
#include "engine/image.h"
#include "engine/particles/system.h"
#include "engine/ui/problems.h"
#include "resources/ResourceSubsystem.h"
#include "tests/resources/GameFiles.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Node;
using engine::ParticleSystem;
using engine::Vec3;
using namespace ParticleManager;

struct Particles : SceneTest {
  Particles() : SceneTest({Subsystem<ResourceSubsystem>("ResourceSubsystem")}) {
    // The particle system sits in a child here but at the root in the other effects, so both
    // places are covered.
    files.Write("Particles/Smoke.node.json", R"({"children": [{"components": {"ParticleSystem": {}}}]})");
    files.Write("Particles/fx_ui_star.node.json", R"({"components": {"ParticleSystem": {}}})");
    files.Write("Particles/Salute.node.json", R"({"components": {"ParticleSystem":
      {"loop": false, "duration": 3, "lifetime": [0.5, 0.5]}}})");
    files.Write("Particles/Stone.node.json", "{}");
    files.Write("Particles/Sparks.node.json", R"({"components": {"ParticleQuality": {}, "ParticleSystem":
      {"maxParticles": 10, "rateOverTime": 3, "rateOverDistance": 100, "bursts": [{"count": [3, 18]}]}}})");
    // The material names no texture itself. The description beside the particle system assigns Hot
    // to it by the material's name.
    files.Write("Particles/Fire.node.json", R"({"components": {"ParticleSystem": {"materials": ["Particles/Flames"]},
      "ParticleMaterialTextureDesc": {"Keys": ["Flames"], "ValuesMainTex": ["Particles/Hot"], "ValuesAlphaTex": [""]}}})");
    files.Write("Particles/Flames.material.json", R"({"shader": "Particles/Additive"})");
    engine::Texture pixel;
    pixel.width = pixel.height = 1;
    pixel.pixels = {255, 255, 255, 255};
    const auto png = engine::EncodePng(pixel);
    files.Write("Particles/Hot.png", {reinterpret_cast<const char*>(png.data()), png.size()});
    // Comes after the last Write(), so that the finished set of files is opened.
    files.Open();
  }
  void Frame(double seconds) {
    game.Step(seconds);
    UpdateParticleManager();
  }
  void Run(double seconds) {
    for (; seconds > 0.01; seconds -= 0.1) Frame(0.1);
  }
  Loaded Receive() {
    // Notes the name of each effect that arrives, or "none" where the callback gets null.
    return [this](Ref<Node> effect) { received += effect ? effect->name + " " : "none "; };
  }
  GameFiles files;
  std::string received;
};

TEST_F(Particles, ComeFromPoolsThatStopGrowing) {
  const auto shoot = [] {
    for (float x : {0.f, 1.f, 2.f}) Spawn(Play_NotLoop, "Smoke", {x, 0, 0});
  };
  shoot();
  Run(0.2);
  const std::size_t warm = ParticleCount();
  // The count includes one object besides those of the effects, so three effects make 4.
  EXPECT_EQ(warm, 4u);
  for (int i = 0; i < 20; ++i) {
    // An effect of Smoke lasts about 2 s and one is returned per frame, so all three are back
    // after 2.4 s and the next shots need no new objects.
    Run(2.4);
    shoot();
  }
  EXPECT_EQ(ParticleCount(), warm);
}

TEST_F(Particles, ServeAgainWhereMoreEndThanComeBackEachFrame) {
  const auto shoot = [this](int frames) {
    for (int i = 0; i < frames; ++i) {
      for (float x : {0.f, 1.f, 2.f}) Spawn(Play_NotLoop, "Smoke", {x, 0, 0});
      Frame(0.1);
    }
  };
  // 30 frames are 3 s, longer than an effect lasts, so the count already includes those that wait
  // for their return. After that three effects start per frame while one comes back. If Spawn()
  // depended on returned objects alone, the pool would grow by about 200 in the next 100 frames.
  shoot(30);
  const std::size_t warm = ParticleCount();
  shoot(100);
  EXPECT_EQ(ParticleCount(), warm);
}

TEST_F(Particles, EndOneAFrameUnlessTheyLoop) {
  const auto loop = Spawn(Play_Loop, "Smoke", Vec3{});
  const ParticleObjectRef once[] = {Spawn(Play_NotLoop, "Smoke", Vec3{}), Spawn(Play_NotLoop, "Smoke", Vec3{})};
  const auto star = Spawn(Play_NotLoop, "fx_ui_star", Vec3{});
  Run(0.1);
  // Kept separately, because the reference becomes empty when the effect ends.
  const auto object = once[0].ParticleGameObj();
  Run(1.9);
  EXPECT_TRUE(once[0] && object->Active());
  // Both effects are due after 2.15 s, but just the first is returned in this frame; the second
  // follows in the next.
  Frame(0.15);
  EXPECT_FALSE(once[0] || object->Active());
  EXPECT_TRUE(once[1]);
  Frame(0.01);
  EXPECT_FALSE(once[1]);
  Run(2);
  // The star, not looping either, is still there after 4.16 s and gone a second later, so it lasts
  // longer than Smoke.
  EXPECT_TRUE(loop && star);
  Run(1);
  EXPECT_TRUE(loop && !star);
}

TEST_F(Particles, ALongBurstIsNotCutOff) {
  const auto salute = Spawn(Play_NotLoop, "Salute", Vec3{});
  // The burst emits for 3 s and its particles live for 0.5 s more, so it must outlast the 2 s
  // after which Smoke ends.
  Run(2.5);
  EXPECT_TRUE(salute);
  Run(3);
  EXPECT_FALSE(salute);
}

// Reused objects keep the sorting layer of their first use.
TEST_F(Particles, AreSortedInFrontWhenAsked) {
  const auto layer = [](const ParticleObjectRef& effect) {
    return effect.ParticleGameObj()->GetBelow<engine::Renderer>(engine::Include::All)->sortingLayer;
  };
  using enum GameUtil::ECANVAS_SORTING_LAYER;
  const auto hit = Spawn(Play_Loop, "Smoke", Vec3{}), smoke = Spawn(Play_Loop, "Smoke", Vec3{});
  // The object hasn't arrived yet, so the layer has to be remembered until it does.
  ChangeRenderSortingLayer(hit, CANVAS_AREAN_LAYER_EFFECT);
  Run(0.2);
  EXPECT_EQ(layer(hit), 7);
  EXPECT_EQ(layer(smoke), 0);
  ChangeRenderSortingLayer(smoke, CANVAS_AREAN_LAYER_AIM);
  ChangeRenderSortingLayer(smoke, CANVAS_AREAN_LAYER_MINMAP);
  // The first change set 3 and the second had no effect.
  EXPECT_EQ(layer(smoke), 3);
}

TEST_F(Particles, ArriveWithTheirTemplate) {
  const auto first = Spawn(Play_Loop, "Smoke", Vec3{4, 5, 6}, {0, 90, 0}, Receive());
  // A name with its folder means the same effect: the problem below is reported for "Smoke".
  const auto unwanted = Spawn(Play_Loop, "Particles/Smoke", Vec3{}, {}, Receive()),
             missing = Spawn(Play_Loop, "Fog", Vec3{}, {}, Receive()),
             stone = Spawn(Play_Loop, "Stone", Vec3{}, {}, Receive());
  EXPECT_FALSE(first.ParticleGameObj());
  RecycleParticle(unwanted);
  EXPECT_EQ(received, "");
  Run(0.1);
  // Four requests give three answers, so a caller can't count on one for each request, such as one
  // that it has returned itself.
  EXPECT_EQ(received, "Smoke none none ");
  EXPECT_FALSE(missing || stone);
  EXPECT_EQ(engine::Module<engine::UiProblems>().Text(),
            "effect Smoke: it was returned before it could play\neffect Fog: no such file\n"
            "effect Stone: nothing in it can be seen\n");
  const auto object = first.ParticleGameObj();
  ASSERT_TRUE(object);
  EXPECT_EQ(object->Position(), Vec3(4, 5, 6));
  // A turn of 90 degrees about the vertical axis points forward along x.
  EXPECT_NEAR(object->Forward().x, 1, 1e-5);
  Run(0.5);
  EXPECT_GT(object->GetBelow<ParticleSystem>()->Count(), 0u);
  Spawn(Play_Loop, "Smoke", Vec3{}, {}, Receive());
  EXPECT_EQ(received, "Smoke none none Smoke ") << "immediately, since the template is loaded now";
  EXPECT_EQ(ParticleCount(), 3u);
}

TEST_F(Particles, FollowTheirOwner) {
  // Loads the template in advance, so that the effects below have their objects immediately.
  Prespawn("Smoke");
  Run(0.1);
  const auto tank = Node::New("Tank"), hidden = Node::New("Hidden");
  hidden->SetActive(false);
  // An inactive owner gets no effect: the reference is empty and the callback receives null at
  // once.
  EXPECT_FALSE(Spawn(Play_Loop, "Smoke", hidden, Receive()));
  EXPECT_EQ(received, "none ");
  auto smoke = Spawn(Play_Loop, "Smoke", tank, {}, {0, 2, 0});
  tank->SetPosition({10, 0, 0});
  // No frame has passed since the tank moved. The effect hangs below it, 2 m higher, and moves
  // along.
  EXPECT_EQ(smoke.ParticleGameObj()->Position(), Vec3(10, 2, 0));
  smoke.EnableParticle(false);
  EXPECT_FALSE(smoke.ParticleGameObj()->Active());
  smoke.EnableParticle(true);
  EXPECT_TRUE(smoke.ParticleGameObj()->Active());

  // A reference to a returned effect can't control the next effect, although that uses the same object.
  const auto object = smoke.ParticleGameObj();
  RecycleParticle(smoke);
  EXPECT_FALSE(object->Active());
  const auto next = Spawn(Play_Loop, "Smoke", tank);
  EXPECT_EQ(next.ParticleGameObj(), object);
  RecycleParticle(smoke);
  smoke.EnableParticle(false);
  EXPECT_TRUE(object->Active());

  engine::DestroyNow(tank);
  Run(0.1);
  // The object was destroyed together with its owner, so it can't return to the pool, and the next
  // Spawn() has to do without it.
  EXPECT_FALSE(next);
  Spawn(Play_Loop, "Smoke", Vec3{});
  EXPECT_EQ(ParticleCount(), 2u);
}

TEST_F(Particles, SurviveSceneSwitches) {
  const auto tank = Node::New("Tank");
  Prespawn("Smoke");
  Run(0.1);
  const auto smoke = Spawn(Play_Loop, "Smoke", tank);
  const auto late = Spawn(Play_Loop, "Sparks", Vec3{}, {}, Receive());
  DestoryParticleManager();
  EXPECT_EQ(ParticleCount(), 0u);
  EXPECT_TRUE(tank->Children().empty());
  Run(0.2);
  // The effect was still loading when the manager was destroyed, and its callback must not come
  // afterwards.
  EXPECT_EQ(received, "");
  // Both references are older than the new manager state. Returning them must not put a destroyed
  // object into the pool, where the next Spawn() would find it.
  RecycleParticle(smoke);
  RecycleParticle(late);
  const auto again = Spawn(Play_Loop, "Smoke", tank);
  Run(0.1);
  EXPECT_TRUE(again.ParticleGameObj());
}

TEST_F(Particles, AreFewerOnSlowMachines) {
  struct {
    EQuality quality;
    int most;
    // Medium takes three quarters and low takes half. Whole numbers are rounded down: 18 * 0.75 =
    // 13.5 becomes 13, while the rate stays at 2.25. The last row repeats high quality because a
    // reused object must be scaled from its original values, not from the reduced ones.
    float rate, least, burst;
  } const cases[] = {{EQuality_High, 10, 3, 3, 18},
                     {EQuality_Medium, 7, 2.25f, 2, 13},
                     {EQuality_Low, 5, 1.5f, 1, 9},
                     {EQuality_High, 10, 3, 3, 18}};
  Prespawn("Sparks");
  Run(0.1);
  for (const auto& wanted : cases) {
    GameSetting::SetQuality(wanted.quality);
    const auto sparks = Spawn(Play_Loop, "Sparks", Vec3{});
    const auto system = sparks.ParticleGameObj()->Get<ParticleSystem>();
    EXPECT_EQ(system->maxParticles, wanted.most);
    EXPECT_EQ(system->rateOverTime.constant, wanted.rate);
    // The rate over distance is the same at every quality.
    EXPECT_EQ(system->rateOverDistance.constant, 100);
    EXPECT_EQ(system->bursts[0].count.constantMin, wanted.least);
    EXPECT_EQ(system->bursts[0].count.constant, wanted.burst);
    RecycleParticle(sparks);
  }
}

TEST_F(Particles, LoadTexturesThatTheirTemplateLacks) {
  const auto fire = Spawn(Play_Loop, "Fire", Vec3{});
  Run(1);
  const auto texture = fire.ParticleGameObj()->Get<ParticleSystem>()->SharedMaterial()->properties.Picture("_MainTex");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->name, "Hot");
}

}  // namespace
