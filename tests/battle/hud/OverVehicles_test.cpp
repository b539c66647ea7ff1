/*
 * Checks what the battle HUD draws over vehicles and around the crosshair: bars with names and hit
 * points, rising numbers and texts, marks and warnings. A test sets up a HudRig arena in which
 * vehicle 1 is the player's own, then sends events through BattleEvents or changes a vehicle's
 * state or aim. hud.Step lets simulated time pass, and only then are nodes looked up by name or
 * the screen areas of their texts compared. Tests that need drawn vehicles put SeenVehicle into
 * VehicleClasses before they create them, since the entry decides what gets built.
 */
#include "battle/hud/HudModes.h"
#include "battle/hud/parts/AimedEnemy.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/setting/GameSetting.h"
#include "engine/math/trig.h"
#include "engine/render/camera.h"
#include "io/input/BattleCover.h"
#include "scene/camera/CameraView.h"
#include "tests/rig/HudRig.h"
#include "tests/rig/ScreenChecks.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;

namespace {

// The slotID that Shot writes into its hits: -1 converted to unsigned, which is the largest value
// of the type.
constexpr std::uint32_t kHull = std::uint32_t(-1);

// Builds a hit without sending it; the caller hands it to BattleEvents::Ins().hit. The hitter
// comes before the vehicle that is hit, and both are ids that must exist in the arena. Damage is a
// negative change, so Shot(hud, 1, 2, -400) is the player taking 400 from vehicle 2.
BattleEvents::Hit Shot(HudRig& hud, int hitter, int vehicle, int change, EDamageType kind = eDamage_Normal) {
  BattleEvents::Hit hit{
      .vehicle = hud.arena.GetVehicle(vehicle), .hitter = hud.arena.GetVehicle(hitter), .change = change};
  hit.record.slotID = kHull;
  hit.record.DamageType = kind;
  return hit;
}

// A vehicle that is drawn, since others have no bar.
struct SeenVehicle : TestVehicle {
  struct Hull : VehicleVisual {
    using VehicleVisual::VehicleVisual;
    // Copies the logical position straight to the model, without smoothing, so that a vehicle
    // moved by SetLogicPosition is drawn at its new place as soon as this runs. Rotation is left
    // alone, so hulls keep facing the same way.
    void UpdateVisualMovement(float, bool) override { mModel->SetPosition(mVehicle.GetPosition()); }
    void UpdateVisualFire(float, bool) override {}
    void SynVheicleStateImmediate() override {}
    void SetCameraFallow(bool) override {}
  };
  explicit SeenVehicle(const NewVehicle& made) : TestVehicle(made) {
    // The model is an empty node below the vehicle's root: enough to have a position, but without
    // a shape that a ray or the crosshair could meet.
    hull.LoadModel(engine::Node::New("hull"), made.Root);
  }
  VehicleVisual* GetVehicleVisual() const override { return &hull; }
  // Mutable because GetVehicleVisual is const and yet hands out a pointer through which the visual
  // can be changed. It is built from *this after the TestVehicle base, and the constructor body
  // then loads its model.
  mutable Hull hull{*this};
};

// Counts the active bars below the HUD's canvas. The search also returns switched off ones, so
// they are filtered here. A bar that is active but faded out to alpha 0 still counts.
std::size_t Bars() {
  std::vector<Ref<engine::Node>> bars;
  engine::FindAllBelow(*GameArenaManager::CanvasRootGameObject(), "CanvasHeadUI", bars);
  return std::size_t(std::ranges::count_if(bars, [](const auto& bar) { return bar->Active(); }));
}

// An enemy in tall grass is marked for two seconds after a shot.
TEST(HudOverVehicles, UnseenEnemiesWhoFireAreMarked) {
  HudRig hud;
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Begin();
  hud.Step(0.5);
  const auto fires = [&](int id, bool hidden) {
    // The flag has to be set before the event is sent, so that whoever handles the shot already
    // finds the vehicle hidden.
    hud.Vehicle(id).VehicleScenery::HideInGrassViewFlag = hidden;
    BattleEvents::Ins().fired(&hud.Vehicle(id));
  };
  fires(1, true);
  fires(3, true);
  EXPECT_FALSE(hud.Shown("Light1")) << "teammates have none";
  fires(2, true);
  hud.Step(1.5);
  EXPECT_TRUE(hud.Shown("Light1"));
  // The second shot comes 1.5 s after the first. The check after one more second is 2.5 s after
  // the first shot but only 1 s after the second, so a prolonged mark would still be there.
  fires(2, true);
  EXPECT_FALSE(hud.Shown("Light2"));
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("Light1")) << "a second shot doesn't prolong it";

  fires(2, true);
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("Light1"));
  {
    // The cover lasts for 3 s, longer than a mark's two seconds, and ends with this block. The
    // mark's time must therefore run on while the HUD is covered, or it would reappear afterwards.
    const BattleCover options(BattleCover::kStopsAndHides);
    hud.Step(3);
  }
  hud.Step(0.1);
  EXPECT_FALSE(hud.Shown("Light1")) << "it would show where the enemy is now";
}

}  // namespace

TEST(HudOverVehicles, EachVehicleInSightHasItsNameAndItsHitPoints) {
  HudRig hud(EBattleMode::EBattleModeNormal, 1);
  const auto eye = engine::Node::New("eye");
  eye->tag = "MainCamera";
  eye->Add<engine::Camera>();
  eye->SetPosition({0, 6, -16});
  eye->SetEuler({10, 0, 0});
  // Must come before CreateRemoteVehicle below, or these vehicles would be made without the visual
  // that gets them a bar.
  VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
    return std::make_shared<SeenVehicle>(made);
  };
  for (int i = 0; i < 12; ++i) {
    const auto made = hud.arena.CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                                     .ArenaCamp = i % 2,
                                                     .VehicleID = 21 + i,
                                                     .Name = "Player " + std::to_string(i + 2),
                                                     .StdVehicleID = 110024});
    made->SetMaxHp(10000);
    // Falls from 10000 to 1200 for the twelfth vehicle, so the bars differ and nobody starts as a
    // wreck.
    made->SetHp(10000 - 800 * i);
    // Four columns 9 apart and three rows 14 apart: x is -14, -5, 4 or 13 and z is 4, 18 or 32.
    // Vehicle 23 (i = 2) stands at {4, 0, 4}, where the late player is put further down.
    made->SetLogicPosition({float(i % 4 - 2) * 9 + 4, 0, float(i / 4) * 14 + 4});
  }
  hud.Begin();
  hud.Step(0.5);
  EXPECT_EQ(Bars(), 12u);
  EXPECT_FALSE(hud.Shown("AimedTarget"));
  GameSetting::ShowPlayerType.Set(false);
  hud.Step(0.1);
  EXPECT_FALSE(hud.Shown("CanvasHeadUI/Hp"));
  GameSetting::ShowPlayerType.Set(true);
  hud.Step(0.1);
  EXPECT_TRUE(hud.Shown("CanvasHeadUI/Hp"));
  const auto aim = [&] {
    for (int frame = 0; frame < 20; ++frame) {  // the target is detected again in each frame
      hud.Vehicle(1).SetCameraAimedTarget(&hud.Vehicle(23));
      hud.Step(0.02);
    }
  };
  aim();
  EXPECT_TRUE(hud.Shown("AimedTarget"));
  EXPECT_FALSE(hud.Shown("SkillIcon"));
  constexpr int kCommandersCall = 40012;  // StdBattleEffect
  const auto call = [&] {
    hud.Vehicle(27).EffectManager().ApplyEffect(
        {.StdBufferID = kCommandersCall, .StdEffectID = kCommandersCall, .EffectTime = 5, .ShowCommanderIcon = true});
    hud.Step(0.1);
  };
  call();
  EXPECT_TRUE(hud.Shown("SkillIcon"));
  hud.Look("heads", [&] {
    BattleEvents::Ins().hit(Shot(hud, 1, 22, -250));
    BattleEvents::Ins().hit(Shot(hud, 1, 26, -1740, eDamage_BaoJi));
    aim();
    call();
  });
  // A late player takes over a vehicle that the computer drove.
  hud.arena.RemoveVehicle(23);
  hud.arena
      .CreateRemoteVehicle(
          {.VType = ::EVehicleType::Vehicle_Razi, .VehicleID = 23, .Name = "Late", .StdVehicleID = 110024})
      ->SetLogicPosition({4, 0, 4});
  hud.Step(0.1);
  std::vector<Ref<engine::Node>> names;
  engine::FindAllBelow(*GameArenaManager::CanvasRootGameObject(), "Name", names);
  const auto late = [](const Ref<engine::Node>& name) {
    const Ref<engine::Label> label = name->Get<engine::Label>();
    // Nodes called "Name" need not carry a label, hence the null check.
    return label && label->Text() == "Late";
  };
  EXPECT_EQ(std::ranges::count_if(names, late), 1);
  hud.arena.RemoveVehicle(21);
  // Twelve bars less two: vehicle 21 is gone from the arena, while 22 is still in it as a wreck
  // and must lose its bar too.
  hud.Vehicle(22).OnDie(0, false, 0);
  hud.Step(0.3);
  EXPECT_EQ(Bars(), 10u);

  // Sends damage of the kind eDamage_Science and tells whether a number appears. It only asks for
  // Tip1, so no earlier number may still be rising when it is called; that is why the unseen
  // vehicle is tried first.
  const auto burns = [&](int vehicle) {
    BattleEvents::Ins().hit(Shot(hud, 1, vehicle, -50, eDamage_Science));
    hud.Step(0.15);
    return hud.Shown("Tip1");
  };
  hud.Vehicle(25).SetLogicPosition({5000, 0, 0});
  // Gives the HUD time to notice that vehicle 25 is out of sight, and earlier numbers time to end.
  hud.Step(1);
  EXPECT_FALSE(burns(25)) << "a number would tell where an unseen enemy is";
  EXPECT_TRUE(burns(27));
}

// Their name is that of their kind.
TEST(HudOverVehicles, BuildingsAreNamedOnce) {
  HudRig hud(EBattleMode::EBattleModeNormal, 1);
  hud.arena.CreateRemoteVehicle(
      {.VType = ::EVehicleType::Vehicle_Razi, .VehicleID = 2, .Name = "Blockhouse", .StdVehicleID = 110044});
  hud.Begin();
  hud.Step(0.5);
  std::vector<Ref<engine::Label>> labels;
  // Switched off labels are included, so a second copy of the name is found even while it isn't
  // shown.
  GameArenaManager::CanvasRootGameObject()->Collect(labels, engine::Include::All);
  EXPECT_EQ(std::ranges::count(labels, "Blockhouse", [](const auto& label) { return label->Text(); }), 1);
}

// Who has no bar is overlooked: only those right before or behind the target lose it.
TEST(HudOverVehicles, VehiclesBesideTheTargetKeepTheirBars) {
  HudRig hud(EBattleMode::EBattleModeNormal, 1);
  const auto eye = engine::Node::New("eye");
  eye->tag = "MainCamera";
  eye->Add<engine::Camera>();
  eye->SetPosition({0, 5, -9});
  eye->SetEuler({5, 0, 0});
  VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
    return std::make_shared<SeenVehicle>(made);
  };
  // Seen from the eye at z = -9, the second vehicle is 4 m aside at a depth of 54 m, about 4
  // degrees off. The third is 0.5 m aside at 99 m, about 0.3 degrees, and so practically in line
  // with the target.
  constexpr Vec3 kPlaces[] = {{0, 0, 60}, {4, 0, 45}, {0.5f, 0, 90}};  // the target, one beside and one behind it
  for (int id = 21; const Vec3 place : kPlaces) {
    const auto made = hud.arena.CreateRemoteVehicle(
        {.VType = ::EVehicleType::Vehicle_Razi, .VehicleID = id++, .Name = "Player", .StdVehicleID = 110024});
    made->SetMaxHp(10000);
    made->SetHp(6000);
    made->SetLogicPosition(place);
  }
  hud.Begin();
  CameraView::Ins().bTopview = true;  // or they would count as hidden, since nothing here is really drawn
  // 30 frames of 0.02 s are 0.6 s, in which the bar behind the target has to fade out completely,
  // since any alpha above 0 is counted as a bar below.
  for (int frame = 0; frame < 30; ++frame) {
    hud.Vehicle(1).SetCameraAimedTarget(&hud.Vehicle(21));
    hud.Step(0.02);
  }
  std::vector<Ref<engine::Node>> bars;
  engine::FindAllBelow(*GameArenaManager::CanvasRootGameObject(), "CanvasHeadUI", bars);
  std::erase_if(bars, [](const auto& bar) { return !bar->Active(); });
  std::ranges::sort(bars, std::greater(), [](const auto& bar) { return bar->LocalScale().x; });  // the nearest first
  ASSERT_EQ(bars.size(), 3u);
  std::string seen;
  for (const auto& bar : bars) seen += bar->template Get<engine::Panel>()->alpha > 0 ? "bar " : "none ";
  // By distance the order is the vehicle beside the target (z = 45), the target (60) and the one
  // behind it (90). Only the last loses its bar, and it does so by its panel's alpha: the node
  // stays active, which is why three bars are still expected above.
  EXPECT_EQ(seen, "bar bar none ");
}

namespace {

// Texts that a player sees over this part of the screen, in pixels.
std::string TextsOver(engine::Rect part) {
  std::string found;
  for (const engine::ShownWidget& one : engine::ShownWidgets()) {
    const engine::Node& node = one.widget->Node();
    const Ref<engine::Label> label = node.Get<engine::Label>();
    // The widget's alpha and that of its colour are multiplied: 0.2 * 0.2 = 0.04 is below the
    // limit and counts as invisible.
    if (!label || label->Text().empty() || one.alpha * label->color.a < 0.05f) continue;
    const engine::Rect text = ScreenChecks::OnScreen(node, ScreenChecks::TextArea(*label));
    if (text.x < part.x + part.width && part.x < text.x + text.width && text.y < part.y + part.height &&
        part.y < text.y + text.height)
      found += ScreenChecks::PathOf(node) + " \"" + label->Text() + "\"\n";
  }
  return found;
}

}  // namespace

// In the middle of a fight in which everything happens at once, under all rules.
TEST(HudOverVehicles, NoTextLiesOverTheTargetOrTheCrosshair) {
  for (int rules = 1; rules < 200; ++rules) {
    const auto mode = EBattleMode(rules);
    // A number for which Of gives the rules of another mode is passed over, so only modes with an
    // entry of their own are played.
    if (HudMode::Of(mode).mode != mode) continue;
    SCOPED_TRACE("EBattleMode " + std::to_string(rules));
    HudRig hud(mode, 1);
    VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<SeenVehicle>(made);
    };
    // The target is 300 m away by the game's measure. Others are beside it, before it and behind it, a friend next to
    // the player.
    constexpr Vec3 kTarget{0, 0, 30};
    constexpr Vec3 kPlaces[] = {kTarget, {5, 0, 29}, {-6, 0, 34}, {2, 0, 45}, {-3, 0, 70}, {1, 0, 140}, {-4, 0, 12}};
    int id = 20;
    for (const Vec3 place : kPlaces) {
      // The members are initialised in their written order, so ++id takes effect before VehicleID
      // reads it. The ids run from 21, the target, to 27; odd ones are in camp 0 and even ones in
      // camp 1.
      const auto made = hud.arena.CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                                       .ArenaCamp = ++id % 2 ? 0 : 1,
                                                       .VehicleID = id,
                                                       .Name = "Player " + std::to_string(id),
                                                       .StdVehicleID = 110024,
                                                       .Race = mode == EBattleMode::EBattleModeRacingRazi});
      made->SetMaxHp(10000);
      made->SetHp(6000);
      made->SetLogicPosition(place);
    }
    VehicleBase &own = hud.Vehicle(1), &target = hud.Vehicle(21);
    own.ActivedWeapon = std::make_shared<VehicleWeaponGroup>(own, ::EVehicleEquipmentType::Equipment_MainCannon);
    const auto eye = engine::Node::New("eye");
    eye->tag = "MainCamera";
    const engine::Camera& camera = *eye->Add<engine::Camera>();
    constexpr Vec3 kEye{0, 5, -9};
    const Vec3 middle = kTarget + engine::kUp * (target.GetBodySize().y / 2);
    eye->SetPosition(kEye);
    // Tilts the camera down so that it looks exactly at the middle of the target, which puts the
    // target in the centre of the picture. For a body 2 m high that is atan2(5 - 1, 30 + 9), about
    // 5.9 degrees.
    eye->SetEuler({std::atan2(kEye.y - middle.y, middle.z - kEye.z) * trig::kDegrees, 0, 0});
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
    hud.Begin();
    // Nothing has a shape that the crosshair could find, so the target is chosen again in each frame.
    auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
    Tracked aims;
    // A std::function rather than auto, because the lambda has to name itself: each run sets the
    // target and registers the function for a frame again. Both it and aims are declared after hud
    // and so are destroyed before it.
    std::function<void()> aim = [&] {
      own.SetCameraAimedTarget(&target);
      timers->RegisteFrame({aims, aim});
    };
    aim();
    hud.Step(1);
    EXPECT_TRUE(hud.Shown("AimedTarget"));
    const Vec3 half = target.GetBodySize() * 0.5f;
    // Two opposite corners of the target's box, projected to pixels. The rectangle made from them
    // needs low to be left of and below high, which holds because the camera looks along z and the
    // target isn't turned.
    const Vec3 low = camera.WorldToScreen(middle - half), high = camera.WorldToScreen(middle + half);
    constexpr float kCrosshair = 20;  // pixels; its marks, without the ring of the reload time
    const Vec3 centre = camera.WorldToScreen(middle);
    const engine::Rect hull{low.x, low.y, high.x - low.x, high.y - low.y},
        cross{centre.x - kCrosshair, centre.y - kCrosshair, 2 * kCrosshair, 2 * kCrosshair};
    ASSERT_GT(hull.width, 15) << "the target can't be seen";
    const auto free = [&](const char* when) {
      EXPECT_EQ(TextsOver(hull), "") << "over the target, " << when;
      EXPECT_EQ(TextsOver(cross), "") << "over the crosshair, " << when;
    };
    free("before the first shot");
    // Now everything that can put text on the screen comes in the same moment: a tip for every
    // vehicle, a critical hit on the target, a hit on the player, a streak and a kill.
    for (const auto& [other, vehicle] : hud.arena.GetAllVehicles()) BattleEvents::Ins().tip(vehicle.get(), "ID_Friend");
    BattleEvents::Ins().hit(Shot(hud, 1, 21, -1740, eDamage_BaoJi));
    BattleEvents::Ins().hit(Shot(hud, 21, 1, -300));
    BattleEvents::Ins().streak({.vehicle = &own, .target = &hud.Vehicle(23), .effect = 1});
    BattleEvents::Ins().died({.vehicle = &hud.Vehicle(23), .killer = &own});
    // The steps add up, so the checks are at 0.1, 0.3, 0.7 and 1.7 s after the events. This covers
    // texts that have just started, that are rising and that come late.
    for (const double later : {0.1, 0.2, 0.4, 1.0}) {
      hud.Step(later);
      free("after a hit");
    }
    hud.Picture("target" + std::to_string(rules));
  }
}

// A teammate near the player, anywhere in the picture. Two texts over each other can't be read.
TEST(HudOverVehicles, NamesAreNotShownUnderThePanels) {
  HudRig hud(EBattleMode::EBattleModeNormal, 1);
  const auto eye = engine::Node::New("eye");
  eye->tag = "MainCamera";
  eye->Add<engine::Camera>();
  VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
    return std::make_shared<SeenVehicle>(made);
  };
  hud.arena.CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                 .ArenaCamp = 1,
                                 .VehicleID = 21,
                                 .Name = "Player 21",
                                 .StdVehicleID = 110024});
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  hud.Begin();
  CameraView::Ins().bTopview = true;  // or it would count as hidden, since nothing here is really drawn
  int named = 0, all = 0;
  // 24 heights by 17 places aside make 408 positions, all at a depth of 12, so the name wanders
  // over the whole picture and its edges.
  for (float up = -8; up <= 6; up += 0.6f)
    for (float aside = -12; aside <= 12; aside += 1.5f) {
      hud.Vehicle(21).SetLogicPosition({aside, up, 12});
      hud.Step(0.6);
      ++all;
      if (!hud.Shown("CanvasHeadUI/Name")) continue;
      ++named;
      const Ref<engine::Node> name = hud.Find("CanvasHeadUI/Name");
      const std::string over =
          TextsOver(ScreenChecks::OnScreen(*name, ScreenChecks::TextArea(*name->Get<engine::Label>())));
      // The name is itself one of the texts over its own area, so one line is fine and a second
      // one is a text that it collides with.
      EXPECT_LE(std::ranges::count(over, '\n'), 1) << over;
    }
  // Keeps the test meaningful: if names were hardly ever shown, there would be nothing to compare,
  // and if they were shown everywhere, none would have given way to a panel.
  EXPECT_GT(named, all / 2);
  EXPECT_LT(named, all);
}

// The crosshair goes from one enemy to the other, so that both tell everything, near and in the scope.
TEST(HudOverVehicles, NamesOfTwoEnemiesSideBySideDontOverlap) {
  for (const float away : {15.f, 40.f, 90.f}) {
    HudRig hud(EBattleMode::EBattleModeNormal, 1);
    const auto eye = engine::Node::New("eye");
    eye->tag = "MainCamera";
    eye->Add<engine::Camera>();
    eye->SetPosition({0, 3, 0});
    VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<SeenVehicle>(made);
    };
    for (const int id : {21, 22})
      hud.arena
          .CreateRemoteVehicle({.VType = ::EVehicleType::Vehicle_Razi,
                                .ArenaCamp = 0,
                                .VehicleID = id,
                                .Name = id == 21 ? "Brandenburger" : "WWWWWWWWWWWWWW",
                                .StdVehicleID = 110024})
          ->SetMaxHp(10000);
    hud.Begin();
    CameraView::Ins().bTopview = true;  // or they would count as hidden, since nothing here is really drawn
    for (float apart = 0.01f; apart < 0.5f; apart += 0.06f) {
      // The gap grows with the distance, so the same value of apart looks equally wide from near
      // and far. With apart = 0.07 and away = 40 the two stand at x = -1.4 and 1.4.
      for (const int id : {21, 22}) hud.Vehicle(id).SetLogicPosition({(id - 21.5f) * apart * away, 0, away});
      for (int frame = 0; frame < 60; ++frame) {
        // 30 frames for the first enemy and 30 for the second. The areas are measured after both
        // have been the target, while the second still is.
        hud.Vehicle(1).SetCameraAimedTarget(&hud.Vehicle(frame < 30 ? 21 : 22));
        hud.Step(0.02);
      }
      std::vector<Ref<engine::Node>> bars;
      engine::FindAllBelow(*GameArenaManager::CanvasRootGameObject(), "CanvasHeadUI", bars);
      std::vector<std::vector<engine::Rect>> texts;  // of each bar
      for (const auto& bar : bars) {
        std::vector<Ref<engine::Label>> labels;
        bar->Collect(labels, engine::Include::Active);
        auto& own = texts.emplace_back();
        for (const auto& label : labels)
          if (!label->Text().empty())
            own.push_back(ScreenChecks::OnScreen(label->Node(), ScreenChecks::TextArea(*label)));
      }
      // Compares the first bar's texts with the last one's, which relies on there being two bars:
      // with a single one, its texts would be compared with themselves and fail. Alpha isn't
      // considered here, so even a faded label must keep clear.
      for (const engine::Rect& one : texts.front())
        for (const engine::Rect& other : texts.back())
          EXPECT_FALSE(one.x < other.x + other.width && other.x < one.x + one.width && one.y < other.y + other.height &&
                       other.y < one.y + one.height)
              << away << " m away, " << apart << " apart";
      hud.Picture(Format("names-{0}-{1}", int(away), int(apart * 100)));
    }
  }
}

// In a melee this decides whose name, hit points and place on the map they see.
TEST(HudOverVehicles, SpectatorsLearnAboutTheEnemyAtWhomTheWatchedGunPoints) {
  HudRig hud(EBattleMode::EBattleModeNormalScuffle, 4, true);
  // For a watched vehicle it is the turret's target that counts, not the camera's, which the other
  // tests set. With a free view there is no such target, although the turret still has one.
  hud.Vehicle(1).SetTurretFireAimedTarget(&hud.Vehicle(2));
  EXPECT_EQ(AimedEnemy(), hud.arena.GetVehicle(2));
  hud.Vehicle(1).IsFreeView = true;
  EXPECT_FALSE(AimedEnemy());
}

TEST(HudOverVehicles, NumbersRiseFromVehiclesThatThePlayerHits) {
  HudRig hud;
  hud.Begin();
  const auto hit = [&](int hitter, int change, EDamageType kind = eDamage_Normal) {
    BattleEvents::Ins().hit(Shot(hud, hitter, 2, change, kind));
  };
  // Must leave no number, or it would take Tip1 and move the following ones on by one.
  hit(4, -900);  // another player's hit
  hit(1, -250);
  hit(1, -700, eDamage_BaoJi);
  hud.Step(0.15);
  EXPECT_EQ(hud.Text("Tip1"), "-250");
  EXPECT_EQ(hud.Text("Tip2"), "Critical -700");
  // This normal hit joins the normal -250 instead of starting a third number, while the critical
  // one stays apart.
  hit(1, -50);
  hud.Step(0.1);
  EXPECT_EQ(hud.Text("Tip1"), "-300") << "hits within a second add up";
  EXPECT_FALSE(hud.Shown("Tip3"));
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("Tip1") || hud.Shown("Tip2"));
}

// While both sides hit each other.
TEST(HudOverVehicles, TheOwnDamageIsBesideTheBadges) {
  HudRig hud;
  hud.Begin();
  BattleEvents::Ins().hit(Shot(hud, 2, 1, -4008, eDamage_BaoJi));
  const TStat shots[] = {{.statID = 19, .value = 1}, {.statID = 45, .value = 1}};
  BattleEvents::Ins().stats(shots);
  hud.Step(0.3);
  const auto area = [&](const char* name) { return ScreenChecks::OnScreen(*hud.Find(name)->Get<engine::Widget>()); };
  const engine::Rect damage = area("Tip1");
  EXPECT_EQ(hud.Text("Tip1"), "Critical -4008");
  // The right edge of the number must be left of the first badge's left edge.
  EXPECT_LT(damage.x + damage.width, area("DamegeInfo1").x);
}

TEST(HudOverVehicles, HitsBehindAScreenShowNoNumbersLater) {
  HudRig hud;
  hud.Begin();
  const auto hit = [&] { BattleEvents::Ins().hit(Shot(hud, 2, 1, -250)); };
  {
    const BattleCover options(BattleCover::kStopsAndHides);
    hit();
    BattleEvents::Ins().hit(Shot(hud, 1, 2, -400));
    hud.Step(1);
  }
  hud.Step(0.3);
  EXPECT_FALSE(hud.Shown("Tip1"));
  EXPECT_EQ(hud.Text("DamageSum"), "");
  // Reads -250 and not -500 only if the hit behind the cover was dropped rather than kept for
  // adding up. It also shows that numbers work again once the cover is gone.
  hit();
  hud.Step(0.15);
  EXPECT_EQ(hud.Text("Tip1"), "-250");
}

TEST(HudOverVehicles, TextsOfAbilitiesRiseFromTheOwnVehicleAndTheAimedOne) {
  HudRig hud;
  hud.Begin();
  // The same text goes to both vehicles, so what appears depends only on whom the HUD cares about:
  // just the player at first, then the aimed vehicle as well.
  const auto both = [&] {
    for (const int vehicle : {2, 1}) BattleEvents::Ins().tip(hud.arena.GetVehicle(vehicle), "ID_Friend");
    hud.Step(0.3);
  };
  both();
  EXPECT_FALSE(hud.Shown("Tip2"));
  hud.Step(1);
  hud.Vehicle(1).SetCameraAimedTarget(&hud.Vehicle(2));
  both();
  // Joined, because it isn't fixed which of the two texts belongs to which vehicle. For the same
  // reason the check after the player's death only asks that exactly one of them is left.
  EXPECT_EQ(hud.Text("Tip1") + hud.Text("Tip2"), "FriendsFriends");
  hud.Vehicle(1).OnDie(0, false, 0);
  hud.Step(0.1);
  EXPECT_NE(hud.Shown("Tip1"), hud.Shown("Tip2")) << "a wreck isn't repaired any more";
}

TEST(HudOverVehicles, PlayersWhoAskToBeFreedGetAnAnswer) {
  HudRig hud;
  BattleEvents::Ins().positionChecked(0);
  hud.Step(0.5);
  EXPECT_FALSE(hud.Shown("Tip1"));
  // The answer is delayed: it isn't there after 0.5 s, but it is after 1.2 s. The expected text
  // has a typographic apostrophe, which a straight one wouldn't match.
  hud.Step(0.7);
  EXPECT_EQ(hud.Text("Tip1"), "Your vehicle isn’t stuck");
}

TEST(HudOverVehicles, TextsOfSeveralAbilitiesDontCoverEachOther) {
  HudRig hud;
  hud.Begin();
  for (const char* text : {"ID_Friend", "ID_Gold", "ID_Silver"}) BattleEvents::Ins().tip(hud.arena.GetVehicle(1), text);
  hud.Step(0.4);
  const auto height = [&](const char* name) { return engine::ToScreen(*hud.Find(name)).y; };
  constexpr float kLetters = 20;  // pixels
  // Screen heights grow upwards. Tip1 started first and has risen furthest, and each next text
  // must follow at more than the height of its letters.
  EXPECT_GT(height("Tip1") - height("Tip2"), kLetters);
  EXPECT_GT(height("Tip2") - height("Tip3"), kLetters);
}

// A machine gun hits faster than numbers can start.
TEST(HudOverVehicles, NumbersAreNeverFarBehind) {
  HudRig hud;
  hud.Begin();
  // 50 hits a second for 1.2 s. If each number waited for its turn, a long queue would still be
  // playing 1.2 s after the last hit.
  for (int i = 0; i < 60; ++i) {
    BattleEvents::Ins().hit(Shot(hud, 1, 2, -10));
    hud.Step(0.02);
  }
  hud.Step(1.2);
  EXPECT_FALSE(hud.Shown("Tip1") || hud.Shown("Tip8"));
}

TEST(HudOverVehicles, WarnsWhileAnEnemySeesThePlayer) {
  HudRig hud;
  hud.Begin();
  // Sends everyone but the player far away, so that nobody sees the player at the start.
  for (const auto& [id, vehicle] : hud.arena.GetAllVehicles())
    if (id != 1) vehicle->SetLogicPosition({5000, 0, 0});
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("ViewedInfo"));
  // True comes first, so the second pass also proves that the warning ends when the light does.
  for (const bool probed : {true, false}) {  // a probe reveals it to all enemies, even those behind hills
    hud.Vehicle(1).DetectionBulletLight = probed;
    hud.Step(1);
    EXPECT_EQ(hud.Shown("ViewedInfo"), probed);
  }
  hud.Vehicle(2).SetLogicPosition({40, 0, 0});
  hud.Step(1);
  EXPECT_TRUE(hud.Shown("ViewedInfo"));
  hud.Look("spotted");
  hud.arena.RemoveVehicle(2);
  hud.Step(1);
  EXPECT_FALSE(hud.Shown("ViewedInfo"));
}
